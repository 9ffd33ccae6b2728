#pragma once
// The scrapbook on the screen: a page of cells, all drawn by one window. For the files of this folder.

#include "platform/ui/menus/menu.h"
#include "platform/ui/services/transfer.h"
#include "scrapbook/page/page_geometry.h"
#include "scrapbook/scrapbook_list.h"
#include "viewkit/view/view_registry.h"

enum ScrapButton { ScrapNextPage = 31900, ScrapPreviousPage = 31901 };

struct ScrapState {
    AppState& app;
    Window window = nullptr;
    ScrapGrid grid = ScrapGrid();
    RecordRef owner = {};
    std::vector<RecordNo> items = {};
    int selected = 0;      // a cell; its page is the one shown
    bool testing = false;  // nothing is asked

    FamilyFile& file() const { return *app.file; }
    bool IsReadOnly() const { return file().IsReadOnly() || app.archive_mode; }
    bool CanChange() const { return !IsReadOnly() && owner.number; }
    int Count() const { return static_cast<int>(items.size()); }
    int First() const { return grid.FirstOnPageOf(selected); }
    RecordNo At(int cell) const { return cell < Count() ? items[cell] : 0; }
    RecordNo Current() const { return At(selected); }
};

// scrapbook_view.cpp
ViewPage Scrap_Create(int type, AppState& app);
void Scrap_Reload(ScrapState& page);  // after any change of the scrapbook, or of whose it is
void Scrap_Select(ScrapState& page, int cell);

// page_paint.cpp
std::u16string Scrap_GetTitle(const ScrapState& page);
void Scrap_Paint(const ScrapState& page);
bool Scrap_PreloadOne(const ScrapState& page, int step);  // of the pages beside this one; false when all are

// scrapbook_commands.cpp
void Scrap_OnCommand(ScrapState& page, int command);
void Scrap_OnInitMenuPopup(const ScrapState& page, Menu popup);
void Scrap_OnDrop(ScrapState& page, const Transfer& dropped);

// self_test.cpp
void Scrap_SelfTest(ScrapState& page);
