#pragma once
// Makes one individual of two, and one marriage of each two that they have with the same partner. The
// survivor keeps its number and its preferred values, and gets all else that the other has. Runs inside the
// caller's action.

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "exchange/merge/match/pairs.h"
#include "model/kin/family_links.h"
#include "model/people/record_ref.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

// Of a field that only one of the two can keep, the value of the record that goes; of a fact, its first
// occurrence, which comes first with the survivor, too. For a TieConflict it is the relative, with TieField.
struct TakenField {
    RecordRef from;
    FIELDCODE field = FIELDCODE_NONE;
    bool operator==(const TakenField&) const = default;
};

// Their marriages with the same partner, or both without one: `second` is of the one who goes.
// Of a couple who married twice, the marriages that are alike belong together.
PairList Merge_FindSharedSpouses(const FamilyFile& file, RecordNo gone, RecordNo survivor);

// A parent or child of both, to whom they have different ties: by birth and by adoption, say.
struct TieConflict {
    RecordNo relative = 0;
    bool is_parent = false;
    int of_gone = ParentageNone, of_survivor = ParentageNone;
};
inline constexpr FIELDCODE TieField = IND_PARENTAGES_1;
std::vector<TieConflict> Merge_FindTieConflicts(const FamilyFile& file, RecordNo gone, RecordNo survivor);
// Whether merging them would give up a tie, or a value of a marriage. Other merges can bring that about.
bool Merge_LinksNeedChoice(const FamilyFile& file, RecordNo gone, RecordNo survivor);

class RecordMerger {
  public:
    explicit RecordMerger(FamilyFile& file);

    // Why the two can't be merged without loss, for the user. Empty when they can.
    std::u16string FindObstacle(RecordNo gone, RecordNo survivor) const;
    // Answers PairFlags.
    unsigned Merge_Individuals(RecordNo gone, RecordNo survivor, const std::vector<TakenField>& taken = {});

    // Who the individual is by now.
    RecordNo SurvivorOf(RecordNo individual) const;

    // Somebody has one father and one mother by birth. Where a merge brought a second one, the tie was left
    // unknown.
    struct DroppedTie {
        RecordNo child = 0, marriage = 0;
    };
    // Those that no later merge has settled.
    std::vector<DroppedTie> ListDroppedTies() const;

    RecordNo first_appended = 0;  // from here on people are too new for any view or group to know them
    std::u16string note_head;     // see Merge_Notes
    // Told before a record is deleted.
    std::function<void(RecordRef gone, RecordNo survivor)> on_replace;

  private:
    unsigned MergeContents(RecordRef gone, RecordRef survivor, const std::vector<TakenField>& taken);
    void MergeMarriages(const PairEntry& marriages, const PairEntry& people,
                        const std::vector<TakenField>& taken);
    void MoveParentFamilies(RecordNo gone, RecordNo survivor);
    int FindObstacleOfContents(RecordRef gone, RecordRef survivor) const;
    // Who copied a family without its mother has half a family. When another one has its partner, if any, and
    // all its children, the two are one. Answers that one, or 0.
    RecordNo FindFullerFamily(RecordNo family) const;
    void MergeLesserFamilies(std::vector<RecordNo> families);
    void Replace(RecordRef gone, RecordNo survivor, RecordNo individual);

    FamilyFile& file_;
    const int most_objects_;  // of a scrapbook
    std::unordered_map<RecordNo, RecordNo> survivors_;
    std::vector<std::pair<RecordNo, RecordNo>> dropped_;  // parent and child
};
