/*
 * Joins the fixed slots inside a marriage or individual record with the chain that continues them
 * into one list, while attachments come from a chain alone; nothing is written, and numbers are
 * passed on unchecked.
 */
#include "model/kin/raw_links.h"

#include "model/people/side_record.h"
#include "storage/objects/attachment.h"
#include "storage/records/chain.h"

namespace {

std::vector<RecordNo> Numbers(const FamilyFile& file, RecordNo chain) {
    const Bytes bytes = Chain_Read(file, chain);
    // Rounds down, so an incomplete number at the end is dropped: 10 bytes give 2 numbers.
    std::vector<RecordNo> numbers(bytes.size() / 4);
    for (std::size_t i = 0; i < numbers.size(); ++i) numbers[i] = Load32(&bytes[4 * i]);
    return numbers;
}

std::vector<RecordNo> RawList(const FamilyFile& file, RecordRef record, int inline_at, int count,
                              int chain_at) {
    const std::uint8_t* bytes = Side_Read(file, record, {FIELDCODE_NONE, 0});
    std::vector<RecordNo> list;
    for (int i = 0; i < count; ++i) list.push_back(Load32(bytes + inline_at + 4 * i));
    const std::vector<RecordNo> more = Numbers(file, Load32(bytes + chain_at));
    // Zeros at the end are just unused slots, but only while the chain is empty: 5, 0, 0 becomes
    // 5, yet with 9 in the chain it stays 5, 0, 0, 9, so the gap shows.
    if (more.empty())
        while (!list.empty() && !list.back()) list.pop_back();
    list.insert(list.end(), more.begin(), more.end());
    return list;
}

}  // namespace

std::vector<RecordNo> Raw_Marriages(const FamilyFile& file, RecordNo n) {
    return RawList(file, IndRef(n), IndMarriages, IndInlineMarriages, IndMoreMarriages);
}
std::vector<RecordNo> Raw_Children(const FamilyFile& file, RecordNo n) {
    return RawList(file, MrgRef(n), MrgChildren, MrgInlineChildren, MrgMoreChildren);
}

std::vector<RecordNo> Raw_Attchs(const FamilyFile& file, RecordRef record) {
    // No slots to trim here, so zeros at the end of the chain stay in the list.
    return Numbers(file,
                   Side_GetWord(file, record, {FIELDCODE_NONE, record.marriage ? MrgAttchs : IndAttchs}));
}

RecordNo Raw_AttchOwner(const FamilyFile& file, RecordNo n, bool marriage) {
    return marriage ? Attch_GetMrgOwner(file, n) : Attch_GetIndOwner(file, n);
}
