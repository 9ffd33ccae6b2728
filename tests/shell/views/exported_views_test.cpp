// The people whom a tree or report shows, as a file of their own.

#include <filesystem>

#include "driver/drive.h"
#include "model/people/individual.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/views/family_to_show.h"
#include "storage/backup/backup.h"
#include "storage/styles/view_type.h"

namespace {

// Exports the ancestor tree in several formats into a temporary folder and reads the files back to
// see who is in them.
class ExportedViews : public FamilyToShow {
  protected:
    ExportedViews() { std::filesystem::create_directories(folder); }
    ~ExportedViews() override { std::filesystem::remove_all(folder); }

    void OnDialog(Window) override {}  // the steps answer

    // Names come in the order of their records, so the comparison covers the order too. Numbers
    // begin at 1, and unused records are passed over.
    static std::string PeopleOf(const std::string& path) {
        const std::unique_ptr<FamilyFile> file = Db_Open(path);
        std::string people;
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n)) people += ToUtf8(Ind_GetName(*file, n, IND_NAME).text) + ", ";
        return people;
    }
    std::string Exported(const std::string& type, const std::string& name, const std::string& steps = {}) {
        // The steps wait for the chooser, which the next call opens, so they are laid out first.
        // They check that the tree is named there, then set the type and the path.
        Drive_Play("expect Ancestor Tree\nchoose #1136 \"" + type + "\"\nfile " + folder + name + steps);
        Main_ChooseFile(main, FilePurpose::ExportView);
        Drive_Finish();
        return folder + name;
    }

    // Ends with a slash, so that file names can be added directly.
    const std::string folder = File_TempFile("exported") + "/";
};

TEST_F(ExportedViews, HoldWhomTheyShow) {
    Main_ShowView(main, AncestorTree);
    const std::string shown =
        "Adam Paul Berg, Otto Berg, Olga Voll, Per Voll, Sara Voll, Nils Berg, Rut Moe, Knut Voll, Liv Aas, "
        "Odd Voll, Tone Vik, ";
    EXPECT_EQ(PeopleOf(Exported("Family Files (*.vkw)", "own.vkw")), shown);
    // The backup is exported while the arguments are worked out, so it exists when the restoring
    // begins.
    Backup_Restore(folder + "restored.vkw", Exported("Backups (*.fbc)", "kept.fbc"));
    EXPECT_EQ(PeopleOf(folder + "restored.vkw"), shown);
    // An unreadable file counts as empty, and the search for Tone then fails instead of the test
    // breaking off.
    const std::string gedcom =
        File_ReadAll(Exported("GEDCOM Files (*.ged)", "others.ged", "\nanswer OK")).value_or("");
    EXPECT_NE(gedcom.find("1 NAME Tone /Vik/"), std::string::npos);
    // Eva is not among the people of the tree, so she must not get into the file.
    EXPECT_EQ(gedcom.find("1 NAME Eva /Berg/"), std::string::npos);
}

}  // namespace
