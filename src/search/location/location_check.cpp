/*
 * Goes through the chosen facts of a group's people and their marriages, looks up each place, and
 * either counts the results or has the user correct what has no single match. Collect and Correct
 * differ only in the visitor that they hand to Walk; WalkRecord calls it for each occurrence and
 * learns from its answer whether to go on or to read the same position again. Lookups go through
 * the caller's PlaceMemory, so a text that comes up often is searched once.
 */
#include "search/location/location_check.h"

#include <algorithm>

#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/included_people.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/pages/undo.h"
#include "storage/records/marks.h"
#include "texts/search.h"

// The reference stays good while other texts are added, because an unordered_map doesn't move its
// elements when it grows. WalkRecord relies on this: it holds a result while the visitor may call
// Find again.
const PlaceResult& PlaceMemory::Find(const std::u16string& text) {
    const auto [entry, is_new] = found_.try_emplace(text);
    if (is_new) entry->second = PlaceSearch::Find(text);
    return entry->second;
}

const std::u16string& PlaceMemory::Trim(const std::u16string& text) {
    const auto [entry, is_new] = trimmed_.try_emplace(text);
    if (is_new) entry->second = LocDb_TrimPlace(text);
    return entry->second;
}

LocTally LocCheck::Collect(const Report& report) {
    LocTally tally;
    Walk(Text::FindingLocations,
         [&](const PlacedFact& fact, const std::u16string&, const PlaceResult& result) {
             ++tally.checked;
             if (!result.One()) return Next::Fact;
             ++tally.found;
             if (report) report(fact, result.One());
             return Next::Fact;
         });
    return tally;
}

// Skipped texts are remembered for this run only, and compared exactly as they are stored.
void LocCheck::Correct(LocQuestions& user) {
    std::unordered_set<std::u16string> skipped;
    Walk(Text::CheckingLocations,
         [&](const PlacedFact& fact, const std::u16string& place, const PlaceResult& result) {
             if (result.One() || skipped.contains(place)) return Next::Fact;
             // Holds the progress box back until the visit ends, so also during the question that
             // Store may ask.
             const WaitBoxHold hold;
             const LocAnswer answer = user.Ask(QuestionAbout(fact, place));
             if (answer.kind == LocAnswer::SkipAll) skipped.insert(place);
             const std::u16string correct = String_Trim(answer.place);
             // Text that is kept unchanged counts as settled. Reading the same fact again would
             // only bring up the same question.
             if (answer.kind != LocAnswer::Store || correct == place) return Next::Fact;
             Store(fact, correct, user);
             // The new text is looked up in its turn, so a correction that still has no single
             // match is asked about again. So is a fact whose deletion the user declined.
             return Next::SameAgain;
         });
}

void LocCheck::Walk(int label, const Visit& visit) {
    const WaitBoxScope progress(label);
    const std::vector<RecordNo> people = Group_People(file_, group_, GroupOrder::Stored);
    const bool with_marriages = std::ranges::any_of(
        wanted_, [](const Wanted& fact) { return Fact_IsOfMarriage(Fact_Number(fact.code)); });
    // Husband and wife may both be in the group; the marks keep their marriage from being visited
    // twice.
    MarkSet marriages;
    for (std::size_t done = 0; done < people.size(); ++done) {
        WaitBox(done, people.size());
        WalkRecord(IndRef(people[done]), visit);
        if (!with_marriages) continue;
        for (const RecordNo marriage : Rec_GetMarriages(file_, people[done])) {
            if (marriages.Has(marriage)) continue;
            marriages.Set(marriage, true);
            WalkRecord(MrgRef(marriage), visit);
        }
    }
}

// The position of the next occurrence is the length of `passed`. A correction can delete the fact
// or sort it to another position, so the list of places already seen is what tells where to
// resume.
void LocCheck::WalkRecord(RecordRef record, const Visit& visit) {
    for (const FactTally& held : Field_ListFacts(file_, record)) {
        // For a marriage, the wanted code is also translated to the field that this marriage
        // really uses, so that a general marriage code matches whatever its kind is.
        const auto wanted = std::ranges::find_if(wanted_, [&](const Wanted& fact) {
            return fact.code == held.code ||
                   (record.marriage && Field_MrgKindField(file_, record.number, fact.code) == held.code);
        });
        if (wanted == wanted_.end() || !Field_IsFactField(held.code)) continue;

        const auto place_of = [&](int occurrence) {
            return Rec_GetFieldText(file_, record, Field_FactPart(held.code, FactText), occurrence);
        };
        std::vector<std::u16string> passed;  // the places of the occurrences before
        // Without all_occurrences only the first one is visited, and none if a deletion has left
        // no occurrence.
        for (int count = held.count;
             std::ssize(passed) < (wanted->all_occurrences ? count : std::min(count, 1));) {
            const int occurrence = static_cast<int>(passed.size());
            std::u16string place = place_of(occurrence);
            const PlaceResult& result = memory_.Find(place);
            if (result.unknown || visit({record, held.code, occurrence}, place, result) == Next::Fact) {
                passed.push_back(std::move(place));
                continue;
            }
            // The next may have moved up, and a corrected alternate has been sorted in anew.
            count = Fact_Count(file_, record, held.code);
            // Cuts the list at the first place that no longer agrees with the file. If B in A, B,
            // C is corrected to D and sorted to the front, position 0 now holds D instead of A,
            // and the walk starts again there. If B is deleted, A still agrees and position 1 is
            // read again, which is now C.
            for (std::size_t k = 0; k < passed.size(); ++k)
                if (passed[k] != place_of(static_cast<int>(k))) passed.resize(k);
        }
    }
}

LocQuestion LocCheck::QuestionAbout(const PlacedFact& fact, const std::u16string& place) const {
    const RecordNo marriage = fact.record.marriage ? fact.record.number : 0;
    // The first occurrence is captioned without a number; the one at index 1 gets the number 2.
    LocQuestion question{.caption = Field_GetCaption(&file_, fact.code, Caption::Name, marriage,
                                                     {.number = fact.occurrence ? fact.occurrence + 1 : 0}),
                         .date = Rec_GetFieldText(file_, fact.record, fact.code, fact.occurrence),
                         .place = place};
    for (const RecordNo person :
         marriage ? std::vector{Rec_GetHusband(file_, marriage), Rec_GetWife(file_, marriage)}
                  : std::vector{fact.record.number}) {
        if (!person) continue;
        if (!question.name.empty()) question.name += String_Load(Text::AndBetweenPlaces);
        question.name += Rec_IndName(file_, person, NameFull);
    }
    for (const LocNode node : memory_.Find(place).places)
        question.candidates.push_back(LocDb::Instance().FormatPlace(node, LocName::Placed));
    return question;
}

// An empty place may leave a fact with nothing in it. Such a fact is deleted if there are others
// of its code; the last one has its text emptied through Rec_SetShownFactText instead.
void LocCheck::Store(const PlacedFact& fact, std::u16string place, LocQuestions& user) {
    const FIELDCODE code = Field_FactPart(fact.code, FactText);
    const bool goes = place.empty() && Rec_FactIsBare(file_, fact.record, code, fact.occurrence);
    if (goes && !user.ConfirmDelete()) return;
    // Begins only after the user has agreed, so a declined deletion opens no action.
    const UndoAction action(file_, 0);
    if (!goes)
        Rec_SetFieldText(file_, fact.record, code, fact.occurrence, place, nullptr);
    else if (Fact_Count(file_, fact.record, fact.code) > 1)
        Fact_Delete(file_, fact.record, fact.code, fact.occurrence);
    else  // a couple keeps its kind
        Rec_SetShownFactText(file_, fact.record, code, place, nullptr);
    Fact_Sort(file_, fact.record);
    // The next question may stay open for long.
    Undo_Save(file_);
}
