// The check of a whole file and its repair: planted damage, each with the number of its test, and random
// damage.

#include "storage/check/check.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <random>
#include <set>

#include "model/copy/repair_copy.h"
#include "model/facts/fact_labels.h"
#include "model/facts/fact_refs.h"
#include "model/fields/fields.h"
#include "model/journal/journal.h"
#include "model/kin/link_lists.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "model/people/side_record.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/resources/texts.h"
#include "storage/books/books.h"
#include "storage/check/check_context.h"
#include "storage/indexes/name_index.h"
#include "storage/objects/object_store.h"
#include "storage/records/line.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"

namespace {

// The people that most tests start from. Record numbers in a fresh file count from 1, so people[3]
// is Ind 4 in messages and in the journal. Tests pick people by index for what Populate gave them.
struct CheckTest : ModelTest {
    // Generations of families in which everybody has something of everything.
    void Populate(int count) {
        // A fixed seed gives the same families in each run.
        std::mt19937 random(5);
        const RecordNo source = Cite_NewSourceWithFields(*file, {.title = u"Parish register"});
        const FIELDCODE job = Fact_FieldCode(FactLabel_FindOrAdd(*file, false, u"Juggler"), FactDate);
        std::vector<RecordNo> couples;
        RecordNo waiting = 0;
        for (int i = 0; i < count; ++i) {
            const RecordNo n = Rec_NewInd(*file, i % 2 ? SexFemale : SexMale);
            people.push_back(n);
            const std::u16string tail = ToUtf16(std::to_string(i));
            Ind_SetName(*file, n, IND_NAME, Name_SetText(u"Bartholomew Maximilian " + tail + u" Stavang"));
            Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(1700 + i / 4, 3, 5, DatePlain));
            Ind_SetFactLine(*file, n, IND_LINE_0, u"Stavanger, Rogaland, Norway " + tail);
            Ind_SetFactLine(*file, n, IND_CITY, u"Bergen");
            // Every third person also has a citation, a second name and repeated facts. Fact_Count
            // gives the index behind the last fact, so both years are added and neither overwrites
            // the other.
            if (i % 3 == 0) {
                Cite_Add(*file, IndRef(n), IND_DATE_0, {.source = source, .page = u"17"});
                Ind_SetName(*file, n, IND_AKA, Name_SetText(u"Bart " + tail));
                for (const int year : {1800, 1810}) {
                    Fact_SetDate(*file, IndRef(n), job, Fact_Count(*file, IndRef(n), job),
                                 DateSet(year, 0, 0, DatePlain));
                    const int place = Fact_Count(*file, IndRef(n), IND_DATE_1);
                    Fact_SetDate(*file, IndRef(n), IND_DATE_1, place, DateSet(year, 0, 0, DatePlain));
                }
            }
            if (i % 5 == 0) Note_Set(*file, IndRef(n), u"What is known of number " + tail);
            // The parents are drawn before this person's own marriage is added, so nobody becomes
            // a child of his own family. The first two have no parents, because no couple exists
            // yet.
            if (!couples.empty()) Rec_AddChild(*file, n, {couples[random() % couples.size()]});
            // Of four people in a row the first marries the second: number 8 waits as husband, and
            // number 9 makes the family with him. The other two stay single.
            if (i % 4 == 0) {
                waiting = n;
            } else if (i % 4 == 1) {
                couples.push_back(Rec_NewMrg(*file));
                Rec_AddMarriage(*file, waiting, couples.back(), true);
                Rec_AddMarriage(*file, n, couples.back(), false);
                Mrg_SetFactDate(*file, couples.back(), MRG_DATE_0, DateSet(1720 + i / 4, 0, 0, DatePlain));
            }
        }
        marriages = couples;
        Cache_Commit(*file);
    }

    std::vector<RecordNo> people, marriages;
};

}  // namespace

TEST_F(CheckTest, FindsNothingInAGoodFile) {
    EXPECT_TRUE(Check_Run(*file).IsClean()) << Text(Check_Run(*file));
    Populate(100);
    const CheckReport report = Check_Run(*file);
    EXPECT_TRUE(report.IsClean()) << Text(report);
    Reopen();
    EXPECT_TRUE(Check_Run(*file).IsClean()) << Text(Check_Run(*file));
    EXPECT_EQ(Cache_GetUndoState(*file), UndoNothing);
}

// One damage each: the check tells its number and changes nothing, the repair leaves all sound links.
TEST_F(CheckTest, PlantedDamage) {
    Populate(60);
    // people[9] is a wife (9 % 4 is 1) and has a citation (9 % 3 is 0), so links and sources can
    // both be damaged and compared afterwards.
    const RecordNo n = people[9], marriage = Rec_GetMarriage(*file, n, 1),
                   man = Rec_GetHusband(*file, marriage);
    // The state before the first damage. All cases run on one file, so each depends on the repair
    // before it having brought this back.
    const auto children = Rec_GetChildren(*file, marriages[0]);
    const auto word = [&](std::uint8_t* record, int at, std::uint32_t value) { Store32(record + at, value); };
    const struct {
        const char* what;
        int test;
        std::function<void()> plant;
    } cases[] = {
        {"date", 10011, [&] { word(Ind_GetForWrite(*file, n), IndDates, 0x60000002 | 99 << 9); }},
        {"text of somebody else", 10514,
         [&] { word(Ind_GetForWrite(*file, n), IndLines, Load32(Ind_Get(*file, man) + IndLines)); }},
        {"marriage that isn't there", 10571, [&] { word(Ind_GetForWrite(*file, n), IndMarriages, 999999); }},
        {"parents who aren't there", 10561,
         [&] { word(Ind_GetForWrite(*file, n), IndFirstParents, 999999); }},
        {"lost source of a second wedding", 26008,
         [&] {
             // The wedding at index 1 repeats the fact that Populate set at index 0. Its citation
             // is then turned to a source number that doesn't exist.
             const RecordNo source = Cite_NewSourceWithFields(*file, {.title = u"Lost"});
             Fact_Put(*file, MrgRef(marriage), MRG_DATE_0, 1, {.date = DateSet(1790, 0, 0, DatePlain)});
             Cite_Add(*file, MrgRef(marriage), MRG_DATE_0, {.source = source, .page = u"4"}, 1);
             Cite_RemapSources(*file, MrgRef(marriage), MRG_DATE_0, {{source, 999999}}, 1, true);
         }},
        {"source that seems deleted", 30520,
         [&] { word(Aux_GetForWrite(*file, Cite_Read(*file, IndRef(n), IND_DATE_0)[0].source), 8, 3); }},
        {"wrong husband who is damaged himself", 20065,
         [&] {
             // people[3] belongs to no marriage, and his own list now points nowhere. The true
             // husband still has the marriage in his record, which has to outweigh the false
             // entry.
             word(Aux_GetForWrite(*file, marriage), MrgHusband, people[3]);
             word(Ind_GetForWrite(*file, people[3]), IndMarriages, 999999);
         }},
        {"hole in the marriages", 10100,
         [&] {
             // Her one marriage moves to the second place and the first is left empty. The repair
             // must close the gap and not lose the family.
             word(Ind_GetForWrite(*file, n), IndMarriages + 4, marriage);
             word(Ind_GetForWrite(*file, n), IndMarriages, 0);
         }},
        {"husband who doesn't know", 20065,
         [&] { word(Aux_GetForWrite(*file, marriage), MrgHusband, people[3]); }},
        {"a child lost by the family", 10075,
         [&] { word(Aux_GetForWrite(*file, marriages[0]), MrgChildren, people[1]); }},
        {"type of a marriage", 10573, [&] { Aux_SetType(*file, marriage, AUX_SRC); }},
        {"number of people", 19000,
         [&] {
             file->header.Set32(HdrIndCount, 7);
             Cache_MarkChanged(*file);
         }},
        {"reserved byte", 62005,
         [&] {
             *file->header.At(HdrExtension + 13) = 1;
             // The byte was set through a bare pointer, which nothing notices, so the change is
             // reported by hand.
             Cache_MarkChanged(*file);
         }},
        {"fact without label", 11031,
         [&] { FactLabel_Delete(*file, FactLabel_Find(*file, false, u"Juggler")); }},
    };
    for (const auto& damage : cases) {
        SCOPED_TRACE(damage.what);
        Undo_BeginAction(*file, 12);
        damage.plant();
        Cache_Commit(*file);
        const CheckReport report = Check_Run(*file);
        // An action was begun for the damage, but nothing is left to undo after the commit and the
        // check.
        EXPECT_EQ(Cache_GetUndoState(*file), UndoNothing);
        // One damage may raise several findings; it is enough that the expected number is among
        // them.
        EXPECT_TRUE(std::ranges::any_of(report.findings, [&](const CheckFinding& f) {
            return f.test == damage.test;
        })) << Text(report);
        const CheckRepair repair = Check_RunFix(*file);
        EXPECT_TRUE(repair.left.IsClean()) << Text(repair.left);
        // A repair that merely deleted what looked wrong could end without findings as well, so
        // the sound links are compared, too.
        EXPECT_EQ(Rec_GetMarriages(*file, n), std::vector<RecordNo>{marriage});
        EXPECT_EQ(Rec_GetHusband(*file, marriage), man);
        EXPECT_EQ(Cite_Read(*file, IndRef(n), IND_DATE_0).size(), 1u);
        EXPECT_EQ(Rec_GetChildren(*file, marriages[0]), children);
    }
}

// Zeros aren't an empty record. Nobody has died of a lost sector, and no marriage was annulled.
TEST_F(CheckTest, WhatWasWipedOutTellsNothing) {
    Populate(60);
    // Read before the wiping. Afterwards just the wife's own record tells that she belongs to this
    // marriage, and the repair has to learn it from there.
    const RecordNo n = people[40], marriage = marriages[0], wife = Rec_GetWife(*file, marriage);
    std::fill_n(Ind_GetForWrite(*file, n), IndRecordSize, 0);
    std::fill_n(Aux_GetForWrite(*file, marriage), AuxRecordSize, 0);
    Cache_Commit(*file);
    const CheckRepair repair = Check_RunFix(*file);
    EXPECT_TRUE(repair.left.IsClean()) << Text(repair.left);
    EXPECT_EQ(Rec_GetWife(*file, marriage), wife);
    EXPECT_EQ(Mrg_GetStatus(*file, marriage), StatusNone);
    for (const FIELDCODE fact : {IND_DATE_0, IND_DATE_1})
        EXPECT_EQ(Ind_GetFactDate(*file, n, fact), DateEmpty);
    for (const FIELDCODE fact : {MRG_DATE_0, MRG_DATE_1, MRG_DATE_2})
        EXPECT_EQ(Mrg_GetFactDate(*file, marriage, fact), DateEmpty);
}

// He is the husband in one family of the child and stands in the wife's place in the other.
TEST_F(CheckTest, AParentOnBothSidesIsOneParent) {
    Populate(12);
    const RecordNo child = people[11], father = Rec_GetNaturalFather(*file, child);
    ASSERT_TRUE(father && Rec_GetNaturalMother(*file, child));
    const RecordNo other = Rec_NewMrg(*file);
    // With false he takes the wife's place, so the father appears in both families of the child,
    // once on each side, and must not be counted as a second parent.
    Rec_AddMarriage(*file, father, other, false);
    Rec_AddChild(*file, child, {other});
    const CheckReport report = Check_Run(*file);
    EXPECT_TRUE(report.IsClean()) << Text(report);
}

TEST_F(CheckTest, LogsAndJournalWithoutAUser) {
    Populate(12);
    const std::string log = File_TempFile("check.log");
    std::ofstream(log) << "of another day";
    // A good file leaves no log, and one from an earlier run is removed.
    EXPECT_TRUE(Check_RunToFile(*file, log));
    EXPECT_FALSE(File_Exists(log));

    const RecordNo n = people[3], gone = Rec_NewInd(*file, SexMale);
    // Ind 13 is made and deleted again, to see how the journal lists it.
    Ind_Delete(*file, gone);
    // Index 1 is the second of the two facts that Populate gave to people[3], hence the (1) in the
    // message.
    Fact_SetDate(*file, IndRef(n), IND_DATE_1, 1, {0x60000002 | 99 << 9, 0});
    // Two fathers by birth: only the user knows which is right.
    std::vector<ParentLink> parents = Rec_GetParentLinks(*file, people[11]);
    const RecordNo other = parents[0].marriage == marriages[0] ? marriages[1] : marriages[0];
    // AddChild enters the child in the other family. SetParents then writes the links with a
    // natural father but no natural mother there, so that the fathers alone contradict each other.
    Rec_AddChild(*file, people[11], {other});
    parents.push_back({other, {ParentageNatural}, {ParentageNone}});
    Links_SetParents(*file, people[11], parents);
    Cache_Commit(*file);

    EXPECT_FALSE(Check_RunToFile(*file, log));
    const std::string date = "1\t14001\tInd 4 has illegal " + ToUtf8(Field_GetLabel(file.get(), IND_DATE_1)) +
                             "(1) date\r\n",
                      fathers = "\t10078\tInd 12 has an IND (12) with multiple natural fathers\r\n";
    EXPECT_TRUE(File_ReadAll(log)->starts_with(date)) << *File_ReadAll(log);
    EXPECT_FALSE(Check_RunToFile(*file, path)) << "the family file itself is no place for a log";

    std::ofstream(log) << "before\r\n";
    // The repair adds to the log, so the old line stays first. It counts as done although the two
    // fathers remain, as the last line tells.
    EXPECT_TRUE(Check_RunFixToFile(*file, log));
    const std::string lines = *File_ReadAll(log), journal = *File_ReadAll(Check_JournalPath());
    EXPECT_TRUE(lines.starts_with("before\r\n" + date) && lines.ends_with("\n1" + fathers)) << lines;
    EXPECT_TRUE(journal.starts_with("D|\nI0|\nI1|\nI2|\nI3|\nI4|\n")) << journal;
    EXPECT_NE(journal.find("I11|\nI12|10078||\nI13|99990||\n"), journal.npos) << journal;
    File_Delete(log);
}

// Stop is no damage, wherever it is pressed, and of a stopped repair nothing remains.
TEST_F(CheckTest, TheUserStops) {
    Populate(12);
    // The picture is an object with a storage of its own, something on which the object test set
    // below can be called.
    const FILEID id = ObjStore_NewFileId(*file, ObjKind::Storage);
    std::unique_ptr<CompoundStorage> storage;
    EXPECT_EQ(file->storage->CreateStorage(ObjStore_StreamName(id), true, storage), S_OK);
    storage.reset();
    const RecordNo picture = Attch_Create(*file, 0);
    Attch_SetObj(*file, picture, id);
    Attch_SetType(*file, picture, AttchOle);
    Attch_SetIndOwner(*file, picture, people[0]);
    Rec_SetAttch(*file, IndRef(people[0]), 10, picture);
    file->header.Set32(HdrIndCount, 7);
    Cache_Commit(*file);

    // Static, because a function without captures can't reach an ordinary local variable.
    static bool stops_check;
    Check_SetObjectTest([](CheckContext& context, FILEID, RecordNo) {
        // A run that mends is stopped in any case, a plain check just while stops_check is set.
        // With the flag off, the stop therefore comes in the midst of the mending.
        if (context.fix || stops_check) Error(ErrorCancelled);
    });
    stops_check = true;
    EXPECT_EQ(ErrorOf([&] { Check_Run(*file); }), ErrorCancelled);
    EXPECT_FALSE(Check_RunToFile(*file, ""));
    stops_check = false;
    EXPECT_EQ(ErrorOf([&] { Check_RunFix(*file); }), ErrorCancelled);
    // The file holds 12 people. The planted 7 is still there, so nothing of the stopped repair was
    // kept.
    EXPECT_EQ(Ind_GetCount(*file), 7u);
    Check_SetObjectTest(nullptr);
    EXPECT_TRUE(Check_RunFix(*file).left.IsClean());
}

// An opening may have to sort anew, before anything can be mended.
TEST_F(CheckTest, ADateThatCantBeReadKeepsNoFileShut) {
    const RecordNo n = Rec_NewInd(*file, SexMale);
    Ind_SetFactDate(*file, n, IND_DATE_0,
                    DateBetween(DateSet(1800, 0, 0, DatePlain), DateSet(1810, 0, 0, DatePlain)));
    Store32(Ind_GetForWrite(*file, n) + IndGroupH, 999999);  // where the range's end stands
    // 0 stands for no error: the rebuild meets a range without a readable end and must get by.
    EXPECT_EQ(ErrorOf([&] { NameNdx_Rebuild(*file); }), 0);
    EXPECT_TRUE(Check_RunFix(*file).left.IsClean());
    // The start of the range survives the loss of its end.
    EXPECT_EQ(DateGetYear(Ind_GetFactDate(*file, n, IND_DATE_0)), 1800);
}

TEST_F(CheckTest, AnOlderFileIsRepairedOnceWhenItIsOpened) {
    const RecordNo man = Rec_NewInd(*file, SexMale), wife = Rec_NewInd(*file, SexFemale);
    const RecordNo alone = Rec_NewMrg(*file), couple = Rec_NewMrg(*file);
    for (const RecordNo marriage : {alone, couple}) Rec_AddMarriage(*file, man, marriage, true);
    Rec_AddMarriage(*file, wife, couple, false);
    constexpr int flags = HdrPreferences + 112, repaired = 6;
    // Leaves the man with alone and a number that is no marriage, so that couple is missing from
    // his list, and opens the file again. The mask chooses which bits of the flag byte survive.
    const auto spoil = [&](std::uint8_t mask) {
        // The number of something else stands in place of the marriage.
        Links_SetMarriages(*file, man, std::vector<RecordNo>{alone, file->header.Get32(HdrFactLabels)});
        *file->header.At(flags) &= mask;
        Reopen();
    };
    spoil(static_cast<std::uint8_t>(~repaired));
    // Both bits were cleared, so opening repairs the file: couple comes back, and alone, which has
    // nobody but the man, goes.
    EXPECT_EQ(Rec_GetMarriages(*file, man), std::vector<RecordNo>{couple});
    EXPECT_FALSE(Mrg_IsMrg(*file, alone));
    // All bits are kept, and the repair before has set the two that matter, so the same damage now
    // stays.
    spoil(255);
    EXPECT_EQ(Rec_GetMarriages(*file, man).size(), 2u);
    // The file is left damaged here, as in the next test, and the flag says so.
    damaged = true;
}

// The own file stays as it was.
TEST_F(CheckTest, CopiesAroundDamage) {
    Populate(40);
    Undo_BeginAction(*file, 12);
    Store32(Ind_GetForWrite(*file, people[7]) + IndMarriages, 999999);
    damaged = true;
    Cache_Commit(*file);
    const CheckReport before = Check_Run(*file);
    const std::string target = File_TempFile("repaired.vkw");
    EXPECT_TRUE(Check_CopyRepaired(*file, target).empty());
    // The same number of findings as before: copying has mended nothing in the source.
    EXPECT_EQ(Check_Run(*file).count, before.count);
    // The target exists by now, and a second copy over it is refused.
    EXPECT_EQ(ErrorOf([&] { Check_CopyRepaired(*file, target); }), 520);
    std::unique_ptr<FamilyFile> copy = Db_Open(target);
    // The damaged person is copied, too, without the link that led nowhere.
    EXPECT_EQ(Ind_GetCount(*copy), Ind_GetCount(*file));
    EXPECT_TRUE(Check_Run(*copy).IsClean()) << Text(Check_Run(*copy));
    Db_Close(copy);
    File_Delete(target);
}

namespace {

// Everything that the file says of one person or family, its links included.
std::string Portrait(const FamilyFile& file, RecordRef record) {
    std::string text;
    const auto number = [&](std::uint64_t n) { text += std::to_string(n) + " "; };
    if (record.marriage) {
        number(Rec_GetHusband(file, record.number));
        number(Rec_GetWife(file, record.number));
        for (const RecordNo child : Rec_GetChildren(file, record.number)) number(child);
    } else {
        text += ToUtf8(Ind_GetName(file, record.number).text + u"|" +
                       Ind_GetName(file, record.number, IND_AKA).text);
        text += "|" + ToUtf8(Note_Get(file, record)) + "|";
        for (const RecordNo marriage : Rec_GetMarriages(file, record.number)) number(marriage);
        for (const ParentLink& link : Rec_GetParentLinks(file, record.number)) number(link.marriage);
    }
    std::vector<FIELDCODE> codes = {IND_CITY, IND_DATE_0, IND_DATE_1, FactCustom + 6 * 60};
    // A family has none of the personal facts, so the list is replaced and not extended.
    if (record.marriage) codes = {MRG_DATE_0};
    for (const FactRef& ref : FactRefs_Read(file, record))
        codes.push_back(Fact_FieldCode(ref.fact, FactDate));
    for (const FIELDCODE code : codes) {
        text += ToUtf8(FactLabel_GetText(file, Fact_Number(code)));
        // At least one turn, so that what stands at index 0 is read even where the count is 0.
        for (int i = 0; i < std::max(1, Fact_Count(file, record, code)); ++i) {
            const FactValue value = Fact_Get(file, record, code, i);
            number(value.date.first);
            text += ToUtf8(Line_ReadPart(file, value.line, Field_FactPart(code, FactText)));
            for (const Citation& citation : Cite_Read(file, record, code, i)) text += ToUtf8(citation.page);
        }
    }
    return text;
}

using Portraits = std::map<std::pair<bool, RecordNo>, std::string>;

struct DamageTest : CheckTest {
    // Whose data lie in a record of AUX.DB. {true, 0} is nobody's.
    RecordRef OwnerOf(RecordNo n) {
        const FIELDCODE type = Aux_GetType(*file, n);
        const RecordNo owner = Aux_GetOwner(*file, n);
        if (type == AUX_MRG) return MrgRef(n);
        if (type == AUX_DELETED || !owner) return MrgRef(0);
        // A caption belongs to an attachment, so the search goes on with the attachment's owner.
        // The range is checked first, because owner may as well be the number of a person.
        if (owner < Aux_GetCount(*file) && Attch_IsAttch(*file, owner) && type == ATTCH_CAPTION)
            return OwnerOf(owner);
        return {owner, (type >= MRG_HUSBAND && type <= MRG_GROUP_N) || type == MRG_GROUP_O};
    }

    Portraits PaintAll() {
        Portraits all;
        // In an assignment the right side is worked out first, so a portrait that raises an error
        // leaves no entry at all. The test takes a missing entry as unreadable.
        for (const RecordNo n : people) ErrorOf([&] { all[{false, n}] = Portrait(*file, IndRef(n)); });
        for (const RecordNo n : marriages) ErrorOf([&] { all[{true, n}] = Portrait(*file, MrgRef(n)); });
        return all;
    }

    // Changes some bytes of every stream. -> who is hit
    std::set<std::pair<bool, RecordNo>> Damage(std::mt19937& random, unsigned most) {
        std::set<std::pair<bool, RecordNo>> hit;
        std::unique_ptr<CompoundStorage> root;
        EXPECT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
        for (const CompoundElement& element : root->Elements()) {
            std::unique_ptr<CompoundStream> stream;
            const bool is_object = ObjStore_ParseStreamName(element.name).has_value();
            // Of the objects about one in 50 is touched, while the other streams that hold
            // anything all take part.
            if (element.kind != 2 || !element.size || (is_object && random() % 50)) continue;
            if (root->OpenStream(element.name, stream) != S_OK) continue;
            // The first bytes of the header tell whether it is a family file at all.
            const std::uint64_t from = element.name == u"GENERAL.DB" ? HdrIndTableSize : 0;
            for (unsigned i = random() % (most + 1); i > 0; --i) {
                // Two times in three a value from 0 to 8, otherwise any byte.
                const std::uint8_t byte = static_cast<std::uint8_t>(random() % 3 ? random() % 9 : random());
                // Half of the header's damage goes where the tables are described.
                const std::uint64_t room = from && random() % 2 ? 24 : element.size - from;
                const std::uint64_t at = from + random() % room;
                std::size_t done = 0;
                stream->WriteAt(at, &byte, 1, done);
                // The offset divided by the record size is the record number: a byte at 5 *
                // IndRecordSize + 3 belongs to person 5.
                if (element.name == u"IND.DB") hit.insert({false, static_cast<RecordNo>(at / IndRecordSize)});
                if (element.name == u"AUX.DB" && at / AuxRecordSize < owners.size())
                    hit.insert(owners[at / AuxRecordSize]);
                if (is_object) hit.insert(notes[*ObjStore_ParseStreamName(element.name)]);
            }
        }
        EXPECT_EQ(root->Commit(), S_OK);
        return hit;
    }

    std::vector<std::pair<bool, RecordNo>> owners;  // by record of AUX.DB
    std::map<FILEID, std::pair<bool, RecordNo>> notes;
};

}  // namespace

// Open, check, fix, check again. Whoever wasn't hit must be as before.
TEST_F(DamageTest, RandomDamageIsMended) {
    Populate(500);
    Journal journal(*file);
    for (int i = 0; i < 60; ++i) journal.SetText(journal.Add(TodoOwn), TODO_NOTE1, std::u16string(40, u'x'));
    const Portraits before = PaintAll();
    // One entry for each record of AUX.DB, number 0 included, so that Damage can use the record
    // number as index. This is gathered while the file is sound, because a damaged owner field
    // would mislead.
    for (RecordNo n = 0; n < Aux_GetCount(*file); ++n) {
        const RecordRef owner = n ? OwnerOf(n) : RecordRef{0, true};
        owners.emplace_back(owner.marriage, owner.number);
        if (n && Attch_IsAttch(*file, n)) notes[Attch_GetObj(*file, n)] = owners.back();
    }
    Db_Close(file);
    // The bytes of the undamaged file, from which every round starts again.
    const std::string sound = *File_ReadAll(path);
    const auto setting = [](const char* name, unsigned fallback) {
        const char* value = std::getenv(name);
        return value ? static_cast<unsigned>(std::atoi(value)) : fallback;
    };
    // A failed round can be repeated alone: take its seed from the trace and set the number of
    // rounds to 1.
    const unsigned rounds = setting("VINEKEEP_DAMAGE_ROUNDS", 40), first = setting("VINEKEEP_DAMAGE_SEED", 1);
    for (unsigned round = first; round < first + rounds; ++round) {
        SCOPED_TRACE("VINEKEEP_DAMAGE_SEED=" + std::to_string(round));
        std::mt19937 random(round);
        std::ofstream(path, std::ios::binary) << sound;
        // Now and then so much that hardly a family is without a scratch.
        const bool heavy = round % 4 == 0;
        const auto hit = Damage(random, heavy ? 200 : round % 12);
        EXPECT_EQ(ErrorOf([&] { file = Db_Open(path); }), 0);
        if (!file) continue;
        CheckRepair repair;
        EXPECT_EQ(ErrorOf([&] { repair = Check_RunFix(*file); }), 0);
        // Objects whose attachment is lost, and contradictions that only the user can solve.
        std::erase_if(repair.left.findings, [](const CheckFinding& finding) {
            return std::set{10078, 10079, 41010, 41030}.contains(finding.test);
        });
        EXPECT_TRUE(repair.left.findings.empty()) << Text(repair.found) << "left: " << Text(repair.left);
        const Portraits after = PaintAll();
        for (const auto& [who, portrait] : before) {
            // A heavy round asks just for a repair without findings, not whose data survived. In
            // the others, whoever wasn't hit has to look exactly as before.
            if (heavy || hit.contains(who)) continue;
            const auto now = after.find(who);
            EXPECT_EQ(now == after.end() ? "unreadable" : now->second, portrait)
                << (who.first ? "Mrg " : "Ind ") << who.second << ", " << Text(repair.found);
        }
        EXPECT_EQ(ErrorOf([&] { Db_Close(file); }), 0);
        // Also lets go of a file whose closing failed, before the next round overwrites it.
        file.reset();
    }
}

TEST_F(CheckTest, TextsAndPicturesOfStylesNeedNoOwner) {
    Populate(8);
    // Its owner is 0, as with a text that belongs to a style. The check must not report it, and
    // the repair must not delete it.
    const RecordNo text = Attch_Create(*file, 0);
    Attch_SetType(*file, text, AttchNote);
    Attch_SetObj(*file, text, ObjStore_NewFileId(*file, ObjKind::Stream));
    Note_WriteText(*file, Attch_GetObj(*file, text), u"Preface");
    EXPECT_TRUE(Check_Run(*file).IsClean()) << Text(Check_Run(*file));
    Links_SetMarriages(*file, people[0], {});  // something to repair
    EXPECT_TRUE(Check_RunFix(*file).left.IsClean());
    Cache_Commit(*file);
    ASSERT_TRUE(Attch_IsAttch(*file, text));
    EXPECT_EQ(Note_ReadText(*file, Attch_GetObj(*file, text)), u"Preface");
}

TEST_F(CheckTest, AnUndonePictureIsNoDamage) {
    Undo_BeginAction(*file, 1);
    const RecordNo picture = Attch_Create(*file, 0);
    Attch_SetType(*file, picture, AttchOle);
    Attch_SetObj(*file, picture, ObjStore_NewFileId(*file, ObjKind::Storage));
    std::unique_ptr<CompoundStorage> storage;
    ASSERT_EQ(file->storage->CreateStorage(ObjStore_StreamName(Attch_GetObj(*file, picture)), true, storage),
              S_OK);
    storage.reset();
    // Takes back the record of the picture. Its storage was created straight in the compound file,
    // and whatever stays of it must not be reported.
    Undo_Toggle(*file);
    EXPECT_TRUE(Check_Run(*file).IsClean()) << Text(Check_Run(*file));
}

TEST_F(CheckTest, DamagedAttachmentsAndSavedViews) {
    Populate(8);
    const RecordNo note = Rec_GetAttch(*file, IndRef(people[0]), AttchNotePosition),
                   twin = Attch_Duplicate(*file, note, 0);
    // The copy belongs to nobody, so it can be damaged without touching the note of people[0].
    Attch_SetIndOwner(*file, twin, 0);
    const BookItem item =
        Book_InsertItem(*file, Book_GetSavedViews(*file), BookKind_FromView(AncestorTree, PermAncestorTree));
    const RecordNo style = Style_CopyToFile(*file, Style_GetPermanent(*file, PermAncestorTree), *file);
    Book_SetItemStyle(*file, item, style);
    ASSERT_TRUE(Check_Run(*file).IsClean()) << Text(Check_Run(*file));
    constexpr int owner_kind_at = 30;
    const std::pair<int, std::function<void()>> damages[] = {
        {31006, [&] { Attch_SetType(*file, twin, AttchNone); }},
        {31007, [&] { Attch_SetObjType(*file, twin, 5); }},
        {30092, [&] { Aux_GetForWrite(*file, note)[owner_kind_at] |= 7; }},
        {20504, [&] { Style_SetValue(*file, style, Opt::Font | 1, 9'000'000); }},
        {50102, [&] { Book_SetItemStyle(*file, item, 9'000'000); }}};
    for (const auto& [test, plant] : damages) {
        // The damages follow each other in one file, so the repair in each turn has to leave it
        // without findings for the next.
        plant();
        const CheckRepair repair = Check_RunFix(*file);
        EXPECT_NE(std::ranges::find(repair.found.findings, test, &CheckFinding::test),
                  repair.found.findings.end())
            << test << Text(repair.found);
        EXPECT_TRUE(repair.left.IsClean()) << test << Text(repair.left);
    }
    // One of the damages was done to the record of this very note, and its text must have come
    // through.
    EXPECT_EQ(Note_Get(*file, IndRef(people[0])), u"What is known of number 0");
}
