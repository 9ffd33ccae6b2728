// Citations, and the records of their sources.
#include "exchange/gedcom/evidence.h"
#include "exchange/gedcom/export/export_state.h"
#include "exchange/gedcom/own_files.h"
#include "model/sources/citations.h"

namespace {

constexpr RecordNo origin_number = 0;  // no source of the family file has it

}  // namespace

// Asking for a number also enters the source in sources_, from which WriteSources works.
// try_emplace keeps an earlier number: when sources 40, 7 and 40 are asked for in turn, they get
// S1, S2 and S1.
std::string GedExport::SourceId(RecordNo source) {
    const auto next = static_cast<RecordNo>(sources_.size() + 1);
    return "S" + std::to_string(sources_.try_emplace(source, next).first->second);
}

void GedExport::WriteCitations(int level, RecordRef record, FIELDCODE code, int occurrence) {
    for (const Citation& citation : Cite_Read(file_, record, code, occurrence)) {
        // A copy, since Ged_TakeEvidence gets it by reference; the tests of text below come after
        // that call.
        std::u16string text = citation.text;
        const std::u16string evidence = Ged_TakeEvidence(text);
        const auto write_text = [&](int text_level) {
            if (citation.shows_text || text.empty()) return writer_.Value(text_level, GedTEXT, text);
            writer_.ValueBelow(text_level, GedTEXT, text);
        };
        if (citation.source) {
            writer_.Pointer(level, GedSOUR, SourceId(citation.source));
        } else if (citation.footnote.empty()) {
            // Without source and footnote, the text itself is the value of SOUR, so no TEXT line
            // follows.
            writer_.ValueBelow(level, GedSOUR, text);
        } else {
            writer_.Value(level, GedSOUR, citation.footnote);
            write_text(level + 1);
        }
        writer_.Value(level + 1, GedPAGE, citation.page);
        if (citation.source && !text.empty()) {
            // Under a pointer GEDCOM has TEXT below DATA: with level 2, DATA stands at 3 and TEXT
            // at 4.
            writer_.Line(level + 1, GedDATA);
            write_text(level + 2);
        }
        if (citation.source) writer_.Value(level + 1, GedNOTE, citation.footnote);
        writer_.Value(level + 1, GedQUAY, evidence);
    }
    // Outside the loop, so that a field without citations names the origin too. This also enters
    // number 0 in sources_.
    if (options_.origin) writer_.Pointer(level, GedSOUR, SourceId(origin_number));
}

void GedExport::WriteSources() {
    // A source that nothing cites yet is a part of the research all the same.
    for (std::uint32_t i = 0; !options_.mark && i < SourceNdx_GetCount(file_); ++i)
        SourceId(SourceNdx_GetAt(file_, i));
    // The citing records must be written before this, because they fill sources_. The map runs by
    // RecordNo, so the origin comes first and S2 may stand before S1.
    for (const auto& [source, number] : sources_)
        WriteSource(source, source == origin_number ? *options_.origin : Cite_ReadSource(file_, source));
    // WriteSource fills this map in the loop above, so the repositories can't come earlier.
    for (const auto& [location, number] : repositories_) {
        writer_.Record(GedREPO, RepositoryId(location));
        writer_.Value(1, GedNAME, location);
    }
}

// One for all sources that lie there.
std::string GedExport::RepositoryId(const std::u16string& location) {
    const auto next = static_cast<RecordNo>(repositories_.size() + 1);
    return "R" + std::to_string(repositories_.try_emplace(location, next).first->second);
}

void GedExport::WriteSource(RecordNo number, const MasterSource& source) {
    std::vector<std::pair<std::string, const std::u16string*>> note_records;
    const auto note = [&](int level, char which, const std::u16string& text) {
        if (!options_.version_55 || text.empty()) return writer_.Value(level, GedNOTE, text);
        // Only the address of the text is kept, so the text must live until the last loop of
        // WriteSource; that is why quality is a local variable. For S3 the ids are NS31 and NS32.
        note_records.emplace_back("N" + SourceId(number) + which, &text);
        writer_.Pointer(level, GedNOTE, note_records.back().first);
    };
    writer_.Record(GedSOUR, SourceId(number));
    writer_.Value(1, GedTITL, source.title);
    writer_.Value(1, GedAUTH, source.author);
    writer_.Value(1, GedPUBL, source.publication);
    note(1, '1', source.comments);
    const std::u16string quality = source.quality.empty() ? u"" : Ged_QualityWord() + source.quality;
    note(1, '2', quality);
    const bool has_call = !source.call_number.empty() || !source.medium.empty();
    if (options_.version_55 && !source.location.empty())
        writer_.Pointer(1, GedREPO, RepositoryId(source.location));
    else if (has_call || !source.location.empty())
        writer_.Line(1, GedREPO);
    if (!options_.version_55) writer_.Value(2, GedNOTE, source.location);
    // MEDI at level 3 belongs to CALN at 2, so a medium without a call number still needs the CALN
    // line.
    if (has_call) writer_.ValueOrLine(2, GedCALN, source.call_number);
    writer_.Value(3, GedMEDI, source.medium);
    // These are records of their own and have to wait until the source has its last line.
    for (const auto& [id, text] : note_records) writer_.TextRecord(GedNOTE, id, *text);
}
