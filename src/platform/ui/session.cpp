// The end of the desktop's session, termination signals, and later runs of the program.

#include <csignal>
#include <cstdlib>
#include <functional>
#include <string>

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <QGuiApplication>
#include <QSessionManager>
#include <QSocketNotifier>

#include "platform/base/settings.h"
#include "platform/ui/application.h"
#include "platform/ui/internal/windows.h"

namespace {

int signal_pipe[2] = {-1, -1};
bool end_asked = false;

// The windows may refuse. When all agree they are told that it is really the end, and the loops end.
bool EndSession() {
    std::vector<Window> all;
    for (const WindowRecord* record : Record_TopLevels())
        if (!record->owner && !record->native_input) all.push_back(record->handle);
    bool agreed = true;
    for (const Window window : all) agreed = agreed && (!Window_Is(window) || Window_SendMessage(window, WM_QUERYENDSESSION));
    for (const Window window : all) Window_SendMessage(window, WM_ENDSESSION, agreed);
    if (agreed) Message_PostQuit(0);
    return agreed;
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
        end_asked = true;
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
    const std::string name = "vinekeep-" + std::to_string(getuid()) + "-" + std::to_string(std::hash<std::string>{}(Config_Folder()));
    name.copy(address.sun_path + 1, sizeof address.sun_path - 1);
    length = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + 1 + name.size());
    return address;
}

void BringToFront(int listening) {
    const int caller = accept4(listening, nullptr, nullptr, SOCK_CLOEXEC);
    if (caller < 0) return;
    // What the desktop gave the new run to show that the user started it.
    char token[256];
    const ssize_t size = recv(caller, token, sizeof token, 0);
    close(caller);
    if (size > 0) setenv("XDG_ACTIVATION_TOKEN", std::string(token, size).c_str(), 1);
    const Window main = GlobalWnd();
    if (!main) return;
    CalledByQt([&] {
        if (Window_IsMinimized(main)) Window_Show(main, SW_RESTORE);
        Window_BringToTop(Window_LastActivePopup(main));
    });
}

}  // namespace

void Session_Initialize() {
    WatchSignals();
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, [](QSessionManager& manager) {
        CalledByQt([&] {
            if (!EndSession() && manager.allowsInteraction()) manager.cancel();
        });
    });
}

void Session_EndWhenAsked() {
    if (std::exchange(end_asked, false)) EndSession();
}

bool Ui_ActivateRunning() {
    Ui_Initialize();
    socklen_t length;
    const sockaddr_un address = AddressOfRun(length);
    const auto* where = reinterpret_cast<const sockaddr*>(&address);
    const int made = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (made < 0) return false;
    if (connect(made, where, length) == 0) {
        const char* token = std::getenv("XDG_ACTIVATION_TOKEN");
        const std::string sent = token && *token ? token : "-";
        [[maybe_unused]] const ssize_t done = send(made, sent.data(), sent.size(), MSG_NOSIGNAL);
        close(made);
        return true;
    }
    if (bind(made, where, length) != 0 || listen(made, 4) != 0) {
        close(made);
        return false;
    }
    auto* notifier = new QSocketNotifier(made, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, [made] { BringToFront(made); });
    return false;
}
