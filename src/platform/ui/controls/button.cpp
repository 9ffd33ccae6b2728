// The class BUTTON: Qt's push buttons, check boxes, radio buttons and group boxes.

#include "platform/ui/internal/button.h"

#include <QCheckBox>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>
#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

namespace {

// A line round other controls, with the caption in it: dialogs place their controls close below.
class GroupWidget : public QWidget {
  public:
    // Keeps a reference, so the record has to outlive the widget.
    GroupWidget(WindowRecord& record, QWidget* parent) : QWidget(parent), record_(record) {
        // The frame covers the controls inside it, so the mouse has to pass through to them.
        setAttribute(Qt::WA_TransparentForMouseEvents);
    }

  protected:
    void paintEvent(QPaintEvent*) override {
        Control_TakeColors(record_.handle, *this, WM_CTLCOLORSTATIC);
        QPainter painter(this);
        const QString text = QString::fromStdU16String(record_.text);
        const QFontMetrics metrics = fontMetrics();
        const int width = text.isEmpty() ? 0 : metrics.size(Qt::TextShowMnemonic, text).width();
        // 9 pixels stay free at both ends: in a frame 100 wide the caption gets at most 82.
        const QRect caption(CaptionLeft, 0, std::min(width, this->width() - 2 * CaptionLeft),
                            metrics.height());
        QColor ink =
            palette().color(isEnabled() ? QPalette::Active : QPalette::Disabled, QPalette::WindowText);
        painter.setPen(ink);
        painter.drawText(caption, Qt::AlignLeft | Qt::AlignTop | Qt::TextShowMnemonic, text);
        // The caption is drawn before this clip, which keeps the line out of it and out of 4
        // pixels on either side. Set earlier, it would hide the text as well.
        if (width) painter.setClipRegion(QRegion(rect()) - caption.adjusted(-CaptionGap, 0, CaptionGap, 0));
        ink.setAlphaF(0.25f);
        painter.setPen(ink);
        painter.setRenderHint(QPainter::Antialiasing);
        // The top line runs through the middle of the caption. The half pixels put a line one
        // pixel wide on pixel centres.
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, caption.center().y() + 0.5, -0.5, -0.5), 3, 3);
    }

  private:
    static constexpr int CaptionLeft = 9;
    static constexpr int CaptionGap = 4;
    WindowRecord& record_;
};

QWidget* Make(WindowRecord& record, QWidget* parent) {
    const ButtonState state(record);
    if (state.isGroup()) {
        record.control = std::make_shared<ButtonState>(record);
        return new GroupWidget(record, parent);
    }
    QAbstractButton* button;
    if (state.isCheck()) {
        button = new ButtonWidget<QCheckBox>(record, parent);
    } else if (state.isRadio()) {
        button = new ButtonWidget<QRadioButton>(record, parent);
    } else {
        auto* push = new ButtonWidget<QPushButton>(record, parent);
        // Qt would otherwise make a push button in a dialog the default when it gets the focus,
        // while here the style decides.
        push->setAutoDefault(false);
        push->setDefault(state.kind() == BS_DEFPUSHBUTTON);
        button = push;
    }
    Button_Attach(record, button);
    return button;
}

}  // namespace

int ButtonState::Check() const {
    if (isGroup()) return 0;
    if (isCheck()) {
        const Qt::CheckState state = static_cast<QCheckBox*>(widget())->checkState();
        // Qt numbers these differently: its PartiallyChecked is 1 and its Checked is 2, so a cast
        // would swap them.
        return state == Qt::Checked ? 1 : state == Qt::PartiallyChecked ? 2 : 0;
    }
    return widget()->isChecked();
}

// Push buttons and group boxes ignore it. Setting the state from here doesn't emit Qt's clicked
// signal, so it leads to no BN_CLICKED.
void ButtonState::SetCheck(int state) {
    if (isCheck())
        static_cast<QCheckBox*>(widget())->setCheckState(state == 1   ? Qt::Checked
                                                         : state == 2 ? Qt::PartiallyChecked
                                                                      : Qt::Unchecked);
    else if (isRadio())
        widget()->setChecked(state != 0);
}

// Among the radio buttons of its group: those from one with WS_GROUP to the next.
void ButtonState::CheckOnlyThis() {
    // With A (WS_GROUP), B, C and D (WS_GROUP), a click on C walks back to A and forward to D,
    // then clears A and B if they are radio buttons.
    const std::vector<Window> all = Window_Children(Window_Parent(record_.handle));
    const auto here = std::find(all.begin(), all.end(), record_.handle);
    const auto opens = [](Window window) { return bool(Window_Style(window) & WS_GROUP); };
    auto first = here;
    while (first != all.begin() && !opens(*first)) --first;
    // Starts behind the button, which may itself carry WS_GROUP.
    auto last = here + 1;
    while (last != all.end() && !opens(*last)) ++last;
    for (; first != last; ++first)
        if (*first != record_.handle && Window_SendMessage(*first, WM_GETDLGCODE) & DLGC_RADIOBUTTON)
            Button_SetCheck(*first, 0);
    SetCheck(1);
}

// Runs on Qt's clicked signal. The automatic kinds change here; the others leave that to the
// parent. The new state is worked out from the old one, so Qt must not have toggled the box
// before. BN_CLICKED goes last, so that a parent asking with BM_GETCHECK sees the new state.
void ButtonState::Clicked() {
    switch (kind()) {
        case BS_AUTOCHECKBOX: SetCheck(Check() == 0); break;
        case BS_AUTO3STATE: SetCheck((Check() + 1) % 3); break;
        case BS_AUTORADIOBUTTON: CheckOnlyThis(); break;
    }
    Control_Tell(record_.handle, BN_CLICKED);
}

void ButtonState::SetStyle(unsigned style) {
    // The upper 16 bits, with WS_GROUP among them, stay: 0x50010000 with style 1 becomes
    // 0x50010001.
    record_.style = (record_.style & ~0xFFFFu) | (style & 0xFFFF);
    if (auto* push = dynamic_cast<QPushButton*>(record_.widget.data()))
        push->setDefault(kind() == BS_DEFPUSHBUTTON);
}

LResult ButtonState::Handle(unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case BM_GETCHECK: return Check();
        case BM_SETCHECK: SetCheck(static_cast<int>(wParam)); return 0;
        case BM_GETSTATE:
            if (isGroup()) return 0;
            // The check state is 0 to 2, with 4 added for held down and 8 for the focus: checked
            // and focused gives 9.
            return Check() | (widget()->isDown() ? 4 : 0) | (Focus_Get() == record_.handle ? 8 : 0);
        case BM_SETSTATE:
            if (!isGroup()) widget()->setDown(wParam);
            return 0;
        case BM_SETSTYLE: SetStyle(static_cast<unsigned>(wParam)); return 0;
        case BM_CLICK:
            if (!isGroup() && Window_IsEnabled(record_.handle)) CallQt([&] { widget()->click(); });
            return 0;
        case WM_SETTEXT: {
            // Comes first, as the new caption is then read back from record_.text.
            Window_DefProc(record_.handle, message, wParam, lParam);
            const QString text = QString::fromStdU16String(record_.text);
            // A group box has no Qt button behind it. It paints record_.text, so a repaint is
            // enough, but its accessible name has to be set by hand.
            if (isGroup())
                record_.widget->setAccessibleName(Text_WithoutMarks(text)), record_.widget->update();
            else
                widget()->setText(text);
            return 1;
        }
        // CheckOnlyThis finds the radio buttons of a group by this answer.
        case WM_GETDLGCODE:
            if (isGroup()) return DLGC_STATIC;
            if (isRadio()) return DLGC_BUTTON | DLGC_RADIOBUTTON;
            if (isCheck()) return DLGC_BUTTON;
            return DLGC_BUTTON | (kind() == BS_DEFPUSHBUTTON ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
        case WM_SETFOCUS:
            Control_DefProc(record_.handle, message, wParam, lParam);
            Control_Tell(record_.handle, BN_SETFOCUS);
            return 0;
        case WM_KILLFOCUS:
            Control_DefProc(record_.handle, message, wParam, lParam);
            Control_Tell(record_.handle, BN_KILLFOCUS);
            return 0;
    }
    return Control_DefProc(record_.handle, message, wParam, lParam);
}

LResult Button_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    const WindowRecord* record = Window_Record(window);
    if (!record || !record->control || !record->widget)
        return Control_DefProc(window, message, wParam, lParam);
    // A handler may destroy the window while the message is in work; this copy keeps the state
    // alive until the return.
    const std::shared_ptr<ControlState> kept = record->control;
    auto& state = static_cast<ButtonState&>(*kept);
    // The press may move the focus, so what had it before is kept for the release, where
    // Dialog_Click is given it.
    if (message == WM_LBUTTONDOWN) state.focus_before = Focus_Get();
    LResult answer = 0;
    const auto handle = [&] {
        answer = Control_Collect(window, [&] { return state.Handle(message, wParam, lParam); });
    };
    message == WM_LBUTTONUP ? Dialog_Click(window, state.focus_before, handle) : handle();
    return answer;
}

void Button_Attach(WindowRecord& record, QAbstractButton* button) {
    const auto state = std::make_shared<ButtonState>(record);
    record.control = state;
    button->setText(QString::fromStdU16String(record.text));
    // The pointer is bare, so record.control has to hold this state as long as the button can be
    // clicked. With button as the context, the connection ends when it is destroyed.
    QObject::connect(button, &QAbstractButton::clicked, button, [raw = state.get()] { raw->Clicked(); });
}

void Button_RegisterClass() {
    Control_RegisterClass({.name = Label(Name::ButtonClass), .procedure = Button_WndProc}, Make);
}
