/*
 * Keeps one set of functions for each module and calls them when the storage reports an event. Run
 * takes the event as a pointer to a member, walks the table in the order of FileModule and skips
 * null entries. Copying involves two files, so File_RunCopy has a loop of its own, or goes
 * straight to one module.
 */
#include "storage/file/file_hooks.h"

#include <array>

namespace {

std::array<FileHooks, static_cast<std::size_t>(FileModule::Count)> table;

template <class Function, class... More>
void Run(Function FileHooks::*event, FamilyFile& file, const More&... more) {
    for (const FileHooks& module : table) {
        if (module.*event) (module.*event)(file, more...);
    }
}

}  // namespace

void File_SetHooks(FileModule module, const FileHooks& hooks) {
    // Replaces the module's whole entry: an event that a second call leaves null is no longer
    // handled.
    table[static_cast<std::size_t>(module)] = hooks;
}

void File_RunCreate(FamilyFile& file, const NewFile& how) { Run(&FileHooks::create, file, how); }
void File_RunOpen(FamilyFile& file, const OpenedFile& how) { Run(&FileHooks::open, file, how); }
void File_RunCommit(FamilyFile& file) { Run(&FileHooks::commit, file); }
void File_RunUndo(FamilyFile& file) { Run(&FileHooks::undo, file); }
void File_RunRedo(FamilyFile& file) { Run(&FileHooks::redo, file); }
void File_RunGiveUp(FamilyFile& file) { Run(&FileHooks::give_up, file); }
void File_RunClose(FamilyFile& file) { Run(&FileHooks::close, file); }
void File_RunRelease(FamilyFile& file) { Run(&FileHooks::release, file); }
void File_RunCopy(const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied) {
    for (const FileHooks& module : table) {
        if (module.copy) module.copy(source, target, copied);
    }
}
void File_RunCopy(FileModule only, const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied) {
    if (const auto copy = table[static_cast<std::size_t>(only)].copy) copy(source, target, copied);
}
