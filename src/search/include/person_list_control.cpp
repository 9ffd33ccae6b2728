/*
 * Fills a virtual list box with people by handing it functions for the row count, the row text
 * and, for the whole index, the search by typed name. Both forms of IndCtrl_Setup meet in Setup,
 * which installs the functions and then selects the first row. Row texts are made from the file
 * when the list asks for them, so after a change of rows IndCtrl_Refresh is enough.
 */
#include "search/include/person_list_control.h"

#include <algorithm>

#include "model/names/name_format.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/lists/virtual_list.h"
#include "search/index/people_rows_control.h"
#include "storage/file/streams.h"
#include "texts/search.h"

namespace {

// A variant entry is listed under the alternate name, any other under the main one. Without a
// birth date the name stands alone.
std::u16string RowText(const FamilyFile& file, IndEntry entry, bool with_aka) {
    const RecordNo n = entry.individual;
    std::u16string text = Name_Format(Ind_GetName(file, n, entry.variant ? IND_AKA : IND_NAME),
                                      {.style = NameSurnameFirst, .placeholder = true});
    if (with_aka && Ind_HasAka(file, n))
        text = Text_Sentence(String_Load(Text::NameAndAka),
                             {text, Name_Format(Ind_GetName(file, n, IND_AKA), NameFull)});
    const DateValue birth = Ind_GetFactDate(file, n, IND_DATE_0);
    return birth == DateEmpty
               ? text
               : Text_AsPiece(text) + String_Load(Text::BeforeBirth) + DateToString(&file, birth);
}

void Setup(Window list, const FamilyFile& file, const PersonListRows& rows, decltype(VListRows::find) find) {
    VList_SetRows(list,
                  {.count = rows.count,
                   .text =
                       [&file, rows](int row) {
                           // The functions in rows are copied into this closure, but the file is
                           // held by reference and must outlive the list.
                           return Db_ReadDamaged([&] { return RowText(file, rows.at(row), rows.with_aka); });
                       },
                   .find = std::move(find)});
    IndCtrl_Refresh(list, 0);
}

}  // namespace

void IndCtrl_Setup(Window list, const FamilyFile& file, const PersonListRows& rows) {
    Setup(list, file, rows, {});
}

void IndCtrl_Setup(Window list, const FamilyFile& file, const PeopleList& people) {
    Setup(list, file,
          {.count = [&people] { return people.Count(); },
           .at =
               [&people](int row) {
                   const PersonRow& person = people.At(row);
                   return IndEntry{person.individual, person.name == PersonRow::Aka};
               }},
          [&people](std::u16string_view typed, int) { return people.FindTyped(typed); });
    People_ReadAhead(list, people);
}

void IndCtrl_Refresh(Window list, int selected_row) {
    VList_Refresh(list);
    // Kept within the rows: of 5 rows, 9 selects row 4 and -3 row 0. An empty list gives -1, which
    // selects nothing.
    ListBox_SetSel(list, std::min(std::max(selected_row, 0), ListBox_Count(list) - 1));
}
