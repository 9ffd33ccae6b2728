// A made-up family of which is known who lives, written down as people do: many dates are missing, and some
// years are slips of the finger.

#include <map>
#include <random>

#include "model/kin/life_estimate.h"
#include "model/model_test.h"

namespace {

constexpr int now = 2026;

// Keeps two accounts of the same people: `people` holds the true years, while the file gets only
// what Typed makes of them. The test asks the estimator about the file and judges it by the true
// years.
class Village {
  public:
    explicit Village(FamilyFile& file) : file_(file) {}

    struct Villager {
        // A death after `now` means that he lives; the year after it is the default.
        int born = 0, died = now + 1;
    };
    std::map<RecordNo, Villager> people;

    // A man with all his descendants, and those whom they wed.
    void Settle() {
        std::vector<RecordNo> unwed = {Born(SexMale, Between(1740, 1900))};
        while (!unwed.empty()) {
            const RecordNo one = unwed.back();
            unwed.pop_back();
            const bool is_man = Ind_GetSex(file_, one) == SexMale;
            const int wed = people[one].born + Between(is_man ? 21 : 18, is_man ? 38 : 32);
            // No wedding after his death or in the future, and one in five stays single.
            if (wed > std::min(people[one].died, now) || Happens(20)) continue;
            // The husband is the elder by up to 8 years. Passing `wed` keeps the partner from
            // dying before the wedding.
            const RecordNo partner =
                Born(is_man ? SexFemale : SexMale, people[one].born + Between(0, 8) * (is_man ? 1 : -1), wed);
            const RecordNo marriage = Rec_NewMrg(file_), wife = is_man ? partner : one;
            Rec_AddMarriage(file_, one, marriage, is_man);
            Rec_AddMarriage(file_, partner, marriage, !is_man);
            Mrg_SetFactDate(file_, marriage, MRG_DATE_0, Typed(wed));
            const int last = std::min({people[one].died, people[partner].died, people[wife].born + 43, now});
            int children = Between(0, wed < 1900 ? 7 : wed < 1960 ? 4 : 2);
            for (int born = wed + Between(0, 2); children-- > 0 && born <= last; born += Between(1, 4)) {
                unwed.push_back(Born(Happens(50) ? SexMale : SexFemale, born));
                Rec_AddChild(file_, unwed.back(), {marriage});
            }
        }
    }

  private:
    int Between(int first, int last) {
        // Both ends can come up, and `last` must not be less than `first`. Taking the remainder
        // gives the same numbers with every standard library, which the standard's distributions
        // do not promise.
        return first + static_cast<int>(random_() % static_cast<unsigned>(last - first + 1));
    }
    bool Happens(int percent) { return Between(1, 100) <= percent; }

    // `seen`: a year in which he lives.
    RecordNo Born(Sex sex, int born, int seen = 0) {
        const bool dies_young = Happens(born < 1900 ? 25 : born < 1950 ? 8 : 1);
        const int age = dies_young ? Between(0, 9) : Happens(20) ? Between(20, 60) : Between(60, 97);
        const RecordNo n = Rec_NewInd(file_, sex);
        people[n] = {born, std::max(born + age, seen)};
        Ind_SetFactDate(file_, n, IND_DATE_0, Typed(born));
        if (people[n].died <= now) Ind_SetFactDate(file_, n, IND_DATE_1, Typed(people[n].died));
        return n;
    }

    DateValue Typed(int year) {
        constexpr int known = 60, mistyped = 3;  // percent
        if (!Happens(known)) return DateEmpty;
        if (Happens(mistyped)) {
            // For 1873 and the digit 5 the slips are 1773, 1875, 1853 and 1837: a wrong century, a
            // wrong last digit, a wrong decade, and the last two digits swapped.
            const int century = year / 100 * 100, digit = Between(0, 9);
            const int slips[] = {year - 100, year / 10 * 10 + digit, century + digit * 10 + year % 10,
                                 century + year % 10 * 10 + year / 10 % 10};
            year = slips[Between(0, 3)];
        }
        return DateSet(year, 0, 0, DatePlain);
    }

    FamilyFile& file_;
    std::mt19937 random_{7};  // the same family every time
};

using MistypedYears = ModelTest;

TEST_F(MistypedYears, MakeNobodyDeadWhoLives) {
    Undo_BeginAction(*file, 0);
    Village village(*file);
    while (village.people.size() < 3000) village.Settle();
    const LifeEstimator estimator = Est_LoadTables();
    int long_dead = 0, hidden = 0;
    for (const auto& [n, one] : village.people) {
        const bool may_live = Est_MayBeLiving(estimator, *file, n, DateSet(now, 0, 0, DatePlain));
        // Holds for each living person without exception, whatever slips stand in his own dates or
        // his relatives'.
        if (one.died > now) EXPECT_TRUE(may_live) << n << ", born in " << one.born;
        // Who was born less than YearsOfDoubt ago, or exactly so long, is not counted among the
        // long dead.
        if (one.born >= now - YearsOfDoubt) continue;
        ++long_dead;
        hidden += may_live;
    }
    EXPECT_LT(hidden, long_dead / 20) << "who is in doubt is hidden, but few are";
}

}  // namespace
