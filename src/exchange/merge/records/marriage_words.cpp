/*
 * Reads and sets a marriage's kind or status by one field code, and ties each word to the first
 * occurrence of its matching date fact.
 */
#include "exchange/merge/records/marriage_words.h"

#include "model/facts/fact_order.h"
#include "model/people/marriage.h"

namespace {

FIELDCODE FactOf(FIELDCODE code) { return code == MRG_KIND ? MRG_DATE_0 : MRG_DATE_1; }

}  // namespace

int MrgWord_Get(const FamilyFile& file, RecordNo marriage, FIELDCODE code) {
    return (code == MRG_KIND ? Mrg_GetKind : Mrg_GetStatus)(file, marriage);
}

void MrgWord_Set(FamilyFile& file, RecordNo marriage, FIELDCODE code, int word) {
    // Without this return, setting the same word again would push its own fact from first place.
    if (word == MrgWord_Get(file, marriage, code)) return;
    // An empty occurrence takes first place, so that the new word doesn't claim the fact that the
    // old word named.
    if (MrgWord_HasFact(file, marriage, code)) Fact_PutFirst(file, MrgRef(marriage), FactOf(code), {});
    (code == MRG_KIND ? Mrg_SetKind : Mrg_SetStatus)(file, marriage, word);
}

bool MrgWord_HasFact(const FamilyFile& file, RecordNo marriage, FIELDCODE code) {
    return !Fact_IsEmpty(Fact_Get(file, MrgRef(marriage), FactOf(code), 0));
}

std::optional<int> MrgWord_GetAlone(const FamilyFile& file, RecordNo marriage, FIELDCODE code) {
    const int word = MrgWord_Get(file, marriage, code);
    if (word == (code == MRG_KIND ? MarriageMarried : StatusNone) || MrgWord_HasFact(file, marriage, code))
        return std::nullopt;
    return word;
}
