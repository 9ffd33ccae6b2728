#include "search/tools/privatize.h"

#include <algorithm>

#include "model/copy/copy_people.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/kin/life_signs.h"
#include "model/people/individual.h"
#include "model/people/strip_living.h"
#include "platform/base/dates/date_parts.h"
#include "platform/base/progress.h"
#include "search/rules/data_rules.h"
#include "storage/file/work_file.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_compare.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"

namespace {

constexpr int HidingText = 241;
constexpr int kWordsOfDeath[] = {19, 20, 24, 26, 27};  // in place of a birth date: "stillborn" and the like
constexpr RecordNo ProgressStep = 64;

bool HasHappened(const FamilyFile& file, RecordNo individual, FIELDCODE fact, DateValue today) {
    if (!fact) return false;
    const DateValue date = Ind_GetFactDate(file, individual, fact);
    const bool is_certain = DateGetQualifier(date) != DateSpan5 && !Life_IsLastNews(date);
    const int year = is_certain ? DateGetYear(DateGetLastYear(date)) : 0;
    // A place counts, too, unless it is one like "still living".
    const std::u16string place = Rec_GetFieldText(file, IndRef(individual), Field_FactPart(fact, FactText));
    return (year && year <= DateGetYear(today)) || !Life_DeniesDeath(place);
}

bool MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual, DateValue today,
                 FIELDCODE burial) {
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    if (DateIsLDS(birth) && std::ranges::count(kWordsOfDeath, DateGetMonth(birth))) return false;
    return !HasHappened(file, individual, IND_DATE_1, today) &&
           !HasHappened(file, individual, burial, today) &&
           Est_MayBeLiving(estimator, file, individual, today);
}

// Charts have copies of their own of the pictures that were placed on them. What only the living have in
// their scrapbooks goes from the charts, too.
void DropPlacedPictures(FamilyFile& file, const MarkSet& living) {
    const auto is_of_living = [&](RecordNo attachment) {
        const RecordNo marriage = Attch_GetMrgOwner(file, attachment);
        return marriage
                   ? living.Has(Rec_GetHusband(file, marriage)) || living.Has(Rec_GetWife(file, marriage))
                   : living.Has(Attch_GetIndOwner(file, attachment));
    };
    std::vector<RecordNo> placed, hidden, shown;
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
        if (!Attch_IsAttch(file, n) || !Attch_GetObj(file, n) || Attch_GetType(file, n) == AttchNote)
            continue;
        const bool on_chart = Attch_GetFlag(file, n, ATTCH_STYLE_OWNER);
        (on_chart ? placed : is_of_living(n) ? hidden : shown).push_back(n);
    }
    for (const RecordNo picture : placed) {
        const auto is_same = [&](RecordNo n) {
            return std::ranges::all_of(std::initializer_list<FIELDCODE>{ATTCH_WIDTH, ATTCH_HEIGHT},
                                       [&](FIELDCODE size) {
                                           return Attch_GetNumber(file, n, size) ==
                                                  Attch_GetNumber(file, picture, size);
                                       }) &&
                   ObjStore_SameContent(file, Attch_GetObj(file, n), Attch_GetObj(file, picture));
        };
        if (std::ranges::any_of(hidden, is_same) && std::ranges::none_of(shown, is_same))
            Attch_Delete(file, picture);
    }
}

void MarkDead(FamilyFile& file, RecordNo individual, FIELDCODE burial) {
    if (Ind_GetFactDate(file, individual, IND_DATE_1) == DateEmpty)
        Ind_SetFactDate(file, individual, IND_DATE_1, DateSet(0, WordDead, 0, DatePlain));
    if (burial && Ind_GetFactLine(file, individual, burial) &&
        Ind_GetFactDate(file, individual, burial) == DateEmpty)
        Ind_SetFactDate(file, individual, burial, DateSet(0, WordDead, 0, DatePlain));
}

}  // namespace

bool Privatize_MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual,
                           DateValue today) {
    return MayBeLiving(estimator, file, individual, today, DataRule_BurialField(file));
}

void Privatize_Run(FamilyFile& file) {
    const WaitBoxScope progress(HidingText);
    const LifeEstimator estimator = Est_LoadTables();
    const DateValue today = DateSystem();
    const FIELDCODE burial = DataRule_BurialField(file);
    const RecordNo end = Ind_GetTableSize(file);

    // All are judged before any is cleared: the estimates need the dates of the living, too.
    MarkSet living;
    WaitBox_SetRange(0, 50);
    for (RecordNo n = 1; n < end; ++n) {
        if (n % ProgressStep == 0) WaitBox(n, end);
        if (Ind_IsInUse(file, n)) living.Set(n, MayBeLiving(estimator, file, n, today, burial));
    }
    WaitBox_SetRange(50, 100);
    Privatize_Hide(file, living);
}

void Privatize_Hide(FamilyFile& file, const MarkSet& living) {
    const WaitBoxScope progress(HidingText);
    const FIELDCODE burial = DataRule_BurialField(file);
    const LivingStripper stripper(file);
    const RecordNo end = Ind_GetTableSize(file);
    DropPlacedPictures(file, living);
    for (RecordNo n = 1; n < end; ++n) {
        if (n % ProgressStep == 0) WaitBox(n, end);
        if (living.Has(n))
            stripper.Individual(n);
        else if (Ind_IsInUse(file, n))
            MarkDead(file, n, burial);
        Cache_CommitIfSpilled(file);
    }
    stripper.Finish();
    Cache_Commit(file);
}

void Privatize_Copy(FamilyFile& source, FamilyFile& target) {
    const WaitBoxScope progress(HidingText);
    const WorkFile work("private.vkw");
    WaitBox_SetRange(0, 40);
    Db_MarkEverybody(source);
    Db_CopyForOthers(source, *work.file, HidingText);
    source.marks.Clear();

    WaitBox_SetRange(40, 60);
    Privatize_Run(*work.file);
    WaitBox_SetRange(60, 100);
    Db_CopyEverybody(*work.file, target);
}
