#pragma once
// Creates, opens, repairs and closes family files.

#include <memory>
#include <string>
#include <vector>

#include "storage/file/file_hooks.h"

// Before anything else of the storage.
void Db_Startup();

// A new family file. One that exists raises ErrorFileExists and is left alone.
std::unique_ptr<FamilyFile> Db_Create(const std::string& path);
// `full` false: only the bare file. `version`: the format that it will be written as in the end, 28 to 33.
std::unique_ptr<FamilyFile> Db_CreateVersion(const std::string& path, bool full, int version);

// The same for a file that is used only when it is finished and closed, such as a copy: it needs no more room
// on the way than in the end, and what a crash leaves of it is rubbish. Flush it before it takes another's
// place.
std::unique_ptr<FamilyFile> Db_CreateWork(const std::string& path, int version = CurrentFormatVersion);

// A file without write permission opens read-only: nothing in it changes. A refused or damaged file raises
// its error and is left as it was: ErrorForeignFile, ErrorNeedsNewerProgram, ErrorBadRecord,
// ErrorNewerFormat, ErrorFormatTooOld, ErrorBadHeader, ErrorFileHeld, ErrorNotOpened, ErrorNoFamilyFile,
// ErrorCutShort.
std::unique_ptr<FamilyFile> Db_Open(const std::string& path);

// The same, told what the user chose in a repair.
std::unique_ptr<FamilyFile> Db_OpenWith(const std::string& path, OpenedFile how);
// The repairing open, asked for with the ini switch "OpenDashNine": offers to write the container anew, else
// to leave out conversions of an older format, to make the settings of all views anew, and to copy everybody
// into a new file that takes the place of this one. None when it failed.
std::unique_ptr<FamilyFile> Db_Repair(const std::string& path);
// Copies everybody from one file into another, empty one. The model fills it in at start-up.
void Db_SetRebuild(void (*copy_everybody)(FamilyFile& from, FamilyFile& to));

// Commits and closes. When the commit fails, the error is raised and the file is still open. None is allowed.
// To give up what is pending, drop the handle: the file ends closed as it was last committed, and the next
// open adds what Undo_Save saved since.
void Db_Close(std::unique_ptr<FamilyFile>& file);

// Lets go of the file without committing, and yet closes it properly: it ends as it was committed last.
void Db_Abandon(FamilyFile& file) noexcept;

// Commits and lets go of the file on disk while the handle lives on, so that it can be copied; then takes
// hold again.
void Db_CloseStorage(FamilyFile& file);
void Db_ReopenStorage(FamilyFile& file);

// A copy that was made of an open file counts as closed from here on. False when it can't be used.
bool Db_CloseCopy(const std::string& path);

// The message with the file's unclean closes and format versions.
void Db_ShowFileInfo(const FamilyFile& file);
