/*
 * Hooks this directory's functions into the table that View_Services() hands out, where later
 * assignments replace whatever the entries held before.
 */
#include "boxes/boxes_startup.h"

#include "boxes/chart_title.h"
#include "boxes/page_bands.h"
#include "boxes/placed_pictures.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_services.h"

void Boxes_Startup() {
    ViewServices& services = View_Services();
    services.draw_header = Box_PaintHeader;
    services.draw_footer = Box_PaintFooter;
    services.load_fonts = [](ViewState& view) { Box_SetFontSize(view, view.forced_font_size); };
    // The caller's chart size grows in place to take in title and border; the answer is where the
    // content starts inside it.
    services.measure_title = [](ViewState& view, Size& chart) {
        const PlacedFrame frame = Box_MeasurePageTitle(view, chart);
        chart = frame.outer;
        return Size{frame.content.left, frame.content.top};
    };
    services.status_text = Box_GetWindowTitleText;
    services.load_pictures = Box_LoadPictures;
    // The layout is rebuilt after the picture has been placed.
    services.place_picture = [](ViewState& view, Point corner, RecordNo attachment) {
        Box_PlacePicture(view, corner, attachment);
        View_RebuildLayout(view);
    };
    services.remove_picture = Box_RemoveSelectedPicture;
}
