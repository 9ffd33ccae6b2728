#pragma once
// What views need of the folders above this one. Each folder fills in its own at start-up; what nobody filled
// in does nothing, so a view also runs alone.

#include <functional>
#include <map>
#include <string>
#include <utility>

#include "platform/ui/menus/menu.h"
#include "storage/books/books.h"
#include "viewkit/drawing/gfx.h"
#include "viewkit/view/view_state.h"

// A function that somebody may fill in. Without one nothing happens, and the answer is empty.
template <typename F>
class Service;
template <typename Result, typename... Arguments>
class Service<Result(Arguments...)> {
  public:
    Service() = default;
    template <typename Function>
    Service(Function function) : function_(std::move(function)) {}
    explicit operator bool() const { return static_cast<bool>(function_); }
    Result operator()(Arguments... arguments) const { return function_ ? function_(arguments...) : Result(); }

  private:
    std::function<Result(Arguments...)> function_;
};

struct ViewServices {
    // Dialogs of the menus, by command and style index: see View_SetDialog.
    std::map<std::pair<int, int>, Service<bool(ViewState&)>> dialogs;

    // ---- printing ----
    Service<bool(ViewState&)> choose_batch;  // lets the user fill GroupCommon; false: cancelled

    // ---- what charts and reports carry ----
    Service<void(ViewState&)> draw_header;
    Service<void(ViewState&)> draw_footer;
    Service<void(ViewState&)> load_fonts;  // of its boxes, from the view's style
    // The room that a chart's title takes at the left and above it. May enlarge the chart.
    Service<Size(ViewState&, Size& chart)> measure_title;
    Service<std::u16string(const ViewState&)> status_text;  // when nothing is selected

    // ---- books ----
    // Before an item is shown: numbers the book's pages, and makes the item look like a part of it.
    Service<void(AppState&, const BookItem&)> prepare_item;
    Service<void(AppState&, const BookItem&)> edit_text;  // returns when the user closes the editor
    Service<void(ViewState&)> count_pages;                // the item's number of pages is pages_down
    // Of a book item: its header or footer on view.page, and the number that a page of it has in the book.
    Service<std::u16string(const ViewState&, bool footer)> book_page_text;
    Service<std::u16string(const ViewState&, int page)> book_page_number;

    // ---- pictures that the user placed on a chart ----
    Service<void(ViewState&)> load_pictures;  // from the view's style
    Service<void(ViewState&, Point corner, RecordNo attachment)> place_picture;
    Service<void(ViewState&)> remove_picture;  // the selected one, from the style

    // ---- pictures and objects ----
    Service<Size(const FamilyFile&, RecordNo attachment)> object_size;  // logical units; 0 x 0: none stored
    // Draws it as large as fits, by PictureFit.
    Service<void(const RenderContext&, const FamilyFile&, RecordNo attachment, const Rect& room, int fit)>
        draw_object;
    // Runs a verb: 0 the object's own, -1 and below those of the menu. True when something changed.
    Service<bool(ViewState&, RecordNo attachment, const Rect& pixels, int verb)> run_object;
    Service<void(ViewState&, RecordNo attachment)> copy_object;
    Service<void(const ViewState&, RecordNo attachment, Menu)> object_menu;  // 0: nothing is selected
    Service<void(ViewState&, RecordNo attachment, Point pixel)> context_menu;

    // ---- the web service ----
    // Until somebody fills these in, views leave Publish greyed.
    Service<bool(ViewState&)> confirm_upload;  // true: the user agrees
    // Send a file as that kind of item, or the people whom a chart marks, and tell the user how it went.
    // True: the server has taken it.
    Service<bool(ViewState&, const std::string& path, int kind)> upload;
    Service<bool(ViewState&, const std::u16string& title)> upload_people;
    // Shows the page on which the archive disc of that number is ordered, or tells what is missing for it.
    Service<void(Window owner, std::uint32_t disc)> order_disc;

    // ---- the main window ----
    // What Back returns to: a kind of view with its people.
    Service<void(AppState&, int kind, RecordNo individual, RecordNo marriage)> add_to_history;
    Service<void(AppState&, RecordNo book)> forget_book;  // it was deleted: Back doesn't lead to it
    // These ask the user about what he would lose. False: he wants to stay.
    Service<bool(AppState&, int kind)> show_view;
    Service<bool(AppState&, const BookItem&)> open_item;
    Service<bool(AppState&)> close_item;  // the one shown, if any
    // Lets the user choose another person for an item whose own was deleted. False: he would rather not.
    Service<bool(AppState&, const BookItem&)> check_item_person;
    Service<void(AppState&)> update_toolbar;  // after a change of what the view or the file allows
    Service<void(Window main_window)> update_title;
    // The data are others now: the search's window goes, with what was found.
    Service<void(AppState&)> close_find;
};

ViewServices& View_Services();

// Enters the dialog behind a command of the Contents, Format or Picture menu (view_commands.cpp lists them)
// for the views with these style indexes (PermanentStyle); with none, for all that have no dialog of their
// own. It answers whether something changed; the view base then builds the view anew. What has no dialog is
// grey.
void View_SetDialog(int command, std::initializer_list<int> style_indexes, Service<bool(ViewState&)> dialog);
const Service<bool(ViewState&)>* View_FindDialog(const ViewState& view, int command);
