// A list box whose items are known by key. It holds only the rows that show, so the view can't scroll them:
// KeyedRows moves, and the box takes over what shows then.

#include <QScrollBar>
#include <algorithm>

#include "platform/ui/internal/list_box.h"
#include "platform/ui/windows/input.h"

// The model's callbacks read keyed_->shown() afresh on each call, so later moves need only a
// recount and no new source. The view gets a bare pointer to the rows that the box owns.
void ListBox::SetKeys(VListKeys keys) {
    const ByProgram by_program(*this);
    Reset();
    keyed_ = std::make_unique<KeyedRows>(std::move(keys), FittingRows());
    view_->keyed = keyed_.get();
    CallQt([&] {
        model_.SetSource({.count = [this] { return static_cast<int>(keyed_->shown().size()); },
                          .text = [this](int row) { return keyed_->owner().text(keyed_->shown()[row]); }},
                         [this](int row) { return keyed_->shown()[row]; });
    });
    TakeKeyedRows();
}

// Brings model and view in line with KeyedRows, and so has to follow whatever moves or selects
// there. A selected key that is out of sight has row -1: the view then shows no selection, while
// KeyedRows still remembers the key.
void ListBox::TakeKeyedRows() {
    const ByProgram by_program(*this);
    const int selected = keyed_->selectedRow();
    CallQt([&] {
        model_.Recount();
        view_->updateGeometries();
        selected < 0 ? view_->clearSelection() : view_->setCurrentIndex(At(selected));
        view_->viewport()->update();
    });
}

// Whole rows only, and at least one: 100 pixels with rows of 16 give 6.
int ListBox::FittingRows() const {
    return std::max(view_->viewport()->height() / std::max(model_.item_height, 1), 1);
}

void ListBox::FitKeyedRows() {
    if (!keyed_ || keyed_->room() == FittingRows()) return;
    keyed_->SetRoom(FittingRows());
    TakeKeyedRows();
}

// False means that there are no keys or that the key is unknown; the view is then left as it was.
bool ListBox::SelectKey(std::optional<VListKey> key) {
    if (!keyed_ || !keyed_->Select(key)) return false;
    TakeKeyedRows();
    return true;
}

// Returns whether the key is one that moves the selection, even if it is at the end already and
// stays there. Owners hear of it only when the selected key really changes.
bool ListBox::MoveKeyedSelection(int key) {
    const std::optional<VListKey> before = keyed_->selected();
    // A page is one row less than the room, so that one row stays in sight. With room for 10 and
    // row 4 selected, VK_PRIOR goes up 4 rows to the edge, and the next one goes up 9.
    const int last_row = keyed_->room() - 1, page = std::max(last_row, 1), row = keyed_->selectedRow();
    switch (key) {
        case VK_UP: keyed_->MoveSelection(-1); break;
        case VK_DOWN: keyed_->MoveSelection(1); break;
        // To the edge first, and only from there to another page.
        case VK_PRIOR: keyed_->MoveSelection(row > 0 ? -row : -page); break;
        case VK_NEXT: keyed_->MoveSelection(row >= 0 && row < last_row ? last_row - row : page); break;
        case VK_HOME: keyed_->Select(keyed_->owner().first()); break;
        case VK_END: keyed_->Select(keyed_->owner().last()); break;
        default: return false;
    }
    TakeKeyedRows();
    if (keyed_->selected() != before) Notify(LBN_SELCHANGE);
    return true;
}

// Qt sets the slider's position before it reports the action and the value only afterwards, so the
// difference between them is how far the wheel wants to go.
void ListBox::ScrollKeyed(int action) {
    const QScrollBar& bar = *view_->verticalScrollBar();
    const int page = std::max(keyed_->room() - 1, 1), moved = bar.sliderPosition() - bar.value();
    switch (action) {
        case QScrollBar::SliderSingleStepSub: keyed_->Scroll(-1); break;
        case QScrollBar::SliderSingleStepAdd: keyed_->Scroll(1); break;
        case QScrollBar::SliderPageStepSub: keyed_->Scroll(-page); break;
        case QScrollBar::SliderPageStepAdd: keyed_->Scroll(page); break;
        case QScrollBar::SliderToMinimum: keyed_->ScrollTo(0); break;
        case QScrollBar::SliderToMaximum: keyed_->ScrollTo(VListThumbRange); break;
        // The wheel moves it by lines.
        default: bar.isSliderDown() ? keyed_->ScrollTo(bar.sliderPosition()) : keyed_->Scroll(moved);
    }
    TakeKeyedRows();
}

// ---- for owners ----

namespace {
// Null for a window that is no list box. The functions below then do nothing, or answer with no
// key or false.
ListBox* BoxOf(Window list) { return dynamic_cast<ListBox*>(State_Of<ControlState>(list)); }
}  // namespace

void VList_SetRows(Window list, VListRows rows) {
    if (ListBox* box = BoxOf(list)) box->SetSource(std::move(rows));
}

void VList_Refresh(Window list) {
    if (ListBox* box = BoxOf(list)) box->Refresh();
}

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
