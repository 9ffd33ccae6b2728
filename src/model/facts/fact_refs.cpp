/*
 * Converts a record's list of facts and their entries between vectors and the packed bytes of
 * chains. The record holds the head of the list, an item of the list gives a fact number and the
 * chain of its entries, and an entry holds the date and the numbers of its text and citations.
 * FactEntries_Write keeps the list in step when an entry chain appears, changes its number or goes
 * away. The texts and citations themselves are neither made nor freed here.
 */
#include "model/facts/fact_refs.h"

#include <algorithm>

#include "model/facts/first_facts.h"
#include "platform/base/errors/error.h"
#include "storage/records/chain.h"

namespace {

// A list of facts is made of blocks that fill one record each: version, an unused byte, eight facts.
constexpr std::size_t block_size = 50, block_head = 2, ref_size = 6, refs_in_block = 8;
constexpr std::uint8_t block_version = 1;
constexpr std::size_t entry_size = 17;
// A full list takes 3855 * 17 = 65535 bytes and has to fit into one chain.
static_assert(FactMostOccurrences * entry_size <= ChainMaxLength);

RecordNo ChainOf(const std::vector<FactRef>& refs, FactNo fact) {
    const auto found = std::ranges::find(refs, fact, &FactRef::fact);
    return found == refs.end() ? 0 : found->chain;
}

}  // namespace

std::vector<FactRef> FactRefs_Read(const FamilyFile& file, RecordRef record) {
    std::vector<FactRef> refs;
    const Bytes bytes = Chain_Read(file, First_GetFieldRefs(file, record));
    for (std::size_t block = 0; block + block_size <= bytes.size(); block += block_size)
        for (std::size_t i = 0; i < refs_in_block; ++i) {
            const std::uint8_t* at = bytes.data() + block + block_head + i * ref_size;
            // A slot whose chain is 0 is unused; the list keeps no count of its facts.
            if (const RecordNo chain = Load32(at + 2)) refs.push_back({Load16(at), chain});
        }
    return refs;
}

void FactRefs_Write(FamilyFile& file, RecordRef record, const std::vector<FactRef>& refs) {
    // Rounds up to whole blocks: 8 refs take 50 bytes, 9 take 100, none take 0. Slots behind the
    // last ref must hold chain 0, or FactRefs_Read would take them for facts.
    Bytes bytes((refs.size() + refs_in_block - 1) / refs_in_block * block_size);
    for (std::size_t block = 0; block < bytes.size(); block += block_size) bytes[block] = block_version;
    for (std::size_t i = 0; i < refs.size(); ++i) {
        // Ref 10 goes into slot 2 of block 1, at byte 50 + 2 + 2 * 6 = 64.
        std::uint8_t* at =
            bytes.data() + i / refs_in_block * block_size + block_head + i % refs_in_block * ref_size;
        Store16(at, static_cast<std::uint16_t>(refs[i].fact));
        Store32(at + 2, refs[i].chain);
    }
    const RecordNo head = First_GetFieldRefs(file, record);
    const RecordNo now = Chain_Write(file, head, bytes, AUX_ALTCHAIN, record.number);
    if (now != head) First_SetFieldRefs(file, record, now);
}

std::vector<FactEntry> FactEntries_Read(const FamilyFile& file, RecordRef record, FactNo fact) {
    const RecordNo list = First_GetFieldRefs(file, record);
    if (!list) return {};
    const Bytes bytes = Chain_Read(file, ChainOf(FactRefs_Read(file, record), fact));
    std::vector<FactEntry> entries(bytes.size() / entry_size);
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const std::uint8_t* at = bytes.data() + i * entry_size;
        entries[i] = {{Load32(at), Load32(at + 4)}, Load32(at + 8), Load32(at + 12), at[16]};
    }
    return entries;
}

void FactEntries_Write(FamilyFile& file, RecordRef record, FactNo fact,
                       const std::vector<FactEntry>& entries) {
    // Tested before anything is written, so the stored entries are still the old ones when the
    // error is raised.
    if (std::ssize(entries) > FactMostOccurrences) Error(ErrorFileFault);
    Bytes bytes(entries.size() * entry_size);
    for (std::size_t i = 0; i < entries.size(); ++i) {
        std::uint8_t* at = bytes.data() + i * entry_size;
        Store32(at, entries[i].date.first);
        Store32(at + 4, entries[i].date.second);
        Store32(at + 8, entries[i].line);
        Store32(at + 12, entries[i].citations);
        at[16] = entries[i].subcode;
    }
    std::vector<FactRef> refs = FactRefs_Read(file, record);
    const RecordNo before = ChainOf(refs, fact);
    const RecordNo now = Chain_Write(file, before, bytes, AUX_ALTCHAIN, record.number);
    // The list knows only the number of the chain, so it needs no writing while that stays the
    // same, however much the entries changed.
    if (now == before) return;
    if (!now)
        std::erase_if(refs, [fact](const FactRef& ref) { return ref.fact == fact; });
    else if (!before)
        refs.push_back({fact, now});
    else
        std::ranges::find(refs, fact, &FactRef::fact)->chain = now;
    FactRefs_Write(file, record, refs);
}

FIELDCODE FactEntry_Tag(FIELDCODE code, FactPart part) {
    const FactNo fact = Fact_Number(code);
    // Kinds and statuses have fact numbers of their own but use the record types of MRG_DATE_0 and
    // MRG_DATE_1. Statuses are numbered above the kinds, so the order of the two tests matters.
    if (fact >= FactMarriageStatus) return Field_FactPart(MRG_DATE_1, part);
    if (fact >= FactMarriageKind) return Field_FactPart(MRG_DATE_0, part);
    return Field_IsCustomFact(code) ? FACTREF_OTHER : Field_FactPart(code, part);
}
