#pragma once
// Which fields can be searched, and how the value for each is entered.

#include <string>
#include <vector>

#include "model/fields/field_values.h"
#include "search/find/criterion.h"
#include "storage/family_file.h"

enum class FindPage {
    People,
    Objects,  // of the scrapbook that is shown
    Choice    // people to add to a choice or take out of it
};
std::vector<FIELDCODE> Find_ListFields(const FamilyFile& file, FindPage page);
inline FIELDCODE Find_DefaultField(FindPage page) {
    return page == FindPage::Objects ? ATTCH_IN_SCRAPBOOK : IND_NAME;
}
std::u16string Find_FieldCaption(const FamilyFile& file, FIELDCODE field, FindPage page);

enum class FindValue {
    None,
    Text,
    Name,
    Category,
    Date,
    Number,
    Choice,
    Relatives  // of a person: the caller walks the family
};
FindValue Find_ValueOf(FIELDCODE field, FindPage page);

// Of a field whose value is a choice: its values, and for most the same again with "not".
struct FindChoices {
    ValueTable table;
    std::vector<SearchChoice> entries;
};
FindChoices Find_ListChoices(FIELDCODE field);
std::u16string Find_ChoiceText(ValueTable table, SearchChoice choice);

// Where the attachment list keeps the picture that the field asks about; 0 for other fields.
int Find_PreferredPosition(FIELDCODE field);
// These two are asked the other way round than they are stored.
constexpr bool Find_IsInverted(FIELDCODE field) {
    return field == IND_IN_CALENDAR || field == ATTCH_NOT_IN_SHOW;
}
constexpr bool Find_IsAttachmentField(FIELDCODE field) {
    return (field >= ATTCH_CAPTION && field <= ATTCH_OBJ) || field == ATTCH_IN_SCRAPBOOK ||
           field == ATTCH_NOT_IN_SHOW || field == ATTCH_SHOW_CAPTION || field == ATTCH_IS_PICCAPT;
}
