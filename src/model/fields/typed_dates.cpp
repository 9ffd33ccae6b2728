// What a typed date means (field_text.h).
#include "model/fields/field_text.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/labels.h"

namespace {

// "Married" is only a marriage's date, "dead" only that of a death.
bool BelongsHere(DateValue date, FIELDCODE code) {
    // The second test also lets in the codes of a marriage's kind and status that stand for this
    // date.
    if (DateIsMarried(date)) return code == MRG_DATE_0 || Field_BaseField(code) == MRG_DATE_0;
    return !DateIsDead(date) || code == IND_DATE_1;
}

DateParse Parse(const FamilyFile& file, FIELDCODE code, std::u16string_view text) {
    DateParse parsed = DateFromString(&file, text);
    // A date can be well formed and still be wrong for its field; it is then reported as not
    // understood, like any other bad text.
    if (!parsed.error && !BelongsHere(parsed.date, code)) {
        // "Deceased" where it can't be a date is the plain word for somebody who isn't living any more.
        if (DateIsDead(parsed.date) && Field_GetClass(code) == FieldClass::Individual &&
            Locale_StringCompare(text, ToUtf16(Label(Name::Dead)), IgnoreCase) == 0)
            parsed = DateFromString(&file, ToUtf16(Label(Name::Deceased)));
        // Checked again because the second reading may fail too or give a date that doesn't belong
        // here either.
        if (parsed.error || !BelongsHere(parsed.date, code)) return {DateEmpty, DateNotUnderstood};
    }
    return parsed;
}

// Years above 99 are kept and smaller ones are asked about, so 1945 passes and 45 brings the
// question. In a range the first year comes first, and without an answer to it the second isn't
// asked. A missing answer becomes an error, which leads the caller to ask for a correction of the
// text.
DateParse AskYears(DateParse parsed, FieldQuestions& ask) {
    const auto century = [&ask](int year) { return year > 99 ? std::optional(year) : ask.AskCentury(year); };
    if (!DateIsRange(parsed.date)) {
        const auto year = century(DateGetYear(parsed.date));
        return year ? DateCheck(parsed.date, *year) : DateParse{DateEmpty, DateNotUnderstood};
    }
    const auto first = century(DateGetYear(DateGetFirstYear(parsed.date)));
    const auto last = first ? century(DateGetYear(DateGetLastYear(parsed.date))) : first;
    return last ? DateCheck2(parsed.date, *first, *last) : DateParse{DateEmpty, DateNotUnderstood};
}

}  // namespace

std::optional<DateValue> FldValue_ResolveDateError(const FamilyFile& file, FIELDCODE code,
                                                   std::u16string& text, FieldQuestions* ask) {
    DateParse parsed = Parse(file, code, text);
    // Each answer may bring a new error, so this goes on until the date is good or the user gives
    // up. Without somebody to ask, the first error ends it.
    while (parsed.error) {
        if (!ask) return {};
        if (parsed.error == DateTwoDigitYear) {
            // The century goes into the date, not into the text, which keeps its two digits until
            // the caller writes the date back.
            parsed = AskYears(parsed, *ask);
            continue;
        }
        const auto corrected = ask->CorrectDate(code, text, parsed.error);
        if (!corrected) return {};
        text = *corrected;
        parsed = Parse(file, code, text);
    }
    return parsed.date;
}
