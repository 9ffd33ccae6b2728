// The end of the desktop's session, termination signals, and later runs of the program.

#include "platform/ui/windows/session.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <QGuiApplication>
#include <QSessionManager>
#include <QSocketNotifier>
#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <string>

#include "platform/base/errors/error.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"

namespace {

int signal_pipe[2] = {-1, -1};

// A termination signal can't be refused: a kill would follow it. The main loop has the word between its
// steps, to deal with an error that one of them left.
enum class Termination { None, Signalled, WindowsAsked };
Termination termination = Termination::None;
bool is_over = false;  // the windows are told: what they show now goes before anybody can read it

std::vector<Window> MainWindows() {
    std::vector<Window> all;
    for (const WindowRecord* record : Record_TopLevels())
        if (!record->owner && !record->native_input) all.push_back(record->handle);
    return all;
}

// They store what they hold. False when one of them refuses.
bool AskWindows() {
    return std::ranges::all_of(MainWindows(), [](Window window) {
        return !Window_Is(window) || Window_SendMessage(window, WM_QUERYENDSESSION);
    });
}

void TellWindows(bool ends) {
    is_over = is_over || ends;
    if (ends) Message_PostQuit(0);  // first: it holds even when a window raises an error
    for (const Window window : MainWindows()) Window_SendMessage(window, WM_ENDSESSION, ends);
}

void OnSignal(int) {
    const char byte = 0;
    [[maybe_unused]] const ssize_t written = write(signal_pipe[1], &byte, 1);
}

// A second signal before the loop has seen the first ends the program at once.
void CatchSignals() {
    struct sigaction action {};
    action.sa_handler = OnSignal;
    action.sa_flags = SA_RESTART | static_cast<int>(SA_RESETHAND);
    for (const int number : {SIGTERM, SIGHUP, SIGINT}) sigaction(number, &action, nullptr);
}

void WatchSignals() {
    if (pipe(signal_pipe) != 0) return;
    auto* notifier = new QSocketNotifier(signal_pipe[0], QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, [] {
        char byte;
        [[maybe_unused]] const ssize_t taken = read(signal_pipe[0], &byte, 1);
        if (termination == Termination::None) termination = Termination::Signalled;
        Queue_Wake();
        CatchSignals();
    });
    CatchSignals();
    signal(SIGXFSZ, SIG_IGN);  // a file that may grow no further is an error like a full disk
}

// A socket without a file: it is gone when the program is, however that ended.
sockaddr_un AddressOfRun(socklen_t& length) {
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    const std::string name = "vinekeep-" + std::to_string(getuid()) + "-" +
                             std::to_string(std::hash<std::string>{}(Config_Folder()));
    name.copy(address.sun_path + 1, sizeof address.sun_path - 1);
    length = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + 1 + name.size());
    return address;
}

// The address is open to everybody on the machine.
bool IsSameUser(int connection) {
    ucred peer{};
    socklen_t size = sizeof peer;
    return getsockopt(connection, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == getuid();
}

std::string ReadAll(int connection, int seconds) {
    const timeval patience{.tv_sec = seconds, .tv_usec = 0};
    setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    std::string all;
    char part[4096];
    for (ssize_t size; all.size() < 4 * sizeof part && (size = recv(connection, part, sizeof part, 0)) > 0;)
        all.append(part, size);
    return all;
}

// A later run sends what the desktop gave it to show that the user started it, a zero and its file. It waits
// for an answer.
void OnLaterRun(int listening, const std::function<void(const std::string&)>& open) {
    const int caller = accept4(listening, nullptr, nullptr, SOCK_CLOEXEC);
    if (caller < 0) return;
    const std::string sent = IsSameUser(caller) ? ReadAll(caller, 1) : std::string();
    [[maybe_unused]] const ssize_t answered = send(caller, "", 1, MSG_NOSIGNAL);
    close(caller);
    const std::size_t end = sent.find('\0');
    if (end == std::string::npos) return;
    if (end > 0) setenv("XDG_ACTIVATION_TOKEN", sent.substr(0, end).c_str(), 1);
    const std::string file = sent.substr(end + 1);
    const Window main = GlobalWnd();
    if (!main) return;
    CalledByQt([&] {
        if (!file.empty() && open) open(file);
        if (Window_IsMinimized(main)) Window_Show(main, SW_RESTORE);
        Window_BringToTop(Window_LastActivePopup(main));
    });
}

}  // namespace

void Session_Initialize() {
    WatchSignals();
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, [](QSessionManager& manager) {
        CalledByQt([&] {
            const bool agreed = AskWindows();
            TellWindows(agreed);
            if (!agreed && manager.allowsInteraction()) manager.cancel();
        });
    });
}

bool Session_IsTerminating() { return termination != Termination::None; }
bool Session_IsEnding() { return is_over || Session_IsTerminating(); }

void Session_GiveUpQuestion() {
    if (Session_IsTerminating()) Error(ErrorCancelled);
}

void Session_OnIdle() {
    if (termination == Termination::Signalled) {
        termination = Termination::WindowsAsked;
        Queue_Wake();
        AskWindows();
    } else if (termination == Termination::WindowsAsked) {
        termination = Termination::None;  // from here on WM_QUIT ends every loop
        TellWindows(true);
    }
}

bool Ui_IsRunning() {
    socklen_t length;
    const sockaddr_un address = AddressOfRun(length);
    const int made = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (made < 0) return false;
    const bool runs =
        connect(made, reinterpret_cast<const sockaddr*>(&address), length) == 0 && IsSameUser(made);
    close(made);
    return runs;
}

RunBefore Ui_ActivateRunning(const std::string& file, std::function<void(const std::string&)> open) {
    Ui_Initialize();
    socklen_t length;
    const sockaddr_un address = AddressOfRun(length);
    const auto* where = reinterpret_cast<const sockaddr*>(&address);
    const int made = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (made < 0) return RunBefore::None;
    if (connect(made, where, length) == 0) {
        if (!IsSameUser(made)) {
            close(made);
            return RunBefore::None;
        }
        const char* token = std::getenv("XDG_ACTIVATION_TOKEN");
        const std::string sent = (token ? token : "") + std::string(1, '\0') + file;
        [[maybe_unused]] const ssize_t done = send(made, sent.data(), sent.size(), MSG_NOSIGNAL);
        shutdown(made, SHUT_WR);
        constexpr int patience = 5;
        const bool answered = !ReadAll(made, patience).empty();
        close(made);
        return answered ? RunBefore::Answered : RunBefore::Silent;
    }
    if (bind(made, where, length) != 0 || listen(made, 4) != 0) {
        close(made);
        return RunBefore::None;
    }
    auto* notifier = new QSocketNotifier(made, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated,
                     [made, open = std::move(open)] { OnLaterRun(made, open); });
    return RunBefore::None;
}
