#pragma once
// A picture that is in somebody's scrapbook already, for a chart, a book or the web: the user chooses the
// person, then the picture.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"
#include "texts/undo.h"

struct ScrapbookQuestion {
    RecordNo individual = 0;  // selected at first, if he has pictures
    bool asks_caption = true;
    bool with_objects = false;
};
struct ScrapbookChoice {
    RecordNo attachment = 0;  // the scrapbook's own: duplicate it. 0: none was chosen
    bool show_caption = false;
};
// Begins no action: the caller's is Undo::ScrapbookPicture. Uses the work marks.
ScrapbookChoice Pic_InsertScrapbookPicture(FamilyFile& file, Window owner, const ScrapbookQuestion& question);

// Sends a picture to the user's home page, at most 800 pixels wide and high. Without one, he chooses it.
void Pic_UploadScrapbookPicture(Window owner, FamilyFile& file, RecordNo individual, RecordNo attachment);
bool Pic_CanUpload();  // see picture_services.h
