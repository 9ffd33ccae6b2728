/*
 * Holds the word lists and the ages by which a tree is judged bogus. The constructor loads the
 * lists and tries them on sample words, so that a BogonRules that exists has lists that passed.
 * After that the methods are const and answer questions on a text, a name or a person, while
 * counting and reporting are left to the caller.
 */
#include "rpx/clean/bogon_rules.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "platform/base/resources/resource_file.h"
#include "rpx/base/tool_error.h"
#include "rpx/base/tool_texts.h"
#include "texts/labels.h"

namespace {

// In resources/data
constexpr const char *BadWordList = "bad_words.txt", *NameList = "fictional_names.txt",
                     *AnimalList = "animals.txt";
// A listed name with any other number is fictional whatever the year of birth, and a listed animal
// word with any other number does not count.
constexpr std::uint32_t Mythical = 1, Animal = 1;  // numbers in the lists
constexpr int FirstYearOfRecords = 1400;
constexpr std::size_t MostWordBytes = 512;

// A file that can't be read is treated like an empty one: both raise an error with the list's
// name.
WordSet LoadWordList(const std::string& name) {
    WordSet words(Resource_ReadFile("data/" + name).value_or(""));
    if (words.Count() == 0) Rpx_RaiseError(RPX_BOGON_INIT, name);
    return words;
}

// Spans of years don't count, so a date that was only estimated as a span can't make a parent too
// young.
bool HasYear(DateValue date) { return !DateIsRange(date) && !DateIsCMV(date) && DateGetYear(date) != 0; }

}  // namespace

BogonRules::BogonRules()
    : bad_words_(LoadWordList(BadWordList)),
      names_(LoadWordList(NameList)),
      animals_(LoadWordList(AnimalList)),
      youngest_mother_(Rpx_Setting(Name::MotherAgeKey, 13)),
      youngest_father_(Rpx_Setting(Name::FatherAgeKey, 14)) {
    // People edit the lists: one that has lost its sense would let everything pass.
    for (const char16_t* word : {u"FUCK", u"SHIT", u"CUNT", u"ASSHOLE", u"WHORE", u"SLUT", u"BULLSHIT"})
        if (FindWords(word).empty()) Rpx_RaiseError(RPX_BOGON_INVALID, BadWordList);
    // Tests the list both ways: two words it has to know, and three plain phrases for children it
    // must not take for animals.
    if (!HasAnimalWord(u"bitch") || !HasAnimalWord(u"sire") || HasAnimalWord(u"daughter 1") ||
        HasAnimalWord(u"son 2") || HasAnimalWord(u"child 3"))
        Rpx_RaiseError(RPX_BOGON_INVALID, AnimalList);
}

std::string BogonRules::FindWords(std::u16string_view text, bool first_only) const {
    std::vector<std::string> words;
    std::size_t bytes = 0;
    for (const WordSet::Match& match : bad_words_.Scan(text)) {
        // Each word counts with two more for the comma and blank between words. Words of 5 letters
        // count 7, so 73 of them fit (511), and the 74th ends the list.
        bytes += match.entry->word.size() + 2;
        if (bytes > MostWordBytes) break;
        words.push_back(ToUtf8(match.entry->word));
        if (first_only) break;
    }
    return words.empty() ? "" : Rpx_JoinList(words);
}

BogonFinding BogonRules::CheckName(std::u16string_view name, int birth_year) const {
    const WordSet::Entry* const entry = names_.Find(name);
    if (!entry) return BogonFinding::None;
    if (entry->number != Mythical) return BogonFinding::Fictional;
    // An unknown birth year is 0 and so counts as early: a listed mythical name gives Mythical
    // with 0 or 1399, but None with 1400.
    return birth_year < FirstYearOfRecords ? BogonFinding::Mythical : BogonFinding::None;
}

bool BogonRules::HasAnimalWord(std::u16string_view text) const {
    return std::ranges::any_of(animals_.Scan(text),
                               [](const auto& match) { return match.entry->number == Animal; });
}

bool BogonRules::IsTooYoungParent(const FamilyFile& file, RecordNo individual) const {
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    if (!HasYear(birth)) return false;
    // Whoever is not marked female, unknown sex included, is measured by the father's age.
    const long youngest = Ind_GetSex(file, individual) == SexFemale ? youngest_mother_ : youngest_father_;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual))
        for (const RecordNo child : Rec_GetChildren(file, marriage))
            if (const DateValue born = Ind_GetFactDate(file, child, IND_DATE_0);
                HasYear(born) && DateDeltaYears(birth, born) < youngest)
                return true;
    return false;
}
