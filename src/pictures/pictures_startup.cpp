#include "pictures/pictures_startup.h"

#include "pictures/store/object_draw.h"
#include "pictures/store/picture_cache.h"
#include "pictures/store/stored_picture.h"
#include "storage/file/file_hooks.h"
#include "storage/objects/object_store.h"
#include "viewkit/view/view_services.h"

namespace {

bool AreFromSameFile(const FamilyFile& file, RecordNo a, RecordNo b) {
    const std::u16string name = Pic_GetFileName(file, a);
    return !name.empty() && name == Pic_GetFileName(file, b);
}

}  // namespace

void Obj_Startup() {
    ObjStore_SetHooks({.drop = Pic_Forget, .copied = Obj_RenumberAttchData, .same_picture = AreFromSameFile});
    File_SetHooks(FileModule::Pictures, {.release = Pic_ForgetFile});
    Check_SetObjectTest(Ole_CheckObject);
    View_Services().object_size = Obj_GetSize;
    View_Services().draw_object = Obj_Draw;
}
