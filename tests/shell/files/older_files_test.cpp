// Files of older programs: each is known by what it holds, becomes a family file of its own or joins another,
// and its report says so.

#include "exchange/merge/merge_test.h"
#include "exchange/oldformats/old_samples.h"
#include "model/whole_file.h"
#include "platform/ui/dialogs/msgbox.h"
#include "shell/files/import_file.h"
#include "support/kept_text.h"

namespace {

// Everything that happens to a source goes into told, one text for all of them, which is compared
// once at the end.
struct OlderFiles : MergeTest {
    OlderFiles() {
        std::filesystem::create_directories(folder);
        // Answers each message with No and notes its text. The function holds this, so the
        // destructor has to take it away again.
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            told += "message: " + ToUtf8(text) + "\n";
            return IDNO;
        });
        user.choice = AppendChoice::AppendOnly;
    }
    ~OlderFiles() override {
        MsgBox_SetAnswer(nullptr);
        std::filesystem::remove_all(folder);
    }
    // The folder is a temporary one. Its name is cut off, so that the kept text doesn't depend on
    // where it lies.
    std::string Named(const std::string& path) const {
        return path.starts_with(folder) ? path.substr(folder.size()) : path;
    }

    const std::string folder = File_TempFile("older") + "/";
    std::string told;
};

TEST_F(OlderFiles, BecomeAFamilyFileOrJoinOne) {
    // Only the first 40 bytes, so the file breaks off early.
    std::string cut = DosSample();
    cut.resize(40);
    const std::string sources[] = {
        WriteBytes(folder + "OLD.FAM", DosSample()), MultiSample().Write(folder + "SMITH/"),
        WriteBytes(folder + "smith.db", SingleSample().bytes), WriteBytes(folder + "CUT.FAM", cut),
        WriteBytes(folder + "letter.txt", "Dear Anna")};
    for (const std::string& source : sources) {
        const ImportKind kind = Main_GetImportKind(source);
        told += "######## " + Named(source) + ": kind " + std::to_string(static_cast<int>(kind)) +
                ", named after " + Named(Main_SuggestName(source)) + "\n";
        // A file of no known kind leaves only its heading.
        if (kind == ImportKind::None) continue;
        const std::string made = folder + "made.vkw";
        // The family is closed when the function ends, before the file is deleted. The next source
        // uses the same path.
        const int error = ErrorOf([&] {
            Main_ImportNewFile(nullptr, made, folder + "new.vkw", source)(nullptr);
            const std::unique_ptr<FamilyFile> family = Db_Open(made);
            told += WholeFile(*family);
        });
        File_Delete(made);
        if (error) told += "error " + std::to_string(error) + "\n";
        // The file keeps the people of earlier sources, so only the difference belongs to this
        // one. It is told after an error too.
        const std::uint32_t before = Ind_GetCount(*file);
        const int refused = ErrorOf([&] { Main_ImportInto(nullptr, *file, source, user); });
        told += "joined by " + std::to_string(Ind_GetCount(*file) - before) + " people" +
                (refused ? ", error " + std::to_string(refused) : "") + "\n";
    }
    ExpectAsKept("older_files", told);
}

}  // namespace
