#pragma once

#include "storage/family_file.h"

// Titles and footnotes of charts, names of saved views, texts of books: those that name somebody who is
// hidden would tell what the records no longer do. A chart gets its standard title back; a text is gone. Call
// it while the hidden still have their other names.
void Privatize_DropTypedTexts(FamilyFile& file, const MarkSet& hidden);

// Where the user keeps a map of his own: nobody else has it there, and the folder tells his name.
void Privatize_DropPaths(FamilyFile& file);
