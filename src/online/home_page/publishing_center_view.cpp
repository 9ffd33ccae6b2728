/*
 * Draws a start page of clickable texts on a centred backdrop and runs the action of the one that
 * is chosen. Mouse and keys both work by way of the hovered spot: moving or stepping sets it, and
 * a click or Enter runs it. The table of spots drives drawing, hit testing and keyboard steps, and
 * its last row shows the description of the hovered spot. The window procedure finds its state
 * through a pointer in the window's slot, so the state must live as long as the window.
 */
#include "online/home_page/publishing_center_view.h"

#include <utility>

#include "online/home_page/wizard_dialogs.h"
#include "online/service/web_pages.h"
#include "pictures/input/scrapbook_picker.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/online.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_commands.h"

namespace {

constexpr ColorRef kBlack = 0, kNavy = Color_FromRGB(0, 0, 128), kBlue = Color_FromRGB(0, 0, 255);

// The table holds plain function pointers, which can't carry an argument, so the wizard is a
// template parameter and each one gets its own function.
template <HomePageWizard Wizard>
void RunWizard(AppState& app) {
    HomePage_RunWizard(app, Wizard);
}
// Posted: the view that it shows takes this one's place.
template <int Command>
void Give(AppState& app) {
    Window_PostMessage(app.main_window, WM_COMMAND, Command);
}
void VisitHomePages(AppState& app) { Online_ShowPage(app.main_window, "Page_HomePages"); }
void SendPicture(AppState& app) { Pic_UploadScrapbookPicture(app.main_window, *app.file, app.individual, 0); }

// The action decides more than the click: a spot without one is passed over by the mouse and by
// the keys and is drawn in navy. Its description is then not shown, so 0 will do.
struct PubCenterSpot {
    Rect place;  // on the backdrop
    int text;
    int description;
    int font_height;
    void (*action)(AppState&) = nullptr;  // without one it is only read
    bool needs_host = false;
};

// clang-format off
constexpr PubCenterSpot kSpots[] = {
    {{24, 22, 676, 58},    Text::CenterHeading,     0,                           28},
    {{38, 196, 226, 220},  Text::CenterCreatePage,  Text::CenterCreatePageHint,  16, RunWizard<HomePageWizard::Create>,    true},
    {{38, 232, 226, 254},  Text::CenterUpdatePage,  Text::CenterUpdatePageHint,  14, RunWizard<HomePageWizard::Update>,    true},
    {{38, 264, 226, 286},  Text::CenterVisitPages,  Text::CenterVisitPagesHint,  14, VisitHomePages,                       true},
    {{260, 196, 448, 220}, Text::CenterCreateBook,  Text::CenterCreateBookHint,  16, Give<CommandNewBook>},
    {{260, 232, 448, 254}, Text::CenterOpenBook,    Text::CenterOpenBookHint,    14, Give<CommandOpenBook>},
    {{260, 264, 448, 286}, Text::CenterPublishBook, Text::CenterPublishBookHint, 14, Give<CommandPublishBook>,             true},
    {{482, 198, 670, 220}, Text::CenterAddReports,  Text::CenterAddReportsHint,  14, RunWizard<HomePageWizard::AddReport>, true},
    {{482, 232, 670, 254}, Text::CenterAddPicture,  Text::CenterAddPictureHint,  14, SendPicture,                          true},
    {{40, 328, 660, 368},  Text::CenterPrompt,      0,                           12},
};
// clang-format on
constexpr int kSpotCount = std::size(kSpots), kDescriptionSpot = kSpotCount - 1, kNoSpot = -1;

// A ViewState only so that the view base sees to the menus.
struct PubCenter : ViewState {
    BitmapRef tile = Bitmap_Load("VKWBmpPbCntrTile"), backdrop = Bitmap_Load("VKWBmpPbCntrBackdrop");
    int hovered = kNoSpot;  // by the mouse, or reached by the keys
};

Rect BackdropPlace(const PubCenter& view) {
    const Rect client = Window_ClientRect(view.window);
    const Size size = Bitmap_Size(*view.backdrop);
    // A backdrop 700 wide starts at 50 in a window 800 wide, and at -50 in one 600 wide, where
    // both its sides are cut off alike.
    return Rect{0, 0, size.cx, size.cy}.moved((client.width() - size.cx) / 2,
                                              (client.height() - size.cy) / 2);
}

// Drawing, hit testing and invalidating all take their place from here, so they stay in step when
// the window changes its size.
Rect PlaceOf(const PubCenter& view, int spot) {  // in the window
    const Rect backdrop = BackdropPlace(view);
    return kSpots[spot].place.moved(backdrop.left, backdrop.top);
}

void PubCenter_DrawSpot(const PubCenter& view, Device device, int index) {
    const PubCenterSpot& spot = kSpots[index];
    Rect place = PlaceOf(view, index);
    const bool describes = index == kDescriptionSpot;
    // A negative height asks Windows for the height of the characters without the internal
    // leading.
    DC32_SelectFont(device, Font32_Create({.height = -spot.font_height, .weight = 700, .face = u"Arial"}));
    DC_SetTextColor(device, index == view.hovered ? kBlue : spot.action ? kBlack : kNavy);
    // The last spot shows its own prompt until something is hovered, then the description of that
    // spot.
    const int text = describes && view.hovered != kNoSpot ? kSpots[view.hovered].description : spot.text;
    DrawText(device, String_Load(text), place,
             (describes ? DT_CENTER : DT_LEFT) | DT_WORDBREAK | DT_NOCLIP | DT_NOPREFIX);
}

void PubCenter_Paint(const PubCenter& view) {
    const PaintDevice device(view.window);
    const Rect backdrop = BackdropPlace(view);
    // Tiles are needed only where the backdrop leaves a margin. They go first, because the
    // backdrop is painted over them.
    if (backdrop.left > 0 || backdrop.top > 0)
        Bitmap_Tile(device, Window_ClientRect(view.window), *view.tile);
    Bitmap_Paint(device, backdrop, *view.backdrop);
    // The texts have no background of their own. The backdrop painted just before wipes out the
    // old ones, so a changed description doesn't overlap the last.
    DC_SetBkMode(device, TRANSPARENT);
    for (int spot = 0; spot < kSpotCount; ++spot) PubCenter_DrawSpot(view, device, spot);
}

void Hover(PubCenter& view, int spot) {
    if (spot == view.hovered) return;
    // The exchange stores the new spot and yields the old one. Going from spot 1 to spot 2 redraws
    // 1, 2 and the description at 9. The test for kNoSpot keeps -1 from being used as an index
    // into the table.
    for (const int changed : {std::exchange(view.hovered, spot), spot, kDescriptionSpot})
        if (changed != kNoSpot) Window_InvalidateRect(view.window, PlaceOf(view, changed), false);
}

int SpotAt(const PubCenter& view, Point point) {
    for (int spot = 0; spot < kSpotCount; ++spot)
        if (kSpots[spot].action && PlaceOf(view, spot).contains(point)) return spot;
    return kNoSpot;
}

// Takes the hovered spot and no point, so that the keys can use it too. A mouse click must
// therefore call Hover first.
void PubCenter_Click(const PubCenter& view) {
    if (view.hovered == kNoSpot) return;
    const PubCenterSpot& spot = kSpots[view.hovered];
    if (!spot.needs_host || Online_RequireHost(view.owner->main_window)) spot.action(*view.owner);
}

void Step(PubCenter& view, int way) {
    // With nothing hovered the search starts from the heading at 0, so a step forward lands on 1
    // and a step back on 8, passing the prompt at 9.
    int spot = std::max(view.hovered, 0);
    for (int tried = 0; tried < kSpotCount; ++tried) {
        // Adding the count keeps the sum from going negative: from 0 backwards, (0 - 1 + 10) % 10
        // is 9. From 8 forwards it passes 9 and 0, which have no action, and stops at 1.
        spot = (spot + way + kSpotCount) % kSpotCount;
        if (kSpots[spot].action) return Hover(view, spot);
    }
}

void OnKey(PubCenter& view, int key) {
    if (key == VK_RETURN || key == VK_SPACE) PubCenter_Click(view);
    if (key == VK_TAB) Step(view, Key_IsDown(VK_SHIFT) ? -1 : 1);
    if (key == VK_UP || key == VK_DOWN) Step(view, key == VK_UP ? -1 : 1);
}

void FillViewArea(const PubCenter& view) {
    Rect area;
    // Sent, not posted: the main window has to fill in the area before the next line reads it.
    Window_SendMessage(view.owner->main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
    Window_Move(view.window, area.left, area.top, area.width(), area.height());
    Window_Invalidate(view.window, false);
}

LResult PubCenter_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    PubCenter& view = *FromParam<PubCenter>(Window_GetLong(window, SLOT_RECORD));
    switch (message) {
        // Stored here because PubCenter_Create gets the handle only when creation is over, while
        // the handlers already need it for their messages.
        case WM_CREATE: view.window = window; return 0;
        case WM_PAINT: PubCenter_Paint(view); return 0;
        // Answering 1 tells Windows that the background is done. Painting covers the whole window
        // anyway, and erasing first would make it flicker.
        case WM_ERASEBKGND:
        case VIEW_COMMIT: return 1;
        case VIEW_RELAYOUT: FillViewArea(view); return 0;
        case VIEW_UPDATE_STATUS:
            StatusBar_SetText(view.owner->status_bar, 0, String_Load(Text::PublishingHint));
            return 0;
        case WM_INITMENUPOPUP: View_OnInitMenuPopup(view, reinterpret_cast<Menu>(wParam), lParam); return 0;
        case WM_SETFOCUS:
            Window_SendMessage(view.owner->main_window, MAIN_SET_FOCUS_PANE, PaneFocus, AsParam(window));
            return 0;
        case WM_SETCURSOR:
            // In help mode, or away from a spot that can be clicked, the default procedure sets
            // the cursor.
            if (view.owner->help_mode || SpotAt(view, Window_ToClient(window, Cursor_Position())) == kNoSpot)
                break;
            Cursor_Show(CURSOR_HAND);
            return 1;
        case WM_MOUSEMOVE: Hover(view, SpotAt(view, PointOf(lParam))); return 0;
        case WM_LBUTTONUP:
            // Hovering again at the release makes the click fit the place of the mouse, even if a
            // key has moved the spot since. A release beside every spot clears it, and the click
            // then does nothing.
            Hover(view, SpotAt(view, PointOf(lParam)));
            PubCenter_Click(view);
            return 0;
        // Without this, a dialog-style message loop would keep Tab and the arrows for itself and
        // OnKey would not see them.
        case WM_GETDLGCODE: return DLGC_WANTALLKEYS | DLGC_WANTTAB | DLGC_WANTARROWS;
        case WM_KEYDOWN: OnKey(view, static_cast<int>(wParam)); return 0;
        case WM_COMMAND: return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

ViewPage PubCenter_Create(int type, AppState& app) {
    Undo_BeginAction(*app.file, 0);
    const auto view = std::make_shared<PubCenter>();
    View_InitState(*view, type, &app);
    view->style = view->book_style = Style_GetPermanent(*app.file, view->style_index);
    // Commands and menus that this page has no use for, such as printing, undo and the picture
    // menu, listed for the view base.
    view->unsupported.insert({CommandPrint, CommandBatchPrint, CommandPageSetup, CommandUndo, PopupPeople,
                              PopupPicture, PopupContents, PopupFormat, CommandRelationshipCalculator,
                              CommandSoundexCalculator});
    StatusBar_SetPanes(app.status_bar, StatusNumLock, {100});
    // The window gets only a bare pointer to the state. The returned page holds the shared one, so
    // it must be kept until the window is gone.
    const Window window = GenWnd_Create(0, {}, WS_CHILD | WS_CLIPSIBLINGS, {}, app.main_window, 0,
                                        PubCenter_WndProc, AsParam(view.get()));
    // Placed before it is shown, so it doesn't appear first with the empty size it was created
    // with.
    FillViewArea(*view);
    Window_Show(window);
    Window_SendMessage(window, VIEW_UPDATE_STATUS, 1);
    Focus_Set(window);
    return {window, view};
}
