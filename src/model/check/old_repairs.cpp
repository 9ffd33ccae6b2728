/*
 * Hooks repairs into the opening of a family file: families that hold next to nothing are removed,
 * people's marriage lists are cleaned and refilled, and references in facts are checked.
 * OldRepairs_Startup registers the hook, which leaves read-only files alone. The first two repairs
 * run in that order, each followed by a mark in the file's preferences that it is done; the third
 * depends on whether the fact labels were upgraded. They walk the record tables from number 1.
 */
#include "model/check/old_repairs.h"

#include <algorithm>
#include <set>

#include "model/check/check_model.h"
#include "model/facts/label_record.h"
#include "model/kin/family_ops.h"
#include "model/kin/link_lists.h"
#include "model/sources/citations.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "storage/file/file_hooks.h"
#include "storage/file/preferences.h"
#include "texts/model.h"
#include "texts/shared.h"

namespace {

void RemoveIfEmpty(FamilyFile& file, RecordNo marriage) {
    // Husband, wife and children are read into copies first, because the loops below change the
    // links they go by. A husband alone adds up to 1 and may go; a husband with one child makes 2
    // and stays.
    const RecordNo husband = Rec_GetHusband(file, marriage), wife = Rec_GetWife(file, marriage);
    const std::vector<RecordNo> children = Rec_GetChildren(file, marriage);
    if ((husband != 0) + (wife != 0) + children.size() > 1) return;
    // Somebody may know when he married, and not whom.
    if (Mrg_HasData(file, marriage) || Mrg_GetFactDate(file, marriage, MRG_DATE_0) != DateEmpty ||
        Mrg_GetFactLine(file, marriage, MRG_DATE_0) || Cite_HasAny(file, MrgRef(marriage), MRG_DATE_0))
        return;
    // People are unlinked while the marriage still exists; deleted first, it would leave its
    // number in their lists.
    for (const RecordNo partner : {husband, wife})
        if (partner) Rec_RemoveMarriage(file, partner, marriage);
    for (const RecordNo child : children) Rec_RemoveChild(file, marriage, child);
    Mrg_Delete(file, marriage);
}

void RepairFacts(FamilyFile& file) {
    const WaitBoxScope box(Text::UpdatingOldRecords);
    WaitBox_SetRange(0, 100);
    FactLabel_NameAll(file);
    CheckContext context{.file = file, .fix = &file};
    const RecordNo individuals = Ind_GetTableSize(file), records = Aux_GetCount(file);
    const auto repair = [&](CheckSubject subject, RecordRef record, RecordNo step) {
        if (step % 64 == 0) WaitBox(step, individuals + records);
        Check_Subject(context, subject, record.number, [&] { Fact_CheckFieldRefs(context, record); });
    };
    for (RecordNo n = 1; n < individuals; ++n)
        if (Ind_IsInUse(file, n)) repair(CheckSubject::Individual, IndRef(n), n);
    // Marriages count on after the individuals: with 500 of those, marriage 12 is step 512 on the
    // common scale.
    for (RecordNo n = 1; n < records; ++n)
        if (Mrg_IsMrg(file, n)) repair(CheckSubject::Marriage, MrgRef(n), individuals + n);
}

}  // namespace

void DBPrefsRemoveEmptyMarriages(FamilyFile& file) {
    const WaitBoxScope box(Text::EmptyMarriages);
    WaitBox_SetRange(0, 100);
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
        if (n % 64 == 0) WaitBox(n, Aux_GetCount(file));
        // One that can't be read is left to the file's check: it mustn't keep the file shut.
        if (Mrg_IsMrg(file, n)) Error_Try([&] { RemoveIfEmpty(file, n); });
    }
}

void DBPrefsRepairMarriageLists(FamilyFile& file) {
    const WaitBoxScope box(Text::MarriageLists);
    WaitBox_SetRange(0, 100);
    std::set<RecordNo> repaired;
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        if (n % 64 == 0) WaitBox(n, Ind_GetTableSize(file));
        if (!Ind_IsInUse(file, n)) continue;
        Error_Try([&] {
            std::vector<RecordNo> list = Rec_GetMarriages(file, n);
            // The range is tested before Mrg_IsMrg, which therefore isn't asked about numbers past
            // the table. A list {5, 0, 9} in which 9 is no marriage shrinks to {5}; if marriage 12
            // names this person as a partner, the second loop makes it {5, 12} and sorts it by
            // date.
            if (!std::erase_if(
                    list, [&](RecordNo m) { return !m || m >= Aux_GetCount(file) || !Mrg_IsMrg(file, m); }))
                return;
            Links_SetMarriages(file, n, list);
            repaired.insert(n);
        });
    }
    for (RecordNo n = 1; n < Aux_GetCount(file) && !repaired.empty(); ++n) {
        if (!Mrg_IsMrg(file, n)) continue;
        for (const RecordNo partner : {Rec_GetHusband(file, n), Rec_GetWife(file, n)}) {
            // An absent partner, 0, is never in the set, which starts at 1. The search keeps a
            // marriage from being listed twice.
            if (!repaired.contains(partner) || Rec_FindMarriage(file, n, partner)) continue;
            std::vector<RecordNo> list = Rec_GetMarriages(file, partner);
            list.push_back(n);
            Links_SetMarriages(file, partner, list);
            Rec_SortMarriagesByDate(file, partner);
        }
    }
}

void OldRepairs_Startup() {
    File_SetHooks(FileModule::Repairs, {.open = [](FamilyFile& file, const OpenedFile&) {
                      if (file.IsReadOnly()) return;
                      const auto once = [&](PrefRepair which, void (*repair)(FamilyFile&)) {
                          if (DBPrefsIsRepaired(file, which)) return;
                          repair(file);
                          // Set only once the repair has returned, so one that ends in an error is
                          // tried again at the next opening.
                          DBPrefsSetRepaired(file, which);
                      };
                      once(RepairEmptyMarriages, DBPrefsRemoveEmptyMarriages);
                      once(RepairMarriageLists, DBPrefsRepairMarriageLists);
                      if (FactLabel_WasUpgraded(file)) RepairFacts(file);
                  }});
}
