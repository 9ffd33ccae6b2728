// The pages of More About in a window: what is stored when, and where.

#include "editors/more_about/more_about_test.h"

#include <filesystem>
#include <thread>

#include "model/facts/fact_labels.h"
#include "model/facts/facts.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "platform/base/progress.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "storage/records/aux_record.h"
#include "support/full_disk.h"
#include "support/kept_text.h"
#include "viewkit/frame/status_bar.h"

namespace {

// No Tab follows the last text typed on each page, so nothing but the change of person can bring
// it into the records. It must be stored for John before the page is filled for Mary, whose fields
// have to be empty.
TEST_F(MoreAboutTest, TypedTextStaysWithItsPersonWhenAnotherBecomesCurrent) {
    Show(AddressPage);
    Play("type Mill Lane");
    TurnTo(mary);
    EXPECT_EQ(Focused(), "");
    Show(NotesPage);
    Play("type A story");
    TurnTo(mary);
    EXPECT_EQ(Focused(), "");
    Show(FactsPage);
    Play("type Occupation\nkey Tab\ntype 1880");
    TurnTo(mary);
    EXPECT_EQ(Field(IndRef(john), IND_STREET_1), "Mill Lane");
    EXPECT_EQ(Note_Get(*app.file, IndRef(john)), u"A story");
    EXPECT_EQ(Field(IndRef(john), Field_IndFactByLabel(*app.file, u"Occupation", FactDate)), "1880");
    EXPECT_FALSE(Ind_HasData(*app.file, mary));
}

// The last step can't be saved, and the user presses Cancel each time he reads so.
TEST_F(MoreAboutTest, OnAFullDiskTypingGoesOn) {
    MsgBox_SetAnswer([](const std::u16string&, unsigned) { return IDCANCEL; });
    for (const int kind : {AddressPage, NotesPage, FamilyPage}) {
        Show(kind);
        Undo_BeginAction(*app.file, 17);
        // The many new records leave so much unsaved that the commit has to make the file grow,
        // which the limit set next, the size the file has now, doesn't allow.
        for (int i = 0; i < 20000; ++i) Aux_Alloc(*app.file, IND_DATE_0, 0);
        const FullDisk full(std::filesystem::file_size(path));
        Play(kind == FamilyPage ? "click #112\ntype 1850\nkey Tab" : "type Mill Lane");
        Window_SendMessage(app.view, VIEW_COMMIT);
        // Shows that saving really failed. If it had worked, the expectations below would hold
        // without proving anything about a full disk.
        EXPECT_FALSE(Error_Try([&] { Cache_Commit(*app.file); })) << kind;
    }
    // The texts are in the records in memory although they couldn't be written, so neither the
    // failure nor the Cancel has thrown away what was typed.
    EXPECT_EQ(Field(IndRef(john), IND_STREET_1), "Mill Lane");
    EXPECT_EQ(Note_Get(*app.file, IndRef(john)), u"Mill Lane");
    EXPECT_EQ(Field(IndRef(john), IND_DATE_0), "1850");
}

TEST_F(MoreAboutTest, KeysAndWheelReachEveryRowAndEditTheOneThatIsShown) {
    const FIELDCODE code = Field_IndFactByName(*app.file, u"Job");
    for (int i = 0; i < 40; ++i)
        Fact_SetDate(*app.file, IndRef(john), code, i, DateSet(1800 + i, 0, 0, DatePlain));
    Show(FactsPage);
    // From 1800 in the first row, 39 steps down lead to 1839, the last of the forty dates, and the
    // list has to scroll along.
    Play("click #1002\nkey Down 39");
    EXPECT_EQ(Focused(), "1839");
    // The new date sorts it to the front, but the comment that follows is still its own.
    Play("type 1801\nkey Tab\ntype last\nwheel \"Pref'd\" 30\nexpect #1002 = 1800\nkey Ctrl+End");
    EXPECT_EQ(Focused(), "Name");
    // Adds up the years of all facts that have a text. Only one should, so the sum is its year,
    // 1801. Without any it would be 0, with the text in a neighbour's row another year, and with
    // two such rows over 3600.
    int found = 0;
    for (int i = 0; i < 40; ++i)
        if (Fact_GetLine(*app.file, IndRef(john), code, i))
            found += DateGetYear(Fact_GetDate(*app.file, IndRef(john), code, i));
    EXPECT_EQ(found, 1801);
    // 120 Enters are far more than there are facts. The way must end at the last one and not begin
    // again at the top.
    Play("key Ctrl+Home\nkey Enter 120");
    EXPECT_EQ(Focused(), "Name");
}

TEST_F(MoreAboutTest, AnEmptiedRowTakesNoOtherWithIt) {
    for (int i = 0; i < 3; ++i)
        Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, i, DateSet(1800 + i, 0, 0, DatePlain));
    Show(FactsPage);
    // The ids of a row's fields go up by five from one row to the next, so the dates are in 1002,
    // 1007 and 1012. With 1801 emptied its fact is gone, and 1802 moves up from 1012 to 1007.
    Play("click #1007\nkey Ctrl+A\nkey Del\nkey Tab\nexpect #1007 = 1802");
    EXPECT_EQ(Fact_Count(*app.file, IndRef(john), IND_DATE_0), 2);
    Command(CommandDeleteFact);
    // The first command deletes 1802. The second finds the name, which isn't deleted, and it
    // leaves no step behind either: the single Undo below brings back 1802.
    Command(CommandDeleteFact);  // the name has the focus now
    EXPECT_EQ(Field(IndRef(john), IND_DATE_0), "1800");
    EXPECT_EQ(Field(IndRef(john), IND_NAME), "John Smith");
    Command(CommandUndo);
    Play("expect #1007 = 1802");
}

// The text goes with its fact, and never into the one that moves up.
TEST_F(MoreAboutTest, DeletingAFactInWhichOneTypesChangesNoOther) {
    for (int i = 0; i < 4; ++i)
        Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, i, DateSet(1800 + i, 0, 0, DatePlain));
    Show(FactsPage);
    // Once in the date and once in the place of the second row. The first round deletes 1801,
    // after which 1802 stands there and is deleted by the second, so 1800 and 1803 remain.
    for (const char* field : {"#1007", "#1008"}) {
        Play("click " + std::string(field) + "\nkey Ctrl+A\ntype 1777");
        Command(CommandDeleteFact);
        // The Tab and the commit are two occasions at which a left-over 1777 could still be
        // stored, in the fact that has moved into the row.
        Play("key Tab");
        Window_SendMessage(app.view, VIEW_COMMIT);
    }
    ASSERT_EQ(Fact_Count(*app.file, IndRef(john), IND_DATE_0), 2);
    for (const int i : {0, 1}) {
        EXPECT_EQ(ToUtf8(Rec_GetFieldText(*app.file, IndRef(john), IND_DATE_0, i)), i ? "1803" : "1800");
        EXPECT_EQ(ToUtf8(Rec_GetFieldText(*app.file, IndRef(john), IND_LINE_0, i)), "");
    }
}

TEST_F(MoreAboutTest, TheNextPersonsFactsBeginAtTheTop) {
    const FIELDCODE code = Field_IndFactByName(*app.file, u"Job");
    // Both get the same years, so the first row must read 1800 for Mary too. Had the list kept the
    // place to which John's was scrolled, a later year would stand there.
    for (const RecordNo person : {john, mary})
        for (int i = 0; i < 60; ++i)
            Fact_SetDate(*app.file, IndRef(person), code, i, DateSet(1800 + i, 0, 0, DatePlain));
    Show(FactsPage);
    Play("click #1002\nkey Ctrl+End\nexpect not 1800");
    TurnTo(mary);
    Play("expect #1002 = 1800");
}

TEST_F(MoreAboutTest, ANewFactThatIsRefusedWaitsToBeMended) {
    Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, 0, DateSet(1800, 0, 0, DatePlain));
    Show(FactsPage);
    // The click would leave the new row, but the date can't be read. After the Cancel the focus is
    // on the name of the new fact and not on the row that was clicked, and the wrong date is still
    // there to be corrected.
    Play("type Occupation\nkey Tab\ntype 31 Feb 1880\nclick #1002\nanswer Cancel");
    EXPECT_EQ(Focused(), "Occupation");
    Play("expect #1073 = 31 Feb 1880\nkey Tab\nkey Ctrl+A\ntype 1880\nclick #1002");
    // With the date mended, the same click now gets through to the first row.
    EXPECT_EQ(Focused(), "1800");
    EXPECT_EQ(Field(IndRef(john), Field_IndFactByLabel(*app.file, u"Occupation", FactDate)), "1880");
}

// Taken back, its name waits in the new row to be used again.
TEST_F(MoreAboutTest, ANewFactThatIsTakenBackCanBeTypedAgain) {
    Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, 0, DateSet(1800, 0, 0, DatePlain));
    Show(FactsPage);
    Play("type Occupation\nkey Tab\ntype 1880\nkey Enter 2\nexpect #1012 = 1880");
    Command(CommandUndo);
    // The focus is back on the name, so one Tab leads to the date and only that has to be typed
    // again.
    EXPECT_EQ(Focused(), "Occupation");
    Play("key Tab\ntype 1881\nkey Enter 2\nexpect #1012 = 1881");
    // The focus is put into the birth of 1800 first. If the menu went by the focus and not by the
    // row that was clicked, the birth would be deleted in place of the occupation.
    Play("click #1002\nright #1013\nclick \"Delete Fact\"");  // the one under the mouse
    EXPECT_EQ(Field(IndRef(john), Field_IndFactByLabel(*app.file, u"Occupation", FactDate)), "");
    EXPECT_EQ(Field(IndRef(john), IND_DATE_0), "1800");
}

TEST_F(MoreAboutTest, NobodyAsksWhileACommandRunsInSpiteOfARefusedDate) {
    // Two pages with two steps each make four runs. After CommitSuspend a commit must ask nothing,
    // so no answer is prepared. After CommitResume it asks again, and a Cancel is ready.
    for (const auto& [kind, steps] : {std::pair(FactsPage, "type Occupation\nkey Tab\ntype 31 Feb 1880"),
                                      std::pair(FamilyPage, "click #112\ntype 31 Feb 1880")})
        for (const auto& [step, answers] :
             {std::pair(CommitSuspend, ""), std::pair(CommitResume, "answer Cancel")}) {
            SCOPED_TRACE(std::to_string(kind) + " " + std::to_string(step));
            Show(kind);
            Play(steps);
            Window_SendMessage(app.view, VIEW_COMMIT, step);
            // The answer has to be lined up before the commit is sent, because Window_SendMessage
            // comes back only when the message has been dealt with, and that includes the box.
            Drive_Play(answers);
            Window_SendMessage(app.view, VIEW_COMMIT, CommitNow);
            Drive_Finish();
        }
}

// Asked again, the user is only led to what is wrong.
TEST_F(MoreAboutTest, ARefusedDateIsToldOnce) {
    Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, 0, DateSet(1800, 0, 0, DatePlain));
    Show(FactsPage);
    Play("type Occupation\nkey Tab\ntype 31 Feb 1880");
    Drive_Play("answer Cancel");
    // 0 means that the page couldn't store what is typed. The one Cancel prepared is used up here.
    EXPECT_EQ(Window_SendMessage(app.view, VIEW_COMMIT, CommitNow), 0);
    Drive_Finish();
    // Still refused, but no answer is waiting now, so a second box would find nobody to close it.
    EXPECT_EQ(Window_SendMessage(app.view, VIEW_COMMIT, CommitAgain), 0);
    Play("");
    EXPECT_EQ(Field(IndRef(john), Field_IndFactByLabel(*app.file, u"Occupation", FactDate)), "");
}

TEST_F(MoreAboutTest, AFullFieldTellsItsLimit) {
    // The limit is told in the status bar, which therefore has to exist before the typing begins.
    app.status_bar = StatusBar_Create(app.main_window, StatusAllKeys, {100});
    Show(AddressPage);
    // Eleven digits are typed into a field for ten, and the last one isn't taken.
    Play("click #1089\ntype 12345678901");
    EXPECT_EQ(Focused(), "1234567890");
    EXPECT_NE(StatusBar_GetText(app.status_bar, 0).find(u"10"), std::u16string::npos);
}

// As when the mouse drags it there from another program: the focus follows, and the text is stored.
TEST_F(MoreAboutTest, TextDroppedIntoAFieldIsItsText) {
    Show(AddressPage);
    Play("click #1085\ntype Mill Lane");
    const Window form = Window_Parent(Focus_Get());
    // Puts the text in without keys and without moving the focus, which is still in #1085 with a
    // street that hasn't been stored. Both texts must arrive, each in its own field.
    Edit_ReplaceSel(Dialog_Item(form, 1087), u"York");
    Play("");
    EXPECT_EQ(Window_Id(Focus_Get()), 1087);
    Window_SendMessage(app.view, VIEW_COMMIT);
    EXPECT_EQ(Field(IndRef(john), IND_STREET_1), "Mill Lane");
    EXPECT_EQ(Field(IndRef(john), IND_CITY), "York");
}

// The records changed behind the page while the user typed.
TEST_F(MoreAboutTest, WhatIsBeingTypedStaysInItsRow) {
    for (int i = 0; i < 3; ++i)
        Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, i, DateSet(1800 + i, 0, 0, DatePlain));
    Show(FactsPage);
    Play("click #1008\ntype Leeds");
    // 1790 is earlier than all three births, so the new fact can shift the rows. Leeds was typed
    // for 1801, the birth with index 1, and has to be stored there whatever row number that fact
    // would get now.
    Fact_SetDate(*app.file, IndRef(john), Field_IndFactByName(*app.file, u"Adoption"), 0,
                 DateSet(1790, 0, 0, DatePlain));
    Window_SendMessage(app.view, VIEW_REBUILD);
    Play("expect #1008 = Leeds\nkey Tab");
    EXPECT_EQ(ToUtf8(Rec_GetFieldText(*app.file, IndRef(john), IND_LINE_0, 1)), "Leeds");
}

TEST_F(MoreAboutTest, AFactOfAnotherNameIsAskedAboutUntilTheUserHasAgreedForGood) {
    Ini_PutBool("Preferences", "FactNameConfirm", true);
    Show(FactsPage);
    Play("type Zither\nkey Tab\ntype 18");
    // The half-typed 18 is cleared and nothing more: the name Zither stays in the new row, so that
    // the date alone is typed next.
    Command(CommandUndo);  // only what is typed here
    EXPECT_EQ(Focused(), "");
    Play("type 1880\nkey Enter 2\nclick #100\nclick Cancel");
    // Cancel in the question must leave no trace of the new name in the file.
    EXPECT_EQ(FactLabel_Find(*app.file, false, u"Zither"), FactNone);
    // The name and date are still in the new row after the Cancel, so Enter is enough to bring the
    // question again, and OK then stores the fact.
    Play("click #1074\nkey Enter\nclick OK\nexpect #1007 = 1880");
    EXPECT_NE(FactLabel_Find(*app.file, false, u"Zither"), FactNone);
}

// Of the facts that have a field in More About: each can be cited there.
TEST_F(MoreAboutTest, AnIllnessHasItsSource) {
    Show(MedicalPage);
    // Shift+Tab leaves the field, which stores the text, and Tab returns to it, so that the
    // command below is about the illness.
    Play("click #1124\ntype Deaf\nkey Shift+Tab\nkey Tab");
    Run(CommandSource, "click #1014\ntype Told by his wife\nclick OK");
    EXPECT_TRUE(Cite_HasAny(*app.file, IndRef(john), IND_MEDICAL));
    EXPECT_FALSE(Cite_HasAny(*app.file, IndRef(john), IND_DEATH_CAUSE));
    // The sign stands beside the illness only. The one beside the cause of death, the field before
    // it, stays empty.
    Play("expect #1125 = §\nexpect #1123 = \"\"\nclick #1118");
    Run(CommandSource, "");
}

TEST_F(MoreAboutTest, FactsAreOfferedByName) {
    Show(FactsPage);
    Play("choose #1072 Occupation\nexpect #1072 = Occupation");
}

// Only a text that was refused comes back as it was typed.
TEST_F(MoreAboutTest, UndoTakesAStoredDateBack) {
    Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, 0, DateSet(1800, 0, 0, DatePlain));
    // Separates the date set up here from what is typed below. In one action with it, Undo would
    // have no 1800 to go back to.
    Undo_BeginAction(*app.file, 0);
    Show(FactsPage);
    Play("click #1002\nkey Ctrl+A\ntype 1850\nkey Tab");
    EXPECT_EQ(Field(IndRef(john), IND_DATE_0), "1850");
    Command(CommandUndo);
    EXPECT_EQ(Field(IndRef(john), IND_DATE_0), "1800");
    Play("expect #1002 = 1800");
}

TEST_F(MoreAboutTest, ANewFactNeedsNoDate) {
    Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, 0, DateSet(1800, 0, 0, DatePlain));
    Show(FactsPage);
    // The second Tab passes over the date, which stays empty, and the click into another row
    // stores the fact with its text alone.
    Play("type Occupation\nkey Tab 2\ntype Miller\nclick #1002");
    EXPECT_EQ(Field(IndRef(john), Field_IndFactByLabel(*app.file, u"Occupation", FactText)), "Miller");
}

TEST_F(MoreAboutTest, ASecondNameGetsTheSurnameUntilItIsClearedAway) {
    Show(FactsPage);
    Play("type Name\nkey Tab");
    // Each case goes on with the text of the last. The caret stands before the offered surname, so
    // Eva makes "Eva Smith". Those are 9 characters, and 8 Backspaces from the end leave "E", to
    // which no surname is added again. Once all is cleared, Eva Miller stays as typed.
    for (const auto& [keys, text] : {std::pair("type E\nkey Backspace\ntype Eva", "Eva Smith"),
                                     {"key End\nkey Backspace 8", "E"},
                                     {"key Ctrl+A\nkey Del\ntype Eva Miller", "Eva Miller"}}) {
        Play(keys);
        EXPECT_EQ(Focused(), text) << keys;
    }
}

// Among several endings the preferred one decides.
TEST_F(MoreAboutTest, AnEndingCanBeChosenAnewUnlessThereAreSeveral) {
    const RecordNo marriage = app.marriage = Rec_NewMrg(*app.file);
    Rec_AddMarriage(*app.file, john, marriage, true);
    Fact_SetDate(*app.file, MrgRef(marriage), MRG_DATE_1, 0, DateSet(1890, 0, 0, DatePlain));
    Show(MarriageFactsPage);
    Play("choose #2053 Annulled");
    EXPECT_EQ(Mrg_GetStatus(*app.file, marriage), StatusAnnulled);
    // The second ending is written past the page, and turning to John makes it read the marriage
    // again. With 1890 and 1895 there, the choice is greyed.
    Fact_SetDate(*app.file, MrgRef(marriage), MRG_DATE_1, 1, DateSet(1895, 0, 0, DatePlain));
    TurnTo(john);
    Play("grey #2053");
}

TEST_F(MoreAboutTest, TheStatusOfAMarriageIsItsOwn) {
    RecordNo marriages[2];
    for (RecordNo& marriage : marriages) {
        marriage = Rec_NewMrg(*app.file);
        Rec_AddMarriage(*app.file, john, marriage, true);
    }
    app.marriage = marriages[0];
    Show(MarriageFactsPage);
    Play("choose #2053 Annulled");
    // The person stays the same and only the marriage changes, so the page must not take a turn to
    // John for one that needs nothing new.
    app.marriage = marriages[1];
    TurnTo(john);
    Play("expect #2053 = None\nchoose #2053 Divorced");
    app.marriage = marriages[0];
    TurnTo(john);
    Play("expect #2053 = Annulled");
    app.marriage = 0;  // the preferred one
    TurnTo(john);
    Play("expect #2053 = Annulled");
    // The records themselves: choosing Divorced in the second marriage must not have reached the
    // first.
    EXPECT_EQ(Mrg_GetStatus(*app.file, marriages[0]), StatusAnnulled);
    EXPECT_EQ(Mrg_GetStatus(*app.file, marriages[1]), StatusDivorced);
}

TEST_F(MoreAboutTest, RenamingAFactForAllThatIsStoppedLeavesEverybodyAsHeWas) {
    const FIELDCODE hobby = Field_IndFactByName(*app.file, u"Hobby");
    // John and 199 new people have the same fact, so that the renaming takes long enough to be
    // stopped on its way.
    for (int i = 0; i < 200; ++i)
        Fact_SetLineText(*app.file, IndRef(i ? Rec_NewInd(*app.file, SexMale) : john), hobby, 0, u"Bees");
    Show(FactsPage);
    // The box gets a turn only when the last one is long enough ago.
    const auto pause = [] { std::this_thread::sleep_for(std::chrono::milliseconds(50)); };
    // Answers true, which stops the work, as soon as more than 0 percent is done. Some people have
    // been renamed by then and must be put back; stopped at the very start, there would be nothing
    // to undo.
    WaitBox_SetWindow({.show = [&](int, int percent) { return pause(), percent > 0; }});
    WaitBox_SetTimes(0);
    WaitBox_Begin();
    pause();
    // The Yes agrees to the change for everybody. After the stop the page has to show Hobby again
    // and not the name that was typed.
    Play("click #1003\nkey Shift+Tab 2\ntype Occupation\nkey Tab\nanswer Yes\nexpect Hobby");
    WaitBox_End();
    // The times and the box belong to the whole program, so they are put back for the tests that
    // follow.
    WaitBox_ResetTimes();
    WaitBox_SetWindow({});
    EXPECT_EQ(Field_IndFactByLabel(*app.file, u"Hobby", FactDate), hobby);
    // John, the first of the new people and the last, so that both those who had their turn before
    // the stop and those who hadn't are looked at.
    for (const RecordNo n : {john, mary + 1, mary + 199})
        EXPECT_EQ(Fact_Count(*app.file, IndRef(n), hobby), 1);
}

TEST_F(MoreAboutTest, HalfATextWaitsWhileTheUserIsInAnotherProgram) {
    Fact_SetLineText(*app.file, IndRef(john), IND_DATE_0, 0, u"Leeds");
    Show(FactsPage);
    // The quotes keep the blank at the end of the unfinished text. It must survive the absence,
    // and York must be added to it on return and not replace it.
    Play("click #1003\nkey Ctrl+A\ntype \"New \"\nprogram away\nprogram back\ntype York\nkey Tab");
    EXPECT_EQ(Field(IndRef(john), IND_LINE_0), "New York");
}

TEST_F(MoreAboutTest, ReadingANoteChangesNothingAndALongOneStaysWhole) {
    // Its 40008 characters are more than a signed 16-bit count, at most 32767, can hold, and its
    // line breaks are a bare \n.
    const std::u16string note = u"one\ntwo " + std::u16string(40000, u'x');
    Note_Set(*app.file, IndRef(john), note);
    Show(NotesPage);
    TurnTo(mary);
    TurnTo(john);
    // The page has shown the note and been left again. Had it stored the text merely because it
    // was left, there would be a step to undo.
    EXPECT_EQ(Cache_GetUndoState(*app.file), UndoNothing);
    EXPECT_EQ(Note_Get(*app.file, IndRef(john)), note);
    Play("type z\nkey Del");
    Window_SendMessage(app.view, VIEW_REBUILD);
    // The z is missing because so long a note takes no further letters, while Del still removes
    // the o of "one". Now that the text has really changed it is stored, with \r\n for its first
    // line break; substr(4) is the rest from "two" on.
    EXPECT_EQ(Note_Get(*app.file, IndRef(john)), u"ne\r\n" + note.substr(4));
}

TEST_F(MoreAboutTest, NothingIsStoredForSomebodyWhoWasDeletedMeanwhile) {
    Show(NotesPage);
    Play("type A story");
    // Deleted while a text typed for him is still waiting. Turning to Mary would store it, but his
    // record is gone, and it must not go into hers.
    Rec_DeleteWithLinks(*app.file, john);
    TurnTo(mary);
    EXPECT_EQ(Note_Get(*app.file, IndRef(mary)), u"");
}

TEST_F(MoreAboutTest, NothingLiesOnSomethingElseInAnyWindow) {
    app.marriage = Rec_NewMrg(*app.file);
    for (const RecordNo partner : {john, mary})
        Rec_AddMarriage(*app.file, partner, app.marriage, partner == john);
    for (int i = 0; i < 40; ++i)
        Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, i, DateSet(1800 + i, 0, 0, DatePlain));
    for (const int kind : {FactsPage, AddressPage, MedicalPage, LineagePage, NotesPage, MarriageFactsPage}) {
        // The window gets its size before the page is shown, so each of the six pages is laid out
        // anew in four sizes, from a small one to a wide one.
        for (const Size size : {Size{720, 500}, {1100, 700}, {1400, 650}, {1920, 1080}}) {
            SCOPED_TRACE(kind);
            Window_Resize(app.main_window, size.cx, size.cy);
            Show(kind);
            ExpectApart(app.view);
            // The fields lie in forms inside the page, so looking at the page's own children isn't
            // enough. A form with fewer than two children has nothing that could overlap.
            for (const Window form : Window_Children(app.view))
                if (Window_Children(form).size() > 1) ExpectApart(form);
        }
    }
}

TEST_F(MoreAboutTest, InAWindowOfAnotherSizeTheFocusIsInTheSameFact) {
    for (int i = 0; i < 40; ++i)
        Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, i, DateSet(1800 + i, 0, 0, DatePlain));
    Show(FactsPage);
    // The first round ends in the stored date 1830. The second goes on to 1835 and types 1777 over
    // it without leaving the field, so the new layouts must also keep a text that isn't in the
    // records yet.
    for (const char* steps : {"click #1002\nkey Down 30", "key Down 5\nkey Ctrl+A\ntype 1777"}) {
        Play(steps);
        const std::string focused = Focused();
        for (const int height : {400, 1000, 350, 700}) {
            Window_Resize(app.main_window, 1100, height);
            Window_SendMessage(app.view, VIEW_RELAYOUT);
            Play("");
            EXPECT_EQ(Focused(), focused) << height;
            EXPECT_TRUE(Window_IsVisible(Focus_Get())) << height;
        }
    }
}

TEST_F(MoreAboutTest, TheBoxesMakeAFactThePreferredOne) {
    for (int i = 0; i < 3; ++i)
        Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, i, DateSet(1800 + i, 0, 0, DatePlain));
    Show(FactsPage);
    // #1015 belongs to the third row, which begins with the date in #1012. The fact becomes the
    // preferred one but keeps its place in the list.
    Play("click #1015\nexpect #1012 = 1802");
    // Field reads the preferred birth, so 1802 answers here and 1800 again after Undo.
    EXPECT_EQ(Field(IndRef(john), IND_DATE_0), "1802");
    Command(CommandUndo);
    EXPECT_EQ(Field(IndRef(john), IND_DATE_0), "1800");
}

TEST_F(MoreAboutTest, TextsGrowWithTheWindow) {
    for (const int kind : {AddressPage, MedicalPage, LineagePage, NotesPage}) {
        Show(kind);
        const auto height_in = [&](int width, int height) {
            Window_Resize(app.main_window, width, height);
            Window_SendMessage(app.view, VIEW_RELAYOUT);
            const auto font = reinterpret_cast<Font>(Window_SendMessage(Focus_Get(), WM_GETFONT));
            // A font's height may be given as a negative number, so the sizes are compared without
            // the sign.
            return std::abs(Font32_GetLogFont(font).height);
        };
        const int small = height_in(600, 350);
        EXPECT_GT(height_in(1500, 1000), small) << kind;
    }
}

// In each page: which field is gone to, and whom the page is about then.
TEST_F(MoreAboutTest, WhatWasFoundIsShownWhereItStands) {
    const auto marry = [&](std::initializer_list<RecordNo> partners) {
        const RecordNo marriage = Rec_NewMrg(*app.file);
        // The sex decides the side on which a partner is added. With Zoe alone the marriage has a
        // wife and no husband, which two of the cases below need.
        for (const RecordNo partner : partners)
            Rec_AddMarriage(*app.file, partner, marriage, Ind_GetSex(*app.file, partner) == SexMale);
        return marriage;
    };
    const RecordNo zoe = Rec_NewInd(*app.file, SexFemale), tim = Rec_NewInd(*app.file, SexMale);
    Ind_SetName(*app.file, zoe, IND_NAME, Name_SetText(u"Zoe Hill"));
    Ind_SetName(*app.file, tim, IND_NAME, Name_SetText(u"Tim Wood"));
    const RecordNo couple = marry({john, mary}), alone = marry({zoe});
    for (const RecordNo person : {john, mary, zoe, tim})
        Fact_SetDate(*app.file, IndRef(person), IND_DATE_1, 0, DateSet(1900, 0, 0, DatePlain));
    int noted = 0;
    // Counts the entries for the history in place of making them.
    View_Services().add_to_history = [&](AppState&, int, RecordNo, RecordNo) { ++noted; };

    const struct {
        const char* what;
        unsigned message;
        RecordNo record;
        FIELDCODE field;
    } found[] = {{"Mary's city", VIEW_GO_TO_INDIVIDUAL, mary, IND_CITY},
                 {"Tim's death", VIEW_GO_TO_INDIVIDUAL, tim, IND_DATE_1},
                 {"Zoe's title", VIEW_GO_TO_INDIVIDUAL, zoe, IND_TITLE},
                 {"somebody deleted", VIEW_GO_TO_INDIVIDUAL, 99, IND_NAME},
                 {"a wife's death", VIEW_GO_TO_WIFE, couple, IND_DATE_1},
                 {"a husband's illness", VIEW_GO_TO_HUSBAND, couple, IND_MEDICAL},
                 {"a lone woman's wedding", VIEW_GO_TO_WIFE, alone, MRG_DATE_0},
                 {"the husband she hasn't", VIEW_GO_TO_HUSBAND, alone, IND_NAME},
                 {"a family that is gone", VIEW_GO_TO_WIFE, 9999, IND_NAME}};
    std::string all;
    for (const int kind : {FactsPage, AddressPage, MedicalPage, LineagePage, NotesPage, MarriageFactsPage}) {
        for (const auto& each : found) {
            // Marriage, page and counter are set anew for each search, since the one before may
            // have led to other people.
            app.marriage = couple;
            Show(kind);
            noted = 0;
            // The answer tells whether this page has the field and the record. If not, it is 0,
            // and the search has to go on elsewhere.
            const bool shown =
                Window_SendMessage(app.view, each.message, static_cast<WParam>(each.field), each.record);
            Play("");
            // One entry if the place was shown, none if it wasn't.
            EXPECT_EQ(noted, shown) << each.what;
            const std::string title = ToUtf8(Window_GetText(Dialog_Item(app.view, 900)));
            // The first case of each page also writes a heading, the page's title up to its first
            // blank. Each case then adds one line, with the title, the field that has the focus
            // and its text if it was shown.
            all += (&each == found ? title.substr(0, title.find(' ')) + ":\n" : "") + "  " + each.what +
                   ": " +
                   (shown ? title + " #" + std::to_string(Window_Id(Focus_Get())) + " \"" + Focused() + "\""
                          : "is looked for elsewhere") +
                   "\n";
        }
    }
    ExpectAsKept("more_about_found", all);
}

TEST_F(MoreAboutTest, MenusOfferWhatEachPageCanDo) {
    // Gives the scrapbook a maker that returns an empty page as long as the menus are described.
    // It is taken away again at the end, so that other tests don't find it.
    ViewKind_SetMaker({ScrapbookView}, {.page = [](int, AppState&) { return ViewPage(); }});
    app.marriage = Rec_NewMrg(*app.file);
    for (const RecordNo partner : {john, mary})
        Rec_AddMarriage(*app.file, partner, app.marriage, partner == john);
    std::string all;
    for (const bool read_only : {false, true}) {
        app.archive_mode = read_only;
        for (const int kind :
             {FactsPage, AddressPage, MedicalPage, LineagePage, NotesPage, MarriageFactsPage}) {
            Show(kind);
            all += ToUtf8(Window_GetText(Dialog_Item(app.view, 900))) +
                   (read_only ? ", in an archive\n" : "\n") + DescribeMenus();
            // In an archive only the untouched page is described; the part with a typed text is
            // for files that can be changed.
            if (read_only) continue;
            Play("type 12\nkey Ctrl+A");
            all += "With a typed text that is selected\n" + DescribeMenus();
        }
    }
    ViewKind_SetMaker({ScrapbookView}, {});
    ExpectAsKept("more_about_menus", all);
}

// Where each key leads, and which rows are in sight then: "#1002 1804 (from 1803)".
TEST_F(MoreAboutTest, KeysLeadThroughFactsAsBefore) {
    const FIELDCODE job = Field_IndFactByName(*app.file, u"Job");
    for (int i = 0; i < 30; ++i)
        Fact_SetDate(*app.file, IndRef(john), job, i, DateSet(1801 + i, 0, 0, DatePlain));
    for (const int year : {1790, 1791})
        Fact_SetDate(*app.file, IndRef(john), IND_DATE_0, year - 1790, DateSet(year, 0, 0, DatePlain));
    // A low window, so that the 32 facts don't fit and the keys have to scroll.
    Window_Resize(app.main_window, 1100, 500);
    Show(FactsPage);
    // #1002 is the date in the topmost row in sight, so "from" tells how far the list has
    // scrolled.
    const auto place = [&] {
        const Window form = Window_Parent(Focus_Get());
        return "#" + std::to_string(Window_Id(Focus_Get())) + " " + Focused() + " (from " +
               ToUtf8(Window_GetText(Dialog_Item(form, 1002))) + ")";
    };
    std::string all;
    // The steps aren't independent: each starts where the last one ended. One put in or changed in
    // the middle can alter all the lines kept after it.
    for (const char* keys : {"key Tab",
                             "key Tab",
                             "key Shift+Tab 3",
                             "key Down",
                             "key Up",
                             "key Down 2",
                             "key Enter",
                             "key Enter",
                             "key Enter",
                             "key Tab 3",
                             "key Ctrl+Down",
                             "key Ctrl+Down 3",
                             "key Ctrl+Up 2",
                             "key PgDn",
                             "key PgDn",
                             "key PgUp",
                             "key Ctrl+End",
                             "key Up",
                             "key Down 2",
                             "key Shift+Tab",
                             "key Tab",
                             "key Tab 2",
                             "key Tab",
                             "key Enter 4",
                             "key Ctrl+Home",
                             "key Tab 2\nkey Down 12",
                             "key Down",
                             "key Tab",
                             "key Tab",
                             "key Up 14",
                             "key Up",
                             "key Shift+Tab",
                             "key Ctrl+End\nkey PgUp\nkey Up 20",
                             "key Shift+Tab 2",
                             "key PgDn",
                             "key Down 5\nkey Shift+Tab",
                             "wheel #1002 -5",
                             "wheel #1002 3",
                             "click #1072\nkey Enter",
                             "key Down",
                             "click #1072\nkey Ctrl+A\ntype Job\nkey Enter",
                             "key Enter",
                             "key Shift+Tab",
                             "key Down",
                             "click #1074\nkey Tab",
                             "click #1074\nkey Enter"}) {
        Play(keys);
        std::string line = keys;
        // Some steps have several lines. With commas between them each result stays on one line of
        // the kept text.
        std::ranges::replace(line, '\n', ',');
        all += line + ": " + place() + "\n";
    }
    ExpectAsKept("facts_keys", all);

    // A smaller window still shows the row in which the user is.
    Play("key Ctrl+Home\nkey Tab\nkey Down 14");
    const std::string year = Focused();
    // The heights go down, up and down again, so the row has to be found both when rows are lost
    // and when there is room for more.
    for (const int height : {350, 900, 400}) {
        Window_Resize(app.main_window, 1100, height);
        Window_SendMessage(app.view, VIEW_RELAYOUT);
        Play("");
        EXPECT_EQ(Focused(), year) << height;
        EXPECT_TRUE(Window_IsVisible(Focus_Get())) << height;
    }
}

}  // namespace
