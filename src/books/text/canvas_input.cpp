// The messages of the editor's pages: mouse, keys, and those of a text field.

#include <climits>
#include <utility>

#include "books/text/text_canvas.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"

namespace {

constexpr std::chrono::milliseconds kThirdClick{400};  // after a double click, selects the paragraph
constexpr int kDragStep = 50;  // milliseconds between the steps of scrolling while the mouse selects

// Control changes the horizontal moves and those to the ends; up and down do the same with and
// without it.
constexpr struct {
    int key;
    CaretMove plain, with_control;
} kMoves[] = {
    {VK_LEFT, CaretMove::Left, CaretMove::WordLeft},
    {VK_RIGHT, CaretMove::Right, CaretMove::WordRight},
    {VK_UP, CaretMove::Up, CaretMove::Up},
    {VK_DOWN, CaretMove::Down, CaretMove::Down},
    {VK_HOME, CaretMove::LineStart, CaretMove::TextStart},
    {VK_END, CaretMove::LineEnd, CaretMove::TextEnd},
};

}  // namespace

// Windows reports single and double clicks only, so a third is recognised here by time and place:
// it must come within kThirdClick of the double click and hit the selection, whose ends count as
// inside. A plain click also starts a drag.
void TextCanvas::OnButton(Point pixel, bool extend, bool twice) {
    Focus_Set(window_);
    const Hit hit = HitTest(pixel);
    const auto now = std::chrono::steady_clock::now();
    const bool thrice = now < third_click_until_ && hit.position >= editing_.selection().begin &&
                        hit.position <= editing_.selection().end;
    // After any click but a double one the time is already over, so a fourth click in a row is a
    // plain one again.
    third_click_until_ = twice ? now + kThirdClick : now;
    if (hit.picture && !extend) {
        editing_.Select(hit.picture->range());
    } else if (thrice) {
        const std::size_t paragraph = hit.position.paragraph;
        editing_.Select({{paragraph, 0}, {paragraph, view_.text.doc.paragraphs[paragraph].text.size()}});
    } else if (twice) {
        editing_.SelectWord(hit.position);
    } else {
        editing_.MoveTo(hit.position, extend);
        dragged_to_ = pixel;
        // With the capture, moves and the release of the button arrive even when the mouse is
        // outside the window.
        Capture_Set(window_);
        // A mouse held still outside sends no moves. The timer repeats the last drag instead, so
        // that the text goes on scrolling.
        Timer_Set(window_, DragTimer, kDragStep);
    }
    Follow();
}

void TextCanvas::OnDrag(Point pixel) {
    dragged_to_ = pixel;
    editing_.MoveTo(HitTest(pixel).position, true);
    Follow();
}

// Tells whether the key was used. Other keys go to the default procedure, among them Delete in a
// read-only text.
bool TextCanvas::OnKey(int key) {
    const bool shift = Key_IsDown(VK_SHIFT), control = Key_IsDown(VK_CONTROL);
    if (const auto row = std::ranges::find(kMoves, key, [](const auto& each) { return each.key; });
        row != std::end(kMoves)) {
        editing_.Move(control ? row->with_control : row->plain, shift);
    } else if (key == VK_PRIOR || key == VK_NEXT) {
        const Rect caret = CaretRect();
        // Nine tenths of the window, so that some lines stay in sight: at a height of 600 it is
        // 540 down or -540 up.
        const int step = Window_ClientRect(window_).height() * (key == VK_PRIOR ? -9 : 9) / 10;
        // The new place is looked up before scrolling, since HitTest takes pixels of the window as
        // it stands now. Scrolling by the same step then leaves the caret at about the same
        // height.
        editing_.MoveTo(HitTest({caret.left, (key == VK_PRIOR ? caret.top : caret.bottom) + step}).position,
                        shift);
        ScrollTo(top_ + step);
    } else if (key == VK_DELETE && !IsReadOnly()) {
        editing_.Erase(control ? CaretMove::WordRight : CaretMove::Right);
    } else {
        return false;
    }
    Follow();
    return true;
}

// Characters outside the basic plane arrive as two messages. U+1F600 comes as D83D, which the mask
// turns into D800 and which is kept, then as DE00, which gives DC00 and is typed together with the
// kept half.
void TextCanvas::OnChar(char16_t unit) {
    constexpr char16_t control_backspace = 0x7F;
    if (IsReadOnly()) return;
    // Taken out with every character, so that a first half not followed at once by its second is
    // dropped and can't join a later one.
    const char16_t first_half = std::exchange(first_half_, 0);
    if ((unit & 0xFC00) == 0xD800)
        first_half_ = unit;
    else if ((unit & 0xFC00) == 0xDC00 && first_half)
        editing_.Type(std::u16string{first_half, unit});
    else if (unit == u'\b' || unit == control_backspace)
        editing_.Erase(unit == u'\b' ? CaretMove::Left : CaretMove::WordLeft);
    else if (unit == u'\r' && Key_IsDown(VK_SHIFT))
        editing_.Type({&kRichLineBreak, 1});
    else if (unit >= u' ' || unit == u'\r' || unit == u'\t')
        editing_.Type({&unit, 1});
    else
        return;
    Follow();
}

// Lets other code treat the canvas like an edit field. The texts are passed as pointers to
// std::u16string and not as character buffers, so senders must know this window. The two messages
// that only ask return at once; the ones that change something go on to Follow.
std::optional<LResult> TextCanvas::OnFieldMessage(unsigned message, WParam wParam, LParam lParam) {
    const RichTextDoc& doc = view_.text.doc;
    switch (message) {
        case WM_GETTEXT: return std::ssize(*FromParam<std::u16string>(lParam) = BookText_Flat(doc));
        case EM_GETLIMITTEXT: return INT_MAX;
        case EM_SETSEL:
            // A negative start drops the selection and leaves the caret in place. Otherwise start
            // and end become start and length: 5 and 9 give 5 and 4. A negative end stands for the
            // rest of the text.
            if (wParam < 0)
                editing_.MoveTo(editing_.caret(), false);
            else
                editing_.Select(BookText_RangeOf(
                    doc, {static_cast<std::size_t>(wParam),
                          static_cast<std::size_t>(lParam < 0 ? INT_MAX : lParam - wParam)}));
            break;
        case EM_REPLACESEL: editing_.Insert(*FromParam<const std::u16string>(lParam)); break;
        default: return std::nullopt;
    }
    Follow();
    return 0;
}

std::optional<LResult> TextCanvas::OnMessage(unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case WM_PAINT: Paint(); return 0;
        // Says that the background is done, which keeps Windows from clearing it before each paint
        // and so avoids flicker.
        case WM_ERASEBKGND: return 1;
        case WM_SIZE: ScrollTo(top_); return 0;
        case WM_VSCROLL: OnScroll(LoWord(wParam), HiWord(wParam)); return 0;
        case WM_SETCURSOR: Cursor_Show(CURSOR_IBEAM); return 1;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            message == WM_SETFOCUS ? Blink() : Timer_Kill(window_, BlinkTimer);
            Window_InvalidateRect(window_, CaretRect(), false);
            return 0;
        case WM_TIMER:
            // Two timers share this message. The one for dragging acts only while the mouse is
            // outside, as inside WM_MOUSEMOVE does the work.
            if (wParam == BlinkTimer) {
                caret_on_ = !caret_on_;
                Window_InvalidateRect(window_, CaretRect(), false);
            } else if (dragged_to_ && !Window_ClientRect(window_).contains(*dragged_to_)) {
                OnDrag(*dragged_to_);
            }
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            OnButton(PointOf(lParam), wParam & MK_SHIFT, message == WM_LBUTTONDBLCLK);
            return 0;
        case WM_MOUSEMOVE:
            // The button is checked too, so that a drag whose release never arrived doesn't go on
            // selecting.
            if (dragged_to_ && wParam & MK_LBUTTON) OnDrag(PointOf(lParam));
            return 0;
        case WM_LBUTTONUP:
            // Ends what OnButton began: the drag position, the timer and the capture belong
            // together.
            dragged_to_.reset();
            Timer_Kill(window_, DragTimer);
            Capture_Release();
            return 0;
        case WM_RBUTTONUP: return Window_SendMessage(Window_Parent(window_), message, wParam, lParam);
        case WM_KEYDOWN: return OnKey(static_cast<int>(wParam)) ? std::optional<LResult>(0) : std::nullopt;
        case WM_CHAR: OnChar(static_cast<char16_t>(wParam)); return 0;
    }
    return OnFieldMessage(message, wParam, lParam);
}

// The window's slot must hold the canvas before the first message gets here. window_ is set each
// time, so that the handlers can rely on it from the first message on. An empty answer means not
// handled, whereas 0 is an answer of its own.
LResult TextCanvas::Procedure(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto& canvas = *FromParam<TextCanvas>(Window_GetLong(window, SLOT_RECORD));
    canvas.window_ = window;
    const std::optional<LResult> answer = canvas.OnMessage(message, wParam, lParam);
    return answer ? *answer : Window_DefProc(window, message, wParam, lParam);
}
