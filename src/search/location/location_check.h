#pragma once
// The walk over the places of a group's facts: it finds each in the location database, counts those that it
// can't find, and has them corrected.

#include <functional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "model/people/record_ref.h"
#include "search/location/place_search.h"
#include "storage/indexes/groups.h"
#include "storage/records/field_code.h"

struct PlacedFact {
    RecordRef record;
    FIELDCODE code = FIELDCODE_NONE;  // of its date
    int occurrence = 0;
};

// A fact whose place isn't found, or is found several times.
struct LocQuestion {
    std::u16string name, caption, date, place;
    std::vector<std::u16string> candidates;  // none, or two and more
};
struct LocAnswer {
    enum Kind { Store, Skip, SkipAll /* with the same text */ } kind = Skip;
    std::u16string place = {};  // to store
};
// The user. To end the check, raise ErrorCancelled.
class LocQuestions {
  public:
    virtual ~LocQuestions() = default;
    virtual LocAnswer Ask(const LocQuestion& question) = 0;
    virtual bool ConfirmDelete() = 0;  // of a fact of which nothing would be left
};

struct LocTally {
    int checked = 0;  // facts with a place other than "?"
    int found = 0;
};

// Remembers what each text came to: keep it for as long as the same places are asked about.
class PlaceMemory {
  public:
    const PlaceResult& Find(const std::u16string& text);
    const std::u16string& Trim(const std::u16string& text);  // as LocDb_TrimPlace

  private:
    std::unordered_map<std::u16string, PlaceResult> found_;
    std::unordered_map<std::u16string, std::u16string> trimmed_;
};

class LocCheck {
  public:
    struct Wanted {
        FIELDCODE code = FIELDCODE_NONE;  // MRG_DATE_0 and MRG_DATE_1: whatever the marriage's kind or status
        bool all_occurrences = false;
    };
    using Report = std::function<void(const PlacedFact&, LocNode)>;

    LocCheck(FamilyFile& file, GroupNo group, std::vector<Wanted> facts, PlaceMemory& memory)
        : file_(file), group_(group), wanted_(std::move(facts)), memory_(memory) {}

    // Both show the progress box. A marriage counts once.
    LocTally Collect(const Report& report = {});
    void Correct(LocQuestions& user);

  private:
    enum class Next { Fact, SameAgain };
    using Visit = std::function<Next(const PlacedFact&, const std::u16string& place, const PlaceResult&)>;
    void Walk(int label, const Visit& visit);
    void WalkRecord(RecordRef record, const Visit& visit);
    LocQuestion QuestionAbout(const PlacedFact& fact, const std::u16string& place) const;
    void Store(const PlacedFact& fact, std::u16string place, LocQuestions& user);

    FamilyFile& file_;
    const GroupNo group_;
    const std::vector<Wanted> wanted_;
    PlaceMemory& memory_;
};
