#pragma once
// The tags of GEDCOM files. A tag is a small number; its texts are 11000 + tag (short), 11250 + tag (long)
// and 11500 + tag (the name of the fact that it becomes).

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "storage/field_code.h"

using GedTag = int;
enum : GedTag {
    GedUnknown = 0,
    GedABBR = 1,
    GedADDR = 2,
    GedADR1 = 3,
    GedADR2 = 4,
    GedADOP = 5,
    GedAGE = 7,
    GedAGNC = 8,
    GedALIA = 9,
    GedANUL = 12,
    GedASSO = 13,
    GedAUTH = 14,
    GedBAPL = 15,
    GedBIRT = 19,
    GedCALN = 24,
    GedCAUS = 26,
    GedCHAN = 28,
    GedCHAR = 29,
    GedCHIL = 30,
    GedCHR = 31,
    GedCITY = 33,
    GedCONC = 34,
    GedCONL = 36,
    GedCONT = 37,
    GedCORP = 39,
    GedCTRY = 41,
    GedDATA = 42,
    GedDATE = 43,
    GedDEAT = 44,
    GedDEST = 47,
    GedDIV = 48,
    GedENDL = 53,
    GedEVEN = 55,
    GedFAM = 56,
    GedFAMC = 57,
    GedFAMS = 59,
    GedFILE = 61,
    GedFORM = 62,
    GedGEDC = 63,
    GedGIVN = 64,
    GedHEAD = 66,
    GedHUSB = 67,
    GedINDI = 70,
    GedMARR = 76,
    GedMEDI = 78,
    GedNAME = 79,
    GedNICK = 83,
    GedNOTE = 85,
    GedNPFX = 86,
    GedNSFX = 87,
    GedOCCU = 89,
    GedPAGE = 92,
    GedPEDI = 93,
    GedPHON = 94,
    GedPLAC = 95,
    GedPOST = 96,
    GedPUBL = 99,
    GedQUAY = 100,
    GedREFN = 101,
    GedRELA = 102,
    GedRELI = 103,
    GedREPO = 104,
    GedROLE = 110,
    GedSEX = 111,
    GedSLGC = 112,
    GedSLGS = 113,
    GedSOUR = 114,
    GedSPFX = 115,
    GedSTAE = 117,
    GedSTAT = 118,
    GedSUBM = 119,
    GedSURN = 121,
    GedTEMP = 122,
    GedTEXT = 123,
    GedTIME = 124,
    GedTITL = 125,
    GedTRLR = 126,
    GedTYPE = 127,
    GedVERS = 128,
    GedWIFE = 129,
    // Our own.
    GedComment = 137,
    GedDaughter = 138,
    GedFather = 140,
    GedFemale = 141,
    GedFostering = 142,
    GedLabel = 146,
    GedMale = 148,
    GedMother = 150,
    GedMarriedName = 151,
    GedMarriageCount = 152,
    GedNumber = 153,
    GedOrganization = 155,
    GedFactNames = 159,
    GedSibling = 160,
    GedSealedToParents = 161,
    GedSon = 162,
    GedUnit = 163,
    GedFact1 = 165,  // to 177: the facts with a place of their own in the individual's record
    GedStake = 181,
    GedUnitNumber = 182,
    GedToMother = 183,
    GedToFather = 184,
    GedMarriageKind = 185,
    GedMarriageStatus = 186,
    GedMedical = 198,
    // What tags 101, 85, 165 and 166 stand for below an individual and below a family.
    GedIndRefNum = 203,
    GedMrgRefNum = 204,
    GedIndNote = 205,
    GedMrgNote = 206,
    GedMrgFact1 = 208,
    GedMrgFact2 = 210,
    GedMarriageEnding = 219,
    GedFactNames2 = 220,
    GedTagEnd = 221,
};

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
GedTag Ged_FieldToTag(FIELDCODE field);

struct GedFieldTag {
    FIELDCODE field;
    GedTag tag;
};

// How often each tag was met while reading.
class GedTagCounts {
  public:
    void Clear() { counts_.fill(0); }
    void Count(GedTag tag) { ++counts_[static_cast<std::size_t>(tag)]; }
    void CountInContext(GedTag tag, GedTag parent);
    int Of(GedTag tag) const { return counts_[static_cast<std::size_t>(tag)]; }
    // Met tags that hold something to import, after `after` in the order of the table; GedUnknown at the end.
    GedTag NextPresent(GedTag after, bool with_submitter) const;

  private:
    std::array<int, GedTagEnd> counts_{};
};
