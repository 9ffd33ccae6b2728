/*
 * Runs whole appends, imports and duplicate merges on family files and checks what remains, what
 * is asked and what the reports say. Many tests change a value in one of two equal families, set
 * hooks on user and call Append, which works from *other into *file. user.before sees the job
 * ahead of the merge, user.decide answers for a doubtful pair and user.after sees the result. The
 * last part fills two files at random and compares their values before and after, so that a lost
 * value shows up by name.
 */
#include <random>

#include "exchange/gedcom/import/import_append.h"
#include "exchange/merge/report/report_rows.h"
#include "merge_test.h"
#include "model/copy/copy_people.h"
#include "model/facts/fact_order.h"
#include "model/fields/field_lists.h"
#include "model/kept_family.h"
#include "model/people/individual_ids.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/progress.h"
#include "storage/file/switches.h"
#include "storage/objects/object_store.h"
#include "support/full_disk.h"
#include "texts/exchange.h"

namespace {

// Gives both files the same five people, three marriages and one source, so a plain append finds a
// partner for everything. A test then brings in just the difference it is about. The counts 5 and
// 3 that recur below come from here.
struct AppendTest : KeptFamily<MergeTest> {
    // Three generations, and two siblings whose parents nobody knows. Answers the father's family.
    static RecordNo MakeFamily(FamilyFile& in) {
        const RecordNo father = Person(in, u"John Smith", u"3 Mar 1900"),
                       mother = Person(in, u"Mary Jones", u"1902", SexFemale);
        Family(in, Person(in, u"Walter Smith", u"1870"), 0, {father});
        Family(in, 0, 0, {mother, Person(in, u"Ivor Jones", u"4 Apr 1904")});
        const RecordNo family = Family(in, father, mother, {Person(in, u"Ann Smith", u"1925", SexFemale)});
        Cite_Add(in, IndRef(father), IND_DEATH_CAUSE, {Source(in, u"Abel"), {}, u"p. 1", {}});
        Set(in, IndRef(father), IND_DEATH_CAUSE, u"Age");
        Set(in, MrgRef(family), MRG_DATE_0, u"1924");
        Cite_Add(in, MrgRef(family), MRG_DATE_0, {Cite_ListSources(in)[0], {}, u"p. 2", {}});
        Note_Set(in, IndRef(father), u"A smith.");
        return family;
    }
    static RecordNo Source(FamilyFile& in, std::u16string author) {
        MasterSource fields;
        fields.title = u"Register", fields.author = std::move(author);
        return Cite_NewSourceWithFields(in, fields);
    }
    // Takes the first and third column of each row. Headings have nothing in the third, so they
    // end in a bar; a further remark on the same person has nothing in the first, so it begins
    // with one.
    static std::string Lines(const MergeReport& report) {
        std::u16string text;
        for (std::size_t row = 0; row < report.Count(); ++row)
            text += report.Cell(row, 0) + u'|' + report.Cell(row, 2) + u'\n';
        return ToUtf8(text);
    }
    const RecordNo family = MakeFamily(*file), others_family = MakeFamily(*other);
    // Members are initialised in the order of their declaration, and these two read family and
    // others_family, so they must stay below them.
    const RecordNo father = Rec_GetHusband(*file, family),
                   others_father = Rec_GetHusband(*other, others_family);
};

TEST_F(AppendTest, ACopyMeltsAwayWithoutAQuestion) {
    // Append_File gets a path here, so the test lets go of its own handle first. Comparing the
    // bytes afterwards shows that appending doesn't write to the added file.
    Db_Close(other);
    const auto bytes = File_ReadAll(other_path);
    EXPECT_EQ(Append_File(*file, other_path, user), AppendOutcome::Merged);
    EXPECT_EQ(File_ReadAll(other_path), bytes);
    EXPECT_EQ(user.asked, 0);
    EXPECT_EQ(Ind_GetCount(*file), 5u);
    EXPECT_EQ(CountMarriages(), 3);
    EXPECT_EQ(Cite_ListSources(*file).size(), 2u);  // with the one that names the other file
    EXPECT_EQ(Note_Get(*file, IndRef(father)), u"A smith.");
    // One is the p. 2 that both files share and that is kept once, the other names the added file.
    EXPECT_EQ(Cite_Count(*file, MrgRef(family), MRG_DATE_0), 2);
    EXPECT_EQ(Rec_GetParentLinks(*file, Rec_GetChild(*file, family, 1)),
              (std::vector<ParentLink>{{family, {}, {}}}));
}

// Two people work on one family: each time the cousin gets a copy, goes on, and gives it back.
TEST_F(AppendTest, ACopyThatComesBackMakesNobodyDouble) {
    for (int i = 0; i < 3; ++i) Person(*file, u"John Smith");  // namesakes of whom nothing is known
    Set(Rec_GetWife(*file, family), IND_DATE_0, u"4 Apr 1902");
    const RecordNo daughter = Rec_GetChild(*file, family, 1);
    std::u16string note = u"A smith.";
    for (const char16_t* born : {u"5 May 1903", u"6 Jun 1899", u"7 Jul 1903"}) {
        Db_Close(other);
        File_Delete(other_path);
        other = Db_Create(other_path);
        Db_CopyEverybody(*file, *other);
        // father and daughter are numbers from *file used on *other, which works as long as
        // Db_CopyEverybody keeps record numbers.
        Set(*other, IndRef(father), IND_DATE_0, born);
        Set(*other, IndRef(daughter), IND_NAME, u"Anna Sophia Smith-Jones");
        note += u"\r\nBorn ", note += born;
        Note_Set(*other, IndRef(father), note);
        user.asked = 0;
        Append();
        EXPECT_EQ(user.asked, 5);
        EXPECT_EQ(Ind_GetCount(*file), 8u);
        EXPECT_EQ(CountMarriages(), 3);
        // Still two after three rounds: the source that names the other file is made in the first
        // and found again in the next ones, and the name is cited from it once, not three times.
        EXPECT_EQ(Cite_ListSources(*file).size(), 2u);
        EXPECT_EQ(Cite_Count(*file, IndRef(father), IND_NAME), 1);
        EXPECT_EQ(Note_Get(*file, IndRef(father)), note);
    }
}

TEST_F(AppendTest, AnotherBirthplaceIsAskedAboutAndReported) {
    Set(*other, IndRef(others_father), IND_LINE_0, u"Leeds");
    Set(father, IND_LINE_0, u"York");
    Rec_AddChild(*other, Person(*other, u"Tom Smith", u"1927"), {others_family, {}, {}});
    std::string before, after;
    std::array<std::u16string, 2> details;
    user.before = [&](MergeJob& job) {
        const MergeReport report(job, false);
        before = Lines(report);
        for (std::size_t row = 0; row < report.Count(); ++row)
            if (report.Cell(row, 2) == u"Birth") details = report.Details(row);
    };
    user.after = [&](MergeJob& job) { after = Lines(MergeReport(job, true)); };
    Append();
    EXPECT_EQ(user.asked, 1);
    // Both places are kept: the file's own stays first and the added one becomes the second entry,
    // at index 1.
    EXPECT_EQ(Get(father, IND_LINE_0) + Get(father, IND_LINE_0, 1), "YorkLeeds");
    EXPECT_EQ(Rec_GetParentLinks(*file, Rec_GetChild(*file, family, 2)),
              (std::vector<ParentLink>{{family, {}, {}}}));
    for (const char* line :
         {"John Smith|Birth\n|Different numbers of children", "Tom Smith|Added", "Ann Smith|Will be"})
        EXPECT_NE(before.find(line), before.npos) << before;
    for (const char* line :
         {"John Smith|Merged by you", "Ann Smith|Merged by the program", "Register|Merged"})
        EXPECT_NE(after.find(line), after.npos) << after;
    // Index 0 is the person from the added file and 1 the one from the user's file, as with left
    // and right in the sheets.
    EXPECT_TRUE(details[0].ends_with(u"Leeds") && details[1].ends_with(u"York"));
}

// A pair for each section: sure and doubtful ones, more than two alike, too little known, relatives in
// conflict, people and sources of one file alone.
TEST_F(AppendTest, TheReportsTellOfEverybody) {
    // Both passes build mostly the same names, and added switches what differs: Al Twin's
    // birthplace, Cy Apart's birth date, the wives and note of Di Clash, the author of the source
    // Twice.
    for (FamilyFile* in : {&*file, &*other}) {
        const bool added = in == &*other;
        const RecordNo twin = Person(*in, u"Al Twin", u"1 Jan 1800");
        Set(*in, IndRef(twin), IND_LINE_0, added ? u"York" : u"Leeds");
        Family(*in, Person(*in, u"Abe Twin", u"1770"), Person(*in, u"Bea Hill", u"1771", SexFemale), {twin});
        Person(*in, u"Cy Apart", added ? u"1801" : u"Abt 1800");
        Person(*in, u"Ed Unknown");
        // Hal Weak and Ira Parent both lack a date in the added file. Ira has a child born in 1865
        // there, from which a birth between 1814 and 1843 is estimated. 1840 fits, so the user is
        // asked about Ira, while Hal counts as alike in too little.
        Person(*in, u"Hal Weak", added ? u"" : u"1840");
        const RecordNo estimated = Person(*in, u"Ira Parent", added ? u"" : u"1840");
        if (added) Family(*in, estimated, 0, {Person(*in, u"Kit Parent", u"1865")});
        const RecordNo other_wives = Person(*in, u"Jo Conflict", u"1850");
        // Jo has one marriage with two children and no wife here, but two childless marriages in
        // the user's file. That is conflict enough for the pair to be left alone without a
        // question.
        if (added) Family(*in, other_wives, 0, {Person(*in, u"Lea Conflict"), Person(*in, u"Max Conflict")});
        for (const char16_t* wife : {u"Nan Hill", u"Pia Ross"})
            if (!added) Family(*in, other_wives, Person(*in, wife, {}, SexFemale));
        // added counts as 1 or 0, so the added file gets two of Bo Triple and the user's file one.
        // One of the two is asked about and the other arrives as new.
        for (int i = 0; i <= added; ++i) Person(*in, u"Bo Triple", u"1810");
        const RecordNo father = Person(*in, u"Di Clash", u"1820");
        Family(*in, father, Person(*in, added ? u"Ina Voss" : u"Eva Moe", {}, SexFemale));
        Family(*in, father, Person(*in, added ? u"Una Lind" : u"Ada Ek", {}, SexFemale));
        Person(*in, added ? u"Flo New" : u"Gus Old", u"1830");
        for (const char16_t* title : {u"Twice", added ? u"Theirs" : u"Ours"})
            Cite_Add(
                *in, IndRef(father), IND_NAME,
                {.source = Cite_NewSourceWithFields(*in, {.title = title, .author = added ? u"A" : u"B"})});
        Note_Set(*in, IndRef(father), added ? u"Theirs." : u"Ours.");
    }
    std::string before, after, sheets;
    user.before = [&](MergeJob& job) { before = Lines(MergeReport(job, false)); };
    user.after = [&](MergeJob& job) { after = Lines(MergeReport(job, true)); };
    user.decide = [&](PairReview& review) {
        const MergeSheet& sheet = review.sheet();
        for (const auto* rows : {&sheet.overview, &sheet.differences})
            for (const MergeRow& row : *rows)
                sheets += ToUtf8(row.caption + u'|' + row.left + u'|' + row.right) +
                          (row.highlight ? " !" : "") + "\n";
        sheets += "\n";
        // Cy Apart is the one pair refused, to fill the section of those kept apart. Returning
        // nullopt goes on to the next pair, whereas a ReviewEnd breaks off the review.
        if (sheet.overview[0].left == u"Cy Apart")
            review.KeepApart();
        else
            review.Merge();
        return std::nullopt;
    };
    // With this switch off no source is made for the added file, so the titles below are those of
    // the two families alone. It goes on again right after, since other tests here count that
    // source.
    Ini_PutBool(Db_IniSection(), "CMVAddSources", false);
    Append();
    Ini_PutBool(Db_IniSection(), "CMVAddSources", true);
    std::u16string sources;
    for (const RecordNo source : Cite_ListSources(*file))
        sources += Cite_GetSourceTitle(*file, source) + u' ';
    EXPECT_EQ(ToUtf8(sources), "Ours Register Theirs Twice ");
    // Compared to the last character, so a change of wording or order shows here. Six people are
    // to be asked about: Cy, Di, Ira, Bo, Al and Ed.
    EXPECT_EQ(before, R"(The added file compared with your family file|
Individual 1 and Source 1 come from the added file, Individual 2 and Source 2 from yours.|
|
Sources of one title that differ|
You will be asked about each pair.|
|
Twice|Author
|
New sources|
|
Theirs|Added as new
|
Sources that were in your family file|
|
Ours|Only in your family file
|
Sources that are the same|
They will be merged without a question.|
|
Register|Will be merged
|
People who may be the same|
You will be asked about each pair.|
|
Cy Apart|Birth
Di Clash|Not all marriages match exactly.
Ira Parent|Birth
|Different numbers of marriages.
|Different numbers of children.
Bo Triple|Too little is known to compare them.
Al Twin|Birth
Ed Unknown|Too little is known to compare them.
|
New people|
Nobody in your family file seems to match them.|
|
Lea Conflict|Added as new
Max Conflict|Added as new
Una Lind|Added as new
Flo New|Added as new
Kit Parent|Added as new
Bo Triple|Added as new
Ina Voss|Added as new
|
People who were in your family file|
Nobody in the added file seems to match them.|
|
Ada Ek|Only in your family file
Nan Hill|Only in your family file
Eva Moe|Only in your family file
Gus Old|Only in your family file
Pia Ross|Only in your family file
|
People who are the same|
They will be merged without a question. Nothing is lost by that.|
|
Bea Hill|Will be merged
Ivor Jones|Will be merged
Mary Jones|Will be merged
Ann Smith|Will be merged
John Smith|Will be merged
Walter Smith|Will be merged
Abe Twin|Will be merged
|
People who are alike in too little|
They are not merged. If two of them are the same, use Merge Specific Individuals afterwards.|
|
Hal Weak|Birth
|
People whose relatives don't fit|
They are not merged. If two of them are the same, use Merge Specific Individuals afterwards.|
|
Jo Conflict|Their marriages speak against it.
|Different numbers of marriages.
|Different numbers of children.
)");
    // One sheet for the source and one for each of the six people, in the order of the questions,
    // which isn't that of the report. Di Clash has equal dates and is asked about because of the
    // wives, as the last line of that sheet says.
    EXPECT_EQ(sheets, R"(Title|Twice|Twice
Family file|other.vkw|test.vkw
Author|A|B

Name|Cy Apart|Cy Apart !
Birth date|1801|Abt 1800
Spouse|(empty)|(empty)
Parents|(empty)|(empty)
|(empty)|(empty)
Family file|other.vkw|test.vkw
Birth|1801|Abt 1800

Name|Ira Parent|Ira Parent !
Birth date|< Est 1814 - 1843 >|1840
Spouse|(empty)|(empty)
Parents|(empty)|(empty)
|(empty)|(empty)
Family file|other.vkw|test.vkw
Birth|< Est 1814 - 1843 >|1840

Name|Ed Unknown|Ed Unknown !
Birth date|(empty)|(empty)
Spouse|(empty)|(empty)
Parents|(empty)|(empty)
|(empty)|(empty)
Family file|other.vkw|test.vkw
Nothing differs, but the name or the day of birth is missing, so they could be two people.||

Name|Di Clash|Di Clash !
Birth date|1820|1820
Spouse|Ina Voss|Eva Moe
Parents|(empty)|(empty)
|(empty)|(empty)
Family file|other.vkw|test.vkw
Other marriage|Una Lind|Ada Ek
Relatives of these two people do not match exactly. Please compare them first.||

Name|Bo Triple|Bo Triple !
Birth date|1810|1810
Spouse|(empty)|(empty)
Parents|(empty)|(empty)
|(empty)|(empty)
Family file|other.vkw|test.vkw
Nothing differs, but the name or the day of birth is missing, so they could be two people.||

Name|Al Twin|Al Twin !
Birth date|January 1, 1800|January 1, 1800
Spouse|(empty)|(empty)
Parents|Abe Twin|Abe Twin
|Bea Hill|Bea Hill
Family file|other.vkw|test.vkw
Birth|January 1, 1800, York|January 1, 1800, Leeds

)");
    // The six doubtful people have moved: Ira, Bo, Al and Ed to those merged by the user, Di to
    // those who need a look because two notes were joined, and Cy to those kept apart. The new,
    // weak and conflicting people are listed as before.
    EXPECT_EQ(after, R"(The added file compared with your family file|
Individual 1 and Source 1 come from the added file, Individual 2 and Source 2 from yours.|
|
New sources|
|
Theirs|Added as new
|
Sources that were in your family file|
|
Ours|Only in your family file
|
Sources that were merged without a question|
|
Register|Merged by the program
|
Sources that you merged|
|
Twice|Merged by you
|
New people|
Nobody in your family file seems to match them.|
|
Lea Conflict|Added as new
Max Conflict|Added as new
Una Lind|Added as new
Flo New|Added as new
Kit Parent|Added as new
Bo Triple|Added as new
Ina Voss|Added as new
|
People who were in your family file|
Nobody in the added file seems to match them.|
|
Ada Ek|Only in your family file
Nan Hill|Only in your family file
Eva Moe|Only in your family file
Gus Old|Only in your family file
Pia Ross|Only in your family file
|
People who were merged without a question|
|
Bea Hill|Merged by the program
Ivor Jones|Merged by the program
Mary Jones|Merged by the program
Ann Smith|Merged by the program
John Smith|Merged by the program
Walter Smith|Merged by the program
Abe Twin|Merged by the program
|
People whom you merged|
|
Ira Parent|Merged by you
Bo Triple|Merged by you
Al Twin|Merged by you
Ed Unknown|Merged by you
|
People whom you merged, and who need a look|
Please look at their notes, scrapbooks or parents.|
|
Di Clash|Merged by you
|Their notes were put together.
|
People who are alike in too little|
They are not merged. If two of them are the same, use Merge Specific Individuals afterwards.|
|
Hal Weak|Birth
|
People whose relatives don't fit|
They are not merged. If two of them are the same, use Merge Specific Individuals afterwards.|
|
Jo Conflict|Their marriages speak against it.
|Different numbers of marriages.
|Different numbers of children.
|
People who were kept apart|
|
Cy Apart|Kept apart
)");
}

TEST_F(AppendTest, MergingAParentMakesTheRelativesSure) {
    Ind_SetName(*other, others_father, IND_NAME, Name_SetText(u"J. Smith"));
    std::vector<std::u16string> asked;
    user.decide = [&](PairReview& review) {
        asked.push_back(review.sheet().overview[0].right);
        // The comma drops what Merge answers and returns nullopt, so the review goes on. Other
        // hooks below use the same form.
        return review.Merge(), std::nullopt;
    };
    Append();
    // He is asked about first, and then his wife, daughter and father need no question any more.
    EXPECT_EQ(asked, std::vector<std::u16string>{u"John Smith"});
    EXPECT_EQ(Ind_GetCount(*file), 5u);
    EXPECT_EQ(CountMarriages(), 3);
}

TEST_F(AppendTest, TheChosenAuthorStaysAndEveryCitationNamesTheSurvivor) {
    MasterSource fields = Cite_ReadSource(*other, Cite_ListSources(*other)[0]);
    fields.author = u"Baker";
    Cite_WriteSource(*other, Cite_ListSources(*other)[0], fields);
    const RecordNo own = Cite_ListSources(*file)[0];
    user.decide = [](PairReview& review) {
        // Left is the added file, so its author Baker wins over Abel, while the record number own
        // stays the valid one. at(0) would throw if the sheet listed no difference.
        review.sheet().differences.at(0).keep_left = true;
        return review.Merge(), std::nullopt;
    };
    Append();
    EXPECT_EQ(Cite_ReadSource(*file, own).author, u"Baker");
    // Each family cites the source twice, on p. 1 and p. 2. Equal citations of merged people fall
    // together, so 2 remain and not 4.
    EXPECT_EQ(Source_GetUseCount(*file, own), 2u);
    EXPECT_EQ(Cite_Read(*file, IndRef(father), IND_DEATH_CAUSE).at(0).source, own);
}

TEST_F(AppendTest, OnlyTheChosenArriveAndCiteTheirFile) {
    user.chosen = {{others_father, Rec_GetFather(*other, others_father, true)}};
    user.choice = AppendChoice::AppendOnly;
    const RecordNo first = Ind_GetTableSize(*file);
    EXPECT_EQ(Append(), AppendOutcome::Appended);
    EXPECT_EQ(Ind_GetCount(*file), 7u);
    // The cause of death brings its own citation along and the one naming the file comes after it,
    // hence back() and not at(0).
    for (const FIELDCODE code : {IND_NAME, IND_DATE_0, IND_DEATH_CAUSE})
        EXPECT_EQ(Cite_GetSourceTitle(*file, Cite_Read(*file, IndRef(first), code).back().source),
                  u"other.vkw");
    EXPECT_EQ(Note_Get(*file, IndRef(first)), u"[other.vkw]\r\n\r\nA smith.");
    EXPECT_EQ(Ind_GetImportStatus(*file, first), ImportAppended);
    EXPECT_EQ(Cite_Count(*file, IndRef(father), IND_NAME), 0);
}

TEST_F(AppendTest, WithNobodyChosenOnlySourcesAreMatched) {
    Person(*file, u"Zeno Twin", u"1800"), Person(*file, u"Zeno Twin", u"1800");
    // An empty choice is not the same as none: left unset, everybody comes, while this brings
    // nobody. The two equal Zeno Twins are duplicates within the user's own file, which an append
    // must not merge, so 5 and 2 make 7.
    user.chosen.emplace();
    Append();
    EXPECT_EQ(Ind_GetCount(*file), 7u);
    EXPECT_EQ(Ind_GetImportStatus(*file, father), ImportEarlier);
    EXPECT_EQ(Cite_ListSources(*file).size(), 1u);
}

TEST_F(AppendTest, AContributionGetsIdentifiersAndKeepsItsSecrets) {
    Set(*other, IndRef(others_father), IND_DATE_0, u"Private");
    Note_Set(*other, IndRef(others_father), std::u16string(64000, u'x'));
    // The last text is cut at each ~: the second piece is the author Eve Ross, the sixth the page
    // p. 9 and the seventh the text Sent 1998. The contribution is handed over by pointer and must
    // live until Append_File returns.
    const Contribution contribution{12, 3, u"Eve Ross~Kent", u"Tree 3~Eve Ross~~~~p. 9~Sent 1998"};
    user.chosen = {{others_father}};
    user.choice = AppendChoice::AppendOnly;
    const RecordNo first = Ind_GetTableSize(*file);
    Append_File(*file, {*other, u"Archive 3", &contribution}, user);
    // 12 and 3 are padded to four digits and the person's record number to eight. The seven zeros
    // written out here fit a number of one digit only.
    EXPECT_EQ(IndId_Get(*file, first, 1).text, "0012-0003-0000000" + std::to_string(others_father));
    const Citation citation = Cite_Read(*file, IndRef(first), IND_NAME).at(0);
    EXPECT_EQ(Cite_ReadSource(*file, citation.source).author + citation.page + citation.text,
              u"Eve Rossp. 9Sent 1998");
    // The birth date was set to Private above, and such a field gets no citation of the
    // contribution.
    EXPECT_EQ(Cite_Count(*file, IndRef(first), IND_DATE_0), 0);
    EXPECT_EQ(Note_Get(*file, IndRef(first)), std::u16string(64000, u'x'));
}

TEST_F(AppendTest, TheFileStaysAsItWasUntilTheUserDecidesAndThenKeepsEachPair) {
    Set(*other, IndRef(others_father), IND_LINE_0, u"Leeds");
    Note_Set(*other, IndRef(others_father), u"A tailor.");
    Cache_Commit(*file);
    const auto as_before = [&] {
        EXPECT_EQ(Ind_GetCount(*file), 5u);
        EXPECT_EQ(Note_Get(*file, IndRef(father)), u"A smith.");
        EXPECT_EQ(Cite_ListSources(*file).size(), 1u);
        EXPECT_FALSE(Cache_IsHeld(*file));
    };
    user.choice = AppendChoice::Cancel;
    user.before = [&](MergeJob&) { AfterAKill(as_before); };
    EXPECT_EQ(Append(), AppendOutcome::Cancelled);
    as_before();

    // The session ends while the dialog is open. Notes of the other family mustn't stay in the file.
    const auto stored = [&] {
        // Collects the names of the stored object streams that aren't empty. Equal sets before and
        // after mean that no note of the added family was left behind.
        std::set<std::u16string> names;
        for (const CompoundElement& element : file->storage->Elements())
            if (element.size && ObjStore_ParseStreamName(element.name)) names.insert(element.name);
        return names;
    };
    const std::set<std::u16string> own_notes = stored();
    user.before = [](MergeJob&) { ErrorLongJmp(ErrorCancelled); };
    EXPECT_EQ(Append(), AppendOutcome::Cancelled);
    // Without this commit a leftover could still sit in the cache and escape the look into the
    // storage.
    Cache_Commit(*file);
    EXPECT_EQ(stored(), own_notes);

    user.choice = AppendChoice::Merge;
    user.before = [](MergeJob&) {};
    const auto with_both_notes = [&] {
        EXPECT_EQ(Ind_GetCount(*file), 5u);
        EXPECT_EQ(Note_Get(*file, IndRef(father)), u"A smith.\r\n\r\n[other.vkw]\r\n\r\nA tailor.");
    };
    // The return type must be written out, as the body has no return statement and would otherwise
    // give void.
    user.decide = [&](PairReview& review) -> std::optional<ReviewEnd> {
        // The sure pairs are merged by now and the two fathers still stand side by side, which
        // makes 5 and 1.
        AfterAKill([&] { EXPECT_EQ(Ind_GetCount(*file), 6u); });
        review.Merge();
        AfterAKill(with_both_notes);
        ErrorLongJmp(ErrorCancelled);  // as when the session ends
    };
    // The jump came after the pair had been merged, so the outcome is Merged. Ending the review
    // with ReviewEnd::Cancelled, as below, gives GivenUp.
    EXPECT_EQ(Append(), AppendOutcome::Merged);
    with_both_notes();

    user.decide = [](PairReview&) { return ReviewEnd::Cancelled; };
    EXPECT_EQ(Append(), AppendOutcome::GivenUp);
}

// Whoever merges his duplicates decides for hours.
TEST_F(AppendTest, EachMergedPairIsOnTheDisk) {
    // Three doubtful pairs, six more people, so before is 11. The first run stops after two pairs
    // and leaves 9, the second merges the third and leaves 8.
    for (const char16_t* surname : {u"Abel", u"Baker", u"Cole"})
        for (const char16_t* given : {u"Tom ", u"T. "})
            Person(*file, given + std::u16string(surname), u"1850");
    const RecordNo twin = Source(*file, u"Baker");
    Cite_Add(*file, IndRef(father), IND_NAME, {twin, {}, u"p. 3", {}});
    Cache_Commit(*file);
    const std::uint32_t before = Ind_GetCount(*file);
    std::uint32_t merged = 0;
    // Sources are handled as well as people, but only people are counted. Both runs share merged:
    // it stops the first at 2 and reaches 3 in the second, which therefore runs to its end.
    const auto merge = [&](PairReview& review) -> std::optional<ReviewEnd> {
        if (review.subject() == PairReview::Sources) {
            review.Merge();
            AfterAKill([&] {
                EXPECT_EQ(Cite_ListSources(*file).size(), 1u);
                // The citation was made with twin and must now name the source that survived.
                EXPECT_NE(Cite_Read(*file, IndRef(father), IND_NAME).at(0).source, twin);
            });
            return std::nullopt;
        }
        merged += review.Merge();
        AfterAKill([&] { EXPECT_EQ(Ind_GetCount(*file), before - merged); });
        if (merged == 2) return ReviewEnd::Cancelled;
        return std::nullopt;
    };
    user.decide = merge;
    EXPECT_EQ(Merge_Duplicates(*file, user), AppendOutcome::GivenUp);
    EXPECT_EQ(Ind_GetCount(*file), before - 2);
    EXPECT_EQ(Merge_Duplicates(*file, user), AppendOutcome::Merged);
    EXPECT_EQ(Ind_GetCount(*file), before - 3);
    user.choice = AppendChoice::Cancel;
    EXPECT_EQ(Merge_Duplicates(*file, user), AppendOutcome::Cancelled);
}

// Who has decided about pairs doesn't lose that by one press of a button.
TEST_F(AppendTest, StopAsksBeforeItGivesUpWhatWasDecided) {
    keeps = false;
    for (const char16_t* surname : {u"Abel", u"Baker", u"Cole"})
        for (const char16_t* given : {u"Tom ", u"T. "})
            Person(*file, given + std::u16string(surname), u"1850");
    // Merges one pair and then reports a stop. Three small functions stand in for the window and
    // the times are set to 0, so that the update in user.after reaches it without a wait.
    user.decide = [](PairReview& review) {
        review.Merge();
        WaitBox_SetTimes(0);
        WaitBox_SetWindow({.show = [](int, int) { return true; }, .close = [] {}, .pump = [] {}});
        return ReviewEnd::Stopped;
    };
    user.after = [](MergeJob&) {
        const WaitBoxScope busy(Text::Adding);
        WaitBox_Update();
    };
    // Each round uses up one pair, so three surnames leave one for the second round. Refusing to
    // give up keeps the merged pair and ends as Merged; agreeing ends as GivenUp.
    for (const bool gives_up : {false, true}) {
        user.gives_up = gives_up;
        EXPECT_EQ(Merge_Duplicates(*file, user), gives_up ? AppendOutcome::GivenUp : AppendOutcome::Merged);
        WaitBox_SetWindow({});
        EXPECT_GT(std::exchange(user.asked_to_stop, 0), 0);
    }
    WaitBox_ResetTimes();
}

// Else the caller would throw away the copy that leads back before the merge.
TEST_F(AppendTest, WhoGivesUpOnAFullDiskHasMergedWhatWasMerged) {
    for (const char16_t* surname : {u"Abel", u"Baker"})
        for (const char16_t* given : {u"Tom ", u"T. "})
            Person(*file, given + std::u16string(surname), u"1850");
    Cache_Commit(*file);
    const std::uint32_t before = Ind_GetCount(*file);
    std::optional<FullDisk> full;
    user.decide = [&](PairReview& review) -> std::optional<ReviewEnd> {
        // The disk fills up right after a pair of people is merged, so that this pair is done and
        // what comes after meets the full disk.
        if (review.subject() == PairReview::People && review.Merge()) full.emplace(1);
        return std::nullopt;
    };
    EXPECT_EQ(Merge_Duplicates(*file, user), AppendOutcome::Merged);
    // Space must be back before the commit, which has to write.
    full.reset();
    Cache_Commit(*file);
    EXPECT_LT(Ind_GetCount(*file), before);
}

TEST_F(AppendTest, AGedcomFileMeetsTheUsersOwnFactsAndChoices) {
    const FIELDCODE hobby = Field_IndFactByName(*file, u"Hobby");
    const std::string ged = File_TempFile("more.ged");
    std::ofstream(ged) << "0 HEAD\n0 @I@ INDI\n1 NAME Tom_B /Ross/\n1 OCCU Chess\n0 TRLR\n";
    user.choice = AppendChoice::AppendOnly;
    const auto append = [&](const GedAskImport& ask) {
        return Append_Import(
            *file, ged, [&](FamilyFile& into) { Ged_ImportForAppend(into, *file, ged, ask); }, user);
    };
    const RecordNo first = Ind_GetTableSize(*file);
    append([](FamilyFile& into, const GedImporter& import, GedImportOptions& options) {
        options.drop_underscores = true;
        // emplace starts an empty list, then each tag gets a target: fixed tags their own field,
        // the others Hobby, which is how OCCU ends up there. The fact is looked up in into, the
        // file being filled, as its codes may differ from those of *file.
        for (options.facts.emplace(); const GedTag tag : import.Tags().Items())
            options.facts->Add(Ged_IsFixedFactTag(tag) ? Ged_TagToField(tag)
                                                       : Field_IndFactByLabel(into, u"Hobby", FactDate),
                               tag);
        return true;
    });
    EXPECT_EQ(Get(first, IND_NAME) + Get(first, Field_FactPart(hobby, FactText)), "Tom B RossChess");
    EXPECT_EQ(append([](FamilyFile&, const GedImporter&, GedImportOptions& options) {
                  // The choice made in the first import is remembered and offered again. Answering
                  // false cancels, and the temporary file must be gone then too.
                  EXPECT_TRUE(options.drop_underscores);
                  return false;
              }),
              AppendOutcome::Cancelled);
    EXPECT_FALSE(File_Exists(File_TempFile("TEMP.VKW")));
}

TEST_F(AppendTest, AnImportNeedsSomebodyAndMayGoStraightIntoTheFile) {
    const RecordNo people = Ind_GetCount(*file);
    const auto nobody = [](FamilyFile&) {};
    EXPECT_EQ(ErrorOf([&] { Append_Import(*file, "x.ged", nobody, user); }), ErrorNobodyToImport);
    // Remembers which file the import was asked to fill. It is only compared and never followed,
    // because a temporary file may be gone by then.
    FamilyFile* filled = nullptr;
    const auto one = [&](FamilyFile& into) { filled = &into, Person(into, u"Al New"); };
    user.choice = AppendChoice::AppendOnly;
    for (const bool by_copy : {true, false}) {
        Ini_PutBool(Db_IniSection(), "ImportUseTempFile", by_copy);
        EXPECT_EQ(Append_Import(*file, "x.ged", one, user), AppendOutcome::Appended);
        EXPECT_EQ(filled == file.get(), !by_copy);
    }
    Ini_PutBool(Db_IniSection(), "ImportUseTempFile", true);
    EXPECT_EQ(Ind_GetCount(*file), people + 2);
}

// ---- nothing is lost ----

// Every value of the file, with the name of whom it is about.
std::set<std::string> AllValues(const FamilyFile& file) {
    // Entries carry people's names, as record numbers differ between the files. The set folds what
    // both files know into one entry, so it tells what is known and not how often.
    std::set<std::string> values;
    const auto name_of = [&](RecordNo n) { return n ? ToUtf8(Ind_GetName(file, n).text) : ""; };
    const auto add_record = [&](RecordRef record, const std::string& who) {
        const auto add = [&](const std::string& what, const std::u16string& value) {
            if (!value.empty()) values.insert(who + "|" + what + "|" + ToUtf8(value));
        };
        for (const auto& [code, count] : Field_ListFacts(file, record))
            for (int k = 0; k < count; ++k) {
                const FactContent fact = Merge_ReadFact(file, record, code, k);
                const std::string label = ToUtf8(Field_GetLabel(&file, code));
                add(label, DateToString(&file, fact.date) + fact.text);
                for (const Citation& citation : Cite_Read(file, record, code, k))
                    add(label + ToUtf8(fact.text) + ToUtf8(Cite_GetSourceTitle(file, citation.source)),
                        citation.page);
            }
        // Marriages are asked for MRG_REF_NUM alone and people for the other codes: the comparison
        // is true when both sides agree.
        for (const FIELDCODE code : {IND_CITY, IND_MEDICAL, IND_TITLE, IND_AKA, IND_REF_NUM, MRG_REF_NUM})
            if (record.marriage == (code == MRG_REF_NUM)) add("field", Rec_GetFieldText(file, record, code));
        const std::u16string note = Note_Get(file, record);
        // Merged notes may be joined and get headings, so whole texts would not match. Just the
        // marks, # and one letter, are looked for, wherever they stand.
        for (std::size_t at = note.find(u'#'); at != note.npos; at = note.find(u'#', at + 1))
            add("note", note.substr(at, 2));
    };
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
        if (!Ind_IsInUse(file, n)) continue;
        add_record(IndRef(n), name_of(n));
        for (const RecordNo marriage : Rec_GetMarriages(file, n))
            add_record(MrgRef(marriage), name_of(n) + "+" + name_of(Rec_GetSpouse(file, n, marriage)));
        for (const RecordNo parent : {Rec_GetNaturalFather(file, n), Rec_GetNaturalMother(file, n)})
            if (parent) values.insert(name_of(n) + " child of " + name_of(parent));
    }
    return values;
}

// The same thirty people, of whom each file knows other things.
void FillAtRandom(FamilyFile& file, std::mt19937& random) {
    // The caller hands one generator to both files in turn, so the second gets other draws than
    // the first, and a seed repeats the whole run.
    const auto one_in = [&](unsigned n) { return random() % n == 0; };
    const auto word = [&](FIELDCODE code) {
        // Only three values for each code, so the files sometimes agree and sometimes differ.
        // Facts use code 0 throughout, because the code of Hobby need not be the same in both
        // files.
        return ToUtf16("v" + std::to_string(code) + "x" + std::to_string(random() % 3));
    };
    const RecordNo source = AppendTest::Source(file, u"");
    const auto fill = [&](RecordRef record, std::vector<FIELDCODE> facts, std::vector<FIELDCODE> fields) {
        // A draw comes before each entry: with 5 in 6 a fact stays empty, and further entries
        // follow without gaps, as k grows by one.
        for (const FIELDCODE fact : facts)
            for (int k = 0; one_in(6); ++k) {
                Fact_SetLineText(file, record, fact, k, word(0));
                if (one_in(2)) Cite_Add(file, record, fact, {source, {}, word(0), {}}, k);
            }
        Fact_Sort(file, record);
        for (const FIELDCODE field : fields)
            if (one_in(8)) MergeTest::Set(file, record, field, word(field));
        if (one_in(3))
            Note_Set(file, record, std::u16string{u'#', static_cast<char16_t>(u'a' + random() % 3)});
    };
    // In about half the files another fact is defined first, so that Hobby can have a different
    // code in each and must still be matched.
    if (one_in(2)) Field_IndFactByName(file, u"Shifts the numbers");
    const FIELDCODE hobby = Field_IndFactByName(file, u"Hobby");
    std::vector<RecordNo> people;
    for (int i = 0; i < 30; ++i) {
        // Letters, with an x behind them from the 27th person on, and years 11 apart keep the
        // thirty people distinct: i = 27 gives Al Namebx, born 1797.
        people.push_back(MergeTest::Person(
            file, ToUtf16("Al Name" + std::string(1, 'a' + i % 26) + std::string(i / 26, 'x')),
            ToUtf16(std::to_string(1500 + 11 * i)), i % 2 ? SexFemale : SexMale));
        fill(IndRef(people.back()), {IND_DATE_0, IND_DATE_1, IND_DATE_4, hobby},
             {IND_CITY, IND_MEDICAL, IND_TITLE, IND_AKA, IND_REF_NUM});
    }
    // Couple i and i + 1 has 2i + 2 to 2i + 5 as children: 0 and 1 have 2 to 5, and 12 and 13 have
    // 26 to 29. Nobody is a child twice. Children and families left out at random make one file
    // know relatives that the other doesn't.
    for (std::size_t i = 0; 2 * i + 5 < people.size(); i += 2) {
        std::vector<RecordNo> children;
        for (std::size_t child = 2 * i + 2; child < 2 * i + 6; ++child)
            if (!one_in(5)) children.push_back(people[child]);
        if (!one_in(6))
            fill(MrgRef(MergeTest::Family(file, people[i], people[i + 1], children)),
                 {MRG_DATE_0, MRG_DATE_2}, {MRG_REF_NUM});
    }
}

TEST_F(MergeTest, EveryValueOfBothFilesIsKeptOrWasGivenUp) {
    for (unsigned seed = 1; seed <= 15; ++seed) {
        for (auto [one, at] : {std::pair(&file, path), {&other, other_path}}) {
            Db_Close(*one);
            File_Delete(at);
            *one = Db_Create(at);
        }
        std::mt19937 random(seed);
        FillAtRandom(*file, random);
        FillAtRandom(*other, random);
        std::set<std::string> expected = AllValues(*file);
        expected.merge(AllValues(*other));
        std::set<std::string> given_up;
        user.decide = [&](PairReview& review) {
            if (random() % 8 == 0) return review.KeepApart(), std::nullopt;
            for (MergeRow& row : review.sheet().differences) {
                // Only a choice between two values gives one up, so whatever else is missing
                // afterwards counts as lost.
                if (row.kind != MergeRow::Choice) continue;
                if (random() % 3 == 0) row.keep_left = !row.keep_left;
                // The side that isn't kept is given up: with keep_left it is the value on the
                // right. It is matched by the end of the entry and by the person's name somewhere
                // in it.
                const std::string value = "|field|" + ToUtf8(row.keep_left ? row.right : row.left);
                // A marriage's is known under both its partners.
                for (const std::string& known : expected)
                    if (known.ends_with(value) &&
                        known.find(ToUtf8(review.sheet().overview[0].left)) != known.npos)
                        given_up.insert(known);
            }
            return review.Merge(), std::nullopt;
        };
        ASSERT_EQ(Append(), AppendOutcome::Merged);
        // With no merge at all there would be 60 people. Fewer than 45 means that at least 16 of
        // the 30 pairs were merged, so the test can't pass by keeping everybody apart.
        EXPECT_LT(Ind_GetCount(*file), 45u);
        const std::set<std::string> kept = AllValues(*file);
        for (const std::string& value : expected)
            EXPECT_TRUE(kept.contains(value) || given_up.contains(value)) << "seed " << seed << ": " << value;
        // The framework calls TearDown again after the last seed, so it must bear being run
        // repeatedly and leave both files fit for the Db_Close above.
        TearDown();
    }
}

}  // namespace
