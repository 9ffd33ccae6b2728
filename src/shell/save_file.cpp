/*
 * Carries out what was chosen in the file dialog: after checking the path it exports the open
 * family file or makes a new one, which is empty, a copy or read from GEDCOM. New files are built
 * under a work name, renamed and then opened into chooser.opened. Errors rise from every step to
 * Main_SaveChosen, which turns the lesser ones into false.
 */
#include "shell/save_file.h"

#include "exchange/gedcom/export_dialog.h"
#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/texts.h"
#include "platform/ui/msgbox.h"
#include "shell/open_file.h"
#include "shell/read_gedcom.h"
#include "shell/view_switch.h"
#include "storage/file_services.h"
#include "storage/lifecycle.h"

namespace {

bool IsGedcomExport(const FileChooser& chooser) { return chooser.purpose == FilePurpose::Export && chooser.type != ExportType::Copy; }

// True for a file that is open in either state of the program or is the source of this very
// operation; replacing it would destroy what is being read.
bool IsNeeded(const FileChooser& chooser, const std::string& path) {
    const MainState& main = chooser.main;
    for (const FamilyFile* file : {main.app.file.get(), main.own.file.get()})
        if (file && File_Same(file->path, path)) return true;
    return !chooser.source.empty() && File_Same(chooser.source, path);
}

// Errors stand for what is never allowed, false for a file in use or a user who declined. The
// question comes last, so nobody is asked about a file that couldn't be replaced anyway.
bool MayReplace(const FileChooser& chooser, const std::string& path) {
    if (!File_Exists(path)) return true;
    if (IsNeeded(chooser, path)) Error(520);
    if (!chooser.main.may_replace_files) Error(IsGedcomExport(chooser) ? 126 : 520);
    if (Main_CheckFileInUse(chooser.window, path)) return false;
    // No is the preset button, so a hasty Enter replaces nothing.
    return MsgBox_StringId(chooser.window, 95003, MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2, {}, {File_Title(path)}) == IDYES;
}

// The family file is made beside its place and moved there when it is complete. What was there stands until then.
Workspace MakeFamilyFile(Window owner, const std::string& path, const std::function<void(const std::string& work_path)>& make) {
    const std::string work_path = File_SetExt(path, Label(335));
    // Clears away what an earlier try may have left under the work name.
    File_Delete(work_path);
    try {
        make(work_path);
        if (!File_Rename(work_path, path)) Error(129);
    } catch (const ProgramError&) {
        // A failed rename ends up here too, so no half-made file stays behind.
        File_Delete(work_path);
        throw;
    }
    return Main_OpenFamilyFile(owner, path);
}

void MakeEmptyFile(const std::string& path) {
    std::unique_ptr<FamilyFile> file = Db_Create(path);
    // Closed at once, because MakeFamilyFile still has to rename the file and opens it itself.
    Db_Close(file);
}

// Opening it shows whether it is sound.
void MakeCopy(const std::string& path, const std::string& source) {
    if (!Db_CopyFile(path, source)) ErrorLongJmp(130);
    std::unique_ptr<FamilyFile> file = Db_Open(path);
    Db_Close(file);
}

// The records go to work_path, but the import gets the final path, after which the log is named.
GedcomResult MakeFromGedcom(Window owner, const std::string& work_path, const std::string& path, const std::string& source) {
    std::unique_ptr<FamilyFile> file = Db_Create(work_path);
    GedcomResult result = Ged_ImportFile(owner, *file, path, source);
    Db_Close(file);
    return result;
}

bool CopyWholeFile(MainState& main, const std::string& path) {
    const PaintHold hold;  // the records can't be reached meanwhile
    return Db_CopyTo(main.app.file, path);
}

bool Save(FileChooser& chooser, std::string path) {
    MainState& main = chooser.main;
    const bool gedcom = IsGedcomExport(chooser);
    // Only new family files are kept off removable media; an export may go there.
    if (chooser.purpose != FilePurpose::Export && !main.may_use_removable && File_IsInRemovableMedia(path)) {
        MsgBox_Warning(chooser.window, 180);
        return false;
    }
    if (gedcom && !File_CheckExt(path, Label(327))) Error(125);
    // A GEDCOM path with another extension is refused, while a family file has its own appended:
    // "tree.old" keeps that name and gets the extension behind it. This comes before MayReplace,
    // which must look at the final name.
    if (!gedcom && !File_CheckExt(path, Main_FamilyExtension())) path += "." + Main_FamilyExtension();
    if (!MayReplace(chooser, path)) return false;

    const auto make = [&](const auto& how) { chooser.opened = MakeFamilyFile(chooser.window, path, how); };
    switch (chooser.purpose) {
        case FilePurpose::Export:
            return gedcom ? Ged_ExportWithUser(chooser.window, *main.app.file, path) : CopyWholeFile(main, path);
        case FilePurpose::NameBackup:
        case FilePurpose::NameCopy: make([&](const std::string& work_path) { MakeCopy(work_path, chooser.source); }); break;
        case FilePurpose::NameGedcom: {
            GedcomResult result;
            make([&](const std::string& work_path) { result = MakeFromGedcom(chooser.window, work_path, path, chooser.source); });
            // The report is called after this function has returned, so it holds copies of path
            // and result. The source is named singly, since using chooser under [=] would copy the
            // whole chooser.
            chooser.report = [=, source = chooser.source](Window owner) { Ged_ShowResult(owner, source, path, result); };
            break;
        }
        default: make(MakeEmptyFile);
    }
    return true;
}

}  // namespace

bool Main_SaveChosen(FileChooser& chooser, std::string path) {
    MainState& main = chooser.main;
    // Noted beforehand, since a whole copy hands app.file itself to Db_CopyTo and it may be gone
    // afterwards.
    const bool had_file = main.app.file != nullptr;
    try {
        return Save(chooser, std::move(path));
    } catch (const ProgramError& error) {
        // Errors above level 5 go on to the caller; one of level 5 or less is cleared and becomes
        // a plain false.
        if (ErrorLevel(error.code()) > 5) throw;
        ErrorClear();
        // The family file itself can't be reached any more: its view mustn't stay.
        if (had_file && !main.app.file) Main_ShowView(main, EmptyView, {.check = false, .commit = false, .history = false});
        return false;
    }
}
