#pragma once
// The names of a file's people and couples as views show them. name_format.h has the styles.

#include <string>

#include "model/names/name_format.h"
#include "storage/family_file.h"

enum class AkaUse {
    None,
    Instead,  // the alternate name in place of the name, for who has one
    Within,   // in quotes: John "Jack" Smith
};
struct NameOptions {
    int style = NameFull;
    AkaUse aka = AkaUse::None;
    bool married = false;      // a wife bears her husband's surname, as far as she chose to
    bool title = false;        // the person's own, else "Mr." and the like
    bool placeholder = false;  // "(no name)" in place of nothing
    int occurrence = 0;        // of a single person's names
};
// With a person: that one's name within the marriage, which may be 0. Without: the names of the couple.
std::u16string Rec_CoupleName(const FamilyFile& file, RecordNo marriage, RecordNo person,
                              const NameOptions& options);
// Never empty. `aka`: the alternate name when there is one.
std::u16string Rec_IndName(const FamilyFile& file, RecordNo individual, int style, bool aka = false);
// The name under which a married woman is known; her own for everybody else.
NameValue Name_MarriedName(const FamilyFile& file, RecordNo individual);
