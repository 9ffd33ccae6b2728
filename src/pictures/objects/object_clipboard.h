#pragma once
// Copying pictures and objects, and taking in what is pasted or dropped.
//
// Within one family file a copy shares the stored object: the file keeps a duplicate of the attachment, and
// the clipboard only a mark that stands for it. All that another file or program needs is read at once, so it
// stays on the clipboard when the file is closed.

#include <vector>

#include "platform/ui/services/transfer.h"
#include "storage/family_file.h"

// Ends the action that could be undone. False when it failed: the user has read why.
bool Ole_CopyToClipboard(FamilyFile& file, RecordNo attachment);
bool Ole_ClipboardHasFileObject(const FamilyFile& file);
// What is on the clipboard can't be pasted any more when this file is closed: a damaged or foreign object.
bool Ole_ClipboardNeedsFile(const FamilyFile& file);

// The forms in which something can be taken in, the best first.
enum class PasteEntry { Copied, Files, Drawing, PictureFile, Pixels };
std::vector<PasteEntry> Ole_OfferedEntries(const Transfer& from);
std::u16string Ole_PasteName(PasteEntry entry);  // " Picture", to stand behind "Paste"

struct PasteRequest {
    Window window = nullptr;
    RecordNo target = 0;  // takes the first one if it is only a caption
    int room = 1;         // for so many new attachments
    // Gives them their owner, within the action.
    std::function<void(const std::vector<RecordNo>& attachments)> place;
};
// One action, however many files there are. A picture file becomes a picture, any other an object.
void Ole_Paste(FamilyFile& file, const Transfer& from, const PasteRequest& request);
void Ole_PasteSpecial(FamilyFile& file, const PasteRequest& request);  // the user chooses the form
