// The help window as its user meets it.

#include "viewkit/help/help.h"

#include <filesystem>
#include <fstream>

#include "driver/drive.h"
#include "platform/ui/control_fixture.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"
#include "viewkit/help/help_file.h"
#include "viewkit/help_aids.h"

namespace {

// Writes a small help file for each test and opens it through WinHelp. A line beginning with an
// equals sign starts a topic, and lines beginning with @ give its contexts and keys.
class Help : public ControlTest {
  protected:
    Help() {
        // The line ends are mixed on purpose. 47:120 is context 120 in views of kind 47 only, 47:0
        // is what that kind falls back on, and the two entries after them are no usable numbers
        // and must not spoil the rest of the line.
        std::ofstream(file) << "= Contents\nWelcome.\n"
                               "= Typing dates\r\n@contexts 9060000 120\n@keys birthday, "
                               "Épiphany\n\nOne\nparagraph.\n\n- Next\n"
                               "= Dates in the fan\n@contexts 47:120 47:0 junk 99999999999\nRound.\n";
    }
    ~Help() override {
        // Closes the window on this file before the file is removed.
        WinHelp(nullptr, file, HELP_QUIT);
        std::filesystem::remove(file);
    }
    static std::u16string Title() { return Dialog_GetItemText(Window_Active(), 103); }

    // The process number keeps tests that run at the same time from sharing a file. The name is
    // set before the constructor's body writes to it.
    const std::string file = testing::TempDir() + std::to_string(getpid()) + ".hlp";
};

TEST_F(Help, AContextLeadsToItsTopic) {
    const struct {
        int asked, view_kind;
        const char16_t* title;
    } cases[] = {{9060000, 47, u"Typing dates"}, {120, 2, u"Typing dates"}, {120, 47, u"Dates in the fan"},
                 {0, 47, u"Dates in the fan"},   {0, 2, u"Contents"},       {999999, 2, u"Contents"}};
    for (const auto& c : cases) {
        // The context and the kind of view travel as one number. A topic for that kind goes before
        // the general one: 120 leads to the fan in kind 47, but to typing dates in kind 2. An
        // unknown context ends at the contents.
        EXPECT_TRUE(WinHelp(owner, file, HELP_CONTEXT, TranslateHelpMessage(c.asked, c.view_kind)));
        EXPECT_EQ(Title(), c.title) << c.asked << " in " << c.view_kind;
    }
    WinHelp(owner, file, HELP_CONTEXT, 120);
    // The file is open already, so this leaves the topic as it is, which the text below shows.
    WinHelp(owner, file, HELP_FORCEFILE);
    const Window window = Window_Active();
    // Lines that follow each other are joined into one paragraph, while an empty line stays as a
    // break.
    EXPECT_EQ(Dialog_GetItemText(window, 104), u"One paragraph.\r\n\r\n- Next");
    // Quitting is meant for one file, so the window on this one has to stay.
    WinHelp(owner, "another.hlp", HELP_QUIT);
    EXPECT_TRUE(Window_Is(window));
    WinHelp(owner, file, HELP_QUIT);
    EXPECT_FALSE(Window_Is(window));
}

TEST(HelpAids, ACardIsSwitchedOffAlone) {
    const auto count = [] {
        int on = 0;
        for (int card = 1; card < 40; ++card) on += HelpTools_IsCueOn(card);
        return on;
    };
    HelpTools_SetAll(HelpAid::CueCards, true);
    const int all = count();
    for (int card = 1; card < 40; ++card) {
        if (!HelpTools_IsCueOn(card)) continue;  // no area has it
        HelpTools_SetCueOn(card, false);
        EXPECT_FALSE(HelpTools_IsCueOn(card)) << card;
        EXPECT_EQ(count(), all - 1) << card;
        // Switched on again, or the count for the next card would be two short of all.
        HelpTools_SetCueOn(card, true);
    }
}

TEST_F(Help, WhatIsTypedNarrowsTheTopics) {
    // DAT finds both topics about dates in spite of its capitals, but not the contents.
    WinHelp(owner, file, HELP_PARTIALKEY, 0, u"DAT");
    // The steps go on to type epi, which has to find Épiphany among the keys without its accent.
    // With an x more nothing fits, and Esc closes the window, so no title is left to read.
    Drive_Play(R"(
        expect not Contents
        choose #102 "Dates in the fan"
        expect #104 = Round.
        click #101
        key Ctrl+A
        type epi
        expect #103 = Typing dates
        type x
        expect "No topic"
        key Esc)");
    Drive_Finish();
    EXPECT_EQ(Title(), u"");
}

// In a larger window the list is longer, and the text has all the room.
TEST_F(Help, TheWindowGrowsAroundItsText) {
    WinHelp(owner, file, HELP_CONTENTS);
    const Window window = Window_Active();
    const int list = 102, title = 103, text = 104;
    // Measures within the help window, so only moves relative to its corner count.
    const auto places = [&] {
        std::vector<Rect> all;
        for (const int id : {list, title, text, int{IDCANCEL}})
            all.push_back(Window_MapRect(nullptr, window, Window_Rect(Dialog_Item(window, id))));
        return all;
    };
    const std::vector<Rect> before = places();
    const Rect frame = Window_Rect(window);
    Window_Resize(window, frame.width() + 90, frame.height() + 60);
    const std::vector<Rect> now = places();
    // What is added to each edge, in the order of places: the list gets 60 longer, the title 90
    // wider, the text both. The button keeps its size and moves by 90 and 60, so all its edges do.
    const Rect growth[] = {{0, 0, 0, 60}, {0, 0, 90, 0}, {0, 0, 90, 60}, {90, 60, 90, 60}};
    for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_EQ(now[i], (Rect{before[i].left + growth[i].left, before[i].top + growth[i].top,
                                before[i].right + growth[i].right, before[i].bottom + growth[i].bottom}))
            << i;
}

// A word in the title tells more than one among the keys, and that more than one in the text.
TEST(HelpSearch, TheBestTopicComesFirst) {
    const HelpTopics topics = HelpFile_Read(
        "= Printing\nA chart of many pages.\n= Charts\nWhat they show.\n= Trees\n@keys chart\nBoxes.\n"
        "= Books\nNothing of that.\n");
    // For chart, topic 1 has it in the title, 2 among the keys and 0 in the text. In the longer
    // question only topic 0 has both print and chart; how isn't in it and doesn't count against
    // it. Nothing typed gives all topics in the order of the file.
    const std::pair<const char16_t*, std::vector<int>> cases[] = {
        {u"chart", {1, 2, 0}}, {u"how to print a chart", {0}}, {u"", {0, 1, 2, 3}}, {u"zebra", {}}};
    for (const auto& [typed, found] : cases)
        EXPECT_EQ(HelpFile_Search(topics, typed), found) << ToUtf8(typed);
}

TEST_F(Help, AMissingFileIsOnlyToldAbout) {
    // Handed over first, since the call below waits until its message is answered.
    Drive_Play("expect nowhere.hlp\nanswer OK");
    EXPECT_FALSE(WinHelp(owner, "nowhere.hlp", HELP_CONTENTS));
    Drive_Finish();
    // Help on help needs no file name, as its text doesn't come from the caller's file.
    EXPECT_TRUE(WinHelp(owner, {}, HELP_HELPONHELP));
    Window_Destroy(Window_Active());
}

TEST_F(Help, TakesInputBesideAModalDialog) {
    WinHelp(owner, file, HELP_CONTENTS);
    Dialog_ReadTemplate(
        "Asking", "dialog 120 x 30 \"Asking\"\nbutton 1 7 7 50 14 \"OK\"\nbutton 7500 63 7 50 14 \"Help\"");
    // Opens help from within the modal dialog, with the dialog's parent as owner, and ends the
    // dialog only on OK.
    const auto procedure = [](Window dialog, unsigned message, WParam wParam, LParam lParam) -> LResult {
        if (message == WM_COMMAND && wParam == ID_HELP) WinHelp(Window_Parent(dialog), {}, HELP_HELPONHELP);
        if (message == WM_COMMAND && wParam == IDOK) Dialog_End(dialog, IDOK);
        return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    };
    // All steps are waiting before the dialog opens. Those after the first go to the help window
    // while the dialog still runs, and only the last one ends it, so the test would hang here if
    // help got no input.
    Drive_Play("click Help\nclick #101\ntype copy\nexpect #103 = Help while you work\nclick Close\nclick OK");
    EXPECT_EQ(VkwDlg_Box("Asking", owner, procedure), IDOK);
    Drive_Finish();
}

}  // namespace
