/*
 * Edits the font, alignment and colour that a style keeps for its texts, for several texts at
 * once. The controls show a value where the selected texts agree and a blank where they differ. A
 * change in a control is only marked as pending; Apply hands it to the selected texts, in a map by
 * slot, before the selection moves or OK closes the dialog. Store then writes the map to the file,
 * so Cancel leaves the file alone. The sample is a window class of its own, which has the dialog
 * object of its parent draw it from the controls.
 */
#include "viewkit/dialogs/text_format_dialog.h"

#include <algorithm>
#include <map>
#include <optional>

#include "model/fields/field_values.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "texts/viewkit.h"
#include "viewkit/controls/color_list.h"
#include "viewkit/dialogs/text_format_items.h"

namespace {

enum {
    FaceCombo = 1001,
    SizeCombo = 1002,
    StyleCombo = 1003,
    ColorCombo = 1004,
    AlignmentCombo = 1005,
    UnderlineCheck = 1009,
    SampleBox = 1010,
    TextList = 1011,
    SizeLabel = 1012,
    ColorLabel = 1013,
    AlignmentLabel = 1014,
};
constexpr std::uint8_t kAnyCharSet = 1;

// Bold and italic, as the data of the style list.
enum { Bold = 1, Italic = 2 };
// Indexed by the bits: Bold | Italic is 3, the last name.
constexpr std::uint32_t kStyleNames[] = {Text::RegularStyle, Text::BoldStyle, Text::ItalicStyle,
                                         Text::BoldItalicStyle};
struct Alignment {
    std::uint32_t name;
    std::uint32_t value;  // Opt::Alignment
};
// In the order of the list, which isn't that of the values. The rows therefore carry the value as
// their data, and the row number is never stored.
constexpr Alignment kAlignments[] = {
    {Text::AlignedLeft, 0}, {Text::AlignedCenter, 2}, {Text::AlignedRight, 1}};
// Only proposals: another size can be typed.
constexpr int kSizes[] = {4, 5, 6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 36, 48, 72};

// What the controls say. Nothing where the selected texts differ and the user left it so.
struct Format {
    std::optional<std::u16string> face;
    std::optional<int> size;
    std::optional<int> style;  // Bold | Italic
    std::optional<bool> underline;
    std::optional<std::uint32_t> alignment;
    std::optional<ColorRef> color;
};

// What a style keeps for one text.
struct TextStyle {
    // Its height is in points, as the user types it, and not in pixels. DrawSample converts it for
    // the screen.
    LogFont font;
    std::uint32_t alignment = 0;
    ColorRef color = 0;
};

template <typename T>
void KeepCommon(std::optional<T>& common, const std::optional<T>& next) {
    // Once empty it stays empty, because `next` has a value. Sizes 10, 12 and 10 lose the common
    // size at the second text, and the third doesn't bring it back.
    if (common != next) common.reset();
}

class TextFormatDialog {
  public:
    TextFormatDialog(FamilyFile& file, const TextFormat& format)
        : file_(file), format_(format), rules_(TextFmt_RulesOf(file, format)) {}

    void Open(Window dialog);
    void OnCommand(int id, int what);
    void DrawSample(Window window) const;
    bool changed() const { return changed_; }

  private:
    Window Item(int id) const { return Dialog_Item(dialog_, id); }
    TextStyle Stored(unsigned slot) const;
    TextStyle StyleOf(int text) const;
    void Store();

    void FillStyles(const std::u16string& face);
    Format FormatOf(int text) const;
    void ShowSelected();
    void OnSelection();
    std::optional<Format> ReadControls();
    bool Apply();
    void ReportUse() const;
    void OnChange(int id);

    FamilyFile& file_;
    // The caller's, by reference, so it has to outlive this object.
    const TextFormat& format_;
    const TextFormatRules rules_;
    Window dialog_ = nullptr;
    std::vector<int> selected_;  // whose values the controls show
    bool pending_ = false;       // a control was changed since
    // Set by the first change and not taken back, even if the user restores the old value. It says
    // nothing about OK or Cancel.
    bool changed_ = false;
    std::map<unsigned, TextStyle> edited_;  // by slot; the file hears of them only with OK
};

void TextFormatDialog::Open(Window dialog) {
    dialog_ = dialog;
    Window_SetText(dialog, String_Load(rules_.title));
    for (const std::u16string& face : Font32_Families()) Combo_Add(Item(FaceCombo), face);
    for (const int size : kSizes) Combo_Add(Item(SizeCombo), ToUtf16(std::to_string(size)));
    ColorList_Fill(Item(ColorCombo), false);
    for (const Alignment& each : kAlignments)
        Combo_Add(Item(AlignmentCombo), String_Load(each.name), static_cast<LParam>(each.value));
    // Room for the digits of the greatest size that ReadControls accepts, 99 or 999.
    Window_SendMessage(Item(SizeCombo), CB_LIMITTEXT, format_.kind == PermNotes ? 2 : 3);

    const auto disable = [&](int part, std::initializer_list<int> ids) {
        for (const int id : ids)
            if (rules_.fixed & part) Window_Enable(Item(id), false);
    };
    disable(PartColor, {ColorCombo, ColorLabel});
    disable(PartAlignment, {AlignmentCombo, AlignmentLabel});
    disable(PartSize, {SizeCombo, SizeLabel});
    disable(PartUnderline, {UnderlineCheck});

    for (const FormattedText& text : rules_.texts) ListBox_Add(Item(TextList), text.name);
    // Row -1 means all rows to LB_SETSEL. The caller's own choice of lines starts wholly selected,
    // otherwise just the first text is.
    if (!rules_.texts.empty())
        Window_SendMessage(Item(TextList), LB_SETSEL, 1, format_.lines.empty() ? 0 : -1);
    // A selection made by message sends no LBN_SELCHANGE, so the controls have to be filled from
    // here.
    ShowSelected();
}

// The styles that a face has. What was chosen stays chosen.
void TextFormatDialog::FillStyles(const std::u16string& face) {
    const Window list = Item(StyleCombo);
    // Read before the list is cleared, and as data: a face without bold has rows for 0, 2 and 3,
    // so the row number doesn't tell the style.
    const int row = Combo_GetSel(list);
    const int chosen = row < 0 ? -1 : static_cast<int>(Combo_GetData(list, row));
    Combo_Clear(list);

    // Marks the combinations that exist. An italic of weight 700 sets entry 1 | 2 = 3; weights
    // from 600 up count as bold, and several weights may fall on one entry.
    bool has_style[4] = {};
    for (const FontStyle& style : Font32_Styles(face))
        has_style[(style.weight >= 600 ? Bold : 0) | (style.italic ? Italic : 0)] = true;

    for (int style = 0; style < 4; ++style) {
        if (!has_style[style]) continue;
        const int added = Combo_Add(list, String_Load(kStyleNames[style]), style);
        if (style == chosen) Combo_SetSel(list, added);
    }
    // The first style of the face takes its place. If nothing was chosen before, as with mixed
    // texts, nothing is chosen now.
    if (chosen >= 0 && Combo_GetSel(list) < 0) Combo_SetSel(list, 0);  // the face has no such style
}

TextStyle TextFormatDialog::Stored(unsigned slot) const {
    return {Style_GetFont(file_, format_.style, Opt::Font | slot, format_.qualifier),
            Style_GetValue(file_, format_.style, Opt::Alignment | slot, format_.qualifier),
            Style_GetValue(file_, format_.style, Opt::Color | slot, format_.qualifier)};
}

TextStyle TextFormatDialog::StyleOf(int text) const {
    // Goes by slot and not by text: two texts with the same slot show and change the same values.
    // What was edited hides what the file has.
    const unsigned slot = rules_.texts[text].slot;
    return edited_.contains(slot) ? edited_.at(slot) : Stored(slot);
}

// Only what differs: the rest goes on following the style's parent.
void TextFormatDialog::Store() {
    // Returns before an action is begun, so that OK without edits leaves no empty undo step.
    if (edited_.empty()) return;
    // Lives to the end of the function, so that it spans all the writes below. With chosen lines
    // it stays empty, as the caller's action is already open.
    std::optional<UndoAction> action;
    if (format_.lines.empty()) action.emplace(file_, Undo::TextStyles);
    for (const auto& [slot, wanted] : edited_) {
        // An entry may equal what is stored, since Apply makes one for every selected text. The
        // font is compared and written whole: a new size alone writes the face and weight too.
        const TextStyle stored = Stored(slot);
        if (wanted.font != stored.font)
            Style_SetFont(file_, format_.style, Opt::Font | slot, wanted.font, format_.qualifier);
        if (wanted.alignment != stored.alignment)
            Style_SetValue(file_, format_.style, Opt::Alignment | slot, wanted.alignment, format_.qualifier);
        if (wanted.color != stored.color)
            Style_SetValue(file_, format_.style, Opt::Color | slot, wanted.color, format_.qualifier);
    }
}

Format TextFormatDialog::FormatOf(int text) const {
    const auto [font, alignment, color] = StyleOf(text);
    Format format;
    format.face = font.face;
    format.size = font.height;
    // Shows the view's size in place of the stored one. With a fixed size of 10 the title shows 13
    // and the others 10. Where the size comes only from the rules, as 8 for the group sheet, the
    // title shows 8 too.
    if (rules_.shown_size)
        format.size =
            rules_.shown_size + (format_.fixed_size && rules_.texts[text].slot == SlotTitle ? 3 : 0);
    format.style = (font.weight >= 600 ? Bold : 0) | (font.italic ? Italic : 0);
    format.underline = font.underline != 0;
    format.alignment = alignment;
    format.color = color;
    return format;
}

void TextFormatDialog::ShowSelected() {
    // From here on the controls belong to these rows. With none selected, `common` stays empty and
    // the controls go blank.
    selected_ = ListBox_SelectedRows(Item(TextList));
    Format common;
    for (std::size_t i = 0; i < selected_.size(); ++i) {
        const Format next = FormatOf(selected_[i]);
        // The first text sets the values, and the others can only take some away.
        if (i == 0) common = next;
        KeepCommon(common.face, next.face);
        KeepCommon(common.size, next.size);
        KeepCommon(common.style, next.style);
        KeepCommon(common.underline, next.underline);
        KeepCommon(common.alignment, next.alignment);
        KeepCommon(common.color, next.color);
    }

    const auto select = [&](int id, std::optional<LParam> data) {
        // Searches upwards from the last row. Without a value, or without a row that has it, the
        // result is -1, which leaves nothing selected.
        int row = data ? Combo_Count(Item(id)) - 1 : -1;
        while (row >= 0 && Combo_GetData(Item(id), row) != *data) --row;
        Combo_SetSel(Item(id), row);
    };
    // A font that this machine doesn't have can still be made bold.
    const int face = common.face ? Combo_FindExact(Item(FaceCombo), *common.face) : -1;
    Combo_SetSel(Item(FaceCombo), face);
    // Has to come before the style is selected, because it rebuilds the rows that are searched for
    // it. The face is also -1 when the selected texts have different ones.
    FillStyles(face < 0 ? u"Times New Roman" : *common.face);
    Window_SetText(Item(SizeCombo), common.size ? ToUtf16(std::to_string(*common.size)) : u"");
    select(StyleCombo, common.style);
    select(AlignmentCombo, common.alignment);
    // 2 is the check box's third state, for texts that differ.
    Button_SetCheck(Item(UnderlineCheck), common.underline ? *common.underline : 2);
    ColorList_Select(Item(ColorCombo), common.color.value_or(NO_COLOR));
    // The controls now say what the texts have, so there is nothing to hand over.
    pending_ = false;
    Window_Invalidate(Item(SampleBox));
}

// A size that isn't one: the user is told, and nothing is read.
std::optional<Format> TextFormatDialog::ReadControls() {
    // No selected row means that the texts differ or have a value that isn't listed; Apply then
    // leaves that part alone.
    const auto data = [&](int id) -> std::optional<LParam> {
        const int row = Combo_GetSel(Item(id));
        return row < 0 ? std::nullopt : std::optional(Combo_GetData(Item(id), row));
    };
    Format format;
    if (const int row = Combo_GetSel(Item(FaceCombo)); row >= 0)
        format.face = Combo_GetText(Item(FaceCombo), row);
    // An empty field stands for different sizes and isn't an error. A fixed size is skipped
    // because the field may show the view's size, which would overwrite the stored one.
    if (const std::u16string text = Window_GetText(Item(SizeCombo));
        !text.empty() && !(rules_.fixed & PartSize)) {
        const unsigned most = format_.kind == PermNotes ? 99 : 999;
        const std::optional<unsigned> size = FldValue_ParseUnsigned(text);
        if (!size || *size > most) {
            MsgBox_StringId(dialog_, Text::NumberRange, MB_OK | MB_ICONEXCLAMATION, {},
                            {1LL, static_cast<long long>(most)});
            Focus_Set(Item(SizeCombo));
            return std::nullopt;
        }
        // A typed 0 passes the test above and becomes 1.
        format.size = static_cast<int>(std::max(*size, 1u));
    }
    if (const auto style = data(StyleCombo)) format.style = static_cast<int>(*style);
    if (const int check = Button_GetCheck(Item(UnderlineCheck)); check != 2) format.underline = check == 1;
    if (const auto alignment = data(AlignmentCombo))
        format.alignment = static_cast<std::uint32_t>(*alignment);
    if (const auto color = data(ColorCombo)) format.color = static_cast<ColorRef>(*color);
    return format;
}

// Gives what was changed to the texts whose values the controls show.
bool TextFormatDialog::Apply() {
    // False only when the size can't be used. The callers then keep the selection or the dialog as
    // it is.
    if (!pending_) return true;
    const std::optional<Format> format = ReadControls();
    if (!format) return false;
    // Still the rows the controls were filled for, even when the list already shows a new
    // selection.
    for (const int text : selected_) {
        // Starts from each text's own values, so that parts left blank survive. Texts of 10 and 12
        // points that are made bold together keep their sizes.
        TextStyle style = StyleOf(text);
        LogFont& font = style.font;
        if (format->face && *format->face != font.face) {
            font.face = *format->face;
            // The old character set belonged to the old face, and could lead the system to another
            // font than the one named.
            font.char_set = kAnyCharSet;
        }
        if (format->size) font.height = *format->size;
        if (format->style) {
            // Only two weights are written: 600 is shown as bold and becomes 700.
            font.weight = *format->style & Bold ? 700 : 400;
            font.italic = (*format->style & Italic) != 0;
        }
        // Disabled controls still show a value, so fixed parts have to be held back here.
        if (format->underline && !(rules_.fixed & PartUnderline)) font.underline = *format->underline;
        if (format->alignment && !(rules_.fixed & PartAlignment)) style.alignment = *format->alignment;
        if (format->color && !(rules_.fixed & PartColor)) style.color = *format->color;
        edited_[rules_.texts[text].slot] = style;
    }
    pending_ = false;
    return true;
}

// Reports the texts selected at OK, changed or not. FormatOf fills every part, so the optionals
// are read without a test; only the alignment may be missing from its table.
void TextFormatDialog::ReportUse() const {
    for (const int text : selected_) {
        const Format format = FormatOf(text);
        const std::string name = ToUtf8(rules_.texts[text].name);
        const auto alignment = std::ranges::find(kAlignments, *format.alignment, &Alignment::value);
        Telemetry(name, "Font", ToUtf8(*format.face));
        Telemetry(name, "Size", std::to_string(*format.size));
        Telemetry(name, "Style", ToUtf8(String_Load(kStyleNames[*format.style])));
        Telemetry(name, "Underline", *format.underline ? "True" : "False");
        Telemetry(name, "Color", ToUtf8(ColorList_NameOf(*format.color)));
        if (alignment != std::end(kAlignments))
            Telemetry(name, "Alignment", ToUtf8(String_Load(alignment->name)));
    }
}

void TextFormatDialog::OnSelection() {
    // Apply comes first because ShowSelected replaces `selected_` and refills the controls, and
    // what was typed would be lost.
    if (Apply()) return ShowSelected();
    // The size must be put right first, for the texts that it was typed for.
    Window_SendMessage(Item(TextList), LB_SETSEL, 0, -1);
    for (const int text : selected_) Window_SendMessage(Item(TextList), LB_SETSEL, 1, text);
}

void TextFormatDialog::OnChange(int id) {
    // The click went through three states: on, some of them, off. "Some of them" can't be chosen.
    if (id == UnderlineCheck) Button_SetCheck(Item(id), Button_GetCheck(Item(id)) != 2);
    // Another face may have other styles, so their list is rebuilt before the sample is drawn
    // again.
    if (id == FaceCombo) FillStyles(Combo_GetText(Item(FaceCombo), Combo_GetSel(Item(FaceCombo))));
    pending_ = changed_ = true;
    Window_Invalidate(Item(SampleBox));
}

void TextFormatDialog::OnCommand(int id, int what) {
    switch (id) {
        case TextList:
            if (what == LBN_SELCHANGE) OnSelection();
            break;
        case FaceCombo:
        case StyleCombo:
        case ColorCombo:
        case AlignmentCombo:
            if (what == CBN_SELCHANGE) OnChange(id);
            break;
        case SizeCombo:
            // Typing in the field sends CBN_EDITCHANGE, a choice from the list CBN_SELCHANGE.
            if (what == CBN_SELCHANGE || what == CBN_EDITCHANGE) OnChange(id);
            break;
        case UnderlineCheck:
            if (what == BN_CLICKED) OnChange(id);
            break;
        case IDOK:
            // A size that can't be used keeps the dialog open. Apply has to come before Store,
            // which sees only the map.
            if (what != BN_CLICKED || !Apply()) break;
            Store();
            ReportUse();
            Dialog_End(dialog_, IDOK);
            break;
        case IDCANCEL:
            if (what == BN_CLICKED) Dialog_End(dialog_, IDCANCEL);
            break;
    }
}

// On paper, in the size that it will have there.
void TextFormatDialog::DrawSample(Window window) const {
    const PaintDevice device(window);
    Rect rect = Window_ClientRect(window);
    G32_FillRect(device, rect, Brush_Create(Color_FromRGB(255, 255, 255)));
    // Read from the controls and not from the map, so that the sample shows a change before it is
    // applied.
    const int face = Combo_GetSel(Item(FaceCombo)), style = Combo_GetSel(Item(StyleCombo)),
              color = Combo_GetSel(Item(ColorCombo));
    const std::optional<unsigned> size = FldValue_ParseUnsigned(Window_GetText(Item(SizeCombo)));
    const int underline = Button_GetCheck(Item(UnderlineCheck));
    // The paper stays blank while a value is mixed or the size is half typed. No message here, as
    // this runs at every repaint.
    if (face < 0 || style < 0 || color < 0 || !size || *size == 0 || *size > 999 || underline == 2) return;

    const auto bits = Combo_GetData(Item(StyleCombo), style);
    // At 96 dots per inch, 12 points are 16 pixels high.
    LogFont font{.height =
                     Font32_HeightFromPoints(static_cast<int>(*size), DC_Capabilities(device, LOGPIXELSY))};
    font.weight = bits & Bold ? 700 : 400;
    font.italic = (bits & Italic) != 0;
    font.underline = underline == 1;
    font.face = Combo_GetText(Item(FaceCombo), face);
    DC32_SelectFont(device, Font32_Create(font));
    DC_SetTextColor(device, static_cast<ColorRef>(Combo_GetData(Item(ColorCombo), color)));
    DC_SetBkMode(device, TRANSPARENT);
    DrawText(device, String_Load(Text::SampleHeading), rect,
             DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

// Null until WM_INITDIALOG has stored the object. Messages that arrive earlier must be passed on,
// which is why callers test it.
TextFormatDialog* DialogOf(Window window) {
    return FromParam<TextFormatDialog>(Window_GetLong(window, SLOT_USER));
}

LResult SampleProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_PAINT)
        if (const TextFormatDialog* dialog = DialogOf(Window_Parent(window))) {
            dialog->DrawSample(window);
            return 0;
        }
    return Window_DefProc(window, message, wParam, lParam);
}

LResult DialogProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        // Stored before Open, as the controls that Open fills may already send messages that need
        // the object.
        Window_SetLong(window, SLOT_USER, lParam);
        DialogOf(window)->Open(window);
    } else if (message == WM_DRAWITEM) {
        // Needs only what the message brings, so it works without the dialog object.
        ColorList_DrawItem(*FromParam<const DrawItem>(lParam));
        return 1;
    } else if (message == WM_COMMAND && DialogOf(window)) {
        DialogOf(window)->OnCommand(LoWord(wParam), HiWord(wParam));
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

}  // namespace

bool TextFmt_RunDialog(Window owner, FamilyFile& file, const TextFormat& format) {
    // Before the dialog is created: a control can only be made from a class that is already
    // registered.
    RegisterClass({.name = "Sample", .procedure = SampleProc});
    if (format.kind == PermNotes) MsgBox_StringId(owner, Text::FontIsForPrinting, MB_OK | MB_ICONEXCLAMATION);
    TextFormatDialog dialog(file, format);
    // changed() alone would be true after Cancel too, so the result needs both.
    return VkwDlg_Box(Label(Name::TextFormatTemplate), owner, DialogProc, AsParam(&dialog)) == IDOK &&
           dialog.changed();
}
