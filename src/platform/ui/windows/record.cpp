// The records behind the handles, and when memory and widgets of destroyed windows may go.

#include <algorithm>
#include <unordered_map>

#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"

namespace {

// A handle is an index and a count of how often its place was used, so an old handle never meets a new
// window.
struct Place {
    std::unique_ptr<WindowRecord> record;
    std::uint32_t use = 1;
};

struct Table {
    std::vector<Place> places;
    std::vector<std::uint32_t> free;
    std::vector<WindowRecord*> top_levels;
    std::unordered_map<const QWidget*, WindowRecord*> by_widget;
    std::vector<std::unique_ptr<WindowRecord>> removed;  // records that running calls may still read
    struct Widget {
        QPointer<QWidget> widget;
        int qt_depth;
    };
    std::vector<Widget> widgets;  // of destroyed windows; Qt may be in the middle of them
};

Table& TheTable() {
    static Table* table = new Table;  // outlives every static window
    return *table;
}

Window HandleOf(std::uint32_t index, std::uint32_t use) {
    return reinterpret_cast<Window>(std::uintptr_t{use} << 32 | index);
}

}  // namespace

WindowRecord* Window_Record(Window window) {
    const auto value = reinterpret_cast<std::uintptr_t>(window);
    const auto index = static_cast<std::uint32_t>(value);
    const Table& table = TheTable();
    if (index >= table.places.size()) return nullptr;
    const Place& place = table.places[index];
    return place.use == value >> 32 ? place.record.get() : nullptr;
}

void Record_Add(WindowRecord* record) {
    Table& table = TheTable();
    std::uint32_t index;
    if (table.free.empty()) {
        index = static_cast<std::uint32_t>(table.places.size());
        table.places.emplace_back();
    } else {
        index = table.free.back();
        table.free.pop_back();
    }
    table.places[index].record.reset(record);
    record->handle = HandleOf(index, table.places[index].use);
    record->qt_depth = Qt_Depth;
    if (record->parent)
        record->parent->children.push_back(record);
    else
        table.top_levels.push_back(record);
}

void Record_Remove(WindowRecord* record) {
    record->destroying = true;
    const std::vector<WindowRecord*> children = record->children;
    for (WindowRecord* child : children) Record_Remove(child);
    Timer_KillAll(record->handle);
    Queue_RemoveWindow(record->handle);
    if (Capture_Get() == record->handle) Capture_Release();

    Table& table = TheTable();
    std::erase(record->parent ? record->parent->children : table.top_levels, record);
    const auto index = static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(record->handle));
    Place& place = table.places[index];
    ++place.use;
    table.free.push_back(index);
    table.removed.push_back(std::move(place.record));
    for (QWidget* widget : {record->widget.data(), record->frame.data()})
        if (widget) table.by_widget.erase(widget);
    // With a parent that goes as well, Qt deletes the widget; Qt's own dialogs belong to who made them.
    if (record->frame && !record->native_input && !(record->parent && record->parent->destroying))
        table.widgets.push_back({record->frame, record->qt_depth});
}

void Record_BindWidget(const QWidget* widget, WindowRecord* record) {
    TheTable().by_widget[widget] = record;
    // Another widget may come to lie at the same address.
    if (!record)
        QObject::connect(widget, &QObject::destroyed, [widget] { TheTable().by_widget.erase(widget); });
}

WindowRecord* Widget_Record(const QWidget* widget) {
    const auto& by_widget = TheTable().by_widget;
    for (; widget; widget = widget->isWindow() ? nullptr : widget->parentWidget()) {
        const auto found = by_widget.find(widget);
        if (found != by_widget.end()) return found->second;
    }
    return nullptr;
}

const std::vector<WindowRecord*>& Record_TopLevels() { return TheTable().top_levels; }

void Record_FreeRemoved() {
    Table& table = TheTable();
    if (!table.widgets.empty()) {
        // A widget may only be in calls that began after it was made.
        std::vector<Table::Widget> widgets;
        std::swap(widgets, table.widgets);
        for (Table::Widget& gone : widgets) {
            if (Qt_Depth > gone.qt_depth)
                table.widgets.push_back(gone);
            else
                delete gone.widget.data();
        }
    }
    if (Queue_LoopDepth() == 0 && Qt_Depth == 0) table.removed.clear();
}
