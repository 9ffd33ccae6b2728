/*
 * Runs a script of operations that clear, copy, swap or move fields between two records of one
 * file, or within one record. Each operation is turned into a source and a target Field, whose
 * type decides how the value is read and written. Plain values travel as a Value from Get to Set,
 * while citations are chains of records and take their own path. Operations run in order, so a
 * later one sees what earlier ones have done. Custom facts that were emptied are removed only
 * after the whole script, since a later operation may still fill them.
 */
#include "model/fields/field_ops.h"

#include <optional>
#include <variant>

#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/fields/fields.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "storage/records/line.h"

namespace {

constexpr int cleared_status = 7;  // reads "unknown"

using Value = std::variant<DateValue, std::u16string, NameValue, int>;

// A place for one value: a field of a record, always in its first occurrence. It only refers to
// the file and holds no copy of the value.
struct Field {
    FamilyFile& file;
    RecordRef record;
    FIELDCODE code;

    // None for record number 0, and for a field of the wrong class, such as a marriage's field on
    // a person. Get then returns nothing and Set does nothing.
    FieldType Type() const {
        const FieldClass own = record.marriage ? FieldClass::Marriage : FieldClass::Individual;
        return record.number && Field_GetClass(code) == own ? Field_GetType(code) : FieldType::None;
    }

    // Nothing for citations, and for the types that scripts leave alone.
    std::optional<Value> Get() const {
        const RecordNo n = record.number;
        switch (Type()) {
            case FieldType::Date: return Fact_GetDate(file, record, code, 0);
            case FieldType::Text: return Line_ReadPart(file, Fact_GetLine(file, record, code, 0), code);
            case FieldType::RefNum: return (record.marriage ? Mrg_GetRefNum : Ind_GetRefNum)(file, n);
            case FieldType::Name:
                if (code != IND_NAME && code != IND_AKA) return std::nullopt;  // a relative's
                return Ind_GetName(file, n, code);
            case FieldType::Title: return Ind_GetTitle(file, n);
            case FieldType::Number: return Ind_GetNumber(file, n, code);
            case FieldType::Sex: return int{Ind_GetSex(file, n)};
            case FieldType::MarriageKind: return Mrg_GetKind(file, n);
            case FieldType::MarriageStatus: return Mrg_GetStatus(file, n);
            default: return std::nullopt;
        }
    }

    // The value must hold the alternative that belongs to this field's type, or std::get throws.
    // Callers ensure this by taking it from a field of the same type.
    void Set(const Value& value) const {
        using std::get, std::u16string;
        const RecordNo n = record.number;
        switch (Type()) {
            case FieldType::Date: return Fact_SetDate(file, record, code, 0, get<DateValue>(value));
            case FieldType::Text: return Fact_SetLineText(file, record, code, 0, get<u16string>(value));
            case FieldType::RefNum:
                return (record.marriage ? Mrg_SetRefNum : Ind_SetRefNum)(file, n, get<u16string>(value));
            case FieldType::Name: return Ind_SetName(file, n, code, get<NameValue>(value));
            case FieldType::Title: return Ind_SetTitle(file, n, get<u16string>(value));
            case FieldType::Number: return Ind_SetNumber(file, n, code, get<int>(value));
            case FieldType::Sex: return Ind_SetSex(file, n, static_cast<Sex>(get<int>(value)));
            case FieldType::MarriageKind: return Mrg_SetKind(file, n, get<int>(value));
            case FieldType::MarriageStatus: return Mrg_SetStatus(file, n, get<int>(value));
            default: return;
        }
    }
};

// Not by Cite_Delete: with the last citation that would take the occurrence away.
void ClearCitations(const Field& field) {
    const auto& [file, record, code] = field;
    // The head of the chain is kept here because the field forgets it below. The chain is freed
    // last, so that the field never points to freed records.
    const RecordNo list = Cite_GetChain(file, record, code);
    if (!list) return;
    if (Field_IsCustomFact(code))
        Fact_SetCites(file, record, code, 0, 0);
    else
        First_SetCites(file, record, code, 0);
    Cite_FreeChain(file, list);
}

void Clear(const Field& field) {
    const auto& [file, record, code] = field;
    if (code == FGS_ADDRESS) {
        // The address is a block of single fields, each cleared by its own type. This relies on
        // their codes being consecutive.
        for (FIELDCODE line = IND_STREET_1; line <= IND_PHONE; ++line) Clear({file, record, line});
        return;
    }
    // Notes and the address are handled before the type is asked, as they are cleared by their
    // code alone.
    if (record.number && code == (record.marriage ? FGS_NOTES_MRG : FGS_NOTES_IND))
        return Note_Set(file, record, u"");
    switch (field.Type()) {
        case FieldType::Citations: return ClearCitations(field);
        case FieldType::Title: return Ind_SetNameExt(file, record.number, ItemFmt_Default());
        // Kind and status have values of their own for "unknown"; the general case below would
        // write 0.
        case FieldType::MarriageKind: return field.Set(MarriageUnknown);
        case FieldType::MarriageStatus: return field.Set(cleared_status);
        default:
            // Writes the empty value of whatever type the field holds: an empty date, text or
            // name, or 0. Fields that Get can't read are left alone.
            if (const std::optional<Value> value = field.Get())
                field.Set(std::visit([]<class T>(const T&) { return Value(T()); }, *value));
    }
}

// Copy and Swap dereference Get without a check and rely on this test. Citations are let through
// by type, since Get returns nothing for them. The same code in two records is a pair; a field
// with itself is not.
bool ArePair(const Field& a, const Field& b) {
    return a.record.marriage == b.record.marriage && a.Type() == b.Type() &&
           (a.record != b.record || a.code != b.code) &&
           (a.Type() == FieldType::Citations || (a.Get() && b.Get()));
}

// False when not all of it fits.
bool Copy(const Field& from, const Field& to) {
    if (from.Type() == FieldType::Citations)
        return Cite_Copy(from.file, from.record, from.code, to.record, to.code);
    to.Set(*from.Get());
    return true;
}

void Swap(const Field& a, const Field& b) {
    switch (a.Type()) {
        case FieldType::Citations: return Cite_Swap(a.file, a.record, a.code, b.record, b.code);
        // For these types a swap leaves both fields as they are.
        case FieldType::Number:
        case FieldType::Title:
        case FieldType::MarriageKind:
        case FieldType::MarriageStatus: return;
        default:
            // Has to be read before the first Set overwrites it.
            const Value of_a = *a.Get();
            a.Set(*b.Get());
            b.Set(of_a);
    }
}

// Only now may a custom fact of which nothing is left go away.
void Tidy(FamilyFile& file, RecordRef record, const FieldOpScript& script) {
    if (!record.number || !Fact_HasFieldRefs(file, record)) return;
    for (const FieldOp& op : script) {
        // Either code may belong to this record, whichever side of the script it is on. Codes of
        // the other class have type None and are skipped.
        for (const FIELDCODE code : {op.source, op.target}) {
            if (!Field_IsCustomFact(code) || Field{file, record, code}.Type() == FieldType::None) continue;
            if (Fact_Count(file, record, code) && Fact_IsEmpty(Fact_Get(file, record, code, 0)))
                Fact_Delete(file, record, code, 0);
        }
    }
    // The operations may have changed dates, so the order of the facts is restored at the end.
    Fact_Sort(file, record);
}

}  // namespace

void FieldOp_Run(FamilyFile& file, RecordRef from, RecordRef to, const FieldOpScript& script) {
    for (const FieldOp& op : script) {
        const Field source{file, from, op.source}, target{file, to, op.target};
        // Clear uses the source alone and needs no partner.
        if (op.kind != FieldOp::Clear && !ArePair(source, target)) continue;
        switch (op.kind) {
            case FieldOp::Clear: Clear(source); break;
            case FieldOp::Copy: Copy(source, target); break;
            case FieldOp::Swap: Swap(source, target); break;
            case FieldOp::Move:
                // If some citations didn't fit, the source keeps all of its own, so none are lost.
                if (Copy(source, target)) Clear(source);
                break;
        }
    }
    Tidy(file, from, script);
    if (to != from) Tidy(file, to, script);
}
