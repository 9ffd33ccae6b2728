/*
 * Lets the user choose how to open a family file: from a fresh copy of its container, or as it
 * stands, with or without rebuilt styles.
 */
#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/message.h"
#include "platform/base/texts.h"
#include "storage/lifecycle.h"

namespace {

constexpr int text_copy = 4339, title_copy = 4340, text_copy_failed = 4341;
constexpr int text_styles = 4344, title_styles = 4345;

bool Ask(int text, int title) {
    return Message_Show(String_Load(text), MessageYesNo | MessageQuestion, AnswerNo, String_Load(title)) ==
           AnswerYes;
}

// Everything that can still be read goes into a new container, which then takes the place of the old one.
bool RewriteContainer(const std::string& path) {
    // In the same folder, so that the renaming stays on one volume.
    const std::string copy = File_GetTempFileNameIn(File_Split(path).folder, "VKW");
    if (copy.empty()) return false;
    bool done = false;
    {
        // The block closes both containers before the copy is renamed or deleted.
        std::unique_ptr<CompoundStorage> from, to;
        done = StgOpenStorage(path, StgReadWrite, from) == S_OK &&
               StgCreateDocfile(copy, StgWrite | StgCreate, to) == S_OK &&
               to->SetClass(from->GetClass()) == S_OK && from->CopyTo(*to) == S_OK && to->Commit() == S_OK;
    }
    if (done && File_Rename(copy, path)) return true;
    File_Delete(copy);
    return false;
}

}  // namespace

std::unique_ptr<FamilyFile> Db_Repair(const std::string& path) {
    if (Ask(text_copy, title_copy)) {
        if (RewriteContainer(path)) return Db_Open(path);
        Message_Show(String_Load(text_copy_failed), MessageOk | MessageWarning, AnswerOk,
                     String_Load(title_copy));
        // A failed copy ends the attempt; the question about styles isn't asked.
        return nullptr;
    }
    OpenedFile how;
    // Either answer opens the file; No only leaves the styles alone.
    how.rebuild_styles = Ask(text_styles, title_styles);
    return Db_OpenWith(path, how);
}
