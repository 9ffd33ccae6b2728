/*
 * Turns the stored style of a view into the ChartLook that layout and painting read. A load first
 * drops dead facts from the style, then reads the lines, picks the one for the printed number, and
 * fills the shared texts and chart settings. Fonts come after these, because they are set on the
 * lines and shared formats just made; the page bands come last. Of the remedies at the end,
 * dropping a line changes style and loaded look together, so that line numbers still agree.
 */
#include "boxes/box_formats.h"

#include <algorithm>

#include "boxes/page_bands.h"
#include "model/fields/fields.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "viewkit/drawing/font_cache.h"

namespace {

// Stored widths count from 0, so a pen is n + 1 steps wide: 0 gives 24, 2 gives 72, and 99 or more
// gives 2400.
constexpr int kLineWidthStep = 24;

// The keys of one line, or of the whole view.
struct Keys {
    const FamilyFile& file;
    RecordNo style;
    StyleKey line = 0;

    // The index is or-ed into the key, which works only while keys leave clear the low bits that
    // an index uses: the last shared format, 2031 + 16 = 2047, takes eleven. Index 0 reads the
    // whole view's value.
    std::uint32_t Value(StyleKey key) const { return Style_GetValue(file, style, key | line); }
    int Number(StyleKey key) const { return static_cast<int>(Value(key) & 0xFFFF); }
    bool Flag(StyleKey key) const { return Value(key) & 1; }
    std::u16string Text(StyleKey key) const { return Style_GetString(file, style, key | line); }
    // What no paper has comes from a damaged file.
    int Length(StyleKey key) const {
        // Rounds to the nearest unit. Zero, negative, huge and NaN values fail the range test and
        // give 0, which callers must expect: LoadPicture then falls back to ViewInch.
        const double inches = Style_GetFloat(file, style, key | line);
        return inches > 0 && inches < 1000 ? static_cast<int>(inches * ViewInch + 0.5) : 0;
    }
};

// A book's headers and footers look the same in all its items.
Keys KeysOf(const ViewState& view, int index) {
    const bool of_book = view.book_item && (index == SlotBookHeader || index == SlotBookFooter);
    return {*view.owner->file, of_book ? view.book_style : view.style, static_cast<StyleKey>(index)};
}

// Alignment 2 is centred, 1 is right, and any other number falls to left. The font stays null
// until LoadFonts runs.
BoxFormat LoadText(const Keys& keys, FIELDCODE code) {
    const std::uint32_t alignment = keys.Value(Opt::Alignment);
    BoxFormat format;
    format.code = code;
    format.color = keys.Value(Opt::Color);
    format.alignment = alignment == 2   ? TextAlignment::Centered
                       : alignment == 1 ? TextAlignment::Right
                                        : TextAlignment::Left;
    return format;
}

NameLineFormat LoadName(const Keys& keys, bool labels) {
    NameLineFormat name{.style = keys.Number(Opt::NameFormat),
                        .ancestor_number = keys.Flag(Opt::StandardNumber),
                        .reference_number = keys.Flag(Opt::ReferenceNumber),
                        .married = keys.Flag(Opt::MarriedNames),
                        .title = keys.Flag(Opt::NameTitle),
                        .aka = keys.Flag(Opt::UseAka),
                        .aka_within = keys.Number(Opt::AkaPlace) != 0};
    if (labels) name.item = Style_GetItemOptions(keys.file, keys.style, Opt::NameOptions | keys.line);
    return name;
}

PictureFormat LoadPicture(const Keys& keys, bool own_height) {
    constexpr int own_picture = 5;
    const int height = own_height ? keys.Length(Opt::PictureWidth) : 0;
    const int when_missing = keys.Number(Opt::PictureMissing);
    return {.height = height > 0 ? height : ViewInch,
            .caption = keys.Flag(Opt::PictureCaption),
            .date = keys.Flag(Opt::PictureDate),
            .choice = keys.Number(Opt::PictureChoice),
            .when_missing = when_missing,
            .object_type = keys.Number(Opt::PictureType),
            .category = keys.Text(Opt::PictureCategory),
            .stand_in = when_missing == own_picture ? keys.Value(Opt::MissingPicture) : 0};
}

BoxFormat LoadLine(const ViewState& view, int line, FIELDCODE code, bool wrap) {
    const Keys keys = KeysOf(view, line);
    BoxFormat format = LoadText(keys, code);
    const int column = keys.Number(Opt::PictureColumn);
    // The column later indexes a three-element array without a check, so a number above 2 goes to
    // the main column.
    format.column = column <= 2 ? column : 0;
    // Captions wrap below their pictures, but for labels, which can't grow.
    const bool caption_wraps = Box_IsPictureLine(code) && view.type != LabelsView;
    format.wrap = wrap && (caption_wraps || keys.Value(Opt::WordWrap));
    format.all_occurrences = keys.Flag(Opt::AllOccurrences);
    format.first_number = keys.Value(Opt::FirstNumber);

    const FieldType type = Field_GetType(code);
    // Date lines keep their caption switches inside date_flags instead of the label keys. Either
    // bit turns the caption on: 0x100 alone gives a short caption, 0x80 alone one that isn't
    // short.
    if (type == FieldType::Date) {
        format.date_flags = keys.Value(Opt::DateFlags) & 0xFFFF;
        format.short_caption = format.date_flags & DateLineShortCaption;
        format.caption = format.date_flags & (DateLineShortCaption | DateLineCaption);
    } else {
        format.caption = keys.Flag(Opt::Label);
        format.short_caption = keys.Value(Opt::ShortLabel) == 1;
        format.sources = keys.Flag(Opt::Sources);
    }
    // Emptiness is shown only when the line has a caption and the style asks for empty labels;
    // without a caption there would be nothing to show.
    format.omit_empty = !(format.caption && keys.Value(Opt::EmptyLabels));

    if (type == FieldType::Name) format.name = LoadName(keys, view.type == LabelsView);
    if (code == RPT_CUSTOMFLD) format.custom_text = keys.Text(Opt::CustomText);
    if (Box_IsPictureLine(code))
        format.picture = LoadPicture(keys, !view.unsupported.contains(CommandMaximumWidths));
    return format;
}

// The custom report loses the columns of facts whose label was deleted.
void DropUndefinedFacts(const ViewState& view) {
    FamilyFile& file = *view.owner->file;
    if (view.style_index != PermList || file.IsReadOnly()) return;
    const std::vector<std::uint32_t> codes = Style_EnumValues(file, view.style);
    for (auto line = static_cast<unsigned>(codes.size()); line > 0; --line) {
        const auto code = static_cast<FIELDCODE>(codes[line - 1]);
        if (Field_IsCustomFact(code) && !Field_IsFactDefined(file, code))
            Style_RemoveSubIndex(file, view.style, line);
    }
}

// The last name line, or else the first line with a text.
int NumberLine(const ChartLook& look) {
    // Each name replaces what was found, while another text counts only if nothing was found yet:
    // over picture, date, name, note, name the value goes 0, 2, 3, 3, 5. With rules and pictures
    // alone it stays 0.
    int found = 0;
    for (int n = 1; n <= look.line_count(); ++n) {
        const FIELDCODE code = look.lines[n].code;
        if (code == IND_NAME || (!found && code != RPT_LINE && !Box_IsPictureLine(code))) found = n;
    }
    return found;
}

void LoadChartSettings(const ViewState& view, ChartLook& look) {
    const Keys keys = KeysOf(view, 0);
    const auto design = [&](StyleKey style, StyleKey frame, StyleKey fill, StyleKey shadow) {
        return BoxDesign{keys.Number(style), keys.Value(frame), keys.Value(fill), keys.Value(shadow)};
    };
    if (Box_IsTreeGroup(view.type)) {
        look.male = design(Opt::MaleBox, Opt::MaleFrame, Opt::MaleFill, Opt::MaleShadow);
        look.female = design(Opt::FemaleBox, Opt::FemaleFrame, Opt::FemaleFill, Opt::FemaleShadow);
        look.unknown = design(Opt::UnknownBox, Opt::UnknownFrame, Opt::UnknownFill, Opt::UnknownShadow);
    } else {
        look.male = look.female = look.unknown =
            design(Opt::BoxStyle, Opt::LineColor, Opt::BoxFill, Opt::BoxShadow);
    }
    constexpr int thickest = 99;
    look.pen = {(std::min(keys.Number(Opt::LineWidth), thickest) + 1) * kLineWidthStep, PS_SOLID,
                keys.Value(Opt::LineColor)};
    look.box_width = keys.Length(Opt::BoxWidth);
    // Clamped while still unsigned: a stored value above the int range becomes 99999 instead of
    // turning negative, and 0 becomes 1.
    look.first_page =
        static_cast<int>(std::clamp<std::uint32_t>(keys.Value(Opt::FirstPage), 1, BoxLastFirstPage));
    look.date_format = DBPrefsGetDateFormat(&keys.file);
    look.color_generations = keys.Value(Opt::ColorGenerations);
    look.footnote_box = keys.Value(Opt::FootnoteBox);
    look.page_border = keys.Number(Opt::PageBorder);
    look.page_border_color = keys.Value(Opt::PageBorderColor);
    look.background = keys.Value(Opt::Background);
}

// Starts from the style's own sizes each time, not from the fonts in use, so calls with 10, 12 and
// then 0 end at the original sizes.
void LoadFonts(ViewState& view, int points) {
    ChartLook& look = Box_Look(view);
    const auto font = [&](int index) {
        const Keys keys = KeysOf(view, index);
        LogFont wanted = Style_GetFont(keys.file, keys.style, Opt::Font | keys.line);
        wanted.height = Box_FontSizeFor(index, wanted.height, points);
        return FontCache_Intern(wanted);
    };
    for (int n = 0; n <= look.line_count(); ++n) look.lines[n].font = font(n);
    for (int i = 0; i < SharedFormats; ++i) look.shared[i].font = font(FirstSharedFormat + i);
    view.forced_font_size = points;
}

// A remedy joins the change that made it necessary.
FamilyFile& FileForRemedy(const ViewState& view) {
    FamilyFile& file = *view.owner->file;
    if (Cache_GetUndoState(file) != UndoChanged) Undo_BeginAction(file, 0);
    return file;
}

}  // namespace

// Creates the look on first use, even through a const view. The reference is writable because
// measuring notes line counts and picture sizes in it.
ChartLook& Box_Look(const ViewState& view) {
    if (!view.look) view.look = std::make_shared<ChartLook>();
    return *view.look;
}

void Box_LoadFormats(ViewState& view, bool wrap) {
    if (!view.owner->file) return;
    ChartLook& look = Box_Look(view);
    DropUndefinedFacts(view);
    look.lines = {LoadText(KeysOf(view, 0), FIELDCODE_NONE)};
    // line_count() + 1 is the number of the line about to be added, because element 0 is the
    // view's own format. Codes beyond the hundredth line are ignored.
    for (const std::uint32_t code : Style_EnumValues(*view.owner->file, view.style))
        if (look.line_count() < BoxMostLines)
            look.lines.push_back(LoadLine(view, look.line_count() + 1, static_cast<FIELDCODE>(code), wrap));
    look.number_line = NumberLine(look);
    for (int i = 0; i < SharedFormats; ++i)
        look.shared[i] = LoadText(KeysOf(view, FirstSharedFormat + i), FirstSharedFormat + i);
    LoadChartSettings(view, look);
    LoadFonts(view, 0);
    Box_ReserveBands(view);
}

// 2031 maps to shared[0] and 2047 to shared[16]; with 8 lines, 9 is neither a line nor a slot and
// gets shared[16] too. Don't keep the reference across a load or the removal of a line.
const BoxFormat& Box_GetFormat(const ViewState& view, int index) {
    const ChartLook& look = Box_Look(view);
    if (index >= 0 && index <= look.line_count()) return look.lines[index];
    const int shared = index - FirstSharedFormat;
    return shared >= 0 && shared < SharedFormats ? look.shared[shared] : look.shared.back();
}

void Box_SetFontSize(ViewState& view, int points) {
    if (view.owner->file) LoadFonts(view, points);
}

// With 10 points the title gets 13 and other texts 10; with 0 `own_points` comes back unchanged,
// for the title too.
int Box_FontSizeFor(int index, int own_points, int points) {
    return points == 0 ? own_points : index == SlotTitle ? points + 3 : points;
}

LinePen Box_GetLinePen(const ViewState& view) { return Box_Look(view).pen; }

bool Box_IsTreeGroup(int view_type) {
    constexpr int trees[] = {AncestorTree,  DescendantTree, AncestorFan,  DescendantFan, HourglassFan,
                             HourglassTree, TimelineView,   VerticalTree, AllInOneTree};
    return std::ranges::find(trees, view_type) != std::end(trees);
}

bool Box_IsPictureLine(FIELDCODE code) {
    return code == IND_PHOTO_OBJ || code == MRG_PHOTO_OBJ || code == FGS_FGS_PAGE || code == FGS_FGS_OBJ_PAGE;
}

bool Box_HasColumns(const ViewState& view) {
    return std::ranges::any_of(Box_Look(view).lines, [](const BoxFormat& line) { return line.column != 0; });
}

bool Box_ShowsAddress(const ViewState& view) {
    return std::ranges::any_of(Box_Look(view).lines, [](const BoxFormat& line) {
        return Field_IsAddress(line.code) && line.code != IND_PHONE;
    });
}

void Box_ResetPictureLines(ViewState& view) {
    for (BoxFormat& line : Box_Look(view).lines) line.picture.measured = {};
}

// Lowers the stored number and the caller's together, so a caller can repeat it until false: from
// 5 with minimum 3 it gives 4, then 3, then refuses and changes nothing.
bool Box_ReduceGenerations(ViewState& view, int& generations, int minimum) {
    if (generations <= minimum) return false;
    Style_SetValue(FileForRemedy(view), view.style, Opt::Generations, --generations);
    return true;
}

// A negative minimum counts as 0, so the view's own format in element 0 is never erased. Style and
// look must lose the same number, so both calls come before the count changes.
bool Box_DropLastLine(ViewState& view, int minimum) {
    ChartLook& look = Box_Look(view);
    if (look.line_count() <= std::max(minimum, 0)) return false;
    Style_RemoveSubIndex(FileForRemedy(view), view.style, look.line_count());
    Box_ForgetLine(view, look.line_count());
    return true;
}

// `line` must lie between 1 and the count. Later lines move down by one: with 3 of 5 gone the
// former 4 is now 3, which is why the number line is sought again.
void Box_ForgetLine(ViewState& view, int line) {
    ChartLook& look = Box_Look(view);
    look.lines.erase(look.lines.begin() + line);
    look.number_line = NumberLine(look);
}
