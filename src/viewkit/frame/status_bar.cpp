/*
 * Keeps a child window at the bottom of its parent and paints text panes and key indicators from
 * one record per window. StatusBar_Create fills that record and hands it to the window, WM_CREATE
 * hangs it in the window's slot, and WM_DESTROY deletes it. The other calls on a bar fetch it
 * through StateOf, change it and invalidate what has to be painted again. SetPanes notes only the
 * wanted widths; positions come from PlacePanes, which StatusBar_Layout runs, so a new bar has no
 * size until it is laid out.
 */
#include "viewkit/frame/status_bar.h"

#include <algorithm>
#include <memory>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "storage/styles/view_type.h"
#include "texts/help.h"
#include "texts/labels.h"
#include "texts/viewkit.h"
#include "viewkit/frame/key_state.h"

namespace {

constexpr int kMostPanes = 4;
// In UTF-16 units. StatusBar_SetText cuts longer texts; the news isn't cut.
constexpr std::size_t kMostText = 254;
constexpr unsigned kRefreshKeys = 2024;
constexpr int kNewsTimer = 1, kNewsMilliseconds = 15'000;

struct Pane {
    std::u16string text;
    int wanted = 0;  // above 0 percent, below 0 pixels
    int left = 0;
    int width = 0;
    bool own_colours = false;
    ColorRef text_colour = 0;
    ColorRef background = 0;
};

struct StatusBarState {
    Window window = nullptr;
    unsigned keys = 0;
    std::vector<Pane> panes;
    // One for each key in `keys`, in the order of kKeys. UpdateKeyTexts relies on that.
    std::vector<Pane> indicators;  // of the keys shown
    std::u16string news;           // in place of the first pane's text
    std::u16string covered;        // that text; another one ends the news
};

// A bar is in here from WM_CREATE to WM_DESTROY, so StatusBar_RefreshIndicators posts to no window
// that is gone.
std::vector<Window> live_bars;

// ---- measures ----

int Border() { return GetSystemMetrics(SM_CXBORDER); }
// Distances are multiples of the system's border width: with a border of 1 pixel the gap is 8 and
// the margin 3.
int Gap() { return 8 * Border(); }
int Margin() { return 3 * Border(); }

// The desktop's own, unless the settings name another.
Font BarFont() {
    // The settings are asked at each measuring and painting, so another font counts from the next
    // layout on. Size and weight matter only when a face is named.
    const std::u16string face = Ini_GetString(Label(Name::ProgramSection), Label(Name::BarFontKey), {});
    if (face.empty()) return Font32_Stock(SYSTEM_FONT);
    const int points = Ini_GetFontSize(Label(Name::ProgramSection), Label(Name::BarFontSizeKey), 8);
    ScreenDevice screen;
    return Font32_Create(
        {.height = Font32_HeightFromPoints(points, DC_Capabilities(screen, LOGPIXELSY)),
         .weight = Ini_GetInt(Label(Name::ProgramSection), Label(Name::BarFontWeightKey), 400),
         .face = face});
}

int TextWidth(std::u16string_view text) {
    ScreenDevice screen;
    DC32_SelectFont(screen, BarFont());
    // One margin for each side, the same that DrawPane takes off again before it writes.
    return G32_GetTextExtentPoint(screen, text).cx + 2 * Margin();
}

int BarHeight() {
    ScreenDevice screen;
    DC32_SelectFont(screen, BarFont());
    const TextMetrics metrics = DC_GetTextMetrics(screen);
    // The 7 borders are 3 above and 2 below a pane (PaneRect) and its own 2 edges (DrawPane). With
    // a border of 1 and a font 16 high without leading, the bar is 23 high, the pane 18, and 16
    // are left for the text. Change these places together.
    return metrics.height + metrics.external_leading + 7 * Border();
}

StatusBarState* StateOf(Window bar) {
    // WM_DESTROY empties the slot, so a bar that is being destroyed also gives null here.
    return bar ? FromParam<StatusBarState>(Window_GetLong(bar, SLOT_RECORD)) : nullptr;
}

// ---- the keys ----

struct KeyText {
    unsigned key;
    std::uint32_t text;
};
constexpr KeyText kKeys[] = {{StatusInsert, Text::PaneOverwrite},
                             {StatusCapsLock, Text::PaneCapitals},
                             {StatusNumLock, Text::PaneNumbers}};

bool IsShown(unsigned key) {
    // The other way round than the locks: the indicator tells of overwriting, so it shows when
    // insert mode is off.
    if (key == StatusInsert) return !Key_IsInsertMode();
    return key == StatusCapsLock ? Key_CapsLockOn() : Key_NumLockOn();
}

// `i` moves on only for keys in the mask, so mask and indicators must have been set together, as
// SetPanes does.
void UpdateKeyTexts(StatusBarState& state) {
    std::size_t i = 0;
    for (const KeyText& key : kKeys)
        if (state.keys & key.key)
            state.indicators[i++].text = String_Load(IsShown(key.key) ? key.text : Text::PaneEmpty);
}

// ---- layout ----

void PlacePanes(StatusBarState& state) {
    const int gap = Gap();
    int free =
        Window_ClientRect(state.window).width() - 2 * gap - (static_cast<int>(state.panes.size()) - 1) * gap;
    for (const Pane& indicator : state.indicators) free -= indicator.width + gap;
    // Percentages count as 0 here; a pixel width is negative, so adding it takes it away.
    for (const Pane& pane : state.panes) free += std::min(pane.wanted, 0);
    // In a narrow window the percentages still share a sixth of the screen's width, 320 pixels of
    // 1920. What stands further right may then lie beyond the edge.
    free = std::max(free, GetSystemMetrics(SM_CXSCREEN) / 6);
    int x = gap;
    for (Pane& pane : state.panes) {
        pane.left = x;
        // Rounds down, so a few pixels can stay unused at the right. Nothing checks that the
        // percentages add up to 100.
        pane.width = pane.wanted < 0 ? -pane.wanted : pane.wanted * free / 100;
        x += pane.width + gap;
    }
    for (Pane& indicator : state.indicators) {
        indicator.left = x;
        x += indicator.width + gap;
    }
}

void SetPanes(StatusBarState& state, unsigned keys, const std::vector<int>& widths) {
    // Without the hook the mask is 0 and the bar gets no indicators at all, whatever the caller
    // asked for.
    state.keys = Key_IsHookOn() ? keys : 0;
    state.panes.clear();
    // Widths after the fourth are dropped. The new panes start without text and colours of their
    // own.
    for (const int width : widths)
        if (state.panes.size() < kMostPanes) state.panes.push_back({.wanted = width});
    state.indicators.clear();
    // Measured with the text for the key's active state and kept, so nothing moves when the
    // indicator goes empty.
    for (const KeyText& key : kKeys)
        if (state.keys & key.key) state.indicators.push_back({.width = TextWidth(String_Load(key.text))});
    UpdateKeyTexts(state);
}

// Painting, invalidating and the search under the mouse all take their place from here, so they
// agree. It needs the positions that PlacePanes has set.
Rect PaneRect(const StatusBarState& state, const Pane& pane) {
    const Rect client = Window_ClientRect(state.window);
    return {pane.left, client.top + 3 * Border(), pane.left + pane.width, client.bottom - 2 * Border()};
}

// ---- painting ----

void DrawPane(const StatusBarState& state, const Pane& pane, std::u16string_view text, Device device) {
    const int border = Border();
    const Rect rect = PaneRect(state, pane);
    // This asks for the pane's own text, not the one drawn: an empty pane looks like the bar, even
    // while it shows news.
    const bool own_colours = pane.own_colours && !pane.text.empty();
    const BrushRef dark = Brush(ColorDarkEdge), light = Brush(ColorLightEdge);
    G32_FillRect(device, rect, own_colours ? Brush_Create(pane.background) : Brush(ColorBarFace));
    // The edges go over the filled ground: dark at the top and left, light at the bottom and
    // right, which makes the pane look sunken.
    G32_FillRect(device, {rect.left, rect.top, rect.right, rect.top + border}, dark);
    G32_FillRect(device, {rect.left, rect.top, rect.left + border, rect.bottom}, dark);
    G32_FillRect(device, {rect.left, rect.bottom - border, rect.right, rect.bottom}, light);
    G32_FillRect(device, {rect.right - border, rect.top, rect.right, rect.bottom}, light);
    DC_SetTextColor(device, own_colours ? pane.text_colour : Color(ColorBarText));
    const Rect inside = rect.grown(-Margin(), -border);
    DC_ExtTextOutClipWithEllipsis(device, inside.left, inside.top, ETO_CLIPPED, inside, text);
}

void Paint(StatusBarState& state) {
    PaintDevice device(state.window);
    const Rect client = Window_ClientRect(state.window);
    const int border = Border();
    G32_FillRect(device, client, Brush(ColorBarFace));
    G32_FillRect(device, {client.left, client.top, client.right, client.top + border}, Brush(ColorDarkLine));
    G32_FillRect(device, {client.left, client.top + border, client.right, client.top + 2 * border},
                 Brush(ColorLightLine));
    DC32_SelectFont(device, BarFont());
    // Otherwise the text would be drawn on a ground of its own and cover the pane's colour.
    DC_SetBkMode(device, TRANSPARENT);
    for (const Pane& pane : state.panes) {
        // Pane 0 is known by its address. front() is asked only within the loop, so there is at
        // least one pane.
        const bool has_news = &pane == &state.panes.front() && !state.news.empty();
        DrawPane(state, pane, has_news ? state.news : pane.text, device);
    }
    for (const Pane& indicator : state.indicators) DrawPane(state, indicator, indicator.text, device);
}

// Without `now` the pane is painted when the window next handles its paint message; with it,
// before this returns.
void Refresh(const StatusBarState& state, const Pane& pane, bool now) {
    Window_InvalidateRect(state.window, PaneRect(state, pane), false);
    if (now) Window_Update(state.window);
}

LResult StatusBar_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    StatusBarState* state = StateOf(window);
    switch (message) {
        case WM_CREATE:
            state = FromParam<StatusBarState>(FromParam<const CreateInfo>(lParam)->parameter);
            state->window = window;
            // From here on StateOf finds the record. The panes are already in it, since
            // StatusBar_Create sets them before it makes the window.
            Window_SetLong(window, SLOT_RECORD, AsParam(state));
            live_bars.push_back(window);
            return 0;
        case WM_DESTROY:
            std::erase(live_bars, window);
            // Emptied before the record is deleted, so that later messages to this window find
            // null and not a dangling pointer.
            Window_SetLong(window, SLOT_RECORD, 0);
            delete state;
            return 0;
        case WM_PAINT:
            if (state) Paint(*state);
            return 0;
        case WM_TIMER:
            // A timer repeats until it is killed; the news needs it just once.
            Timer_Kill(window, kNewsTimer);
            if (state) state->news.clear();
            Window_Invalidate(window);
            return 0;
        case kRefreshKeys:
            if (!state) return 0;
            // The keys are read now, not when the message was posted, so the last of several
            // messages shows the latest state.
            UpdateKeyTexts(*state);
            for (const Pane& indicator : state->indicators) Refresh(*state, indicator, true);
            return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

// Null without a record or for a number out of range. Indicators can't be reached this way. The
// pointer holds until SetPanes clears the panes.
Pane* PaneOf(StatusBarState* state, int pane) {
    return state && pane >= 0 && pane < static_cast<int>(state->panes.size()) ? &state->panes[pane] : nullptr;
}

}  // namespace

Window StatusBar_Create(Window parent, unsigned keys, const std::vector<int>& widths) {
    if (!Ini_GetBool(Label(Name::ProgramSection), Label(Name::StatusBarSection), true)) return nullptr;
    RegisterClass(
        {.name = Label(Name::StatusBarClass), .cursor = CURSOR_ARROW, .procedure = StatusBar_WndProc});
    auto state = std::make_unique<StatusBarState>();
    // Possible before there is a window because it measures on the screen. PlacePanes needs the
    // window's width and has to wait for StatusBar_Layout.
    SetPanes(*state, keys, widths);
    const Window bar =
        Window_CreateEx(0, Label(Name::StatusBarClass), {}, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 0, 0, 0,
                        0, parent, 0, AsParam(state.get()));
    if (bar) state.release();  // the window's now
    return bar;
}

void StatusBar_SetPanes(Window bar, unsigned keys, const std::vector<int>& widths) {
    StatusBarState* state = StateOf(bar);
    if (!state) return;
    SetPanes(*state, keys, widths);
    // The new panes have no positions yet; this gives them some and paints the bar.
    StatusBar_Layout(bar);
}

void StatusBar_Layout(Window bar) {
    StatusBarState* state = StateOf(bar);
    if (!state) return;
    const Rect area = Window_ClientRect(Window_Parent(bar));
    const int height = BarHeight();
    // Must come before PlacePanes, which reads the bar's new client width.
    Window_Move(bar, 0, area.bottom - height, area.width(), height);
    PlacePanes(*state);
    Window_Invalidate(bar);
    Window_Update(bar);
}

int StatusBar_Height(Window bar) { return StateOf(bar) ? BarHeight() : 0; }
int StatusBar_TextWidth(Window bar, std::u16string_view text) { return StateOf(bar) ? TextWidth(text) : 0; }

void StatusBar_SetText(Window bar, int pane, std::u16string_view text, bool now) {
    StatusBarState* state = StateOf(bar);
    Pane* found = PaneOf(state, pane);
    if (!found) return;
    // Stored also while news covers the pane, so the text is there when the news ends.
    found->text = text.substr(0, kMostText);
    // The first text after an empty pane is taken as the covered one. With "Page 1" covered,
    // another "Page 1" leaves the news standing and "Page 2" ends it. An empty text never does.
    // Both sides are compared after the cut, so a long text repeated still counts as the same.
    if (pane == 0 && !text.empty()) {
        if (state->covered.empty()) state->covered = found->text;
        if (state->covered != found->text) state->news.clear();
    }
    Refresh(*state, *found, now);
}

std::u16string StatusBar_GetText(Window bar, int pane) {
    const Pane* found = PaneOf(StateOf(bar), pane);
    // The pane's own text, even while the news is shown in its place.
    return found ? found->text : std::u16string();
}

void StatusBar_TellSaved(Window bar, const std::string& path) {
    StatusBarState* state = StateOf(bar);
    if (!state) return;
    state->news = Text_Format(String_Load(Text::FileIsSaved), {ToUtf16(path)});
    state->covered = state->panes.empty() ? std::u16string() : state->panes.front().text;
    // Setting the timer again starts the 15 seconds anew. Without a timer the news stays until the
    // first pane gets another text.
    if (Ui_IsOnDesktop()) Timer_Set(bar, kNewsTimer, kNewsMilliseconds);  // a script must not see it by luck
    Window_Invalidate(bar);
}

void StatusBar_RedrawPanes(Window bar, bool now) {
    StatusBarState* state = StateOf(bar);
    if (!state) return;
    for (int pane = 0; pane < static_cast<int>(state->panes.size()); ++pane)
        StatusBar_SetText(bar, pane, {}, now);
}

void StatusBar_SetPaneColour(Window bar, int pane, ColorRef text, ColorRef background) {
    StatusBarState* state = StateOf(bar);
    Pane* found = PaneOf(state, pane);
    if (!found) return;
    found->own_colours = true;
    found->text_colour = text;
    found->background = background;
    Refresh(*state, *found, false);
}

void StatusBar_SetDefaultColour(Window bar, int pane) {
    StatusBarState* state = StateOf(bar);
    Pane* found = PaneOf(state, pane);
    if (!found) return;
    found->own_colours = false;
    Refresh(*state, *found, false);
}

// Only posts, so it returns before anything is painted; each bar does the work in kRefreshKeys.
void StatusBar_RefreshIndicators() {
    for (const Window bar : live_bars) Window_PostMessage(bar, kRefreshKeys);
}

// Numbers run on from the panes to the indicators: with two panes and all three keys, Num Lock is
// 4. A disabled bar or parent gives -1 at once. After a search in vain `place` holds the last
// place tried.
int StatusBar_PaneAt(Window bar, Point screen, Rect& place) {
    const StatusBarState* state = StateOf(bar);
    if (!state || !Window_IsEnabled(bar) || !Window_IsEnabled(Window_Parent(bar))) return -1;
    int number = 0;
    for (const std::vector<Pane>* panes : {&state->panes, &state->indicators}) {
        for (const Pane& pane : *panes) {
            place = Window_MapRect(bar, nullptr, PaneRect(*state, pane));
            if (place.contains(screen)) return number;
            ++number;
        }
    }
    return -1;
}

bool StatusBar_BubbleQuery(Window bar, int view_kind, BubbleQuery& query) {
    // Each row holds for the kinds from first to last, both included, so the order of the kinds
    // matters where these differ. `tips` is the text for pane 0; those for the next panes and the
    // indicators must follow it number by number.
    constexpr struct {
        int first_kind, last_kind, tips;
    } groups[] = {{FamilyPage, FamilyPage, Tip::FamilyPagePanes},
                  {AncestorTree, AncestorTree, Tip::AncestorPanes},
                  {DescendantTree, DescendantTree, Tip::DescendantPanes},
                  {OutlineTree, OutlineTree, Tip::OutlinePanes},
                  {KinshipReport, KinshipReport, Tip::KinshipPanes},
                  {CalendarView, CalendarView, Tip::CalendarPanes},
                  {GroupSheet, GroupSheet, Tip::GroupSheetPanes},
                  {CustomReport, CustomReport, Tip::ReportPanes},
                  {LabelsView, LabelsView, Tip::LabelsPanes},
                  {ScrapbookView, ScrapbookView, Tip::ScrapbookPanes},
                  {FactsPage, MarriageNotesPage, Tip::MoreAboutPanes},
                  {ArchiveView, ArchiveView, Tip::ArchivePanes},
                  {BooksView, BooksView, Tip::BooksPanes},
                  {RegisterReport, AhnentafelReport, Tip::GenealogyReportPanes},
                  {BookIndexView, BookIndexView, Tip::BookIndexPanes},
                  {BookContentsView, BookContentsView, Tip::BookContentsPanes},
                  {KinseekerReport, KinseekerReport, Tip::KinseekerPanes}};
    const auto group = std::ranges::find_if(
        groups, [&](const auto& row) { return view_kind >= row.first_kind && view_kind <= row.last_kind; });
    // An unknown kind gives -1 too, so past the next check `group` is a real row.
    const int pane = group == std::end(groups) ? -1 : StatusBar_PaneAt(bar, query.point, query.place);
    if (pane < 0) return false;
    query.text = group->tips + pane;
    return true;
}
