// Two cousins know the same family, each in his own way: what the user is asked and shown while their files
// become one, and what the file holds in the end.
#include <regex>

#include "exchange/gedcom/import/import.h"
#include "exchange/merge/dialogs/merge_sheet.h"
#include "exchange/merge/report/report_rows.h"
#include "merge_test.h"
#include "model/people/individual_ids.h"
#include "model/whole_file.h"
#include "storage/file/switches.h"
#include "support/kept_text.h"

namespace {

void ReadKept(FamilyFile& into, const char* name) {
    const std::string bytes = File_ReadAll(SourceFolder() + "/tests/looks/" + name).value();
    const GedContent content = Ged_OpenContent(bytes);
    GedImporter import(into, content);
    import.Scan();
    import.Run({});
}

// One line for each row: the number of its kind, then caption, left and right, with " !" for a
// highlighted row and " <" where the left side is kept. The kind is written as a number, so
// renumbering the kinds of MergeRow changes the kept texts.
std::string TextOf(const MergeSheet& sheet) {
    std::string text;
    for (const auto* rows : {&sheet.overview, &sheet.differences})
        for (const MergeRow& row : *rows)
            text += std::to_string(row.kind) + " " +
                    ToUtf8(row.caption + u" | " + row.left + u" | " + row.right) +
                    (row.highlight ? " !" : "") + (row.keep_left ? " <" : "") + "\n";
    return text;
}

// Writes the report as plain text, one line for each row with its cells parted by bars. Details
// are asked for only on rows that aren't headings.
std::string ReportOf(MergeJob& job, bool after) {
    std::string told = after ? "== after\n" : "== before\n";
    const MergeReport report(job, after);
    for (std::size_t row = 0; row < report.Count(); ++row) {
        for (int column = 0; column < MergeReport::ColumnCount; ++column)
            told += (column ? " | " : "") + ToUtf8(report.Cell(row, column));
        if (!report.IsHeading(row))
            for (const std::u16string& side : report.Details(row)) told += " | " + ToUtf8(side);
        told += "\n";
    }
    return told;
}

// Both reports and whatever a test adds in decide go into one text, in the order in which they
// happen: the report before, the pairs asked about, the report after. The kept text thus checks
// the order of the calls as well as their content.
struct WholeMerge : MergeTest {
    WholeMerge() {
        ReadKept(*file, "cousin_one.ged");
        ReadKept(*other, "cousin_two.ged");
        user.before = [this](MergeJob& job) { Tell(job, false); };
        user.after = [this](MergeJob& job) { Tell(job, true); };
    }
    void Tell(MergeJob& job, bool after) { told += ReportOf(job, after); }
    // The day of import would differ on each run, so a word, a number, a comma and a number after
    // "Date of import: " become "today" before the comparison.
    static void ExpectAsKeptAnyDay(const std::string& name, const std::string& text) {
        ExpectAsKept("cousins_" + name,
                     std::regex_replace(text, std::regex("(Date of import: )\\w+ \\d+, \\d+"), "$1today"));
    }
    std::string told;
};

TEST_F(WholeMerge, OfWhatTwoCousinsKnow) {
    bool left = false;  // every other choice goes to the record that would be lost
    user.decide = [&](PairReview& review) -> std::optional<ReviewEnd> {
        told += "== asked\n" + TextOf(review.sheet());
        // The answers are written into the sheet before Merge is called. The flag lives outside
        // the lambda, so the alternation runs on from one pair to the next: the first choice gets
        // false, the second true, wherever the pairs divide.
        for (MergeRow& row : review.sheet().differences)
            if (row.kind == MergeRow::Choice) row.keep_left = std::exchange(left, !left);
        review.Merge();
        return {};
    };
    Append();
    ExpectAsKeptAnyDay("told", told);
    ExpectAsKeptAnyDay("records", WholeFile(*file));
}

TEST_F(WholeMerge, IsOnlyOfThoseWhomTheUserTakesForOne) {
    // Goes on to the next pair without merging or keeping apart, so no pair is ever confirmed.
    user.decide = [](PairReview&) -> std::optional<ReviewEnd> { return {}; };
    Append();
    ExpectAsKeptAnyDay("refused", told);
}

// Hans and Emma had two daughters of nearly one name: one died young, and one married Ole. The cousin knows
// only her. Whoever has a partner on one side alone is somebody else, says the user.
TEST_F(MergeTest, OfTwoNamesakesEachFindsWhoSheIs) {
    // The mother and the last name belong to the cousin's file, the two daughters and the birth
    // year to the receiving one. There the mother is Emma Smith in each case, so only the last
    // case has mothers who differ.
    const struct {
        const char* what;
        const char16_t *mother, *died_young, *married, *born, *others;
    } cases[] = {
        {"the dead sister is called as the cousin writes it", u"Emma Smith", u"Kristine Vik", u"Kristina Vik",
         u"1835", u"Kristine Vik"},
        {"both had one name", u"Emma Smith", u"Kristina Vik", u"Kristina Vik", u"1835", u"Kristina Vik"},
        {"neither has a date", u"Emma Smith", u"Kristina Vik", u"Kristina Vik", u"", u"Kristina Vik"},
        {"the mother's maiden name isn't known", u"Emma", u"Karen Vik", u"Kristina Vik", u"1835",
         u"Kristina Vik"},
    };
    user.decide = [](PairReview& review) -> std::optional<ReviewEnd> {
        const MergeRow& partners = review.sheet().overview.at(2);
        // Merges when both sides have a partner or both have none. The cousin's daughter is
        // married to Ole: against the dead sister one side is empty and the other isn't, so they
        // stay apart; against the married one neither is empty, so they are merged.
        if ((partners.left == u"(empty)") == (partners.right == u"(empty)"))
            review.Merge();
        else
            review.KeepApart();
        return {};
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        const auto add = [](FamilyFile& in, const char16_t* mother, std::vector<RecordNo> daughters) {
            // The last daughter is the one who marries Ole. Her number is read here because the
            // list is moved away in the next statement.
            const RecordNo married = daughters.back(), ole = Person(in, u"Ole Larsen", u"6 Jun 1830");
            Family(in, Person(in, u"Hans Vik", u"3 Mar 1800"), Person(in, mother, u"", SexFemale),
                   std::move(daughters));
            return Family(in, ole, married);
        };
        const RecordNo died_young = Person(*file, one.died_young, u"", SexFemale),
                       married = Person(*file, one.married, one.born, SexFemale),
                       wedding = add(*file, u"Emma Smith", {died_young, married});
        add(*other, one.mother, {Person(*other, one.others, u"", SexFemale)});
        Append();
        // Hans, Emma, the two daughters and Ole: all four people of the cousin must have found
        // their match, and so must both marriages. A daughter matched with the wrong sister would
        // show up in the wife of the wedding.
        EXPECT_EQ(Ind_GetCount(*file), 5u);
        EXPECT_EQ(CountMarriages(), 2);
        EXPECT_EQ(Rec_GetWife(*file, wedding), married);
        // Both files are emptied, since the next case counts people and marriages from nothing
        // again.
        for (FamilyFile* each : {&*file, &*other})
            for (RecordNo n = 1; n < Ind_GetTableSize(*each); ++n)
                if (Ind_IsInUse(*each, n)) Rec_DeleteWithLinks(*each, n);
    }
}

// One pair after the other, by hand: Adam with his wives, children, parents and a second wedding. The
// survivors keep what is theirs, or take all that the others had.
TEST_F(MergeTest, AWholeFamilyIsMergedPairByPair) {
    // Each round reads the twins into a file of its own, so the second doesn't start from people
    // already merged.
    for (const bool takes : {false, true}) {
        FamilyFile& family = takes ? *other : *file;
        ReadKept(family, "twins.ged");
        // Finds the person of that name in the order of record numbers, counting from 0. The
        // countdown moves only on a matching name: with 1, the first Per Berg lowers it to 0 and
        // the second is returned. Without a match the answer is 0.
        const auto named = [&](std::u16string_view name, int which = 0) {
            for (RecordNo n = 1; n < Ind_GetTableSize(family); ++n)
                if (Ind_IsInUse(family, n) && Ind_GetName(family, n).text == name && which-- == 0) return n;
            return RecordNo{0};
        };
        // One job serves all the pairs, because the ties dropped on the way are listed only after
        // the last merge.
        MergeJob job(family);
        std::string all;
        // The whole list is built before the first merge, so the second Per Berg is counted while
        // both are still there. Looking names up inside the loop would miss those already merged.
        for (const auto& [survivor, gone] : {std::pair(named(u"Adam Berg"), named(u"Adam K. Berg")),
                                             {named(u"Eve Lund"), named(u"Eva Lund")},
                                             {named(u"Per Berg"), named(u"Per Berg", 1)},
                                             {named(u"Old Berg"), named(u"Old Berg", 1)},
                                             {named(u"Ida Berg"), named(u"Ida Berg", 1)},
                                             {named(u"Sam Ek"), named(u"Sam Ek", 1)},
                                             {named(u"Jan Dahl"), named(u"Jan Dahl", 1)},
                                             {named(u"Nan Holm"), named(u"Nan Holm", 1)},
                                             {named(u"Pia Holm"), named(u"Pia Holm", 1)}}) {
            // The sheet takes the survivor first, but FindObstacle and Merge_Individuals take the
            // one who goes first. Mixing up the two orders would delete the wrong record.
            MergeSheet sheet = MergeSheet_OfPeople(job, {survivor, gone});
            all += "== asked\n" + TextOf(sheet);
            // Has to come before Taken, which hands the answers of the sheet to the merge.
            for (MergeRow& row : sheet.differences) row.keep_left = takes;
            EXPECT_EQ(job.merger.FindObstacle(gone, survivor), u"");
            all += "-> " + std::to_string(job.merger.Merge_Individuals(gone, survivor, sheet.Taken())) + "\n";
        }
        for (const RecordMerger::DroppedTie& tie : job.merger.ListDroppedTies())
            all += "open: " + ToUtf8(Ind_GetName(family, tie.child).text) + "\n";
        ExpectAsKept(takes ? "twins_took_all" : "twins_kept_theirs", all + WholeFile(family));
    }
}

// Of three Johns nobody can tell who is whom; Jan has two fathers by birth when he is one.
TEST_F(MergeTest, DuplicatesOfOneFileAreReported) {
    ReadKept(*file, "twins.ged");
    const RecordNo john = Person(*file, u"John Ray", u"1900");
    // Makes three Johns in all, alike but for the phone number of the first, and two Roys with
    // nothing to tell them apart.
    for (int i = 0; i < 2; ++i) Person(*file, u"John Ray", u"1900");
    for (int i = 0; i < 2; ++i) Person(*file, u"Roy Ray", u"1900");
    Set(john, IND_PHONE, u"777");
    std::string told;
    user.before = [&](MergeJob& job) { told += ReportOf(job, false); };
    user.after = [&](MergeJob& job) { told += ReportOf(job, true); };
    user.decide = [&](PairReview& review) -> std::optional<ReviewEnd> {
        told += "== asked\n" + TextOf(review.sheet());
        // The count is raised before decide is called, so it starts at 1: pairs 1 and 2 are
        // merged, 3 is kept apart, 4 and 5 are merged, 6 is kept apart. The cast to void gives
        // both branches the same type.
        user.asked % 3 ? void(review.Merge()) : review.KeepApart();
        return {};
    };
    EXPECT_EQ(Merge_Duplicates(*file, user), AppendOutcome::Merged);
    ExpectAsKept("twins_reported", told);
}

// Each fact and note of those who came says from whom; what they had themselves stays.
TEST_F(MergeTest, WhoeverCameIsMarkedWithHisOrigin) {
    // Created first and not chosen, so the people who are appended don't start at the first record
    // of their file. This way a mix-up of old and new numbers can show in the kept text.
    const RecordNo left_out = Person(*other, u"Not Chosen"),
                   ann = Person(*other, u"Ann Lee", u"1850", SexFemale), bob = Person(*other, u"Bob Ray"),
                   marriage = Family(*other, bob, ann);
    for (const auto& [code, text] :
         {std::pair(IND_MEDICAL, u"Gout"), {IND_DEATH_CAUSE, u"Age"}, {IND_LINE_5, u"Oslo"}})
        Set(*other, IndRef(ann), code, text);
    Set(*other, MrgRef(marriage), MRG_DATE_0, u"1870");
    Set(*other, IndRef(bob), IND_DATE_0, u"Private");
    // What a GEDCOM file tells of its records isn't vouched for.
    Set(*other, IndRef(ann), Field_IndFactByName(*other, u"Change"), u"2007");
    Cite_Add(*other, IndRef(ann), IND_DATE_0, {.footnote = u"The Bible"});
    for (const RecordRef record : {IndRef(ann), MrgRef(marriage)}) Note_Set(*other, record, u"A note.");
    user.chosen = {{bob, ann}};
    user.choice = AppendChoice::AppendOnly;
    EXPECT_LT(left_out, ann);

    const Contribution with_source{12, 3, u"Eve Ross~Kent", u"Tree 3~Eve~Halifax~Disc~Old~p. 9~Sent 1998"},
        of_submitter{7, 1, u"Eve Ross~Kent~x~x~x~p. 1~By mail", u""};
    std::string all;
    // Appends the same couple once more and writes down only what this round added. A setting
    // named in off is false for this one append and set to true again afterwards, so later rounds
    // don't inherit it.
    const auto append = [&](const char* what, const Contribution* contribution, const char* off = nullptr) {
        if (off) Ini_PutBool(Db_IniSection(), off, false);
        // The table size is one past the last number, so it is the number the first newcomer gets.
        // An empty table may have size 0, but record numbers start at 1.
        const RecordNo first = std::max<RecordNo>(Ind_GetTableSize(*file), 1);
        Append_File(*file, {*other, u"Archive 3~more", contribution}, user);
        if (off) Ini_PutBool(Db_IniSection(), off, true);
        all += std::string("==== ") + what + "\n";
        for (RecordNo n = first; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n))
                all += (Ind_GetIdCount(*file, n) ? IndId_Get(*file, n, 1).text : "no identifier") + "\n" +
                       EveryField(*file, IndRef(n));
        // Bob and Ann share their only marriage, so it is found whichever of them came in first.
        all += EveryField(*file, MrgRef(Rec_GetMarriage(*file, first, 1)));
    };
    append("with a source", &with_source);
    append("of a submitter", &of_submitter);
    append("another file", nullptr);
    append("without sources", &with_source, "CMVAddSources");
    append("without identifiers", &with_source, "CMVAddIds");
    // Listed once after all the appends, so a source entered twice for the same contribution would
    // show as a repeated line.
    for (const RecordNo source : Cite_ListSources(*file)) {
        const MasterSource s = Cite_ReadSource(*file, source);
        all +=
            ToUtf8(s.title + u"|" + s.author + u"|" + s.publication + u"|" + s.medium + u"|" + s.comments) +
            "\n";
    }
    ExpectAsKept("origin_marks",
                 std::regex_replace(all, std::regex("(Date of import: )\\w+ \\d+, \\d+"), "$1today"));
}

}  // namespace
