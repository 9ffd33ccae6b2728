/*
 * Holds one page of an individual or a marriage in a view with a title and a column of tabs.
 * MoreAbout_Create makes the window and the page, and ViewProc then passes the main window's
 * messages on to that page. Whenever the current record changes, the order is the same: the page
 * commits into the old record, the view takes the new one from the application, and the page opens
 * it. A tab doesn't swap the page itself but sends the main window the command for the other kind.
 */
#include "editors/more_about/more_about.h"

#include <algorithm>
#include <memory>

#include "editors/facts/fact_page.h"
#include "editors/more_about/field_pages.h"
#include "editors/notes/notes_page.h"
#include "model/fields/fields.h"
#include "model/kin/family_ops.h"
#include "model/names/record_names.h"
#include "platform/base/errors/error.h"
#include "platform/base/system.h"
#include "platform/base/text/direction.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/tooltip.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/editors.h"
#include "texts/help.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/help_aids.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int Title = 900;
constexpr WParam CueCard = 21;

// In dialog units: the largest page, and what stands around it.
constexpr int PageWidth = 330, PageHeight = 206, TitleHeight = 20, TabWidth = 40, TabHeight = 30, Gap = 4;

// A zero in the marriage columns hides the tab on a couple's page, so its command is never sent
// from there.
constexpr struct {
    int id, tip;
    int kind, command;                    // of an individual's page
    int marriage_kind, marriage_command;  // 0: a marriage has none
} kTabs[] = {
    {901, Tip::FactsPage, FactsPage, CommandFactsPage, MarriageFactsPage, CommandMarriageFactsPage},
    {902, Tip::AddressPage, AddressPage, CommandAddressPage, 0, 0},
    {903, Tip::MedicalPage, MedicalPage, CommandMedicalPage, 0, 0},
    {904, Tip::LineagePage, LineagePage, CommandLineagePage, 0, 0},
    {905, Tip::NotesPage, NotesPage, CommandNotesPage, MarriageNotesPage, CommandMarriageNotesPage},
};

// The page keeps a reference to this object, which must stay where it is for as long as the page
// lives.
struct Container : MoreAbout {
    std::unique_ptr<AboutPage> page;
    LogFont font;  // as designed
};

bool OfMarriage(int kind) { return kind == MarriageFactsPage || kind == MarriageNotesPage; }
// Without tabs their buttons are hidden and Layout gives the page the full width.
bool HasTabs() { return Vkw_Edition() != EditionSleuth; }

std::unique_ptr<AboutPage> MakePage(MoreAbout& view) {
    switch (view.kind) {
        case AddressPage: return AddressPage_Make(view);
        case MedicalPage: return MedicalPage_Make(view);
        case LineagePage: return LineagePage_Make(view);
        case NotesPage:
        case MarriageNotesPage: return NotesPage_Make(view);
        // Both kinds of fact pages end here. A new kind needs a case of its own, or it gets a
        // FactPage.
        default: return std::make_unique<FactPage>(view);
    }
}

void TakeCurrentRecord(MoreAbout& view) {
    const AppState& app = view.app;
    // A couple's page takes the application's marriage, or, if there is none, the preferred one of
    // the current individual. With neither the number is 0.
    if (!OfMarriage(view.kind))
        view.record = IndRef(app.individual);
    else
        view.record = MrgRef(
            app.marriage || !app.individual ? app.marriage : Rec_GetPrefMarriage(*app.file, app.individual));
}

// Undo doesn't reach back to another page or person. Who can't be saved right now is shown all the same.
void Open(Container& view) {
    Error_Try([&] { Undo_BeginAction(*view.app.file, 0); });
    view.page->Open();
}

void ShowCurrent(Container& view) {
    // Must come before TakeCurrentRecord, because the fields are stored into view.record. The
    // result isn't used: the current record has already changed, and a refusal can't hold it back.
    view.page->Commit();
    TakeCurrentRecord(view);
    Open(view);
}

// For whoever has found somebody. False: this page can't show it.
bool GoTo(Container& view, RecordNo individual, RecordNo marriage, FIELDCODE field, int occurrence = 0) {
    const FamilyFile& file = *view.app.file;
    // Here a refusal does count: nothing has been changed yet, and the user stays with the text
    // that can't be stored.
    if (!individual || !view.page->Commit()) return false;
    // Of a couple's page nobody could tell whom it was shown for.
    if (OfMarriage(view.kind) && (!marriage || Rec_GetSpouse(file, individual, marriage))) return false;
    // ShowCurrent reads the record from the application, so it has to be set there first.
    Main_SetCurrent(view.app, individual, marriage);
    ShowCurrent(view);
    // Only after the page is open, since the control for a field can depend on the record shown:
    // on the lineage page it depends on which parent there is.
    view.page->GoToField(field, occurrence);
    if (!view.app.archive_mode) View_Services().add_to_history(view.app, view.kind, individual, marriage);
    return true;
}

bool GoToIndividual(Container& view, RecordNo individual, FIELDCODE field, int occurrence) {
    const FamilyFile& file = *view.app.file;
    // On a couple's page an individual with two marriages leaves open which is meant, and one
    // without any has nothing to show.
    if (!Ind_IsInUse(file, individual) ||
        (OfMarriage(view.kind) && Rec_GetMarriageCount(file, individual) != 1))
        return false;
    return GoTo(view, individual, Rec_GetPrefMarriage(file, individual), field, occurrence);
}

bool GoToPartner(Container& view, RecordNo marriage, bool wife, FIELDCODE field) {
    const FamilyFile& file = *view.app.file;
    if (view.kind == LineagePage || !Mrg_IsMrg(file, marriage)) return false;
    // If the marriage lacks that partner the number is 0, and GoTo turns it down.
    return GoTo(view, wife ? Rec_GetWife(file, marriage) : Rec_GetHusband(file, marriage), marriage, field);
}

// All pages get texts of one size, so that nothing jumps when the user turns from one to the other.
void Layout(Container& view) {
    Rect area;
    Window_SendMessage(view.app.main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
    if (area.empty()) return;
    Window_Move(view.window, area.left, area.top, area.width(), area.height());
    // With tabs that is 40 + 2 * 4 = 48 units, which makes the design 378 units wide and 226 high.
    const int column = HasTabs() ? TabWidth + 2 * Gap : 0;
    const Rect design = Dialog_MapRect({0, 0, PageWidth + column, PageHeight + TitleHeight});
    // The tighter direction decides, so that the whole page fits. For a design of 756 by 452
    // pixels in an area of 1512 by 678 the ratios are 2 and 1.5, and 1.5 is taken if the limits
    // allow it.
    const double text =
        std::clamp(std::min(area.width() / double(design.width()), area.height() / double(design.height())),
                   SmallestText, LargestText);
    // From dialog units to pixels at the chosen size; the product is rounded down only at the end.
    const auto across = [&](int units) { return int(text * units * design.width() / (PageWidth + column)); };
    const auto down = [&](int units) {
        return int(text * units * design.height() / (PageHeight + TitleHeight));
    };

    const int width = area.width() - across(column), top = down(TitleHeight);
    const Window title = Dialog_Item(view.window, Title);
    LogFont bold = view.font;
    bold.weight = 700;
    // Scaled from the font as designed and not from the last one set, so repeated layouts don't
    // add up.
    bold.height = static_cast<int>(bold.height * text * 1.15);
    Window_SendMessage(title, WM_SETFONT, reinterpret_cast<WParam>(Font32_Create(bold)), 1);
    Window_Move(title, across(Gap), down(Gap), std::max(1, width - across(2 * Gap)), top - down(Gap + 2));

    // Their pictures and captions keep their size.
    const int tab_height = std::max(down(TabHeight), std::min(52, (area.height() - top) / 5));
    // Moves on for visible tabs only, so those left on a couple's page stand together without
    // gaps.
    int y = top;
    for (const auto& tab : kTabs) {
        const Window button = Dialog_Item(view.window, tab.id);
        // The style bit tells about the button alone. The first layout is done before the view's
        // window is shown, when a test that counts the parents would find every button hidden.
        if (!(Window_Style(button) & WS_VISIBLE)) continue;
        Window_Move(button, width + across(Gap), y, across(TabWidth), tab_height - 2);
        y += tab_height;
    }
    // The bottom is kept below the top, so the page gets a height of at least 1 even in a very low
    // area.
    view.page->Layout({0, top, width, std::max(area.height(), top + 1)}, text);
    Window_Invalidate(view.window);
}

void SetUpTabs(const MoreAbout& view) {
    for (const auto& tab : kTabs) {
        const Window button = Dialog_Item(view.window, tab.id);
        const int kind = OfMarriage(view.kind) ? tab.marriage_kind : tab.kind;
        if (!kind || !HasTabs()) Window_Hide(button);
        // The tabs are set once, as the kind of a view doesn't change; another page means another
        // view.
        Button_SetCheck(button, kind == view.kind);
        Tooltip_Set(
            button, [tip = tab.tip](Window) { return Bubble_GetTip(tip); }, TooltipKind::Help);
    }
}

// Posted and not sent, so that the click is finished before the main window acts on the command.
void OnTab(const MoreAbout& view, int id) {
    for (const auto& tab : kTabs)
        if (tab.id == id)
            Window_PostMessage(view.app.main_window, WM_COMMAND,
                               OfMarriage(view.kind) ? tab.marriage_command : tab.command);
}

bool Commit(Container& view, WParam step) {
    // The assignment is also the answer: resuming sets `interactive` and returns true, suspending
    // clears it and returns false.
    if (step == CommitResume || step == CommitSuspend) return view.interactive = step == CommitResume;
    return step == CommitAgain ? view.page->ShowRefusal() : view.page->Commit();
}

LResult ViewProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The slot is empty until MoreAbout_Create has finished. Up to then, and when the file is
    // gone, a commit is answered with 1, as there is nothing to store, and the rest gets the
    // default treatment.
    Container* view = FromParam<Container>(Window_GetLong(window, SLOT_DIALOG_RECORD));
    if (!view || !view->app.file)
        return message == VIEW_COMMIT ? 1 : VkwDlg_DefWndProc(window, message, wParam, lParam);
    AboutPage& page = *view->page;
    // Both are read for every message but mean a record and a field code only for some of them.
    const auto record = static_cast<RecordNo>(lParam);
    const auto code = static_cast<int>(wParam);
    switch (message) {
        // No return here: the default procedure has to see the message as well.
        case WM_DESTROY: page.Close(); break;
        // The main window's colour tells whether the file can be changed.
        case WM_ERASEBKGND: return Window_SendMessage(view->app.main_window, WM_ERASEBKGND, wParam);
        case WM_SETFOCUS: page.TakeFocus(); return 0;
        // A control sends its handle in lParam, and the controls of this window that count are the
        // tabs. With 0 it is a menu command, which is for the page.
        case WM_COMMAND: lParam ? OnTab(*view, LoWord(wParam)) : page.OnMenuCommand(LoWord(wParam)); return 0;
        case WM_INITMENUPOPUP: page.UpdateMenu(reinterpret_cast<Menu>(wParam)); return 0;
        case VIEW_COMMIT: return Commit(*view, wParam);
        case VIEW_MAKE_CURRENT: page.Commit(); return 0;
        case VIEW_REBUILD: page.Reload(); return 0;
        case VIEW_CURRENT_CHANGED: ShowCurrent(*view); return 0;
        case VIEW_RELAYOUT: Layout(*view); return 0;
        case VIEW_TAKES_COMMAND: return !lParam && page.TakesCommand(code);
        // One parameter carries both: the field code in the low word, the occurrence in the high
        // word.
        case VIEW_GO_TO_INDIVIDUAL: return GoToIndividual(*view, record, LoWord(code), HiWord(code));
        case VIEW_GO_TO_HUSBAND:
        case VIEW_GO_TO_WIFE: return GoToPartner(*view, record, message == VIEW_GO_TO_WIFE, code);
        case VIEW_DETACH_WORDS: page.AttachWords(nullptr); return 0;
        case VIEW_UPDATE_STATUS: page.ShowStatus(wParam != 0, lParam != 0); return 0;
        case VIEW_SHOWS_FAMILY: return OfMarriage(view->kind);
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

ViewPage MoreAbout_Create(int kind, AppState& app) {
    if (!app.file) return {};
    const auto view = std::make_shared<Container>(MoreAbout{app, kind, app.file.get()});
    // Before the page is made, since it works with the view's record from the start.
    TakeCurrentRecord(*view);
    StatusBar_SetPanes(app.status_bar, StatusAllKeys, {100});
    view->window = VkwDlg_Create("VKWDlgMoreAbout", app.main_window, ViewProc);
    if (!view->window) return {};
    try {
        // Without a font of its own the title control gives 0, and the system font serves.
        const auto font = reinterpret_cast<Font>(Dialog_SendItem(view->window, Title, WM_GETFONT));
        view->font = Font32_GetLogFont(font ? font : Font32_Stock(SYSTEM_FONT));
        SetUpTabs(*view);
        view->page = MakePage(*view);
        view->page->Create(view->font);
        Layout(*view);  // first: it tells how many facts are in sight
        Open(*view);
    } catch (const ProgramError&) {
        // The slot isn't set yet, so ViewProc doesn't reach the half-made page while the window
        // goes.
        Window_Destroy(view->window);
        throw;
    }
    // The window holds a plain pointer. The shared one returned below has to be kept for as long
    // as the window can get messages.
    Window_SetLong(view->window, SLOT_DIALOG_RECORD, AsParam(view.get()));
    Window_Show(view->window);
    view->page->ShowStatus(true, false);
    if ((kind == FactsPage || kind == MarriageFactsPage) && !app.archive_mode)
        Window_PostMessage(app.main_window, MAIN_VIEW_CHANGED, CueCard);
    return {view->window, view};
}

}  // namespace

bool MoreAbout_HasRecord(const MoreAbout& view) {
    // Compared before anything is read through view.file: once the application has another file,
    // the pointer must not be followed.
    if (view.app.file.get() != view.file) return false;
    // The record can have been deleted since it was taken, so its number alone proves nothing.
    return view.record.marriage ? Mrg_IsMrg(*view.file, view.record.number)
                                : Ind_IsInUse(*view.file, view.record.number);
}

void MoreAbout_ShowTitle(const MoreAbout& view) {
    const RecordNo number = view.record.number;
    std::u16string title = String_Load(Text::NoRecord);
    if (MoreAbout_HasRecord(view)) {
        const FamilyFile& file = *view.file;
        // The titles stand in the order of the kinds: FactsPage takes the first, the next kind the
        // one after it. Whoever adds a kind must keep both in step.
        const std::u16string format = String_Load(Text::FirstMoreAboutTitle + view.kind - FactsPage);
        title = view.record.marriage
                    ? Text_Sentence(format, {Field_MarriageWord(&file, number),
                                             Rec_CoupleName(file, number, 0, {.placeholder = true})})
                    : Text_Sentence(format, {Rec_IndName(file, number, NameFull)});
    }
    Dialog_SetItemText(view.window, Title, title);
}

void MoreAbout_Startup() {
    // Each kind listed here is made by MoreAbout_Create and so must be known to MakePage.
    ViewKind_SetMaker(
        {FactsPage, NotesPage, AddressPage, MedicalPage, LineagePage, MarriageFactsPage, MarriageNotesPage},
        {.page = MoreAbout_Create});
}
