/*
 * Turns the fields of persons and marriages into text, and typed text back into stored values; the
 * field's type chooses the way in both directions. Setting trims the text, has it parsed and
 * stored by type, and, where the stored form can differ from what was typed, puts that form into
 * the caller's string. Doubtful input goes to the optional FieldQuestions; without one it is
 * refused. Emptying a fact's date or text may delete the whole fact, which is tried before an
 * empty value is stored. A successful change of a person's name or first two dates also clears
 * flags that rested on the old ones.
 */
#include "model/field_text.h"

#include <cmath>

#include "model/citations.h"
#include "model/fact_order.h"
#include "model/family_ops.h"
#include "model/name_format.h"
#include "platform/base/locale.h"
#include "platform/base/texts.h"
#include "storage/attachment.h"
#include "storage/line.h"
#include "storage/preferences.h"
#include "storage/undo.h"

namespace {

constexpr int text_bad_number = 164, text_bad_value = 91015, text_delete_fact = 15718, text_no_name = 1588;
constexpr int text_height = 2510, text_weight = 2511, text_height_metric = 2512, text_weight_metric = 2513;
constexpr int action_delete_fact = 77;
constexpr double centimetres_in_metre = 100, grams_in_kilogram = 1000;

std::u16string Whole(int value) { return ToUtf16(std::to_string(value)); }

// Less than 50 grams gives no text, as one decimal would show it as zero. Whole kilograms go
// without a decimal: 70000 grams are formatted with none, 70500 with one.
std::u16string Kilograms(double grams) {
    const double kilograms = grams / grams_in_kilogram;
    if (kilograms < 0.05) return {};
    return FldValue_FormatFloat(kilograms, std::round(kilograms) == kilograms ? 0 : 1);
}
// Half a centimetre is 0.005 metres, the least that two decimals can still show; anything below
// gives no text.
std::u16string Metres(double centimetres) {
    return centimetres < 0.5 ? std::u16string() : FldValue_FormatFloat(centimetres / centimetres_in_metre, 2);
}

bool IsHeight(FIELDCODE code) {
    return code == IND_HEIGHT || code == IND_HEIGHT_DIV || code == IND_HEIGHT_MOD;
}

// In a metric file the codes for the larger and the smaller unit read alike: each height code
// gives the whole height in metres, and what is left gives the weight in kilograms. IND_PREF_MRG
// is a plain count and stays outside the units.
std::u16string NumberText(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    if (code == IND_PREF_MRG || !DBPrefsIsMetric(&file)) return Whole(Ind_GetNumber(file, n, code));
    return IsHeight(code) ? Metres(Ind_GetMeasure(file, n, IND_HEIGHT))
                          : Kilograms(Ind_GetMeasure(file, n, IND_WEIGHT));
}

// One text for the whole measure with its units, unlike NumberText, which fills the separate
// number fields. An unset measure, zero or less, gives no text instead of zeros.
std::u16string MeasureText(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    const float measure = Ind_GetMeasure(file, n, code);
    if (measure <= 0) return {};
    const bool height = code == IND_HEIGHT;
    if (DBPrefsIsMetric(&file))
        return Text_Format(String_Load(height ? text_height_metric : text_weight_metric),
                           {height ? Metres(measure) : Kilograms(measure)});
    const FIELDCODE whole = height ? IND_HEIGHT_DIV : IND_WEIGHT_DIV;
    // The smaller unit is read through the code right after the larger one, so these two codes
    // must stay neighbours for height and for weight.
    return Text_Format(String_Load(height ? text_height : text_weight),
                       {Whole(Ind_GetNumber(file, n, whole)), Whole(Ind_GetNumber(file, n, whole + 1))});
}

// Empty text counts as zero and so clears the number. A refusal leaves both the file and the typed
// text as they were.
bool StoreNumber(FamilyFile& file, RecordNo n, FIELDCODE code, std::u16string& text, FieldQuestions* ask) {
    constexpr int most = 9999;  // of any unit
    const auto refuse = [ask] {
        if (ask) ask->Warn(text_bad_number);
        return false;
    };
    // The same split as in NumberText, so that a number is read in the unit in which it was shown.
    if (code == IND_PREF_MRG || !DBPrefsIsMetric(&file)) {
        const auto value = text.empty() ? 0u : FldValue_ParseUnsigned(text);
        if (!value || *value > most) return refuse();
        Ind_SetNumber(file, n, code, static_cast<int>(*value));
    } else {
        // The limit applies to the typed metres or kilograms, before they are converted.
        const auto value = text.empty() ? 0.0 : FldValue_ParseFloat(text);
        if (!value || *value > most) return refuse();
        // "1.8" is stored as 180 centimetres. In a metric file the code of the smaller unit stores
        // nothing, and its text is set back to the stored measure below.
        if (code == IND_HEIGHT_DIV)
            Ind_SetMeasure(file, n, IND_HEIGHT, static_cast<float>(*value * centimetres_in_metre));
        if (code == IND_WEIGHT_DIV)
            Ind_SetMeasure(file, n, IND_WEIGHT, static_cast<float>(*value * grams_in_kilogram));
    }
    // Read back from the file, so the caller sees the number in its usual form.
    text = NumberText(file, n, code);
    return true;
}

// "Married" is only a marriage's date, "dead" only that of a death.
bool BelongsHere(DateValue date, FIELDCODE code) {
    // The base field stands for every kind of beginning, so the word also fits the date codes of
    // the single kinds, but not those of how a marriage ended.
    if (DateIsMarried(date)) return code == MRG_DATE_0 || Field_BaseField(code) == MRG_DATE_0;
    return !DateIsDead(date) || code == IND_DATE_1;
}

// A word that was understood but doesn't belong to the field comes back as DateNotUnderstood, so
// that ResolveDate treats it like any other unreadable date.
DateParse Parse(const FamilyFile& file, FIELDCODE code, std::u16string_view text) {
    DateParse parsed = DateFromString(&file, text);
    if (!parsed.error && !BelongsHere(parsed.date, code)) {
        // "Deceased" where it can't be a date is the plain word for somebody who isn't living any more.
        constexpr int label_dead = 601, label_deceased = 529;
        if (DateIsDead(parsed.date) &&
            Locale_StringCompare(Locale_Id(), 1, text, ToUtf16(Label(label_dead))) == 0)
            parsed = DateFromString(&file, ToUtf16(Label(label_deceased)));
        // The replacement has to pass the same test, since it may be refused for this field as
        // well.
        if (parsed.error || !BelongsHere(parsed.date, code)) return {DateEmpty, DateNotUnderstood};
    }
    return parsed;
}

// Years up to 99 are put to the user, later ones are kept: of a range from 1898 to 2, only the 2
// is asked about. Giving up turns the error into DateNotUnderstood, which makes ResolveDate offer
// the whole text for correction instead of asking for the century again.
DateParse AskYears(DateParse parsed, FieldQuestions& ask) {
    const auto century = [&ask](int year) { return year > 99 ? std::optional(year) : ask.AskCentury(year); };
    if (!DateIsRange(parsed.date)) {
        const auto year = century(DateGetYear(parsed.date));
        return year ? DateCheck(parsed.date, *year) : DateParse{DateEmpty, DateNotUnderstood};
    }
    const auto first = century(DateGetYear(DateGetFirstYear(parsed.date)));
    // Once the first question is given up, the second is not asked; the empty answer is passed on.
    const auto last = first ? century(DateGetYear(DateGetLastYear(parsed.date))) : first;
    return last ? DateCheck2(parsed.date, *first, *last) : DateParse{DateEmpty, DateNotUnderstood};
}

// None when the text is refused or the user gives up; the text is then as it was typed last.
std::optional<DateValue> ResolveDate(const FamilyFile& file, FIELDCODE code, std::u16string& text,
                                     FieldQuestions* ask) {
    DateParse parsed = Parse(file, code, text);
    // Each answer is checked again, so an answer that brings a new error leads to another
    // question. Only a date without an error or giving up the correction ends the loop; without
    // anyone to ask, the first error does.
    while (parsed.error) {
        if (!ask) return {};
        if (parsed.error == DateTwoDigitYear) {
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

// Looks at the stored line, not at text that is being typed.
bool TextIsEmpty(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    const RecordNo line = record.marriage ? Mrg_GetFactLine(file, record.number, code, occurrence)
                                          : Ind_GetFactLine(file, record.number, code, occurrence);
    return Line_ReadPart(file, line, code).empty();
}

// A fact of which nothing is left goes away, so that an alternate takes its place. How a marriage ended is
// still known without a date and a place.
bool IsVanishingFact(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    // Only the main occurrence can vanish, and only if no citation hangs on it. The part being
    // edited is not looked at, because the caller already knows it to be empty; the other part
    // decides. Clearing a date while a place is still there therefore keeps the fact.
    const FIELDCODE date = Field_FactPart(code, FactDate);
    if (occurrence || !Field_IsFactField(code) || Field_BaseField(date) == MRG_DATE_1) return false;
    if (Cite_HasAny(file, record, code)) return false;
    return code == date ? TextIsEmpty(file, record, Field_FactPart(code, FactText), 0)
                        : Fact_GetDate(file, record, date, 0) == DateEmpty;
}

// None when there was nothing to delete.
std::optional<bool> DeleteVanishingFact(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence,
                                        std::u16string& text, FieldQuestions* ask) {
    // An empty result tells the caller to store the empty value in the usual way. False means that
    // alternates exist and the deletion was not confirmed, which is also the answer when there is
    // nobody to ask. True means that the fact is gone and there is nothing left to store.
    if (!IsVanishingFact(file, record, code, occurrence) || Fact_Count(file, record, code) == 0) return {};
    if (Fact_Count(file, record, code) > 1 && !(ask && ask->Confirm(text_delete_fact))) return false;
    Undo_BeginAction(file, action_delete_fact);
    // Taken before the deletion, because it is put back when no fact of the marriage's beginning
    // remains.
    const int kind = record.marriage ? Mrg_GetKind(file, record.number) : 0;
    Fact_Delete(file, record, code, 0);
    if (record.marriage) {
        if (!Fact_Count(file, record, MRG_DATE_0))
            Mrg_SetKind(file, record.number, kind);  // partners stay partners
        Rec_ResortMarriage(file, record.number);
    }
    // An alternate may have moved up, so the field can show its text now instead of being empty.
    text = Rec_GetFieldText(file, record, code);
    return true;
}

// Marriages are put in order again only when a date of their beginning changes; the dates of their
// end leave the order alone.
void StoreDate(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, DateValue date) {
    if (!record.marriage) return Ind_SetFactDate(file, record.number, code, date, occurrence);
    Mrg_SetFactDate(file, record.number, code, date, occurrence);
    if (Field_BaseField(code) == MRG_DATE_0) Rec_ResortMarriage(file, record.number);
}

// The date is settled completely before the file is touched, so a refusal or giving up changes no
// record.
bool SetDate(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, std::u16string& text,
             FieldQuestions* ask) {
    const auto date = ResolveDate(file, code, text, ask);
    if (!date) return false;
    if (*date == DateEmpty) {
        // When no fact was deleted, the empty date is stored below like any other.
        if (const auto deleted = DeleteVanishingFact(file, record, code, occurrence, text, ask))
            return *deleted;
    }
    StoreDate(file, record, code, occurrence, *date);
    text = DateToString(&file, *date);
    return true;
}

bool SetLine(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, std::u16string& text,
             FieldQuestions* ask) {
    // Lines that belong to no fact skip the deletion and are simply stored empty.
    if (text.empty() && Field_IsFactField(code)) {
        if (const auto deleted = DeleteVanishingFact(file, record, code, occurrence, text, ask))
            return *deleted;
    }
    if (record.marriage)
        Mrg_SetFactLine(file, record.number, code, text, occurrence);
    else
        Ind_SetFactLine(file, record.number, code, text, occurrence);
    return true;
}

// The lines of an address that stand together, and all of it. Countries differ in where the postal code
// stands.
std::u16string AddressText(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    // Reads the first occurrence; the part also tells Line_ReadPart which piece of the line is
    // wanted.
    const auto line = [&](FIELDCODE part) {
        return Line_ReadPart(file, Ind_GetFactLine(file, n, part), part);
    };
    // The separator appears only between two texts that both have something in them: without a
    // city, ", " is left out and the line starts with the state.
    const auto join = [](std::u16string a, std::u16string_view between, const std::u16string& b) {
        return a.empty() || b.empty() ? a + b : a.append(between) + b;
    };
    if (code == IND_ZIPCITY) return join(line(IND_ZIP), u" ", line(IND_CITY));
    if (code == IND_CITYSTZIP)
        return join(line(IND_CITY), u", ", join(line(IND_STATE), u"  ", line(IND_ZIP)));
    std::u16string all;
    // The city line comes from this same function, by the code set in the preferences. That code
    // must be one of the two handled above, since any other would call itself again without end.
    // Empty lines leave no gap, because join drops their line break.
    for (const std::u16string& each : {line(IND_STREET_1), line(IND_STREET_2),
                                       AddressText(file, n, DBPrefsGetCityZipField()), line(IND_COUNTRY)})
        all = join(all, u"\r\n", each);
    return all;
}

std::u16string CollapseBlanks(std::u16string_view text) {
    std::u16string collapsed;
    // The trimmed text can't start with a blank, so the first character is added before back() is
    // ever called on an empty string. "Ann   Lee" becomes "Ann Lee".
    for (const char16_t c : String_Trim(text))
        if (c != u' ' || collapsed.back() != u' ') collapsed += c;
    return collapsed;
}

// One of a table's values, by either of its words.
template <class Store>
bool SetValue(ValueTable table, std::u16string& text, FieldQuestions* ask, Store store) {
    // The store function is called only with a value found in the table; the text then becomes the
    // table's usual word for it, whichever word was typed.
    const auto value = FldValue_Parse(table, text);
    if (!value) {
        if (ask) ask->Warn(text_bad_value);
        return false;
    }
    store(*value);
    text = FldValue_Text(table, *value);
    return true;
}

// An unknown word leads to a question, not to a warning as in SetValue, and the answer is stored
// as if it had been typed. The text comes back in the short form, the one Rec_GetFieldText also
// gives.
bool SetSex(FamilyFile& file, RecordNo n, std::u16string& text, FieldQuestions* ask) {
    auto value = FldValue_Parse(ValueTable::Sex, text);
    if (!value && ask) value = ask->AskSex();
    if (!value) return false;
    Ind_SetSex(file, n, static_cast<Sex>(*value));
    text = FldValue_Text(ValueTable::Sex, *value, ValueForm::Short);
    return true;
}

// Text goes in as typed and comes out as it should now be shown. Only dates, texts, names and
// citations heed the occurrence; the other types have one value for each record.
bool StoreText(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, std::u16string& text,
               FieldQuestions* ask) {
    const RecordNo n = record.number;
    switch (Field_GetType(code)) {
        case FieldType::Date: return SetDate(file, record, code, occurrence, text, ask);
        case FieldType::Text: return SetLine(file, record, code, occurrence, text, ask);
        case FieldType::Number: return StoreNumber(file, n, code, text, ask);
        case FieldType::Sex: return SetSex(file, n, text, ask);
        case FieldType::Name: {
            // Blanks are collapsed before the name is built, so the stored name and the returned
            // text agree.
            const NameValue name = Name_SetText(CollapseBlanks(text));
            Ind_SetName(file, n, code, name, occurrence);
            text = name.text;
            return true;
        }
        case FieldType::Title:
            Ind_SetTitle(file, n, text);
            text = Ind_GetTitle(file, n);
            return true;
        case FieldType::RefNum:
            if (record.marriage)
                Mrg_SetRefNum(file, n, text);
            else
                Ind_SetRefNum(file, n, text);
            // Shown numbers are formatted by the preferences and can differ from what was typed.
            text = Rec_GetFieldText(file, record, code);
            return true;
        // Typed text adds a citation with this footnote; it doesn't replace those already there.
        case FieldType::Citations: {
            Citation citation;
            citation.footnote = text;
            return Cite_Add(file, record, code, citation, occurrence);
        }
        case FieldType::MarriageKind:
            return SetValue(ValueTable::MarriageKind, text, ask,
                            [&](int kind) { Mrg_SetKind(file, n, kind); });
        case FieldType::MarriageStatus:
            return SetValue(ValueTable::MarriageStatus, text, ask,
                            [&](int status) { Mrg_SetStatus(file, n, status); });
        // Other types, Measure among them, take no text: nothing is stored and the call still
        // succeeds.
        default: return true;
    }
}

}  // namespace

// Record number 0 stands for nobody and gives empty text, as does a type that has no text form.
std::u16string Rec_GetFieldText(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    const RecordNo n = record.number;
    if (!n) return {};
    switch (Field_GetType(code)) {
        case FieldType::Date:
            return DateToString(&file, record.marriage ? Mrg_GetFactDate(file, n, code, occurrence)
                                                       : Ind_GetFactDate(file, n, code, occurrence));
        case FieldType::Text:
            // These codes have no line of their own; their text is put together from the single
            // address lines, and the occurrence plays no part.
            if (code == IND_CITYSTZIP || code == IND_ZIPCITY || code == IND_ADDR_MULTILINE)
                return AddressText(file, n, code);
            return Line_ReadPart(file,
                                 record.marriage ? Mrg_GetFactLine(file, n, code, occurrence)
                                                 : Ind_GetFactLine(file, n, code, occurrence),
                                 code);
        case FieldType::Name: return Ind_GetName(file, n, code, occurrence).text;
        case FieldType::Number: return NumberText(file, n, code);
        case FieldType::Measure: return MeasureText(file, n, code);
        case FieldType::Sex: return FldValue_Text(ValueTable::Sex, Ind_GetSex(file, n), ValueForm::Short);
        case FieldType::Title: return Ind_GetTitle(file, n);
        case FieldType::RefNum:
            return record.marriage ? Pref_FormatMrgRefNum(file, Mrg_GetRefNum(file, n), n)
                                   : Pref_FormatIndRefNum(file, Ind_GetRefNum(file, n), n);
        case FieldType::MarriageKind: return FldValue_Text(ValueTable::MarriageKind, Mrg_GetKind(file, n));
        case FieldType::MarriageStatus:
            return FldValue_Text(ValueTable::MarriageStatus, Mrg_GetStatus(file, n));
        default: return {};
    }
}

std::u16string Rec_AttchFieldText(const FamilyFile& file, RecordNo attachment, FIELDCODE code) {
    // No attachment gives empty text, in the same way as record number 0 above.
    if (!attachment) return {};
    return code == ATTCH_DATE_ORIGIN ? DateToString(&file, Attch_GetDate(file, attachment))
                                     : Attch_GetText(file, attachment, code);
}

bool Rec_SetFieldText(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence,
                      std::u16string& text, FieldQuestions* ask) {
    // Trimming comes first, so that a field with nothing but blanks counts as empty and can clear
    // a number or delete a fact.
    text = String_Trim(text);
    // After a refusal the flags below stay as they are, since the name and dates they speak of
    // haven't changed. The text may still differ from the first input, if the user corrected a
    // date.
    if (!StoreText(file, record, code, occurrence, text, ask)) return false;
    // Whom the person was told apart from, and which errors were to be ignored, was said of the old name and
    // dates.
    if (!record.marriage && (code == IND_NAME || code == IND_DATE_0 || code == IND_DATE_1))
        for (const FIELDCODE flag : {IND_DONT_MAKE_SAME, IND_IGNORENAMEERR, IND_IGNOREDATEERR})
            if (Ind_GetFlag(file, record.number, flag)) Ind_SetFlag(file, record.number, flag, false);
    return true;
}

std::u16string Rec_IndName(const FamilyFile& file, RecordNo individual, int style, bool aka) {
    if (!individual) return String_Load(text_no_name);
    // Asking for the other name of somebody who has none gives the main name, so the caller
    // needn't check beforehand.
    const FIELDCODE code = aka && Ind_HasAka(file, individual) ? IND_AKA : IND_NAME;
    NameFormat format;
    format.style = style;
    format.placeholder = true;
    return Name_Format(Ind_GetName(file, individual, code), format);
}
