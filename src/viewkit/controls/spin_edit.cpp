/*
 * Turns a stock edit field into a number field with two arrow buttons inside it. Each field owns a
 * SpinData, made after WM_CREATE, kept in the window's extra slot and deleted at WM_NCDESTROY. The
 * text is the only place where the number lives: Read parses it anew for each query and each step,
 * and Set and Step write it back through TextOf. The public functions find the record through
 * DataOf.
 */
#include "viewkit/controls/spin_edit.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "model/fields/field_values.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/labels.h"
#include "texts/viewkit.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/controls/form_keys.h"

namespace {

int class_id = 0;

// Doubles hold every whole number that the field takes.
struct SpinData {
    bool whole = true;
    double step = 1;
    double minimum = 0;
    double maximum = 100;
    Window up = nullptr;
    Window down = nullptr;
};

// Null for a window of another class, whose slot would hold something else. The setters then do
// nothing and the getters answer 0.
SpinData* DataOf(Window edit) {
    const bool is_spin_edit = class_id && Window_ClassName(edit) == Label(Name::SpinEditClass);
    return is_spin_edit ? FromParam<SpinData>(Window_GetLong(edit, SuperClass_WindowDataOffset(class_id)))
                        : nullptr;
}

// The order matters. NaN fails the first comparison and becomes the minimum, and when the limits
// are reversed the maximum wins, a case in which std::clamp would be undefined.
double InRange(const SpinData& data, double value) {
    return std::min(value >= data.minimum ? value : data.minimum, data.maximum);
}

double Read(Window edit, const SpinData& data) {
    std::string text = ToUtf8(Window_GetText(edit));
    std::ranges::replace(text, ',', '.');
    // std::from_chars takes neither leading blanks nor a plus sign. A text of nothing else is
    // erased whole, and the value stays 0.
    text.erase(0, std::min(text.find_first_not_of(" +"), text.size()));
    double value = 0;
    const auto [end, error] =
        std::from_chars(text.data(), text.data() + text.size(), value, std::chars_format::fixed);
    // A number too large for a double leaves value untouched, so the sign decides which limit it
    // stands for.
    if (error == std::errc::result_out_of_range) value = text.starts_with('-') ? data.minimum : data.maximum;
    // Characters after the number are ignored and whole fields drop decimals: "7,9 cm" gives 7.
    // The range comes last, so an empty field with a minimum of 5 reads as 5.
    return InRange(data, data.whole ? std::trunc(value) : value);
}

std::u16string TextOf(const SpinData& data, double value) {
    return data.whole ? ToUtf16(std::to_string(static_cast<long>(value))) : FldValue_FormatFloat(value, 2);
}

void Set(Window edit, const SpinData& range, double value, int limit) {
    SpinData* data = DataOf(edit);
    if (!data) return;
    // The range passed in has no arrows, and copying it would lose the field's own.
    const Window up = data->up, down = data->down;
    *data = range;
    data->up = up;
    data->down = down;
    Edit_SetLimit(edit, limit);
    // The new range is in place by now, so a parent that reads the field on EN_CHANGE gets the
    // number by the new limits.
    Window_SetText(edit, TextOf(*data, InRange(*data, value)));
}

// As if the user had typed it: it can be undone and counts as a change.
void Step(Window edit, const SpinData& data, bool up) {
    if (Window_Style(edit) & ES_READONLY) return;
    // Read limits the typed number before the step is added: with 0 to 100 and a step of 1, "150"
    // goes down to 99. At a limit the text stays the same and no change is made.
    const std::u16string text = TextOf(data, InRange(data, Read(edit, data) + (up ? data.step : -data.step)));
    Edit_SelectAll(edit);
    if (text != Window_GetText(edit)) Edit_ReplaceSel(edit, text);
    // The parent hears of the replacement and may destroy the field in answer, so the window is
    // checked before it is used again.
    if (Window_Is(edit)) Edit_SelectAll(edit);
}

void MakeArrows(Window edit, SpinData& data) {
    const auto make = [&](int label) {
        return Window_CreateEx(0, Label(Name::PictureButtonClass), ToUtf16(Label(label)),
                               WS_CHILD | WS_VISIBLE | BMB_REPEAT | BMB_NO_FOCUS, 0, 0, 0, 0, edit, label);
    };
    data.up = make(Name::SpinUpPicture);
    data.down = make(Name::SpinDownPicture);
    Control_SetSpokenName(data.up, String_Load(Text::SpinUp));
    Control_SetSpokenName(data.down, String_Load(Text::SpinDown));
}

void PlaceArrows(Window edit, const SpinData& data) {
    const Rect client = Window_ClientRect(edit);
    const int border = Window_Style(edit) & WS_BORDER ? 1 : 0;
    // A field of 60 by 20 with a border gets arrows 15 wide at 44, the upper one from 1 to 10, the
    // lower from 10 to 19. A narrow field gives them at most half its width.
    const int width = std::min(client.bottom * 3 / 4, client.right / 2);
    const int left = client.right - width - border, middle = client.bottom / 2;
    Window_Move(data.up, left, border, width, middle - border);
    Window_Move(data.down, left, middle, width, client.bottom - border - middle);
    // Sets the right margin alone, so that the text doesn't run under the arrows.
    Window_SendMessage(edit, EM_SETMARGINS, 2, MakeLong(0, width));
}

LResult SpinProc(Window edit, unsigned message, WParam wParam, LParam lParam) {
    const int slot = SuperClass_WindowDataOffset(class_id);
    auto* data = FromParam<SpinData>(Window_GetLong(edit, slot));
    // Messages before and during creation, and after the record is gone, get the stock handling
    // only.
    if (!data) {
        const LResult answer = SuperClass_WndProc(class_id, edit, message, wParam, lParam);
        if (message == WM_CREATE && answer != -1) {
            data = new SpinData;
            Window_SetLong(edit, slot, AsParam(data));
            MakeArrows(edit, *data);
            // Finds the record through the slot, so it has to come after Window_SetLong.
            SpinEdit_SetInt(edit, 0, 1, 0, 100, 3);
        }
        return answer;
    }
    switch (message) {
        case WM_NCDESTROY:
            // Emptied before the delete, so that a later message can't find the freed record.
            Window_SetLong(edit, slot, 0);
            delete data;
            break;
        case WM_SIZE: PlaceArrows(edit, *data); break;
        case WM_ENABLE:
            for (const Window arrow : {data->up, data->down}) Window_Enable(arrow, wParam);
            break;
        case WM_KEYDOWN:
            if (wParam == VK_UP || wParam == VK_DOWN) {
                Step(edit, *data, wParam == VK_UP);
                return 0;
            }
            [[fallthrough]];
        case WM_KEYUP:
            if (EditKeys_AskForm(edit, message, wParam, lParam)) return 0;
            break;
        case WM_CHAR: EditKeys_Overtype(edit, static_cast<char16_t>(wParam)); break;
        case WM_COMMAND: {
            const auto arrow = reinterpret_cast<Window>(lParam);
            if (arrow != data->up && arrow != data->down) break;
            Focus_Set(edit);
            // Taking the focus runs handlers of other fields, which may move it on; then the click
            // doesn't step.
            if (Focus_Get() == edit) Step(edit, *data, arrow == data->up);
            return 0;
        }
    }
    return SuperClass_WndProc(class_id, edit, message, wParam, lParam);
}

}  // namespace

void SpinEdit_Register() {
    BmButton_Register();
    if (!class_id)
        class_id = SuperClass_Register(Label(Name::SpinEditClass), Label(Name::EditClass), SpinProc);
}

void SpinEdit_SetInt(Window edit, int value, int step, int minimum, int maximum, int limit) {
    SpinEdit_SetLong(edit, value, step, minimum, maximum, limit);
}
void SpinEdit_SetLong(Window edit, long value, long step, long minimum, long maximum, int limit) {
    // Above 2^53 neighbouring whole numbers share one double, and steps of 1 would get lost.
    constexpr long most = 1L << 53;  // a double counts no further
    Set(edit,
        {.whole = true,
         .step = double(step),
         .minimum = double(std::max(minimum, -most)),
         .maximum = double(std::min(maximum, most))},
        double(value), limit);
}
void SpinEdit_SetReal(Window edit, double value, double step, double minimum, double maximum, int limit) {
    Set(edit, {.whole = false, .step = step, .minimum = minimum, .maximum = maximum}, value, limit);
}

// The cast needs a range that fits an int, as SpinEdit_SetInt ensures.
int SpinEdit_GetInt(Window edit) { return static_cast<int>(SpinEdit_GetReal(edit)); }
long SpinEdit_GetLong(Window edit) { return static_cast<long>(SpinEdit_GetReal(edit)); }
double SpinEdit_GetReal(Window edit) {
    const SpinData* data = DataOf(edit);
    return data ? Read(edit, *data) : 0;
}
void SpinEdit_SetMaximum(Window edit, double maximum) {
    // The next read uses the new limit: a field that shows 80 reads as 50 once the maximum is 50.
    if (SpinData* data = DataOf(edit)) data->maximum = maximum;
}

void SpinEdit_Clear(Window edit) { Window_SetText(edit, {}); }
