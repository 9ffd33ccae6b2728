#include "model/kin/link_lists.h"

#include <algorithm>

#include "model/people/individual.h"
#include "model/people/side_record.h"
#include "storage/records/chain.h"

namespace {

// The first four numbers of a list stand in the record, the others in a chain.
struct NumberList {
    int inline_at, inline_count;
    int chain_at;
    FIELDCODE chain_type;
};
constexpr NumberList marriage_list{IndMarriages, IndInlineMarriages, IndMoreMarriages, IND_GROUP_G};
constexpr NumberList child_list{MrgChildren, MrgInlineChildren, MrgMoreChildren, MRG_GROUP_N};

const std::uint8_t* MainRecord(const FamilyFile& file, RecordRef owner) {
    return Side_Read(file, owner, {FIELDCODE_NONE, 0});
}

int InlineCount(const std::uint8_t* record, const NumberList& list) {
    int count = 0;
    while (count < list.inline_count && Load32(record + list.inline_at + 4 * count)) ++count;
    return count;
}

int Count(const FamilyFile& file, RecordRef owner, const NumberList& list) {
    const std::uint8_t* record = MainRecord(file, owner);
    const RecordNo chain = Load32(record + list.chain_at);
    return InlineCount(record, list) + (chain ? static_cast<int>(Chain_GetLength(file, chain) / 4) : 0);
}

RecordNo At(const FamilyFile& file, RecordRef owner, const NumberList& list, int position) {
    const std::uint8_t* record = MainRecord(file, owner);
    const int inline_count = InlineCount(record, list);
    if (position > 0 && position <= inline_count) return Load32(record + list.inline_at + 4 * (position - 1));
    const RecordNo chain = Load32(record + list.chain_at);
    if (position == 0) {
        const int count = Count(file, owner, list);
        return count ? At(file, owner, list, count) : 0;
    }
    std::uint8_t number[4];
    return position > 0 && Chain_ReadAt(file, chain, std::size_t{4} * (position - inline_count - 1), number)
               ? Load32(number)
               : 0;
}

void Append(const FamilyFile& file, const std::uint8_t* record, const NumberList& list,
            std::vector<RecordNo>& numbers) {
    const RecordNo chain = Load32(record + list.chain_at);
    for (int i = 0, count = InlineCount(record, list); i < count; ++i) {
        numbers.push_back(Load32(record + list.inline_at + 4 * i));
    }
    if (!chain) return;
    const Bytes more = Chain_Read(file, chain);
    for (std::size_t i = 0; i + 4 <= more.size(); i += 4) numbers.push_back(Load32(&more[i]));
}

std::vector<RecordNo> All(const FamilyFile& file, RecordRef owner, const NumberList& list) {
    std::vector<RecordNo> numbers;
    Append(file, MainRecord(file, owner), list, numbers);
    return numbers;
}

void Write(FamilyFile& file, RecordRef owner, const NumberList& list, std::span<const RecordNo> numbers) {
    Bytes inline_part(4 * list.inline_count), more;
    more.resize(4 * (numbers.size() - std::min<std::size_t>(numbers.size(), list.inline_count)));
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        const bool in_record = i < static_cast<std::size_t>(list.inline_count);
        Store32(in_record ? &inline_part[4 * i] : &more[4 * (i - list.inline_count)], numbers[i]);
    }
    const FieldPlace chain{FIELDCODE_NONE, list.chain_at};
    Side_SetWord(file, owner, chain,
                 Chain_Write(file, Side_GetWord(file, owner, chain), more, list.chain_type, owner.number));
    Side_Write(file, owner, {FIELDCODE_NONE, list.inline_at}, inline_part);
}

// A parent takes four bits: left out of trees, and the parentage.
std::uint8_t Pack(const ParentSide& side) {
    return static_cast<std::uint8_t>(side.left_out | (side.parentage & 7) << 1);
}
ParentSide Unpack(int bits) { return {static_cast<std::uint8_t>(bits >> 1 & 7), (bits & 1) != 0}; }

constexpr int more_parents_size = 5;

ParentLink FirstParents(const std::uint8_t* record) {
    const RecordNo marriage = Load32(record + IndFirstParents);
    if (!marriage) return {};
    const int flags = Load16(record + IndFlagsOffset);
    const auto side = [&](int shift, int left_out) {
        return ParentSide{static_cast<std::uint8_t>(flags >> shift & 7), (flags & left_out) != 0};
    };
    return {marriage, side(IndFatherShift, IndFatherLeftOut), side(IndMotherShift, IndMotherLeftOut)};
}

void SetFirstParents(FamilyFile& file, RecordNo individual, const ParentLink& link) {
    std::uint8_t* record = Ind_GetForWrite(file, individual);
    Store32(record + IndFirstParents, link.marriage);
    const int others = Load16(record + IndFlagsOffset) &
                       ~(IndFatherLeftOut | IndMotherLeftOut | 7 << IndFatherShift | 7 << IndMotherShift);
    Store16(record + IndFlagsOffset,
            static_cast<std::uint16_t>(others | (link.father.left_out ? IndFatherLeftOut : 0) |
                                       (link.mother.left_out ? IndMotherLeftOut : 0) |
                                       (link.father.parentage & 7) << IndFatherShift |
                                       (link.mother.parentage & 7) << IndMotherShift));
}

ParentLink LoadParents(const std::uint8_t* entry) {
    return {Load32(entry), Unpack(entry[4]), Unpack(entry[4] >> 4)};
}

// Further parents lie in a side record that few people have.
void AppendParents(const FamilyFile& file, const std::uint8_t* record, std::vector<ParentLink>& links) {
    const ParentLink first = FirstParents(record);
    if (!first.marriage) return;
    links.push_back(first);
    const RecordNo side = Load32(record + Place_OfSide(IND_GROUP_E).offset);
    const RecordNo chain = side ? Load32(Aux_Get(file, side) + IndMoreParents.offset) : 0;
    const Bytes more = Chain_Read(file, chain);
    for (std::size_t i = 0; i + more_parents_size <= more.size(); i += more_parents_size) {
        links.push_back(LoadParents(&more[i]));
    }
}

}  // namespace

void Links_Read(const FamilyFile& file, RecordNo individual, std::vector<ParentLink>& parents,
                std::vector<RecordNo>& marriages) {
    Append(file, Ind_Get(file, individual), marriage_list, marriages);
    AppendParents(file, Ind_Get(file, individual), parents);
}

void Links_ReadFamily(const FamilyFile& file, RecordNo marriage, RecordNo& husband, RecordNo& wife,
                      std::vector<RecordNo>& children) {
    const std::uint8_t* record = Aux_Get(file, marriage);
    husband = Load32(record + MrgHusband);
    wife = Load32(record + MrgWife);
    Append(file, record, child_list, children);
}

void Links_SetMarriages(FamilyFile& file, RecordNo individual, std::span<const RecordNo> marriages) {
    const RecordNo preferred = Rec_GetPrefMarriage(file, individual);
    Write(file, IndRef(individual), marriage_list, marriages);
    const auto found = std::find(marriages.begin(), marriages.end(), preferred);
    const std::ptrdiff_t position = found == marriages.end() ? 1 : found - marriages.begin() + 1;
    Ind_SetNumber(file, individual, IND_PREF_MRG, marriages.empty() ? 0 : static_cast<int>(position));
}

void Links_SetParents(FamilyFile& file, RecordNo individual, std::span<const ParentLink> links) {
    Bytes more(links.empty() ? 0 : more_parents_size * (links.size() - 1));
    for (std::size_t i = 1; i < links.size(); ++i) {
        std::uint8_t* entry = &more[more_parents_size * (i - 1)];
        Store32(entry, links[i].marriage);
        entry[4] = static_cast<std::uint8_t>(Pack(links[i].father) | Pack(links[i].mother) << 4);
    }
    const RecordNo chain = Side_GetWord(file, IndRef(individual), IndMoreParents);
    Side_SetWord(file, IndRef(individual), IndMoreParents,
                 Chain_Write(file, chain, more, IND_GROUP_E, individual));
    SetFirstParents(file, individual, links.empty() ? ParentLink() : links.front());
}

void Links_SetChildren(FamilyFile& file, RecordNo marriage, std::span<const RecordNo> children) {
    Write(file, MrgRef(marriage), child_list, children);
}
void Links_SetHusband(FamilyFile& file, RecordNo marriage, RecordNo individual) {
    Side_SetWord(file, MrgRef(marriage), {FIELDCODE_NONE, MrgHusband}, individual);
}
void Links_SetWife(FamilyFile& file, RecordNo marriage, RecordNo individual) {
    Side_SetWord(file, MrgRef(marriage), {FIELDCODE_NONE, MrgWife}, individual);
}

RecordNo Rec_GetHusband(const FamilyFile& file, RecordNo marriage) {
    return Load32(Aux_Get(file, marriage) + MrgHusband);
}
RecordNo Rec_GetWife(const FamilyFile& file, RecordNo marriage) {
    return Load32(Aux_Get(file, marriage) + MrgWife);
}

int Rec_GetChildCount(const FamilyFile& file, RecordNo marriage) {
    return Count(file, MrgRef(marriage), child_list);
}
RecordNo Rec_GetChild(const FamilyFile& file, RecordNo marriage, int position) {
    return At(file, MrgRef(marriage), child_list, position);
}
std::vector<RecordNo> Rec_GetChildren(const FamilyFile& file, RecordNo marriage) {
    return All(file, MrgRef(marriage), child_list);
}

int Rec_GetMarriageCount(const FamilyFile& file, RecordNo individual) {
    return Count(file, IndRef(individual), marriage_list);
}
RecordNo Rec_GetMarriage(const FamilyFile& file, RecordNo individual, int position) {
    return At(file, IndRef(individual), marriage_list, position);
}
std::vector<RecordNo> Rec_GetMarriages(const FamilyFile& file, RecordNo individual) {
    return All(file, IndRef(individual), marriage_list);
}
int Rec_GetParentsCount(const FamilyFile& file, RecordNo individual) {
    if (!Load32(Ind_Get(file, individual) + IndFirstParents)) return 0;
    const RecordNo chain = Side_GetWord(file, IndRef(individual), IndMoreParents);
    return 1 + static_cast<int>(Chain_GetLength(file, chain) / more_parents_size);
}

std::vector<ParentLink> Rec_GetParentLinks(const FamilyFile& file, RecordNo individual) {
    std::vector<ParentLink> links;
    AppendParents(file, Ind_Get(file, individual), links);
    return links;
}

ParentLink Rec_GetParentLink(const FamilyFile& file, RecordNo individual, int position) {
    if (position == 1) return FirstParents(Ind_Get(file, individual));
    const std::vector<ParentLink> links = Rec_GetParentLinks(file, individual);
    if (position == 0) position = static_cast<int>(links.size());
    return position > 0 && position <= static_cast<int>(links.size()) ? links[position - 1] : ParentLink();
}
