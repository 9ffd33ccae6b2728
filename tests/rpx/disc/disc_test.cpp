// From the submitted file to the containers and lists of a CD.

#include <fcntl.h>
#include <sys/file.h>

#include <regex>

#include "../kept_run.h"
#include "model/every_field.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/people/attachment_list.h"
#include "model/people/strip_living.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "model/user_info.h"
#include "platform/base/settings/ini_file.h"
#include "rpx/disc/container.h"
#include "rpx/disc/index_entry.h"
#include "rpx/munge/fold_facts.h"
#include "rpx/munge/tree_summary.h"
#include "rpx/submission/submit_stream.h"
#include "storage/books/books.h"
#include "storage/check/check.h"
#include "storage/objects/attachment.h"
#include "storage/styles/style.h"
#include "support/kept_text.h"
#include "texts/labels.h"

namespace {

// Builds small family trees, runs the stages on them and compares the return codes, logs, lists
// and containers they leave behind. Most tests go through TakeIn, then Munge, then Stage with
// RpxMode::Index, since each step works on the files of the one before; All does the whole way for
// a single input file. MakeTree plants Secret wherever something private belongs, and
// ExpectPublishable unpacks a container and searches it for that word. The folders under root and
// home and the operator op, with its answers, options and messages, are shared by the steps of a
// test, so the order of the lines within a test matters.
const std::u16string Secret = u"Qzxsecret";

// Looks for the word without its first letter, so a copy whose Q was changed or cut off is still
// found. The second search is for the same eight letters as they lie in memory in UTF-16, which is
// 8 times 2 = 16 bytes.
bool TellsSecret(const std::string& bytes) {
    return Has(bytes, "zxsecret") ||
           Has(bytes, std::string(reinterpret_cast<const char*>(Secret.data() + 1), 16));
}

// Wherever the record has room for a text.
void Hide(FamilyFile& file, RecordRef record) {
    // Counts on through all calls, so each source gets a title of its own: Qzxsecret1, Qzxsecret2
    // and so on. The word stays whole at the front, where TellsSecret finds it.
    static int count = 0;
    const Citation citation{
        Cite_NewSourceWithFields(file, {.title = Secret + ToUtf16(std::to_string(++count))}), Secret, Secret};
    const FIELDCODE first = record.marriage ? MRG_DATE_0 : IND_DATE_0;
    // A fact that the tree itself defines, named after the secret: the names of facts must not
    // give anything away either.
    const FIELDCODE own =
        record.marriage ? Field_MrgFactByName(file, Secret) : Field_IndFactByName(file, Secret);
    // Occurrence 0 is the fact itself and 1 an alternate to it. Both get a text and a source,
    // because they have to be removed separately.
    for (const FIELDCODE fact : {first, first + 2, own, record.marriage ? first + 1 : first + 14})
        for (const int occurrence : {0, 1}) {
            Fact_SetLineText(file, record, fact, occurrence, Secret);
            Cite_Add(file, record, fact, citation, occurrence);
        }
    Note_Set(file, record, Secret);
    const RecordNo picture = Attch_Create(file, 0);
    (record.marriage ? Attch_SetMrgOwner : Attch_SetIndOwner)(file, picture, record.number);
    Attch_SetText(file, picture, ATTCH_CAPTION, Secret);
    Rec_SetAttch(file, record, AttchFixedPositions + 1, picture);
    // What follows exists for persons only, so a marriage ends here with its reference number.
    if (record.marriage) return Mrg_SetRefNum(file, record.number, Secret);
    Ind_SetRefNum(file, record.number, Secret);
    // The 1 at the end keeps this apart from the name that AddPerson gave. ExpectPublishable
    // relies on it, as it still expects a name that begins with Ann.
    Ind_SetName(file, record.number, IND_NAME, Name_SetText(Secret), 1);
    for (const FIELDCODE field : {IND_STREET_1, IND_PHONE, IND_MEDICAL, IND_DEATH_CAUSE})
        Ind_SetFactLine(file, record.number, field, Secret);
    for (const FIELDCODE field : {IND_NAME, IND_MEDICAL, IND_DEATH_CAUSE})
        Cite_Add(file, record, field, citation);
}

// Lays out the trees and runs the stages on them. The numbers that MakeTree gives to the persons
// are used again in ExpectPublishable, so the two must be changed together.
struct Disc : KeptRun {
    // Person 1 is empty and goes; the others keep their numbers: Carl 2, Eva 3, the living Ann 4.
    void MakeTree(const std::string& path, const std::u16string& surname) const {
        std::filesystem::create_directories(File_Split(path).folder);
        auto open = Db_Create(path);
        FamilyFile& file = *open;
        Ind_New(file);
        // Declarators are initialized from left to right, which gives the three their numbers 2, 3
        // and 4. Ann's birth is counted back from today, so she stays thirty in whatever year the
        // test runs.
        const RecordNo carl = AddPerson(file, u"Carl " + surname, SexMale, 1800),
                       eva = AddPerson(file, u"Eva Lind", SexFemale),
                       ann = AddPerson(file, u"Ann " + surname, SexFemale, DateGetYear(DateSystem()) - 30);
        AddFamily(file, carl, eva);
        Ind_SetFactLine(file, carl, IND_LINE_0, u"Hamburg, Germany");
        const FIELDCODE work = Field_IndFactByName(file, u"Occupation");
        Fact_SetLineText(file, IndRef(carl), work, 0, u"Кузнец");
        // All eight fields of the source are filled, so the note expected in ExpectPublishable
        // shows the place of each of them that is carried over.
        Cite_Add(file, IndRef(carl), work,
                 {Cite_NewSourceWithFields(file, {u"Guild roll", u"Abel", u"Kiel", u"7/b", u"Town hall",
                                                  u"Good", u"Torn", u"Book"}),
                  u"", u"7"});
        // Here only the title and the page are given. The expected note shows that the empty
        // fields leave no headings behind.
        Cite_Add(file, IndRef(carl), IND_NAME,
                 {Cite_NewSourceWithFields(file, {.title = u"Town book"}), u"", u"9"});
        Note_Set(file, IndRef(carl), u"Жил долго");
        Hide(file, IndRef(ann));
        Hide(file, MrgRef(AddFamily(file, AddPerson(file, u"Bob Young"), ann)));
        // Carl and Ida were born in 1800 and 1805, so age can't be what protects this marriage.
        // Only its kind, MarriagePrivate, tells that its texts must go.
        const RecordNo affair = AddFamily(file, carl, AddPerson(file, u"Ida Holm", SexFemale, 1805));
        Mrg_SetKind(file, affair, MarriagePrivate);
        Hide(file, MrgRef(affair));
        // Two places that belong to no person: the address of the sender, and a source that no
        // record cites. A search through the persons alone would miss both.
        UserInfo_Store(file, {.last = u"Sender", .address1 = Secret});
        Cite_NewSourceWithFields(file, {.title = Secret + u" of somebody deleted"});

        Db_Close(open);
    }

    // Checks one container against the tree of MakeTree. Each call unpacks to the same path, so
    // the file found there is that of the last call.
    void ExpectPublishable(const std::string& container, int version) const {
        SCOPED_TRACE(container);
        const std::string path = home + "unpacked.vkw";
        RpxBox_Expand(path, container);
        // The bytes of the whole file are searched, not its fields. That also finds a text that no
        // record refers to any more but that is still in the file.
        EXPECT_FALSE(TellsSecret(Get(path)));
        const auto file = Db_Open(path);
        EXPECT_EQ(Db_GetOpenVersion(*file), version);
        EXPECT_EQ(Check_ListFindings(Check_Run(*file)), std::vector<std::u16string>());
        EXPECT_TRUE(Ind_GetName(*file, 4).text.starts_with(u"Ann "));
        EXPECT_TRUE(DateIsPrivate(Ind_GetFactDate(*file, 4, IND_DATE_0)));
        EXPECT_EQ(Note_Get(*file, IndRef(4)), u"");
        // MakeTree gives Eva no birth year. The copy is expected to hold a date of the kind
        // DateIsCMV recognizes in its place.
        EXPECT_TRUE(DateIsCMV(Ind_GetFactDate(*file, 3, IND_DATE_0)));
        // Version 30 keeps Carl's own note as it was. Version 29 has no place for his occupation,
        // so fact and source are told in the note, and version 28 adds the source of his name as
        // well. The order is fixed: own text, facts, sources.
        EXPECT_EQ(
            ToUtf8(Note_Get(*file, IndRef(2))),
            version == 30
                ? "Жил долго"
                : "Жил долго\r\n\r\nFacts about this person:\r\n\r\nOccupation\t\r\nКузнец\r\n\r\n"
                  "Source: Guild roll\tAuthor: Abel\tPub. Facts: Kiel\t\r\nMedium: Book\tCall Number: 7/b\t"
                  "Location: Town hall\r\nComments: Torn\r\nQuality: Good\tPage(s): 7\r\n\r\n" +
                      std::string(version == 29 ? ""
                                                : "\r\n\r\nSources for this person:\r\n\r\n"
                                                  "Source: Town book\t\r\n\r\nPage(s): 9\r\n\r\n"));
    }

    // Brings one tree for each surname through Load and Enter, numbered from 1 in the order given.
    // The number is put after seven zeros, so this works for up to nine trees. A failed ASSERT
    // leaves only this method, and the calling test goes on.
    void TakeIn(std::initializer_list<std::u16string> surnames) {
        std::string list = "# this week\n";
        for (int n = 1; const std::u16string& surname : surnames) {
            MakeTree(post + std::to_string(n) + ".sub/tree.vkw", surname);
            list += "root/loaded/00000000/0000000" + std::to_string(n++) + ".vkw\r\n";
        }
        // The list mixes a comment line and two kinds of line ends, so each test that comes
        // through here also checks how it is read.
        Put(op.list = home + "trees.lst", list);
        ASSERT_EQ(Load(), 0);
        ASSERT_EQ(Enter(), 0);
    }
    // Fills the answers anew at each call and replaces those set before. A test that needs others
    // has to call Stage itself.
    int Munge() { return op.answers.assign(4, AnswerNo), Stage(RpxMode::Munge); }
    int All(const std::string& input) { return Stage(RpxMode::All, {.input = input}); }

    // The space in the second name is deliberate for what it tests: All gets paths with a space in
    // them. Both need root and home, which the base class has set up before these are initialized.
    const std::string cd = root + "CdWork/", out = home + "out put/";
};

// Four trees, of which two get onto the CD: Zorn is 1 and Berg 2, Gone (3) is struck off by
// remove.lst, and Lost (4) loses its file between the stages.
TEST_F(Disc, NothingOfTheLivingReachesTheCd) {
    TakeIn({u"Zorn", u"Berg", u"Gone", u"Lost"});
    auto with_book = Db_Open(root + "loaded/00000000/00000001.vkw");
    Book_New(*with_book, Secret);
    Db_Close(with_book);
    ASSERT_EQ(Munge(), 0) << op.read;
    EXPECT_EQ(Get(cd + "done0007.txt"), "00000001\r\n00000002\r\n00000003\r\n00000004\r\n");
    // The two lists of names are joined, so one comparison also shows that Working is empty. It
    // can't tell which folder has the file; the next check does that.
    EXPECT_EQ(Names(root + "Working") + Names(root + "Books"), "00000001.vkw") << "the tree with a book";
    const DateValue today = DateSystem();
    // The folder is named by month, day and year less 1900: 4 March 1999 gives 030499.
    EXPECT_TRUE(File_Exists(root + "Books/" + Rpx_Padded(DateGetMonth(today), 2) +
                            Rpx_Padded(DateGetDay(today), 2) + Rpx_Padded(DateGetYear(today) - 1900, 2) +
                            "/00000001.vkw"));
    ASSERT_EQ(Munge(), 0);
    // One record of 2056 bytes for each of the four trees, 8224 in all. Had the second run taken
    // them again, the file would have grown.
    EXPECT_EQ(Rpx_FileSize(cd + "cont0007.rpx"), 4 * 2056) << "the second run skips them";

    // Comma, blank and semicolon all separate numbers. A number without a tree (99) and one given
    // twice (3) must not stop the stage.
    Put(cd + "remove.lst", "3, 99;3");
    File_Delete(cd + "00000004.vkw");
    ASSERT_EQ(Stage(RpxMode::Index, {.delete_packed = true}), 0) << op.read;
    EXPECT_EQ(Get(cd + "file0007.txt"), "cd0007-0001.CMV\r\ncd0007-0002.CMV\r\n");
    // The three versions of a tree have the same container name in three folders, so the folder
    // alone tells them apart.
    for (const auto& [folder, version] : {std::pair("CdWork/", 28), {"Version29/", 29}, {"Version30/", 30}})
        for (const char* name : {"cd0007-0001.CMV", "cd0007-0002.CMV"})
            ExpectPublishable(root + folder + name, version);

    const std::string trees = Get(cd + "cont0007.txt"), index = Get(cd + "indx0007.txt"),
                      books = Get(root + "BookList/book0007.txt");
    EXPECT_TRUE(trees.starts_with("1\tBerg, Holm (Germany) 1")) << trees;
    EXPECT_TRUE(books.starts_with("7\t2\tZorn, ") && books.ends_with("\t1\r\n")) << books;
    // The containers follow the order of the titles, not the numbers of the trees: Berg is tree 2
    // but container 0001, Zorn tree 1 but container 0002. Ann is listed under her name with
    // Private in place of her dates, while Carl, born in 1800, has his.
    EXPECT_HAS(index, "Berg\tAnn\t7\t0001\t4\tPrivate\tPrivate\tFF\t\tPrivate\tFF\t");
    EXPECT_HAS(index, "Zorn\tCarl\t7\t0002\t2\t1800\t1800-1804\t3D\t");
    for (const std::string& list : {trees, index, books})
        EXPECT_FALSE(TellsSecret(list) || Has(list, "Gone") || Has(list, "Lost") || Has(list, "Sender"))
            << list;

    // With these answers the lists are begun anew. The stage reports that the trees were processed
    // already, and still the list of trees must come out as it was.
    op.answers.assign(5, AnswerOk);
    EXPECT_EQ(Stage(RpxMode::Index), RPX_TREE_PROCESSED);
    EXPECT_EQ(Get(cd + "cont0007.txt"), trees);
    ExpectSeen("published", cd);
}

// Three runs over the same two trees. The first two publish nothing, and because of that the third
// still finds both trees to do.
TEST_F(Disc, ATreeThatIsNotFinishedLeavesNothingAndStopsNoOther) {
    TakeIn({u"Berg", u"Zorn"});
    // Joins the traces a finished tree would leave, so an empty string means that there are none
    // of them.
    const auto published = [&] {
        return Names(root + "Working") + Names(root + "Version29") +
               (File_Exists(cd + "00000001.vkw") ? "tree" : "") +
               (Rpx_FileSize(cd + "indx0007.rpx") > 0 ? "entries" : "");
    };
    op.options = RpxPreliminaryRun;
    EXPECT_EQ(Munge(), 0);
    EXPECT_EQ(published() + Names(root + "Version30") + Names(root + "Books"), "");
    // The trees of MakeTree have only a handful of persons, too few for the limits that this
    // option applies.
    op.options = {.reject_insane = true};
    EXPECT_EQ(Munge(), 0);
    EXPECT_EQ(published(), "");
    EXPECT_HAS(Get(cd + "munge0007.log"), "too few individuals");
    op.options = {};
    // A file is in the way of tree 1's copy. It must not be overwritten, tree 1 must leave no copy
    // in Version29 either, and tree 2 must be finished all the same.
    Put(root + "Version30/00000001.vkw", "somebody else's");
    EXPECT_EQ(Munge(), 0);
    EXPECT_EQ(Get(root + "Version30/00000001.vkw"), "somebody else's");
    EXPECT_EQ(Names(root + "Version29") + " " + Get(cd + "done0007.txt"), "00000002.vkw 00000002\r\n");
    ExpectSeen("unfinished", cd);
}

TEST_F(Disc, ADamagedTreeIsLeftOut) {
    TakeIn({u"Berg", u"Zorn"});
    Put(root + "loaded/00000000/00000001.vkw", "damaged");
    // Without the submitter nobody knows when the tree was sent, and needn't.
    for (const bool verify : {false, true}) {
        op.options.verify_submitter = verify;
        EXPECT_EQ(Munge(), 0) << op.read;
        // The second run finds tree 2 done and skips it, so its number is there once after both
        // runs.
        EXPECT_EQ(Get(cd + "done0007.txt"), "00000002\r\n");
        EXPECT_HAS(Get(cd + "munge0007.log"), "00000001\t");
    }
}

TEST_F(Disc, AfterAKillMungeMakesTheCopiesAnew) {
    TakeIn({u"Berg"});
    // Leftovers of each kind, among them the mark 00000001.begun. It is missing in the test where
    // a file of somebody else stands in Version30, and there the file is kept; here it is
    // replaced.
    for (const char* left :
         {"CdWork/00000001.begun", "CdWork/00000001.new", "Version30/00000001.vkw", "Working/tmp00001.wrk",
          "Working/00000001.wrk", "CdWork/indx0007.rpx", "CdWork/cont0007.rpx"})
        Put(root + left, "half");
    op.answers = {AnswerNo, AnswerNo};  // to begin the records anew
    ASSERT_EQ(Munge(), 0) << op.read;
    // The leftover "half" has 4 bytes, so a larger file can only be a new copy.
    EXPECT_GT(Rpx_FileSize(root + "Version30/00000001.vkw"), 4);
    EXPECT_FALSE(Has(Names(cd), "begun") || Has(Names(cd), "new"));
    EXPECT_EQ(Stage(RpxMode::Index), 0) << op.read;
}

TEST_F(Disc, TheContributorsWishAlwaysCounts) {
    // Must be set before TakeIn, because the status is changed while the tree is taken in. The
    // assignment comes before the comma, and true is what is returned.
    op.edit = [](RpxEntry& entry) { return entry.record.status = RpxContributorForbids, true; };
    TakeIn({u"Berg"});
    for (const bool verify : {true, false}) {
        op.options.verify_submitter = verify;
        EXPECT_EQ(Munge(), 0);
        EXPECT_EQ(Names(root + "Version30"), "");
        EXPECT_HAS(Get(cd + "munge0007.log"), "status forbids its use");
        // Without this the second round could find the line of the first and pass for nothing.
        File_Delete(cd + "munge0007.log");
    }
}

TEST_F(Disc, WhatIsTooLongIsLoggedAndStopsNoTree) {
    TakeIn({u"Berg"});
    auto file = Db_Open(root + "loaded/00000000/00000001.vkw");
    // Backslashes enclose the surname, so this person has 44 letters of surname and no given name.
    AddPerson(*file, u"\\" + std::u16string(44, u'a') + u"\\", SexMale, 1800);
    const RecordNo told = AddPerson(*file, u"Otto Berg", SexMale, 1800);
    for (const char16_t* fact : {u"Occupation", u"Residence"})
        Fact_SetLineText(*file, IndRef(told), Field_IndFactByName(*file, fact), 0, std::u16string(90, u'b'));
    // With a heading of 32 characters and two texts of 90, this comes to 64,012 before the names
    // of the facts are counted. A note ends at 64,000, so the old text has to give way.
    Note_Set(*file, IndRef(told), std::u16string(63800, u'c'));
    Db_Close(file);
    ASSERT_EQ(Munge(), 0) << op.read;
    EXPECT_EQ(Get(cd + "done0007.txt"), "00000001\r\n");
    EXPECT_HAS(Get(cd + "munge0007.log"), "A note was shortened to make room for the facts (Otto Berg)");
    EXPECT_HAS(Get(cd + "munge0007.log"), "The name can't be standardized (");
}

TEST_F(Disc, ATreeThatDoesntGetOnTheCdIsInNoneOfItsLists) {
    TakeIn({u"Berg", u"Zorn"});
    const std::string list = Get(op.list), second = "root/loaded/00000000/00000002.vkw";
    // Cuts the list off before the second tree, so the first run does tree 1 alone.
    Put(op.list, list.substr(0, list.find(second)));
    ASSERT_EQ(Munge(), 0) << op.read;
    const std::string people = Get(cd + "indx0007.rpx"), trees = Get(cd + "cont0007.rpx");
    // The list of what is done can't grow.
    File_Delete(cd + "done0007.txt");
    // Each write to /dev/full fails as on a full disk. The real list is deleted first, since a
    // link can't be made where a file exists.
    std::filesystem::create_symlink("/dev/full", cd + "done0007.txt");
    Put(op.list, second);
    EXPECT_EQ(Munge(), RPX_DIDIT_ADD) << op.read;
    EXPECT_HAS(Get(cd + "munge0007.log"), "00000002\t");
    // The records of tree 2 were written before the list of what is done failed. They must be
    // taken back to the last byte, or Index would list a tree that has no container.
    EXPECT_TRUE(Get(cd + "indx0007.rpx") == people && Get(cd + "cont0007.rpx") == trees);
    EXPECT_EQ(Names(root + "Version30") + Names(root + "Working"), "00000001.vkw");
    EXPECT_FALSE(File_Exists(cd + "00000002.vkw"));

    // Removes the link, not the device. The list begins anew, which is why only tree 2 is in it
    // afterwards.
    File_Delete(cd + "done0007.txt");
    EXPECT_EQ(Munge(), 0);
    EXPECT_EQ(Get(cd + "done0007.txt"), "00000002\r\n");
    EXPECT_GT(Get(cd + "indx0007.rpx").size(), people.size());
    ExpectSeen("full_disc", cd);
}

TEST_F(Disc, DamagedRecordsEndIndexWhileItCanRunAgain) {
    TakeIn({u"Berg"});
    ASSERT_EQ(Munge(), 0);
    // Three bytes are no whole record, and an empty file has none. Both must end the stage before
    // the first container gets its name.
    for (const char* left : {"cut", ""}) {
        Put(cd + "indx0007.rpx", left);
        op.answers.assign(5, AnswerOk);
        EXPECT_EQ(Stage(RpxMode::Index), RPX_INDIV_INFO_BAD);
    }
    EXPECT_HAS(Get(cd + "index0007.log"), "\tFatal\tThe individual info file is damaged (");
    EXPECT_FALSE(File_Exists(cd + "cd0007-0001.CMV"));
}

TEST_F(Disc, HalfATreeStaysOffTheCd) {
    TakeIn({u"Berg", u"Zorn"});
    ASSERT_EQ(Munge(), 0);
    // A work file in one of the version folders is enough to leave tree 1 out. Tree 2 then takes
    // container 0001, so the numbering has no gap.
    Put(root + "Version29/00000001.wrk", "half");
    ASSERT_EQ(Stage(RpxMode::Index), 0);
    EXPECT_EQ(Get(cd + "file0007.txt"), "cd0007-0001.CMV\r\n");
    EXPECT_HAS(Get(cd + "index0007.log"), "This was processed already (" + root + "Version29/00000001.wrk)");
    ExpectSeen("half_tree", cd);
}

TEST_F(Disc, AfterAFullDiskIndexRunsAgain) {
    TakeIn({u"Berg"});
    ASSERT_EQ(Munge(), 0);
    Put(cd + "file0007.txt", "before\r\n");
    // The list data0007.txt can't be written, while file0007.txt can. What the failed run did must
    // not show in the latter, as the comparison after the second run proves.
    std::filesystem::create_symlink("/dev/full", cd + "data0007.txt");
    op.answers = {AnswerNo, AnswerNo};  // both files are kept
    EXPECT_EQ(Stage(RpxMode::Index), RPX_TREE_DB_CORRUPT) << op.read;
    File_Delete(cd + "data0007.txt");
    // Three lists are begun anew and the last, file0007.txt, is kept. That is why the new line
    // comes after "before".
    op.answers = {AnswerOk, AnswerOk, AnswerOk, AnswerNo};
    EXPECT_EQ(Stage(RpxMode::Index), 0) << op.read;
    EXPECT_EQ(Get(cd + "file0007.txt"), "before\r\ncd0007-0001.CMV\r\n");
    // Enter begins each of them anew. Only the last two can be kept.
    const int anew = MessageOkCancel | MessageWarning, keep = MessageYesNoCancel | MessageQuestion;
    for (const auto& [file, style] : {std::pair("CdWork/cont0007.txt", anew),
                                      {"BookList/book0007.txt", anew},
                                      {"CdWork/indx0007.txt", anew},
                                      {"CdWork/file0007.txt", keep}})
        EXPECT_HAS(op.seen,
                   root + file + " exists. Delete it and begin a new one? [" + std::to_string(style));
    EXPECT_TRUE(File_Exists(cd + "cd0007-0001.CMV"));
}

// Stop is heard between two trees. What is done by then stays, and the next run goes on from there.
TEST_F(Disc, StopEndsTheWorkAfterTheTreeAtHand) {
    TakeIn({u"Berg", u"Zorn"});
    // Becomes true as soon as the copy of tree 1 is there, so tree 2 must not be begun.
    op.stops = [&] { return File_Exists(cd + "00000001.vkw"); };
    EXPECT_EQ(Munge(), RPX_KILLED);
    EXPECT_EQ(Names(root + "Version30"), "00000001.vkw");
    // The copy of tree 1 stays, so the condition would hold at once and stop this run too.
    op.stops = {};
    ASSERT_EQ(Munge(), 0) << op.read;

    const std::string first_packed = cd + "00000001." + Rpx_PackedExtension(),
                      second_packed = cd + "00000002." + Rpx_PackedExtension();
    op.stops = [&] { return File_Exists(first_packed); };
    EXPECT_EQ(Stage(RpxMode::Index), RPX_KILLED);
    EXPECT_TRUE(File_Exists(first_packed) && !File_Exists(second_packed));
    // Stops at a later point than before: the index is being written, but no container has its
    // final name. The checks below rely on this order of packing, lists and naming.
    op.stops = [&] { return Rpx_FileSize(cd + "indx0007.txt") > 0; };
    op.answers.assign(5, AnswerOk);
    EXPECT_EQ(Stage(RpxMode::Index), RPX_KILLED);
    EXPECT_FALSE(File_Exists(cd + "cd0007-0001.CMV"));
    EXPECT_EQ(Get(cd + "file0007.txt"), "");
    op.stops = {};
    op.answers.assign(5, AnswerOk);
    EXPECT_EQ(Stage(RpxMode::Index), 0) << op.read;
    EXPECT_EQ(Get(cd + "file0007.txt"), "cd0007-0001.CMV\r\ncd0007-0002.CMV\r\n");
    ExpectSeen("disc_stopped", cd);
}

// INDEX was killed while it named the containers, and MUNGE ran once more before it went on.
TEST_F(Disc, WhatCameTooLateForTheListsIsTold) {
    TakeIn({u"Berg", u"Zorn"});
    ASSERT_EQ(Munge(), 0);
    // Makes it look as if naming had begun with tree 1 alone. Tree 1 can then no longer be
    // removed, although remove.lst asks for it, and tree 2 can't be added; each of the two gives
    // one warning.
    Put(cd + "naming0007.txt", "00000001\r\n");
    Put(cd + "remove.lst", "1");
    EXPECT_EQ(Stage(RpxMode::Index), 0) << op.read;
    EXPECT_HAS(op.read, "There were 2 errors and warnings");
    EXPECT_HAS(Get(cd + "index0007.log"), "This was processed already (00000001)");
    EXPECT_HAS(Get(cd + "index0007.log"), "The tree is left off the CD (00000002)");
}

TEST_F(Disc, ACdWhosePeopleWerentCollectedIsRefused) {
    TakeIn({u"Berg"});
    // Munge succeeds without writing the persons down. Index must notice it and name the tree,
    // since its people would be missing from the lists.
    op.options.collect = false;
    ASSERT_EQ(Munge(), 0);
    EXPECT_EQ(Stage(RpxMode::Index), RPX_INDIV_INFO_BAD);
    EXPECT_HAS(op.read, "00000001");
    EXPECT_FALSE(File_Exists(cd + "cd0007-0001.CMV"));
}

TEST_F(Disc, AStrangersGedcomFileAndFolderGiveNothingAway) {
    // Both persons have a DEAT line that proves little: Ann's is dated "Living" and she was born
    // thirty years ago, Bob's is empty. Their notes must be treated as those of the living.
    Put(out + "ann.ged", "0 HEAD\n0 @I1@ INDI\n1 NAME Ann /Berg/\n1 BIRT\n2 DATE " +
                             std::to_string(DateGetYear(DateSystem()) - 30) +
                             "\n1 DEAT Y\n2 DATE Living\n1 NOTE Qzxsecret\n1 _OWN x\n2 SOUR @S1@\n"
                             "0 @I2@ INDI\n1 NAME Bob /Berg/\n1 DEAT\n1 NOTE Qzxsecret\n"
                             "0 @S1@ SOUR\n1 TITL Qzxsecret certificate\n0 TRLR\n");
    Put(home + "profile", "[ERROR]\nmine=1\n");
    // The outcome goes to OUT.INI, which is a link to a file elsewhere. The run has to put a file
    // of its own in its place, not write through the link.
    std::filesystem::create_symlink(home + "profile", out + "OUT.INI");
    ASSERT_EQ(All(out + "ann.ged"), 0);
    for (const char* name : {"30.CMV", "40.CMV", "50.CMV"}) {
        RpxBox_Expand(home + "unpacked", out + name);
        EXPECT_FALSE(TellsSecret(Get(home + "unpacked"))) << name;
    }
    EXPECT_EQ(Get(home + "profile"), "[ERROR]\nmine=1\n");
    EXPECT_HAS(Get(out + "OUT.INI"), "[ERROR]\r\nID=0\r\nINTERNAL_ID=NONE\r\n");
}

TEST_F(Disc, OneFileFromEndToEnd) {
    MakeTree(out + "berg.vkw", u"Berg");
    auto with_book = Db_Open(out + "berg.vkw");
    Book_New(*with_book, u"Our family");
    Db_Close(with_book);
    ASSERT_EQ(All(out + "berg.vkw"), 0) << Get(out + "OUT.INI");
    EXPECT_EQ(Names(out), "30.CMV 40.CMV 50.CMV BADWORDS.TXT BOGONS.TXT OUT.INI berg.vkw");
    // The names follow from the versions: 28 gives 280 - 250 = 30, 29 gives 40 and 30 gives 50.
    for (const int version : {28, 29, 30})
        ExpectPublishable(out + std::to_string(version * 10 - 250) + ".CMV", version);
    // Made once and asked again after later runs, so the checks below need Get to see what is in
    // the file by then.
    IniFile ini(out + "OUT.INI");
    EXPECT_EQ(ini.Get("ContInfo", "CommonLocsNonUs"), "Germany");
    EXPECT_EQ(ini.Get("SubInfo", "NameLast"), "Sender");

    Put(out + "bad.dat", "STATUS: 0");
    EXPECT_EQ(All(out + "bad.dat"), RPX_LOADING);
    // The containers of the run before are gone. After a failure nobody can take them for those of
    // the new input.
    EXPECT_EQ(Names(out), "OUT.INI bad.dat berg.vkw");
    EXPECT_EQ(ini.Get("ERROR", "INTERNAL_ID"), "LOADING");
    EXPECT_EQ(ini.Get("ERROR", "REFERENCE"), out + "bad.dat: FILE_BAD");
    EXPECT_FALSE(ini.Get("ContInfo", "Name") || File_Exists(out + "TEMP"));

    Put(out + "nobody.ged", "0 HEAD\n0 @I1@ INDI\n0 TRLR\n");
    EXPECT_EQ(All(out + "nobody.ged"), RPX_TREE_SANITY_SMALL);
    Put(out + "mail.txt", Gedcom("Otto /Berg/"));
    EXPECT_EQ(All(out + "mail.txt"), 0);
    EXPECT_EQ(ini.Get("SubInfo", "OrigFormat"), "GEDCOM TXT");

    // TEMP holds a file that isn't the program's, and no mark of a killed run. The run has to give
    // up and leave the letter alone.
    Put(out + "TEMP/letter.txt", "mine");
    EXPECT_EQ(All(out + "berg.vkw"), RPX_DIR_CREATE);
    EXPECT_EQ(Names(out + "TEMP"), "letter.txt");
}

TEST_F(Disc, TwoVersionsNeedTwoFolders) {
    TakeIn({u"Berg"});
    // Points version 30 to the folder of version 29. The copies of a tree have the same file name,
    // so one would replace the other.
    Ini_PutString(Label(Name::LastFolderSection), "Version30", ToUtf16(root + "Version29"));
    op.options = RpxProductionRun;
    Munge();
    EXPECT_EQ(Names(root + "Version29"), "");
    EXPECT_HAS(Get(cd + "munge0007.log"), "00000001\t");
    EXPECT_HAS(op.seen, "#109 is grey") << "nobody counts what is bogus";
}

// The program's own fault: whoever waits for the containers learns of it, and finds none.
TEST_F(Disc, AnUnhandledErrorIsToldInTheOutcome) {
    struct Faulty : RpxOperator {
        void ShowStatus(int, const std::vector<std::string>&) override { std::terminate(); }
    };
    Put(out + "a.ged", Gedcom("Otto /Berg/"));
    // A container from before must not outlive the failed run, or it would pass for its result.
    Put(out + "50.CMV", "of an earlier run");
    // The run takes place in a child process, since it ends with exit. Only the files it writes
    // can be seen here afterwards.
    EXPECT_EXIT(
        {
            Faulty faulty;
            RpxRun run(faulty, {.input = out + "a.ged", .log = home + "run.log"});
            Rpx_RunStage(RpxMode::All, run);
        },
        testing::ExitedWithCode(RPX_UNKNOWN), "");
    EXPECT_EQ(Names(out), "OUT.INI a.ged");
    IniFile ini(out + "OUT.INI");
    EXPECT_EQ(ini.Get("ERROR", "ID"), std::to_string(RPX_UNKNOWN));
    EXPECT_EQ(ini.Get("ASSERT", "MESSAGE"), "an error that nothing handles");
    EXPECT_HAS(Get(home + "run.log"), "ASSERT (an error that nothing handles)");
    // A good run must clear the section that the failed one wrote.
    EXPECT_EQ(All(out + "a.ged"), 0);
    EXPECT_FALSE(ini.Get("ASSERT", "MESSAGE"));
}

TEST_F(Disc, TheLockOfAFolderLeadsNowhereElse) {
    Put(out + "a.ged", Gedcom("Otto /Berg/"));
    // The target doesn't exist. An open that follows the link and may create files would make it,
    // which the last check would show.
    std::filesystem::create_symlink(home + "elsewhere", out + ".vinekeep-run");
    EXPECT_NE(All(out + "a.ged"), 0);
    EXPECT_FALSE(File_Exists(home + "elsewhere"));
}

TEST_F(Disc, WhatKeepsATreeOffTheCdIsInTheLog) {
    TakeIn({u"Berg"});
    // Deletes the log first, so each check sees only the reason of its own run. None of the
    // reasons tried here may let a copy through.
    const auto log = [&] {
        File_Delete(cd + "munge0007.log");
        EXPECT_EQ(Munge(), 0);
        EXPECT_EQ(Names(root + "Version30"), "");
        return Get(cd + "munge0007.log");
    };
    // Lowers the other limit, so that the size is what the tree fails on and not its few persons.
    Set("FewestIndividuals", 1);
    Set("LargestFile", 1000);
    op.options.reject_insane = true;
    EXPECT_HAS(log(), "00000001\t");
    EXPECT_HAS(log(), "too large");
    op.options.reject_insane = false;
    const std::string tree = root + "loaded/00000000/00000001.vkw";
    RpxSubmitData submitter = RpxSubmit_ReadFile(tree);
    submitter.status = RpxCheckFailed;
    RpxSubmit_WriteFile(tree, submitter, false);
    EXPECT_HAS(log(), tree + ": Damaged");
    // The status is set right again, so that the missing entry is the only thing left to object
    // to.
    submitter.status = 0;
    submitter.entered = false;
    RpxSubmit_WriteFile(tree, submitter, false);
    EXPECT_HAS(log(), "has not been entered");
    ExpectSeen("kept_off", cd);
}

TEST_F(Disc, TheTimesOfAllSteps) {
    TakeIn({u"Berg"});
    op.answers.assign(4, AnswerNo);
    EXPECT_EQ(Stage(RpxMode::Munge, {.timing = true}), 0);
    const std::string log = Get(cd + "munge0007.log");
    // Times differ from run to run, so only the form is checked: eight numbers, each after a tab.
    EXPECT_TRUE(std::regex_search(log, std::regex("00000001\tTiming(\t[0-9]+){8}\r\n"))) << log;
}

// He may name a tree in place of the folder.
TEST_F(Disc, TheFolderOfACdIsThatOfTheChosenTree) {
    TakeIn({u"Berg"});
    ASSERT_EQ(Munge(), 0);
    // Clears the remembered folder, so that it has to be found from the tree named in the next
    // line.
    Ini_PutString(Label(Name::LastFolderSection), "CdWork", {});
    op.list = cd + "00000001.vkw";
    EXPECT_EQ(Stage(RpxMode::Index), 0) << op.read;
    EXPECT_EQ(Get(cd + "file0007.txt"), "cd0007-0001.CMV\r\n");
}

TEST_F(Disc, OneFileAfterAKilledRunAndWithItsOwnOutcomeForInput) {
    std::string gedcom = Gedcom("Otto /Berg/"), odd;
    // Forty lines that no GEDCOM reader can place, put before the closing line. They make a report
    // long enough to be shortened in the log.
    for (int n = 0; n < 40; ++n) odd += "7 what is this " + std::to_string(n) + "\n";
    gedcom.insert(gedcom.rfind("0 TRLR"), odd);
    Put(out + "a.ged", gedcom);
    // The mark tells that TEMP is left over from a run of the program. Without it, as with
    // letter.txt above, the folder would be refused.
    Put(out + "TEMP/.vinekeep-work", "");
    // The zero byte makes this no text. The log takes over what the text files of the killed run
    // say, but not this.
    Put(out + "TEMP/load.vkw", std::string("half\0", 5));
    Put(out + "TEMP/notes.txt", "left by a killed run\n");
    EXPECT_EQ(Stage(RpxMode::All, {.input = out + "a.ged", .log = home + "run.log"}), 0);
    EXPECT_FALSE(File_Exists(out + "TEMP"));
    for (const char* line : {"left by a killed run", "... (and more - the rest of the file was deleted) ..."})
        EXPECT_HAS(Get(home + "run.log"), line);
    EXPECT_FALSE(Has(Get(home + "run.log"), "half"));

    // The outcome would be written over the input, so the run is refused and the file must stay as
    // it is.
    Put(out + "OUT.INI", Gedcom("Otto /Berg/"));
    EXPECT_EQ(All(out + "OUT.INI"), RPX_FILE_WRITE);
    EXPECT_EQ(Get(out + "OUT.INI"), Gedcom("Otto /Berg/"));
    EXPECT_EQ(All(out + "50.CMV"), RPX_FILE_WRITE) << "that container would be deleted";
    EXPECT_TRUE(File_Exists(out + "50.CMV"));
}

TEST_F(Disc, AFolderTakesOneRunAtATime) {
    Put(out + "a.ged", Gedcom("Otto /Berg/"));
    Put(out + "OUT.INI", "the first run's");
    // A lock by flock belongs to the opened file, not to the process, so a second open within this
    // same test is held off too. The descriptor has to live until All has returned.
    const RpxDescriptor first(open((out + ".vinekeep-run").c_str(), O_RDWR | O_CREAT, 0600));
    ASSERT_EQ(flock(first.get(), LOCK_EX), 0);
    EXPECT_EQ(All(out + "a.ged"), RpxRefused);
    // Even the refusal isn't written down here, as the file belongs to the run that holds the
    // lock.
    EXPECT_EQ(Get(out + "OUT.INI"), "the first run's");
}

TEST_F(Disc, AContainerIsUnpackedWholeOrNotAtAll) {
    Put(home + "plain", std::string(100000, 'x'));
    RpxBox_Compress(home + "good", home + "plain", 7);
    const std::string good = Get(home + "good");
    const auto length = static_cast<char>(good.size());  // of 100,000 equal letters little is left
    // The expected header has zeros in the upper two bytes of the length, which holds only below
    // 65536.
    ASSERT_LT(good.size(), 65536u);
    // The header has 68 bytes, and 0x44 is that number itself. After the mark come the length of
    // the container, the header size, 1, the 7 handed to RpxBox_Compress, and the unpacked size
    // with its low byte first: A0 86 01 00 is 0x186A0 = 100,000. Zeros fill the rest.
    EXPECT_EQ(good.substr(0, 68), std::string("XYYX") + length + static_cast<char>(good.size() >> 8) +
                                      std::string("\0\0\x44\0\0\0\1\0\0\0\7\0\0\0\xA0\x86\1\0", 18) +
                                      std::string(44, '\0'));
    // Changes one byte and converts the result. By default it writes an X over the X at the start,
    // which leaves the container as it was.
    const auto convert = [&](std::string bytes, std::size_t at = 0, char byte = 'X') {
        bytes[at] = byte;
        Put(home + "a.CMV", bytes);
        return Stage(RpxMode::Convert, {.input = home + "a.CMV"});
    };
    EXPECT_EQ(convert(good.substr(0, good.size() - 1)), RPX_CMV_INVALID);
    EXPECT_EQ(convert(good, 1, 'Z'), RPX_CMV_INVALID);
    // Byte 22 is the third of the unpacked size. With 0 it says 34,464 and with 2 it says 165,536,
    // so the data turn out too long once and too short once. Neither may leave a file behind.
    for (const char size : {0, 2}) EXPECT_EQ(convert(good, 22, size), RPX_CMV_CANT_DECOMPRESS);
    EXPECT_FALSE(File_Exists(home + "a.vkw"));
    std::string of_unknown_size = good;
    EXPECT_EQ(convert(of_unknown_size.replace(20, 4, 4, '\xFF')), 0)
        << "older tools could not always take it";
    EXPECT_TRUE(Get(home + "a.vkw") == Get(home + "plain"));
    // A container may be fine and still not be unpacked over a file that is there already.
    Put(home + "a.vkw", "decades of research");
    EXPECT_EQ(convert(good), RPX_FILE_CREATE);
    EXPECT_EQ(Get(home + "a.vkw"), "decades of research");

    Put(home + "large", "before" + good + "behind");
    // The container begins after the 6 bytes of "before", and what follows it must not be read as
    // part of it. The result is the 7 it was packed with.
    EXPECT_EQ(RpxBox_Expand(home + "back", home + "large", RpxBoxPlace{6, std::ssize(good)}), 7u);
    EXPECT_TRUE(Get(home + "back") == Get(home + "plain"));
}

TEST_F(Disc, AnOldFileKeepsItsFactsAsLongAsTheyFit) {
    const auto file = Db_Create(home + "old.vkw");
    const RecordRef carl = IndRef(AddPerson(*file, u"Carl Berg", SexMale, 1800));
    const FIELDCODE work = Field_IndFactByName(*file, u"Guild");
    Fact_SetLineText(*file, carl, work, 0, u"Smith");
    RpxCd_FitFacts(*file, true);
    // A single fact fits, so it gets the first place in the export style and the note stays empty.
    EXPECT_EQ(Style_GetValue(*file, Style_GetPermanent(*file, PermVkwExport), Opt::Field | 1),
              static_cast<unsigned>(work));
    EXPECT_EQ(Note_Get(*file, carl), u"");

    // One alternate birth is enough: it has no place, so it is told in the note and the record
    // refers there.
    Fact_SetDate(*file, carl, IND_DATE_0, 1, DateSet(1801, 0, 0, DatePlain));
    RpxCd_FitFacts(*file, true);
    EXPECT_HAS(ToUtf8(Note_Get(*file, carl)), "Facts about this person:\r\n\r\nAlt. Born\t1801\r\n");
    EXPECT_EQ(Rec_GetFieldText(*file, carl, IND_LINE_2), u"See Note Page");
    // Leaves only 20 characters of the 64,000. The old text is cut and ends in dots, while the
    // facts are kept, and the one person concerned is reported.
    Note_Set(*file, carl, std::u16string(63980, u'x'));
    EXPECT_EQ(RpxCd_FitFacts(*file, false).size(), 1u);
    EXPECT_EQ(Note_Get(*file, carl).size(), 64000u);
    EXPECT_HAS(ToUtf8(Note_Get(*file, carl)), "xxx...\r\n\r\nFacts about this person:\r\n\r\n");
}

// What the older versions have no place for: every kind of fact, with and without a date, a text and sources.
TEST_F(Disc, FactsWithoutAPlaceAreToldInTheNotes) {
    const struct {
        const char* name;
        bool is_old, has_alternates;
        int facts;
    } cases[] = {{"an old file whose facts all fit", true, false, 3},
                 {"an old file with too many", true, false, 14},
                 {"an old file with an alternate one", true, true, 1},
                 {"a new file", false, true, 2}};
    std::string dump;
    for (const auto& each : cases) {
        // The number comes from the position in the table. That works only because each is a
        // reference into cases; a copy would have an address of its own.
        const auto open = Db_Create(home + std::to_string(&each - cases) + ".vkw");
        FamilyFile& file = *open;
        const RecordNo carl = AddPerson(file, u"Carl Berg", SexMale, 1800),
                       eva = AddPerson(file, u"Eva Lind", SexFemale), marriage = AddFamily(file, carl, eva);
        const Citation cited{Cite_NewSourceWithFields(file, {u"Roll", u"Abel", u"Kiel", u"7/b", u"Hall",
                                                             u"Good", u"Torn", u"Book"}),
                             u"Seen by Ann", u"7"};
        Cite_Add(file, IndRef(carl), IND_NAME, cited);
        if (each.has_alternates) {
            Fact_SetDate(file, IndRef(carl), IND_DATE_0, 1, DateSet(1801, 0, 0, DatePlain));
            Fact_SetLineText(file, IndRef(carl), IND_LINE_0, 1, u"Kiel");
            Cite_Add(file, IndRef(carl), IND_DATE_0, cited, 1);
        }
        for (int n = 0; n < each.facts; ++n) {
            const FIELDCODE fact = Field_IndFactByName(file, u"Guild " + ToUtf16(std::to_string(n)));
            // Every other fact has a date: fact 0 has none, fact 1 is of 1831. So both forms are
            // in the dump.
            Fact_SetDate(file, IndRef(eva), fact, 0, n % 2 ? DateSet(1830 + n, 2, 3, DatePlain) : DateEmpty);
            Fact_SetLineText(file, IndRef(eva), Field_FactPart(fact, FactText), 0, u"Smith");
        }
        Ind_SetFactLine(file, eva, IND_LINE_2, u"Uppsala");
        Note_Set(file, IndRef(eva), u"Lived long");
        Mrg_SetFactDate(file, marriage, MRG_DATE_0, DateSet(1828, 0, 0, DatePlain));
        Fact_SetDate(file, MrgRef(marriage), MRG_DATE_2, 0, DateSet(1829, 0, 0, DatePlain));

        RpxCd_FitFacts(file, each.is_old);
        // Has to come after the facts, since both add to the note and the sources of the name
        // stand last there.
        RpxCd_FoldNameSources(file);
        dump += std::string("==== ") + each.name + "\n";
        // Slots with the value 0 have no fact and are passed over, so the dump shows only the
        // places that are taken.
        for (std::uint32_t slot = 1; slot <= 15; ++slot)
            if (const auto field = static_cast<FIELDCODE>(
                    Style_GetValue(file, Style_GetPermanent(file, PermVkwExport), Opt::Field | slot)))
                dump += "place " + std::to_string(slot) + ": " + FieldName(file, field) + "\n";
        for (const RecordRef record : {IndRef(carl), IndRef(eva), MrgRef(marriage)})
            dump += "-- " + ToUtf8(Note_Get(file, record)) + "\n";
    }
    std::erase(dump, '\r');
    ExpectAsKept("batch_folded_facts", dump);
}

TEST_F(Disc, HalfANameIsInTheIndexAndNoneIsNot) {
    const auto open = Db_Create(home + "names.vkw");
    FamilyFile& file = *open;
    RpxAppendFile places_report;
    RpxPlaceCoder places(file, 5, places_report);
    // A surname alone is enough, and a given name alone gets "?" for the surname. Nothing at all,
    // or only question marks, gives no entry.
    for (const auto& [name, indexed] : {std::pair(u"Anna Berg", "Berg|Anna"),
                                        {u"\\Berg\\", "Berg|"},
                                        {u"Anna \\\\", "?|Anna"},
                                        {u"", "none"},
                                        {u"? \\?\\", "none"}}) {
        const auto entry = RpxIndivEntry_Build(file, places, 5, AddPerson(file, name), false);
        EXPECT_EQ(entry ? entry->surname + "|" + entry->given_names : "none", indexed) << ToUtf8(name);
    }
}

TEST_F(Disc, TheMostCommonValuesAndTheTitle) {
    RpxTextTally tally;
    for (const auto& [name, count] :
         {std::pair(u"Lind", 4), {u"berg", 5}, {u"BERG", 5}, {u"Holm", 4}, {u"Zorn", 3}})
        for (int i = 0; i < count; ++i) tally.Add(name);
    // Upper and lower case count together, so berg comes to 10 in the spelling added first. Holm
    // and Lind tie at 4 and are put in order of the alphabet, although Lind was added first. Zorn
    // with 3 is no longer among them.
    EXPECT_EQ(tally.Top(), (std::vector<std::u16string>{u"berg", u"Holm", u"Lind"}));

    for (const char16_t* real : {u"O'Brien", u"Smith-Jones", u"van Berg", u"Иванова"})
        EXPECT_TRUE(TreeInfo_IsRealSurname(real));
    for (const char16_t* other : {u"-Smith", u"Smith2", u"? ?", u"unknown", u""})
        EXPECT_FALSE(TreeInfo_IsRealSurname(other));

    // More than a title takes: of four surnames three are used, and of three localities two.
    RpxTreeInfo info{.surnames = {"Berg", "Holm", "Lind", "Zorn"},
                     .localities = {14, 22, 27},
                     .first_years = {1750},
                     .last_year = 1990};
    EXPECT_EQ(TreeInfo_MakeTitle(info), "Berg, Holm, Lind (IL, MI) 1750-1990");
    info.surnames[0] = std::string(48, 'x');
    // The long surname leaves no room for the other surnames or for MI. The title comes to 48 + 5
    // + 10 = 63 characters.
    EXPECT_EQ(TreeInfo_MakeTitle(info), info.surnames[0] + " (IL) 1750-1990");
    info.title = TreeInfo_MakeTitle(info);
    info.submitter = "Berg-Lindqvist von der Au, Anna Maria Margarethe";
    // The sequence and the counts below are larger than 65,535, so a field of 16 bits in the
    // record would spoil the comparison.
    info.sequence = 70001;
    info.date = DateSet(1999, 3, 4, DatePlain);
    info.individuals = 100002;
    info.foreign = {79, 121};
    info.with_data = 100003;
    info.with_notes = 100004;
    info.scrapbook_items = 100005;
    info.extra_books = 100006;
    info.sources = 100007;
    EXPECT_EQ(RpxTreeInfo_FromRecord(RpxTreeInfo_ToRecord(info)), info);
    info.surnames[0] = "Константинопольский-Преображенский";
    // Room is counted in bytes of UTF-8: 26 letters of 2 bytes, the hyphen and the years with
    // their blank make 63. The cut falls between two letters, never within one, and the years are
    // kept.
    EXPECT_EQ(TreeInfo_MakeTitle(info), "Константинопольский-Преобра 1750-1990");
    info.surnames.clear();
    EXPECT_EQ(TreeInfo_MakeTitle(info), "1750-1990");
}

}  // namespace
