#pragma once
// Scroll bars: a control of their own, or at the edges of a window that draws itself.

#include <QScrollBar>

#include "platform/ui/internal/widget.h"

// A bar that asks before it moves: whatever the user does with it becomes WM_HSCROLL or WM_VSCROLL, and only
// its owner sets the position.
class ScrollBar : public QScrollBar {
  public:
    // A control tells its parent, a bar at a window's edge that window.
    enum class Place { Control, Edge };
    ScrollBar(Window window, Place place, Qt::Orientation orientation, QWidget* parent);

    void SetInfo(int position, int minimum, int maximum, int page, int what);
    int Position() const { return position_; }

  protected:
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void contextMenuEvent(QContextMenuEvent*) override {}
    bool focusNextPrevChild(bool) override { return false; }

  private:
    void Act(int action);
    void Send(int code, int position = 0);
    void EndScroll();

    const Window window_;
    const Place place_;
    int position_ = 0;
    int minimum_ = 0;
    int maximum_ = 100;
    int page_ = 0;
    int wheel_ = 0;  // what turned less than a line
    bool acted_ = false;
};

// Round the client area of a child window: a border, and scroll bars when they are wanted.
class ScrollFrame : public QWidget {
  public:
    ScrollFrame(WindowRecord& record, QWidget* parent);

    ScrollBar* Bar(int which);  // SB_HORZ, SB_VERT; made when first asked for
    void ShowBar(int which, bool on);
    QRect Arrange();  // places the bars and answers what they leave to the client area

  protected:
    void paintEvent(QPaintEvent*) override;

  private:
    WindowRecord& record_;
    ScrollBar* bars_[2] = {};
    bool shown_[2] = {};
};
