/*
 * Puts an attachment on the clipboard and makes new attachments from it. Ole_CopyToClipboard reads
 * everything into a CopiedObject, keeps a duplicate in the file if it can be written, and offers a
 * mark, with pixels beside it for a picture. The offer owns the CopiedObject while on_clipboard
 * only watches it, so it goes when the offer is released. Pasting compares marks: the file it came
 * from duplicates its own record, any other builds a new one from what was read.
 */
#include <unistd.h>

#include "pictures/objects/copied_object.h"
#include "pictures/objects/object_clipboard.h"
#include "pictures/objects/owned_copy.h"
#include "pictures/store/object_draw.h"
#include "pictures/store/stored_picture.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"

struct CopiedObject {
    std::string mark;  // on the clipboard
    // False when there is an object whose main part couldn't be read. Then only the file it came
    // from can paste it.
    bool complete = true;
    std::optional<NewContent> content;  // none for a mere caption
    std::map<FIELDCODE, std::u16string> texts;
    DateValue date;
    int type = 0;
    int contrast = 0;
};

namespace {

constexpr char kMarkType[] = "application/x-vinekeep-attachment";

std::weak_ptr<const CopiedObject> on_clipboard;  // the clipboard holds it

// The mark that the file's clipboard attachment stands for.
struct CopiedFromFile {
    std::string mark;
};

// Both are needed: the mark shows that this was the file's latest copy, and the clipboard
// attachment must still be there to duplicate. A copy from a read-only file sets neither and is
// pasted from memory.
bool IsFrom(const FamilyFile& file, const CopiedObject& copied) {
    return File_State<CopiedFromFile>(file).mark == copied.mark && Attch_GetClipboard(file);
}

// Parts that the object lacks are left out of the map. Only the main one is required, Content for
// an object and Image for a picture; without it the result is empty, as for a mere caption.
std::optional<NewContent> ReadContent(const FamilyFile& file, RecordNo attachment) {
    NewContent content{.kind = Attch_GetType(file, attachment),
                       .size = {static_cast<int>(Attch_GetNumber(file, attachment, ATTCH_WIDTH)),
                                static_cast<int>(Attch_GetNumber(file, attachment, ATTCH_HEIGHT))}};
    for (const ObjPart part : {ObjPart::Image, ObjPart::Edit, ObjPart::Content, ObjPart::Name,
                               ObjPart::SiteData, ObjPart::Thumbnail, ObjPart::Preview})
        if (auto bytes = Ole_ReadStream(file, Attch_GetObj(file, attachment), part))
            content.parts[part] = Obj_Share(std::move(*bytes));
    if (!content.parts.contains(content.kind == AttchOle ? ObjPart::Content : ObjPart::Image))
        return std::nullopt;
    if (content.kind != AttchOle)
        content.data = Obj_ReadAttchData(file, attachment).value_or(AttchData{content.kind});
    return content;
}

// The process number in the mark keeps two running programs apart and the counter keeps copies
// apart: the third copy of process 4711 is "4711 3".
CopiedObject Read(const FamilyFile& file, RecordNo attachment) {
    static int copies = 0;
    CopiedObject copied{.mark = std::to_string(getpid()) + ' ' + std::to_string(++copies),
                        .content = ReadContent(file, attachment),
                        .date = Attch_GetDate(file, attachment),
                        .type = Attch_GetObjType(file, attachment),
                        .contrast = Obj_GetContrast(file, attachment)};
    // A caption without an object is complete though it has no content; an object that gave no
    // content is not.
    copied.complete = copied.content || !Attch_GetObj(file, attachment);
    for (const FIELDCODE field : {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION})
        copied.texts[field] = Attch_GetText(file, attachment, field);
    return copied;
}

// Other programs get the file itself only while it is all that the user sees: not what he has cropped away.
void OfferPicture(TransferOffer& offer, const CopiedObject& copied) {
    // Needs content with an Image part. The caller tests content->data, which ReadContent sets
    // only for pictures that have one.
    const ObjParts& parts = copied.content->parts;
    const SharedBytes bytes = parts.at(ObjPart::Image);
    const PictureEdit edit =
        parts.contains(ObjPart::Edit) ? PicEdit_Decode(*parts.at(ObjPart::Edit)) : PictureEdit{};
    if (const auto info = Image_Probe(*bytes); info && edit == PictureEdit{} && copied.contrast == 0)
        offer.bytes.emplace_back(info->media_type, [=] { return *bytes; });
    // Rendered when somebody asks for it. The lambda holds the bytes, the edit and the contrast by
    // value, so it needs neither the file nor `copied` any more.
    offer.pixels = [=, contrast = copied.contrast] {
        return Image_Tone(PictureFile(bytes).Render(edit), {contrast});
    };
}

// Undo doesn't take it back, so it stands between two commits.
bool KeepDuplicate(FamilyFile& file, RecordNo attachment) {
    const bool kept = Obj_RunAction(file, 0, [&] {
        // Since a duplicate is registered, what happens to the original later doesn't change what
        // is pasted.
        const RecordNo duplicate = Pic_DuplicateWithOrigin(file, attachment);
        Attch_SetFlag(file, duplicate, ATTCH_CLIPBOARD_OWNER, true);
        Attch_SetClipboard(file, duplicate);
    });
    Undo_BeginAction(file, 0);
    return kept;
}

}  // namespace

bool Ole_CopyToClipboard(FamilyFile& file, RecordNo attachment) {
    const CursorScope wait;
    const auto copied = std::make_shared<const CopiedObject>(Read(file, attachment));
    if (!file.IsReadOnly()) {
        if (!KeepDuplicate(file, attachment)) return false;
        // Set only after the duplicate is in place, so a failed copy can't tie a new mark to an
        // old clipboard attachment.
        File_State<CopiedFromFile>(file).mark = copied->mark;
    }
    TransferOffer offer;
    // This lambda's shared pointer is what keeps the CopiedObject alive after the function
    // returns.
    offer.bytes.emplace_back(kMarkType, [copied] { return copied->mark; });
    if (copied->content && copied->content->data) OfferPicture(offer, *copied);
    Clipboard_Offer(std::move(offer));
    on_clipboard = copied;
    return true;
}

// A mark from another running program has the right type but other text, and so isn't found. The
// pointer is only good while the clipboard keeps the offer: whoever serves messages in between
// must hold on_clipboard.
const CopiedObject* Ole_FindCopied(const Transfer& from) {
    const auto copied = on_clipboard.lock();
    return copied && std::ranges::count(from.MediaTypes(), kMarkType) && from.Bytes(kMarkType) == copied->mark
               ? copied.get()
               : nullptr;
}

bool Ole_ClipboardHasFileObject(const FamilyFile& file) {
    const CopiedObject* const copied = Ole_FindCopied(Clipboard_GetTransfer());
    return copied && IsFrom(file, *copied);
}

bool Ole_ClipboardNeedsFile(const FamilyFile& file) {
    return Ole_ClipboardHasFileObject(file) && !on_clipboard.lock()->complete;
}

bool Ole_CanPasteCopied(const FamilyFile& file, const CopiedObject& copied) {
    return copied.complete || IsFrom(file, copied);
}

RecordNo Ole_PasteCopied(FamilyFile& file, const CopiedObject& copied) {
    if (IsFrom(file, copied)) {
        // The clipboard's own duplicate stays where it is, so the same copy can be pasted again.
        const RecordNo duplicate = Attch_Duplicate(file, Attch_GetClipboard(file), 0);
        Attch_SetFlag(file, duplicate, ATTCH_IS_PICCAPT, false);
        return duplicate;
    }
    const auto held = on_clipboard.lock();  // storing serves messages, and the clipboard may change meanwhile
    // Ask Ole_CanPasteCopied first: an incomplete copy has no content and would become a bare
    // caption here.
    const RecordNo attachment =
        copied.content ? Obj_StoreContent(file, 0, *copied.content) : Attch_Create(file, 0);
    for (const auto& [field, text] : copied.texts) Attch_SetText(file, attachment, field, text);
    Attch_SetDate(file, attachment, copied.date);
    Attch_SetObjType(file, attachment, copied.type);
    Obj_SetContrast(file, attachment, copied.contrast);
    return attachment;
}
