// What stands in the boxes that the program shows by itself, and where dialogs appear.

#include <QApplication>
#include <QEvent>
#include <QLabel>
#include <QLayout>
#include <QMessageBox>
#include <QProgressBar>
#include <QPushButton>
#include <algorithm>

#include "driver/drive.h"
#include "platform/base/progress.h"
#include "platform/ui/control_fixture.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/windows/application.h"
#include "texts/platform.h"

namespace {

using ShownBoxes = ControlTest;

// Looks at each message box as it appears.
class BoxWatcher : public QObject {
  public:
    // A filter on the application sees the events of all its objects. Qt drops the filter when the
    // watcher is destroyed, so each watcher lasts for its own scope.
    BoxWatcher() { qApp->installEventFilter(this); }
    // Title, text and buttons of the last box shown, as in "Import: Go on? [Yes* No-]". The star
    // marks the default button, the minus the one that Esc presses.
    std::string words;
    QImage icon;

  protected:
    // Returns false in each case, so the box still gets its events and appears as usual.
    bool eventFilter(QObject* object, QEvent* event) override {
        auto* box = qobject_cast<QMessageBox*>(object);
        if (!box || event->type() != QEvent::Show) return false;
        words = box->windowTitle().toStdString() + ": " + box->text().toStdString() +
                (box->textFormat() == Qt::PlainText ? "" : " as HTML") + " [";
        // Places the buttons now; before that their x positions mean nothing and the sorting below
        // would be arbitrary.
        box->layout()->activate();
        QList<QAbstractButton*> buttons = box->buttons();
        // The list from Qt isn't ordered by place, and the test wants the buttons from left to
        // right.
        std::ranges::sort(buttons, {}, [](const QWidget* button) { return button->x(); });
        // The default button is asked for first, so one that is also the escape button gets the
        // star and not the minus.
        for (const QAbstractButton* button : buttons)
            words += button->text().remove(u'&').toStdString() + (button == box->defaultButton()  ? "* "
                                                                  : button == box->escapeButton() ? "- "
                                                                                                  : " ");
        // Turns the blank after the last button into the bracket.
        words.back() = ']';
        icon = box->iconPixmap().toImage();
        return false;
    }
};

// An empty title gives way to the program's name, a carriage return with line feed becomes a plain
// line feed, and tags in the text are shown as typed because the box takes it as plain text.
TEST_F(ShownBoxes, MessagesAskInTheirWords) {
    const std::string program = ToUtf8(Vkw_GetAppName());
    const struct {
        unsigned style;
        const char16_t *text, *title;
        std::string words;
    } cases[] = {
        {MB_OK, u"Anna <b>Smith</b> & Co.\r\nis there.", u"",
         program + ": Anna <b>Smith</b> & Co.\nis there. [OK*]"},
        {MB_OKCANCEL, u"Go on?", u"Import", "Import: Go on? [OK* Cancel]"},
        {MB_YESNO | MB_DEFBUTTON2, u"Go on?", u"Import", "Import: Go on? [Yes No*]"},
        {MB_YESNO, u"Go on?", u"Import", "Import: Go on? [Yes* No-]"},
        {MB_YESNOCANCEL, u"Go on?", u"Import", "Import: Go on? [Yes* No Cancel]"},
        {MB_RETRYCANCEL, u"Go on?", u"Import", "Import: Go on? [Retry* Cancel]"},
    };
    for (const auto& c : cases) {
        BoxWatcher watcher;
        // MsgBox_String returns only after an answer, so the key has to be queued before the call.
        Drive_Play("key Enter");
        MsgBox_String(owner, c.text, c.style, c.title);
        Drive_Finish();
        EXPECT_EQ(watcher.words, c.words);
        EXPECT_TRUE(watcher.icon.isNull());
    }
}

TEST_F(ShownBoxes, MessagesHaveThePictureOfTheirKind) {
    std::vector<QImage> icons;
    for (const unsigned icon : {MB_ICONSTOP, MB_ICONQUESTION, MB_ICONEXCLAMATION, MB_ICONINFORMATION}) {
        BoxWatcher watcher;
        Drive_Play("key Enter");
        MsgBox_String(owner, u"Look!", MB_OK | icon);
        Drive_Finish();
        EXPECT_FALSE(watcher.icon.isNull()) << icon;
        // Each kind must differ from all pictures seen before it, not merely have one.
        EXPECT_EQ(std::ranges::count(icons, watcher.icon), 0) << icon;
        icons.push_back(watcher.icon);
    }
}

TEST_F(ShownBoxes, ALongJobTellsHowFarItIs) {
    // Describes the progress box on the screen, or returns an empty string if there is none.
    // findChild also searches windows nested in others, so a bar counts only if the widget at hand
    // is its own window.
    const auto shown = []() -> std::string {
        for (const QWidget* box : QApplication::topLevelWidgets()) {
            const auto* bar = box->findChild<QProgressBar*>();
            if (!bar || bar->window() != box || !box->isVisible()) continue;
            return box->windowTitle().toStdString() + ": " + box->findChild<QLabel*>()->text().toStdString() +
                   " " + std::to_string(bar->value()) + " % [" +
                   box->findChild<QPushButton*>()->text().remove(u'&').toStdString() + "]";
        }
        return {};
    };
    const auto expected = [](int text, const std::string& rest) {
        return ToUtf8(Vkw_GetAppName()) + ": " + ToUtf8(String_Load(text)) + " " + rest;
    };
    // The job below is far too short for a box that waits before it appears.
    const WaitBoxDelay at_once(0);
    {
        const WaitBoxScope job(Text::DiscName);
        // 30 of 120 is a quarter, shown as 25 %.
        WaitBox(30, 120);
        WaitBox_Update();
        EXPECT_EQ(shown(), expected(Text::DiscName, "25 % [Stop]"));
        WaitBox_SetLabel(Text::RemovableName);
        // From here on the job fills only the upper half of the bar: 60 of 120 is half of the way
        // from 50 to 100, which makes 75 %.
        WaitBox_SetRange(50, 100);
        WaitBox(60, 120);
        WaitBox_Update();
        EXPECT_EQ(shown(), expected(Text::RemovableName, "75 % [Stop]"));
    }
    // The box goes away with the end of the job's scope.
    EXPECT_EQ(shown(), "");
}

TEST_F(ShownBoxes, SystemInformationNamesWhatIsThere) {
    // Three names are passed for #107, one of them empty; it is left out together with its comma.
    Drive_Play("expect #101 = vinekeep\nexpect #102 = /tmp\nexpect #107 = \"Laser, usb\"\nkey Enter");
    Dlg_SysInfo(owner, u"System", "vinekeep", "/tmp", "Laser", "", "usb");
    Drive_Finish();
}

// In the middle, and a little above it; always as a whole on the desktop.
TEST_F(ShownBoxes, DialogsAppearOverTheirOwner) {
    Dialog_ReadTemplate("Placed", "dialog 100 x 60 \"Placed\"\nbutton 1 8 8 50 14 \"OK\"");
    const Rect desktop = Window_DesktopRect();
    const Window dialog = VkwDlg_Create("Placed", owner, nullptr);
    Window_Show(dialog);
    const int width = Window_Rect(dialog).width(), height = Window_Rect(dialog).height();
    // Moves the owner to the given place, centres the dialog on it and returns the dialog's upper
    // left corner. The size must not change on the way.
    const auto place = [&](Rect around) {
        Window_Move(owner, around.left, around.top, around.width(), around.height());
        Dialog_Center(dialog);
        const Rect found = Window_Rect(dialog);
        EXPECT_EQ(found.width(), width);
        EXPECT_EQ(found.height(), height);
        return Point{found.left, found.top};
    };
    // The owner is 80 wider and 90 higher than the dialog. Half of 80 goes to the left and a third
    // of 90 above: 100 + 40 = 140 and 50 + 30 = 80.
    EXPECT_EQ(place({100, 50, 100 + width + 80, 50 + height + 90}), (Point{140, 80}));
    // An owner outside the desktop would pull the dialog along; it stops at the upper left corner
    // here, at the lower right one in the next check.
    EXPECT_EQ(place({-300, -200, 0, 0}), (Point{desktop.left, desktop.top}));
    EXPECT_EQ(place({desktop.right - 20, desktop.bottom - 20, desktop.right + 300, desktop.bottom + 300}),
              (Point{desktop.right - width, desktop.bottom - height}));
    Window_Move(owner, 100, 50, 400, 300);
    // Places the dialog by its distance from the owner's corner: 100 + 30 and 50 + 40.
    Dialog_Stagger(dialog, 30, 40);
    EXPECT_EQ(Window_Rect(dialog), (Rect{130, 90, 130 + width, 90 + height}));

    // A new dialog takes its place by itself, without a call of Dialog_Center.
    const Window next = VkwDlg_Create("Placed", owner, nullptr);
    EXPECT_EQ(Window_Rect(next).left, 100 + (400 - width) / 2);
    EXPECT_EQ(Window_Rect(next).top, 50 + (300 - height) / 3);
    Window_Hide(owner);
    // With its owner hidden, a dialog is centred on the desktop instead.
    const Window alone = VkwDlg_Create("Placed", owner, nullptr);
    EXPECT_EQ(Window_Rect(alone).left, desktop.left + (desktop.width() - width) / 2) << "no owner to be seen";
    for (const Window each : {dialog, next, alone}) Window_Destroy(each);
}

}  // namespace
