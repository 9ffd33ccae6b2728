#pragma once
// How the boxes and texts of one view look: read from its style once for each build, never while painting.
//
//     Box_LoadFormats(view);                                  // when answering VIEW_REBUILD
//     const TextItem item = Box_GetFormat(view, SlotTitle).Item(text);

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "model/fields/item_format.h"
#include "storage/records/field_code.h"
#include "storage/styles/placed_items.h"
#include "viewkit/drawing/text_block.h"
#include "viewkit/view/view_state.h"

// The bits of Opt::DateFlags.
enum DateLineFlags : unsigned {
    DateLineDate = 0x01,
    DateLineDateAndPlace = 0x02,
    DateLinePlaceBelow = 0x04,
    DateLinePlace = 0x10,
    DateLineLifeSpan = 0x20,
    DateLineSources = 0x40,
    DateLineCaption = 0x80,
    DateLineShortCaption = 0x100,
    DateLinePlaceCaption = 0x200,
};

struct NameLineFormat {
    int style = 0;  // NameStyle
    bool ancestor_number = false;
    bool reference_number = false;
    bool married = false;
    bool title = false;
    bool aka = false;
    bool aka_within = false;         // in quotes inside the name, not in its place
    std::optional<ItemFormat> item;  // labels write their names by this
};

struct PictureFormat {
    int height = ViewInch;  // and width, at most
    // The widest and the highest that were measured: the room that a box of a fixed size gives the picture.
    Size measured;
    bool caption = false;
    bool date = false;
    int choice = 0;        // 0 to 2 a preferred picture, 3 the first of a category and type
    int when_missing = 0;  // Opt::PictureMissing
    int object_type = 0;
    std::u16string category;
    RecordNo stand_in = 0;  // the style's own picture for people without one
};

// One line of the boxes, or one of the texts around them (StyleSlot), which have only colour, alignment and
// font.
struct BoxFormat {
    FIELDCODE code = FIELDCODE_NONE;
    ColorRef color = 0;
    TextAlignment alignment = TextAlignment::Left;
    Font font = nullptr;
    int column = 0;  // 0 main, 1 left, 2 right

    // For each of its sub-lines (name, surname, sources): the most lines that it took in any box measured.
    std::array<int, 4> line_counts{1, 1, 1, 1};
    bool wrap = false;
    bool omit_empty = true;  // no caption without a value
    bool caption = false;
    bool short_caption = false;
    bool sources = false;
    bool all_occurrences = false;

    unsigned date_flags = 0;         // DateLineFlags
    std::uint32_t first_number = 0;  // the root's ancestor number
    std::u16string custom_text;
    NameLineFormat name;
    PictureFormat picture;

    TextItem Item(std::u16string_view text) const { return {text, font, color, alignment}; }
    TextItem Item(std::u16string_view text, TextAlignment own) const { return {text, font, color, own}; }
};

// The box styles as they are stored. Any other number has a single line.
enum BoxStyle { BoxPlain, BoxSingle, BoxNotched, BoxDouble, BoxNotchedShadow, BoxShadowed };
struct BoxDesign {
    int style = BoxPlain;
    ColorRef frame = 0;
    ColorRef fill = NO_COLOR;
    ColorRef shadow = 0;
};
struct LinePen {
    int width = 0;
    int style = PS_SOLID;
    ColorRef color = 0;
};

// What a cell of the printed scrapbook shows in one line: a text, or for a picture line the attachment.
struct CellValue {
    std::u16string text;
    RecordNo attachment = 0;
};

inline constexpr int BoxMostLines = 100;
inline constexpr int BoxLastFirstPage = 99999;  // the highest number that a view's first page may have
inline constexpr int FirstSharedFormat = 2031, SharedFormats = 17;

struct ChartLook {
    // ---- read by Box_LoadFormats ----
    std::vector<BoxFormat> lines{1};  // line n is lines[n]; lines[0] holds the view's own font
    std::array<BoxFormat, SharedFormats> shared;
    int number_line = 0;  // carries a box's printed number
    int box_width = 0;    // the most a box takes. A view whose boxes are cells sets its own
    int first_page = 1;
    int date_format = 0;  // the file's

    LinePen pen;
    BoxDesign male, female, unknown;  // all alike outside the tree group
    bool color_generations = false;
    bool footnote_box = false;
    int page_border = 0;  // TitleFrameStyle
    ColorRef page_border_color = 0;
    ColorRef background = NO_COLOR;

    // ---- the view's own: loading leaves them alone ----
    // Lays out the footnote in place of the style's; answers whether there is one.
    std::function<bool(const RenderContext&, BoxShape&, TextBlock&, bool drawing)> footnote;
    // Fills the lines of boxes that stand for items (BoxContent::item), not for people.
    std::function<CellValue(int item, FIELDCODE)> cell_value;
    bool enlarge_pictures = false;
    std::vector<PlacedPicture> pictures;  // placed_pictures.h

    int line_count() const { return static_cast<int>(lines.size()) - 1; }
};

// The view's; an empty one before the first load.
ChartLook& Box_Look(const ViewState& view);

// Reads all of it, and sets the room for header and footer (header_height, footer_height, footer_offset: what
// is left of the page between them). Recorded line counts and picture sizes begin anew. Without `wrap` no
// line wraps.
void Box_LoadFormats(ViewState& view, bool wrap = true);
// A line from 0 to the count, or a StyleSlot. Any other number gives the title's.
const BoxFormat& Box_GetFormat(const ViewState& view, int index);

// One size for all texts, the title's 3 points more; 0 gives each its own again. The view keeps it as
// forced_font_size.
void Box_SetFontSize(ViewState& view, int points);
int Box_FontSizeFor(int index, int own_points, int points);

LinePen Box_GetLinePen(const ViewState& view);
bool Box_IsTreeGroup(int view_type);  // whose boxes differ by sex
bool Box_IsPictureLine(FIELDCODE code);
bool Box_HasColumns(const ViewState& view);
bool Box_ShowsAddress(const ViewState& view);
void Box_ResetPictureLines(ViewState& view);  // forgets the measured sizes

// Remedies for a chart that is too large. Each changes the view's style within the pending action, and
// answers false when `minimum` is reached.
bool Box_ReduceGenerations(ViewState& view, int& generations, int minimum);
bool Box_DropLastLine(ViewState& view, int minimum);
// The boxes go without that line until the next load; the style keeps it.
void Box_ForgetLine(ViewState& view, int line);
