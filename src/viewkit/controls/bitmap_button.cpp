/*
 * Draws and runs two kinds of control: buttons that show a bitmap, a caption or both, and plain
 * pictures. The window's text names the bitmap; Create loads it into a ButtonData that the window
 * owns until WM_NCDESTROY, and Rename loads another. A mouse press goes from BeginPress through
 * moves and timer ticks to EndPress, and is kept in the single `press`, shared by all buttons.
 * Notify reports a click to the target or the parent, whose handler may do anything, even destroy
 * the button.
 */
#include "viewkit/controls/bitmap_button.h"

#include <algorithm>
#include <memory>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/labels.h"
#include "texts/viewkit.h"
#include "viewkit/drawing/gfx.h"

namespace {

struct ButtonData {
    unsigned style = 0;
    BitmapRef bitmap;
    bool replaced = false;  // a photo of the user's, or a text, shows in place of the bitmap of its name
    std::u16string caption;
    // Receives the clicks; null means the parent.
    Window target = nullptr;
    // Set with BM_SETCHECK alone: a click doesn't change it, so whoever is told of the click has
    // to.
    bool checked = false;
    bool pressed = false;
};

// The press that is tracked with the mouse: one at a time, whichever button it is. It ends unheard when the
// mouse is taken away, as by a message box.
struct Press {
    Window button = nullptr;
    // A tick has already reported this press, so letting go must not report it once more.
    bool repeated = false;
    // `button` may still be set after the capture has gone to another window; only both together
    // mean that the press goes on.
    bool isOn() const { return button && Capture_Get() == button; }
};
Press press;
constexpr int RepeatTimer = 1;
// With the default interval of 50 the first repetition comes after 500, the following ones every
// 50.
constexpr int FirstDelay = 10;  // times the interval

// Null before WM_CREATE and after WM_NCDESTROY, so callers have to test it.
ButtonData* DataOf(Window window) { return FromParam<ButtonData>(Window_GetLong(window, SLOT_RECORD)); }

// What toolbar buttons are called: the bitmap's label, the caption's text.
struct CaptionOfBitmap {
    int label;
    int text;
};
constexpr CaptionOfBitmap kCaptions[] = {
    {Name::CaptionZoomInPicture, Text::ZoomInButton},
    {Name::CaptionZoomOutPicture, Text::ZoomOutButton},
    {Name::CaptionFitPagePicture, Text::FitPageButton},
    {Name::CaptionFirstPicture, Text::FirstButton},
    {Name::CaptionLastPicture, Text::LastButton},
    {Name::CaptionPreviousPicture, Text::PreviousButton},
    {Name::CaptionNextPicture, Text::NextButton},
    {Name::CaptionAddPicture, Text::AddButton},
    {Name::CaptionDeletePicture, Text::DeleteButton},
    {Name::CaptionEditPicture, Text::EditButton},
    {Name::CaptionFindPicture, Text::FindButton},
    {Name::CaptionPrintPicture, Text::PrintButton},
    {Name::CaptionCustomizePicture, Text::CustomizeButton},
    {Name::ArchiveSearchPicture, Text::ArchiveSearchButton},
    {Name::ArchivePagesPicture, Text::PagesButton},
    {Name::PageFactsPicture, Text::FactsButton},
    {Name::PageAddressPicture, Text::AddressButton},
    {Name::PageMedicalPicture, Text::MedicalButton},
    {Name::PageLineagePicture, Text::LineageButton},
    {Name::PageNotesPicture, Text::NotesButton},
    {Name::CaptionIndexPicture, Text::IndexButton},
    {Name::CaptionFamilyPicture, Text::FamilyButton},
    {Name::CaptionAncestorsPicture, Text::AncestorsButton},
    {Name::CaptionDescendantsPicture, Text::DescendantsButton},
    {Name::CaptionHourglassPicture, Text::HourglassButton},
    {Name::CaptionAllInOnePicture, Text::AllInOneButton},
    {Name::CaptionOutlinePicture, Text::OutlineButton},
    {Name::CaptionGroupSheetPicture, Text::GroupSheetButton},
    {Name::CaptionReportsPicture, Text::ReportsButton},
    {Name::CaptionBooksPicture, Text::BooksButton},
    {Name::CaptionTimelinePicture, Text::TimelineButton},
    {Name::CaptionCalendarPicture, Text::CalendarButton},
    {Name::CaptionMapPicture, Text::MapButton},
    {Name::CaptionScrapbookPicture, Text::ScrapbookButton},
    {Name::CaptionJournalPicture, Text::JournalButton},
    {Name::CaptionPublishPicture, Text::PublishButton},
    {Name::CaptionBackPicture, Text::BackButton},
    {Name::CaptionForwardPicture, Text::ForwardButton},
    {Name::CaptionSearchPicture, Text::SearchButton},
};

void Load(ButtonData& data, std::u16string_view name) {
    // A named bitmap ends any replacement by a photo or a text. An empty name leaves the button
    // without a bitmap, and a name that isn't in kCaptions leaves it without a caption.
    data.replaced = false;
    data.bitmap = name.empty() ? nullptr : Bitmap_Load(ToUtf8(name));
    data.caption.clear();
    if (!(data.style & BMB_CAPTION)) return;
    for (const CaptionOfBitmap& row : kCaptions)
        if (ToUtf16(Label(row.label)) == name) {
            data.caption = String_Load(row.text);
            return;
        }
}

// At the bottom, where bitmaps for captions leave room; in the middle of a button without one.
void PaintCaption(Device device, const ButtonData& data, const Rect& client, bool enabled) {
    if (data.caption.empty()) return;
    const SavedDevice saved(device);
    DC32_SelectFont(device, Font32_Stock(SYSTEM_FONT));
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, enabled ? Color(ColorButtonText) : Color(ColorGrey));
    const int format = DT_CENTER | DT_NOPREFIX | (data.bitmap ? DT_SINGLELINE : DT_WORDBREAK);
    Rect text = client.grown(-3, -3), measured = text;
    // DT_CALCRECT only measures and draws nothing. In a button 40 high, 34 remain inside the
    // margins; a text of 14 leaves 20 to spare. Under a bitmap the text starts 20 lower and so
    // ends at the bottom, without one it starts 10 lower. Text too high for a button without a
    // bitmap starts at the top.
    const int spare = text.height() - DrawText(device, data.caption, measured, format | DT_CALCRECT);
    text.top += data.bitmap ? spare : std::max(spare / 2, 0);
    DrawText(device, data.caption, text, format);
}

void Paint(Window window, const ButtonData& data) {
    if (!Paint_Allowed()) {
        // Without this the window would stay invalid and Windows would go on sending WM_PAINT.
        Window_Validate(window);
        return;
    }
    const PaintDevice device(window);
    const Rect client = Window_ClientRect(window);
    const bool enabled = Window_IsEnabled(window);
    // A checked button that is disabled is drawn raised; the check itself is kept.
    const bool down = data.pressed || (data.checked && enabled);
    const bool in_toolbar = data.style & BMB_NO_FOCUS;

    G32_FillRect(device, client, Brush(data.pressed ? ColorLightLine : ColorFace));
    // The pattern marks a lasting check, the plain light fill a press under way.
    if (down && !data.pressed) {
        static const BitmapRef pattern = Bitmap_Load("BMSelectedBrush");
        G32_FillRect(device, client, Brush_CreatePattern(pattern));
    }
    // Toolbar buttons are flat: they get a frame only while they are down.
    if (down || !in_toolbar) G32_FrameRect(device, client, Brush(down ? ColorDarkFrame : ColorShadow));

    PaintCaption(device, data, client, enabled);
    if (data.bitmap) {
        Size size = Bitmap_Size(*data.bitmap);
        // Small bitmaps are doubled in large buttons, with 2 pixels left on each side: one of 16
        // by 16 needs a client area of at least 36 by 36. Replacements keep their size.
        const bool twice =
            !data.replaced && client.width() >= 2 * size.cx + 4 && client.height() >= 2 * size.cy + 4;
        if (twice) size = {2 * size.cx, 2 * size.cy};
        // A replacement leaves an eighth free on each side, so 10 of 80 pixels.
        const Rect room = data.replaced ? client.grown(-client.width() / 8, -client.height() / 8) : client;
        // `down` counts as 0 or 1 here: the bitmap goes one pixel right and down with the button.
        const Rect place = Obj_FitRect(room, size, FitNotLarger).moved(down, down);
        Bitmap_Paint(device, place, *data.bitmap, enabled ? BitmapNormal : BitmapDisabled);
    }
    if (Focus_Get() == window)
        G32_DrawFocusRect(device, {client.left + 2, client.top + 2, client.right - 2, client.bottom - 2});
}

// The receiver may destroy the button during the call, so `data` must not be used afterwards.
// Callers make this their last step.
void Notify(Window window, const ButtonData& data) {
    Window_SendCommand(data.target ? data.target : Window_Parent(window), Window_Id(window), BN_CLICKED,
                       window);
}

void SetPressed(Window window, ButtonData& data, bool on) {
    // Moves of the mouse and repeated keys come here often; only a real change is drawn.
    if (data.pressed == on) return;
    data.pressed = on;
    Window_Invalidate(window, false);
}

void EndPress(Window window, ButtonData& data) {
    SetPressed(window, data, false);
    // A press with the space bar has neither capture nor timer, so there is nothing more to end.
    if (press.button != window) return;
    // Released only while this button still holds it; otherwise another window would lose its
    // capture.
    if (press.isOn()) Capture_Release();
    press = {};
    Timer_Kill(window, RepeatTimer);
}

void OnTick(Window window) {
    ButtonData* data = DataOf(window);
    if (!data) return;
    // The capture was taken away in the meantime: the press ends without a click.
    if (!press.isOn() || press.button != window) return EndPress(window, *data);
    // The mouse has been dragged off the button. The timer runs on, so repeating resumes when it
    // comes back.
    if (!data->pressed) return;
    // The first tick ends the long delay; setting the same timer again replaces it with the short
    // interval.
    if (!press.repeated) {
        press.repeated = true;
        Timer_Set(window, RepeatTimer, BmButton_GetRepeatInterval());
    }
    Notify(window, *data);
}

LResult Create(Window window, unsigned style) {
    auto data = std::make_unique<ButtonData>();
    data->style = style;
    // At this point the window's text is the name that it was created with.
    Load(*data, Window_GetText(window));
    if (!data->caption.empty()) Control_SetSpokenName(window, data->caption);
    // From here the window owns the data; WM_NCDESTROY deletes it.
    Window_SetLong(window, SLOT_RECORD, AsParam(data.release()));
    return 0;
}

// The left button went down on it.
void BeginPress(Window window, ButtonData& data) {
    // The field that loses the focus may refuse it, or end this very window.
    if (!(data.style & BMB_NO_FOCUS)) Focus_Set(window);
    // Tested before `data` is used again, as it is deleted together with the window.
    if (!Window_Is(window) || !Window_IsEnabled(window)) return;
    press = {window};
    Capture_Set(window);
    SetPressed(window, data, true);
    if (data.style & BMB_REPEAT) Timer_Set(window, RepeatTimer, FirstDelay * BmButton_GetRepeatInterval());
}

LResult ButtonProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The low 16 bits of a window style are left to the window's class; here they hold the
    // button's own flags.
    if (message == WM_CREATE) return Create(window, FromParam<const CreateInfo>(lParam)->style & 0xFFFF);
    ButtonData* data = DataOf(window);
    if (!data) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_NCDESTROY:
            // The shared press must not keep a window that is gone. The slot is emptied before the
            // data is deleted, so that a later message finds none.
            if (press.button == window) press = {};
            Window_SetLong(window, SLOT_RECORD, 0);
            delete data;
            break;
        // Claims that the background is erased, because Paint fills the whole area itself; erasing
        // first would flicker.
        case WM_ERASEBKGND: return 1;
        case WM_PAINT: Paint(window, *data); return 0;
        case WM_GETDLGCODE: return DLGC_BUTTON;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            if (press.isOn()) break;
            BeginPress(window, *data);
            return 0;
        case WM_MOUSEMOVE:
            // Dragging off the button lifts it and coming back presses it again, while the press
            // itself goes on.
            if (press.button == window)
                SetPressed(window, *data, Window_ClientRect(window).contains(PointOf(lParam)));
            return 0;
        case WM_LBUTTONUP: {
            if (press.button != window) return 0;
            // Worked out before EndPress, which resets both values. Letting go outside the button
            // reports nothing.
            const bool notify = data->pressed && !press.repeated;
            EndPress(window, *data);
            if (notify) Notify(window, *data);
            return 0;
        }
        case WM_TIMER: OnTick(window); return 0;
        case WM_KEYDOWN:
            // Holding the key sends this message repeatedly, but the click is reported once, when
            // the key is let go.
            if (wParam == VK_SPACE) SetPressed(window, *data, true);
            return 0;
        case WM_KEYUP:
            if (wParam == VK_SPACE && data->pressed) {
                SetPressed(window, *data, false);
                Notify(window, *data);
            }
            return 0;
        case BM_CLICK: Notify(window, *data); return 0;
        case BM_GETCHECK: return data->checked;
        case BM_SETCHECK:
            // Buttons without BMB_CHECK ignore the request and stay unchecked.
            if ((data->style & BMB_CHECK) && data->checked != (wParam != 0)) {
                data->checked = wParam != 0;
                Window_Invalidate(window, false);
            }
            return 0;
        // The values follow the standard button: 1 for checked, 4 for pushed.
        case BM_GETSTATE: return (data->checked ? 1 : 0) | (data->pressed ? 4 : 0);
        case WM_SETFOCUS:
            // A toolbar button that gets the focus all the same passes it on to its parent.
            if (data->style & BMB_NO_FOCUS) Focus_Set(Window_Parent(window));
            Window_Invalidate(window, false);
            break;
        case WM_KILLFOCUS:
        case WM_ENABLE:
            // Disabling ends whatever press there is. Losing the focus ends only one made with the
            // space bar; one made with the mouse depends on the capture instead.
            if (message == WM_ENABLE ? !wParam : press.button != window) EndPress(window, *data);
            Window_Invalidate(window, false);
            break;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

LResult PictureProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Keeps a single flag of the style, as the others mean nothing to a picture.
    if (message == WM_CREATE)
        return Create(window, FromParam<const CreateInfo>(lParam)->style & BMP_CLICKABLE);
    ButtonData* data = DataOf(window);
    if (!data) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_NCDESTROY:
            Window_SetLong(window, SLOT_RECORD, 0);
            delete data;
            break;
        case WM_PAINT: {
            const PaintDevice device(window);
            if (!data->bitmap) return 0;
            const Rect place =
                Obj_FitRect(Window_ClientRect(window), Bitmap_Size(*data->bitmap), FitNotLarger);
            Bitmap_Paint(device, place, *data->bitmap);
            return 0;
        }
        case WM_LBUTTONDOWN:
            // Posted, not sent: the parent acts after this procedure has returned, and may then
            // destroy the picture.
            if (data->style & BMP_CLICKABLE)
                Window_PostMessage(Window_Parent(window), WM_COMMAND, MakeLong(Window_Id(window), 0),
                                   AsParam(window));
            return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

void Rename(Window window, std::u16string_view name) {
    ButtonData* data = DataOf(window);
    // The same name does nothing, unless a photo or a text has replaced the bitmap: then it brings
    // the bitmap back.
    if (!data || (Window_GetText(window) == name && !data->replaced)) return;
    Load(*data, name);
    Window_SetText(window, name);
    Window_Invalidate(window);
}

}  // namespace

void BmButton_Register() {
    // Dlg_MakeBitmapButton comes here for every button, so registering again has to do no harm.
    // Both redraw styles are needed because the contents are fitted to the window's size.
    RegisterClass({.name = Label(Name::PictureButtonClass),
                   .style = CS_HREDRAW | CS_VREDRAW,
                   .cursor = CURSOR_ARROW,
                   .procedure = ButtonProc});
    for (const std::string& name : {Label(Name::PictureClass), std::string("VKWDIBCtrl")})
        RegisterClass({.name = name,
                       .style = CS_HREDRAW | CS_VREDRAW,
                       .cursor = CURSOR_ARROW,
                       .procedure = PictureProc});
}

void BmButton_SetBitmapName(Window button, std::u16string_view name) { Rename(button, name); }
void BmPicture_SetBitmapName(Window picture, std::u16string_view name) { Rename(picture, name); }

void BmButton_SetPicture(Window button, BitmapRef picture) {
    if (ButtonData* data = DataOf(button)) {
        // Compared before the picture is moved away in the next step.
        data->replaced = picture != nullptr;
        data->bitmap = std::move(picture);
        data->caption.clear();
    }
    Window_Invalidate(button);
}

void BmButton_SetCaptionBitmap(Window button, std::u16string_view caption) {
    if (ButtonData* data = DataOf(button)) {
        data->replaced = true;
        data->bitmap = nullptr;
        // Without a bitmap the text is wrapped and centred. The window's text still holds the
        // bitmap's name, so setting that name again undoes the replacement.
        data->caption = caption;
        Control_SetSpokenName(button, caption);
    }
    Window_Invalidate(button);
}

void BmButton_SetNotifyWindow(Window button, Window target) {
    if (ButtonData* data = DataOf(button)) data->target = target;
}

Window Dlg_MakeBitmapButton(Window parent, std::u16string_view bitmap, const Rect& place, int id,
                            bool visible) {
    BmButton_Register();
    // The bitmap's name is passed as the window's text, where Create reads it.
    return Window_CreateEx(0, Label(Name::PictureButtonClass), bitmap,
                           WS_CHILD | (visible ? WS_VISIBLE : 0u) | BMB_NO_FOCUS, place.left, place.top,
                           place.width(), place.height(), parent, id);
}

int BmButton_GetRepeatInterval() {
    // Keeps odd settings usable: 5 becomes 10, and 5000 becomes 1000.
    return std::clamp(Profile_GetInt("windows", "GetKeyBoardSpeed", 50), 10, 1000);
}
