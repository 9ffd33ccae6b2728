#include "search/tools/privatize.h"

#include <algorithm>
#include <vector>

#include "model/copy/copy_people.h"
#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/kin/family_ops.h"
#include "model/people/attachment_list.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/files/files.h"
#include "platform/base/progress.h"
#include "search/rules/data_rules.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style_defaults.h"

namespace {

constexpr int HidingText = 241;
constexpr int KindPrivate = 7, StatusPrivate = 8;
constexpr std::uint8_t ParentagePrivate = 6;
constexpr int WordDead = 30, WordPrivate = 63;
constexpr int kWordsOfDeath[] = {19, 20, 24, 26, 27};  // in place of a birth date: "stillborn" and the like
constexpr RecordNo ProgressStep = 64;

DateValue WordDate(int word) { return DateSet(0, word, 0, DatePlain); }

bool HasHappened(const FamilyFile& file, RecordNo individual, FIELDCODE fact, DateValue today) {
    if (!fact) return false;
    const DateValue date = Ind_GetFactDate(file, individual, fact);
    const int year = DateGetQualifier(date) == DateSpan5 ? 0 : DateGetYear(DateGetLastYear(date));
    return (year && year <= DateGetYear(today)) || Ind_GetFactLine(file, individual, fact);
}

bool MayBeLiving(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual, DateValue today,
                 FIELDCODE burial) {
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    if (DateIsLDS(birth) && std::ranges::count(kWordsOfDeath, DateGetMonth(birth))) return false;
    return !HasHappened(file, individual, IND_DATE_1, today) &&
           !HasHappened(file, individual, burial, today) &&
           Est_MayBeLiving(estimator, file, individual, today);
}

void MarkDead(FamilyFile& file, RecordNo individual, FIELDCODE burial) {
    if (Ind_GetFactDate(file, individual, IND_DATE_1) == DateEmpty)
        Ind_SetFactDate(file, individual, IND_DATE_1, WordDate(WordDead));
    if (burial && Ind_GetFactLine(file, individual, burial) &&
        Ind_GetFactDate(file, individual, burial) == DateEmpty)
        Ind_SetFactDate(file, individual, burial, WordDate(WordDead));
}

void ClearCitations(FamilyFile& file, RecordRef record, FIELDCODE field) {
    const RecordNo list = First_GetCites(file, record, field);
    if (!list) return;
    First_SetCites(file, record, field, 0);
    Cite_FreeChain(file, list);
}

// Facts, note and scrapbook. The alternates go first, or they would move up.
void ClearRecord(FamilyFile& file, RecordRef record, FIELDCODE first, FIELDCODE last) {
    if (Fact_HasFieldRefs(file, record)) Fact_DeleteAll(file, record);
    for (FIELDCODE fact = first; fact <= last; ++fact)
        if (!Fact_IsEmpty(Fact_Get(file, record, fact, 0))) Fact_Delete(file, record, fact, 0);
    Note_Set(file, record, {});
    for (int slot = Rec_GetAttchCount(file, record); slot > AttchFixedPositions; --slot)
        if (const RecordNo attachment = Rec_GetAttch(file, record, slot)) Rec_DetachAttch(file, attachment);
}

void Privatize_ClearIndividual(FamilyFile& file, RecordNo n) {
    ClearRecord(file, IndRef(n), IND_DATE_0, IND_DATE_14);
    Ind_SetFactDate(file, n, IND_DATE_0, WordDate(WordPrivate));
    for (const FIELDCODE field : {IND_NAME, IND_DEATH_CAUSE, IND_MEDICAL})
        ClearCitations(file, IndRef(n), field);
    for (const FIELDCODE field : {IND_STREET_1, IND_STREET_2, IND_CITY, IND_STATE, IND_ZIP, IND_COUNTRY,
                                  IND_PHONE, IND_DEATH_CAUSE, IND_MEDICAL})
        if (Ind_GetFactLine(file, n, field)) Ind_SetFactLine(file, n, field, {});
    for (const FIELDCODE field : {IND_HEIGHT, IND_WEIGHT}) Ind_SetMeasure(file, n, field, 0);
    for (const FIELDCODE flag : {IND_IN_CALENDAR, IND_IN_BOOKS}) Ind_SetFlag(file, n, flag, true);
    Ind_SetRefNum(file, n, {});
}

// Nobody is to see who was adopted, not even by who is left out of the trees.
void Privatize_ClearParentLink(FamilyFile& file, RecordNo individual, int position) {
    const ParentSide hidden{ParentagePrivate, false};
    Rec_SetParentLink(file, individual, position,
                      {Rec_GetParents(file, individual, position), hidden, hidden});
}

void Privatize_ClearMarriage(FamilyFile& file, RecordNo marriage) {
    ClearRecord(file, MrgRef(marriage), MRG_DATE_0, MRG_DATE_2);
    Mrg_SetKind(file, marriage, KindPrivate);
    Mrg_SetStatus(file, marriage, StatusPrivate);
    Mrg_SetFactDate(file, marriage, MRG_DATE_0, WordDate(WordPrivate));
    Mrg_SetRefNum(file, marriage, {});
}

void Privatize_Individual(FamilyFile& file, RecordNo individual) {
    Privatize_ClearIndividual(file, individual);
    for (int position = Rec_GetParentsCount(file, individual); position > 0; --position)
        Privatize_ClearParentLink(file, individual, position);
    for (const RecordNo marriage : Rec_GetMarriages(file, individual))
        Privatize_ClearMarriage(file, marriage);
}

// Gone again however the work ends.
struct WorkFile {
    ~WorkFile() {
        if (file) Db_Abandon(*file);
        file.reset();
        File_Delete(path);
    }
    const std::string path = File_TempFile("private.vkw");
    std::unique_ptr<FamilyFile> file;
};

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
    std::vector<RecordNo> cited = Cite_ListSources(file);
    std::erase_if(cited, [&](RecordNo source) { return Source_GetUseCount(file, source) == 0; });

    // All are judged before any is cleared: the estimates need the dates of the living, too.
    MarkSet living;
    for (RecordNo n = 1; n < end; ++n) {
        if (n % ProgressStep == 0) WaitBox(n, 2LL * end);
        if (Ind_IsInUse(file, n)) living.Set(n, MayBeLiving(estimator, file, n, today, burial));
    }
    for (RecordNo n = 1; n < end; ++n) {
        if (n % ProgressStep == 0) WaitBox(end + n, 2LL * end);
        if (living.Has(n))
            Privatize_Individual(file, n);
        else if (Ind_IsInUse(file, n))
            MarkDead(file, n, burial);
        Cache_CommitIfSpilled(file);
    }
    for (const RecordNo source : cited)
        if (Source_GetUseCount(file, source) == 0) Cite_DeleteSource(file, source);
    Cache_Commit(file);
}

void Privatize_Copy(FamilyFile& source, FamilyFile& target) {
    const WaitBoxScope progress(HidingText);
    WorkFile work;
    File_Delete(work.path);
    work.file = Db_Create(work.path);

    WaitBox_SetRange(0, 40);
    source.marks.Clear();
    for (RecordNo n = 1; n < Ind_GetTableSize(source); ++n) source.marks.Set(n, Ind_IsInUse(source, n));
    const CopiedPeople copied = Db_CopyMarked(source, *work.file, {.label = HidingText, .whole_file = false});
    source.marks.Clear();
    // What is known to be harmless is named; whatever else a file may come to hold stays behind.
    DBPrefsCopy(source, *work.file, &copied);
    Style_CopyPermanentToFile(source, *work.file, copied.individuals);
    for (const FileModule module : {FileModule::Groups, FileModule::Books, FileModule::Pictures})
        File_RunCopy(module, source, *work.file, copied);

    WaitBox_SetRange(40, 60);
    Privatize_Run(*work.file);
    WaitBox_SetRange(60, 100);
    Db_CopyEverybody(*work.file, target);
}
