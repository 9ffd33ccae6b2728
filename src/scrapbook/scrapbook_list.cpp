/*
 * Keeps a scrapbook as the tail of its owner's attachment list, behind AttchFixedPositions entries
 * with places of their own. Inserting and sorting take the whole list, change it in memory and
 * write it back once. A move by cut and paste takes two calls: Scrap_RememberCut notes in the
 * file's state what detaching would lose, and Scrap_FinishMove gives it back to the pasted
 * attachment.
 */
#include "scrapbook/scrapbook_list.h"

#include "model/people/record_sort.h"
#include "storage/file/switches.h"
#include "storage/styles/style.h"
#include "viewkit/dialogs/sort_order_dialog.h"

namespace {

constexpr int kMostPositions = 16009;  // the list is a chain, which holds 65,535 bytes

// Which of the fixed positions the first items fill.
constexpr struct { int index, position; } kPreferred[] = {{0, 2}, {0, 3}, {0, 4}, {0, 7}, {1, 5}, {2, 6}};

struct CutItem {
    RecordNo copy = 0;  // on the clipboard
    FILEID object = 0;  // a later copy may get the same number
    RecordRef owner = {};
    bool not_in_show = false, in_print = true;
    std::vector<int> preferred_at = {};
};

// Fills a short list up with zeros, so that the tail can be cut off or added to even when the
// owner has no attachments.
std::vector<RecordNo> WholeList(const FamilyFile& file, RecordRef owner) {
    std::vector<RecordNo> list = Rec_GetAttchs(file, owner);
    list.resize(std::max<std::size_t>(list.size(), AttchFixedPositions));
    return list;
}

}  // namespace

RecordRef Scrap_GetOwner(const AppState& app) {
    return app.scrapbook_of_marriage && app.marriage ? MrgRef(app.marriage) : IndRef(app.individual);
}

std::vector<RecordNo> Scrap_GetItems(const FamilyFile& file, RecordRef owner) {
    if (!owner.number) return {};
    const std::vector<RecordNo> list = WholeList(file, owner);
    return {list.begin() + AttchFixedPositions, list.end()};
}

int Scrap_GetRoom(const FamilyFile& file, RecordRef owner) {
    // The ini file can lower the limit but not raise it.
    const int capacity =
        std::min(Ini_GetInt(Db_IniSection(), "ScrapbookMaxObjects", kMostPositions), kMostPositions);
    return std::max(0, capacity - ScrapFirstPosition - Rec_GetScrapbookCount(file, owner));
}

void Scrap_InsertAt(FamilyFile& file, RecordRef owner, int index, const std::vector<RecordNo>& attachments) {
    std::vector<RecordNo> list = WholeList(file, owner);
    for (const RecordNo attachment : attachments) {
        (owner.marriage ? Attch_SetMrgOwner : Attch_SetIndOwner)(file, attachment, owner.number);
        // An index behind the end means the end.
        const auto at =
            list.begin() + std::min<std::ptrdiff_t>(AttchFixedPositions + index, std::ssize(list));
        // Only an attachment that goes to the very end can become preferred. The first item of an
        // empty scrapbook takes positions 2, 3, 4 and 7, as far as these are 0. Positions count
        // from 1, hence the - 1.
        for (const auto& preferred : kPreferred)
            if (at == list.end() && preferred.index == index && !list[preferred.position - 1])
                list[preferred.position - 1] = attachment;
        // The test for the end comes first, since there is no element to read there.
        if (at == list.end() || *at != attachment) list.insert(at, attachment);
        // Keeps the given order: A and B inserted at 1 into X, Y give X, A, B, Y.
        ++index;
    }
    Rec_SetAttchs(file, owner, list);
}

void Scrap_RememberCut(FamilyFile& file, RecordRef owner, RecordNo attachment) {
    CutItem cut{Attch_GetClipboard(file), Attch_GetObj(file, attachment), owner,
                Attch_GetFlag(file, attachment, ATTCH_NOT_IN_SHOW),
                Attch_GetFlag(file, attachment, ATTCH_IN_SCRAPBOOK)};
    for (int position = 1; position <= AttchFixedPositions; ++position)
        if (Rec_GetAttch(file, owner, position) == attachment) cut.preferred_at.push_back(position);
    // There is one such note for each file, and a later cut replaces it.
    File_State<CutItem>(file) = cut;
}

void Scrap_FinishMove(FamilyFile& file, RecordRef owner, RecordNo pasted) {
    const CutItem cut = File_State<CutItem>(file);
    // Owner, object and clipboard copy must all agree. Anything else is a plain paste and keeps
    // its own flags.
    if (cut.owner != owner || cut.object != Attch_GetObj(file, pasted) ||
        !std::ranges::count(Attch_GetRing(file, pasted), cut.copy))
        return;
    Attch_SetFlag(file, pasted, ATTCH_NOT_IN_SHOW, cut.not_in_show);
    Attch_SetFlag(file, pasted, ATTCH_IN_SCRAPBOOK, cut.in_print);
    for (const int position : cut.preferred_at)
        if (!Rec_GetAttch(file, owner, position)) Rec_SetAttch(file, owner, position, pasted);
}

void Scrap_Sort(FamilyFile& file, RecordRef owner, RecordNo style) {
    std::vector<FieldRow> rows;
    for (const RecordNo attachment : Scrap_GetItems(file, owner)) rows.push_back({.attachment = attachment});
    if (rows.empty()) return;
    const SortKey key{static_cast<FIELDCODE>(Style_GetValue(file, style, Opt::SortField)),
                      Style_GetValue(file, style, Opt::SortAscending) != 0};
    std::vector<RecordNo> list = WholeList(file, owner);
    // Drops the old tail but keeps the fixed positions, so sorting leaves the preferred pictures
    // alone.
    list.resize(AttchFixedPositions);
    for (const std::size_t row : RecSort_Sort(file, rows, {&key, 1})) list.push_back(rows[row].attachment);
    Rec_SetAttchs(file, owner, list);
}

bool Scrap_AskAndSort(FamilyFile& file, RecordRef owner, RecordNo style, Window window) {
    // A read-only file is refused before the dialog appears.
    if (file.IsReadOnly() || !SortDlg_Run(window, file, style, PermScrapbook)) return false;
    Scrap_Sort(file, owner, style);
    return true;
}
