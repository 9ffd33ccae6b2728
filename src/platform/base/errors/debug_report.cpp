/*
 * Writes a formatted report to the log and shows those with a special mark in a message box as
 * well. Cancel there raises SIGTRAP, but only under a debugger.
 */
#include "platform/base/errors/debug_report.h"

#include <algorithm>
#include <csignal>
#include <fstream>

#include "platform/base/collections/dyn_str.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"

namespace {

// Without one the signal would end the program.
bool DebuggerIsAttached() {
    // Linux gives the tracing process after this word, 0 for none. If the file can't be read, the
    // answer is no.
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;)
        if (word == "TracerPid:") return status >> word && word != "0";
    return false;
}

}  // namespace

void Dbg_Report(const char* format, ...) {
    DynStr report;
    std::va_list arguments;
    va_start(arguments, format);
    report.FormatList(format, arguments);
    va_end(arguments);

    std::string_view text = report.Text();
    if (text.ends_with('\n')) text.remove_suffix(1);
    Log(text);
    constexpr std::string_view shown = "!OBNOXIOUS!";
    if (!text.starts_with(shown)) return;
    text.remove_prefix(shown.size());
    const std::string_view title = text.substr(0, text.find('!'));
    // Without a second "!" all the rest is the title; the minimum then keeps the cut within the
    // text and leaves it empty.
    text.remove_prefix(std::min(title.size() + 1, text.size()));
    const MessageAnswer answer = Message_Show(ToUtf16(text), MessageOkCancel, AnswerOk, ToUtf16(title));
    if (answer == AnswerCancel && DebuggerIsAttached()) std::raise(SIGTRAP);
}
