/*
 * Reads fields of individuals, marriages and attachments as text for the user. The type that
 * belongs to a field code picks the function that fetches the value and the one that words it;
 * heights and weights also depend on whether the file is set to metric. Nothing here changes the
 * file, and a record number of 0 gives empty text. Two further functions tell whether a reference
 * number is made up for display and whether a fact has anything besides its text.
 */
#include "model/fields/field_text.h"

#include <cmath>

#include "model/facts/facts.h"
#include "model/kin/household.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "storage/objects/attachment.h"
#include "storage/records/line.h"
#include "texts/model.h"

namespace {

constexpr double centimetres_in_metre = 100, grams_in_kilogram = 1000;

std::u16string Whole(int value) { return ToUtf16(std::to_string(value)); }

std::u16string Kilograms(double grams) {
    const double kilograms = grams / grams_in_kilogram;
    if (kilograms < 0.05) return {};
    return FldValue_FormatFloat(kilograms, std::round(kilograms) == kilograms ? 0 : 1);
}
// 178 centimetres give 1.78. Below half a centimetre the two places would show only zeros, so the
// text is empty.
std::u16string Metres(double centimetres) {
    return centimetres < 0.5 ? std::u16string() : FldValue_FormatFloat(centimetres / centimetres_in_metre, 2);
}

// The codes for the parts of a height or weight have no metric counterpart. In a metric file each
// of them therefore gives the entire measure in metres or kilograms, while the preferred marriage
// is a plain number in both systems.
std::u16string NumberText(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    if (code == IND_PREF_MRG || !DBPrefsIsMetric(&file)) return Whole(Ind_GetNumber(file, n, code));
    return Field_IsHeight(code) ? Metres(Ind_GetMeasure(file, n, IND_HEIGHT))
                                : Kilograms(Ind_GetMeasure(file, n, IND_WEIGHT));
}

std::u16string MeasureText(const FamilyFile& file, RecordNo n, FIELDCODE code) {
    const float measure = Ind_GetMeasure(file, n, code);
    if (measure <= 0) return {};
    const bool height = code == IND_HEIGHT;
    if (DBPrefsIsMetric(&file))
        return Text_Format(String_Load(height ? Text::HeightMetric : Text::WeightMetric),
                           {height ? Metres(measure) : Kilograms(measure)});
    // The code of the second part must directly follow that of the first, for height and weight
    // alike, as it is reached by adding 1.
    const FIELDCODE whole = height ? IND_HEIGHT_DIV : IND_WEIGHT_DIV;
    return Text_Format(String_Load(height ? Text::Height : Text::Weight),
                       {Whole(Ind_GetNumber(file, n, whole)), Whole(Ind_GetNumber(file, n, whole + 1))});
}

}  // namespace

std::u16string Rec_GetFieldText(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    const RecordNo n = record.number;
    if (!n) return {};
    switch (Field_GetType(code)) {
        case FieldType::Date: return DateToString(&file, Fact_GetDate(file, record, code, occurrence));
        case FieldType::Text:
            // An individual's address goes through Rec_AddressText and takes no occurrence; other
            // texts are read as a part of the fact's line.
            if (Field_IsAddress(code) && !record.marriage) return Rec_AddressText(file, n, code);
            return Line_ReadPart(file, Fact_GetLine(file, record, code, occurrence), code);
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
    if (!attachment) return {};
    if (code == ATTCH_DATE_ORIGIN) return DateToString(&file, Attch_GetDate(file, attachment));
    // The range check relies on the text codes from caption to description being consecutive;
    // other codes give empty text.
    return code >= ATTCH_CAPTION && code <= ATTCH_DESCRIPTION ? Attch_GetText(file, attachment, code)
                                                              : std::u16string();
}

// Both must hold: the file numbers this kind of record automatically, and the record has no number
// stored. A stored number wins even while automatic numbering is on.
bool Rec_RefNumIsAuto(const FamilyFile& file, RecordRef record) {
    return DBPrefsGetRefNumbers(file, record.marriage ? RefMarriages : RefIndividuals).automatic &&
           (record.marriage ? Mrg_GetRefNum(file, record.number) : Ind_GetRefNum(file, record.number))
               .empty();
}

bool Rec_FactIsBare(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence) {
    return Fact_GetDate(file, record, code, occurrence) == DateEmpty &&
           !Cite_HasAny(file, record, code, occurrence);
}
