#include "search/tools/privatize.h"

#include <algorithm>

#include "model/copy/copy_people.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/kin/life_signs.h"
#include "model/people/death_text.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/people/strip_living.h"
#include "model/sources/sources.h"
#include "platform/base/dates/date_parts.h"
#include "platform/base/progress.h"
#include "search/rules/data_rules.h"
#include "search/tools/typed_texts.h"
#include "storage/file/work_file.h"
#include "storage/objects/attachment.h"
#include "storage/objects/attachment_origin.h"
#include "storage/objects/object_compare.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/search.h"
#include "texts/shared.h"

namespace {

constexpr int kWordsOfDeath[] = {19, 20, 24, 26, 27};  // in place of a birth date: "stillborn" and the like
constexpr RecordNo ProgressStep = 64;

bool HasHappened(const FamilyFile& file, RecordNo individual, FIELDCODE fact, DateValue today) {
    if (!fact) return false;
    const DateValue date = Ind_GetFactDate(file, individual, fact);
    const bool is_certain = DateGetQualifier(date) != DateSpan5 && !Life_IsLastNews(date) &&
                            !(fact == IND_DATE_1 && Life_IsDummyDeath(file, individual));
    const int year = is_certain ? DateGetYear(DateGetLastYear(date)) : 0;
    const std::u16string place = Rec_GetFieldText(file, IndRef(individual), Field_FactPart(fact, FactText));
    if (year && year <= DateGetYear(today)) return fact == IND_DATE_1 || !Life_IsGraveWaiting(place);
    return !Life_DeniesDeath(place);
}

bool MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual, DateValue today,
                 FIELDCODE burial) {
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    if (DateIsLDS(birth) && std::ranges::count(kWordsOfDeath, DateGetMonth(birth))) return false;
    return !HasHappened(file, individual, IND_DATE_1, today) &&
           !HasHappened(file, individual, burial, today) &&
           Est_MayBeLiving(estimator, file, individual, today);
}

// A picture on a chart is hidden with its owner, also when he has left the file: nobody knows then whether he
// is living. What was placed before its owner was remembered is hidden when only the living have the same in
// their scrapbooks.
void DropPlacedPictures(FamilyFile& file, const MarkSet& living) {
    const auto is_living = [&](RecordNo n) { return n == OriginGone || (n && living.Has(n)); };
    const auto is_of_living = [&](RecordNo attachment) {
        const RecordNo marriage = Attch_GetMrgOwner(file, attachment);
        return marriage ? is_living(Rec_GetHusband(file, marriage)) || is_living(Rec_GetWife(file, marriage))
                        : is_living(Attch_GetIndOwner(file, attachment));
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
        const AttchOrigin origin = Attch_GetOrigin(file, picture);
        const bool is_hidden = origin == AttchOrigin{} ? std::ranges::any_of(hidden, is_same) &&
                                                             std::ranges::none_of(shown, is_same)
                                                       : std::ranges::any_of(origin, is_living);
        if (is_hidden) Attch_Delete(file, picture);
    }
}

void MarkDead(FamilyFile& file, RecordNo individual, FIELDCODE burial) {
    if (Ind_GetFactDate(file, individual, IND_DATE_1) == DateEmpty)
        Ind_SetFactDate(file, individual, IND_DATE_1, DateSet(0, WordDead, 0, DatePlain));
    if (burial && Ind_GetFactLine(file, individual, burial) &&
        Ind_GetFactDate(file, individual, burial) == DateEmpty)
        Ind_SetFactDate(file, individual, burial, DateSet(0, WordDead, 0, DatePlain));
}

// Records of the copy.
struct Hidden {
    MarkSet people;
    // Of somebody who isn't in the copy: his marriages, and his partners who are.
    std::vector<RecordNo> marriages;
    struct Partner {
        RecordNo individual;
        std::optional<int> since;
    };
    std::vector<Partner> partners;
};

// Who is living the whole family tells, also those who stay behind: their dates make somebody old or young.
// And a partner among them may be living.
Hidden FindHidden(const FamilyFile& source, const CopiedPeople& copied) {
    const WaitBoxScope progress(Text::Hiding);
    const LifeEstimator estimator = Est_LoadTables();
    const DateValue today = DateSystem();
    const FIELDCODE burial = DataRule_BurialField(source);
    const auto may_live = [&](RecordNo n) {
        return Ind_IsMarkedPrivate(source, n) || MayBeLiving(estimator, source, n, today, burial);
    };
    Hidden hidden;
    const auto look_at_marriage = [&](RecordNo marriage) {
        const RecordNo husband = Rec_GetHusband(source, marriage), wife = Rec_GetWife(source, marriage);
        for (const auto& [left_out, partner] : {std::pair(husband, wife), {wife, husband}}) {
            if (!Ind_IsInUse(source, left_out) || copied.individuals(left_out) || !may_live(left_out))
                continue;
            if (const RecordNo copy = copied.marriages(marriage)) hidden.marriages.push_back(copy);
            if (const RecordNo copy = copied.individuals(partner))
                hidden.partners.push_back({copy, Life_YearOf(Mrg_GetFactDate(source, marriage, MRG_DATE_0))});
        }
    };
    const RecordNo end = Ind_GetTableSize(source);
    for (RecordNo n = 1; n < end; ++n) {
        if (n % ProgressStep == 0) WaitBox(n, end);
        const RecordNo copy = copied.individuals(n);
        if (!copy) continue;
        if (may_live(n)) hidden.people.Set(copy, true);
        for (const RecordNo marriage : Rec_GetMarriages(source, n)) look_at_marriage(marriage);
        for (const ParentLink& link : Rec_GetParentLinks(source, n)) look_at_marriage(link.marriage);
    }
    return hidden;
}

void Hide(FamilyFile& file, const Hidden& hidden) {
    const WaitBoxScope progress(Text::Hiding);
    const FIELDCODE burial = DataRule_BurialField(file);
    const LivingStripper stripper(file);
    const RecordNo end = Ind_GetTableSize(file);
    DropPlacedPictures(file, hidden.people);
    Privatize_DropTypedTexts(file, hidden.people);
    for (RecordNo n = 1; n < end; ++n) {
        if (n % ProgressStep == 0) WaitBox(n, end);
        if (hidden.people.Has(n))
            stripper.Individual(n);
        else if (Ind_IsInUse(file, n))
            MarkDead(file, n, burial);
        Cache_CommitIfSpilled(file);
    }
    for (const RecordNo marriage : hidden.marriages)
        if (Mrg_IsMrg(file, marriage)) stripper.Marriage(marriage);
    for (const auto& [partner, since] : hidden.partners) stripper.Home(partner, since);
    stripper.Marked();
    stripper.Finish();
    Cache_Commit(file);
}

}  // namespace

bool Privatize_MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual,
                           DateValue today) {
    return MayBeLiving(estimator, file, individual, today, DataRule_BurialField(file));
}

void Privatize_GiveAway(FamilyFile& source, FamilyFile& target, const GiveAway& what) {
    const WaitBoxScope progress(what.hide_living ? Text::Hiding : Text::CopyingPeople);
    if (!what.marked_people) Db_MarkEverybody(source);
    // Hiding and deleting leave their traces in the bytes of a file, so the people are copied once more.
    const WorkFile work("giving.vkw");
    WaitBox_SetRange(0, 30);
    const CopiedPeople copied = Db_CopyForOthers(source, *work.file, {.people_alone = what.marked_people});
    WaitBox_SetRange(30, 45);
    const Hidden hidden = what.hide_living ? FindHidden(source, copied) : Hidden();
    WaitBox_SetRange(45, 60);
    what.hide_living ? Hide(*work.file, hidden) : Cite_DeleteUncitedSources(*work.file);
    Privatize_DropPaths(*work.file);
    if (what.sender) UserInfo_Store(*work.file, *what.sender);
    WaitBox_SetRange(60, 100);
    Db_CopyEverybody(*work.file, target);
}
