/*
 * Reserves room for a page's header and footer and draws them. Box_ReserveBands must come first:
 * it sets the heights that Box_UsablePageHeight subtracts, and the book flags that the painters
 * test. A book's bands take their text from the view services, other views print a page number and
 * a date in the footer. Both ways end in DrawBand, which lays out one line in the shared text
 * block and draws it at once.
 */
#include "boxes/page_bands.h"

#include <algorithm>
#include <ctime>

#include "boxes/box_border.h"
#include "platform/base/dates/date.h"
#include "platform/base/dates/time_text.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "viewkit/drawing/text_wrap.h"
#include "viewkit/printing/print_batch.h"
#include "viewkit/view/view_services.h"

namespace {

// Gaps between band and content. The header's is added below its line; the footer's lies above,
// which is why the footer painters start at kAboveFooter and not at 0.
constexpr int kBelowHeader = 480, kAboveFooter = 240;
enum PrintDateFlags { PrintsTime = 1, PrintsDate = 2 };

std::u16string DateAndTime(const ViewState& view) {
    const std::uint32_t flags = view.Setting(Opt::PrintDate);
    std::u16string text = flags & PrintsDate ? DateToString(view.owner->file.get(), DateSystem()) : u"";
    if (!(flags & PrintsTime)) return text;
    // The two blanks stand only between a date and a time. The time is that of the drawing, so
    // pages drawn later may show a later one.
    return (text.empty() ? text : text + u"  ") + TimeText_FormatTime(std::time(nullptr));
}

int LineHeight(const ViewState& view, int format) {
    // Without a measuring device a band gets its gap and no line height.
    if (!view.measuring) return 0;
    const RenderContext context = Gfx_BeginRender(view);
    Gfx_SelectMeasureFont(context, Box_GetFormat(view, format).font);
    return TextWrap_LineHeight(context);
}

// One line across the page. Of a text that is too long the end is cut, but not `tail`, with which it ends.
void DrawBand(const ViewState& view, int top, const TextItem& text, std::u16string_view tail = {}) {
    const RenderContext context = Gfx_BeginRender(view);
    const int width = view.paged && view.content.cx > 0 ? view.content.cx : view.page_metrics.printable.cx;
    BoxShape shape = BoxShape_Sized({}, {width, 0});
    TextBlock& block = TextBlock_Get();
    const auto lay_out = [&](const TextItem& item) {
        TextBlock_Reset(block);
        TextBlock_AddText(context, shape, block, item, {.flags = TextOnce | GrowHeight | MarkOverflow});
    };
    lay_out(text);
    if (block.overflow) {
        Gfx_SelectMeasureFont(context, text.font);
        const int room = shape.text_width - TextBlock_MeasureItem(context, {tail, text.font}).cx;
        const std::u16string cut =
            TextWrap_EndInEllipsis(context, text.text.substr(0, text.text.size() - tail.size()), room)
                .append(tail);
        TextItem shorter = text;
        shorter.text = cut;
        // Resets the block, so the shortened line replaces the one that overflowed.
        lay_out(shorter);
    }
    TextBlock_Draw(context, block, shape, {0, top});
}

// A long title leaves the page number alone.
void DrawBookBand(const ViewState& view, int top, int format, bool footer) {
    // The blank in front keeps page 12 from matching a title that ends in 112. If the text doesn't
    // end with the number, the tail is empty and the end is cut like any other.
    const std::u16string text = View_Services().book_page_text(view, footer),
                         number = u' ' + Box_PageNumberText(view, view.page);
    DrawBand(view, top, Box_GetFormat(view, format).Item(text),
             text.ends_with(number) ? std::u16string_view(number) : std::u16string_view());
}

}  // namespace

void Box_ReserveBands(ViewState& view) {
    int header = view.header ? kBelowHeader : 0, footer = 0;
    if (view.book_item) {
        // A band needs both the flag of the book item and the setting in the book's style.
        const auto has = [&](BookItemFlag flag, StyleKey kind) {
            return (view.Setting(Opt::ItemFlags) & flag) &&
                   Style_GetValue(*view.owner->file, view.book_style, kind);
        };
        view.book_header = has(ItemHasHeader, Opt::Header);
        view.book_footer = has(ItemHasFooter, Opt::Footer);
        header = view.book_header ? LineHeight(view, SlotBookHeader) + kBelowHeader : 0;
        footer = view.book_footer ? LineHeight(view, SlotBookFooter) + kAboveFooter : 0;
    } else if (view.footer) {
        if (Print_NumbersPages(view)) footer = LineHeight(view, SlotPageNumber) + kAboveFooter;
        // Date and number share one line, so the taller counts: line heights of 200 and 300
        // reserve 540, not the sum.
        if (view.Setting(Opt::PrintDate))
            footer = std::max(footer, LineHeight(view, SlotDateAndTime) + kAboveFooter);
    }
    // On paper too small for them they overlap the content.
    const bool room = header + footer < view.page_metrics.printable.cy;
    view.header_height = room ? header : 0;
    view.footer_height = room ? footer : 0;
    // Must follow the two heights, from which Box_UsablePageHeight works it out.
    view.footer_offset = Box_UsablePageHeight(view);
}

std::u16string Box_PageNumberText(const ViewState& view, int page) {
    if (view.book_item && View_Services().book_page_number)
        return View_Services().book_page_number(view, page);
    // With 10 pages before, a first page of 1 and page 3 of this view, it is 10 + 1 + 3 - 1 = 13.
    return ToUtf16(std::to_string(view.pages_before + Box_Look(view).first_page + page - 1));
}

void Box_PaintHeader(ViewState& view) {
    if (!view.book_item || !view.book_header) return;
    DrawBookBand(view, 0, SlotBookHeader, false);
}

void Box_PaintFooter(ViewState& view) {
    if (view.book_item) {
        if (view.book_footer) DrawBookBand(view, kAboveFooter, SlotBookFooter, true);
        return;
    }
    const BoxFormat& number = Box_GetFormat(view, SlotPageNumber);
    const bool numbered = Print_NumbersPages(view);
    // Number and date are drawn on the same line, so the sides they take must differ.
    if (numbered) DrawBand(view, kAboveFooter, number.Item(Box_PageNumberText(view, view.page)));
    // At the right, unless the number stands there.
    const bool right_taken = numbered && number.alignment == TextAlignment::Right;
    DrawBand(view, kAboveFooter,
             Box_GetFormat(view, SlotDateAndTime)
                 .Item(DateAndTime(view), right_taken ? TextAlignment::Left : TextAlignment::Right));
}
