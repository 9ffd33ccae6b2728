/*
 * Works out the order of a list of rows by several sort keys and answers it as indices, leaving
 * the rows as they are. RecSort_Sort first fills a table with one Value for each row and key,
 * through ValueOf, which picks the source by the field: an age, a count, or a field of the row's
 * individual, marriage or attachment. A stable sort of the indices then reads only this table,
 * with Compare judging two values of the same key.
 */
#include "model/people/record_sort.h"

#include <algorithm>
#include <numeric>
#include <optional>

#include "model/facts/fact_dates.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/fields/report_text.h"
#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/marriage.h"
#include "platform/base/progress.h"
#include "platform/base/text/locale.h"
#include "storage/objects/attachment.h"
#include "texts/shared.h"

namespace {

// What a row has for a key. All rows of a key fill the same member, so that the others are equal.
struct Value {
    bool there = true;
    DateValue date = DateEmpty;
    double number = 0;
    std::u16string text;
};
const Value Nothing{.there = false};

Value OfText(std::u16string text) { return {.there = !text.empty(), .text = std::move(text)}; }
// A date whose year is 0 counts as missing, whatever else it holds.
Value OfDate(DateValue date) { return {.there = DateGetYear(date) != 0, .date = date}; }
Value OfName(const SortKey& key, const NameValue& name) { return OfText(Name_Format(name, key.name_style)); }

Value NameOfIndividual(const FamilyFile& file, RecordNo n, const SortKey& key) {
    // For a spouse, father or mother the row sorts by that relative's name, and married_name has
    // no effect. Without the relative, an empty name is formatted instead.
    RecordNo other = 0;
    switch (key.code) {
        case IND_SPOUSE: other = Ind_GetPrefSpouse(file, n); break;
        case IND_FATHER: other = Rec_GetFather(file, n, false); break;
        case IND_MOTHER: other = Rec_GetMother(file, n, false); break;
        default:
            return OfName(key, key.married_name ? Name_MarriedName(file, n) : Ind_GetName(file, n, key.code));
    }
    return OfName(key, other ? Ind_GetName(file, other) : NameValue{});
}

Value NameInMarriage(const FamilyFile& file, RecordNo marriage, const SortKey& key) {
    // Any field but husband and wife sorts by the first child.
    const RecordNo n = key.code == MRG_HUSBAND ? Rec_GetHusband(file, marriage)
                       : key.code == MRG_WIFE  ? Rec_GetWife(file, marriage)
                                               : Rec_GetChild(file, marriage, 1);
    return OfName(key, n ? Ind_GetName(file, n) : NameValue{});
}

// How the child stands to father and mother: "Natural Father, Adopted Mother".
std::u16string Parentages(const FamilyFile& file, RecordNo n) {
    // A parent who isn't recorded adds nothing; with neither, the text stays empty and OfText
    // takes it as missing.
    std::u16string text;
    const ParentLink link = Rec_GetParentLink(file, n, 1);
    if (Rec_GetFather(file, n, false))
        text = FldValue_Text(ValueTable::Parentage, link.father.parentage) +
               Field_GetCaption(&file, IND_FATHER, Caption::Label);
    if (Rec_GetMother(file, n, false))
        text += FldValue_Text(ValueTable::Parentage, link.mother.parentage) +
                Field_GetCaption(&file, IND_MOTHER, Caption::Label);
    return text;
}

Value OfAttachment(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    if (!n) return Nothing;
    if (Field_GetType(code) == FieldType::Date) return OfDate(Attch_GetDate(file, n));
    return OfText(Attch_GetText(file, n, code));
}

Value OfRecord(const FamilyFile& file, RecordRef record, const SortKey& key) {
    const RecordNo n = record.number;
    if (!n) return Nothing;
    switch (Field_GetType(key.code)) {
        // Flags, measures, numbers and the sex are there even when 0, so a 0 sorts as a number and
        // not as a missing value.
        case FieldType::Flag: return {.number = double(Ind_GetFlag(file, n, key.code))};
        case FieldType::Date: return OfDate(Fact_GetDate(file, record, key.code, 0));
        case FieldType::Measure: return {.number = Ind_GetMeasure(file, n, key.code)};
        case FieldType::Number: return {.number = double(Ind_GetNumber(file, n, key.code))};
        case FieldType::Sex: return {.number = double(Ind_GetSex(file, n))};
        case FieldType::Record:
        case FieldType::Name:
            return record.marriage ? NameInMarriage(file, n, key) : NameOfIndividual(file, n, key);
        case FieldType::Parentage: return OfText(Parentages(file, n));
        case FieldType::Citations:
        case FieldType::MarriageKind:
        case FieldType::MarriageStatus:
        case FieldType::Text:  // as reports write it: most marriages have an ending that they don't name
            return OfText(Field_FormatAll(file, Field_GetRow(record), key.code,
                                          {.citation_texts = true, .join = Join::Blanks}));
        default: return OfText(Rec_GetFieldText(file, record, key.code));
    }
}

Value ValueOf(const FamilyFile& file, const FieldRow& row, const SortKey& key) {
    const RecordNo n = row.individual;
    if (Field_IsAge(key.code)) {
        const FactAge age = n ? Fact_AgeAtDate(file, n, Fact_DateOfAge(file, n, key.code)) : FactAge();
        // Only the years are compared: ages with the same years tie, and the next key decides.
        return age.known ? Value{.number = double(age.years)} : Nothing;
    }
    // Tests whether there is a count for this field, not whether it is above 0: a count of 0 is
    // still a value.
    if (const std::optional<int> count = Fact_Count(file, n, key.code)) return {.number = double(*count)};
    switch (Field_GetClass(key.code)) {
        case FieldClass::Individual: return OfRecord(file, IndRef(n), key);
        case FieldClass::Marriage: return OfRecord(file, MrgRef(row.marriage), key);
        case FieldClass::Attachment: return OfAttachment(file, row.attachment, key.code);
        // The same value for every such row, so the key decides nothing.
        default: return {};
    }
}

int Compare(const SortKey& key, const Value& a, const Value& b) {
    // A text key ties on date and number and so reaches the switch; equal numbers get there too,
    // with two empty texts.
    if (const int dates = Fact_CompareTimes(a.date, b.date)) return dates;
    if (a.number != b.number) return a.number < b.number ? -1 : 1;
    switch (Field_GetType(key.code)) {
        case FieldType::RefNum: return Locale_StringCompareIDigits(a.text, b.text);
        case FieldType::Name:
        case FieldType::Record: return Locale_StringCompare(a.text, b.text, IgnoreCase);
        case FieldType::Text:
            // exact_text bears on plain texts only; names ignore case whatever it says.
            return Locale_StringCompare(a.text, b.text, key.exact_text ? IgnoreNothing : IgnoreCase);
        default: return Locale_StringCompare(a.text, b.text, IgnoreNothing);
    }
}

}  // namespace

std::vector<std::size_t> RecSort_Sort(const FamilyFile& file, std::span<const FieldRow> rows,
                                      std::span<const SortKey> keys, bool progress) {
    // Declared out here so that the box lasts through the sort as well.
    std::optional<WaitBoxScope> box;
    if (progress) box.emplace(Text::SortingPeople);
    // Each field is read once for each row, not for each of its comparisons.
    std::vector<Value> values;
    values.reserve(rows.size() * keys.size());
    for (const FieldRow& row : rows) {
        // The inner loop runs over the keys, as the comparison below counts on: with 3 keys, row 2
        // and key 1 are at 2 * 3 + 1 = 7, all counted from 0.
        for (const SortKey& key : keys) values.push_back(ValueOf(file, row, key));
        if (progress)
            WaitBox(static_cast<long long>(values.size()), static_cast<long long>(rows.size() * keys.size()));
    }
    std::vector<std::size_t> order(rows.size());
    std::iota(order.begin(), order.end(), std::size_t{0});
    std::ranges::stable_sort(order, [&](std::size_t a, std::size_t b) {
        for (std::size_t i = 0; i < keys.size(); ++i) {
            const Value &one = values[a * keys.size() + i], &other = values[b * keys.size() + i];
            // A missing value ranks below all others: in ascending order such rows come first, in
            // descending order last.
            if (one.there != other.there) return one.there != keys[i].ascending;
            if (!one.there) continue;
            if (const int result = Compare(keys[i], one, other))
                return keys[i].ascending ? result < 0 : result > 0;
        }
        // Equal in all keys: the stable sort leaves such rows in the order they came in, as it
        // does all rows when there are no keys.
        return false;
    });
    return order;
}
