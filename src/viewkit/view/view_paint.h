#pragma once
// Painting a view, and its picture for others.

#include "platform/ui/drawing/picture.h"
#include "viewkit/view/view_state.h"

// While a view is built step by step: its window stays blank.
void View_SuspendPaint(ViewState& view, bool on);

// Draws view.page (or the whole chart) with header and footer on view.drawing, whose mapping is set: for
// windows, paper and recorded pictures alike.
void View_DrawPage(ViewState& view);

// The whole content, as a drawing. None when it can't be made.
MetaFilePict View_MakeMetafile(ViewState& view);
void View_CopyToClipboard(ViewState& view);
void View_ExportText(ViewState& view);  // to the user's home page

void View_OnPaint(ViewState& view);

// Keeps everybody else from drawing while the view's device is in use.
class ViewDrawing {
  public:
    ViewDrawing(ViewState& view, Device device);
    ~ViewDrawing();
    ViewDrawing(const ViewDrawing&) = delete;
    ViewDrawing& operator=(const ViewDrawing&) = delete;

  private:
    ViewState& view_;
    Device drawing_before_;
    bool allowed_before_;
};
