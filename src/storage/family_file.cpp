/*
 * Hands out indexes into FamilyFile::states, a new one at each call.
 */
#include "storage/family_file.h"

std::size_t File_NewStateSlot() {
    static std::size_t next = 0;
    return next++;
}
