// Message boxes, and the boxes of errors and of code without windows.

#include "platform/ui/dialogs/msgbox.h"

#include <QApplication>
#include <QGridLayout>
#include <QIcon>
#include <QMessageBox>

#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "platform/base/message_witness.h"
#include "platform/base/system.h"
#include "platform/base/text/direction.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"

namespace {

// While set, it takes the place of every box that Ask would show.
MsgBoxAnswer answers;

// The low four bits choose the buttons and the next four the picture: 0x34 is MB_YESNO with
// MB_ICONEXCLAMATION.
constexpr unsigned ButtonBits = 0xF;
constexpr unsigned IconBits = 0xF0;

// Qt's offscreen platform shows nothing, so a box there would wait for an answer that can't come,
// unless a scripted user gives it.
bool IsWatched() { return QGuiApplication::platformName() != u"offscreen" || Ui_ScriptedUser().IsActive(); }

int LeastAnswer(unsigned style) {
    switch (style & ButtonBits) {
        case MB_OK: return IDOK;
        case MB_YESNO: return IDNO;
        default: return IDCANCEL;
    }
}

QMessageBox::StandardButtons ButtonsOf(unsigned style) {
    switch (style & ButtonBits) {
        case MB_OKCANCEL: return QMessageBox::Ok | QMessageBox::Cancel;
        case MB_YESNOCANCEL: return QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
        case MB_YESNO: return QMessageBox::Yes | QMessageBox::No;
        case MB_RETRYCANCEL: return QMessageBox::Retry | QMessageBox::Cancel;
        default: return QMessageBox::Ok;
    }
}

// The second and third button are counted in the order of the style's name, not as Qt lays them
// out. MB_DEFBUTTON3 counts only for MB_YESNOCANCEL.
QMessageBox::StandardButton DefaultOf(unsigned style) {
    const bool second = style & MB_DEFBUTTON2, third = style & MB_DEFBUTTON3;
    switch (style & ButtonBits) {
        case MB_OKCANCEL: return second ? QMessageBox::Cancel : QMessageBox::Ok;
        case MB_YESNOCANCEL: return third ? QMessageBox::Cancel : second ? QMessageBox::No : QMessageBox::Yes;
        case MB_YESNO: return second ? QMessageBox::No : QMessageBox::Yes;
        case MB_RETRYCANCEL: return second ? QMessageBox::Cancel : QMessageBox::Retry;
        default: return QMessageBox::Ok;
    }
}

// The desktop's own picture, else one of ours.
QIcon IconOf(unsigned style) {
    const auto icon = [](const char* of_theme, const char* ours) {
        QIcon icon = QIcon::fromTheme(of_theme);
        // What there is to say is said without a picture, too.
        if (icon.isNull()) Error_Try([&] { icon = Bitmap_ToIcon(Bitmap_Load(ours)); });
        return icon;
    };
    // The pictures are numbers, not flags: 48 for the exclamation mark has the bits of both 16 and
    // 32, so the whole field must be compared.
    switch (style & IconBits) {
        case MB_ICONSTOP: return icon("dialog-error", "VKWBmpBoxStop");
        case MB_ICONQUESTION: return icon("dialog-question", "VKWBmpBoxQuestion");
        case MB_ICONEXCLAMATION: return icon("dialog-warning", "VKWBmpBoxWarning");
        case MB_ICONINFORMATION: return icon("dialog-information", "VKWBmpBoxInformation");
        default: return {};
    }
}

// Cancel, and a box that ended without a button, fall to LeastAnswer: IDCANCEL where there is a
// Cancel, IDNO for MB_YESNO, IDOK for MB_OK.
int AnswerOf(int button, unsigned style) {
    switch (button) {
        case QMessageBox::Ok: return IDOK;
        case QMessageBox::Yes: return IDYES;
        case QMessageBox::No: return IDNO;
        case QMessageBox::Retry: return IDRETRY;
        default: return LeastAnswer(style);
    }
}

// Line ends of "\r\n" become plain "\n" here, after the tokens are filled in.
std::u16string AsShown(std::u16string_view text) {
    std::u16string shown = Text_ReplaceTokens(text);
    std::erase(shown, u'\r');
    return shown;
}

int Ask(Window owner, const std::u16string& shown, unsigned style, const std::u16string& title) {
    Ui_Initialize();
    // Comes before the test for a watcher, so a set answer also counts on a visible desktop.
    if (answers) return answers(shown, style);
    if (!IsWatched()) {
        Log("nobody answers: " + ToUtf8(shown));
        return LeastAnswer(style);
    }
    const WindowRecord* above = Window_Record(Window_TopLevel(owner ? owner : GlobalWnd()));
    // A hidden window doesn't become the parent, but its handle still goes to Modal_Run.
    QMessageBox box(above && above->style & WS_VISIBLE ? above->frame.data() : nullptr);
    // Qt would otherwise guess the format, and a text with something like <b> in it could be read
    // as markup.
    box.setTextFormat(Qt::PlainText);
    box.setTextInteractionFlags(Qt::TextSelectableByMouse);
    box.setWindowTitle(QString::fromStdU16String(title.empty() ? Vkw_GetAppName() : title));
    box.setText(QString::fromStdU16String(shown));
    // At a pixel ratio of 2, the picture of 40 units is asked for with 80 pixels a side, so that
    // it stays sharp.
    if (const QIcon icon = IconOf(style); !icon.isNull())
        box.setIconPixmap(icon.pixmap(QSize(40, 40), box.devicePixelRatioF()));
    box.setStandardButtons(ButtonsOf(style));
    box.setDefaultButton(DefaultOf(style));
    if ((style & ButtonBits) == MB_YESNO) box.setEscapeButton(QMessageBox::No);
    box.layout()->setContentsMargins(20, 18, 18, 14);
    // The grid is a detail inside Qt; if the layout is ever another kind, only this spacing is
    // lost.
    if (auto* grid = qobject_cast<QGridLayout*>(box.layout())) {
        grid->setVerticalSpacing(18);
        grid->setHorizontalSpacing(5);
        grid->setColumnStretch(grid->columnCount() - 1, 1);  // a text without a picture begins at the left
    }
    const int button = Modal_Run(box, above ? above->handle : nullptr);
    // Esc and the close box count as a click on the escape button, so no clicked button means that
    // the box was ended in another way.
    if ((style & ButtonBits) == MB_YESNO && !box.clickedButton())
        Session_GiveUpQuestion();  // "No" decides, too
    return AnswerOf(button, style);
}

}  // namespace

void MsgBox_Initialize() {
    // True asks for another try. Without can_retry there is only OK, so the result is false.
    Error_SetBox([](const std::u16string& text, bool can_retry) {
        return Ask(Window_Active(), AsShown(text), MB_ICONEXCLAMATION | (can_retry ? MB_RETRYCANCEL : MB_OK),
                   {}) == IDRETRY;
    });
    Message_SetWindow([](const std::u16string& text, int style, const std::u16string& title) {
        // The cast needs MessageAnswer to use the same numbers as IDOK to IDNO.
        return static_cast<MessageAnswer>(Ask(Window_Active(), AsShown(text), style, title));
    });
}

int MsgBox_String(Window owner, std::u16string_view text, unsigned style, std::u16string_view title) {
    const std::u16string shown = AsShown(text), named(title);
    // Told before Ask, so the message is witnessed even when no box appears. Boxes from the two
    // hooks in MsgBox_Initialize go straight to Ask and don't pass here.
    Message_Witness(shown, style, named);
    return Ask(owner, shown, style, named);
}

int MsgBox_StringId(Window owner, std::uint32_t text, unsigned style, std::u16string_view title,
                    const std::vector<TextArg>& arguments) {
    return MsgBox_String(owner, Text_Sentence(String_Load(text), arguments), style, title);
}

void MsgBox_Warning(Window owner, std::uint32_t text) {
    MsgBox_StringId(owner, text, MB_OK | MB_ICONEXCLAMATION);
}

void MsgBox_TaskComplete() {
    const WindowRecord* main = Window_Record(GlobalWnd());
    // Nothing happens without a main window, or while the user is already in this program.
    if (!main || Task_IsActive()) return;
    QApplication::alert(main->frame);
    MessageBeep();
}

// An empty function brings the boxes back.
void MsgBox_SetAnswer(MsgBoxAnswer answer) { answers = std::move(answer); }

void MessageBeep() {
    Ui_Initialize();
    QApplication::beep();
}
