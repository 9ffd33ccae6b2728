/*
 * Turns what was entered for a field into a search criterion, or refuses it. The kind of value
 * decides the way: a choice is looked up, while typed text is trimmed and goes to a Compiler as a
 * date, a number or words. Dates and numbers share ParseRange, which splits off signs and bounds
 * and leaves the reading of one bound to a callback. Typed text is changed in the caller's
 * FindValues, so the trimmed or tidied form is what stays there.
 */
#include "search/find/find_values.h"

#include <algorithm>
#include <functional>

#include "platform/base/errors/error.h"
#include "platform/base/text/locale.h"
#include "texts/search.h"

namespace {

// The order counts: a longer sign stands before the shorter one it begins with, or "<= 1850" would
// be read as "<" followed by "= 1850".
constexpr struct {
    std::u16string_view sign;
    Compare compare;
} kSigns[] = {{u"<=", Compare::AtMost}, {u"<", Compare::Less},  {u">=", Compare::AtLeast},
              {u">", Compare::Greater}, {u"=", Compare::Equal}, {u"!=", Compare::NotEqual}};

// Takes it off the text.
Compare TakeSign(std::u16string& text) {
    text = String_Trim(text);
    for (const auto& row : kSigns) {
        if (!text.starts_with(row.sign)) continue;
        text = String_Trim(text.substr(row.sign.size()));
        return row.compare;
    }
    return Compare::None;
}

// Equal gets no sign, because a value without one is read back as Equal: "=1850" is tidied to
// "1850".
std::u16string SignOf(Compare compare) {
    for (const auto& row : kSigns)
        if (row.compare == compare && compare != Compare::Equal) return std::u16string(row.sign) + u' ';
    return {};
}

struct Compiler {
    std::nullopt_t Refuse(int message) const {
        ask.Warn(message);
        return std::nullopt;
    }

    // `read` gives a bound's value, and may settle its comparison; it tells the user when it fails.
    template <class Value, class Read, class InOrder>
    std::optional<SearchRange<Value>> ParseRange(const std::u16string& text, Read read,
                                                 InOrder in_order) const {
        if (text == u"=" || text == u"!=")
            return SearchRange<Value>{text == u"=" ? Compare::Empty : Compare::NotEmpty};
        const auto bound = [&](std::u16string typed, Compare& compare, Value& value) {
            compare = TakeSign(typed);
            if (typed.empty() || compare == Compare::NotEqual) return Refuse(Text::FindBadValue), false;
            const std::optional<Value> got = read(typed, compare);
            if (got) value = *got;
            return got.has_value();
        };
        SearchRange<Value> range;
        const std::size_t dots = text.find(u"..");
        if (!bound(text.substr(0, dots), range.compare, range.first)) return {};
        // Without a sign the dots decide: "1850" is an exact value, "1850..1900" starts at 1850
        // and includes it.
        if (range.compare == Compare::None)
            range.compare = dots == text.npos ? Compare::Equal : Compare::AtLeast;
        if (dots == text.npos) return range;

        // What stands before the dots has to be a lower limit, so "<1850..1900" and "=1850..1900"
        // are refused.
        if (range.compare != Compare::AtLeast && range.compare != Compare::Greater)
            return Refuse(Text::FindBadValue);
        // Further dots are skipped with the first two. In "1850.." no other character follows, and
        // min turns npos into the text's length; the empty rest is then refused by bound, so a
        // range has to have both ends.
        const std::u16string rest = text.substr(std::min(text.find_first_not_of(u'.', dots), text.size()));
        if (!bound(rest, range.second_compare, range.second)) return {};
        if (range.second_compare == Compare::None) range.second_compare = Compare::AtMost;
        if ((range.second_compare != Compare::AtMost && range.second_compare != Compare::Less) ||
            range.second == Value{})
            return Refuse(Text::FindBadValue);
        // Limits the wrong way round, as in "1900..1850", are well formed but can't be met, so the
        // user hears that nothing was found.
        if (!in_order(range.first, range.second))
            return Refuse(page == FindPage::Objects ? Text::FindNoObject : Text::FindNobody);
        return range;
    }

    std::optional<DateValue> ReadDate(std::u16string typed, Compare& compare) const {
        const std::optional<DateValue> date = FldValue_ResolveDateError(file, ATTCH_DATE_ORIGIN, typed, &ask);
        if (!date) return {};
        if (*date == DateEmpty) return Refuse(Text::FindBadValue);
        const int qualifier = DateGetQualifier(*date);
        // A date qualifier does the work of a sign: "before 1850" becomes Less with the plain date
        // 1850. A sign in front as well would give two comparisons for one bound, so that is
        // refused.
        if (qualifier != DateBefore && qualifier != DateAfter) return date;
        if (compare != Compare::None) return Refuse(Text::FindBadValue);
        compare = qualifier == DateBefore ? Compare::Less : Compare::Greater;
        return DateSet(DateGetYear(*date), DateGetMonth(*date), DateGetDay(*date), DatePlain);
    }

    std::optional<SearchCriterion> Dates(std::u16string& text) const {
        const auto range = ParseRange<DateValue>(
            text, std::bind_front(&Compiler::ReadDate, this),
            [](DateValue first, DateValue second) { return DateSearchCompare(first, second, DateNotLater); });
        if (!range) return {};
        std::u16string tidy = SignOf(range->compare) + DateToString(&file, range->first);
        if (range->second_compare != Compare::None)
            tidy += u" .. " + SignOf(range->second_compare) + DateToString(&file, range->second);
        // "=" and "!=" carry no date and stay as typed, as does a value whose tidy form would be
        // longer than FindTextLimit.
        if (range->first != DateEmpty && tidy.size() <= FindTextLimit) text = tidy;
        return Crit_AddDate(field, *range);
    }

    std::optional<SearchCriterion> Numbers(const std::u16string& text) const {
        const auto read = [&](const std::u16string& typed, Compare) -> std::optional<float> {
            const std::optional<double> number = FldValue_ParseFloat(typed);
            if (!number) return Refuse(Text::FindBadValue);
            return Ind_RoundMeasure(file, field, *number);
        };
        const auto range = ParseRange<float>(text, read, std::less_equal());
        return range ? std::optional(Crit_AddNumber(field, *range)) : std::nullopt;
    }

    std::optional<SearchCriterion> Words(std::u16string& text) const {
        if (text == u"=") return Crit_AddText(field, Compare::Empty);
        if (text == u"!=") return Crit_AddText(field, Compare::NotEmpty);
        // TakeSign cuts the sign off a copy; the user's text stays as it was typed.
        if (std::u16string after = text; TakeSign(after) != Compare::None)
            return Refuse(Text::FindSignWithWords);
        try {
            return Crit_AddText(field, Compare::Contains, text);
        } catch (const ProgramError& error) {
            if (error.code() != ErrorNoWordToFind && error.code() != ErrorTooManyWords) throw;
            return {};
        }
    }

    const FamilyFile& file;
    FindPage page;
    FIELDCODE field;
    FieldQuestions& ask;
};

}  // namespace

std::optional<SearchCriterion> Find_CompileValue(const FamilyFile& file, FindPage page, FindValues& values,
                                                 FieldQuestions& ask) {
    const FIELDCODE field = values.field;
    const FindValue kind = Find_ValueOf(field, page);
    if (kind == FindValue::None || kind == FindValue::Relatives) return Crit_AddNone(field);
    if (kind == FindValue::Choice) {
        // Chosen returns a copy, so turning the value round for an inverted field leaves the
        // remembered choice alone.
        SearchChoice choice = values.Chosen(Find_ListChoices(field));
        if (Find_IsInverted(field)) choice.value = !choice.value;
        return Crit_AddChoice(field, choice);
    }
    const Compiler compiler{file, page, field, ask};
    std::u16string& text = values.Typed(kind);
    text = String_Trim(text);
    if (text.empty()) return compiler.Refuse(Text::FindNoValue);
    if (kind == FindValue::Date) return compiler.Dates(text);
    return kind == FindValue::Number ? compiler.Numbers(text) : compiler.Words(text);
}
