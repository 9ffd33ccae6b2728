/*
 * Reads and writes an occurrence of a fact as one whole value, wherever it is kept. A standard
 * fact has its first occurrence in the record's own fields and its alternates in a list of
 * entries; other facts have entries only. Occurrences joins both into one numbering, on which
 * Fact_Get, Fact_Put, Fact_Take and Fact_Count rest. Setters of a single part mostly read the
 * value, change it and put it back through Update. Values carry bare numbers of texts and
 * citations, so whoever takes an occurrence out has to put it back or free them.
 */
#include "model/facts/facts.h"

#include <algorithm>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/facts/fact_refs.h"
#include "model/facts/first_facts.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/records/line.h"
#include "texts/model.h"

namespace {

// Lies outside what the one-byte subcode of an entry can hold, so it can't be mistaken for a real
// one.
constexpr int any_subcode = -1;

// Where a fact's occurrences are: those of a marriage's kind or status share the entries of fact 16 or 17 and
// are told apart by their subcode.
struct FactKey {
    // The number FactMarriageStatus + 3, for example, becomes fact 17 with subcode 3. Statuses are
    // tested first because they are numbered above the kinds.
    explicit FactKey(FIELDCODE code) : fact(Fact_Number(code)) {
        if (fact >= FactMarriageStatus) {
            subcode = fact - FactMarriageStatus;
            fact = FactMarriage0 + 1;
        } else if (fact >= FactMarriageKind) {
            subcode = fact - FactMarriageKind;
            fact = FactMarriage0;
        }
    }
    // Standard facts keep their first occurrence in the record itself.
    bool IsStandard() const { return fact <= FactName; }
    FIELDCODE Code() const { return Fact_FieldCode(fact, FactDate); }

    FactNo fact;
    int subcode = any_subcode;
};

int OwnSubcode(const FamilyFile& file, RecordRef record, FactNo fact) {
    if (fact == FactMarriage0) return Mrg_GetKind(file, record.number);
    if (fact == FactMarriage0 + 1) return Mrg_GetStatus(file, record.number);
    return 0;
}

FactValue ReadFirst(const FamilyFile& file, RecordRef record, FactNo fact, FIELDCODE code) {
    FactValue value;
    value.citations = First_GetCites(file, record, code);
    // The record keeps the name itself, without a date or a line, so value.line stays 0 for it.
    if (fact == FactName) {
        value.name = Ind_GetName(file, record.number, IND_NAME);
        return value;
    }
    value.date = First_GetDate(file, record, code);
    value.line = First_GetLine(file, record, code);
    value.subcode = static_cast<std::uint8_t>(OwnSubcode(file, record, fact));
    return value;
}

// The records of a text or citation chain carry a type that depends on their fact. An occurrence
// may come from another fact, so this runs each time one is written to its place.
void Retag(FamilyFile& file, const FactValue& value, FIELDCODE code) {
    if (value.line) Chain_SetType(file, value.line, FactEntry_Tag(code, FactText));
    if (value.citations) Chain_SetType(file, value.citations, FactEntry_Tag(code, FactCitations));
}

void WriteFirst(FamilyFile& file, RecordRef record, FactNo fact, FIELDCODE code, const FactValue& value) {
    Retag(file, value, code);
    if (fact == FactName) {
        Ind_SetName(file, record.number, IND_NAME, value.name);
        Chain_Free(file, value.line);  // the record holds the name itself
        First_SetCites(file, record, code, value.citations);
        return;
    }
    First_SetDate(file, record, code, value.date);
    First_SetLine(file, record, code, value.line);
    First_SetCites(file, record, code, value.citations);
    // The subcode of an empty value is ignored: the marriage goes back to MarriageMarried or
    // StatusNone, so an end that was taken out leaves no status behind.
    const bool empty = Fact_IsEmpty(value);
    if (fact == FactMarriage0) Mrg_SetKind(file, record.number, empty ? int{MarriageMarried} : value.subcode);
    if (fact == FactMarriage0 + 1)
        Mrg_SetStatus(file, record.number, empty ? int{StatusNone} : value.subcode);
}

// All that is recorded of a key's fact: the record's own occurrence, when it is one of them, and the entries.
struct Occurrences {
    // key must stay declared before all, since its fact number is used to read the entries.
    Occurrences(const FamilyFile& file, RecordRef record, FIELDCODE code)
        : key(code), all(FactEntries_Read(file, record, key.fact)) {
        // For a single kind or status only the entries of that subcode count: with subcodes 1, 2,
        // 1 and key 1, places holds 0 and 2.
        for (std::size_t i = 0; i < all.size(); ++i)
            if (key.subcode == any_subcode || all[i].subcode == key.subcode) places.push_back(i);
        if (!key.IsStandard()) return;
        own_empty = Fact_IsEmpty(ReadFirst(file, record, key.fact, key.Code()));
        has_own = key.subcode == any_subcode || OwnSubcode(file, record, key.fact) == key.subcode;
    }
    int Count() const {
        // An empty first occurrence gives 3 with two entries and 0 with none. When the marriage's
        // own kind or status isn't the key's, the entries alone count.
        const int entries = static_cast<int>(places.size());
        // An emptied first occurrence still counts while there are others: theirs are the numbers behind it.
        return entries + (has_own && (!own_empty || entries));
    }

    FactKey key;
    std::vector<FactEntry> all;
    std::vector<std::size_t> places;  // of the entries that count
    bool has_own = false, own_empty = true;
};

FactValue FromEntry(const FamilyFile& file, FactNo fact, const FactEntry& entry) {
    FactValue value{entry.date, entry.line, entry.citations, entry.subcode, {}};
    if (fact == FactName) {
        value.date = DateEmpty;
        value.name = Name_SetText(Line_ReadPart(file, entry.line, IND_NAME));
    }
    return value;
}

FactEntry ToEntry(FamilyFile& file, RecordRef record, FIELDCODE code, const FactValue& value) {
    FactEntry entry{value.date, value.line, value.citations, value.subcode};
    if (Fact_Number(code) == FactName) {
        entry.date = DateEmpty;
        if (!value.name.text.empty())
            entry.line = Line_WritePart(file, record.number, value.line, IND_NAME, value.name.text);
    }
    Retag(file, {entry.date, entry.line, entry.citations, 0, {}}, code);
    return entry;
}

void FreeParts(FamilyFile& file, const FactValue& value) {
    Chain_Free(file, value.line);
    Cite_FreeChain(file, value.citations);
}

// The record's own fields hold the first occurrence of a standard fact, and texts that belong to no fact.
bool IsOwnField(FIELDCODE code, int occurrence) { return !occurrence && !Field_IsCustomFact(code); }

// One part of an occurrence was changed. Emptying what isn't there makes no fact.
void Update(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, const FactValue& value) {
    if (Fact_IsEmpty(value) && occurrence >= Fact_Count(file, record, code)) return;
    // An entry that loses its last part is kept as an empty one, so those behind it keep their
    // numbers. Removing it is the work of Fact_Delete.
    Fact_Put(file, record, code, occurrence, value);
}

}  // namespace

// The subcode doesn't count: a kind or status alone makes no occurrence.
bool Fact_IsEmpty(const FactValue& value) {
    return value.date == DateEmpty && !value.line && !value.citations && value.name.text.empty();
}

FactValue Fact_Get(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    const FactKey key(code);
    if (key.fact == FactNone) return {};
    // The record alone answers this, so the entries needn't be read.
    if (occurrence == 0 && key.IsStandard() && key.subcode == any_subcode)
        return ReadFirst(file, record, key.fact, code);
    const Occurrences has(file, record, code);
    if (has.has_own && occurrence == 0) return ReadFirst(file, record, key.fact, key.Code());
    // has_own counts as 1 or 0: occurrence 2 is entry 1 behind a first one in the record,
    // otherwise entry 2. A number past the end falls through to the empty value below, from which
    // the setters start a new occurrence.
    const std::size_t entry = static_cast<std::size_t>(occurrence - has.has_own);
    if (entry < has.places.size()) return FromEntry(file, key.fact, has.all[has.places[entry]]);
    // A new alternate that names no kind of beginning or end is one of the marriage's own.
    FactValue none;
    none.subcode = static_cast<std::uint8_t>(key.subcode == any_subcode ? OwnSubcode(file, record, key.fact)
                                                                        : key.subcode);
    return none;
}

void Fact_Put(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, const FactValue& value) {
    const FactKey key(code);
    if (key.fact == FactNone) return;
    Occurrences has(file, record, code);
    FactValue put = value;
    // The code wins over the subcode in the value, so a value from another kind is stored under
    // the one asked for.
    if (key.subcode != any_subcode) put.subcode = static_cast<std::uint8_t>(key.subcode);
    // A kind or status that the marriage doesn't have yet becomes its own when it has none.
    if (occurrence == 0 && key.IsStandard() && (has.has_own || (has.own_empty && has.places.empty())))
        return WriteFirst(file, record, key.fact, key.Code(), put);
    // Occurrence 0 can come here for a marriage too: if its own kind is 1 and filled, putting kind
    // 2 finds has_own false, and the value becomes an entry with subcode 2.
    const std::size_t entry = static_cast<std::size_t>(occurrence - has.has_own);
    const FactEntry written = ToEntry(file, record, code, put);
    // A number past the end appends, however large it is, and leaves no gap. The text and
    // citations of a replaced entry aren't freed here, so the new value has to carry them on or
    // the caller has to deal with them.
    if (entry < has.places.size())
        has.all[has.places[entry]] = written;
    else
        has.all.push_back(written);
    FactEntries_Write(file, record, key.fact, has.all);
}

int Fact_Count(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    return Fact_Number(code) == FactNone ? 0 : Occurrences(file, record, code).Count();
}

FactValue Fact_Take(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    const FactValue taken = Fact_Get(file, record, code, occurrence);
    Occurrences has(file, record, code);
    if (has.has_own && occurrence == 0) {
        FactValue next;
        if (!has.all.empty()) {
            // The front entry moves up whatever its kind, and WriteFirst gives the marriage that
            // kind. With A of kind 2 in the record and entries B of kind 1 and C of kind 2, taking
            // A puts B into the record and leaves C as the only entry.
            next = FromEntry(file, has.key.fact, has.all.front());
            has.all.erase(has.all.begin());
        }
        // With no entry to move up, next is empty and this clears the record's fields.
        WriteFirst(file, record, has.key.fact, has.key.Code(), next);
    } else {
        const std::size_t entry = static_cast<std::size_t>(occurrence - has.has_own);
        // There is no such occurrence: the caller gets an empty value and nothing is written.
        if (entry >= has.places.size()) return taken;
        has.all.erase(has.all.begin() + static_cast<std::ptrdiff_t>(has.places[entry]));
    }
    FactEntries_Write(file, record, has.key.fact, has.all);
    return taken;
}

void Fact_PutFirst(FamilyFile& file, RecordRef record, FIELDCODE code, const FactValue& value) {
    const FactKey key(code);
    std::vector<FactEntry> entries = FactEntries_Read(file, record, key.fact);
    if (key.IsStandard()) {
        // Read before WriteFirst replaces the record's fields, the kind or status among them.
        const FactValue first = ReadFirst(file, record, key.fact, key.Code());
        // With A in the record, entry B and a new C, the record gets C and the entries become A,
        // B. An empty first occurrence is dropped instead of becoming an alternate.
        if (!Fact_IsEmpty(first)) entries.insert(entries.begin(), ToEntry(file, record, key.Code(), first));
        // The kind or status comes from value.subcode, not from the code.
        WriteFirst(file, record, key.fact, key.Code(), value);
    } else {
        entries.insert(entries.begin(), ToEntry(file, record, code, value));
    }
    FactEntries_Write(file, record, key.fact, entries);
}

void Fact_Delete(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    // The parts are freed only after Fact_Take has removed their numbers from the record.
    if (Fact_Number(code) != FactNone) FreeParts(file, Fact_Take(file, record, code, occurrence));
}

DateValue Fact_GetDate(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    return IsOwnField(code, occurrence) ? First_GetDate(file, record, code)
                                        : Fact_Get(file, record, code, occurrence).date;
}

void Fact_SetDate(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, DateValue date) {
    if (IsOwnField(code, occurrence)) return First_SetDate(file, record, code, date);
    FactValue value = Fact_Get(file, record, code, occurrence);
    value.date = date;
    Update(file, record, code, occurrence, value);
}

RecordNo Fact_GetLine(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    // Texts that belong to no fact can be reached only through the record's fields, as Fact_Get
    // has nothing but an empty value for FactNone.
    return IsOwnField(code, occurrence) ? First_GetLine(file, record, code)
                                        : Fact_Get(file, record, code, occurrence).line;
}

void Fact_SetLineText(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence,
                      std::u16string_view text) {
    // A name is kept as a NameValue and not as a plain line, so it has to be parsed and stored by
    // Fact_SetName.
    if (Fact_Number(code) == FactName)
        return Fact_SetName(file, record.number, occurrence, Name_SetText(text));
    if (IsOwnField(code, occurrence)) return First_SetText(file, record, code, text);
    FactValue value = Fact_Get(file, record, code, occurrence);
    value.line = Line_WritePart(file, record.number, value.line, FactEntry_Tag(code, FactText), text);
    Update(file, record, code, occurrence, value);
}

RecordNo Fact_GetCites(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    return Fact_Get(file, record, code, occurrence).citations;
}

void Fact_SetCites(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, RecordNo citations) {
    // The first occurrence goes through Fact_Put as well, unlike its date and text, so that the
    // citations get the type that belongs to the fact.
    FactValue value = Fact_Get(file, record, code, occurrence);
    value.citations = citations;
    Update(file, record, code, occurrence, value);
}

NameValue Fact_GetName(const FamilyFile& file, RecordNo individual, int occurrence) {
    return Fact_Get(file, IndRef(individual), IND_NAME, occurrence).name;
}

void Fact_SetName(FamilyFile& file, RecordNo individual, int occurrence, const NameValue& name) {
    FactValue value = Fact_Get(file, IndRef(individual), IND_NAME, occurrence);
    // ToEntry writes a line only for a name that has text. An old line left in the value would
    // stay in the entry and bring the former name back at the next reading.
    if (name.text.empty()) {
        Chain_Free(file, value.line);
        value.line = 0;
    }
    value.name = name;
    Update(file, IndRef(individual), IND_NAME, occurrence, value);
}

// True for a fact with the label of record changes that has neither text nor citations; its date
// isn't looked at. The label is compared as text, so the answer follows the file's labels and not
// a fixed number.
bool Fact_IsRecordChange(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    const std::u16string label = FactLabel_GetText(file, Fact_Number(code));
    return Locale_StringCompare(label, String_Load(Text::ChangeOfRecord), IgnoreCase) == 0 &&
           !Fact_GetLine(file, record, code, occurrence) && !Fact_GetCites(file, record, code, occurrence);
}

void Fact_DeleteAll(FamilyFile& file, RecordRef record) {
    for (const FactRef& ref : FactRefs_Read(file, record)) {
        // The entries must be read before their chain is freed, and the list is emptied last
        // because FactEntries_Read finds the chains through it. First occurrences in the record's
        // own fields stay.
        for (const FactEntry& entry : FactEntries_Read(file, record, ref.fact))
            FreeParts(file, {entry.date, entry.line, entry.citations, 0, {}});
        Chain_Free(file, ref.chain);
    }
    FactRefs_Write(file, record, {});
}

bool Fact_HasFieldRefs(const FamilyFile& file, RecordRef record) {
    return First_GetFieldRefs(file, record) != 0;
}

bool Fact_OnlyFactIs(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    const FactNo fact = Fact_Number(code);
    const std::vector<FactRef> refs = FactRefs_Read(file, record);
    // Without the test for an empty list, all_of would accept a record that has no refs. First
    // occurrences of other standard facts aren't in the list and don't change the answer.
    return !refs.empty() &&
           std::ranges::all_of(refs, [fact](const FactRef& ref) { return ref.fact == fact; }) &&
           !Fact_IsEmpty(Fact_Get(file, record, code, 0));
}
