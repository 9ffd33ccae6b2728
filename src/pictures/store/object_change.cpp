/*
 * Writes new content into the family file and lets attachments show, share or lose it. The new
 * object is written first, then the attachments are pointed at it, and an object that nobody shows
 * any more is freed last. Attachments with the same object form a ring, which decides whether an
 * object may be freed. Only Obj_RunAction begins an undo action; the other functions count on the
 * caller having begun one.
 */
#include "pictures/store/object_change.h"

#include "pictures/store/object_draw.h"
#include "pictures/store/picture_edit.h"
#include "platform/base/errors/error.h"
#include "storage/books/book_objects.h"
#include "storage/objects/object_store.h"
#include "storage/pages/undo.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr int kPreviewQuality = 90;

// In two steps, because the ATTCHDATA record holds the id of its own object, which is known only
// once the storage exists.
FILEID Write(FamilyFile& file, const NewContent& content) {
    const FILEID id = Ole_CreateStorage(file, content.parts);
    if (content.data) Ole_WriteStream(file, id, ObjPart::AttchData, Obj_EncodeAttchData(*content.data, id));
    return id;
}

void Show(FamilyFile& file, RecordNo attachment, FILEID id, const NewContent& content) {
    Attch_SetObj(file, attachment, id);
    Attch_SetType(file, attachment, content.kind);
    Attch_SetNumber(file, attachment, ATTCH_WIDTH, static_cast<std::uint32_t>(content.size.cx));
    Attch_SetNumber(file, attachment, ATTCH_HEIGHT, static_cast<std::uint32_t>(content.size.cy));
}

// -> the object that only this attachment showed, which is the caller's to free; 0 when others still do.
FILEID LeaveRing(FamilyFile& file, RecordNo attachment) {
    // Must be asked before leaving: afterwards the attachment stands alone in any case, and an
    // object that others show would be freed.
    const FILEID own = Attch_GetRing(file, attachment).empty() ? Attch_GetObj(file, attachment) : 0;
    Attch_JoinObjectRing(file, attachment, 0);
    return own;
}

}  // namespace

void Obj_AddPreviews(NewContent& content, const PicImage& look, bool lossless) {
    const Size size = PicImage_GetSize(look), small = Pic_FitSize(size, ThumbnailPixels);
    content.parts[ObjPart::Thumbnail] = Obj_Share(Image_EncodePng(Image_Scale(look, small)));
    // JPEG knows no transparency, so a transparent look becomes a PNG even when loss is allowed.
    content.parts[ObjPart::Preview] =
        Obj_Share(lossless || Image_IsTransparent(look) ? Image_EncodePng(look)
                                                        : Image_EncodeJpeg(look, kPreviewQuality));
}

bool Obj_RunAction(FamilyFile& file, int code, const std::function<void()>& work) {
    try {
        const UndoAction action(file, code);
        work();
        return true;
    } catch (const ProgramError& error) {
        // Graver errors go on to the caller. The action is already destroyed here, as it lives in
        // the try block.
        if (ErrorLevel(error.code()) > LevelEndsCommand) throw;
        return false;
    }
}

RecordNo Obj_StoreContent(FamilyFile& file, RecordNo target, const NewContent& content) {
    const FILEID id = Write(file, content);
    // A target that shows something already is left as it is, and a new attachment is made.
    const bool fills = target && Attch_GetType(file, target) == AttchNone;
    if (fills) Book_FollowObject(file, target, id);
    const RecordNo attachment = fills ? target : Attch_Create(file, 0);
    // The answer can be dropped: a new attachment or a caption has no object to free.
    LeaveRing(file, attachment);  // copies of the caption stay captions
    Show(file, attachment, id, content);
    Attch_SetObjType(file, attachment,
                     content.kind == AttchOle         ? ObjTypeOther
                     : content.kind == PicturePhotoCd ? ObjTypePhotoCd
                                                      : ObjTypePicture);
    return attachment;
}

void Obj_ReplaceContent(FamilyFile& file, RecordNo attachment, const NewContent& content, bool alone) {
    const FILEID id = Write(file, content);
    for (const RecordNo each : alone ? std::vector{attachment} : Obj_GetRing(file, attachment))
        Book_FollowObject(file, each, id);
    // If three share the object and one is replaced alone, LeaveRing gives 0 and the ring below is
    // just that one; the other two keep the old object. Otherwise all three move, and the old
    // object is freed.
    const FILEID old = alone ? LeaveRing(file, attachment) : Attch_GetObj(file, attachment);
    for (const RecordNo each : Obj_GetRing(file, attachment)) Show(file, each, id, content);
    ObjStore_FreeFileId(file, old);
    Obj_PostChanged(id, true);
}

void Obj_Unshare(FamilyFile& file, RecordNo attachment) {
    const std::vector<RecordNo> others = Attch_GetRing(file, attachment);
    if (others.empty()) return;
    // The others must be listed before the attachment leaves them; they stay a ring among
    // themselves, around the copy.
    const FILEID own = Attch_GetObj(file, attachment), copy = ObjStore_CopyObject(file, own, file, true);
    LeaveRing(file, attachment);
    Attch_SetObj(file, attachment, own);
    for (const RecordNo other : others) {
        Book_FollowObject(file, other, copy);
        Attch_SetObj(file, other, copy);
    }
    // The copied record still holds the id of the original. Once is enough, since all the others
    // show the same copy.
    Obj_RenumberAttchData(file, others.front());
}

void Obj_RemoveContent(FamilyFile& file, RecordNo attachment) {
    ObjStore_FreeFileId(file, LeaveRing(file, attachment));
    // Sets object, width and height to 0; the caption isn't touched.
    Show(file, attachment, 0, {.kind = AttchNone});
}

RecordNo Obj_NewCaptionedAttch(FamilyFile& file, std::u16string_view caption) {
    const RecordNo attachment = Attch_Create(file, 0);
    Attch_SetObjType(file, attachment, ObjTypeOther);
    Attch_SetText(file, attachment, ATTCH_CAPTION, caption);
    return attachment;
}

std::vector<RecordNo> Obj_GetRing(const FamilyFile& file, RecordNo attachment) {
    std::vector<RecordNo> ring = Attch_GetRing(file, attachment);
    ring.insert(ring.begin(), attachment);
    return ring;
}

void Obj_SetContrast(FamilyFile& file, RecordNo attachment, int contrast) {
    contrast = std::clamp(contrast, -100, 100);
    // The field is unsigned, so negative values are stored above 100: -30 as 130, -100 as 200.
    // Obj_GetContrast turns them back.
    Attch_SetNumber(file, attachment, ATTCH_CONTRAST,
                    static_cast<std::uint32_t>(contrast < 0 ? 100 - contrast : contrast));
}

int Pic_GetFade(const FamilyFile& file, RecordNo attachment) {
    // Fade and contrast share one field; a negative contrast reads as no fade.
    return std::max(0, Obj_GetContrast(file, attachment));
}
void Pic_SetFade(FamilyFile& file, RecordNo attachment, int percent) {
    Obj_SetContrast(file, attachment, std::max(0, percent));
}

void Obj_PostChanged(FILEID id, bool resized) {
    // Posted, not sent: the view hears of it from the message loop, not within this call.
    Window_PostMessage(GlobalWnd(), MAIN_OBJECT_CHANGED, resized, static_cast<LParam>(id));
}
