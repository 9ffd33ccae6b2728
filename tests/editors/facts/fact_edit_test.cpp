/*
 * Edits the facts of a person or a marriage through FactEdit and reads them back from the file as
 * rows. Most tests compare the rows as one line of text, and the answers given through ask decide
 * whether an edit goes ahead. An edit returns the place where the fact now stands, or nothing if
 * it was refused. Places shift when alternates are added, removed or sorted, so rows are loaded
 * again before the next edit. The last test checks this with a long random run against a simple
 * list of texts.
 */
#include "editors/facts/fact_edit.h"

#include <random>

#include "editors/facts/fact_answers.h"
#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/model_test.h"
#include "model/sources/citations.h"
#include "platform/base/text/locale.h"
#include "support/kept_text.h"
#include "texts/shared.h"

namespace {

// John and Mary are partners in one marriage, and both have a primary name. That is why a Name row
// turns up in what the tests expect of them.
struct FactEditTest : ModelTest {
    FactEditTest() {
        for (const RecordRef person : {john, mary}) {
            Ind_SetName(*file, person.number, IND_NAME,
                        Name_SetText(person == john ? u"John Smith" : u"Mary Jones"));
            Rec_AddMarriage(*file, person.number, marriage.number, person == john);
        }
    }
    // Each edit gets its own FactEdit, as if the page had been opened anew, but the answers are
    // shared and keep their notes from one edit to the next.
    FactEdit Edit(RecordRef record) { return {*file, record, &ask}; }
    std::vector<FactRow> Rows(RecordRef record, FactOrder order = FactOrder::ByName) {
        return Facts_LoadRows(*file, record, order);
    }
    // "*Birth/1850/York", the star for the preferred one.
    std::string Shown(RecordRef record, FactOrder order = FactOrder::ByName) {
        // The star needs rivals: a single Occupation is preferred too, but is shown without one.
        std::string all;
        for (const FactRow& row : Rows(record, order))
            all += (all.empty() ? "" : " ") + std::string(row.preferred && row.has_rivals ? "*" : "") +
                   ToUtf8(row.name + u"/" + DateToString(file.get(), row.date) + u"/" + row.text);
        return all;
    }

    FactAnswers ask;
    const RecordRef john = IndRef(Rec_NewInd(*file, SexMale)), mary = IndRef(Rec_NewInd(*file, SexFemale));
    const RecordRef marriage = MrgRef(Rec_NewMrg(*file));
};

TEST_F(FactEditTest, RowsStandByNameOrByDate) {
    Edit(john).Add({u"Occupation", u"1880", u"Smith"});
    Edit(john).Add({u"born", u"1851", u""});
    Edit(john).Add({u"Birth", u"1890", u"York", true});
    // "born" is stored as Birth. By name, the preferred birth of 1890 stands before that of 1851.
    // By date the star does not count, and the undated name comes first.
    EXPECT_EQ(Shown(john), "*Birth/1890/York Birth/1851/ Name//John Smith Occupation/1880/Smith");
    EXPECT_EQ(Shown(john, FactOrder::ByDate),
              "Name//John Smith Birth/1851/ Occupation/1880/Smith *Birth/1890/York");
}

TEST_F(FactEditTest, ARefusedFactLeavesNothingAndKeepsTheLastStep) {
    Edit(john).Add({u"Death", u"1900", u""});
    const std::size_t labels = FactLabel_List(*file, false).size();
    // The first has a date that does not exist, the second neither date nor text, and the third
    // belongs to a marriage. Only the third is told as the other kind.
    for (const NewFact& fact :
         {NewFact{u"Hobby", u"31 Feb 1880", u"Bees"}, {u"Hobby"}, {u"Divorce", u"1880"}})
        EXPECT_FALSE(Edit(john).Add(fact));
    EXPECT_EQ(ask.other_kind, 1);
    // Hobby was new, so a refusal must not leave its label behind.
    EXPECT_EQ(FactLabel_List(*file, false).size(), labels);
    // Undo has to take back the Death. Had a refused fact begun a step of its own, that one would
    // be undone and the Death would still be there.
    Undo_Toggle(*file);
    EXPECT_EQ(Shown(john), "Name//John Smith");
}

TEST_F(FactEditTest, ADateIsComparedWithThoseOfAllWhomItConcerns) {
    const struct {
        RecordRef record;
        NewFact fact;
        std::vector<RecordNo> dated;
    } cases[] = {{john, {u"Birth", u"1850"}, {john.number}},
                 {john, {u"Birth", u"1851"}, {}},  // beside the preferred one
                 {john, {u"Death", u"1900"}, {john.number}},
                 {john, {u"Occupation", u"1880"}, {}},
                 {marriage, {u"Marriage", u"1875"}, {john.number, mary.number}}};
    // The cases build on each other: the birth of 1851 concerns nobody because that of 1850 is
    // already the preferred one.
    for (const auto& each : cases) {
        ask.dated.clear();
        EXPECT_TRUE(Edit(each.record).Add(each.fact));
        EXPECT_EQ(ask.dated, each.dated) << ToUtf8(each.fact.name + u" " + each.fact.date);
    }
}

TEST_F(FactEditTest, ANewNameIsNotThatOfAFixedField) {
    // Height is taken by a fixed field of a person, so the name is trimmed, gets its capital and
    // then a suffix. For a marriage, "marriage" is a fact's own name and needs no suffix.
    EXPECT_EQ(Edit(john).AcceptName(u" height\t"), u"Height " + String_Trim(String_Load(Text::FactSuffix)));
    EXPECT_EQ(Edit(marriage).AcceptName(u"marriage"), u"Marriage");
}

TEST_F(FactEditTest, AnEmptiedRowGoesUnlessItIsCitedOrThePrimaryName) {
    for (const auto* year : {u"1850", u"1851", u"1852"}) Edit(john).Add({u"Birth", year});
    // Occurrence 1 is the birth of 1851, as the first one added is at 0.
    Cite_Add(*file, john, IND_DATE_0, {.text = u"Bible"}, 1);
    // Code 0 means that the row is gone, which is not a refusal: the result still has a value. The
    // birth of 1851 then moves up to occurrence 0, and its source keeps it there even without a
    // date.
    EXPECT_EQ(Edit(john).SetDate(Rows(john)[0], u"")->code, 0);
    EXPECT_EQ(Edit(john).SetDate(Rows(john)[0], u""), (FactPlace{IND_DATE_0, 0}));
    EXPECT_EQ(Shown(john), "*Birth// Birth/1852/ Name//John Smith");
    const FactRow name = Rows(john).back();
    EXPECT_FALSE(Edit(john).SetText(name, u""));
    EXPECT_FALSE(Edit(john).SetFactName(name, u""));
    EXPECT_FALSE(Edit(john).SetFactName(name, u"Occupation"));
    // Three edits were refused, but only two of them gave a message.
    EXPECT_EQ(ask.texts, (std::vector{220, 220}));
    EXPECT_FALSE(FactEdit(*file, john, nullptr).SetText(name, u"Tim Wood")) << "nobody can be asked now";
    EXPECT_EQ(Rows(john).back().text, u"John Smith");
}

// A fact of which there is nothing but its source stands among others of its name.
TEST_F(FactEditTest, ACitedFactNeedsNoText) {
    const auto add = [&](bool preferred, bool cites) {
        return Edit(john).AddCited({u"Birth", u"", u"", preferred}, [&](FactPlace place) {
            if (cites) Cite_Add(*file, john, place.code, {.text = u"Bible"}, place.occurrence);
            // Sorting here can move the new fact before AddCited is done. The place passed in may
            // then be out of date, so the checks below use the one returned.
            Fact_Sort(*file, john);
        });
    };
    Edit(john).Add({u"Birth", u"1850"});
    Edit(john).Add({u"Birth", u"1851"});
    // Nothing was cited, so the empty fact is taken away again.
    EXPECT_FALSE(add(false, false));
    EXPECT_EQ(Shown(john), "*Birth/1850/ Birth/1851/ Name//John Smith");
    const FactEdit::Result added = add(false, true);
    ASSERT_TRUE(added);
    EXPECT_TRUE(Cite_HasAny(*file, john, IND_DATE_0, added->occurrence));
    EXPECT_EQ(DateGetYear(Fact_GetDate(*file, john, IND_DATE_0, added->occurrence)), 0);
    EXPECT_EQ(Fact_Count(*file, john, IND_DATE_0), 3);
    EXPECT_EQ(DateGetYear(Fact_GetDate(*file, john, IND_DATE_0, 0)), 1850) << "the preferred one stays";
}

TEST_F(FactEditTest, TheseFactsAreOffered) {
    // A name of one's own is added first, so that the list is not just the built-in ones.
    Edit(john).Add({u"Hobby", u"1880"});
    std::string all;
    for (const bool of_marriage : {false, true}) {
        all += of_marriage ? "Of a marriage\n" : "Of a person\n";
        for (const std::u16string& name : Facts_ListNames(*file, of_marriage))
            all += "  " + ToUtf8(name) + "\n";
    }
    ExpectAsKept("facts_offered", all);
}

TEST_F(FactEditTest, RenamingForAllOntoTheNameAlwaysWarns) {
    Edit(john).Add({u"Alias", u"", u"Jack Smith"});
    Edit(mary).Add({u"Alias", u"1880", u"Polly Jones"});
    ask.for_all = true;
    ask.yes = false;
    // With yes off, the warning is answered with no and the renaming stops there.
    EXPECT_FALSE(Edit(john).SetFactName(Rows(john)[0], u"Name"));
    EXPECT_EQ(ask.texts, std::vector{218});
    ask.yes = true;
    EXPECT_EQ(Edit(john).SetFactName(Rows(john)[0], u"Name"), (FactPlace{IND_NAME, 1}));
    // Mary's Alias was changed through an edit of John's. Her 1880 is gone, as a name has no date,
    // and this is the loss that has to be confirmed.
    EXPECT_EQ(Shown(mary), "*Name//Mary Jones Name//Polly Jones");
    EXPECT_EQ(FactLabel_Find(*file, false, u"Alias"), FactNone);
}

TEST_F(FactEditTest, TheMarriageIsWhatItsPreferredBeginningSays) {
    Edit(marriage).Add({u"Marriage", u"1880"});
    Edit(marriage).Add({u"Friends", u"1870"});
    EXPECT_EQ(Shown(marriage), "Friends/1870/ *Marriage/1880/");
    // Row 0 is Friends, since rows of different names stand by name even when a later one is
    // preferred.
    Edit(marriage).MakePreferred(Rows(marriage)[0]);
    EXPECT_EQ(Shown(marriage), "*Friends/1870/ Marriage/1880/");
    EXPECT_EQ(Mrg_GetKind(*file, marriage.number), MarriageFriends);
    EXPECT_EQ(std::ranges::count(Facts_ListNames(*file, true), u"No Ending"), 0);
}

// Sorting renumbers alternates behind the page's back: each edit must still hit its own row and no other.
TEST_F(FactEditTest, RandomEditsChangeOnlyTheirOwnRow) {
    // The fixed seed gives the same run each time, so a failing step can be found again by its
    // number.
    std::mt19937 random(7);
    // There are just twenty years, 1800 to 1819, so equal dates and changes of order come up
    // often.
    const auto year = [&] { return ToUtf16(std::to_string(1800 + random() % 20)); };
    for (const RecordRef record : {john, marriage}) {
        const std::vector<std::u16string> names =
            record.marriage
                ? std::vector<std::u16string>{u"Marriage", u"Friends", u"Divorce", u"Separation", u"Feast"}
                : std::vector<std::u16string>{u"Birth", u"Burial", u"Hobby"};
        // The texts that should be in the file. Each new one carries its step number, so a text
        // belongs to one row wherever sorting puts it.
        std::multiset<std::u16string> texts;
        for (int step = 0; step < 400; ++step) {
            std::vector<FactRow> rows = Rows(record);
            std::erase_if(rows, [](const FactRow& row) { return row.IsName(); });
            std::multiset<std::u16string> found;
            for (const FactRow& row : rows) found.insert(row.text);
            ASSERT_EQ(found, texts) << step;

            std::u16string text = u"t" + ToUtf16(std::to_string(step));
            const std::u16string& name = names[random() % names.size()];
            const FactRow row = rows.empty() ? FactRow{} : rows[random() % rows.size()];
            FactEdit edit = Edit(record);
            FactEdit::Result place;
            // Below four rows a fact is always added, so the empty row picked above is never
            // edited.
            const unsigned what = rows.size() < 4 ? 0 : random() % 6;
            // If step 17 sets the text of the row "t3", then "t3" goes out and "t17" comes in.
            // Dates, names and preference leave the set alone, and there the row's old text is
            // expected.
            if (what == 1 || what == 2) texts.erase(row.text);
            if (what <= 1) texts.insert(text);
            if (what > 1) text = row.text;
            switch (what) {
                case 0: place = edit.Add({name, year(), text, random() % 2 == 0}); break;
                case 1: place = edit.SetText(row, text); break;
                // A deleted row has no place to look at. The comparison at the start of the next
                // step covers it.
                case 2: edit.Delete(row); continue;
                // One time in four the date is cleared. The row stays, because it still has its
                // text.
                case 3: place = edit.SetDate(row, random() % 4 ? year() : u""); break;
                case 4: place = edit.SetFactName(row, name); break;
                default: place = edit.MakePreferred(row);
            }
            ASSERT_TRUE(place) << step;
            ASSERT_EQ(
                Rec_GetFieldText(*file, record, Field_FactPart(place->code, FactText), place->occurrence),
                text)
                << step << " " << what;
        }
    }
}

}  // namespace
