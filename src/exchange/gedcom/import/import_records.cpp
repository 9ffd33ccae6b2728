// The records of people and families: which line goes where.
#include "exchange/gedcom/import/import_state.h"
#include "model/facts/fact_order.h"
#include "model/fields/field_values.h"
#include "model/kin/family_ops.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/exchange.h"
#include "texts/labels.h"

namespace {

bool IsEnding(GedTag tag) { return tag == GedANUL || tag == GedDIV || tag == GedMarriageEnding; }

// How a marriage began, or how it ended. Each way is a fact of its own, and the first is the marriage's kind
// or status.
struct Ways {
    FIELDCODE code;
    FactNo first_fact;
    int plain;  // that of a fact that didn't name its way
    void (*set)(FamilyFile&, RecordNo, int);
};
constexpr Ways beginnings{MRG_DATE_0, FactMarriageKind, MarriageMarried, Mrg_SetKind};
constexpr Ways endings{MRG_DATE_1, FactMarriageStatus, StatusNone, Mrg_SetStatus};

// Makes it the marriage's own. The date of a separation must not become that of the divorce by it.
void Prefer(FamilyFile& file, RecordNo marriage, const Ways& ways, int way, DateValue unknown) {
    const RecordRef record = MrgRef(marriage);
    const FIELDCODE code = Fact_FieldCode(ways.first_fact + way, FactDate);
    const FactValue own = Fact_Get(file, record, ways.code, 0);
    if (own.subcode == way) return;
    if (own.subcode != ways.plain && Fact_IsEmpty(own)) Mrg_SetFactDate(file, marriage, ways.code, unknown);
    if (Fact_Count(file, record, code))
        Fact_MakeFirst(file, record, code, 0);
    else if (own.subcode == ways.plain)
        ways.set(file, marriage, way);
    else
        Fact_PutFirst(file, record, code, {unknown, 0, 0, static_cast<std::uint8_t>(way), {}});
}

}  // namespace

void GedImport::ImportIndividual(RecordNo individual, RecordNo family) {
    const RecordRef record = IndRef(individual);
    const GedLine line = line_;
    std::vector<Citation> citations;
    bool is_private = false;
    Inside([&](GedTag tag) {
        if (IsDenied()) return LeaveOut(GedWarnDenied);
        if (SaysPrivate()) return void(is_private = true);
        switch (tag) {
            case GedFAMS: return ImportSpouseLine(individual);
            case GedADOP:
            case GedFostering: return ImportAdoption(individual, family, tag);
            case GedFAMC: return ImportParentLine(individual);
            case GedNAME: return ImportName(individual, IND_NAME);
            case GedASSO: return ImportAssociate(record);
            case GedSEX: return ImportSex(individual);
            case GedSOUR: return ReadCitation(citations);
            case GedFemale: return SetSex(individual, SexFemale);
            case GedMale: return SetSex(individual, SexMale);
            case GedToMother:
            case GedToFather: return ImportParentage(individual, family, tag == GedToFather);
            default: return ImportField(record);
        }
    });
    if (!is_own_) SettleOnlyName(individual);
    AddCitations(record, IND_NAME, 0, line, citations);
    if (is_private) MarkPrivate(record, IND_DATE_0);
    Fact_Sort(file_, record);  // family files keep alternates in order
}

// An end of which nobody says how it came: the marriage's own would read "No Ending".
void GedImport::NameEndings(RecordNo family) {
    const RecordRef record = MrgRef(family);
    const FIELDCODE unnamed = Fact_FieldCode(FactMarriageStatus + StatusNone, FactDate),
                    named = FactByName(record, Ged_TagFactName(GedMarriageEnding));
    while (named && Fact_Count(file_, record, unnamed)) {
        FactValue end = Fact_Take(file_, record, unnamed, 0);
        end.subcode = 0;
        Fact_Put(file_, record, named, Fact_Count(file_, record, named), end);
    }
}

void GedImport::ImportFamily(RecordNo family) {
    const RecordRef record = MrgRef(family);
    const GedLine line = line_;
    std::vector<int> ends;
    bool is_private = false, has_unnamed_end = false;
    kind_ = status_ = told_kind_ = {};
    family_citations_.clear();
    Inside([&](GedTag tag) {
        if (IsDenied()) {
            if (tag == GedMARR || line_.value == "MARR") told_kind_ = MarriageUnknown;
            return LeaveOut(GedWarnDenied);
        }
        if (!tag) HearKind(reader_.Text(line_.value));  // "1 _STAT Not Married"
        if (SaysPrivate()) return void(is_private = true);
        has_unnamed_end |= tag == GedMarriageEnding || Ged_MapMrgTag(tag) == GedMrgFact1;
        if (IsEnding(tag) && (tag != GedMarriageEnding || line_.value == "Y"))
            ends.push_back(tag == GedANUL ? StatusAnnulled : StatusDivorced);
        switch (tag) {
            case GedCHIL:
            case GedDaughter:
            case GedSon: return ImportChild(family);
            case GedHUSB:
            case GedWIFE:
                if (line_.Pointer() == GedVoid) return ImportAssociate(record);  // "2 PHRASE a sailor"
                if (const RecordNo spouse = Pointer(GedXrefKind::Individual))
                    LinkSpouse(spouse, family, tag == GedHUSB);
                return;
            case GedSOUR: return ReadCitation(family_citations_);
            case GedMarriageKind:
            case GedMarriageStatus: return HearKindOrStatus(tag, Value()) ? void() : LeaveOut();
            default: return ImportField(record);
        }
    });
    // What the file calls the status counts most, then the first end that it tells of.
    if (status_) ends.insert(ends.begin(), *status_);
    for (auto end = ends.rbegin(); end != ends.rend(); ++end)
        Prefer(file_, family, endings, *end, DateOfWord(u"Unknown"));
    if (has_unnamed_end) NameEndings(family);
    if (told_kind_ && !kind_ && !Fact_Count(file_, record, MRG_DATE_0)) {
        kind_ = told_kind_;
        if (kind_ == MarriageMarried) Mrg_SetFactDate(file_, family, MRG_DATE_0, DateOfWord(u"Married"));
    }
    // A wedding counts more than the years before it.
    if (!kind_ && !is_own_ &&
        Fact_Count(file_, record, Fact_FieldCode(FactMarriageKind + MarriageMarried, FactDate)))
        kind_ = MarriageMarried;
    if (kind_) Prefer(file_, family, beginnings, *kind_, DateOfWord(u"Unknown"));
    // Our older files have "1 MARR Y" beside its name where the status was all that was recorded.
    if (is_own_ && kind_ == MarriageMarried && DateIsMarried(Mrg_GetFactDate(file_, family, MRG_DATE_0)))
        Mrg_SetFactDate(file_, family, MRG_DATE_0, DateEmpty);
    AddCitations(record, MRG_DATE_0, 0, line, family_citations_);
    if (is_private) MarkPrivate(record, MRG_DATE_0);
    Fact_Sort(file_, record);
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
    if (line_.value == "M" || line_.value == "F")
        return SetSex(individual, line_.value == "M" ? SexMale : SexFemale);
    const std::u16string value = Value();
    if (value.empty() || value == String_Load(Text::UnknownSex)) return;
    auto sex = FldValue_Parse(ValueTable::GedSex, value);
    if (!sex) sex = FldValue_Parse(ValueTable::Sex, value);
    if (!sex) return Warn(GedWarnSex);
    if (*sex != SexUnknown) SetSex(individual, *sex);
}

bool GedImport::SaysPrivate() {
    if (line_.tag != "RESN") return false;
    const std::u16string word = String_Convert(reader_.Text(line_.value), CharLower);
    if (word.find(u"confidential") == word.npos && word.find(u"priva") == word.npos) return false;
    Skip();
    return true;
}

// One occurrence more of the fact, dated "Private": nothing is lost, and the user sees the mark and may
// delete it.
void GedImport::MarkPrivate(RecordRef record, FIELDCODE fact) {
    const int kind = record.marriage ? Mrg_GetKind(file_, record.number) : 0;
    Fact_Put(file_, record, fact, Fact_Count(file_, record, fact),
             {.date = DateOfWord(u"Private"), .subcode = static_cast<std::uint8_t>(kind)});
}

bool GedImport::IsDenied() {
    if (line_.tag == "NO") return true;
    if (line_.value.empty() || Ged_IsAttributeTag(tag_) || tag_ == GedEVEN) return false;
    std::u16string word = String_Convert(reader_.Text(line_.value), CharLower);
    // An end may say it behind its place. Only a whole word counts: "Reno" doesn't say no.
    if (IsEnding(tag_)) word.erase(0, word.find_last_of(u" ,") + 1);
    const std::u16string no = ToUtf16(Label(Name::No));
    return word == no || word == no.substr(0, 1);
}
