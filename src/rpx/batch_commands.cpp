/*
 * Runs one stage of the batch tool and turns its outcome into an exit code. Rpx_Main prepares the
 * process, then hands the parsed command line to Run, which refuses what can't be done, decides
 * whether windows are needed and starts the stage. Errors that are returned and errors that are
 * raised meet in one RpxError, printed once at the end.
 */
#include "rpx/batch_commands.h"

#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>
#include <iostream>

#include "pictures/store/object_records.h"
#include "pictures/store/shown_picture.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/resource_file.h"
#include "platform/ui/windows/application.h"
#include "rpx/entry.h"
#include "rpx/windows/operator_dialogs.h"
#include "storage/objects/object_store.h"
#include "texts/batch.h"

namespace {

// A variable that is set but empty counts as no display.
bool HasDisplay() {
    return std::ranges::any_of(std::array{"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"},
                               [](const char* name) {
                                   const char* value = std::getenv(name);
                                   return value && *value;
                               });
}

RpxError Run(RpxCommandLine line, const std::string& keyword) {
    if (line.mode == RpxMode::None) return {RpxRefused, Rpx_Text(RpxName::Usage)};
    if (line.mode == RpxMode::SkeletonTree) return {RpxRefused, Rpx_Text(RpxName::NoStage, keyword)};
    for (const std::string& argument : line.ignored)
        std::cerr << Rpx_Text(RpxName::Ignored, Rpx_OneLine(argument)) << '\n';

    // Without a display nobody is asked, and the stage starts with the input as it was given.
    const bool needs_operator = Rpx_NeedsOperator(line.mode),
               asks_for_file = line.mode == RpxMode::All && !File_Exists(line.switches.input) && HasDisplay();
    if (needs_operator && !HasDisplay()) return {RpxRefused, Rpx_Text(RpxName::NoDisplay)};
    std::unique_ptr<RpxOperator> op = needs_operator || asks_for_file ? RpxOperator_WithWindows() : nullptr;
    if (asks_for_file) {
        const std::optional<std::string> chosen =
            op->ChooseFile(RpxName::SubmittedTitle, RpxName::SubmittedFilter);
        // Closing the dialog without a choice is no error: the empty RpxError prints nothing.
        if (!chosen) return {};
        line.switches.input = *chosen;
    }
    // A stage that needs no operator gets this plain one, even when a window has just asked for
    // the file.
    RpxOperator nobody;
    RpxRun run(needs_operator ? *op : nobody, line.switches);
    return Rpx_RunStage(line.mode, run);
}

}  // namespace

int Rpx_Main(const std::vector<std::string>& arguments) {
    // Comes first because it holds only for files created afterwards: one asked for with 0666 gets
    // 0600.
    umask(077);  // addresses, and trees with the living still in them
    if (!Rpx_Startup()) {
        Resource_TellMissing();
        return Error_ExitCode(ErrorNoErrorTexts);
    }
    ObjStore_SetHooks({.copied = Obj_RenumberAttchData, .copy_shown = Pic_CopyShown});
    RpxError ended;
    if (const RpxError raised = Rpx_Try(RPX_UNKNOWN, "", [&] {
            ended = Run(Rpx_ParseCommandLine(arguments), arguments.empty() ? "" : arguments[0]);
        }))
        ended = raised;
    if (ended) std::cerr << ended.Text() << '\n';
    return Rpx_ExitCode(ended);
}
