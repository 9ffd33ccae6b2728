// Window classes, superclasses and the slots of windows.

#include <algorithm>
#include <unordered_map>

#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"

namespace {

constexpr int OwnSlots = 32;  // a class's own windows use slots 0 to 30
// Each level of superclass gets this many slots above those of its base.
constexpr int SuperClassSlots = 20;

// The names point into `all`. Each record is allocated by itself, so its address holds while the
// vector grows.
struct Registry {
    std::unordered_map<std::string, ClassRecord*> by_name;  // lower case
    // By id - 1; they outlive their name, windows point to them.
    std::vector<std::unique_ptr<ClassRecord>> all;
};

// Made at the first call, so classes may be registered before main without regard to the order of
// the files.
Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

// Only A to Z change, whatever the locale, so a name always gives the same key.
std::string Lower(std::string_view name) {
    std::string lower(name);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

// A name that is known returns its old record, with the same id; windows that point to it see the
// new description.
ClassRecord& Register(std::string_view name) {
    Registry& registry = TheRegistry();
    ClassRecord*& entry = registry.by_name[Lower(name)];
    if (!entry) {
        registry.all.push_back(std::make_unique<ClassRecord>());
        entry = registry.all.back().get();
        // Taken after the insertion, so ids start at 1 and 0 can mean none.
        entry->id = static_cast<int>(registry.all.size());
        entry->own_data = OwnSlots;
    }
    return *entry;
}

ClassRecord* ById(int id) {
    Registry& registry = TheRegistry();
    return id > 0 && id <= static_cast<int>(registry.all.size()) ? registry.all[id - 1].get() : nullptr;
}

LParam Get(const std::vector<LParam>& data, int index) {
    return index >= 0 && index < static_cast<int>(data.size()) ? data[index] : 0;
}

// Grows as needed and fills with zeros: index 33 on an empty vector makes 34 slots and returns 0.
// Negative indexes are ignored.
LParam Set(std::vector<LParam>& data, int index, LParam value) {
    if (index < 0) return 0;
    if (index >= static_cast<int>(data.size())) data.resize(index + 1);
    return std::exchange(data[index], value);
}

}  // namespace

const ClassRecord* Class_Find(std::string_view name) {
    const auto& names = TheRegistry().by_name;
    const auto found = names.find(Lower(name));
    return found == names.end() ? nullptr : found->second;
}

int RegisterClass(const WindowClass& description) {
    ClassRecord& record = Register(description.name);
    // Replaces the description only; factory, base and slot count of a known class stay.
    record.description = description;
    if (!record.description.procedure) record.description.procedure = Window_DefProc;
    return record.id;
}

int Control_RegisterClass(const WindowClass& description, WidgetFactory make) {
    const int id = RegisterClass(description);
    ById(id)->make = make;
    return id;
}

// The base must be registered before, else the result is 0. Its description and factory are
// copied. On a plain class with 32 slots the new one has 52, and a superclass of that has 72.
int SuperClass_Register(std::string_view name, std::string_view base, WindowProc procedure) {
    Ui_Initialize();  // the standard controls are there to build on
    const ClassRecord* below = Class_Find(base);
    if (!below) return 0;
    ClassRecord& record = Register(name);
    record.description = below->description;
    record.description.name = name;
    record.description.procedure = procedure;
    record.make = below->make;
    record.base = below;
    record.own_data = below->own_data + SuperClassSlots;
    return record.id;
}

// Takes the id of the superclass whose procedure is calling, not of the window's class. In a chain
// of two, the lower procedure would otherwise be sent back to itself without end.
LResult SuperClass_WndProc(int id, Window window, unsigned message, WParam wParam, LParam lParam) {
    const ClassRecord* record = ById(id);
    if (!record || !record->base) return Window_DefProc(window, message, wParam, lParam);
    return record->base->description.procedure(window, message, wParam, lParam);
}

// A superclass's own slots start where its base's end: at 32 above a plain class, at 52 one level
// higher.
int SuperClass_WindowDataOffset(int id) {
    const ClassRecord* record = ById(id);
    return record && record->base ? record->base->own_data : 0;
}

// A missing window, a negative index and a slot never set all read as 0.
LParam Window_GetLong(Window window, int index) {
    const WindowRecord* record = Window_Record(window);
    if (!record) return 0;
    return index == SLOT_USER ? record->user : Get(record->data, index);
}

// Returns the value before, which is 0 for a slot never set and also when the window is gone.
LParam Window_SetLong(Window window, int index, LParam value) {
    WindowRecord* record = Window_Record(window);
    if (!record) return 0;
    return index == SLOT_USER ? std::exchange(record->user, value) : Set(record->data, index, value);
}

// Returns the procedure before, for the new one to pass messages on to by Window_CallProcedure. A
// null procedure changes nothing.
WindowProc Window_SetProcedure(Window window, WindowProc procedure) {
    WindowRecord* record = Window_Record(window);
    return record && procedure ? std::exchange(record->procedure, procedure) : nullptr;
}

// Null goes to the default procedure, so a null from Window_SetProcedure can be passed in as it
// is.
LResult Window_CallProcedure(WindowProc procedure, Window window, unsigned message, WParam wParam,
                             LParam lParam) {
    return procedure ? procedure(window, message, wParam, lParam)
                     : Window_DefProc(window, message, wParam, lParam);
}
