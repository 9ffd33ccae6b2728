#pragma once
// The printed scrapbook: its items in boxes, the same pattern of them on every page. It is the scrapbook's
// print preview, an item of books, and what the scrapbook prints through.

#include "viewkit/view/view_registry.h"

ViewMaker ScrapTable_Maker();
// Print, Batch Print or Print Setup, without showing it.
void ScrapTable_Print(AppState& app, int command);
bool ScrapTable_Sort(ViewState& view);  // asks for the order, and sorts the scrapbook itself
