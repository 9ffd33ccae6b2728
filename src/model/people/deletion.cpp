#include "model/people/deletion.h"

#include <vector>

#include "storage/file/preferences.h"
#include "storage/indexes/name_index.h"

namespace {
std::vector<void (*)(FamilyFile&, RecordRef)> listeners;
}

void Rec_AddDeletionListener(void (*gone)(FamilyFile&, RecordRef)) { listeners.push_back(gone); }

void Rec_TellDeletion(FamilyFile& file, RecordRef record) {
    if (record.marriage) {
        if (DBPrefsGetCurrentMrg(file) == record.number) DBPrefsSetCurrentMrg(file, 0);
    } else if (DBPrefsGetCurrentInd(file) == record.number) {
        DBPrefsSetCurrentInd(file, NameNdx_GetAt(file, 0).individual);
    }
    for (const auto gone : listeners) gone(file, record);
}
