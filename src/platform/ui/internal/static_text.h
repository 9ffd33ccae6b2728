#pragma once
// Text and pictures that only show: STATIC, and the wrapping text behind FlexText_...

#include <QLabel>

#include "platform/ui/internal/controls.h"

struct StaticState : ControlState {
    BitmapRef picture;            // in place of the text
    std::optional<QColor> color;  // of the text, when the program chose one
    std::optional<int> click;     // the notification that a click sends
};

class StaticWidget : public QLabel {
  public:
    StaticWidget(WindowRecord& record, QWidget* parent);

    void ShowText();         // after the window's text changed
    int TextFlags() const;   // as QPainter and QFontMetrics take them
    QRect TextRect() const;  // what the text takes at the present width

  protected:
    void paintEvent(QPaintEvent*) override;

  private:
    StaticState& State() const { return static_cast<StaticState&>(*record_.control); }
    WindowRecord& record_;
};
