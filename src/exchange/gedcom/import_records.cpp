#include "exchange/gedcom/import_state.h"
#include "model/fact_order.h"
#include "model/family_ops.h"
#include "model/field_values.h"
#include "platform/base/locale.h"

namespace {

constexpr int most_links = 99;
constexpr int label_no = 497;
enum { ParentageAdopted = 2, ParentageFoster = 3 };

}  // namespace

void GedImport::ImportIndividual(RecordNo individual, RecordNo family) {
    const RecordRef record = IndRef(individual);
    Inside([&](GedTag tag) {
        switch (tag) {
            case GedUnknown:
            case GedFAMS:
            case GedFather:
            case GedMother:
            case GedSibling:
                break;  // families tell it
            case GedADOP:
            case GedFostering:
                ImportParentage(individual, family, tag);
                ImportFact(record);
                break;
            case GedFAMC:
                if (const RecordNo parents = Pointer(GedXrefKind::Family)) LinkChild(individual, parents);
                break;
            case GedNAME:
                ImportName(individual, IND_NAME);
                break;
            case GedSEX:
                ImportSex(individual);
                break;
            case GedSOUR:
                ImportCitation(record, IND_NAME, 0);
                break;
            case GedTITL:
                if (!IsLeftOut(tag)) Ind_SetTitle(file_, individual, FitPlace(Value(), 25, false));
                break;
            case GedFemale:
                SetSex(individual, SexFemale);
                break;
            case GedMale:
                SetSex(individual, SexMale);
                break;
            case GedToMother:
            case GedToFather:
                ImportParentage(individual, family, tag);
                break;
            default:
                ImportFact(record);
        }
    });
    Fact_Sort(file_, record);  // family files keep alternates in order
}

void GedImport::ImportFamily(RecordNo family) {
    Inside([&](GedTag tag) {
        switch (tag) {
            case GedUnknown:
                break;
            case GedANUL:
            case GedDIV:
            case GedMarriageEnding:
                if (SaysYes()) Mrg_SetStatus(file_, family, tag == GedANUL ? StatusAnnulled : StatusDivorced);
                ImportFact(MrgRef(family));
                break;
            case GedCHIL:
            case GedDaughter:
            case GedSon:
                ImportChild(family);
                break;
            case GedHUSB:
            case GedWIFE:
                if (const RecordNo spouse = Pointer(GedXrefKind::Individual))
                    LinkSpouse(spouse, family, tag == GedHUSB);
                break;
            case GedSOUR:
                ImportCitation(MrgRef(family), MRG_DATE_0, 0);
                break;
            case GedMarriageKind:
                if (const auto kind = FldValue_Parse(ValueTable::MarriageKind, Value()))
                    Mrg_SetKind(file_, family, *kind);
                break;
            case GedMarriageStatus:
                if (const auto status = FldValue_Parse(ValueTable::MarriageStatus, Value()))
                    Mrg_SetStatus(file_, family, *status);
                break;
            default:
                ImportFact(MrgRef(family));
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

RecordNo GedImport::Pointer(GedXrefKind kind) {
    const std::string_view id = line_.Pointer();
    const RecordNo record = xrefs_.Record(id, kind);
    if (!record) Warn(id.empty() ? GedWarnNoPointer : GedWarnNoRecord);
    return record;
}

void GedImport::LinkChild(RecordNo child, RecordNo family) {
    // Somebody has one father and one mother by birth; in further families only the same two count as that.
    bool has_father = false, has_mother = false;
    RecordNo father = 0, mother = 0;
    const std::vector<ParentLink> links = Rec_GetParentLinks(file_, child);
    for (const ParentLink& link : links) {
        if (link.marriage == family) return;
        if (link.father.parentage == ParentageNatural) {
            has_father = true;
            father = Rec_GetHusband(file_, link.marriage);
        }
        if (link.mother.parentage == ParentageNatural) {
            has_mother = true;
            mother = Rec_GetWife(file_, link.marriage);
        }
    }
    if (links.size() >= most_links) return Warn(GedWarnParents);
    if (Rec_GetChildCount(file_, family) >= most_links) return Warn(GedWarnChildren);
    const auto natural = [](bool has, RecordNo known, RecordNo here) {
        return !has || (known && known == here) ? ParentageNatural : ParentageNone;
    };
    ParentLink link;
    link.marriage = family;
    link.father.parentage = natural(has_father, father, Rec_GetHusband(file_, family));
    link.mother.parentage = natural(has_mother, mother, Rec_GetWife(file_, family));
    Rec_AddChild(file_, child, link);
}

void GedImport::LinkSpouse(RecordNo individual, RecordNo family, bool as_husband) {
    const RecordNo husband = Rec_GetHusband(file_, family), wife = Rec_GetWife(file_, family);
    if (individual == husband || individual == wife) return;
    if (husband && wife) return Warn(GedWarnFullFamily);
    if (Rec_GetMarriageCount(file_, individual) >= most_links) return Warn(GedWarnMarriages);
    if (as_husband ? husband : wife) as_husband = !as_husband;  // two husbands: one takes the other's place
    Rec_AddMarriage(file_, individual, family, as_husband);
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

void GedImport::ImportParentage(RecordNo individual, RecordNo family, GedTag tag) {
    const int position = family                                   ? Rec_FindParents(file_, family, individual)
                         : Rec_GetParentsCount(file_, individual) ? 1
                                                                  : 0;
    if (!position) return;
    ParentLink link = Rec_GetParentLink(file_, individual, position);
    if (tag == GedADOP || tag == GedFostering) {
        link.father.parentage = link.mother.parentage = tag == GedADOP ? ParentageAdopted : ParentageFoster;
        return Rec_SetParentLink(file_, individual, position, link);
    }
    const auto parentage = FldValue_Parse(ValueTable::Parentage, Value());
    if (!parentage || !family) return;
    const bool to_father = tag == GedToFather;
    (to_father ? link.father : link.mother).parentage = *parentage;
    Rec_SetParentLink(file_, individual, position, link);
    Rec_SyncParentLinks(file_, individual, position, to_father);
}

bool GedImport::SaysYes() {
    // Only a whole last word counts: "Reno" doesn't say no.
    const std::u16string value = String_Trim(Value());
    const std::u16string word = value.substr(value.find_last_of(u" ,") + 1);
    const std::u16string no = ToUtf16(Label(label_no));
    return word.empty() || (Locale_StringCompare(Locale_Id(), 1, word, no) != 0 &&
                            Locale_StringCompare(Locale_Id(), 1, word, no.substr(0, 1)) != 0);
}
