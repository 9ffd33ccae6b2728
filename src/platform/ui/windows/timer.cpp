// Timers. One that is due waits until no other message does, and never queues up.

#include <QObject>
#include <QTimerEvent>
#include <map>

#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"

namespace {

struct Timer {
    int qt_id = 0;
    bool due = false;
    TimerProc procedure;
};
using Key = std::pair<Window, int>;

// Qt's event only sets a flag here. The window hears of it later, when Timer_Next turns the flag
// into a WM_TIMER message and Timer_Call delivers that.
class Timers : public QObject {
  public:
    std::map<Key, Timer> all;

  protected:
    void timerEvent(QTimerEvent* event) override {
        // Setting a flag that is already set changes nothing, so ticks that come faster than they
        // are fetched merge into one.
        for (auto& [key, timer] : all)
            if (timer.qt_id == event->timerId()) timer.due = true;
    }
};

Timers& TheTimers() {
    static Timers* timers = new Timers;
    return *timers;
}

}  // namespace

int Timer_Set(Window window, int id, int milliseconds, TimerProc procedure) {
    static int last_free_id = 0x10000;  // of timers without a window
    Ui_Initialize();
    if (!window && !id) id = ++last_free_id;
    // An entry that was merely overwritten would lose its qt_id, and the old Qt timer would run on
    // with nobody able to stop it.
    Timer_Kill(window, id);
    Timers& timers = TheTimers();
    timers.all[{window, id}] = {timers.startTimer(milliseconds, Qt::PreciseTimer), false,
                                std::move(procedure)};
    return id;
}

void Timer_Kill(Window window, int id) {
    Timers& timers = TheTimers();
    const auto found = timers.all.find({window, id});
    if (found == timers.all.end()) return;
    timers.killTimer(found->second.qt_id);
    timers.all.erase(found);
}

void Timer_KillAll(Window window) {
    Timers& timers = TheTimers();
    // Keys sort by window and then by id, so a window's timers lie side by side, and INT_MIN finds
    // the first even if ids are negative.
    for (auto next = timers.all.lower_bound({window, INT_MIN});
         next != timers.all.end() && next->first.first == window;) {
        timers.killTimer(next->second.qt_id);
        next = timers.all.erase(next);
    }
}

bool Timer_Next(Message& message) {
    for (auto& [key, timer] : TheTimers().all) {
        if (!timer.due) continue;
        // Cleared before delivery, so a tick during the procedure counts as a new one.
        timer.due = false;
        message = {.window = key.first, .message = WM_TIMER, .wParam = key.second};
        return true;
    }
    return false;
}

void Timer_Call(const Message& message) {
    const int id = static_cast<int>(message.wParam);
    const auto& all = TheTimers().all;
    const auto found = all.find({message.window, id});
    if (found == all.end()) return;  // killed since it was due
    if (found->second.procedure) {
        // Killing the timer erases the map entry with its procedure, so a copy is what runs.
        const TimerProc procedure = found->second.procedure;  // it may kill its timer
        procedure(message.window, id);
    } else {
        Window_SendMessage(message.window, WM_TIMER, message.wParam, message.lParam);
    }
}
