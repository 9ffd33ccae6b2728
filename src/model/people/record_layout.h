#pragma once
// Where the data of individuals and marriages stands in the family file; docs/family-file.md tells it in
// words. What most records don't have lies in side records, which exist only while they hold something.

#include "model/facts/fact_codes.h"

// An offset in the record itself, or in the side record that carries the field code `side`.
struct FieldPlace {
    FIELDCODE side = FIELDCODE_NONE;
    int offset = -1;
    constexpr bool Exists() const { return offset >= 0; }
};

// Of an individual's record
inline constexpr int IndDates = 0, IndLines = 8, IndAddress = 16, IndAttchs = 20, IndNameOverflow = 24,
                     IndGroups = 28, IndMoreMarriages = 48, IndFirstParents = 52, IndMarriages = 56,
                     IndNumbers = 72, IndName = 78, IndGroupH = 124;
inline constexpr int IndInlineMarriages = 4;
// Bytes of a name that stand in the record; the others lie in a chain.
inline constexpr int IndNameInline = 46;

// The individual's flag word. Each parent of the first parents' family has a bit and three bits of parentage;
// the other families keep the same in a byte.
inline constexpr int IndFatherLeftOut = 1 << 0, IndInCalendar = 1 << 1, IndInBooks = 1 << 2,
                     IndDontMakeSame = 1 << 3, IndMotherLeftOut = 1 << 14;
inline constexpr int IndSexShift = 5, IndFatherShift = 7, IndMotherShift = 10;

// Of side records
inline constexpr FieldPlace IndOldAttchs{IND_GROUP_B, 48}, IndIds{IND_GROUP_C, 52},
    IndHeight{IND_GROUP_D, 24}, IndWeight{IND_GROUP_D, 28}, IndRefNum{IND_GROUP_D, 32},
    IndMarks{IND_GROUP_D, 56}, IndAkaOverflow{IND_GROUP_E, 0}, IndAka{IND_GROUP_E, 4},
    IndNameFormat{IND_GROUP_E, 50}, IndMoreParents{IND_GROUP_E, 54}, IndFieldRefs{IND_GROUP_H, 8};

// Of a marriage's record
inline constexpr int MrgHusband = 0, MrgWife = 4, MrgChildren = 8, MrgDates = 24, MrgLines = 36,
                     MrgAttchs = 44, MrgGroupM = 48, MrgMoreChildren = 52, MrgKindStatus = 56,
                     MrgGroupOLow = 57;
inline constexpr int MrgInlineChildren = 4;
inline constexpr FieldPlace MrgRefNum{MRG_GROUP_M, 16}, MrgReserved{MRG_GROUP_M, 40},
    MrgGroupOHigh{MRG_GROUP_M, 56}, MrgFieldRefs{MRG_GROUP_O, 8};

// Nothing here fills them; what a file brings goes with the marriage.
inline constexpr FieldPlace MrgUnusedRecords[] = {{MRG_GROUP_O, 0}, {MRG_GROUP_O, 4}};
inline constexpr int RefNumLength = 11;

// The word that holds the number of a side record. The number of MRG_GROUP_O stands in two halves.
constexpr FieldPlace Place_OfSide(FIELDCODE side) {
    if (side >= IND_GROUP_A && side <= IND_GROUP_E)
        return {FIELDCODE_NONE, IndGroups + 4 * (side - IND_GROUP_A)};
    switch (side) {
        case IND_GROUP_H: return {FIELDCODE_NONE, IndGroupH};
        case IND_GROUP_I: return {IND_GROUP_H, 0};
        case IND_GROUP_J: return {IND_GROUP_H, 4};
        case MRG_GROUP_M: return {FIELDCODE_NONE, MrgGroupM};
        default: return {};
    }
}

// The parts of a standard fact, by any of its codes. A date's second half is kept only for ranges.
constexpr FieldPlace Place_OfDate(FIELDCODE code) {
    const int fact = Fact_Number(code);
    if (fact >= FactMarriage0 && fact < FactMarriage0 + 3)
        return {FIELDCODE_NONE, MrgDates + 4 * (fact - FactMarriage0)};
    if (fact < 2) return {FIELDCODE_NONE, IndDates + 4 * fact};
    if (fact < 9) return {IND_GROUP_A, 4 * (fact - 2)};
    if (fact < 15) return {IND_GROUP_B, 4 * (fact - 9)};
    return {};
}
constexpr FieldPlace Place_OfSecondHalf(FIELDCODE code) {
    const int fact = Fact_Number(code);
    if (fact >= FactMarriage0 && fact < FactMarriage0 + 3)
        return {MRG_GROUP_M, 44 + 4 * (fact - FactMarriage0)};
    if (fact < 13) return {IND_GROUP_I, 4 * fact};
    if (fact < 15) return {IND_GROUP_J, 4 * (fact - 13)};
    return {};
}
// Also of the address, death cause and medical notes.
constexpr FieldPlace Place_OfLine(FIELDCODE code) {
    if (code >= IND_STREET_1 && code <= IND_PHONE) return {FIELDCODE_NONE, IndAddress};
    if (code == IND_DEATH_CAUSE || code == IND_DEATH_CAUSE_SOURCE) return {IND_GROUP_D, 8};
    if (code == IND_MEDICAL || code == IND_MEDICAL_SOURCE) return {IND_GROUP_D, 16};
    const int fact = Fact_Number(code);
    if (fact == FactMarriage0 + 2) return {MRG_GROUP_M, 0};
    if (fact >= FactMarriage0 && fact < FactMarriage0 + 2)
        return {FIELDCODE_NONE, MrgLines + 4 * (fact - FactMarriage0)};
    if (fact < 2) return {FIELDCODE_NONE, IndLines + 4 * fact};
    if (fact < 9) return {IND_GROUP_A, 28 + 4 * (fact - 2)};
    if (fact < 15) return {IND_GROUP_B, 24 + 4 * (fact - 9)};
    return {};
}
constexpr FieldPlace Place_OfCites(FIELDCODE code) {
    if (code == IND_DEATH_CAUSE || code == IND_DEATH_CAUSE_SOURCE) return {IND_GROUP_D, 12};
    if (code == IND_MEDICAL || code == IND_MEDICAL_SOURCE) return {IND_GROUP_D, 20};
    const int fact = Fact_Number(code);
    if (fact == FactName) return {IND_GROUP_B, 52};
    if (fact >= FactMarriage0 && fact < FactMarriage0 + 3)
        return {MRG_GROUP_M, 4 + 4 * (fact - FactMarriage0)};
    if (fact < 2) return {IND_GROUP_D, 4 * fact};
    if (fact < 15) return {IND_GROUP_C, 4 * (fact - 2)};
    return {};
}
