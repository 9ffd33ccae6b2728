/*
 * Paints static controls: text, pictures and plain frames. The QLabel underneath draws nothing;
 * painting works from the window record's text and style and from a StaticState with the picture,
 * the ink and the notification for clicks. A new text goes into the record first, then ShowText
 * passes it to the label and repaints. The classes STATIC and FlexText share the window procedure
 * and MakeText, and differ in style, font and the click they report.
 */
#include "platform/ui/internal/static_text.h"

#include <QStyle>

#include "platform/base/resources/texts.h"
#include "texts/labels.h"

namespace {

// The kind is a number in the low bits of the style, not a set of flags, so it is compared as a
// whole.
constexpr unsigned KindMask = 0x1F;
unsigned KindOf(const WindowRecord& record) { return record.style & KindMask; }

// Colours are chosen for a light background; on a dark one a dark ink turns into a pale one of its hue.
QColor ReadableOn(const QColor& back, const QColor& ink) {
    // Hue and saturation stay and only the lightness is replaced. Black, which has no hue, becomes
    // a light grey.
    constexpr float pale = 0.75f;
    return IsDark(back) && IsDark(ink) ? QColor::fromHslF(ink.hslHueF(), ink.hslSaturationF(), pale) : ink;
}

}  // namespace

StaticWidget::StaticWidget(WindowRecord& record, QWidget* parent) : QLabel(parent), record_(record) {
    setFocusPolicy(Qt::NoFocus);
    // Else QLabel could take a text with angle brackets for markup.
    setTextFormat(Qt::PlainText);
}

// The label itself only tells screen readers what it says.
void StaticWidget::ShowText() {
    const QString text = QString::fromStdU16String(record_.text);
    const QString before = this->text();
    setText(record_.style & SS_NOPREFIX ? text : Text_WithoutMarks(text));
    // Compared without marks, as the control that follows may carry the old text as its spoken
    // name and has to look for a new one.
    if (before != this->text()) Control_LabelChanged(record_.handle, before);
    // Needed even if the label's text is the same: a moved mark changes only what paintEvent
    // draws.
    update();
}

// Measuring and painting both use these flags, so that TextRect fits what is drawn.
int StaticWidget::TextFlags() const {
    const unsigned kind = KindOf(record_);
    int flags = Qt::AlignTop | Qt::TextExpandTabs |
                (kind == SS_CENTER  ? Qt::AlignHCenter
                 : kind == SS_RIGHT ? Qt::AlignRight
                                    : Qt::AlignLeft);
    // Only the kinds left, centre and right wrap. A text to be shortened stays on one line, as it
    // is cut to a single width.
    if (kind <= SS_RIGHT && !(record_.style & (SS_ENDELLIPSIS | SS_PATHELLIPSIS))) flags |= Qt::TextWordWrap;
    if (kind == SS_SIMPLE) flags |= Qt::TextSingleLine;
    if (!(record_.style & SS_NOPREFIX)) flags |= Qt::TextShowMnemonic;
    return flags;
}

QRect StaticWidget::TextRect() const {
    const QString text = QString::fromStdU16String(record_.text);
    // The present width is fixed and the height practically open, so the result tells how high the
    // wrapped text gets. Set the width before asking.
    return text.isEmpty() ? QRect()
                          : fontMetrics().boundingRect(QRect(0, 0, width(), 1 << 20), TextFlags(), text);
}

void StaticWidget::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const std::optional<ControlColors> colors = Control_AskColors(record_.handle, WM_CTLCOLORSTATIC);
    if (colors && colors->back) painter.fillRect(rect(), *colors->back);
    // A picture takes precedence over frame and text, whatever the kind.
    if (const BitmapRef& picture = State().picture) {
        const Size size = Bitmap_Size(*picture);
        const QRect place = QStyle::alignedRect(
            Qt::LeftToRight, Qt::AlignCenter,
            QSize(size.cx, size.cy)
                .scaled(QSize(size.cx, size.cy).boundedTo(this->size()), Qt::KeepAspectRatio),
            rect());
        painter.drawImage(place, Bitmap_ToImage(*picture, place.size(), devicePixelRatioF(),
                                                isEnabled() ? BitmapNormal : BitmapDisabled));
        return;
    }
    const unsigned kind = KindOf(record_);
    if (kind == SS_BLACKFRAME || kind == SS_GRAYFRAME) {
        Border_Paint(
            painter, rect(),
            kind == SS_BLACKFRAME ? palette().color(QPalette::WindowText) : ToQt(Color(ColorShadow)));
        return;
    }
    const QPalette::ColorGroup group = isEnabled() ? QPalette::Active : QPalette::Disabled;
    QColor ink = palette().color(group, QPalette::WindowText);
    // Later choices win: the palette, then the colour from the answer to WM_CTLCOLORSTATIC, then
    // the control's own. A disabled control keeps the palette's disabled ink.
    if (isEnabled() && colors && colors->text.isValid()) ink = colors->text;
    if (isEnabled() && State().color)
        ink = ReadableOn(colors && colors->back ? *colors->back : palette().color(QPalette::Window),
                         *State().color);
    painter.setPen(ink);
    QString text = QString::fromStdU16String(record_.text);
    if (record_.style & (SS_ENDELLIPSIS | SS_PATHELLIPSIS))
        text = fontMetrics().elidedText(
            text, record_.style & SS_PATHELLIPSIS ? Qt::ElideMiddle : Qt::ElideRight, width(), TextFlags());
    painter.drawText(rect(), TextFlags(), text);
}

namespace {

LResult Handle(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto* widget = Widget_As<StaticWidget>(window);
    auto* state = State_Of<StaticState>(window);
    if (!widget || !state) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_SETTEXT:
            // Must come first, since ShowText reads the text from the record.
            Window_DefProc(window, message, wParam, lParam);
            if (KindOf(*Window_Record(window)) == SS_BITMAP) {
                // For a bitmap control the text is the picture's name, and an empty one takes the
                // picture away.
                const std::string name = ToUtf8(*FromParam<const std::u16string>(lParam));
                state->picture = name.empty() ? nullptr : Bitmap_Load(name);
            }
            widget->ShowText();
            return 1;
        case WM_GETDLGCODE: return DLGC_STATIC;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            if (state->click)
                Control_Tell(window, message == WM_LBUTTONDBLCLK && *state->click == STN_CLICKED
                                         ? int{STN_DBLCLK}
                                         : *state->click);
            return 0;
    }
    return Control_DefProc(window, message, wParam, lParam);
}

LResult Static_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    return Control_Collect(window, [&] { return Handle(window, message, wParam, lParam); });
}

StaticWidget* MakeText(WindowRecord& record, QWidget* parent, std::optional<int> click) {
    auto state = std::make_shared<StaticState>();
    state->click = click;
    // ShowText and the creators below rely on the record, so the state is in place before the
    // widget is made.
    record.control = std::move(state);
    auto* widget = new StaticWidget(record, parent);
    // Without a notification of its own the mouse finds the parent.
    widget->setAttribute(Qt::WA_TransparentForMouseEvents, !click);
    widget->ShowText();
    return widget;
}

}  // namespace

void Static_RegisterClass() {
    Control_RegisterClass(
        {.name = "STATIC", .procedure = Static_WndProc},
        [](WindowRecord& record, QWidget* parent) -> QWidget* {
            StaticWidget* widget = MakeText(
                record, parent, record.style & SS_NOTIFY ? std::optional<int>(STN_CLICKED) : std::nullopt);
            // The record may bring a name along at creation; WM_SETTEXT loads only those that come
            // later.
            if (KindOf(record) == SS_BITMAP && !record.text.empty())
                CalledByQt([&] {
                    // The cast holds because MakeText has just put a StaticState there.
                    static_cast<StaticState&>(*record.control).picture = Bitmap_Load(ToUtf8(record.text));
                });
            return widget;
        });
}

// ---- wrapping text ----

void FlexText_Initialize() {
    Control_RegisterClass({.name = Label(Name::FlexTextClass), .procedure = Static_WndProc},
                          [](WindowRecord& record, QWidget* parent) -> QWidget* {
                              // Set before MakeText, which already calls ShowText. With it, "R &
                              // D" keeps its ampersand instead of underlining what follows.
                              record.style |= SS_NOPREFIX;  // what it shows comes from the user's records
                              StaticWidget* widget = MakeText(record, parent, FLEXTEXT_CLICKED);
                              LogFont font;
                              font.height = Font32_HeightFromPoints(8, 96);
                              font.face = u"Arial";
                              // The handle in the record and the font of the widget must name the
                              // same font, as measuring and painting use the widget's.
                              record.font = reinterpret_cast<std::intptr_t>(Font32_Create(font));
                              widget->setFont(Font_ToQt(reinterpret_cast<Font>(record.font)));
                              return widget;
                          });
}

void FlexText_SetText(Window control, std::u16string_view text) { Window_SetText(control, text); }

// Depends on the control's present width, and is empty if the text is empty or the control isn't a
// StaticWidget.
Rect FlexText_FitRect(Window control) {
    const auto* widget = Widget_As<StaticWidget>(control);
    return widget ? FromQt(widget->TextRect()) : Rect{};
}

int FlexText_FitHeight(Window control) { return FlexText_FitRect(control).height(); }

void FlexText_SetColor(Window control, ColorRef color) {
    if (auto* state = State_Of<StaticState>(control)) {
        // Replaces the ink asked of the parent, and is made paler at painting if both it and the
        // background are dark.
        state->color = ToQt(color);
        Widget_As<QWidget>(control)->update();
    }
}
