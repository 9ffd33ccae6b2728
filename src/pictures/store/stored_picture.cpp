/*
 * Moves pictures between the family file's object parts and StoredPicture, and renders them as
 * JPEG for use elsewhere. Pic_Load gathers the image, the edit and the attachment data.
 * Pic_ExportJpeg renders what it loaded, and Obj_ExportPicture writes that result to disk. A new
 * picture takes the other way, from Pic_New through Pic_MakeContent.
 */
#include "pictures/store/stored_picture.h"

#include "pictures/store/object_draw.h"
#include "platform/base/files/files.h"

StoredPicture Pic_Load(const FamilyFile& file, RecordNo attachment) {
    if (!Obj_IsPicture(file, attachment)) return {};
    const FILEID id = Attch_GetObj(file, attachment);
    // A missing part becomes empty text here, so damage shows in the PictureFile's fault and not
    // as an error. Without attachment data, the kind still comes from the attachment's type.
    return {PictureFile(Obj_Share(Ole_ReadStream(file, id, ObjPart::Image).value_or(""))),
            PicEdit_Decode(Ole_ReadStream(file, id, ObjPart::Edit).value_or("")),
            Obj_ReadAttchData(file, attachment).value_or(AttchData{.kind = Attch_GetType(file, attachment)})};
}

StoredPicture Pic_New(PictureFile file, const std::string& path, int compression) {
    // A copy, because `file` is moved from in the return below, which still needs the turns and
    // mirroring.
    const ImageInfo info = file.info();
    const int kind = info.two_colors ? PictureTwoColors : path.empty() ? PictureWithoutFile : PictureFromFile;
    return {.file = std::move(file),
            .edit = {.mirrored = info.mirrored, .quarter_turns = info.quarter_turns},
            .data = {.kind = kind, .compression = compression, .file_name = ToUtf16(path)}};
}

std::optional<NewContent> Pic_MakeContent(const StoredPicture& picture) {
    const PicImage preview = picture.Render(PreviewPixels);
    if (!preview) return std::nullopt;
    NewContent content{.kind = picture.data.kind, .size = picture.size(), .data = picture.data};
    content.parts[ObjPart::Image] = picture.file.bytes();
    // Only a changed picture gets an Edit part; Pic_Load passes empty text to PicEdit_Decode when
    // there is none.
    if (picture.edit != PictureEdit{}) content.parts[ObjPart::Edit] = Obj_Share(PicEdit_Encode(picture.edit));
    // A small picture is always shown from its preview, which must then be as good as itself.
    Obj_AddPreviews(content, preview,
                    picture.file.info().two_colors || PicImage_GetSize(preview) == content.size);
    return content;
}

std::u16string Pic_GetFileName(const FamilyFile& file, RecordNo attachment) {
    return Obj_IsPicture(file, attachment)
               ? Obj_ReadAttchData(file, attachment).value_or(AttchData{}).file_name
               : u"";
}

std::string Pic_ExportJpeg(const FamilyFile& file, RecordNo attachment, int longest) {
    constexpr int quality = 85;
    const PicImage image = Pic_Load(file, attachment).Render(longest);
    return image
               ? Image_EncodeJpeg(Image_Tone(image, {.contrast = Obj_GetContrast(file, attachment)}), quality)
               : "";
}

bool Obj_ExportPicture(const FamilyFile& file, RecordNo attachment, const std::string& path, int longest) {
    const std::string jpeg = Pic_ExportJpeg(file, attachment, longest);
    // Checked before SafeFile is made, so a failed export doesn't touch the path.
    if (jpeg.empty()) return false;
    SafeFile to(path);
    to.Write(jpeg);
    to.Commit();
    return true;
}
