/*
 * Raises errors as ProgramError, after logging them and, where allowed, showing them in the box
 * set by Error_SetBox. Error with a retry flag decides whether to show, return or throw.
 * ErrorQuiet and ErrorExpected steer it through two globals for as long as they live. Levels and
 * texts come from a table that is loaded at first use.
 */
#include "platform/base/errors/error.h"

#include <string>
#include <utility>

#include "platform/base/errors/expected_error.h"
#include "platform/base/message.h"
#include "platform/base/message_witness.h"
#include "platform/base/resources/text_table.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"

namespace {

int quiet = 0;
int expected = 0;
ErrorBox box;

// The user cancelled, or has already said no: nothing to tell.
bool IsSilent(int code) {
    return code == ErrorCancelled || code == ErrorNothingToDo || code == ErrorNotOpened;
}

// code<TAB>level<TAB>text
const TextTable& Table() {
    // Never freed, so that errors can still be looked up while other statics are being destroyed
    // at the end.
    static const TextTable& table = *new TextTable(TextTable_Load("errors.tsv"));
    return table;
}

// True for Retry.
bool Show(int code, bool can_retry) {
    const std::u16string text = ErrorText(code);
    // Told before the box is asked, and also when no box is set.
    Message_Witness(text, MessageWarning | (can_retry ? MessageRetryCancel : MessageOk));
    return box && box(text, can_retry);
}

}  // namespace

void Error(int code) {
    // With retry 0 this call always throws. The line after it only assures the compiler that the
    // function doesn't return.
    Error(code, 0);
    throw ProgramError(code);
}

void Error(int code, int retry) {
    if (code == 0) code = ErrorUnknown;  // 0 means "no error" everywhere else
    Log("error " + std::to_string(code));
    // The retry flag is asked last, so that the box appears without it, too. A code that isn't
    // shown can't be retried and throws.
    if (!IsSilent(code) && !quiet && code != expected && Show(code, retry) && retry) return;
    throw ProgramError(code);
}

void ErrorLongJmp(int code) { throw ProgramError(code ? code : ErrorUnknown); }

int ErrorLevel(int code) {
    const std::string_view row = Table().Find(code);
    // The row begins with the level as one digit. A code without a row counts as 4, which ends the
    // command.
    return row.empty() ? 4 : row[0] - '0';
}

std::u16string ErrorText(int code) {
    const std::string_view row = Table().Find(code);
    const std::size_t text = row.find('\t');
    if (text == row.npos) return u"Something went wrong (error " + ToUtf16(std::to_string(code)) + u").";
    return ToUtf16(Text_Unescape(row.substr(text + 1)));
}

int Error_Initialize() { return !Table().Rows().empty(); }

int Error_ExitCode(int code) {
    if (code) Log("ended with error " + std::to_string(code));
    // 534 ends as 534 - 2 * 256 = 22. A multiple such as 512 would look like success and becomes
    // 1.
    return code && code % 256 == 0 ? 1 : code % 256;
}

// A count, not a flag, so that scopes may nest.
ErrorQuiet::ErrorQuiet() { ++quiet; }
ErrorQuiet::~ErrorQuiet() { --quiet; }

// Only one code is expected at a time: an inner scope hides the outer one's until it ends.
ErrorExpected::ErrorExpected(int code) : before_(std::exchange(expected, code)) {}
ErrorExpected::~ErrorExpected() { expected = before_; }

bool Error_Try(const std::function<void()>& work) {
    ErrorQuiet no_boxes;
    try {
        work();
        return true;
    } catch (const ProgramError& error) {
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
        return false;
    }
}

void Error_SetBox(ErrorBox new_box) { box = std::move(new_box); }
