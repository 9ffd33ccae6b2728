#pragma once
// The package of a contribution, a book or a home page: a backup of a fresh copy of the family file. So it
// holds nothing that was deleted, nor the research journal, nor what searches found. The family file itself
// is only read.

#include <optional>
#include <string>
#include <vector>

#include "model/user_info.h"
#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

inline constexpr const char* PackageName = "CMV.FBC";

// A home page gets its people with what belongs to them, the user's name, and nothing else of the file.
struct HomePagePeople {
    std::optional<std::vector<RecordNo>> chosen = {};  // else everybody
    bool hide_living = true;
};

struct PackageContents {
    std::optional<HomePagePeople> home_page = {};  // else the whole file
    // In place of the file's user, whom a read-only file can't change.
    std::optional<UserInfo> contributor = {};
};

// Under the progress box; uses the work marks. False: it failed or was stopped, and the user has read why.
// Nothing is left of it then.
bool Package_Write(FamilyFile& file, const PackageContents& contents, const std::string& path);

// Takes back what is open in other programs, writes the package in the run's private folder, uploads it as
// that kind and removes it. True when the server has taken it.
bool Package_Send(Window owner, FamilyFile& file, const PackageContents& contents, int kind);
