// Buttons and commands of the family page.

#include "editors/editor_services.h"
#include "editors/family/family_page_state.h"
#include "editors/page/page_menus.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/fields/field_text.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/undo.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/status_bar.h"

namespace {

// Goes along with the help message when a button is clicked in help mode; a click on a tab only
// ends that mode.
constexpr LParam HelpOnButtons = 1025;

// Posted, not sent: the main window gets the command after the handler here has returned, as if it
// came from its menu.
void PostCommand(const FamPage& page, int command) {
    Window_PostMessage(page.owner.main_window, WM_COMMAND, command);
}

// A field's text goes into the records when the focus leaves it, not with each key; EN_UPDATE
// comes while the user is still typing.
void OnEdit(FamPage& page, int id, int notification) {
    switch (notification) {
        case EN_KILLFOCUS:
            FamPage_CommitField(page, id, true);
            // True when no window of this thread has the focus, as after a switch to another
            // program, or when the one that has it lies outside the page. Going from one field of
            // the page to another doesn't count.
            if (const Window focus = Focus_Get(); !focus || !Window_IsChild(page.window, focus))
                FamPage_UpdateStatus(page, false, false);
            break;
        case EN_SETFOCUS: FamPage_OnFocus(page, id); break;
        case EN_MAXTEXT:
            MessageBeep();
            // The number in the message is the limit from the control table, 48 for a name.
            StatusBar_SetText(page.owner.status_bar, 0,
                              Text_Format(String_Load(Text::FieldIsFull),
                                          {static_cast<long long>(FamPage_Control(id).limit)}));
            break;
        case EN_UPDATE: FamPage_OnTyping(page, id); break;
    }
}

// Stores at every change of the selection, without waiting for the combo box to lose the focus.
void StoreMarriageKind(FamPage& page) {
    const RecordRef marriage = MrgRef(page.now.family.marriage);
    // The list counts from 0, the value table from 1: the first entry, 0, is asked for as value 1.
    std::u16string kind =
        FldValue_Text(ValueTable::MarriageKind, Combo_GetSel(ControlOf(page, MarriageKindCombo)) + 1);
    // Without a marriage there is no record to write to. An unchanged kind stops here too, so that
    // it begins no empty step for Undo.
    if (!marriage.number || kind == Rec_GetFieldText(FileOf(page), marriage, MRG_KIND)) return;
    // The kinds that the arrow keys pass on the way belong to the same step.
    if (!page.typing.goes_on || Undo_GetAction(FileOf(page)) != Undo::Typing)
        FamPage_BeginAction(page, Undo::Typing);
    // With this set, the next change of the selection finds the Typing action still running and
    // joins it, so one Undo takes back the whole walk through the list.
    page.typing.goes_on = true;
    Rec_SetFieldText(FileOf(page), marriage, MRG_KIND, 0, kind, nullptr);
    FamPage_LoadFields(page, ShowMarriage);
}

void OnButton(FamPage& page, int id) {
    // The commands are about whoever has the focus.
    const PageOwner owner = FamPage_Control(id).owner;
    // Moves to the name or date field of the button's owner, since the posted commands carry no
    // person. Example: button 186 is in row 1, as (186 - 170) / 10 = 1, so the name field 180 is
    // entered.
    FamPage_EnterField(page, owner == PageOwner::Husband ? HusbandName
                             : owner == PageOwner::Wife  ? WifeName
                             : owner == PageOwner::Child ? InRow(ChildName, RowOf(id))
                                                         : MarriageDate);
    Focus_Set(ControlOf(page, page.now.current));
    // The wife's buttons fall on the husband's cases, 135 on 106, and those of every child row on
    // the first row's. Where the person matters, the unchanged id is passed on.
    switch (AsFirstOfItsKind(id)) {
        case HusbandMore:
        case ChildMore: PostCommand(page, CommandMoreIndividual); break;
        case HusbandScrapbook:
        case ChildScrapbook: PostCommand(page, CommandScrapbook); break;
        case HusbandSpouses: FamPage_OtherSpouses(page, FamPage_PersonOf(page, id)); break;
        case MarriageMore: PostCommand(page, CommandMoreMarriage); break;
        case MarriageScrapbook: PostCommand(page, CommandMarriageScrapbook); break;
    }
}

// The subject is set before the command is posted, because the command brings only its number and
// is carried out later.
void OnSearchMark(FamPage& page, int id) {
    Editor_Services().set_search_subject(FileOf(page), FamPage_PersonOf(page, id));
    PostCommand(page, CommandSearchResults);
}

// Tabs 0 and 1 stand for the parents of husband and wife, the others for the children: tab 2 is
// the child in row 0.
void OnTab(FamPage& page, int tab) {
    const ShownFamily& family = page.now.family;
    if (tab < 2)
        FamPage_ShowParents(page, tab == 0 ? family.husband : family.wife);
    else
        FamPage_ShowPerson(page, FamPage_ChildInRow(page, tab - 2));
}

// The topic follows the field entered last, the wife's like the husband's. Fields not named here,
// such as names and births, keep the topic Person.
void ShowSearchTips(FamPage& page) {
    SearchTopic topic = SearchTopic::Person;
    switch (AsFirstOfItsKind(page.now.current)) {
        case DeathDate:
        case DeathPlace: topic = SearchTopic::Death; break;
        case BurialDate:
        case BurialPlace: topic = SearchTopic::Burial; break;
        case MarriageDate:
        case MarriagePlace: topic = SearchTopic::Marriage; break;
    }
    Editor_Services().show_search_tips(page.owner, page.window, FamPage_FocusedPerson(page), topic);
}

void OnMenuCommand(FamPage& page, int command) {
    const ShownFamily& family = page.now.family;
    const Window field = ControlOf(page, page.now.current);
    // The field is handed over only while it really has the focus; otherwise the text command is
    // offered with no field at all.
    if (Page_RunTextCommand(Focus_Get() == field ? field : nullptr, command)) return;
    if (Page_IsPrintCommand(command)) {
        // Comes before printing because print_page is told the owner and the command, but not
        // which family is shown.
        FamPage_MakeCurrent(page);
        return Editor_Services().print_page(page.owner, command);
    }
    switch (command) {
        case CommandBeginnersGuide: ShowSearchTips(page); break;
        case CommandUndo: FamPage_Undo(page); break;
        case CommandSource: FamPage_EditSources(page); break;
        case CommandSelfTest: FamPage_SelfTest(page); break;
        case CommandInsertChild:
        case CommandMoveChild:
        case CommandDeletePerson:
        case CommandSortChildren:
        case CommandDetachChild:
        case CommandDetachSpouse:
        case CommandAttachChild:
        case CommandAttachSpouse:
        // These nine commands share one path; what they have to ask the user goes through the
        // dialogs object, which lives only as long as the command runs.
        case CommandMergeTwo: {
            RelationDialogs ask(FileOf(page), page.window);
            FamPage_RunPeopleCommand(page, command, ask);
            break;
        }
        case CommandAddUnrelated: FamPage_ShowNobody(page); break;
        case CommandOtherSpouses:
        case KeyOtherSpouses: FamPage_OtherSpouses(page, FamPage_FocusedPerson(page)); break;
        case CommandOtherParents: FamPage_OtherParents(page, FamPage_FocusedPerson(page)); break;
        case KeyWifesParents: FamPage_ShowParents(page, family.wife); break;
        case KeyHusbandsParents: FamPage_ShowParents(page, family.husband); break;
        // In a child's row this goes to that child; in an empty row or any other field, to the
        // family's first child.
        case KeyChild: {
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

// Sent, not posted, so the main window has dealt with it before the caller goes on. The result
// tells whether the mode was on, and so whether a click was meant as a question.
bool FamPage_EndHelpMode(FamPage& page) {
    constexpr WParam leave_help_mode = 8002;
    if (!page.owner.help_mode) return false;
    Window_SendMessage(page.owner.main_window, HelpMessage(), leave_help_mode);
    return true;
}

void FamPage_OnCommand(FamPage& page, int id, int notification, Window control) {
    if (!page.owner.file) return;
    // A command without a control comes from a menu or a key, and its id is the command itself.
    if (!control) return OnMenuCommand(page, id);
    const PageControlKind kind = FamPage_Control(id).kind;
    // The field that a click on a button leaves mustn't end the help mode before the button hears of it.
    if (kind == PageControlKind::Edit) {
        if (notification != EN_KILLFOCUS) FamPage_EndHelpMode(page);
        return OnEdit(page, id, notification);
    }
    if (kind == PageControlKind::Combo) {
        FamPage_EndHelpMode(page);
        if (notification == CBN_SETFOCUS) FamPage_OnFocus(page, id);
        if (notification == CBN_SELCHANGE) StoreMarriageKind(page);
        return;
    }

    // The tabs aren't in the control table, so they are known by their id; for them `notification`
    // is the number of the tab.
    const bool tab = id == TabCommand;
    const bool clicked = (kind == PageControlKind::Button || kind == PageControlKind::SearchMark) &&
                         notification == BN_CLICKED;
    // What was typed must be stored before a button or tab acts, as it may lead to another family.
    // If the text is refused, nothing more happens and the help mode stays as it was.
    if ((!tab && !clicked) || !FamPage_CommitCurrent(page)) return;
    if (FamPage_EndHelpMode(page)) {
        if (clicked) Window_PostMessage(page.owner.main_window, HelpMessage(), 0, HelpOnButtons);
    } else if (tab) {
        OnTab(page, notification);
    } else if (kind == PageControlKind::SearchMark) {
        OnSearchMark(page, id);
    } else {
        OnButton(page, id);
    }
}
