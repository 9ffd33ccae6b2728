// Sending, the queue, and the loop in which Qt's events and our messages take turns.
//
// Order: what was posted, WM_QUIT, keys and mouse, painting, timers.

#include "platform/ui/windows/message.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <algorithm>
#include <chrono>
#include <deque>

#include "platform/ui/internal/hasty_keys.h"
#include "platform/ui/internal/keys.h"
#include "platform/ui/internal/modal.h"
#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"

// Takes messages from the posted and the input queue, brings them to the window procedures and
// gives Qt its turns in between. Message_Get asks Next, which lets Take pick one message and drops
// it if a hook swallows it; Queue_Serve runs when nothing is left or Qt's turn is due.
// Message_Process then tries dialog keys, translation and dispatch. The queues and flags are
// shared by nested loops, so a handler that runs a loop of its own can change them under its
// caller.
int Qt_Depth = 0;

namespace {

std::deque<Message> posted;
std::deque<InputMessage> input;
// Its text stays here because Message has no room for it; the serial ties the two together.
InputMessage last_key;  // the key message that was taken last, for Message_Translate
// A flag and not a queued message, so that messages already posted still come before WM_QUIT.
bool quitting = false;
int exit_code = 0;
unsigned last_serial = 0;
int loop_depth = 0;
Window mouse_window = nullptr;

// Qt gets a turn at least this often, also while messages keep coming.
constexpr auto QtTurn = std::chrono::milliseconds(5);
std::chrono::steady_clock::time_point qt_served;

struct HookEntry {
    int token;
    Hook kind;
    HookProc procedure;
};
std::vector<HookEntry> hooks;

// WM_CHAR and WM_SYSCHAR lie in the keyboard range, so keyboard hooks are asked about the
// translated characters as well as the keys.
std::optional<Hook> KindOf(unsigned message) {
    if (message >= WM_KEYDOWN && message <= WM_SYSCHAR) return Hook::Keyboard;
    if (message >= WM_MOUSEMOVE && message <= WM_MOUSEHWHEEL) return Hook::Mouse;
    return std::nullopt;
}

// True when a hook swallowed the message.
bool AskHooks(const Message& message) {
    if (hooks.empty()) return false;
    // Empty for other messages; that equals no hook's kind, so none is called.
    const std::optional<Hook> kind = KindOf(message.message);
    const std::vector<HookEntry> all = hooks;  // they may change meanwhile
    for (auto hook = all.rbegin(); hook != all.rend(); ++hook)
        if (hook->kind == kind && hook->procedure(message)) return true;
    return false;
}

// Without a window everything passes; otherwise the window itself and its children.
bool Belongs(const Message& message, Window window) {
    return !window || message.window == window || Window_IsChild(window, message.window);
}

// No queue holds this message: it is made up when asked for, from the record that Paint_Next
// names.
bool TakePaint(Message& message, Window window) {
    const WindowRecord* record = Paint_Next();
    if (!record || !Belongs({.window = record->handle}, window)) return false;
    message = {.window = record->handle, .message = WM_PAINT};
    return true;
}

bool Take(Message& message, Window window) {
    const auto post =
        std::find_if(posted.begin(), posted.end(), [&](const Message& m) { return Belongs(m, window); });
    if (post != posted.end()) {
        message = *post;
        posted.erase(post);
        return true;
    }
    // Handed out whatever window was asked for, and only once, since the flag is cleared. A loop
    // that is not the outermost must post it again, as Modal_Loop does.
    if (quitting) {
        quitting = false;
        message = {.message = WM_QUIT, .wParam = exit_code};
        return true;
    }
    const auto event = std::find_if(input.begin(), input.end(),
                                    [&](const InputMessage& i) { return Belongs(i.message, window); });
    if (event != input.end()) {
        InputMessage taken = std::move(*event);
        input.erase(event);
        message = taken.message;
        // The key state changes when the message is taken, not when it arrives. If Shift+A is
        // typed ahead and Shift is already up, the handler of A still sees Shift held.
        Keys_Apply(taken.held, message);
        if (KindOf(message.message) == Hook::Keyboard) {
            // What was typed ahead goes where the focus is by now.
            if (const Window focus = Focus_Get()) message.window = focus;
            HastyKeys_OnTaken(message, taken.held.modifiers);
            last_key = std::move(taken);
        }
        return true;
    }
    // Timers come last and only when no window was given.
    return TakePaint(message, window) || (!window && Timer_Next(message));
}

// Hooks are asked after Take, so a swallowed key has already changed the state that Key_IsDown
// reads.
bool Next(Message& message, Window window) {
    while (Take(message, window)) {
        if (!AskHooks(message)) return true;
    }
    return false;
}

}  // namespace

// ---- sending and posting ----

LResult Window_SendMessage(Window window, unsigned message, WParam wParam, LParam lParam) {
    const WindowRecord* record = Window_Record(window);
    return record ? record->procedure(window, message, wParam, lParam) : 0;
}

bool Window_PostMessage(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (!Window_Is(window)) return false;
    posted.push_back({.window = window, .message = message, .wParam = wParam, .lParam = lParam});
    return true;
}

void Window_SendCommand(Window parent, int id, int notification, Window control) {
    // The id fills the low half and the notification the high one: id 5 with notification 2 gives
    // 2 * 65536 + 5 = 131077.
    Window_SendMessage(parent, WM_COMMAND, MakeLong(id, notification), reinterpret_cast<LParam>(control));
}

void Message_PostQuit(int code) {
    quitting = true;
    exit_code = code;
}

void Queue_AddInput(InputMessage event) {
    // Numbering starts at 1; a serial of 0 marks a message that did not come from the input queue.
    event.message.serial = ++last_serial;
    // Only the last place of the mouse counts.
    const auto moves = [](const Message& m) { return m.message == WM_MOUSEMOVE; };
    // Only the last entry may be replaced, so a click between two moves keeps its place and both
    // moves remain.
    if (moves(event.message) && !input.empty() && moves(input.back().message) &&
        input.back().message.window == event.message.window)
        input.back() = std::move(event);
    else
        input.push_back(std::move(event));
}

// Takes the waiting keys out and answers the text they carried; mouse messages stay queued.
std::u16string Queue_RemoveKeys() {
    std::u16string text;
    std::erase_if(input, [&](const InputMessage& i) {
        const bool is_key = KindOf(i.message.message) == Hook::Keyboard;
        if (is_key) text += i.text;
        return is_key;
    });
    return text;
}

// An empty message, enough to bring a waiting Message_Get back so that Modal_Loop asks done()
// again.
void Queue_Wake() { posted.push_back({}); }

void Queue_RemoveWindow(Window window) {
    std::erase_if(posted, [&](const Message& m) { return m.window == window; });
    std::erase_if(input, [&](const InputMessage& i) { return i.message.window == window; });
}

int Queue_LoopDepth() { return loop_depth; }
Window Queue_MouseWindow() { return mouse_window; }

// ---- the loop ----

void Queue_Serve(bool wait) {
    Record_FreeRemoved();
    CallQt([&] {
        QCoreApplication::processEvents(wait ? QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents
                                             : QEventLoop::AllEvents);
    });
    // Stamped after the turn, so that the time Qt itself took does not count towards the next one.
    qt_served = std::chrono::steady_clock::now();
}

// Serves Qt, posted messages and painting. Keys, mouse, timers and WM_QUIT stay for the real loop.
void Queue_ServeBusy() {
    Queue_Serve(false);
    Message message;
    // The count is fixed beforehand, or a handler that posts anew each time would keep this going
    // for ever. The queue is tested too, because a handler may empty it.
    for (std::size_t count = posted.size(); count > 0 && !posted.empty(); --count) {
        message = posted.front();
        posted.pop_front();
        if (!AskHooks(message)) Message_Process(message);
    }
    while (TakePaint(message, nullptr)) Message_Dispatch(message);
}

bool Message_Get(Message& message) {
    Ui_Initialize();
    Record_FreeRemoved();
    if (std::chrono::steady_clock::now() - qt_served > QtTurn) Queue_Serve(false);
    // Blocking comes last: idle work and a Qt turn without waiting may both have brought messages,
    // which must be looked for first. When the scripted user's OnIdle answers true, the search
    // starts again without blocking.
    while (!Next(message, nullptr)) {
        Session_OnIdle();
        Queue_Serve(false);
        if (Next(message, nullptr)) break;
        if (!Ui_ScriptedUser().OnIdle()) Queue_Serve(true);
    }
    return message.message != WM_QUIT;
}

bool Message_Peek(Message& message, Window window) {
    Ui_Initialize();
    if (Next(message, window)) return true;
    Queue_Serve(false);
    return Next(message, window);
}

bool Message_IsWaiting(Window window, unsigned number) {
    // WM_QUIT stands in neither queue, so the flag answers, for any window. A pending paint is not
    // in the queues either and does not count here.
    if (number == WM_QUIT) return quitting;
    return std::any_of(posted.begin(), posted.end(),
                       [&](const Message& m) { return m.message == number && Belongs(m, window); }) ||
           std::any_of(input.begin(), input.end(), [&](const InputMessage& i) {
               return i.message.message == number && Belongs(i.message, window);
           });
}

void Message_Translate(const Message& message) {
    const bool alt = message.message == WM_SYSKEYDOWN;
    // Only the key message taken last still has its text, hence the comparison of serials.
    if ((message.message != WM_KEYDOWN && !alt) || last_key.message.serial != message.serial ||
        !message.serial)
        return;
    // The text is emptied on the way, so a second call for the same key posts nothing. Posted
    // messages go before input, so these characters arrive before the next key. A character of two
    // UTF-16 units makes two messages.
    for (const char16_t unit : std::exchange(last_key.text, {}))
        posted.push_back({.window = message.window,
                          .message = alt ? WM_SYSCHAR : WM_CHAR,
                          .wParam = unit,
                          .lParam = message.lParam,
                          .point = message.point});
}

LResult Message_Dispatch(const Message& message) {
    // The destructor counts down also when a handler throws.
    struct Depth {
        Depth() { ++loop_depth; }
        ~Depth() { --loop_depth; }
    } depth;
    if (message.message == WM_TIMER) {
        Timer_Call(message);
        return 0;
    }
    if (message.message == WM_PAINT) {
        Window_Update(message.window);
        return 0;
    }
    // While the mouse is captured, the window under it is not noted and no cursor is asked for.
    if (message.message == WM_MOUSEMOVE && !Capture_Get()) {
        mouse_window = message.window;
        Window_SendMessage(message.window, WM_SETCURSOR, reinterpret_cast<WParam>(message.window),
                           MakeLong(1, WM_MOUSEMOVE));
    }
    return Window_SendMessage(message.window, message.message, message.wParam, message.lParam);
}

void Message_Process(const Message& message) {
    // First, so that a key the dialog takes neither writes a character nor reaches the control.
    if (Message_IsDialog(message)) return;
    Message_Translate(message);
    Message_Dispatch(message);
}

bool Modal_Loop(const std::function<bool()>& done) { return Modal_Loop(done, {}); }

bool Modal_Loop(const std::function<bool()>& done, const HookProc& first) {
    Message message;
    // Asked before each message, so a loop whose end has already come takes none.
    while (!done()) {
        if (Session_IsTerminating()) return false;
        if (!Message_Get(message)) {
            // Taking WM_QUIT cleared it; posted again with the same code, it ends the next outer
            // loop too.
            Message_PostQuit(static_cast<int>(message.wParam));
            return false;
        }
        if (!first || !first(message)) Message_Process(message);
    }
    return true;
}

// ---- hooks ----

int Hook_Set(Hook kind, HookProc procedure) {
    static int last_token = 0;
    hooks.push_back({++last_token, kind, std::move(procedure)});
    return last_token;
}

// Safe to call from within a hook as far as the list goes: AskHooks walks a copy, so a hook
// removed meanwhile may still be asked in that round.
void Hook_Remove(int token) {
    std::erase_if(hooks, [&](const HookEntry& hook) { return hook.token == token; });
}
