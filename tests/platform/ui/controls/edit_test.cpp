// Text fields: what they tell, what their limits cut, and places in texts of several lines.

#include <QAbstractScrollArea>
#include <QCoreApplication>
#include <QDropEvent>
#include <QMimeData>
#include <QUrl>

#include "driver/drive.h"
#include "platform/base/errors/error.h"
#include "platform/ui/control_fixture.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/widget.h"

namespace {

using EditTest = ControlTest;

// Every case starts from "abc" with the caret behind it and runs in a field of one line and in one
// of several. What is compared afterwards is the text, the notifications the owner got and the
// modified flag.
TEST_F(EditTest, TellsEachChangeOnceAndInOrder) {
    struct Case {
        const char* name;
        std::function<void(Window)> act;
        std::u16string text;
        std::string told;
        bool modified;
    };
    // Each entry is the control's id and the Windows notification: EN_UPDATE (0x400) first, then
    // EN_CHANGE (0x300). One change gives exactly one such pair, even when it replaces a
    // selection.
    const std::string change = "7:0x400 7:0x300";
    const Case cases[] = {
        {"typing", [this](Window e) { Type(e, u"x"); }, u"abcx", change, true},
        {"backspace", [this](Window e) { Type(e, u"<"); }, u"ab", change, true},
        {"moving the caret", [this](Window e) { Press(e, VK_LEFT); }, u"abc", "", false},
        {"delete",
         [this](Window e) {
             Press(e, VK_HOME);
             Press(e, VK_DELETE);
         },
         u"bc", change, true},
        {"text set by the program", [](Window e) { Window_SetText(e, u"new"); }, u"new", change, false},
        {"selection replaced",
         [](Window e) {
             // Places 0 to 1 hold "a", so "XY" takes its place and gives "XYbc". This counts as a
             // change by the user and sets the modified flag, while Window_SetText in the case
             // before leaves the flag off.
             Edit_SetSel(e, 0, 1);
             Edit_ReplaceSel(e, u"XY");
         },
         u"XYbc", change, true},
        {"cleared",
         [](Window e) {
             Edit_SelectAll(e);
             Window_SendMessage(e, WM_CLEAR);
         },
         u"", change, true},
        {"undone",
         [this](Window e) {
             Type(e, u"x");
             // Reading the record also empties it, so only what the undo tells is left to compare.
             Told();
             Window_SendMessage(e, EM_UNDO);
         },
         u"abc", change, false},
        {"undone twice",
         [this](Window e) {
             Type(e, u"x");
             Window_SendMessage(e, EM_UNDO);
             Told();
             // A second undo takes back the first one. The "x" returns and with it the modified
             // flag, so there is one step that goes to and fro rather than a longer history.
             Window_SendMessage(e, EM_UNDO);
         },
         u"abcx", change, true},
        {"another font",
         [](Window e) {
             // A font changes the look only. If laying the text out again counted as a change, the
             // record would not be empty.
             Window_SendMessage(e, WM_SETFONT, reinterpret_cast<WParam>(Font32_Stock(OEM_FIXED_FONT)), 1);
         },
         u"abc", "", false},
    };
    for (const unsigned style : {0u, unsigned{ES_MULTILINE}}) {
        for (const Case& c : cases) {
            SCOPED_TRACE(std::string(c.name) + (style ? ", several lines" : ""));
            const Window edit = Make("EDIT", style, u"abc");
            // With the caret at the end, "x" gives "abcx" and a backspace takes the "c"; the
            // expected texts depend on this.
            Edit_SetSel(edit, 3, 3);
            told.clear();
            c.act(edit);
            EXPECT_EQ(ToUtf8(Window_GetText(edit)), ToUtf8(c.text));
            EXPECT_EQ(Told(), c.told);
            EXPECT_EQ(Edit_IsModified(edit), c.modified);
            Window_Destroy(edit);
        }
    }
}

TEST_F(EditTest, LimitIsForTypingAndPasting) {
    for (const unsigned style : {0u, unsigned{ES_MULTILINE}}) {
        SCOPED_TRACE(style);
        const Window edit = Make("EDIT", style);
        Edit_SetLimit(edit, 3);
        // Six characters stay although the limit is 3, because text that the program sets is not
        // cut. The same holds for Edit_ReplaceSel below, which leaves five.
        Window_SetText(edit, u"abcdef");
        EXPECT_EQ(Window_GetText(edit), u"abcdef");
        Edit_SelectAll(edit);
        Edit_ReplaceSel(edit, u"12345");
        EXPECT_EQ(Window_GetText(edit), u"12345");
        Told();

        Type(edit, u"6");
        // The text is already longer than the limit, so the key is refused. Only EN_MAXTEXT
        // (0x501) is told, without the pair that stands for a change.
        EXPECT_EQ(Told(), "7:0x501");
        Type(edit, u"<<<");  // "12"
        Told();
        // From "12" there is room for one more: "3" goes in and tells its pair, "4" is refused and
        // tells 0x501.
        Type(edit, u"34");
        EXPECT_EQ(Window_GetText(edit), u"123");
        EXPECT_EQ(Told(), "7:0x400 7:0x300 7:0x501");

        // Two characters, and no room for half of it.
        for (const char* text : {"12", "1𠮷"}) {
            // The character takes two UTF-16 units. In the first round the backspace leaves "12"
            // with one unit free, so nothing goes in; in the second it leaves "1" with two free,
            // and the character fits whole.
            Type(edit, u"<𠮷");
            EXPECT_EQ(ToUtf8(Window_GetText(edit)), text);
        }
        Edit_SelectAll(edit);
        Window_SendMessage(edit, WM_CUT);
        Type(edit, u"z");
        Told();
        // What is pasted and too long is asked about, and comes in whole words.
        const Window source = Make("EDIT", 0, u"an old oak");
        // The "z" leaves seven units for the ten of "an old oak". A cut there would fall just
        // before "oak", and the result "zan old" ends with the last whole word and no blank behind
        // it.
        Edit_SetLimit(edit, 8);
        // No must come first: it leaves the field at "z", which the round with Yes then starts
        // from.
        for (const int answer : {int{IDNO}, int{IDYES}}) {
            // The function refers to this round's answer, so it is set anew in each round and
            // taken away after the loop.
            MsgBox_SetAnswer([&](auto&&...) { return answer; });
            Edit_SelectAll(source);
            Window_SendMessage(source, WM_COPY);
            Window_SendMessage(edit, WM_PASTE);
            Serve();
            EXPECT_EQ(ToUtf8(Window_GetText(edit)), answer == IDYES ? "zan old" : "z");
        }
        MsgBox_SetAnswer({});
        Edit_SelectAll(edit);
        Window_SendMessage(edit, WM_PASTE);  // in place of what is selected
        Window_Destroy(source);
        Window_Destroy(edit);
    }
}

TEST_F(EditTest, OneLineTakesNoLineEnds) {
    const Window source = Make("EDIT", ES_MULTILINE, u"John\r\nSmith\r\n");
    const Window edit = Make("EDIT", 0, {}, 8);
    Edit_SelectAll(source);
    Window_SendMessage(source, WM_COPY);
    Window_SendMessage(edit, WM_PASTE);
    // The line end between the names turns into one blank, and the one at the end goes without a
    // trace.
    EXPECT_EQ(Window_GetText(edit), u"John Smith");
}

// What is dragged in counts as if it had been pasted; files stay where they are, only their names come.
TEST_F(EditTest, TakesWhatIsDropped) {
    for (const bool files : {false, true}) {
        for (const unsigned style : {0u, unsigned{ES_MULTILINE}}) {
            const Window edit = Make("EDIT", style);
            QMimeData dragged;
            dragged.setText("John\r\nSmith\n");
            // With files the drag carries both a text and an address, as a file manager may offer
            // them.
            if (files) dragged.setUrls({QUrl("file:///tmp/a.png")});
            QWidget* target = Widget_As<QWidget>(edit);
            // In a scroll area it is the viewport inside that gets the drag and drop events, so
            // they have to be sent there.
            if (auto* area = qobject_cast<QAbstractScrollArea*>(target)) target = area->viewport();
            // Sending events by hand goes round Qt's own drag handling, so the field must be told
            // that the drag enters before it is told of the drop.
            QDragEnterEvent enter({2, 2}, Qt::CopyAction | Qt::MoveAction, &dragged, Qt::LeftButton,
                                  Qt::NoModifier);
            QCoreApplication::sendEvent(target, &enter);
            QDropEvent drop({2, 2}, Qt::CopyAction | Qt::MoveAction, &dragged, Qt::LeftButton,
                            Qt::NoModifier);
            // The drop proposes a move. For files the field has to turn that into a copy, because
            // the source of a move may delete what it gave away.
            drop.setDropAction(Qt::MoveAction);
            QCoreApplication::sendEvent(target, &drop);
            if (files)
                EXPECT_EQ(drop.dropAction(), Qt::CopyAction);
            else
                EXPECT_EQ(ToUtf8(Window_GetText(edit)), style ? "John\r\nSmith\r\n" : "John Smith");
            Window_Destroy(edit);
        }
    }
}

TEST_F(EditTest, PlacesCountLineEndsAsTwoCharacters) {
    // The lone \n after "ab" comes back as \r\n. That makes 13 units, with lines that start at 0,
    // 4, 8 and 10.
    const Window edit = Make("EDIT", ES_MULTILINE | WS_VSCROLL, u"ab\ncd\r\n\r\nxyz");
    const std::u16string text = u"ab\r\ncd\r\n\r\nxyz";
    EXPECT_EQ(Window_GetText(edit), text);
    EXPECT_EQ(Window_SendMessage(edit, WM_GETTEXTLENGTH), static_cast<LResult>(text.size()));
    for (int place = 0; place <= static_cast<int>(text.size()); ++place) {
        // This leaves out 3, 7 and 9, the places between a \r and its \n.
        if (place > 0 && text[place - 1] == u'\r') continue;  // nothing can stand there
        Edit_SetSel(edit, place, place);
        EXPECT_EQ(Edit_GetSel(edit), (TextRange{place, place}));
    }
    // An end beyond the text is cut to its length, here from 1000 to 13.
    Edit_SetSel(edit, 4, 1000);
    EXPECT_EQ(Edit_GetSel(edit), (TextRange{4, static_cast<int>(text.size())}));
    EXPECT_EQ(Window_SendMessage(edit, EM_LINEFROMCHAR, 4), 1);
    EXPECT_EQ(Window_SendMessage(edit, EM_LINEINDEX, 3), 10);
    EXPECT_EQ(Window_SendMessage(edit, EM_GETLINECOUNT), 4);
}

TEST_F(EditTest, ScrollsToALineOfALongNote) {
    std::u16string note;
    for (int line = 0; line < 300; ++line) note += u"One of many lines\r\n";
    const Window edit = Make("EDIT", ES_MULTILINE | WS_VSCROLL, note);
    const auto first_line = [&] {
        return static_cast<int>(Window_SendMessage(edit, EM_GETFIRSTVISIBLELINE));
    };
    Edit_SetSel(edit, 200 * 19, 200 * 19 + 3);
    const int hit = static_cast<int>(Window_SendMessage(edit, EM_LINEFROMCHAR, 200 * 19));
    EXPECT_GE(hit, 200);  // more when lines wrap
    // EM_LINESCROLL moves by a number of lines, not to a line, so the line now at the top is
    // subtracted. With the hit at 200 and the top at 0 it moves by 198 and leaves two lines above
    // the hit.
    Window_SendMessage(edit, EM_LINESCROLL, 0, hit - first_line() - 2);
    EXPECT_EQ(first_line(), hit - 2);
}

// Texts come back letter by letter: also blanks that don't break and characters of two units.
TEST_F(EditTest, MarksWhereLinesWrapOnlyWhenAsked) {
    const std::u16string text = u"Short\r\nCopied from the register of the parish in the spring";
    const Window edit = Make("EDIT", ES_MULTILINE, text);
    Serve();
    // From here on the text contains \r\r\n wherever a line is wrapped. A line end that was typed
    // stays \r\n, so the two can be told apart.
    Window_SendMessage(edit, EM_FMTLINES, 1);
    const std::u16string marked = Window_GetText(edit);
    EXPECT_TRUE(marked.starts_with(u"Short\r\nCopied"));
    EXPECT_NE(marked.find(u" \r\r\n"), marked.npos);
    // The marked text goes back in as it is. Its marks must not become real line ends, or the text
    // read without marks would differ from the first one.
    Window_SetText(edit, marked);
    Window_SendMessage(edit, EM_FMTLINES, 0);
    EXPECT_EQ(Window_GetText(edit), text);
}

TEST_F(EditTest, KeepsEveryCharacter) {
    // Among these are a blank that doesn't break, which Qt's QTextDocument::toPlainText would turn
    // into a plain one, and a tree that takes two UTF-16 units. The line separator U+2028 is taken
    // out before the typing.
    const std::u16string text = u"Zo\u00EB\u00A0M\u00FCller \u2028 \U0001F333 \u05D0";
    for (const unsigned style : {0u, unsigned{ES_MULTILINE}}) {
        const Window edit = Make("EDIT", style);
        std::u16string typed = text;
        std::erase(typed, u'\u2028');
        Type(edit, typed);
        EXPECT_EQ(ToUtf8(Window_GetText(edit)), ToUtf8(typed));
        Window_Destroy(edit);
    }
}

TEST_F(EditTest, AccentsJoinTheirLetters) {
    // Unicode's normal forms would replace U+FA19 by U+795E. It must arrive unchanged, so accents
    // can't be joined by simply normalizing the whole text.
    const Window source = Make("EDIT", 0, u"Jose\u0301\uFA19", 1);  // an older form of \u795E, as in names
    Edit_SelectAll(source);
    Window_SendMessage(source, WM_COPY);
    for (const unsigned style : {0u, unsigned{ES_MULTILINE}}) {
        const Window edit = Make("EDIT", style, u"\u05D0");
        Edit_SetSel(edit, 1, 1);
        // The tilde joins the "n" before it, and the "o" takes two signs one after the other and
        // ends as a single character. The vowel sign after the Hebrew letter keeps a place of its
        // own.
        Type(edit, u"\u05B8 Nun\u0303ezo\u0323\u0302");  // Hebrew vowels stay signs of their own
        Window_SendMessage(edit, WM_PASTE);
        EXPECT_EQ(ToUtf8(Window_GetText(edit)), "\u05D0\u05B8 NuñezộJosé\uFA19");
        // Places 5 and 6 hold "ñ" and "e", which only works out if "ñ" has become one unit. Typing
        // the accent removes both and joins it to the "u" at place 4, which gives "Nûz".
        Edit_SetSel(edit, 5, 7);
        Type(edit, u"\u0302");  // behind the selected letters stands "u"
        EXPECT_EQ(ToUtf8(Window_GetText(edit)), "\u05D0\u05B8 NûzộJosé\uFA19");
        Window_Destroy(edit);
    }
}

TEST_F(EditTest, FocusIsToldBeforeTheNextFieldGetsIt) {
    const Window first = Make("EDIT", 0, u"first", 1);
    const Window second = Make("EDIT", 0, u"second", 2);
    Focus_Set(first);
    EXPECT_EQ(Told(), "1:0x100");
    // The field that is left may ask a question while it stores what was typed.
    react = [&](int id, int notification) {
        if (id != 1 || notification != EN_KILLFOCUS) return;
        // Taken away before the question opens, so that notifications arriving while the box is up
        // don't ask again.
        react = nullptr;
        told.push_back(MsgBox_String(owner, u"Is that a name?", MB_YESNO) == IDYES ? "yes" : "no");
    };
    // The answer has to be prepared before the focus moves, since the handler waits inside
    // MsgBox_String until the box is closed.
    Drive_Play("answer Yes");
    Focus_Set(second);
    Drive_Finish();
    EXPECT_EQ(Focus_Get(), second);
    // The "yes" stands between the two notifications: the second field is told of its focus
    // (0x100) only after the handler for the loss of the first (0x200) has returned.
    EXPECT_EQ(Told(), "1:0x200 yes 2:0x100");
    Type(second, u"x");
    EXPECT_EQ(Window_GetText(second), u"xsecond");
}

TEST_F(EditTest, HandlersMayDestroyTheFieldAndRaiseErrors) {
    const Window edit = Make("EDIT", 0, u"abc");
    react = [&](int, int notification) {
        // EN_UPDATE comes before EN_CHANGE, so the field disappears in the middle of its own
        // change. Whatever runs after the handler must cope with a window that is gone.
        if (notification == EN_UPDATE) Window_Destroy(edit);
    };
    Type(edit, u"x");
    EXPECT_FALSE(Window_Is(edit));
    react = [&](int, int) { throw ProgramError(134); };
    const Window other = Make("EDIT", 0, {}, 8);
    // The error has to travel from the handler through the handling of the key to whoever typed.
    // The "x" is in the field all the same, as the last check shows.
    EXPECT_THROW(Type(other, u"x"), ProgramError);
    react = nullptr;
    Serve();
    EXPECT_EQ(Window_GetText(other), u"x");
}

}  // namespace
