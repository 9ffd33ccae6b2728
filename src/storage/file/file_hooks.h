#pragma once
// Other modules take part in a family file's life through one table of functions, filled in at start-up: the
// storage knows when something happens, the module what to do. A module that isn't there is passed over, so
// the storage also runs alone.

#include <functional>

#include "storage/family_file.h"

// Who takes part. They run in this order, at every event.
enum class FileModule {
    Objects,      // object store
    FactLabels,   // fact labels with their defaults
    Preferences,  // the file's preferences
    Journal,      // the research journal
    NameSearch,
    Groups,   // groups of individuals
    Styles,   // permanent styles and their defaults
    Indexes,  // name, birth-date and source index
    Repairs,  // one-time repairs of older files, when indexes and styles are in order
    Books,
    WordLists,  // Fastfields
    Views,      // views parked in the file
    Pictures,   // open pictures and objects
    Count
};

struct NewFile {
    int version = CurrentFormatVersion;  // format that the file will be written as in the end, 28 to 33
    bool full = true;  // false: only the bare file, without groups, fact labels, styles and books
};

struct OpenedFile {
    int version = 0;              // format on disk, before the upgrade
    bool unclean = false;         // it wasn't closed properly
    bool rebuild_styles = false;  // the user asked for a repair
    // In a repair: whether to convert what the format of that version held in another form. None: all of it.
    std::function<bool(int version)> converts = {};
    bool read_only = false;  // even when it could be written: not a byte of it changes
    bool cut_short = false;  // the user wants what is left of a file whose end is missing
};

// What became of a file's records when people were copied into another file. The maps give 0 for a record
// that wasn't copied; they hold good while both files are open.
struct CopiedPeople {
    int version = CurrentFormatVersion;  // format that the target will be written as
    bool appending = false;              // the target has people of its own
    std::function<RecordNo(RecordNo)> individuals, marriages, attachments;
    RecordNo first_individual = 0;  // in the target, where the copies follow one another; 0 without any
    bool research = false;          // the research journal and the name search's report come along
};

// Each may be left out. What `create` and `open` change is committed afterwards.
struct FileHooks {
    void (*create)(FamilyFile&, const NewFile&) = nullptr;
    void (*open)(FamilyFile&, const OpenedFile&) = nullptr;
    // Before the pages are written, at every commit of a writable file, also when nothing is pending. The
    // undo state tells whether the pending changes are kept (changed, redone) or were given up (undone). May
    // change pages. After a commit that failed it runs again, and finds what it did the first time.
    void (*commit)(FamilyFile&) = nullptr;
    // After pages and header have been switched to the older or newer version. Forget what was read from
    // them, and switch what isn't kept in pages. Mustn't change pages.
    void (*undo)(FamilyFile&) = nullptr;
    void (*redo)(FamilyFile&) = nullptr;
    // The undone action is given up, because something else is changed or committed: remove what it left
    // beside the pages. Mustn't change pages.
    void (*give_up)(FamilyFile&) = nullptr;
    // Before the last commit of a file that is being closed: save what is still in memory.
    void (*close)(FamilyFile&) = nullptr;
    // The container is about to be closed, for good or while the file is copied: close the streams held open
    // in it. Mustn't raise.
    void (*release)(FamilyFile&) = nullptr;
    // People were copied into another file: copy what the module keeps about them.
    void (*copy)(const FamilyFile& source, FamilyFile& target, const CopiedPeople&) = nullptr;
};

void File_SetHooks(FileModule module, const FileHooks& hooks);

void File_RunCreate(FamilyFile& file, const NewFile& how);
void File_RunOpen(FamilyFile& file, const OpenedFile& how);
void File_RunCommit(FamilyFile& file);
void File_RunUndo(FamilyFile& file);
void File_RunRedo(FamilyFile& file);
void File_RunGiveUp(FamilyFile& file);
void File_RunClose(FamilyFile& file);
void File_RunRelease(FamilyFile& file);
void File_RunCopy(const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied);
void File_RunCopy(FileModule only, const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied);
