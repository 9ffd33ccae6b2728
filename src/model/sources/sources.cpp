/*
 * Keeps master sources: auxiliary records with a chain of texts, a count of uses and a deleted
 * mark, and beside them an index that finds sources by title. Changes to the texts take the source
 * out of the index, write, and put it back. A source without uses is freed as soon as it is
 * deleted. One that is still cited is marked and counted in the header, its citations are removed,
 * and the release of its last use frees the record.
 */
#include "model/sources/sources.h"

#include <algorithm>

#include "model/check/check_model.h"
#include "model/sources/citations.h"
#include "platform/base/text/locale.h"
#include "storage/records/line.h"

namespace {

// The record, AUX_SRC in type.
enum SourceRecord : int { SrcLine = 0, SrcUses = 4, SrcDeleted = 8 };

// Ties a field's code in the file to its member in MasterSource and to the most characters that
// are stored.
struct Field {
    FIELDCODE code;
    std::u16string MasterSource::*text;
    std::size_t limit;
};
// Reading, writing and SetField all go through this table, so a field that isn't in it is neither
// saved nor loaded. The limits are applied on writing.
constexpr Field fields_of_source[] = {
    {SRC_TITLE, &MasterSource::title, 150},          {SRC_AUTHOR, &MasterSource::author, 256},
    {SRC_PUBFACTS, &MasterSource::publication, 256}, {SRC_CALLNUM, &MasterSource::call_number, 256},
    {SRC_LOCATION, &MasterSource::location, 256},    {SRC_COMMENTS, &MasterSource::comments, 2000},
    {SRC_QUALITY, &MasterSource::quality, 256},      {SRC_MEDIUM, &MasterSource::medium, 50}};

// Doesn't check the number: `source` must be a source's record.
RecordNo GetLine(const FamilyFile& file, RecordNo source) { return Load32(Aux_Get(file, source) + SrcLine); }

// Leaves the index alone; callers see to that. Each part written may give the chain a new head, so
// `line` is handed on from part to part and stored at the end.
void WriteFields(FamilyFile& file, RecordNo source, const MasterSource& fields) {
    RecordNo line = GetLine(file, source);
    for (const Field& field : fields_of_source) {
        const std::u16string_view text = fields.*field.text;
        line = Line_WritePart(file, source, line, field.code,
                              text.substr(0, Text_CharacterStart(text, field.limit)));
    }
    Store32(Aux_GetForWrite(file, source) + SrcLine, line);
}

// The header counts the sources that are deleted but still there.
void CountDeleted(FamilyFile& file, bool more) {
    const std::uint32_t count = file.header.Get32(HdrCitationCounter);
    // Stops at 0 instead of wrapping around: 3 becomes 2, but 0 stays 0.
    file.header.Set32(HdrCitationCounter, more ? count + 1 : count - (count > 0));
}

// The source must be out of the index already. The mark and the chain's head are in the record
// itself, so the record goes last.
void Free(FamilyFile& file, RecordNo source) {
    if (Source_IsDeleted(file, source)) CountDeleted(file, false);
    Chain_Free(file, GetLine(file, source));
    Aux_Free(file, source);
}

// Valid numbers run from 1 to one below the count. A source marked as deleted still passes, so its
// uses can be released.
bool IsSource(const FamilyFile& file, RecordNo n) {
    return n && n < Aux_GetCount(file) && Aux_GetType(file, n) == AUX_SRC;
}

void SetField(FamilyFile& file, RecordNo source, FIELDCODE code, std::u16string_view text) {
    // All fields are read and written back, so that a changed title also reaches the index through
    // Cite_WriteSource.
    MasterSource fields = Cite_ReadSource(file, source);
    for (const Field& field : fields_of_source)
        if (field.code == code) fields.*field.text = text;
    Cite_WriteSource(file, source, fields);
}

}  // namespace

RecordNo Cite_NewSource(FamilyFile& file) {
    const RecordNo source = Aux_Alloc(file, AUX_SRC, 0);
    SourceNdx_Insert(file, source);
    return source;
}

RecordNo Cite_NewSourceWithFields(FamilyFile& file, const MasterSource& fields) {
    // 0 tells the caller that the title is empty or already taken; nothing has been allocated
    // then.
    if (fields.title.empty() || Cite_FindSourceByTitle(file, fields.title)) return 0;
    const RecordNo source = Aux_Alloc(file, AUX_SRC, 0);
    // The texts come before the index entry, because the index goes by the title.
    WriteFields(file, source, fields);
    SourceNdx_Insert(file, source);
    return source;
}

MasterSource Cite_ReadSource(const FamilyFile& file, RecordNo source) {
    MasterSource fields;
    // Every field stays empty for a number that isn't a source, so callers needn't test it first.
    if (!IsSource(file, source)) return fields;
    for (const Field& field : fields_of_source)
        fields.*field.text = Line_ReadPart(file, GetLine(file, source), field.code);
    return fields;
}

void Cite_WriteSource(FamilyFile& file, RecordNo source, const MasterSource& fields) {
    // The entry is taken out while the old title can still be read, and put back under the new
    // one. Writing first would leave the index looking for the wrong title.
    SourceNdx_Delete(file, source);
    WriteFields(file, source, fields);
    SourceNdx_Insert(file, source);
}

void Source_Check(CheckContext& context, RecordNo source) {
    constexpr int test = 30510, texts = SRC_MEDIUM - SRC_TITLE + 1;
    // The mark hides all citations of the source: it holds only when the header knows of such sources.
    if (Source_IsDeleted(context.file, source) && !context.file.header.Get32(HdrCitationCounter)) {
        Check_LogError(context, test + 10, u"a deleted mark that isn't counted");
        if (context.fix) Store32(Aux_GetForWrite(*context.fix, source) + SrcDeleted, 0);
    }
    const RecordNo line = GetLine(context.file, source);
    // The texts are checked if the chain itself holds. If either test fails and fixing is on, the
    // source is cut off from its chain and goes on without texts.
    if (Chain_Check(context, line, SRC_TITLE, test, 2) && Line_Check(context, line, SRC_TITLE, texts, test))
        return;
    if (context.fix) Store32(Aux_GetForWrite(*context.fix, source) + SrcLine, 0);
}

std::u16string Cite_GetSourceTitle(const FamilyFile& file, RecordNo source) {
    return Line_ReadPart(file, GetLine(file, source), SRC_TITLE);
}

RecordNo Cite_FindSourceByTitle(const FamilyFile& file, std::u16string_view title) {
    const SourcePlace place = SourceNdx_FindTitle(file, title);
    return place.found ? SourceNdx_GetAt(file, place.position) : 0;
}

// A copy of the index in its order. Sources marked as deleted aren't in it, since
// Cite_DeleteSource removes their entries first.
std::vector<RecordNo> Cite_ListSources(const FamilyFile& file) {
    std::vector<RecordNo> sources(SourceNdx_GetCount(file));
    for (std::uint32_t i = 0; i < sources.size(); ++i) sources[i] = SourceNdx_GetAt(file, i);
    return sources;
}

std::u16string Cite_GetSourceField(const FamilyFile& file, RecordNo source, FIELDCODE code) {
    if (!IsSource(file, source) || code < SRC_TITLE || code > SRC_MEDIUM) return {};
    return Line_ReadPart(file, GetLine(file, source), code);
}

void Cite_CopySourceField(FamilyFile& file, RecordNo from, RecordNo to, FIELDCODE code) {
    // If `from` isn't a source, its field reads as empty and the field of `to` is cleared.
    SetField(file, to, code, Cite_GetSourceField(file, from, code));
}

std::optional<std::size_t> Cite_CompareSourceField(const FamilyFile& file, RecordNo a, RecordNo b,
                                                   FIELDCODE code) {
    const std::u16string first = Cite_GetSourceField(file, a, code),
                         second = Cite_GetSourceField(file, b, code);
    if (first == second) return {};
    // The place of the first difference: 2 for "Smith" and "Smyth". Where one text begins with the
    // other it is the shorter length, 3 for "Ann" and "Anna".
    return static_cast<std::size_t>(std::ranges::mismatch(first, second).in1 - first.begin());
}

void Cite_DeleteSource(FamilyFile& file, RecordNo source) {
    if (!IsSource(file, source)) return;
    SourceNdx_Delete(file, source);
    // Nothing cites it, so there is no need for the mark or the search through all citations.
    if (!Source_GetUseCount(file, source)) return Free(file, source);
    // Its last use frees it.
    if (!Source_IsDeleted(file, source)) CountDeleted(file, true);
    Store32(Aux_GetForWrite(file, source) + SrcDeleted, 1);
    // The mark has to be set by now, as Source_Release frees marked sources only. With 2 uses, the
    // first release leaves 1 and the second frees the record and lowers the header's count.
    // `source` may be gone after this call.
    Cite_RemoveSourceEverywhere(file, source);
}

void Cite_DeleteUncitedSources(FamilyFile& file) {
    // Goes through a copy of the list, because each deletion takes an entry out of the index.
    for (const RecordNo source : Cite_ListSources(file))
        if (Source_GetUseCount(file, source) == 0) Cite_DeleteSource(file, source);
}

void Source_AddUse(FamilyFile& file, RecordNo source) {
    if (!IsSource(file, source)) return;
    std::uint8_t* record = Aux_GetForWrite(file, source);
    Store32(record + SrcUses, Load32(record + SrcUses) + 1);
}

void Source_Release(FamilyFile& file, RecordNo source) {
    const std::uint32_t uses = Source_GetUseCount(file, source);
    // Also covers numbers that aren't sources, and keeps the count from wrapping below 0.
    if (!uses) return;
    std::uint8_t* record = Aux_GetForWrite(file, source);
    Store32(record + SrcUses, uses - 1);
    // `uses` is the count from before, so 1 means that this was the last use. An unmarked source
    // stays, uncited, until somebody deletes it.
    if (uses == 1 && Load32(record + SrcDeleted)) Free(file, source);
}

std::uint32_t Source_GetUseCount(const FamilyFile& file, RecordNo source) {
    return IsSource(file, source) ? Load32(Aux_Get(file, source) + SrcUses) : 0;
}

bool Source_IsDeleted(const FamilyFile& file, RecordNo source) {
    return IsSource(file, source) && Load32(Aux_Get(file, source) + SrcDeleted) != 0;
}
