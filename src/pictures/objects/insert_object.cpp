/*
 * Embeds a file of any kind, or a copy of a blank document, as an object. The user's choice
 * decides in Fetch where the bytes come from, and Obj_ReadFile reads them in either case. All of
 * this happens before the action starts, so a cancelled dialog or an unreadable file leaves
 * nothing to undo. A blank document is opened once it has been stored.
 */
#include "pictures/objects/insert_object.h"

#include <filesystem>

#include "pictures/objects/open_objects.h"
#include "pictures/store/picture_file.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/resource_file.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "texts/pictures.h"
#include "texts/undo.h"
#include "viewkit/dialogs/file_dialogs.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

enum Control { FromFile = 101, Blank = 102, Blanks = 103, AsIcon = 104 };

// In resources/data/blank.
constexpr struct {
    int name;
    // With its dot. It serves both to find the blank's file and to name the new object.
    const char* extension;
} kBlanks[] = {{Text::BlankText, ".txt"},
               {Text::BlankFormattedText, ".rtf"},
               {Text::BlankSpreadsheet, ".fods"},
               {Text::BlankDrawing, ".fodg"}};

struct Choice {
    // Set from the pair FromFile and Blank: the first is false, the second true.
    bool is_new = false;
    // An index into kBlanks, used only when is_new is set.
    int blank = 0;
    bool as_icon = false;
};

bool Ask(Window window, Choice& choice) {
    std::vector<OptionEntry> blanks;
    for (const auto& blank : kBlanks)
        blanks.push_back({.value = std::ssize(blanks), .text = String_Load(blank.name)});
    return OptionDlg_Run(window, nullptr, 0,
                         {.dialog = "VKWDlgInsertObject",
                          .options = {Option_Choice(FromFile, 2, &choice.is_new),
                                      Option_List(Blanks, &choice.blank, blanks).When(Option_IsOn(Blank)),
                                      Option_Check(AsIcon, &choice.as_icon)},
                          .prepare = [](OptionDialog& dialog) { dialog.MarkChanged(); }});
}

std::optional<EmbeddedFile> Fetch(Window window, const Choice& choice) {
    if (choice.is_new) {
        const auto& blank = kBlanks[choice.blank];
        // Entry 1 leads to "data/blank/blank.rtf". No slash is put in between, so
        // Resource_Folder() has to end with one.
        std::optional<EmbeddedFile> read =
            Obj_ReadFile(window, Resource_Folder() + "data/blank/blank" + blank.extension, choice.as_icon);
        // Otherwise the object would be called "blank.rtf" in any language.
        if (read) read->name = ToUtf8(String_Load(blank.name)) + blank.extension;
        return read;
    }
    FileDialog dialog{.owner = window,
                      .filter = String_Load(Text::AllFiles),
                      .title = String_Load(Text::InsertObjectTitle),
                      .flags = OFN_PATHMUSTEXIST | OFN_FILEMUSTEXIST};
    return CommDlg_GetOpenFileName(dialog) ? Obj_ReadFile(window, dialog.path, choice.as_icon) : std::nullopt;
}

}  // namespace

// Only the last part of the path becomes the object's name. Obj_ReadBytes tells through `fault`
// which message the user gets.
std::optional<EmbeddedFile> Obj_ReadFile(Window window, const std::string& path, bool as_icon) {
    PictureFault fault = PictureFault::None;
    if (const SharedBytes bytes = Obj_ReadBytes(path, fault))
        return EmbeddedFile{std::filesystem::path(path).filename(), bytes, as_icon};
    MsgBox_String(window, Pic_FaultText(fault, File_Title(path)), MB_OK | MB_ICONEXCLAMATION);
    return std::nullopt;
}

void Obj_InsertObject(FamilyFile& file, RecordNo attachment, Window window,
                      const std::function<void(RecordNo)>& place) {
    Choice choice;
    const std::optional<EmbeddedFile> embedded = Ask(window, choice) ? Fetch(window, choice) : std::nullopt;
    if (!embedded) return;
    {
        const CursorScope wait;
        const NewContent content = Obj_MakeContent(*embedded);
        // `attachment` takes the record that was really stored, which may differ from the one
        // passed in. `place` and the opening below both need that number.
        if (!Obj_RunAction(file, Undo::InsertPicture,
                           [&] { place(attachment = Obj_StoreContent(file, attachment, content)); }))
            return;
    }
    if (choice.is_new) Ole_OpenObject(file, attachment, window, true);
}
