/*
 * Tells for a field code which class of record holds it and what type of value it has, and relates
 * codes to facts and their labels. Fixed codes are looked up in an array that is built from a list
 * of ranges at compile time; codes of custom facts are worked out from their fact number and part.
 * The rest builds on this: finding the record of a row that a code belongs to, finding or adding a
 * fact by its label, and going between a marriage's kind or status and the fact that stands for
 * it.
 */
#include "model/fields/fields.h"

#include <array>

#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/people/marriage.h"

namespace {

// Both ends are included, and every code between them gets the same holder and type.
struct FieldRange {
    FIELDCODE first, last;
    FieldClass holder;
    FieldType type;
};
using enum FieldClass;
// Depends on the numeric order of the codes: a new code that falls between the ends of a range
// takes on its type without a change here. A code in no range has neither holder nor type. Where
// ranges overlap, the later row wins.
constexpr FieldRange ranges[] = {
    {IND_NAME, IND_AKA, Individual, FieldType::Name},
    {IND_PARENTS_MARRIAGES, IND_MARRIAGES, Individual, FieldType::MarriageList},
    {IND_SEX, IND_SEX, Individual, FieldType::Sex},
    {IND_PARENTAGES_1, IND_PARENTAGES_2, Individual, FieldType::Parentage},
    {IND_DATE_0, IND_DATE_14, Individual, FieldType::Date},
    {IND_LINE_0, IND_LINE_14, Individual, FieldType::Text},
    {IND_SOURCE_0, IND_SOURCE_14, Individual, FieldType::Citations},
    {IND_DEATH_CAUSE, IND_DEATH_CAUSE, Individual, FieldType::Text},
    {IND_DEATH_CAUSE_SOURCE, IND_DEATH_CAUSE_SOURCE, Individual, FieldType::Citations},
    {IND_MEDICAL, IND_MEDICAL, Individual, FieldType::Text},
    {IND_MEDICAL_SOURCE, IND_MEDICAL_SOURCE, Individual, FieldType::Citations},
    {IND_HEIGHT, IND_WEIGHT, Individual, FieldType::Measure},
    {IND_STREET_1, IND_PHONE, Individual, FieldType::Text},
    {IND_ATTCHS, IND_ATTCHS_USE, Individual, FieldType::Attachments},
    {IND_REF_NUM, IND_REF_NUM, Individual, FieldType::RefNum},
    {IND_IN_TREES_REPORTS_1, IND_DONT_MAKE_SAME, Individual, FieldType::Flag},
    {IND_GROUP_A, IND_GROUP_G, Individual, FieldType::Stored},
    {IND_DELETED, IND_TEMP_1, Individual, FieldType::Flag},
    {IND_NEXT_FREE, IND_NEXT_FREE, Individual, FieldType::Record},
    {MRG_HUSBAND, MRG_CHILDREN, Marriage, FieldType::Record},
    {MRG_DATE_0, MRG_DATE_2, Marriage, FieldType::Date},
    {MRG_LINE_0, MRG_LINE_2, Marriage, FieldType::Text},
    {MRG_SOURCE_0, MRG_SOURCE_2, Marriage, FieldType::Citations},
    {MRG_STATUS, MRG_STATUS, Marriage, FieldType::MarriageStatus},
    {MRG_KIND, MRG_KIND, Marriage, FieldType::MarriageKind},
    {MRG_REF_NUM, MRG_REF_NUM, Marriage, FieldType::RefNum},
    {MRG_ATTCHS, MRG_ATTCHS_USE, Marriage, FieldType::Attachments},
    {MRG_GROUP_M, MRG_GROUP_N, Marriage, FieldType::Stored},
    {ATTCH_IND_OWNER, ATTCH_MRG_OWNER, Attachment, FieldType::Record},
    {ATTCH_CAPTION, ATTCH_DESCRIPTION, Attachment, FieldType::Text},
    {ATTCH_OBJ_TYPE, ATTCH_OBJ_TYPE, Attachment, FieldType::ObjectType},
    {ATTCH_DATE_ORIGIN, ATTCH_DATE_ORIGIN, Attachment, FieldType::Date},
    {ATTCH_TYPE, ATTCH_OBJ, Attachment, FieldType::Stored},
    {SRCH_DATES_ALL, SRCH_DATES_ALL, None, FieldType::Date},
    {SRCH_TEXT_ALL, SRCH_TEXT_ALL, None, FieldType::Text},
    {SRCH_PARENTAGE, SRCH_PARENTAGE, None, FieldType::Parentage},
    {IND_HEIGHT_DIV, IND_PREF_MRG, Individual, FieldType::Number},
    {IND_FATHER, IND_PARENTS, Individual, FieldType::Name},
    {GLB_MARRIED, GLB_OTHER, Individual, FieldType::None},
    {FGS_SUB_NAME, GEDCOM_SUBMITTER, None, FieldType::Text},
    {IND_NAMEEXT, IND_NAMEEXT, Individual, FieldType::Stored},
    {IND_IN_TREES_REPORTS_2, IND_IN_TREES_REPORTS_2, Individual, FieldType::Flag},
    {IND_IMPORT_STATUS, IND_IMPORT_STATUS, Individual, FieldType::ImportStatus},
    {IND_ID, IND_ID, Individual, FieldType::Stored},
    {IND_NAME_SOURCE, IND_NAME_SOURCE, Individual, FieldType::Citations},
    {SRC_TITLE, SRC_MEDIUM, Source, FieldType::Text},
    {SRC_SOURCE, SRC_SOURCE, Source, FieldType::Number},
    {SRC_TEXT, SRC_FOOTNOTE, Source, FieldType::Text},
    {IND_GROUP_H, IND_GROUP_J, Individual, FieldType::Stored},
    {TODO_NOTE1, TODO_NOTE2, Journal, FieldType::Text},
    {FACT_LABEL, FACT_LABEL, Label, FieldType::None},
    {MRG_GROUP_O, MRG_GROUP_O, Marriage, FieldType::Stored},
    {ATTCH_OBJ_OTHER, ATTCH_OBJ_OTHER, Attachment, FieldType::Attachments},
    {ATTCH_CLIPBOARD_OWNER, ATTCH_CLIPBOARD_OWNER, Attachment, FieldType::Flag},
    {ATTCH_HEIGHT, ATTCH_WIDTH, Attachment, FieldType::Number},
    {IND_CITYSTZIP, IND_CITYSTZIP, Individual, FieldType::Text},
    {IND_PHOTO_OBJ, IND_PHOTO_OBJ, Individual, FieldType::None},
    {ATTCH_IN_SCRAPBOOK, ATTCH_IN_SCRAPBOOK, Attachment, FieldType::Flag},
    {ATTCH_SCRAPBOOK_NUM, ATTCH_SCRAPBOOK_NUM, Attachment, FieldType::Text},
    {IND_DEFAULT_NAME, IND_INDGROUP_COMMON, Individual, FieldType::Flag},
    {SRCH_PREF_TREE_1, SRCH_PREF_FAM_GRP, None, FieldType::Flag},
    {MRG_PHOTO_OBJ, MRG_PHOTO_OBJ, Marriage, FieldType::None},
    {ATTCH_STYLE_OWNER, ATTCH_STYLE_OWNER, Attachment, FieldType::Flag},
    {IND_TITLE, IND_TITLE, Individual, FieldType::Title},
    {ATTCH_NOT_IN_SHOW, ATTCH_NOT_IN_SHOW, Attachment, FieldType::Flag},
    {ATTCH_CONTRAST, ATTCH_CONTRAST, Attachment, FieldType::Number},
    {IND_FROM_CMV, IND_FROM_CMV, Individual, FieldType::Flag},
    {IND_ADDR_MULTILINE, IND_AGEATNEXTBDAY, Individual, FieldType::Text},
    {IND_IGNORENAMEERR, IND_IGNOREDATEERR, Individual, FieldType::Flag},
    {IND_ZIPCITY, IND_ZIPCITY, Individual, FieldType::Text},
    {TODO_DONE, TODO_DONE, Journal, FieldType::Flag},
    {TODO_STARS, TODO_KSRELMTYPE, Journal, FieldType::Number},
    {TODO_DATE_0, TODO_DATE_0, Journal, FieldType::Date},
    {IND_NAME_FMT, IND_NAME_FMT, Individual, FieldType::NameFormat},
    {ATTCH_SHOW_CAPTION, ATTCH_IS_PICCAPT, Attachment, FieldType::Flag},
    {SRCH_PREF_HP, SRCH_PREF_HP, None, FieldType::Flag}};

struct Descriptor {
    FieldClass holder = None;
    FieldType type = FieldType::None;
};
// Spreads the ranges over one entry for each code, so a lookup is a single index. As this happens
// at compile time, a range that goes beyond FIELDCODE_LAST doesn't compile.
constexpr auto descriptors = [] {
    std::array<Descriptor, FIELDCODE_LAST + 1> all;
    for (const FieldRange& range : ranges)
        for (FIELDCODE code = range.first; code <= range.last; ++code)
            all[static_cast<std::size_t>(code)] = {range.holder, range.type};
    return all;
}();

// Codes come from the styles of a file too, so they may be any number.
Descriptor Describe(FIELDCODE code) {
    // Custom facts have to be sorted out first, as they have no entry in the array. Other codes
    // below 0 or above FIELDCODE_LAST are read as FIELDCODE_NONE, which keeps the index within
    // bounds.
    if (!Field_IsCustomFact(code))
        return descriptors[static_cast<std::size_t>(code < 0 || code > FIELDCODE_LAST ? FIELDCODE_NONE
                                                                                      : code)];
    // The order must be that of the parts in a custom fact's codes, because Fact_Part is used as
    // the index.
    constexpr FieldType parts[CodesOfCustomFact] = {FieldType::Date, FieldType::Text, FieldType::Citations};
    return {Fact_IsOfMarriage(Fact_Number(code)) ? Marriage : Individual, parts[Fact_Part(code)]};
}

// Only looks: an unknown label gives FIELDCODE_NONE, and the file stays as it is. ByName is the
// one that adds.
FIELDCODE ByLabel(const FamilyFile& file, bool marriage, std::u16string_view label, FactPart part) {
    const FactNo fact = FactLabel_Find(file, marriage, label);
    return fact == FactNone ? FIELDCODE_NONE : Fact_FieldCode(fact, part);
}

// Finds the fact for a label and adds it to the file when there is none, so a mere question can
// change the file. With `or_fixed` a fixed field of that name goes first, but only if it belongs
// to the wanted class of record: a marriage field's name asked for individuals leads on to a
// custom fact. That fact is returned by the code of its date.
FIELDCODE ByName(FamilyFile& file, bool marriage, std::u16string_view label, bool or_fixed) {
    const FIELDCODE fixed = or_fixed ? Field_CodeByName(label, Caption::Name) : FIELDCODE_NONE;
    if (fixed && Field_GetClass(fixed) == (marriage ? FieldClass::Marriage : FieldClass::Individual))
        return fixed;
    return Fact_FieldCode(FactLabel_FindOrAdd(file, marriage, label), FactDate);
}

}  // namespace

FieldClass Field_GetClass(FIELDCODE code) { return Describe(code).holder; }
FieldType Field_GetType(FIELDCODE code) { return Describe(code).type; }

// Leads from a fact that stands for a marriage's kind or status back to the marriage's own field,
// keeping the part: its text code gives the text that belongs to MRG_DATE_0 or MRG_DATE_1. Other
// codes come back unchanged.
FIELDCODE Field_BaseField(FIELDCODE code) {
    const FactNo fact = Fact_Number(code);
    if (fact == FactNone || fact < FactMarriageKind) return code;
    // Kinds are numbered from FactMarriageKind and statuses from FactMarriageStatus, so this one
    // comparison tells them apart. It needs the highest kind to stay below FactMarriageStatus.
    return Field_FactPart(fact < FactMarriageStatus ? MRG_DATE_0 : MRG_DATE_1, Fact_Part(code));
}

// The opposite of Field_BaseField, for the two dates only. A marriage of kind 2 turns MRG_DATE_0
// into the date code of fact FactMarriageKind + 2. Text and citation codes, and MRG_DATE_2, give
// FIELDCODE_NONE.
FIELDCODE Field_MrgKindField(const FamilyFile& file, RecordNo marriage, FIELDCODE code) {
    if (code == MRG_DATE_0) return Fact_FieldCode(FactMarriageKind + Mrg_GetKind(file, marriage), FactDate);
    if (code == MRG_DATE_1)
        return Fact_FieldCode(FactMarriageStatus + Mrg_GetStatus(file, marriage), FactDate);
    return FIELDCODE_NONE;
}

bool Field_IsFactDefined(const FamilyFile& file, FIELDCODE code) {
    // The first test keeps codes that belong to no fact away from the search for a label.
    return Fact_Number(code) != FactNone && FactLabel_Exists(file, Fact_Number(code));
}

// A row holds an individual and a marriage side by side, and the code decides which is meant.
// Codes of other holders, such as attachments or sources, give an individual reference with number
// 0, which means no record.
RecordRef Field_GetRecord(const FieldRow& row, FIELDCODE code) {
    const FieldClass holder = Field_GetClass(code);
    return holder == Marriage ? MrgRef(row.marriage) : IndRef(holder == Individual ? row.individual : 0);
}

int Field_FactCount(const FamilyFile& file, const FieldRow& row, FIELDCODE code) {
    const RecordRef record = Field_GetRecord(row, code);
    // A field that isn't a fact counts as one occurrence, and so does a row without the record in
    // question; the facts are counted only when both are there.
    return record.number && Fact_Number(code) != FactNone ? Fact_Count(file, record, code) : 1;
}

FIELDCODE Field_IndFactByLabel(const FamilyFile& file, std::u16string_view label, FactPart part) {
    return ByLabel(file, false, label, part);
}
FIELDCODE Field_MrgFactByLabel(const FamilyFile& file, std::u16string_view label, FactPart part) {
    return ByLabel(file, true, label, part);
}
FIELDCODE Field_IndFactByName(FamilyFile& file, std::u16string_view label, bool or_fixed) {
    return ByName(file, false, label, or_fixed);
}
FIELDCODE Field_MrgFactByName(FamilyFile& file, std::u16string_view label, bool or_fixed) {
    return ByName(file, true, label, or_fixed);
}
