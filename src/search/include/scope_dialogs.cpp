/*
 * Asks whom a view is to show and writes the answer to the view's style. IndInc_RunScopeDialog
 * picks the dialog by view type: trees and fans of descendants get a choice between all
 * descendants and one direct line, other views one between everybody and a list of people. Both
 * dialogs read the style when they open, keep the user's changes in their own fields, and store
 * them at OK within one undo action, so cancelling leaves the style as it was.
 */
#include "search/include/scope_dialogs.h"

#include <algorithm>

#include "model/names/record_names.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "search/include/include_dialog.h"
#include "search/index/people_index_dialog.h"
#include "search/search_services.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/search.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/view/view_items.h"

namespace {

// Shared by both dialogs. In the direct line dialog they also serve as the numbers of the texts on
// the buttons.
constexpr int AllButton = 101, SomeButton = 102;

// Everybody or a chosen list, for plain views and for the search report. The report has its own
// style keys, so its people and those of the plain views don't displace each other.
class ScopeDialog : public DialogObject {
  public:
    explicit ScopeDialog(ViewState& view)
        : view_(view),
          file_(*view.owner->file),
          is_search_(view.type == KinseekerReport),
          scope_key_(is_search_ ? Opt::SearchGroup : Opt::Group),
          group_key_(is_search_ ? Opt::SearchChosenGroup : Opt::ChosenGroup) {}

    bool Ask() {
        return Run(Label(is_search_ ? Name::SearchTemplate : Name::PlainTemplate),
                   view_.owner->main_window) == 1;
    }

  private:
    static constexpr int ChooseButton = 103, CountText = 113, TimeText = 116, OnlineButton = 117,
                         DiscButton = 118;

    // The list this style refers to, or GroupNone if the stored value is no list. OnOpen and Store
    // then turn to the common group.
    GroupNo OwnGroup() const {
        const GroupNo group = Style_GetValue(file_, view_.style, group_key_);
        return Group_IsList(group) ? group : GroupNone;
    }
    std::uint32_t Count() const {
        return IsOn(AllButton) ? Ind_GetCount(file_) : static_cast<std::uint32_t>(chosen_.size());
    }
    void Pick(int on, int off) {
        SetOn(on, true);
        SetOn(off, false);
    }

    void OnOpen() override {
        // Loaded even if everybody is to be shown, so that switching to the chosen people has a
        // list to start from.
        chosen_ = Group_ListMembers(file_, OwnGroup() ? OwnGroup() : GroupCommon);
        const bool all = Style_GetValue(file_, view_.style, scope_key_) == GroupEveryone;
        SetOn(all ? AllButton : SomeButton, true);
        Focus(all ? AllButton : SomeButton);
        if (is_search_) OpenSearch();
        ShowCount();
    }

    void OpenSearch() {
        constexpr int update_topic = 18040000;
        const bool has_drive = Drive_SystemHasCDROM();
        Enable({DiscButton}, has_drive);
        // A stored source of 0 means the discs, and they are offered only if there is a drive.
        // Store writes 0 or 1 from the state of the online button.
        const bool discs = has_drive && Style_GetValue(file_, view_.style, Opt::SearchSource) == 0;
        SetOn(discs ? DiscButton : OnlineButton, true);
        if (!Search_Services().is_report_ready(view_)) return;
        Window_SetText(window(), String_Load(Text::UpdateSearchTitle));
        SetHelpTopic(update_topic);
    }

    void ShowCount() {
        SetText(CountText, ToUtf16(std::to_string(Count())));
        if (is_search_)
            SetText(TimeText, Search_Services().estimate_search_time(view_, Count(), IsOn(OnlineButton)));
    }

    // Choosing people implies that they are wanted, so it moves the choice to that button. Other
    // clicks only bring the count up to date, until OK checks and stores.
    void OnClick(int id) override {
        if (id == IDCANCEL) return End(0);
        if (id == ChooseButton) {
            auto chosen = IndInc_Choose(window(), file_, chosen_, {view_.style, view_.style_index});
            if (!chosen) return;
            chosen_ = std::move(*chosen);
            edited_ = true;
            Pick(SomeButton, AllButton);
        }
        ShowCount();
        // In a plain view, choosing people completes the answer and goes on to store and close.
        // The search stays open, since its source can still be picked.
        if (id != IDOK && (id != ChooseButton || is_search_)) return;
        if (IsOn(SomeButton) && chosen_.empty()) return MsgBox_Warning(window(), Text::NobodyIsSelected);
        if (is_search_ && !MaySearch()) return;
        Store();
        End(1);
    }

    // True if the search may start now. False covers three cases: a large search was declined, the
    // user gave up, or the discs were picked instead. In the last one the dialog stays open with
    // the new time estimate, and OK must be pressed again.
    bool MaySearch() {
        constexpr std::uint32_t many = 500;
        const SearchServices& services = Search_Services();
        // Exactly 500 people pass without a question; 501 are asked about if there is a function
        // for it.
        if (Count() > many && services.confirm_large_search &&
            !services.confirm_large_search(window(), Count()))
            return false;
        if (!IsOn(OnlineButton) || !services.check_online) return true;
        const OnlineCheck answer = services.check_online(window());
        if (answer == OnlineCheck::GiveUp) End(0);
        if (answer == OnlineCheck::UseDiscs) {
            Pick(DiscButton, OnlineButton);
            ShowCount();
        }
        return answer == OnlineCheck::GoOn;
    }

    // Plain views share one choice; saved views, items of books and the search each keep their own.
    void Store() {
        const UndoAction action(file_, Undo::PeopleInScope);
        GroupNo group = OwnGroup();
        const bool keeps_own = is_search_ || ViewMgr_GetShownItem(file_, view_.style_index);
        // The view gets a list of its own only when one is needed: not if it has one, not in a
        // read-only file, and not if everybody is shown and the list was left alone.
        if (!group && keeps_own && !file_.IsReadOnly() && (edited_ || IsOn(SomeButton))) {
            group = Group_CreateList(file_);
            Style_SetValue(file_, view_.style, group_key_, group);
            // The new list is empty. This makes the people shown in the dialog, perhaps taken from
            // the common group, be written to it even if the user didn't touch them.
            edited_ = true;
        }
        if (!group) group = GroupCommon;
        if (edited_) Group_SetMembers(file_, group, chosen_);
        // The chosen people are kept in their group even if everybody is shown, ready for the next
        // time.
        Style_SetValue(file_, view_.style, scope_key_, IsOn(AllButton) ? GroupEveryone : group);
        if (is_search_) Style_SetValue(file_, view_.style, Opt::SearchSource, IsOn(OnlineButton));
    }

    ViewState& view_;
    FamilyFile& file_;
    const bool is_search_;
    const StyleKey scope_key_, group_key_;
    std::vector<RecordNo> chosen_;
    bool edited_ = false;
};

// The index's marked list, for as long as this lives.
class IndexOfSome {
  public:
    // The marks of the file serve as scratch space: whatever was marked before is lost, and none
    // are left afterwards. Both orders are built because the index can be switched between name
    // and birth date while it is open.
    IndexOfSome(FamilyFile& file, const std::vector<RecordNo>& people) : file_(file) {
        Cache_ClearMarks(file);
        for (const RecordNo individual : people) file.marks.Set(individual, true);
        for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth})
            NameNdx_BuildMarkedList(file, order);
        Cache_ClearMarks(file);
    }
    ~IndexOfSome() {
        for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth})
            NameNdx_FreeMarkedList(file_, order);
    }

  private:
    const FamilyFile& file_;
};

// All descendants of the view's primary person, or just the line down to one of them, with or
// without siblings.
class DirectLineDialog : public DialogObject {
  public:
    explicit DirectLineDialog(ViewState& view)
        : view_(view),
          file_(*view.owner->file),
          root_(view.primary_individual),
          descendants_(People_Descendants(file_, root_, false)) {
        // The root comes first in the list but can't be the end of a line.
        std::erase(descendants_, root_);
        const RecordNo end = Style_GetValue(file_, view.style, Opt::LineEnd);
        // A stored end counts only if it still descends from this root. After a change of the
        // primary person it usually doesn't, and the dialog then starts with nobody.
        if (std::ranges::count(descendants_, end)) end_ = end;
    }

    bool Ask() { return root_ && Run("VKWDLGMENUINCLUDEDT", view_.owner->main_window) == 1; }

  private:
    static constexpr int EndText = 103, ChangeButton = 104, SiblingsBox = 105, NoteText = 106;

    void OnOpen() override {
        constexpr int short_name = 30;
        std::u16string name;
        // Doubles an ampersand, since a button would take a single one as the mark of its shortcut
        // key: "A & B" becomes "A && B".
        for (const char16_t c : Rec_IndName(file_, root_, short_name)) name.append(c == u'&' ? 2 : 1, c);
        for (const int id : {AllButton, SomeButton}) SetText(id, Text_Format(Text(id), {name}));
        if (view_.type == HourglassFan || view_.type == HourglassTree)
            SetText(NoteText, String_Load(Text::OnlyLowerHalf));
        // Without a valid end there is no line to show, so all descendants are preselected
        // whatever was stored.
        const int button =
            Style_GetValue(file_, view_.style, Opt::AllDescendants) || !end_ ? AllButton : SomeButton;
        SetOn(button, true);
        Focus(button);
        SetOn(SiblingsBox, Style_GetValue(file_, view_.style, Opt::LineSiblings));
        ShowLine();
    }

    void ShowLine() {
        SetText(EndText, end_ ? Rec_IndName(file_, end_, NameFull) : String_Load(Text::NobodyYet));
        Enable({SiblingsBox}, IsOn(SomeButton));
    }

    void ChooseEnd() {
        constexpr int topic = 17050000;
        if (descendants_.empty()) return MsgBox_Warning(window(), Text::NoDescendants);
        // Must live until the index has closed, because IndIndex_Run reads the marked list built
        // here.
        const IndexOfSome index(file_, descendants_);
        const PeopleIndexAnswer answer = IndIndex_Run(window(), file_,
                                                      {.title = String_Load(Text::ChooseDescendant),
                                                       .selected = end_,
                                                       .list = IndList::Marked,
                                                       .can_go_to_family = false,
                                                       .help_topic = topic});
        // Cancelled: the previous end and the buttons stay as they were.
        if (!answer.individual) return;
        end_ = answer.individual;
        SetOn(AllButton, false);
        SetOn(SomeButton, true);
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) return End(0);
        if (id == ChangeButton) ChooseEnd();
        if (id != IDOK) return ShowLine();
        if (IsOn(SomeButton) && !end_) return MsgBox_Warning(window(), Text::ChooseSomebody);
        const UndoAction action(file_, Undo::PeopleInScope);
        Style_SetValue(file_, view_.style, Opt::LineRoot, root_);
        Style_SetValue(file_, view_.style, Opt::LineEnd, end_);
        Style_SetValue(file_, view_.style, Opt::AllDescendants, IsOn(AllButton));
        // With all descendants the box is disabled, so the stored setting is kept for the next
        // time a line is chosen.
        if (IsOn(SomeButton)) Style_SetValue(file_, view_.style, Opt::LineSiblings, IsOn(SiblingsBox));
        End(1);
    }

    ViewState& view_;
    FamilyFile& file_;
    const RecordNo root_;
    std::vector<RecordNo> descendants_;
    RecordNo end_ = 0;
};

}  // namespace

bool IndInc_RunScopeDialog(ViewState& view) {
    switch (view.type) {
        case DescendantTree:
        case OutlineTree:
        case DescendantFan:
        case HourglassFan:
        case HourglassTree: return DirectLineDialog(view).Ask();
        default: return ScopeDialog(view).Ask();
    }
}
