/*
 * Merges one person into another and checks what the survivor, the marriages, the relatives, and
 * the views, groups and settings that named the other hold afterwards. The usual path is to make a
 * MergeSheet for the pair, change the sides of its rows where a test wants that, and hand what it
 * takes to the job's RecordMerger. Merge does this with the choices as they first stand. The
 * merger lives as long as the job and remembers ties it has dropped, so a later merge can settle
 * them. Tests with several cases commit the common people first and roll back to them after each
 * case.
 */
#include "exchange/merge/dialogs/merge_sheet.h"
#include "merge_test.h"
#include "model/fields/fields.h"
#include "model/kept_family.h"
#include "model/people/attachment_list.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "platform/base/message.h"
#include "storage/books/books.h"
#include "storage/file/preferences.h"
#include "storage/file/switches.h"
#include "storage/indexes/groups.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style.h"

namespace {

// The fixture supplies a survivor and a person to be merged into him, both born in 1900, whose
// names differ only in the initial. The order of the members matters: they are created as they are
// declared, so the survivor has the lower number.
struct MergeRecordsTest : KeptFamily<MergeTest> {
    // Makes a picture out of a few bytes and adds it to the owner's scrapbook. The bytes are all
    // that tells two such pictures apart.
    RecordNo AddPicture(RecordNo owner, std::string_view bytes) {
        const RecordNo picture = Attch_Create(*file, owner);
        // The new file id gives the storage its name, and the same id is set on the attachment
        // below. That link is how the picture is found again.
        const FILEID id = ObjStore_NewFileId(*file, ObjKind::Storage);
        std::unique_ptr<CompoundStorage> storage;
        std::unique_ptr<CompoundStream> stream;
        std::size_t done = 0;
        file->storage->CreateStorage(ObjStore_StreamName(id), true, storage);
        storage->CreateStream(u"CONTENT", true, stream);
        stream->WriteAt(0, bytes.data(), bytes.size(), done);
        Attch_SetType(*file, picture, AttchOle);
        Attch_SetObj(*file, picture, id);
        Attch_SetIndOwner(*file, picture, owner);
        // The scrapbook begins behind the fixed positions. With one picture there already, the
        // next goes to AttchFixedPositions + 2.
        const int position = AttchFixedPositions + Rec_GetScrapbookCount(*file, IndRef(owner)) + 1;
        Rec_SetAttch(*file, IndRef(owner), position, picture);
        return picture;
    }
    // As the dialog does when the user only presses Merge.
    unsigned Merge(RecordNo goes, RecordNo stays) {
        // The two calls take the people in opposite order: the merger wants the one who goes
        // first, the sheet the one who stays. On the sheet the one who goes is on the left, so
        // keep_left means taking his value.
        return job.merger.Merge_Individuals(goes, stays, MergeSheet_OfPeople(job, {stays, goes}).Taken());
    }

    MergeJob job{*file};
    const RecordNo survivor = Person(*file, u"John Smith", u"1900"),
                   gone = Person(*file, u"J. Smith", u"1900");
};

TEST_F(MergeRecordsTest, ANoteStaysUnlessTheOtherHasAllItsLinesInTheirOrder) {
    // Each line of this note also occurs in the other one. But there Miller follows "In 1931:",
    // and the second Baker isn't found after it, so the note isn't contained and must stay whole.
    // Looking up the lines without their order would lose it.
    const std::u16string own = u"In 1921:\r\nBaker\r\nIn 1931:\r\nBaker";
    Note_Set(*file, IndRef(survivor), own);
    Note_Set(*file, IndRef(gone), u"In 1921:\r\nBaker\r\nIn 1931:\r\nMiller");
    Merge(gone, survivor);
    EXPECT_TRUE(Note_Get(*file, IndRef(survivor)).starts_with(own));
}

TEST_F(MergeRecordsTest, WhatACousinWritesOnStandsOnce) {
    const std::u16string head = u"[cousin.vkw]\r\n\r\n", own = u"A smith.\r\nBorn in York.",
                         others = u"A smith.\r\n\r\nHad a dog.", longer = others + u"\r\nAnd a cat.";
    job.merger.note_head = head;
    Note_Set(*file, IndRef(survivor), own);
    // The second note repeats the first and adds a cat. It takes the place of the first copy, so
    // the head and the dog stand once, while "A smith." remains in both the own part and the
    // cousin's.
    for (const std::u16string& note : {others, longer}) {
        // A merged person is gone, so each round needs a new one.
        const RecordNo again = Person(*file, u"J. Smith", u"1900");
        Note_Set(*file, IndRef(again), head + note);
        Merge(again, survivor);
        EXPECT_EQ(Note_Get(*file, IndRef(survivor)), own + u"\r\n\r\n" + head + note);
    }
}

TEST_F(MergeRecordsTest, TheSurvivorGetsWhatHeLacks) {
    // The survivor has no city and no reference number and gets both. He has a phone, and that
    // isn't replaced, which makes "York2R7" below.
    Set(gone, IND_CITY, u"York");
    Set(gone, IND_PHONE, u"1");
    Set(survivor, IND_PHONE, u"2");
    Set(gone, IND_REF_NUM, u"R7");
    Note_Set(*file, IndRef(survivor), std::u16string(29000, u'a'));
    Note_Set(*file, IndRef(gone), std::u16string(2000, u'b'));
    // The survivor cites page 1, the other pages 1 and 2. The equal citation is dropped and page 2
    // is added, so there are 2 and not 3. It has to work for the cause of death too, although
    // neither has a text there.
    for (const FIELDCODE code : {IND_DATE_0, IND_DEATH_CAUSE})
        for (const auto& [n, page] : {std::pair(survivor, u"1"), {gone, u"1"}, {gone, u"2"}})
            Cite_Add(*file, IndRef(n), code, {0, u"Register", page, {}, true});
    // "same" and "sane" are equally long, so only a look at the bytes can tell them apart.
    const RecordNo own = AddPicture(survivor, "same"), copy = AddPicture(gone, "same"),
                   unlike = AddPicture(gone, "sane");
    // The copy is used at a fixed position as well. It is dropped as a duplicate, so that position
    // must end up with the survivor's own picture and not with a deleted one.
    Rec_SetAttch(*file, IndRef(gone), 2, copy);

    // The result is a set of flags. Joined notes and unequal scrapbooks are reported besides the
    // merge itself.
    EXPECT_EQ(Merge(gone, survivor), PairMerged | PairNotesJoined | PairScrapbooksDiffered);
    EXPECT_FALSE(Ind_IsInUse(*file, gone));
    EXPECT_EQ(Get(survivor, IND_NAME) + "|" + Get(survivor, IND_NAME, 1), "John Smith|J. Smith");
    EXPECT_EQ(Get(survivor, IND_CITY) + Get(survivor, IND_PHONE) + Get(survivor, IND_REF_NUM), "York2R7");
    EXPECT_EQ(Note_Get(*file, IndRef(survivor)),
              std::u16string(29000, u'a') + u"\r\n\r\n" + std::u16string(2000, u'b'));
    // Both births say 1900, so no second one is added. The names differ, and the other one became
    // the second occurrence.
    EXPECT_EQ(Fact_Count(*file, IndRef(survivor), IND_DATE_0), 1);
    for (const FIELDCODE code : {IND_DATE_0, IND_DEATH_CAUSE})
        EXPECT_EQ(Cite_Count(*file, IndRef(survivor), code), 2);
    EXPECT_EQ(Rec_GetScrapbookCount(*file, IndRef(survivor)), 2);
    EXPECT_EQ(Rec_GetAttch(*file, IndRef(survivor), 2), own);
    EXPECT_EQ(Rec_GetAttch(*file, IndRef(survivor), 0), unlike);
}

// What is chosen stands on the page, the other is an alternate. Without a choice it is what says more.
TEST_F(MergeRecordsTest, OfTwoFactsTheChosenOneIsShown) {
    // An exact date beats a vague one, and "Unknown" or "Dead" gives way to a year. A fuller place
    // can outweigh a day: 1988 with "Oslo, Norway" stays before 3 Mar 1988 without a place. Where
    // the dates contradict each other, as 1988 and 1989 do, the own one is shown, and "Private"
    // isn't overridden either.
    const struct {
        const char16_t *own, *own_place, *others, *others_place;
        const char* shown;
    } cases[] = {
        {u"Unknown", u"", u"3 Mar 1988", u"", "March 3, 1988"},
        {u"Dead", u"", u"1988", u"", "1988"},
        {u"1988", u"Oslo", u"3 Mar 1988", u"Oslo, Norway", "March 3, 1988 Oslo, Norway"},
        {u"Abt 1988", u"?", u"1988", u"Oslo", "1988 Oslo"},
        {u"1988", u"Oslo, Norway", u"3 Mar 1988", u"", "1988 Oslo, Norway"},
        {u"1988", u"", u"3 Mar 1989", u"", "1988"},
        {u"Private", u"", u"1988", u"", "Private"},
    };
    // Keeps the fixture's two people through the rollbacks below, which would otherwise take them
    // away with the first case.
    Cache_Commit(*file);
    for (const auto& one : cases) {
        const RecordNo wife = Person(*file, u"Ann Hill", {}, SexFemale);
        const RecordNo kept = Family(*file, survivor, wife), merged = Family(*file, gone, wife);
        for (const auto& [n, marriage, date, place] : {std::tuple(survivor, kept, one.own, one.own_place),
                                                       {gone, merged, one.others, one.others_place}}) {
            Set(n, IND_DATE_1, date);
            Set(n, IND_LINE_1, place);
            Set(*file, MrgRef(marriage), MRG_DATE_0, n == gone ? u"1921" : u"1920");
        }
        MergeSheet sheet = MergeSheet_OfPeople(job, {survivor, gone});
        // Every row but that of the death is set to the left, the side of the one who goes. The
        // death keeps the proposal of the sheet, which is what the cases test.
        for (MergeRow& row : sheet.differences) row.keep_left |= row.field.field != IND_DATE_1;
        job.merger.Merge_Individuals(gone, survivor, sheet.Taken());
        const std::string place = Get(survivor, IND_LINE_1);
        EXPECT_EQ(Get(survivor, IND_DATE_1) + (place.empty() ? "" : " " + place), one.shown);
        // The name was taken from the left, so the survivor is now shown as J. Smith and his old
        // name comes second. The marriage dates below follow the same rule, with 1921 before 1920.
        EXPECT_EQ(Get(survivor, IND_NAME) + "|" + Get(survivor, IND_NAME, 1), "J. Smith|John Smith");
        EXPECT_EQ(Rec_GetFieldText(*file, MrgRef(kept), MRG_DATE_0), u"1921");
        EXPECT_EQ(Rec_GetFieldText(*file, MrgRef(kept), MRG_DATE_0, 1), u"1920");
        // Whichever is shown, the other isn't lost: there are two of each.
        for (const FIELDCODE fact : {IND_NAME, IND_DATE_1})
            EXPECT_EQ(Fact_Count(*file, IndRef(survivor), fact), 2);
        // The test framework would call TearDown once, after the last case. Calling it here lets
        // it run on each merged family before the rollback removes it.
        TearDown();
        Cache_Rollback(*file);
    }
}

TEST_F(MergeRecordsTest, MarriagesWithOnePartnerBecomeOne) {
    const RecordNo wife = Person(*file, u"Ann Hill", {}, SexFemale), child = Person(*file, u"Tom Smith");
    // Both men are married to the same record, so after the merge these would be two marriages of
    // one couple. The child is only in the second and has to move to the first.
    const RecordNo kept = Family(*file, survivor, wife), merged = Family(*file, gone, wife, {child});
    // This wife is nobody else's, so her marriage must pass to the survivor as it is. That makes
    // two in the end.
    Family(*file, gone, Person(*file, u"Eve Ross", {}, SexFemale));
    Set(*file, MrgRef(kept), MRG_DATE_0, u"1920");
    Set(*file, MrgRef(merged), MRG_DATE_0, u"1921");
    Mrg_SetStatus(*file, merged, StatusDivorced);
    Cite_Add(*file, MrgRef(merged), MRG_DATE_0, {0, u"Banns", {}, {}, true});

    Merge(gone, survivor);
    EXPECT_EQ(CountMarriages(), 2);
    EXPECT_EQ(Rec_GetParentLinks(*file, child), (std::vector<ParentLink>{{kept, {}, {}}}));
    // The survivor's 1920 stays in front and 1921 becomes the second occurrence. Its citation must
    // move along to that occurrence, not to the first.
    EXPECT_EQ(Rec_GetFieldText(*file, MrgRef(kept), MRG_DATE_0, 1), u"1921");
    EXPECT_EQ(Cite_Count(*file, MrgRef(kept), MRG_DATE_0, 1), 1);
    // The kept marriage had no such status, so it takes over that of the other.
    EXPECT_EQ(Mrg_GetStatus(*file, kept), StatusDivorced);
}

// A cousin's copy of the family doesn't know the mother, or his knows her and this one doesn't.
TEST_F(MergeRecordsTest, AFamilyWithoutTheMotherIsThatWithHer) {
    for (const bool cousin_knows_her : {false, true})
        for (const bool father_first : {true, false}) {
            // Gives 0 to 3, one number for each combination.
            SCOPED_TRACE(cousin_knows_her * 2 + father_first);
            // Nothing is rolled back between the rounds, so the count is taken relative to what
            // the earlier ones left.
            const int before = CountMarriages();
            const RecordNo mary = Person(*file, u"Mary Jones", {}, SexFemale);
            // Returns the father and the two children, in this order. With the mother left out,
            // the family has a husband and an empty place for the wife.
            const auto add = [&](bool with_mother) {
                const std::vector<RecordNo> people{Person(*file, u"John Smith"), Person(*file, u"Ann Smith"),
                                                   Person(*file, u"Bob Smith")};
                const RecordNo family = Rec_NewMrg(*file);
                Rec_AddMarriage(*file, people[0], family, true);
                if (with_mother) Rec_AddMarriage(*file, mary, family, false);
                for (const RecordNo child : {people[1], people[2]}) Rec_AddChild(*file, child, {family});
                return people;
            };
            // Exactly one of the two families has Mary, and which one depends on cousin_knows_her.
            const std::vector<RecordNo> own = add(!cousin_knows_her), his = add(cousin_knows_her);
            RecordMerger merger(*file);
            // The three merges share one merger. Whether the father or the children come first,
            // the two families must end as one, so it can't matter that the fathers are still two
            // people when the first children are merged.
            for (const std::size_t i : father_first ? std::array{0, 1, 2} : std::array{1, 2, 0})
                merger.Merge_Individuals(his[i], own[i]);
            EXPECT_EQ(CountMarriages(), before + 1);
            for (const std::size_t child : {1, 2}) {
                EXPECT_EQ(Rec_GetParentsCount(*file, own[child]), 1);
                // Whichever of the families survived, both children must have the father of the
                // own file and Mary as mother. Losing her would mean that the poorer family was
                // kept as it was.
                EXPECT_EQ(Rec_GetFather(*file, own[child], true), own[0]);
                EXPECT_EQ(Rec_GetMother(*file, own[child], true), mary);
            }
        }
}

// The second wife isn't known, but she is no mother by birth.
TEST_F(MergeRecordsTest, AnUnknownStepmotherKeepsHerFamily) {
    const RecordNo john = Person(*file, u"John Smith"), mary = Person(*file, u"Mary Jones", {}, SexFemale),
                   ann = Person(*file, u"Ann Smith"), twin = Person(*file, u"Ann Smith");
    Family(*file, john, mary, {ann});
    const RecordNo second = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, john, second, true);
    // Ann's second link leads to a family without a wife, which looks like the families of the
    // test above. But the tie to the mother is a stepmother's, so it can't be the family with
    // Mary, and both links must remain.
    Rec_AddChild(*file, ann, {second, {}, {ParentageStep}});
    RecordMerger(*file).Merge_Individuals(twin, ann);
    EXPECT_EQ(Rec_GetParentsCount(*file, ann), 2);
}

TEST_F(MergeRecordsTest, HowAMarriageEndedIsAskedAndNoDatedEndIsLost) {
    const RecordNo wife = Person(*file, u"Ann Hill", {}, SexFemale);
    const RecordNo kept = Family(*file, survivor, wife), merged = Family(*file, gone, wife);
    Cache_Commit(*file);
    // Goes through four cases: the divorce is on either side, and either side is kept.
    for (const RecordNo divorced : {kept, merged})
        for (const bool keep_left : {false, true}) {
            Mrg_SetStatus(*file, divorced, StatusDivorced);
            Mrg_SetStatus(*file, divorced == kept ? merged : kept, StatusAnnulled);
            // Only the divorce has a date and a source. The annulment has neither, so choosing it
            // could easily make both vanish.
            Set(*file, MrgRef(divorced), MRG_DATE_1, u"1950");
            Cite_Add(*file, MrgRef(divorced), MRG_DATE_1, {0, u"Decree", {}, {}, true});
            // The field is looked up before the merge, while the divorced marriage is sure to
            // exist. It is needed afterwards to find the date, whatever the status has become.
            const FIELDCODE divorce = Field_MrgKindField(*file, divorced, MRG_DATE_1);
            MergeSheet sheet = MergeSheet_OfPeople(job, {survivor, gone});
            // The row for the status is filed under the marriage that goes, not under the one that
            // is kept.
            const auto choice = std::ranges::find(sheet.differences, TakenField{MrgRef(merged), MRG_STATUS},
                                                  &MergeRow::field);
            ASSERT_NE(choice, sheet.differences.end());
            choice->keep_left = keep_left;
            job.merger.Merge_Individuals(gone, survivor, sheet.Taken());
            // The left side is the marriage that goes. Divorced results if the left is kept and
            // the divorce was there, or if the right is kept and the divorce was there; otherwise
            // it is annulled.
            EXPECT_EQ(Mrg_GetStatus(*file, kept),
                      keep_left == (divorced == merged) ? StatusDivorced : StatusAnnulled);
            // The date and its citation survive in both outcomes, also when the annulment was
            // chosen.
            EXPECT_EQ(Rec_GetFieldText(*file, MrgRef(kept), divorce), u"1950");
            EXPECT_EQ(Cite_Count(*file, MrgRef(kept), divorce), 1);
            TearDown();
            Cache_Rollback(*file);
        }
}

TEST_F(MergeRecordsTest, OfACoupleWhoMarriedTwiceTheLikeMarriagesBecomeOne) {
    const RecordNo wife = Person(*file, u"Ann Hill", {}, SexFemale);
    // The couple has marriages of 1920 and 1930, and the other man has one of 1930 with the same
    // wife.
    for (const auto& [husband, year] : {std::pair(survivor, u"1920"), {survivor, u"1930"}, {gone, u"1930"}})
        Set(*file, MrgRef(Family(*file, husband, wife)), MRG_DATE_0, year);
    Merge(gone, survivor);
    EXPECT_EQ(CountMarriages(), 2);
    // Had his marriage been joined to that of 1920, it would now have two dates. A single date in
    // each shows that 1930 met 1930.
    for (const RecordNo marriage : Rec_GetMarriages(*file, survivor))
        EXPECT_EQ(Fact_Count(*file, MrgRef(marriage), MRG_DATE_0), 1);
}

TEST_F(MergeRecordsTest, DifferentTiesToOneRelativeAreAskedEvenOfASurePair) {
    const RecordNo father = Person(*file, u"Al Smith"), child = Person(*file, u"Tom Smith");
    const RecordNo parents = Family(*file, father, 0, {survivor});
    // Both men are in the same family, the survivor as a natural son and the other as an adopted
    // one. The child below is tied to them in two ways as well, naturally to the survivor and as a
    // stepchild to the other.
    Rec_AddChild(*file, gone, {parents, {ParentageAdopted}, {}});
    Family(*file, survivor, Person(*file, u"Ann Hill", {}, SexFemale), {child});
    Rec_AddChild(*file, child, {Family(*file, gone, 0), {ParentageStep}, {}});
    job.people.sure.push_back({survivor, gone});
    // A sure pair would be merged here without a question. Because of the unequal ties it is moved
    // to the candidates, where the review below finds it.
    Merge_AutoMergeSure(job);
    Cache_Commit(*file);
    for (const bool keep_left : {false, true}) {
        // The rollback restores the records but not the lists of the job. Without clearing the
        // flag, the pair would count as merged in the second round.
        job.people.candidates.at(0).flags &= ~PairMerged;
        PairReview review(job, PairReview::People);
        ASSERT_TRUE(review.Next());
        for (MergeRow& row : review.sheet().differences) row.keep_left = keep_left;
        review.Merge();
        // The left side is the one who goes, so keeping it makes the survivor adopted and, below,
        // the child a stepchild. Keeping the right leaves both natural.
        EXPECT_EQ(Rec_ParentageTo(*file, survivor, father), keep_left ? ParentageAdopted : ParentageNatural);
        for (const ParentLink& link : Rec_GetParentLinks(*file, child))
            EXPECT_EQ(link.father.parentage, keep_left ? ParentageStep : ParentageNatural);
        Cache_Rollback(*file);
    }
}

TEST_F(MergeRecordsTest, ASecondNaturalFatherIsLeftOpenUntilHeIsMergedToo) {
    // Two records of one man, one the father of the survivor and the other the father of the
    // person who goes. Until they are merged they look like two natural fathers.
    const RecordNo father = Person(*file, u"Al Smith"), double_ = Person(*file, u"Alfred Smith");
    Family(*file, father, Person(*file, u"Ann Hill", {}, SexFemale), {survivor});
    const RecordNo second = Family(*file, double_, 0, {gone});
    Merge(gone, survivor);
    // The first link keeps its tie. The second is left without one, and the merger notes the
    // marriage concerned so that it can be asked about or restored.
    EXPECT_EQ(Rec_GetParentLink(*file, survivor, 2).father.parentage, ParentageNone);
    ASSERT_EQ(job.merger.ListDroppedTies().size(), 1u);
    EXPECT_EQ(job.merger.ListDroppedTies()[0].marriage, second);

    // This has to go through the same merger, since that is where the dropped tie is remembered.
    // Once the fathers are one person the contradiction is gone, and the natural tie comes back.
    Merge(father, double_);  // the one to whom the tie is unknown survives
    for (const ParentLink& link : Rec_GetParentLinks(*file, survivor))
        EXPECT_EQ(link.father.parentage, ParentageNatural);
    EXPECT_TRUE(job.merger.ListDroppedTies().empty());
}

TEST_F(MergeRecordsTest, TheSurvivorTakesThePlaceInViewsAndGroups) {
    const RecordNo wife = Person(*file, u"Ann Hill", {}, SexFemale), kept = Family(*file, survivor, wife);
    // From here on the number of the person who goes is put wherever a number is stored: in a
    // saved view, two styles, two groups and the preferences. Any that was left behind would name
    // a deleted person.
    const BookItem view =
        Book_InsertItem(*file, Book_GetSavedViews(*file), BookKind_FromView(3, PermAncestorTree));
    const RecordNo style = Style_CopyToFile(*file, Style_GetPermanent(*file, PermAncestorTree), *file);
    const RecordNo user_style = Style_GetPermanent(*file, PermSubmitter);
    const GroupNo group = Group_CreateList(*file);
    Book_SetItemStyle(*file, view, style);
    // The view names a person and a marriage. Both go, the marriage because it becomes one with
    // the survivor's, so both numbers have to be changed.
    Book_SetItemPerson(*file, view, {gone, Family(*file, gone, wife)});
    Style_SetValue(*file, style, Opt::LineEnd, gone);
    Style_SetValue(*file, style, Opt::ChosenGroup, group);
    Style_SetValue(*file, user_style, Opt::Individual, gone);
    for (const GroupNo one : {group, GroupCommon}) Group_AddMember(*file, one, gone);
    DBPrefsSetCurrentInd(*file, gone);

    Merge(gone, survivor);
    // Opens the file again, so that the checks see what was really stored and not just what was in
    // memory.
    Reopen();
    EXPECT_EQ(Book_GetItemPerson(*file, view), (BookPeople{survivor, kept}));
    EXPECT_EQ(Style_GetValue(*file, style, Opt::LineEnd), survivor);
    EXPECT_EQ(Style_GetValue(*file, user_style, Opt::Individual), survivor);
    for (const GroupNo one : {group, GroupCommon}) EXPECT_TRUE(Group_IsMember(*file, survivor, one));
    EXPECT_EQ(DBPrefsGetCurrentInd(*file), survivor);
}

// Where both were moved, the survivor's own moves count.
TEST_F(MergeRecordsTest, MovedBoxesAreTheSurvivors) {
    const RecordNo other_one = Person(*file, u"Al Lee");
    // The distance is used both across and down, which is enough to tell the boxes apart.
    const auto box = [](RecordNo n, int distance) {
        return MovedBox{.individual = n, .alone = {distance, distance}};
    };
    // In the first case only the one who goes was moved, and his box passes to the survivor. In
    // the second neither was, and nothing changes. In the third both were, so the survivor's
    // distance 2 stays and the 1 is dropped.
    struct {
        int style;
        PlacedKind kind;
        std::vector<MovedBox> before, after;
    } const cases[] = {
        {PermDescendantTree,
         PlacedKind::Descendants,
         {box(gone, 1), box(other_one, 3)},
         {box(survivor, 1), box(other_one, 3)}},
        {PermHourglass, PlacedKind::DescendantColumn, {box(other_one, 3)}, {box(other_one, 3)}},
        {PermAncestorTree, PlacedKind::Ancestors, {box(gone, 1), box(survivor, 2)}, {box(survivor, 2)}},
    };
    for (const auto& each : cases)
        BoxDelta_StoreBoxes(*file, Style_GetPermanent(*file, each.style), each.kind, each.before);
    Merge(gone, survivor);
    for (const auto& each : cases)
        EXPECT_EQ(BoxDelta_LoadBoxes(*file, Style_GetPermanent(*file, each.style), each.kind), each.after);
}

TEST_F(MergeRecordsTest, WhatWouldNotFitIsRefusedBeforehand) {
    Cache_Commit(*file);
    // Returns the person with fifty others as a pair, which std::apply hands to one of the ways as
    // its two arguments.
    const auto many = [&](RecordNo n) {
        std::vector<RecordNo> people(50);
        for (RecordNo& one : people) one = Person(*file, u"Tom Smith");
        return std::pair(n, people);
    };
    // Fifty fit and a hundred don't, in each of four lists: the children of a marriage, the
    // marriages of a person, the families he is a child of, and the citations of his birth.
    const std::function<void(RecordNo, const std::vector<RecordNo>&)> ways[] = {
        [&](RecordNo n, const auto& people) { Family(*file, n, 0, people); },
        [&](RecordNo n, const auto& people) {
            for (const RecordNo one : people) Family(*file, n, one);
        },
        [&](RecordNo n, const auto& people) {
            for (const RecordNo one : people) Family(*file, one, 0, {n});
        },
        [&](RecordNo n, const auto& people) {
            // The letter depends on the person's number, so the long titles differ. Equal ones
            // would be dropped as duplicates and the hundred would never be reached.
            for (const RecordNo one : people)
                Cite_Add(*file, IndRef(n), IND_DATE_0, {0, std::u16string(400, u'A' + one), {}, {}, true});
        }};
    job.people.candidates.push_back({survivor, gone});
    for (const auto& way : ways) {
        std::apply(way, many(gone));
        // With the list filled on one side only there must be no obstacle, or the refusal below
        // would prove nothing.
        EXPECT_EQ(job.merger.FindObstacle(gone, survivor), u"");
        std::apply(way, many(survivor));
        std::u16string told;
        // Takes the place of the message box, stores the text and answers OK, so that the test can
        // run without a user.
        Message_SetWindow(
            [&](const std::u16string& text, int, const std::u16string&) { return told = text, AnswerOk; });
        EXPECT_FALSE(Merge_Candidate(job, 0, {}));
        EXPECT_NE(told, u"");
        // The user is told the very reason that FindObstacle gives, and both people are still
        // there: the refusal comes before anything is changed.
        EXPECT_EQ(told, job.merger.FindObstacle(gone, survivor));
        EXPECT_TRUE(Ind_IsInUse(*file, gone));
        Cache_Rollback(*file);
    }
}

TEST_F(MergeRecordsTest, AScrapbookTakesNoMoreThanItHolds) {
    AddPicture(survivor, "a"), AddPicture(survivor, "b"), AddPicture(gone, "c");
    // Together they have the three pictures a, b and c. A maximum of 3 is still refused, and 4 is
    // accepted.
    for (const auto& [most, fits] : {std::pair(2, false), {3, false}, {4, true}}) {
        Ini_PutInt(Db_IniSection(), "ScrapbookMaxObjects", most);
        // The merger is made anew for each maximum, so that none works with the limit of an
        // earlier round.
        EXPECT_EQ(RecordMerger(*file).FindObstacle(gone, survivor).empty(), fits) << most;
    }
    Ini_PutInt(Db_IniSection(), "ScrapbookMaxObjects", 3);
    const RecordNo alike = Person(*file, u"J. Smith", u"1900");
    // The survivor has this picture already, so the merge would add none and his two are within
    // the same limit that refused a third.
    AddPicture(alike, "a");
    EXPECT_EQ(RecordMerger(*file).FindObstacle(alike, survivor), u"") << "he has it already";
    Ini_PutInt(Db_IniSection(), "ScrapbookMaxObjects", 16009);
}

}  // namespace
