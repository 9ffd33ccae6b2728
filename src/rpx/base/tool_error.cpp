/*
 * Brings failures of different kinds into one form, an RpxError with a tool code, a context and a
 * place. The raising functions go through Throw, which can show the error before it throws.
 * Rpx_Try works the other way: it catches what a piece of work raises, maps it to a tool code and
 * returns it as a value, which Rpx_Guard throws on. Severity, name and text are all found from the
 * code.
 */
#include "rpx/base/tool_error.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <new>
#include <vector>

#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "rpx/base/tool_texts.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

constexpr struct {
    // The number in RPX_ERROR_CODES isn't stored, and a code is used as the index here, so the
    // list must run from 0 upward without gaps.
    std::string_view name;
    int severity;
} kCodes[] = {
#define RPX_ROW(number, name, severity) {#name, severity},
    RPX_ERROR_CODES(RPX_ROW)
#undef RPX_ROW
};

constexpr struct {
    int first, last;
    RpxErrorCode code;
} kProgramErrors[] = {
    {101, 101, RPX_KILLED},        {406, 407, RPX_OUT_OF_MEMORY},        {541, 541, RPX_OUT_OF_MEMORY},
    {609, 615, RPX_OUT_OF_MEMORY}, {701, 701, RPX_OUT_OF_MEMORY},        {514, 514, RPX_DIR_CREATE},
    {516, 516, RPX_OUT_OF_SPACE},  {515, 515, RPX_DISK_WRITE_PROTECTED}, {530, 530, RPX_OUT_OF_SPACE},
    {540, 540, RPX_OUT_OF_SPACE},  {517, 517, RPX_DRIVE_EMPTY},          {518, 518, RPX_FILE_READ},
    {519, 519, RPX_FILE_WRITE},    {525, 525, RPX_FILE_TOO_NEW},         {528, 528, RPX_FILE_BAD},
    {542, 542, RPX_FILE_BAD},
};

bool IsToolCode(int code) { return code >= 0 && code < std::ssize(kCodes); }

// A file whose bytes are all there, but make no sense, came damaged.
bool IsReadable(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> piece(1 << 20);
    while (file.read(piece.data(), std::ssize(piece))) {
    }
    // The last, short read sets both eof and fail, so reaching the end is what counts. A file that
    // can't be opened never reaches eof and gives false.
    return file.eof() && !file.bad();
}

[[noreturn]] void Throw(const RpxError& error) {
    if (Rpx_SwitchIsOn(Name::ShowErrorsKey))
        Message_Show(ToUtf16(error.Text()), MessageStop, AnswerOk,
                     Vkw_GetAppName() + u" -- " + ToUtf16(Label(Name::ShowErrorsKey)));
    throw error;
}

}  // namespace

int Rpx_ErrorSeverity(int code) {
    // Outside the table the sign decides: a negative code is harmless, one beyond the end ends the
    // run.
    return IsToolCode(code) ? kCodes[code].severity : code < 0 ? RpxHarmless : RpxEndsRun;
}

std::string_view Rpx_ErrorName(int code) { return kCodes[IsToolCode(code) ? code : RPX_UNKNOWN].name; }

std::string RpxError::Text() const {
    // A refusal carries its finished text as the context.
    if (code == RpxRefused) return context;
    if (code == RPX_NONE || !IsToolCode(code)) return {};
    // The tool texts follow UnknownContext in the order of the codes, so code 3 has the text
    // UnknownContext + 3. UnknownContext itself fills in for an empty context.
    return Rpx_Text(RpxName::UnknownContext + code,
                    context.empty() ? Rpx_Text(RpxName::UnknownContext) : Rpx_OneLine(context));
}

void Rpx_RaiseError(int code, std::string context, std::source_location where) {
    Throw({code, std::move(context), 0, where});
}

void Rpx_RaiseSystemError(int fallback, std::string context, std::source_location where) {
    // Read first, before another call can change errno; Rpx_OsErrorCode then reads errno again for
    // itself.
    const int system_error = errno;
    Throw({Rpx_OsErrorCode(fallback), std::move(context), system_error, where});
}

int Rpx_OsErrorCode(int fallback) {
    switch (errno) {
        case ENOENT:
        case ENOTDIR: return RPX_FILE_NOT_FOUND;
        case ENOSPC:
        case EDQUOT:
        case ENOMEM: return RPX_OUT_OF_SPACE;
        case EROFS: return RPX_DISK_WRITE_PROTECTED;
        case ENOMEDIUM: return RPX_DRIVE_EMPTY;
        default: return fallback;
    }
}

void Rpx_Check(const RpxError& error, int severity) {
    // Throws past Throw, so an error that was shown when it was raised isn't shown again.
    if (error.Severity() >= severity) throw error;
}

int Rpx_MapErrorCode(int program_error, int fallback) {
    // Both ends of a range belong to it: 609, 612 and 615 all give RPX_OUT_OF_MEMORY.
    for (const auto& row : kProgramErrors)
        if (program_error >= row.first && program_error <= row.last) return row.code;
    return fallback;
}

RpxError Rpx_Try(int fallback, const std::string& context, const std::function<void()>& work) {
    const ErrorQuiet quiet;
    RpxError error;
    try {
        work();
        return error;
    } catch (const RpxError& raised) {
        error = raised;
    } catch (const ProgramError& raised) {
        error.code = Rpx_MapErrorCode(raised.code(), fallback);
        // Here the context is taken for a path. If it isn't one, the file can't be opened and the
        // code stays RPX_FILE_READ.
        if (error.code == RPX_FILE_READ && IsReadable(context)) error.code = RPX_FILE_BAD;
    } catch (const std::bad_alloc&) {
        // std::bad_alloc is a std::exception too, so its handler must stand before the general
        // one.
        error.code = RPX_OUT_OF_MEMORY;
    } catch (const std::exception&) {
        error.code = fallback;
    }
    // The context given where the error was raised is nearer to the cause and is kept; the
    // caller's only fills a gap.
    if (error.context.empty()) error.context = context;
    return error;
}

void Rpx_Guard(int fallback, const std::string& context, const std::function<void()>& work) {
    if (const RpxError error = Rpx_Try(fallback, context, work)) throw error;
}
