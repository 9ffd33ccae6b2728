// A list box whose items are known by key. It holds only the rows that show, so it can't scroll them itself:
// KeyedRows moves, and the box takes over what shows then.

#include <algorithm>

#include "platform/ui/internal/list_box.h"
#include "platform/ui/windows/input.h"

void ListBox::SetKeys(VListKeys keys) {
    Reset();
    keyed_ = std::make_unique<KeyedRows>(std::move(keys), FittingRows());
    rows_.setSource({.count = [this] { return static_cast<int>(keyed_->shown().size()); },
                     .text = [this](int row) { return keyed_->owner().text(keyed_->shown()[row]); }},
                    [this](int row) { return keyed_->shown()[row]; });
    TakeKeyedRows();
}

void ListBox::TakeKeyedRows() {
    rows_.recount();
    selected_ = keyed_->selectedRow();
    caret_ = keyed_->selected() ? selected_ : 0;
    top_ = 0;
    Changed(0);
}

void ListBox::FitKeyedRows() {
    if (!keyed_ || keyed_->room() == FittingRows()) return;
    keyed_->SetRoom(FittingRows());
    TakeKeyedRows();
}

std::optional<VListKey> ListBox::SelectedKey() const { return keyed_ ? keyed_->selected() : std::nullopt; }

bool ListBox::SelectKey(std::optional<VListKey> key) {
    if (!keyed_ || !keyed_->Select(key)) return false;
    TakeKeyedRows();
    return true;
}

bool ListBox::MoveKeyedSelection(int key) {
    const std::optional<VListKey> before = keyed_->selected();
    const int last_row = keyed_->room() - 1, page = std::max(last_row, 1);
    switch (key) {
        case VK_UP: keyed_->MoveSelection(-1); break;
        case VK_DOWN: keyed_->MoveSelection(1); break;
        // To the edge first, and only from there to another page.
        case VK_PRIOR: keyed_->MoveSelection(selected_ > 0 ? -selected_ : -page); break;
        case VK_NEXT:
            keyed_->MoveSelection(selected_ >= 0 && selected_ < last_row ? last_row - selected_ : page);
            break;
        case VK_HOME: keyed_->Select(keyed_->owner().first()); break;
        case VK_END: keyed_->Select(keyed_->owner().last()); break;
        default: return false;
    }
    TakeKeyedRows();
    if (keyed_->selected() == before) return true;
    Say(caret_);
    Notify(LBN_SELCHANGE);
    return true;
}

void ListBox::ScrollKeyed(int code, int position) {
    const int page = std::max(keyed_->room() - 1, 1);
    switch (code) {
        case SB_LINEUP: keyed_->Scroll(-1); break;
        case SB_LINEDOWN: keyed_->Scroll(1); break;
        case SB_PAGEUP: keyed_->Scroll(-page); break;
        case SB_PAGEDOWN: keyed_->Scroll(page); break;
        case SB_TOP: keyed_->ScrollTo(0); break;
        case SB_BOTTOM: keyed_->ScrollTo(VListThumbRange); break;
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK: keyed_->ScrollTo(position); break;
        default: return;
    }
    TakeKeyedRows();
    Settle();
}

namespace {
ListBox* BoxOf(Window list) { return dynamic_cast<ListBox*>(State_Of<ControlState>(list)); }
}  // namespace

void VList_SetKeys(Window list, VListKeys keys) {
    if (ListBox* box = BoxOf(list)) box->SetKeys(std::move(keys));
}

std::optional<VListKey> VList_GetSelectedKey(Window list) {
    const ListBox* box = BoxOf(list);
    return box ? box->SelectedKey() : std::nullopt;
}

bool VList_SelectKey(Window list, std::optional<VListKey> key) {
    ListBox* box = BoxOf(list);
    return box && box->SelectKey(key);
}
