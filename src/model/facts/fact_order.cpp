/*
 * Reorders and moves the occurrences of facts within a record, and copies them into other files. A
 * move takes a whole occurrence out and puts it back elsewhere, so its text and citations change
 * owner instead of being duplicated. A copy makes new chains in the target file and finds the
 * fact's number there by its label. Both add at the end, so Fact_Sort has to follow: Fact_MoveAll
 * and Fact_CopyFurther call it themselves, Fact_Move and Fact_CopyFirst leave it to their caller.
 */
#include "model/facts/fact_order.h"

#include <algorithm>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_refs.h"
#include "model/kin/family_ops.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/progress.h"
#include "platform/base/text/locale.h"
#include "storage/records/line.h"
#include "texts/model.h"

namespace {

bool SortEntries(const FamilyFile& file, FactNo fact, std::vector<FactEntry>& entries) {
    const std::vector<FactEntry> before = entries;
    // The entries of a standard fact are all alternates, as its first occurrence is in the record,
    // so the whole list is sorted. For other facts entry 0 is the first occurrence and stays; min
    // keeps the range valid when there are no entries.
    const std::size_t first = fact <= FactName ? 0 : std::min<std::size_t>(1, entries.size());
    // The arguments are swapped and tested with > 0 because the comparison never gives 0. Two
    // entries with the same date and no text give -1 both ways, so neither comes before the other,
    // as stable_sort requires, and they keep their order.
    std::stable_sort(
        entries.begin() + static_cast<std::ptrdiff_t>(first), entries.end(),
        [&](const FactEntry& a, const FactEntry& b) { return Fact_CompareFactRefs(file, fact, b, a) > 0; });
    return entries != before;
}

FIELDCODE CodeOfEntry(FactNo fact, int subcode) {
    if (fact == FactMarriage0) fact = FactMarriageKind + subcode;
    if (fact == FactMarriage0 + 1) fact = FactMarriageStatus + subcode;
    return Fact_FieldCode(fact, FactDate);
}

int SubcodeOf(FIELDCODE code) {
    const FactNo fact = Fact_Number(code);
    // The plain facts 16 and 17 name no kind or status and get the default one. Statuses are
    // numbered above the kinds, so their range is tested first.
    if (fact == FactMarriage0) return MarriageMarried;
    if (fact == FactMarriage0 + 1) return StatusNone;
    if (fact >= FactMarriageStatus) return fact - FactMarriageStatus;
    return fact >= FactMarriageKind ? fact - FactMarriageKind : 0;
}

// As the last occurrence of the fact that has the same label there.
void CopyValue(const FamilyFile& source, FactNo fact, FactValue value, FamilyFile& target, RecordRef to,
               const SourceMap* sources, int version = CurrentFormatVersion) {
    fact = FactLabel_MapToFile(source, fact, target, version);
    value.line = Chain_CopyToFile(source, value.line, target, to.number);
    value.citations = Chain_CopyToFile(source, value.citations, target, to.number);
    // value.line is already the copy, so the name is read from the target file.
    if (fact == FactName) value.name = Name_SetText(Line_ReadPart(target, value.line, IND_NAME));
    const FIELDCODE code = Fact_FieldCode(fact, FactDate);
    // How a marriage began and ended is copied with it, and no alternate may take its place.
    const bool is_alternate = fact == FactMarriage0 || fact == FactMarriage0 + 1;
    // For 16 and 17 a count of 0 is raised to 1, which makes Fact_Put add an entry and leave the
    // marriage's own fields alone.
    const int place = std::max(Fact_Count(target, to, code), int{is_alternate});
    Fact_Put(target, to, code, place, value);
    if (sources) Cite_RemapSources(target, to, code, *sources, place);
}

}  // namespace

// The order decides how facts stand in stored files, so it may not change.
int Fact_CompareFactRefs(const FamilyFile& file, FactNo fact, const FactEntry& a, const FactEntry& b) {
    if (const int dates = DateCompare(a.date, b.date)) return dates;
    if (!a.line || !b.line) return a.line ? 1 : -1;
    const std::u16string text_a = Line_ReadPart(file, a.line, IND_NAME),
                         text_b = Line_ReadPart(file, b.line, IND_NAME);
    const int texts = fact == FactName ? Name_Compare(Name_SetText(text_a), Name_SetText(text_b))
                                       : Locale_StringCompare(text_a, text_b, IgnoreCase);
    if (texts) return texts;
    return b.line < a.line ? 1 : -1;
}

void Fact_MakeFirst(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    if (occurrence < 0 || occurrence >= Fact_Count(file, record, code)) return;
    // With A, B, C and occurrence 2, taking leaves A, B and putting first gives C, A, B.
    Fact_PutFirst(file, record, code, Fact_Take(file, record, code, occurrence));
    if (record.marriage) Fact_Sort(file, record);
}

void Fact_Move(FamilyFile& file, RecordRef record, FIELDCODE from, FIELDCODE to, int occurrence) {
    FactValue value = Fact_Take(file, record, from, occurrence);
    if (Fact_IsEmpty(value)) return;
    const bool was_name = Fact_Number(from) == FactName, is_name = Fact_Number(to) == FactName;
    if (is_name && !was_name)
        value.name = Name_SetText(Name_CollapseBlanks(Line_ReadPart(file, value.line, IND_NAME)));
    if (was_name && !is_name) {
        // The record's own name has no line, so its text needs one now. The type is provisional:
        // Fact_Put sets the one that belongs to the new fact.
        if (!value.line) value.line = Line_WritePart(file, record.number, 0, FACTREF_OTHER, value.name.text);
        value.name = {};
    }
    if (is_name) value.date = DateEmpty;
    if (Fact_IsEmpty(value)) return;  // a name has no date
    value.subcode = static_cast<std::uint8_t>(SubcodeOf(to));
    Fact_Put(file, record, to, Fact_Count(file, record, to), value);
}

void Fact_MoveAll(FamilyFile& file, FIELDCODE from, FIELDCODE to) {
    if (Fact_Number(from) == Fact_Number(to)) return;
    const WaitBoxScope box(Text::MovingFacts);
    const bool marriages = Fact_IsOfMarriage(Fact_Number(from));
    const RecordNo count = marriages ? Aux_GetCount(file) : Ind_GetTableSize(file);
    for (RecordNo n = 1; n < count; ++n) {
        if (n % 50 == 0) WaitBox(n, count);
        if (marriages ? !Mrg_IsMrg(file, n) : Ind_GetFlag(file, n, IND_DELETED)) continue;
        const RecordRef record{n, marriages};
        // Counted once before the loop, because the count falls with each move.
        const int occurrences = Fact_Count(file, record, from);
        // From the front, so that the preferred one stays before the others.
        for (int i = 0; i < occurrences; ++i) Fact_Move(file, record, from, to, 0);
        if (occurrences) Fact_Sort(file, record);
        if (occurrences && marriages) Rec_ResortMarriage(file, n);
    }
}

void Fact_Sort(FamilyFile& file, RecordRef record) {
    // The list read here is a copy, so FactEntries_Write may change the stored one during the
    // loop. A fact already in order isn't written.
    for (const FactRef& ref : FactRefs_Read(file, record)) {
        std::vector<FactEntry> entries = FactEntries_Read(file, record, ref.fact);
        if (SortEntries(file, ref.fact, entries)) FactEntries_Write(file, record, ref.fact, entries);
    }
}

std::vector<FactOccurrence> Fact_ListFurther(const FamilyFile& file, RecordRef record) {
    std::vector<FactOccurrence> found;
    for (const FactRef& ref : FactRefs_Read(file, record))
        for (const FactEntry& entry : FactEntries_Read(file, record, ref.fact))
            found.push_back({CodeOfEntry(ref.fact, entry.subcode), entry.date, entry.line, entry.citations});
    return found;
}

void Fact_CopyFirst(const FamilyFile& source, RecordRef record, FIELDCODE code, FamilyFile& target,
                    RecordRef to, const SourceMap* sources) {
    const FactValue value = Fact_Get(source, record, code, 0);
    if (!Fact_IsEmpty(value)) CopyValue(source, Fact_Number(code), value, target, to, sources);
}

void Fact_CopyFurther(const FamilyFile& source, RecordRef record, FamilyFile& target, RecordRef to,
                      const SourceMap* sources, int version) {
    for (const FactRef& ref : FactRefs_Read(source, record)) {
        for (const FactEntry& entry : FactEntries_Read(source, record, ref.fact)) {
            // The name stays empty here; CopyValue reads it from the copied line.
            const FactValue value{entry.date, entry.line, entry.citations, entry.subcode, {}};
            CopyValue(source, ref.fact, value, target, to, sources, version);
        }
    }
    Fact_Sort(target, to);  // facts that are two here may be one there
}
