// Find Master Source: all titles in a list that holds none of them, found by typing.

#include <algorithm>

#include "editors/sources/source_dialogs.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/lists/virtual_list.h"
#include "platform/ui/windows/input.h"
#include "storage/file/streams.h"
#include "viewkit/controls/form_keys.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/frame/key_state.h"

namespace {

// Lets the user pick one master source and hands back its record number. A row of the list is a
// position in the file's title index, and the list fetches its count, its texts and the place of
// typed letters through callbacks. The title field and the list steer each other: typing moves the
// selection, while moving in the list clears the field. Only OK writes the choice to the caller's
// variable.
constexpr int TitleField = 101, TitleList = 102, TitleLimit = 150;

class SourceIndexDialog : public DialogObject {
  public:
    SourceIndexDialog(const FamilyFile& file, RecordNo& source) : file_(file), source_(source) {}

  private:
    int Count() const { return static_cast<int>(SourceNdx_GetCount(file_)); }
    RecordNo SourceAt(int row) const { return SourceNdx_GetAt(file_, static_cast<std::uint32_t>(row)); }
    std::u16string TitleAt(int row) const {
        return Db_ReadDamaged([&] { return Cite_GetSourceTitle(file_, SourceAt(row)); });
    }
    // The first title at or behind it; -1 behind the last.
    int RowOf(std::u16string_view title) const {
        // A title that sorts behind all others gets a position equal to the count: with 5 titles
        // that is 5, no valid row, and so -1.
        const int row = static_cast<int>(SourceNdx_FindTitle(file_, title).position);
        return row < Count() ? row : -1;
    }

    void OnOpen() override {
        Edit_SetLimit(Item(TitleField), TitleLimit);
        VList_SetRows(Item(TitleList),
                      {.count = [this] { return Count(); },
                       .text = [this](int row) { return TitleAt(row); },
                       .find = [this](std::u16string_view typed, int) { return RowOf(typed); }});
        ListBox_SetSel(Item(TitleList),
                       source_ ? static_cast<int>(SourceNdx_Find(file_, source_).position) : 0);
    }

    void OnClick(int id) override {
        // Without a selection the list box gives -1, which becomes row 0. That row exists, as
        // SrcNdx_Run opens the dialog only when there are sources.
        if (id == IDOK) source_ = SourceAt(std::max(0, ListBox_GetSel(Item(TitleList))));
        if (id == IDOK || id == IDCANCEL) End(id);
    }

    void OnNotice(int id, int notification) override {
        if (id == TitleList && notification == LBN_DBLCLK) OnClick(IDOK);
        if (id == TitleList && notification == LBN_SELCHANGE) SetText(TitleField, {});
        if (id != TitleField || notification != EN_CHANGE) return;
        const std::u16string typed = Window_GetText(Item(TitleField));
        // An empty field finds nothing on purpose: when a move in the list clears it, the new
        // selection has to stay.
        const int row = typed.empty() ? -1 : RowOf(typed);
        if (row < 0) return;
        Window_SendMessage(Item(TitleList), LB_SETTOPINDEX, row);  // those that begin alike follow it
        ListBox_SetSel(Item(TitleList), row);
    }

    // The keys of the list work while the title is typed.
    bool OnKey(int key) override {
        if (key == VK_RETURN) return OnClick(IDOK), true;
        if (key == VK_TAB) return FormNav_HandleKey(window(), Item(TitleField), key);
        if ((key == VK_HOME || key == VK_END) && !Key_CtrlOnly()) return false;
        // Read before the field is cleared, since it decides what Escape does: the first press
        // drops the typed text, the next one cancels.
        const bool typed = !Window_GetText(Item(TitleField)).empty();
        SetText(TitleField, {});
        if (key != VK_ESCAPE)
            Window_SendMessage(Item(TitleList), WM_KEYDOWN, key);
        else if (!typed)
            End(IDCANCEL);
        return true;
    }

    const FamilyFile& file_;
    RecordNo& source_;
};

}  // namespace

RecordNo SrcNdx_Run(Window owner, const FamilyFile& file, RecordNo selected) {
    if (SourceNdx_GetCount(file) == 0) return 0;
    return SourceIndexDialog(file, selected).Run("VKWDlgSrcNdx", owner) == IDOK ? selected : 0;
}
