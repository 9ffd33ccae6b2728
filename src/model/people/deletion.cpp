#include "model/people/deletion.h"

#include <vector>

#include "storage/books/book_care.h"
#include "storage/file/preferences.h"

namespace {
std::vector<void (*)(FamilyFile&, RecordRef)> listeners;
}

void Rec_AddDeletionListener(void (*gone)(FamilyFile&, RecordRef)) { listeners.push_back(gone); }

void Rec_TellDeletion(FamilyFile& file, RecordRef record) {
    if (record.marriage) {
        if (DBPrefsGetCurrentMrg(file) == record.number) DBPrefsSetCurrentMrg(file, 0);
    } else {
        // Somebody else takes the place of one who is gone, before a newcomer gets his number.
        DBPrefsSetCurrentInd(file, DBPrefsGetCurrentInd(file));
    }
    Book_NoteDeletion(file);
    for (const auto gone : listeners) gone(file, record);
}
