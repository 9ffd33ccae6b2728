#pragma once
// The record that every chart and report begins with. A kind derives its own from it:
//
//     struct Timeline : ViewState { std::vector<Entry> entries; ... };
//
// Each window gets a new one; what is to last stands in the style. A field that several kinds need belongs
// here. All lengths are logical units, 1/2400 inch, unless it says pixels.

#include <cstdint>
#include <memory>
#include <set>
#include <vector>

#include "platform/ui/printing/printer.h"
#include "storage/styles/style_keys.h"
#include "storage/types.h"
#include "viewkit/app_state.h"
#include "viewkit/command_ids.h"
#include "viewkit/controls/scroll_panel.h"
#include "viewkit/view/view_messages.h"

inline constexpr int ViewInch = 2400;       // logical units
inline constexpr int ViewFullZoom = 10000;  // zooms count in 1/100 percent

struct Edges {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
};

struct DeleteDevice {
    void operator()(Device device) const { DC_Delete(device); }
};
using PrinterDevice = std::unique_ptr<struct DeviceHandle, DeleteDevice>;

// The page, and how a chart is cut into pages. Print_SetupView fills it in; without a family file it is a
// Letter page.
struct PageMetrics {
    Size paper{20400, 26400};
    Edges margins{1200, 1200, 1200, 1200};
    Edges unprintable;
    Size printable{18000, 24000};  // paper without margins
    Size overlap;                  // strip that neighbouring pages of a chart share
    // Continuous forms: the pages join without margins and overlap.
    bool join_across = false;
    bool join_down = false;
};

// What a kind of view tells the printing about itself.
struct PrintTraits {
    bool one_page_wide = false;  // so nothing overlaps or joins sideways
    bool may_overlap = true;     // which choices the dialogs offer
    bool may_join = true;
    bool may_be_blank = true;
    bool by_family = false;  // a batch prints it for each family, not for each person
    int sheet_mode = 0;      // of the group sheet
    int title = 0;           // a user text for the Print dialog, in place of the kind's name
};

struct BatchPrintRecord;  // printing/print_batch.h
struct BookPages;         // printing/book_pages.h

// Boxes on their way, shown as outlines.
struct ViewDrag {
    std::vector<Rect> outlines;  // window pixels; none while nothing is moved
    std::size_t reference = 0;   // the outline of the box that was taken hold of
    int scroll_edge = 0;         // pixels from the border where the view begins to scroll
    Point last;                  // window pixels
    ViewPoint from;              // where the reference outline lay at first
    bool by_keys = false;
    bool dragging = false;  // moved far enough to be meant
    bool shown = false;     // the outlines are on the screen
    Window capture_before = nullptr;
};

struct ChartLook;  // boxes/box_formats.h

struct ViewState {
    ViewState() = default;
    ViewState(ViewState&&) = default;
    ViewState& operator=(ViewState&&) = default;
    virtual ~ViewState() = default;

    AppState* owner = nullptr;
    int type = 0;  // kind of view: view_kinds.cpp lists them
    Window window = nullptr;
    Window active_before = nullptr;  // the workspace's view until this one came, and again afterwards

    // The settings in force: the kind's own, or those of the book item or saved view shown.
    RecordNo style = 0;
    RecordNo book_style = 0;                    // the book's; the same as `style` outside a book
    int style_index = 0;                        // PermanentStyle
    std::uint32_t Setting(StyleKey key) const;  // of `style`; 0 without a family file
    // Commands that the kind can't do, and popups that make no sense in it, by their key (menu_tools.h):
    // greyed, in the toolbars too.
    std::set<int> unsupported{CommandPublish};

    // ---- what kind of window; set before it is made ----
    bool paged = false;        // a column of pages (reports), else one drawing (charts)
    bool one_drawing = false;  // paged, but shown as one drawing all the same
    bool full_screen = false;
    bool embedded = false;         // inside another window than the main one, and as large as that
    bool print_only = false;       // never shown
    bool no_picture_copy = false;  // Copy takes only the text

    // ---- what it shows ----
    bool created = false;
    bool empty = false;  // nothing to show
    // A text's number: why the pages are bare, and what to do about it. On the screen only, never on paper.
    int bare_text = 0;
    // Whose tree or report it is: the workspace's current ones when the view was made or told to show them.
    // A kind that goes to somebody else by itself sets them, too. Moved boxes are saved under these.
    RecordNo primary_individual = 0;
    RecordNo primary_marriage = 0;
    int forced_font_size = 0;      // points, while the kind fits its texts to the page; 0: as the style says
    bool of_archive_page = false;  // the archive viewer shows a page of text, not its index
    Size chart;                    // as laid out; kept with moved boxes to notice when the chart changed
    Size content;
    Point origin;                             // of the content's corner
    int item_count = 0;                       // generations, for the status bar
    bool boxes_moved = false;                 // the user moved boxes or placed pictures
    int selected_picture = -1;                // placed picture
    bool family_rooted = false;               // about the current marriage, not the current individual
    mutable std::shared_ptr<ChartLook> look;  // of its boxes and texts: Box_Look makes it when first asked

    // ---- pages ----
    PageMetrics page_metrics;
    int pages_across = 1;
    int pages_down = 1;
    int header_height = 0;
    int footer_offset = 0;
    int footer_height = 0;
    bool header = false;
    bool footer = false;
    bool center_across = false;
    bool center_down = false;
    Point centring;  // what the content is moved by, to be centred or to begin with its first page

    // ---- how it is shown ----
    int zoom_level = 100;     // percent as chosen; 0 fits the window
    int zoom = ViewFullZoom;  // 1/100 percent, in force
    bool page_lines = false;
    std::int64_t total_width = 0;  // with margins: what can be scrolled over
    std::int64_t total_height = 0;
    Size window_size;
    bool too_wide = false;  // for the drawing library
    bool too_tall = false;
    bool relayout_follows = false;  // whoever has the content built will show it
    std::unique_ptr<ScrollPanels> panels;

    // ---- drawing ----
    PrinterDevice measuring;   // texts and pages are measured on it
    Device drawing = nullptr;  // what is drawn on right now
    Rect drawing_rect;
    int page = 0;  // drawn right now, from 1
    bool use_color = true;
    bool background = true;          // is painted by the view; off when that is done already or isn't wanted
    bool grid = true;                // of a timeline, behind its bars; off to find sheets without any
    int brightness = 0;              // of pictures, for every render context of the view
    bool blank_boxes = false;        // printed empty, to be filled in by hand
    int pages_before = 0;            // printed by the same batch, when it numbers its pages through
    bool omit_empty_lines = false;   // in boxes
    bool center_short_texts = true;  // in boxes that lost lines that way

    bool painting_allowed = true;     // off while the view's device is in use, also by a print job
    bool painting_suspended = false;  // see View_SuspendPaint
    bool blank_once = false;
    bool paints_slowly = false;  // took long last time: the user waits

    // ---- what the user does ----
    ViewDrag drag;
    bool ctrl_held = false;
    int wheel = 0;  // turned so far towards the next page
    int last_command = -1;

    // ---- books ----
    bool book_item = false;
    RecordNo book = 0;
    int item_index = 0;
    bool book_header = false;
    bool book_footer = false;
    bool book_printing = false;
    bool blank_page = false;          // only header and footer are drawn: the back of the item's last sheet
    BookPages* book_pages = nullptr;  // while the book's index is made

    // ---- printing ----
    PrintTraits printing;
    BatchPrintRecord* batch = nullptr;  // while a batch runs
};
