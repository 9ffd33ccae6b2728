/*
 * Looks up given names in lists that are read from a text file on the first call and kept. A list
 * holds either the forms of one name, for one sex or both, or unrelated names that only help to
 * tell given names from other words. The word asked for is put in capitals but the lists stay as
 * read, so Name_Equivalents finds only entries written in capitals.
 */
#include "model/names/name_equivalents.h"

#include <algorithm>
#include <array>
#include <set>
#include <sstream>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr char OnlyGiven = '-', AlsoSurnames = '+';  // lists of names that have nothing to do with each other
struct NameList {
    char sex;  // M, F, U for both, or one of these
    std::vector<std::u16string> names;

    bool HasEquivalents() const { return sex != OnlyGiven && sex != AlsoSurnames; }
};

const std::vector<NameList>& Lists() {
    static const std::vector<NameList> lists = [] {
        std::vector<NameList> all;
        std::istringstream text(Resource_ReadFile("data/given_names.txt").value_or(""));
        for (std::string line; std::getline(text, line);) {
            // The sex, a separator and one letter make 3 characters. "M WILLIAM WM" gives the sex
            // M and two names.
            if (line.size() < 3 || line[0] == '#') continue;
            NameList list{line[0], {}};
            std::istringstream words(line.substr(2));
            for (std::string word; words >> word;) list.names.push_back(ToUtf16(word));
            all.push_back(std::move(list));
        }
        return all;
    }();
    return lists;
}

bool Fits(const NameList& list, Sex sex) {
    // For an F list and a woman both comparisons are false, and so equal.
    return list.sex == 'U' || sex == SexUnknown || (list.sex == 'M') == (sex == SexMale);
}

}  // namespace

std::vector<std::u16string> Name_Equivalents(std::u16string_view name, Sex sex, bool initial) {
    const std::u16string key = String_Convert(name, CharUpper);
    std::vector<std::u16string> found;
    // Goes in first, so a list that holds the same letter doesn't add it again.
    if (initial && !key.empty() && (Char_Type(key[0]) & CharIsLetter)) found.push_back(key.substr(0, 1));
    for (const NameList& list : Lists()) {
        if (!list.HasEquivalents() || !Fits(list, sex) ||
            std::ranges::find(list.names, key) == list.names.end())
            continue;
        for (const std::u16string& other : list.names)
            if (other != key && std::ranges::find(found, other) == found.end()) found.push_back(other);
    }
    return found;
}

std::vector<std::u16string> Name_ListGivenNames() {
    std::vector<std::u16string> names;
    for (const NameList& list : Lists()) names.insert(names.end(), list.names.begin(), list.names.end());
    return names;
}

bool Name_IsGivenName(std::u16string_view word, bool may_be_surname) {
    constexpr std::size_t longest_doubtful = 3;
    static const auto names = [] {
        std::array<std::set<std::u16string>, 2> all;  // surnames, too; others
        // Of "M ALBERT AL BERT", AL is left out as too short. A short name stays if it leads its
        // list or the list has no equivalents.
        for (const NameList& list : Lists())
            for (const std::u16string& name : list.names)
                if (!list.HasEquivalents() || name.size() > longest_doubtful || name == list.names.front())
                    all[list.sex != AlsoSurnames].insert(name);
        return all;
    }();
    const std::u16string key = String_Convert(word, CharUpper);
    // A name that is also a surname still counts without may_be_surname if another list brought it
    // into the second set.
    return names[1].contains(key) || names[1].contains(std::u16string(word)) ||
           (may_be_surname && names[0].contains(key));
}
