#pragma once
// How likely two individuals are one person: points for names, birth, relatives, death and the other fields.

#include <optional>
#include <unordered_map>
#include <vector>

#include "exchange/merge/match/pairs.h"
#include "exchange/merge/match/similar_names.h"
#include "model/kin/life_estimate.h"

// Why the relatives of two people don't line up. The report words each.
enum CheckCode {
    ChildCountsDiffer = 339,
    MarriageCountsDiffer,
    ParentCountsDiffer,
    ChildrenExclude,
    MarriagesExclude,
    ParentsExclude,
    ParentagesDiffer,
    ChildrenNotExact,
    MarriagesNotExact,
    ParentsNotExact,
};

DateValue Dup_EstimateDate(YearBounds years);
// Whether two different dates may mean the same birth: "about", "before" and "after" reach five years.
bool Dup_DatesOverlap(DateValue a, DateValue b);
// The years that Dup_DatesOverlap grants the date.
YearBounds Dup_YearsOf(DateValue date);
bool Dup_IsToTheDay(DateValue date);
// Not somebody and his own ancestor or partner.
bool Merge_MayMerge(const FamilyFile& file, RecordNo a, RecordNo b);

// Remembers names and estimated births, so it serves one search and the merges that follow.
class Matcher {
  public:
    // From `first_appended` on, people came from another file; 0 when there is only one.
    explicit Matcher(const FamilyFile& file, RecordNo first_appended = 0);

    struct Person {
        std::optional<SimilarNames::Key> name;  // always there
        Sex sex = SexUnknown;
        DateValue birth, death;
        bool estimated = false;
        std::optional<YearBounds> estimate;
    };
    const Person& Know(RecordNo individual);
    SimilarNames& Names() { return names_; }

    struct Result {
        MatchScore score;
        bool relatives_conflict = false;  // that alone excludes them
        bool differs = false;             // the two themselves, not only their relatives
        bool alike = false;               // nothing that is known of them or their relatives differs
    };
    Result Dup_ScorePair(RecordNo first, RecordNo second);
    // Relatives who hold the same place in the families of the two, under the same name or with the same
    // birth. Whatever else differs, they may be one person, too.
    PairList FindInSamePlace(RecordNo first, RecordNo second);
    // Only those who share it can match.
    std::u16string SurnameGroup(RecordNo individual);
    void ForgetName(RecordNo individual) { people_[individual].name.reset(); }  // it may have changed

    // For who has no birth date.
    std::optional<YearBounds> EstimateBirth(RecordNo individual);
    // Name or day of birth: without them nobody is merged for his own data alone.
    bool Merge_LacksMatchData(RecordNo individual);

    std::vector<CheckCode> Merge_ExplainPair(RecordNo a, RecordNo b);
    // Whom the code is about, on the side of a and of b: children, spouses, or families of parents.
    std::pair<RecordNo, RecordNo> Merge_FindRelativeForCode(RecordNo a, RecordNo b, CheckCode code);

  private:
    // One kind of relatives of two people.
    struct RelativeMatch {
        MatchScore score;
        bool same_count = false;
        bool parentages_differ = false;
        RecordNo of_a = 0, of_b = 0;  // the first that don't match exactly, else the first that do
    };
    struct Relatives {
        RelativeMatch parents, marriages, children;
        bool both_or_neither = false;  // have any
    };

    MatchScore ScoreNames(RecordNo first, RecordNo second);
    MatchScore ScoreBirth(RecordNo first, RecordNo second);
    // Born on a day that strangers hardly share. Where years were entered as "1 January 1850", that day tells
    // nothing.
    bool IsBornOnKnownDay(RecordNo individual);
    bool MayBeNamesakes(RecordNo first, RecordNo second);
    bool MayBeCertain(RecordNo first, RecordNo second);
    bool ShareKnownRelative(RecordNo first, RecordNo second);
    bool YearsFit(RecordNo a, RecordNo b);
    bool IsSamePerson(RecordNo a, RecordNo b);
    bool IsSimilarPerson(RecordNo a, RecordNo b);
    Relatives MatchRelatives(RecordNo a, RecordNo b);
    RelativeMatch MatchParents(RecordNo a, RecordNo b);
    RelativeMatch MatchMarriages(RecordNo a, RecordNo b);
    template <class Item, class Same, class Similar>
    static RelativeMatch MatchLists(const std::vector<Item>& a, const std::vector<Item>& b, Same same,
                                    Similar similar);

    const FamilyFile& file_;
    const RecordNo first_appended_;
    const std::size_t surname_letters_;  // that must agree
    SimilarNames names_;
    std::vector<Person> people_;
    std::optional<LifeEstimator> estimator_;
    std::optional<std::vector<int>> common_days_;  // months and days
};
