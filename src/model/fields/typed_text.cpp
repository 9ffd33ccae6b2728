// Typed text into the fields (field_text.h).
#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/fields/judgements.h"
#include "model/kin/family_ops.h"
#include "model/sources/citations.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/model.h"
#include "texts/undo.h"

namespace {

// Empty text counts as 0. Up to 9999 is accepted, and a refused number leaves both record and text
// alone.
bool StoreNumber(FamilyFile& file, RecordNo n, FIELDCODE code, std::u16string& text, FieldQuestions* ask) {
    constexpr int most = 9999;  // of any unit
    const auto refuse = [ask] {
        if (ask) ask->Warn(Text::BadNumber);
        return false;
    };
    // The preferred marriage is a plain number and takes whole numbers whatever the file's units
    // are; so do measures in a file that isn't metric.
    if (code == IND_PREF_MRG || !DBPrefsIsMetric(&file)) {
        const auto value = text.empty() ? 0u : FldValue_ParseUnsigned(text);
        if (!value || *value > most) return refuse();
        Ind_SetNumber(file, n, code, static_cast<int>(*value));
    } else {
        const auto value = text.empty() ? 0.0 : FldValue_ParseFloat(text);
        if (!value || *value > most) return refuse();
        // In a metric file the code of the large unit carries the entire measure with its
        // decimals, so it is rounded and stored under the code of the whole.
        if (code == IND_HEIGHT_DIV)
            Ind_SetMeasure(file, n, IND_HEIGHT, Ind_RoundMeasure(file, IND_HEIGHT, *value));
        if (code == IND_WEIGHT_DIV)
            Ind_SetMeasure(file, n, IND_WEIGHT, Ind_RoundMeasure(file, IND_WEIGHT, *value));
    }
    // Read back so that the user sees what was kept, after rounding.
    text = Rec_GetFieldText(file, IndRef(n), code);
    return true;
}

// Birth, death and marriage: when nothing is left of one it goes away, so that an alternate takes its place.
bool GoesWhenEmptied(FIELDCODE code) {
    // Any part of the fact will do, such as its text or its date, because the code is first turned
    // into that of the date.
    const FIELDCODE date = Field_FactPart(code, FactDate);
    return date == IND_DATE_0 || date == IND_DATE_1 || Field_BaseField(date) == MRG_DATE_0;
}

// With the field emptied, would nothing be left of the fact's first occurrence?
bool IsVanishingFact(const FamilyFile& file, RecordRef record, FIELDCODE code) {
    // A fact that has no occurrence can't vanish, nor can a field that is no fact.
    if (!Field_IsFactField(code) || Fact_Count(file, record, code) == 0) return false;
    const FIELDCODE date = Field_FactPart(code, FactDate);
    if (code != date) return Rec_FactIsBare(file, record, code, 0);
    // The date itself isn't looked at, as it is what is being emptied. Citations or a text keep
    // the fact alive.
    return !Cite_HasAny(file, record, code) &&
           Rec_GetFieldText(file, record, Field_FactPart(code, FactText)).empty();
}

// With a further occurrence, deleting needs a confirmation, because the alternate then shows in
// the emptied field; without somebody to ask it is refused. A sole occurrence goes without a
// question.
bool DeleteFirstFact(FamilyFile& file, RecordRef record, FIELDCODE code, std::u16string& text,
                     FieldQuestions* ask) {
    if (Fact_Count(file, record, code) > 1 && !(ask && ask->Confirm(Text::EmptyFactIsDeleted))) return false;
    const UndoAction action(file, Undo::DeleteFact);
    // Must be read before the deletion, after which the marriage may no longer tell its kind.
    const int kind = record.marriage ? Mrg_GetKind(file, record.number) : 0;
    Fact_Delete(file, record, code, 0);
    if (record.marriage) {
        if (!Fact_Count(file, record, MRG_DATE_0))
            Mrg_SetKind(file, record.number, kind);  // partners stay partners
        Rec_ResortMarriage(file, record.number);
    }
    // The field now shows the next occurrence, if there was one, so the text may come back filled
    // although it was emptied.
    text = Rec_GetFieldText(file, record, code);
    return true;
}

// An unresolved date changes nothing in the record. An empty one deletes a bare birth, death or
// marriage if it is the first occurrence; in other cases the fact stays and its date is stored as
// empty.
bool SetDate(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, std::u16string& text,
             FieldQuestions* ask) {
    const auto date = FldValue_ResolveDateError(file, code, text, ask);
    if (!date) return false;
    if (*date == DateEmpty && !occurrence && IsVanishingFact(file, record, code) && GoesWhenEmptied(code))
        return DeleteFirstFact(file, record, code, text, ask);
    Fact_SetDate(file, record, code, occurrence, *date);
    // The marriage's place among the others is worked out anew after its date has changed.
    if (Field_BaseField(code) == MRG_DATE_0) Rec_ResortMarriage(file, record.number);
    // The typed form gives way to the file's own, so a year typed with two digits comes back in
    // full.
    text = DateToString(&file, *date);
    return true;
}

bool SetLine(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, std::u16string& text,
             FieldQuestions* ask) {
    // The same rule as for dates: emptying the last thing left of a first birth, death or marriage
    // removes it.
    if (text.empty() && !occurrence && IsVanishingFact(file, record, code) && GoesWhenEmptied(code))
        return DeleteFirstFact(file, record, code, text, ask);
    if (text != Rec_GetFieldText(file, record, code, occurrence))  // which may have a mark that isn't shown
        Fact_SetLineText(file, record, code, occurrence, text);
    return true;
}

// One of a table's values, by either of its words.
template <class Store>
bool SetValue(ValueTable table, std::u16string& text, FieldQuestions* ask, Store store) {
    // Text that matches no value is refused with a warning, and `store` isn't called. After a
    // match the text becomes the table's own wording.
    const auto value = FldValue_Parse(table, text);
    if (!value) {
        if (ask) ask->Warn(Text::BadValue);
        return false;
    }
    store(*value);
    text = FldValue_Text(table, *value);
    return true;
}

bool SetSex(FamilyFile& file, RecordNo n, std::u16string& text, FieldQuestions* ask) {
    auto value = FldValue_Parse(ValueTable::Sex, text);
    // Text that isn't understood leads to a question here, not to a warning. Only without an
    // answer is the field refused.
    if (!value && ask) value = ask->AskSex();
    if (!value) return false;
    Ind_SetSex(file, n, static_cast<Sex>(*value));
    text = FldValue_Text(ValueTable::Sex, *value, ValueForm::Short);
    return true;
}

// Goes by the field's type. The text goes in as typed and in most cases comes back as the record
// now has it; false means that the value was refused.
bool StoreText(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence, std::u16string& text,
               FieldQuestions* ask) {
    const RecordNo n = record.number;
    switch (Field_GetType(code)) {
        case FieldType::Date: return SetDate(file, record, code, occurrence, text, ask);
        case FieldType::Text: return SetLine(file, record, code, occurrence, text, ask);
        case FieldType::Number: return StoreNumber(file, n, code, text, ask);
        case FieldType::Sex: return SetSex(file, n, text, ask);
        case FieldType::Name: {
            // Runs of blanks are collapsed before the name is stored, and the text follows the
            // stored name.
            const NameValue name = Name_SetText(Name_CollapseBlanks(text));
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
            text = Rec_GetFieldText(file, record, code);
            return true;
        case FieldType::Citations:
            // Typing adds a citation and replaces none, so empty text has nothing to do and counts
            // as success.
            return text.empty() || Cite_Add(file, record, code, {.text = text}, occurrence);
        case FieldType::MarriageKind:
            return SetValue(ValueTable::MarriageKind, text, ask,
                            [&](int kind) { Mrg_SetKind(file, n, kind); });
        case FieldType::MarriageStatus:
            return SetValue(ValueTable::MarriageStatus, text, ask,
                            [&](int status) { Mrg_SetStatus(file, n, status); });
        default: return true;
    }
}

// The individual's name and the dates of birth and death, on which the judgements rest. Nothing of
// a marriage counts.
bool TellsWho(RecordRef record, FIELDCODE code) {
    return !record.marriage && (code == IND_NAME || code == IND_DATE_0 || code == IND_DATE_1);
}

}  // namespace

void Rec_ForgetJudgements(FamilyFile& file, RecordRef record, FIELDCODE code) {
    if (!TellsWho(record, code)) return;
    // A flag that isn't set is left alone, so a record without judgements isn't written to.
    for (const FIELDCODE flag : {IND_DONT_MAKE_SAME, IND_IGNORENAMEERR, IND_IGNOREDATEERR})
        if (Ind_GetFlag(file, record.number, flag)) Ind_SetFlag(file, record.number, flag, false);
}

bool Rec_SetFieldText(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence,
                      std::u16string& text, FieldQuestions* ask) {
    text = String_Trim(text);
    // Has to be read before storing overwrites it. Other fields don't need it, as
    // Rec_ForgetJudgements ignores them anyway.
    const std::u16string before =
        TellsWho(record, code) ? Rec_GetFieldText(file, record, code, occurrence) : std::u16string();
    if (!StoreText(file, record, code, occurrence, text, ask)) return false;
    // Compared after storing, when the text has the form that was kept, not the one that was
    // typed. A refused value returns earlier and leaves the judgements standing.
    if (text != before) Rec_ForgetJudgements(file, record, code);
    return true;
}

bool Rec_SetShownFactText(FamilyFile& file, RecordRef record, FIELDCODE code, std::u16string& text,
                          FieldQuestions* ask) {
    // Goes further than Rec_SetFieldText: here any fact is deleted when its last content is
    // emptied, not just birth, death and marriage. It concerns the first occurrence, and the
    // trimmed copy serves only for this test.
    if (String_Trim(text).empty() && IsVanishingFact(file, record, code))
        return DeleteFirstFact(file, record, code, text, ask);
    return Rec_SetFieldText(file, record, code, 0, text, ask);
}
