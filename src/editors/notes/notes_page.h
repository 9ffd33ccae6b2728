#pragma once
// The note of an individual or a marriage, as a page of More About. It is stored whenever the user pauses,
// and never while he only reads.

#include <memory>

#include "editors/more_about/about_page.h"

std::unique_ptr<AboutPage> NotesPage_Make(MoreAbout& view);

// Find, in the text of an edit field.
void NoteFind_Run(Window owner, Window edit);
