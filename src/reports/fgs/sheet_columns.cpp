/*
 * Computes x and width of each column from the widest texts, separately for every plan.
 * Fgs_PlaceColumns picks the function for the plan, and the helpers below do the common work:
 * Share adjusts widths in place, PlaceInRow sets columns side by side, Stretch gives a column what
 * is left up to an edge. Widths must therefore be shared before anything is placed from them.
 * Slots that a plan doesn't place keep x and width 0.
 */
#include "reports/fgs/sheet_columns.h"

#include "tables/layout/cell_text.h"

namespace {

constexpr int kGap = 120, kIndent = 600, kWidestSpread = 2400;
constexpr int kAroundDivider = 264, kMedicalGap = 480;

// One after the other from x on. Answers where the next would begin.
int PlaceInRow(SheetColumns& columns, const SheetWidths& widths, std::initializer_list<SheetSlot> slots,
               int x, int gap = kGap) {
    for (const SheetSlot slot : slots) {
        columns.slots[slot] = {x, widths[slot]};
        x += widths[slot] + gap;
    }
    return x;
}

void Share(SheetWidths& widths, std::initializer_list<SheetSlot> slots, int room) {
    std::vector<int*> shared;
    for (const SheetSlot slot : slots) shared.push_back(&widths[slot]);
    Columns_ShareWidth(shared, room);
}

// Never negative: a column that starts beyond the right edge gets width 0.
void Stretch(SheetColumns& columns, SheetSlot slot, int x, int right) {
    columns.slots[slot] = {x, std::max(0, right - x)};
}

// At the right edge. Answers where the other columns must end.
int PlaceOrdinances(SheetColumns& columns, SheetWidths& widths, int page_width) {
    Share(widths, {SlotOrdinance, SlotOrdinanceDate, SlotOrdinancePlace}, page_width / 2);
    // The heading may be wider than the three columns below it; the place column then takes the
    // excess. On a page of 12000 with widths 1500, 1200 and 2000, needed is 4940. With a heading
    // of 3000, which counts as 3600, left becomes 7059 and the family's columns end at 6939.
    const int needed =
                  widths[SlotOrdinance] + widths[SlotOrdinanceDate] + widths[SlotOrdinancePlace] + 2 * kGap,
              heading = std::min(widths[SlotOrdinanceHeading] + kIndent, page_width / 2),
              left = page_width - std::max(needed, heading) - 1;
    PlaceInRow(columns, widths, {SlotOrdinance, SlotOrdinanceDate}, left);
    Stretch(columns, SlotOrdinancePlace,
            columns.slots[SlotOrdinanceDate].x + widths[SlotOrdinanceDate] + kGap, page_width);
    Stretch(columns, SlotOrdinanceHeading, left, page_width);
    return left - kGap;
}

// Labels keep their width. What dates and places leave over sets them apart, and what they lack they share.
void PlaceFamilyPage(SheetColumns& columns, const Sheet& sheet, bool children, SheetWidths& widths,
                     Size page) {
    // With ordinances the right edge comes from them alone, and no room is kept for a picture
    // column.
    const int right = sheet.lds ? PlaceOrdinances(columns, widths, page.cx)
                                : std::max(0, page.cx - (sheet.picture_column ? SheetPictureSize + kGap : 0));
    int left = 0;
    if (children) {
        // A number 240 wide stands at 120, the labels begin at 600, and the line down has its
        // middle at 492, so that its left edge is one gap from the number.
        left = PlaceInRow(columns, widths, {SlotNumber}, kGap) + kGap;
        columns.divider = left - kGap + SheetThinRule / 2;
    } else {
        widths[SlotLabel] += kIndent;
    }
    // Three gaps part the four columns of label, value, place label and place.
    const int room = right - left - 3 * kGap - (children ? SheetThinRule : 0),
              for_values = room - widths[SlotLabel] - widths[SlotPlaceLabel],
              spare = for_values - widths[SlotValue] - widths[SlotPlace];
    // The spread comes on top of the usual gap, and both together stay within kWidestSpread. On a
    // page of 12000, with widths of 1600, 2000, 600 and 3000, spare is 4440 and the spread 2280.
    // The place label then begins at 6120, which is 2400 after the value ends.
    int spread = 0;
    if (spare >= 0)
        spread = std::min(kGap + (sheet.lds ? spare / 2 : spare), kWidestSpread) - kGap;
    else if (columns.fits = for_values >= page.cy / 4; columns.fits)
        Share(widths, {SlotValue, SlotPlace}, for_values);
    else
        Share(widths, {SlotLabel, SlotValue, SlotPlaceLabel, SlotPlace}, room);
    const int place_label = PlaceInRow(columns, widths, {SlotLabel, SlotValue}, left) + spread;
    Stretch(columns, SlotPlace, PlaceInRow(columns, widths, {SlotPlaceLabel}, place_label), right);
    const int value = columns.slots[SlotValue].x;
    Stretch(columns, SlotWide, value, right);
    // A label below gets at most half of the width from the values on, so that its own value keeps
    // the rest.
    Share(widths, {SlotBelowLabel}, (right - value) / 2);
    Stretch(columns, SlotBelow, PlaceInRow(columns, widths, {SlotBelowLabel}, value), right);
}

void PlaceSection(SheetColumns& columns, SheetWidths& widths, int page_width) {
    // With a label of 2000 on a page of 12000, 9136 remain for the values, which begin at 2864.
    // The line down is at 2732, in the middle of the distance around it.
    const int for_values = page_width - widths[SlotLabel] - kIndent - kAroundDivider;
    columns.fits = for_values >= page_width / 4;
    widths[SlotLabel] = columns.fits ? widths[SlotLabel] + kIndent : page_width / 2;
    const int value = PlaceInRow(columns, widths, {SlotLabel}, 0, kAroundDivider);
    columns.divider = value - kAroundDivider / 2;
    Stretch(columns, SlotWide, value, page_width);
}

// Two kinds of lines, each with its own distance from label to value.
void PlaceMedical(SheetColumns& columns, SheetWidths& widths, int page_width) {
    for (const auto& [label, value] : {std::pair{SlotLabel, SlotWide}, {SlotBelowLabel, SlotBelow}}) {
        Share(widths, {label}, page_width / 2);
        Stretch(columns, value, PlaceInRow(columns, widths, {label}, 0, kMedicalGap), page_width);
    }
}

void PlacePreparer(SheetColumns& columns, bool lds, SheetWidths& widths, int page_width) {
    const int gaps = lds ? 2 : 1;
    // A function rather than a number, because Share changes the widths between the two uses.
    const auto spare = [&] { return page_width - widths[SlotLabel] - widths[SlotValue] - widths[SlotPlace]; };
    // Judged on the natural widths, so it has to come before Share.
    columns.fits = !lds || spare() >= gaps * kGap;
    Share(widths, {SlotLabel, SlotValue, SlotPlace}, page_width - gaps * kGap);
    // With widths of 2000, 3000 and 1000 on an LDS page of 12000, 6000 are spare. Half of that
    // exceeds kWidestSpread, so the columns begin at 0, 4400 and 9800.
    PlaceInRow(columns, widths, {SlotLabel, SlotValue, SlotPlace}, 0,
               std::min(spare() / gaps, kWidestSpread));
}

}  // namespace

// The widths come by value because the plans change them while placing; the caller's measurements
// stay as they were.
SheetColumns Fgs_PlaceColumns(const Sheet& sheet, SheetPlan plan, SheetWidths widths, Size page) {
    SheetColumns columns;
    columns.slots[SlotFull] = {0, page.cx};
    switch (plan) {
        case SheetPlan::Spouses:
        case SheetPlan::Children:
            PlaceFamilyPage(columns, sheet, plan == SheetPlan::Children, widths, page);
            break;
        case SheetPlan::Sections: PlaceSection(columns, widths, page.cx); break;
        case SheetPlan::Medical: PlaceMedical(columns, widths, page.cx); break;
        case SheetPlan::Preparer: PlacePreparer(columns, sheet.lds, widths, page.cx); break;
        case SheetPlan::FullWidth: break;
    }
    return columns;
}
