// A family onto the page.

#include <algorithm>
#include <utility>

#include "editors/completion_edit.h"
#include "editors/family_page_state.h"
#include "model/attachment_list.h"
#include "model/citations.h"
#include "model/facts.h"
#include "model/field_text.h"
#include "model/fields.h"
#include "model/marriage.h"
#include "model/name_format.h"
#include "platform/base/error.h"
#include "platform/base/texts.h"
#include "platform/ui/controls.h"
#include "platform/ui/input.h"
#include "storage/name_index.h"
#include "storage/preferences.h"
#include "storage/view_type.h"
#include "viewkit/bitmap_button.h"
#include "viewkit/status_bar.h"
#include "viewkit/view_registry.h"
#include "viewkit/view_services.h"

namespace {

// Picks a family, brings its records into the controls and decides which of these are visible,
// enabled and marked. FamPage_ShowCurrent settles on a person and a marriage for FamPage_Show,
// which replaces what page.now holds, loads the fields, asks for the focus and begins a new
// action. FamPage_LoadFields goes through the table of controls and then has FamPage_UpdateEnables
// set buttons and child rows. People are found through page.now.family and first_row, so both must
// be right before anything is loaded.
constexpr int ThirdFactLabel = 18506, CiteMark = 4163, AlternatesMark = 4165, MarriagesText = 1557,
              ChildrenText = 1558;

// Repaints only what changed.
void SetText(Window control, std::u16string_view text) {
    // A field whose text is right already keeps its caret and also its modified mark, which is why
    // FamPage_CommitField clears that mark itself.
    if (Window_GetText(control) != text) Window_SetText(control, text);
}

// The number is 0 where nobody is or no marriage is shown. Callers have to test it before they
// read the record.
RecordRef RecordOf(const FamPage& page, const PageControl& control) {
    return control.owner == PageOwner::Marriage ? MrgRef(page.now.family.marriage)
                                                : IndRef(FamPage_PersonOf(page, control.id));
}

unsigned SectionOf(PageOwner owner) {
    switch (owner) {
        case PageOwner::Husband: return ShowHusband;
        case PageOwner::Wife: return ShowWife;
        case PageOwner::Marriage: return ShowMarriage;
        default: return ShowChildren;
    }
}

void LoadControl(FamPage& page, const PageControl& control) {
    const Window window = ControlOf(page, control.id);
    // Child rows that were never created have no window.
    if (!window) return;
    const FamilyFile& file = FileOf(page);
    const RecordRef record = RecordOf(page, control);
    const FIELDCODE field = FamPage_Field(page, control);
    // Without a record or a field the control is emptied rather than skipped, or it would go on
    // showing the family before.
    const bool there = record.number && field;
    switch (control.kind) {
        case PageControlKind::Edit:
            SetText(window, there ? Rec_GetFieldText(file, record, field) : std::u16string());
            break;
        case PageControlKind::Cites:
            SetText(window,
                    there && Cite_HasAny(file, record, field) ? String_Load(CiteMark) : std::u16string());
            break;
        // The fact on the page is itself counted, so the mark needs a second one.
        case PageControlKind::Alternates:
            SetText(window, there && Fact_Count(file, record, field) > 1 ? String_Load(AlternatesMark)
                                                                         : std::u16string());
            break;
        case PageControlKind::Combo:
            // Kinds count from 1 and the entries of the combo from 0. Without a marriage -1 clears
            // the choice.
            Combo_SetSel(window, record.number ? Mrg_GetKind(file, record.number) - 1 : -1);
            break;
        default: break;
    }
}

// Takes the buttons in the range along, unlike the enabling in OnNameTyping, so single buttons are
// to be set after it.
void EnableRange(const FamPage& page, int first, int last, bool on) {
    for (const PageControl& control : FamPage_Controls())
        if (control.id >= first && control.id <= last) Window_Enable(ControlOf(page, control.id), on);
}

// Buttons show whether there is something behind them.
void SetButton(const FamPage& page, int id, int full, int empty, bool has) {
    BmButton_SetBitmapName(ControlOf(page, id), ToUtf16(Label(has ? full : empty)));
}

void UpdateButtonsOf(const FamPage& page, RecordRef record, int more, int scrapbook) {
    const FamilyFile& file = FileOf(page);
    // They lead to views of their own.
    Window_Enable(ControlOf(page, more),
                  record.number && ViewKind_GetMaker(record.marriage ? MarriageFactsPage : FactsPage));
    Window_Enable(ControlOf(page, scrapbook), record.number && ViewKind_GetMaker(ScrapbookView));
    const bool has_data = record.number && (record.marriage ? Mrg_HasData(file, record.number)
                                                            : Ind_HasData(file, record.number));
    SetButton(page, more, 93, 94, has_data);
    SetButton(page, scrapbook, 99, 100, record.number && Rec_GetScrapbookCount(file, record) > 0);
}

// The wording follows the kind of the marriage.
void UpdateLabels(const FamPage& page) {
    const FamilyFile& file = FileOf(page);
    const RecordNo marriage = page.now.family.marriage;
    const auto set = [&](int id, FIELDCODE field) {
        SetText(ControlOf(page, id), Field_GetCaption(&file, field, Caption::Label, marriage));
    };
    set(HusbandCaption, MRG_HUSBAND);
    set(HusbandCaption + WifeOffset, MRG_WIFE);
    set(MarriageCaption, MRG_DATE_0);
    set(PlaceCaption, MRG_LINE_0);
    for (const int id : {113, 119, 125, 142, 148, 154}) set(id, IND_LINE_0);
}

bool HasPeople(const FamPage& page) { return Ind_GetCount(FileOf(page)) > 0; }

std::u16string CoupleName(const FamilyFile& file, RecordNo marriage) {
    // A missing partner goes in as an empty name, so a marriage with one partner can be formatted
    // too.
    const auto name = [&file](RecordNo partner) {
        return partner ? Ind_GetName(file, partner) : NameValue();
    };
    const NameValue husband = name(Rec_GetHusband(file, marriage));
    const NameValue wife = name(Rec_GetWife(file, marriage));
    return Name_FormatCouple({husband, {}, {}}, {wife, {}, {}}, Name_DefaultTitleFormat(), true, false,
                             false);
}

}  // namespace

// ---- who and what ----

int FamPage_ChildCount(const FamPage& page) { return Family_ChildCount(FileOf(page), page.now.family); }

// Rows count from 0 and children from 1. In a marriage the list may be scrolled: with first_row 3,
// row 2 holds child 5. Without one the rows start at the first child. FamPage_PersonOf takes a 0
// from here as an empty row.
RecordNo FamPage_ChildInRow(const FamPage& page, int row) {
    return Family_Child(FileOf(page), page.now.family,
                        page.now.family.marriage ? page.now.first_row + row : row + 1);
}

// Controls of the marriage, and those that belong to nobody, give 0.
RecordNo FamPage_PersonOf(const FamPage& page, int control) {
    switch (FamPage_Control(control).owner) {
        case PageOwner::Husband: return page.now.family.husband;
        case PageOwner::Wife: return page.now.family.wife;
        case PageOwner::Child: return FamPage_ChildInRow(page, RowOf(control));
        default: return 0;
    }
}

// Whoever has the focus, else the husband, the wife and the child in the first visible row. It
// gives 0 only if all four places are empty.
RecordNo FamPage_FocusedPerson(const FamPage& page) {
    const ShownFamily& family = page.now.family;
    for (const RecordNo person : {FamPage_PersonOf(page, page.now.current), family.husband, family.wife})
        if (person) return person;
    return FamPage_ChildInRow(page, 0);
}

// ThirdFactDate and ThirdFactText only stand for a field. The real one is looked up in this file
// by its label, so a control's field has to pass through here before a record is read with it.
FIELDCODE FamPage_Field(const FamPage& page, const PageControl& control) {
    if (control.field != ThirdFactDate && control.field != ThirdFactText) return control.field;
    return Field_IndFactByLabel(FileOf(page), String_Load(ThirdFactLabel),
                                control.field == ThirdFactDate ? FactDate : FactText);
}

// Doesn't only ask: a field with nothing but spaces is emptied on the way.
bool FamPage_FieldIsBlank(const FamPage& page, int control) {
    const Window edit = ControlOf(page, control);
    const std::u16string text = Window_GetText(edit);
    if (text.find_first_not_of(u' ') != text.npos) return false;
    if (!text.empty()) Window_SetText(edit, {});
    return true;
}

// ---- showing ----

void FamPage_Show(FamPage& page, const FamilyToShow& what) {
    const FamilyFile& file = FileOf(page);
    // Good for one showing only, so it is lowered as it is read.
    const bool keep_ties = std::exchange(page.keep_ties, false);
    // Saved here, since page.now.family is replaced below.
    const ParentSide to_father = page.now.family.to_father;
    const ParentSide to_mother = page.now.family.to_mother;

    ShownFamily family;
    // A person given without a marriage brings the preferred one along, unless he is to be shown
    // alone. Then it stays 0 and Family_OfPerson builds the family.
    const RecordNo marriage = what.marriage || !what.individual || what.alone
                                  ? what.marriage
                                  : Rec_GetPrefMarriage(file, what.individual);
    if (marriage)
        family = Family_OfMarriage(file, marriage);
    else if (what.individual)
        family = Family_OfPerson(file, what.individual);
    else
        family.lone_child = what.child;
    if (keep_ties) {
        family.to_father = to_father;
        family.to_mother = to_mother;
    }

    // Before now.current changes, as this is about the field being left.
    FastField_Learn(ControlOf(page, page.now.current));
    page.now.family = family;
    // The scroll position of the last family means nothing in this one.
    page.now.first_row = 1;
    // Somebody alone waits for a partner: there the typing goes on.
    const bool wife = what.individual && what.individual == family.wife;
    // A focus asked for goes first. A man alone leads to WifeName and a woman alone to
    // HusbandName; in a marriage the focus goes to the person's own name.
    page.now.current = what.focus                              ? what.focus
                       : what.individual && what.alone != wife ? WifeName
                                                               : HusbandName;
    // A father shown alone with a child waits for the mother, whatever was chosen above.
    if (what.alone && what.child && family.husband) page.now.current = WifeName;
    // The typing remembered belongs to a field of the family before; undo would put its text into
    // this one.
    page.typing.control = 0;
    FamPage_LoadFields(page);
    FamPage_FocusTo(page, page.now.current);
    // FamPage_FocusTo only posts, or does nothing while the program isn't active, so the text is
    // taken now and not left to EN_SETFOCUS.
    FamPage_TakeTextAtFocus(page);

    const RecordNo focused = FamPage_PersonOf(page, page.now.current);
    // The rest of the program gets the person asked for, else whoever is in the focused field,
    // else the child.
    page.owner.individual = what.individual ? what.individual : focused ? focused : what.child;
    page.owner.marriage = marriage;
    FamPage_UpdateStatus(page, true, false);
    // Whoever can't be saved right now can be shown all the same. The next step saves again, and tells what
    // is wrong.
    if (!what.alone) Error_Try([&] { FamPage_BeginAction(page, 0); });
}

void FamPage_ShowCurrent(FamPage& page) {
    AppState& owner = page.owner;
    const FamilyFile& file = FileOf(page);
    // With neither a person nor a marriage to go by, the first one in the name index is taken.
    if (!owner.individual && !owner.marriage && HasPeople(page))
        owner.individual = NameNdx_GetAt(file, 0).individual;
    RecordNo individual = owner.individual;
    // The current person may be no partner in the current marriage, a child of it for instance.
    // Then its husband stands in, so that FamPage_Show gets somebody who belongs to the marriage.
    if (owner.marriage && individual != Rec_GetWife(file, owner.marriage) &&
        individual != Rec_GetHusband(file, owner.marriage))
        individual = Rec_GetHusband(file, owner.marriage);
    FamPage_Show(page, {.marriage = owner.marriage, .individual = individual});
    // Last, when the page shows what the owner names.
    owner.current_changed = false;
}

void FamPage_LoadFields(FamPage& page, unsigned sections) {
    // Keeps OnEdit from taking the loaded text for typing. The old value is put back at the end,
    // not false, because the caller may be loading as well.
    const bool loading = std::exchange(page.loading, true);
    for (const PageControl& control : FamPage_Controls())
        if (sections & SectionOf(control.owner)) LoadControl(page, control);
    if (sections & ShowMarriage) UpdateLabels(page);
    // Done whatever sections were asked for, since a change in one can open fields in another.
    FamPage_UpdateEnables(page);
    TabStrip_Redraw(page);
    page.loading = loading;
}

void FamPage_UpdateEnables(FamPage& page) {
    const ShownFamily& family = page.now.family;
    const FamilyFile& file = FileOf(page);
    for (const int offset : {0, WifeOffset}) {
        const RecordNo person = offset ? family.wife : family.husband;
        // The range comes first: it switches everything in it alike, and the lines below set the
        // buttons one by one.
        EnableRange(page, HusbandFirst + offset, HusbandLast + offset, person != 0);
        UpdateButtonsOf(page, IndRef(person), HusbandMore + offset, HusbandScrapbook + offset);
        const int marriages = person ? Rec_GetMarriageCount(file, person) : 0;
        // The picture tells of a second marriage, while the button is grayed only without any.
        SetButton(page, HusbandSpouses + offset, offset ? 95 : 98, offset ? 96 : 97, marriages > 1);
        if (marriages == 0) Window_Enable(ControlOf(page, HusbandSpouses + offset), false);
    }
    EnableRange(page, MarriageFirst, MarriageLast, family.marriage != 0);
    UpdateButtonsOf(page, MrgRef(family.marriage), MarriageMore, MarriageScrapbook);
    // After the range above, which has just enabled the combo.
    if (page.read_only) Window_Enable(ControlOf(page, MarriageKindCombo), false);
    FamPage_UpdateChildRows(page, FamPage_ChildCount(page));
    View_Services().update_toolbar(page.owner);
}

void FamPage_UpdateChildRows(FamPage& page, int count) {
    // With 7 children and first_row 3 this is 5: rows 0 to 4 are taken, and row 5 opens its name
    // for a new child.
    const int filled = count - page.now.first_row + 1;  // rows, if there were enough of them
    // Rows come as they are needed. An empty page has those of the template.
    const int shown = std::min(page.rows, std::max(TemplateRows, filled + 1));
    for (int row = 0; row < MostRows; ++row) {
        // Rows are created from the top down, so the first one missing ends the loop.
        if (!ControlOf(page, InRow(ChildName, row))) break;
        const RecordNo child = FamPage_ChildInRow(page, row);
        UpdateButtonsOf(page, IndRef(child), InRow(ChildMore, row), InRow(ChildScrapbook, row));
        SetText(ControlOf(page, InRow(ChildNumber, row)),
                ToUtf16(std::to_string(page.now.first_row + row)) + u".");
        for (int id = InRow(ChildName, row); id < InRow(ChildName, row) + RowOffset; ++id) {
            const PageControl& control = FamPage_Control(id);
            const Window window = ControlOf(page, id);
            // Only the name opens in the first free row. The other fields follow in OnNameTyping
            // once something is typed.
            const bool new_name = row == filled && id == InRow(ChildName, row);
            if (control.kind != PageControlKind::Button)
                Window_Enable(window, row < filled || new_name || control.kind == PageControlKind::Text);
            // Asks for the window's own style bit. Whether it can be seen also depends on its
            // parent, and while the page is hidden every row would look hidden.
            if (((Window_Style(window) & WS_VISIBLE) != 0) != (row < shown))
                Window_Show(window, row < shown ? SW_SHOW : SW_HIDE);
        }
    }
    const Window bar = ControlOf(page, ChildScroll);
    // Already when the rows are just full, since the new child needs one more.
    const bool scrolls = count >= page.rows;
    // Windows lets a bar go up to its maximum less the page plus 1. With a last first row of 4 and
    // 6 rows the maximum is 9, and 9 - 6 + 1 leads back to 4.
    if (scrolls)
        VKW_SetScrollInfo(bar, SB_CTL, page.now.first_row, 1, FamPage_LastFirstRow(page) + page.rows - 1,
                          page.rows, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    if (Window_IsVisible(bar) != scrolls) Window_Show(bar, scrolls ? SW_SHOW : SW_HIDE);
}

void FamPage_UpdateStatus(const FamPage& page, bool active, bool now) {
    const Window bar = page.owner.status_bar;
    if (!Paint_Allowed() || !page.owner.file) return;
    if (!active) return StatusBar_RedrawPanes(bar, true);

    const FamilyFile& file = FileOf(page);
    const RecordNo person = FamPage_PersonOf(page, page.now.current);
    const bool child = IsChildControl(page.now.current);
    std::u16string relatives;
    RecordNo marriage = page.now.family.marriage;
    // For a child the panes tell of his own preferred marriage and spouse, for a partner of his
    // parents and the marriage on the page.
    if (person && child) {
        marriage = Rec_GetPrefMarriage(file, person);
        if (const RecordNo spouse = marriage ? Rec_GetSpouse(file, person, marriage) : 0)
            relatives = Field_GetCaption(&file, IND_SPOUSE, Caption::Name) + u": " +
                        Rec_IndName(file, spouse, NameFull);
    } else if (person) {
        if (const RecordNo parents = Rec_GetFirstParents(file, person))
            relatives =
                Field_GetCaption(&file, IND_PARENTS, Caption::Name) + u": " + CoupleName(file, parents);
    } else if (child) {
        // An empty child row has no marriage to count children of. An empty partner's field keeps
        // the one shown.
        marriage = 0;
    }
    const int marriages = person ? Rec_GetMarriageCount(file, person) : 0;
    const auto count = [](int text, long long n) { return Text_Format(String_Load(text), {n}); };
    // All three panes are written even when empty, or they would still tell of the person before.
    StatusBar_SetText(bar, 0, relatives, now);
    StatusBar_SetText(
        bar, 1, marriage ? count(ChildrenText, Rec_GetChildCount(file, marriage)) : std::u16string(), now);
    StatusBar_SetText(bar, 2, marriages ? count(MarriagesText, marriages) : std::u16string(), now);
}

void FamPage_AttachWords(FamPage& page, bool on) {
    for (const PageControl& control : FamPage_Controls()) {
        if (control.kind != PageControlKind::Edit) continue;
        FIELDCODE list = 0;
        if (control.field == IND_NAME)
            list = IND_NAME;
        else if (control.field == MRG_LINE_0)
            list = IND_LINE_4;  // places of marriages
        else if (control.field == ThirdFactText || control.field == IND_LINE_0 || control.field == IND_LINE_1)
            list = IND_LINE_2;  // places of individuals' facts
        // Switching off goes through the same fields with no file. Fields without a list are left
        // alone.
        if (list) FastField_Attach(ControlOf(page, control.id), on ? page.owner.file.get() : nullptr, list);
    }
}

void FamPage_FocusTo(const FamPage& page, int control) {
    if (!Task_IsActive()) return;
    // Posted, so the focus moves only after the running handler has returned; callers can't count
    // on it yet. The 1 says that a window handle is passed.
    Window_PostMessage(page.window, WM_NEXTDLGCTL, reinterpret_cast<WParam>(ControlOf(page, control)), 1);
}

// Starts a field afresh, so now.current must be set before. FillSurname proposes only where
// text_at_focus is empty, and a surname filled into one field mustn't be looked for in the next.
void FamPage_TakeTextAtFocus(FamPage& page) {
    page.text_at_focus = Window_GetText(ControlOf(page, page.now.current));
    page.typed_since_focus = false;
    page.filled = {};
}
