/*
 * Hangs this folder's functions into the hooks and service tables of the storage, the integrity
 * check and the views, so that those can drop, copy, measure, draw and open objects. Obj_Startup
 * does all of it in one go, and must have run before one of those callers meets an object.
 */
#include "pictures/pictures_startup.h"

#include "pictures/chart_pictures.h"
#include "pictures/edit/object_verbs.h"
#include "pictures/edit/picture_view_control.h"
#include "pictures/input/photo_cd_slides_control.h"
#include "pictures/objects/object_clipboard.h"
#include "pictures/objects/object_menus.h"
#include "pictures/objects/open_objects.h"
#include "pictures/store/object_draw.h"
#include "pictures/store/picture_cache.h"
#include "pictures/store/shown_picture.h"
#include "pictures/store/stored_picture.h"
#include "storage/file/file_hooks.h"
#include "storage/objects/object_store.h"
#include "viewkit/view/view_services.h"

namespace {

// Equal means the same name, unit for unit. A picture without a name matches nothing, or all
// nameless ones would pass for the same picture.
bool AreFromSameFile(const FamilyFile& file, RecordNo a, RecordNo b) {
    const std::u16string name = Pic_GetFileName(file, a);
    return !name.empty() && name == Pic_GetFileName(file, b);
}

}  // namespace

void Obj_Startup() {
    ObjStore_SetHooks({.drop = Pic_Forget,
                       .copied = Obj_RenumberAttchData,
                       .copy_shown = Pic_CopyShown,
                       .same_picture = AreFromSameFile});
    File_SetHooks(FileModule::Pictures, {.give_up = Obj_ForgetUndone, .release = Pic_ForgetFile});
    Attch_SetForget(Obj_ForgetAttch);
    Check_SetObjectTest(Ole_CheckObject);
    ImgView_RegisterClass();
    PhotoCd_RegisterClass();
    Pic_EnterViewDialogs();

    // A reference: the assignments must land in the one table that the views ask.
    ViewServices& services = View_Services();
    services.object_size = Obj_GetSize;
    services.draw_object = Obj_Draw;
    // In an archive whatever verb was asked for becomes VerbView.
    services.run_object = [](ViewState& view, RecordNo attachment, const Rect&, int verb) {
        return Obj_DoVerb(*view.owner->file, attachment, view.window,
                          view.owner->archive_mode ? VerbView : verb);
    };
    services.copy_object = [](ViewState& view, RecordNo attachment) {
        Ole_CopyToClipboard(*view.owner->file, attachment);
    };
    services.object_menu = [](const ViewState& view, RecordNo attachment, Menu popup) {
        Ole_UpdateEditMenu(*view.owner, attachment, popup);
    };
    services.context_menu = [](ViewState& view, RecordNo attachment, Point at) {
        Ole_ContextMenu(*view.owner, attachment, at);
    };
}
