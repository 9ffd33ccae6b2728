// All that a family file holds, beside what is left of it in each kind of copy.

#include "model/copy/copy_people_test.h"
#include "model/facts/default_labels.h"
#include "model/facts/label_record.h"
#include "model/file_changes.h"
#include "support/kept_text.h"

namespace {

// Adds what the plain family lacks, such as labels, repeated facts, groups, a journal and
// preferences, so that a loss of any of these in a copy can be seen.
struct WholeCopy : CopyPeopleTest {
    WholeCopy() {
        DBPrefsSetMetric(*file, false);  // else as the machine's country has it
        // As older files have them: facts that every file has, under the user's own names.
        DBPrefsSetLabelSlot(*file, 0, u"Name Day");
        DBPrefsSetLabelSlot(*file, 13, u"Golden Wedding");
        // Must follow the two slots, since the labels are rebuilt from the defaults as they are at
        // this moment.
        FactLabel_Rebuild(*file, FactLabel_GetDefaults(*file));
        const FIELDCODE hobby = Field_IndFactByName(*file, u"Hobby");
        for (const FIELDCODE code : {FIELDCODE{IND_DATE_0}, FIELDCODE{IND_DATE_2}, hobby})
            for (int i = 0; i < 2; ++i)
                Fact_SetDate(*file, IndRef(man), code, i, DateSet(1850 + i, 0, 0, DatePlain));
        Ind_SetTitle(*file, first, u"Dr.");
        Ind_SetFactLine(*file, first, IND_CITY, u"Bergen");
        Group_AddMember(*file, GroupCommon, son);
        const GroupNo group = Group_CreateList(*file);
        for (const RecordNo person : {stranger, daughter}) Group_AddMember(*file, group, person);
        Journal journal(*file);
        journal.MakeDefaults();
        journal.SetText(journal.Add(TodoOwn), TODO_NOTE1, u"Ask Liv");
        DBPrefsSetChildAge(*file, 15);
        DBPrefsSetTitleText(*file, TitleGirl, u"Little Miss");
        DBPrefsSetCurrentInd(*file, daughter);
        Cache_Commit(*file);
    }
    // The source goes first, so the text tells how the target departs from it.
    std::string Lacks() const { return WhatChanged(Everything(*file), Everything(*target)); }
    // Frees the path for the next copy. Call it after Lacks, which reads the open target.
    void Again() {
        Db_Close(target);
        File_Delete(target_path);
    }
};

TEST_F(WholeCopy, LacksThis) {
    std::string all;
    for (int version = 28; version <= CurrentFormatVersion; ++version) {
        Db_MarkEverybody(*file);
        Copy({.version = version, .preferences = true});
        all += "everybody, format " + std::to_string(version) + "\n" + Lacks();
        Again();
    }
    // Mark only adds, so without this everybody would still be marked from the rounds above.
    Cache_ClearMarks(*file);
    Mark({man, second, daughter});
    Copy({.whole_file = false});
    all += "three people\n" + Lacks();
    // The copy of the three people is still open here, so each round begins with Again, and one
    // more call follows the loop.
    for (const bool people_alone : {false, true}) {
        Again();
        target = Db_Create(target_path);
        Db_MarkEverybody(*file);
        Db_CopyForOthers(*file, *target, {.people_alone = people_alone});
        all += std::string("for others") + (people_alone ? ", people alone\n" : "\n") + Lacks();
    }
    Again();
    target = Db_Create(target_path);
    Db_CopyEverybody(*file, *target);
    all += "one record after the other\n" + Lacks();
    // All the differences are compared as one text, each part under its own heading, so a change
    // in what any one kind of copy loses fails here.
    ExpectAsKept("whole_copies", all);
}

}  // namespace
