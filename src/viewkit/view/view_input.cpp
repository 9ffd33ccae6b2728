/*
 * Turns presses, mouse movement, keys and typed characters into selecting, scrolling, opening and
 * moving. The state of a move is in view.drag: filled outlines mean that one is under way, and
 * by_keys tells whether the arrow keys or the mouse have it. A press notes the point and takes the
 * mouse; once it has slipped far enough, VIEW_BEGIN_MOVE lets the view fill the outlines, DragTo
 * shifts them, and Drop reports the distance with VIEW_DROP_MOVE. Arrow keys join at the same
 * message, and a timer drops their move. Outlines are drawn by inverting pixels, so they have to
 * be taken away before they change.
 */
#include "viewkit/view/view_input.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/viewkit.h"
#include "viewkit/frame/key_state.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_paint.h"
#include "viewkit/view/view_services.h"

namespace {

// TimerScroll runs during a move by the mouse, TimerDrop during one by keys. EndDrag kills both,
// so it needn't know which it was.
enum ViewTimer { TimerScroll = 1, TimerDrop = 2 };
constexpr int kThreshold = 4;  // pixels that the mouse may slip before it means a move

RecordNo SelectedObject(const ViewState& view) {
    return static_cast<RecordNo>(Window_SendMessage(view.window, VIEW_GET_OBJECT));
}
RecordNo SelectedIndividual(const ViewState& view) {
    return static_cast<RecordNo>(Window_SendMessage(view.window, VIEW_GET_INDIVIDUAL));
}

void ShowSelection(ViewState& view) {
    View_UpdateStatusBar(view);
    View_Services().update_title(view.owner->main_window);
}

// ---- may boxes be moved? ----

enum class MoveRule { NoBoxes, Refused, Allowed };
// Refused leads to a message, NoBoxes to silence. The two trees depend on their own setting, and
// the custom value differs: 1 in TreeFormat, 0 in DescendantBook. Without a file a setting reads
// as 0.
MoveRule RuleFor(const ViewState& view) {
    const FamilyFile* file = view.owner->file.get();
    const auto setting = [&](StyleKey key) { return file ? Style_GetValue(*file, view.style, key) : 0; };
    constexpr std::uint32_t custom_tree = 1, custom_descendants = 0;
    switch (view.type) {
        case AncestorTree:
            return setting(Opt::TreeFormat) == custom_tree ? MoveRule::Allowed : MoveRule::Refused;
        case DescendantTree:
            return setting(Opt::DescendantBook) == custom_descendants ? MoveRule::Allowed : MoveRule::Refused;
        case AncestorFan:
        case DescendantFan:
        case HourglassFan:
        case HourglassTree:
        case VerticalTree:
        case AllInOneTree: return MoveRule::Refused;
    }
    return MoveRule::NoBoxes;
}

// Speaks only when a person is selected; a picture dragged in such a view gets no answer. A tree
// of ancestors or descendants could be movable, so there the text depends on whether it belongs to
// a book.
void TellWhyNot(const ViewState& view) {
    if (!SelectedIndividual(view)) return;
    const int text = !View_IsAncDescTree(view.type) ? Text::BoxesStay
                     : view.book_item               ? Text::BoxesStayInBook
                                                    : Text::BoxesNeedCustomTree;
    MsgBox_StringId(view.window, text, MB_OK | MB_ICONINFORMATION);
}

// ---- moving ----

void LetGoOfMouse(ViewState& view) {
    // When another window has the mouse by now, it must keep it. Otherwise the mouse goes back to
    // the window that had it before the press, and the exchange forgets that window so that it
    // isn't given the mouse twice.
    if (Capture_Get() != view.window) return;
    if (const Window before = std::exchange(view.drag.capture_before, nullptr))
        Capture_Set(before);
    else
        Capture_Release();
}

// The corner by which a move is measured. A reference past the end means the last outline. The
// outlines mustn't be empty: size() - 1 would wrap around and the index would lie outside.
Point Corner(const ViewDrag& drag) {
    const Rect& outline = drag.outlines[std::min(drag.reference, drag.outlines.size() - 1)];
    return {outline.left, outline.top};
}

// Shifts the outlines by the way from drag.last to the pixel. The first shift covers the whole way
// since the press: pressed at x 100 and now at 106, they move by 6. A slip of 4 pixels or less
// doesn't start a move by the mouse; keys go by single pixels and skip that test.
void DragTo(ViewState& view, Point pixel) {
    ViewDrag& drag = view.drag;
    const int dx = pixel.x - drag.last.x, dy = pixel.y - drag.last.y;
    if (!drag.dragging) {
        if (!drag.by_keys && std::abs(dx) <= kThreshold && std::abs(dy) <= kThreshold) return;
        drag.dragging = true;
        // Taken before the first shift and in logical units, so that what the view scrolls during
        // the move counts as part of the way.
        drag.from = View_DeviceToLogical(view, Corner(drag));
    }
    // Has to come before the shift: the old outlines vanish by being drawn again at the same
    // place.
    View_HideOutlines(view);
    for (Rect& outline : drag.outlines) outline = outline.moved(dx, dy);
    drag.last = pixel;
    drag.shown = true;
    const ScreenDevice device(view.window);
    View_DrawOutlines(view, device);
}

// How far the boxes were moved; nothing when they stayed.
ViewPoint EndDrag(ViewState& view) {
    ViewDrag& drag = view.drag;
    // Erasing needs the outlines, and giving the mouse back needs capture_before. That is why
    // view.drag is emptied last.
    View_HideOutlines(view);
    LetGoOfMouse(view);
    Timer_Kill(view.window, TimerScroll);
    Timer_Kill(view.window, TimerDrop);
    ViewPoint way;
    if (drag.dragging && !drag.outlines.empty()) {
        const ViewPoint to = View_DeviceToLogical(view, Corner(drag));
        // As y begins anew on each page, whole pages are added. From y 20000 on page 1 to y 500 on
        // page 2, with paper 26400 high, the way is 500 - 20000 + 26400 = 6900. The third value is
        // the page of arrival, not a difference.
        way = {to.x - drag.from.x,
               to.y - drag.from.y + (to.page - drag.from.page) * view.page_metrics.paper.cy, to.page};
    }
    drag = {};
    return way;
}

// The drag is over and emptied before the view hears of it, so its answer finds neither outlines
// nor a held mouse.
void Drop(ViewState& view) {
    const ViewPoint way = EndDrag(view);
    Window_SendMessage(view.window, VIEW_DROP_MOVE, 0, AsParam(&way));
    ShowSelection(view);
}

// At the border the view scrolls under the outlines; the further out, the faster.
void ScrollAtBorder(ViewState& view) {
    // With a scroll_edge of 20 the zone is 40 pixels wide. In a client area from 0 to 800, 0 to 39
    // scrolls back by lines, 760 to 799 forward by lines, and anything outside by pages; between
    // them nothing happens. The cursor is asked for its position because the timer brings none.
    const int near = 2 * view.drag.scroll_edge;
    const Rect client = Window_ClientRect(view.window);
    const Point cursor = Window_ToClient(view.window, Cursor_Position());
    const auto code = [&](int at, int low, int high) {
        if (at < low) return int{SB_PAGEUP};
        if (at < low + near) return int{SB_LINEUP};
        if (at >= high) return int{SB_PAGEDOWN};
        return at >= high - near ? int{SB_LINEDOWN} : -1;
    };
    // Both directions are tested by themselves, so that a corner scrolls both ways.
    if (const int across = code(cursor.x, client.left, client.right); across >= 0)
        View_Scroll(view, false, across);
    if (const int down = code(cursor.y, client.top, client.bottom); down >= 0) View_Scroll(view, true, down);
}

bool BeginMove(ViewState& view, Point start, bool by_keys) {
    // The first parameter is true while Ctrl is up. The view answers through View_BeginDrag, which
    // sets view.drag anew; by_keys can therefore be set only afterwards. If no outline was added,
    // there is nothing to move.
    Window_SendMessage(view.window, VIEW_BEGIN_MOVE, !Key_IsDown(VK_CONTROL), AsParam(&start));
    view.drag.by_keys = by_keys;
    return !view.drag.outlines.empty();
}

// One pixel for each press. The move is done when no key follows for a while.
bool MoveByKey(ViewState& view, int key) {
    if (RuleFor(view) != MoveRule::Allowed) return false;
    // Outlines that are there already belong to the move that earlier presses began, and this
    // press carries it on.
    if (view.drag.outlines.empty() && !BeginMove(view, {}, true)) return false;
    if (!view.drag.by_keys) return true;  // the mouse has them
    Point to = view.drag.last;
    if (key == VK_LEFT) --to.x;
    if (key == VK_RIGHT) ++to.x;
    if (key == VK_UP) --to.y;
    if (key == VK_DOWN) ++to.y;
    DragTo(view, to);
    // Each press sets the same timer again, so the 500 milliseconds count from the last key.
    Timer_Set(view.window, TimerDrop, 500, [&view](Window, int) { View_FinishMove(view); });
    return true;
}

// ---- keys ----

void ScrollByKey(ViewState& view, bool vertical, int code, std::int64_t to = 0) {
    // The end of scrolling is told only when something moved.
    if (View_Scroll(view, vertical, code, to)) View_Scroll(view, vertical, SB_ENDSCROLL);
}

// A selection that can't be moved leaves the arrow to scrolling. Ctrl makes left and right go by
// pages; up and down go by lines even with it.
void OnArrow(ViewState& view, int key, bool selected) {
    if (selected && MoveByKey(view, key)) return;
    const bool back = key == VK_LEFT || key == VK_UP, vertical = key == VK_UP || key == VK_DOWN;
    if (!vertical && Key_CtrlOnly())
        ScrollByKey(view, false, back ? SB_PAGEUP : SB_PAGEDOWN);
    else
        ScrollByKey(view, vertical, back ? SB_LINEUP : SB_LINEDOWN);
}

// Home and End go to the left and right border here. With Ctrl they go to the first and last item,
// which View_OnKey sees to.
void OnPlainKey(ViewState& view, int key) {
    switch (key) {
        case VK_PRIOR: return ScrollByKey(view, true, SB_PAGEUP);
        case VK_NEXT: return ScrollByKey(view, true, SB_PAGEDOWN);
        case VK_HOME: return ScrollByKey(view, false, SB_THUMBPOSITION, 0);
        case VK_END: return ScrollByKey(view, false, SB_THUMBPOSITION, view.panels->horizontal.maximum);
        case VK_DELETE:
            if (View_IsAncDescTree(view.type)) Window_PostMessage(view.window, WM_COMMAND, CommandDelete);
    }
}

}  // namespace

// ---- outlines ----

void View_DrawOutlines(const ViewState& view, Device device) {
    const SavedDevice saved(device);
    DC_SelectPen(device, Pen32_Create(PS_DOT, 0, 0));
    // The drawing mode would work on a filling, too, so the inside gets none. The transparent
    // background leaves the gaps between the dots alone.
    DC_SelectBrush(device, Brush(NULL_BRUSH));
    DC_SetBkMode(device, TRANSPARENT);
    // This mode inverts what lies under the black dots. The same rectangles drawn a second time
    // bring the old pixels back.
    DC_SetROP2(device, R2_NOTXORPEN);
    for (const Rect& outline : view.drag.outlines) G32_Rectangle(device, outline);
}

void View_HideOutlines(ViewState& view) {
    if (!view.drag.shown) return;
    // What waits to be painted gets them, too: then they are everywhere or nowhere.
    Window_Update(view.window);
    view.drag.shown = false;
    const ScreenDevice device(view.window);
    View_DrawOutlines(view, device);
}

void View_ShowOutlines(ViewState& view) {
    // Outlines that are up already are left alone, since drawing them again would erase them.
    // Before the first shift there is nothing to show, and `shown` stays as it is.
    if (!view.drag.dragging || std::exchange(view.drag.shown, true)) return;
    const ScreenDevice device(view.window);
    View_DrawOutlines(view, device);
}

// ---- moving ----

void View_BeginDrag(ViewState& view, Point start, int scroll_edge) {
    // Everything else begins anew, but the window that had the mouse was noted at the press,
    // before the move began, and LetGoOfMouse still needs it.
    const Window capture_before = view.drag.capture_before;
    view.drag = {.scroll_edge = scroll_edge, .last = start, .capture_before = capture_before};
}

void View_FinishMove(ViewState& view) {
    if (!view.drag.by_keys) {
        // The way that EndDrag returns is dropped, and without VIEW_DROP_MOVE the boxes stay where
        // they were.
        if (!view.drag.outlines.empty()) EndDrag(view);
        return;
    }
    try {
        Drop(view);
    } catch (const ProgramError& error) {
        // An error that ends no more than a command stops here, so that the click or command
        // waiting behind the move still runs. Graver ones go on.
        if (ErrorLevel(error.code()) > LevelEndsCommand) throw;
    }
}

// ---- mouse ----

void View_OnButtonDown(ViewState& view, unsigned message, Point pixel, int keys) {
    // A move by keys that still waits is done first, as the click may select something else.
    View_FinishMove(view);
    if (!view.painting_allowed || !Paint_Allowed()) return;
    Window_SendMessage(view.owner->main_window, MAIN_SET_FOCUS_PANE, PaneFocus,
                       reinterpret_cast<LParam>(view.window));
    if (Focus_Get() != view.window) Focus_Set(view.window);
    if (view.empty) return;

    const bool twice = message == WM_LBUTTONDBLCLK, left = twice || message == WM_LBUTTONDOWN;
    const ViewPoint point = View_DeviceToLogical(view, pixel);
    // A double click is reported as a simple press, so views needn't know it. What is selected may
    // be asked only after this message.
    Window_SendMessage(view.window, VIEW_CLICK, left ? WM_LBUTTONDOWN : message, AsParam(&point));
    const RecordNo object = SelectedObject(view), individual = SelectedIndividual(view);
    ShowSelection(view);

    if (message == WM_RBUTTONDOWN) return View_Services().context_menu(view, object, pixel);
    if (!left) return;
    if (twice && object && !view.owner->archive_mode) {
        if (view.selected_picture >= 0) return View_OnCommand(view, CommandPictureProperties);
        ViewPlace place;
        Window_SendMessage(view.window, VIEW_GET_OBJECT_PLACE, 0, AsParam(&place));
        View_Services().run_object(view, object, View_RectToDevice(view, place), keys & MK_CONTROL ? -1 : 0);
        return;
    }
    if (view.type == KinseekerReport || view.type == ResearchJournal)
        Window_SendMessage(view.window, VIEW_GET_OBJECT_PLACE, 0, twice);
    if (twice) {
        if (individual) Window_PostMessage(view.owner->main_window, WM_COMMAND, CommandFamilyPage);
    } else if (individual || view.selected_picture >= 0) {
        // Only a preparation: the outlines stay empty until the mouse has slipped far enough. The
        // former owner of the mouse has to be noted before the mouse is taken.
        view.drag.last = pixel;
        view.drag.capture_before = Capture_Get();
        Capture_Set(view.window);
    }
}

void View_OnMouseMove(ViewState& view, Point pixel, int keys) {
    if (view.drag.by_keys) return;
    if (!(keys & MK_LBUTTON) || Capture_Get() != view.window) {
        if (!view.drag.outlines.empty()) EndDrag(view);  // somebody else took the mouse
        return;
    }
    if (!view.drag.outlines.empty()) return DragTo(view, pixel);
    // While there are no outlines, drag.last still holds the point of the press. A slip of 4
    // pixels is ignored, 5 in either direction begins the move.
    const Point pressed = view.drag.last;
    if (std::abs(pixel.x - pressed.x) <= kThreshold && std::abs(pixel.y - pressed.y) <= kThreshold) return;
    switch (RuleFor(view)) {
        case MoveRule::Allowed:
            if (!BeginMove(view, pressed, false)) return;
            Timer_Set(view.window, TimerScroll, 250, [&view](Window, int) { ScrollAtBorder(view); });
            return DragTo(view, pixel);
        // The mouse is let go before the message. The next movement then finds it gone and doesn't
        // bring the message up again.
        case MoveRule::Refused: LetGoOfMouse(view); return TellWhyNot(view);
        case MoveRule::NoBoxes: return;
    }
}

void View_OnLeftButtonUp(ViewState& view) {
    if (view.drag.by_keys) return;
    // Without outlines the press was only a click, and just the mouse has to be given back.
    if (!view.drag.outlines.empty())
        Drop(view);
    else
        LetGoOfMouse(view);
}

// ---- keys ----

void View_OnKey(ViewState& view, int key, bool down) {
    // For the Ctrl key itself the event tells the state. The cursor is renewed only when that
    // state changes, not with each repeat of a held key.
    const bool ctrl = key == VK_CONTROL ? down : Key_IsDown(VK_CONTROL);
    if (std::exchange(view.ctrl_held, ctrl) != ctrl)  // the cursor may tell what moves along
        Window_SendMessage(view.window, WM_SETCURSOR, reinterpret_cast<WParam>(view.window), 1);
    if (!down || (!Key_NoModifiers() && !Key_CtrlOnly())) return;
    const bool individual = SelectedIndividual(view) != 0, picture = view.selected_picture >= 0;
    // A selected person takes the arrows with or without Ctrl, a picture only without; with Ctrl
    // the arrows then scroll.
    if (key >= VK_LEFT && key <= VK_DOWN)
        return OnArrow(view, key, individual || (picture && !Key_CtrlOnly()));
    if (Key_NoModifiers()) {
        if (key != VK_DELETE || individual || picture) OnPlainKey(view, key);
    } else if (key == VK_HOME || key == VK_END) {
        View_ShowEnd(view, key == VK_HOME ? ViewHome : ViewLast);
    }
}

// Typing in the view goes on in the toolbar's name box, if it has one. Tab only moves the focus
// there and isn't passed on; other control characters are ignored.
void View_OnChar(ViewState& view, char16_t character, LParam repeat) {
    if (character != u'\t' && character < u' ') return;
    const Window main = view.owner->main_window;
    const LResult toolbar = Window_SendMessage(main, MAIN_GET_PANE, PaneToolbar);
    if (!toolbar ||
        !(Window_SendMessage(reinterpret_cast<Window>(toolbar), TOOLBAR_GET_STATE) & ToolbarNameBox))
        return;
    if (Window_SendMessage(main, MAIN_GET_PANE, PaneFocus) != toolbar)
        Window_SendMessage(main, MAIN_SET_FOCUS_PANE, PaneFocus, toolbar);
    if (character != u'\t') Window_SendMessage(reinterpret_cast<Window>(toolbar), WM_CHAR, character, repeat);
}
