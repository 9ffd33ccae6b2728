/*
 * Fills the status bar for a view: pane 0 names the selected person or says something about the
 * view, and the panes from 1 on follow the list of its kind. View_LayOutStatusBar makes them wide
 * enough for the longest text expected, and View_UpdateStatusBar writes the current texts and
 * colours. Nothing is kept here; each call reads the view, its style settings and the kind's row
 * anew.
 */
#include "viewkit/view/view_status.h"

#include <algorithm>

#include "model/fields/field_text.h"
#include "model/fields/field_values.h"
#include "model/names/name_format.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/viewkit.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_kinds.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr ColorRef kPaleYellow = Color_FromRGB(255, 255, 128);

// Takes inches. With a metric preference 10 becomes 25.4; otherwise the number stays and gets an
// inch mark.
std::u16string SizeText(const FamilyFile* file, double width, double height) {
    const bool metric = DBPrefsIsMetric(file);
    const auto length = [&](double inches) {
        return FldValue_FormatFloat(metric ? inches * 2.54 : inches, 1) + (metric ? u"" : u"\"");
    };
    return Text_Format(String_Load(metric ? Text::SizeInCm : Text::SizeInInches),
                       {length(width), length(height)});
}
std::u16string PagesText(int across, int down) {
    return Text_Format(String_Load(Text::SizeInPages), {std::int64_t{across}, std::int64_t{down}});
}
std::u16string CountText(int count) {
    return Text_Format(String_Load(Text::GenerationCount), {std::int64_t{count}});
}

// The longest text that a pane is meant for.
int PaneWidth(const ViewState& view, StatusPane pane) {
    const Window bar = view.owner->status_bar;
    const auto wider = [&](std::uint32_t one, std::uint32_t other) {
        return std::max(StatusBar_TextWidth(bar, String_Load(one)),
                        StatusBar_TextWidth(bar, String_Load(other)));
    };
    switch (pane) {
        case StatusPane::Included:
        case StatusPane::IncludedMarked: return wider(Text::SelectedPeople, Text::AllPeople);
        case StatusPane::LabelsPer:
            return std::max(wider(Text::LabelPerFamily, Text::LabelPerPerson),
                            StatusBar_TextWidth(bar, String_Load(Text::LabelPerCouple)));
        case StatusPane::MapLayout: return wider(Text::WallMap, Text::BookMap);
        case StatusPane::Pages: return StatusBar_TextWidth(bar, PagesText(99, 99999));
        case StatusPane::Count: return StatusBar_TextWidth(bar, CountText(999));
        case StatusPane::Size: {
            // Inches. Large charts are long and narrow.
            constexpr double longer_side = 99999, shorter_side = 99;
            // Dividing first cancels the conversion in SizeText, so the pane is measured with
            // 99999 and 99 in either unit: 99999 / 2.54 inches are shown as 99999 cm again.
            const double unit = DBPrefsIsMetric(view.owner->file.get()) ? 2.54 : 1;
            return StatusBar_TextWidth(
                bar, SizeText(view.owner->file.get(), longer_side / unit, shorter_side / unit));
        }
        case StatusPane::None: break;
    }
    return 0;
}

std::u16string PaneText(const ViewState& view, StatusPane pane) {
    constexpr std::uint32_t everybody = 1, per_individual = 2, per_couple = 3;
    switch (pane) {
        case StatusPane::Included:
        case StatusPane::IncludedMarked:
            return String_Load(view.Setting(Opt::Group) == everybody ? Text::AllPeople
                                                                     : Text::SelectedPeople);
        case StatusPane::LabelsPer:
            // Only the low 16 bits count. Any value but 2 and 3, also the 0 that Setting gives
            // without a family file, reads as one label per family.
            switch (view.Setting(Opt::LabelsPer) & 0xFFFF) {
                case per_individual: return String_Load(Text::LabelPerPerson);
                case per_couple: return String_Load(Text::LabelPerCouple);
                default: return String_Load(Text::LabelPerFamily);
            }
        case StatusPane::MapLayout:
            return String_Load(view.Setting(Opt::MapLayout) ? Text::WallMap : Text::BookMap);
        case StatusPane::Pages: return PagesText(view.pages_across, view.pages_down);
        case StatusPane::Count: return CountText(view.item_count);
        case StatusPane::Size:
            // Logical units become inches: 24000 / 2400 gives 10. The double keeps the fraction
            // that an integer division would drop, so 3600 gives 1.5.
            return SizeText(view.owner->file.get(), view.content.cx / double{ViewInch},
                            view.content.cy / double{ViewInch});
        case StatusPane::None: break;
    }
    return {};
}

// Who is selected, or what there is to say about the view.
std::u16string FirstPaneText(const ViewState& view) {
    if (view.type == KinseekerReport) return String_Load(Text::KeysOfResults);
    if (view.type == ResearchJournal) return String_Load(Text::KeysOfJournal);
    const FamilyFile* file = view.owner->file.get();
    // An empty view isn't asked at all. Zero means that nobody is selected; the text then comes
    // from the handwork or, failing that, from the status_text service, which gives an empty
    // string when nobody filled it in.
    const auto individual =
        static_cast<RecordNo>(view.empty ? 0 : Window_SendMessage(view.window, VIEW_GET_INDIVIDUAL));
    if (individual && file)
        return Text_Format(String_Load(Text::SelectedPerson), {Rec_IndName(*file, individual, NameBrief)});
    if (std::u16string handwork = View_HandworkText(view); !handwork.empty()) return handwork;
    return View_Services().status_text(view);
}

}  // namespace

std::u16string View_HandworkText(const ViewState& view) {
    // When boxes were moved and pictures placed as well, only the moved boxes are mentioned.
    if (view.Setting(Opt::MovedBoxes)) return String_Load(Text::BoxesMoved);
    return view.Setting(Opt::PlacedPictures) ? String_Load(Text::PicturesPlaced) : u"";
}

void View_LayOutStatusBar(const ViewState& view) {
    const ViewKind* kind = View_KindOf(view.type);
    if (!kind) return;
    std::vector<int> widths{100};
    for (const StatusPane pane : kind->panes)
        if (pane != StatusPane::None) widths.push_back(-PaneWidth(view, pane));
    if (view.type == BooksView) widths = {90, 10};
    // A kind with no panes beyond the first leaves the layout of the bar as it was.
    if (widths.size() > 1) StatusBar_SetPanes(view.owner->status_bar, kind->keys, widths);
}

void View_UpdateStatusBar(ViewState& view, bool active, bool now) {
    const Window bar = view.owner->status_bar;
    if (view.print_only || !view.created || !bar) return;
    if (!active) return StatusBar_RedrawPanes(bar, true);
    if (view.type == ArchiveView) return;

    StatusBar_SetText(bar, 0, FirstPaneText(view), now);
    const ViewKind* kind = View_KindOf(view.type);
    if (!kind) return;
    int number = 1;
    for (const StatusPane pane : kind->panes) {
        // The list ends at the first None, so the panes in use must come first; one behind a gap
        // would get room from View_LayOutStatusBar but no text.
        if (pane == StatusPane::None) break;
        // LabelsPer is marked at all times, IncludedMarked only while the setting isn't 1,
        // everybody. The others get the default colour back, since the same pane may still be
        // yellow from an earlier call.
        const bool stands_out = pane == StatusPane::LabelsPer ||
                                (pane == StatusPane::IncludedMarked && view.Setting(Opt::Group) != 1);
        if (stands_out)
            StatusBar_SetPaneColour(bar, number, 0, kPaleYellow);
        else
            StatusBar_SetDefaultColour(bar, number);
        StatusBar_SetText(bar, number, PaneText(view, pane), now);
        ++number;
    }
}
