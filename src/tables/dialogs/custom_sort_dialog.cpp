/*
 * Lets the user pick up to two sort keys for a view's custom report and stores them with its
 * style. The lists offer the view's own columns plus the fields it is already sorted by, and the
 * controls work on a local CustomSort. The second key depends on the first: its controls need a
 * field in the first list, and clearing that list clears the second. On storing, the chosen codes
 * go into the local copy and Style_SetCustomSort writes it to the file.
 */
#include "tables/dialogs/custom_sort_dialog.h"

#include <algorithm>

#include "model/fields/field_lists.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "tables/items/custom_sort.h"
#include "texts/tables.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/dialogs/sort_order_dialog.h"

namespace {

enum Controls {
    SortBy = 210,
    ThenBy = 220,
    ThenByCaption = 221,
    FirstUp = 230,
    FirstDown = 240,
    SecondUp = 250,
    SecondDown = 260
};

OptionRule HasField(int list) {
    return [list](const OptionDialog& dialog) { return dialog.Number(list) > FIELDCODE_NONE; };
}

}  // namespace

bool CustomSortDlg_Run(ViewState& view) {
    FamilyFile& file = *view.owner->file;
    std::vector<OptionEntry> fields{{.text = String_Load(Text::NoField)}};
    const auto offer = [&](FIELDCODE code) {
        // A sort key can also be one of the columns, so a code that is already listed is skipped
        // and keeps its first place.
        if (std::ranges::count(fields, std::int64_t{code}, &OptionEntry::value)) return;
        fields.push_back({.value = code, .text = Field_ListCaption(file, code, Caption::Heading)});
    };
    for (const FIELDCODE code : Style_EnumValues(file, view.style)) offer(code);
    CustomSort sort = Style_GetCustomSort(file, view.style);
    // The report keeps its order when the column that it goes by is taken out.
    for (const auto& key : sort) offer(key.code);
    return OptionDlg_Run(
        view,
        {.dialog = "VKWDLGCUSTOMSORTOPT",
         .action = Undo::SortOrder,
         .options =
             {
                 Option_List(SortBy, &sort[0].code, fields).Otherwise(FIELDCODE_NONE),
                 Option_Choice({{1, FirstUp}, {0, FirstDown}}, &sort[0].ascending).When(HasField(SortBy)),
                 Option_List(ThenBy, &sort[1].code, fields)
                     .Otherwise(FIELDCODE_NONE)
                     .With(ThenByCaption)
                     .When(HasField(SortBy)),
                 Option_Choice({{1, SecondUp}, {0, SecondDown}}, &sort[1].ascending).When(HasField(ThenBy)),
             },
         .changed =
             [](OptionDialog& dialog, int) {
                 // Without a first key the second is emptied too, so that no second key is stored
                 // with nothing to refine.
                 if (!HasField(SortBy)(dialog)) dialog.Show(ThenBy, std::int64_t{FIELDCODE_NONE});
             },
         .stored =
             [&](OptionDialog& dialog) {
                 sort[0].code = static_cast<FIELDCODE>(dialog.Number(SortBy));
                 sort[1].code = static_cast<FIELDCODE>(dialog.Number(ThenBy));
                 Style_SetCustomSort(file, view.style, sort);
             }});
}
