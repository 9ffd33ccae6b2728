#pragma once
// What straight shapes (shapes.cpp) and arcs (arcs.cpp) share.

#include <QBrush>
#include <QPainterPath>

#include "platform/ui/drawing/device.h"

double Shape_PenWidth(Device device);  // in the painter's pixels
QBrush Brush_ToQt(BrushRef brush);
// An outline in the painter's pixels, drawn with the device's pen in that width and filled with the brush.
void Shape_DrawPath(Device device, const QPainterPath& path, double width, const QBrush& brush);
