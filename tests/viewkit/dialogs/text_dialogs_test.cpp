// The dialogs of texts: their styles, and the viewer of logs.

#include <gtest/gtest.h>

#include <fstream>

#include "driver/drive.h"
#include "model/model_startup.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/images/image.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "storage/records/field_code.h"
#include "support/kept_text.h"
#include "viewkit/box_view.h"
#include "viewkit/dialogs/text_format_dialog.h"
#include "viewkit/dialogs/text_format_items.h"
#include "viewkit/dialogs/text_viewer.h"

namespace {

class TextStyles : public testing::Test {
  protected:
    // The startups come before the file is made. The second Undo_BeginAction starts a new action
    // after the fonts are set, so the fonts that a test finds belong to an earlier one.
    TextStyles() {
        Db_Startup();
        Model_Startup();
        file = Db_Create(path);
        style = Style_GetPermanent(*file, PermReport);
        Undo_BeginAction(*file, 0);
        Style_SetFont(*file, style, Opt::Font | SlotTitle,
                      {.height = 14, .weight = 700, .italic = 1, .face = u"Arial"});
        Style_SetFont(*file, style, Opt::Font | SlotFootnote,
                      {.height = 8, .weight = 400, .face = u"Courier New"});
        Style_SetValue(*file, style, Opt::Alignment | SlotTitle, 2);
        Undo_BeginAction(*file, 0);
    }
    ~TextStyles() override {
        Db_Close(file);
        File_Delete(path);
    }
    // The script is set before the dialog runs and finished after it. The record is always style;
    // kind alone varies, as in the test of notes. The result tells whether the dialog reports a
    // change.
    bool Run(const char* steps, int kind = PermReport) {
        Drive_Play(steps);
        const bool changed = TextFmt_RunDialog(nullptr, *file, {style, kind});
        Drive_Finish();
        return changed;
    }
    LogFont FontOf(StyleKey slot) { return Style_GetFont(*file, style, Opt::Font | slot); }

    static constexpr int PermReport = PermFanAncestor;  // title and footnote, colours and sizes free
    const std::string path = File_TempFile("styles.vkw");
    std::unique_ptr<FamilyFile> file;
    RecordNo style = 0;
};

// What the chosen texts don't share stays as it is in each of them.
TEST_F(TextStyles, OnlyWhatWasChangedIsWritten) {
    // Copies from before the dialog. Below they are changed just in the parts that the script
    // sets, so the comparison also covers weight, slant and face.
    const LogFont title = FontOf(SlotTitle), footnote = FontOf(SlotFootnote);
    // Shift+Down adds the footnote to the selection. Its size of 8 and the title's 14 differ, so
    // the size field is empty and 11 can be typed without selecting an old number.
    EXPECT_TRUE(
        Run("click \"Page title\"\nkey Shift+Down\nexpect #1002 = \"\"\n"
            "click #1002\ntype 11\nchoose #1004 Navy\nclick Underline\nclick OK"));
    for (auto [slot, font] : {std::pair{SlotTitle, title}, std::pair{SlotFootnote, footnote}}) {
        font.height = 11;
        font.underline = 1;
        EXPECT_EQ(FontOf(slot), font);
        // A colour is stored as 0xBBGGRR: navy is blue 128, which is 0x80 in the highest of the
        // three bytes.
        EXPECT_EQ(Style_GetValue(*file, style, Opt::Color | slot), 0x800000u);
    }
    EXPECT_EQ(Style_GetValue(*file, style, Opt::Alignment | SlotTitle), 2u);

    // One is underlined, the other isn't: so they stay when the size changes.
    {
        const UndoAction action(*file, 0);
        LogFont plain = FontOf(SlotFootnote);
        plain.underline = 0;
        Style_SetFont(*file, style, Opt::Font | SlotFootnote, plain);
    }
    Run("click \"Page title\"\nkey Shift+Down\nclick #1002\nkey Ctrl+A\ntype 12\nclick OK");
    EXPECT_EQ(FontOf(SlotTitle).underline, 1);
    EXPECT_EQ(FontOf(SlotFootnote).underline, 0);
    EXPECT_EQ(FontOf(SlotFootnote).height, 12);
    Style_SetFont(*file, style, Opt::Font | SlotFootnote, footnote);
    Style_SetFont(*file, style, Opt::Font | SlotTitle, title);
    // Underline clicked twice ends where it began, yet the dialog reports a change; selecting a
    // text and clicking OK does not count as one.
    EXPECT_TRUE(Run("click \"Page title\"\nclick Underline\nclick Underline\nclick OK"));
    EXPECT_EQ(FontOf(SlotTitle), title);
    EXPECT_FALSE(Run("click \"Footnote\"\nclick OK"));
}

TEST_F(TextStyles, CancelTakesAllSelectionsBack) {
    const LogFont title = FontOf(SlotTitle), footnote = FontOf(SlotFootnote);
    // The new face is seen again on returning to the title, so choices are held while the dialog
    // is open; Cancel must drop those of both texts.
    EXPECT_FALSE(
        Run("click \"Page title\"\nchoose #1001 \"Times New Roman\"\nclick \"Footnote\"\nclick Underline\n"
            "click \"Page title\"\nexpect #1001 = \"Times New Roman\"\nclick Cancel"));
    EXPECT_EQ(FontOf(SlotTitle), title);
    EXPECT_EQ(FontOf(SlotFootnote), footnote);
}

// A dialog that lists the view's lines has an action under way: Cancel must not take that back, nor OK end
// it.
TEST_F(TextStyles, ChosenLinesChangeWithinTheCallersAction) {
    // Slots count the lines from 1, .lines counts from 0: {0, 2} below means slots 1 and 3, and
    // slot 2 must keep its font.
    const LogFont before = FontOf(2);
    constexpr int callers_action = 21;
    Undo_BeginAction(*file, callers_action);
    for (const StyleKey line : {1, 2, 3}) Style_SetValue(*file, style, Opt::Field | line, IND_NAME);
    // Cancel goes first, as its check needs fonts that are not yet 31 high.
    for (const std::string button : {"Cancel", "OK"}) {
        Drive_Play("expect not \"Page title\"\nclick #1002\nkey Ctrl+A\ntype 31\nclick " + button);
        EXPECT_EQ(TextFmt_RunDialog(nullptr, *file, {.style = style, .kind = PermReport, .lines = {0, 2}}),
                  button == "OK");
        Drive_Finish();
        // Written in the caller's action before the dialog opened, so a Cancel that undid the
        // whole action would lose it.
        EXPECT_EQ(Style_GetValue(*file, style, Opt::Field | 3), IND_NAME);
        EXPECT_EQ(FontOf(1).height == 31 && FontOf(3).height == 31, button == "OK");
    }
    EXPECT_EQ(FontOf(2), before);
    EXPECT_EQ(Undo_GetAction(*file), callers_action);
}

TEST_F(TextStyles, ASizeMustBeANumber) {
    // Leaving the title with 1x brings the message and keeps both the selection and the typed
    // text. The 0 typed afterwards is below the range and is stored as 1; the footnote's 8 shows
    // that it was not written there.
    EXPECT_TRUE(
        Run("click \"Page title\"\nclick #1002\nkey Ctrl+A\ntype 1x\nclick \"Footnote\"\n"
            "expect \"from 1 to 999\"\nanswer OK\nexpect #1002 = 1x\nkey Ctrl+A\ntype 0\nclick OK"));
    EXPECT_EQ(FontOf(SlotTitle).height, 1);
    EXPECT_EQ(FontOf(SlotFootnote).height, 8);
}

TEST_F(TextStyles, TheListOfColoursShowsThem) {
    const MainWindow main;
    constexpr int colours = 1004;
    const ColorRef teal = Color_FromRGB(0, 128, 128);
    ColorRef shown = 0;
    // The dialog blocks the call below, so a timer looks at it from within its message loop. Until
    // a popup is there, the callback returns and waits for the next tick.
    Timer_Set(main.owner.main_window, 1, 5, [&](Window window, int) {
        const Window dialog = Window_LastActivePopup(window);
        if (dialog == window) return;
        const PicImage row = Image_Draw({200, 20}, [&](Device device) {
            // The dialog is asked to draw one row into an image of the test's own, with teal as
            // the item's data, so nothing is read from the screen.
            DrawItem item{
                .row = 1, .device = device, .rect = {0, 0, 200, 20}, .data = static_cast<LParam>(teal)};
            Window_SendMessage(dialog, WM_DRAWITEM, colours, AsParam(&item));
        });
        // The point lies 12 from the left at half the row's height, where the colour is expected;
        // the mask drops the alpha byte.
        shown = Image_GetPixel(row, {12, 10}) & 0xFFFFFF;
        // Posted, not sent, so that the dialog closes after this callback has returned.
        Window_PostMessage(dialog, WM_COMMAND, IDCANCEL);
    });
    TextFmt_RunDialog(main.owner.main_window, *file, {style, PermReport});
    Timer_Kill(main.owner.main_window, 1);
    EXPECT_EQ(shown, teal);
}

// A view that writes in one size shows that, and a little more for the title.
TEST_F(TextStyles, AFixedSizeIsOnlyShown) {
    // With fixed_size 9 the footnote shows 9 and the title 12, greyed. OK writes the underline but
    // leaves the stored size of 8.
    Drive_Play(
        "click \"Page title\"\nexpect #1002 = 12\ngrey #1002\nclick \"Footnote\"\nexpect #1002 = 9\n"
        "click Underline\nclick OK");
    EXPECT_TRUE(TextFmt_RunDialog(nullptr, *file, {.style = style, .kind = PermReport, .fixed_size = 9}));
    Drive_Finish();
    EXPECT_EQ(FontOf(SlotFootnote).height, 8);
    EXPECT_EQ(FontOf(SlotFootnote).underline, 1);
}

// A file from another machine: its fonts stay until the user chooses others.
TEST_F(TextStyles, AFontThatIsNotHereStaysInTheFile) {
    const UndoAction action(*file, 0);
    // Holds what the file should contain after a run: first the height changes, then weight and
    // slant, and the face stays until Arial is chosen.
    LogFont far{.height = 14, .weight = 700, .italic = 1, .face = u"Far Away Roman"};
    Style_SetFont(*file, style, Opt::Font | SlotTitle, far);
    EXPECT_TRUE(Run(
        "click \"Page title\"\nexpect #1001 = \"\"\nexpect #1003 = \"Bold Italic\"\nclick #1002\nkey Ctrl+A\n"
        "type 15\nclick OK"));
    far.height = 15;
    EXPECT_EQ(FontOf(SlotTitle), far);
    EXPECT_TRUE(Run("click \"Page title\"\nchoose #1003 Regular\nclick OK"));
    far.weight = 400;
    far.italic = 0;
    EXPECT_EQ(FontOf(SlotTitle), far);
    EXPECT_TRUE(Run("click \"Page title\"\nchoose #1001 Arial\nclick OK"));
    EXPECT_EQ(FontOf(SlotTitle).face, u"Arial");
}

TEST_F(TextStyles, WhoeverChangesANotesFontIsToldWhereItShows) {
    EXPECT_FALSE(Run("expect \"for printing this note\"\nanswer OK\nclick Cancel", PermNotes));
}

// Which texts each kind of chart, report or book has, and what can't be changed of them.
TEST_F(TextStyles, EachKindHasItsTexts) {
    const UndoAction action(*file, 0);
    std::string all;
    // Adds one entry to all: the title, the texts with their slots, the parts that can't be
    // changed, and the fixed size if there is one.
    const auto describe = [&](const std::string& what, const TextFormat& format) {
        const TextFormatRules rules = TextFmt_RulesOf(*file, format);
        all += what + ": " + ToUtf8(String_Load(rules.title)) + "\n ";
        for (const FormattedText& text : rules.texts)
            all += " " + ToUtf8(text.name) + " " + std::to_string(text.slot) + ",";
        const std::pair<int, const char*> parts[] = {{PartColor, "colour"},
                                                     {PartAlignment, "alignment"},
                                                     {PartSize, "size"},
                                                     {PartUnderline, "underline"}};
        for (const auto& [part, name] : parts)
            if (rules.fixed & part) all += std::string(" fixed ") + name;
        all += rules.shown_size ? " " + std::to_string(rules.shown_size) + " points\n" : "\n";
    };
    for (int kind = PermAncestorTree; kind < PermanentStyleCount; ++kind) {
        const RecordNo of_kind = Style_GetPermanent(*file, kind);
        if (of_kind) describe(std::to_string(kind), {.style = of_kind, .kind = kind});
    }
    // The value stays in the record, so the order of these calls matters to the kept text: the
    // line of the user's own is described with TreeFormat still 2.
    const auto with = [&](const std::string& what, int kind, StyleKey key, std::uint32_t value) {
        const RecordNo of_kind = Style_GetPermanent(*file, kind);
        Style_SetValue(*file, of_kind, key, value);
        describe(what, {.style = of_kind, .kind = kind});
    };
    with("Ancestors on one page", PermAncestorTree, Opt::TreeFormat, 0);
    with("Ancestors on many pages", PermAncestorTree, Opt::TreeFormat, 2);
    with("Descendants in a book", PermDescendantTree, Opt::DescendantBook, 1);
    with("Vertical on many pages", PermVerticalTree, Opt::TreeFormat, 1);
    with("A line of the user's own", PermAncestorTree, Opt::Field | 2, RPT_CUSTOMFLD);
    Style_SetString(*file, Style_GetPermanent(*file, PermAncestorTree), Opt::CustomText | 2, u"My words");
    const RecordNo tree = Style_GetPermanent(*file, PermAncestorTree);
    describe("The same, named", {.style = tree, .kind = PermAncestorTree});
    describe("Two of its lines", {.style = tree, .kind = PermAncestorTree, .lines = {0, 1}});
    describe(
        "A slide show",
        {.style = Style_GetPermanent(*file, PermArchiveIndex), .kind = PermArchiveIndex, .slide_show = true});
    describe("Of one size", {.style = tree, .kind = PermHourglass, .fixed_size = 9});
    ExpectAsKept("text_styles", all);
}

TEST(TextViewer, ShowsLogsWhole) {
    const MainWindow main;
    const std::string path = File_TempFile("import.log");
    std::ofstream log(path);
    for (int i = 0; i < 2000; ++i) log << "Line " << i << ": date not understood: \"vers 1850\", Müller\n";
    // Closed before the viewer reads it, as buffered lines might not be in the file yet.
    log.close();
    Drive_Play("expect \"What was read\"\nexpect \"Line 1999\"\nexpect \"Müller\"\nkey Esc");
    EXPECT_EQ(TextView_ShowFile(main.owner.main_window, u"What was read", path, 80), IDOK);
    Drive_Finish();
    // The added x names a file that isn't there; the answer is then 0, and no script is needed.
    EXPECT_EQ(TextView_ShowFile(nullptr, u"Log", path + "x", 80), 0);
    for (const auto& [button, answer] : {std::pair("No", IDNO), std::pair("Yes", IDYES)}) {
        // Esc must not answer a question of yes or no: the dialog is still there for the click
        // that follows.
        Drive_Play("key Esc\nexpect not OK\nclick " + std::string(button));
        EXPECT_EQ(TextView_Show(nullptr, u"Terms", u"All is yours.", 0, ViewerButtons::YesNo), answer);
        Drive_Finish();
    }
    File_Delete(path);
}

// A log of long lines is shown in smaller letters, so that they fit.
TEST(TextViewer, LinesFitWhereTheyCan) {
    const MainWindow main;
    const auto letters = [&](int columns) {
        int height = 0;
        Timer_Set(main.owner.main_window, 1, 5, [&](Window window, int) {
            const Window dialog = Window_LastActivePopup(window);
            if (dialog == window) return;
            // The control with ES_MULTILINE is taken for the one that holds the text. A font's
            // height may be negative in Windows, hence the absolute value.
            for (const Window control : Window_Children(dialog))
                if (Window_Style(control) & ES_MULTILINE)
                    height = std::abs(
                        Font32_GetLogFont(reinterpret_cast<Font>(Window_SendMessage(control, WM_GETFONT)))
                            .height);
            Window_PostMessage(dialog, WM_COMMAND, IDCANCEL);
        });
        TextView_Show(main.owner.main_window, u"Log", std::u16string(200, u'x'), columns);
        Timer_Kill(main.owner.main_window, 1);
        return height;
    };
    // The same 200 letters, with 20 and 80 columns asked for. The height starts at 0, so the first
    // check also proves that the control was found.
    const int large = letters(20), small = letters(80);
    EXPECT_GT(large, 0);
    EXPECT_GT(large, small);
}

}  // namespace
