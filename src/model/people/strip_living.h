#pragma once
// Takes away what is known of people who may be living. Who they are, the caller decides, and for everybody
// before he begins: judging somebody needs the dates of his relatives.
//
// What was taken away can still be read in the file's bytes. Hand out only a fresh copy of it.

#include "storage/family_file.h"

inline constexpr int MarriagePrivate = 7;  // a kind of marriage

class LivingStripper {
  public:
    explicit LivingStripper(FamilyFile& file) : file_(file) {}

    // Leaves name, sex and family links, and "Private" as the date of birth. The marriages go the same way. Of
    // several parents' families the first is left; one that has nobody else is deleted. The partners lose their
    // addresses.
    void Individual(RecordNo individual) const;
    void Marriage(RecordNo marriage) const;  // leaves its members, and "Private" as kind and date
    // Deletes the master sources that nobody cites any longer, or ever did: their titles tell of the living,
    // too.
    void Finish() const;

  private:
    FamilyFile& file_;
};
