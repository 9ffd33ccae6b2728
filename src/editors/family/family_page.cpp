// The family page's window: set-up and messages.

#include "editors/family/family_page.h"

#include <cmath>

#include "editors/family/family_page_state.h"
#include "model/fields/field_values.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/transfer.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "texts/editors.h"
#include "texts/labels.h"
#include "viewkit/command_ids.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/fastfields/word_lists.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/help_aids.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

// Creates the family page's window, prepares its controls and turns window messages into calls to
// the page's other functions. FamPage_Create makes the record and passes its address to the
// dialog; WM_INITDIALOG stores it in the window, and from then on PageProc finds it there for each
// message. Set-up measures the template before the layout moves anything, because added child rows
// are copied from those measurements. The loading flag keeps the page from taking its own writing,
// or its destruction, for the user's typing.
constexpr int MarriageKinds = 7;
constexpr WParam CueCard = 1;

void SetUpControl(const FamPage& page, const PageControl& control) {
    const Window window = ControlOf(page, control.id);
    if (control.kind == PageControlKind::Edit) {
        Edit_SetLimit(window, control.limit);
        Edit_SetReadOnly(window, page.read_only);
    }
    if (!window) return;
    if (control.kind == PageControlKind::Combo) {
        FamPage_SetUpStatus(window);
        for (int kind = 1; kind <= MarriageKinds; ++kind)
            Combo_Add(window, FldValue_Text(ValueTable::MarriageKind, kind));
    }
    if (!control.tip) return;
    // Runs when a tip is wanted, so it sees the text of that moment. An empty field explains what
    // to type, if typing is possible; a mark for citations or alternates explains itself only when
    // it shows something. Page and control are held by reference and must outlive the tooltip.
    const auto text = [&page, &control](Window shown) {
        const bool empty = Window_GetText(shown).empty();
        switch (control.kind) {
            case PageControlKind::Cites:
            case PageControlKind::Alternates: return empty ? std::u16string() : Bubble_GetTip(control.tip);
            case PageControlKind::Edit:
                return empty && !page.read_only ? Bubble_GetTip(control.tip) : std::u16string();
            default: return Bubble_GetTip(control.tip);
        }
    };
    Tooltip_Set(window, text, TooltipKind::Help);
}

void SetUp(FamPage& page) {
    // Has to precede FamPage_Layout: these are the places as the template gives them, and
    // FamPage_MakeChildRows works from them.
    page.template_places = DlgItems_Allocate(page.window);
    const auto font = reinterpret_cast<Font>(Window_SendMessage(ControlOf(page, HusbandName), WM_GETFONT));
    page.template_font = Font32_GetLogFont(font ? font : Font32_Stock(SYSTEM_FONT));
    for (const PageControl& control : FamPage_Controls()) SetUpControl(page, control);
    FamPage_Layout(page);  // first: it tells how many children are in sight
    FamPage_ShowAsLeft(page);
    FamPage_AttachWords(page, true);
    // Files and pictures are accepted only so that the user can be told that they belong
    // elsewhere; nothing is stored from the drop.
    Window_AcceptDrops(
        page.window,
        {[](const Transfer& dragged, Point) { return !dragged.Files().empty() || dragged.HasPixels(); },
         [&page](const Transfer&) {
             MsgBox_StringId(page.window, Text::PicturesGoElsewhere, MB_OK | MB_ICONINFORMATION);
         }});
}

// True means that the page can be left or that asking is on. The two asking codes only switch
// page.interactive, which decides whether later commits may show boxes. ShowWhatIsWrong returns to
// the field and tries again, unless the user has just read the reason.
bool Commit(FamPage& page, WParam why) {
    enum : WParam { Store, ShowWhatIsWrong, AskAgain, StopAsking };
    if (why == AskAgain) return page.interactive = true;
    if (why == StopAsking) return page.interactive = false;
    if (why == ShowWhatIsWrong) {
        Focus_Set(ControlOf(page, page.now.current));  // from behind another program, too
        if (page.refusal_told) return false;
    }
    return FamPage_CommitCurrent(page, page.interactive);
}

// Asked with committed false, it claims the commands that work on unstored text, such as Select
// All. Asked with true, it always answers false, so the command is still carried out elsewhere.
bool TakesCommand(FamPage& page, int command, bool committed) {
    // These are about the text that is being typed: it mustn't be stored first.
    if (!committed) return Command_IsAboutText(command) || command == CommandSelectAll;
    if (command == CommandOnline) FamPage_BeginAction(page, 0);
    return false;
}

LResult PageProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        FamPage* page = FromParam<FamPage>(lParam);
        // Window and slot are both set before SetUp: ControlOf needs the one, and notifications
        // that arrive during set-up find the page through the other.
        page->window = window;
        Window_SetLong(window, SLOT_DIALOG_RECORD, lParam);
        SetUp(*page);
        return 0;
    }
    FamPage* page = FamPage_Of(window);
    // Messages can arrive before WM_INITDIALOG has filled the slot, or when there is no file.
    // There is nothing to store then, so a commit succeeds with 1 instead of holding up whoever
    // asked.
    if (!page || !page->owner.file)
        return message == VIEW_COMMIT ? 1 : VkwDlg_DefWndProc(window, message, wParam, lParam);
    switch (message) {
        case WM_DESTROY:
            page->loading = true;
            break;  // fields lose the focus while they go
        // The main window's colour tells whether the file can be changed.
        case WM_ERASEBKGND: return Window_SendMessage(page->owner.main_window, WM_ERASEBKGND, wParam);
        case WM_SETFOCUS:
            if (!page->now.current) page->now.current = HusbandName;
            Focus_Set(ControlOf(*page, page->now.current));  // selects nothing: typing goes on where it was
            return 0;
        case WM_KEYDOWN:
        case WM_KEYUP: return FamPage_OnKey(*page, static_cast<int>(wParam), message == WM_KEYDOWN);
        case WM_COMMAND:
            // Only notifications carry a control in lParam, so menu commands pass even while
            // loading. EN_SETFOCUS passes too, or the page would miss where the focus went.
            if (page->loading && lParam && HiWord(wParam) != EN_SETFOCUS) return 0;
            FamPage_OnCommand(*page, LoWord(wParam), HiWord(wParam), FromParam<struct WindowHandle>(lParam));
            return 0;
        case WM_VSCROLL: {
            // Indexed by the scroll code: SB_PAGEDOWN is 3 and gives VK_NEXT. The two thumb codes,
            // 4 and 5, have no key and go by the position in the high word. SB_ENDSCROLL is 8,
            // past the table, hence the test. While the thumb is dragged, nothing is committed.
            constexpr int keys[] = {VK_UP, VK_DOWN, VK_PRIOR, VK_NEXT, 0, 0, VK_HOME, VK_END};
            if (const int code = LoWord(wParam); code < SB_ENDSCROLL)
                FamPage_MoveInChildren(*page, keys[code], HiWord(wParam), code != SB_THUMBTRACK);
            return 0;
        }
        case WM_INITMENUPOPUP: FamPage_OnInitMenuPopup(*page, reinterpret_cast<Menu>(wParam)); return 0;
        case WM_RBUTTONDOWN: FamPage_OnContextMenu(*page, PointOf(lParam)); return 0;
        case EDIT_ASKS_FOR_MENU: return 1;
        case VIEW_COMMIT: return Commit(*page, wParam);
        case VIEW_REBUILD: FamPage_Reload(*page); return 0;
        case VIEW_MAKE_CURRENT: FamPage_MakeCurrent(*page); return 0;
        case VIEW_CURRENT_CHANGED: FamPage_ShowCurrent(*page); return 0;
        case VIEW_GO_TO_INDIVIDUAL:
            FamPage_GoToIndividual(*page, static_cast<RecordNo>(lParam), static_cast<FIELDCODE>(wParam));
            return 0;
        case VIEW_GO_TO_HUSBAND:
        case VIEW_GO_TO_WIFE:
            FamPage_GoToMarriage(*page, static_cast<RecordNo>(lParam), static_cast<FIELDCODE>(wParam),
                                 message == VIEW_GO_TO_WIFE);
            return 0;
        case VIEW_DETACH_WORDS: FamPage_AttachWords(*page, false); return 0;
        case VIEW_RELAYOUT: FamPage_Layout(*page); return 0;
        case VIEW_TAKES_COMMAND: return TakesCommand(*page, static_cast<int>(wParam), lParam != 0);
        case VIEW_UPDATE_STATUS: FamPage_UpdateStatus(*page, wParam != 0, lParam != 0); return 0;
        case VIEW_SHOWS_FAMILY: return FamPage_Control(page->now.current).owner == PageOwner::Marriage;
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

ViewPage FamPage_Create(int, AppState& workspace) {
    if (!workspace.file) return {};
    const auto page = std::make_shared<FamPage>(workspace);
    page->read_only = workspace.archive_mode || workspace.file->IsReadOnly();
    // The file's remembered person and family serve only when the workspace has neither; one of
    // them alone is left as it is.
    if (!workspace.individual && !workspace.marriage) {
        workspace.individual = DBPrefsGetCurrentInd(*workspace.file);
        workspace.marriage = DBPrefsGetCurrentMrg(*workspace.file);
    }
    const Window bar = workspace.status_bar;
    // Measured with 99 in the text, so that counts of two digits fit.
    const auto width = [bar](int text) {
        return -StatusBar_TextWidth(bar, Text_Format(String_Load(text), {99LL}));
    };
    StatusBar_SetPanes(bar, StatusAllKeys, {100, width(Text::ChildrenCount), width(Text::MarriagesCount)});
    const bool compact = Vkw_Edition() == EditionSleuth;
    const Window window =
        VkwDlg_Create(Label(compact ? Name::CompactFamilyPageTemplate : Name::FamilyPageTemplate),
                      workspace.main_window, PageProc, AsParam(page.get()));
    if (!window) return {};
    Window_Show(window);
    // Posted, so the main window hears of it only after this function has returned the page.
    if (!workspace.archive_mode) Window_PostMessage(workspace.main_window, MAIN_VIEW_CHANGED, CueCard);
    // The window holds a bare pointer to the page; the shared pointer returned here is what keeps
    // the record alive, and it must last as long as the window.
    return {window, page};
}

}  // namespace

// Rows beyond the template's are like its first one.
void FamPage_MakeChildRows(FamPage& page, int rows) {
    // Pixels per dialog unit, averaged over 800 units to keep the fraction. Rows are placed in
    // whole units and rounded to pixels once, so errors don't add up. At 1.625, a top of 101 is 62
    // units; 30 units further down it is 92 × 1.625 = 149.5, thus 150.
    const double unit = Dialog_MapRect({0, 0, 0, 800}).height() / 800.0;
    for (int row = TemplateRows; row < rows; ++row) {
        // Rows made earlier stay, so this can be called again whenever more are needed.
        if (ControlOf(page, InRow(ChildName, row))) continue;
        for (int id = ChildName; id < ChildName + RowOffset; ++id) {
            const Window model = ControlOf(page, id);
            Rect place;
            if (!DlgItems_FindRect(page.template_places, model, place)) continue;
            const int height = place.height();
            place.top = static_cast<int>(std::lround((std::round(place.top / unit) + row * RowUnits) * unit));
            place.bottom = place.top + height;
            const bool picture = FamPage_Control(id).kind == PageControlKind::Button;
            const Window control = Window_CreateEx(0, Window_ClassName(model),
                                                   picture ? Window_GetText(model) : std::u16string(),
                                                   Window_Style(model) & ~WS_VISIBLE, place.left, place.top,
                                                   place.width(), height, page.window, InRow(id, row));
            // The new control joins the template's places, as if it had come from the template
            // itself.
            page.template_places.emplace_back(control, place);
            SetUpControl(page, FamPage_Control(InRow(id, row)));
        }
    }
    FamPage_AttachWords(page, true);
}

// Null until WM_INITDIALOG has stored the page, which PageProc checks for.
FamPage* FamPage_Of(Window window) { return FromParam<FamPage>(Window_GetLong(window, SLOT_DIALOG_RECORD)); }

// Has to run before a family page is opened, since the view registry reaches FamPage_Create
// through this entry.
void FamPage_Startup() {
    TabStrip_Register();
    ViewKind_SetMaker({FamilyPage}, {.page = FamPage_Create});
}
