/*
 * Lists the records of a family file by testing each number in turn, so the lists are in ascending
 * order. The combined list and the marking of all individuals build on these lists and thus cover
 * just records that pass the tests.
 */
#include "rpx/base/family_files.h"

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"

std::vector<RecordNo> Rpx_ListIndividuals(const FamilyFile& file) {
    std::vector<RecordNo> individuals;
    // Starts at 1, as 0 stands for no record.
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n)
        if (Ind_IsInUse(file, n)) individuals.push_back(n);
    return individuals;
}

std::vector<RecordNo> Rpx_ListMarriages(const FamilyFile& file) {
    std::vector<RecordNo> marriages;
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n)
        if (Mrg_IsMrg(file, n)) marriages.push_back(n);
    return marriages;
}

std::vector<RecordRef> Rpx_ListRecords(const FamilyFile& file) {
    std::vector<RecordRef> records;
    for (const RecordNo n : Rpx_ListIndividuals(file)) records.push_back(IndRef(n));
    for (const RecordNo n : Rpx_ListMarriages(file)) records.push_back(MrgRef(n));
    return records;
}

void Rpx_MarkAll(FamilyFile& file) {
    // Clearing first drops marks on numbers that are not in the list.
    file.marks.Clear();
    for (const RecordNo n : Rpx_ListIndividuals(file)) file.marks.Set(n, true);
}

RecordNo Rpx_PersonOf(const FamilyFile& file, RecordRef record) {
    if (!record.marriage) return record.number;
    const RecordNo husband = Rec_GetHusband(file, record.number);
    // The husband's number is tested before his name is looked up. A husband without a name gives
    // way to the wife, even if her number is 0.
    return husband && !Name_IsEmpty(Ind_GetName(file, husband)) ? husband : Rec_GetWife(file, record.number);
}
