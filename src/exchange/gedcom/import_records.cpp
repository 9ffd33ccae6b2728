#include "exchange/gedcom/import_state.h"
#include "model/fact_order.h"
#include "model/family_ops.h"
#include "model/field_values.h"
#include "platform/base/locale.h"

namespace {

constexpr int label_no = 497;

}  // namespace

void GedImport::ImportIndividual(RecordNo individual, RecordNo family) {
    const RecordRef record = IndRef(individual);
    Inside([&](GedTag tag) {
        switch (tag) {
            case GedUnknown: break;
            case GedFAMS: ImportSpouseLine(individual); break;
            case GedADOP:
            case GedFostering: ImportAdoption(individual, family, tag); break;
            case GedFAMC: ImportParentLine(individual); break;
            case GedNAME: ImportName(individual, IND_NAME); break;
            case GedASSO: ImportAssociate(record); break;
            case GedSEX: ImportSex(individual); break;
            case GedSOUR: ImportCitation(record, IND_NAME, 0); break;
            case GedTITL:
                if (IsLeftOut(tag)) return Skip();
                if (!Ind_GetTitle(file_, individual).empty()) return ImportEvent(record, tag);
                Ind_SetTitle(file_, individual, FitPlace(line_, Value(), 25, false));
                break;
            case GedFemale: SetSex(individual, SexFemale); break;
            case GedMale: SetSex(individual, SexMale); break;
            case GedToMother:
            case GedToFather: ImportParentage(individual, family, tag == GedToFather); break;
            default: ImportFact(record);
        }
    });
    Fact_Sort(file_, record);  // family files keep alternates in order
}

void GedImport::ImportFamily(RecordNo family) {
    Inside([&](GedTag tag) {
        switch (tag) {
            case GedUnknown: break;
            case GedANUL:
            case GedDIV:
            case GedMarriageEnding:
                if (SaysYes()) Mrg_SetStatus(file_, family, tag == GedANUL ? StatusAnnulled : StatusDivorced);
                ImportFact(MrgRef(family));
                break;
            case GedCHIL:
            case GedDaughter:
            case GedSon: ImportChild(family); break;
            case GedHUSB:
            case GedWIFE:
                if (const RecordNo spouse = Pointer(GedXrefKind::Individual))
                    LinkSpouse(spouse, family, tag == GedHUSB);
                break;
            case GedSOUR: ImportCitation(MrgRef(family), MRG_DATE_0, 0); break;
            case GedMarriageKind:
                if (const auto kind = FldValue_Parse(ValueTable::MarriageKind, Value()))
                    Mrg_SetKind(file_, family, *kind);
                break;
            case GedMarriageStatus:
                if (const auto status = FldValue_Parse(ValueTable::MarriageStatus, Value()))
                    Mrg_SetStatus(file_, family, *status);
                break;
            default: ImportFact(MrgRef(family));
        }
    });
    Fact_Sort(file_, MrgRef(family));
}

void GedImport::ImportChild(RecordNo family) {
    const GedTag tag = tag_;
    const RecordNo child = Pointer(GedXrefKind::Individual);
    if (!child) return;
    LinkChild(child, family);
    if (tag == GedDaughter) SetSex(child, SexFemale);
    if (tag == GedSon) SetSex(child, SexMale);
    ImportIndividual(child, family);  // what stands below is about this child in this family
}

void GedImport::SetSex(RecordNo individual, int sex) {
    const Sex known = Ind_GetSex(file_, individual);
    if (known != SexUnknown && known != sex) return Warn(GedWarnOtherSex);
    Ind_SetSex(file_, individual, static_cast<Sex>(sex));
}

void GedImport::ImportSex(RecordNo individual) {
    constexpr int text_unknown = 11796;
    const std::u16string value = Value();
    if (value.empty() || value == String_Load(text_unknown)) return;
    auto sex = FldValue_Parse(ValueTable::GedSex, value);
    if (!sex) sex = FldValue_Parse(ValueTable::Sex, value);
    if (!sex) return Warn(GedWarnSex);
    if (*sex != SexUnknown) SetSex(individual, *sex);
}

bool GedImport::SaysYes() {
    // Only a whole last word counts: "Reno" doesn't say no.
    const std::u16string value = String_Trim(Value());
    const std::u16string word = value.substr(value.find_last_of(u" ,") + 1);
    const std::u16string no = ToUtf16(Label(label_no));
    return word.empty() || (Locale_StringCompare(Locale_Id(), 1, word, no) != 0 &&
                            Locale_StringCompare(Locale_Id(), 1, word, no.substr(0, 1)) != 0);
}
