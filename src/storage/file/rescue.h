#pragma once
// An open family file outlasts what other programs do at its place: they move, delete or replace it, or write
// over it.

#include <string>
#include <vector>

#include "storage/family_file.h"

struct FileMove {
    std::string from, to;
    bool is_new;  // written anew, because another program took the old one away
};

// Whoever keeps files open for long has one of these for them. It outlives the files.
struct FileGuard {
    std::string folder;           // for a file whose own folder is gone, too
    std::vector<FileMove> moves;  // what became of the files, in order: the user has to know
    bool is_copying = false;      // Db_ContinueCopy has more to do
};

// From here on the file has a copy that nobody else can reach, so that nothing is lost when another program
// writes over it.
void Db_Guard(FamilyFile& file, FileGuard& guard);
// Small families are copied at once. The copy of a large one takes a while: call this again and again.
void Db_ContinueCopy(FamilyFile& file);

// Does its path still lead to the open file, and to nothing that another program wrote over it? Others may
// also move, delete or replace it.
bool Db_IsInPlace(const FamilyFile& file);
// No name leads to it any longer: all of it is gone when it is closed, unless Db_Rescue writes it anew.
bool Db_IsDeleted(const FamilyFile& file);

// What is saved in a file that has lost its place would be gone when it is closed. So each commit begins with
// this, and whoever keeps a file open for long calls it now and then, whatever else goes on.
//
// A file that the user has moved is followed (file.path); a copy that he puts where it was takes over from
// it. Another file is written anew beside its place, or in the guard's folder when its own is gone, and that
// one is open from then on, with all that isn't committed yet. One in which the user has changed nothing may
// stay lost, unless it was deleted and none took its place, or the caller needs it. On an error, such as a
// full disk, all is as before.
StgResult Db_Rescue(FamilyFile& file, bool also_unchanged = false);
// Its drive is full, and nobody can be asked: goes on in a new file in that folder, with all that isn't
// committed yet.
StgResult Db_GoOnIn(FamilyFile& file, const std::string& folder);
