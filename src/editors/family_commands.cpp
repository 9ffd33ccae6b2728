// Buttons and commands of the family page.

#include <utility>

#include "editors/completion_edit.h"
#include "editors/family_page_state.h"
#include "model/field_questions_dialog.h"
#include "model/field_text.h"
#include "model/marriage.h"
#include "model/name_format.h"
#include "platform/base/texts.h"
#include "platform/ui/controls.h"
#include "platform/ui/input.h"
#include "platform/ui/msgbox.h"
#include "storage/preferences.h"
#include "viewkit/status_bar.h"
#include "viewkit/view_commands.h"

namespace {

// Turns the notifications and commands that reach the family page into calls of the page's other
// functions. FamPage_OnCommand sorts them: no control means a menu or key command, TabCommand a
// tab, and otherwise the kind of the control picks the edit, combo or button handler. Leaving a
// field stores it; buttons and tabs store the current field first and stop if that is refused.
// While a name is typed, the edit handler also opens the fields of the person to come and proposes
// a surname, which page.filled remembers from one key to the next.
constexpr int NameLimit = 48;
constexpr int FieldIsFull = 94030;

// ---- typing a name where nobody is ----

// The fields of somebody new open while the name is typed, so that Tab leads into them.
void OnNameTyping(FamPage& page, int control) {
    // Whoever is there already has his fields open from FamPage_UpdateEnables. Without the return,
    // emptying his name would gray them.
    if (FamPage_PersonOf(page, control)) return;
    const bool typed =
        Window_GetText(ControlOf(page, control)).find_first_not_of(u' ') != std::u16string::npos;
    const ShownFamily& family = page.now.family;
    const auto enable = [&](int first, int last, bool on) {
        for (const PageControl& c : FamPage_Controls())
            if (c.id >= first && c.id <= last && c.kind != PageControlKind::Button)
                Window_Enable(ControlOf(page, c.id), on);
    };
    // Whether somebody is there to be married to or to have as a child. Only then do the marriage
    // fields open.
    bool others = family.lone_child != 0;
    if (control == HusbandName) {
        enable(HusbandFirst, HusbandLast, typed);
        others = others || family.wife;
    } else if (control == WifeName) {
        enable(HusbandFirst + WifeOffset, HusbandLast + WifeOffset, typed);
        others = others || family.husband;
    } else {
        // Counts the name being typed as a child: with two children and a letter in the third row
        // the count is 3, which opens the rest of that row and the name below it. Emptied again,
        // the count is back at 2.
        FamPage_UpdateChildRows(page, FamPage_ChildCount(page) + typed);
        others = others || family.husband || family.wife;
    }
    // A marriage that exists has its fields open, and a kind which the combo must keep.
    if (family.marriage) return;
    enable(MarriageFirst, MarriageLast, typed && others);
    Combo_SetSel(ControlOf(page, MarriageKindCombo), typed && others ? MarriageMarried - 1 : -1);
}

// Leaves the caret between before and after. page.loading is up meanwhile, so that OnEdit ignores
// the EN_UPDATE this causes and CheckFilled isn't entered from within itself. Setting the text
// clears the modified mark, and FamPage_CommitField would store nothing without it, so it is set
// again.
void SetBeforeCaret(FamPage& page, Window edit, const std::u16string& before, const std::u16string& after) {
    const bool loading = std::exchange(page.loading, true);
    Window_SetText(edit, before + after);
    page.loading = loading;
    Edit_SetModified(edit);
    const int caret = static_cast<int>(before.size());
    Edit_SetSel(edit, caret, caret);
}

// The first letter of a new child's name brings the surname along: of the first child, else of the parents.
void FillSurname(FamPage& page, int control) {
    const FamilyFile& file = FileOf(page);
    const Window edit = ControlOf(page, control);
    const std::u16string text = Window_GetText(edit);
    if (!IsChildControl(control) || text.size() != 1 || !page.text_at_focus.empty() ||
        FamPage_PersonOf(page, control) || !DBPrefsFillsSurname(&file))
        return;
    const ShownFamily& family = page.now.family;
    RecordNo bearer = Family_Child(file, family, 1);
    if (!bearer) bearer = family.husband ? family.husband : family.wife;
    const std::u16string surname = bearer ? Name_GetSurname(Ind_GetName(file, bearer)) : std::u16string();
    if (surname.empty()) return;
    // After "J", with the surname Smith, typed is "J" and behind is " Smith" with its blank. Text
    // set by the program isn't held to the field's limit, so the surname is cut here.
    page.filled = {text, (u" " + surname).substr(0, NameLimit - text.size())};
    SetBeforeCaret(page, edit, text, page.filled.behind);
}

// Whoever types the surname all the same doesn't get it twice, and one press of Delete removes it for another
// one.
void CheckFilled(FamPage& page, Window edit) {
    // Expects behind not to be empty, which OnEdit sees to. The text is split at the caret, and
    // what follows it is compared with the proposal.
    auto& [typed, behind] = page.filled;
    const std::u16string text = Window_GetText(edit);
    const std::u16string before = text.substr(0, static_cast<std::size_t>(Edit_GetSel(edit).end));
    const std::u16string after = text.substr(before.size());
    const bool blank_gone = after == behind.substr(1);
    // "John Smith" typed in full before " Smith" drops the second surname. Delete after "John"
    // leaves the same text before the caret and "Smith" behind it, so the rest goes too.
    if (after == behind ? before.ends_with(behind) : blank_gone && before == typed) {
        SetBeforeCaret(page, edit, before, {});
        behind.clear();
    } else if (blank_gone) {
        SetBeforeCaret(page, edit, before, behind);  // typed over: insert mode is off
    } else if (after != behind) {
        behind.clear();  // the user is elsewhere in the text
    }
    // Kept for the next key: if the text before the caret is unchanged, the blank was deleted,
    // otherwise it was typed over.
    typed = before;
}

// ---- notifications ----

void OnEdit(FamPage& page, int id, int notification) {
    switch (notification) {
        case EN_KILLFOCUS:
            FamPage_CommitField(page, id, true);
            if (const Window focus = Focus_Get(); !focus || !Window_IsChild(page.window, focus))
                FamPage_UpdateStatus(page, false, false);
            break;
        case EN_SETFOCUS:
            // Goes first, since both calls below read now.current.
            page.now.current = id;
            FamPage_TakeTextAtFocus(page);
            FamPage_UpdateStatus(page, true, true);
            break;
        case EN_MAXTEXT:
            MessageBeep(0);
            StatusBar_SetText(
                page.owner.status_bar, 0,
                Text_Format(String_Load(FieldIsFull), {static_cast<long long>(FamPage_Control(id).limit)}));
            break;
        case EN_UPDATE:
            // EN_UPDATE comes for text set by the program as well. Taken for typing, it would make
            // the last action final.
            if (page.loading || page.committing) break;
            if (id == page.now.current) FamPage_RememberTyping(page);
            if (IsNameField(id)) {
                OnNameTyping(page, id);
                // text_at_focus and filled belong to the current field, so no other may get or
                // check a surname.
                if (id != page.now.current) break;
                if (page.filled.behind.empty())
                    FillSurname(page, id);
                else
                    CheckFilled(page, ControlOf(page, id));
            }
            break;
    }
}

void StoreMarriageKind(FamPage& page) {
    if (!page.now.family.marriage) return;
    // Before the new kind is written, so that an undone step is closed first.
    FamPage_EndUndone(page);
    std::u16string kind =
        FldValue_Text(ValueTable::MarriageKind, Combo_GetSel(ControlOf(page, MarriageKindCombo)) + 1);
    DialogQuestions questions(FileOf(page), page.window);
    Rec_SetFieldText(FileOf(page), MrgRef(page.now.family.marriage), MRG_KIND, 0, kind, &questions);
    FamPage_LoadFields(page, ShowMarriage);
}

// Posted, so that the main window acts only after the click has been dealt with.
void PostCommand(const FamPage& page, int command) {
    Window_PostMessage(page.owner.main_window, WM_COMMAND, command);
}

void OnButton(FamPage& page, int id) {
    if (!FamPage_CommitCurrent(page)) return;
    const PageOwner owner = FamPage_Control(id).owner;
    // The commands are about whoever has the focus.
    if (owner == PageOwner::Husband) page.now.current = HusbandName;
    // The wife's and the children's buttons are brought back to the husband's and the first row's
    // numbers below, so that one case serves them all.
    if (owner == PageOwner::Wife) page.now.current = WifeName;
    if (owner == PageOwner::Child) page.now.current = InRow(ChildName, RowOf(id));
    switch (owner == PageOwner::Wife ? id - WifeOffset : owner == PageOwner::Child ? InFirstRow(id) : id) {
        case HusbandMore:
        case ChildMore: PostCommand(page, CommandMoreIndividual); break;
        case HusbandScrapbook:
        case ChildScrapbook: PostCommand(page, CommandScrapbook); break;
        // Takes id as it came, since the number brought back would always mean the husband.
        case HusbandSpouses: FamPage_OtherSpouses(page, FamPage_PersonOf(page, id)); break;
        case MarriageMore: PostCommand(page, CommandMoreMarriage); break;
        case MarriageScrapbook: PostCommand(page, CommandMarriageScrapbook); break;
    }
}

void OnTab(FamPage& page, int tab) {
    if (!FamPage_CommitCurrent(page)) return;
    const ShownFamily& family = page.now.family;
    // Tabs 0 and 1 are the parents' and the rest the child rows: tab 4 is row 2.
    if (tab < 2)
        FamPage_ShowParents(page, tab == 0 ? family.husband : family.wife);
    else
        FamPage_ShowPerson(page, FamPage_ChildInRow(page, tab - 2));
}

void OnMenuCommand(FamPage& page, int command) {
    const ShownFamily& family = page.now.family;
    const Window edit = Focus_Get();
    switch (command) {
        case CommandUndo: FamPage_Undo(page); break;
        case CommandCut: Window_SendMessage(edit, WM_CUT); break;
        case CommandCopy: Window_SendMessage(edit, WM_COPY); break;
        case CommandPaste: Window_SendMessage(edit, WM_PASTE); break;
        case CommandDelete: Window_SendMessage(edit, WM_CLEAR); break;
        case CommandSelectAll: Edit_SelectAll(edit); break;
        case CommandAddUnrelated: FamPage_ShowNobody(page); break;
        case CommandOtherSpouses:
        case KeyOtherSpouses: FamPage_OtherSpouses(page, FamPage_FocusedPerson(page)); break;
        case CommandOtherParents: FamPage_OtherParents(page, FamPage_FocusedPerson(page)); break;
        case KeyWifesParents: FamPage_ShowParents(page, family.wife); break;
        case KeyHusbandsParents: FamPage_ShowParents(page, family.husband); break;
        case KeyChild: {
            // An empty row gives 0, and then the first child is shown.
            const RecordNo child =
                IsChildControl(page.now.current) ? FamPage_PersonOf(page, page.now.current) : 0;
            FamPage_ShowPerson(page, child ? child : Family_Child(FileOf(page), family, 1));
            break;
        }
        case KeyNextSibling: FamPage_WalkSiblings(page, true); break;
        case KeyPreviousSibling: FamPage_WalkSiblings(page, false); break;
    }
}

}  // namespace

void FamPage_OnCommand(FamPage& page, int id, int notification, Window control) {
    if (!page.owner.file) return;
    // Menus and accelerators send no control handle.
    if (!control) return OnMenuCommand(page, id);
    if (id == TabCommand) return OnTab(page, notification);
    switch (FamPage_Control(id).kind) {
        case PageControlKind::Edit: OnEdit(page, id, notification); break;
        case PageControlKind::Combo:
            if (notification == CBN_SETFOCUS) page.now.current = id;
            // The program's own Combo_SetSel sends no CBN_SELCHANGE, so this is the user's choice.
            if (notification == CBN_SELCHANGE) StoreMarriageKind(page);
            break;
        case PageControlKind::Button:
            if (notification == BN_CLICKED) OnButton(page, id);
            break;
        default: break;
    }
}
