// Families typed in on the family page, by keys as a user would. The records are looked at, not the widgets.

#include "editors/family/family_page_test.h"

#include "model/facts/facts.h"
#include "model/facts/own_labels.h"
#include "model/fields/field_values.h"
#include "model/file_changes.h"
#include "model/sources/citations.h"
#include "platform/base/errors/error.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/services/clipboard.h"
#include "storage/file/preferences.h"
#include "storage/file/test_hook.h"
#include "support/kept_text.h"
#include "texts/labels.h"
#include "viewkit/fastfields/word_lists.h"
#include "viewkit/frame/key_state.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/help_aids.h"

namespace {

// Types, clicks and sends commands to the family page as a user would, and then compares the
// records, the shown texts and the focus with what is expected. Play runs the written steps, and
// leaving a field stores what was typed there; Field then reads it from the file. Command sends a
// command to the page, with CommandUndo undoing and redoing by turns. Where a command opens a
// dialog, Drive_Play is given the steps beforehand, and MsgBox_SetAnswer sets what message boxes
// return. After a direct change to the records, VIEW_REBUILD makes the page read them again.
TEST_F(FamilyPageTest, AWholeFamilyWithoutTheMouse) {
    // What isn't typed in full matters here: bo becomes Boston, which was typed for the husband;
    // Ann, Ben, Carl and Dora get their father's surname; and a new child is F until another sex
    // is typed, so Dora's and Eve's is passed over with Tab. Miller, Eve already has a surname in
    // front and stays as it is.
    Play(
        "type John Miller\nkey Tab\ntype 3 Mar 1850\nkey Tab\ntype Boston\nkey Tab\n"
        "type 1910\nkey Tab 4\n"  // past the burial
        "type Mary Baker\nkey Tab\ntype 1855\nkey Tab\ntype bo\nkey Tab 5\n"
        "type 5 May 1875\nkey Tab\ntype Salem\nkey Tab\n"
        "type Ann\nkey Tab\ntype F\nkey Tab\ntype 1876\nkey Tab\n"
        "type Ben\nkey Tab\ntype m\nkey Tab\ntype 1878\nkey Tab\n"
        "type Carl\nkey Tab\ntype m\nkey Tab\ntype 1880\nkey Tab\n"
        "type Dora\nkey Tab\nkey Tab\ntype 1882\nkey Tab\n"
        "type Miller, Eve\nkey Tab\nkey Tab\ntype 1884\nkey Tab\n");
    const FamilyFile& f = *app.file;
    // Two parents and five children. Leaving the last date leads on to a new row, which may not
    // make a person as long as it is empty.
    ASSERT_EQ(Ind_GetCount(f), 7u);
    const RecordNo marriage = State().now.family.marriage;
    std::string children;
    for (const RecordNo child : Rec_GetChildren(f, marriage))
        children += Field(IndRef(child), IND_NAME) + "," + Field(IndRef(child), IND_SEX) + "," +
                    Field(IndRef(child), IND_DATE_0) + ";";
    EXPECT_EQ(
        children,
        "Ann Miller,F,1876;Ben Miller,M,1878;Carl Miller,M,1880;Dora Miller,F,1882;Miller, Eve,F,1884;");
    EXPECT_EQ(Field(IndRef(Rec_GetHusband(f, marriage)), IND_NAME), "John Miller");
    EXPECT_EQ(Field(IndRef(Rec_GetWife(f, marriage)), IND_LINE_0), "Boston");
    EXPECT_EQ(Field(MrgRef(marriage), MRG_LINE_0), "Salem");
}

// Typed in any order, the same people end up in one family, and each step can be taken back and brought
// again.
TEST_F(FamilyPageTest, StepsAreUndoneAndRedone) {
    struct Step {
        const char* keys;
        unsigned people;  // afterwards
        int children;
        // Whether there is a marriage record. A lone child needs none, but the second child does,
        // since the marriage is what ties the two together before a parent is known.
        bool family;
        int action;
    };
    const Step steps[] = {
        {"click #170\ntype Tim Wood\nkey Tab", 1, 1, false, 15},
        {"click #180\ntype Una\nkey Tab", 2, 2, true, 15},
        {"click #130\ntype Vera Hill\nkey Tab", 3, 2, true, 14},
        {"click #101\ntype Will Wood\nkey Tab", 4, 2, true, 13},
    };
    for (const Step& step : steps) {
        SCOPED_TRACE(step.keys);
        const unsigned before = Ind_GetCount(*app.file);
        const auto expect_done = [&] {
            EXPECT_EQ(Ind_GetCount(*app.file), step.people);
            EXPECT_EQ(FamPage_ChildCount(State()), step.children);
            EXPECT_EQ(State().now.family.marriage != 0, step.family);
        };
        Play(step.keys);
        expect_done();
        EXPECT_EQ(Undo_GetAction(*app.file), step.action) << "names it in the menu";
        Command(CommandUndo);
        EXPECT_EQ(Ind_GetCount(*app.file), before);
        FamPage_Layout(State());  // the window has another size meanwhile
        Command(CommandUndo);
        expect_done();
    }
    const ShownFamily family = State().now.family;
    for (int i = 1; i <= 2; ++i) {
        const RecordNo child = Rec_GetChild(*app.file, family.marriage, i);
        EXPECT_EQ(Rec_GetFather(*app.file, child, true), family.husband);
        EXPECT_EQ(Rec_GetMother(*app.file, child, true), family.wife);
    }

    // The text of a field comes back by itself; what was typed there is on the disk.
    Play("click #112\ntype 1850\nkey Tab\nclick #112\nkey Ctrl+A\ntype 1851\nkey Tab");
    Command(CommandUndo);
    EXPECT_EQ(Field(IndRef(family.husband), IND_DATE_0), "1850");
    Command(CommandUndo);
    EXPECT_EQ(Field(IndRef(family.husband), IND_DATE_0), "1851");
    EXPECT_FALSE(Cache_IsChanged(app.file.get()));

    // Emptied, the birth is gone as a whole, and comes back as a whole.
    Play("click #112\nkey Ctrl+A\nkey Del\nkey Tab");
    EXPECT_EQ(Field(IndRef(family.husband), IND_DATE_0), "");
    Command(CommandUndo);
    EXPECT_EQ(Field(IndRef(family.husband), IND_DATE_0), "1851");
}

// What a typed text moves elsewhere comes back with it.
TEST_F(FamilyPageTest, UndoOfADateOrASexTakesBackWhatFollowed) {
    Play("type Tim Wood\nkey Tab\nclick #130\ntype Vera Hill\nkey Tab\nclick #170\ntype Ann\nkey Tab");
    const ShownFamily first = State().now.family;
    const RecordNo ann = FamPage_ChildInRow(State(), 0);
    // The husband and Ann each get another marriage, dated 1850. Typing 1870 for the marriage on
    // the page can then change the order of his two, and making Ann male concerns the marriage in
    // which she stands as the wife. The undo has to restore these as well as the typed field.
    for (const RecordNo person : {first.husband, ann}) {
        const RecordNo marriage = Rec_NewMrg(*app.file);
        Rec_AddMarriage(*app.file, person, marriage, person == first.husband);
        Mrg_SetFactDate(*app.file, marriage, MRG_DATE_0, DateSet(1850, 0, 0, DatePlain));
    }
    Undo_BeginAction(*app.file, 0);
    const std::string before = Everything(*app.file);
    for (const char* typed : {"click #159\ntype 1870\nkey Tab", "click #171\nkey Ctrl+A\ntype M\nkey Tab"}) {
        SCOPED_TRACE(typed);
        Play(typed);
        const std::string after = Everything(*app.file);
        EXPECT_NE(after, before);
        // Undo, redo and undo again: the file ends as it was in before, from which the next text
        // starts.
        Command(CommandUndo);
        EXPECT_EQ(WhatChanged(before, Everything(*app.file)), "");
        Command(CommandUndo);
        EXPECT_EQ(WhatChanged(after, Everything(*app.file)), "");
        Command(CommandUndo);
    }
    // A refused one can be had back, as in every field.
    Play("click #159\ntype 31 Feb 1870\nkey Tab\nanswer Cancel");
    Command(CommandUndo);
    EXPECT_EQ(Shown(MarriageDate), "31 Feb 1870");
}

// Nobody has moved yet, but the page has.
TEST_F(FamilyPageTest, UndoLeadsBackFromANewSpouseOrNewParents) {
    Play("type Tim Wood\nkey Tab\nclick #130\ntype Vera Hill\nkey Tab\nclick #170\ntype Ann\nkey Tab");
    MsgBox_SetAnswer([](const std::u16string&, unsigned) { return IDNO; });
    const ShownFamily family = State().now.family;
    for (const auto& [place, command, steps] :
         {std::tuple{"click #101", CommandOtherSpouses, "click #1007"},
          std::tuple{"click #170", CommandOtherParents, "click #1007\nclick OK"}}) {
        SCOPED_TRACE(place);
        Play(place);
        Drive_Play(steps);
        Command(command);
        // A copy, since the family in the state changes with the page. Its marriage is 0: the page
        // shows a place for the new ones, but no record has been made for them yet.
        const ShownFamily alone = State().now.family;
        EXPECT_EQ(alone.marriage, 0u);
        Command(CommandUndo);
        EXPECT_EQ(State().now.family, family);
        Command(CommandUndo);
        EXPECT_EQ(State().now.family, alone);
        // The third undo returns to the family, so that the next case finds the field it clicks
        // on.
        Command(CommandUndo);
    }
}

// The rows have scrolled since: the date goes back to the child it belongs to, in a window of any size.
TEST_F(FamilyPageTest, UndoFindsTheChildAgain) {
    std::string steps = "type Tim Wood\nkey Tab\nclick #170\n";
    for (const char* name : {"Ann", "Ben", "Carl", "Dora", "Eve", "Finn"})
        steps += std::string("type ") + name + "\nkey Tab 2\ntype 1850\nkey Tab\n";
    Play(steps);
    const auto dates = [&] {
        std::string all;
        for (const RecordNo child : Rec_GetChildren(*app.file, State().now.family.marriage))
            all += Field(IndRef(child), IND_DATE_0) + " ";
        return all;
    };
    for (const int height : {350, 1200}) {
        SCOPED_TRACE(height);
        Resize(height);
        // Ctrl+End goes to the empty row behind Finn, Up to his name and two Tabs past the sex to
        // his date. Ctrl+Home then stores 1860 and goes to the top, so in the low window his row
        // can hold another child when the undo comes.
        Play("key Ctrl+End\nkey Up\nkey Tab 2\ntype 1860\nkey Ctrl+Home");
        EXPECT_EQ(dates(), "1850 1850 1850 1850 1850 1860 ");
        Command(CommandUndo);
        EXPECT_EQ(dates(), "1850 1850 1850 1850 1850 1850 ");
    }
}

// Typing a child's whole name, or another surname, is as easy as leaving the surname to the page.
TEST_F(FamilyPageTest, SurnamesComeAlong) {
    // While a child's name is typed, the surname is proposed behind it. Del removes the proposal,
    // which leaves Carl Hill with a surname of his own; without it Dora May becomes Dora May Wood,
    // May being taken for a given name. Ben Wood, typed in full, gets no second Wood.
    Play(
        "type Tim Wood\nkey Tab\nclick #170\n"
        "type Ann\nkey Tab 3\ntype Ben Wood\nkey Tab 3\ntype Carl Hill\nkey Del\nkey Tab 3\ntype Dora "
        "May\nkey Tab");
    std::string names;
    for (const RecordNo child : Rec_GetChildren(*app.file, State().now.family.marriage))
        names += Field(IndRef(child), IND_NAME) + ",";
    EXPECT_EQ(names, "Ann Wood,Ben Wood,Carl Hill,Dora May Wood,");

    // What the field holds while a name is typed, also by whoever types over what is there.
    Key_InstallHook();
    // The proposed surname stands selected behind what was typed, so the next key decides its
    // fate. End keeps it, and an x then gives E Woodx; Backspace after E takes the proposal and
    // the letter together; a comma typed after Hill puts the surname in front, so Wood goes. A
    // backslash begins a surname, so none is added to it, and in the middle of a text, as in Eve
    // Wod, nothing is proposed.
    const std::pair<const char*, const char*> typed[] = {{"type E", "E Wood"},
                                                         {"type Eve", "Eve Wood"},
                                                         {"type \"Eve M\"", "Eve M Wood"},
                                                         {"type E\nkey End\ntype x", "E Woodx"},
                                                         {"type E\nkey Home\ntype St", "StE Wood"},
                                                         {"type Eve Wood", "Eve Wood"},
                                                         {"type E\nkey Backspace", ""},
                                                         {"type E\nkey Backspace\ntype F", "F Wood"},
                                                         {"type Eve\nkey Ctrl+A\ntype Ann", "Ann Wood"},
                                                         {"type E Hill\nkey Ctrl+A\ntype A Hill", "A Hill"},
                                                         {"type Eve Wod\nkey Left\ntype o", "Eve Wood"},
                                                         {"type Eve\nkey Home\ntype Hill,", "Hill,Eve"},
                                                         {"type \\van", "\\van"},
                                                         {"type 1", "1 Wood"}};
    for (const bool overtypes : {false, true}) {
        if (overtypes) Play("key Ins");
        for (const auto& [keys, text] : typed) {
            // In overtype mode the texts that need no other key are repeated: typing over must not
            // eat into the proposed surname.
            if (overtypes && std::string_view(keys).find("key") != std::string_view::npos) continue;
            Play("click #310\n" + std::string(keys));
            EXPECT_EQ(Shown(310), text) << keys << overtypes;
            Play("key Ctrl+A\nkey Del");
        }
    }
    Play("key Ins");
    Key_RemoveHook();
}

TEST_F(FamilyPageTest, NoSurnameComesBehindOneThatWasTyped) {
    // With Ida in the file, Peters is a surname already known there. Eva Peters gets Kowalski all
    // the same, so being known isn't enough to stop the proposal.
    Ind_SetName(*app.file, Rec_NewInd(*app.file, SexFemale), IND_NAME, Name_SetText(u"Ida Peters"));
    Play("type Jan Kowalski\nkey Tab\nclick #170");
    // Another form of the father's surname, Kowalska beside Kowalski, counts as typed, in capitals
    // and before Jr too, and so does a double name that contains it. Kowalskaya is no such form
    // and gets Kowalski behind it.
    const std::pair<const char*, const char*> typed[] = {{"Anna", "Anna Kowalski"},
                                                         {"Anna Kowalska", "Anna Kowalska"},
                                                         {"Anna KOWALSKA", "Anna KOWALSKA"},
                                                         {"Anna Kowalskaya", "Anna Kowalskaya Kowalski"},
                                                         {"Anna Kowalska Jr", "Anna Kowalska Jr"},
                                                         {"Eva Kowalski-Peters", "Eva Kowalski-Peters"},
                                                         {"Eva Peters", "Eva Peters Kowalski"},
                                                         {"Peters", "Peters Kowalski"}};
    for (const auto& [keys, text] : typed) {
        Play("type " + std::string(keys));
        EXPECT_EQ(Shown(ChildName), text);
        Play("key Ctrl+A\nkey Del");
    }
    // A child whom he only fosters lends its brothers and sisters nothing.
    Play("type Tom \\Peters\\\nkey Tab");
    const RecordNo tom = Rec_GetChildren(*app.file, State().now.family.marriage).at(0);
    // The link is read, changed on the father's side and written back, so the mother's side keeps
    // its values. The 1 stands for the child's first parents.
    ParentLink link = Rec_GetParentLink(*app.file, tom, 1);
    link.father.parentage = ParentageFoster;
    Rec_SetParentLink(*app.file, tom, 1, link);
    Play("click #180\ntype Max");
    EXPECT_EQ(Shown(180), "Max Kowalski");
}

// What is taken back is seen, and then the user is where he was.
TEST_F(FamilyPageTest, UndoLeadsToWhatItChanges) {
    Play("type Tim Wood\nkey Tab\ntype 1850\nkey Tab\nclick #112\nkey Ctrl+A\ntype 1851\nkey Tab 2");
    // The text changed last is 1851 in the birth date, and the two Tabs after it led to the death
    // date. The undo goes to the birth, the redo returns to the death where the user was, and
    // another undo goes to the birth again.
    const int places[] = {BirthDate, DeathDate, BirthDate};
    for (const int place : places) {
        Command(CommandUndo);
        EXPECT_EQ(Window_Id(Focus_Get()), place);
    }
}

TEST_F(FamilyPageTest, OnlyHeadingsAreBold) {
    for (const int height : {350, 1200}) {
        Resize(height);
        std::string bold;
        for (int id = 100; id < 300; ++id)
            if (const Window control = Dialog_Item(page.window, id); control && Window_IsVisible(control)) {
                const auto font = reinterpret_cast<Font>(Window_SendMessage(control, WM_GETFONT));
                // Windows counts 400 as the normal weight, so anything heavier is bold.
                if (Font32_GetLogFont(font).weight > 400) bold += Shown(id) + ";";
            }
        EXPECT_EQ(bold, "Husband;Wife;Married;Children;") << height;
    }
}

TEST_F(FamilyPageTest, AnotherNameIsAskedAbout) {
    Play("type Tim Wood\nkey Tab");
    const RecordNo person = State().now.family.husband;
    int answer = IDNO, asked = 0;
    // The answer is captured by reference and can be changed between the two attempts. Boxes
    // without Yes and No get OK and aren't counted in asked.
    MsgBox_SetAnswer([&](const std::u16string&, unsigned style) {
        if ((style & 15) != MB_YESNO) return int{IDOK};
        ++asked;
        return answer;
    });
    Play("click #101\nkey Ctrl+A\ntype Tom Wood\nkey Tab");
    EXPECT_EQ(Field(IndRef(person), IND_NAME), "Tim Wood");
    answer = IDYES;
    Play("click #101\nkey Ctrl+A\ntype Tom Wood\nkey Tab");
    MsgBox_SetAnswer({});
    EXPECT_EQ(Field(IndRef(person), IND_NAME), "Tom Wood");
    EXPECT_EQ(asked, 2);
}

// From the couple to his parents, who are typed in there, and back by the tab of the child.
TEST_F(FamilyPageTest, LeadsToParentsAndChildren) {
    Play("type Tim Wood\nkey Tab\nclick #130\ntype Vera Hill\nkey Tab");
    const ShownFamily couple = State().now.family;
    // Tim becomes the child of a family without parents, and the focus is on the father's name, so
    // what is typed next makes his father.
    Command(KeyHusbandsParents);
    Play("type Old Wood\nkey Tab");
    EXPECT_EQ(Rec_GetFather(*app.file, couple.husband, true), State().now.family.husband);
    Play("click #170");
    Command(KeyChild);
    EXPECT_EQ(State().now.family, couple);
}

// Others beside those by birth: one parent may stay, and the typing goes on where the new one belongs.
TEST_F(FamilyPageTest, OtherParentsAreTypedInWithTheirTies) {
    Play("type Tim Wood\nkey Tab\nclick #130\ntype Vera Hill\nkey Tab\nclick #170\ntype Ann\nkey Tab");
    const ShownFamily family = State().now.family;
    const RecordNo ann = FamPage_ChildInRow(State(), 0);
    // The first two choices keep one of Ann's parents: beside her father the new mother is a
    // step-parent, beside her mother the new father is. In the third nobody stays; the father's
    // tie is chosen as Foster, and the mother's, which isn't chosen, is expected to be adoption.
    // The focus is the name field where the typing goes on.
    const struct {
        const char* choice;
        int focus;
        const char* name;
        int father, mother;
    } cases[] = {
        {"click #1033\n", WifeName, "Zoe May", ParentageNatural, ParentageStep},
        {"click #1032\n", HusbandName, "Max Dahl", ParentageStep, ParentageNatural},
        {"choose #1036 Foster\n", HusbandName, "Carl Gray", ParentageFoster, ParentageAdopted},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        FamPage_Show(State(), {.marriage = family.marriage});
        Play("click #170");
        Drive_Play("click Create new parents\n" + std::string(each.choice) + "click OK");
        Command(CommandOtherParents);
        EXPECT_EQ(Window_Id(Focus_Get()), each.focus);
        Play("type " + std::string(each.name) + "\nkey Tab");
        const RecordNo marriage = State().now.family.marriage;
        const ParentLink link = Rec_GetParentLink(*app.file, ann, Rec_FindParents(*app.file, marriage, ann));
        EXPECT_EQ(link.father.parentage, each.father);
        EXPECT_EQ(link.mother.parentage, each.mother);
        EXPECT_EQ(Rec_GetFather(*app.file, ann, true), family.husband);
        EXPECT_EQ(Rec_GetMother(*app.file, ann, true), family.wife);
    }
    // The parents by birth and one more pair from each case.
    EXPECT_EQ(Rec_GetParentsCount(*app.file, ann), 4);
}

// The tabs at the right edge: each beside those it belongs to.
TEST_F(FamilyPageTest, TabsLeadToParentsAndFamilies) {
    Play(
        "type Timothy Wood\nkey Tab\nclick #130\ntype Vera Hill\nkey Tab\nclick #170\ntype Ann\nkey Tab\n"
        "click #180\ntype Ben\nkey Tab");
    const ShownFamily family = State().now.family;
    const auto shown = [&] {
        const ShownFamily& now = State().now.family;
        const RecordNo child = Family_Child(*app.file, now, 1);
        std::string all;
        for (const RecordNo person : {now.husband, now.wife, child})
            all += (person ? Field(IndRef(person), IND_NAME) : "-") + "; ";
        return all;
    };
    // A tab beside a parent leads to the family in which he is a child, here still without
    // parents. A tab beside a child leads to the family in which he is a partner. Ben stands there
    // as the wife like Ann, because no sex was typed for him and a new child is F.
    const std::pair<const char*, const char*> tabs[] = {{"Timothy", "-; -; Timothy Wood; "},
                                                        {"Vera", "-; -; Vera Hill; "},
                                                        {"Ann", "-; Ann Wood; -; "},
                                                        {"Ben", "-; Ben Wood; -; "}};
    for (const auto& [tab, people] : tabs)
        for (const std::string& step :
             {"drag \"" + std::string(tab) + "\" to #101", "click \"" + std::string(tab) + "\""}) {
            FamPage_Show(State(), {.marriage = family.marriage});
            Play("");
            const std::string before = shown();
            Play(step);
            EXPECT_EQ(shown(), step.starts_with("drag") ? before : people) << step;
        }
}

// As when the mouse drags it there from another program.
TEST_F(FamilyPageTest, TextDroppedIntoAFieldIsItsText) {
    Play("type Tim Wood\nkey Tab\ntype 1850");
    // The text arrives in a field that doesn't have the focus, while 1850 is still being typed
    // elsewhere. The page has to move there itself and store the 1850 on the way.
    Edit_ReplaceSel(Dialog_Item(page.window, DeathPlace), u"York");
    Play("");
    EXPECT_EQ(Window_Id(Focus_Get()), DeathPlace);
    Play("key Tab");
    EXPECT_EQ(Field(IndRef(1), IND_DATE_0), "1850");
    EXPECT_EQ(Field(IndRef(1), IND_LINE_1), "York");
}

// Whom the file remembers as the last one.
TEST_F(FamilyPageTest, BeginsWithTheCurrentPersonOfTheFile) {
    Play("type Tim Wood\nkey Tab");
    Command(CommandAddUnrelated);
    Play("type Abe Able\nkey Tab");
    const RecordNo abe = State().now.family.husband;
    Command(CommandAddUnrelated);
    Play("type Cy Coe\nkey Tab");
    const RecordNo cy = State().now.family.husband;
    DBPrefsSetCurrentInd(*app.file, cy);
    // Without a chosen person the page starts with Cy, the current one of the file; Abe, chosen in
    // the program, goes before him.
    for (const auto& [chosen, shown] : {std::pair(RecordNo(), "Cy Coe"), std::pair(abe, "Abe Able")}) {
        Window_Destroy(std::exchange(app.view, nullptr));
        app.individual = chosen;
        app.marriage = 0;
        Open();
        Play(std::string("expect #101 = ") + shown);
    }
}

TEST_F(FamilyPageTest, TheStatusBarNamesRelativesAsTheyAreCalledNow) {
    app.status_bar = StatusBar_Create(app.main_window, StatusAllKeys, {100, 100, 100});
    Play("type Tim Wood\nkey Tab\nclick #170\ntype Ann\nkey Tab\nclick #170");
    const RecordNo ann = FamPage_ChildInRow(State(), 0), max = Rec_NewInd(*app.file, SexMale),
                   marriage = Rec_NewMrg(*app.file);
    Rec_AddMarriage(*app.file, max, marriage, true);
    Rec_AddMarriage(*app.file, ann, marriage, false);
    // The name is changed in the record, behind the back of the page. In the second round Moritz
    // must replace Max, so a text put together earlier won't do.
    for (const std::u16string name : {u"Max Hill", u"Moritz Hill"}) {
        Ind_SetName(*app.file, max, IND_NAME, Name_SetText(name));
        Window_SendMessage(page.window, VIEW_REBUILD);
        EXPECT_TRUE(StatusBar_GetText(app.status_bar, 0).find(name) != name.npos);
    }
}

// From another view he comes back to where he was, unless somebody else was chosen there.
TEST_F(FamilyPageTest, IsShownAgainAsItWasLeft) {
    Play(
        "type Tim Wood\nkey Tab\nclick #130\ntype Vera Hill\nkey Tab\nclick #170\ntype Ann\nkey Tab\nclick "
        "#143");
    const RecordNo ann = FamPage_ChildInRow(State(), 0), vera = State().now.family.wife;
    Reopen();
    EXPECT_EQ(Window_Id(Focus_Get()), BirthPlace + WifeOffset);
    Play("click #172");
    Reopen();
    EXPECT_EQ(Window_Id(Focus_Get()), ChildDate);
    // From here somebody else is chosen: Ann is made current while no view is open, and the page
    // opens with her as a wife without a husband, not with the family where she is the child.
    Window_SendMessage(page.window, VIEW_MAKE_CURRENT);
    Window_Destroy(std::exchange(app.view, nullptr));
    Main_SetCurrent(app, ann, 0);
    Open();
    Play("expect #130 = Ann Wood\nexpect #101 = \"\"");

    // A wife who waits for another husband isn't back with the first because Back leads to her.
    FamPage_Show(State(), {.individual = vera, .alone = true});
    // The page now shows Vera apart from Tim, although they are married in the file. Choosing her
    // again must lead back to this state, with the husband's field empty.
    Window_SendMessage(page.window, VIEW_MAKE_CURRENT);
    Window_Destroy(std::exchange(app.view, nullptr));
    Main_SetCurrent(app, vera, 0);
    Open();
    Play("expect #130 = \"Vera Hill\"\nexpect #101 = \"\"");
}

// What was refused can be had back, to be mended.
TEST_F(FamilyPageTest, ARefusedDateComesBackWithUndo) {
    Play(
        "type Tim Wood\nkey Tab\ntype 1850\nkey Tab\nclick #118\ntype 1900\nkey Tab\nclick #112\nkey Ctrl+A\n"
        "type 31 Feb 1851\nkey Tab\nanswer Cancel");
    EXPECT_EQ(Shown(BirthDate), "1850");
    // The refused text comes back before the stored 1900 is taken back, though that was the last
    // change to the file.
    Command(CommandUndo);
    EXPECT_EQ(Shown(BirthDate), "31 Feb 1851");
    Play("key Ctrl+A\ntype 1852\nkey Tab");
    EXPECT_EQ(Field(IndRef(1), IND_DATE_0), "1852");
}

// Whoever was shown before can be gone back to, and whoever is new, too.
TEST_F(FamilyPageTest, EveryWayToSomebodyElseIsNoted) {
    std::string noted;
    // A person who has just been made has no name yet when he is noted, and leaves a bare comma.
    // So typing Tim and Vera gives two commas, while going back to Tim gives his name, and a page
    // without a person gives nobody.
    View_Services().add_to_history = [&](AppState&, int, RecordNo person, RecordNo) {
        noted += person ? Field(IndRef(person), IND_NAME) + "," : "nobody,";
    };
    const struct {
        // 0 if the steps are typed into the page; otherwise the steps are for the dialog that the
        // command opens, if it opens one.
        int command;
        const char *steps, *noted;
    } ways[] = {
        {0, "type Tim Wood\nkey Tab\nclick #130\ntype Vera Hill\nkey Tab", ",,"},
        {KeyHusbandsParents, "", "nobody,"},
        {0, "type Old Wood\nkey Tab\nclick #170", ","},
        {KeyChild, "", "Tim Wood,"},
        {KeyHusbandsParents, "", "Old Wood,"},
        {KeyChild, "", "Tim Wood,"},
        {KeyOtherSpouses, "click Create a new spouse", ""},
        {0, "type Zoe May\nkey Tab\nclick #101", ","},
        {KeyOtherSpouses, "key Up\nkey Enter", "Tim Wood,"},
        {CommandAddUnrelated, "", "nobody,"},
    };
    for (const auto& way : ways) {
        noted.clear();
        if (way.command) Drive_Play(way.steps);
        way.command ? Command(way.command) : Play(way.steps);
        EXPECT_EQ(noted, way.noted) << way.command << way.steps;
    }
}

// The file is full: the name that was typed goes, and the page stays as it is.
TEST_F(FamilyPageTest, WithoutRoomForAnotherPersonTheOthersStay) {
    Play("type Tim Wood\nkey Tab");
    std::u16string told;
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) { return told = text, IDOK; });
    TestHook_State() = {.event = TestTableFull, .armed = true};
    Play("click #130\ntype Vera Hill\nkey Tab");
    TestHook_State() = {};
    EXPECT_FALSE(told.empty());
    EXPECT_EQ(Shown(WifeName), "");
    EXPECT_EQ(Ind_GetCount(*app.file), 1u);
    // With the hook disarmed, the same typing succeeds in the same field, so the failure left
    // nothing behind that blocks it.
    Play("click #130\ntype Vera Hill\nkey Tab");
    EXPECT_EQ(Ind_GetCount(*app.file), 2u);
}

// The file will be closed: what was typed waits on the clipboard.
TEST_F(FamilyPageTest, WhatADamagedFileDoesNotTakeIsHandedOver) {
    Play("type Tim Wood\nkey Tab");
    while (Ind_GetCount(*app.file) + 1 < Ind_GetTableSize(*app.file)) Rec_NewInd(*app.file, SexMale);
    std::string told;
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) { return told += ToUtf8(text), IDOK; });
    TestHook_State() = {.event = TestBadFreeLink, .armed = true};
    // Drive_Play instead of Play, because the error reaches whoever waits for the steps:
    // Drive_Finish, where it is expected.
    Drive_Play("click #130\ntype Vera Hill\nkey Tab");
    EXPECT_THROW(Drive_Finish(), ProgramError);
    TestHook_State() = {};
    EXPECT_EQ(Clipboard_GetText(), u"Vera Hill");
    EXPECT_NE(told.find("Vera Hill\n\nIt is on the clipboard now"), std::string::npos) << told;
}

TEST_F(FamilyPageTest, OffersNoRowForAHundredthChild) {
    ShownFamily family;
    // Counting from 1 adds one child less than MostChildren, so that one more can be typed.
    for (int i = 1; i < MostChildren; ++i) Family_AddChild(*app.file, family);
    FamPage_Show(State(), {.marriage = family.marriage});
    // Last Wood fills the last place. Down, Tab, PgDn and Ctrl+End then look for a further row,
    // and the focus must still end at his, which is the lowest on the page.
    Play("key Ctrl+End\ntype Last Wood\nkey Down\nkey Tab 4\nkey PgDn\nkey Ctrl+End");
    EXPECT_EQ(FamPage_ChildCount(State()), MostChildren);
    EXPECT_EQ(Shown(Window_Id(Focus_Get())), "Last Wood");
    EXPECT_EQ(RowOf(State().now.current), State().rows - 1);
}

TEST_F(FamilyPageTest, TipsAndRoomOfTheFieldsAreAsBefore) {
    std::string all;
    for (const PageControl& control : FamPage_Controls()) {
        if (IsChildControl(control.id) && RowOf(control.id) > 0) continue;
        const std::u16string tip = control.tip ? Bubble_ReadTip(control.tip) : u"";
        all += "#" + std::to_string(control.id) + " " + std::to_string(control.limit) + " " +
               ToUtf8(tip.substr(0, tip.find(u'\n'))) + "\n";
    }
    ExpectAsKept("family_fields", all);
}

// What the whole page says, as far as it differs from the state before: texts, marks, pictures of buttons
// ([]), what is grey (()) and the status bar.
TEST_F(FamilyPageTest, EachStateLooksAsBefore) {
    FamilyFile& f = *app.file;
    app.status_bar = StatusBar_Create(app.main_window, StatusAllKeys, {100, 100, 100});
    // Buttons of the page lead to these views. Each gets a maker that returns an empty page, so
    // that the way there is open without building them; the makers are taken off at the end.
    constexpr int others[] = {FactsPage, MarriageFactsPage, ScrapbookView};
    for (const int kind : others)
        ViewKind_SetMaker({kind}, {.page = [](int, AppState&) { return ViewPage(); }});
    std::map<int, std::string> before;
    std::string all;
    const auto describe = [&](const std::string& state) {
        Play("");
        all += state + "\n";
        std::map<int, std::string> now;
        for (const Window control : Window_Children(page.window)) {
            if (!Window_IsVisible(control)) continue;
            const int id = Window_Id(control);
            std::string text = Shown(id);
            if (FamPage_Control(id).kind == PageControlKind::Button) text = "[" + text + "]";
            now[id] = Window_IsEnabled(control) ? text : "(" + text + ")";
        }
        // The panes of the status bar go in as 0, -1 and -2, to keep them apart from the numbers
        // of the controls.
        for (int pane = 0; pane < 3; ++pane) now[-pane] = ToUtf8(StatusBar_GetText(app.status_bar, pane));
        for (const auto& [id, text] : now)
            if (const auto was = before.find(id); was == before.end() || was->second != text)
                all += "  #" + std::to_string(id) + " " + text + "\n";
        for (const auto& [id, text] : before)
            if (!now.contains(id)) all += "  #" + std::to_string(id) + " is gone\n";
        // What is shown now is the base for the next state, so the kept text holds changes and not
        // whole pages.
        before = now;
    };
    describe("Nobody is there");
    Play("type Tim Wood");
    describe("A name is being typed");
    Play("key Tab");
    describe("It is stored");
    Play("click #170\ntype Ann\nkey Tab");
    describe("He has a child");
    Play("click #130\ntype Vera Hill\nkey Tab");
    describe("And a wife");
    const ShownFamily family = State().now.family;
    const auto reload = [&] { Window_SendMessage(page.window, VIEW_REBUILD); };
    for (const int kind : {MarriageFriends, MarriageMarried}) {
        Mrg_SetKind(f, family.marriage, kind);
        Mrg_SetStatus(f, family.marriage, kind == MarriageFriends ? StatusDivorced : StatusNone);
        reload();
        describe(kind == MarriageFriends ? "They are friends, and parted" : "They were married");
    }
    const RecordRef husband = IndRef(family.husband);
    for (int status = 0; status <= FldValue_Last(ValueTable::MarriageStatus); ++status) {
        Mrg_SetStatus(f, family.marriage, status);
        reload();
        describe("Their marriage has status " + std::to_string(status));
    }
    for (const int year : {1850, 1851})
        Fact_SetDate(f, husband, IND_DATE_0, year - 1850, DateSet(year, 0, 0, DatePlain));
    Cite_Add(f, husband, IND_DATE_1, {.text = u"Bible"});
    std::u16string city = u"York";
    Rec_SetFieldText(f, husband, IND_CITY, 0, city, nullptr);
    reload();
    describe("Of his birth there are two dates, his death is cited, and there is more about him");
    const RecordNo second = Rec_NewMrg(f);
    Rec_AddMarriage(f, family.wife, second, false);
    for (int child = 0; child < 12; ++child)
        Rec_AddChild(f, Rec_NewInd(f, SexMale), {family.marriage, {}, {}});
    reload();
    describe("She has another marriage, and there are more children than rows");
    DBPrefsSetLabelText(f, MRG_HUSBAND, u"Groom");
    reload();
    describe("With a word of the user's own");
    // Each button is about whom it stands beside.
    sent_commands.clear();
    // The + 0 turns the names into plain int, as a list in braces needs one type throughout. In
    // each round the last command sent is noted together with the field the page went to, which
    // shows for whom it was sent.
    for (const int button :
         {HusbandMore + 0, HusbandMore + WifeOffset, HusbandScrapbook + 0, MarriageMore + 0,
          MarriageScrapbook + 0, InRow(ChildMore, 0), InRow(ChildScrapbook, 1)}) {
        Play("click #" + std::to_string(button));
        all += "#" + std::to_string(button) + " sends " + std::to_string(sent_commands.back()) +
               " and leads to #" + std::to_string(State().now.current) + "\n";
    }
    for (const int kind : others) ViewKind_SetMaker({kind}, {});
    ExpectAsKept("family_states", all);
}

TEST_F(FamilyPageTest, NothingLiesOnSomethingElseInAnyWindow) {
    Play("type Tim Wood\nclick #130\ntype Vera Hill\nclick #170\ntype Ann\nkey Tab");
    for (int child = 0; child < 12; ++child)
        Rec_AddChild(*app.file, Rec_NewInd(*app.file, SexMale), {State().now.family.marriage, {}, {}});
    // The twelve children were added behind the page's back; rebuilt, it has thirteen to lay out.
    Window_SendMessage(page.window, VIEW_REBUILD);
    for (const Size size : {Size{720, 500}, {1100, 700}, {1400, 650}, {1920, 1080}}) {
        Window_Resize(app.main_window, size.cx, size.cy);
        FamPage_Layout(State());
        ExpectApart(page.window);
    }
}

// In the help mode a click asks about a button, and doesn't press it.
TEST_F(FamilyPageTest, AsksForHelpOnButtons) {
    Play("type Tim Wood\nclick #130\ntype Vera Hill");
    app.help_mode = true;
    // Vera Hill, typed but not yet left, must still stand in her field after the click, and that
    // one click also ends the help mode.
    Play("click #108\nexpect #130 = Vera Hill");
    EXPECT_FALSE(app.help_mode);
}

// A mother typed in later is the one by birth, unless the child has another.
TEST_F(FamilyPageTest, LateParentsGetTheRightTie) {
    FamilyFile& f = *app.file;
    for (const int other_mother : {ParentageNatural, ParentageAdopted}) {
        ShownFamily first, second;
        first.to_mother.parentage = static_cast<std::uint8_t>(other_mother);
        Family_AddPartner(f, first, false);
        second.lone_child = Family_AddChild(f, first);
        const RecordNo child = second.lone_child;
        Family_AddPartner(f, second, true);
        const RecordNo mother = Family_AddPartner(f, second, false);
        EXPECT_EQ(Rec_ParentageTo(f, child, mother),
                  other_mother == ParentageNatural ? int{ParentageStep} : int{ParentageNatural});
    }
}

TEST_F(FamilyPageTest, WarnsOfDoubtfulNames) {
    DBPrefsSetChecksNames(*app.file, false);  // capitals are another matter
    std::vector<std::string> told;
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned style) {
        // Questions with Yes and No, such as whether to rename Vera, are answered with Yes and
        // kept out of told, which then counts the warnings.
        if ((style & 15) == MB_YESNO) return int{IDYES};
        told.push_back(ToUtf8(text));
        return int{IDOK};
    });
    Play("type Tim Wood\nclick #130\ntype Vera WOOD\nkey Tab");
    ASSERT_EQ(told.size(), 1u);
    EXPECT_TRUE(told[0].starts_with("Vera WOOD has the same surname as her spouse, Tim Wood.")) << told[0];
    Play("click #130\nkey Ctrl+A\ntype Verena Wood\nkey Tab");
    EXPECT_EQ(told.size(), 1u);  // once is enough
    Play("click #170\ntype Infant\nkey Tab");
    EXPECT_EQ(told.size(), 2u);
    EXPECT_EQ(Shown(ChildName), "Infant Wood");
}

TEST_F(FamilyPageTest, GoesToWhatWasFound) {
    Play("type Tim Wood\nclick #130\ntype Vera Hill\nclick #170\ntype Ann\nclick #101");
    const ShownFamily couple = State().now.family;
    const RecordNo ann = Rec_GetChild(*app.file, couple.marriage, 1);
    const RecordNo single = [&] {
        ShownFamily family;
        Family_AddPartner(*app.file, family, false);
        Family_AddChild(*app.file, family);
        return family.marriage;
    }();
    struct Case {
        unsigned message;
        RecordNo record;
        FIELDCODE field;
        RecordNo marriage;
        int focus;
    };
    // The order matters for the last case: there is no person 9999, so the page has to stay where
    // the case before left it, at the wife of the couple. Ann's death is shown with marriage 0,
    // where she stands as the wife. A field of the marriage is found even when the partner asked
    // for is missing, as the husband of single is.
    for (const Case& c :
         {Case{VIEW_GO_TO_INDIVIDUAL, ann, IND_DATE_1, 0, DeathDate + WifeOffset},
          Case{VIEW_GO_TO_INDIVIDUAL, couple.husband, IND_LINE_0, couple.marriage, BirthPlace},
          Case{VIEW_GO_TO_HUSBAND, single, MRG_LINE_0, single, MarriagePlace},
          Case{VIEW_GO_TO_WIFE, couple.marriage, MRG_DATE_0, couple.marriage, WifeName},
          Case{VIEW_GO_TO_INDIVIDUAL, 9999, IND_NAME, couple.marriage, WifeName}}) {
        // The field goes in the WParam and the record in the LParam. For the husband and the wife
        // the record is a marriage, for an individual a person.
        Window_SendMessage(page.window, c.message, static_cast<WParam>(c.field), c.record);
        Play("");
        EXPECT_EQ(State().now.family.marriage, c.marriage);
        EXPECT_EQ(Window_Id(Focus_Get()), c.focus);
    }
}

// An error has rolled the new husband back: a name typed there again makes him again, in his family.
TEST_F(FamilyPageTest, ShowsNobodyWhoIsGone) {
    Play("click #130\ntype Vera Hill\nclick #101\ntype Tim Wood\nkey Tab");
    // Tim goes with what hasn't been committed, while Vera stays. The page learns of it through
    // the rebuild that follows.
    Cache_Rollback(*app.file);
    Window_SendMessage(page.window, VIEW_REBUILD);
    Play("expect #101 = \"\"\ntype Tom Wood\nkey Tab");
    const ShownFamily family = State().now.family;
    EXPECT_EQ(Field(IndRef(Rec_GetSpouse(*app.file, family.wife, family.marriage)), IND_NAME), "Tom Wood");
}

TEST_F(FamilyPageTest, CallsOnTheNameSearchAndTheCollection) {
    RecordNo subject = 0;
    std::vector<std::uint32_t> offered;
    SearchTopic topic{};
    Editor_Services() = {
        .name_search_level =
            [](const FamilyFile& f, RecordNo n) {
                // Women get Best and men Weak, so that the difference shows on one page: the
                // wife's button can be clicked, while the husband's, 104, stays hidden.
                return Ind_GetSex(f, n) == SexFemale ? NameSearchLevel::Best : NameSearchLevel::Weak;
            },
        .set_search_subject = [&](FamilyFile&, RecordNo n) { subject = n; },
        .show_search_tips = [&](AppState&, Window, RecordNo, SearchTopic about) { topic = about; },
        .offer_contribution = [&](Window, std::uint32_t people) { return offered.push_back(people), false; }};
    // With the hint switched on and 98 people in the file, Tim is the 99th, Vera the 100th and Ann
    // the 101st. The offer must come once, at 100.
    Ini_PutInt(Label(Name::ProgramSection), "CMVSubmitHint", 1);
    while (Ind_GetCount(*app.file) < 98) Rec_NewInd(*app.file, SexMale);
    Play(
        "type Tim Wood\nclick #130\ntype Vera Hill\nclick #170\ntype Ann\nclick #149\nright #149\nclick "
        "Search Tips");
    Ini_PutInt(Label(Name::ProgramSection), "CMVSubmitHint", 0);
    EXPECT_EQ(offered, std::vector<std::uint32_t>{100});
    EXPECT_EQ(topic, SearchTopic::Death);
    EXPECT_FALSE(Window_IsVisible(Dialog_Item(page.window, 104)));
    const std::pair<int, SearchTopic> topics[] = {{HusbandName, SearchTopic::Person},
                                                  {BirthDate, SearchTopic::Person},
                                                  {DeathDate, SearchTopic::Death},
                                                  {BurialDate, SearchTopic::Burial},
                                                  {BurialPlace + WifeOffset, SearchTopic::Burial},
                                                  {MarriageDate, SearchTopic::Marriage},
                                                  {MarriagePlace, SearchTopic::Marriage}};
    for (const auto& [field, about] : topics) {
        Play("click #" + std::to_string(field));
        Command(CommandBeginnersGuide);
        EXPECT_EQ(topic, about) << field;
    }
    Play("click #175");
    EXPECT_EQ(subject, FamPage_ChildInRow(State(), 0));
}

TEST_F(FamilyPageTest, CompletesWhatWasTypedBefore) {
    Play("type Tim Wood\nkey Tab");
    // The word added last is offered first: bo gives Boston, and boulder is offered when u is
    // typed or Boston has been forgotten. The list is asked for by IND_LINE_2 and serves the birth
    // place as well.
    for (const char16_t* place : {u"boulder", u"Boston"})
        FastField_GetList(*app.file, IND_LINE_2)->Add(place);
    for (const char16_t* name : {u"Smithson", u"Hill"}) FastField_GetList(*app.file, IND_NAME)->Add(name);
    struct Case {
        int field;
        const char *keys, *text;
        // Where the selection starts. The completed rest is selected so that typing goes over it:
        // for bo it begins at 2, while the 3 for bos, where nothing is added, is merely the caret
        // at the end.
        int selected_from;
    };
    // The cases build on one another: Ctrl+D forgets Boston, and so bos finds nothing. In a name
    // the surname is completed, but not the given name: Hi stays, Ann Hi becomes Ann Hill. In Ann
    // Smith III nothing may be left of Smithson, which fits what is typed on the way.
    const Case cases[] = {
        {BirthPlace, "type bo", "Boston", 2},
        {BirthPlace, "type bou", "boulder", 3},
        {BirthPlace, "type bo\nkey Backspace", "bo", 2},
        {BirthPlace, "type x\nkey Home\ntype b", "bx", 1},
        {BirthPlace, "type bo\nkey Ctrl+D", "boulder", 2},
        {BirthPlace, "type bos", "bos", 3},  // forgotten
        {WifeName, "type Hi", "Hi", 2},
        {WifeName, "type Ann Hi", "Ann Hill", 6},
        {WifeName, "type Ann Smith III", "Ann Smith III", 13},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.keys);
        Play("click #" + std::to_string(c.field) + "\n" + c.keys);
        EXPECT_EQ(Shown(c.field), c.text);
        EXPECT_EQ(Edit_GetSel(Focus_Get()).start, c.selected_from);
        Play("key Ctrl+A\nkey Del");
    }

    // Half a word isn't learnt on the way to another program; a word that is forgotten stays so.
    Play(
        "click #114\ntype Sal\nprogram away\nprogram back\ntype em\nkey Tab\ntype 1900\nkey Tab\ntype b\nkey "
        "Ctrl+D\nkey Backspace");
    // The page lets go of its word lists before the file is closed. Opening the file again shows
    // which words were stored with it.
    Window_SendMessage(page.window, VIEW_DETACH_WORDS);
    Db_Close(app.file);
    app.file = Db_Open(path);
    const auto places = FastField_GetList(*app.file, IND_LINE_2);
    // Salem is the one left: Sal was still unfinished when the user went away, Boston was
    // forgotten above, and Ctrl+D after b forgot boulder.
    EXPECT_EQ(FastField_GetCount(places.get()), 1u);
    EXPECT_TRUE(FastField_GetWord(places.get(), 0) == u"Salem");
}

TEST_F(FamilyPageTest, AFirstDateIsUndoneAndRedoneAsTyping) {
    Play("type John Miller\nkey Tab\ntype 1850\nkey Tab");
    Command(CommandUndo);
    EXPECT_EQ(Field(IndRef(1), IND_DATE_0), "");
    EXPECT_EQ(Undo_GetAction(*app.file), 0);
    Command(CommandUndo);
    EXPECT_EQ(Field(IndRef(1), IND_DATE_0), "1850");
}

TEST_F(FamilyPageTest, AnEmptiedBurialGivesWayToItsAlternate) {
    Play("type John Miller\nclick #124\ntype 1\nkey Backspace\ntype 1910\nkey Tab");
    const FIELDCODE burial = Field_IndFactByLabel(*app.file, u"Burial", FactDate);
    Ind_SetFactDate(*app.file, 1, burial, DateSet(1911, 0, 0, DatePlain), 1);
    // Emptying 1910 is stored on leaving the field. The alternate, set directly in place 1, must
    // then move up and be shown.
    Play("key Shift+Tab\nkey Del\nkey Tab\nanswer OK");
    EXPECT_EQ(Shown(BurialDate), "1911");
}

TEST_F(FamilyPageTest, AQuickRightClickOpensOneMenu) {
    Play("type John Miller");
    // Both messages are queued before the field handles the first, as in a click too quick for it.
    for (const unsigned message : {WM_RBUTTONDOWN, WM_RBUTTONUP})
        Window_PostMessage(Dialog_Item(page.window, HusbandName), message, 0, MakeLong(5, 5));
    // One Esc closes one menu, so a second would still show Select All. A %s would be a
    // placeholder that wasn't filled in.
    Play("expect Select All\nexpect not %s\nkey Esc\nexpect not Select All");
}

TEST_F(FamilyPageTest, SelectingTextNeitherStoresNorLosesIt) {
    Play("type John Miller");
    Command(CommandSelectAll);
    // The command must not take the name as finished: nobody is stored, and John Miller stays
    // selected for the next text to replace.
    EXPECT_EQ(Ind_GetCount(*app.file), 0u);
    // Shift+Left 5 selects the space and Berg. The right click must keep that selection, or Cut
    // would have nothing to take and the name would stay Carl Berg.
    Play("type Carl Berg\nkey Shift+Left 5\nright #101\nclick Cut\nkey Tab");
    EXPECT_EQ(Field(IndRef(1), IND_NAME), "Carl");
}

}  // namespace
