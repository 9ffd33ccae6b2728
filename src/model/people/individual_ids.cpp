/*
 * Keeps an individual's identifiers as packed bytes (a kind, a 16-bit sequence number, then text),
 * read and written whole through Ind_GetId and Ind_SetId.
 */
#include "model/people/individual_ids.h"

#include <algorithm>

namespace {

constexpr std::size_t KindAt = 0, SequenceAt = 1, TextAt = 3, MaxText = 20;
constexpr int Last = 0, Behind = 0;  // as positions

IndId Raised(IndId id, int by) {
    Store16(&id[SequenceAt], static_cast<std::uint16_t>(Load16(&id[SequenceAt]) + by));
    return id;
}

}  // namespace

IndIdEntry IndId_Get(const FamilyFile& file, RecordNo individual, int position) {
    const IndId id = Ind_GetId(file, individual, position);
    const auto text = id.begin() + TextAt;
    // A text of all 20 characters has no zero behind it, so the search stops at MaxText.
    return {id[KindAt], Load16(&id[SequenceAt]), std::string(text, std::find(text, text + MaxText, 0))};
}

void IndId_Add(FamilyFile& file, RecordNo individual, std::uint8_t kind, std::string_view text) {
    IndId id{};
    id[KindAt] = kind;
    std::ranges::copy(text.substr(0, MaxText), &id[TextAt]);
    const int sequence =
        Ind_GetIdCount(file, individual) ? IndId_Get(file, individual, Last).sequence + 1 : 0;
    Ind_SetId(file, individual, Behind, Raised(id, sequence));
}

void IndId_Merge(FamilyFile& file, RecordNo survivor, RecordNo other) {
    const int own = Ind_GetIdCount(file, survivor), others = Ind_GetIdCount(file, other);
    // With last numbers 2 and 5, lead is -3: the survivor's entries rise by 3 and the other's are
    // appended as they are. With 5 and 2 the other's rise by 3 instead.
    const int lead = IndId_Get(file, survivor, Last).sequence - IndId_Get(file, other, Last).sequence;
    for (int i = 1; lead < 0 && i <= own; ++i)
        Ind_SetId(file, survivor, i, Raised(Ind_GetId(file, survivor, i), -lead));
    for (int i = 1; i <= others; ++i)
        Ind_SetId(file, survivor, Behind, Raised(Ind_GetId(file, other, i), std::max(lead, 0)));
}
