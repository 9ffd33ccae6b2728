#include "exchange/gedcom/import_state.h"
#include "model/field_text.h"
#include "model/name_format.h"
#include "model/notes.h"

namespace {

constexpr std::size_t title_limit = 150, line_limit = 256, text_limit = 2000, footnote_limit = 3200,
                      note_limit = 1000000;

void Append(std::u16string& text, std::u16string_view more, std::u16string_view between) {
    if (more.empty()) return;
    if (!text.empty()) text += between;
    text += more;
}

}  // namespace

std::u16string GedImport::ReadNote(std::size_t limit) {
    if (!line_.IsPointer()) return ReadText(limit);
    const std::string_view id = line_.Pointer();
    const auto record = note_records_.find(id);
    if (record == note_records_.end()) {
        LeaveOut(id == GedVoid ? GedWarnUnexpected : GedWarnNoRecord);
        return {};
    }
    used_notes_.insert(id);
    if (record->second.size() > limit) Warn(GedWarnTextCut);
    Pass();
    return record->second.substr(0, limit);
}

void GedImport::AddSourceNote(MasterSource& source, const std::u16string& text) {
    if (source.comments.empty())
        source.comments = text;
    else if (source.quality.empty() && text.size() <= line_limit)
        source.quality = text;
    else
        Append(source.comments, text, u"\r\n");
}

void GedImport::ImportSource(RecordNo record) {
    constexpr int text_untitled = 11375;
    MasterSource source;
    std::u16string short_title;
    const GedLine line = line_;
    source.title = Value();
    Inside([&](GedTag tag) {
        switch (tag) {
            case GedUnknown: break;
            case GedTITL: {
                const std::u16string title = ReadText(text_limit);
                const std::u16string first_line = title.substr(0, title.find_first_of(u"\r\n"));
                source.title = first_line.substr(0, title_limit);
                if (source.title != title) Append(source.comments, title, u"\r\n");
                break;
            }
            case GedABBR: short_title = ReadText(text_limit); break;
            case GedAUTH: source.author = ReadText(line_limit); break;
            case GedPUBL: source.publication = ReadText(line_limit); break;
            case GedNOTE: AddSourceNote(source, ReadNote(text_limit)); break;
            case GedREPO: ImportRepository(source); break;
            default: Append(source.comments, CollectText(text_limit), u"\r\n");
        }
    });
    if (source.title.empty())
        source.title = short_title.substr(0, std::min(short_title.find_first_of(u"\r\n"), title_limit));
    if (short_title != source.title) Append(source.comments, short_title, u"\r\n");
    if (source.title.empty()) source.title = String_Load(text_untitled);
    if (source.comments.size() > text_limit) log.Warn(GedWarnTextCut, line, source.comments);
    Cite_WriteSource(file_, record, source);
}

void GedImport::ImportRepository(MasterSource& source) {
    if (line_.IsPointer()) {
        const auto repository = repositories_.find(line_.Pointer());
        if (repository == repositories_.end()) return LeaveOut(GedWarnNoRecord);
        source.location = repository->second;
    }
    Inside([&](GedTag tag) {
        if (tag == GedCALN) {
            source.call_number = Value();
            Inside([&](GedTag below) {
                if (below == GedMEDI)
                    source.medium = Value();
                else
                    LeaveOut();
            });
        } else if (tag == GedNOTE) {
            Append(source.location, ReadNote(line_limit), u" ");
        } else {
            LeaveOut();
        }
    });
}

Citation GedImport::ReadCitation() {
    Citation citation;
    const bool points = line_.IsPointer();
    const int level = line_.level;
    if (points) {
        citation.source = Pointer(GedXrefKind::Source);
        Advance();
    } else {
        citation.footnote = ReadText(footnote_limit);
    }
    Below(level, [&](GedTag tag) {
        switch (tag) {
            case GedUnknown: break;
            case GedPAGE: Append(citation.page, ReadText(line_limit), u" "); break;
            case GedTEXT: Append(citation.text, ReadText(text_limit), u" "); break;
            case GedDATA:
                Inside([&](GedTag below) {
                    if (below == GedTEXT || below == GedDATE)
                        Append(citation.text, ReadText(text_limit), u" ");
                    else
                        LeaveOut();
                });
                break;
            case GedEVEN:
            case GedQUAY: {
                const std::u16string name = ToUtf16(line_.tag);
                Append(citation.text, name + u" " + Flat(), u" ");
                break;
            }
            case GedNOTE: Append(citation.footnote, ReadNote(footnote_limit), u" "); break;
            default: LeaveOut();
        }
    });
    return citation;
}

void GedImport::ImportCitation(RecordRef record, FIELDCODE code, int occurrence) {
    AddCitation(record, code, occurrence, ReadCitation());
}

void GedImport::AddCitation(RecordRef record, FIELDCODE code, int occurrence, Citation citation) {
    if (!citation.source && citation.text.empty() && citation.page.empty() && citation.footnote.empty())
        return;
    citation.shows_text = code == IND_NAME && !citation.text.empty();
    if (!Cite_Add(file_, record, code, citation, occurrence))
        log.Warn(GedWarnTextCut, line_, citation.footnote + u" " + citation.text);
}

void GedImport::ImportNote(RecordRef record) { AddNote(record, ReadNote(note_limit)); }

void GedImport::AddNote(RecordRef record, const std::u16string& text) {
    if (IsLeftOut(record.marriage ? GedMrgNote : GedIndNote)) return;
    std::u16string& note = notes_[{record.marriage, record.number}];
    Append(note, text, u"\r\n");
    if (note.size() <= note_limit) return;
    Warn(GedWarnNoteCut);
    note.resize(note_limit);
}

// "1 ASSO @I2@", "2 RELA godfather": a line in the note, when everybody's name is known.
void GedImport::ImportAssociate(RecordRef record) {
    Associate other{record, Pointer(GedXrefKind::Individual), Ged_TagFactName(tag_), {}};
    Inside([&](GedTag tag) {
        if (tag == GedRELA || tag == GedROLE) {
            other.role = Value();
            Inside([&](GedTag) { line_.tag == "PHRASE" ? void(other.role = Flat()) : LeaveOut(); });
        } else if (line_.tag == "PHRASE")
            other.name = Flat();
        else if (tag == GedNOTE)
            ImportNote(record);
        else
            LeaveOut();
    });
    if (other.person || !other.name.empty()) associates_.push_back(other);
}

// Its text went to those who refer to it. One that nobody knows is told in the log.
void GedImport::ImportNoteRecord() {
    const std::string_view id = line_.id;
    if (id.empty()) return LeaveOut(GedWarnNoPointer);
    const int level = line_.level;
    ReadText(note_limit);
    Below(level, [this](GedTag) { LeaveOut(); });
}

void GedImport::StoreNotes() {
    for (const Associate& other : associates_)
        AddNote(other.record,
                other.role + u": " +
                    (other.name.empty() ? Rec_IndName(file_, other.person, NameFull) : other.name));
    for (const auto& [owner, text] : notes_) Note_Set(file_, {owner.second, owner.first}, text);
}
