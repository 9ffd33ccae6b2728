#include "model/name_format.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <vector>

#include "model/family_links.h"
#include "model/individual.h"
#include "model/marriage.h"
#include "platform/base/locale.h"
#include "platform/base/texts.h"

namespace {

constexpr int text_couple = 77, text_title_style = 1482, text_no_name = 1588, text_no_given_names = 2424;
constexpr int label_surname_end = 485, label_blank = 487, label_comma = 488;

// The parts that a style writes, in order: T title, G given name, M middle names, X nickname, S surname, F
// suffix. A dot writes the part before it as an initial, a comma is written behind it.
struct StyleRow {
    int first, last;  // styles
    std::u16string_view parts;
};
constexpr StyleRow styles[] = {
    {1, 1, u"TGMXSF"},     {2, 2, u"TGM.XSF"},  {3, 3, u"TGXSF"},       {4, 4, u"TG.M.XSF"},
    {5, 5, u"TG.XSF"},     {6, 6, u"TXSF"},     {7, 7, u"TXS"},         {15, 15, u"S,TGMXF"},
    {16, 16, u"S,TGM.XF"}, {17, 17, u"S,TGXF"}, {18, 18, u"S,TG.M.XF"}, {19, 19, u"S,TG.XF"},
    {20, 20, u"XS,TF"},    {21, 21, u"TXS"},    {29, 29, u"TGMXS"},     {30, 30, u"TGM.XS"},
    {31, 31, u"TGXS"},     {32, 33, u"TGX"},    {62, 62, u"TGMX"},      {63, 63, u"TGM.X"},
    {64, 64, u"TG.M.X"},   {65, 65, u"TG.X"},   {66, 66, u"TGMXF"}};

// Styles of one kind, the longest text first.
constexpr std::array<std::array<int, 7>, 5> groups = {{{1, 2, 3, 4, 5, 6, 7},
                                                       {8, 9, 10, 11, 12, 13, 14},
                                                       {15, 16, 17, 18, 19, 20, 21},
                                                       {22, 23, 24, 25, 26, 27, 28},
                                                       {62, 63, 32, 64, 65, 0, 0}}};

bool HasCapitals(int style) { return (style >= 8 && style <= 14) || (style >= 22 && style <= 28); }

std::u16string_view PartsOf(int style) {
    if (HasCapitals(style)) style -= 7;
    const auto row = std::ranges::find_if(
        styles, [style](const StyleRow& r) { return style >= r.first && style <= r.last; });
    return row == std::end(styles) ? std::u16string_view() : row->parts;
}

struct Parts {
    std::u16string title, given, middle, nickname, surname, suffix;

    const std::u16string& Of(char16_t letter) const {
        switch (letter) {
            case u'T': return title;
            case u'G': return given;
            case u'M': return middle;
            case u'X': return nickname;
            case u'S': return surname;
            default: return suffix;
        }
    }
};

Parts PartsOf(const NameValue& name, int style, std::u16string title = {}, std::u16string nickname = {}) {
    const auto part = [&](NamePart which) { return std::u16string(Name_GetPart(name, which)); };
    Parts parts{std::move(title),    part(NameGiven),   part(NameMiddle),
                std::move(nickname), part(NameSurname), part(NameSuffix)};
    if (HasCapitals(style)) parts.surname = String_Convert(parts.surname, CharUpper);
    if (style == NameExchange) {
        for (std::u16string* text : {&parts.given, &parts.middle, &parts.surname, &parts.suffix})
            std::ranges::replace(*text, u'/', u'\\');
        parts.surname = u"/" + parts.surname + ToUtf16(Label(label_surname_end));
    }
    return parts;
}

std::u16string Initial(const std::u16string& text) {
    if (text.empty() || !(Char_Type(text[0]) & 0x100)) return {};
    std::size_t end = 1;
    while (Text_CharacterStart(text, end) != end) ++end;  // with its accents
    return text.substr(0, end) + u".";
}

std::u16string Compose(std::u16string_view pattern, const Parts& parts) {
    struct Piece {
        std::u16string text;
        bool comma_behind;
    };
    std::vector<Piece> pieces;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == u'.' || pattern[i] == u',') continue;
        const char16_t mark = i + 1 < pattern.size() ? pattern[i + 1] : u' ';
        std::u16string text = parts.Of(pattern[i]);
        if (mark == u'.') text = Initial(text);
        if (!text.empty()) pieces.push_back({std::move(text), mark == u','});
    }
    std::u16string composed;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        composed += pieces[i].text;
        // A suffix that was typed behind a comma brings it along.
        const bool joined = i + 1 == pieces.size() || pieces[i + 1].text.front() == u',';
        if (joined) continue;
        if (pieces[i].comma_behind) composed += ToUtf16(Label(label_comma));
        composed += ToUtf16(Label(label_blank));
    }
    return composed;
}

std::u16string OrPlaceholder(std::u16string text, bool placeholder) {
    return text.empty() && placeholder ? String_Load(text_no_name) : text;
}

std::u16string ComposeStyle(const NameValue& name, const NameFormat& format, int style) {
    const Parts parts = PartsOf(name, style, format.title, format.nickname);
    if (parts.surname.empty() && (style == 19 || style == 26))
        style = NameFirstAndLast;  // an initial alone is no name
    std::u16string text = Compose(PartsOf(style == NameExchange ? NameFull : style), parts);
    if (style == NamePossessive && !text.empty())
        text += text.back() == u's' || text.back() == u'S' ? u"'" : u"'s";
    // A title alone is no name.
    if (!format.title.empty() && Locale_StringCompare(Locale_Id(), 0, text, format.title) == 0) text.clear();
    return text;
}

// What a couple writes in a style that names both with a shared surname: each partner's parts, with lower
// case for whoever comes second. The shared surname is "S" of the partner who writes it.
std::u16string Initials(std::u16string_view pattern, int style) {
    const int base = HasCapitals(style) ? style - 7 : style;
    std::u16string marked;
    for (const char16_t c : pattern) {
        marked += c;
        if ((c == u'M' && (base == 2 || base == 4)) || (c == u'G' && (base == 4 || base == 5)))
            marked += u'.';
    }
    return marked;
}

}  // namespace

std::u16string Name_Format(const NameValue& name, const NameFormat& format) {
    if (format.style == NameTyped)
        return OrPlaceholder(name.text.substr(0, format.max_length), format.placeholder);
    int style = format.style;
    for (;;) {
        const std::u16string text = ComposeStyle(name, format, style);
        if (text.size() <= format.max_length) return OrPlaceholder(text, format.placeholder);
        const bool outside_groups = style == 29 || style == 30;
        const int shorter = outside_groups ? style + 1 : Name_StepStyle(style, 1, false);
        if (shorter == style) return text.substr(0, format.max_length);
        style = shorter;
    }
}

std::u16string Name_Nickname(const NameValue& aka) {
    const std::u16string text = Name_Format(aka, NameFull);
    return text.empty() ? text : u"\"" + text + u"\"";
}

std::u16string Name_FormatWithSpouse(const NameValue& husband, const NameValue& wife,
                                     const NameFormat& format, int name_setting) {
    const std::u16string_view husbands_surname = Name_GetPart(husband, NameSurname);
    if (husbands_surname.empty() || name_setting == 2) return Name_Format(wife, format);
    Parts parts = PartsOf(wife, format.style, format.title, format.nickname);
    if (name_setting == 0) parts.middle = Name_GetPart(wife, NameSurname);
    parts.surname = husbands_surname;
    if (HasCapitals(format.style)) parts.surname = String_Convert(parts.surname, CharUpper);
    return Compose(PartsOf(format.style), parts);
}

NameValue Name_MarriedName(const FamilyFile& file, RecordNo individual) {
    const NameValue own = Ind_GetName(file, individual);
    const int setting = Ind_GetNumber(file, individual, IND_NAME_FMT);
    const RecordNo marriage = Rec_GetPrefMarriage(file, individual);
    const RecordNo husband = marriage ? Rec_GetSpouse(file, individual, marriage) : 0;
    if (setting == 2 || !husband || Ind_GetSex(file, individual) != SexFemale) return own;
    const int kind = Mrg_GetKind(file, marriage);
    if (kind == MarriagePartners || kind == MarriageFriends || kind == MarriageSingle) return own;

    std::u16string given(Name_GetPart(own, NameGiven)),
        middle(Name_GetPart(own, setting == 1 ? NameMiddle : NameSurname)),
        suffix(Name_GetPart(own, NameSuffix));
    const std::u16string surname = Name_GetSurname(Ind_GetName(file, husband));
    const auto length = [&] { return given.size() + middle.size() + surname.size() + suffix.size() + 3; };
    if (length() > NameMaxLength) suffix.clear();
    for (std::u16string* part : {&middle, &given})
        if (length() > NameMaxLength) *part = Initial(*part);

    std::u16string text = given;
    for (const std::u16string* part : std::initializer_list<const std::u16string*>{&middle, &surname})
        if (!part->empty()) text += (text.empty() ? u"" : u" ") + *part;
    if (!suffix.empty()) text += (Char_Type(suffix[0]) & 0x100 ? u" " : u"") + suffix;
    return Name_SetText(text);
}

std::u16string Name_FormatCouple(const NameOfCouple& husband, const NameOfCouple& wife, int style,
                                 bool combine, bool placeholder, bool wife_first) {
    const auto alone = [style](const NameOfCouple& one) {
        return Name_Format(one.name, NameFormat{style, one.title, one.nickname});
    };
    const auto nameless = [](const NameValue& name) {
        return Name_GetPart(name, NameSurname).empty() && Name_GetPart(name, NameGiven).empty();
    };
    const int base = HasCapitals(style) ? style - 7 : style;
    Parts his = PartsOf(husband.name, style, husband.title, husband.nickname);
    Parts hers = PartsOf(wife.name, style, wife.title, wife.nickname);
    std::u16string his_text, her_text;

    if (wife_first && nameless(husband.name)) {
        her_text = alone(wife);
    } else if (!wife_first && nameless(wife.name)) {
        his_text = alone(husband);
    } else if (!combine) {
        his_text = alone(husband);
        her_text = alone(wife);
    } else if (base == 7) {
        Parts one = hers;
        one.title = wife_first ? hers.title : his.title;
        if (!his.surname.empty()) one.surname = his.surname;
        her_text = Compose(u"TXS", one);
    } else if (base == NameGivenOnly) {
        his_text = Compose(u"TGX", his);
        her_text = Compose(u"TGX", hers);
    } else if (!PartsOf(base).empty()) {
        // The shared surname stands with whoever is named last, or first where surnames come first. In the
        // long styles she keeps her own name before it.
        const bool surname_leads = base >= 15 && base <= 21;
        const bool with_suffix = base != 31, with_middle = base == 1 || base == 2 || base == 4 || base == 15;
        if (with_middle)
            hers.middle = hers.surname;
        else
            his.middle.clear(), hers.middle.clear();
        if (!with_suffix) his.suffix.clear(), hers.suffix.clear();
        hers.surname = his.surname;
        const bool she_has_more = !(hers.given + hers.middle + hers.suffix).empty();
        const bool he_has_more = !(his.given + his.middle + his.suffix).empty();
        const std::u16string with = surname_leads ? std::u16string(u"S,TGMXF") : Initials(u"TGMXSF", style);
        const std::u16string without = surname_leads ? std::u16string(u"TGMXF") : Initials(u"TGMXF", style);
        if (surname_leads && !he_has_more && she_has_more) {
            her_text = Compose(with, hers);
        } else if (!wife_first) {
            if (!she_has_more) {
                his_text = Compose(with, his);
            } else {
                his_text = Compose(surname_leads ? with : without, his);
                her_text = Compose(surname_leads ? without : with, hers);
            }
        } else if (!he_has_more) {
            her_text = Compose(with, hers);
        } else {
            her_text = Compose(surname_leads ? with : without, hers);
            his_text = Compose(surname_leads ? without : with, his);
        }
    }
    const std::u16string &first = wife_first ? her_text : his_text,
                         &second = wife_first ? his_text : her_text;
    const std::u16string joint =
        !first.empty() && !second.empty() ? String_Load(text_couple) : std::u16string();
    return OrPlaceholder(first + joint + second, placeholder);
}

std::u16string Name_GetSurname(const NameValue& name) {
    const NameValue::Place place = name.parts[NameSurname];
    const std::u16string& text = name.text;
    if (place.first >= text.size())  // "\\" says that there is none
        return std::ranges::count(text, u'\\') >= 2 ? u"\\\\" : u"";
    const bool opened = text.rfind(u'\\', place.first) != text.npos,
               closed = text.find(u'\\', place.last) != text.npos;
    return (opened ? u"\\" : u"") + std::u16string(Name_GetPart(name, NameSurname)) + (closed ? u"\\" : u"");
}

int Name_StepStyle(int style, int count, bool backward, bool* at_end) {
    if (at_end) *at_end = true;
    for (const auto& group : groups) {
        const auto end = std::find(group.begin(), group.end(), 0);
        const auto found = std::find(group.begin(), end, style);
        if (found == end) continue;
        const auto last = end - group.begin() - 1, at = found - group.begin();
        const auto to = std::clamp<std::ptrdiff_t>(at + (backward ? -count : count), 0, last);
        if (at_end) *at_end = to == (backward ? 0 : last);
        return group[static_cast<std::size_t>(to)];
    }
    return style;
}

int Name_DefaultTitleFormat() {
    static const int style = std::atoi(ToUtf8(String_Load(text_title_style)).c_str());
    return style;
}

bool Name_CheckGivenWords(std::u16string_view text) {
    for (const int list : {text_no_given_names, text_no_given_names + 1}) {
        const std::u16string words = String_Load(static_cast<std::uint32_t>(list));
        for (std::size_t at = 0; at < words.size();) {
            const std::size_t end = std::min(words.find(u' ', at), words.size()), length = end - at;
            const bool ends = text.size() == length ||
                              (text.size() > length && (text[length] == u' ' || text[length] == u'.'));
            if (length && ends &&
                Locale_StringCompare(Locale_Id(), 1, text.substr(0, length), words.substr(at, length)) == 0)
                return false;
            at = end + 1;
        }
    }
    return true;
}

int Name_Compare(const NameValue& a, const NameValue& b) {
    return Locale_StringCompare(Locale_Id(), 1, Name_Format(a, NameSurnameFirst),
                                Name_Format(b, NameSurnameFirst));
}
