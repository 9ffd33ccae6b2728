// Each command from each place on the page: whether it is offered, what is asked, what becomes of the
// families, and where the user is then. Undo and Redo follow each of them.

#include "editors/family/family_page_test.h"
#include "model/file_changes.h"
#include "support/kept_text.h"

namespace {

// Runs the page's commands from a set of starting places in a small made-up family, and checks
// what is asked, what changes in the file and where the user ends up. The member initialisers
// build the people, the marriages and the places; the constructor then installs an answerer for
// message boxes and a timer for dialogs. Both write what they met into said and read agrees when
// they are called, so a test sets these before it sends a command. GoTo brings the page to a known
// place, and Place and Everything are read before and after the command.
struct FamilyCommandsTest : FamilyPageTest {
    FamilyCommandsTest() {
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned style) {
            std::string line = ToUtf8(text).substr(0, 60);
            std::ranges::replace(line, '\n', ' ');
            said += "\"" + line + "\" ";
            const unsigned buttons = style & 7;
            // The low three bits of the style hold the kind of buttons. A box with OK alone has 0
            // there and gets IDOK even from a user who refuses, as nothing else can be pressed;
            // Yes/No gets IDYES or IDNO; other kinds get IDOK or IDCANCEL.
            return buttons == MB_YESNO ? (agrees ? IDYES : IDNO) : buttons && !agrees ? IDCANCEL : IDOK;
        });
        // Whoever is to be chosen is Abe Able. When that isn't possible, the user gives up.
        Timer_Set(app.main_window, 1, 1, [this](Window window, int) {
            const Window dialog = Window_LastActivePopup(window);
            if (dialog == window) return;
            said += "[" + ToUtf8(Window_GetText(dialog)) + "] ";
            constexpr int name_in_index = 101, merge = 1003;
            if (const Window name = Dialog_Item(dialog, name_in_index)) Window_SetText(name, u"Able");
            const bool merges = Window_GetText(dialog) == u"Merge Individuals";
            // A refusal cancels at once and isn't counted. Otherwise the first two dialogs of a
            // command are accepted and the third is cancelled, so a command that asks again and
            // again still comes to an end.
            const int button = !agrees || ++dialogs > 2 ? IDCANCEL : merges ? merge : IDOK;
            Window_SendCommand(dialog, button, BN_CLICKED, Dialog_Item(dialog, button));
        });
    }

    RecordNo Person(std::u16string_view name, Sex sex, int born) {
        const RecordNo person = Rec_NewInd(*app.file, sex);
        Ind_SetName(*app.file, person, IND_NAME, Name_SetText(name));
        Ind_SetFactDate(*app.file, person, IND_DATE_0, DateSet(born, 0, 0, DatePlain));
        return person;
    }
    RecordNo Family(RecordNo husband, RecordNo wife, std::initializer_list<RecordNo> children) {
        const RecordNo marriage = Rec_NewMrg(*app.file);
        if (husband) Rec_AddMarriage(*app.file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*app.file, wife, marriage, false);
        for (const RecordNo child : children) Rec_AddChild(*app.file, child, {marriage, {}, {}});
        return marriage;
    }
    std::string Given(RecordNo person) {
        const std::string name = person ? Field(IndRef(person), IND_NAME) : "-";
        return name.substr(0, name.find(' '));
    }
    // "John+Mary: Ann Bob"
    std::string Members(const ShownFamily& family) {
        std::string all = Given(family.husband) + "+" + Given(family.wife) + ":";
        for (const RecordNo child : Family_Children(*app.file, family)) all += " " + Given(child);
        return all;
    }
    std::string Place() { return Members(State().now.family) + " #" + std::to_string(State().now.current); }

    // Clearing move comes last: a Move Child begun in an earlier round would otherwise still be
    // pending when the next command is tried.
    void GoTo(const FamilyToShow& shown, int control) {
        FamPage_Show(State(), shown);
        Play("");
        FamPage_EnterField(State(), control);
        Focus_Set(Dialog_Item(page.window, control));
        State().move = {};
    }

    // Members are initialised in the order they are declared, so the people must stand before the
    // families and these before places. The tree gives the commands something to work on: John has
    // two wives and a sister, Ann is listed before the older Bob, and Tim has no relatives.
    const RecordNo john = Person(u"John Smith", SexMale, 1850), mary = Person(u"Mary Jones", SexFemale, 1855),
                   zoe = Person(u"Zoe Hill", SexFemale, 1860), old = Person(u"Old Smith", SexMale, 1820),
                   ann = Person(u"Ann Smith", SexFemale, 1880), bob = Person(u"Bob Smith", SexMale, 1878),
                   cy = Person(u"Cy Smith", SexMale, 1882), dan = Person(u"Dan Smith", SexMale, 1890),
                   eve = Person(u"Eve Smith", SexFemale, 1852), tim = Person(u"Tim Wood", SexMale, 1900),
                   abe = Person(u"Abe Able", SexMale, 1899);
    const RecordNo family = Family(john, mary, {ann, bob, cy}), second = Family(john, zoe, {dan}),
                   parents = Family(old, 0, {john, eve});
    // The family has three children in rows 0 to 2, so row 3 is the empty one where a next child
    // would be typed. WifeOffset leads from a husband's field to the same field of the wife.
    const struct {
        const char* where;
        FamilyToShow shown;
        int control;
    } places[9] = {
        {"At the husband", {.marriage = family}, HusbandName},
        {"At the wife's death", {.marriage = family}, DeathDate + WifeOffset},
        {"At the marriage", {.marriage = family}, MarriageDate},
        {"At the first child", {.marriage = family}, ChildName},
        {"At the last child", {.marriage = family}, InRow(ChildName, 2)},
        {"At the next child, who isn't there yet", {.marriage = family}, InRow(ChildName, 3)},
        {"At a single man", {.individual = tim}, HusbandName},
        {"At a child without a family", {.child = tim}, ChildName},
        {"At nobody", {}, HusbandName},
    };

    std::string said;
    bool agrees = true;
    int dialogs = 0;
};

TEST_F(FamilyCommandsTest, LeadWhereTheyLedBefore) {
    // The building of the family is closed off here, so that an undo in the loop takes back the
    // command and nothing before it.
    Undo_BeginAction(*app.file, 0);
    const std::pair<const char*, int> commands[] = {
        {"Insert Child", CommandInsertChild},
        {"Move Child", CommandMoveChild},
        {"Delete Individual", CommandDeletePerson},
        {"Sort Children", CommandSortChildren},
        {"Detach Child", CommandDetachChild},
        {"Detach Spouse", CommandDetachSpouse},
        {"Attach Child", CommandAttachChild},
        {"Attach Spouse", CommandAttachSpouse},
        {"Merge Specific Individuals", CommandMergeTwo},
        {"Add Unrelated", CommandAddUnrelated},
        {"Other Spouses", CommandOtherSpouses},
        {"Other Parents", CommandOtherParents},
        {"Wife's parents", KeyWifesParents},
        {"Husband's parents", KeyHusbandsParents},
        {"Child", KeyChild},
        {"Next sibling", KeyNextSibling},
        {"Previous sibling", KeyPreviousSibling},
        {"Source", CommandSource},
    };
    std::string all;
    // Taken once and compared in all rounds. That holds because a round that changed the file ends
    // with it restored, and the ASSERT at its end stops the test when it isn't.
    const std::string before = Everything(*app.file);
    for (const auto& place : places) {
        all += std::string(place.where) + "\n";
        for (const auto& [name, command] : commands)
            for (const bool yes : {false, true}) {
                if (!yes && command == CommandInsertChild) continue;  // asks nothing
                GoTo(place.shown, place.control);
                const std::string from = Place();
                agrees = yes;
                dialogs = 0;
                said.clear();
                Command(command);
                const std::string after = Everything(*app.file), to = Place();
                if (!yes) {
                    EXPECT_EQ(WhatChanged(before, after), "") << place.where << ": " << name;
                    continue;
                }
                all += std::string("  ") + name + ": " + said + (to == from ? "" : "-> " + to) + "\n";
                if (after == before) continue;
                std::istringstream changes(WhatChanged(before, after));
                for (std::string line; std::getline(changes, line);) all += "  " + line + "\n";
                // CommandUndo takes back and brings again by turns: the first restores the file
                // and the place, the second repeats the command's result, the third restores the
                // file for the next round.
                Command(CommandUndo);
                EXPECT_EQ(WhatChanged(before, Everything(*app.file)), "") << place.where << ": " << name;
                EXPECT_EQ(Place(), from) << place.where << ": " << name;
                Command(CommandUndo);
                EXPECT_EQ(WhatChanged(after, Everything(*app.file)), "") << place.where << ": " << name;
                EXPECT_EQ(Place(), to) << place.where << ": " << name;
                Command(CommandUndo);
                ASSERT_EQ(WhatChanged(before, Everything(*app.file)), "");
            }
    }
    ExpectAsKept("family_commands", all);
}

TEST_F(FamilyCommandsTest, LeaveTheLastStepToUndoWhenTheyAreGivenUp) {
    constexpr int last_step = 37;
    agrees = false;
    for (const int control : {HusbandName, ChildName})
        for (const int command : {CommandDeletePerson, CommandMergeTwo, CommandOtherSpouses,
                                  CommandOtherParents, CommandSource}) {
            GoTo({.marriage = family}, control);
            // A change under an action of its own stands for the user's last step. Were the
            // cancelled command to begin another action, the undo would take back that one, and
            // the 7 would remain.
            Undo_BeginAction(*app.file, last_step);
            Ind_SetRefNum(*app.file, tim, u"7");
            Command(command);
            Command(CommandUndo);
            EXPECT_EQ(Field(IndRef(tim), IND_REF_NUM), "") << control << ": " << command;
        }
}

// By the page: which commands a read-only file has at all, the main window knows.
TEST_F(FamilyCommandsTest, AreOfferedWhereTheyWereBefore) {
    // Pictures go into the scrapbook.
    ViewKind_SetMaker({ScrapbookView}, {.page = [](int, AppState&) { return ViewPage(); }});
    std::string all;
    for (const bool read_only : {false, true}) {
        State().read_only = read_only;
        for (const auto& place : places) {
            // Three of the places are at HusbandName, so a read-only file is described for the
            // husband, the single man and nobody.
            if (read_only && place.control != HusbandName) continue;
            GoTo(place.shown, place.control);
            all += std::string(place.where) + (read_only ? ", read-only\n" : "\n") + DescribeMenus();
        }
    }
    // Moving a child needs a file that can be changed, and the loop ends with read_only set.
    State().read_only = false;
    GoTo({.marriage = family}, ChildName);
    Edit_SelectAll(Focus_Get());
    all += "Whose name is selected\n" + DescribeMenus();
    Command(CommandMoveChild);
    all += "While a child is moved\n" + DescribeMenus();
    ViewKind_SetMaker({ScrapbookView}, {});
    ExpectAsKept("family_menus", all);
}

}  // namespace
