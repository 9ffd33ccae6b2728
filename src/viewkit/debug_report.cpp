/*
 * Logs each report and, for marked ones, also shows a box from which a developer can break into
 * the debugger.
 */
#include "viewkit/debug_report.h"

#include <csignal>
#include <fstream>
#include <string>

#include "platform/base/system.h"
#include "platform/base/texts.h"
#include "platform/ui/msgbox.h"

namespace {

bool DebuggerAttached() {
    std::ifstream status("/proc/self/status");
    // The kernel gives the tracing process here, 0 when there is none, so any other digit means a
    // debugger.
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("TracerPid:")) return line.find_first_of("123456789") != std::string::npos;
    return false;
}

}  // namespace

void Dbg_Report(std::string_view text) {
    constexpr std::string_view mark = "!OBNOXIOUS!";
    Log(text);
    if (!text.starts_with(mark)) return;
    text.remove_prefix(mark.size());
    const std::size_t end = text.find('!');
    // "!OBNOXIOUS!Load!No file" gives the title "Load" and the message "No file". Without the
    // closing mark everything is title.
    const std::string_view title = text.substr(0, end);
    const std::string_view message = end == text.npos ? std::string_view() : text.substr(end + 1);
    MessageBeep(-1);
    // SIGTRAP would end the program if no debugger caught it.
    if (MsgBox_String(nullptr, ToUtf16(message), MB_OKCANCEL | MB_SYSTEMMODAL, ToUtf16(title)) == IDCANCEL &&
        DebuggerAttached())
        std::raise(SIGTRAP);
}
