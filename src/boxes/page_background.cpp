/*
 * Paints the ground of a chart or report page. Box_PaintBackground takes the rectangle from
 * Box_GetPageRect, fills it with the look's colour and has DrawPicture lay the style's backdrop on
 * it, once or in tiles. Both steps go by that same rectangle, so painting it twice under different
 * clips gives parts that match.
 */
#include "boxes/page_background.h"

#include <algorithm>

#include "boxes/page_bands.h"
#include "pictures/store/object_draw.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "viewkit/drawing/box_frame.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_services.h"

namespace {

// Tiles smaller than this would be too many to draw; the picture is enlarged to it.
constexpr int kSmallestTile = ViewInch / 8;

void DrawTiles(const RenderContext& context, const FamilyFile& file, RecordNo picture, const Rect& page) {
    Size tile = View_Services().object_size(file, picture);
    const int narrow = std::min(tile.cx, tile.cy);
    // A side of 0 would be divided by below.
    if (narrow <= 0) return;
    // Both sides grow by the same factor, so the picture keeps its proportions: a narrow side of
    // half the limit doubles both.
    if (narrow < kSmallestTile)
        tile = {MulDiv(tile.cx, kSmallestTile, narrow), MulDiv(tile.cy, kSmallestTile, narrow)};
    DC_IntersectClipRect(context.drawing, page);
    const Rect wanted = Rect_Intersect(DC_GetClipBox(context.drawing), page);
    if (wanted.empty()) return;
    // Starts at the last tile edge at or before the wanted part, counted from the page's corner,
    // so a partial repaint meets the old tiles. With page.top 0, wanted.top 250 and tiles 100
    // high, it starts at 200.
    for (int y = wanted.top - (wanted.top - page.top) % tile.cy; y < wanted.bottom; y += tile.cy)
        for (int x = wanted.left - (wanted.left - page.left) % tile.cx; x < wanted.right; x += tile.cx)
            View_Services().draw_object(context, file, picture, {x, y, x + tile.cx, y + tile.cy},
                                        ObjFaded | FitLeft | FitTop);
}

void DrawPicture(const ViewState& view, const RenderContext& plain, const Rect& page) {
    const bool tree = (Box_IsTreeGroup(view.type) && view.type != TimelineView) || view.type == OutlineTree;
    if (!tree || !view.owner->file) return;
    const FamilyFile& file = *view.owner->file;
    const auto setting = [&](StyleKey key) { return Style_GetValue(file, view.style, key); };
    const RecordNo picture = setting(Opt::BackdropShown) ? setting(Opt::Backdrop) : 0;
    if (!picture) return;
    // The brightness goes into a context of its own; the colour was filled with the plain one and
    // isn't faded.
    const RenderContext context =
        Gfx_BeginRender(plain.measuring, plain.drawing, plain.use_color,
                        Box_Brightness(static_cast<int>(setting(Opt::BackdropFade))));
    if (setting(Opt::BackdropTiled)) return DrawTiles(context, file, picture, page);
    View_Services().draw_object(context, file, picture, page,
                                ObjFaded | (setting(Opt::BackdropFitted) ? 0 : FitNotLarger));
}

}  // namespace

// Fade 0 gives 180, 50 gives 90 and 100 gives 0. Values outside 0 to 100 count as the nearer end.
int Box_Brightness(int fade) { return 200 - 2 * (std::clamp(fade, 0, 100) * 9 / 10 + 10); }

Rect Box_ContentRect(const ViewState& view) {
    const int height = view.paged && !view.one_drawing ? Box_UsablePageHeight(view) : view.content.cy;
    return Rect{0, 0, view.content.cx, height}.moved(view.origin.x, view.origin.y);
}

Rect Box_GetPageRect(const ViewState& view) {
    if (view.paged || Box_Look(view).page_border != 0) return Box_ContentRect(view);
    // Without a border to end at, it covers all sheets up to their margins.
    const Edges& margins = view.page_metrics.margins;
    return Rect{0, 0, CutToInt(view.total_width - margins.left - margins.right),
                CutToInt(view.total_height - margins.top - margins.bottom)}
        .moved(-view.centring.x, -view.centring.y);
}

void Box_PaintBackground(const ViewState& view, const RenderContext& context, int frame) {
    if (!view.background) return;
    const Rect page = Box_GetPageRect(view);
    const auto paint = [&] {
        Gfx_FillRect(context, page, Box_Look(view).background);
        DrawPicture(view, context, page);
    };
    // On a page of 100 by 60 with a notch of 10, the parts are 80 by 60 and 100 by 40, which
    // leaves out four corners of 10 by 10.
    if (frame != FrameNotched && frame != FrameNotchedDouble) return paint();
    // All but the corners. The two parts overlap: no seam shows where a viewer smooths the edges.
    for (const Rect& part : {page.grown(-FrameNotch, 0), page.grown(0, -FrameNotch)}) {
        // Has to end with each pass: if the first clip stayed, the second would cut it down to the
        // middle that both parts share.
        const SavedDevice saved(context.drawing);
        DC_IntersectClipRect(context.drawing, part);
        paint();
    }
}
