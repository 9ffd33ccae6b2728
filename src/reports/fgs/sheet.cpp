/*
 * Turns records into the blocks of a sheet. FamilyOf settles whom the sheet is about and EntriesOf
 * which parts it has, both from the mode of the source. Fgs_BuildItems then walks the entries in
 * order and has the builders add their blocks through one SheetWriter, marking where pages must
 * begin.
 */
#include "reports/fgs/sheet.h"

#include <utility>

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "reports/fgs/sheet_writer.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"

namespace {

SheetFamily FamilyOf(const SheetSource& source) {
    const FamilyFile& file = source.file;
    SheetFamily family{.marriage = source.marriage, .blank = !source.individual && !source.marriage};
    // This also happens in the modes for a single person, so there the marriage can be set while
    // at most one of the spouses is.
    if (!family.marriage && source.individual) family.marriage = Rec_GetPrefMarriage(file, source.individual);
    if (family.marriage && source.mode != SheetOfPerson && source.mode != SheetPersonNotes) {
        family.husband = Rec_GetHusband(file, family.marriage);
        family.wife = Rec_GetWife(file, family.marriage);
        if (source.mode == SheetOfStyle || source.mode == SheetFamilyPage)
            family.children = Rec_GetChildren(file, family.marriage);
    } else if (source.individual) {
        (Ind_GetSex(file, source.individual) == SexFemale ? family.wife : family.husband) = source.individual;
    }
    return family;
}

std::vector<SheetEntry> EntriesOf(const SheetSource& source) {
    std::vector<SheetEntry> chosen;
    // Entries count from 1 in the order of the style, which leaves 0 for a part that the style
    // lacks.
    for (const FIELDCODE code : Style_EnumValues(source.file, source.style))
        chosen.push_back({code, static_cast<int>(chosen.size()) + 1});
    // A fixed sheet takes its fonts from the style's entries, where the style has them.
    const auto entry = [&](FIELDCODE code) {
        // If the style lists a code twice, the first entry gives the font.
        const auto found = std::ranges::find(chosen, code, &SheetEntry::code);
        return found == chosen.end() ? SheetEntry{code, 0} : *found;
    };
    switch (source.mode) {
        case SheetOfStyle: return chosen;
        case SheetFamilyPage: return {entry(FGS_FGS_PAGE)};
        case SheetOfPerson:
            return {entry(FGS_LINEAGE), entry(FGS_ADDRESS), entry(FGS_MEDICAL), entry(FGS_FACTS_IND)};
        case SheetOfMarriage: return {entry(FGS_FACTS_MRG)};
        case SheetPersonNotes: return {{FGS_NOTES_IND, 0}};
        case SheetMarriageNotes: return {{FGS_NOTES_MRG, 0}};
        case SheetOfNothing: break;
    }
    return {};
}

bool IsFamilyPage(const SheetEntry& entry) {
    return entry.code < FGS_FACTS_IND || entry.code > FGS_NOTES_MRG;
}

}  // namespace

Sheet Fgs_BuildItems(const SheetSource& source) {
    Sheet sheet{.lds = source.mode == SheetOfStyle && DBPrefsIsLdsLayout(&source.file)};
    const SheetFamily family = FamilyOf(source);
    SheetWriter out(source, family, sheet);
    const std::vector<SheetEntry> entries = EntriesOf(source);
    for (auto entry = entries.begin(); entry != entries.end();) {
        const std::size_t first_block = sheet.blocks.size();
        if (IsFamilyPage(*entry)) {
            Fgs_BuildMainPage(out, *entry++);
        } else {
            // Sections that follow one another go over as one run. A style of page, facts, notes,
            // page makes three calls: entry 1, the run of 2 and 3, entry 4.
            const auto end = std::find_if(entry, entries.end(), IsFamilyPage);
            Fgs_BuildAddtRun(out, {std::exchange(entry, end), end});
        }
        // A step that added no blocks marks nothing, so it can't claim a block that isn't there.
        if (first_block < sheet.blocks.size()) sheet.blocks[first_block].new_page = true;
    }
    return sheet;
}
