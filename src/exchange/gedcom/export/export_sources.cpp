// Citations, and the records of their sources.
#include "exchange/gedcom/export/export_state.h"
#include "model/sources/citations.h"
#include "model/sources/footnote.h"
#include "storage/records/aux_record.h"

namespace {

constexpr RecordNo origin_number = 0;  // no source of the family file has it

}  // namespace

std::string GedExport::SourceId(RecordNo source) const {
    return Ged_FormatXref("S", source, Aux_GetCount(file_));
}

void GedExport::WriteCitations(int level, RecordRef record, FIELDCODE code, int occurrence) {
    for (const Citation& citation : Cite_Read(file_, record, code, occurrence)) {
        if (!citation.source) {
            writer_.ValueOrLine(level, GedSOUR,
                                SrcFmt_BuildCitation(MasterSource{}, citation, FootnotePlain));
            if (!citation.footnote.empty()) writer_.Value(level + 1, GedPAGE, citation.page);
            writer_.Value(level + 1, GedTEXT, citation.text);
            continue;
        }
        sources_.insert(citation.source);
        writer_.Pointer(level, GedSOUR, SourceId(citation.source));
        writer_.Value(level + 1, GedPAGE, citation.page);
        if (!citation.text.empty()) {
            writer_.Line(level + 1, GedDATA);
            writer_.Value(level + 2, GedTEXT, citation.text);
        }
        writer_.Value(level + 1, GedNOTE, citation.footnote);
    }
    if (options_.origin) writer_.Pointer(level, GedSOUR, SourceId(origin_number));
}

void GedExport::WriteSources() {
    // A source that nothing cites yet is a part of the research all the same.
    for (std::uint32_t i = 0; !options_.mark && i < SourceNdx_GetCount(file_); ++i)
        sources_.insert(SourceNdx_GetAt(file_, i));
    if (options_.origin) WriteSource(origin_number, *options_.origin);
    for (const RecordNo source : sources_) WriteSource(source, Cite_ReadSource(file_, source));
}

void GedExport::WriteSource(RecordNo number, const MasterSource& source) {
    std::vector<std::pair<std::string, const std::u16string*>> note_records;
    const auto note = [&](int level, char which, const std::u16string& text) {
        if (!options_.version_55 || text.empty()) return writer_.Value(level, GedNOTE, text);
        note_records.emplace_back("N" + SourceId(number) + which, &text);
        writer_.Pointer(level, GedNOTE, note_records.back().first);
    };
    writer_.Record(GedSOUR, SourceId(number));
    writer_.Value(1, GedTITL, source.title);
    writer_.Value(1, GedAUTH, source.author);
    writer_.Value(1, GedPUBL, source.publication);
    // The quality is known by being the second note.
    if (rules_.own_tags && source.comments.empty() && !source.quality.empty()) writer_.Line(1, GedNOTE);
    note(1, '1', source.comments);
    note(1, '2', source.quality);
    const bool has_call = !source.call_number.empty() || !source.medium.empty();
    if (has_call || !source.location.empty()) writer_.Line(1, GedREPO);
    note(2, '3', source.location);
    if (has_call) writer_.ValueOrLine(2, GedCALN, source.call_number);
    writer_.Value(3, GedMEDI, source.medium);
    for (const auto& [id, text] : note_records) writer_.TextRecord(GedNOTE, id, *text);
}
