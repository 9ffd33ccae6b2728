// The checker's pass over the research journal, and its repair.

#include <algorithm>

#include "model/journal/journal.h"
#include "storage/check/check_context.h"
#include "storage/file/streams.h"
#include "storage/records/chain.h"

namespace {

constexpr int kHighestCdNumber = 999;

// -> the slot as a repair leaves it: whatever still has a text stays.
TODOREC CheckItem(CheckContext& context, const TODOREC& record, std::size_t index) {
    // The messages count slots from 1, as Journal does.
    const TextArg slot = Check_Number(index);
    const auto expect = [&](bool holds, int test) {
        if (!holds) Check_LogError(context, test, u"incorrect information in TODOREC %lu", {slot});
    };
    int type = record.Type();
    // Numbers 9 to 21 and those above 22 end up here; 2 and 4 pass.
    if (type > TodoLastUserType && type != TodoOfSearch) {
        Check_LogError(context, 51100, u"an out-of-range KSRELMTYPE (%lu) in TODOREC %lu",
                       {Check_Number(type), slot});
        // When only checking, the rest of such a slot isn't looked at. A repair makes it an item
        // of the user's own, which keeps its text, and goes on.
        if (!context.fix) return record;
        type = TodoOwn;
    }
    if (record.Stars() > ToDoMostStars)
        Check_LogError(context, 51110, u"too many stars (%lu) in TODOREC %lu",
                       {Check_Number(record.Stars()), slot});
    expect(record.Word(0) >> TODOREC::kFirstUnusedBit == 0, 51120);
    expect(record.Word(1) == 0, 51130);
    expect(record.Line() != 0, 51140);
    // A text that is cut short must end behind a whole letter.
    const std::size_t unit = context.fix ? sizeof(char16_t) : 1;
    const bool has_text = record.Line() && Chain_Check(context, record.Line(), TODO_NOTE1, 51141, unit);
    expect(record.Word(3) == 0, 51150);
    // Taken from the words themselves, because Date() would hide a disc number behind DateEmpty.
    DateValue date{record.Word(4), record.Word(5)};
    if (type != TodoDisc) {
        if (!Check_DateValue(context, TODO_DATE_0, 51160, date)) date = DateEmpty;
    } else if (record.CdNumber() > kHighestCdNumber) {
        Check_LogError(context, 51170, u"incorrect CD Number in TODOREC %lu", {slot});
        // This place holds a disc number, so it is cleared rather than given the empty date.
        date = {};
    }
    expect(record.Word(6) == 0 && record.Word(7) == 0, 51180);

    // Starting from zeros and copying only the known fields clears the unused bits and words that
    // were reported above.
    TODOREC mended;
    // Without a readable text nothing is left to keep, and the slot becomes a free one.
    if (!has_text) return mended;
    constexpr std::uint32_t flags = 1u << TODOREC::kDoneBit | 1u << TODOREC::kSecondFlagBit;
    // A finished item of type 3 with seven stars becomes 3 | 5 << 16 | 1 << 20 = 0x150003.
    Store32(&mended.bytes[0],
            type | std::min(record.Stars(), ToDoMostStars) << TODOREC::kStarsBit | (record.Word(0) & flags));
    Store32(&mended.bytes[TODOREC::kTextAt], record.Line());
    Store32(&mended.bytes[TODOREC::kDateAt], date.first);
    Store32(&mended.bytes[TODOREC::kDateAt + 4], date.second);
    return mended;
}

// The slots that the header has lost its way to. Only the first record of a chain has a length.
RecordNo FindLostHead(const FamilyFile& file, RecordNo wrong) {
    // Record 0 means none. `wrong` has just failed its check, so it isn't offered again; a record
    // of the right type but without a length is from further down a chain. The first match is
    // taken.
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n)
        if (n != wrong && Aux_GetType(file, n) == Aux_StoredType(TODO_LIST) &&
            Db_ReadDamaged([&] { return Chain_GetLength(file, n); }))
            return n;
    // With 0 in the header the file has an empty journal.
    return 0;
}

}  // namespace

void Journal::Check(CheckContext& context) {
    Check_Subject(context, CheckSubject::Journal, 0, [&] {
        const RecordNo head = context.file.header.Get32(HdrJournalList);
        if (!Chain_Check(context, head, TODO_LIST, 51010, TODOREC::kSize)) {
            // The chain that is found takes the place of the broken one, and its slots aren't
            // looked at in this pass.
            if (context.fix) Journal(*context.fix).SetHead(FindLostHead(context.file, head));
            return;
        }
        int index = 0;
        // Records gives a copy, so writing a mended slot doesn't disturb the loop.
        for (const TODOREC& record : JournalReader(context.file).Records()) {
            ++index;
            if (record.Type() == TodoFree) continue;
            const TODOREC mended = CheckItem(context, record, index);
            // A sound slot comes back with the same bytes and isn't written.
            if (context.fix && mended.bytes != record.bytes) Journal(*context.fix).WriteRecord(index, mended);
        }
    });
}
