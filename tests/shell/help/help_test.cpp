/*
 * Checks what the help menu and its aids tell: search tips chosen by a person's dates and places,
 * marriages between relatives, the switches of bubbles and cue cards, and the texts of dialogs. A
 * dialog holds up the test until it closes, so whatever is to happen in it is arranged before it
 * opens. Known steps are handed to Drive_Play first, and Drive_Finish follows once the dialog is
 * gone. Where the texts themselves are wanted, a timer finds the open dialog, copies them and
 * posts the command that closes it. The switches and the edition outlast a dialog, so the tests
 * put them back.
 */
#include <filesystem>
#include <set>

#include "driver/drive.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "shell/help/about.h"
#include "shell/help/cue_cards.h"
#include "shell/help/help_pages.h"
#include "shell/help/help_tools_dialog.h"
#include "shell/help/research_topics.h"
#include "shell/shell_test.h"
#include "shell/start/edition.h"
#include "storage/records/aux_record.h"
#include "support/kept_text.h"
#include "viewkit/help/help_file.h"
#include "viewkit/help_aids.h"

namespace {

// Writes each row into a person of its own, asks for a topic through that person's record, and
// looks the answer up in the guide.
TEST_F(ShellTest, SearchTipsFitPlaceAndTime) {
    using enum SearchTopic;
    // The years show where a period ends: 1930 still belongs to 1900 to 1930, and 1931 is the
    // first of the next. 1800 already counts as 1800 to 1900. Atlantis is no known place, so the
    // year 1850 decides. With no birth at all, the death in 1790 does. For 1650 there is no topic.
    const struct {
        std::u16string born, born_in, died, died_in;
        SearchTopic asked;
        std::string title;
    } cases[] = {
        {u"1850", u"cork, ireland", u"1910", u"Boston, Massachusetts", Person, "Ireland"},
        {u"1850", u"cork, ireland", u"1910", u"Boston, Massachusetts", Death, "United States: New England"},
        {u"1850", u"cork, ireland", u"1910", u"Boston, Massachusetts", Burial, "Ireland"},
        {u"1850", u"", u"1910", u"Denver, Colorado", Person, "United States"},  // any place before a period
        {u"1850", u"Atlantis", u"1910", u"", Person, "From 1800 to 1900"},
        {u"1850", u"", u"1910", u"", Marriage, "From 1900 to 1930"},
        {u"1800", u"", u"", u"", Person, "From 1800 to 1900"},
        {u"1930", u"", u"", u"", Person, "From 1900 to 1930"},
        {u"1931", u"", u"", u"", Person, "Since 1930"},
        {u"between 1690 and 1705", u"", u"", u"", Person, "From 1700 to 1800"},
        {u"", u"", u"1790", u"", Person, "From 1700 to 1800"},
        {u"1650", u"", u"", u"", Person, ""},
        {u"", u"", u"", u"", Person, ""},
    };
    Open(MakeFile());
    FamilyFile& file = *main.app.file;
    const HelpTopics topics = HelpFile_Load(Help_GuideFile());
    // A copy, so the pointers below lead to strings that may be changed without touching the
    // table.
    for (auto row : cases) {
        const RecordRef person = IndRef(Rec_NewInd(file, SexMale));
        for (const auto& [code, text] : {std::pair{IND_DATE_0, &row.born},
                                         {IND_LINE_0, &row.born_in},
                                         {IND_DATE_1, &row.died},
                                         {IND_LINE_1, &row.died_in}})
            ASSERT_TRUE(Rec_SetFieldText(file, person, code, 0, *text, nullptr));
        // Below zero means that no topic was found, which a row expects with an empty title.
        const int place =
            HelpFile_Find(topics, HelpTopic_Search(HelpTopic_Query(file, person.number), row.asked));
        EXPECT_EQ(place < 0 ? "" : ToUtf8(topics[place].title), row.title) << ToUtf8(row.born + row.born_in);
    }
}

// Three marriages are made and two count: brother with sister, and son with person 1, who is his
// mother. The parents themselves aren't related.
TEST_F(ShellTest, CountsMarriagesBetweenRelatives) {
    Open(MakeFile());
    FamilyFile& file = *main.app.file;
    const auto marry = [&](RecordNo husband, RecordNo wife) {
        const RecordNo marriage = Rec_NewMrg(file);
        Rec_AddMarriage(file, husband, marriage, true);
        Rec_AddMarriage(file, wife, marriage, false);
        return marriage;
    };
    const RecordNo parents = marry(Rec_NewInd(file, SexMale), 1), son = Rec_NewInd(file, SexMale),
                   daughter = Rec_NewInd(file, SexFemale);
    for (const RecordNo child : {son, daughter}) Rec_AddChild(file, child, {parents});
    marry(son, daughter);
    marry(son, 1);
    EXPECT_EQ(Stats_CountRelated(file), 2u);
}

TEST_F(ShellTest, HelpAidsAreSwitchedByArea) {
    // The steps come first, because run returns only when the dialog has closed.
    const auto play = [&](const char* steps, auto run) {
        Drive_Play(steps);
        run();
        Drive_Finish();
    };
    const auto card = [&](int number) { return [=, this] { CueCard_Show(main.app.main_window, number); }; };
    const auto tools = [&] { HelpTools_Run(main.app.main_window); };
    for (const HelpAid aid : {HelpAid::Bubbles, HelpAid::CueCards}) HelpTools_SetAll(aid, true);

    // The box "not again" is ticked, but Esc throws the tick away, so the switch stays on.
    play("expect add what you found\nclick #102\nkey Esc", card(33));
    EXPECT_TRUE(HelpTools_IsCueOn(11));
    // With OK the tick counts. It silences cards 11, 33 and 23 along with 32, while card 1 keeps
    // its own switch.
    play("click #102\nclick OK", card(32));
    for (const int gone : {11, 32, 33, 23}) card(gone)();  // would wait for ever
    EXPECT_TRUE(HelpTools_IsCueOn(1));

    // Only the bubbles are clicked off. The cue cards are partly off by now, and a box left at
    // "some" must not turn them all on or off.
    play("click #215\nclick OK", tools);  // the other box stays at "some"
    EXPECT_EQ(HelpTools_GetState(HelpAid::CueCards), HelpAidState::Mixed);
    EXPECT_EQ(HelpTools_GetState(HelpAid::Bubbles), HelpAidState::Off);
    for (const int tip : {100, 1491, 1691, 1991}) EXPECT_EQ(Bubble_GetTip(tip), u"") << tip;
    // A second click on #215 brings the bubbles back, and #216 goes from "some" to off.
    play("click #215\nclick #216\nclick OK", tools);
    EXPECT_EQ(HelpTools_GetState(HelpAid::CueCards), HelpAidState::Off);
    for (const int tip : {100, 1491, 1691, 1991}) EXPECT_NE(Bubble_GetTip(tip), u"") << tip;
    // The bubbles are on again already; only the cue cards have to be put back for later tests.
    HelpTools_SetAll(HelpAid::CueCards, true);
}

// Each card's title, the first line of its texts, and whether its switch is that of another.
TEST_F(ShellTest, CueCardsAreAsBefore) {
    HelpTools_SetAll(HelpAid::CueCards, true);
    HelpTools_SetAll(HelpAid::Bubbles, true);
    // The numbers whose switch is on at the start. Only these can be seen going off with another
    // card.
    std::set<int> on;
    for (int number = 0; number < 40; ++number)
        if (HelpTools_IsCueOn(number)) on.insert(number);
    std::string all;
    for (int number = 0; number < 40; ++number) {
        std::string card;
        const int look = Timer_Set(nullptr, 0, 5, [&](Window, int) {
            const Window dialog = Window_LastActivePopup(main.app.main_window);
            // Without a popup the window itself is returned. A card that has been read already is
            // left alone until it closes.
            if (dialog == main.app.main_window || !card.empty()) return;
            card = ToUtf8(Window_GetText(dialog));
            for (const int text : {101, 111})
                if (const Window control = Dialog_Item(dialog, text)) {
                    const std::u16string whole = Window_GetText(control);
                    card += "\n    " + ToUtf8(whole.substr(0, whole.find(u'\n')));
                }
            // The tick has to be set before OK is posted, or no switch would go off and the
            // comparison below would find nothing.
            Dialog_Check(dialog, 102, 1);  // not again
            Window_PostMessage(dialog, WM_COMMAND, IDOK);
        });
        CueCard_Show(main.app.main_window, number);
        Timer_Kill(nullptr, look);
        // Nothing opened for this number, so nothing was switched off either.
        if (card.empty()) continue;
        all += std::to_string(number) + " " + card + "\n";
        // Card 32, for instance, takes 11 with it, so 11 is listed below 32.
        for (int other = 0; other < 40; ++other)
            if (other != number && on.contains(other) && !HelpTools_IsCueOn(other))
                all += "    is switched off with " + std::to_string(other) + "\n";
        // Otherwise a later card that shares the switch wouldn't open, and would be missing from
        // the text.
        HelpTools_SetAll(HelpAid::CueCards, true);
    }
    ExpectAsKept("cue_cards", all);
}

// Of the program in each of its editions, and of the file.
TEST_F(ShellTest, WhatTheHelpMenuTellsIsAsBefore) {
    std::string all;
    const auto ask = [&](const std::string& name, void (*run)(const CommandCall&)) {
        Window seen = nullptr;
        const int look = Timer_Set(nullptr, 0, 5, [&](Window, int) {
            const Window dialog = Window_LastActivePopup(main.app.main_window);
            if (dialog == main.app.main_window || dialog == seen) return;
            // The timer may strike again before the dialog has closed. Remembering it keeps its
            // texts from being noted twice, yet a different dialog would still be read.
            seen = dialog;
            all += name + ": " + ToUtf8(Window_GetText(dialog)) + "\n";
            for (const Window control : Window_Children(dialog))
                if (const std::u16string text = Window_GetText(control);
                    Window_IsVisible(control) && !text.empty())
                    all += "  " + ToUtf8(text) + "\n";
            Window_PostMessage(dialog, WM_COMMAND, IDCANCEL);
        });
        run({main});
        Timer_Kill(nullptr, look);
    };
    const std::pair<int, const char*> editions[] = {{0, "The program"},
                                                    {EditionViewer, "The viewer"},
                                                    {EditionDisc, "The edition on discs"},
                                                    {EditionArchive, "The archive's"},
                                                    {EditionSleuth, "The search edition"}};
    for (const auto& [edition, name] : editions) {
        Vkw_RegisterVersion(edition);
        ask(name, About_Run);
    }
    // Back to the plain program, for the file status below and for later tests.
    Vkw_RegisterVersion(0);
    ask("Without a file", FileStatus_Run);
    ExpectAsKept("about_texts", all);

    const std::string path = MakeFile();
    Open(path);
    Rec_NewMrg(*main.app.file);
    // Size and name belong to a temporary file, so they are worked out here and not kept as text.
    // The size is in whole KB, rounded down: 5000 bytes would be 4 KB. The new marriage leaves
    // #1006 at 1, the number of people.
    Drive_Play("expect #1006 = 1\nexpect #1007 = " + std::to_string(std::filesystem::file_size(path) / 1024) +
               " KB\nexpect #1008 = " + ToUtf8(File_Title(path)) +
               "\nexpect #1010 = " + std::to_string(Aux_GetInUse(*main.app.file)) + "\nclick OK");
    FileStatus_Run({main});
    Drive_Finish();
}

}  // namespace
