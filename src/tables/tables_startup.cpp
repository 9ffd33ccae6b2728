/*
 * Registers the functions that run the dialogs for three view commands. Items is registered just
 * for the styles that have a kind of items, and PermList has a sort dialog of its own beside the
 * general one.
 */
#include "tables/tables_startup.h"

#include "storage/styles/style.h"
#include "tables/dialogs/custom_sort_dialog.h"
#include "tables/dialogs/max_width_dialog.h"
#include "tables/items/item_list.h"
#include "tables/items/items_dialog.h"
#include "viewkit/dialogs/sort_order_dialog.h"
#include "viewkit/view/view_services.h"

void Tables_Startup() {
    for (int style_index = 0; style_index < PermanentStyleCount; ++style_index)
        if (Items_KindOf(style_index)) View_SetDialog(CommandItems, {style_index}, ItemsDlg_Run);
    View_SetDialog(CommandMaximumWidths, {}, MaxWidthDlg_Run);
    View_SetDialog(CommandSort, {PermList}, CustomSortDlg_Run);
    View_SetDialog(CommandSort, {}, [](ViewState& view) {
        return SortDlg_Run(view.window, *view.owner->file, view.style, view.style_index);
    });
}
