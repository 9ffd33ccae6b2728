#pragma once
// Giving attachments a picture or an object.
//
// Whatever it comes from (a file, a disc, a scanner, the clipboard) becomes a NewContent first. That is the
// slow part, which may fail or ask; storing it and giving the attachment its owner then are one action:
//
//     const std::optional<NewContent> content = Pic_MakeContent(Pic_New(PictureFile::FromPath(path), path));
//     Obj_RunAction(file, Undo::InsertPicture, [&] { Place(Obj_StoreContent(file, 0, *content)); });

#include <functional>

#include "pictures/store/object_records.h"
#include "pictures/store/object_streams.h"
#include "platform/ui/images/image.h"
#include "texts/undo.h"

struct NewContent {
    int kind = AttchOle;  // or a PictureKind
    Size size;            // of a picture in pixels, of an object in 1/100 mm
    ObjParts parts;
    std::optional<AttchData> data;  // of a picture
};
void Obj_AddPreviews(NewContent& content, const PicImage& look, bool lossless);

// Begins the action and does the work. An error that ends a command takes this action back, and no other; the
// user has read about it, and the answer is false.
bool Obj_RunAction(FamilyFile& file, int action, const std::function<void()>& work);

// Into `target` if that is only a caption so far, else into a new attachment, which is the answer. Give a new
// one its owner before anything waits for the user: a pause saves the action as it is.
RecordNo Obj_StoreContent(FamilyFile& file, RecordNo target, const NewContent& content);
// In place of what the attachment shows, for all that share it or for this one `alone`.
void Obj_ReplaceContent(FamilyFile& file, RecordNo attachment, const NewContent& content, bool alone);
// The attachment keeps its object; those that shared it move to a copy.
void Obj_Unshare(FamilyFile& file, RecordNo attachment);
// It is only a caption again. Others that shared its object keep that.
void Obj_RemoveContent(FamilyFile& file, RecordNo attachment);
RecordNo Obj_NewCaptionedAttch(FamilyFile& file, std::u16string_view caption);

// Itself first, then all that share its object.
std::vector<RecordNo> Obj_GetRing(const FamilyFile& file, RecordNo attachment);
void Obj_SetContrast(FamilyFile& file, RecordNo attachment, int contrast);  // -100 to 100; of this one alone

// How pale a chart's background is, 0 to 100 percent. It takes the place of the contrast.
int Pic_GetFade(const FamilyFile& file, RecordNo attachment);
void Pic_SetFade(FamilyFile& file, RecordNo attachment, int percent);

// Tells the view on the screen, by MAIN_OBJECT_CHANGED, to paint anew; `resized`: to lay out anew.
void Obj_PostChanged(FILEID id, bool resized);
