/*
 * Repairs a family file in dialogue with the user, in one of two ways. Either the container is
 * copied as it stands, or the file is opened with the chosen conversions and, if wanted, its
 * people are copied into a new file. Both ways write a temporary file beside the old one and
 * rename it over that only when it is complete. The second offers the copying of people only if
 * Db_SetRebuild has been given a function before.
 */
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/files/permissions.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "storage/file/lifecycle.h"
#include "storage/file/lineage.h"
#include "texts/storage.h"

namespace {

void (*copy_everybody)(FamilyFile& from, FamilyFile& to) = nullptr;

// No is the preset answer, and anything but yes counts as no.
bool Ask(int text, int title, const std::vector<TextArg>& arguments = {}) {
    return Message_Show(Text_Format(String_Load(text), arguments), MessageYesNo | MessageQuestion, AnswerNo,
                        String_Load(title)) == AnswerYes;
}

bool TakePlace(const std::string& copy, const std::string& path) {
    // Has to come before the renaming, while both files still exist under their own names.
    File_KeepPermissions(path, copy);
    return File_Rename(copy, path);
}

// Everything that can still be read goes into a new container, which then takes the place of the old one.
bool RewriteContainer(const std::string& path) {
    // In the same folder, so that the renaming needn't cross to another volume.
    const std::string copy = File_GetTempFileNameIn(File_Split(path).folder, ".vkw");
    if (copy.empty()) return false;
    bool done = false;
    {
        // The inner block releases both storages before the file is renamed or deleted.
        std::unique_ptr<CompoundStorage> from, to;
        // The first step that fails ends the sequence, so nothing is committed after an incomplete
        // copy.
        done = StgOpenStorage(path, StgReadWrite, from) == S_OK &&
               StgCreateDocfile(copy, StgWrite | StgCreate, to) == S_OK &&
               to->SetClass(from->GetClass()) == S_OK && from->CopyTo(*to) == S_OK && to->Commit() == S_OK;
    }
    if (done && TakePlace(copy, path)) return true;
    File_Delete(copy);
    return false;
}

// The same with the people, for a file whose records can't be trusted.
std::unique_ptr<FamilyFile> Rebuild(std::unique_ptr<FamilyFile> file) {
    // The path is copied because it is still needed after the file has been closed.
    const std::string path = file->path, copy = File_GetTempFileNameIn(File_Split(path).folder, ".vkw");
    const bool done = !copy.empty() && Error_Try([&] {
        File_Delete(copy);  // only its name is wanted
        std::unique_ptr<FamilyFile> to = Db_Create(copy);
        copy_everybody(*file, *to);
        Db_Close(to);
    });
    if (done) {
        // The old file is closed only after the copy is finished; if copying fails, it is still
        // open and goes back to the caller.
        Db_Close(file);
        if (TakePlace(copy, path)) return Db_Open(path);
    }
    if (!copy.empty()) File_Delete(copy);
    Message_Show(String_Load(Text::RebuildFailed), MessageOk | MessageWarning, AnswerOk,
                 String_Load(Text::TitleRebuild));
    return file;
}

// None when it failed.
std::unique_ptr<FamilyFile> Repair(const std::string& path) {
    // A yes settles the matter: if the copy fails, the result is null and the second way isn't
    // tried.
    if (Ask(Text::AskCopyContainer, Text::TitleCopy)) {
        if (RewriteContainer(path)) return Db_Open(path);
        Message_Show(String_Load(Text::CopyFailed), MessageOk | MessageWarning, AnswerOk,
                     String_Load(Text::TitleCopy));
        return nullptr;
    }
    OpenedFile how{.cut_short = true};
    how.converts = [](int version) {
        // The question names the version that follows: for version 3 it shows 4.
        return Ask(Text::Conversion, Text::TitleConversion, {static_cast<long long>(version + 1)});
    };
    how.rebuild_styles = Ask(Text::Styles, Text::TitleStyles);
    std::unique_ptr<FamilyFile> file = Db_OpenWith(path, how);
    // The conditions come before the question, so it isn't asked where a rebuild couldn't be done.
    if (!copy_everybody || file->IsReadOnly() || !Ask(Text::Rebuild, Text::TitleRebuild)) return file;
    return Rebuild(std::move(file));
}

}  // namespace

void Db_SetRebuild(void (*function)(FamilyFile& from, FamilyFile& to)) { copy_everybody = function; }

std::unique_ptr<FamilyFile> Db_Repair(const std::string& path) {
    std::unique_ptr<FamilyFile> file = Repair(path);
    if (file) Lineage_NoteRepair(*file, true);
    return file;
}
