/*
 * Chooses the words of a title, places them with the page border round a chart, and lays out the
 * footnote. The page title functions that measure and those that draw take their words from
 * Box_GetTitleText and their frame from FrameOf, so that they agree on the room. Footnote and
 * index title go through the shared TextBlock_Get(), so drawing has to follow its own layout with
 * no other text laid out between. Without a file the title is empty, but a footnote needs one
 * unless the look brings its own.
 */
#include "boxes/chart_title.h"

#include <algorithm>

#include "boxes/label_boxes.h"
#include "boxes/page_background.h"
#include "boxes/page_bands.h"
#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "storage/books/books.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "texts/boxes.h"
#include "texts/shared.h"
#include "viewkit/drawing/font_cache.h"

namespace {

// Of a chart or report.
constexpr int TitleText(int view_type) { return Text::FirstChartTitle + view_type - AncestorTree; }

bool IsOneOf(int type, std::initializer_list<int> types) {
    return std::ranges::find(types, type) != types.end();
}

// True for the descendant views whose style leaves AllDescendants off; title and status text both
// branch on it.
bool ShowsDirectLine(const FamilyFile& file, RecordNo style, int type) {
    return IsOneOf(type, {DescendantTree, OutlineTree, DescendantFan}) &&
           !Style_GetValue(file, style, Opt::AllDescendants);
}

// Record 0 gives an empty name, which callers may format into a title as it is.
std::u16string NameOf(const ViewState& view, RecordNo individual) {
    return individual ? Rec_IndName(*view.owner->file, individual, Name_DefaultTitleFormat())
                      : std::u16string();
}

// The order matters: the automatic setting overrules everything, and a view about nobody is
// accepted before any record is compared. A view rooted in a family compares its marriage, others
// their individual, so the title lapses when another one becomes current.
bool OwnTitleApplies(const ViewState& view) {
    if (view.Setting(Opt::AutomaticTitle)) return false;
    if (Box_IsAboutNobody(view)) return true;
    if (view.family_rooted) return view.Setting(Opt::TitleFamily) == view.primary_marriage;
    return view.Setting(Opt::TitleIndividual) == view.primary_individual;
}

TitleFrame FrameOf(const ViewState& view, const std::u16string& title) {
    const ChartLook& look = Box_Look(view);
    return {look.page_border, look.page_border_color, TitleMargin,
            Box_GetFormat(view, SlotTitle).Item(title)};
}

// CR, CR LF, LF and the soft break CR CR LF each end one line.
std::vector<std::u16string_view> LinesOf(std::u16string_view text) {
    // The lines are views into `text`, which must outlive them. "A", LF, LF, "B" gives three lines
    // with an empty one in the middle; a break at the very end adds no line.
    std::vector<std::u16string_view> lines;
    while (!text.empty()) {
        lines.push_back(text.substr(0, text.find_first_of(u"\r\n")));
        text.remove_prefix(lines.back().size());
        // Takes off at most one of each in this order, so CR CR LF goes as a whole, while of two
        // LFs the second stays and makes an empty line.
        for (const char16_t end : {u'\r', u'\r', u'\n'})
            if (text.starts_with(end)) text.remove_prefix(1);
    }
    return lines;
}

// Leaves the footnote in the shared block and answers whether there is one. A look with its own
// footnote function replaces the style's text; its last argument is true when the height is fixed,
// that is without GrowHeight.
bool LayOutFootnote(const ViewState& view, const RenderContext& context, BoxShape& shape, int flags) {
    TextBlock& block = TextBlock_Get();
    TextBlock_Reset(block);
    if (const auto& own = Box_Look(view).footnote) return own(context, shape, block, !(flags & GrowHeight));
    const std::u16string text = Style_GetString(*view.owner->file, view.style, Opt::Footnote);
    for (const std::u16string_view line : LinesOf(text))
        TextBlock_AddText(context, shape, block, Box_GetFormat(view, SlotFootnote).Item(line),
                          line.empty() ? TextLayout{1, flags} : TextLayout{TextBlockLines, flags | TextOnce});
    return !text.empty();
}

}  // namespace

// ---- the words ----

bool Box_IsAboutNobody(const ViewState& view) {
    return IsOneOf(view.style_index, {PermList, PermArchiveIndex, PermBookIndex, PermBookContents,
                                      PermKinseekerReport, PermMap, PermResearchJournal});
}

// The first match wins: direct line, then LDS sheet, then the permanent style, and last the view
// type. So a style such as PermHourglass gets the hourglass title whatever the view's type is.
int Box_AutoTitleStringId(const FamilyFile& file, RecordNo style, int view_type, int style_index) {
    if (ShowsDirectLine(file, style, view_type))
        return view_type == DescendantTree ? Text::DirectLineTitle
               : view_type == OutlineTree  ? Text::DirectOutlineTitle
                                           : Text::DirectFanTitle;
    if (view_type == GroupSheet && DBPrefsIsLdsLayout(&file)) return Text::LdsSheetTitle;
    switch (style_index) {
        case PermRegister:
        case PermNgs:
        case PermFanDescendant: return TitleText(DescendantTree);
        case PermAhnentafel:
        case PermVerticalTree:
        case PermFanAncestor: return TitleText(AncestorTree);
        case PermDocumentedEvents: return TitleText(DocumentedEventsReport);
        case PermBibliography: return TitleText(BibliographyReport);
        case PermFanBoth:
        case PermHourglass: return TitleText(HourglassTree);
    }
    // Works by offset, so the title texts must stand in the same order as the view types, starting
    // at AncestorTree.
    return TitleText(view_type);
}

// Falls back step by step: both partners named, then the one who is known, then the bare word.
// Friends and partners get another word than a family; without a marriage it is the family word.
std::u16string Box_GetCoupleTitle(const ViewState& view) {
    const FamilyFile& file = *view.owner->file;
    const RecordNo marriage = view.primary_marriage;
    if (!marriage) return String_Load(Text::FamilyWord);
    const bool unwed = IsOneOf(Mrg_GetKind(file, marriage), {MarriageFriends, MarriagePartners});
    const std::u16string word = String_Load(unwed ? Text::FriendsWord : Text::FamilyWord);
    const RecordNo husband = Rec_GetHusband(file, marriage), wife = Rec_GetWife(file, marriage);
    if (husband && wife)
        return Text_Format(String_Load(Text::CoupleTitle), {word, NameOf(view, husband), NameOf(view, wife)});
    if (!husband && !wife) return word;
    return Text_Format(String_Load(Text::SingleParentTitle), {word, NameOf(view, husband ? husband : wife)});
}

std::u16string Box_GetAutoTitle(const ViewState& view) {
    if (view.type == ScrapbookTable && view.family_rooted) return Box_GetCoupleTitle(view);
    const int text = Box_AutoTitleStringId(*view.owner->file, view.style, view.type, view.style_index);
    return Text_Format(String_Load(text), {NameOf(view, view.primary_individual)});
}

std::u16string Box_GetWholeTitle(const ViewState& view) {
    if (!view.owner->file) return {};
    const StyleKey own = view.family_rooted ? Opt::FamilyTitle : Opt::Title;
    return OwnTitleApplies(view) ? Style_GetString(*view.owner->file, view.style, own)
                                 : Box_GetAutoTitle(view);
}

// The page number is added for the four tree types when they are paged over at least two pages
// down, and left out inside a book. Page 0 counts as 1, so three pages down give "1 of 3" there.
std::u16string Box_GetTitleText(const ViewState& view) {
    const std::u16string title = Box_GetWholeTitle(view);
    const bool tree = IsOneOf(view.type, {AncestorTree, DescendantTree, HourglassTree, VerticalTree});
    if (!view.owner->file || !tree || !view.paged || view.pages_down < 2 || view.book_item) return title;
    return Text_Sentence(String_Load(Text::ChartPageOfPages),
                         {title, std::max(view.page, 1), view.pages_down});
}

std::u16string Box_GetWindowTitleText(const ViewState& view) {
    const FamilyFile* file = view.owner->file.get();
    if (!file) return {};
    const bool blank_form = view.type == GroupSheet && !view.primary_individual;
    // These two show the title itself, since they have no person to name.
    if (view.type == MapView || blank_form) return Box_GetTitleText(view);
    std::u16string name;
    if (!IsOneOf(view.type, {BookIndexView, BookContentsView}))
        name = NameOf(view, view.primary_individual);
    else if (view.book)
        name = Book_GetTitle(*file, view.book);
    // The status texts too must follow the order of the view types, because the number is an
    // offset from AncestorTree.
    int text = Text::FirstViewStatus + view.type - AncestorTree;
    if (ShowsDirectLine(*file, view.style, view.type))
        text = view.type == DescendantTree ? Text::DirectTreeStatus
               : view.type == OutlineTree  ? Text::DirectOutlineStatus
                                           : Text::DirectFanStatus;
    return Text_Format(String_Load(text), {name});
}

// ---- title and border ----

PlacedFrame Box_MeasurePageTitle(const ViewState& view, const Rect& outer) {
    const std::u16string title = Box_GetTitleText(view);
    return BoxFrame_Place(Gfx_BeginRender(view), FrameOf(view, title), outer, false);
}

// The width of the printable page is handed over as a limit in a paged view; otherwise there is
// none.
PlacedFrame Box_MeasurePageTitle(const ViewState& view, Size content) {
    const std::u16string title = Box_GetTitleText(view);
    return BoxFrame_Place(Gfx_BeginRender(view), FrameOf(view, title), {}, content, false,
                          view.paged ? std::optional(view.page_metrics.printable.cx) : std::nullopt);
}

PlacedFrame Box_DrawPageTitle(const ViewState& view, const RenderContext& context, const Rect& outer,
                              bool with_title) {
    const std::u16string title = Box_GetTitleText(view);
    TitleFrame frame = FrameOf(view, title);
    // A title that is too long for the page is written smaller, down to half its size, before it is cut.
    const int room = BoxFrame_TitleRoom(context, frame, outer),
              width = TextBlock_MeasureItem(context, frame.title).cx;
    // Measured before the font shrinks. The content and outer rectangles returned below come from
    // here, so they match the title at its full size and don't depend on the shrinking.
    const PlacedFrame placed = BoxFrame_Place(context, frame, outer, false);
    if (room > 0 && width > room) {
        LogFont font = FontCache_GetLogFont(frame.title.font);
        // The height is negative in view units and is turned into whole points.
        const int points = MulDiv(-font.height, 72, ViewInch);
        // A 12 point title of width 400 in a room of 300 gets 12 * 300 / 400 = 9 points. The
        // division rounds down so that the text stays within the room, and half the size is
        // rounded up: 13 points stop at 7. The product is taken in 64 bits because it could
        // overflow an int.
        font.height = std::max(static_cast<int>(std::int64_t{points} * room / width), (points + 1) / 2);
        frame.title.font = FontCache_Intern(font);
    }
    const bool shown = with_title && !view.blank_boxes;
    // Without a border it would touch the edge of the background. The margin below it has room to spare.
    const ChartLook& look = Box_Look(view);
    // That is 200 units. The shift applies to the drawing alone; the content stays where it was
    // measured.
    const int lower = look.page_border == 0 && look.background != NO_COLOR ? TitleMargin / 3 : 0;
    return {BoxFrame_Place(context, frame, outer.moved(0, lower), true, shown).result, placed.content,
            placed.outer};
}

// The background has to come first, or it would cover border and title.
void Box_PaintPageTitle(const ViewState& view, const RenderContext& context, bool with_title) {
    Box_PaintBackground(view, context, Box_Look(view).page_border);
    Box_DrawPageTitle(view, context, Box_ContentRect(view), with_title);
}

// The size is the same on every page and with `draw` off, though the title is painted on the first
// page alone. Callers that want the space on page 1 only must see to that themselves.
Size Box_DrawIndexTitle(const ViewState& view, const RenderContext& context, bool draw) {
    const std::u16string title = Box_GetTitleText(view);
    // Before the content has a width, the printable page stands in for it.
    const int width = view.content.cx > 0 ? view.content.cx : view.page_metrics.printable.cx;
    BoxShape shape;
    Box_FitPlainText(context, shape, Box_GetFormat(view, SlotTitle).Item(title, TextAlignment::Centered),
                     width);
    if (draw && view.page <= 1)
        TextBlock_Draw(context, TextBlock_Get(), shape, {(width - shape.width) / 2, 0});
    return {width, shape.height};
}

// ---- footnote ----

BoxShape Box_InitFootnoteShape(const ViewState& view) {
    // Pen and frame setting come from the look; fill and shadow are those it has for `unknown`.
    const ChartLook& look = Box_Look(view);
    return Box_MakeShape(
        {look.footnote_box ? BoxSingle : BoxPlain, look.pen.color, look.unknown.fill, look.unknown.shadow},
        look.pen.width);
}

// The first pass lets the box grow both ways to find its natural width. If that is 7000 and
// `width` is 5000, a second pass fixes 5000 and lets the height alone grow from 0 as lines wrap. A
// narrower footnote keeps its own width.
std::optional<Size> Box_MeasureFootnote(const ViewState& view, const RenderContext& context, int width) {
    BoxShape shape = Box_InitFootnoteShape(view);
    if (!LayOutFootnote(view, context, shape, GrowHeight | GrowWidth)) return std::nullopt;
    if (width > 0 && shape.width > width) {
        shape = BoxShape_Sized(shape, {width, 0});
        LayOutFootnote(view, context, shape, GrowHeight | MarkOverflow);
    }
    return Size{shape.width, shape.height};
}

void Box_DrawFootnote(const ViewState& view, const RenderContext& context, const Rect& place) {
    // Neither side may grow here, so `place` should be as large as Box_MeasureFootnote answered.
    BoxShape shape = BoxShape_Sized(Box_InitFootnoteShape(view), {place.width(), place.height()});
    // Without a footnote not even the frame is drawn.
    if (!LayOutFootnote(view, context, shape, MarkOverflow)) return;
    BoxBorder_Draw(context, shape, {place.left, place.top});
    TextBlock_Draw(context, TextBlock_Get(), shape, {place.left, place.top});
}
