/*
 * A scrolling list of rows with a caption and two values, where the rows that are choices carry a
 * pair of radio buttons. Show takes the caller's rows, measures them and creates the buttons;
 * ScrollTo then places everything that moves. Clicks and keys end in OnOption, which writes
 * keep_left into the caller's row, so the rows have to live as long as they are shown. Keys
 * pressed in a button are handed on to the pane by OptionProc. MergePane_Register has to run
 * before a dialog with such a pane is created.
 */
#include "exchange/merge/dialogs/merge_pane_control.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "tables/layout/cell_text.h"
#include "texts/labels.h"

namespace {

constexpr int kMargin = 5, kRowGap = 4;
constexpr int kWrapped = DT_WORDBREAK | DT_NOPREFIX;

constexpr std::string_view kOptionClass = "VKWClassMergeOption";  // radio buttons whose keys reach the pane
// Zero until the class is registered. OptionProc needs it to reach the behaviour that it builds
// on.
int option_class = 0;

class Pane {
  public:
    explicit Pane(Window window) : window_(window) {}
    bool seen() const { return seen_; }

    // The order matters: the columns are needed for measuring, the measured rows for the scroll
    // bar and the position. Both x values are in the parent's coordinates.
    void Show(std::vector<MergeRow>& rows, int left_x, int right_x) {
        // Measure creates new buttons for the new rows; the old ones would stay on top of them.
        for (const Window option : Window_Children(window_)) Window_Destroy(option);
        rows_ = rows;
        // With the values at 120 and 320 in the parent, the second column ends at 520, before the
        // shift into the pane.
        const auto own = [&](int x) { return Window_MapPoint(Window_Parent(window_), window_, {x, 0}).x; };
        // The second value is as wide as the first, which leaves room for the scroll bar.
        columns_ = {kMargin, own(left_x), own(right_x), own(right_x + (right_x - left_x))};
        Measure();
        // Has to come before ScrollTo, which sets it at once if all rows fit into the pane.
        seen_ = false;
        current_ = NextChoice(-1, 1);
        ScrollBar_Show(window_, SB_VERT, tops_.back() > Height());
        ScrollTo(0);
    }

    void Paint() const {
        const PaintDevice device(window_);
        G32_FillRect(device, device.rect(), Brush_FromSysColor(COLOR_WINDOW));
        DC32_SelectFont(device, TextFont());
        DC_SetBkMode(device, TRANSPARENT);
        // Rows that lie wholly above or below the visible part are left out.
        for (int row = 0; row < std::ssize(rows_); ++row)
            if (tops_[row + 1] > scrolled_ && tops_[row] < scrolled_ + Height()) DrawRow(device, row);
    }

    void OnScroll(int how, int thumb) {
        const int line = line_height_ + kRowGap;
        switch (how) {
            case SB_LINEUP: return ScrollTo(scrolled_ - line);
            case SB_LINEDOWN: return ScrollTo(scrolled_ + line);
            // A page is one line shorter than the pane, so a line of the old view stays visible.
            // ScrollTo corrects positions beyond either end.
            case SB_PAGEUP: return ScrollTo(scrolled_ - Height() + line);
            case SB_PAGEDOWN: return ScrollTo(scrolled_ + Height() - line);
            case SB_TOP: return ScrollTo(0);
            case SB_BOTTOM: return ScrollTo(tops_.back());
            case SB_THUMBPOSITION: return ScrollTo(thumb);  // when the thumb is let go
        }
    }

    void OnOption(int id) {
        // The numbers count in pairs from 2: row 0 has 2 and 3, row 3 has 8 and 9. So 9 / 2 - 1
        // gives row 3, and the odd number means the right value. Others are ignored.
        if (id < 2 || id / 2 > std::ssize(rows_)) return;
        current_ = id / 2 - 1;
        rows_[current_].keep_left = id % 2 == 0;
        ShowCurrent();
    }

    // The keys of its options come here, too. Tab goes from row to row before it leaves the pane.
    bool TakesTab() const { return NextChoice(current_, Key_IsDown(VK_SHIFT) ? -1 : 1) >= 0; }
    void OnKey(int key) {
        switch (key) {
            case VK_LEFT:
            // The arrows name the side to keep; they don't move through the buttons as in an
            // ordinary group.
            case VK_RIGHT: return Choose(key == VK_LEFT);
            case VK_TAB: return Step(Key_IsDown(VK_SHIFT) ? -1 : 1);
            case VK_UP: return Step(-1);
            case VK_DOWN: return Step(1);
            case VK_PRIOR: return OnScroll(SB_PAGEUP, 0);
            case VK_NEXT: return OnScroll(SB_PAGEDOWN, 0);
            case VK_HOME: return OnScroll(SB_TOP, 0);
            case VK_END: return OnScroll(SB_BOTTOM, 0);
        }
    }
    // The key codes from Page Up to Down are consecutive and include End, Home and the four
    // arrows.
    static bool IsOwnKey(int key) { return (key >= VK_PRIOR && key <= VK_DOWN) || key == VK_TAB; }

    void TakeFocus() const {
        // Index 0 is the left button and 1 the right, so the focus goes to the one that is
        // checked. Without a choice it stays on the pane, which then handles the keys itself.
        if (current_ >= 0) Focus_Set(options_[current_][!rows_[current_].keep_left]);
    }

  private:
    Font TextFont() const {
        return Font_Bold(reinterpret_cast<Font>(Window_SendMessage(Window_Parent(window_), WM_GETFONT)));
    }
    int Height() const { return Window_ClientRect(window_).height(); }

    // Where a text may stand, for a row that begins at `top`.
    Rect TextRoom(const MergeRow& row, int column, int top) const {
        // A message runs over all columns up to the right end; other texts stop before the next
        // column.
        const int right = columns_[row.kind == MergeRow::Message ? 3 : column + 1] - kMargin;
        return {columns_[column], top, right, top + line_height_};
    }
    static const std::u16string& TextOf(const MergeRow& row, int column) {
        return column == 0 ? row.caption : column == 1 ? row.left : row.right;
    }

    // A pair of radio buttons for each choice, which stand where the values do.
    void MakeOptions() {
        // Each row gets an entry, so the row number serves as index. Rows without a choice keep
        // two null windows.
        options_.assign(rows_.size(), {});
        for (int row = 0; row < std::ssize(rows_); ++row) {
            if (rows_[row].kind != MergeRow::Choice) continue;
            for (const int column : {1, 2}) {
                const Rect room = TextRoom(rows_[row], column, 0);
                // The left button opens a new group. Otherwise a click would clear the buttons of
                // other rows, too.
                const unsigned group = column == 1 ? unsigned{WS_GROUP} : 0;
                // Created invisible at the top; ScrollTo moves it to its row and shows it. The
                // number is the one that OnOption takes apart.
                const Window option =
                    Window_CreateEx(0, kOptionClass, {}, WS_CHILD | BS_AUTORADIOBUTTON | group, room.left, 0,
                                    room.width(), line_height_, window_, row * 2 + column + 1);
                Window_SendMessage(option, WM_SETFONT, reinterpret_cast<WParam>(TextFont()), 0);
                TextCheck_SetText(option, TextOf(rows_[row], column));
                Button_SetCheck(option, rows_[row].keep_left == (column == 1));
                options_[row][column - 1] = option;
            }
        }
    }

    // Fills tops_ with one entry more than there are rows, so that tops_[row + 1] is valid for the
    // last row as well.
    void Measure() {
        const ScreenDevice device(window_);
        DC32_SelectFont(device, TextFont());
        line_height_ = DC_GetTextMetrics(device).height;
        // Needs the line height, and the loop below needs the buttons, whose heights it reads
        // after their text was set.
        MakeOptions();
        tops_ = {kMargin};
        for (int row = 0; row < std::ssize(rows_); ++row) {
            // The highest of the three cells decides, but an empty row still takes one line. From
            // a top of 5, a line of 16 puts the next row at 5 + 16 + 4 = 25.
            int height = line_height_;
            for (int column = 0; column < 3; ++column)
                if (const Window option = column ? options_[row][column - 1] : nullptr)
                    height = std::max(height, Window_ClientRect(option).height());
                else if (Rect room = TextRoom(rows_[row], column, 0); !TextOf(rows_[row], column).empty())
                    height = std::max(
                        height, DrawText(device, TextOf(rows_[row], column), room, kWrapped | DT_CALCRECT));
            tops_.push_back(tops_.back() + height + kRowGap);
        }
    }

    void DrawRow(Device device, int index) const {
        const MergeRow& row = rows_[index];
        // The gap belongs to the measured row but not to the room for its text.
        const int top = tops_[index] - scrolled_, bottom = tops_[index + 1] - scrolled_ - kRowGap;
        if (row.kind == MergeRow::Rule || row.kind == MergeRow::ValueRule) {
            const int y = (top + bottom) / 2;
            // The comparison serves as an index: a Rule begins at column 0, a ValueRule at column
            // 1, below the values.
            return G32_FillRect(device,
                                {columns_[row.kind == MergeRow::ValueRule], y, columns_[3] - kMargin, y + 1},
                                Brush_FromSysColor(COLOR_BTNSHADOW));
        }
        const int columns = row.kind == MergeRow::Choice ? 1 : 3;  // its values are controls
        for (int column = 0; column < columns; ++column) {
            Rect room = TextRoom(row, column, top);
            room.bottom = bottom;
            // Highlighting concerns the values; the caption keeps the normal colour.
            DC_SetTextColor(device,
                            GetSysColor(column && row.highlight ? COLOR_HIGHLIGHT : COLOR_WINDOWTEXT));
            DrawText(device, TextOf(row, column), room, kWrapped);
        }
    }

    // All scrolling comes through here, and so does the first placing of the buttons after Show.
    void ScrollTo(int position) {
        // Rows of 500 in a pane of 300 can scroll by 200. If they fit, only 0 is left.
        const int last = std::max(0, tops_.back() - Height());
        scrolled_ = std::clamp(position, 0, last);
        // Once the end was in view this stays true until the next Show, even if the user scrolls
        // back.
        seen_ |= scrolled_ == last;
        for (int row = 0; row < std::ssize(rows_); ++row)
            for (const int column : {1, 2})
                if (const Window option = options_[row][column - 1]) {
                    Window_MoveTo(option, columns_[column], tops_[row] - scrolled_);
                    Window_Show(option);
                }
        // Windows lets the thumb go up to maximum - page + 1. With 500 and 300 that is 499 - 300 +
        // 1 = 200, the same limit as above.
        VKW_SetScrollInfo(window_, SB_VERT, scrolled_, 0, tops_.back() - 1, Height(),
                          SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
        Window_Invalidate(window_);
    }

    // -1 when there is none.
    int NextChoice(int from, int step) const {
        // The start itself isn't tested, so -1 with a step of 1 finds the first choice, even in
        // row 0.
        for (int row = from + step; row >= 0 && row < std::ssize(rows_); row += step)
            if (rows_[row].kind == MergeRow::Choice) return row;
        return -1;
    }
    void ShowCurrent() {
        // Scrolls no further than needed. A row from 400 to 440 in a pane of 300 at position 0
        // asks for 140. The minimum comes last, so a row higher than the pane shows its beginning.
        ScrollTo(std::min(std::max(scrolled_, tops_[current_ + 1] - Height()), tops_[current_] - kMargin));
    }
    // Beyond the last choice the arrows scroll.
    void Step(int step) {
        const int next = NextChoice(current_, step);
        if (next < 0) return OnScroll(step < 0 ? SB_LINEUP : SB_LINEDOWN, 0);
        current_ = next;
        ShowCurrent();
        TakeFocus();
    }
    void Choose(bool left) {
        if (current_ < 0) return;
        // The click comes back as BN_CLICKED, and OnOption stores the answer. Keys and mouse thus
        // share one way, and the buttons can't differ from the row.
        Focus_Set(options_[current_][!left]);
        Window_SendMessage(options_[current_][!left], BM_CLICK);
    }

    const Window window_;
    // Only a view of the caller's vector, which must not grow or go away meanwhile.
    std::span<MergeRow> rows_;
    std::array<int, 4> columns_{};                // where each begins, and the last ends
    std::vector<int> tops_{0};                    // of the rows, and the end of the last
    std::vector<std::array<Window, 2>> options_;  // of the rows that are choices
    int line_height_ = 0, scrolled_ = 0;
    int current_ = -1;  // the choice that the keys change
    // A pane that was never filled holds nothing that the user could miss.
    bool seen_ = true;
};

// Null before WM_NCCREATE and after WM_NCDESTROY.
Pane* PaneOf(Window window) { return FromParam<Pane>(Window_GetLong(window, SLOT_RECORD)); }

// Takes the pane's keys away from the radio button and leaves all else to the class below.
LResult OptionProc(Window option, unsigned message, WParam wParam, LParam lParam) {
    Pane& pane = *PaneOf(Window_Parent(option));
    const LResult answer = [&] {
        if (message != WM_KEYDOWN || !Pane::IsOwnKey(static_cast<int>(wParam)))
            return SuperClass_WndProc(option_class, option, message, wParam, lParam);
        pane.OnKey(static_cast<int>(wParam));
        return LResult{0};
    }();
    if (message != WM_GETDLGCODE) return answer;
    // Without these flags the dialog would use the arrows and Tab itself. Tab is claimed only
    // while there is another choice in its direction, so that it can leave the pane after the last
    // one.
    return answer | DLGC_WANTARROWS | (wParam == VK_TAB && pane.TakesTab() ? DLGC_WANTTAB : 0);
}

LResult Procedure(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_NCCREATE) Window_SetLong(window, SLOT_RECORD, AsParam(new Pane(window)));
    Pane* const pane = PaneOf(window);
    // Without a pane the message is replaced by one that no case handles, and the default
    // procedure gets the real one.
    switch (pane ? message : WM_NULL) {
        // The slot is emptied first, so later messages find no pane.
        case WM_NCDESTROY: delete FromParam<Pane>(Window_SetLong(window, SLOT_RECORD, 0)); break;
        case WM_PAINT: pane->Paint(); return 0;
        case WM_VSCROLL: pane->OnScroll(LoWord(wParam), HiWord(wParam)); return 0;
        case WM_COMMAND:
            if (HiWord(wParam) == BN_CLICKED) pane->OnOption(LoWord(wParam));
            return 0;
        case WM_CTLCOLORBTN: return AsParam(Brush_FromSysColor(COLOR_WINDOW));
        case WM_LBUTTONDOWN: Focus_Set(window); return 0;
        case WM_KEYDOWN: pane->OnKey(static_cast<int>(wParam)); return 0;
        case WM_GETDLGCODE: return DLGC_WANTARROWS;
        // The pane hands the focus on to the checked button of the current choice, also after a
        // click on its empty space.
        case WM_SETFOCUS: pane->TakeFocus(); return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

void MergePane_Register() {
    // Must come first, as the option class is built on this one.
    TextCheck_Register();
    // The dialog calls this each time it opens, but the option class is registered just once.
    if (!option_class)
        option_class = SuperClass_Register(kOptionClass, Label(Name::TextCheckClass), OptionProc);
    RegisterClass({.name = "VKWClassMergePane", .cursor = CURSOR_ARROW, .procedure = Procedure});
}

void MergePane_Show(Window pane, std::vector<MergeRow>& rows, int left_x, int right_x) {
    PaneOf(pane)->Show(rows, left_x, right_x);
}

bool MergePane_WasSeen(Window pane) { return PaneOf(pane)->seen(); }
