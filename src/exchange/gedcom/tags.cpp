#include "exchange/gedcom/tags.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <vector>

#include "platform/base/resources/texts.h"

namespace {

constexpr int text_short = 11000, text_long = 11250, text_fact = 11500;

using Tags = std::span<const GedTag>;
bool Has(Tags tags, GedTag tag) { return std::ranges::find(tags, tag) != tags.end(); }

struct FlaggedTags {
    int flags;
    Tags tags;
};

// clang-format off
constexpr GedTag kNames[] = {GedALIA, GedNAME, GedNICK, GedMarriedName};
constexpr GedTag kTexts[] = {
    GedABBR, GedAFN, GedAGE, GedAGNC, GedANCE, GedANCI, GedASSO, GedAUTH, GedBLOB, GedCALN, GedCAUS, GedCHAR,
    GedCITY, GedCONC, GedCONT, GedCTRY, GedDATA, GedDESC, GedDESI, GedDEST, GedFILE, GedFORM, GedGIVN,
    GedLANG, GedMEDI, GedNPFX, GedNSFX, GedPAGE, GedPEDI, GedPOST, GedPUBL, GedQUAY, GedRELA, GedREPO, GedRFN,
    GedROLE, GedSPFX, GedSTAE, GedSTAT, GedSURN, GedTEMP, GedTEXT, GedTIME, GedTYPE, GedVERS, GedLifeStory,
    GedAward, GedCategory, GedCounty, GedClan, GedComment, GedIllness, GedInterests, GedLabel, GedMembership,
    GedMiscellaneous, GedMarriageCount, GedNumber, GedRank, GedRemark, GedTribe, GedStake, GedUnitNumber,
    GedToMother, GedToFather, GedMarriageKind, GedMarriageStatus, GedEmployer, GedHealth, GedRecordNumber,
    GedStillborn, GedSubmitterFirst, GedSubmitterMiddle, GedSubmitterLast, GedSubmitterAddress1,
    GedSubmitterAddress2, GedSubmitterZip, GedNamesake};
constexpr GedTag kToIndividuals[] = {
    GedCHIL, GedHUSB, GedWIFE, GedDaughter, GedFather, GedMother, GedSibling, GedSon};
constexpr GedTag kToFamilies[] = {GedFAMC, GedFAMS};
constexpr GedTag kEvents[] = {
    GedADOP, GedANUL, GedBAPL, GedBAPM, GedBARM, GedBASM, GedBIRT, GedBLES, GedBatch, GedBURI, GedCAST,
    GedCENS, GedCHAN, GedCHR, GedCHRA, GedCONF, GedCONL, GedCOPR, GedCORP, GedCREM, GedDATE, GedDEAT, GedDIV,
    GedDIVF, GedDSCR, GedEDUC, GedEMIG, GedENDL, GedENGA, GedFCOM, GedGRAD, GedIDNO, GedIMMI, GedMARB,
    GedMARC, GedMARL, GedMARR, GedMARS, GedNATI, GedNATU, GedNCHI, GedOCCU, GedORDN, GedPROB, GedPROP,
    GedRELI, GedRESI, GedRETI, GedSLGC, GedSLGS, GedSSN, GedTITL, GedWILL, GedAppointment, GedDegree,
    GedFostering, GedOffice, GedSealedToParents, GedFact1, GedFact2, GedFact3, GedFact4, GedFact5, GedFact6,
    GedFact7, GedFact8, GedFact9, GedFact10, GedFact11, GedFact12, GedFact13, GedIndFact1, GedMrgFact1,
    GedIndFact2, GedMrgFact2, GedCauseOfDeath, GedElected, GedExcommunication, GedMilitaryService, GedMission,
    GedDeathOfSpouse, GedSeparation, GedMarriageEnding};
constexpr GedTag kAddresses[] = {GedADDR, GedADR1, GedADR2};
constexpr GedTag kRefNums[] = {GedREFN, GedIndRefNum, GedMrgRefNum};
constexpr GedTag kNotes[] = {GedNOTE, GedIndNote, GedMrgNote};
constexpr GedTag kSubmitters[] = {GedSUBM}, kSources[] = {GedSOUR}, kSexes[] = {GedSEX}, kPlaces[] = {GedPLAC},
                 kTyped[] = {GedEVEN}, kPhones[] = {GedPHON}, kMedicals[] = {GedMedical};

constexpr FlaggedTags kFlags[] = {
    {GedTagName, kNames}, {GedTagSex, kSexes}, {GedTagText, kTexts}, {GedTagToIndividual, kToIndividuals},
    {GedTagToFamily, kToFamilies}, {GedTagSubmitter, kSubmitters}, {GedTagSubmitter | GedTagText, kSources},
    {GedTagEvent, kEvents}, {GedTagPlace, kPlaces}, {GedTagNote, kNotes}, {GedTagTypedEvent, kTyped},
    {GedTagAddress, kAddresses}, {GedTagPhone, kPhones}, {GedTagMedical, kMedicals},
    {GedTagRefNum, kRefNums}};

// They may have a date and a place like events, but say something about the person: the line's value.
constexpr GedTag kAttributes[] = {
    GedCAST, GedDSCR, GedEDUC, GedIDNO, GedNATI, GedNCHI, GedOCCU, GedPROP, GedRELI, GedSSN,
    GedTITL, GedMarriageCount};

// Tags without a value that are known all the same.
constexpr GedTag kStructures[] = {
    GedFAM, GedGEDC, GedHEAD, GedINDI, GedTRLR, GedFemale, GedMale, GedOrganization, GedFactNames, GedUnit,
    GedFactNames2};

// Tags of our own may stand for another one below a record.
struct Translation {
    GedTag from, to;
};
constexpr Translation kInIndividual[] = {
    {GedNOTE, GedIndNote}, {GedREFN, GedIndRefNum}, {GedFact1, GedIndFact1}, {GedFact2, GedIndFact2},
    {GedRecordNumber, GedIndRefNum}, {GedNumber, GedIndRefNum}, {GedRFN, GedIndRefNum}};
constexpr Translation kInFamily[] = {
    {GedNOTE, GedMrgNote}, {GedREFN, GedMrgRefNum}, {GedFact1, GedMrgFact1}, {GedFact2, GedMrgFact2},
    {GedRecordNumber, GedMrgRefNum}, {GedNumber, GedMrgRefNum}, {GedRFN, GedMrgRefNum}};

// What may stand below a line.
constexpr GedTag kEventDetails[] = {GedDATE, GedPLAC, GedSOUR, GedCAUS, GedTEMP, GedQUAY};
constexpr GedTag kContinuation[] = {GedCONT, GedCONC};
constexpr GedTag kChildDetails[] = {
    GedToMother, GedToFather, GedStillborn, GedIllness, GedADOP, GedSealedToParents, GedSLGC, GedFostering};
constexpr GedTag kNamedParts[] = {GedNAME, GedNumber};
constexpr GedTag kHeader[] = {
    GedSOUR, GedDEST, GedDATE, GedFILE, GedCHAR, GedSUBM, GedGEDC, GedFactNames, GedFactNames2};
constexpr GedTag kSubmitter[] = {GedNAME, GedADDR, GedPHON, GedComment, GedUnit};
constexpr GedTag kNameParts[] = {GedNPFX, GedGIVN, GedNICK, GedSPFX, GedSURN, GedNSFX};
constexpr GedTag kFamily[] = {
    GedHUSB, GedWIFE, GedCHIL, GedFather, GedMother, GedDaughter, GedSon, GedADDR, GedCITY, GedComment,
    GedCounty, GedRFN, GedCTRY, GedMarriageKind, GedMarriageStatus, GedNumber, GedPOST, GedRESI,
    GedMiscellaneous, GedRecordNumber, GedTEXT, GedTribe, GedANUL, GedCHAN, GedDIV, GedDIVF, GedENGA, GedEVEN,
    GedMARB, GedMARC, GedMARL, GedMARR, GedMARS, GedSLGS, GedCENS, GedDeathOfSpouse, GedSeparation,
    GedMarriageEnding};
constexpr GedTag kIndividual[] = {
    GedNAME, GedMarriedName, GedSEX, GedTITL, GedRELI, GedOCCU, GedADDR, GedAFN, GedASSO, GedCAST, GedPHON,
    GedFAMC, GedFAMS, GedALIA, GedFemale, GedMale, GedCategory, GedCITY, GedCounty, GedClan, GedComment,
    GedCTRY, GedEDUC, GedRecordNumber, GedIDNO, GedInterests, GedLANG, GedLifeStory, GedMembership,
    GedMiscellaneous, GedNATI, GedNumber, GedPOST, GedPROP, GedRank, GedREFN, GedMedical, GedRemark, GedRESI,
    GedSTAE, GedSSN, GedTEXT, GedTribe, GedAward, GedTEMP, GedDESI, GedANCI, GedWILL, GedDSCR, GedHealth,
    GedStillborn, GedIllness, GedNamesake, GedMarriageCount, GedNCHI, GedEmployer, GedAppointment, GedBAPL,
    GedBAPM, GedBARM, GedBASM, GedBIRT, GedBLES, GedBatch, GedBURI, GedCHAN, GedCHR, GedCHRA, GedCONF,
    GedCONL, GedCREM, GedDEAT, GedCauseOfDeath, GedDegree, GedElected, GedExcommunication, GedEMIG, GedENDL,
    GedEVEN, GedFact3, GedFact4, GedFact5, GedFact6, GedFact7, GedFact8, GedFact9, GedFact10, GedFact11,
    GedFact12, GedFact13, GedFCOM, GedGRAD, GedIMMI, GedNATU, GedORDN, GedOffice, GedPROB, GedRETI, GedCENS,
    GedMilitaryService, GedMission, GedADOP, GedSealedToParents, GedSLGC, GedFostering};

constexpr GedTag kWithEventDetails[] = {
    GedADOP, GedANUL, GedBAPL, GedBAPM, GedBARM, GedBASM, GedBIRT, GedBLES, GedBatch, GedBURI, GedCENS,
    GedCHAN, GedCHR, GedCHRA, GedCONF, GedCONL, GedDATA, GedDEAT, GedDIV, GedDIVF, GedEMIG, GedENDL, GedENGA,
    GedFCOM, GedGRAD, GedIMMI, GedMARB, GedMARC, GedMARL, GedMARR, GedMARS, GedNATU, GedORDN, GedPROB,
    GedPROP, GedRETI, GedSLGC, GedSLGS, GedAppointment, GedDegree, GedOffice, GedSealedToParents, GedFact1,
    GedFact2, GedFact3, GedFact4, GedFact5, GedFact6, GedFact7, GedFact8, GedFact9, GedFact10, GedFact11,
    GedFact12, GedFact13, GedIndFact1, GedMrgFact1, GedIndFact2, GedMrgFact2, GedCauseOfDeath, GedElected,
    GedExcommunication, GedMilitaryService, GedMission, GedNamesake, GedMarriageEnding};

struct Context {
    Tags admitted;
    std::span<const Translation> translations = {};
};

Context ContextOf(GedTag parent) {
    switch (parent) {
        case GedADDR:
        case GedComment: return {kContinuation};
        case GedCHIL:
        case GedDaughter:
        case GedSon: return {kChildDetails};
        case GedOrganization:
        case GedUnit:
        case GedStake: return {kNamedParts};
        case GedHEAD: return {kHeader};
        case GedSUBM: return {kSubmitter};
        case GedNAME: return {kNameParts};
        case GedFAM: return {kFamily, kInFamily};
        case GedINDI: return {kIndividual, kInIndividual};
        default: return Has(kWithEventDetails, parent) ? Context{kEventDetails} : Context{};
    }
}

// What becomes a fact, and what a field of the record.
constexpr GedTag kIndFacts[] = {
    GedADOP, GedAFN, GedANCI, GedAppointment, GedASSO, GedAward, GedBAPL, GedBAPM, GedBARM, GedBASM, GedBIRT,
    GedBLES, GedBatch, GedBURI, GedCAST, GedCategory, GedCENS, GedCHAN, GedCHR, GedCHRA, GedCITY, GedClan,
    GedComment, GedCONF, GedCONL, GedCounty, GedCREM, GedCTRY, GedDEAT, GedDESI, GedDegree, GedDSCR,
    GedEmployer, GedEDUC, GedEMIG, GedENDL, GedFCOM, GedGRAD, GedHealth, GedIDNO, GedIllness, GedIMMI,
    GedInterests, GedLANG, GedLifeStory, GedMembership, GedMiscellaneous, GedMarriedName, GedNATI, GedNATU,
    GedNCHI, GedMarriageCount, GedOCCU, GedOffice, GedORDN, GedPOST, GedPROB, GedPROP, GedRank, GedRELI,
    GedRemark, GedRESI, GedRETI, GedSLGC, GedSealedToParents, GedSSN, GedSTAE, GedStillborn, GedTITL,
    GedTribe, GedWILL, GedIndFact1, GedIndFact2, GedFact3, GedFact4, GedFact5, GedFact6, GedFact7, GedFact8, GedFact9,
    GedFact10, GedFact11, GedFact12, GedFact13, GedCauseOfDeath, GedElected, GedExcommunication,
    GedMilitaryService, GedMission, GedNamesake};
constexpr GedTag kMrgFacts[] = {
    GedANUL, GedCHAN, GedCITY, GedComment, GedCounty, GedCTRY, GedDeathOfSpouse, GedDIV, GedDIVF, GedENGA,
    GedMARB, GedMARC, GedMARL, GedMARR, GedMARS, GedMiscellaneous, GedPHON, GedPOST, GedRESI, GedSeparation,
    GedSLGS, GedTEXT, GedTribe, GedMrgFact1, GedMrgFact2};
constexpr GedTag kFixedFacts[] = {GedBIRT, GedDEAT, GedMARR, GedNAME, GedSEX};
constexpr GedTag kReserved[] = {
    GedADDR, GedALIA, GedNOTE, GedPHON, GedREFN, GedSUBM, GedTITL, GedMedical, GedIndRefNum, GedMrgRefNum,
    GedIndNote, GedMrgNote};
constexpr GedTag kFieldTags[] = {
    GedIndRefNum, GedMrgRefNum, GedIndNote, GedMrgNote, GedALIA, GedTITL, GedADDR, GedPHON, GedMedical};

constexpr GedFieldTag kFixedFields[] = {
    {IND_NAME, GedNAME}, {IND_DATE_0, GedBIRT}, {IND_DATE_1, GedDEAT}, {MRG_DATE_0, GedMARR},
    {IND_SEX, GedSEX}};
// clang-format on

// Some tags are read into a field, or not in this kind of record.
bool ComesBackAsFact(GedTag tag, bool marriage) {
    // The header would give it another name.
    const bool is_numbered = tag >= GedIndFact1 && tag <= GedMrgFact2;
    return !is_numbered && (tag < GedFact1 || tag > GedFact13) &&
           (Ged_TagFlags(tag) & (GedTagEvent | GedTagText)) &&
           Ged_MapTagInContext(tag, marriage ? GedFAM : GedINDI) == tag;
}

struct Texts {
    Texts() {
        for (GedTag tag = 1; tag < GedTagEnd; ++tag) {
            const auto i = static_cast<std::size_t>(tag);
            short_text[i] = ToUtf8(String_Load(static_cast<std::uint32_t>(text_short + tag)));
            long_text[i] = ToUtf8(String_Load(static_cast<std::uint32_t>(text_long + tag)));
            // Some tags share a text on purpose: reading takes the first.
            if (!Ged_TagFlags(tag) && !Has(kStructures, tag)) continue;
            by_text.emplace(short_text[i], tag);
            by_text.emplace(long_text[i], tag);
        }
        by_text.emplace("SNOTE", GedNOTE);  // GEDCOM 7 has a tag of its own for notes that have a record
        by_text.emplace("FACT", GedEVEN);   // since 5.5.1: the same for what isn't an event
        by_text.emplace("NMR", GedMarriageCount);
    }
    std::array<std::string, GedTagEnd> short_text, long_text;
    std::unordered_map<std::string_view, GedTag> by_text;
};
const Texts& TagTexts() {
    static const Texts texts;
    return texts;
}

}  // namespace

int Ged_TagFlags(GedTag tag) {
    static const auto flags = [] {
        std::array<int, GedTagEnd> all{};
        for (const FlaggedTags& row : kFlags)
            for (const GedTag t : row.tags) all[static_cast<std::size_t>(t)] = row.flags;
        return all;
    }();
    return flags[static_cast<std::size_t>(tag)];
}

bool Ged_IsEventTag(GedTag tag) { return Ged_TagFlags(tag) & (GedTagEvent | GedTagTypedEvent); }
bool Ged_IsAttributeTag(GedTag tag) { return !Ged_IsEventTag(tag) || Has(kAttributes, tag); }
bool Ged_TakesWords(GedTag tag) {
    return tag == GedEVEN || Ged_IsAttributeTag(tag) || Ged_TagText(tag).starts_with('_');
}

GedTag Ged_TagByAnyText(std::string_view text) {
    const auto found = TagTexts().by_text.find(text);
    return found == TagTexts().by_text.end() ? GedUnknown : found->second;
}

GedTag Ged_TagByText(std::u16string_view fact_name, bool marriage) {
    if (fact_name.empty()) return GedUnknown;
    for (const GedTag tag : marriage ? Tags(kMrgFacts) : Tags(kIndFacts))
        if (Ged_TagFactName(tag) == fact_name && ComesBackAsFact(tag, marriage)) return tag;
    return GedUnknown;
}

std::string_view Ged_TagText(GedTag tag) { return TagTexts().short_text[static_cast<std::size_t>(tag)]; }
std::string_view Ged_TagAltText(GedTag tag) { return TagTexts().long_text[static_cast<std::size_t>(tag)]; }
std::u16string Ged_TagFactName(GedTag tag) {
    return String_Load(static_cast<std::uint32_t>(text_fact + tag));
}

GedTag Ged_MapTagInContext(GedTag tag, GedTag parent) {
    const Context context = ContextOf(parent);
    for (const Translation& t : context.translations)
        if (t.from == tag) return t.to;
    return Has(context.admitted, tag) ? tag : GedUnknown;
}

bool Ged_IsFixedFactTag(GedTag tag) { return Has(kFixedFacts, tag); }
bool Ged_IsReservedTag(GedTag tag) { return Ged_IsFixedFactTag(tag) || Has(kReserved, tag); }
bool Ged_IsIndFactTag(GedTag tag) { return Has(kIndFacts, tag); }
bool Ged_IsMrgFactTag(GedTag tag) { return Has(kMrgFacts, tag); }

FIELDCODE Ged_TagToField(GedTag tag) {
    const auto found = std::ranges::find(kFixedFields, tag, &GedFieldTag::tag);
    return found == std::end(kFixedFields) ? FIELDCODE_NONE : found->field;
}

void GedTagCounts::CountInContext(GedTag tag, GedTag parent) {
    if (const GedTag meaning = Ged_MapTagInContext(tag, parent)) Count(meaning);
}

bool GedTagCounts::IsItem(GedTag tag) const {
    return Of(tag) && (Ged_IsFixedFactTag(tag) || Ged_IsIndFactTag(tag) || Ged_IsMrgFactTag(tag) ||
                       Has(kFieldTags, tag));
}

std::vector<GedTag> GedTagCounts::Items() const {
    std::vector<GedTag> items;
    for (GedTag tag = 1; tag < GedTagEnd; ++tag)
        if (IsItem(tag)) items.push_back(tag);
    return items;
}
