/*
 * Turns what a Transfer offers into attachments of the family file. Ole_OfferedEntries lists the
 * forms it can be had in, the preferred one first; a plain paste takes that one, and the dialog of
 * Ole_PasteSpecial lets the user choose. Both end in Ole_PasteEntry, which checks the room, has
 * Fetch read everything into memory, and only then runs the action that stores it and hands the
 * record numbers to request.place. A Copied entry goes round Fetch: it is looked up in the
 * transfer and pasted within the same kind of action.
 */
#include "pictures/input/insert_picture.h"
#include "pictures/objects/copied_object.h"
#include "pictures/objects/insert_object.h"
#include "pictures/objects/object_clipboard.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/file_types.h"
#include "platform/ui/windows/input.h"
#include "texts/pictures.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

constexpr char kDrawing[] = "image/svg+xml";
constexpr const char* kPictureTypes[] = {"image/png",  "image/jpeg", "image/tiff",
                                         "image/webp", "image/gif",  "image/bmp"};

// The first that the other program names: the others it would have to convert to.
std::string PictureTypeOf(const Transfer& from) {
    // An offer of text/html, image/bmp, image/png gives image/bmp: the order of the offer decides,
    // not that of kPictureTypes. The result is empty when none fits, and Ole_OfferedEntries then
    // lists no PictureFile.
    const std::vector<std::string> offered = from.MediaTypes();
    const auto found = std::ranges::find_first_of(offered, kPictureTypes);
    return found == offered.end() ? "" : *found;
}

std::optional<NewContent> FromPicture(Window window, const PictureFile& picture,
                                      const std::string& path = {}) {
    // The check comes before Pic_New, so a picture that is turned down never becomes content.
    // Without a path there is no file title to name it by, hence the text for pasted ones.
    if (!Pic_CheckNew(window, picture, path.empty() ? String_Load(Text::Pasted) : File_Title(path)))
        return std::nullopt;
    return Pic_MakeContent(Pic_New(picture, path));
}

std::optional<NewContent> FromFile(Window window, const std::string& path, bool as_icon) {
    const std::optional<EmbeddedFile> embedded = Obj_ReadFile(window, path, as_icon);
    if (!embedded) return std::nullopt;
    // For an icon the bytes aren't examined as a picture, so even a good PNG becomes an object.
    const PictureFile picture = as_icon ? PictureFile() : PictureFile(embedded->bytes);
    const bool is_called_picture =
        std::ranges::count(kPictureTypes, FileType_Of(path, *embedded->bytes).media_type);
    // A file that neither reads as a picture nor has a picture's file type becomes an object. One
    // that has the type but can't be recognised goes on to FromPicture, so that Pic_CheckNew gets
    // to see its fault.
    if (as_icon || (picture.fault() == PictureFault::NoPicture && !is_called_picture))
        return Obj_MakeContent(*embedded);
    return FromPicture(window, picture, path);
}

std::vector<NewContent> Fetch(const Transfer& from, PasteEntry entry, bool as_icon, Window window) {
    std::vector<NewContent> contents;
    // Content that was turned down is dropped and the rest goes on: of three files with one
    // refused, two are pasted.
    const auto add = [&](std::optional<NewContent> content) {
        if (content) contents.push_back(std::move(*content));
    };
    if (entry == PasteEntry::Files) {
        const WaitBoxScope box(Text::ReadingPastedFiles);
        const std::vector<std::string> paths = from.Files();
        for (long long done = 0; const std::string& path : paths) {
            WaitBox(done++, std::ssize(paths));
            add(FromFile(window, path, as_icon));
        }
    } else if (entry == PasteEntry::Drawing) {
        // A drawing without a size is refused here. The text is moved into the content only after
        // it has been measured.
        if (std::string svg = from.Bytes(kDrawing); Image_DrawingSize(svg) != Size{})
            add(Obj_MakeContent(
                {ToUtf8(String_Load(Text::DrawingName)) + ".svg", Obj_Share(std::move(svg)), as_icon}));
        else
            MsgBox_Warning(window, Text::NotTaken);
    } else if (entry == PasteEntry::PictureFile) {
        add(FromPicture(window, PictureFile(Obj_Share(from.Bytes(PictureTypeOf(from))))));
    } else if (entry == PasteEntry::Pixels) {
        add(FromPicture(window, PictureFile::FromPixels(from.Pixels())));
    }
    return contents;
}

void Ole_PasteEntry(FamilyFile& file, const Transfer& from, PasteEntry entry, bool as_icon, int action,
                    const PasteRequest& request) {
    const CursorScope wait;
    // A target that is still empty takes one of the new contents itself, so that one needs no
    // room.
    const bool fills =
        entry != PasteEntry::Copied && request.target && Attch_GetType(file, request.target) == AttchNone;
    // With three files, an empty target and room for two, 3 - 1 = 2 fits; with a fourth file
    // nothing is pasted. The files are counted before they are read, so one that would be refused
    // later counts too.
    if ((entry == PasteEntry::Files ? std::ssize(from.Files()) : 1) - fills > request.room)
        return MsgBox_Warning(request.window, Text::ScrapbookIsFull);
    // Read before the action begins: if nothing comes of it, the function returns below without
    // having started one.
    const std::vector<NewContent> contents = Fetch(from, entry, as_icon, request.window);
    const CopiedObject* const copied = entry == PasteEntry::Copied ? Ole_FindCopied(from) : nullptr;
    if (copied && !Ole_CanPasteCopied(file, *copied)) return MsgBox_Warning(request.window, Text::NotTaken);
    if (!copied && contents.empty()) return;
    // Storing and placing share one action, so that one undo takes back both.
    Obj_RunAction(file, action, [&] {
        std::vector<RecordNo> attachments;
        if (copied) attachments.push_back(Ole_PasteCopied(file, *copied));
        for (const NewContent& content : contents)
            attachments.push_back(Obj_StoreContent(file, request.target, content));
        request.place(attachments);
    });
}

}  // namespace

// The order of the tests is the order of preference, as Ole_Paste takes the front entry. A
// transfer with both a PNG and pixels is pasted as PictureFile. A new kind must be put where it
// should rank.
std::vector<PasteEntry> Ole_OfferedEntries(const Transfer& from) {
    std::vector<PasteEntry> entries;
    if (Ole_FindCopied(from)) entries.push_back(PasteEntry::Copied);
    if (!from.Files().empty()) entries.push_back(PasteEntry::Files);
    if (std::ranges::count(from.MediaTypes(), kDrawing)) entries.push_back(PasteEntry::Drawing);
    if (!PictureTypeOf(from).empty()) entries.push_back(PasteEntry::PictureFile);
    if (from.HasPixels()) entries.push_back(PasteEntry::Pixels);
    return entries;
}

// The value of the entry is the distance from the first text, so the texts must lie in the order
// of PasteEntry. The descriptions in Ole_PasteSpecial rely on the same.
std::u16string Ole_PasteName(PasteEntry entry) {
    return String_Load(Text::FirstName + static_cast<int>(entry));
}

void Ole_Paste(FamilyFile& file, const Transfer& from, const PasteRequest& request) {
    const std::vector<PasteEntry> entries = Ole_OfferedEntries(from);
    if (entries.empty()) return MsgBox_Warning(request.window, Text::NoPictureToPaste);
    Ole_PasteEntry(file, from, entries.front(), false, Undo::Paste, request);
}

void Ole_PasteSpecial(FamilyFile& file, const PasteRequest& request) {
    const Transfer from = Clipboard_GetTransfer();
    const std::vector<PasteEntry> entries = Ole_OfferedEntries(from);
    if (entries.empty()) return MsgBox_Warning(request.window, Text::NoPictureToPaste);
    enum { Forms = 101, AsIcon = 102 };
    std::vector<OptionEntry> rows;
    for (const PasteEntry each : entries)
        rows.push_back({.value = static_cast<int>(each),
                        .text = String_Load(Text::FirstDescription + static_cast<int>(each))});
    PasteEntry entry = entries.front();
    bool as_icon = false;
    // Fetch heeds as_icon for these two entries alone, so the box is offered just for them.
    const auto may_be_object = [](const OptionDialog& dialog) {
        const auto chosen = static_cast<PasteEntry>(dialog.Number(Forms));
        return chosen == PasteEntry::Files || chosen == PasteEntry::Drawing;
    };
    if (!OptionDlg_Run(request.window, nullptr, 0,
                       {.dialog = "VKWDlgPasteSpecial",
                        .options = {Option_List(Forms, &entry, rows),
                                    Option_Check(AsIcon, &as_icon).When(may_be_object)},
                        .prepare = [](OptionDialog& dialog) { dialog.MarkChanged(); }}))
        return;
    // The contents may have changed while the dialog was open. The list is made again and must be
    // equal, order included, before the chosen entry is fetched.
    if (Ole_OfferedEntries(from) != entries) return MsgBox_Warning(request.window, Text::ClipboardChanged);
    Ole_PasteEntry(file, from, entry, as_icon, Undo::PasteSpecial, request);
}
