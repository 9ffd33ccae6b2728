// The look of the scrapbook: a page of an album, its title, and the cells on it.

#include "model/names/record_names.h"
#include "model/people/marriage.h"
#include "pictures/objects/open_objects.h"
#include "pictures/store/object_draw.h"
#include "platform/ui/drawing/bitmap.h"
#include "scrapbook/page/scrapbook_state.h"
#include "storage/file/switches.h"
#include "texts/labels.h"
#include "texts/scrapbook.h"

namespace {

// PaintCell and Scrap_PreloadOne share this, so a picture is prepared on the same terms as it is
// drawn later.
constexpr int kPictureFit = FitNotLarger | FitInPixels;
constexpr int kLeaf = 25, kHeadLine = 22, kFootLine = 17;

// Reads the settings anew at each call. The height is negated because Windows takes a negative
// font height as that of the characters, without the internal leading.
Font CaptionFont() {
    const std::string section = Db_IniSection();
    return Font32_Create(
        {.height = -Ini_GetFontSize(section, Label(Name::CaptionHeightKey), 13),
         .weight = Ini_GetInt(section, Label(Name::CaptionWeightKey), 400),
         .face = Ini_GetString(section, Label(Name::CaptionFontKey), ToUtf16(Label(Name::UsualFace)))});
}

// A rule from margin to margin between two leaves, with a text in its middle.
void PaintRule(Device device, const Rect& sheet, int y, const std::u16string& text, const char* left_leaf,
               const char* right_leaf) {
    const int left = ScrapSideMargin, right = sheet.right - ScrapSideMargin;
    const Rect leaf{0, y - kLeaf / 2, kLeaf, y - kLeaf / 2 + kLeaf};
    Bitmap_Paint(device, leaf.moved(left - kLeaf - 8, 0), *Bitmap_Load(left_leaf));
    Bitmap_Paint(device, leaf.moved(right + 8, 0), *Bitmap_Load(right_leaf));
    // An empty text leaves no gap, so the two halves of the rule meet in the middle.
    const int gap = text.empty() ? 0 : G32_GetTextExtentPoint(device, text).cx + 24;
    // From 75 to 935 with a text 200 wide the gap is 224, and each half is (860 - 224 + 1) / 2 =
    // 318 long. The added 1 lets the halves overlap by a pixel at an odd width instead of leaving
    // a hole. A text that is too long still leaves stubs of 5.
    const int length = std::max(5, (right - left - gap + 1) / 2);
    G32_FillRect(device, {left, y, left + length, y + 1}, Brush(ColorGrey));
    G32_FillRect(device, {right - length, y, right, y + 1}, Brush(ColorGrey));
    Rect place{left + 10, y - 15, right - 10, y + 15};
    DrawText(device, text, place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void PaintSheet(const ScrapState& page, Device device) {
    const Rect client = Window_ClientRect(page.window);
    G32_FillRect(device, client, Brush(ColorFace));
    Rect sheet = client;
    for (int below = 3; below >= 0; --below) {  // the pages under this one show their edges
        // Painted from the lowest page up, each one 4 pixels narrower and starting 3 higher than
        // the one before. The left and bottom borders lie just outside the window. After the loop,
        // sheet is the top page, whose right edge is ScrapEdgeWidth from the window's, and the
        // rules below are measured from it.
        sheet = {-1, 3 * below - 1, client.right - ScrapEdgeWidth + 4 * below, client.bottom + 1};
        G32_FillRect(device, sheet, Brush(ColorWhite));
        G32_FrameRect(device, sheet, Brush(ColorGrey));
    }
    LogFont title = Font32_GetLogFont(CaptionFont());
    // The title follows the caption's font: a height of -13 becomes -17.
    title.height = title.height * 4 / 3;
    title.weight = 700;
    DC32_SelectFont(device, Font32_Create(title));
    DC_SetTextColor(device, Color(ColorBlack));
    PaintRule(device, sheet, kHeadLine, Scrap_GetTitle(page), "VKWBmpScrapLeafTL", "VKWBmpScrapLeafTR");
    DC32_SelectFont(device, CaptionFont());
    // The free cell counts too, so 12 items at 12 a page make 2 pages, the second with the free
    // cell alone.
    const long long size = page.grid.PageSize(), pages = page.Count() / size + 1;
    PaintRule(device, sheet, client.bottom - kFootLine,
              pages > 1 ? Text_Format(String_Load(Text::PageNumber), {page.selected / size + 1, pages}) : u"",
              "VKWBmpScrapLeafBL", "VKWBmpScrapLeafBR");
}

void PaintCaption(Device device, Rect place, int cell, const std::u16string& caption) {
    const std::u16string number = ToUtf16(std::to_string(cell + 1) + '.');
    const int line = DC_GetTextMetrics(device).height;
    // A caption's place is 36 high, so lines of 16 give room for two, 32 pixels. At least one line
    // is kept even if the font is taller than the place.
    place.bottom = place.top + std::max(1, place.height() / line) * line;  // no half lines
    DC_ExtTextOut(device, place.left, place.top, 0, nullptr, number);
    // The text starts right of the number, and its further lines are indented by as much, since
    // the whole rectangle moves.
    place.left += G32_GetTextExtentPoint(device, number).cx + 4;
    DrawText(device, caption, place, DT_WORDBREAK | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void PaintOpenMark(Device device, const Rect& room) {
    Rect band{room.left, room.top, room.right, room.top + DC_GetTextMetrics(device).height + 6};
    G32_FillRect(device, band, Brush_FromSysColor(COLOR_HIGHLIGHT));
    // This colour stays set in the device; PaintCell sets its own again before the next caption.
    DC_SetTextColor(device, GetSysColor(COLOR_HIGHLIGHTTEXT));
    DrawText(device, String_Load(Text::Open), band, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}

// Loaded once for all cells: each is a drawing that must be read and rendered.
struct MoreAboutButtons {
    BitmapRef full = Bitmap_Load("VKWBmpMoreAboutFull"), empty = Bitmap_Load("VKWBmpMoreAboutEmpty");
};

void PaintCell(const ScrapState& page, Device device, int cell, const MoreAboutButtons& buttons) {
    const FamilyFile& file = page.file();
    const RecordNo item = page.At(cell);
    const Rect place = page.grid.PlaceOf(cell), room = ScrapCell_Picture(place);
    // The highlight is 3 pixels larger on each side, and the cell's own face is painted over it
    // next, so what remains is a border. That is why a selected cell gets no grey frame below.
    if (cell == page.selected) G32_FillRect(device, place.grown(3, 3), Brush_FromSysColor(COLOR_HIGHLIGHT));
    // Behind the free cell there is just an outline. The free cell itself, with number Count(),
    // goes on and is painted with its number and an empty caption.
    if (cell > page.Count()) return G32_FrameRect(device, place, Brush(ColorFace));
    G32_FillRect(device, place, Brush(ColorFace));
    if (cell != page.selected) G32_FrameRect(device, place, Brush(ColorGrey));
    G32_FillRect(device, room, Brush(ColorWhite));
    Obj_Draw(Gfx_BeginRender(device, device), file, item, room, kPictureFit);
    DC_SetTextColor(device, Color(ColorButtonText));
    PaintCaption(device, ScrapCell_Caption(place), cell,
                 item ? Attch_GetText(file, item, ATTCH_CAPTION) : u"");
    Bitmap_Paint(device, ScrapCell_Button(place),
                 item && Attch_HasMoreAbout(file, item) ? *buttons.full : *buttons.empty);
    if (Ole_IsOpen(file, item)) PaintOpenMark(device, room);
}

}  // namespace

// Serves both the rule at the head of the page and the status bar. Without an owner it is empty,
// and the rule then runs through unbroken.
std::u16string Scrap_GetTitle(const ScrapState& page) {
    const FamilyFile& file = page.file();
    const RecordNo owner = page.owner.number;
    if (!owner) return {};
    if (!page.owner.marriage)
        return Text_Format(String_Load(Text::ScrapbookOfPerson), {Rec_IndName(file, owner, NameFull)});
    return Text_Format(
        String_Load(Mrg_IsPartnership(file, owner) ? Text::ScrapbookOfPartners : Text::ScrapbookOfMarriage),
        {Rec_CoupleName(file, owner, 0, {.placeholder = true})});
}

void Scrap_Paint(const ScrapState& page) {
    const PaintDevice device(page.window);
    if (!Paint_Allowed() || !page.file().storage) return;
    // Texts are drawn over fills that are already there, and must not bring a background box of
    // their own.
    DC_SetBkMode(device, TRANSPARENT);
    PaintSheet(page, device);
    const MoreAboutButtons buttons;
    for (int cell = page.First(); cell < page.First() + page.grid.PageSize(); ++cell)
        PaintCell(page, device, cell, buttons);
}

bool Scrap_PreloadOne(const ScrapState& page, int step) {
    const int size = page.grid.PageSize();
    // Steps 0 to size - 1 are the next page, and the following size steps the previous one. With
    // 12 a page and cell 24 first, step 0 is cell 36, step 12 is cell 12 and step 23 is cell 23.
    const int cell = step < size ? page.First() + size + step : page.First() - 2 * size + step;
    // On the first page the steps for the previous page give negative cells, which ends the work
    // early. A step behind the last item does not end it, as At() gives 0 there and the previous
    // page is still to come.
    if (step >= 2 * size || cell < 0 || !page.app.file || !page.file().storage) return false;
    const ScreenDevice device(page.window);
    // PlaceOf takes the cell's place on its own page, so the rectangle is the one in which the
    // picture will be drawn once that page is shown.
    Obj_Preload(Gfx_BeginRender(device, device), page.file(), page.At(cell),
                ScrapCell_Picture(page.grid.PlaceOf(cell)), kPictureFit);
    return true;
}
