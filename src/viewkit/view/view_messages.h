#pragma once
// The messages between the main window, the active view and the view base.
//
// The main window sends them to whatever fills its view area: charts and reports, which stand on the view
// base (view_base.h), and pages of controls, such as the family page. Each answers those that it needs and
// hands the rest to View_DefWndProc or its dialog's own default. What isn't answered gives 0.

#include <string>

#include "platform/ui/drawing/geometry.h"
#include "platform/ui/windows/message.h"

// A place in a view: logical units (1/2400 inch). Pages count from 1; charts drawn in one piece have page 0.
struct ViewPoint {
    int x = 0;
    int y = 0;
    int page = 0;
    bool operator==(const ViewPoint&) const = default;
};
enum ViewEnd : int { ViewHome = 0, ViewLast = 1 };
struct ViewPlace {
    ViewEnd which = ViewHome;
    Rect rect;
    int page = 1;
};

enum CommitStep : int {
    CommitNow = 0,    // store what is being edited; the answer 0 refuses
    CommitAgain = 1,  // posted after a refusal, so that the user sees what is wrong
    CommitResume = 2,
    CommitSuspend = 3,  // a commit failed: don't ask again until CommitResume
};

enum ViewMessage : unsigned {
    // From the main window, to any view
    VIEW_COMMIT = 2024,           // wParam CommitStep
    VIEW_REBUILD = 2025,          // read the data and build everything anew. The view base sends it, too
    VIEW_MAKE_CURRENT = 2026,     // make the selected person and family the workspace's current ones
    VIEW_CURRENT_CHANGED = 2027,  // show the workspace's current person
    VIEW_RELAYOUT = 2028,  // the view area or the content has a new size: fit the window. Follows every build
    // wParam command, lParam 0 before the commit, 1 after it; not 0: send it to me
    VIEW_TAKES_COMMAND = 2031,
    // show what was found: lParam the individual, wParam its field's code and which occurrence of the fact
    VIEW_GO_TO_INDIVIDUAL = 2033,
    VIEW_GO_TO_HUSBAND = 2034,  // the same with a marriage, found by its husband
    VIEW_GO_TO_WIFE = 2035,
    VIEW_GO_TO_SLOT = 2043,     // the same in a scrapbook: lParam the position in the list of attachments
    VIEW_GET_SLOT = 2044,       // the position of the one that is selected
    VIEW_DETACH_WORDS = 2082,   // the fields stop completing and learning: the file is about to go
    VIEW_UPDATE_STATUS = 2036,  // wParam active, lParam repaint now
    VIEW_FONTS_CHANGED = 2042,  // read the fonts of the boxes again
    VIEW_GO_TO_ROW = 2039,      // posted; lParam a position in the name index's marked list
    VIEW_SHOWS_FAMILY = 2052,   // not 0: a family is shown, not an individual
    VIEW_EXPORT = 2055,         // posted: write the report to a file
    VIEW_MARK_SELECTED = 2056,  // wParam field code of a work mark: set it on all that are selected
    VIEW_GO_TO_CURRENT = 2057,  // shown again while it is empty; 0: send VIEW_CURRENT_CHANGED
    VIEW_DISC_CHANGED = 2058,   // posted: the archive disc was taken out or changed; open it again
    VIEW_IS_EMPTY = 2080,
    VIEW_BUBBLE_HELP = 2076,  // lParam BubbleQuery (status_bar.h); the main window takes it, too

    // From the view base, to charts and reports
    VIEW_DRAW = 2029,           // draw what lies in drawing_rect on the device `drawing`, for the page `page`
    VIEW_GET_END = 2032,        // lParam ViewPlace: the place of its first or last item; 0 has none
    VIEW_GET_TEXT = 2038,       // lParam std::u16string: what Copy puts on the clipboard beside the picture
    VIEW_GET_RICH_TEXT = 2138,  // lParam std::string: the same as RTF
    VIEW_CLICK = 2046,          // wParam WM_LBUTTONDOWN, ..., lParam const ViewPoint: select what lies there
    VIEW_GET_OBJECT = 2047,     // the attachment of the selected picture or object
    VIEW_GET_INDIVIDUAL = 2048,  // the selected individual
    // lParam ViewPlace: rect and page of the selected picture or object. The name-search reports (Kinseeker,
    // journal) get it after a left click, with lParam 1 for a double click
    VIEW_GET_OBJECT_PLACE = 2054,
    VIEW_BATCH_BEGIN = 2049,  // see printing/print_batch.h
    VIEW_BATCH_END = 2050,
    VIEW_PUBLISH = 2084,  // send the view to the user's home page; he has agreed. Not 0: it has arrived
    // wParam 1 with everything below, 0 the box alone (Ctrl); lParam Point in pixels, or (0, 0) for a move by
    // keys, which the view replaces. Call View_BeginDrag if something can move
    VIEW_BEGIN_MOVE = 2086,
    VIEW_DROP_MOVE = 2087,  // lParam const ViewPoint: how FAR it was moved, not where to; (0, 0) is not moved
    VIEW_LAYOUT_AGAIN = 2088,     // place everything again, without reading the data
    VIEW_PICTURE_DELETED = 2090,  // the selected placed picture is gone
    VIEW_FORGET_OBJECT = 2091,    // nothing is selected any more
};

enum MainMessage : unsigned {
    MAIN_GET_VIEW_AREA = 2030,      // lParam Rect: the client area without toolbar and status bar
    MAIN_VIEW_CHANGED = 2079,       // posted; wParam topic of the cue card
    MAIN_OPEN_ARCHIVE_FILE = 2081,  // lParam const ArchiveFile
    MAIN_REBUILD_DONE = 2092,       // posted: ends the file's hold, once no VIEW_REBUILD waits any more
    MAIN_GET_PANE = 3025,           // wParam PaneView, PaneToolbar, PaneFocus; answers the window
    MAIN_SET_FOCUS_PANE = 3026,     // wParam PaneFocus, lParam the window
    PANE_LOST_FOCUS = 3027,         // to the one that was the focus pane until then
    MAIN_GET_WORKSPACE = 3030,      // see Main_GetAppState

    // The active view gets these as they come, and VIEW_FONTS_CHANGED
    MAIN_OBJECT_CHANGED = 2040,  // wParam: it may have another size; lParam its FILEID
    MAIN_OBJECT_CLOSED = 2053,   // or opened, in the program that edits it
    // wParam the FamilyFile, lParam an attachment. All that share its object are deleted; the view gets the
    // message before each of them.
    MAIN_DELETE_OBJECT = 2051,

    // wParam MainQuery. Those that the main window doesn't know go to the active view.
    MAIN_QUERY = 8192,
    MAIN_QUERY_FILE = 8193,
};
enum MainPane : int { PaneView = 0, PaneToolbar = 1, PaneFocus = 2 };
enum MainQuery : int {
    QueryIsThere = 0,
    QueryViewKind = 1,
    QueryError = 7,     // that is pending
    QueryFindings = 2,  // of MAIN_QUERY_FILE: checks the file, and answers how much is wrong
};

// The family file that the archive viewer has unpacked.
struct ArchiveFile {
    std::string path;
    int number = 0;                // of the archive, for the title
    std::uint32_t individual = 0;  // to begin with; 0: the list of all
};

enum ToolbarMessage : unsigned {
    TOOLBAR_GET_COMMAND = 2024,  // from the main window: which button was that?
    TOOLBAR_GET_STATE = 2025,    // answers ToolbarFlags
    TOOLBAR_SET_STATE = 2026,    // wParam ToolbarFlags; they hold until the view goes
};
enum ToolbarFlags : unsigned {
    ToolbarPlain = 1,
    ToolbarNameBox = 2,  // a field takes what is typed in the view, and sends it VIEW_GO_TO_ROW
};
