#include "model/people/deletion.h"

#include <vector>

#include "storage/file/preferences.h"

namespace {
std::vector<void (*)(FamilyFile&, RecordRef)> listeners;
}

void Rec_AddDeletionListener(void (*gone)(FamilyFile&, RecordRef)) { listeners.push_back(gone); }

void Rec_TellDeletion(FamilyFile& file, RecordRef record) {
    if (record.marriage) {
        if (DBPrefsGetCurrentMrg(file) == record.number) DBPrefsSetCurrentMrg(file, 0);
    } else {
        // Whoever gets the number next mustn't be shown in his place.
        DBPrefsSetCurrentInd(file, DBPrefsGetCurrentInd(file));
    }
    for (const auto gone : listeners) gone(file, record);
}
