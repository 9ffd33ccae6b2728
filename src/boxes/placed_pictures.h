#pragma once
// Pictures and captions that the user placed freely on a tree. They are Box_Look(view).pictures, the topmost
// last; view.selected_picture is a position in that list.

#include <optional>

#include "boxes/box_formats.h"

// Reads them from the view's style and measures them. What is selected stays so while it is there.
void Box_LoadPictures(ViewState& view);
void Box_DrawAllPictures(const ViewState& view, const RenderContext& context);  // that meet drawing_rect
std::optional<Rect> Box_GetPicturesExtent(const ViewState& view);

// The attachment of the topmost one under the point, 0 for none. `select` makes it the selected one.
RecordNo Box_HitPicture(ViewState& view, Point point, bool select);
const PlacedPicture* Box_SelectedPicture(const ViewState& view);  // none: null
Rect Box_PictureRect(const PlacedPicture& picture);
bool Box_PictureHasObject(const ViewState& view, const PlacedPicture& picture);  // else it is a caption

// Each of these changes the style within the pending action, and loads the list again. The caller lays the
// view out anew (View_RebuildLayout).
void Box_PlacePicture(ViewState& view, Point corner, RecordNo attachment);  // a new one: on top, and selected
void Box_MoveSelectedPicture(ViewState& view, Point by);
void Box_ScaleSelectedPicture(ViewState& view, int percent);
void Box_RemoveSelectedPicture(ViewState& view);  // from the list: its attachment stays

// Keeps the chart's root and size with the first box moved or picture placed: see View_ChartSizeChanged.
void Box_KeepChartSize(ViewState& view);
