// Which shape the mouse has.

#include <QGuiApplication>

#include "platform/ui/control_fixture.h"
#include "platform/ui/internal/widget.h"

namespace {

using Cursors = ControlTest;

// Cursor shapes reach Qt by two ways, and each test follows one. Cursor_Show names no window, so a
// mouse move is dispatched to owner first and the shape is then read from owner's widget.
// Cursor_Set and Cursor_Restore work on Qt's override cursor for the whole application, as a stack
// that Cursor_FlushStack empties at once.
TEST_F(Cursors, PointWhereSomethingCanBeDragged) {
    Message_Dispatch({.window = owner, .message = WM_MOUSEMOVE, .lParam = MakeLong(5, 5)});
    // Cursors loaded by name share Qt's shapes with the standard ones, and a name that is not
    // known ends as the arrow.
    const std::pair<Cursor, Qt::CursorShape> shapes[] = {
        {CURSOR_SIZEWE, Qt::SizeHorCursor},
        {CURSOR_SIZENS, Qt::SizeVerCursor},
        {CURSOR_SIZENWSE, Qt::SizeFDiagCursor},
        {CURSOR_SIZENESW, Qt::SizeBDiagCursor},
        {CURSOR_IBEAM, Qt::IBeamCursor},
        {CURSOR_CROSS, Qt::CrossCursor},
        {CURSOR_SIZEALL, Qt::SizeAllCursor},
        {CURSOR_HAND, Qt::PointingHandCursor},
        {Cursor_Load("VKWCurMoveSubTree"), Qt::SizeAllCursor},
        {Cursor_Load("VKWCurCrop"), Qt::CrossCursor},
        {Cursor_Load("VKWCurFinger"), Qt::PointingHandCursor},
        {Cursor_Load("VKWCurMoveSingle"), Qt::ClosedHandCursor},
        {Cursor_Load("VKWCurNoDrop"), Qt::ForbiddenCursor},
        {Cursor_Load("NoSuchCursor"), Qt::ArrowCursor}};
    for (const auto& [cursor, shape] : shapes) {
        Cursor_Show(cursor);
        EXPECT_EQ(Widget_As<QWidget>(owner)->cursor().shape(), shape) << cursor;
    }
}

TEST_F(Cursors, ALongJobHasItsOwnUntilAllOfItIsOver) {
    const auto shown = [] {
        // Qt returns null when nothing overrides. That counts as the arrow here, so the checks for
        // an empty stack ask overrideCursor() itself.
        const QCursor* cursor = QGuiApplication::overrideCursor();
        return cursor ? cursor->shape() : Qt::ArrowCursor;
    };
    Cursor_Set(CURSOR_WAIT);
    Cursor_Set(CURSOR_ARROW);  // a question in the middle of it
    EXPECT_EQ(shown(), Qt::ArrowCursor);
    Cursor_Restore();
    EXPECT_EQ(shown(), Qt::WaitCursor);
    Cursor_Restore();
    // One more than was set: an extra restore has to leave the stack empty.
    Cursor_Restore();
    EXPECT_EQ(QGuiApplication::overrideCursor(), nullptr);
    for (int i = 0; i < 3; ++i) Cursor_Set(CURSOR_WAIT);
    Cursor_FlushStack();
    EXPECT_EQ(QGuiApplication::overrideCursor(), nullptr);
}

}  // namespace
