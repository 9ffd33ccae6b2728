/*
 * Finds out who may be living, puts spans of years in place of missing dates, and strips the
 * living from the tree. Estimates start as bounds in years, are cut off at a death by ClipByDeath
 * and become a date in SpanOf, with an empty value passing through when nothing can be said.
 * Individuals are dated before marriages, so a marriage is also limited by deaths that were just
 * estimated. The set from Estimate_FindLiving is what Estimate_StripLiving works from, and it has
 * to be made while the dates are still the submitted ones.
 */
#include "rpx/clean/estimates.h"

#include <algorithm>

#include "model/facts/facts.h"
#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/people/strip_living.h"
#include "platform/base/dates/date_parts.h"
#include "rpx/base/family_files.h"
#include "rpx/base/tool_error.h"
#include "search/tools/privatize.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"

namespace {

// Words in place of a date: the first three tell how young a child died, the others only that somebody did.
enum { Stillborn = 19, Infant = 20, Child = 24, Dead26 = 26, Dead27 = 27 };

// Such a date keeps the number of its word in the place of the month. 0 stands for a date that is
// no word.
int WordOf(DateValue date) { return DateIsLDS(date) ? DateGetMonth(date) : 0; }
bool DiedYoung(DateValue date) {
    return WordOf(date) == Stillborn || WordOf(date) == Infant || WordOf(date) == Child;
}
bool JustDead(DateValue date) { return WordOf(date) == Dead26 || WordOf(date) == Dead27; }
bool IsMissing(DateValue date) { return date == DateEmpty || DateIsUnknown(date); }
// A bare word for "dead" may give way to a span, which tells more. The words for children who died
// young are kept.
bool Estimate_DateNeeded(DateValue date) { return IsMissing(date) || JustDead(date); }

using Years = std::optional<YearBounds>;

// Nothing happens to somebody after death, so the last possible year of death is the upper limit,
// or this year if none is known. 1850 to 1870 with a death in 1860 becomes 1850 to 1860, and with
// a death in 1840 nothing is left. Person 0, a missing spouse, sets no limit.
Years ClipByDeath(const FamilyFile& file, RecordNo person, Years years) {
    if (!person || !years) return years;
    int died = DateGetYear(DateGetLastYear(Ind_GetFactDate(file, person, IND_DATE_1)));
    if (died == 0) died = DateGetYear(DateSystem());
    if (died < years->low) return {};
    return YearBounds{years->low, std::min(years->high, died)};
}

DateValue SpanOf(Years years) {
    const DateValue span = years ? DateRangeSet(years->low, years->high, DateSpan5) : DateEmpty;
    return Rpx_IsDateValid(span) ? span : DateEmpty;
}

void EstimateLife(const LifeEstimator& estimator, FamilyFile& file, RecordNo n) {
    const DateValue birth = Ind_GetFactDate(file, n, IND_DATE_0),
                    death = Ind_GetFactDate(file, n, IND_DATE_1);
    const auto born = [&] { return SpanOf(ClipByDeath(file, n, Est_BirthYear(estimator, file, n))); };
    // Without an estimate the field stays as it is, so a word such as "dead" is not wiped out.
    const auto store = [&](FIELDCODE field, DateValue date) {
        if (date != DateEmpty) Ind_SetFactDate(file, n, field, date);
    };
    // One date says that the child died young, and the other is to say when.
    if ((IsMissing(birth) || IsMissing(death)) && (DiedYoung(birth) || DiedYoung(death))) {
        // The span is worked out before either field is written, because born reads the date of
        // death from the file.
        const DateValue word = DiedYoung(death) ? death : birth, span = born();
        // "Stillborn" belongs to the birth and the other words to the death, so a word may change
        // fields. With "Infant" as the birth and no death, the birth becomes the span and the
        // death "Infant".
        Ind_SetFactDate(file, n, IND_DATE_0, WordOf(word) == Stillborn ? word : span);
        Ind_SetFactDate(file, n, IND_DATE_1, WordOf(word) == Stillborn ? span : word);
        return;
    }
    if (Estimate_DateNeeded(birth)) store(IND_DATE_0, born());
    // The birth has been stored by now, so the file given to Est_DeathYear already holds it.
    if (Estimate_DateNeeded(death)) store(IND_DATE_1, SpanOf(Est_DeathYear(estimator, file, n)));
}

bool Estimate_IsLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo n, DateValue today) {
    return Ind_IsMarkedPrivate(file, n) || Privatize_MayBeLiving(estimator, file, n, today);
}

}  // namespace

LifeEstimator Estimate_Open() {
    LifeEstimator estimator = Est_LoadTables();
    // Tries the last table with one value, so that tables which can't answer it stop the tool here
    // and not in the middle of a tree.
    if (!estimator.spans.back().Bounds(95)) Rpx_RaiseError(RPX_ESTIMATE_INIT);
    return estimator;
}

MarkSet Estimate_FindLiving(const LifeEstimator& tables, const FamilyFile& file) {
    const LifeEstimator estimator = tables;  // for this file
    MarkSet living;
    // Read once, so everybody is judged by the same day even when the run passes midnight.
    const DateValue today = DateSystem();
    for (const RecordNo n : Rpx_ListIndividuals(file))
        living.Set(n, Estimate_IsLiving(estimator, file, n, today));
    return living;
}

void Estimate_Dates(const LifeEstimator& tables, FamilyFile& file) {
    const LifeEstimator estimator = tables;  // for this file
    const DatedKin& dated = Est_GetDatedKin(estimator, file);
    for (const RecordNo n : Rpx_ListIndividuals(file)) {
        if (dated.BirthOf(n)) EstimateLife(estimator, file, n);
        // Called between records, when both dates of this person are written.
        Cache_CommitIfSpilled(file);
    }
    for (const RecordNo marriage : Rpx_ListMarriages(file)) {
        const RecordNo husband = Rec_GetHusband(file, marriage), wife = Rec_GetWife(file, marriage);
        // The wife's entry is asked for only when there is no husband. Marriages that already have
        // a usable date are left alone.
        if (!Estimate_DateNeeded(Mrg_GetFactDate(file, marriage, MRG_DATE_0)) ||
            !dated.BirthOf(husband ? husband : wife))
            continue;
        // Cut off at both deaths: 1880 to 1900 with a husband who died in 1895 and a wife who died
        // in 1890 gives 1880 to 1890.
        const Years years = ClipByDeath(file, husband, Est_MarriageYear(estimator, file, marriage));
        if (const DateValue span = SpanOf(ClipByDeath(file, wife, years)); span != DateEmpty)
            Mrg_SetFactDate(file, marriage, MRG_DATE_0, span);
        Cache_CommitIfSpilled(file);
    }
    Est_NarrowDeathRanges(file);
}

void Estimate_StripLiving(FamilyFile& file, const MarkSet& living) {
    // The file may be partly stripped when an error leaves this block, as changes are made person
    // by person.
    Rpx_Guard(RPX_ESTIMATE_REMOVING, "", [&] {
        const LivingStripper stripper(file);
        stripper.Marked();
        for (const RecordNo n : Rpx_ListIndividuals(file)) {
            if (living.Has(n))
                stripper.Individual(n);
            else if (Ind_GetFactDate(file, n, IND_DATE_1) == DateEmpty)
                Ind_SetFactDate(file, n, IND_DATE_1, DateSet(0, WordDead, 0, DatePlain));
            Cache_CommitIfSpilled(file);
        }
        stripper.Finish();
    });
}
