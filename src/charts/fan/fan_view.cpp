/*
 * Builds and draws a fan round its own (0, 0), and selects in it. Build reads the lineage by the
 * style, lays it out into fan, and lets Frame find centre, the offset from the fan's coordinates
 * to the view's. A chart that has to go on one page and doesn't fit is tried with more and more
 * steps of Fan_FitSteps, on a copy of the style. Painting, hit tests and invalidation all go by
 * fan and centre, and selected is an index into fan.segments.
 */
#include "charts/fan/fan_view.h"

#include <memory>

#include "boxes/box_border.h"
#include "charts/fan/fan_style.h"
#include "model/kin/family_links.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/charts.h"
#include "texts/shared.h"

namespace {

constexpr std::uint32_t kFitToPage = 0, kCustom = 1;  // Opt::TreeFormat

FanKind KindOf(const FanView& view) {
    return view.type == AncestorFan     ? FanKind::Ancestors
           : view.type == DescendantFan ? FanKind::Descendants
                                        : FanKind::Hourglass;
}

// ---- building, by the style that the view has at that moment ----

// None when it is too large even with few generations.
std::unique_ptr<Lineage> ReadLineage(FanView& view) {
    const FanKind kind = KindOf(view);
    // A continue in a do loop goes on to the condition, so after a lineage that stopped the
    // generations are lowered first. The scope is read anew each time round, or the lower numbers
    // would have no effect.
    do {
        LineageScope scope = Fan_ReadScope(view.file(), view.style, kind);
        if (kind != FanKind::Ancestors) scope.line = ChartView_ReadDirectLine(view);
        auto lineage = std::make_unique<Lineage>(view.file(), view.primary_individual, scope);
        if (lineage->stopped) continue;
        if (kind == FanKind::Ancestors)
            lineage->root().who.marriage = Rec_GetPrefMarriage(view.file(), view.primary_individual);
        Lineage_MarkPath({&lineage->root()}, RelationPath_GetEnds(view.file(), view.style),
                         WayToMother::OverFather);
        return lineage;
    } while (ChartView_LowerGenerations(view, Fan_GenerationKeys(kind)));
    return nullptr;
}

void LayOut(FanView& view, const Lineage& lineage) {
    // Has to come before Fan_Layout, which measures with the same boxes.
    view.boxes.LoadFormats(view);
    FanSettings settings = Fan_ReadSettings(view.file(), view.style, KindOf(view));
    settings.line_width = Box_GetLinePen(view).width;
    view.fan = Fan_Layout(lineage, settings, [&](const ChartPerson& who) {
        const bool in_disc = settings.kind == FanKind::Hourglass && who.individual == view.primary_individual;
        return view.boxes.Measure(view, who, in_disc);
    });
    view.item_count = lineage.generations();
}

bool Frame(FanView& view, bool on_page) {
    const Place& bounds = on_page ? view.fan.drawn : view.fan.bounds;
    const Extent size{bounds.width, bounds.height};
    const std::optional<Point> corner =
        on_page ? ChartView_FrameOnPage(view, size) : ChartView_FrameChart(view, size);
    // Brings the corner of the bounds onto the corner found: with bounds.x at -2000 and the
    // corner's x at 100 the centre lies at 2100. Without a corner the old centre stays.
    if (corner)
        view.centre = {static_cast<int>(corner->x - bounds.x), static_cast<int>(corner->y - bounds.y)};
    return corner.has_value();
}

// ---- fitting it to a page ----

// While it lives the view has a copy of its style to try things on.
class TrialStyle {
  public:
    // The copy is made before exchange replaces view.style, so it is one of the view's own style,
    // whose number own_ keeps.
    explicit TrialStyle(FanView& view)
        : view_(view),
          own_(std::exchange(view.style, Style_CopyToFile(view.file(), view.style, view.file()))) {}
    ~TrialStyle() {
        // The view gets its own style back before the copy is freed, so that it doesn't refer to a
        // record that is gone. Error_Try stands round the freeing because an exception that leaves
        // a destructor ends the program.
        const RecordNo trial = std::exchange(view_.style, own_);
        Error_Try([&] { Style_Free(view_.file(), trial); });
    }
    TrialStyle(const TrialStyle&) = delete;
    TrialStyle& operator=(const TrialStyle&) = delete;

  private:
    FanView& view_;
    const RecordNo own_;
};

// -> how many of the steps it takes; 0 when all of them aren't enough
std::size_t TrySteps(FanView& view, const Lineage& whole, const std::vector<FanFitStep>& steps) {
    const TrialStyle trial(view);
    std::unique_ptr<Lineage> smaller;
    // The steps pile up in the trial style, with a new layout after each. Once generations have
    // been given up, smaller stays in use instead of whole. On success view.fan and view.centre
    // already hold the chart that fits, so the caller needn't lay it out again.
    for (std::size_t taken = 0; taken < steps.size();) {
        const FanFitStep& step = steps[taken++];
        Fan_TakeStep(view.file(), view.style, step);
        if (step.fewer_generations && !(smaller = ReadLineage(view))) return 0;
        LayOut(view, smaller ? *smaller : whole);
        if (Frame(view, true)) return taken;
    }
    return 0;
}

// The view's own settings only change when that makes the chart fit.
bool MakeItFit(FanView& view, const Lineage& lineage) {
    if (view.book_item)
        ChartView_Ask(view, Text::WillFit, MB_OK | MB_ICONEXCLAMATION);
    else if (ChartView_Ask(view, Text::AskFitToPage, MB_YESNO | MB_ICONQUESTION) != IDYES)
        return false;
    std::vector<FanFitStep> steps = Fan_FitSteps(view.file(), view.style, KindOf(view), lineage);
    // Keeps just the steps that were needed, and none after a failure. The trial style is gone
    // when TrySteps returns, so the loop below takes the same steps again in the view's own style.
    steps.resize(TrySteps(view, lineage, steps));
    for (const FanFitStep& step : steps) Fan_TakeStep(view.file(), view.style, step);
    if (steps.empty()) ChartView_Ask(view, Text::CannotFitToPage, MB_OK | MB_ICONEXCLAMATION);
    return !steps.empty();
}

// ---- painting ----

ViewPlace PlaceOfSegment(const FanView& view, int segment) {
    return {.rect = ToRect(view.fan.segments[segment].bounds).moved(view.centre.x, view.centre.y),
            .page = view.paged ? 1 : 0};
}

void DrawStrokes(const FanView& view, const RenderContext& context, const Rect& wanted, bool on_path) {
    ChartView_SelectLinePen(view, context, on_path);
    for (const FanStroke& stroke : on_path ? view.fan.path : view.fan.lines) {
        if (!Box_RectsIntersect(ToRect(stroke.bounds), wanted)) continue;
        if (stroke.radius1 == stroke.radius2) {
            G32_ArcSegment(context.drawing, stroke.radius1, stroke.angle1, stroke.angle2);
        } else {
            const Point ends[] = {Fan_PointAt(stroke.radius1, stroke.angle1),
                                  Fan_PointAt(stroke.radius2, stroke.angle2)};
            G32_Polyline(context.drawing, ends);
        }
    }
}

}  // namespace

bool FanView::Build() {
    const WaitBoxScope progress(Text::BuildingTree);
    const std::unique_ptr<Lineage> lineage = ReadLineage(*this);
    if (!lineage) return false;
    LayOut(*this, *lineage);
    if (book_item || Setting(Opt::TreeFormat) == kFitToPage) {
        if (Frame(*this, true) || MakeItFit(*this, *lineage)) return true;
        if (book_item) return false;  // a book has only single pages
        Style_SetValue(file(), style, Opt::TreeFormat, kCustom);
        // Failed trials leave their last layout in fan, so the chart is laid out again by the
        // view's own settings.
        LayOut(*this, *lineage);
    }
    return Frame(*this, false);
}

void FanView::Clear() {
    fan = {};
    selected = -1;
}

void FanView::Draw(const RenderContext& context) {
    // With a pen of 10 this is 78 on each side. The rectangle below is in the fan's coordinates,
    // as are the bounds of strokes and segments that it is compared with.
    const int beyond = 3 * Box_GetLinePen(*this).width + 48;  // shadows lie outside their segments
    const Rect wanted = drawing_rect.moved(-centre.x, -centre.y).grown(beyond, beyond);
    const SavedDevice saved(context.drawing);
    G32_SetOffset(context.drawing, centre.x, centre.y);
    DrawStrokes(*this, context, wanted, false);
    DrawStrokes(*this, context, wanted, true);
    const bool mark_non_natural = Setting(Opt::MarkNonNatural);
    for (const FanSegment& segment : fan.segments)
        if (Box_RectsIntersect(ToRect(segment.bounds), wanted))
            boxes.Draw(*this, context, segment, mark_non_natural);
    if (selected >= 0 && context.kind == DeviceKind::Display)
        G32_InvertFilledArc(context.drawing, fan.segments[selected].shape);
}

void FanView::Select(ViewPoint point) {
    const int hit = fan.HitTest(point.x - centre.x, point.y - centre.y);
    if (hit == selected) return;
    // The list is evaluated from left to right: its first entry is the old segment, and selected
    // already has the new one when the two are invalidated.
    for (const int segment : {std::exchange(selected, hit), hit})
        if (segment >= 0) ChartView_Invalidate(*this, PlaceOfSegment(*this, segment));
}

ChartPerson FanView::Selected() const { return selected < 0 ? ChartPerson{} : fan.segments[selected].who; }

ViewPlace FanView::PlaceOf(ViewEnd which) const {
    return PlaceOfSegment(*this, which == ViewHome ? 0 : static_cast<int>(fan.segments.size()) - 1);
}

std::vector<std::vector<RecordNo>> FanView::PeopleByPage() const {
    std::vector<RecordNo> people;
    for (const FanSegment& segment : fan.segments)
        if (segment.who.individual) people.push_back(segment.who.individual);
    return {people};
}
