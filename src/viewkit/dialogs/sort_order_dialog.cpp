/*
 * Lets the user choose how a style sorts its people or scrapbook objects, with one button for each
 * pair of field and direction. SortDlg_Run picks the table of pairs, the two style keys and the
 * texts by the kind of style. It then hands OptionDlg_Run one closure that turns the stored pair
 * into a position in the table, and one that turns a chosen position back into the pair.
 */
#include "viewkit/dialogs/sort_order_dialog.h"

#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "texts/undo.h"
#include "texts/viewkit.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

// A button's number is its group's first number plus the position in the table. OldestFirst is 200
// + 2, and row 2 of kOfPeople is the ascending IND_DATE_0. A row moved in a table needs its button
// moved too.
enum Controls {
    FirstOfScrapbook = 101,
    FirstOfPeople = 200,
    OldestFirst = 202,
    YoungestFirst = 203,
    Prompt = 210
};

struct Order {
    std::uint32_t field;
    bool ascending;
};
// In the order of their buttons.
const std::vector<Order> kOfPeople = {
    {IND_NAME, true}, {IND_NAME, false}, {IND_DATE_0, true}, {IND_DATE_0, false}, {FIELDCODE_NONE, false}};
const std::vector<Order> kOfScrapbook = {{ATTCH_CAPTION, true},     {ATTCH_CAPTION, false},
                                         {ATTCH_CATEGORY, true},    {ATTCH_CATEGORY, false},
                                         {ATTCH_DATE_ORIGIN, true}, {ATTCH_DATE_ORIGIN, false}};

std::u16string TitleOf(int style_index, bool include_list) {
    if (include_list) return String_Load(Text::PeopleSortTitle);
    switch (style_index) {
        case PermKinship:
        case PermKinshipOnly: return String_Load(Text::KinshipSortTitle);
        case PermLabels: return String_Load(Text::LabelSortTitle);
        case PermScrapbook: return String_Load(Text::ScrapbookSortTitle);
        case PermTimeline: return String_Load(Text::TimelineSortTitle);
        default: return String_Load(Text::ReportSortTitle);
    }
}

}  // namespace

bool SortDlg_Run(Window owner, FamilyFile& file, RecordNo style, int style_index, bool include_list) {
    // The list of people to include is sorted as people, even in a scrapbook style.
    const bool scrapbook = style_index == PermScrapbook && !include_list;
    const std::vector<Order>& orders = scrapbook ? kOfScrapbook : kOfPeople;
    const StyleKey field_key = include_list ? Opt::IncludeSortField : Opt::SortField,
                   ascending_key = include_list ? Opt::IncludeAscending : Opt::SortAscending;
    const auto read = [&] {
        const std::uint32_t field = Style_GetValue(file, style, field_key);
        // A field of 0 reads as not ascending, whatever direction is still stored beside it.
        const bool ascending = field && Style_GetValue(file, style, ascending_key);
        const auto is_it = [&](const Order& order) {
            return order.field == field && order.ascending == ascending;
        };
        // A stored pair that is in no row gives the table's size, 5 for people, which is no row's
        // position.
        return std::ranges::find_if(orders, is_it) - orders.begin();
    };
    const auto write = [&](std::ptrdiff_t chosen) {
        // Used as an index without a test, so the position has to be that of a row.
        Style_SetValue(file, style, field_key, orders[chosen].field);
        Style_SetValue(file, style, ascending_key, orders[chosen].ascending);
    };
    const auto prepare = [&](OptionDialog& dialog) {
        if (scrapbook) dialog.MarkChanged();  // it is sorted once, so the same order may be asked for again
        if (include_list) return;
        if (style_index == PermTimeline)
            Window_SetText(dialog.Item(Prompt), String_Load(Text::TimelinePrompt));
        // Marriage lists only get other words on the two date buttons. What is stored for them is
        // still IND_DATE_0.
        if (style_index != PermMarriage && style_index != PermLdsMarriage) return;
        Window_SetText(dialog.Item(OldestFirst), String_Load(Text::EarliestMarriage));
        Window_SetText(dialog.Item(YoungestFirst), String_Load(Text::LatestMarriage));
    };
    // The closures refer to this function's locals and parameters, so they can be used only while
    // this call runs.
    return OptionDlg_Run(owner, &file, style,
                         {.dialog = Label(scrapbook ? Name::ScrapbookTemplate : Name::SortPeopleTemplate),
                          .title = TitleOf(style_index, include_list),
                          .action = Undo::SortOrder,
                          .options = {Option_Choice(scrapbook ? FirstOfScrapbook : FirstOfPeople,
                                                    static_cast<int>(orders.size()), {read, write})},
                          .prepare = prepare});
}
