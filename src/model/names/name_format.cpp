/*
 * Writes a name by walking a short pattern of part letters, so that most styles are a row in a
 * table. Name_Format has Compose join the parts that aren't empty and tries shorter styles of the
 * same kind until the text fits. The functions for a wife or a couple first change the parts,
 * moving or sharing the surname, and then use Compose as well. Capitals are an offset on the style
 * number, taken off before a table is searched.
 */
#include "model/names/name_format.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "model/names/name_endings.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/labels.h"
#include "texts/model.h"
#include "texts/shared.h"

namespace {

// The parts that a style writes, in order: T title, G given name, M middle names, X nickname, S surname, F
// suffix. A dot writes the part before it as an initial, a comma is written behind it.
struct StyleRow {
    int style;
    std::u16string_view parts;
};
// Rows are found by number, so their order is free. NameTyped and NameExchange have none: their
// empty pattern tells the functions for wives and couples that such a style can't be put together
// from parts.
constexpr StyleRow styles[] = {{NameFull, u"TGMXSF"},
                               {NameMiddleInitial, u"TGM.XSF"},
                               {NameFirstAndLast, u"TGXSF"},
                               {NameInitials, u"TG.M.XSF"},
                               {NameFirstInitial, u"TG.XSF"},
                               {NameLastAndSuffix, u"TXSF"},
                               {NameLastOnly, u"TXS"},
                               {NameSurnameFirst, u"S,TGMXF"},
                               {NameBriefSurnameFirst, u"S,TGM.XF"},
                               {NameSurnameAndFirst, u"S,TGXF"},
                               {NameSurnameAndInitials, u"S,TG.M.XF"},
                               {NameSurnameAndInitial, u"S,TG.XF"},
                               {NameListedSuffix, u"XS,TF"},
                               {NameListedSurname, u"TXS"},
                               {NameFullWithoutSuffix, u"TGMXS"},
                               {NameBrief, u"TGM.XS"},
                               {NameWithoutSuffix, u"TGXS"},
                               {NameGivenOnly, u"TGX"},
                               {NamePossessive, u"TGX"},
                               {NameGivenNames, u"TGMX"},
                               {NameGivenAndInitial, u"TGM.X"},
                               {NameGivenInitials, u"TG.M.X"},
                               {NameGivenInitial, u"TG.X"},
                               {NameAllButSurname, u"TGMXF"}};

// Styles of one kind, the longest text first. The two with surnames also stand for those in capitals.
constexpr std::array<std::array<int, 7>, 3> groups = {
    {{NameFull, NameMiddleInitial, NameFirstAndLast, NameInitials, NameFirstInitial, NameLastAndSuffix,
      NameLastOnly},
     {NameSurnameFirst, NameBriefSurnameFirst, NameSurnameAndFirst, NameSurnameAndInitials,
      NameSurnameAndInitial, NameListedSuffix, NameListedSurname},
     {NameGivenNames, NameGivenAndInitial, NameGivenOnly, NameGivenInitials, NameGivenInitial, 0, 0}}};

bool HasCapitals(int style) {
    return (style >= NameUpperFull && style <= NameUpperLastOnly) ||
           (style >= NameUpperSurnameFirst && style <= NameUpperListedSurname);
}
int BaseStyle(int style) { return HasCapitals(style) ? style - NameInCapitals : style; }

std::u16string_view PartsOf(int style) {
    const auto row = std::ranges::find(styles, BaseStyle(style), &StyleRow::style);
    return row == std::end(styles) ? std::u16string_view() : row->parts;
}

// Views of the name and the format, which outlive them: lists and charts write names by the thousand.
struct Parts {
    std::u16string_view title, given, middle, nickname, surname, suffix;
    bool capitals = false;  // of the surname

    std::u16string_view Of(char16_t letter) const {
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

Parts PartsOf(const NameValue& name, int style, std::u16string_view title = {},
              std::u16string_view nickname = {}) {
    return {title,
            Name_GetPart(name, NameGiven),
            Name_GetPart(name, NameMiddle),
            nickname,
            Name_GetPart(name, NameSurname),
            Name_GetPart(name, NameSuffix),
            HasCapitals(style)};
}

// From S,TGM.XF comes "Smith, John P. III": the surname makes a comma due, the empty title is
// passed over, the given name brings the comma and a blank, the middle name shrinks to "P." and
// the suffix follows.
std::u16string Compose(std::u16string_view pattern, const Parts& parts) {
    static const std::u16string comma = ToUtf16(Label(Name::Comma)), blank = ToUtf16(Label(Name::Blank));
    // `changed` owns the altered text that the view `text` looks at; a temporary would be gone
    // before it is appended.
    std::u16string composed, changed;
    composed.reserve(NameMaxLength);
    bool comma_due = false;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == u'.' || pattern[i] == u',') continue;
        const char16_t mark = i + 1 < pattern.size() ? pattern[i + 1] : u' ';
        std::u16string_view text = parts.Of(pattern[i]);
        if (mark == u'.') text = changed = Name_Initial(text);
        if (pattern[i] == u'S' && parts.capitals) text = changed = String_Convert(text, CharUpper);
        // An empty part leaves comma_due as it was: the comma waits for the next part with text,
        // and isn't written if none follows.
        if (text.empty()) continue;
        // A suffix that was typed behind a comma brings it along.
        if (!composed.empty() && text.front() != u',') {
            if (comma_due) composed += comma;
            composed += blank;
        }
        composed += text;
        comma_due = mark == u',';
    }
    return composed;
}

// Slashes mark the surname there, so the name may have none of its own.
std::u16string ComposeExchange(NameValue name, const NameFormat& format) {
    // Has to be asked before the slashes are replaced. They are replaced one for one, so the
    // places in name.parts still hold.
    const bool surname_leads = name.text.starts_with(u'\\');  // as in much of Asia: it stays so
    std::ranges::replace(name.text, u'/', u'\\');
    Parts parts = PartsOf(name, NameFull, format.title, format.nickname);
    // "Matthias, Jr. /Ball/" keeps its comma.
    if (!parts.given.empty() && !parts.middle.empty() && parts.given.end() < parts.middle.begin() &&
        *parts.given.end() == u',')
        parts.given = {parts.given.data(), parts.given.size() + 1};
    // parts.surname is a view, so this string has to live until Compose is done. Its slash keeps
    // it from being empty, so the marks are written even without a surname.
    const std::u16string surname = u"/" + std::u16string(parts.surname) + ToUtf16(Label(Name::SurnameEnd));
    parts.surname = surname;
    return Compose(surname_leads ? u"TSGMXF" : PartsOf(NameFull), parts);
}

std::u16string Cut(std::u16string text, std::size_t length) {
    // Steps back to where a character begins rather than splitting it, so the text may end up
    // shorter than `length`.
    if (text.size() > length) text.resize(Text_CharacterStart(text, length));
    return text;
}

std::u16string OrPlaceholder(std::u16string text, bool placeholder) {
    if (text.empty() && placeholder) return String_Load(Text::NoName);
    return text;
}

std::u16string ComposeStyle(const NameValue& name, const NameFormat& format, int style) {
    if (style == NameExchange) return ComposeExchange(name, format);
    const Parts parts = PartsOf(name, style, format.title, format.nickname);
    // `parts` can stay as it is, though made for the old style: only its capitals depend on the
    // style, and there is no surname to write in them.
    if (parts.surname.empty() && BaseStyle(style) == NameSurnameAndInitial)
        style = NameFirstAndLast;  // an initial alone is no name
    std::u16string text = Compose(PartsOf(style), parts);
    if (style == NamePossessive && !text.empty())
        text += text.back() == u's' || text.back() == u'S' ? u"'" : u"'s";
    // A title alone is no name.
    if (!format.title.empty() && Locale_StringCompare(text, format.title, IgnoreNothing) == 0) text.clear();
    return text;
}

// The pattern with the initials of the style.
std::u16string Initials(std::u16string_view pattern, int style) {
    // TGMXSF becomes TGM.XSF for NameMiddleInitial and TG.M.XSF for NameInitials, with or without
    // capitals.
    const int base = BaseStyle(style);
    const bool of_middle = base == NameMiddleInitial || base == NameInitials,
               of_given = base == NameInitials || base == NameFirstInitial;
    std::u16string marked;
    for (const char16_t c : pattern) {
        marked += c;
        if ((c == u'M' && of_middle) || (c == u'G' && of_given)) marked += u'.';
    }
    return marked;
}

}  // namespace

std::u16string Name_Format(const NameValue& name, const NameFormat& format) {
    if (format.style == NameTyped)
        return OrPlaceholder(Cut(name.text, format.max_length), format.placeholder);
    int style = format.style;
    // "John Paul Smith III" with room for 12: the styles give 19, 17, 14 and 15 characters, then
    // "J. Smith III" fits with 12. The loop ends at the latest when Name_StepStyle returns the
    // style it was given, as it does at the end of a group and for a style in none.
    for (;;) {
        std::u16string text = ComposeStyle(name, format, style);
        if (text.size() <= format.max_length) return OrPlaceholder(std::move(text), format.placeholder);
        // These go by number, 29 to 30 to 31, so the suffix doesn't come back. 31 is in no group,
        // so a text still too long there is cut.
        const bool outside_groups = style == NameFullWithoutSuffix || style == NameBrief;
        const int shorter = outside_groups ? style + 1 : Name_StepStyle(style, 1, false);
        if (shorter == style) return Cut(text, format.max_length);
        style = shorter;
    }
}

std::u16string Name_Initial(std::u16string_view text) {
    // "Lee Sr.": some write it among the given names.
    const std::size_t last = text.rfind(u' ') + 1;
    // "Lee Sr." becomes "L. Sr.": the call on what stands before the blank also deals with further
    // endings, and "Sr." alone is returned whole. Without a blank, rfind gives npos, and adding 1
    // wraps it to 0.
    if (Name_IsNeverAName(text.substr(last)))
        return last ? Name_Initial(text.substr(0, last - 1)) + u' ' + std::u16string(text.substr(last))
                    : std::u16string(text);
    // Only the first character counts: the middle names "Paul James" give "P.".
    if (text.empty() || !(Char_Type(text[0]) & CharIsLetter)) return {};
    std::size_t end = 1;
    while (Text_CharacterStart(text, end) != end) ++end;  // with its accents
    return std::u16string(text.substr(0, end)) + u".";
}

std::u16string Name_Nickname(const NameValue& aka) {
    const std::u16string text = Name_Format(aka, NameFull);
    return text.empty() ? text : u"\"" + text + u"\"";
}

std::u16string Name_FormatWithSpouse(const NameValue& husband, const NameValue& wife,
                                     const NameFormat& format, int name_setting) {
    const std::u16string_view husbands_surname = Name_GetPart(husband, NameSurname);
    // Without a surname of his, or without a pattern to put it in, her name is written as her own.
    if (husbands_surname.empty() || name_setting == WifeKeepsName || PartsOf(format.style).empty())
        return Name_Format(wife, format);
    Parts parts = PartsOf(wife, format.style, format.title, format.nickname);
    // Mary Jones, married to a Smith, is "Mary Jones Smith" in full, "Mary J. Smith" with
    // NameMiddleInitial and "Mary Smith" in styles without middle names. Her own middle names give
    // way.
    if (name_setting == WifeWithSurname) parts.middle = Name_GetPart(wife, NameSurname);
    parts.surname = husbands_surname;
    return Compose(PartsOf(format.style), parts);
}

// Builds a text for each, with a shared surname in just one of them, and joins them at the end. A
// text left empty drops out together with the "and", so one can stand for both.
std::u16string Name_FormatCouple(const NameOfCouple& husband, const NameOfCouple& wife, int style,
                                 bool combine, bool placeholder, bool wife_first) {
    const auto alone = [style](const NameOfCouple& one) {
        return Name_Format(one.name, NameFormat{style, one.title, one.nickname});
    };
    const auto nameless = [](const NameValue& name) {
        return Name_GetPart(name, NameSurname).empty() && Name_GetPart(name, NameGiven).empty();
    };
    const int base = BaseStyle(style);
    Parts his = PartsOf(husband.name, style, husband.title, husband.nickname);
    Parts hers = PartsOf(wife.name, style, wife.title, wife.nickname);
    std::u16string his_text, her_text;

    // Without a surname of his there is none to share, and she would lose her own.
    if (!combine || his.surname.empty() || nameless(wife.name) || PartsOf(base).empty()) {
        his_text = alone(husband);
        her_text = alone(wife);
    } else if (base == NameLastOnly) {
        // One text such as "Mr. Smith" stands for the couple, with the title of whoever comes
        // first. his_text stays empty.
        Parts one = hers;
        one.title = wife_first ? hers.title : his.title;
        one.surname = his.surname;
        her_text = Compose(u"TXS", one);
    } else if (base >= NameGivenOnly) {  // styles without a surname
        const auto given = [base](const Parts& one) {
            const std::u16string text = Compose(PartsOf(base), one);
            return text == one.title ? std::u16string() : text;  // a title alone is no name
        };
        his_text = given(his);
        her_text = given(hers);
    } else {
        // The shared surname stands with whoever is named last, or first where surnames come first. In the
        // long styles she keeps her own name before it.
        const bool surname_leads = base >= NameSurnameFirst && base <= NameListedSurname;
        const bool with_suffix = base != NameWithoutSuffix,
                   with_middle = base == NameFull || base == NameMiddleInitial || base == NameInitials ||
                                 base == NameSurnameFirst;
        // Has to come before hers.surname is overwritten. John Paul Smith and Mary Jones are "John
        // Paul and Mary Jones Smith" in full, "John P. and Mary J. Smith" with NameMiddleInitial,
        // and "John and Mary Smith" with NameFirstAndLast.
        if (with_middle)
            hers.middle = hers.surname;
        else
            his.middle = hers.middle = {};
        if (!with_suffix) his.suffix = hers.suffix = {};
        hers.surname = his.surname;
        // Title and nickname don't count, as they can't stand for a person beside the shared
        // surname.
        const auto has_more = [](const Parts& one) {
            return !one.given.empty() || !one.middle.empty() || !one.suffix.empty();
        };
        const bool she_has_more = has_more(hers), he_has_more = has_more(his);
        const std::u16string with = surname_leads ? std::u16string(u"S,TGMXF") : Initials(u"TGMXSF", style);
        const std::u16string without = surname_leads ? std::u16string(u"TGMXF") : Initials(u"TGMXF", style);
        // Otherwise he would be left with the surname alone: "Smith and Mary" instead of "Smith,
        // Mary".
        if (surname_leads && !he_has_more && she_has_more) {
            her_text = Compose(with, hers);
        } else if (!wife_first) {
            // If she has only a surname and the style drops it as her middle name, "John Smith" is
            // all there is to write.
            if (!she_has_more) {
                his_text = Compose(with, his);
            } else {
                // Without a given name his text may be the title alone, as in "Mr. and Mrs. Mary
                // Smith".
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
    // Only someone with neither given name nor surname gets a placeholder here. A name that the
    // style leaves out doesn't, unless both texts end up empty.
    if (nameless(husband.name)) his_text = OrPlaceholder(his_text, placeholder);
    if (nameless(wife.name)) her_text = OrPlaceholder(her_text, placeholder);
    const std::u16string &first = wife_first ? her_text : his_text,
                         &second = wife_first ? his_text : her_text;
    const std::u16string joint =
        !first.empty() && !second.empty() ? String_Load(Text::AndBeforeLast) : std::u16string();
    return OrPlaceholder(first + joint + second, placeholder);
}

std::u16string Name_GetSurname(const NameValue& name) {
    const NameValue::Place place = name.parts[NameSurname];
    const std::u16string& text = name.text;
    if (place.first >= text.size())  // "\\" says that there is none
        return std::ranges::count(text, u'\\') >= 2 ? u"\\\\" : u"";
    // Each side is looked at by itself, so a mark typed without its partner comes back alone.
    const bool opened = text.rfind(u'\\', place.first) != text.npos,
               closed = text.find(u'\\', place.last) != text.npos;
    return (opened ? u"\\" : u"") + std::u16string(Name_GetPart(name, NameSurname)) + (closed ? u"\\" : u"");
}

int Name_StepStyle(int style, int count, bool backward, bool* at_end) {
    if (at_end) *at_end = true;
    const int base = BaseStyle(style);
    for (const auto& group : groups) {
        // Stops before the zeros that pad the last group; NameTyped is 0 and would be found among
        // them.
        const auto end = std::find(group.begin(), group.end(), 0);
        const auto found = std::find(group.begin(), end, base);
        if (found == end) continue;
        const auto last = end - group.begin() - 1, at = found - group.begin();
        const auto to = std::clamp<std::ptrdiff_t>(at + (backward ? -count : count), 0, last);
        if (at_end) *at_end = to == (backward ? 0 : last);
        // The offset for capitals goes back on: NameUpperFull, 8, has the base 1, a step forward
        // gives 2, and 2 + 8 - 1 is 9.
        return group[static_cast<std::size_t>(to)] + style - base;
    }
    return style;
}

int Name_CapsStyle(int style) {
    // The first test keeps NameExchange from the addition, which would overflow. Styles in
    // capitals stay as they are: 8 + 7 is 15 and 22 + 7 is 29, neither of them in capitals.
    return style <= NameGivenOnly && HasCapitals(style + NameInCapitals) ? style + NameInCapitals : style;
}

int Name_DefaultTitleFormat() {
    // Read once. A text that isn't a number gives 0, which is NameTyped.
    static const int style = std::atoi(ToUtf8(String_Load(Text::TitleStyle)).c_str());
    return style;
}

bool Name_CheckGivenWords(std::u16string_view text) {
    // The words stand in two texts with neighbouring numbers, which have to stay together.
    for (const int list : {Text::NoGivenNames, Text::NoGivenNames + 1}) {
        const std::u16string words = String_Load(static_cast<std::uint32_t>(list));
        for (std::size_t at = 0; at < words.size();) {
            const std::size_t end = std::min(words.find(u' ', at), words.size()), length = end - at;
            // A listed word has to fill the text or begin it, up to a blank or dot: "infant"
            // matches "Infant Smith" but not "Infanta".
            const bool ends = text.size() == length ||
                              (text.size() > length && (text[length] == u' ' || text[length] == u'.'));
            if (length && ends &&
                Locale_StringCompare(text.substr(0, length), words.substr(at, length), IgnoreCase) == 0)
                return false;
            at = end + 1;
        }
    }
    return true;
}

int Name_Compare(const NameValue& a, const NameValue& b) {
    return Locale_StringCompare(Name_Format(a, NameSurnameFirst), Name_Format(b, NameSurnameFirst),
                                IgnoreCase);
}

int Name_CompareExact(const NameValue& a, const NameValue& b) {
    const int order = Name_Compare(a, b);
    // Names that tie, as they do when only case differs, are ordered by the typed text if their
    // parts lie at the same places: "SMITH" comes before "Smith".
    return order || a.parts != b.parts ? order : (a.text > b.text) - (a.text < b.text);
}
