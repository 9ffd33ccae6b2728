/*
 * Notes for each file whether more than view records has changed, and keeps that once it is true.
 * Changed pages are compared with what the stream still holds, so the note has to be taken before
 * they are written.
 */
#include "storage/pages/user_changes.h"

#include <algorithm>
#include <cstring>

#include "storage/pages/page_cache.h"
#include "storage/records/aux_record.h"
#include "storage/styles/style_store.h"

namespace {

struct Noted {
    bool any = false;
};

bool IsOfViews(const std::uint8_t* record) {
    constexpr int type_at = AuxBodySize;
    return record[type_at] == StyleChainType || record[type_at] == AUX_DELETED;
}

// A changed page of StreamInd counts at once, one of another stream but StreamAux doesn't. AUX
// pages are compared record by record.
bool HoldsMoreThanViews(const FamilyFile& file, const ChangedPage& page) {
    if (page.stream != StreamAux) return page.stream == StreamInd;
    std::uint8_t before[PageSize] = {};
    std::size_t done = 0;
    file.streams[StreamAux]->ReadAt(std::uint64_t{page.number} * PageSize, before, PageSize, done);
    for (std::size_t at = 0; at < PageSize; at += AuxRecordSize) {
        // Behind the bytes that could be read, `before` is only zeros, so the new record's type
        // decides alone.
        const bool is_new = at >= done;
        if (std::memcmp(before + at, page.bytes + at, AuxRecordSize) != 0 &&
            !(IsOfViews(page.bytes + at) && (is_new || IsOfViews(before + at))))
            return true;
    }
    return false;
}

}  // namespace

void UserChanges_Note(const FamilyFile& file) {
    bool& any = File_State<Noted>(file).any;
    if (any || file.building || file.undo.state == UndoNothing) return;
    // A named or undone action counts without a look at the pages.
    any = file.undo.action != 0 || file.undo.state == UndoUndone ||
          std::ranges::any_of(Cache_GetChangedPages(file),
                              [&](const ChangedPage& page) { return HoldsMoreThanViews(file, page); });
}

bool UserChanges_Any(const FamilyFile& file) {
    UserChanges_Note(file);
    return File_State<Noted>(file).any;
}
