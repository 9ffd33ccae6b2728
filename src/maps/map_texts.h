#pragma once
// The symbols and labels on a map and the lines of its legend: measured and drawn by the same code.

#include "boxes/label_boxes.h"
#include "maps/map_view.h"

class MapTexts {
  public:
    MapTexts(MapViewState& view, const RenderContext& context);

    void MeasureLabel(MapPlace& place) const;  // and puts it on the side where it has room
    int Measure(const LegendLine& line);       // its height
    void Draw(const MapPlace& place);          // if it lies in the view's drawing_rect
    void Draw(const LegendLine& line);

  private:
    // Without a corner they only measure.
    Size Write(BoxShape shape, int width, const MapLabel& label, std::optional<Point> corner) const;
    Size WriteLabel(const MapPlace& place, int width, std::optional<Point> corner) const;
    int WriteLine(const LegendLine& line, std::optional<Point> corner);
    int WriteKey(std::optional<Point> corner);
    void DrawSymbol(LocKind kind, Point corner);

    MapViewState& view_;
    const MapSheet& sheet_;
    const RenderContext& context_;
    const BoxShape label_shape_, line_shape_;
};
