// What each change of a field, note, source, label, group or item of the journal does to a whole family file.

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/facts/own_labels.h"
#include "model/fields/field_ops.h"
#include "model/model_test.h"
#include "model/played_steps.h"
#include "support/kept_text.h"

namespace {

// Builds the small family that the tests start from. The tests of steps first put the file into
// its starting state, then collect named steps and hand them to Play, and ExpectAsKept holds the
// outcome against the text kept under a name. A step is a closure that does nothing until it is
// run, so it captures records, numbers and codes by value.
struct EveryStep : WithSteps<ModelTest> {
    EveryStep() {
        DBPrefsSetMetric(*file, false);  // else as the machine's country has it
        // John is in both marriages and Mary only in the first, so a change to a person or a
        // marriage meets a spouse with two marriages and one with a single one.
        for (const RecordRef record : {wedding, second}) {
            Rec_AddMarriage(*file, john.number, record.number, true);
            if (record == wedding) Rec_AddMarriage(*file, mary.number, record.number, false);
        }
        Rec_AddChild(*file, Rec_NewInd(*file, SexMale), {second.number});
    }
    // John and the marriage have something in every field then, Mary and the second marriage have nothing.
    void Fill() {
        for (const RecordRef record : {john, wedding}) {
            FillEveryField(*file, record);
            // One fact with names of the user's own is enough.
            for (const FactTally& fact : Field_ListFacts(*file, record))
                if (Field_IsCustomFact(fact.code) && Fact_Number(fact.code) < FactMarriageKind)
                    Fact_Delete(*file, record, fact.code, 0);
            // Comes after the loop, which would take the hobbies away again with the other facts
            // of the user's own.
            AddHobbies(record);
        }
    }
    // Gives the record three occurrences dated 1850, 1851 and 1852, each with the text Bees, and
    // returns the code of the date part. People and marriages have labels apart, so
    // `record.marriage` decides which Hobby is found or added, and the same name can stand for two
    // facts in one file.
    FIELDCODE AddHobbies(RecordRef record) {
        const FIELDCODE hobby =
            Fact_FieldCode(FactLabel_FindOrAdd(*file, record.marriage, u"Hobby"), FactDate);
        for (int i = 0; i < 3; ++i) {
            Fact_SetDate(*file, record, hobby, i, DateSet(1850 + i, 0, 0, DatePlain));
            Fact_SetLineText(*file, record, hobby, i, u"Bees");
        }
        return hobby;
    }
    std::string Name(FIELDCODE code) const { return FieldName(*file, code); }

    // These initializers run before the constructor's body, which links the records. Their order
    // matters for the numbers: John is made first and is the [1] that the test on a full disk
    // expects.
    const RecordRef john = IndRef(Rec_NewInd(*file, SexMale)), mary = IndRef(Rec_NewInd(*file, SexFemale)),
                    wedding = MrgRef(Rec_NewMrg(*file)), second = MrgRef(Rec_NewMrg(*file));
};

TEST_F(EveryStep, OnAFieldChangesThis) {
    Fill();
    Steps steps;
    for (const auto& [filled, empty] : {std::pair(john, mary), {wedding, second}})
        for (const FIELDCODE code : EveryFieldOf(*file, filled)) {
            // The list of fields also has facts for which there is only a label, such as those
            // whose occurrences Fill deleted.
            if (Field_IsCustomFact(code) && !Fact_Count(*file, filled, code)) continue;
            // Read while the steps are collected and captured by value, so the step that types it
            // into the empty record does not depend on what the filled one holds by then.
            const std::u16string text = Rec_GetFieldText(*file, filled, code);
            if (Field_GetType(code) == FieldType::Flag) {
                steps.push_back({"Switch " + Name(code), [=, this] {
                                     const bool on = Ind_GetFlag(*file, filled.number, code);
                                     Ind_SetFlag(*file, filled.number, code, !on);
                                 }});
                continue;
            }
            if (text.empty()) continue;
            for (const RecordRef record : {filled, empty})
                steps.push_back({(record == filled ? "Clear " : "Type ") + Name(code), [=, this] {
                                     std::u16string typed = record == filled ? u"" : text;
                                     Rec_SetFieldText(*file, record, code, 0, typed, nullptr);
                                     Fact_Sort(*file, record);
                                 }});
        }
    ExpectAsKept("steps_on_fields", Play(steps));
}

TEST_F(EveryStep, OfAFieldScriptChangesThis) {
    Fill();
    const FIELDCODE hobby = Fact_FieldCode(FactLabel_Find(*file, false, u"Hobby"), FactDate);
    // A row names two places: a field of one record, and a field of the same or another record.
    // Rows with one record pair two different fields, rows with two records have the same field in
    // both. Where both are parts of facts, date goes with date and text with text.
    const struct {
        RecordRef from, to;
        FIELDCODE source, target;
    } pairs[] = {
        {john, john, IND_DATE_0, IND_DATE_1},
        {john, john, IND_LINE_0, IND_LINE_1},
        {john, john, IND_SOURCE_0, IND_SOURCE_1},
        {john, mary, IND_DATE_0, IND_DATE_0},
        {john, mary, IND_SOURCE_0, IND_SOURCE_0},
        {john, john, hobby, IND_DATE_3},
        {john, john, IND_LINE_3, Field_FactPart(hobby, FactText)},
        {john, mary, hobby, hobby},
        {john, john, IND_NAME, IND_AKA},
        {john, mary, IND_NAME, IND_NAME},
        {john, mary, IND_TITLE, IND_TITLE},
        {john, mary, IND_REF_NUM, IND_REF_NUM},
        {john, mary, IND_SEX, IND_SEX},
        {john, mary, IND_HEIGHT_DIV, IND_HEIGHT_DIV},
        {john, john, IND_STREET_1, IND_CITY},
        {john, john, IND_MEDICAL, IND_DEATH_CAUSE},
        {john, john, IND_MEDICAL_SOURCE, IND_DEATH_CAUSE_SOURCE},
        {john, john, FGS_ADDRESS, IND_CITY},
        {john, john, FGS_NOTES_IND, IND_CITY},
        {wedding, wedding, FGS_NOTES_MRG, MRG_LINE_0},
        {wedding, wedding, MRG_DATE_0, MRG_DATE_1},
        {wedding, second, MRG_LINE_0, MRG_LINE_0},
        {wedding, second, MRG_SOURCE_0, MRG_SOURCE_0},
        {wedding, second, MRG_KIND, MRG_KIND},
        {wedding, second, MRG_STATUS, MRG_STATUS},
        {wedding, second, MRG_REF_NUM, MRG_REF_NUM},
    };
    const std::pair<const char*, FieldOp::Kind> kinds[] = {{"Clear ", FieldOp::Clear},
                                                           {"Copy ", FieldOp::Copy},
                                                           {"Exchange ", FieldOp::Swap},
                                                           {"Move ", FieldOp::Move}};
    Steps steps;
    // The 26 pairs and four kinds make 104 steps. The name of a clearing leaves out the target,
    // but "of two" still tells rows apart: IND_DATE_0 is cleared once in the row with John alone
    // and once in the row with John and Mary.
    for (const auto& [from, to, source, target] : pairs)
        for (const auto& [name, kind] : kinds)
            steps.push_back({name + Name(source) + (kind == FieldOp::Clear ? "" : " and " + Name(target)) +
                                 (from == to ? "" : " of two"),
                             [=, this] {
                                 FieldOp_Run(*file, from, to, {{kind, source, target}});
                             }});
    // All parts of a fact at once: one with a name of the user's own goes, and the next takes its place.
    const FIELDCODE sport = Field_IndFactByName(*file, u"Sport");
    // Sport has a single occurrence where the hobby has three, so clearing all of it leaves no
    // next one to take the place. It is set before Play, so it is part of the state that the steps
    // start from.
    Fact_SetDate(*file, john, sport, 0, DateSet(1850, 0, 0, DatePlain));
    for (const FIELDCODE fact : {FIELDCODE{IND_DATE_0}, hobby, sport})
        steps.push_back({"Clear all of " + Name(fact), [=, this] {
                             FieldOpScript script;
                             for (const FactPart part : {FactDate, FactText, FactCitations})
                                 script.push_back({FieldOp::Clear, Field_FactPart(fact, part)});
                             FieldOp_Run(*file, john, john, script);
                         }});
    ExpectAsKept("steps_of_field_scripts", Play(steps));
}

TEST_F(EveryStep, OnTextsAndListsChangesThis) {
    Journal journal(*file);
    journal.MakeDefaults();
    for (const char16_t* text : {u"Ask Ann", u"Ask Bob", u"Ask Cy"}) {
        const int item = journal.Add(TodoOwn);
        journal.SetText(item, TODO_NOTE1, text);
        journal.SetText(item, TODO_CATEGORY, u"Letters");
    }
    // The three items just added are taken to be the last ones, and items to be numbered from 1:
    // with 10 items in all they are 8, 9 and 10.
    const int first = journal.Count() - 2, second_item = first + 1, last = first + 2;
    const RecordNo child = Rec_NewInd(*file, SexMale);
    const GroupNo group = Group_CreateList(*file);
    for (const RecordNo person : {john.number, mary.number, child})
        for (const GroupNo each : {group, GroupCommon}) Group_AddMember(*file, each, person);
    Note_Set(*file, john, u"A note.");
    Note_Set(*file, wedding, u"A note.");
    std::vector<RecordNo> sources;
    for (const char16_t* title : {u"Banns", u"Bible", u"Letter"})
        sources.push_back(Cite_NewSourceWithFields(*file, {.title = title}));
    // Pages 0, 1 and 2 cite sources 0, 1 and 0, so each of the three fields cites Banns twice and
    // Bible once, and nothing cites Letter. That leaves one source for the step that deletes
    // uncited ones.
    for (const FIELDCODE code : {AddHobbies(john), FIELDCODE{IND_DATE_0}, FIELDCODE{IND_MEDICAL}})
        for (int page : {0, 1, 2})
            Cite_Add(*file, john, code, {.source = sources[page % 2], .page = ToUtf16(std::to_string(page))});
    // The label of people exists only since the loop above called AddHobbies. Despite its name,
    // `feast` is the fact labelled Hobby in marriages.
    const FactNo hobby = FactLabel_Find(*file, false, u"Hobby"), feast = Fact_Number(AddHobbies(wedding));

    Steps steps;
    const auto add = [&](const std::string& name, std::function<void()> take) {
        steps.push_back({name, std::move(take)});
    };
    // John and the first marriage have a note to be cleared or replaced. Mary and the second
    // marriage were given none, so an empty text takes nothing away there.
    for (const RecordRef record : {john, mary, wedding, second})
        for (const char16_t* text : {u"", u"Another note."})
            add("Write \"" + ToUtf8(text) + "\" as the note of " +
                    (record == john      ? "John"
                     : record == mary    ? "Mary"
                     : record == wedding ? "their marriage"
                                         : "his second marriage"),
                [=, this] { Note_Set(*file, record, text); });
    for (int position = 0; position < 3; ++position) {
        add("Delete citation " + std::to_string(position),
            [=, this] { Cite_Delete(*file, john, IND_DATE_0, position); });
        add("Replace citation " + std::to_string(position), [=, this] {
            // The new citation has no page. From the starting state, position 1 therefore keeps
            // its source Bible but loses its page, while positions 0 and 2 also change from Banns
            // to Bible.
            Cite_Replace(*file, john, IND_DATE_0, position, {.source = sources[1], .text = u"New"});
        });
    }
    for (const RecordNo source : sources) {
        const std::string title = ToUtf8(Cite_GetSourceTitle(*file, source));
        add("Delete " + title, [=, this] { Cite_DeleteSource(*file, source); });
        add("Remove citations of " + title, [=, this] { Cite_RemoveSourceEverywhere(*file, source); });
        add("Write all of " + title, [=, this] {
            Cite_WriteSource(
                *file, source,
                {u"Title", u"Author", u"Publisher", u"Number", u"Place", u"Good", u"Comment", u"Paper"});
        });
    }
    add("Delete sources that nobody cites", [this] { Cite_DeleteUncitedSources(*file); });
    for (const FactNo fact : {hobby, feast}) {
        // Each of the two facts is paired with a built-in one of its own kind. In marriages that
        // is the third, as the first two stand for the marriage's kind and status.
        const FIELDCODE code = Fact_FieldCode(fact, FactDate), own = fact == hobby ? IND_DATE_1 : MRG_DATE_2;
        const std::string of = fact == hobby ? " of people" : " of marriages";
        add("Rename Hobby" + of, [=, this] { FactLabel_SetText(*file, fact, u"Pastime"); });
        add("Move all" + of, [=, this] { Fact_MoveAll(*file, code, own); });
        add("Move all back" + of, [=, this] { Fact_MoveAll(*file, own, code); });
    }
    for (const int item : {first, second_item, last})
        add("Delete item " + std::to_string(item), [=, this] { Journal(*file).Delete(item); });
    add("Change an item", [=, this] {
        Journal changed(*file);
        changed.SetStars(second_item, 3);
        changed.SetFlag(second_item, TODO_DONE, true);
        changed.SetDate(second_item, DateSet(1999, 2, 0, DatePlain));
        changed.SetText(second_item, TODO_CATEGORY, u"Visits");
    });
    add("Delete all items of the user", [this] { Journal(*file).DeleteAll(TodoOwn); });
    add("Add an item where one was deleted", [=, this] {
        Journal changed(*file);
        changed.Delete(first);
        changed.SetText(changed.Add(TodoOwn), TODO_NOTE1, u"New");
    });
    add("Add to a group", [=, this] { Group_AddMember(*file, group, Rec_NewInd(*file, SexMale)); });
    for (const GroupNo each : {group, GroupCommon}) {
        add("Clear group " + std::to_string(each), [=, this] { Group_Clear(*file, each); });
        add("Copy group " + std::to_string(each), [=, this] { Group_CopyToFile(*file, each, *file); });
    }
    add("Delete a group", [=, this] { Group_Delete(*file, group); });
    for (const RecordNo person : {john.number, mary.number, child})
        add("Delete person " + std::to_string(person), [=, this] { Rec_DeleteWithLinks(*file, person); });
    ExpectAsKept("steps_on_lists", Play(steps));
}

// There is no room to keep the new text for Redo, so it stays; all else goes back.
TEST_F(EveryStep, UndoOnAFullDiskTakesBackAllButTheNote) {
    Note_Set(*file, john, u"Old note.");
    Undo_BeginAction(*file, 0);
    const std::string before = Everything(*file);
    // All that follows up to the undo belongs to this one action, and the old note lies before it.
    // The changes touch a note, a name, a group, facts with a new label, a source and the journal.
    Undo_BeginAction(*file, 17);
    Note_Set(*file, john, u"New note.");
    Ind_SetName(*file, mary.number, IND_NAME, Name_SetText(u"Mary Jones"));
    Group_AddMember(*file, GroupCommon, mary.number);
    AddHobbies(john);
    Cite_NewSourceWithFields(*file, {.title = u"Bible"});
    Journal(*file).SetText(Journal(*file).Add(TodoOwn), TODO_NOTE1, u"Ask Ann");
    const std::string after = Everything(*file);
    {
        const FullDisk disk(0);
        Undo_Toggle(*file);
    }
    EXPECT_EQ(WhatChanged(before, Everything(*file)),
              "  ==  [1] Male\n    married to nobody\n  - Old note.\n  + New note.\n");
    // This second toggle is a redo. It must bring back the state after the action in full, new
    // note included, although the undo before it had no room to keep that note.
    Undo_Toggle(*file);
    EXPECT_EQ(WhatChanged(after, Everything(*file)), "");
    Undo_Toggle(*file);
    Reopen();
    EXPECT_EQ(WhatChanged(before, Everything(*file)), "") << "with room again the old note is back";
}

}  // namespace
