// The checker's pass over the research journal.

#include "model/journal/journal.h"
#include "storage/check/check_context.h"

namespace {

constexpr int kHighestCdNumber = 999;

void CheckItem(CheckContext& context, const TODOREC& record, std::size_t index) {
    const TextArg slot = Check_Number(index);
    const auto expect = [&](bool holds, int test) {
        if (!holds) Check_LogError(context, test, u"incorrect information in TODOREC %lu", {slot});
    };
    if (record.Type() > TodoLastUserType && record.Type() != TodoOfSearch)
        return Check_LogError(context, 51100, u"an out-of-range KSRELMTYPE (%lu) in TODOREC %lu",
                              {Check_Number(record.Type()), slot});
    if (record.Stars() > ToDoMostStars)
        Check_LogError(context, 51110, u"too many stars (%lu) in TODOREC %lu",
                       {Check_Number(record.Stars()), slot});
    expect(record.Word(0) >> TODOREC::kFirstUnusedBit == 0, 51120);
    expect(record.Word(1) == 0, 51130);
    expect(record.Line() != 0, 51140);
    Chain_Check(context, record.Line(), TODO_NOTE1, 51141);
    expect(record.Word(3) == 0, 51150);
    if (record.Type() != TodoDisc)
        Check_DateValue(context, TODO_DATE_0, 51160, record.Date());
    else if (record.CdNumber() > kHighestCdNumber)
        Check_LogError(context, 51170, u"incorrect CD Number in TODOREC %lu", {slot});
    expect(record.Word(6) == 0 && record.Word(7) == 0, 51180);
}

}  // namespace

void Journal::Check(CheckContext& context) {
    Check_Subject(context, CheckSubject::Journal, 0, [&] {
        const RecordNo head = context.file.header.Get32(HdrJournalList);
        if (!head || !Chain_Check(context, head, TODO_LIST, 51010, TODOREC::kSize)) return;
        const std::vector<TODOREC> records = JournalReader(context.file).Records();
        for (std::size_t i = 0; i < records.size(); ++i)
            if (records[i].Type() != TodoFree) CheckItem(context, records[i], i + 1);
    });
}
