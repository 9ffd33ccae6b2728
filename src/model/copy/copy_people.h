#pragma once
// Copies people into another family file: a choice of them into a new file, all of them into an older format,
// or those of one file to the end of another.

#include "storage/family_file.h"
#include "storage/file/file_hooks.h"
#include "texts/shared.h"

struct CopyPeople {
    int version = CurrentFormatVersion;  // that the target was made for and will be closed as, 28 to 33
    int label = Text::CopyingPeople;     // of the progress box
    bool appending = false;              // the target has people of its own
    bool whole_file = true;              // with the books and whatever else belongs to no single person
    bool preferences = false;  // with the preferences and the settings of all views; only for a new file
    // With the research journal and the name search's report, where the target is a new file of today's
    // format. Off for whatever is given to strangers.
    bool research = true;
};

// Copies the individuals with the work mark IND_TEMP_1, with their data, notes, pictures and sources, and the
// marriages that have at least two of them as members. Formats 28 and 29 get everybody instead. Where
// everybody goes into a new file, all keep their numbers, also those that the program gives as reference
// numbers. The answer tells the records' numbers in the target. After an error the target is of no use:
// delete it.
CopiedPeople Db_CopyMarked(const FamilyFile& source, FamilyFile& target, const CopyPeople& how = {});

// The same into a new file that others will get, with the preferences. Only what is known to be harmless goes
// along: words typed before, the research journal and what searches found stay behind, and of pictures all
// that isn't shown.
struct CopyForOthers {
    int version = CurrentFormatVersion;
    int label = Text::CopyingPeople;
    // Without books, saved views and the settings of views, whose texts and pictures may tell of anybody, and
    // without the user's name.
    bool people_alone = false;
};
CopiedPeople Db_CopyForOthers(const FamilyFile& source, FamilyFile& target, const CopyForOthers& how = {});

// What a copy in an older format can't hold, beside the facts that the user leaves out himself.
struct OldFormatLosses {
    long long journal_items = 0;  // the user's own
    // Only in formats 28 and 29:
    long long names_with_sources = 0;
    long long dates = 0;  // a range becomes "about" its first year
    long long views = 0;  // books and saved views
};
OldFormatLosses Db_FindLosses(const FamilyFile& file, int version);

void Db_MarkEverybody(FamilyFile& file);
// Gives a new file everybody and everything, one record after the other. The work marks of `source` are used
// for it.
void Db_CopyEverybody(FamilyFile& source, FamilyFile& target);
