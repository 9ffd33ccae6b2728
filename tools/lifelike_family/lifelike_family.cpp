#include "lifelike_family/lifelike_family.h"

#include <algorithm>
#include <array>
#include <random>
#include <vector>

namespace {

// With 6000 people these give 11 surnames for strangers (6000 / 550 + 1), 4 villages and 301
// sources.
constexpr int kPeopleOfSurname = 550, kPeopleOfVillage = 2000, kPeopleOfSource = 20;
// The first generation gets one newcomer for every 60 people wanted, and two more: 102 for 6000.
constexpr int kFoundersPart = 60, kFirstYear = 1620, kGeneration = 30;

// The earlier a name stands, the more often it is drawn. The lists of men and women must stay
// equally long, as WritePerson binds one reference to either.
constexpr std::array kMen = {"John",    "William", "Thomas", "James", "George", "Henry",
                             "Robert",  "Joseph",  "Samuel", "David", "Peter",  "Edward",
                             "Charles", "Richard", "Daniel", "Ole",   "Hans",   "Nils",
                             "Lars",    "Anders",  "Jacob",  "Simon", "Martin", "Elias"};
constexpr std::array kWomen = {"Mary",  "Anna",   "Elizabeth", "Sarah",  "Margaret", "Jane",
                               "Ann",   "Martha", "Catherine", "Ellen",  "Hannah",   "Alice",
                               "Maren", "Karen",  "Ingeborg",  "Marit",  "Johanna",  "Susan",
                               "Ruth",  "Emma",   "Charlotte", "Louisa", "Berit",    "Dorothea"};
// Surname has the sizes of the next three lists built into its arithmetic: 16, 8 and 10.
constexpr std::array kStarts = {"Hal", "Ber",  "Mor", "Lin", "Tor", "Wil", "San",  "Gar",
                                "Nor", "Fjel", "Kir", "Ros", "Dal", "Ash", "Brom", "Stav"};
constexpr std::array kMiddles = {"", "der", "ing", "ver", "le", "mar", "o", "den"};
constexpr std::array kEnds = {"sen", "ton", "land", "by", "well", "stad", "man", "wood", "rud", "field"};
// The space at the end parts the sentences, and WriteNote overwrites the last one of a line. It
// also counts on there being six.
constexpr std::array kSentences = {"Came over the sea as a child and never spoke of it. ",
                                   "The farm was sold after the second bad harvest. ",
                                   "Confirmed in the old church, with three cousins. ",
                                   "According to the census he could read, not write. ",
                                   "Letters of that time are kept by a granddaughter. ",
                                   "The register is damaged by water on this page. "};

// The year is that of birth. Strangers keep -1 as parents; marriages holds indexes into couples_.
struct Person {
    bool female;
    int year, surname, village;
    int parents = -1;  // a couple
    std::vector<int> marriages = {};
};
// The year is that of the wedding; the people are indexes into people_.
struct Couple {
    int husband, wife, year;
    std::vector<int> children = {};
};

class Maker {
  public:
    explicit Maker(int people) : wanted_(people) {
        std::vector<int> generation;
        // At least two newcomers join each round, so the loop ends even if no children are born.
        for (int year = kFirstYear; Size() < wanted_; year += kGeneration) {
            const int newcomers = year == kFirstYear ? wanted_ / kFoundersPart + 2 : 2;
            for (int i = 0; i < newcomers; ++i)
                generation.push_back(AddStranger(i % 2, year, Below(Villages())));
            // Only the children go on; whoever stayed single is not offered again.
            generation = Marry(generation);
        }
        // Marry founds no family once wanted_ is reached, so nobody past that index belongs to a
        // couple and no reference is left hanging.
        people_.erase(people_.begin() + wanted_, people_.end());  // newcomers without a family
    }

    std::string Write() {
        std::string file = "0 HEAD\n1 CHAR UTF-8\n";
        for (int i = 0; i < wanted_; ++i) WritePerson(file, i);
        for (int i = 0; i < std::ssize(couples_); ++i) WriteCouple(file, i);
        // The registers go round the villages before the next volume begins: with 3 villages,
        // source 7 is volume 3 of village 1.
        for (int i = 0; i < Sources(); ++i)
            file += "0 @S" + std::to_string(i) + "@ SOUR\n1 TITL Parish register of " +
                    Village(i % Villages()) + ", volume " + std::to_string(i / Villages() + 1) +
                    "\n1 AUTH The parish\n";
        return file + "0 TRLR\n";
    }

  private:
    // The limit must be above zero; that is why the counts of villages, sources and surnames all
    // add 1.
    int Below(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(limit)); }
    bool Chance(int percent) { return Below(100) < percent; }
    // The first ones are the most frequent.
    int Frequent(int limit) { return std::min(Below(limit), Below(limit)); }
    int Size() const { return static_cast<int>(people_.size()); }
    int Villages() const { return wanted_ / kPeopleOfVillage + 1; }
    int Sources() const { return wanted_ / kPeopleOfSource + 1; }

    int AddStranger(bool female, int year, int village) {
        people_.push_back({female, year + Below(10), Frequent(wanted_ / kPeopleOfSurname + 1), village});
        return Size() - 1;
    }

    // -> their children. Men look for a wife in their village; a fifth of them bring one from far away.
    std::vector<int> Marry(std::vector<int>& generation) {
        // Without this, men would choose in order of birth and brothers would follow one another.
        std::ranges::shuffle(generation, random_);
        std::vector<std::vector<int>> brides(Villages());
        for (const int i : generation)
            if (people_[i].female) brides[people_[i].village].push_back(i);
        std::vector<int> children;
        for (const int husband : generation) {
            // Tested before each wedding, as a bride from elsewhere adds a person too.
            if (people_[husband].female || Size() >= wanted_ || Chance(10)) continue;
            std::vector<int>& free = brides[people_[husband].village];
            const int parents = people_[husband].parents;
            // Sisters are passed over. A man without known parents takes the first woman who is
            // free.
            const auto bride = std::ranges::find_if(
                free, [&](int i) { return parents < 0 || people_[i].parents != parents; });
            if (Chance(20) || bride == free.end()) {
                AddFamily(husband, AddStranger(true, people_[husband].year, people_[husband].village),
                          children);
            } else {
                const int wife = *bride;
                // Each man comes up once and a bride leaves the list here, so nobody marries
                // twice.
                free.erase(bride);
                AddFamily(husband, wife, children);
            }
        }
        return children;
    }

    void AddFamily(int husband, int wife, std::vector<int>& generation) {
        // The husband is 22 to 29 years old at the wedding.
        const int couple = static_cast<int>(couples_.size()), year = people_[husband].year + 22 + Below(8);
        couples_.push_back({husband, wife, year});
        people_[husband].marriages.push_back(couple);
        people_[wife].marriages.push_back(couple);
        // None to six children, fewer where wanted_ is reached. They are born 1, 3, 5 years after
        // the wedding and so on.
        for (int i = 0, count = Below(7); i < count && Size() < wanted_; ++i) {
            const int village = Chance(5) ? Below(Villages()) : people_[husband].village;
            // Size() is the index that the child gets further down, so both lists must be filled
            // before people_ grows.
            couples_[couple].children.push_back(Size());
            generation.push_back(Size());
            people_.push_back({Chance(50), year + 1 + 2 * i, people_[husband].surname, village, couple});
        }
    }

    // Numbers that have nothing to do with each other for neighbours.
    static std::string Surname(int i) {
        // 1280 is 16 * 8 * 10, and 733 shares no factor with it, so the first 1280 numbers each
        // get a combination of their own. 1 gives n = 733: start 13, middle 5, end 5,
        // "Ashmarstad". From 1280 on a second name is joined: 1280 is "Halsen-Ashmarstad".
        const int n = i * 733 % 1280;
        return std::string(kStarts[n % 16]) + kMiddles[n / 16 % 8] + kEnds[n / 128] +
               (i < 1280 ? "" : "-" + Surname(i / 1280));
    }
    static std::string Village(int i) { return Surname(i + 600); }

    void WriteEvent(std::string& file, const char* tag, int year, int village) {
        static constexpr std::array months = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                              "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
        // Days stop at 28, so that each exists in every month.
        file += std::string("1 ") + tag + "\n2 DATE " +
                (Chance(15) ? "ABT " : std::to_string(1 + Below(28)) + " " + months[Below(12)] + " ") +
                std::to_string(year) + "\n2 PLAC " + Village(village) + ", Hordaland, Norway\n";
        if (Chance(50))
            file += "2 SOUR @S" + std::to_string(Below(Sources())) + "@\n3 PAGE " +
                    std::to_string(Below(400)) + "\n";
    }

    void WritePerson(std::string& file, int i) {
        const Person& person = people_[i];
        const auto& names = person.female ? kWomen : kMen;
        const int count = static_cast<int>(names.size());
        // The least of four draws: the first of 24 names comes up in about 16 of 100 cases, the
        // last hardly ever.
        const auto name = [&] { return names[std::min(Frequent(count), Frequent(count))]; };
        file += "0 @I" + std::to_string(i) + "@ INDI\n1 NAME " + name();
        if (Chance(30)) file += std::string(" ") + name();
        file += " /" + Surname(person.surname) + "/\n1 SEX " + (person.female ? "F" : "M") + "\n";
        // Birth and death hang on the same chance, so nobody has a death without a birth.
        if (!Chance(40)) {
            WriteEvent(file, "BIRT", person.year, person.village);
            if (Chance(70)) WriteEvent(file, "DEAT", person.year + 1 + Below(85), person.village);
        }
        if (Chance(15)) file += "1 OCCU Farmer\n";
        if (Chance(12)) WriteNote(file);
        // These links repeat from the person's side what WriteCouple says from the family's; both
        // come from AddFamily and must agree.
        if (person.parents >= 0) file += "1 FAMC @F" + std::to_string(person.parents) + "@\n";
        for (const int couple : person.marriages) file += "1 FAMS @F" + std::to_string(couple) + "@\n";
    }

    // Most are short, some fill pages.
    void WriteNote(std::string& file) {
        // From 1 to 50 lines. Nearly a quarter of the notes have just one, as a zero in either
        // draw is enough.
        const int lines = 1 + Below(8) * Below(8);
        for (int line = 0; line < lines; ++line) {
            file += line ? "2 CONT " : "1 NOTE ";
            for (int i = 0; i < 3; ++i) file += kSentences[Below(6)];
            file.back() = '\n';
        }
    }

    void WriteCouple(std::string& file, int i) {
        const Couple& couple = couples_[i];
        file += "0 @F" + std::to_string(i) + "@ FAM\n1 HUSB @I" + std::to_string(couple.husband) +
                "@\n1 WIFE @I" + std::to_string(couple.wife) + "@\n";
        for (const int child : couple.children) file += "1 CHIL @I" + std::to_string(child) + "@\n";
        if (Chance(60)) WriteEvent(file, "MARR", couple.year, people_[couple.husband].village);
    }

    const int wanted_;
    // One draw more or less, anywhere, changes everything that is drawn after it.
    std::mt19937 random_{1};
    std::vector<Person> people_;
    std::vector<Couple> couples_;
};

}  // namespace

std::string LifelikeFamily(int people) { return Maker(people).Write(); }
