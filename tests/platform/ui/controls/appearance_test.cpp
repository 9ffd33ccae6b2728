// What controls look like: their frames, their parent's colours, and where their texts stand.

#include <QImage>
#include <QScrollArea>
#include <QScrollBar>

#include "platform/ui/control_fixture.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/widget.h"
#include "texts/labels.h"

namespace {

// Plays the parent that is asked for colours and the cursor, and measures pictures of the
// controls. While back is null the colour questions get the default answer. With a brush in it the
// owner asks for blue text on that brush.
class Appearance : public ControlTest {
  protected:
    LResult Answer(unsigned message, WParam wParam, LParam lParam) override {
        // The 1 says that the cursor is dealt with, so the control leaves it alone.
        if (message == WM_SETCURSOR) return ++cursors_asked, 1;
        // The colour messages have consecutive numbers, so one range covers them.
        const bool asks = (message >= WM_CTLCOLORMSGBOX && message <= WM_CTLCOLORSTATIC);
        if (!asks || !back) return ControlTest::Answer(message, wParam, lParam);
        // The text colour is set in the device context that came with the question, while the
        // ground is the brush returned.
        DC_SetTextColor(FromParam<DeviceHandle>(wParam), Color_FromRGB(0, 0, 255));
        return AsParam(back);
    }
    static QImage Look(Window control) {
        auto* widget = Widget_As<QWidget>(control);
        widget->grab();  // a new palette needs another look
        return widget->grab().toImage().convertToFormat(QImage::Format_RGB32);
    }
    // From the first to the last column of the text, inside the frame.
    static std::pair<int, int> TextColumns(const QImage& image) {
        // The ground is sampled below the text, in the middle near the bottom. A pixel counts as
        // text if its grey differs by more than 90, which leaves out faint edges of letters.
        // Without any text the result is {width, -1}.
        const QRgb ground = image.pixel(image.width() / 2, image.height() - 4);
        int first = image.width(), last = -1;
        for (int y = 4; y < image.height() - 4; ++y)
            for (int x = 3; x < image.width() - 3; ++x)
                if (std::abs(qGray(image.pixel(x, y)) - qGray(ground)) > 90)
                    first = std::min(first, x), last = std::max(last, x);
        return {first, last};
    }
    BrushRef back = nullptr;
    int cursors_asked = 0;
};

TEST_F(Appearance, AParentMayChooseTheCursorOverItsControls) {
    const Window button = Make("BUTTON", 0, u"Go");
    // The message goes to the button, and the 1 that comes back is the parent's answer.
    EXPECT_EQ(Window_SendMessage(button, WM_SETCURSOR, reinterpret_cast<WParam>(button), 1), 1);
    EXPECT_EQ(cursors_asked, 1);
}

TEST_F(Appearance, ControlsTakeTheirParentsColors) {
    const struct {
        const char* what;
        std::string class_name;
        unsigned style;
    } cases[] = {{"text field", "EDIT", 0},
                 {"read-only field", "EDIT", ES_READONLY},
                 {"note", "EDIT", ES_MULTILINE},
                 {"text", "STATIC", 0},
                 {"list", "LISTBOX", 0},
                 {"box with a text", Label(Name::TextCheckClass), BS_AUTOCHECKBOX},
                 {"wrapping text", Label(Name::FlexTextClass), 0}};
    for (const auto& c : cases) {
        const Window control = Make(c.class_name, c.style, u"Anna");
        // A list shows its rows and not its window text, so it needs one to have any text to
        // colour.
        if (c.class_name == "LISTBOX") ListBox_Add(control, u"Anna");
        Serve();
        // The round before left its brush here, and the first picture must show the control's own
        // colours.
        back = nullptr;
        const QImage before = Look(control);
        back = Brush_Create(Color_FromRGB(255, 255, 0));
        const QImage image = Look(control);
        // Near the lower right corner, at (115, 85) in a control of 120 x 90: inside a frame and
        // clear of the short text.
        const QPoint empty(image.width() - 5, image.height() - 5);
        EXPECT_NE(before.pixel(empty), qRgb(255, 255, 0)) << c.what;
        EXPECT_EQ(image.pixel(empty), qRgb(255, 255, 0)) << c.what;
        // One strongly blue pixel is enough, since the edges of letters blend with the yellow
        // ground. The limit on red keeps white from counting as blue.
        bool blue = false;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                blue = blue || (qBlue(image.pixel(x, y)) > 200 && qRed(image.pixel(x, y)) < 60);
        EXPECT_TRUE(blue) << c.what;
        Window_Destroy(control);
    }
}

TEST_F(Appearance, FieldsHaveFramesAndAlignmentsOfTheirStyles) {
    for (const char* class_name : {"EDIT", "LISTBOX"}) {
        for (const unsigned lines : {0u, unsigned{ES_MULTILINE}}) {
            for (const unsigned border : {0u, unsigned{WS_BORDER}}) {
                // ES_MULTILINE has a meaning for edit fields only, so a list is made without it in
                // both rounds.
                const Window control = Make(class_name, border | (class_name[0] == 'E' ? lines : 0u));
                const QImage image = Look(control);
                const int right = image.width() - 1, bottom = image.height() - 1;
                // A point on each of the four sides is compared with one inside. They must differ
                // with a border and be equal without.
                for (const QPoint edge : {QPoint(60, 0), {0, 60}, {right, 60}, {60, bottom}})
                    EXPECT_EQ(image.pixel(edge) != image.pixel(60, 60), border != 0)
                        << class_name << lines << ": " << edge.x() << ", " << edge.y();
                Window_Destroy(control);
            }
        }
    }
    // The second number is the side: -1 for left, 0 for the middle, 1 for right.
    const std::pair<unsigned, int> places[] = {{0, -1}, {ES_CENTER, 0}, {ES_RIGHT, 1}};
    for (const char* class_name : {"EDIT", "STATIC"}) {
        for (const auto& [style, place] : places) {
            const Window control = Make(class_name, style, u"Anna");
            const auto [first, last] = TextColumns(Look(control));
            // 119 is the last column of a control 120 wide, so text that ends in column 115 leaves
            // 4 on the right.
            const int left = first, right = 119 - last;
            EXPECT_TRUE(place < 0   ? left < 8
                        : place > 0 ? right < 8
                                    : std::abs(left - right) < 4)
                << class_name << style << ": " << left << ", " << right;
            Window_Destroy(control);
        }
    }
}

TEST_F(Appearance, TextsWrapOnlyWhereTheyMay) {
    for (const auto& [style, wraps] : {std::pair<unsigned, bool>{SS_LEFT, true}, {SS_SIMPLE, false}}) {
        // Four words that are too wide together for 120 pixels but can be broken at the spaces.
        const Window text = Make("STATIC", style, u"HHHHHHHH HHHHHHHH HHHHHHHH HHHHHHHH");
        const QImage image = Look(text);
        bool second_line = false;
        // Rows 20 to 39 lie below the first line, so dark pixels there mean that the text went on
        // in a second one.
        for (int y = 20; y < 40; ++y)
            for (int x = 0; x < image.width(); ++x) second_line |= qGray(image.pixel(x, y)) < 100;
        EXPECT_EQ(second_line, wraps);
        Window_Destroy(text);
    }
}

TEST_F(Appearance, DisabledControlsArePaler) {
    const struct {
        const char* what;
        std::string class_name;
        unsigned style;
    } cases[] = {{"text field", "EDIT", 0},
                 {"note", "EDIT", ES_MULTILINE},
                 {"text", "STATIC", 0},
                 {"list", "LISTBOX", 0},
                 {"combo box", "COMBOBOX", CBS_DROPDOWNLIST},
                 {"button", "BUTTON", BS_PUSHBUTTON},
                 {"switch", "BUTTON", BS_AUTOCHECKBOX},
                 {"group", "BUTTON", BS_GROUPBOX},
                 {"box with a text", Label(Name::TextCheckClass), BS_AUTOCHECKBOX},
                 {"wrapping text", Label(Name::FlexTextClass), 0}};
    // Columns 20 to 94 only, which leaves out the box at the left of a switch and the arrow at the
    // right of a combo box. Otherwise these would be measured in place of the text.
    const auto darkest = [](const QImage& image) {  // of the text, in the middle of a letter
        int ink = 255;
        for (int y = 2; y < image.height() - 2; ++y)
            for (int x = 20; x < image.width() - 25; ++x) ink = std::min(ink, qGray(image.pixel(x, y)));
        return ink;
    };
    for (const auto& c : cases) {
        const Window control = Make(c.class_name, c.style, u"HHHHHHH");
        if (c.class_name == "LISTBOX") ListBox_Add(control, u"HHHHHHH");
        // A box of this style shows the chosen entry, so the text has to be added and then
        // selected.
        if (c.class_name == "COMBOBOX") Combo_SetSel(control, Combo_Add(control, u"HHHHHHH"));
        Serve();
        const int enabled = darkest(Look(control));
        Window_Enable(control, false);
        // Paler by more than 40 of 255 steps of grey than the same control before it was disabled.
        EXPECT_GT(darkest(Look(control)), enabled + 40) << c.what;
        Window_Destroy(control);
    }
}

TEST_F(Appearance, TextsTellOfClicksWhenTheyAreAskedTo) {
    // They differ in SS_NOTIFY and in the id, so anything the silent one told would appear with an
    // 8.
    const Window notifies = Make("STATIC", SS_NOTIFY, u"More", 7), silent = Make("STATIC", 0, u"More", 8);
    for (const Window text : {notifies, silent}) {
        Click(text, 3, 3);
        Window_SendMessage(text, WM_LBUTTONDBLCLK, MK_LBUTTON, MakeLong(3, 3));
    }
    // A click is notification 0 and a double click 1.
    EXPECT_EQ(Told(), "7:0 7:1");
}

// Only in the direction in which it is too large.
TEST_F(Appearance, ADialogLargerThanTheScreenScrolls) {
    // The second round reads a tall template under the same name. In both, the field stands at
    // 1900 of 2000, far outside the screen.
    for (const bool wide : {true, false}) {
        Dialog_ReadTemplate("Large", wide ? "dialog 2000 x 60 \"Large\"\nedit 1 1900 10 50 12"
                                          : "dialog 100 x 2000 \"Large\"\nedit 1 10 1900 50 12");
        const Window dialog = VkwDlg_Create("Large", owner, nullptr);
        Window_Show(dialog);
        Serve();
        // The scroll area belongs to the top window around the dialog, so the search starts there
        // and not at the dialog's own widget.
        const auto* area = Widget_As<QWidget>(dialog)->window()->findChild<QScrollArea*>();
        ASSERT_TRUE(area);
        EXPECT_EQ(area->horizontalScrollBar()->maximum() > 0, wide);
        EXPECT_EQ(area->verticalScrollBar()->maximum() > 0, !wide);
        Focus_Set(Dialog_Item(dialog, 1));  // brings it into sight
        const QScrollBar* bar = wide ? area->horizontalScrollBar() : area->verticalScrollBar();
        // The field is near the far end, so showing it takes the bar past its middle.
        EXPECT_GT(bar->value(), bar->maximum() / 2);
        Window_Destroy(dialog);
    }
}

}  // namespace
