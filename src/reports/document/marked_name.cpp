#include "reports/document/marked_name.h"

#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/shared.h"

namespace {

constexpr MarkKind kPartMarks[NamePartCount][2] = {{MarkKind::FirstName, MarkKind::FirstNameEnd},
                                                   {MarkKind::MiddleName, MarkKind::MiddleNameEnd},
                                                   {MarkKind::Surname, MarkKind::SurnameEnd},
                                                   {MarkKind::Suffix, MarkKind::SuffixEnd}};

using NameParts = std::array<std::u16string, NamePartCount>;

NameParts PartsToShow(const FamilyFile& file, RecordNo individual, const MarkedName& how) {
    const NameValue name = Ind_GetName(file, individual);
    NameParts parts;
    for (int part = 0; part < NamePartCount; ++part)
        parts[part] = String_Trim(Name_GetPart(name, NamePart(part)));
    if (how.brief) parts[NameMiddle] = parts[NameSuffix] = {};
    if (parts == NameParts{}) parts[NameSurname] = String_Load(Text::NoName);
    const bool has_given_names = !parts[NameGiven].empty() || !parts[NameMiddle].empty();
    if (how.descendant && has_given_names &&
        Locale_StringCompare(parts[NameSurname], Name_GetPart(Ind_GetName(file, how.descendant), NameSurname),
                             IgnoreCase) == 0)
        parts[NameSurname] = parts[NameSuffix] = {};
    return parts;
}

}  // namespace

RichPiece Report_Name(const FamilyFile& file, RecordNo individual, const MarkedName& how) {
    const NameParts parts = PartsToShow(file, individual, how);
    const int numbered = !parts[NameMiddle].empty()  ? NameMiddle
                         : !parts[NameGiven].empty() ? NameGiven
                                                     : NameSurname;
    RichPiece name;
    name.Mark(MarkKind::Person, individual);
    name.Mark(MarkKind::Name);
    if (how.title) name.Add(Ind_GetTitle(file, individual), how.emphasis);
    for (int part = 0; part < NamePartCount; ++part) {
        if (!parts[part].empty()) {
            // A suffix that was typed behind a comma brings it along.
            if (!name.empty() && !parts[part].starts_with(u',')) name.Add(u" ", how.emphasis);
            name.Mark(kPartMarks[part][0]);
            name.Add(parts[part], how.emphasis);
            name.Mark(kPartMarks[part][1]);
        }
        if (part == numbered) name.Add(how.generation, (how.emphasis & RichBold) | RichRaised);
    }
    name.Mark(MarkKind::NameEnd);
    return name;
}
