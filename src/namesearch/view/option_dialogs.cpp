/*
 * Holds the dialogs that choose which rows the journal and the report show and in what order. The
 * items dialog works on copies of the stored choices: its pick lists change the copies, and OK
 * checks them and writes them to the view's style within one undo action. The sort and level
 * dialogs instead describe their controls to the general option dialog. Journal and report share
 * the code but have templates and options of their own, so most methods ask IsReport first.
 */
#include "namesearch/view/option_dialogs.h"

#include <algorithm>

#include "model/journal/journal.h"
#include "namesearch/report/report_file.h"
#include "namesearch/rows/display_options.h"
#include "platform/base/collections/str_hash.h"
#include "platform/base/errors/error.h"
#include "platform/base/system.h"
#include "platform/ui/windows/input.h"
#include "search/include/include_dialog.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/namesearch.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/dialogs/pick_list_dialog.h"

namespace {

bool IsReport(const ViewState& view) { return view.type == KinseekerReport; }
bool IsSleuth() { return Vkw_Edition() == EditionSleuth; }

// Nothing is stored before OK.
class ItemsDialog : public DialogObject {
  public:
    // Loads the copies of the categories and sources that the pick lists edit; the people follow
    // in OnOpen, for the report alone.
    explicit ItemsDialog(const ViewState& view)
        : view_(view),
          file_(*view.owner->file),
          categories_(NsOptions_GetCategories(file_, view.style)),
          source_ids_(NsOptions_GetSourceIds(file_, view.style)) {}

  private:
    // The numbers must match the controls in both templates. OnOpen and Store touch those from
    // AllMatches on only for the report.
    enum Controls {
        DoneButton = 1001,
        NotDoneButton,
        BothButton,
        AllCategories,
        SomeCategories,
        ChooseCategories,
        AllMatches,
        SomePeople,
        ChoosePeople,
        SomeSources,
        ChooseSources,
        OnlyGoodBox,
        MatchesLabel
    };

    std::uint32_t Value(StyleKey key) const { return Style_GetValue(file_, view_.style, key); }
    void Set(StyleKey key, std::uint32_t value) { Style_SetValue(file_, view_.style, key, value); }
    void Pick(int chosen, std::initializer_list<int> among) {
        for (const int button : among) SetOn(button, button == chosen);
    }

    void OnOpen() override {
        // Two options map to three buttons: ShowDone off gives NotDone, both on give Both, and
        // ShowDone alone gives Done. Store reverses this, so that at least one of them is on.
        const int done_button = !Value(Opt::ShowDone)     ? NotDoneButton
                                : Value(Opt::ShowNotDone) ? BothButton
                                                          : DoneButton;
        SetOn(done_button, true);
        Focus(done_button);
        if (IsSleuth())
            Window_SetText(window(),
                           String_Load(IsReport(view_) ? Text::SleuthReportItems : Text::SleuthJournalItems));
        // The journal has no more to set than its categories; what follows concerns the report.
        if (!IsReport(view_))
            return SetOn(Value(Opt::FilterCategories) ? SomeCategories : AllCategories, true);

        if (IsSleuth()) SetText(MatchesLabel, String_Load(Text::SleuthItemsLabel));
        SetOn(Value(Opt::FilterIndividuals) ? SomePeople
              : Value(Opt::FilterSources)   ? SomeSources
                                            : AllMatches,
              true);
        // The box is the opposite of the option: ticked means that AllStars is 0.
        SetOn(OnlyGoodBox, !Value(Opt::AllStars));
        // Until a list of its own has been stored for this view, the choice starts from the
        // members of GroupCommon.
        people_ = Group_ListMembers(
            file_, Group_IsList(Value(Opt::ChosenGroup)) ? Value(Opt::ChosenGroup) : GroupCommon);
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(0);
        // The matching button is switched on only if the pick list was confirmed; cancelling it
        // leaves buttons and choice as they were.
        if (id == ChooseCategories && PickCategories()) Pick(SomeCategories, {AllCategories, SomeCategories});
        if (id == ChoosePeople && PickPeople()) Pick(SomePeople, {AllMatches, SomePeople, SomeSources});
        if (id == ChooseSources && PickSources()) Pick(SomeSources, {AllMatches, SomePeople, SomeSources});
        if (id != IDOK) return;
        Telemetry(IsReport(view_) ? "Kinseeker Report" : "Research Journal",
                  "Items to Display is being accessed");
        // Tests just the filter that is switched on: an empty list of people does not matter while
        // sources are chosen. On a warning the dialog stays open and nothing is stored.
        const bool none = IsReport(view_) ? (IsOn(SomePeople) && people_.empty()) ||
                                                (IsOn(SomeSources) && source_ids_.empty())
                                          : IsOn(SomeCategories) && categories_.empty();
        if (none) return MsgBox_Warning(window(), Text::NothingChosen);
        Store();
        End(1);
    }

    // The captions of the two lists follow the title among the texts.
    bool RunPickList(PickListDlg& list, int title, std::u16string_view topic, int when_empty) {
        list.title = String_Load(title);
        list.available_caption = String_Load(title + 1);
        list.chosen_caption = String_Load(title + 2);
        list.help_topic = topic;
        if (list.available.empty()) MsgBox_Warning(window(), when_empty);
        // With nothing to choose from, the warning takes the place of the list and the caller
        // keeps its old choice.
        return !list.available.empty() && PickListDlg_Run(window(), list);
    }

    bool PickCategories() {
        StrHash before;
        // What was chosen before goes into a hash, so that the loop below can mark it among the
        // categories the journal has now.
        for (const std::u16string& category : categories_) before.Add(category);
        PickListDlg list;
        for (const std::u16string& category : JournalReader(file_).Categories()) {
            list.available.push_back({static_cast<int>(list.available.size()), category});
            if (before.Find(category) != StrHash::None) list.chosen.push_back(list.available.back());
        }
        if (!RunPickList(list, Text::CategoriesTitle, u"19680000", Text::NoCategories)) return false;
        // Replaces the whole choice, so a category that the journal no longer has drops out once
        // the list is confirmed.
        categories_.clear();
        for (const PickListDlg::Item& item : list.chosen) categories_.push_back(item.text);
        return true;
    }

    bool PickSources() {
        NsReport report;
        // The report is assigned only when loading succeeds; after an error it keeps its default
        // state and the list is built from that.
        Error_Try([&] { report = NsFile::Load(file_).report; });
        PickListDlg list;
        list.by_text = false;
        // Sources are numbered from 1, so the last number is included. Those without a name or not
        // searchable are not offered.
        for (int n = 1; n <= report.SourceCount(); ++n)
            if (report.Source(n).IsSearchable() && !report.SourceName(n).empty())
                list.available.push_back({report.Source(n).id, report.SourceName(n)});
        // False sorts before true, so the online source comes first and the others follow by id:
        // 7, online, 3 becomes online, 3, 7.
        std::ranges::sort(list.available, {}, [](const PickListDlg::Item& item) {
            return std::pair(item.id != NsOnlineSourceId, item.id);
        });
        for (const PickListDlg::Item& item : list.available)
            if (source_ids_.contains(item.id)) list.chosen.push_back(item);
        if (!RunPickList(list, Text::SourcesTitle, u"19690000", Text::NoSources)) return false;
        // As with the categories, ids that were not on offer are lost when the list is confirmed.
        source_ids_.clear();
        for (const PickListDlg::Item& item : list.chosen) source_ids_.insert(item.id);
        return true;
    }

    bool PickPeople() {
        const auto chosen = IndInc_Choose(window(), file_, people_);
        if (chosen) people_ = *chosen;
        // Once set, this stays set, even if a later call is cancelled, because the people
        // confirmed earlier still have to be stored.
        people_changed_ |= chosen.has_value();
        return chosen.has_value();
    }

    // Called after OnClick has made sure that the active filter is not empty.
    void Store() {
        const UndoAction action(file_, 0);
        Set(Opt::ShowDone, !IsOn(NotDoneButton));
        Set(Opt::ShowNotDone, !IsOn(DoneButton));
        if (!IsReport(view_)) {
            Set(Opt::FilterCategories, IsOn(SomeCategories));
            return NsOptions_SetCategories(file_, view_.style, categories_);
        }
        // A changed list of people is stored even if another filter is now on, so that it is there
        // when the user returns to it.
        if (IsOn(SomePeople) || people_changed_) {
            // Creates the list only if there is none yet. The option is read again on the next
            // line, which then gets the new group.
            if (!Group_IsList(Value(Opt::ChosenGroup))) Set(Opt::ChosenGroup, Group_CreateList(file_));
            Group_SetMembers(file_, Value(Opt::ChosenGroup), people_);
        }
        Set(Opt::FilterIndividuals, IsOn(SomePeople));
        // ChosenGroup remembers the list, while Group is set to everyone unless the filter for
        // people is on.
        Set(Opt::Group, IsOn(SomePeople) ? Value(Opt::ChosenGroup) : GroupEveryone);
        Set(Opt::FilterSources, IsOn(SomeSources));
        NsOptions_SetSourceIds(file_, view_.style, source_ids_);
        Set(Opt::AllStars, !IsOn(OnlyGoodBox));
    }

    const ViewState& view_;
    // Must stay above categories_ and source_ids_: members are initialised in the order of
    // declaration, and both are read through file_.
    FamilyFile& file_;
    std::vector<std::u16string> categories_;
    std::set<int> source_ids_;
    std::vector<RecordNo> people_;
    bool people_changed_ = false;
};

}  // namespace

// True only after OK, which ends the dialog with 1; cancelling ends it with 0.
bool NsDlg_ItemsToDisplay(ViewState& view) {
    return ItemsDialog(view).Run(
               Label(IsReport(view) ? Name::ReportItemsTemplate : Name::JournalItemsTemplate),
               view.owner->main_window) == 1;
}

bool NsDlg_Sort(ViewState& view) {
    constexpr int defaults_button = 1005, then_label = 1006, first_label = 1007;
    const bool report = IsReport(view);
    // The two templates number their lists differently: 1003 and 1004 in the report, 1001 and 1002
    // in the journal.
    const int first_box = report ? 1003 : 1001, then_box = first_box + 1;
    const StyleKey key = report ? Opt::SearchSort : Opt::JournalSort;
    const std::vector<int> usual = NsSort_Codes(report ? NsUsualReportSort : NsUsualJournalSort);
    const auto entries = [&](std::initializer_list<int> codes) {
        std::vector<OptionEntry> list;
        // The texts are in the order of the codes, counted from 1: code 2 takes FirstOrder + 1.
        // Stars have a text of their own in the report.
        for (const int code : codes)
            list.push_back({.value = code,
                            .text = String_Load(
                                report && code == SortByStars ? Text::Stars : Text::FirstOrder + code - 1)});
        return list;
    };

    FamilyFile& file = *view.owner->file;
    const std::uint32_t stored = Style_GetValue(file, view.style, key);
    // One number holds both codes, the first in the low six bits and the second in the next six:
    // 131 gives 131 & 63 = 3 and 131 >> 6 = 2. A stored 0 means no choice yet and gives the usual
    // order. The journal takes its second code from the usual order in any case.
    int first = stored ? stored & 63 : usual[0], then = stored && report ? stored >> 6 & 63 : usual[1];
    OptionForm form{.dialog = Label(report ? Name::ReportSortTemplate : Name::JournalSortTemplate)};
    if (IsSleuth()) form.title = String_Load(report ? Text::SleuthReportSort : Text::SleuthJournalSort);
    // The options point to first and then, and the functions below capture local variables by
    // reference; this works because the dialog runs before NsDlg_Sort returns.
    form.options = {
        Option_List(first_box, &first,
                    report ? entries({SortByCategory, SortBySource, SortByIndividual, SortByStars})
                           : entries({SortByCategory, SortByDate, SortByStars}))
            .Otherwise(usual[0]),
        Option_List(then_box, &then,
                    report ? entries({SortByNothing, SortBySource, SortByIndividual, SortByStars})
                           : entries({SortByNothing, SortByCategory, SortByDate, SortByStars}))
            .Otherwise(SortByNothing)
            .With(then_label)
            .When([&](const OptionDialog&) { return report; })};
    form.prepare = [&](OptionDialog& dialog) {
        if (IsSleuth() && report)
            Window_SetText(dialog.Item(first_label), String_Load(Text::SleuthSortLabel));
    };
    form.changed = [&](OptionDialog& dialog, int control) {
        if (control != defaults_button) return;
        // Changes just what the lists show; the style is not written until form.stored runs.
        dialog.Show(first_box, std::int64_t{usual[0]});
        dialog.Show(then_box, std::int64_t{usual[1]});
        Focus_Set(dialog.Item(defaults_button));
    };
    // Packs both codes back into the one number that is taken apart above.
    form.stored = [&](OptionDialog& dialog) {
        Style_SetValue(file, view.style, key,
                       NsSort_Pack(static_cast<int>(dialog.Number(first_box, first)),
                                   static_cast<int>(dialog.Number(then_box, then))));
    };
    return OptionDlg_Run(view, form);
}

// Edits the same option as OnlyGoodBox in the items dialog, so a change in either one shows in the
// other.
bool NsDlg_LevelOption(ViewState& view) {
    constexpr int only_good_button = 1001;
    return OptionDlg_Run(view, {.dialog = "VKWDLGKSRLEVEL",
                                .options = {Option_Choice(only_good_button, 2, Opt::AllStars).Otherwise(1)}});
}
