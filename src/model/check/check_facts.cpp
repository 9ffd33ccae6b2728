// The tests of alternates and custom facts.
#include <algorithm>
#include <set>

#include "model/check/check_model.h"
#include "model/facts/fact_order.h"
#include "model/facts/fact_refs.h"
#include "model/facts/first_facts.h"
#include "model/facts/label_record.h"
#include "platform/base/dates/date.h"
#include "storage/records/chain.h"

namespace {

constexpr FactNo last_fact = 3583;
// A block is 2 bytes of head and 8 references of 6 bytes, 2 + 8 * 6 = 50. A reference is a 16-bit
// fact number followed by a 32-bit chain number.
constexpr std::size_t block_size = 50, block_head = 2, ref_size = 6, refs_in_block = 8, entry_size = 17;

// The list as it stands, against the rules of its form. False when it must be written anew.
bool CheckList(CheckContext& context, RecordNo list, int base) {
    const Bytes bytes = Chain_Read(context.file, list);
    // Both `blank` and `seen` last across blocks: once a blank has been met, a filled reference in
    // a later block is out of place too, and a fact may occur only once in the whole list.
    bool sound = true, blank = false;
    std::set<FactNo> seen;
    // Every complaint also marks the list as unsound, which makes the caller write it anew when it
    // may repair.
    const auto report = [&](int offset, std::u16string_view message, std::vector<TextArg> arguments) {
        Check_LogError(context, base + offset, message, arguments);
        sound = false;
    };
    for (std::size_t block = 0; block + block_size <= bytes.size(); block += block_size) {
        if (bytes[block] != 1)
            report(20, u"a FIELDREF_RECORD (%lu) with incorrect version (%lu)",
                   {Check_Number(list), Check_Number(bytes[block])});
        if (bytes[block + 1])
            report(21, u"a FIELDREF_RECORD (%lu) with incorrect data", {Check_Number(list)});
        for (std::size_t i = 0; i < refs_in_block; ++i) {
            const std::uint8_t* at = &bytes[block + block_head + ref_size * i];
            const FactNo fact = Load16(at);
            // The chain number decides whether a reference is filled; a fact number alone doesn't
            // make it so.
            if (Load32(at + 2)) {
                if (blank)
                    report(23, u"a FIELDREF (%lu in %lu) for a FACT after blanks",
                           {Check_Number(i), Check_Number(list)});
                if (!seen.insert(fact).second)
                    report(24, u"a FIELDREF (%lu in %lu) for a duplicate FACT",
                           {Check_Number(i), Check_Number(list)});
                continue;
            }
            if (i == 0)
                report(22, u"a FIELDREF_RECORD (%lu) with a blank first FIELDREF", {Check_Number(list)});
            if (fact)
                report(23, u"a FIELDREF_RECORD (%lu in %lu) for a FACT with no CHAIN",
                       {Check_Number(i), Check_Number(list)});
            blank = true;
        }
    }
    return sound;
}

// The fact must be one that such a record can have, with a label: a repair gave one to all that are legal.
void CheckFact(CheckContext& context, RecordRef record, FactRef& ref, int base) {
    const FamilyFile& file = context.file;
    const bool standard = ref.fact <= FactName;
    // Of the standard numbers, a marriage can have the three from FactMarriage0 on, and a person
    // those below 15 and FactName. Numbers between FactName and FactCustom are legal for neither.
    const bool known = record.marriage ? ref.fact >= FactMarriage0 && ref.fact < FactMarriage0 + 3
                                       : ref.fact < 15 || ref.fact == FactName;
    const bool of_kind = standard ? known : Fact_IsOfMarriage(ref.fact) == record.marriage;
    const bool legal = of_kind && ref.fact <= last_fact && (standard || ref.fact >= FactCustom);
    if (!legal) {
        Check_LogError(context, base + (ref.fact > last_fact ? 30 : 33),
                       ref.fact > last_fact ? u"a FIELDREF for an illegal FACT (%lu)"
                                            : u"a FIELDREF for an FACT (%lu) of the wrong DBCLASS",
                       {Check_Number(ref.fact)});
        // `ref` is the caller's copy: the new number shows there as a change and gets the list
        // written. The new fact's label is made from the old number.
        if (context.fix)
            ref.fact = FactLabel_FindOrAdd(*context.fix, record.marriage, FactLabel_Unknown(ref.fact));
        return;
    }
    // These three are accepted without a label text.
    const bool unlabelled =
        ref.fact == FactMarriage0 || ref.fact == FactMarriage0 + 1 || ref.fact == FactName;
    if (unlabelled || !FactLabel_GetText(file, ref.fact).empty()) return;
    Check_LogError(context, base + (record.marriage ? 32 : 31),
                   record.marriage ? u"a FIELDREF for an illegal marriage FACT (%lu)"
                                   : u"a FIELDREF for an illegal individual FACT (%lu)",
                   {Check_Number(ref.fact)});
}

void CheckEntries(CheckContext& context, RecordRef record, const FactRef& ref, int base) {
    const FamilyFile& file = context.file;
    const FIELDCODE code = Fact_FieldCode(ref.fact, FactDate);
    const FIELDCODE line_type = FactEntry_Tag(code, FactText), cite_type = FactEntry_Tag(code, FactCitations);
    // Citations number the entries from 1 for standard facts and from 0 for custom ones, where
    // entry 0 also stands outside the sorting order below.
    const int first_occurrence = ref.fact <= FactName ? 1 : 0;
    std::vector<FactEntry> entries = FactEntries_Read(file, record, ref.fact), kept;
    bool changed = false, sorted = true;
    for (std::size_t i = 0; i < entries.size(); ++i) {
        FactEntry& entry = entries[i];
        // The thousands tell the kind of test and the rest the entry: for a person, entry 3 has
        // its text tested as 11000 + 3 + 1000 = 12003 and its citations as 13003.
        const int test = base + static_cast<int>(i);
        context.occurrence = static_cast<int>(i) + 1;
        // The line is checked only if its chain is sound. Here and below, a bad part is cleared in
        // the copy alone; the record changes only if the entries are written back after the loop.
        if (!Chain_Check(context, entry.line, line_type, test + 1000, 2) ||
            !Line_Check(context, entry.line, line_type, 1, test + 4000)) {
            entry.line = 0;
            changed = true;
        }
        if (!Chain_Check(context, entry.citations, cite_type, test + 2000, 2)) {
            entry.citations = 0;
            changed = true;
        }
        if (ref.fact != FactName && !Check_DateValue(context, code, test + 3000, entry.date)) {
            entry.date = DateEmpty;
            changed = true;
        }
        // Only the first two marriage facts may carry a subcode.
        const bool has_subcode = ref.fact == FactMarriage0 || ref.fact == FactMarriage0 + 1;
        if (entry.subcode && !has_subcode) {
            Check_LogError(context, test + 7000,
                           u"a FACTREF (FACTNUM %lu) for FACT (%lu) with an improper SUBCODE",
                           {Check_Number(i), Check_Number(ref.fact)});
            entry.subcode = 0;
            changed = true;
        }
        // This comes after the clearing above, so an entry that lost its last content there is
        // dropped as well. A subcode by itself doesn't count as content.
        if (entry.date == DateEmpty && !entry.line && !entry.citations) {
            Check_LogError(context, test + 6000, u"an empty FACTREF (FACTNUM %lu) for FACT (%lu)",
                           {Check_Number(i), Check_Number(ref.fact)});
            changed = true;
            continue;
        }
        kept.push_back(entry);
    }
    // The occurrence is for the messages about a single entry and mustn't stay set for later ones.
    context.occurrence = 0;
    if (changed) {
        // `kept` holds the cleaned entries without the empty ones. Their citations and order are
        // not looked at in this pass.
        if (context.fix) FactEntries_Write(*context.fix, record, ref.fact, kept);
        return;  // what can't be read can't be compared
    }
    for (std::size_t i = 0; i < entries.size(); ++i) {
        context.occurrence = static_cast<int>(i) + 1;
        Cite_Check(context, record, Field_FactPart(code, FactCitations),
                   static_cast<int>(i) + first_occurrence, base + 5000 + static_cast<int>(i));
        context.occurrence = 0;
        // A standard fact's entries are compared from the second on, a custom fact's from the
        // third, as its entry 0 has no place in the order. Equal neighbours count as sorted.
        const bool follows = i > (ref.fact <= FactName ? 0u : 1u);
        if (!follows || Fact_CompareFactRefs(file, ref.fact, entries[i - 1], entries[i]) <= 0) continue;
        Check_LogError(context, base + 8000 + static_cast<int>(i),
                       u"a FACTREF (FACTNUM %lu) for FACT (%lu) that's out of order",
                       {Check_Number(i), Check_Number(ref.fact)});
        sorted = false;
    }
    // One sort after the loop is enough, however many entries were out of place, and it leaves the
    // positions in the messages true.
    if (!sorted && context.fix) Fact_Sort(*context.fix, record);
}

}  // namespace

void Fact_CheckFieldRefs(CheckContext& context, RecordRef record) {
    // Every test number below is counted from here, which keeps those of persons and marriages
    // apart.
    const int base = record.marriage ? 21000 : 11000;
    const RecordNo list = First_GetFieldRefs(context.file, record);
    if (!list) return;
    if (!Chain_Check(context, list, AUX_ALTCHAIN, base + 10, block_size)) {
        // Nothing can be read through a broken chain, so a repair only detaches the list from the
        // record.
        if (context.fix) First_SetFieldRefs(*context.fix, record, 0);
        return;
    }
    const bool sound_list = CheckList(context, list, base);
    std::vector<FactRef> refs = FactRefs_Read(context.file, record), kept;
    bool changed = !sound_list;
    // `ref` is a copy, which CheckFact and the code below may renumber before it goes into `kept`.
    for (FactRef ref : refs) {
        const FactNo before = ref.fact;
        CheckFact(context, record, ref, base);
        // Looked up only after CheckFact, because the number it gives may be one that is already
        // kept.
        const bool twice = std::ranges::find(kept, ref.fact, &FactRef::fact) != kept.end();
        changed |= ref.fact != before || twice;
        if (!Chain_Check(context, ref.chain, AUX_ALTCHAIN, base + 40, entry_size)) {
            // A reference whose entries can't be reached is left out of the new list.
            changed = true;
            continue;
        }
        if (twice && context.fix) {
            // Two lists of one fact: the second becomes a fact of its own.
            ref.fact =
                FactLabel_Add(*context.fix, record.marriage, FactLabel_Unknown(ref.fact), FactNone, true);
        }
        kept.push_back(ref);
    }
    // With faults found and no repair allowed, the entries are left unchecked.
    if (changed && !context.fix) return;
    // Must be written before the entries are checked: CheckEntries finds them by record and fact
    // number, and `kept` may hold numbers that the stored list doesn't have yet.
    if (changed) FactRefs_Write(*context.fix, record, kept);
    for (const FactRef& ref : kept) CheckEntries(context, record, ref, base);
}
