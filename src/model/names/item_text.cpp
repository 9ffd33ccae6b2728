#include "model/names/item_text.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "model/kin/household.h"
#include "model/names/name_format.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/model.h"
#include "texts/shared.h"

namespace {

constexpr std::size_t kMostChildren = 10;

std::u16string WithBlank(std::u16string text) { return text.empty() ? text : text + u' '; }

std::u16string JoinedByAnd(const std::u16string& first, const std::u16string& second) {
    if (first.empty() || second.empty()) return first + second;
    return first + u' ' + String_Load(Text::AndBeforeName) + second;
}

struct Partner {
    RecordNo individual = 0;
    NameValue name;
};

// Writes names by one part of a format.
class NameWriter {
  public:
    NameWriter(const FamilyFile& file, RecordNo marriage, const ItemFormat& format,
               const ItemFormatPart& part, bool fallback)
        : file_(file), marriage_(marriage), format_(format), part_(part), fallback_(fallback) {}

    std::u16string Person(RecordNo individual, int occurrence) const {
        return PersonInStyle(individual, occurrence, part_.style, part_.plural, false);
    }
    std::u16string Household(RecordNo individual, GroupNo group, int occurrence);

  private:
    bool AkaInstead() const { return format_.use_aka && format_.aka_mode != AkaInQuotes; }
    bool Titles() const { return part_.prefix_kind >= PrefixCoupleTitles; }
    int Cased(int style) const { return format_.capitals ? Name_CapsStyle(style) : style; }

    NameValue NameOf(RecordNo individual, int occurrence) const {
        if (!individual) return {};
        if (AkaInstead() && (!fallback_ || Ind_HasAka(file_, individual)))
            return Ind_GetName(file_, individual, IND_AKA);
        return Ind_GetName(file_, individual, IND_NAME, occurrence);
    }

    bool TakesHusbandsName(RecordNo individual) const {
        if (!part_.married_name || !marriage_ || !individual) return false;
        const RecordNo husband = Rec_GetHusband(file_, marriage_);
        return Mrg_GetKind(file_, marriage_) == MarriageMarried &&
               individual == Rec_GetWife(file_, marriage_) && Ind_GetSex(file_, individual) == SexFemale &&
               husband && Ind_GetSex(file_, husband) == SexMale;
    }

    std::u16string Prefix(RecordNo individual, bool several) const {
        if (Titles())
            return individual ? Rec_TitleText(file_, individual, marriage_, part_.married_name) : u"";
        if (part_.prefix_kind == PrefixOwnText) return part_.prefix_text;
        return part_.prefix_kind == PrefixHousehold && several ? String_Load(Text::The) : u"";
    }

    // Titles come in pairs, unless one alone is allowed.
    std::u16string CouplePrefix(bool one_is_enough) const {
        if (!Titles()) return WithBlank(Prefix(0, true));
        const std::u16string first = Prefix(First().individual, true),
                             second = Prefix(Second().individual, true);
        if (!one_is_enough && (first.empty() || second.empty())) return {};
        return WithBlank(JoinedByAnd(first, second));
    }

    std::u16string Plural(std::u16string text, bool wanted) const {
        if (!wanted || text.empty()) return text;
        if (text.back() == u's' || text.back() == u'S') text += format_.capitals ? u'E' : u'e';
        return text + (format_.capitals ? u'S' : u's');
    }

    std::u16string PersonInStyle(RecordNo individual, int occurrence, int style, bool plural,
                                 bool several) const {
        if (!individual) return {};
        const std::u16string prefix = Prefix(individual, several);
        NameFormat format{.style = Cased(style), .title = Titles() ? prefix : u""};
        if (format_.use_aka && !AkaInstead())
            format.nickname = Name_Nickname(Ind_GetName(file_, individual, IND_AKA));
        const NameValue name = NameOf(individual, occurrence);
        const bool his_name =
            TakesHusbandsName(individual) && !(AkaInstead() && Ind_HasAka(file_, individual));
        const std::u16string text =
            his_name ? Name_FormatWithSpouse(Ind_GetName(file_, Rec_GetHusband(file_, marriage_)), name,
                                             format, Ind_GetNumber(file_, individual, IND_NAME_FMT))
                     : Name_Format(name, format);
        if (text.empty()) return text;
        return (Titles() ? u"" : WithBlank(prefix)) + Plural(text, plural);
    }

    const Partner& First() const { return part_.wife_first ? wife_ : husband_; }
    const Partner& Second() const { return part_.wife_first ? husband_ : wife_; }

    std::u16string OneNameForAll(bool married) const;
    std::u16string TwoNames() const;
    std::u16string JointName() const;
    std::u16string WithChildren(bool married) const;
    std::u16string Caption(bool several) const;

    const FamilyFile& file_;
    const RecordNo marriage_;
    const ItemFormat& format_;
    const ItemFormatPart& part_;
    const bool fallback_;
    Partner husband_, wife_;  // those of the household
    std::vector<RecordNo> children_;
};

// "The John Smith Family", "The Smiths"
std::u16string NameWriter::OneNameForAll(bool married) const {
    const int style = Cased(part_.style);
    if (part_.married_name && !married && (style == NameLastOnly || style == NameUpperLastOnly)) {
        // Partners with surnames of their own have no name in common.
        const auto one = [&](const Partner& partner, bool several) {
            const std::u16string name = Plural(Name_Format(partner.name, style), part_.plural);
            return name.empty() ? name : WithBlank(Prefix(partner.individual, several)) + name;
        };
        return JoinedByAnd(one(husband_, true), one(wife_, false));
    }
    std::u16string name = part_.wife_first && married
                              ? Name_FormatWithSpouse(husband_.name, wife_.name, {.style = style},
                                                      Ind_GetNumber(file_, wife_.individual, IND_NAME_FMT))
                              : Name_Format(First().name, style);
    if (name.empty()) name = Name_Format(Second().name, style);
    return name.empty() ? name : CouplePrefix(true) + Plural(name, part_.plural);
}

// "John Smith and Mary Jones"
std::u16string NameWriter::TwoNames() const {
    if (Titles()) return JoinedByAnd(Person(First().individual, 0), Person(Second().individual, 0));
    const int style = Cased(part_.style);
    const std::u16string names =
        JoinedByAnd(Name_Format(First().name, style), Name_Format(Second().name, style));
    return names.empty() ? names : CouplePrefix(false) + names;
}

// "John and Mary Smith"
std::u16string NameWriter::JointName() const {
    const bool each = part_.prefix_kind == PrefixEachTitle;
    const auto title = [&](const Partner& partner) { return each ? Prefix(partner.individual, false) : u""; };
    const std::u16string name =
        Name_FormatCouple({husband_.name, title(husband_), {}}, {wife_.name, title(wife_), {}},
                          Cased(part_.style), true, false, part_.wife_first);
    if (each || name.empty()) return name;
    return CouplePrefix(!husband_.individual || !wife_.individual) + name;
}

// "John, Mary, Tim and Ann Smith"
std::u16string NameWriter::WithChildren(bool married) const {
    std::u16string text;
    for (const auto& [partner, other] : {std::pair{&First(), &Second()}, std::pair{&Second(), &First()}}) {
        const std::u16string name = !married && !Name_IsEmpty(other->name)
                                        ? Name_Format(partner->name, NameWithoutSuffix)
                                        : std::u16string(Name_GetPart(partner->name, NameGiven));
        if (name.empty()) continue;
        const bool first = text.empty();
        if (!first) text += u", ";
        if (part_.prefix_kind == PrefixEachTitle || (first && !Titles()))
            text += WithBlank(Prefix(partner->individual, true));
        text += name;
    }
    const std::size_t count = std::min(children_.size(), kMostChildren);
    for (std::size_t i = 0; i < count; ++i) {
        const std::u16string given(Name_GetPart(NameOf(children_[i], 0), NameGiven));
        if (!text.empty() && !given.empty())
            text += i + 1 == count ? String_Load(Text::AndBeforeLast) : u", ";
        text += given;
    }
    if (text.empty()) return text;
    // A wife who lives alone with the children still bears her husband's name.
    const NameValue his = married && !husband_.individual
                              ? Ind_GetName(file_, Rec_GetHusband(file_, marriage_))
                              : husband_.name;
    std::u16string_view surname = Name_GetPart(his, NameSurname);
    if (surname.empty()) surname = Name_GetPart(wife_.name, NameSurname);
    if (surname.empty()) return text;
    return text + u' ' + (format_.capitals ? String_Convert(surname, CharUpper) : std::u16string(surname));
}

std::u16string NameWriter::Caption(bool several) const {
    switch (part_.caption_kind) {
        case CaptionNone: return {};
        case CaptionOwnText: return part_.caption_text;
        case CaptionSeveral: return several ? String_Load(Text::Family) : u"";
        case CaptionChildren: return children_.empty() ? u"" : String_Load(Text::AndFamily);
    }
    if (children_.empty()) return {};
    const Sex sex = children_.size() == 1 ? Ind_GetSex(file_, children_[0]) : SexUnknown;
    return String_Load(sex == SexMale     ? Text::AndSon
                       : sex == SexFemale ? Text::AndDaughter
                                          : Text::AndChildren);
}

std::u16string NameWriter::Household(RecordNo individual, GroupNo group, int occurrence) {
    const auto at_home = [&](RecordNo other) {
        return other && Group_IsMember(file_, other, group) && Rec_SameAddress(file_, individual, other);
    };
    const bool is_wife =
        marriage_ ? individual == Rec_GetWife(file_, marriage_) : Ind_GetSex(file_, individual) == SexFemale;
    Partner &own = is_wife ? wife_ : husband_, &other = is_wife ? husband_ : wife_;
    own = {individual, NameOf(individual, occurrence)};
    if (marriage_) {
        if (const RecordNo spouse = Rec_GetSpouse(file_, individual, marriage_); at_home(spouse))
            other = {spouse, NameOf(spouse, 0)};
        std::ranges::copy_if(Rec_GetChildren(file_, marriage_), std::back_inserter(children_), at_home);
    }
    const bool together = husband_.individual && wife_.individual, several = together || !children_.empty();
    const bool list_children = part_.with_children && !children_.empty();
    const bool married = TakesHusbandsName(wife_.individual);

    std::u16string text;
    if (!several && part_.style == NameLastOnly)  // "Smiths" doesn't name one person
        text = PersonInStyle(individual, occurrence, NameFirstAndLast, false, false);
    else if (!together && !list_children)
        text = PersonInStyle(individual, occurrence, part_.style, part_.plural, several);
    else if (!part_.joint && !part_.with_children)
        text = OneNameForAll(married);
    else if (list_children)
        text = WithChildren(married);
    else
        text = married ? JointName() : TwoNames();

    const std::u16string caption = text.empty() ? u"" : Caption(several);
    return caption.empty() ? text : text + u' ' + caption;
}

}  // namespace

std::u16string ItemText_Name(const FamilyFile& file, RecordNo individual, RecordNo marriage, GroupNo group,
                             const ItemFormat& format, int mode, bool fallback, int occurrence) {
    if (!individual) return {};
    if (mode == NameOfIndividual)
        return NameWriter(file, Rec_GetPrefMarriage(file, individual), format, format.individual, fallback)
            .Person(individual, occurrence);
    return NameWriter(file, marriage, format, format.household, fallback)
        .Household(individual, group, occurrence);
}
