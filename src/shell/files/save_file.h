#pragma once
// New family files, copies and exports.

#include "shell/files/file_chooser_dialog.h"

// Writes the file that was named. What is there already is replaced only when the settings allow it and the
// user agrees, and only by a complete file. False: nothing has changed, and he may choose again.
bool Main_SaveChosen(FileChooser& chooser, std::string path);

// False after an error, which the user has read and which is cleared. Only those that end the program go on.
bool Main_Attempt(const std::function<bool()>& work);

// Makes a family file beside its place and moves it there when it is complete. After an error, which comes
// back here, all is as it was.
using FileMaker = std::function<void(const std::string& work_path)>;
void Main_PutInPlace(const std::string& path, const FileMaker& make);
void Main_MakeEmptyFile(const std::string& path);
// Opening the copy shows whether it is sound, and brings an older format up to date. `cut_short`: it may lack
// its end.
void Main_CopyFamilyFile(const std::string& path, const std::string& source, bool cut_short = false);

// For work that needs the open file on the disk, such as a copy of it. Nothing is painted meanwhile. A file
// that can't be opened again afterwards is put away with its view.
bool Main_LendFile(MainState& main, const std::function<bool(std::unique_ptr<FamilyFile>&)>& work);
