/*
 * Takes a batch command line to its stage and turns the outcome into an exit code. The parser
 * picks the mode from the first argument and collects the switches that the mode doesn't take
 * instead of failing on them. Before a stage runs, its preconditions are checked in a fixed order,
 * and some stages are wrapped so that their log gets a beginning and an end. Errors arrive in two
 * ways, returned by a stage or raised somewhere below it, and both leave here as one value.
 */
#include "rpx/entry.h"

#include <algorithm>

#include "model/model_startup.h"
#include "platform/base/errors/error.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/base/text/locale.h"
#include "rpx/base/work_files.h"
#include "rpx/disc/container.h"
#include "rpx/disc/index_stage.h"
#include "rpx/intake/in_stage.h"
#include "rpx/intake/load_marker.h"
#include "rpx/intake/load_stage.h"
#include "rpx/munge/munge_stage.h"
#include "rpx/one_file.h"
#include "storage/file/lifecycle.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

using enum RpxMode;

constexpr std::pair<std::string_view, RpxMode> kStages[] = {{"LOAD", Load},
                                                            {"IN", In},
                                                            {"MUNGE", Munge},
                                                            {"INDEX", Index},
                                                            {"RPXALL", All},
                                                            {"CMVCONV", Convert},
                                                            {"SKELTREEOUT", SkeletonTree}};

// False when the stage has no such switch.
bool TakeSwitch(RpxMode mode, const std::string& argument, RpxSwitches& switches) {
    // Each row sets just one of the two pointers. With a flag the whole argument must match; with
    // a value only its front must, and the rest is the value, so "-LOG:a.txt" stores "a.txt". The
    // same switch needs a row for each stage that takes it.
    const struct {
        RpxMode mode;
        std::string text;
        std::string RpxSwitches::*value;
        bool RpxSwitches::*flag;
    } rows[] = {{Load, Label(Name::SourceSwitch), &RpxSwitches::source},
                {Load, Label(Name::FoldersSwitch), nullptr, &RpxSwitches::folders},
                {In, Label(Name::SourceSwitch), &RpxSwitches::source},
                {In, Label(Name::FoldersSwitch), nullptr, &RpxSwitches::folders},
                {In, Label(Name::InspectSwitch), nullptr, &RpxSwitches::inspect},
                {Munge, Label(Name::TimingSwitch), nullptr, &RpxSwitches::timing},
                {Index, Label(Name::DeleteSwitch), nullptr, &RpxSwitches::delete_packed},
                {Index, Label(Name::NoPackSwitch), nullptr, &RpxSwitches::no_pack},
                {All, "-INFILE:", &RpxSwitches::input},
                {All, "-OUTDIR:", &RpxSwitches::output_folder},
                {All, "-LOG:", &RpxSwitches::log}};
    for (const auto& row : rows) {
        if (row.mode != mode ||
            !Rpx_SameText(row.flag ? argument : argument.substr(0, row.text.size()), row.text))
            continue;
        if (row.flag)
            switches.*row.flag = true;
        else
            switches.*row.value = argument.substr(row.text.size());
        // A value switch with nothing behind it counts as not taken, so a bare "-LOG:" ends up
        // among the ignored arguments.
        return row.flag || argument.size() > row.text.size();
    }
    // Only CMVCONV takes an argument without a switch, and only the first: a second path, or
    // anything that begins with a dash, is ignored.
    if (mode != Convert || !switches.input.empty() || argument.starts_with('-')) return false;
    switches.input = argument;
    return true;
}

// Who counts as dead hangs on today's date. The counter tells when the newest submission came, and each log
// when its stage last ran.
void CheckDate(RpxRun& run) {
    // 366 days, so that a full leap year still passes without a question.
    constexpr std::time_t year = 366L * 24 * 60 * 60;
    std::time_t last = Rpx_FileTime(run.folders.Counter());
    for (const RpxTitle title : {RpxTitleLoad, RpxTitleIn, RpxTitleMunge})
        last = std::max(last, Rpx_FileTime(RpxLog_Path(run.folders.Root(), Label(title))));
    // With no earlier time to compare with, as before the first run, there is nothing to ask.
    if (last == 0 || std::time(nullptr) - last <= year) return;
    // No is the preselected answer, and anything but Yes ends the run here, before the stage has
    // done any work.
    if (run.op.Ask(Rpx_Text(RpxName::IsTodayRight, Rpx_DateText(Rpx_LocalTime(last)), Rpx_DateText()),
                   MessageYesNo | MessageSecondIsDefault | MessageWarning) != AnswerYes)
        throw RpxError{RpxRefused, Rpx_Text(RpxName::Cancelled)};
}

// The stage's log gets its first and last entry, and its summary line.
RpxError Logged(RpxRun& run, RpxTitle title, RpxError (*stage)(RpxRun&)) {
    const std::string& root = run.folders.Root();
    run.log.Open(Rpx_IsDirectory(root) ? root : "", Label(title));
    // The first entry is tried before the stage starts, so a log that can't be written shows up
    // before any work is done.
    if (const RpxError error = run.log.Write(RpxLogStart)) Rpx_Refuse(run.op, error.Text());
    // If the stage raises instead of returning, the lines below are skipped: the log gets neither
    // its last entry nor a summary, and Rpx_RunStage catches the error.
    const RpxError error = stage(run);
    // A killed stage leaves a start without an end in its log, but its summary is still written.
    if (error.code != RPX_KILLED) run.log.Write(RpxLogEnd);
    if (title == RpxTitleLoad) run.log.WriteLoadSummary(run.folders.Stage2());
    if (title == RpxTitleIn) run.log.WriteInSummary(run.folders.Stage2(), static_cast<bool>(error));
    if (title == RpxTitleMunge) run.log.WriteMungeSummary();
    return error;
}

RpxError RunStage(RpxMode mode, RpxRun& run) {
    if (Rpx_NeedsOperator(mode) && run.op.MainProgramRuns())
        Rpx_Refuse(run.op, Rpx_Text(RpxName::MainProgramRuns));
    // The folders are checked before CheckDate reads the times of files in them.
    if (mode == Load || mode == In) run.folders.CheckAll(run.op);
    if (Rpx_NeedsOperator(mode)) CheckDate(run);
    switch (mode) {
        // The load sequence is checked before the log is opened, so an error raised there leaves
        // no entry in it.
        case Load: Rpx_CheckLoadSequence(run); return Logged(run, RpxTitleLoad, RpxLoad_Run);
        case In:
            // Inspecting the disks goes past Logged, so it writes neither entries nor a summary.
            return run.switches.inspect ? RpxEntry_InspectDisks(run) : Logged(run, RpxTitleIn, RpxEntry_Run);
        case Munge: return Logged(run, RpxTitleMunge, RpxCd_Run);
        case Index: return RpxIndex_Run(run);
        case All: run.log.Open("", "RPXALL"); return RpxAll_Run(run);
        case Convert:
            if (run.switches.input.empty()) return {RPX_FILE_NOT_FOUND};
            Rpx_ConvertContainer(run.switches.input);
            return {};
        default: return {RpxRefused};
    }
}

}  // namespace

RpxCommandLine Rpx_ParseCommandLine(const std::vector<std::string>& arguments) {
    RpxCommandLine line;
    // A first argument that matches no keyword leaves the mode at its default. It isn't listed as
    // ignored either, because the loop below starts behind it.
    for (const auto& [keyword, mode] : kStages)
        if (!arguments.empty() && Rpx_SameText(arguments[0], keyword)) line.mode = mode;
    for (std::size_t i = 1; i < arguments.size(); ++i)
        if (!TakeSwitch(line.mode, arguments[i], line.switches)) line.ignored.push_back(arguments[i]);
    return line;
}

// Nothing above the model is started: what those folders keep in a family file, such as the words that were
// typed, would be copied along with the people.
bool Rpx_Startup() {
    Vkw_RegisterVersion(EditionBatch);
    // The settings, the database and the model are started only after both of these succeed; on a
    // failure the caller gets false and nothing further is begun.
    if (!Error_Initialize() || !String_Initialize()) return false;
    Ini_Initialize();
    Db_Startup();
    Model_Startup();
    return true;
}

RpxError Rpx_RunStage(RpxMode mode, RpxRun& run) {
    RpxError ended;
    // When the stage raises, the assignment never happens and `ended` stays empty, so the raised
    // error is the one to answer. Otherwise the stage's own result counts.
    const RpxError raised = Rpx_Try(RPX_UNKNOWN, "", [&] { ended = RunStage(mode, run); });
    return raised ? raised : ended;
}

int Rpx_ExitCode(const RpxError& error) {
    // Only a refusal is translated; other codes serve as the exit code unchanged, so renumbering
    // them changes what a calling script sees.
    return error.code == RpxRefused ? Error_ExitCode(RpxRefused) : error.code;
}
