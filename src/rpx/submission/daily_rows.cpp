/*
 * Keeps the day's file of quoted rows. QaDb_PrepareFile settles with the operator what becomes of
 * a file that is already there and returns the path, which then goes to QaDb_WriteRows. That
 * writes the old content and the new rows together as one replacement. QaDb_HasRow searches the
 * stage 2 folder for a row by its first column, the submission number.
 */
#include "rpx/submission/daily_rows.h"

#include <algorithm>

#include "platform/base/files/files.h"
#include "rpx/base/append_file.h"
#include "rpx/base/work_files.h"
#include "texts/labels.h"

namespace {

constexpr int MostBackups = 99;
constexpr std::size_t CustomerWidth = 7, SpareColumns = 13;

std::string YesNo(bool yes) { return Label(yes ? Name::Yes : Name::No); }

// Right-aligned in seven places: 1234 gets three spaces in front. The min keeps the unsigned
// subtraction from wrapping when a number is longer than that. 0 means no customer and leaves the
// column empty.
std::string CustomerText(std::int32_t number) {
    const std::string text = std::to_string(number);
    return number == 0 ? "" : std::string(CustomerWidth - std::min(text.size(), CustomerWidth), ' ') + text;
}

// The position of a column is its meaning, so a new one must take the place of an empty one. The
// sum is 6 + 11 address fields + 16 + 13 spare + 4 comments + 1 = 51.
std::string Row(const RpxFolders& folders, const RpxSubmitData& record) {
    std::vector<std::string> columns = {Rpx_NumberText(record.sequence),
                                        "",
                                        record.mailing == RpxNoMailing ? "" : Rpx_Padded(record.mailing, 10),
                                        CustomerText(record.customer_number),
                                        record.customer_code,
                                        record.received};
    for (const RpxAddressField& field : RpxAddressFields) columns.push_back(record.*field.text);
    columns.insert(
        columns.end(),
        {record.original_file, record.primary ? YesNo(*record.primary) : "", record.original_format,
         record.original_creator, RpxSubmitData_SizeText(record.original_size),
         RpxSubmitData_SizeText(record.family_file_size), RpxSubmitData_SizeText(record.individuals),
         record.submitted, Rpx_DateText(), RpxStatus_Text(record.status), YesNo(record.status == 0), "",
         record.status ? YesNo(false) : "", YesNo(record.customer_number == 0), YesNo(false),
         record.warnings});
    columns.resize(columns.size() + SpareColumns);
    columns.insert(columns.end(), record.comments.begin(), record.comments.end());
    // Must run before the last column is added, or the list of removed individuals would lose its
    // line breaks.
    for (std::string& column : columns) column = Rpx_OneLine(std::move(column));
    // The one column that keeps its lines.
    const std::optional<std::string> removed = File_ReadAll(folders.RemovedList(record.sequence));
    columns.push_back(record.sequence > 0 && removed ? *removed : "None");
    return Rpx_QuotedLine(std::move(columns));
}

}  // namespace

std::string QaDb_PrepareFile(RpxRun& run) {
    const std::string path = run.folders.DailyRows();
    if (!File_Exists(path)) return path;
    const RpxDailyAnswer answer = run.op.AskDailyFile(Rpx_FileName(path), Rpx_SwitchIsOn(Name::OverwriteKey));
    if (answer == RpxDailyAnswer::Append) return path;
    // Takes the first free backup name: with 1 and 2 in use, the old file becomes 3. An answer
    // other than Overwrite skips the loop, and when all 99 are taken it runs out; both end in the
    // error below.
    for (int n = 1; answer == RpxDailyAnswer::Overwrite && n <= MostBackups; ++n)
        if (const std::string backup = run.folders.DailyRows(n); !File_Exists(backup)) {
            Rpx_MoveFile(backup, path);
            return path;
        }
    Rpx_RaiseError(RPX_STACK_EMPTY, path);
}

void QaDb_WriteRows(const RpxFolders& folders, const std::string& path,
                    const std::vector<RpxSubmitData>& records) {
    RpxAppendFile(path, RPX_DB_WRITE).Create();
    Rpx_Guard(RPX_DB_WRITE, path, [&] {
        const std::optional<std::string> before = File_ReadAll(path);
        // Going on without the old content would replace the day's earlier rows with the new ones
        // alone.
        if (!before) Rpx_RaiseError(RPX_DB_WRITE, path);
        // All rows of a volume or none: the first one tells the next start that the volume was entered.
        SafeFile file(path);
        file.Write(*before);
        for (const RpxSubmitData& record : records) file.Write(Row(folders, record));
        file.Commit();
    });
}

// No line within a row begins so: its quotes are doubled.
bool QaDb_HasRow(const RpxFolders& folders, RpxNumber number) {
    // The quotes and the comma make this match a whole first column, not the start of a longer
    // number.
    const std::string begin = Rpx_Quoted(Rpx_NumberText(number)) + ",";
    return std::ranges::any_of(Rpx_FilesIn(folders.Stage2()), [&](const std::string& path) {
        if (Rpx_FileName(path).starts_with('.'))
            return false;  // not in its place yet when the run was killed
        const std::string rows = Rpx_ReadStart(path, SIZE_MAX).value_or("");
        // The first row of a file has no line break before it, hence two tests.
        return rows.starts_with(begin) || rows.find("\n" + begin) != rows.npos;
    });
}
