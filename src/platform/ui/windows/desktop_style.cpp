// The desktop's own style, with two things mended, and help tips with a shadow.

#include <QApplication>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOption>

#include "platform/ui/internal/controls.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/windows.h"

namespace {

class DesktopStyle : public QProxyStyle {
  public:
    explicit DesktopStyle(const QString& name) : QProxyStyle(name), is_qts_own_(name == u"fusion") {}

    // Some styles open lists that fold away as a menu, and a menu of a hundred years fills the screen. Scroll
    // bars have no menu, those of lists no more than the program's own.
    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* data) const override {
        if (hint == SH_ComboBox_Popup || hint == SH_ScrollBar_ContextMenu) return 0;
        return QProxyStyle::styleHint(hint, option, widget, data);
    }

    // Qt's own style outlines boxes and radio buttons darker than the window: on a dark desktop the empty
    // ones can't be seen.
    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        if (element == PE_PanelTipLabel && Tooltip_IsHelp()) return DrawHelpTip(*option, *painter);
        QProxyStyle::drawPrimitive(element, option, painter, widget);
        const bool box = element == PE_IndicatorCheckBox, radio = element == PE_IndicatorRadioButton;
        if (!(box || radio) || !is_qts_own_ || !IsDark(option->palette.color(QPalette::Window))) return;
        const QRectF edge = QRectF(option->rect).adjusted(0.5, 0.5, -0.5, -0.5);
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(ToQt(Color(option->state & State_Enabled ? ColorDarkFrame : ColorShadow)));
        painter->setBrush(Qt::NoBrush);
        box ? painter->drawRect(edge) : painter->drawEllipse(edge);
        painter->restore();
    }

    // Room for the shadow.
    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        if (metric == PM_ToolTipLabelFrameWidth && Tooltip_IsHelp()) return 2 * kShadow;
        return QProxyStyle::pixelMetric(metric, option, widget);
    }

  private:
    static constexpr int kShadow = 3;

    static void DrawHelpTip(const QStyleOption& option, QPainter& painter) {
        const QRect paper = option.rect.adjusted(0, 0, -kShadow, -kShadow);
        painter.fillRect(paper.translated(kShadow, kShadow), option.palette.color(QPalette::Shadow));
        painter.fillRect(paper, option.palette.color(QPalette::ToolTipText));
        painter.fillRect(paper.adjusted(1, 1, -1, -1), option.palette.color(QPalette::ToolTipBase));
    }

    const bool is_qts_own_;
};

}  // namespace

void DesktopStyle_Install() { QApplication::setStyle(new DesktopStyle(QApplication::style()->name())); }
