/*
 * Builds the names that views show by fetching a person's name, nickname and title from the file
 * and handing them to the formatter. A couple's name and a single one go through the same lookup
 * and the same test of whether the wife bears his name, so both follow the same options. The
 * married name is different: it is put together as text and parsed again, which gives it parts
 * like a typed name.
 */
#include "model/names/record_names.h"

#include "model/kin/family_links.h"
#include "model/kin/household.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/text/locale.h"

namespace {

// What is written of one person.
struct Named {
    NameValue name;
    NameFormat format;
    bool is_aka = false;
};

Named NameOf(const FamilyFile& file, RecordNo person, RecordNo marriage, const NameOptions& options,
             bool married) {
    Named named{{}, {.style = options.style, .placeholder = options.placeholder}};
    // The name stays empty, but the format is set already, so the placeholder can still appear.
    if (!Ind_IsInUse(file, person)) return named;  // a view may ask for who was deleted a moment ago
    named.is_aka = options.aka == AkaUse::Instead && Ind_HasAka(file, person);
    named.name = Ind_GetName(file, person, named.is_aka ? IND_AKA : IND_NAME, options.occurrence);
    if (options.aka == AkaUse::Within)
        named.format.nickname = Name_Nickname(Ind_GetName(file, person, IND_AKA));
    if (options.title) named.format.title = Rec_TitleText(file, person, marriage, married);
    return named;
}

bool WifeBearsHisName(const FamilyFile& file, RecordNo marriage) {
    const RecordNo husband = Rec_GetHusband(file, marriage), wife = Rec_GetWife(file, marriage);
    // Only the opposite sex rules someone out, so a person of unknown sex passes. Both spouses
    // must exist.
    return husband && wife && Mrg_GivesSurname(file, marriage) && Ind_GetSex(file, husband) != SexFemale &&
           Ind_GetSex(file, wife) != SexMale && Ind_GetNumber(file, wife, IND_NAME_FMT) != WifeKeepsName;
}

}  // namespace

std::u16string Rec_CoupleName(const FamilyFile& file, RecordNo marriage, RecordNo person,
                              const NameOptions& options) {
    // Without a marriage there is nobody whose surname she could bear, whatever the options say.
    const bool married = options.married && marriage && WifeBearsHisName(file, marriage);
    if (marriage && !person) {
        const Named he = NameOf(file, Rec_GetHusband(file, marriage), marriage, options, married),
                    she = NameOf(file, Rec_GetWife(file, marriage), marriage, options, married);
        return Name_FormatCouple({he.name, he.format.title, he.format.nickname},
                                 {she.name, she.format.title, she.format.nickname}, options.style, married,
                                 options.placeholder, false);
    }
    const Named named = NameOf(file, person, marriage, options, married);
    // His surname is put only into the wife's own name. The husband, anybody else and an alternate
    // name are shown as they are.
    if (!married || named.is_aka || person != Rec_GetWife(file, marriage))
        return Name_Format(named.name, named.format);
    return Name_FormatWithSpouse(Ind_GetName(file, Rec_GetHusband(file, marriage)), named.name, named.format,
                                 Ind_GetNumber(file, person, IND_NAME_FMT));
}

std::u16string Rec_IndName(const FamilyFile& file, RecordNo individual, int style, bool aka) {
    return Rec_CoupleName(file, 0, individual,
                          {.style = style, .aka = aka ? AkaUse::Instead : AkaUse::None, .placeholder = true});
}

NameValue Name_MarriedName(const FamilyFile& file, RecordNo individual) {
    const NameValue own = Ind_GetName(file, individual);
    const int setting = Ind_GetNumber(file, individual, IND_NAME_FMT);
    const RecordNo marriage = Rec_GetPrefMarriage(file, individual);
    const RecordNo husband = marriage ? Rec_GetSpouse(file, individual, marriage) : 0;
    if (setting == WifeKeepsName || !husband || Ind_GetSex(file, individual) != SexFemale) return own;
    const NameValue his = Ind_GetName(file, husband);
    if (!Mrg_GivesSurname(file, marriage) || Name_GetPart(his, NameSurname).empty()) return own;

    // Her surname from birth takes the place of the middle name, unless she chose to keep her
    // middle names.
    std::u16string given(Name_GetPart(own, NameGiven)),
        middle(Name_GetPart(own, setting == WifeWithMiddleNames ? NameMiddle : NameSurname)),
        suffix(Name_GetPart(own, NameSuffix));
    const std::u16string surname = Name_GetSurname(his);
    // The 3 stands for the blanks between four parts. "Anna", "Schmidt" and "Berg" count 4 + 7 + 4
    // + 3 = 18.
    const auto length = [&] { return given.size() + middle.size() + surname.size() + suffix.size() + 3; };
    // Shortened step by step, counting anew each time: the suffix goes first, then the middle name
    // and last the given name shrink to initials. The surname is left whole.
    if (length() > NameMaxLength) suffix.clear();
    for (std::u16string* part : {&middle, &given})
        if (length() > NameMaxLength) *part = Name_Initial(*part);

    std::u16string text = given;
    for (const std::u16string* part : std::initializer_list<const std::u16string*>{&middle, &surname})
        if (!part->empty()) text += (text.empty() ? u"" : u" ") + *part;
    // A suffix that was typed with a comma brings it along and needs no blank before it.
    if (!suffix.empty()) text += (Char_Type(suffix[0]) & CharIsLetter ? u" " : u"") + suffix;
    return Name_SetText(text);
}
