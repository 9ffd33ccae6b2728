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

bool IsSame(std::u16string_view one, std::u16string_view other) {
    return Locale_StringCompare(one, other, IgnoreCaseAndAccents) == 0;
}

// "Hansen", "Hansdatter", and "Olsen" of Ole; but "Janusz" isn't Jan's.
bool IsMadeOf(std::u16string_view given, std::u16string_view surname) {
    constexpr std::u16string_view endings[] = {u"sen",    u"son",     u"datter", u"dotter",
                                               u"dóttir", u"dochter", u"sz",     u"szoon"};
    if (given.size() < 3) return false;
    const std::u16string_view stem =
        given.substr(0, given.size() - (given.ends_with(u's') || given.ends_with(u'e')));
    if (!IsSame(surname.substr(0, stem.size()), stem)) return false;
    const std::u16string_view behind = surname.substr(std::min(stem.size(), surname.size()));
    return std::ranges::any_of(endings, [&](std::u16string_view ending) {
        const std::size_t between = behind.size() - std::min(ending.size(), behind.size());
        return IsSame(behind.substr(between), ending) &&
               behind.substr(0, between).find_first_not_of(u"esES") == behind.npos;
    });
}

// Behind the first word.
bool HasFurtherName(const NameValue& name, std::u16string_view word) {
    std::u16string text = name.text + u' ';
    std::erase(text, u'\\');
    return text.find(u' ' + std::u16string(word) + u' ') != text.npos;
}

}  // namespace

std::vector<std::u16string> Surname_Forms(std::u16string_view surname) {
    std::vector<std::u16string> forms = {std::u16string(surname)};
    const auto add = [&](std::u16string_view ending, std::u16string_view other) {
        if (surname.size() <= ending.size() + 1) return;
        const std::size_t stem = surname.size() - ending.size();
        if (IsSame(surname.substr(stem), ending))
            forms.push_back(std::u16string(surname.substr(0, stem)).append(other));
    };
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
    return Surname_IsFormOf(Name_GetPart(father, NameSurname), surname) ||
           IsMadeOf(Name_GetPart(father, NameGiven), surname) ||
           (HasFurtherName(father, surname.substr(0, surname.find(u' '))) &&
            HasFurtherName(mother, surname.substr(surname.rfind(u' ') + 1)) &&
            !HasFurtherName(mother, surname));  // "van Beek" is a middle name
}
