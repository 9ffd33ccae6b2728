#include "search/location/place_text.h"

#include <algorithm>
#include <span>

#include "platform/base/text/locale.h"

namespace {

constexpr std::size_t kLongestText = 512;

using Words = std::span<const std::u16string_view>;
constexpr std::u16string_view kSmallWords[] = {
    // where
    u"of", u"near", u"nr", u"in", u"at", u"by", u"on", u"from", u"the", u"or", u"and", u"bei", u"now",
    // what happened there, and how sure it is
    u"b", u"born", u"d", u"died", u"bur", u"buried", u"about", u"perhaps", u"prob", u"probably",
    // what it is
    u"area", u"borough", u"canton", u"city", u"co", u"county", u"district", u"gemeente", u"gemeinde",
    u"gmina", u"kirchspiel", u"kanton", u"kommun", u"kommune", u"kraj", u"kreis", u"lan", u"maakunta",
    u"municipality", u"parish", u"province", u"region", u"socken", u"sogn", u"stadt", u"state", u"town",
    u"township", u"twp", u"village",
    // which part of it
    u"downtown", u"grand", u"greater", u"lower", u"upper"};
constexpr std::u16string_view kJoiningWords[] = {
    u"a",   u"am",  u"an", u"auf", u"da",  u"das",  u"de",  u"del", u"della", u"der",
    u"des", u"di",  u"do", u"du",  u"en",  u"i",    u"im",  u"la",  u"le",    u"les",
    u"lez", u"nad", u"ob", u"op",  u"pod", u"sous", u"sul", u"sur", u"under", u"upon"};
constexpr std::u16string_view kDirections[] = {u"north",   u"south", u"east", u"west",
                                               u"central", u"inner", u"outer"};
constexpr std::u16string_view kShipWords[] = {u"aboard", u"board", u"bord",    u"dampfer",   u"hms",
                                              u"ms",     u"mv",    u"rms",     u"schiff",    u"ship",
                                              u"sms",    u"ss",    u"steamer", u"steamship", u"uss"};

bool IsOneOf(Words list, std::u16string_view key) { return std::ranges::find(list, key) != list.end(); }

// "d'Aveyron", "Dell'Arena"; but "O'Fallon" is a name.
bool HasArticle(const PlaceWord& word) {
    const std::size_t apostrophe = word.text.find_first_of(u"'’");
    return apostrophe != word.text.npos && apostrophe + 2 < word.text.size() && word.key[0] != u'o';
}

}  // namespace

PlaceText::PlaceText(std::u16string_view text, bool case_tells)
    : words_(PlaceWords_Split(text.substr(0, kLongestText), kMostWords)) {
    unsigned part = 0;
    for (const PlaceWord& word : words_) {
        Role& role = roles_.emplace_back(part);
        // "OR" and "IN" are states.
        const bool initials =
            case_tells && word.text.size() == 2 && PlaceKey_Capitals({&word, 1}) == PlaceCapitals::All;
        const bool listed = !initials && IsOneOf(kSmallWords, word.key);
        role.lower = case_tells && word.text == String_Convert(word.text, CharLower);
        role.small = listed || role.lower || word.text.size() == 1;
        role.joins =
            !listed && !initials && (role.lower || IsOneOf(kJoiningWords, word.key) || HasArticle(word));
        role.direction =
            word.text.size() == 2 || std::ranges::any_of(kDirections, [&](std::u16string_view start) {
                return word.key.starts_with(start);
            });
        part += word.ends_part;
    }
}

std::pair<std::size_t, std::size_t> PlaceText::PartAround(std::size_t word) const {
    const auto part = std::ranges::equal_range(roles_, roles_[word].part, {}, &Role::part);
    return {part.begin() - roles_.begin(), part.end() - roles_.begin()};
}

bool PlaceText::AreSmall(std::size_t from, std::size_t to) const {
    return std::all_of(roles_.begin() + from, roles_.begin() + to,
                       [](const Role& role) { return role.small; });
}

bool PlaceText::MakesAnother(std::size_t word) const {
    if (!roles_[word].joins) return false;
    const std::size_t end = PartAround(word).second;
    while (word < end && (roles_[word].lower || words_[word].text.size() < 3)) ++word;
    return word < end;
}

bool PlaceText::IsShip(std::size_t from, std::size_t to) const {
    std::u16string initials;
    for (std::size_t word = from; word + 1 < to; ++word) {
        const std::u16string& key = words_[word].key;
        initials = key.size() == 1 ? initials + key : key;
        if (IsOneOf(kShipWords, initials)) return true;
        if (key.size() > 1 && !roles_[word].small) return false;
    }
    return false;
}
