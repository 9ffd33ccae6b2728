#pragma once
// The Books window: what can be added at the left, the current book's outline at the right, buttons between.
// This header is for the window's own files; others need only BooksView_Create.

#include <array>
#include <memory>
#include <optional>

#include "books/contents/book_list.h"
#include "platform/ui/controls/controls.h"
#include "storage/styles/view_type.h"
#include "viewkit/view/view_registry.h"

ViewPage BooksView_Create(int type, AppState& app);

enum BooksControl {
    AddButton = 1001,
    UpButton = 1002,
    DownButton = 1003,
    EditButton = 1007,
    RemoveButton = 1008,
    PropertiesButton = 1009,
    HelpButton = 1010,
    OutlineList = 1100,
    AvailableList = 1101,
};

struct BookRow {
    int list = AvailableList;
    int row = 0;
    bool operator==(const BookRow&) const = default;
};

// The outline of a row on its way from one list to the other.
class RowFrame {
  public:
    RowFrame(Window parent, Size size);
    ~RowFrame();
    RowFrame(const RowFrame&) = delete;
    RowFrame& operator=(const RowFrame&) = delete;
    void MoveTo(Point corner);

  private:
    std::array<Window, 4> edges_;  // left, right, top, bottom
    const Size size_;
};

struct BooksDrag {
    BookRow from;
    Point start;  // in its list
    bool moving = false;
    std::optional<BookRow> target = {};  // a row; behind the last one, their number
    std::unique_ptr<RowFrame> frame = {};
};

// No chart: it has a ViewState only so that the menus are greyed as in other views.
struct BooksViewState : ViewState {
    RecordNo shown_book = 0;  // 0: the file has none
    std::vector<AvailableItem> available;
    std::vector<BookEntry> outline;
    std::optional<BooksDrag> dragged;
    Font title_font = nullptr;
    BitmapRef icons;

    FamilyFile& file() const { return *owner->file; }
    Window Control(int id) const { return Window_Item(window, id); }
    bool CanChange() const { return shown_book && !file().IsReadOnly() && !owner->archive_mode; }
};
inline BooksViewState& BooksView_Of(Window window) {
    return static_cast<BooksViewState&>(*FromParam<ViewState>(Window_GetLong(window, SLOT_RECORD)));
}

// ---- books_view.cpp ----

// Tab and Shift+Tab in a control. False for other messages.
bool BooksView_MoveFocus(const BooksViewState& view, Window control, unsigned message, WParam key);
void BooksView_UpdateButtons(const BooksViewState& view);

// ---- item_lists.cpp ----

void BooksView_CreateList(BooksViewState& view, int id, Font font);
// Reads the current book and the saved views anew. The selection stays in its row.
void BooksView_ReloadLists(BooksViewState& view);
// One row of the two lists is selected. In place of a separator it is the row above.
void BooksView_Select(BooksViewState& view, BookRow row);
BookRow BooksView_GetSelection(const BooksViewState& view);
std::optional<std::size_t> BooksView_SelectedIn(const BooksViewState& view, int list);
// With its picture, in pixels.
int BooksView_RowWidth(const BooksViewState& view, BookRow row);
void BooksView_DrawItem(const BooksViewState& view, const DrawItem& item);
void BooksView_MeasureItem(const BooksViewState& view, MeasureItem& item);

// ---- item_drags.cpp ----

// The row under a point of the list; below the last one, their number.
int BooksView_RowAt(Window list, Point point);
// Sees the mouse in a list before the list does. True: the list isn't to get the message.
bool BooksView_OnListMouse(BooksViewState& view, Window list, unsigned message, Point point);

// ---- item_commands.cpp ----

bool BooksView_CanRun(const BooksViewState& view, int command);
void BooksView_OnCommand(BooksViewState& view, int command);
void BooksView_Drop(BooksViewState& view, BookRow from, BookRow to);
