#pragma once
// Work on a whole book: its items are built one after the other, each in a view that nobody sees.
//
// An item that fails, or has nothing to show, is named to the user and stops the work, as his Stop does:
// ErrorCancelled is raised. However it ends, the views have their own settings again and the workspace its
// current people.

#include <functional>

#include "storage/books/book_numbering.h"
#include "viewkit/printing/book_pages.h"

// While it lives the item stands in the slot of its kind, and its view is built.
class ShownItem {
  public:
    // `people` gets who stands on its pages. Raises what building it raises.
    ShownItem(AppState& app, const BookItem& item, BookPages* people = nullptr);
    ~ShownItem() { Close(); }
    ShownItem(const ShownItem&) = delete;
    ShownItem& operator=(const ShownItem&) = delete;

    ViewState& view() const { return *view_; }

  private:
    void Close();

    AppState& app_;
    const BookPeople current_;
    std::unique_ptr<ViewState> view_;
};

struct LoopItem {
    std::size_t position;
    const BookEntry& entry;
    ViewState* view;  // none for a placeholder
    const BookPages& people;
};
// From position `first` up to and with `last`. Advances the caller's progress box.
void BookLoop_Run(AppState& app, RecordNo book, std::size_t first, std::size_t last,
                  const std::function<void(const LoopItem&)>& visit);

// Counts the pages of all items, numbers the book and gathers its index (index/index_data.h).
BookNumbering BookLoop_Repaginate(AppState& app, RecordNo book);
// The same; a book that is too large to be published is refused with a message.
void BookLoop_CheckLimits(AppState& app, RecordNo book);
