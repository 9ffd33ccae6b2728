#include "model/facts/first_facts.h"

#include "model/people/side_record.h"
#include "storage/indexes/name_index.h"
#include "storage/records/line.h"

namespace {

// The place, if the record is of the kind that has this fact.
FieldPlace Within(RecordRef record, FIELDCODE code, FieldPlace place) {
    const FactNo fact = Fact_Number(code);
    const bool of_marriage = fact >= FactMarriage0 && fact < FactName;
    return of_marriage == record.marriage ? place : FieldPlace{};
}

RecordNo Read(const FamilyFile& file, RecordRef record, FIELDCODE code, FieldPlace place) {
    place = Within(record, code, place);
    return place.Exists() ? Side_GetWord(file, record, place) : 0;
}

void Write(FamilyFile& file, RecordRef record, FIELDCODE code, FieldPlace place, RecordNo head) {
    place = Within(record, code, place);
    if (place.Exists()) Side_SetWord(file, record, place, head);
}

}  // namespace

DateValue First_GetDate(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    const FieldPlace place = Within(record, code, Place_OfDate(code));
    if (!place.Exists()) return DateEmpty;
    DateValue date{Side_GetWord(file, record, place, Date1stHalfEmpty), Date2ndHalfEmpty};
    if (DateIsRange(date))
        date.second = Side_GetWord(file, record, Place_OfSecondHalf(code), Date2ndHalfEmpty);
    return date;
}

void First_SetDate(FamilyFile& file, RecordRef record, FIELDCODE code, DateValue date) {
    const FieldPlace place = Within(record, code, Place_OfDate(code));
    if (!place.Exists() || date == First_GetDate(file, record, code)) return;
    // The order of birth dates goes by what the record holds.
    const bool is_birth = Fact_Number(code) == Fact_Number(IND_DATE_0);
    if (is_birth) NameNdx_Delete(file, record.number);
    Side_SetWord(file, record, place, date.first);
    Side_SetWord(file, record, Place_OfSecondHalf(code), date.second);
    if (is_birth) NameNdx_Insert(file, record.number);
}

RecordNo First_GetLine(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    return Read(file, record, code, Place_OfLine(code));
}
void First_SetLine(FamilyFile& file, RecordRef record, FIELDCODE code, RecordNo line) {
    Write(file, record, code, Place_OfLine(code), line);
}
void First_SetText(FamilyFile& file, RecordRef record, FIELDCODE code, std::u16string_view text) {
    if (!Within(record, code, Place_OfLine(code)).Exists()) return;
    const FIELDCODE field = Field_FactPart(code, FactText);
    First_SetLine(file, record, code,
                  Line_WritePart(file, record.number, First_GetLine(file, record, code), field, text));
}

RecordNo First_GetCites(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    return Read(file, record, code, Place_OfCites(code));
}
void First_SetCites(FamilyFile& file, RecordRef record, FIELDCODE code, RecordNo list) {
    Write(file, record, code, Place_OfCites(code), list);
}

RecordNo First_GetFieldRefs(const FamilyFile& file, RecordRef record) {
    return Side_GetWord(file, record, record.marriage ? MrgFieldRefs : IndFieldRefs);
}

void First_SetFieldRefs(FamilyFile& file, RecordRef record, RecordNo list) {
    Side_SetWord(file, record, record.marriage ? MrgFieldRefs : IndFieldRefs, list);
}
