#pragma once
// Takes away what is known of people who may be living. Who they are, the caller decides, and for everybody
// before he begins: judging somebody needs the dates of his relatives.
//
// What was taken away can still be read in the file's bytes. Hand out only a fresh copy of it.

#include <optional>

#include "storage/family_file.h"

// Whose birth or death is marked "Private" is hidden like the living.
bool Ind_IsMarkedPrivate(const FamilyFile& file, RecordNo individual);

class LivingStripper {
  public:
    explicit LivingStripper(FamilyFile& file) : file_(file) {}

    // Leaves name, sex and family links, and "Private" as the date of birth. The marriages go the same way.
    // Of several parents' families the first is left; one that has nobody else is deleted. The partners lose
    // what tells where they lived since the wedding.
    void Individual(RecordNo individual) const;
    void Marriage(RecordNo marriage) const;  // leaves its members, and "Private" as kind and date
    // Where a dead husband lived the widow may live still: what tells where he did since the wedding, or all
    // of it where no year of the wedding is known.
    void Home(RecordNo individual, std::optional<int> since) const;
    // Of everybody else what the user marked "Private": marriages by their kind, status or a date, other
    // facts by a date. One occurrence that is marked stands for all of its fact.
    void Marked() const;
    // Deletes the master sources that nobody cites any longer, or ever did: their titles tell of the living,
    // too.
    void Finish() const;

  private:
    FamilyFile& file_;
};
