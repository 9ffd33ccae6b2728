/*
 * Turns the user's choice of fields into a script of moves, swaps and clearings, and runs that
 * script on appended records. ImpMap_BuildScript only orders the steps, so that no value is
 * overwritten before it has moved on itself. ImpMap_ApplyFieldMap reads the pairs from the style,
 * has the script built once, and applies it first to the people and then to their marriages.
 */
#include "exchange/items/field_map.h"

#include <algorithm>

#include "model/fields/fields.h"
#include "model/kin/link_lists.h"
#include "model/people/marriage.h"
#include "platform/base/progress.h"
#include "storage/pages/undo.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"

namespace {

constexpr FIELDCODE kFixed[] = {IND_NAME, IND_SEX, IND_DATE_0, IND_DATE_1, MRG_DATE_0};

void AddStep(FieldOpScript& script, FieldOp::Kind kind, const FieldMapping& pair) {
    // Other fields are one step; a fact takes three, as its date, text and citations are fields of
    // their own.
    if (!Field_IsFactField(pair.source)) return script.push_back({kind, pair.source, pair.target});
    for (const FactPart part : {FactDate, FactText, FactCitations})
        script.push_back({kind, Field_FactPart(pair.source, part), Field_FactPart(pair.target, part)});
}

bool HasAppendedMember(const FamilyFile& file, RecordNo marriage, RecordNo first_appended) {
    RecordNo husband = 0, wife = 0;
    std::vector<RecordNo> members;
    Links_ReadFamily(file, marriage, husband, wife, members);
    // A missing spouse is 0 here. The two entries also keep the list from being empty, which max
    // doesn't allow.
    members.insert(members.end(), {husband, wife});
    return std::ranges::max(members) >= first_appended;
}

}  // namespace

FieldOpScript ImpMap_BuildScript(std::vector<FieldMapping> map) {
    std::erase_if(map, [](const FieldMapping& pair) {
        return std::ranges::find(kFixed, pair.source) != std::end(kFixed);
    });
    FieldOpScript script;
    const auto stays = [](const FieldMapping& pair) { return pair.source == pair.target; };
    // Asked anew in each round, since a swap can bring the last value of a ring to its target
    // without a step of its own.
    while (std::erase_if(map, stays), !map.empty()) {
        // First those whose target holds nothing that still has to move. When there are none, only rings are
        // left.
        const auto ready = std::ranges::find_if(map, [&](const FieldMapping& pair) {
            // Of A to B and B to C, the second goes first, as B must be empty before A moves in.
            return std::ranges::find(map, pair.target, &FieldMapping::source) == map.end();
        });
        const bool in_ring = ready == map.end();
        const FieldMapping pair = in_ring ? map.front() : *ready;
        map.erase(in_ring ? map.begin() : ready);
        AddStep(script, in_ring ? FieldOp::Swap : pair.target ? FieldOp::Move : FieldOp::Clear, pair);
        // After a swap, the value that stood in the target waits in the source. In the ring A to
        // B, B to C, C to A, swapping A and B turns B to C into A to C; swapping A and C then
        // leaves A to A, which is done.
        if (const auto displaced = std::ranges::find(map, pair.target, &FieldMapping::source);
            displaced != map.end())
            displaced->source = pair.source;
        // Height and weight are cleared along with the medical field when it is left out, but stay
        // when it moves.
        if (pair.source == IND_MEDICAL && !pair.target)
            for (const FIELDCODE part : {IND_HEIGHT_DIV, IND_HEIGHT_MOD, IND_WEIGHT_DIV, IND_WEIGHT_MOD})
                script.push_back({FieldOp::Clear, part});
    }
    return script;
}

void ImpMap_ApplyFieldMap(FamilyFile& file, RecordNo first_appended) {
    const RecordNo style = Style_GetPermanent(file, PermVkwImport);
    std::vector<FieldMapping> map;
    for (const std::uint32_t source : Style_EnumValues(file, style, Opt::MapTo | 1)) {
        // Sources and targets are two lists of the style that belong together by position, counted
        // from 1.
        const auto line = static_cast<StyleKey>(map.size() + 1);
        map.push_back({static_cast<FIELDCODE>(source),
                       static_cast<FIELDCODE>(Style_GetValue(file, style, Opt::Field | line))});
    }
    const FieldOpScript script = ImpMap_BuildScript(std::move(map));
    if (script.empty()) return;

    const WaitBoxScope progress(Text::Placing);
    const RecordNo people = Ind_GetTableSize(file), records = Aux_GetCount(file);
    // Absent spouses are 0 and would count as appended if the limit were 0 too.
    first_appended = std::max<RecordNo>(first_appended, 1);
    const auto apply = [&](RecordRef record) {
        // People and marriages share one scale: with 100 people, marriage 20 stands at 120.
        WaitBox(record.number + (record.marriage ? people : 0), people + records);
        FieldOp_Run(file, record, record, script);
        Cache_CommitIfSpilled(file);
    };
    for (RecordNo n = first_appended; n < people; ++n)
        if (Ind_IsInUse(file, n)) apply(IndRef(n));
    // All marriages are searched, as their members decide and not their own numbers: an older one
    // may have gained an appended member.
    for (RecordNo n = 1; n < records; ++n)
        if (Mrg_IsMrg(file, n) && HasAppendedMember(file, n, first_appended)) apply(MrgRef(n));
}
