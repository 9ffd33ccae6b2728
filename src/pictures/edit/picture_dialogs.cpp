/*
 * Runs the dialogs that show a picture, edit it or set its contrast, and hands the result back to
 * the caller. Viewer and editor share GrowingPicture, which sizes the dialog and lays it out, and
 * Zoom, which serves the zoom buttons. The editor works on a copy of the picture: a tool changes
 * the copy's PictureEdit, the view gets the picture anew, and the caller's picture is replaced
 * only after OK. The contrast dialog stands apart, with a value bar and a small preview.
 */
#include "pictures/edit/picture_dialogs.h"

#include "platform/ui/controls/tooltip.h"
#include "platform/ui/dialogs/dialog.h"
#include "texts/pictures.h"
#include "viewkit/controls/picture_preview.h"
#include "viewkit/controls/value_bar.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

enum Control {
    ZoomOut = 1002,
    ZoomIn = 1003,
    ZoomText = 1004,
    Crop = 1102,
    TurnLeft = 1103,
    TurnRight = 1104,
    TurnOver = 1105,
    Mirror = 1106,
    View = 1107,
    Flip = 1108,
    SizeText = 1109,
    SelectionText = 1110,
    LossText = 1113,
};
// The order matters: Begin gives the first tool the text Text::FirstTip, the next one the text
// after it, and so on to Crop with FirstTip + 7.
constexpr Control kTools[] = {ZoomIn,   ZoomOut, TurnLeft, TurnRight,
                              TurnOver, Mirror,  Flip,     Crop};  // as their tips

void ShowZoom(const OptionDialog& dialog) {
    const long long zoom = ImgView_GetZoom(dialog.Item(View));
    Window_SetText(dialog.Item(ZoomText), Text_Format(String_Load(Text::Percent), {zoom}));
}

// The picture takes all that the dialog grows by; what stands at its right or below it moves along.
class GrowingPicture {
  public:
    enum Beginning { LargeDialog, LargeSquare };  // the whole dialog, or a square for the picture alone
    explicit GrowingPicture(Beginning beginning) : beginning_(beginning) {}

    // Answers nothing itself, so the dialog goes on with its own handling. A WM_SIZE that comes
    // before Begin has noted the designed places is skipped, as there is nothing yet to reckon
    // from.
    std::optional<LResult> operator()(OptionDialog& dialog, unsigned message, WParam, LParam) {
        if (message == WM_INITDIALOG) Begin(dialog);
        if (message == WM_SIZE && !designed_.empty()) LayOut(dialog);
        return std::nullopt;
    }

  private:
    void Begin(OptionDialog& dialog) {
        for (int tip = Text::FirstTip; const int tool : kTools)
            Tooltip_Set(dialog.Item(tool), [tip = tip++](Window) { return String_Load(tip); });
        // Must come before the first change of size, because LayOut measures growth against these
        // places.
        designed_ = DlgItems_Allocate(dialog.window());
        const Rect desktop = Window_DesktopRect();
        const int height = desktop.height() * 4 / 5;
        // On a desktop of 1920 by 1080, `height` is 864. LargeSquare takes a side of 864 and
        // enlarges the frame by what the view lacks to reach it; LargeDialog makes the whole
        // dialog 1296 by 864.
        if (beginning_ == LargeSquare) {
            const int side = std::min(desktop.width() * 4 / 5, height);
            const Rect frame = Window_Rect(dialog.window()), view = Window_Rect(dialog.Item(View));
            Window_Resize(dialog.window(), frame.width() + side - view.width(),
                          frame.height() + side - view.height());
        } else {
            Window_Resize(dialog.window(), std::min(desktop.width() * 9 / 10, height * 3 / 2), height);
        }
        Dialog_Center(dialog.window());
        // Needed even if the size stayed the same and no WM_SIZE came.
        LayOut(dialog);
    }

    // Each control is placed from its designed position and not from its present one, so repeated
    // resizing adds up no errors. With dx = 100, a control designed to the right of the view at
    // 220 goes to 320, while one above the view stays.
    void LayOut(OptionDialog& dialog) const {
        Rect whole, view;
        DlgItems_FindRect(designed_, dialog.window(), whole);
        DlgItems_FindRect(designed_, dialog.Item(View), view);
        const Rect client = Window_ClientRect(dialog.window());
        const int dx = client.width() - whole.width(), dy = client.height() - whole.height();
        for (const auto& [control, place] : designed_) {
            if (control == dialog.Item(View))
                Window_Move(control, place.left, place.top, place.width() + dx, place.height() + dy);
            else if (control != dialog.window())
                Window_MoveTo(control, place.left + (place.left >= view.right ? dx : 0),
                              place.top + (place.top >= view.bottom ? dy : 0));
        }
        // A new size can change the fitting zoom, and the view then follows it without telling the
        // dialog.
        ShowZoom(dialog);
    }

    const Beginning beginning_;
    DlgItems designed_;
};

void ShowPixels(const OptionDialog& dialog, int control, int width, int height) {
    Window_SetText(dialog.Item(control), Text_Format(String_Load(Text::Pixels), {0LL + width, 0LL + height}));
}

// Other controls than the two buttons just bring the shown percentage up to date.
void Zoom(const OptionDialog& dialog, int control) {
    if (control == ZoomIn || control == ZoomOut) ImgView_StepZoom(dialog.Item(View), control == ZoomIn);
    ShowZoom(dialog);
}

// The pixel under the far corner belongs to it.
Rect SelectionIn(const OptionDialog& dialog, const StoredPicture& picture) {
    // The view gives its corners as points from 0 up to the full size, so 1 is added and the rest
    // cut off: in a picture 640 wide, 100 to 640 becomes 100 to 641 and then 100 to 640. A
    // selection without width or height counts as none and must be caught before the 1 is added.
    const Rect selection = ImgView_GetSelection(dialog.Item(View));
    if (selection.empty()) return {};
    return Rect_Intersect({selection.left, selection.top, selection.right + 1, selection.bottom + 1},
                          {0, 0, picture.size().cx, picture.size().cy});
}

void Edit(const OptionDialog& dialog, int tool, StoredPicture& picture) {
    const Rect selection = SelectionIn(dialog, picture);
    switch (tool) {
        case TurnLeft: return picture.edit.Turn(-1);
        case TurnRight: return picture.edit.Turn(1);
        case TurnOver: return picture.edit.Turn(2);
        case Mirror: return picture.edit.Mirror();
        case Flip: return picture.edit.Flip();
        case Crop:
            if (selection.empty()) return MsgBox_Warning(dialog.window(), Text::SelectFirst);
            // The selection is in pixels of the picture as edited so far, which is why the size of
            // the unedited file goes along.
            return picture.edit.Crop(selection, picture.file.info().size);
    }
}

}  // namespace

// The function keeps its own copy of the picture, so a view can render again at another zoom after
// the caller's picture has changed. Contrast is applied to each rendering and never to the stored
// data.
ViewedPicture Pic_AsViewed(const StoredPicture& picture, int contrast) {
    return {picture.size(),
            [=](int longest) { return Image_Tone(picture.Render(longest), {.contrast = contrast}); }};
}

void PicView_Run(Window owner, const ViewedPicture& picture) {
    OptionDlg_Run(owner, nullptr, 0,
                  {.dialog = "VKWDLGQXIMGVIEWER",
                   .prepare = [&](OptionDialog& dialog) { ImgView_SetPicture(dialog.Item(View), picture); },
                   .changed = Zoom,
                   .message = GrowingPicture(GrowingPicture::LargeSquare)});
}

bool PicEdit_Edit(Window owner, StoredPicture& picture, int contrast, bool loses_detail) {
    StoredPicture edited = picture;
    const auto changed = [&](OptionDialog& dialog, int control) {
        const PictureEdit before = edited.edit;
        Edit(dialog, control, edited);
        // Giving the view a picture clears its selection and returns to the fitting zoom, so this
        // must not happen for zoom buttons or while the user drags a selection. Control 0 brings
        // the first picture, which `prepare` doesn't set.
        if (control == 0 || edited.edit != before)
            ImgView_SetPicture(dialog.Item(View), Pic_AsViewed(edited, contrast));
        // Comes after the picture is set, since that may have changed the zoom to be shown.
        Zoom(dialog, control);
        const Rect selection = ImgView_GetSelection(dialog.Item(View));
        ShowPixels(dialog, SizeText, edited.size().cx, edited.size().cy);
        ShowPixels(dialog, SelectionText, selection.width(), selection.height());
    };
    const auto prepare = [&](OptionDialog& dialog) {
        if (!loses_detail) dialog.Hide({LossText});
        dialog.MarkChanged();  // OK counts, also with the picture as it is
    };
    if (!OptionDlg_Run(owner, nullptr, 0,
                       {.dialog = "VKWDLGQXIMGEDITOR",
                        .prepare = prepare,
                        .changed = changed,
                        .message = GrowingPicture(GrowingPicture::LargeDialog)}))
        return false;
    picture = edited;
    return true;
}

int PicContrast_Run(Window owner, const PicImage& preview, int contrast) {
    // These numbers belong to another dialog and overlap with those above: 1002 is the bar here
    // and ZoomOut there.
    enum { Number = 1000, Preview = 1001, Bar = 1002 };
    ValueBar bar{.control = Bar, .number = Number, .minimum = -100, .maximum = 100, .value = contrast};
    const auto message = [&](OptionDialog& dialog, unsigned what, WParam wParam,
                             LParam) -> std::optional<LResult> {
        if (!bar.Follow(dialog.window(), what, wParam)) return std::nullopt;
        // While the thumb is dragged the preview keeps its old tone; the next message that isn't
        // SB_THUMBTRACK brings it up to date.
        const bool is_dragging = what == WM_HSCROLL && LoWord(wParam) == SB_THUMBTRACK;
        if (!is_dragging)
            PicPreview_ShowImage(dialog.Item(Preview), Image_Tone(preview, {.contrast = bar.value}), 0);
        dialog.MarkChanged();
        // For WM_INITDIALOG, 1 lets Windows set the focus to the first control.
        return what == WM_INITDIALOG ? 1 : 0;
    };
    return OptionDlg_Run(owner, nullptr, 0, {.dialog = "VKWDLGQXIMGCONTRAST", .message = message}) ? bar.value
                                                                                                   : contrast;
}
