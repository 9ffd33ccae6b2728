/*
 * Decides which fields a search page offers, under which captions and in what order, and what kind
 * of value each one takes. The lists are fixed tables, joined for people by the facts that the
 * file defines and sorted by caption. Find_ValueOf then picks the kind of entry for a field, and
 * Find_ListChoices gives the rows for those that are chosen from a list. The form uses row numbers
 * as indexes into these lists, so their order has to be the same at each call.
 */
#include "search/find/find_fields.h"

#include <algorithm>
#include <iterator>

#include "model/fields/field_lists.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/search.h"

namespace {

// clang-format off
constexpr FIELDCODE kFirst[] = {
    IND_NAME, IND_NAME_SOURCE, IND_AKA, IND_DATE_0, IND_LINE_0, IND_SOURCE_0, IND_DATE_1, IND_LINE_1, IND_SOURCE_1};
// Offered only on the Choice page, whose caller can walk the family from a person.
constexpr FIELDCODE kRelatives[] = {SRCH_ANC_TREE, SRCH_DEC_TREE_SP, SRCH_DEC_TREE};
constexpr FIELDCODE kAll[] = {SRCH_DATES_ALL, SRCH_TEXT_ALL};
// Sorted by their captions, with the file's facts.
constexpr FIELDCODE kMiddle[] = {
    IND_DEATH_CAUSE, IND_DEATH_CAUSE_SOURCE, IND_MEDICAL, IND_MEDICAL_SOURCE, IND_HEIGHT, IND_WEIGHT, IND_SEX,
    IND_STREET_1, IND_STREET_2, IND_CITY, IND_STATE, IND_ZIP, IND_COUNTRY, IND_PHONE, IND_IMPORT_STATUS, IND_REF_NUM,
    SRCH_PARENTAGE, SRCH_NO_CHILDREN_OR_PARENTS, MRG_REF_NUM, MRG_KIND, MRG_STATUS};
constexpr FIELDCODE kObjectSwitches[] = {ATTCH_NOT_IN_SHOW, ATTCH_IN_SCRAPBOOK};
constexpr FIELDCODE kObjects[] = {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DATE_ORIGIN, ATTCH_DESCRIPTION, ATTCH_OBJ_TYPE};
// In the order of their places, from 2 on.
constexpr FIELDCODE kPreferred[] = {
    SRCH_PREF_FAM_GRP, SRCH_PREF_LBL_CRD, SRCH_PREF_TREE_1, SRCH_PREF_TREE_2, SRCH_PREF_TREE_3, SRCH_PREF_HP};
// clang-format on

struct ChoiceRow {
    FIELDCODE field;
    ValueTable table;
    // The first value offered; lower ones are left out of the list. The last comes from
    // FldValue_Last.
    int first;
};
constexpr ChoiceRow kChoices[] = {
    {SRCH_PARENTAGE, ValueTable::Parentage, 0},
    {MRG_KIND, ValueTable::MarriageKind, 1},
    {MRG_STATUS, ValueTable::MarriageStatus, 0},
    {ATTCH_OBJ_TYPE, ValueTable::ObjectType, 2},
    {IND_SEX, ValueTable::Sex, 0},
    {IND_IMPORT_STATUS, ValueTable::ImportStatus, 0},
};

const ChoiceRow* ChoiceRowOf(FIELDCODE field) {
    const auto row = std::ranges::find(kChoices, field, &ChoiceRow::field);
    return row == std::end(kChoices) ? nullptr : row;
}

// For fields that have captions of their own here. The parts of a fact stay together.
void AddByCaption(const FamilyFile& file, std::vector<FIELDCODE>& fields, FIELDCODE added) {
    const auto caption = [&](FIELDCODE field) { return Find_FieldCaption(file, field, FindPage::People); };
    // Every part of a fact is compared by the caption of its date, so a new field can't land
    // between the date and the text of one fact. Equal captions are passed over, and the new field
    // goes behind them.
    const auto behind = std::ranges::find_if(fields, [&, text = caption(added)](FIELDCODE field) {
        return Locale_StringCompareIDigits(caption(Field_FactPart(field, FactDate)), text) > 0;
    });
    // The list has to be sorted already. If no caption comes later, this adds at the end.
    fields.insert(behind, added);
}

}  // namespace

// A scrapbook page gets the attachment fields in the order of the tables. The other pages get the
// main fields first, then everything else by caption.
std::vector<FIELDCODE> Find_ListFields(const FamilyFile& file, FindPage page) {
    std::vector<FIELDCODE> fields;
    const auto add = [&](const auto& more) { fields.insert(fields.end(), std::begin(more), std::end(more)); };
    if (page == FindPage::Objects) {
        add(kObjectSwitches);
    } else {
        add(kFirst);
        if (page == FindPage::Choice) add(kRelatives);
        add(kAll);
        std::vector<FIELDCODE> middle(std::begin(kMiddle), std::end(kMiddle));
        // Facts 0 and 1 are already in kFirst, so the count starts at 2 and runs on through the
        // marriage facts.
        for (FactNo fact = 2; fact < FactMarriage0 + MrgStandardFacts; ++fact) {
            if (fact == IndStandardFacts) continue;
            const bool is_fixed = fact == FactMarriage0 || fact == FactMarriage0 + 1;
            // The first two marriage facts are listed in any case, the others only when the file
            // defines them.
            if (!is_fixed && !Field_IsFactDefined(file, Fact_FieldCode(fact, FactDate))) continue;
            for (const FactPart part : {FactDate, FactText, FactCitations})
                middle.push_back(Fact_FieldCode(fact, part));
        }
        middle = Field_BuildFactList(file, {.with_parts = true, .order = Caption::Heading}, middle);
        Field_DropMrgKindFact(middle);
        // These come after the sorting because their captions are made here, and AddByCaption
        // needs a sorted list to find their places.
        for (const FIELDCODE field : {IND_IN_CALENDAR, ATTCH_OBJ}) AddByCaption(file, middle, field);
        for (const FIELDCODE field : kObjects) AddByCaption(file, middle, field);
        for (const FIELDCODE field : kPreferred) AddByCaption(file, middle, field);
        add(middle);
        return fields;
    }
    add(kObjects);
    add(kPreferred);
    return fields;
}

std::u16string Find_FieldCaption(const FamilyFile& file, FIELDCODE field, FindPage page) {
    if (field == ATTCH_OBJ) return String_Load(Text::NotesField);
    // The caption has to ask the opposite of what is stored, or a yes would find the wrong
    // records.
    if (Find_IsInverted(field))
        return String_Load(field == IND_IN_CALENDAR ? Text::NotInCalendar : Text::InShow);
    const std::u16string caption = Field_ListCaption(file, field, Caption::Heading);
    // Among people's fields a caption such as that of a date needs the addition that it belongs to
    // the scrapbook. On the scrapbook's own page that is plain.
    if (page == FindPage::Objects || !Find_IsAttachmentField(field)) return caption;
    return Text_Format(String_Load(Text::OfScrapbook), {caption});
}

FindValue Find_ValueOf(FIELDCODE field, FindPage page) {
    // On the scrapbook page the field alone says which picture is meant. For people the question
    // is whether there is one, so it takes a yes or no.
    if (Find_PreferredPosition(field)) return page == FindPage::Objects ? FindValue::None : FindValue::Choice;
    if (ChoiceRowOf(field) || Find_IsInverted(field) || field == ATTCH_IN_SCRAPBOOK) return FindValue::Choice;
    if (std::ranges::count(kRelatives, field)) return FindValue::Relatives;
    switch (field) {
        case SRCH_NO_CHILDREN_OR_PARENTS: return FindValue::None;
        case ATTCH_CATEGORY: return FindValue::Category;
        case IND_HEIGHT:
        case IND_WEIGHT: return FindValue::Number;
        case IND_NAME:
        case IND_AKA: return FindValue::Name;
        case SRCH_DATES_ALL:
        case ATTCH_DATE_ORIGIN: return FindValue::Date;
        // What has no case of its own goes by its stored type: dates are entered as dates, the
        // rest as text.
        default: return Field_GetType(field) == FieldType::Date ? FindValue::Date : FindValue::Text;
    }
}

FindChoices Find_ListChoices(FIELDCODE field) {
    const ChoiceRow* row = ChoiceRowOf(field);
    // A yes-or-no field needs no rows with "not", as each value is the opposite of the other.
    if (!row) return {Find_PreferredPosition(field) ? ValueTable::Preferred : ValueTable::Flag, {{0}, {1}}};
    FindChoices choices{row->table, {}};
    // All plain values come first, then the same ones negated: values 0 to 2 give 0, 1, 2, not 0,
    // not 1, not 2.
    for (const bool negated : {false, true})
        for (int value = row->first; value <= FldValue_Last(row->table); ++value)
            choices.entries.push_back({value, negated});
    return choices;
}

std::u16string Find_ChoiceText(ValueTable table, SearchChoice choice) {
    const std::u16string text = FldValue_Text(table, choice.value);
    return choice.negated ? Text_Format(String_Load(Text::Not), {text}) : text;
}

int Find_PreferredPosition(FIELDCODE field) {
    const auto found = std::ranges::find(kPreferred, field);
    // The place follows from the order of kPreferred: SRCH_PREF_FAM_GRP at index 0 gives 2,
    // SRCH_PREF_HP at index 5 gives 7. A found field can't give 0, so 0 is free to mean none.
    return found == std::end(kPreferred) ? 0 : 2 + static_cast<int>(found - kPreferred);
}
