/*
 * Turns a file's bytes into content that an attachment can show, and reads such content back. On
 * the way in, the cleaned name and the bytes decide the media type, and that decides how a preview
 * is made: drawn, rendered as a page, taken from a film, or not at all. On the way out, name and
 * type are worked out anew from the stored streams; the medium itself isn't stored.
 * Obj_LoadEmbedded and Obj_GetInfo ask the site data first, to tell embedded files from foreign
 * objects.
 */
#include "pictures/store/embedded_file.h"

#include "platform/base/message.h"
#include "platform/base/process.h"
#include "platform/ui/services/file_types.h"
#include "platform/ui/services/media.h"
#include "texts/pictures.h"
#include "viewkit/drawing/gfx.h"

namespace {

constexpr char kDrawing[] = "image/svg+xml", kPages[] = "application/pdf";
constexpr Size kIconExtent{2540, 2540};
constexpr std::size_t kHeadBytes = 4096, kMostNameBytes = 200;
constexpr std::uint64_t kMostBytesToRenderAgain = 64 << 20;  // painting mustn't wait for more
constexpr int kMostRenderedPixels = 4096, kRenderSeconds = 20;
// 8 inches of 2540 units each, for the longer side of a page.
constexpr int kPageLength = 20320;  // 1/100 mm

// The name may come from somebody else's family file, and becomes that of a file on the disk.
std::string SafeName(std::string name) {
    // Without a slash the search gives npos, and npos + 1 is 0: nothing is erased.
    name.erase(0, name.find_last_of("/\\") + 1);
    // The end is kept, since the extension stands there and helps to tell the type. The cut may
    // fall inside a UTF-8 character.
    if (name.size() > kMostNameBytes) name = ToUtf8(ToUtf16(name.substr(name.size() - kMostNameBytes)));
    std::ranges::replace_if(
        name, [](unsigned char c) { return c < ' '; }, '_');
    // ".profile" becomes "profile", and ".." becomes empty and so "object".
    name.erase(0, name.find_first_not_of(". "));
    return name.empty() ? "object" : name;
}

// The order counts: "audio/x-mpegurl" also starts with "audio/", so lists must be caught before
// sounds.
ObjectMedium MediumOf(const std::string& media_type) {
    if (media_type == kDrawing) return ObjectMedium::Drawing;
    // A list of what to play names other files, or addresses on the web.
    if (media_type.ends_with("mpegurl") || media_type.ends_with("scpls")) return ObjectMedium::Document;
    if (media_type.starts_with("audio/")) return ObjectMedium::Sound;
    return media_type.starts_with("video/") ? ObjectMedium::Film : ObjectMedium::Document;
}

// The fitted rectangle lies at 0, 0, so its right and bottom edges are its width and height. A
// very flat shape keeps at least 1 for its shorter side.
Size Fitted(Size size, int longest) {
    const Rect fitted = Obj_FitRect({0, 0, longest, longest}, size, FitLeft | FitTop);
    return {std::max(1, fitted.right), std::max(1, fitted.bottom)};
}

PicImage Render(std::string_view bytes, const std::string& media_type, int longest) {
    if (media_type == kDrawing) {
        const Size size = Image_DrawingSize(bytes);
        return size == Size{} ? PicImage() : Image_FromDrawing(bytes, Fitted(size, longest));
    }
    if (media_type != kPages) return {};
    // The last "-" makes pdftoppm read from its standard input; -singlefile stops after the first
    // page, and -scale-to gives its longer side in pixels.
    return Image_Decode(
        Process_Run({.arguments = {"pdftoppm", "-singlefile", "-scale-to", std::to_string(longest), "-"},
                     .input = bytes,
                     .most_seconds = kRenderSeconds})
            .output);
}

std::string StoredName(const FamilyFile& file, FILEID id) {
    return SafeName(Ole_ReadStream(file, id, ObjPart::Name, kHeadBytes).value_or(""));
}

// The head of the content is enough to tell the type, so a long film isn't read whole for it.
FileType StoredType(const FamilyFile& file, FILEID id) {
    return FileType_Of(StoredName(file, id),
                       Ole_ReadStream(file, id, ObjPart::Content, kHeadBytes).value_or(""));
}

}  // namespace

NewContent Obj_MakeContent(const EmbeddedFile& embedded) {
    const std::string name = SafeName(embedded.name);
    const FileType type = FileType_Of(name, *embedded.bytes);
    const ObjectMedium medium = MediumOf(type.media_type);
    NewContent content{.size = kIconExtent};
    PicImage look;
    if (!embedded.as_icon)
        look = medium == ObjectMedium::Film ? Media_FirstFrame(*embedded.bytes)
                                            : Render(*embedded.bytes, type.media_type, PreviewPixels);
    if (!embedded.as_icon && type.media_type == kPages && !Process_IsInstalled("pdftoppm"))
        Message_Show(String_Load(Text::NoPageRenderer), MessageNotice, AnswerOk);
    if (look) {
        // A drawing was rendered to the preview's size, so its own size must be asked for; the
        // others have theirs in the look.
        const Size pixels =
            medium == ObjectMedium::Drawing ? Image_DrawingSize(*embedded.bytes) : PicImage_GetSize(look);
        // At 96 pixels an inch, a look 960 pixels wide and 480 high becomes 25400 x 12700. A page
        // has no pixels of its own and gets kPageLength instead.
        const int longer = std::min(std::max(pixels.cx, pixels.cy), 10000);
        content.size = Fitted(pixels, type.media_type == kPages ? kPageLength : MulDiv(longer, 2540, 96));
        if (medium == ObjectMedium::Film)
            look = Image_Scale(look, Fitted(pixels, std::min(longer, PreviewPixels)));
        Obj_AddPreviews(content, look, medium != ObjectMedium::Film);
    }
    content.parts[ObjPart::Content] = embedded.bytes;
    content.parts[ObjPart::Name] = Obj_Share(name);
    content.parts[ObjPart::SiteData] = Obj_Share(Obj_EncodeSiteData(
        {.extent = content.size, .as_icon = embedded.as_icon, .type_name = type.description}));
    return content;
}

std::optional<EmbeddedFile> Obj_LoadEmbedded(const FamilyFile& file, FILEID id) {
    const std::optional<ObjSiteData> site = Obj_ReadSiteData(file, id);
    if (!site || !site->embedded_file) return std::nullopt;
    std::optional<std::string> bytes = Ole_ReadStream(file, id, ObjPart::Content);
    if (!bytes) return std::nullopt;
    return EmbeddedFile{StoredName(file, id), Obj_Share(std::move(*bytes)), site->as_icon};
}

// A foreign object is answered before the content is looked for, so one without a Content stream
// doesn't count as damaged.
std::optional<ObjectInfo> Obj_GetInfo(const FamilyFile& file, FILEID id) {
    const std::optional<ObjSiteData> site = Obj_ReadSiteData(file, id);
    if (site && !site->embedded_file) return ObjectInfo{.type_name = site->type_name};
    if (!site || !Ole_StreamSize(file, id, ObjPart::Content)) return std::nullopt;
    const FileType type = StoredType(file, id);
    return ObjectInfo{MediumOf(type.media_type), StoredName(file, id), type.description};
}

// Type and length are tested before the content is read whole, as this may run while painting.
PicImage Obj_RenderStored(const FamilyFile& file, FILEID id, int longest) {
    const std::string media_type = StoredType(file, id).media_type;
    if ((media_type != kDrawing && media_type != kPages) ||
        Ole_StreamSize(file, id, ObjPart::Content) > kMostBytesToRenderAgain)
        return {};
    return Render(Ole_ReadStream(file, id, ObjPart::Content).value_or(""), media_type,
                  std::min(longest, kMostRenderedPixels));
}
