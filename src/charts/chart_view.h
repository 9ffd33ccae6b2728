#pragma once
// What the views of this folder have in common. Each lays its chart out once for every build, and only looks
// things up when it paints or is clicked. Title, footnote, marking people, a book's index and the messages of
// the view base are seen to here.

#include <initializer_list>
#include <optional>
#include <span>
#include <vector>

#include "Tree/chart_sheet.h"
#include "boxes/line_values.h"
#include "viewkit/view/view_registry.h"

struct ChartView : ViewState {
    // With the formats loaded and painting suspended. False: there is nothing to show, and the user knows.
    virtual bool Build() = 0;
    virtual void Clear() = 0;  // forgets the chart
    virtual void Draw(const RenderContext& context) = 0;
    virtual void Select(ViewPoint point) = 0;
    virtual bool OpenSelected() { return false; }  // by a double click; false leaves it to the view base
    virtual ChartPerson Selected() const = 0;
    virtual ViewPlace PlaceOf(ViewEnd which) const = 0;  // the root, or the last box
    virtual std::vector<std::vector<RecordNo>> PeopleByPage() const = 0;
    // In one chart; a kind that doesn't tell them apart knows its root alone.
    virtual RecordNo PersonNear(ViewPoint) const { return primary_individual; }
    virtual std::optional<ViewPlace> PlaceOfPerson(RecordNo person) const {
        return person == primary_individual ? std::optional(PlaceOf(ViewHome)) : std::nullopt;
    }
    // A message that the kind answers itself.
    virtual std::optional<LResult> Answer(unsigned, WParam, LParam) { return std::nullopt; }

    FamilyFile& file() const { return *owner->file; }

    std::optional<Rect> footnote;  // on the first page
    RecordNo picture = 0;          // that is selected in a box
    ViewPlace picture_place;

    bool built_before = false;
    // Whom the user looked at when a build began: VIEW_RELAYOUT shows him in the same place.
    struct Watched {
        RecordNo person = 0;
        Point centre;  // on the screen
        bool paged = false;
    };
    std::optional<Watched> watched;
};

// Sets a new record up for its kind.
void ChartView_Init(ChartView& view, int type, AppState& workspace);
struct CueCards {
    int own = 0;
    int in_book = 0;  // 0: the same
};
Window ChartView_CreateWindow(ViewState& view, CueCards cards);

// Makes it a kind of view. `lacks`: commands that it can't do, beside those that no chart can.
template <class View>
void ChartView_Enter(int kind, CueCards cards, std::set<int> lacks = {}) {
    const auto record = [lacks](int type, AppState& workspace) -> std::unique_ptr<ViewState> {
        auto view = std::make_unique<View>();
        ChartView_Init(*view, type, workspace);
        view->unsupported.insert(lacks.begin(), lacks.end());
        return view;
    };
    ViewKind_SetMaker({kind}, {.record = record, .create = [cards](ViewState& view) {
                                   return ChartView_CreateWindow(view, cards);
                               }});
}

// ---- for building ----

int ChartView_Ask(const ChartView& view, int text, unsigned style);  // a message box; -> the answer
void ChartView_TellTooLarge(const ChartView& view);

// For a chart that grew too large: at most 4 generations under each key, or with `further` one less than now.
// False when that changes nothing.
bool ChartView_LowerGenerations(ChartView& view, std::span<const StyleKey> keys, bool further = false);
// Reads the direct line, and greys the command for the generations while there is one.
struct DirectLine;
DirectLine ChartView_ReadDirectLine(ChartView& view);

// A column of single pages, or one drawing.
void ChartView_SetPaged(ChartView& view, bool paged);
Rect ChartView_PageRect(const ChartView& view);  // what header and footer leave of one page

// Puts title, border and footnote round a chart and gives the view its size. -> the chart's corner; nothing
// when it is too large to be drawn, which the user is told.
std::optional<Point> ChartView_FrameChart(ChartView& view, Extent chart);
// The same on one page, with the chart in its middle. Nothing, silently, when it doesn't fit.
std::optional<Point> ChartView_FrameOnPage(ChartView& view, Extent chart);

// ---- for painting ----

Rect ToRect(const Place& place);
BoxContent ChartView_ContentOf(const ChartPerson& who);
// Of a person's box, in colour or in black and white. `generation` counts from the root's 0, either way.
BoxDesign ChartView_DesignOf(const ChartView& view, const RenderContext& context, RecordNo individual,
                             int generation);
void ChartView_SelectLinePen(const ChartView& view, const RenderContext& context, bool on_path,
                             bool thin = false);
void ChartView_Invalidate(const ChartView& view, const ViewPlace& place);
