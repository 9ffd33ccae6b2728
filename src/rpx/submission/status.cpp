/*
 * Translates what went wrong with a submission between its forms: error codes, a set of flag bits,
 * letters for the data file, texts for people and line numbers for the list of rejects. The table
 * kFlags ties these together with one row for each flag, and the functions search it or walk
 * through it. Its order counts: the first matching row wins for a code, and letters and texts come
 * out in row order.
 */
#include "rpx/submission/status.h"

#include <algorithm>
#include <cctype>

#include "rpx/base/tool_error.h"
#include "rpx/base/tool_texts.h"
#include "texts/batch.h"

namespace {

// A first and last of 0 mean no range. Rows with the code RPX_UNKNOWN are the flags that no error
// code sets.
struct Flag {
    RpxStatus bit;
    char letter;      // without one it is in neither data file nor rows
    int code;         // that stands for it
    int first, last;  // codes that set it, beside that one
    int text;
    int reject_line;
};
// Cleared also serves codes that have no flag at all.
constexpr int Cleared = 202, LoaderReadLine = 210;
// clang-format off
constexpr Flag kFlags[] = {
    {RpxBadDisk,            'B', RPX_DISK_BAD,             0,                0,                   RpxName::StatusBadDisk,            203},
    {RpxReadError,          'R', RPX_DISK_READ,            RPX_FILE_READ,    RPX_FILE_READ,       RpxName::StatusReadError,          Cleared},
    {RpxWriteProtected,     'W', RPX_DISK_WRITE_PROTECTED, 0,                0,                   RpxName::StatusWriteProtected,     204},
    {RpxOtherFileFlagged,   'A', RPX_UNKNOWN,              0,                0,                   RpxName::StatusOtherFile,          Cleared},
    {RpxCantLabel,          'V', RPX_DISK_CANT_VOLUME,     0,                0,                   RpxName::StatusCantLabel,          205},
    {RpxEmptyDisk,          'Z', RPX_DISK_EMPTY,           0,                0,                   RpxName::StatusEmptyDisk,          Cleared},
    {RpxTooManyFiles,       'T', RPX_DISK_TOO_MANY,        0,                0,                   RpxName::StatusTooManyFiles,       207},
    {RpxExtraFiles,         'E', RPX_FILE_NON_SUBMISSION,  0,                0,                   RpxName::StatusExtraFiles,         206},
    {RpxBadFile,            'F', RPX_FILE_BAD,             RPX_LOADING,      RPX_LOADING,         RpxName::StatusBadFile,            214},
    {RpxCheckFailed,        'O', RPX_OMNICHECK_FAILED,     0,                0,                   RpxName::StatusDamaged,            215},
    {RpxIncompleteAddress,  'I', RPX_UNKNOWN,              0,                0,                   RpxName::StatusIncompleteAddress,  Cleared},
    {RpxContributorForbids, 'C', RPX_UNKNOWN,              0,                0,                   RpxName::StatusComment,            Cleared},
    {RpxMultiFloppyError,   'M', RPX_MFBC_PROBLEM,         RPX_MFBC_STOPPED, RPX_MFBC_INCOMPLETE, RpxName::StatusMultiFloppy,        209},
    {RpxGedcomProblems,     'G', RPX_FAIL_GEDCOM,          0,                0,                   RpxName::StatusGedcomProblems,     216},
    {RpxNoVolumeId,         0,   RPX_VOLUME_CANT_CREAT,    0,                0,                   RpxName::StatusNoVolumeId,         205},
    {RpxZipped,             0,   RPX_FILE_ZIPPED,          0,                0,                   RpxName::StatusZippedFiles,        211},
    {RpxTooNew,             'N', RPX_FILE_TOO_NEW,         0,                0,                   RpxName::StatusFileTooNew,         Cleared},
    {RpxDatabaseTooNew,     'P', RPX_PAF_TOO_NEW,          0,                0,                   RpxName::StatusDatabaseTooNew,     Cleared},
    {RpxIndividualsRemoved, 'X', RPX_OMNIFIX_INDREMOVED,   0,                0,                   RpxName::StatusIndividualsRemoved, 217},
};
// clang-format on

const Flag* FlagOfCode(int code) {
    // Searches by the bit that the code translates to, so codes in a row's range find the row too.
    // A code that gives no flag, or two at once, equals no single bit and yields null.
    const auto found = std::ranges::find(kFlags, RpxStatus_FromCode(code), &Flag::bit);
    return found == std::end(kFlags) ? nullptr : found;
}

}  // namespace

RpxStatus RpxStatus_FromCode(int code) {
    // RPX_UNKNOWN must be turned away before the search: three rows carry it as a filler, and the
    // first of them would wrongly set RpxOtherFileFlagged.
    if (code == RPX_NONE || code == RPX_UNKNOWN) return 0;
    if (code == RPX_MAY_ADL_FAULT) return RpxBadDisk | RpxReadError;
    for (const Flag& flag : kFlags)
        if (code == flag.code || (code >= flag.first && code <= flag.last)) return flag.bit;
    return 0;
}

RpxStatus RpxStatus_OfFailure(int code) {
    const RpxStatus status = RpxStatus_FromCode(code);
    // Format flags don't count as giving up, and the other two have no letter, so they would
    // vanish from the data file. RpxGedcomProblems alone, 0x2000, thus becomes 0x2100, while
    // RpxBadDisk stays as it is.
    return status & ~(RpxFormatFlags | RpxNoVolumeId | RpxZipped) ? status : status | RpxBadFile;
}

int RpxStatus_WorstCode(RpxStatus status) {
    int worst = RPX_NONE;
    // On equal severity the earlier row is kept. A flag no more severe than RPX_NONE is passed
    // over, so the result can be RPX_NONE though flags are set.
    for (const Flag& flag : kFlags)
        if (status & flag.bit && Rpx_ErrorSeverity(flag.code) > Rpx_ErrorSeverity(worst)) worst = flag.code;
    return worst;
}

// RpxBadFile and RpxBadDisk together give "BF". RpxNoVolumeId and RpxZipped have no letter, so
// they are lost on the way through the data file.
std::string RpxStatus_ToLetters(RpxStatus status) {
    std::string letters;
    for (const Flag& flag : kFlags)
        if (status & flag.bit && flag.letter) letters += flag.letter;
    return letters.empty() ? "0" : letters;
}

std::optional<RpxStatus> RpxStatus_FromLetters(std::string_view letters) {
    RpxStatus status = 0;
    for (const unsigned char c : letters) {
        // Skips "0", spaces and punctuation, so "B, f" reads as 0x101 and an empty text as no
        // flags. A zero byte is skipped here too; otherwise it would match the rows without a
        // letter. Digits other than 0 go on to the search and are refused.
        if (c == '0' || (c < 0x80 && !std::isalnum(c))) continue;
        const auto flag = std::ranges::find(kFlags, std::toupper(c), &Flag::letter);
        if (flag == std::end(kFlags)) return {};
        status |= flag->bit;
    }
    return status;
}

// A status of nothing but flags without a letter reads as OK.
std::string RpxStatus_Text(RpxStatus status) {
    std::vector<std::string> texts;
    for (const Flag& flag : kFlags)
        if (status & flag.bit && flag.letter) texts.push_back(Rpx_Text(flag.text));
    return texts.empty() ? Rpx_Text(RpxName::Ok) : Rpx_Join(texts, ", ");
}

std::string RpxStatus_TextOfCode(int code) {
    const int severity = Rpx_ErrorSeverity(code);
    // Severity comes first: a code that ends the run is reported as fatal even if it has a flag
    // with a text of its own.
    if (severity == RpxEndsRun) return Rpx_Text(RpxName::FatalError);
    // This code sets two flags, so FlagOfCode would find no row for it.
    if (code == RPX_MAY_ADL_FAULT) return Rpx_Text(RpxName::LoaderRead);
    if (code == RPX_PROCESSED_ALREADY) return Rpx_Text(RpxName::AlreadyProcessed);
    if (const Flag* flag = FlagOfCode(code)) return Rpx_Text(flag->text);
    return Rpx_Text(severity == RpxHarmless ? RpxName::Ok : RpxName::Failed);
}

// The cases are codes that need a line of their own beside the table. Others take the line of
// their flag: a code that gives RpxBadFile yields 214.
int RpxStatus_RejectLine(int code) {
    switch (code) {
        case RPX_MAY_ADL_FAULT: return LoaderReadLine;
        case RPX_PROCESSED_ALREADY: return 208;
        case RPX_PROCESSED_NOT: return 212;
        case RPX_DAT_MISSING: return 213;
    }
    const Flag* flag = FlagOfCode(code);
    return flag ? flag->reject_line : Cleared;
}
