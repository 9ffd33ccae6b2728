#include "reports/fgs/sheet_columns.h"

#include "tables/layout/cell_text.h"

namespace {

constexpr int kGap = 120, kIndent = 600, kWidestSpread = 2400;
constexpr int kRoomForDate = 2900, kRoomForOrdinance = 1900, kRoomForTemple = 1200;  // to write in by hand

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

void Stretch(SheetColumns& columns, SheetSlot slot, int x, int right) {
    columns.slots[slot] = {x, std::max(0, right - x)};
}

// At the right edge. Answers where the other columns must end.
int PlaceOrdinances(SheetColumns& columns, SheetWidths& widths, int page_width) {
    widths[SlotOrdinanceDate] = std::max(widths[SlotOrdinanceDate], kRoomForOrdinance);
    widths[SlotOrdinancePlace] = std::max(widths[SlotOrdinancePlace], kRoomForTemple);
    Share(widths, {SlotOrdinance, SlotOrdinanceDate, SlotOrdinancePlace}, page_width / 2);
    const int left = page_width - widths[SlotOrdinance] - widths[SlotOrdinanceDate] -
                     widths[SlotOrdinancePlace] - 2 * kGap;
    PlaceInRow(columns, widths, {SlotOrdinance, SlotOrdinanceDate, SlotOrdinancePlace}, left);
    Stretch(columns, SlotOrdinanceHeading, left, page_width);
    return left - kGap;
}

void PlaceFamilyPage(SheetColumns& columns, const Sheet& sheet, bool children, SheetWidths& widths,
                     Size page) {
    const int right = sheet.lds ? PlaceOrdinances(columns, widths, page.cx)
                                : std::max(0, page.cx - (sheet.picture_column ? SheetPictureSize + kGap : 0));
    int left = 0;
    if (children) {
        columns.divider = PlaceInRow(columns, widths, {SlotNumber}, kGap);
        left = columns.divider + kGap;
    } else if (!sheet.lds) {
        widths[SlotLabel] += kIndent;
    }
    widths[SlotValue] += kGap;  // a date must not run into the word before its place
    if (sheet.to_fill_in)
        widths[SlotValue] = std::max(widths[SlotValue], sheet.lds ? kRoomForOrdinance : kRoomForDate);
    const int room = right - left - 3 * kGap, for_values = room - widths[SlotLabel] - widths[SlotPlaceLabel];
    columns.fits = for_values >= std::min(page.cx, page.cy) / 5;
    if (columns.fits)
        Share(widths, {SlotValue, SlotPlace}, for_values);
    else
        Share(widths, {SlotLabel, SlotValue, SlotPlaceLabel, SlotPlace}, room);
    // A part of what is left sets the places off from the dates.
    const int spread = std::clamp((for_values - widths[SlotValue] - widths[SlotPlace]) / 4, 0, kWidestSpread);
    const int place_label = PlaceInRow(columns, widths, {SlotLabel, SlotValue}, left) + spread;
    Stretch(columns, SlotPlace, PlaceInRow(columns, widths, {SlotPlaceLabel}, place_label), right);
    Stretch(columns, SlotWide, columns.slots[SlotValue].x, right);
}

void PlaceLabelAndValue(SheetColumns& columns, SheetWidths& widths, int indent, int page_width) {
    const int most = page_width * 3 / 4 - 2 * kGap;
    columns.fits = widths[SlotLabel] + indent <= most;
    widths[SlotLabel] = columns.fits ? widths[SlotLabel] + indent : page_width / 2;
    columns.divider = PlaceInRow(columns, widths, {SlotLabel}, 0);
    Stretch(columns, SlotWide, columns.divider + kGap, page_width);
}

void PlacePreparer(SheetColumns& columns, SheetWidths& widths, int page_width) {
    Share(widths, {SlotLabel, SlotValue, SlotPlace}, page_width - 2 * kGap);
    const int spare = page_width - widths[SlotLabel] - widths[SlotValue] - widths[SlotPlace];
    PlaceInRow(columns, widths, {SlotLabel, SlotValue, SlotPlace}, 0, std::min(spare / 2, kWidestSpread));
}

}  // namespace

SheetColumns Fgs_PlaceColumns(const Sheet& sheet, SheetPlan plan, SheetWidths widths, Size page) {
    SheetColumns columns;
    columns.slots[SlotFull] = {0, page.cx};
    switch (plan) {
        case SheetPlan::Spouses:
        case SheetPlan::Children:
            PlaceFamilyPage(columns, sheet, plan == SheetPlan::Children, widths, page);
            break;
        case SheetPlan::Sections: PlaceLabelAndValue(columns, widths, kIndent, page.cx); break;
        case SheetPlan::Medical: PlaceLabelAndValue(columns, widths, 0, page.cx); break;
        case SheetPlan::Preparer: PlacePreparer(columns, widths, page.cx); break;
        case SheetPlan::FullWidth: break;
    }
    return columns;
}
