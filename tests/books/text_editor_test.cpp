// A text in the editor's window: keys, mouse and commands, and what is stored in the end.

#include "books/book_test.h"
#include "books/text/editor_window.h"
#include "driver/drive.h"
#include "platform/ui/services/clipboard.h"
#include "richtext/rtf/rtf_reader.h"

namespace {

// A text is stored as an item, opened in the real editor, worked on by a script and loaded again,
// so each result has gone through saving on close. After does this for one text and deletes the
// item, and Described turns the loaded document into a short string that shows formats as well as
// words. Tests that need a special text, the window's place or the clipboard do parts of this
// themselves. The script has to end by closing the editor, since the text is read from storage
// afterwards.
struct TextEditorTest : BookTest {
    // Gives the main window a plain child as its view, so that the editor opens over a workspace
    // that has one.
    TextEditorTest() {
        main.owner.view = GenWnd_Create(0, {}, WS_CHILD | WS_VISIBLE, {0, 0, 900, 650},
                                        main.owner.main_window, 0, Window_DefProc);
    }

    // "C+2 plain *bold* /italic/ _underlined_ 15:larger", a line for each paragraph: how it is aligned, and
    // how many steps it is indented.
    static std::string Described(const RichTextDoc& doc) {
        std::string all;
        for (const RichParagraph& paragraph : doc.paragraphs) {
            // Tells the first paragraph by its address, so line breaks stand between paragraphs
            // and not after the last.
            if (&paragraph != &doc.paragraphs.front()) all += '\n';
            const ParaFormat& format = doc.para_formats[paragraph.format];
            // The letter is picked by the number of the alignment, so the string must keep the
            // order of ParaAlign. Left is the usual case and goes unmentioned.
            if (format.align != ParaAlign::Left) all += "LCRJ"[static_cast<int>(format.align)];
            // One step is 1200, so three steps in and one out leave 2400, shown as "+2".
            if (format.left_indent) all += "+" + std::to_string(format.left_indent / 1200);
            if (format.align != ParaAlign::Left || format.left_indent) all += " ";
            Rich_Walk(
                paragraph.text, paragraph.runs, paragraph.marks,
                [&](std::u16string_view text, std::uint32_t number) {
                    // The walk gives the number of a format, which is looked up in the document's
                    // table.
                    const CharFormat& letters = doc.char_formats[number];
                    const std::string mark = std::string(letters.bold ? "*" : "") +
                                             (letters.italic ? "/" : "") + (letters.underline ? "_" : "");
                    if (letters.color == Color_FromRGB(255, 0, 0)) all += "red ";
                    if (letters.face == u"Courier New") all += "fixed ";
                    // Sizes are stored in half points. 24 is the usual 12 point and is left out,
                    // while 60 shows as "30:".
                    if (letters.half_points != 24) all += std::to_string(letters.half_points / 2) + ":";
                    all += mark + ToUtf8(text) + std::string(mark.rbegin(), mark.rend());
                },
                [](const RichMark&) {});
        }
        return all;
    }
    std::string After(std::u16string_view text, const std::string& steps) {
        const BookItem item = Add(BookTextItem, u"Text");
        BookText_Save(*file, item, TextOf(text));
        const int error = InWorkspace([&](AppState& app) {
            // The steps are handed over before the editor opens, and Ctrl+W is added so that no
            // case has to close it.
            Drive_Play(steps + "\nkey Ctrl+W");
            TextEd_OpenEditor(app, item);
            Drive_Finish();
        });
        EXPECT_EQ(error, 0);
        const std::string after = Described(BookText_Load(*file, item).doc);
        // Without this, the items of earlier cases would pile up in the book.
        Book_DeleteItem(*file, item);
        return after;
    }
};

// Some cases are about limits. Moving out a paragraph that is not indented does nothing, and a
// paragraph joined to the one above takes on its format, so 30 steps of indent vanish. Opening a
// text is no step to undo: the second Ctrl+Z finds nothing, and Ctrl+Y then repeats the deletion.
// Shift+Enter puts in U+2028, which stays within the paragraph.
TEST_F(TextEditorTest, KeysAndCommandsDoWhatTheyAreCalled) {
    const struct {
        const char *steps, *expected;
    } cases[] = {
        {"key Shift+End\nkey Ctrl+B", "*The old mill*\nburned down"},
        {"key Ctrl+Shift+Right\nkey Ctrl+I\nkey Right\nkey Ctrl+Shift+Right\nkey Ctrl+U",
         "/The /_old _mill\nburned down"},
        {"key Ctrl+A\nkey Ctrl+B\nkey Ctrl+I\nkey Ctrl+B", "/The old mill/\n/burned down/"},
        {"key Ctrl+E\nkey Down\nkey Ctrl+R", "C The old mill\nR burned down"},
        {"key Ctrl+A\nkey Ctrl+J\nkey Ctrl+Home\nkey Ctrl+L", "The old mill\nJ burned down"},
        {"key Ctrl+M 3\nkey Ctrl+Shift+M\nkey Down\nkey Ctrl+Shift+M", "+2 The old mill\nburned down"},
        {"key Down\nkey Ctrl+M 30\nkey Home\nkey Backspace", "The old millburned down"},
        {"key Down\nkey Home\nkey Left\ntype s\nkey Right\ntype it", "The old mills\nitburned down"},
        {"key End\nkey Ctrl+Backspace\nkey Home\nkey Del\nkey Ctrl+Del", "old \nburned down"},
        {"key End\nkey Shift+Enter\nkey Tab\ntype x\nkey Enter\ntype y",
         "The old mill\xE2\x80\xA8\tx\ny\nburned down"},
        {"key Ctrl+End\nkey Ctrl+Left\nkey Ctrl+X\ntype \"all \"", "The old mill\nburned all down"},
        {"key Ctrl+Shift+Right\nkey Ctrl+X\nkey Ctrl+End\nkey Ctrl+V", "old mill\nburned downThe "},
        {"key Shift+Down\nkey Ctrl+C\nkey Right\nkey Ctrl+V 2",
         "The old mill\nThe old mill\nThe old mill\nburned down"},
        {"key Down\nkey Ctrl+E\nkey Ctrl+A\nkey Ctrl+C\nkey Ctrl+Home\nkey Ctrl+V",
         "The old mill\nburned downThe old mill\nC burned down"},
        {"key Shift+End\nkey Del\nkey Ctrl+Z\nkey Ctrl+Z\nkey Ctrl+Y", "\nburned down"},
        {"key Shift+End\nmenu Format > Font and Size\nclick #1001\nkey Ctrl+A\ntype 30\nclick OK",
         "30:The old mill\nburned down"},
        {"key Right 3\ncompose yama\nexpect yama\nfinish 山\nexpect not yama\ntype !\nfinish 😀😀\nkey "
         "Backspace",
         "The山!😀 old mill\nburned down"},
        {"right \"The old mill\"\nclick Select All\nkey Ctrl+U", "_The old mill_\n_burned down_"},
        {"key Shift+End\nmenu Format > Color\nkey Alt+H\nkey Ctrl+A\ntype #FF0000\nanswer OK",
         "red The old mill\nburned down"},
        {"key Shift+End\nmenu Format > Font and Size\nchoose #1000 \"Courier New\"\nanswer OK",
         "fixed The old mill\nburned down"},
        {"key Ctrl+F\ntype mill\nanswer Find\nkey Esc\ntype farm", "The old farm\nburned down"},
        {"menu Format > Bold\ntype Look\nmenu Format > Bold\ntype !", "*Look*!The old mill\nburned down"},
        {"grey Edit > Cut\ngrey Edit > Copy\ngrey Edit > Delete\ngrey Edit > Undo\ngrey Edit > Redo\n"
         "grey Picture > Size Picture\nmenu Edit > Select All\nmenu Edit > Delete",
         ""},
    };
    for (const auto& each : cases)
        EXPECT_EQ(After(u"The old mill\nburned down", each.steps), each.expected) << each.steps;
}

// Whoever wrote the text on another computer finds his letters again there.
TEST_F(TextEditorTest, AFontThatIsMissingHereStaysUntilAnotherIsChosen) {
    const BookItem item = Add(BookTextItem, u"Text");
    const BookText text{Rtf_Read(R"({\rtf1{\fonttbl{\f0 Mill Sans;}}\f0 The old mill})"), {}};
    // Saves the original text anew each time, so the second call does not see what the first one
    // changed.
    const auto face_after = [&](const std::string& steps) {
        BookText_Save(*file, item, text);
        InWorkspace([&](AppState& app) {
            Drive_Play("key Ctrl+A\nmenu Format > Font and Size\n" + steps + "\nclick OK\nkey Ctrl+W");
            TextEd_OpenEditor(app, item);
            Drive_Finish();
        });
        const RichTextDoc doc = BookText_Load(*file, item).doc;
        // All of the text is selected and gets one format, so the first run speaks for the whole.
        return ToUtf8(doc.char_formats[doc.paragraphs[0].runs[0].format].face);
    };
    // Only the size is changed. The dialog has to show the missing font's name and hand it back
    // unchanged.
    EXPECT_EQ(face_after("expect \"Mill Sans\"\nclick #1001\nkey Ctrl+A\ntype 30"), "Mill Sans");
    // Which font comes next depends on the computer, so it is only checked that the name has
    // changed.
    EXPECT_NE(face_after("click #1000\nkey Down"), "Mill Sans");
}

// A double click takes the word without the blank behind it, so "A" replaces "The" alone. In the
// long case, 90 new paragraphs and the three letters of "end" are typed, and 93 Backspaces remove
// just these. "See " ends up at the top only if paging takes the caret along.
TEST_F(TextEditorTest, TheMouseSelectsAndTheTextFollowsTheCaret) {
    const struct {
        const char *steps, *expected;
    } cases[] = {
        {"double \"The old mill\" at 3,5\ntype A", "A old mill\nburned down"},
        {"click \"burned down\"\nkey Home\ntype \"It \"", "The old mill\nIt burned down"},
        {"drag \"The old mill\" to \"burned down\"\nkey Ctrl+E", "C The old mill\nC burned down"},
        {"key Ctrl+End\nkey Enter 90\ntype end\nkey PgUp 9\ntype \"See \"\nkey PgDn 9\nkey End\n"
         "key Backspace 93",
         "See The old mill\nburned down"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(After(u"The old mill\nburned down", each.steps), each.expected) << each.steps;
}

// The empty paragraphs push the last lines to the foot of a page, so that the selection made with
// Shift+Up is seen on both sides of the gap. The looks step is the check here.
TEST_F(TextEditorTest, PagesLieBelowEachOther) {
    After(std::u16string(55, u'\n') + u"near the end\nof the page\nnext page",
          "key Ctrl+End\nkey Shift+Up 2\nlooks text_editor");
}

TEST_F(TextEditorTest, ItsWindowStandsWhereItStoodLast) {
    const BookItem item = Add(BookTextItem, u"Text");
    const Rect wanted{120, 90, 620, 430};
    std::vector<Rect> places;
    for (int time = 0; time < 2; ++time)
        InWorkspace([&](AppState& app) {
            // The timer is set before the editor opens, so that it can act on the window from
            // within.
            Timer_Set(app.main_window, 1, 1, [&](Window window, int) {
                const Window editor = Window_LastActivePopup(window);
                // With no popup open, the main window itself is returned. The timer then simply
                // tries again at its next tick.
                if (editor == window) return;
                places.push_back(Window_Rect(editor));
                Window_Move(editor, wanted.left, wanted.top, wanted.width(), wanted.height());
                // Stopped before the window is closed, so each opening adds one place and no more.
                Timer_Kill(window, 1);
                Window_SendMessage(editor, WM_CLOSE);
            });
            TextEd_OpenEditor(app, item);
        });
    ASSERT_EQ(places.size(), 2u);
    // If the editor opened at the wanted place by itself, the next check would prove nothing.
    EXPECT_NE(places[0], wanted);
    EXPECT_EQ(places[1], wanted);
}

TEST_F(TextEditorTest, OtherProgramsGetAndGivePlainText) {
    After(u"one\ntwo", "key Ctrl+A\nkey Ctrl+B\nkey Ctrl+C");
    // The copied text is bold, but a program that asks for plain text gets the words and the line
    // break alone.
    EXPECT_EQ(Clipboard_GetText(), u"one\ntwo");
    Clipboard_Open(main.owner.main_window);
    // Emptying also drops the formats that the editor has put there, so that the paste below finds
    // plain text only.
    Clipboard_Empty();
    Clipboard_SetText(u"three\nfour");
    Clipboard_Close();
    EXPECT_EQ(After(u"one\ntwo", "key Ctrl+I\nkey End\nkey Ctrl+V"), "onethree\nfour\ntwo");
}

}  // namespace
