// A check box or radio button beside text that wraps.

#include <QCheckBox>
#include <QPainter>
#include <QRadioButton>
#include <QStyleOptionButton>
#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/ui/internal/button.h"
#include "texts/labels.h"

namespace {

// Pixels at the left kept for the box. Painting starts the text here and TextCheck_SetText
// measures with the same value, so the two wrap alike.
constexpr int TextLeft = 20;
// No marks: the text is the user's.
constexpr int TextFlags = Qt::AlignLeft | Qt::AlignTop | Qt::TextWordWrap;

// Not a template, so the functions below reach box_height by one cast, whichever kind of button it
// is.
class TextCheck {
  public:
    virtual ~TextCheck() = default;
    int box_height = 0;  // 0: one line's
};

template <typename Base>
class TextCheckWidget : public ButtonWidget<Base>, public TextCheck {
  public:
    using ButtonWidget<Base>::ButtonWidget;

  protected:
    // The whole rectangle takes the click, so every wrapped line of the text works like the box
    // itself.
    bool hitButton(const QPoint& at) const override { return this->rect().contains(at); }

    // Nothing of the base's own painting runs: background, box, text and focus frame are each
    // drawn here.
    void paintEvent(QPaintEvent*) override {
        const std::optional<ControlColors> colors = Control_AskColors(this->record_.handle, WM_CTLCOLORBTN);
        QPainter painter(this);
        if (colors && colors->back) painter.fillRect(this->rect(), *colors->back);
        QStyleOptionButton option;
        this->initStyleOption(&option);
        const bool radio = std::is_same_v<Base, QRadioButton>;
        const QStyle* style = this->style();
        const int size = style->pixelMetric(
            radio ? QStyle::PM_ExclusiveIndicatorWidth : QStyle::PM_IndicatorWidth, &option, this);
        const int line = box_height ? box_height : this->fontMetrics().height();
        // The box is centred on the first line, not on the whole text: with a line of 17 and a box
        // of 13 it starts at y = 2.
        option.rect = QRect(0, (line - size) / 2, size, size);
        style->drawPrimitive(radio ? QStyle::PE_IndicatorRadioButton : QStyle::PE_IndicatorCheckBox, &option,
                             &painter, this);

        const QRect text(TextLeft, 0, this->width() - TextLeft, this->height());
        // The colour that was asked for counts only while the button is enabled; a disabled one
        // takes the palette's grey or whatever the desktop has for it.
        painter.setPen(this->isEnabled() && colors && colors->text.isValid()
                           ? colors->text
                           : this->palette().color(this->isEnabled() ? QPalette::Active : QPalette::Disabled,
                                                   QPalette::WindowText));
        // Receives the rectangle that the text really took, so the focus frame encloses the words
        // and not the empty width beside them.
        QRect drawn;
        painter.drawText(text, TextFlags, this->text(), &drawn);
        if (!this->hasFocus()) return;
        QStyleOptionFocusRect focus;
        focus.initFrom(this);
        focus.rect = drawn.adjusted(-1, 0, 1, 0) & this->rect();
        style->drawPrimitive(QStyle::PE_FrameFocusRect, &focus, &painter, this);
    }
};

// Null when the control is gone or is of another kind; both callers then leave it alone.
TextCheck* TextCheckOf(Window control) { return dynamic_cast<TextCheck*>(Widget_As<QWidget>(control)); }

}  // namespace

void TextCheck_Register() {
    Control_RegisterClass({.name = Label(Name::TextCheckClass), .procedure = Button_WndProc},
                          [](WindowRecord& record, QWidget* parent) -> QWidget* {
                              QAbstractButton* button;
                              if (ButtonState(record).isRadio())
                                  button = new TextCheckWidget<QRadioButton>(record, parent);
                              else
                                  button = new TextCheckWidget<QCheckBox>(record, parent);
                              Button_Attach(record, button);
                              return button;
                          });
}

// The width at the time of the call is the limit for wrapping. The window then shrinks or grows to
// the text, so set the widest allowed width before.
void TextCheck_SetText(Window control, std::u16string_view text) {
    Window_SetText(control, text);
    const WindowRecord* record = Window_Record(control);
    const TextCheck* check = TextCheckOf(control);
    if (!record || !check) return;
    // Has to follow the new text, since Qt derives the shortcut whenever a button's text is set.
    static_cast<QAbstractButton*>(record->widget.data())->setShortcut({});  // "A&B" marks no letter
    const QFontMetrics metrics = record->widget->fontMetrics();
    const QString shown = QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size()));
    // A width of 200 leaves 180 for the text; one of 20 or less still leaves 1, so the measuring
    // gets a valid rectangle.
    const int room = std::max(record->place.width() - TextLeft, 1);
    const int box = check->box_height ? check->box_height : metrics.height();
    // Without text a square as high as the box's line remains. Otherwise the height given is so
    // large that only the width limits the text.
    const QRect needed = text.empty() ? QRect(0, 0, box, box)
                                      : metrics.boundingRect(QRect(0, 0, room, 1 << 20), TextFlags, shown);
    // A single word wider than the room can't wrap and would measure wider; the window keeps its
    // width then.
    Window_Resize(control, TextLeft + std::min(needed.width(), room), needed.height());
}

// Only moves the box and repaints. The window keeps its size, and 0 goes back to the height of one
// line.
void TextCheck_SetHeight(Window control, int height) {
    TextCheck* check = TextCheckOf(control);
    if (!check) return;
    check->box_height = height;
    Widget_As<QWidget>(control)->update();
}
