/*
 * Keeps count while a chart is being laid out. AddBox counts each box and notes who appears more
 * than once, RepeatNumber gives the number such a person got, and MayGrow tells from the same
 * count whether the chart may go on. A repeat is known only once the second box is added, so
 * numbers are complete only after the last one.
 */
#include "Tree/family/census.h"

#include "model/kin/family_links.h"
#include "platform/base/message.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "texts/Tree.h"
#include "texts/shared.h"

namespace {

// Compares the parents found with the flag off and on. A parent missing from the first lookup
// doesn't count as a difference.
bool HasOtherParents(const FamilyFile& file, RecordNo individual) {
    const RecordNo father = Rec_GetFather(file, individual, false);
    const RecordNo mother = Rec_GetMother(file, individual, false);
    return (father && father != Rec_GetFather(file, individual, true)) ||
           (mother && mother != Rec_GetMother(file, individual, true));
}

}  // namespace

ChartPerson ChartCensus::AddBox(RecordNo individual, RecordNo marriage) {
    ++boxes_;
    if (!individual) return {.marriage = marriage};
    // Must come before the person is marked as placed, or the first box would already be a repeat.
    // The first person to appear twice gets number 1, and a third box leaves that number as it is.
    if (placed_.Has(individual)) repeats_.try_emplace(individual, static_cast<int>(repeats_.size()) + 1);
    placed_.Set(individual, true);
    return {.individual = individual, .marriage = marriage, .natural = !HasOtherParents(file_, individual)};
}

int ChartCensus::RepeatNumber(RecordNo individual) const {
    const auto found = repeats_.find(individual);
    return found == repeats_.end() ? 0 : found->second;
}

bool ChartCensus::MayGrow() {
    // A stop is final: later calls refuse without asking again.
    if (stopped_) return false;
    WaitBox_CheckAbort();
    const bool too_many = boxes_ >= MostBoxes;
    // The question about a large chart is put only once, but the upper limit holds even after the
    // user has agreed to go on.
    if (!too_many && (asked_ || !IsLarge())) return true;

    const WaitBoxHold hold;
    const auto ask = [&](int text, unsigned style) {
        return Message_Show(Text_Format(String_Load(text), {boxes_}), style, AnswerOk) == AnswerOk;
    };
    asked_ = true;
    if (too_many) {
        ask(Text::TooManyBoxes, MessageWarning);
        stopped_ = true;
    } else {
        stopped_ = !ask(Text::ManyBoxesSoFar, MessageOkCancel | MessageQuestion);
    }
    return !stopped_;
}
