// A week's post on its way through all stages. All that the operator sees and all that the stages write is
// compared with the texts in tests/looks: see support/kept_text.h.

#include "../kept_run.h"

namespace {

// People that every step has something to say about.
constexpr const char* kBerg = R"(0 HEAD
1 SOUR TRIAL
2 VERS 4.2
1 DATE 4 MAR 1999
1 SUBM @S@
1 CHAR UTF-8
0 @S@ SUBM
1 NAME Anna Maria /Berg/
1 ADDR 1 Elm St
2 CONT Back yard
2 CITY Springfield
2 STAE il
2 POST 62701
2 CTRY u.s.
1 PHON 217 555 0100
0 @I1@ INDI
1 NAME Carl /Berg/
1 SEX M
1 BIRT
2 DATE 3 MAY 1800
2 PLAC Hamburg, Germany
1 DEAT
2 DATE 1871
2 PLAC Springfield, Illinois
1 OCCU Smith
2 SOUR @R1@
3 PAGE 7
1 NOTE He walked to Kiel.
1 FAMS @F1@
0 @I2@ INDI
1 NAME Eva /Lind/
1 SEX F
1 BIRT
2 DATE 1805
2 PLAC Uppsala, Sweden
1 BAPL
2 DATE BIC
1 ENDL
2 DATE 4 MAY 1890
1 FAMS @F1@
0 @I3@ INDI
1 NAME Dr. OTTO (Ottel) /berg/
1 SEX M
1 BIRT
2 DATE 1830
2 PLAC Detroit, Michigan
1 FAMC @F1@
1 FAMS @F2@
0 @I4@ INDI
1 NAME Ida /Holm/
1 SEX F
1 BIRT
2 DATE 1822
1 FAMS @F2@
0 @I5@ INDI
1 NAME Max /Berg/
1 SEX M
1 BIRT
2 DATE 1851
1 FAMC @F2@
0 @I6@ INDI
1 NAME Liv /Berg/
1 SEX F
1 EMIG
2 DATE 1 JAN 0900
1 IMMI
2 DATE 3 MAY 2950
1 NOTE Qzxsecret
0 @I7@ INDI
1 NAME Bambi
1 BIRT
2 DATE 1840
1 NOTE What a load of bullshit.
0 @I8@ INDI
1 NAME Grey /Mare/
1 BIRT
2 DATE 1841
0 @F1@ FAM
1 HUSB @I1@
1 WIFE @I2@
1 CHIL @I3@
1 MARR
2 DATE 1828
2 PLAC Chicago, Illinois
0 @F2@ FAM
1 HUSB @I3@
1 WIFE @I4@
1 CHIL @I5@
0 @R1@ SOUR
1 TITL Guild roll
0 TRLR
)";

// The post of one week, with one folder for each kind of submission: whole trees, a tree with a
// stray line, a zip, a damaged family file, an empty folder and files that are no trees. The kept
// texts depend on these names and contents, so a change here changes what the tests below expect.
struct Week : KeptRun {
    Week() {
        Put(post + "a.sub/Berg.GED", kBerg);
        // The same bytes once more, one folder further down.
        Put(post + "a.sub/old/copy.ged", kBerg);
        Put(post + "a.sub/SUBMITTER.INF",
            "a|b|1/2/2000|c|||||||||USA|anna@berg.org|555\r\nThe old bible is with me.");
        Put(post + "b.sub/1.ged", Gedcom("Jim /Jones/"));
        Put(post + "b.sub/2.ged", Gedcom("Joe /Jones/") + "1 what is this\n");
        Put(post + "c.sub/all.zip", "PK");
        Put(post + "d.sub/mine.vkw", "damaged");
        std::filesystem::create_directories(post + "e.sub");
        Put(post + "f.sub/letter.doc", "Dear sirs");
        Put(post + "g.sub/picture.jpg", "JFIF");
        // The same person comes in two folders, but the copy in g.sub has one newline more, so the
        // files are not equal byte for byte.
        for (const char* volume : {"g.sub/late.ged", "h.sub/again.ged"})
            Put(post + volume, Gedcom("Late /Comer/") + (volume[0] == 'g' ? "\n" : ""));
    }
};

// The stages run in their order on one root, each on what the one before has left there, and each
// is compared with its own kept text before the next begins.
TEST_F(Week, FromThePostToTheDisc) {
    Set("AllowOtherFiles", 1);
    op.shows_files = true;
    ASSERT_EQ(Load(), 0) << op.read;
    ExpectSeen("load", root);

    // Each record is noted as IN hands it over, before anything is changed. Only the first is then
    // filled in, with all four comments and a customer. True goes on to the next submission.
    op.edit = [&](RpxEntry& entry) {
        op.Note(RpxSubmitData_ToText(entry.record) + "info: " + entry.info.value_or("(none)"));
        if (entry.record.sequence != 1) return true;
        entry.record.comments = {"first", "second", "third", "fourth"};
        entry.record.customer_number = 1000000;
        entry.record.customer_code = "BER62701";
        return true;
    };
    ASSERT_EQ(Enter(), 0) << op.read;
    ExpectSeen("in", root);

    op.list = home + "trees.lst";
    // The list mixes forms of a line: one starting with "#", one with "; " and a blank before its
    // CRLF, relative and absolute paths, a file that is no family file, and one outside the loaded
    // folder.
    Put(op.list,
        "# of this week\n; root/loaded/00000000/00000001.vkw \r\nroot/loaded/00000000/00000003.vkw\n" + root +
            "loaded/00000000/00000007.vkw\nroot/loaded/00000000/00000008.vkw\nroot/letter.txt\nroot/"
            "00000099.vkw\n");
    ASSERT_EQ(Stage(RpxMode::Munge), 0) << op.read;
    ExpectSeen("munge", root);
    // This list must lie there before INDEX starts.
    Put(root + "CdWork/remove.lst", "3");
    ASSERT_EQ(Stage(RpxMode::Index), 0) << op.read;
    ExpectSeen("index", root);
}

// Whoever has done it before does it in another way: he stops, goes on, refuses, and meets his own files
// again.
TEST_F(Week, TheSecondWeekOfTheSameDisc) {
    // Results are written into the compared text instead of being asserted, so runs that he stops
    // or refuses are checked too. The stage runs while the argument is made, so Tell comes after
    // its work.
    const auto code = [](const char* stage, int result) {
        return stage + std::string(": ") + std::to_string(result);
    };
    ASSERT_EQ(Load(), 0);
    Tell("The post without other files", root);
    // False at the second record makes him leave there. The hook is emptied before the next
    // session, or he would stop at the same place again.
    op.edit = [](RpxEntry& entry) { return entry.record.sequence != 2; };
    Tell(code("He leaves at the second", Enter()), root);
    op.edit = {};
    // The first session has left rows for the day, so this one is asked about them.
    op.daily = {RpxDailyAnswer::Append};
    Tell(code("He goes on", Enter()), root);
    ExpectSeen("second_entry");

    // The runs of MUNGE below share this list and follow on each other, so their order is part of
    // what is compared.
    op.list = root + "trees.lst";
    Put(op.list,
        "loaded/00000000/00000001.vkw\nloaded/00000000/00000002.vkw\nloaded/00000000/00000003.vkw\n");
    op.options = RpxPreliminaryRun;
    Tell(code("A preliminary run", Stage(RpxMode::Munge)), root);
    op.options = {.reject_bogus = true, .reject_insane = true};
    // Answers are scripted for the questions of this run and set anew for the next.
    op.answers = {AnswerYes, AnswerNo, AnswerYes, AnswerNo};
    Tell(code("A strict run", Stage(RpxMode::Munge)), root);
    // Only the steps named here are switched off; the others keep their defaults.
    op.options = {.estimate = false, .verify_submitter = false, .changes_report = false};
    op.answers = {AnswerCancel};
    Tell(code("He keeps the reports after all", Stage(RpxMode::Munge)), root);
    op.answers = {AnswerNo, AnswerNo, AnswerNo, AnswerNo};
    Tell(code("A run without estimates", Stage(RpxMode::Munge)), root);
    op.options = RpxProductionRun;
    Tell(code("What is done isn't done again", Stage(RpxMode::Munge)), root);
    ExpectSeen("second_munge");

    Tell(code("Lists without containers", Stage(RpxMode::Index, {.no_pack = true})), root);
    op.answers = {AnswerOk, AnswerCancel};
    Tell(code("He keeps a list", Stage(RpxMode::Index)), root);
    op.answers = {AnswerOk, AnswerOk, AnswerOk, AnswerYes, AnswerNo};
    Tell(code("All anew", Stage(RpxMode::Index, {.delete_packed = true})), root);
    Tell(code("Once more", Stage(RpxMode::Index)), root);
    ExpectSeen("second_index");
}

// All stages run over a single file outside the post. A stray line after the tree still ends with
// 0, while a file without a tree ends with RPX_LOADING.
TEST_F(Week, OneFileAlone) {
    Put(home + "one/Berg.ged", std::string(kBerg) + "1 what is this\n");
    ASSERT_EQ(Stage(RpxMode::All, {.input = home + "one/Berg.ged", .log = home + "one/run.log"}), 0);
    ExpectSeen("one_file", home + "one/");
    File_SetReadOnly(home + "one/Berg.ged", false);  // as the first run left it
    Put(home + "one/Berg.ged", "no tree at all");
    ASSERT_EQ(Stage(RpxMode::All, {.input = home + "one/Berg.ged", .log = home + "one/run.log"}),
              RPX_LOADING);
    ExpectSeen("one_bad_file", home + "one/");
}

}  // namespace
