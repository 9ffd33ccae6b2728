// A to-do item as it is typed, and what is kept of it.

#include "namesearch/view/todo_dialog.h"

#include "driver/drive.h"
#include "model/journal/journal.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/search_test.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Types into the dialog of a single item and reads the journal afterwards. Messages are added up
// and not replaced, so a test sees each one that came during a call of Typed.
struct TodoItems : SearchTest {
    TodoItems() {
        Viewkit_Startup();
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) { return told += ToUtf8(text), IDOK; });
    }
    ~TodoItems() override { MsgBox_SetAnswer(nullptr); }

    // "Write|Court|March 4, 1999|2", or nothing.
    std::string Typed(const std::string& steps, const TodoItem& item = {}) {
        told.clear();
        Drive_Play(steps);
        // The result is the index of the stored item. If nothing was stored no item has that
        // index, and the answer is an empty text.
        const int stored = NsDlg_EditTodo(nullptr, *file, item);
        Drive_Finish();
        for (const TodoItem& each : NsJournal_List(*file, {}))
            if (each.index == stored)
                return ToUtf8(each.text + u"|" + each.category + u"|" + DateToString(file.get(), each.date)) +
                       "|" + std::to_string(each.priority);
        return "";
    }

    std::string told;
};

TEST_F(TodoItems, WhatIsKept) {
    // Spaces around the category are dropped, an empty priority becomes 5, and an item without a
    // text isn't kept. Of 600 letters the first 512 stay, and of 20 in the category the first 15.
    const std::pair<std::string, std::string> cases[] = {
        {"type Write\nkey Tab\ntype  Court \nkey Tab\ntype 4 mar 1999\nkey Tab\ntype 2\nclick OK",
         "Write|Court|March 4, 1999|2"},
        {"type Write\nclick OK", "Write|||5"},
        {"key Tab\ntype Court\nclick OK", ""},
        {"type Write\nkey Esc", ""},
        // As long as there is room for.
        {"type " + std::string(600, 'a') + "\nkey Tab\ntype " + std::string(20, 'b') + "\nclick OK",
         std::string(512, 'a') + "|" + std::string(15, 'b') + "||5"},
        // A date that isn't understood, and then isn't corrected either.
        {"type Write\nclick #1003\ntype 31 Feb 1850\nclick OK\nexpect \"31 Feb 1850\"\nkey Esc\n"
         "type 1 Feb 1850\nclick OK",
         "Write||February 1, 1850|5"}};
    for (const auto& [steps, kept] : cases) {
        EXPECT_EQ(Typed(steps), kept) << steps;
        EXPECT_EQ(told, "");
    }
    // Below the range, above it, and no number at all. After the message the new typing goes into
    // the priority without another click, so the dialog must have gone back to that field.
    for (const char* priority : {"0", "6", "x"}) {
        EXPECT_EQ(Typed(std::string("type Write\nclick #1004\nkey Ctrl+A\ntype ") + priority +
                        "\nclick OK\nkey Ctrl+A\ntype 3\nclick OK"),
                  "Write|||3");
        EXPECT_NE(told.find("from 1 to 5"), std::string::npos) << priority;
    }
}

TEST_F(TodoItems, AnEditedOneIsNoSecondOne) {
    Typed("type Write\nclick OK");
    // The item is read back for its index, by which the dialog knows that it is to replace this
    // one.
    const TodoItem known = NsJournal_List(*file, {})[0];
    EXPECT_EQ(Typed("key Ctrl+A\ntype Read\nclick OK", known), "Read|||5");
    EXPECT_EQ(NsJournal_List(*file, {}).size(), 1u);
}

TEST_F(TodoItems, TheFirstOneBringsTheJournalAndGivenUpChangesNothing) {
    // Gives the file a last step that can be undone. It must still be the last one after the
    // dialog is given up.
    const UndoAction last_step(*file, 1);
    Rec_NewInd(*file, SexFemale);
    const auto count_after = [&](const std::string& steps) {
        Drive_Play(steps);
        NsDlg_EditTodo(nullptr, *file, {}, true);
        Drive_Finish();
        return JournalReader(*file).Count();
    };
    EXPECT_EQ(count_after("type Write\nkey Esc"), 0);
    EXPECT_EQ(Undo_GetAction(*file), 1);
    // One item was typed, but the journal is new and brings four entries of its own.
    EXPECT_EQ(count_after("type Write\nclick OK"), 5);
}

TEST_F(TodoItems, AFullJournalSaysSoAtOnce) {
    while (JournalReader(*file).CanAdd()) NsJournal_Store(*file, {0, u"Write", u"", DateEmpty, 1});
    // No steps are played, so the dialog has to return by itself; he isn't left to type an item
    // that can't be kept.
    EXPECT_EQ(Typed(""), "");
    EXPECT_NE(told.find("is full"), std::string::npos);
}

}  // namespace
