// The research journal: its introduction, then a row for each to-do item.

#include <algorithm>

#include "namesearch/view/list_content.h"
#include "namesearch/view/todo_dialog.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/namesearch.h"
#include "viewkit/view/view_state.h"

namespace {

// Rows are the introduction's lines and then the items: with 3 lines, the second item is row 3 + 1
// = 4. Rows shift when the lists are read anew, so an item is found again by its index.
// LoadAndFind replaces both lists together.
class JournalContent : public NsListContent {
  public:
    explicit JournalContent(ViewState& view) : view_(view), file_(*view.owner->file) {}

    void Load(NsListSelection& selected) override {
        // The index is taken out before LoadAndFind replaces items_, into which this pointer
        // points. 0 stands for no item.
        const TodoItem* item = ItemAt(selected);
        selected = LoadAndFind(item ? item->index : 0);
    }

    NsListColumns Columns() const override { return {Text::FirstJournalHeading, {58, 21, 21}}; }
    std::size_t Count() const override { return introduction_.size() + items_.size(); }

    NsListRow Row(std::size_t row) const override {
        if (const TodoItem* item = ItemAt(row))
            return {.done = item->done,
                    .stars = item->priority,
                    .texts = {item->text, item->category, DateToString(&file_, item->date)}};
        return {.look = NsListRow::Explanation,
                .across = true,
                .texts = {row < introduction_.size() ? introduction_[row] : u""}};
    }

    bool Offers(NsListAction action, NsListSelection selected) const override {
        constexpr NsListAction offered[] = {NsListAction::Open, NsListAction::Delete, NsListAction::Done};
        if (file_.IsReadOnly()) return false;
        // A new item needs no selection; the other actions need a row that holds an item.
        return action == NsListAction::New || (ItemAt(selected) && std::ranges::count(offered, action));
    }

    bool Run(NsListAction action, NsListSelection& selected) override {
        // A copy, as it is still needed while the lists change. Only an action that Offers allows
        // may come here, because ItemAt is null for a line of the introduction.
        const TodoItem item = action == NsListAction::New ? TodoItem() : *ItemAt(selected);
        if (action == NsListAction::New || action == NsListAction::Open) return Edit(item, selected);
        if (action == NsListAction::Done)
            NsJournal_SetDone(file_, item.index, !item.done);
        else
            NsJournal_Delete(file_, item.index);
        LoadAndFind(0);
        // The row is kept, not the item, which may be hidden now. With 3 lines and 2 items,
        // deleting row 4 leaves 4 rows and selects min(4, 3) = 3. With no item left, that would
        // select a line of the introduction, hence the empty selection.
        selected = items_.empty() ? NsListSelection()
                                  : std::min(*selected, Count() - 1);  // or the one that moved up
        return true;
    }

  private:
    const TodoItem* ItemAt(NsListSelection row) const {
        return row && *row >= introduction_.size() && *row < Count() ? &items_[*row - introduction_.size()]
                                                                     : nullptr;
    }

    NsListSelection LoadAndFind(int index) {
        const NsOptions options = NsOptions_Load(file_, view_.style);
        introduction_ = Ns_CaptionLines(GroupJournalIntro);
        if (options.categories || !options.show_done || !options.show_not_done)
            introduction_.push_back(String_Load(Text::SomeAreHidden));
        items_ = NsJournal_List(file_, options);
        const auto found = std::ranges::find(items_, index, &TodoItem::index);
        // Counts with the new introduction, whose length depends on the options.
        return found == items_.end() ? NsListSelection() : introduction_.size() + (found - items_.begin());
    }

    bool Edit(const TodoItem& item, NsListSelection& selected) {
        const Window owner = view_.owner->main_window;
        const int index = NsDlg_EditTodo(owner, file_, item);
        if (!index) return false;
        // The options may hide the item that was just stored. The user is told so, and LoadAndFind
        // then selects nothing.
        const std::vector<TodoItem> listed = NsJournal_List(file_, NsOptions_Load(file_, view_.style));
        if (!std::ranges::count(listed, index, &TodoItem::index))
            MsgBox_StringId(owner, Text::StoredButHidden, MB_OK | MB_ICONINFORMATION);
        selected = LoadAndFind(index);
        return true;
    }

    // A reference, so that each load goes by the style of the moment; the view has to outlive this
    // content.
    const ViewState& view_;
    FamilyFile& file_;
    std::vector<std::u16string> introduction_;
    std::vector<TodoItem> items_;
};

}  // namespace

std::unique_ptr<NsListContent> NsJournal_MakeContent(ViewState& view) {
    return std::make_unique<JournalContent>(view);
}
