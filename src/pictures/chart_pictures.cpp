/*
 * Enters the dialogs behind the picture and caption commands of a view. Each way of getting a
 * picture ends with an attachment number, 0 for none, which Place flags as owned by the style and
 * puts at the centre of the view. All commands but More About are refused, before their dialog
 * opens, when the file is read-only or the view's owner is in archive mode.
 */
#include "pictures/chart_pictures.h"

#include "pictures/edit/more_about_dialog.h"
#include "pictures/input/insert_picture.h"
#include "pictures/input/photo_cd_dialog.h"
#include "pictures/input/scanner.h"
#include "pictures/input/scrapbook_picker.h"
#include "pictures/objects/owned_copy.h"
#include "platform/base/text/locale.h"
#include "storage/styles/placed_items.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_services.h"

namespace {

FamilyFile& FileOf(const ViewState& view) { return *view.owner->file; }
bool IsReadOnly(const ViewState& view) { return FileOf(view).IsReadOnly() || view.owner->archive_mode; }
RecordNo Selected(const ViewState& view) {
    return static_cast<RecordNo>(Window_SendMessage(view.window, VIEW_GET_OBJECT));
}

bool MoreAbout(ViewState& view) {
    const RecordNo attachment = Selected(view);
    return Scrap_RunInfoDialog(FileOf(view), attachment, view.window, Obj_GetOwner(FileOf(view), attachment),
                               IsReadOnly(view));
}

// Within the action that made it.
bool Place(ViewState& view, RecordNo attachment) {
    if (!attachment) return false;
    Attch_SetFlag(FileOf(view), attachment, ATTCH_STYLE_OWNER, true);
    View_PlacePictureAtCentre(view, attachment);
    return true;
}

bool FromFile(ViewState& view) {
    return Place(view, Pic_InsertFromFile(FileOf(view), 0, view.window, false));
}
bool FromPhotoCd(ViewState& view) { return Place(view, PhotoCd_Pick(FileOf(view), 0, view.window, false)); }
bool FromScanner(ViewState& view) { return Place(view, Twain_Acquire(FileOf(view), 0, view.window)); }

bool FromScrapbook(ViewState& view) {
    FamilyFile& file = FileOf(view);
    const ScrapbookChoice choice = Pic_InsertScrapbookPicture(file, view.window, {view.owner->individual});
    // The chart gets a copy, and the flags are set on that, not on the chosen attachment. Copy,
    // caption flag and placing form one action, since Place opens none itself.
    return choice.attachment && Obj_RunAction(file, Undo::ScrapbookPicture, [&] {
               const RecordNo copy = Pic_DuplicateWithOrigin(file, choice.attachment);
               Attch_SetFlag(file, copy, ATTCH_SHOW_CAPTION, choice.show_caption);
               Place(view, copy);
           });
}

// Of a placed picture; for 0, a new caption that stands alone.
bool CaptionDlg_Run(ViewState& view, RecordNo attachment) {
    enum { Text = 1002, Shown = 1003 };
    FamilyFile& file = FileOf(view);
    // Three cases meet here: 0 is a caption still to be made, an attachment without an object is a
    // caption that stands alone, and one with an object is a picture.
    const bool has_picture = attachment && Attch_GetObj(file, attachment);
    std::u16string caption = attachment ? Attch_GetText(file, attachment, ATTCH_CAPTION) : u"";
    // A caption alone counts as shown; its check box is hidden, so OK writes the flag as true.
    bool shown = !has_picture || Attch_GetFlag(file, attachment, ATTCH_SHOW_CAPTION);
    const auto prepare = [&](OptionDialog& dialog) {
        if (!has_picture) dialog.Hide({Shown});
    };
    if (!OptionDlg_Run(view.window, nullptr, 0,
                       {.dialog = "VKWDLGEDITCAPTION",
                        .options = {Option_Text(Text, &caption, 255), Option_Check(Shown, &shown)},
                        .prepare = prepare}))
        return false;
    caption = String_Trim(caption);
    // Trimmed first, so a new caption of mere spaces is dropped like an empty one. An existing
    // caption may be emptied.
    if (!attachment && caption.empty()) return false;
    return Obj_RunAction(file, Undo::Caption, [&] {
        if (attachment) {
            Attch_SetText(file, attachment, ATTCH_CAPTION, caption);
            return Attch_SetFlag(file, attachment, ATTCH_SHOW_CAPTION, shown);
        }
        const RecordNo fresh = Obj_NewCaptionedAttch(file, caption);
        Attch_SetFlag(file, fresh, ATTCH_IS_PICCAPT, true);
        // Has to come before the pictures are loaded below: the new caption is taken for the last
        // of them, which with four placed is the one at index 3.
        Place(view, fresh);
        // Selected, so that the arrow keys move it out from behind a box.
        view.selected_picture = static_cast<int>(BoxDelta_LoadPictures(file, view.style).size()) - 1;
    });
}

}  // namespace

void Pic_EnterViewDialogs() {
    // The check runs at each command, not when the dialog is entered, since each view brings its
    // own file.
    const auto changing = [](int command, auto dialog) {
        View_SetDialog(command, {}, [=](ViewState& view) { return !IsReadOnly(view) && dialog(view); });
    };
    // Open in read-only files too; MoreAbout passes that state on to its dialog.
    View_SetDialog(CommandMoreAboutObject, {}, MoreAbout);
    changing(CommandPictureFromFile, FromFile);
    changing(CommandPictureFromCd, FromPhotoCd);
    changing(CommandPictureFromScanner, FromScanner);
    changing(CommandPictureFromScrapbook, FromScrapbook);
    changing(CommandInsertCaption, [](ViewState& view) { return CaptionDlg_Run(view, 0); });
    changing(CommandPictureCaption, [](ViewState& view) { return CaptionDlg_Run(view, Selected(view)); });
}
