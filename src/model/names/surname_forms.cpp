/*
 * Decides whether a child's surname fits the parents by rewriting endings and comparing the
 * results. One table pairs the endings of men's and women's surnames and is used in both
 * directions; the other turns a father's given name into the stem of a patronymic. A surname made
 * of one word from each parent is looked up in their full texts instead. Candidates are compared
 * without regard to capitals and accents, so they needn't be spelled exactly.
 */
#include "model/names/surname_forms.h"

#include <algorithm>
#include <utility>

#include "platform/base/text/locale.h"

namespace {

// How his surname ends, and how hers does.
constexpr std::pair<std::u16string_view, std::u16string_view> Endings[] = {
    // Polish, Czech, Slovak
    {u"ki", u"ka"},
    {u"ý", u"á"},
    {u"", u"ová"},
    {u"a", u"ová"},
    {u"ek", u"ková"},
    {u"ec", u"cová"},
    // Russian, Ukrainian, Bulgarian
    {u"ov", u"ova"},
    {u"ev", u"eva"},
    {u"in", u"ina"},
    {u"sky", u"skaya"},
    {u"skiy", u"skaya"},
    {u"skyi", u"ska"},
    {u"oy", u"aya"},
    {u"ов", u"ова"},
    {u"ев", u"ева"},
    {u"ёв", u"ёва"},
    {u"ин", u"ина"},
    {u"ий", u"ая"},
    {u"ый", u"ая"},
    {u"ой", u"ая"},
    {u"кий", u"ка"},
    // Lithuanian, Latvian
    {u"as", u"aitė"},
    {u"as", u"ienė"},
    {u"is", u"ytė"},
    {u"is", u"ienė"},
    {u"ys", u"ytė"},
    {u"ys", u"ienė"},
    {u"us", u"utė"},
    {u"us", u"ienė"},
    {u"ņš", u"ņa"},
    // Greek
    {u"poulos", u"poulou"},
    {u"akis", u"aki"},
    {u"idis", u"idou"},
    {u"πουλος", u"πούλου"},
    {u"άκης", u"άκη"},
    {u"ίδης", u"ίδου"},
};

// How a father's name ends, and what becomes of that before "son": Ole has Olsen, Árni has Árnason.
constexpr std::pair<std::u16string_view, std::u16string_view> Genitives[] = {
    {u"", u""},     {u"s", u""},  {u"e", u""},     {u"of", u""},    {u"ov", u""},   {u"uf", u""},
    {u"af", u""},   {u"av", u""}, {u"as", u""},    {u"nnes", u"n"}, {u"rik", u"r"}, {u"ur", u""},
    {u"ur", u"ar"}, {u"i", u"a"}, {u"inn", u"in"}, {u"ll", u"l"},
};

bool IsSame(std::u16string_view one, std::u16string_view other) {
    return Locale_StringCompare(one, other, IgnoreCaseAndAccents) == 0;
}

// "Hansen" and "Hansdatter" of Hans; but "Janusz" isn't Jan's.
bool IsMadeOf(std::u16string_view given, std::u16string_view surname) {
    constexpr std::u16string_view endings[] = {u"sen",     u"ssen",    u"son",     u"sson",     u"sdatter",
                                               u"sdotter", u"dóttir",  u"sdóttir", u"sdochter", u"datter",
                                               u"dotter",  u"dochter", u"sz",      u"szoon",    u"sdr"};
    // Very short names would match too many surnames by chance.
    if (given.size() < 3) return false;
    return std::ranges::any_of(Genitives, [&](const auto& genitive) {
        if (!given.ends_with(genitive.first)) return false;
        // Hans ends in "s", which leaves "Han", and with "sen" that makes "Hansen". Árni turns its
        // "i" into "a" and with "son" gives "Árnason".
        const std::u16string_view stem = given.substr(0, given.size() - genitive.first.size());
        return std::ranges::any_of(endings, [&](std::u16string_view ending) {
            return IsSame(std::u16string(stem).append(genitive.second).append(ending), surname);
        });
    });
}

// Behind the first word.
bool HasFurtherName(const NameValue& name, std::u16string_view word) {
    // The blank at the end lets the last word match too, while the one asked for before the word
    // shuts out the first, which is the given name. Backslashes go, or a marked surname wouldn't
    // match.
    std::u16string text = name.text + u' ';
    std::erase(text, u'\\');
    return text.find(u' ' + std::u16string(word) + u' ') != text.npos;
}

}  // namespace

std::vector<std::u16string> Surname_Forms(std::u16string_view surname) {
    std::vector<std::u16string> forms = {std::u16string(surname)};
    const auto add = [&](std::u16string_view ending, std::u16string_view other) {
        // At least two characters must remain before the ending, so "Lin" isn't split into "L" and
        // "in".
        if (surname.size() <= ending.size() + 1) return;
        const std::size_t stem = surname.size() - ending.size();
        // Accents don't matter here: "Novotny" matches "ý" and gives "Novotná".
        if (IsSame(surname.substr(stem), ending))
            forms.push_back(std::u16string(surname.substr(0, stem)).append(other));
    };
    // Both ways, since the surname may be a man's or a woman's. Only the surname itself is
    // rewritten, not the forms found so far.
    for (const auto& [his, hers] : Endings) {
        add(his, hers);
        add(hers, his);
    }
    return forms;
}

bool Surname_IsFormOf(std::u16string_view surname, std::u16string_view other) {
    return std::ranges::any_of(Surname_Forms(other),
                               [&](const std::u16string& form) { return IsSame(form, surname); });
}

bool Surname_IsOfChild(std::u16string_view surname, const NameValue& father, const NameValue& mother) {
    // "Cano Medina" needs Cano in the father's name and Medina in the mother's. With a single
    // word, first and last are the same, and the last two conditions exclude each other.
    return Surname_IsFormOf(Name_GetPart(father, NameSurname), surname) ||
           IsMadeOf(Name_GetPart(father, NameGiven), surname) ||
           (HasFurtherName(father, surname.substr(0, surname.find(u' '))) &&
            HasFurtherName(mother, surname.substr(surname.rfind(u' ') + 1)) &&
            !HasFurtherName(mother, surname));  // "van Beek" is a middle name
}
