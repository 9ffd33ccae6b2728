#pragma once
// Facts and the field codes of their parts.
//
// A fact has a number: 0-14 the standard facts of individuals (0 birth, 1 death), 16-18 those of marriages,
// 20 the name; from 2048 on what the user named with a fact label (3072: of marriages). Each has up to three
// parts, and each part a field code.

#include <cstdint>

#include "storage/records/field_code.h"

enum FactPart : int { FactDate, FactText, FactCitations };

using FactNo = int;
enum : FactNo {
    FactMarriage0 = 16,
    FactName = 20,
    FactCustom = 2048,          // individuals
    FactCustomMarriage = 3072,  // marriages
    FactMarriageKind = 4096,    // + kind: the marriage's fact 16
    FactMarriageStatus = 4112,  // + status: the marriage's fact 17
    FactNone = 0xFFFF,          // the code belongs to no fact
};

// The standard facts' codes stand part by part: all dates, all texts, all citations. A custom fact has its
// codes in a row, of which the last three are unused.
inline constexpr int IndStandardFacts = 15, MrgStandardFacts = 3, CodesOfCustomFact = 6;
inline constexpr FIELDCODE FirstCustomCode = 2048;

constexpr bool Field_IsCustomFact(FIELDCODE code) { return code >= FirstCustomCode; }

constexpr FactNo Fact_Number(FIELDCODE code) {
    if (Field_IsCustomFact(code)) return FactCustom + (code - FirstCustomCode) / CodesOfCustomFact;
    if (code == IND_NAME || code == IND_NAME_SOURCE) return FactName;
    if (code >= IND_DATE_0 && code <= IND_SOURCE_14) return (code - IND_DATE_0) % IndStandardFacts;
    if (code >= MRG_DATE_0 && code <= MRG_SOURCE_2)
        return FactMarriage0 + (code - MRG_DATE_0) % MrgStandardFacts;
    return FactNone;
}

// Which part of its fact the code names. The name is a text; a code of no fact counts as a date.
constexpr FactPart Fact_Part(FIELDCODE code) {
    if (Field_IsCustomFact(code)) return FactPart((code - FirstCustomCode) % CodesOfCustomFact);
    if (code >= IND_DATE_0 && code <= IND_SOURCE_14) return FactPart((code - IND_DATE_0) / IndStandardFacts);
    if (code >= MRG_DATE_0 && code <= MRG_SOURCE_2) return FactPart((code - MRG_DATE_0) / MrgStandardFacts);
    return code == IND_NAME ? FactText : code == IND_NAME_SOURCE ? FactCitations : FactDate;
}

// The field code of a fact's part; 0 for no fact.
constexpr FIELDCODE Fact_FieldCode(FactNo fact, FactPart part) {
    if (fact == FactNone) return FIELDCODE_NONE;
    if (fact > FactName) return FirstCustomCode + CodesOfCustomFact * (fact - FactCustom) + part;
    if (fact == FactName) return part == FactCitations ? IND_NAME_SOURCE : IND_NAME;
    if (fact < IndStandardFacts) return IND_DATE_0 + fact + IndStandardFacts * part;
    return MRG_DATE_0 + fact - FactMarriage0 + MrgStandardFacts * part;
}

// The code of one part of the fact that `code` belongs to; `code` itself when it belongs to none. The name's
// date and text are both IND_NAME; death cause and medical notes are texts with citations, without a number.
constexpr FIELDCODE Field_FactPart(FIELDCODE code, FactPart part) {
    if (const FactNo fact = Fact_Number(code); fact != FactNone) return Fact_FieldCode(fact, part);
    const bool citations = part == FactCitations;
    if (code == IND_DEATH_CAUSE || code == IND_DEATH_CAUSE_SOURCE)
        return citations ? IND_DEATH_CAUSE_SOURCE : IND_DEATH_CAUSE;
    if (code == IND_MEDICAL || code == IND_MEDICAL_SOURCE)
        return citations ? IND_MEDICAL_SOURCE : IND_MEDICAL;
    return code;
}

constexpr bool Fact_IsOfMarriage(FactNo fact) {
    return (fact >= FactMarriage0 && fact < FactMarriage0 + MrgStandardFacts) ||
           (fact >= FactCustomMarriage && fact < FactMarriageStatus + 16);
}
