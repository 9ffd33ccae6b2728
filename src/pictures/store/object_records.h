#pragma once
// The two small records that tell what a storage holds: ATTCHDATA of a picture, OBJSITEDATA of an object.

#include <optional>
#include <string>

#include "platform/ui/drawing/geometry.h"
#include "storage/check/check_context.h"
#include "storage/objects/attachment.h"
#include "texts/shared.h"

// Beside those of AttchType.
enum PictureKind { PictureFromFile = 3, PictureTwoColors = 4, PicturePhotoCd = 6, PictureWithoutFile = 7 };

// What the user calls it (ATTCH_OBJ_TYPE). Its name is text ObjTypeNames + type.
enum ObjType { ObjTypeAll = 1, ObjTypePhotoCd, ObjTypePicture, ObjTypeOther = 9 };
inline constexpr int ObjTypeNames = Text::AllCategories - ObjTypeAll;

bool Obj_IsPicture(const FamilyFile& file, RecordNo attachment);  // false for 0

// Where a picture came from.
struct AttchData {
    int kind = PictureWithoutFile;
    int compression = 0;       // the setting that it was stored with
    std::u16string file_name;  // a path of more than 259 units isn't kept
    // Photo CD
    std::u16string disc;
    int number = 0;
    int resolution = 0;
};
std::string Obj_EncodeAttchData(const AttchData& data, FILEID id);
std::optional<AttchData> Obj_ReadAttchData(const FamilyFile& file, RecordNo attachment);
// After its storage was copied: the record names the storage that it lies in.
void Obj_RenumberAttchData(FamilyFile& file, RecordNo attachment);

struct ObjSiteData {
    Size extent;  // 1/100 mm
    bool as_icon = false;
    bool embedded_file = true;  // else an object that a program of another system has stored
    std::u16string type_name;   // 32 units are kept
};
std::string Obj_EncodeSiteData(const ObjSiteData& data);
std::optional<ObjSiteData> Obj_ReadSiteData(const FamilyFile& file, FILEID id);

// For the check of the family file: the record that the attachment's kind calls for.
void Ole_CheckObject(CheckContext& context, FILEID id, RecordNo attachment);
