#pragma once
// The tags of GEDCOM files. A tag is a small number; its texts are 11000 + tag (short), 11250 + tag (long)
// and 11500 + tag (the name of the fact that it becomes).

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "storage/records/field_code.h"

using GedTag = int;
// Their numbers are stored in family files.
// clang-format off
enum : GedTag {
    GedUnknown = 0,
    // Those of the standard
    GedABBR = 1, GedADDR, GedADR1, GedADR2, GedADOP, GedAFN, GedAGE, GedAGNC, GedALIA, GedANCE = 10, GedANCI,
    GedANUL, GedASSO, GedAUTH, GedBAPL, GedBAPM, GedBARM, GedBASM, GedBIRT, GedBLES = 20, GedBatch, GedBLOB,
    GedBURI, GedCALN, GedCAST, GedCAUS, GedCENS, GedCHAN, GedCHAR, GedCHIL = 30, GedCHR, GedCHRA, GedCITY,
    GedCONC, GedCONF, GedCONL, GedCONT, GedCOPR, GedCORP, GedCREM = 40, GedCTRY, GedDATA, GedDATE, GedDEAT,
    GedDESC, GedDESI, GedDEST, GedDIV, GedDIVF, GedDSCR = 50, GedEDUC, GedEMIG, GedENDL, GedENGA, GedEVEN,
    GedFAM, GedFAMC, GedFAMF, GedFAMS, GedFCOM = 60, GedFILE, GedFORM, GedGEDC, GedGIVN, GedGRAD, GedHEAD,
    GedHUSB, GedIDNO, GedIMMI, GedINDI = 70, GedLANG, GedLEGA, GedMARB, GedMARC, GedMARL, GedMARR, GedMARS,
    GedMEDI, GedNAME, GedNATI = 80, GedNATU, GedNCHI, GedNICK, GedNMR, GedNOTE, GedNPFX, GedNSFX, GedOBJE,
    GedOCCU, GedORDI = 90, GedORDN, GedPAGE, GedPEDI, GedPHON, GedPLAC, GedPOST, GedPROB, GedPROP, GedPUBL,
    GedQUAY = 100, GedREFN, GedRELA, GedRELI, GedREPO, GedRESI, GedRESN, GedRETI, GedRFN, GedRIN,
    GedROLE = 110, GedSEX, GedSLGC, GedSLGS, GedSOUR, GedSPFX, GedSSN, GedSTAE, GedSTAT, GedSUBM,
    GedSUBN = 120, GedSURN, GedTEMP, GedTEXT, GedTIME, GedTITL, GedTRLR, GedTYPE, GedVERS, GedWIFE,
    GedWILL = 130,
    // Our own. GedFact1 to 13 are facts that the header names.
    GedLifeStory = 131, GedAward, GedAppointment, GedCategory, GedCounty, GedClan, GedComment, GedDaughter,
    GedDegree, GedFather = 140, GedFemale, GedFostering, GedIllness, GedInterests, GedLabel = 146,
    GedMembership, GedMale, GedMiscellaneous, GedMother = 150, GedMarriedName, GedMarriageCount, GedNumber,
    GedOffice, GedOrganization, GedRank, GedRemark, GedFactNames = 159, GedSibling = 160, GedSealedToParents,
    GedSon, GedUnit, GedTribe, GedFact1, GedFact2, GedFact3, GedFact4, GedFact5, GedFact6 = 170, GedFact7,
    GedFact8, GedFact9, GedFact10, GedFact11, GedFact12, GedFact13, GedStake = 181, GedUnitNumber,
    GedToMother, GedToFather, GedMarriageKind, GedMarriageStatus, GedEmployer, GedHealth, GedRecordNumber,
    GedStillborn = 190, GedSubmitterFirst, GedSubmitterMiddle, GedSubmitterLast, GedSubmitterAddress1,
    GedSubmitterAddress2, GedSubmitterZip = 197, GedMedical,
    // What REFN, NOTE, GedFact1 and GedFact2 stand for below an individual and below a family
    GedIndRefNum = 203, GedMrgRefNum, GedIndNote, GedMrgNote, GedIndFact1, GedMrgFact1, GedIndFact2,
    GedMrgFact2 = 210,
    // More of our own
    GedCauseOfDeath = 211, GedElected, GedExcommunication, GedMilitaryService, GedMission, GedNamesake,
    GedDeathOfSpouse, GedSeparation, GedMarriageEnding, GedFactNames2 = 220,
    GedTagEnd,
};
// clang-format on

// What a tag's line means, as bits.
enum GedTagFlags {
    GedTagName = 1,
    GedTagSex = 2,
    GedTagText = 4,
    GedTagToIndividual = 8,
    GedTagToFamily = 16,
    GedTagSubmitter = 32,
    GedTagEvent = 64,
    GedTagPlace = 128,
    GedTagNote = 256,
    GedTagTypedEvent = 512,
    GedTagAddress = 1024,
    GedTagPhone = 2048,
    GedTagMedical = 4096,
    GedTagRefNum = 8192,
};
int Ged_TagFlags(GedTag tag);  // 0: the tag takes no value
bool Ged_IsEventTag(GedTag tag);
bool Ged_IsAttributeTag(GedTag tag);  // a fact whose text is the tag's own value, as an occupation's
// Whether its line may say what there was, beside the place: of other events only the place is known.
bool Ged_TakesWords(GedTag tag);

GedTag Ged_TagByAnyText(std::string_view text);                      // the short or long text
GedTag Ged_TagByText(std::u16string_view fact_name, bool marriage);  // the tag whose fact has the name
std::string_view Ged_TagText(GedTag tag);
std::string_view Ged_TagAltText(GedTag tag);
std::u16string Ged_TagFactName(GedTag tag);

// What a tag means below the parent's line; GedUnknown where it isn't admitted.
GedTag Ged_MapTagInContext(GedTag tag, GedTag parent);
inline GedTag Ged_MapIndTag(GedTag tag) { return Ged_MapTagInContext(tag, GedINDI); }
inline GedTag Ged_MapMrgTag(GedTag tag) { return Ged_MapTagInContext(tag, GedFAM); }

// The five that always go to the same field: name, birth, death, marriage, sex.
bool Ged_IsFixedFactTag(GedTag tag);
// Those, and the tags of the record's other fields.
bool Ged_IsReservedTag(GedTag tag);
bool Ged_IsIndFactTag(GedTag tag);
bool Ged_IsMrgFactTag(GedTag tag);
FIELDCODE Ged_TagToField(GedTag tag);  // of the five fixed ones; 0 for others

struct GedFieldTag {
    FIELDCODE field;
    GedTag tag;
};

// How often each tag was met while reading.
class GedTagCounts {
  public:
    void Count(GedTag tag) { ++counts_[static_cast<std::size_t>(tag)]; }
    void CountInContext(GedTag tag, GedTag parent);
    int Of(GedTag tag) const { return counts_[static_cast<std::size_t>(tag)]; }
    // Items are the tags that were met and hold something to import: those that the user may leave out.
    bool IsItem(GedTag tag) const;
    std::vector<GedTag> Items() const;

  private:
    std::array<int, GedTagEnd> counts_{};
};
