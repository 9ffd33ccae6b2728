// SIZEGRIP: the corner by which a resizable dialog can be pulled, also where its frame is thin.

#include <QSizeGrip>

#include "platform/ui/internal/controls.h"
#include "platform/ui/windows/input.h"

void SizeGrip_RegisterClass() {
    Control_RegisterClass({.name = "SIZEGRIP", .cursor = CURSOR_SIZENWSE, .procedure = Control_DefProc},
                          [](WindowRecord&, QWidget* parent) -> QWidget* { return new QSizeGrip(parent); });
}
