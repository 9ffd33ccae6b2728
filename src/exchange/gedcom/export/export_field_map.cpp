/*
 * Writes a numbered list of tags and fields into an export style. Each pair fills one line, with
 * the tag under Opt::Field and the field under Opt::MapTo. The pairs for every destination come
 * first, then one further list, and a pair of zeros closes it. Vinekeep and Temple have lists of
 * their own; General, Other and Archive share the third.
 */
#include "exchange/gedcom/export/export_field_map.h"

#include "exchange/gedcom/tags.h"
#include "storage/styles/style.h"

namespace {

// clang-format off
constexpr GedFieldTag kForAll[] = {
    {IND_NAME, GedNAME}, {IND_DATE_0, GedBIRT}, {IND_DATE_1, GedDEAT}, {MRG_DATE_0, GedMARR}, {IND_SEX, GedSEX}};
// A tag may serve twice, as GedNOTE does for the notes of persons and of marriages.
constexpr GedFieldTag kForVinekeep[] = {
    {IND_DATE_2, GedFact1}, {IND_DATE_3, GedFact2}, {IND_DATE_4, GedFact3}, {IND_DATE_5, GedFact4},
    {IND_DATE_6, GedFact5}, {IND_DATE_7, GedFact6}, {IND_DATE_8, GedFact7}, {IND_DATE_9, GedFact8},
    {IND_DATE_10, GedFact9}, {IND_DATE_11, GedFact10}, {IND_DATE_12, GedFact11}, {IND_DATE_13, GedFact12},
    {IND_DATE_14, GedFact13}, {MRG_DATE_1, GedFact1}, {MRG_DATE_2, GedFact2}, {MRG_REF_NUM, GedREFN},
    {FGS_NOTES_IND, GedNOTE}, {FGS_NOTES_MRG, GedNOTE}, {IND_REF_NUM, GedREFN}, {FGS_ADDRESS, GedADDR},
    {IND_PHONE, GedPHON}, {IND_MEDICAL, GedMedical}, {IND_TITLE, GedTITL}, {IND_AKA, GedALIA},
    {GEDCOM_SUBMITTER, GedSUBM}};
constexpr GedFieldTag kForTemple[] = {
    {IND_DATE_2, GedCHR}, {IND_DATE_3, GedBURI}, {IND_DATE_4, GedBAPL}, {IND_DATE_5, GedENDL},
    {IND_DATE_6, GedSLGC}, {MRG_DATE_2, GedSLGS}, {MRG_REF_NUM, GedMrgRefNum}, {FGS_NOTES_IND, GedIndNote},
    {FGS_NOTES_MRG, GedMrgNote}, {IND_REF_NUM, GedIndRefNum}, {GEDCOM_SUBMITTER, GedSUBM}};
constexpr GedFieldTag kForOthers[] = {
    {IND_DATE_2, GedCHR}, {IND_DATE_3, GedBURI}, {IND_DATE_4, GedBAPM}, {IND_DATE_5, GedCONF},
    {IND_DATE_6, GedFCOM}, {IND_DATE_7, GedOCCU}, {IND_DATE_8, GedInterests}, {IND_DATE_9, GedRESI},
    {IND_DATE_10, GedRELI}, {IND_DATE_11, GedLANG}, {IND_DATE_12, GedEDUC}, {IND_DATE_13, GedMembership},
    {IND_DATE_14, GedTEXT}, {MRG_DATE_1, GedDIV}, {MRG_DATE_2, GedENGA}, {MRG_REF_NUM, GedMrgRefNum},
    {IND_REF_NUM, GedIndRefNum}, {FGS_NOTES_IND, GedIndNote}, {FGS_NOTES_MRG, GedMrgNote},
    {GEDCOM_SUBMITTER, GedSUBM}};
// clang-format on

}  // namespace

void GedExp_WriteDefaultFieldMap(FamilyFile& file, RecordNo style, GedDestination destination) {
    StyleKey line = 0;
    const auto write = [&](std::span<const GedFieldTag> pairs) {
        for (const auto& [field, tag] : pairs) {
            Style_SetValue(file, style, Opt::Field | ++line, static_cast<std::uint32_t>(tag));
            Style_SetValue(file, style, Opt::MapTo | line, static_cast<std::uint32_t>(field));
        }
    };
    write(kForAll);
    if (destination == GedDestination::Vinekeep)
        write(kForVinekeep);
    else if (destination == GedDestination::Temple)
        write(kForTemple);
    else
        write(kForOthers);
    write(std::array{GedFieldTag{0, 0}});
}
