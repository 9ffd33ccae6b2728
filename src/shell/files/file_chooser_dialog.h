#pragma once
// The one dialog that opens, makes and copies family files.
//
// What the user chose is carried out while the dialog is still on the screen (open_file.h, save_file.h): when
// it is refused or fails, he chooses again. Opening may need a name for a new family file; a second dialog
// above the first asks for it. The file shown stays untouched until another one is ready to take its place.

#include <functional>
#include <string>

#include "shell/main_state.h"

enum class FilePurpose {
    Open,
    Welcome,  // Open, as the program starts
    Import,   // Open, for files of other kinds
    Append,   // a file of any kind, whose people are added to the one shown
    Restore,  // a backup
    New,
    NameBackup,    // a name for the new family file that is made from `source`: a backup copy,
    NameRestored,  // a compressed backup,
    NameCopy,      // a family file on a removable disk,
    NameGedcom,    // a GEDCOM file,
    NameOlder,     // or an older family file or database
    Export,        // the family file shown, as ExportType says
    ExportView,    // only the people in the chart or report that is shown
};

enum class ExportKind { FamilyFile, Gedcom, Backup };
struct ExportType {
    ExportKind kind = ExportKind::FamilyFile;
    int version = CurrentFormatVersion;  // for earlier versions of the program: 28 to 32
    bool for_any_program = false;        // of GEDCOM: else for the destination that the file remembers
};

struct FileChooser {
    MainState& main;
    FilePurpose purpose = FilePurpose::Open;
    std::string source = {};
    Window window = nullptr;  // who asks: the dialog, while it is on the screen
    ExportType type = {};
    // What came out of it, and what the user is told about it when it is shown.
    Workspace opened = {};
    std::function<void(Window owner)> report = {};
    std::string exported = {};   // where to
    std::string to_append = {};  // when the dialog is gone
    bool appends = false;        // Append was pressed in the Open dialog
    bool unnamed = false;        // the user was asked for its name and gave none
    bool opens_rest = false;     // the user wants what is left of a file whose end is missing

    bool IsExport() const { return purpose == FilePurpose::Export || purpose == FilePurpose::ExportView; }
};

// From a command: shows the family file that was opened or made. False when none was.
bool Main_ChooseFile(MainState& main, FilePurpose purpose);
// The same without a dialog, for a path that is known. The user may still be asked for a new file's name;
// when he gives none, that was his answer. False: it can't be opened, and he knows why.
bool Main_OpenPath(MainState& main, const std::string& path);
// From inside another chooser: a name for the family file that is made from `source`. True when it is open.
bool Main_ChooseName(FileChooser& outer, FilePurpose purpose, const std::string& source);

std::string Main_ExtensionOf(const FileChooser& chooser);  // of the file that it makes
