/*
 * Ties the scrapbook's three kinds of view to the functions that make them, the slide show command
 * to its handler, and Format, Options and Sort to the dialogs for the style PermScrapbook. Nothing
 * is opened here; this only enters the functions.
 */
#include "scrapbook/scrapbook_startup.h"

#include "scrapbook/page/scrapbook_state.h"
#include "scrapbook/printed/printed_dialogs.h"
#include "scrapbook/printed/printed_view.h"
#include "scrapbook/show/slide_show_view.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_handlers.h"
#include "viewkit/view/view_services.h"

void Scrapbook_Startup() {
    ViewKind_SetMaker({ScrapbookView}, {.page = Scrap_Create});
    ViewKind_SetMaker({ScrapbookTable}, ScrapTable_Maker());
    ViewKind_SetMaker({SlideShow}, SlideShow_Maker());
    Command_SetHandler(CommandSlideShow, ScrapPlay_Run);
    View_SetDialog(CommandFormat, {PermScrapbook}, ScrapFmt_Run);
    View_SetDialog(CommandOptions, {PermScrapbook}, ScrapOpt_Run);
    View_SetDialog(CommandSort, {PermScrapbook}, ScrapTable_Sort);
}
