/*
 * Draws a chart that is laid out as sheets of boxes and lines, finds what lies under a point, and
 * measures boxes for the layout. Sheets and boxes go by their index from 0, pages by their number
 * from 1; a chart that isn't paged uses sheet 0 and reports page 0. The selection holds such
 * indices, so it has to be cleared together with the sheets.
 */
#include "charts/upright/sheet_view.h"

#include <limits>

#include "boxes/box_text.h"
#include "boxes/continuation_box.h"
#include "boxes/label_boxes.h"
#include "storage/styles/style_keys.h"
#include "storage/styles/view_type.h"
#include "viewkit/view/view_geometry.h"

namespace {

Extent ToExtent(Size size) { return {size.cx, size.cy}; }
// Counts outwards from 0, which becomes 1; -2 becomes 3, among the ancestors.
GenerationLabel LabelOf(int generation) {
    return {.generation = std::abs(generation) + 1, .ancestors = generation < 0};
}

BoxShape ShapeOf(const SheetView& view, const ChartBox& box) {
    const Rect rect = ToRect(box.place);
    return BoxShape_Sized(Box_InitPersonShape(view, box.who.individual), {rect.width(), rect.height()});
}

ViewPlace PlaceOfBox(const SheetView& view, int sheet, int box) {
    return {.rect = ToRect(view.sheets[sheet].boxes[box].place), .page = view.paged ? sheet + 1 : 0};
}

// ---- painting ----

void DrawLines(const SheetView& view, const RenderContext& context, const std::vector<ChartLine>& lines,
               bool on_path) {
    const int pen = Box_GetLinePen(view).width;
    // Grown by the pen, so that a thick line just outside still shows its edge. Lines are clipped
    // to this, which leaves them in place only if they are level or upright and have their smaller
    // coordinates first: of a line from 0 to 100000, with 5000 to 6000 wanted, that part is drawn.
    const Rect wanted = view.drawing_rect.grown(pen, pen);
    std::optional<bool> thin;
    for (const ChartLine& line : lines) {
        if (line.x2 < wanted.left || line.x1 > wanted.right || line.y2 < wanted.top ||
            line.y1 > wanted.bottom)
            continue;
        // An empty optional equals neither value, so the first line in sight selects a pen, and
        // later ones do so only where the thickness changes.
        if (thin != line.thin) ChartView_SelectLinePen(view, context, on_path, *(thin = line.thin));
        // Only what is in sight of a line that may be hundreds of feet long.
        G32_MoveToEx(context.drawing, std::max(CutToInt(line.x1), wanted.left),
                     std::max(CutToInt(line.y1), wanted.top));
        G32_LineTo(context.drawing, std::min(CutToInt(line.x2), wanted.right),
                   std::min(CutToInt(line.y2), wanted.bottom));
    }
}

// What tells a box from the others. The text keeps its place within the plain frame.
BoxShape FrameOf(const SheetView& view, const RenderContext& context, const ChartBox& box, BoxShape shape,
                 bool mark_non_natural) {
    const BoxDesign design = ChartView_DesignOf(view, context, box.who.individual, box.generation);
    const bool clone = box.kind == BoxKind::Clone;
    const bool thick = box.who.individual && box.who.individual == view.thick_frame;
    // Only the ancestor tree tells both of one box.
    const bool dotted = mark_non_natural && !box.who.natural && (!clone || view.type == AncestorTree),
               broken = clone || dotted;
    // Both marks need a border to show on, so a box without one gets a square one. A thick frame
    // keeps its width even when its line is broken as well.
    if (broken || thick) {
        if (shape.border == BoxBorder::None) shape.border = BoxBorder::Square;
        shape.lines[0].width = thick ? Box_GetLinePen(view).width + 24 : 1;
    }
    if (broken) {
        shape.line_style = dotted ? PS_DOT : PS_DASH;
        shape.lines[1] = {};
        shape.shadow = BoxShadow::None;
    }
    if (clone && view.notched_clones) shape.border = BoxBorder::Notched;
    BoxShape_SetColours(shape, design.frame, clone ? Box_Look(view).background : design.fill, design.shadow);
    return shape;
}

void DrawBox(SheetView& view, const RenderContext& context, int sheet, int number, bool mark_non_natural,
             int picture_line) {
    const ChartBox& box = view.sheets[sheet].boxes[number];
    const Rect rect = ToRect(box.place);
    if (IsContinuation(box.kind)) {
        const bool back = box.kind == BoxKind::ContinuedFrom;
        // The ancestor tree's are black on white.
        const BoxDesign colors = view.type == AncestorTree
                                     ? BoxDesign{.fill = Color_FromRGB(255, 255, 255)}
                                     : ChartView_DesignOf(view, context, 0, box.generation);
        return Box_DrawContinuation(
            view, context, rect,
            {.colors = colors, .page = box.twin_page + 1, .arrow_first = back, .points_left = back});
    }
    const BoxShape shape = ShapeOf(view, box);
    BoxBorder_Draw(context, FrameOf(view, context, box, shape, mark_non_natural), {rect.left, rect.top});
    // Adds up over the boxes: one text that was cut is enough, and a later one that fits doesn't
    // clear it. The text is drawn in any case, as |= doesn't skip its right side the way || would.
    view.text_was_cut |=
        !Box_DrawPeopleText(view, context, shape, {rect.left, rect.top}, view.PeopleIn(sheet, number),
                            {.fit = true, .highlight_line = picture_line});
}

void DrawLabel(const SheetView& view, const RenderContext& context, const RowLabel& label) {
    GenerationLabel words = LabelOf(label.generation);
    words.wording = label.wording;
    if (label.x > view.drawing_rect.right || label.x + label.width < view.drawing_rect.left) return;
    const Rect rect =
        ToRect({label.x, label.y, label.width, Box_MeasureGenerationLabel(view, context, words).cy});
    if (Box_RectsIntersect(rect, view.drawing_rect)) Box_DrawGenerationLabel(view, context, rect, words);
}

// ---- selecting ----

void ChangeSelection(SheetView& view, const SheetView::Selection& selection) {
    // Has to come before the assignment below, or the old box would stay painted as selected.
    for (const SheetView::Selection& each : {view.selection, selection})
        if (each.box >= 0) ChartView_Invalidate(view, PlaceOfBox(view, each.sheet, each.box));
    view.selection = selection;
}

const ChartBox* SelectedBox(const SheetView& view) {
    return view.selection.box < 0 ? nullptr : &view.sheets[view.selection.sheet].boxes[view.selection.box];
}

}  // namespace

void SheetView::Clear() {
    sheets.clear();
    selection = {};
}

void SheetView::Draw(const RenderContext& context) {
    const int number = paged ? page - 1 : 0;
    if (number < 0 || number >= std::ssize(sheets)) return;
    const ChartSheet& sheet = sheets[number];
    DrawLines(*this, context, sheet.lines, false);
    DrawLines(*this, context, sheet.path, true);
    DrawBehindBoxes(context);
    for (const RowLabel& label : sheet.labels) DrawLabel(*this, context, label);

    const bool mark_non_natural = Setting(Opt::MarkNonNatural);
    // This points into sheets, so comparing addresses finds the one box, and a selection on
    // another sheet matches none here. Only the screen shows a selection.
    const ChartBox* selected = context.kind == DeviceKind::Display ? SelectedBox(*this) : nullptr;
    for (const ChartBox& box : sheet.boxes) {
        if (!Box_RectsIntersect(ToRect(box.place), drawing_rect)) continue;
        DrawBox(*this, context, number, static_cast<int>(&box - sheet.boxes.data()), mark_non_natural,
                &box == selected ? selection.picture_line : -1);
        if (&box == selected && selection.picture_line < 0)
            G32_InvertRect(context.drawing, ToRect(box.place));
    }
}

std::vector<BoxContent> SheetView::PeopleIn(int sheet, int box) const {
    const ChartPerson& who = sheets[sheet].boxes[box].who;
    if (!who.individual) return {};
    return {ChartView_ContentOf(who)};
}

void SheetView::Select(ViewPoint point) {
    Selection hit{.sheet = paged ? point.page - 1 : 0};
    if (hit.sheet >= 0 && hit.sheet < std::ssize(sheets))
        hit.box = sheets[hit.sheet].HitTest(point.x, point.y);
    // A picture from an earlier click mustn't stay when this one hits none.
    picture = 0;
    if (hit.box >= 0) {
        const ChartBox& box = sheets[hit.sheet].boxes[hit.box];
        const Rect rect = ToRect(box.place);
        // Asked of person boxes only, with the same shape, people and fit option as in DrawBox, so
        // that the line found is the one that was painted there. If no picture is hit, the box as
        // a whole is selected.
        std::optional<PictureHit> in_box;
        if (box.kind == BoxKind::Person)
            in_box = Box_HitPeople(*this, Gfx_BeginRender(*this), ShapeOf(*this, box), {rect.left, rect.top},
                                   PeopleIn(hit.sheet, hit.box), {.fit = true}, {point.x, point.y});
        if (in_box) {
            picture = in_box->attachment;
            picture_place = {.rect = in_box->rect, .page = point.page};
            hit.picture_line = in_box->line;
        }
    }
    ChangeSelection(*this, hit);
}

bool SheetView::OpenSelected() {
    const ChartBox* box = SelectedBox(*this);
    if (!box || !IsContinuation(box->kind)) return false;
    // twin_page counts from 0 like the sheets; the page that DrawBox passes on for the box is one
    // more.
    View_ScrollIntoView(*this, PlaceOfBox(*this, box->twin_page, box->twin_box));
    ChangeSelection(*this, {box->twin_page, box->twin_box});
    return true;
}

ChartPerson SheetView::Selected() const {
    const ChartBox* box = SelectedBox(*this);
    return box ? box->who : ChartPerson{};
}

// There must be at least one sheet, and the first and the last must have boxes: the code takes
// their first and last box unasked.
ViewPlace SheetView::PlaceOf(ViewEnd which) const {
    if (which == ViewHome) return PlaceOfBox(*this, 0, 0);
    return PlaceOfBox(*this, static_cast<int>(sheets.size()) - 1,
                      static_cast<int>(sheets.back().boxes.size()) - 1);
}

// The distance is across plus down, from the point to the centre of a box: 30 to the right and 10
// below count as 40. The first of equals wins. Repeats and boxes without a person are passed over,
// and 0 means that nobody was found. It searches the first sheet only.
RecordNo SheetView::PersonNear(ViewPoint point) const {
    RecordNo nearest = 0;
    Length least = std::numeric_limits<Length>::max();
    for (const ChartBox& box : sheets.front().boxes) {
        if (!box.who.individual || box.who.repeat) continue;
        const Length way = std::abs(box.place.x + box.place.width / 2 - point.x) +
                           std::abs(box.place.y + box.place.height / 2 - point.y);
        if (way < least) least = way, nearest = box.who.individual;
    }
    return nearest;
}

// Takes the first box that has the person, on the first sheet only; unlike PersonNear it doesn't
// pass over repeats.
std::optional<ViewPlace> SheetView::PlaceOfPerson(RecordNo person) const {
    const std::vector<ChartBox>& boxes = sheets.front().boxes;
    const auto box =
        std::ranges::find(boxes, person, [](const ChartBox& each) { return each.who.individual; });
    if (box == boxes.end()) return std::nullopt;
    return PlaceOfBox(*this, 0, static_cast<int>(box - boxes.begin()));
}

std::vector<std::vector<RecordNo>> SheetView::PeopleByPage() const {
    std::vector<std::vector<RecordNo>> pages;
    for (const ChartSheet& sheet : sheets) {
        // Added even if no person follows, so that an entry has the same index as its sheet.
        pages.emplace_back();
        for (const ChartBox& box : sheet.boxes)
            if (box.kind == BoxKind::Person) pages.back().push_back(box.who.individual);
    }
    return pages;
}

// ---- measuring ----

Extent SheetMeasurer::Box(const ChartPerson& who) {
    // Sizes are kept for repeats only, by person and marriage, since a box is measured by both.
    // They last as long as the measurer, so a changed style needs a new one, as LayOut makes for
    // each layout.
    const std::pair key(who.individual, who.marriage);
    if (const auto known = repeated_.find(key); known != repeated_.end()) return known->second;
    BoxShape shape = Box_InitPersonShape(view_, who.individual);
    Box_MeasureIndividual(view_, Gfx_BeginRender(view_), shape, ChartView_ContentOf(who), {.fit = true});
    const Extent size{shape.width, shape.height};
    if (who.repeat) repeated_[key] = size;
    return size;
}

Extent SheetMeasurer::ContinuationBox() {
    return ToExtent(Box_MeasureContinuation(view_, Gfx_BeginRender(view_)));
}

Length SheetMeasurer::LabelWidth(int generation) {
    return Box_MeasureGenerationLabel(view_, Gfx_BeginRender(view_), LabelOf(generation)).cx;
}
