// What the standard controls share: when notifications go out, the colours that parents want.

#include "platform/ui/drawing/device.h"
#include "platform/ui/internal/controls.h"

// These helpers decide when a control's notifications leave and bring the parent's colours into
// its widget. A notification waits in `notices` while the control's state is collecting, and
// otherwise goes out at once. For painting, Control_TakeColors asks the parent through
// Control_AskColors and keeps the answer in ControlState, so that the palette is touched only when
// the answer differs from the last one.
void Control_Tell(Window control, int notification) noexcept {
    ControlState* state = State_Of<ControlState>(control);
    if (state && state->collecting)
        state->notices.push_back(notification);
    else
        Control_Notify(control, notification);
}

void Control_SendNotices(Window control, const std::vector<int>& notices) {
    for (const int notification : notices) Control_SendNotice(control, notification);
}

// The parent answers in two ways: the brush it returns gives the background, and the text colour
// is whatever it left set in the device. No brush means no answer at all, and the result stays
// empty.
std::optional<ControlColors> Control_AskColors(Window control, unsigned message) {
    std::optional<ControlColors> colors;
    CalledByQt([&] {
        const ScreenDevice device;          // takes colours, shows nothing
        const ColorRef unset = 0x01000000;  // no colour has this top byte
        DC_SetTextColor(device, unset);
        const auto brush = reinterpret_cast<BrushRef>(Window_SendMessage(Window_Parent(control), message,
                                                                         AsParam(static_cast<Device>(device)),
                                                                         reinterpret_cast<LParam>(control)));
        if (!brush) return;
        colors.emplace();
        // Setting a colour hands back the one before it. If that is still `unset`, the parent
        // chose none and `text` stays invalid.
        if (const ColorRef text = DC_SetTextColor(device, 0); text != unset) colors->text = ToQt(text);
        if (const ColorRef back = Brush_GetColor(brush); back != NO_COLOR) colors->back = ToQt(back);
    });
    return colors;
}

void Control_TakeColors(Window control, QWidget& widget, unsigned message) {
    ControlState* state = State_Of<ControlState>(control);
    if (!state) return;
    const std::optional<ControlColors> colors = Control_AskColors(control, message);
    if (colors == state->colors) return;  // a new palette asks for another paint event
    state->colors = colors;
    // Without an answer this default palette goes to the widget and takes back colours set
    // earlier.
    QPalette palette;
    if (colors) {
        palette.setColor(QPalette::Base, colors->back.value_or(Qt::transparent));
        if (colors->text.isValid()) {
            palette.setColor(QPalette::Text, colors->text);
            palette.setColor(QPalette::WindowText, colors->text);
        }
    }
    widget.setPalette(palette);
}

void Border_Paint(QPainter& painter, const QRect& rect, const QColor& color) {
    painter.fillRect(rect.left(), rect.top(), rect.width(), 1, color);
    painter.fillRect(rect.left(), rect.bottom(), rect.width(), 1, color);
    // QRect's right() and bottom() are the last pixels inside: with left 0 and width 10 the right
    // edge is drawn at 9.
    painter.fillRect(rect.left(), rect.top(), 1, rect.height(), color);
    painter.fillRect(rect.right(), rect.top(), 1, rect.height(), color);
}

QString Text_WithoutMarks(const QString& text) {
    QString read;
    for (int i = 0; i < text.size(); ++i) {
        // The character after a mark is taken unread, so "&&" leaves one "&": "&Save && quit"
        // becomes "Save & quit". A "&" at the very end has nothing to mark and stays.
        if (text[i] == u'&' && i + 1 < text.size()) ++i;
        read += text[i];
    }
    return read;
}
