#pragma once

#include "storage/family_file.h"

// Another attachment that shows the same, for a chart or the clipboard. It remembers whose picture that is,
// so that the private copy can hide it with its owner.
RecordNo Pic_DuplicateWithOrigin(FamilyFile& file, RecordNo attachment);
