/*
 * Shows the items of a scrapbook one by one on the full screen, pictures for a set time and clips
 * until they end. ScrapPlay_Run asks for the seconds and opens the view, whose window disables the
 * main window and starts a timer. Ticks, keys, clicks and messages of the player all lead to Show,
 * which changes the item, or to End. End enables the main window again and posts it the command
 * that brings the scrapbook back.
 */
#include "scrapbook/show/slide_show_view.h"

#include "pictures/objects/open_objects.h"
#include "pictures/store/embedded_file.h"
#include "pictures/store/object_draw.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/media.h"
#include "platform/ui/windows/input.h"
#include "scrapbook/scrapbook_list.h"
#include "storage/file/switches.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "texts/scrapbook.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kClockTimer = 1, kTickMilliseconds = 100;
constexpr unsigned kMediaMessage = WM_USER + 100;  // and the next few: see SlideShowState::plays

// A read-only file can't keep it.
struct ChosenSeconds {
    int seconds = 5;
};

std::vector<RecordNo> ItemsToShow(const AppState& app) {
    std::vector<RecordNo> items = Scrap_GetItems(*app.file, Scrap_GetOwner(app));
    std::erase_if(items, [&](RecordNo item) { return Attch_GetFlag(*app.file, item, ATTCH_NOT_IN_SHOW); });
    return items;
}

// A value out of range counts as not set: a Size of 120 gives the usual 80 and not 100.
int SettingWithin(int key, int least, int most, int usual) {
    const int value = Ini_GetInt(Db_IniSection(), Label(key), usual);
    return value >= least && value <= most ? value : usual;
}

struct SlideShowState : ViewState {
    std::vector<RecordNo> items;
    int current = 0;
    // Stands still while the show is paused or a player exists.
    int shown_for = 0;  // milliseconds
    bool preloaded = false, paused = false, ended = false;
    std::unique_ptr<MediaPlayer> player;
    unsigned plays = 0;  // each player has another message: what the last one has posted mustn't end this one

    const FamilyFile& file() const { return *owner->file; }
    // Goes through 16 numbers and then starts again, so a message would have to wait for 16
    // changes of item to be mistaken for a new one.
    unsigned PlayerMessage() const { return kMediaMessage + plays % 16; }

    Rect Room() const {
        const Rect screen = Window_ClientRect(window);
        const int percent = SettingWithin(Name::Size, 10, 100, 80),
                  shorter = std::min(screen.right, screen.bottom);
        // On a screen of 1920 by 1080, the usual settings give a square of 80 percent of 1080,
        // which is 864.
        const Size size = Db_IsSwitchedOn(Label(Name::Square), true) ? Size{shorter, shorter}
                                                                     : Size{screen.right, screen.bottom};
        return Obj_FitRect(screen, {size.cx * percent / 100, size.cy * percent / 100}, FitNotLarger);
    }

    void End() {
        // Several messages can lead here, one after another. Only the first has an effect, so the
        // command is posted once.
        if (std::exchange(ended, true)) return;
        player.reset();
        Window_Enable(owner->main_window, true);
        Window_PostMessage(owner->main_window, WM_COMMAND,
                           owner->scrapbook_of_marriage ? CommandMarriageScrapbook : CommandScrapbook);
    }

    void Show(int index) {
        // Going back from the first item ends the show just as going on from the last does.
        if (ended || index < 0 || index >= std::ssize(items)) return End();
        current = index;
        shown_for = 0;
        preloaded = false;
        player.reset();
        // Raised for pictures too, after the old player is gone, so that what it has posted no
        // longer matches PlayerMessage.
        ++plays;
        const FILEID object = Attch_GetObj(file(), items[current]);
        if (Obj_GetInfo(file(), object).value_or(ObjectInfo{}).Plays())
            if (const auto clip = Obj_LoadEmbedded(file(), object))
                player = std::make_unique<MediaPlayer>(*clip->bytes, window, PlayerMessage());
        Window_Invalidate(window, false);
    }

    void Tick() {
        // The neighbours are prepared on the first tick after a change, so that Show needn't wait
        // for them. They get the same Room as Paint uses.
        if (!std::exchange(preloaded, true)) {
            const ScreenDevice device(window);
            for (const int index : {current + 1, current - 1})
                if (index >= 0 && index < std::ssize(items))
                    Obj_Preload(Gfx_BeginRender(device, device), file(), items[index], Room(), 0);
        }
        if (paused || player) return;
        shown_for += kTickMilliseconds;
        // With 5 seconds, the fiftieth counted tick moves on.
        if (shown_for >= File_State<ChosenSeconds>(file()).seconds * 1000) Show(current + 1);
    }

    void OnKey(int key) {
        if (key == VK_ESCAPE) End();
        // While a clip plays, Escape is the one key that works.
        if (!player && (key == VK_SPACE || key == VK_RIGHT || key == VK_LEFT))
            Show(current + (key == VK_LEFT ? -1 : 1));
    }

    void OnMedia(WParam event) {
        if (event == MediaFailed) player.reset();  // it stays for its time, as a picture does
        // Events other than the end cause a repaint, which fetches the player's current frame.
        event == MediaEnded ? Show(current + 1) : Window_Invalidate(window, false);
    }

    void Paint() const {
        const PaintDevice device(window);
        const int background = SettingWithin(Name::Background, WHITE_BRUSH, NULL_BRUSH, BLACK_BRUSH);
        G32_FillRect(device, Window_ClientRect(window), Brush(background));
        if (items.empty()) return;
        Rect room = Room();
        // Until the player has a frame to give, the stored object is drawn below.
        if (const PicImage frame = player ? player->Frame() : PicImage())
            return Image_Paint(device, Obj_FitRect(room, PicImage_GetSize(frame), 0), frame);
        if (Obj_Draw(Gfx_BeginRender(device, device), file(), items[current], room, 0)) return;
        // One that is only a caption is a title card.
        DC32_SelectFont(device, Font32_Create({.height = -room.height() / 16, .face = u"Times New Roman"}));
        DC_SetBkMode(device, TRANSPARENT);
        // The stock brushes run from white over the grays to black, so gray and the darker ones
        // get white letters, and white and light gray get black ones.
        DC_SetTextColor(device, background >= GRAY_BRUSH ? Color_FromRGB(255, 255, 255) : 0);
        room.top += room.height() / 3;
        DrawText(device, Attch_GetText(file(), items[current], ATTCH_CAPTION), room,
                 DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
    }
};

LResult SlideShow_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto& show = static_cast<SlideShowState&>(*View_GetState(window));
    // Stands before the switch because the number changes with each item and can't be a case
    // label.
    if (message == show.PlayerMessage() && show.player) return show.OnMedia(wParam), 0;
    switch (message) {
        // The list of items was fixed when the state was made, so changes elsewhere don't touch a
        // running show.
        case VIEW_REBUILD:
        case VIEW_CURRENT_CHANGED:
        case MAIN_OBJECT_CHANGED: return 0;
        case WM_PAINT: show.Paint(); return 0;
        // Claims that the background is erased. Paint fills the whole window itself, and erasing
        // first would flicker.
        case WM_ERASEBKGND: return 1;
        case WM_TIMER: show.Tick(); return 0;
        case WM_KEYDOWN: show.OnKey(static_cast<int>(wParam)); return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS: show.paused = message == WM_KILLFOCUS; return 0;
        case WM_SETCURSOR: Cursor_Show(CURSOR_HIDDEN); return 1;
        case WM_LBUTTONDOWN:
        // The second of two quick clicks arrives as a double click, and so moves on as well.
        case WM_LBUTTONDBLCLK: show.player ? show.End() : show.Show(show.current + 1); return 0;
        case WM_RBUTTONDOWN:
        case WM_MBUTTONDOWN:
            if (show.player) show.End();
            return 0;
        // Doesn't destroy the window here; End leaves that to the command it posts.
        case WM_CLOSE: show.End(); return 0;
        case WM_DESTROY:
            show.player.reset();
            // Needed when the window goes without End: the main window would stay disabled. After
            // End it changes nothing.
            Window_Enable(show.owner->main_window, true);
            break;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

std::unique_ptr<ViewState> SlideShow_InitState(int type, AppState& app) {
    auto show = std::make_unique<SlideShowState>();
    View_InitState(*show, type, &app);
    show->full_screen = true;
    show->items = ItemsToShow(app);
    return show;
}

Window SlideShow_Create(ViewState& view) {
    const Window window = View_CreateWindow(view, SlideShow_WndProc);
    Window_Enable(view.owner->main_window, false);
    Timer_Set(window, kClockTimer, kTickMilliseconds);
    // Comes last, as a player needs the window for its messages. With no items it ends the show at
    // once.
    static_cast<SlideShowState&>(view).Show(0);
    return window;
}

}  // namespace

void ScrapPlay_Run(AppState& app) {
    FamilyFile& file = *app.file;
    if (ItemsToShow(app).empty()) return MsgBox_Warning(app.main_window, Text::NothingToShow);
    if (!Ole_QueryCloseObjects(&file, app.main_window)) return;
    enum { Seconds = 101 };
    const RecordNo style = Style_GetPermanent(file, PermScrapbook);
    const auto stored = static_cast<int>(Style_GetValue(file, style, Opt::SlideSeconds));
    // A reference into the file's state, where Tick reads it. The dialog writes there directly, so
    // the chosen time counts even when the style can't be changed.
    int& seconds = File_State<ChosenSeconds>(file).seconds = std::clamp(stored, 1, 999);
    if (!OptionDlg_Run(app.main_window, nullptr, 0,
                       {.dialog = "VKWDLGPLAYSCRAPBOOK",
                        .options = {Option_Number(Seconds, &seconds, 1, 999).Refusal(Text::SecondsRange)},
                        .prepare = [](OptionDialog& dialog) { dialog.MarkChanged(); }}))
        return;
    // A stored value outside 1 to 999 differs from its clamped one, and is therefore replaced even
    // if the user changes nothing.
    if (seconds != stored && !file.IsReadOnly() && !app.archive_mode)
        Obj_RunAction(file, 0, [&] {
            Style_SetValue(file, style, Opt::SlideSeconds, static_cast<std::uint32_t>(seconds));
        });
    View_Services().show_view(app, SlideShow);
}

ViewMaker SlideShow_Maker() { return {.record = SlideShow_InitState, .create = SlideShow_Create}; }
