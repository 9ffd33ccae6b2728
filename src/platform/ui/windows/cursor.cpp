// The mouse cursor. Shapes are the desktop's own, so they are sharp and sized as the user likes them.

#include <QCursor>
#include <QGuiApplication>
#include <algorithm>
#include <iterator>

#include "platform/base/resources/texts.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

namespace {

// Counted up from 40000, so CursorNoDrop is 40003. They share their numbers with the CURSOR_
// constants and must differ from them.
enum : Cursor { CursorHelp = 32651, CursorMoveOne = 40000, CursorMoveAll, CursorCrop, CursorNoDrop };

struct Shape {
    Cursor cursor;
    Qt::CursorShape shape;
};
// Searched from the front by cursor. Two cursors may have the same shape, so a shape doesn't lead
// back to one cursor.
constexpr Shape Shapes[] = {
    {CURSOR_ARROW, Qt::ArrowCursor},        {CURSOR_IBEAM, Qt::IBeamCursor},
    {CURSOR_WAIT, Qt::WaitCursor},          {CURSOR_CROSS, Qt::CrossCursor},
    {CURSOR_SIZENWSE, Qt::SizeFDiagCursor}, {CURSOR_SIZENESW, Qt::SizeBDiagCursor},
    {CURSOR_SIZEWE, Qt::SizeHorCursor},     {CURSOR_SIZENS, Qt::SizeVerCursor},
    {CURSOR_SIZEALL, Qt::SizeAllCursor},    {CURSOR_HAND, Qt::PointingHandCursor},
    {CursorHelp, Qt::WhatsThisCursor},      {CursorMoveOne, Qt::ClosedHandCursor},
    {CursorMoveAll, Qt::SizeAllCursor},     {CursorCrop, Qt::CrossCursor},
    {CURSOR_HIDDEN, Qt::BlankCursor},       {CursorNoDrop, Qt::ForbiddenCursor},
};

struct NamedCursor {
    std::string_view name;
    Cursor cursor;
};
// Compared exactly, with upper and lower case, unlike the names of window classes.
constexpr NamedCursor Names[] = {
    {"VKWCurMoveSingle", CursorMoveOne}, {"VKWCurMoveSubTree", CursorMoveAll}, {"VKWCurCrop", CursorCrop},
    {"VKWCurNoDrop", CursorNoDrop},      {"VKWCurFinger", CURSOR_HAND},
};

Qt::CursorShape ShapeOf(Cursor cursor) {
    const auto found = std::find_if(std::begin(Shapes), std::end(Shapes),
                                    [&](const Shape& s) { return s.cursor == cursor; });
    // A cursor that isn't in the table shows as the arrow.
    return found == std::end(Shapes) ? Qt::ArrowCursor : found->shape;
}

// Counts the overrides made by Cursor_Set, so that Cursor_Restore takes back no others.
int stack_size = 0;

}  // namespace

Cursor Cursor_Load(std::string_view name) {
    // This name comes from the labels, not from a constant, so it is compared apart from the
    // table.
    if (name == Label(Name::HelpCursor)) return CursorHelp;
    const auto found =
        std::find_if(std::begin(Names), std::end(Names), [&](const NamedCursor& n) { return n.name == name; });
    return found == std::end(Names) ? CURSOR_ARROW : found->cursor;
}

// Changes the cursor of one widget: the one that captured the mouse, else the one under it. An
// override from Cursor_Set still covers it.
void Cursor_Show(Cursor cursor) {
    const WindowRecord* record = Window_Record(Capture_Get() ? Capture_Get() : Queue_MouseWindow());
    // A shape that is already there isn't set again, which spares Qt work when this is called
    // repeatedly.
    if (record && record->widget && record->widget->cursor().shape() != ShapeOf(cursor))
        record->widget->setCursor(ShapeOf(cursor));
}

// Lays a cursor over the whole program, to be taken off by one Cursor_Restore. After wait and then
// cross, one restore shows wait again.
void Cursor_Set(Cursor cursor) {
    Ui_Initialize();
    QGuiApplication::setOverrideCursor(ShapeOf(cursor));
    ++stack_size;
}

void Cursor_Restore() {
    // A restore too many does nothing.
    if (stack_size == 0) return;
    QGuiApplication::restoreOverrideCursor();
    --stack_size;
}

// Takes off whatever callers left behind; it ends because each restore lowers the count by one.
void Cursor_FlushStack() {
    while (stack_size > 0) Cursor_Restore();
}

// Measured on the desktop, not within a window.
Point Cursor_Position() {
    const QPoint at = QCursor::pos();
    return {at.x(), at.y()};
}
