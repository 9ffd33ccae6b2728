// The records into the page's fields, marks and captions, and into the status bar.

#include <algorithm>

#include "editors/editor_services.h"
#include "editors/family/family_page_state.h"
#include "editors/sources/source_dialogs.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/names/name_format.h"
#include "model/names/record_names.h"
#include "model/people/attachment_list.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "storage/styles/view_type.h"
#include "texts/editors.h"
#include "texts/labels.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_registry.h"

namespace {

// Labels of pictures. Buttons show whether there is something behind them.
struct Pictures {
    int full, empty;
};
constexpr Pictures MorePictures{Name::MoreAboutFullPicture, Name::MoreAboutEmptyPicture},
    HusbandsPictures{Name::HusbandsFullPicture, Name::HusbandsEmptyPicture},
    WivesPictures{Name::WifesFullPicture, Name::WifesEmptyPicture},
    ScrapbookPictures{Name::ScrapbookFullPicture, Name::ScrapbookEmptyPicture};

// Repaints only what changed.
void SetText(Window control, std::u16string_view text) {
    // An equal text is not written again, so a reload of the whole page leaves untouched controls
    // without flicker.
    if (Window_GetText(control) != text) Window_SetText(control, text);
}

void SetVisible(Window control, bool on) {
    // The control's own style bit is asked, not whether it can be seen on screen, so the answer
    // holds even while the page around it is hidden.
    if (((Window_Style(control) & WS_VISIBLE) != 0) != on) Window_Show(control, on ? SW_SHOW : SW_HIDE);
}

// The answer is one bit of the `sections` mask of FamPage_LoadFields. Child controls and whatever
// has no case of its own load with the children.
unsigned SectionOf(PageOwner owner) {
    switch (owner) {
        case PageOwner::Husband: return ShowHusband;
        case PageOwner::Wife: return ShowWife;
        case PageOwner::Marriage: return ShowMarriage;
        default: return ShowChildren;
    }
}

void LoadSearchMark(const FamPage& page, int id, RecordNo person) {
    // Rows count from 0, so with six rows on show the marks of rows 0 to 5 are looked up. Controls
    // of further rows may exist, but get level None and are hidden without a search.
    const bool in_sight = person && (!IsChildControl(id) || RowOf(id) < page.rows);
    const NameSearchLevel level =
        in_sight ? Editor_Services().name_search_level(FileOf(page), person) : NameSearchLevel::None;
    // The comparison relies on the order of the levels: None lies below Good, and Best above it.
    // The setting is read only for a hit, and counts as on when it is absent.
    const bool shows = level >= NameSearchLevel::Good &&
                       Ini_GetBool(Label(Name::WindowSection), Label(Name::SearchMarksKey), true);
    if (shows)
        BmPicture_SetBitmapName(
            ControlOf(page, id),
            ToUtf16(Label(level == NameSearchLevel::Best ? Name::BestHitPicture : Name::GoodHitPicture)));
    SetVisible(ControlOf(page, id), shows);
}

void LoadControl(FamPage& page, const PageControl& control) {
    const Window window = ControlOf(page, control.id);
    if (!window) return;
    const FamilyFile& file = FileOf(page);
    const RecordRef record = FamPage_RecordOf(page, control);
    const FIELDCODE field = FamPage_Field(page, control);
    // Both are needed: an empty row has no record, and a file may have no such field. Otherwise
    // the marks for sources and alternates are cleared.
    const bool there = record.number && field;
    switch (control.kind) {
        case PageControlKind::Edit:
            // Text that is being typed survives a reload. Whoever wants the stored text back, as
            // ScrollTo does when another child moves under the field, has to clear the modified
            // flag first.
            if (!Edit_IsModified(window)) SetText(window, FamPage_StoredText(page, control));
            break;
        case PageControlKind::SearchMark: LoadSearchMark(page, control.id, record.number); break;
        case PageControlKind::Cites:
            SetText(window, Src_GetMark(there && Cite_HasAny(file, record, field)));
            break;
        case PageControlKind::Alternates:
            // A single fact is the one the field shows already, so the mark needs at least two.
            SetText(window, there && Fact_Count(file, record, field) > 1 ? String_Load(Text::AlternatesMark)
                                                                         : std::u16string());
            break;
        default: break;
    }
}

// Has a record, or will have one when the name that is being typed is stored.
bool IsThere(const FamPage& page, int name) {
    // Only the current field can count by its typed text. This opens the other fields of a new
    // person while the name is still being written, before there is a record number.
    return FamPage_PersonOf(page, name) ||
           (name == page.now.current && FamPage_HasTypedText(page) && !FamPage_FieldIsBlank(page, name));
}

// A file may lack the page's third fact: what is typed there would have no place.
void EnableRange(const FamPage& page, int first, int last, bool on) {
    // The range is one of control numbers, so controls that belong together must be numbered
    // without strangers between them. Buttons are left out because SetButton decides about them by
    // other rules.
    for (const PageControl& control : FamPage_Controls())
        if (control.id >= first && control.id <= last && control.kind != PageControlKind::Button)
            Window_Enable(ControlOf(page, control.id),
                          on && (!control.field || FamPage_Field(page, control)));
}

// Enabled and full are independent: a person without further data has an enabled button with the
// empty picture, since the view behind it is where data can be entered.
void SetButton(const FamPage& page, int id, bool enabled, Pictures pictures, bool full) {
    Window_Enable(ControlOf(page, id), enabled);
    BmButton_SetBitmapName(ControlOf(page, id), ToUtf16(Label(full ? pictures.full : pictures.empty)));
}

// They lead to views of their own.
void UpdateButtonsOf(const FamPage& page, RecordRef record, bool there, int more, int scrapbook) {
    const FamilyFile& file = FileOf(page);
    // Without a record, as for a name still being typed, nothing is asked of the file and the
    // pictures are the empty ones.
    const bool has_data = record.number && (record.marriage ? Mrg_HasData(file, record.number)
                                                            : Ind_HasData(file, record.number));
    // A button whose view has no maker registered stays disabled, whoever is there.
    SetButton(page, more, there && ViewKind_GetMaker(record.marriage ? MarriageFactsPage : FactsPage),
              MorePictures, has_data);
    SetButton(page, scrapbook, there && ViewKind_GetMaker(ScrapbookView), ScrapbookPictures,
              record.number && Rec_GetScrapbookCount(file, record) > 0);
}

// `offset` is 0 for the husband and WifeOffset for the wife; added to any of the husband's control
// numbers it gives the matching one of hers.
void UpdatePartner(const FamPage& page, int offset, bool married) {
    const RecordNo person = FamPage_PersonOf(page, HusbandName + offset);
    const bool there = IsThere(page, HusbandName + offset);
    EnableRange(page, HusbandFirst + offset, HusbandLast + offset, there);
    UpdateButtonsOf(page, IndRef(person), there, HusbandMore + offset, HusbandScrapbook + offset);
    const int marriages = person ? Rec_GetMarriageCount(FileOf(page), person) : 0;
    // One marriage enables the button, but only a second one fills the picture, because the first
    // is usually on the page already. The wife's button shows husbands and the husband's shows
    // wives, hence the choice by `offset`.
    SetButton(page, HusbandSpouses + offset, marriages > 0 || (there && married),
              offset ? HusbandsPictures : WivesPictures, marriages > 1);
}

void UpdateMarriage(const FamPage& page, bool there) {
    const FamilyFile& file = FileOf(page);
    const RecordNo marriage = page.now.family.marriage;
    EnableRange(page, MarriageFirst, MarriageLast, there);
    UpdateButtonsOf(page, MrgRef(marriage), there, MarriageMore, MarriageScrapbook);
    const Window combo = ControlOf(page, MarriageKindCombo);
    // Kinds count from 1 and the list from 0. A couple without a record yet is shown as married;
    // with nobody there the result is 0 - 1 = -1, which leaves the list without a selection.
    Combo_SetSel(combo, (marriage ? Mrg_GetKind(file, marriage) : there ? MarriageMarried : 0) - 1);
    // This has to follow EnableRange, which knows nothing of read-only pages.
    if (page.read_only) Window_Enable(combo, false);
}

void UpdateChildRows(const FamPage& page, int count) {
    // With seven children and child 3 in the top row this is 5: children 3 to 7. It may exceed the
    // rows of the page, so it is compared with row numbers and never used as one unchecked.
    const int filled = count - page.now.first_row + 1;  // rows, if there were enough of them
    // Rows come as they are needed. An empty page has those of the template.
    const int shown = std::min(page.rows, std::max(TemplateRows, filled + 1));
    // The loop runs over all rows that were ever made, not only over page.rows, so that rows left
    // from a taller page are hidden.
    for (int row = 0; row < MostRows && ControlOf(page, InRow(ChildName, row)); ++row) {
        UpdateButtonsOf(page, IndRef(FamPage_ChildInRow(page, row)), row < filled, InRow(ChildMore, row),
                        InRow(ChildScrapbook, row));
        SetText(ControlOf(page, InRow(ChildNumber, row)),
                ToUtf16(std::to_string(page.now.first_row + row)) + u".");
        for (int id = InRow(ChildName, row); id < InRow(ChildName, row) + RowOffset; ++id) {
            const PageControlKind kind = FamPage_Control(id).kind;
            // LoadSearchMark alone shows and hides these; showing them here would bring up marks
            // without a hit.
            if (kind == PageControlKind::SearchMark) continue;
            // Rows count from 0, so row `filled` is the first one without a child. With four
            // children from the top it is row 4, the fifth place. Only its name opens; the other
            // fields follow once something is typed there.
            const bool new_name = row == filled && id == InRow(ChildName, row);
            if (kind != PageControlKind::Button)
                Window_Enable(ControlOf(page, id), row < filled || new_name || kind == PageControlKind::Text);
            SetVisible(ControlOf(page, id), row < shown);
        }
    }
    const Window bar = ControlOf(page, ChildScroll);
    // The open row needs a place too: six rows hold five children and the open one, so the sixth
    // child brings the scroll bar.
    const bool scrolls = count >= page.rows;
    // A scroll bar stops one page before the end of its range. With six rows and eight children
    // the last first row is 4 and the range ends at 4 + 6 - 1 = 9, the open row; the thumb then
    // stops at 9 - 6 + 1 = 4.
    if (scrolls)
        VKW_SetScrollInfo(bar, SB_CTL, page.now.first_row, 1, FamPage_LastFirstRow(page) + page.rows - 1,
                          page.rows, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    SetVisible(bar, scrolls);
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
    // The word is found by its number, one below that of its field, so the two must stay
    // neighbours when controls are renumbered.
    for (const int place : {BirthPlace, DeathPlace, BurialPlace})
        for (const int offset : {0, WifeOffset}) set(place + offset - 1, IND_LINE_0);  // the word before it
}

}  // namespace

void FamPage_LoadFields(FamPage& page, unsigned sections) {
    const PageFlag loading(page.loading);
    for (const PageControl& control : FamPage_Controls())
        if (sections & SectionOf(control.owner)) LoadControl(page, control);
    if (sections & ShowMarriage) UpdateLabels(page);
    // Runs for any sections and after the texts are in, because who counts as there depends on
    // what the current field contains.
    FamPage_UpdateEnables(page);
    FamPage_NameControls(page);
    TabStrip_Redraw(page);
    View_Services().update_toolbar(page.owner);
}

void FamPage_UpdateEnables(FamPage& page) {
    const int current = page.now.current;
    // A child being typed counts already, so the row below it opens and the scroll bar appears in
    // time. Once it is stored FamPage_ChildCount includes it, and this turns false.
    const bool new_child =
        IsChildControl(current) && !FamPage_PersonOf(page, current) && IsThere(page, current);
    const int children = FamPage_ChildCount(page) + new_child;
    // Without a record it takes two people: a stored husband and a wife being typed give 1 + 1 + 0
    // = 2, one parent with one child gives 2 as well. A lone person gives 1, and the marriage's
    // fields stay closed.
    const bool married =
        page.now.family.marriage || IsThere(page, HusbandName) + IsThere(page, WifeName) + children > 1;
    UpdatePartner(page, 0, married);
    UpdatePartner(page, WifeOffset, married);
    UpdateMarriage(page, married);
    UpdateChildRows(page, children);
}

void FamPage_UpdateStatus(const FamPage& page, bool active, bool now) {
    const Window bar = page.owner.status_bar;
    if (!Paint_Allowed() || !page.owner.file) return;
    // Comes before the test for `active`, so the reminder of a child being moved stays while
    // another view is in front. The child may have been deleted meanwhile, hence the look into the
    // file.
    if (page.move.child && Ind_IsInUse(FileOf(page), page.move.child))
        return StatusBar_SetText(bar, 0,
                                 Rel_Text(Text::MovingChild, {Rel_Name(FileOf(page), page.move.child)}), now);
    if (!active) return StatusBar_RedrawPanes(bar, true);

    const FamilyFile& file = FileOf(page);
    const RecordNo person = FamPage_PersonOf(page, page.now.current);
    const bool child = IsChildControl(page.now.current);
    std::u16string relatives;
    RecordNo marriage = page.now.family.marriage;
    if (person && child) {
        // For a child the status bar tells of its own marriage, not of the one on the page: its
        // spouse here, and its own children in the second pane.
        marriage = Rec_GetPrefMarriage(file, person);
        if (const RecordNo spouse = marriage ? Rec_GetSpouse(file, person, marriage) : 0)
            relatives = Field_GetCaption(&file, IND_SPOUSE, Caption::Name) + u": " +
                        Rec_IndName(file, spouse, NameFull);
    } else if (person) {
        const RecordNo parents = Rec_GetFirstParents(file, person);
        // Of the parents of brothers and sisters, maybe nobody is entered.
        if (parents && (Rec_GetHusband(file, parents) || Rec_GetWife(file, parents)))
            relatives =
                Field_GetCaption(&file, IND_PARENTS, Caption::Name) + u": " +
                Rec_CoupleName(file, parents, 0, {.style = Name_DefaultTitleFormat(), .married = true});
    } else if (child) {
        // On a row without a child there is no marriage to count for. An empty husband's or wife's
        // field keeps the page's marriage, so the number of children still shows.
        marriage = 0;
    }
    if (FamPage_HasSource(page)) {
        if (!relatives.empty()) relatives += u"  |  ";
        relatives += String_Load(Text::SourceHint);
    }
    const int marriages = person ? Rec_GetMarriageCount(file, person) : 0;
    const auto count = [](int text, long long n) { return Text_Format(String_Load(text), {n}); };
    StatusBar_SetText(bar, 0, relatives, now);
    // A marriage without children is reported with its zero, while somebody without marriages
    // leaves the third pane empty.
    StatusBar_SetText(
        bar, 1, marriage ? count(Text::ChildrenCount, Rec_GetChildCount(file, marriage)) : std::u16string(),
        now);
    StatusBar_SetText(bar, 2, marriages ? count(Text::MarriagesCount, marriages) : std::u16string(), now);
}

void FamPage_AttachWords(FamPage& page, bool on) {
    for (const PageControl& control : FamPage_Controls()) {
        if (control.kind != PageControlKind::Edit) continue;
        // Stays 0 for fields without a word list, and those are then not attached at all.
        FIELDCODE list = 0;
        if (control.field == IND_NAME)
            list = IND_NAME;
        else if (control.field == MRG_LINE_0)
            list = IND_LINE_4;  // places of marriages
        else if (control.field == ThirdFactText || control.field == IND_LINE_0 || control.field == IND_LINE_1)
            list = IND_LINE_2;  // places of individuals' facts
        // Switching off goes through the same choice of fields, with no file in place of the
        // page's, so both directions reach the same controls.
        if (list) FastField_Attach(on ? page.owner.file.get() : nullptr, ControlOf(page, control.id), list);
    }
}
