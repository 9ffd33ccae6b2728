// Notes in their page: searching, pasting, undo.

#include "editors/more_about/more_about_test.h"
#include "model/sources/notes.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/services/clipboard.h"

namespace {

// Puts a note or a clipboard text in place before a command is run on the page.
struct NotesPageTest : MoreAboutTest {
    void ShowNote(std::u16string_view note) {
        Note_Set(*app.file, IndRef(john), note);
        Show(NotesPage);
    }
    // The clipboard has to be emptied before it takes a new text, and closed before the paste
    // command can open it. An empty text leaves it with nothing, which is a case of its own below.
    void Copy(std::u16string_view text) {
        Clipboard_Open(app.main_window);
        Clipboard_Empty();
        if (!text.empty()) Clipboard_SetText(text);
        Clipboard_Close();
    }
};

// The word begins at 0, 5 (inside "party"), 10 and 14. The rows build on each other, as the dialog
// keeps its word and ticks: #1001 leaves 0, 10 and 14, #1002 on top of it only 10, and with #1001
// off again 5 is the first.
TEST_F(NotesPageTest, FindGoesFromOneToTheNextAndRoundTheEnd) {
    ShowNote(u"Art party art ART");
    const struct {
        int caret;
        const char* steps;
        int found;  // where the selection begins
    } cases[] = {
        {0, "grey Find next\ntype art\nkey Enter", 0},
        {0, "expect #1000 = art\nkey Enter 2", 5},
        {0, "key Enter 5\nexpect was not found again\nanswer OK", 14},
        {12, "key Enter 2\nexpect The end of the notes is reached\nanswer Yes", 0},
        {12, "key Enter 2\nanswer No", 14},
        {0, "click #1001\nkey Enter 2", 10},
        {0, "click #1002\nkey Enter", 10},
        {0, "click #1001\nkey Enter", 5},
        {1, "type arty\nkey Enter", 5},
        {0, "type xyz\nkey Enter\nexpect is not in these notes\nanswer OK", 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        // A bare caret, so the search starts there and not from what the last row found.
        Edit_SetSel(Focus_Get(), each.caret, each.caret);
        Run(CommandFind, std::string(each.steps) + "\nclick Cancel");
        EXPECT_EQ(Edit_GetSel(Focus_Get()).start, each.found);
    }
}

// Each row starts from the note the last one left: 29996 characters, then 29998 after "12", then
// 30000 when only two of "123456" fit.
TEST_F(NotesPageTest, WhatDoesNotFitIsAskedAbout) {
    constexpr std::size_t most = 30000;
    ShowNote(std::u16string(most - 4, u'x'));
    const struct {
        const char16_t* clipboard;
        const char* steps;
        std::size_t length;  // of the note afterwards
    } cases[] = {
        {u"", "expect There is no text on the clipboard\nanswer OK", most - 4},
        {u"123456", "expect only a part of this text fits\nanswer No", most - 4},
        {u"12", "", most - 2},
        {u"123456", "answer Yes", most},
        {u"1", "expect These notes are full\nanswer OK", most},
    };
    for (const auto& each : cases) {
        Copy(each.clipboard);
        Run(CommandPaste, each.steps);
        Window_SendMessage(app.view, VIEW_COMMIT);
        EXPECT_EQ(Note_Get(*app.file, IndRef(john)).size(), each.length) << each.steps;
    }
    // The caret stood at the start and moved on behind the first paste, so the two pieces lie one
    // after the other.
    EXPECT_TRUE(Note_Get(*app.file, IndRef(john)).starts_with(u"1212x"));
}

TEST_F(NotesPageTest, ANoteOfAMarriageIsItsOwnAndUndoTakesWhatWasTyped) {
    RecordNo marriages[2];
    for (RecordNo& marriage : marriages) {
        marriage = Rec_NewMrg(*app.file);
        Rec_AddMarriage(*app.file, john, marriage, true);
    }
    app.marriage = marriages[1];
    Show(MarriageNotesPage);
    Play("type A party");
    // The marriage changes while "A party" is perhaps still only in the control. It must be stored
    // under the marriage it was typed for, not under the one app names by then.
    app.marriage = marriages[0];
    TurnTo(john);
    EXPECT_EQ(Focused(), "");
    EXPECT_EQ(Note_Get(*app.file, MrgRef(marriages[1])), u"A party");
    EXPECT_EQ(Note_Get(*app.file, IndRef(john)), u"");
    Play("type Rain");
    // The same command undoes and, further down, redoes. The menu opened in between has to offer
    // Redo by then.
    Command(CommandUndo);
    EXPECT_EQ(Focused(), "");
    Play("right #1000\nexpect Redo\nkey Esc");
    Command(CommandUndo);
    EXPECT_EQ(Focused(), "Rain");
}

}  // namespace
