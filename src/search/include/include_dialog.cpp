/*
 * Runs the dialog in which the user puts together a list of people from those in the file. The
 * dialog works on its own PeopleChoice: buttons, double clicks and the search pages change that,
 * and ShowChosen then refreshes the list and the count. The members of the file's group stay as
 * they are until IndInc_RunDialog gets the result of a dialog closed with OK. The sort order is
 * the exception: it lives in the style and is kept after Cancel too.
 */
#include "search/include/include_dialog.h"

#include "model/names/name_value.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "search/find/find_form_dialog.h"
#include "search/include/person_list_control.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/search.h"
#include "texts/undo.h"
#include "viewkit/controls/form_keys.h"
#include "viewkit/dialogs/sort_order_dialog.h"

namespace {

constexpr int AllList = 101, ChosenList = 103, AddOne = 104, AddAll = 105, AddFound = 106, RemoveOne = 107,
              RemoveAll = 108, RemoveFound = 109, SortButton = 111, NameBox = 112, CountText = 113,
              AddAncestors = 114, AddDescendants = 115;

// Batch printing has options of its own for field and direction. A field other than the name or
// IND_DATE_0 leaves people in the stored order, and the direction is then of no account.
GroupOrder OrderOf(const FamilyFile& file, const IncludeOptions& options) {
    const bool up =
        Style_GetValue(file, options.style, options.batch ? Opt::IncludeAscending : Opt::SortAscending);
    switch (Style_GetValue(file, options.style, options.batch ? Opt::IncludeSortField : Opt::SortField)) {
        case IND_NAME: return up ? GroupOrder::NameUp : GroupOrder::NameDown;
        case IND_DATE_0: return up ? GroupOrder::BirthUp : GroupOrder::BirthDown;
        default: return GroupOrder::Stored;
    }
}

class IncludeDialog : public DialogObject {
  public:
    // choice is declared first and so initialised before file_ and options_; that is why it has to
    // be built from the parameters.
    IncludeDialog(FamilyFile& file, std::span<const RecordNo> chosen, const IncludeOptions& options)
        : choice(file, chosen, OrderOf(file, options)), file_(file), people_(file), options_(options) {}

    PeopleChoice choice;

  private:
    void OnOpen() override {
        if (options_.batch) Window_SetText(window(), String_Load(Text::BatchTitle));
        Show({SortButton}, options_.batch);
        Edit_SetLimit(Item(NameBox), NameMaxLength);
        IndCtrl_Setup(Item(AllList), file_, people_);
        IndCtrl_Setup(Item(ChosenList), file_,
                      {.count = [this] { return choice.Count(); },
                       .at = [this](int row) { return IndEntry{choice.At(row)}; },
                       .with_aka = true});
        ShowChosen(0);
    }

    void ShowChosen(int row) {
        IndCtrl_Refresh(Item(ChosenList), row);
        SetText(CountText, ToUtf16(std::to_string(choice.Count())));
    }

    int Row(int list) const { return ListBox_GetSel(Item(list)); }
    RecordNo Offered() const {  // 0: nobody has the typed name
        return Row(AllList) < 0 ? 0 : people_.At(Row(AllList)).individual;
    }
    RecordNo Chosen() const { return choice.At(Row(ChosenList)); }

    // -> how many weren't there yet
    std::size_t Add(const std::vector<RecordNo>& people, bool shows_last = false) {
        // The list jumps to the first one added, or to the last for relatives. Nothing moves when
        // all were there already.
        const std::vector<RecordNo> added = choice.Add(people);
        if (!added.empty()) ShowChosen(choice.RowOf(shows_last ? added.back() : added.front()));
        return added.size();
    }

    std::size_t Remove(const std::vector<RecordNo>& people) {
        // Taken before the removal, so that the list comes back at the same row and RemoveOne can
        // be clicked again and again.
        const int row = Row(ChosenList);
        const std::size_t removed = choice.Remove(people).size();
        ShowChosen(row);
        return removed;
    }

    void AddMany(const std::vector<RecordNo>& people, bool are_relatives = false) {
        if (Add(people, are_relatives) < people.size()) MsgBox_Warning(window(), Text::SomeAlreadyIncluded);
    }

    void Find(bool removing) {
        const RecordNo root = removing ? Chosen() : Offered();
        // The page comes up again as long as it finds nobody. When adding, people who are all
        // included already still end it, with the message from AddMany.
        while (std::optional<FindChoice> found = Find_RunAddDialog(window(), file_, root, removing)) {
            const FIELDCODE field = found->criterion.field;
            // The search doesn't gather relatives, so for these fields the people are worked out
            // here from the root.
            if (field == SRCH_ANC_TREE) found->people = People_Ancestors(file_, root);
            if (field == SRCH_DEC_TREE || field == SRCH_DEC_TREE_SP)
                found->people = People_Descendants(file_, root, field == SRCH_DEC_TREE_SP);
            if (!removing && !found->people.empty())
                return AddMany(found->people, Find_ValueOf(field, FindPage::Choice) == FindValue::Relatives);
            if (removing && Remove(found->people)) return;
            MsgBox_Warning(window(), Text::FindNobody);
        }
    }

    void OnClick(int id) override {
        const bool needs_somebody = id == AddOne || id == AddAncestors || id == AddDescendants;
        if (needs_somebody && !Offered()) return;
        switch (id) {
            case AddOne:
                if (!Add({Offered()})) MsgBox_Warning(window(), Text::AlreadyIncluded);
                // Moves on to the next row, so that repeated clicks add one person after another.
                return IndCtrl_Refresh(Item(AllList), Row(AllList) + 1);
            case AddAll: return AddMany(People_Everybody(file_));
            case AddAncestors: return AddMany(People_Ancestors(file_, Offered()), true);
            case AddDescendants: return AddMany(People_Descendants(file_, Offered(), true), true);
            case AddFound:
            case RemoveFound: return Find(id == RemoveFound);
            case RemoveOne: Remove({Chosen()}); return;
            // A copy, so that Remove doesn't go through the very list it is emptying.
            case RemoveAll: Remove(std::vector(choice.Members())); return;
            case SortButton:
                if (!SortDlg_Run(window(), file_, options_.style, options_.style_index, true)) return;
                choice.SetOrder(OrderOf(file_, options_));
                return ShowChosen(0);
            case IDOK:
                // An empty list is refused for printing alone; elsewhere OK may leave nobody.
                return options_.batch && !choice.Count() ? MsgBox_Warning(window(), Text::NobodyToPrint)
                                                         : End(1);
            case IDCANCEL: return End(0);
        }
    }

    void OnNotice(int id, int notification) override {
        if (id == AllList && notification == LBN_DBLCLK) OnClick(AddOne);
        if (id == ChosenList && notification == LBN_DBLCLK) OnClick(RemoveOne);
        // An emptied box leaves the list where it is; OnKey relies on this when it clears the box
        // before it moves the selection.
        if (id != NameBox || notification != EN_CHANGE || Text(NameBox).empty()) return;
        const int row = people_.FindTyped(Text(NameBox));
        if (row >= 0)
            Window_SendMessage(Item(AllList), LB_SETTOPINDEX, row);  // those who begin alike follow it
        ListBox_SetSel(Item(AllList), row);
    }

    // From the name box, which moves through the list meanwhile.
    bool OnKey(int key) override {
        // Home and End alone belong to the text in the box; with Ctrl they go to the list.
        const bool to_end = (key == VK_HOME || key == VK_END) && Key_IsDown(VK_CONTROL);
        if (to_end || key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT) {
            SetText(NameBox, {});
            Window_SendMessage(Item(AllList), WM_KEYDOWN, key, 1);
        } else if (key == VK_RETURN) {
            OnClick(IDOK);
        } else if (key == VK_ESCAPE) {
            // Escape first clears the typed name and closes the dialog only when the box is empty.
            Text(NameBox).empty() ? End(0) : SetText(NameBox, {});
        } else {
            return key == VK_TAB && FormNav_HandleKey(window(), Item(NameBox), key);
        }
        return true;
    }

    FamilyFile& file_;
    const PeopleList people_;
    const IncludeOptions& options_;
};

}  // namespace

std::optional<std::vector<RecordNo>> IndInc_Choose(Window owner, FamilyFile& file,
                                                   std::span<const RecordNo> chosen,
                                                   const IncludeOptions& options) {
    IncludeDialog dialog(file, chosen, options);
    if (dialog.Run("VKWDLGINDINC", owner) != 1) return {};
    return dialog.choice.Members();
}

bool IndInc_RunDialog(Window owner, FamilyFile& file, GroupNo group, const IncludeOptions& options) {
    const std::vector<RecordNo> before = Group_ListMembers(file, group);
    const auto chosen = IndInc_Choose(owner, file, before, options);
    // Without a change there is no undo step. With one, the step has to begin before the members
    // are set.
    if (chosen && *chosen != before) {
        Undo_BeginAction(file, Undo::IndividualsToInclude);  // once undone, it can't be redone
        Group_SetMembers(file, group, *chosen);
    }
    // Done after Cancel too, because the sort button may have changed the style, and Cancel
    // doesn't take that back.
    Group_SetOrder(file, group, OrderOf(file, options));
    return chosen.has_value();
}
