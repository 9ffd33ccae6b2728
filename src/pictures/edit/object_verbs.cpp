/*
 * Carries out a verb that the user chose for an attachment, and tells whether the attachment
 * changed. Obj_DoVerb is the entry: it sends OLE objects to DoObjectVerb and pictures to viewing,
 * contrast or editing. The picture paths first go through LoadSound, except for taking a picture
 * again from its source. Changes to a stored picture or its contrast are made as actions with an
 * undo text, and not at all when the result equals what was there.
 */
#include "pictures/edit/object_verbs.h"

#include "pictures/edit/picture_dialogs.h"
#include "pictures/edit/shared_change.h"
#include "pictures/input/insert_picture.h"
#include "pictures/input/photo_cd_dialog.h"
#include "pictures/objects/open_objects.h"
#include "pictures/objects/play_dialog.h"
#include "pictures/store/embedded_file.h"
#include "pictures/store/object_draw.h"
#include "pictures/store/picture_cache.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "texts/pictures.h"
#include "texts/undo.h"

namespace {

// None, and the user knows why, when it can't be shown.
std::optional<StoredPicture> LoadSound(const FamilyFile& file, RecordNo attachment, Window window) {
    StoredPicture picture;
    {
        // The wait cursor ends with this block, before a message box opens.
        const CursorScope wait;
        picture = Pic_Load(file, attachment);
        // The rendered preview is thrown away; it only proves that the data can be turned into an
        // image.
        if (picture.Render(PreviewPixels)) return picture;
    }
    if (picture.file.fault() == PictureFault::NoConverter)
        MsgBox_String(window, Pic_FaultText(PictureFault::NoConverter, picture.data.file_name),
                      MB_OK | MB_ICONEXCLAMATION);
    else
        MsgBox_Warning(window, Text::ObjectIsDamaged);
    return std::nullopt;
}

void Pic_ViewStored(const FamilyFile& file, RecordNo attachment, Window window) {
    if (const auto picture = LoadSound(file, attachment, window))
        PicView_Run(window, Pic_AsViewed(*picture, Obj_GetContrast(file, attachment)));
}

bool EditStored(FamilyFile& file, RecordNo attachment, Window window) {
    std::optional<StoredPicture> picture = LoadSound(file, attachment, window);
    if (!picture) return false;
    const PictureEdit before = picture->edit;
    // OK without a real change counts as no change, so no undo step arises and the picture isn't
    // stored again.
    if (!PicEdit_Edit(window, *picture, Obj_GetContrast(file, attachment)) || picture->edit == before)
        return false;
    const std::optional<NewContent> content = Pic_MakeContent(*picture);
    return content && Obj_Replace(file, Undo::EditPicture, attachment, window, *content);
}

// Pictures of the other kinds have no source to return to and are edited as stored, whatever
// `may_edit_stored` says.
bool Obj_EditPicture(FamilyFile& file, RecordNo attachment, Window window, bool may_edit_stored) {
    const int kind = Attch_GetType(file, attachment);
    if (kind != PictureFromFile && kind != PicturePhotoCd) return EditStored(file, attachment, window);
    // In the first question Yes means the source and No the stored picture. The second has only OK
    // and Cancel, so IDNO can't come from it, and OK goes on to the source.
    const int answer =
        may_edit_stored ? MsgBox_StringId(window, Text::FromSourceOrStored, MB_YESNOCANCEL | MB_ICONQUESTION)
                        : MsgBox_StringId(window, Text::TakeAgain, MB_OKCANCEL | MB_ICONEXCLAMATION);
    if (answer == IDCANCEL) return false;
    if (answer == IDNO) return EditStored(file, attachment, window);
    return (kind == PicturePhotoCd ? PhotoCd_Pick : Pic_InsertFromFile)(file, attachment, window, true) != 0;
}

bool Obj_AdjustContrast(FamilyFile& file, RecordNo attachment, Window window) {
    const std::optional<StoredPicture> picture = LoadSound(file, attachment, window);
    if (!picture) return false;
    const int before = Obj_GetContrast(file, attachment);
    // The preview is handed over without contrast, because the dialog applies the chosen value
    // itself. After Cancel it returns `before`, which ends the matter below.
    const int contrast = PicContrast_Run(window, picture->Render(PreviewPixels), before);
    // Attachments that share the object must look alike, so the whole ring gets the value in one
    // action.
    return contrast != before && Obj_RunAction(file, Undo::PictureContrast, [&] {
               for (const RecordNo each : Obj_GetRing(file, attachment))
                   Obj_SetContrast(file, each, contrast);
           });
}

// False for an object that has no look of its own.
bool ViewObject(const FamilyFile& file, RecordNo attachment, Window window) {
    // Asking for a single pixel is enough to find out whether there is a look to show.
    if (!Pic_GetPixels(file, attachment, {1, 1})) return false;
    const Size units = Obj_GetSize(file, attachment);
    constexpr int units_per_pixel = 25;
    const auto render = [&](int longest) { return Pic_GetPixels(file, attachment, {longest, longest}); };
    // Adding 1 keeps a tiny object from getting size 0: 2540 units become 101 + 1 = 102 pixels, 10
    // units become 1. `render` refers to the parameters, so the viewer must be done with it before
    // this returns.
    PicView_Run(window, {{units.cx / units_per_pixel + 1, units.cy / units_per_pixel + 1}, render});
    return true;
}

bool DoObjectVerb(FamilyFile& file, RecordNo attachment, Window window, int verb) {
    // Only closing can report a change; the verbs below merely start something and end in false.
    if (verb == VerbDone) return Ole_CloseObject(file, attachment, window);
    const std::optional<ObjectInfo> info = Obj_GetInfo(file, Attch_GetObj(file, attachment));
    if (!info)
        MsgBox_Warning(window, Text::ObjectIsDamaged);
    else if (info->Plays() && (verb == VerbPrimary || verb == VerbView))
        Ole_PlayObject(file, attachment, window);
    else if (verb != VerbView || !ViewObject(file, attachment, window))
        Ole_OpenObject(file, attachment, window);
    return false;
}

}  // namespace

bool Obj_DoVerb(FamilyFile& file, RecordNo attachment, Window window, int verb) {
    if (attachment && Attch_GetType(file, attachment) == AttchOle)
        return DoObjectVerb(file, attachment, window, verb);
    if (!Obj_IsPicture(file, attachment)) return false;
    // In a read-only file each verb for a picture turns into looking, which also keeps the editing
    // cases out of reach.
    switch (file.IsReadOnly() ? VerbView : verb) {
        case VerbPrimary:
        case VerbView: Pic_ViewStored(file, attachment, window); return false;
        case VerbContrast: return Obj_AdjustContrast(file, attachment, window);
        case VerbEdit:
        // VerbEdit lets the user choose between source and stored picture; VerbRetake offers only
        // the source, where there is one.
        case VerbRetake: return Obj_EditPicture(file, attachment, window, verb == VerbEdit);
        default: return false;
    }
}
