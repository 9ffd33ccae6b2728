// Sources with their repositories, and citations of them.
#include <utility>

#include "exchange/gedcom/import/import_state.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr int text_untitled = 11375;
constexpr std::size_t title_limit = 150, medium_limit = 50, line_limit = 256, text_limit = 2000,
                      footnote_limit = 3200;

void Append(std::u16string& text, std::u16string_view more, std::u16string_view between) {
    if (more.empty()) return;
    if (!text.empty()) text += between;
    text += more;
}

void Comment(MasterSource& source, std::u16string_view text) { Append(source.comments, text, u"\r\n"); }

// The comments take what the field can't: a second text, or all of one that is too long.
void Fill(MasterSource& source, std::u16string& field, GedTag tag, const std::u16string& text,
          std::size_t limit) {
    if (text.empty() || text == field) return;
    if (field.empty()) field = text.substr(0, Text_CharacterStart(text, std::min(limit, text.size())));
    if (field != text) Comment(source, ToUtf16(Ged_TagText(tag)) + u" " + text);
}

void FillTitle(MasterSource& source, GedTag tag, const std::u16string& text) {
    Fill(source, source.title, tag, text, std::min(text.find_first_of(u"\r\n"), title_limit));
}

// Where the source can be seen. Nobody finds that again by its page.
bool IsWebAddress(const GedLine& line) {
    return line.tag == "WWW" || line.tag == "_LINK" || line.tag == "_URL";
}

}  // namespace

void GedImport::ImportSource(RecordNo record) {
    MasterSource source;
    const GedLine line = line_;
    const std::u16string value = ReadText();
    std::vector<std::u16string> short_titles, notes;
    Below(line.level, [&](GedTag tag) {
        switch (tag) {
            case GedUnknown: return LeaveOut();
            case GedTITL: return FillTitle(source, tag, ReadText());
            case GedABBR: return short_titles.push_back(ReadText());
            case GedAUTH: return Fill(source, source.author, tag, ReadText(), line_limit);
            case GedPUBL: return Fill(source, source.publication, tag, ReadText(), line_limit);
            case GedNOTE: return notes.push_back(ReadNote());
            case GedREPO: return ImportRepository(source);
            case GedCHAN: return LeaveOut(GedWarnProgramsId);  // nobody wants it in a bibliography
            default: return Comment(source, CollectText());
        }
    });
    FillTitle(source, GedTITL, value);
    for (const std::u16string& title : short_titles) FillTitle(source, GedABBR, title);
    if (source.title.empty()) source.title = String_Load(text_untitled);

    // We write the comments as the first note and the quality as the second.
    const std::u16string rest = std::exchange(source.comments, {});
    for (std::size_t i = 0; i < notes.size(); ++i)
        i == 1 && notes[i].size() <= line_limit ? void(source.quality = notes[i]) : Comment(source, notes[i]);
    Comment(source, rest);
    source.comments = Fit(line, std::move(source.comments), text_limit);
    Cite_WriteSource(file_, record, source);
}

void GedImport::ImportRepository(MasterSource& source) {
    std::u16string location;
    const int level = line_.level;
    if (!line_.IsPointer()) {
        location = ReadText();
    } else {
        if (const auto repository = repositories_.find(line_.Pointer()); repository != repositories_.end()) {
            location = WithNotes(repository->second.text);
            repository->second.used = true;
        } else if (line_.Pointer() != GedVoid) {
            Warn(GedWarnNoRecord);
        }
        Advance();
    }
    Below(level, [&](GedTag tag) {
        if (tag == GedNOTE) return Append(location, ReadNote(), u" ");
        if (tag != GedCALN) return LeaveOut();
        Fill(source, source.call_number, tag, ReadText(), line_limit);
        Below(level + 1, [&](GedTag below) {
            below == GedMEDI ? Fill(source, source.medium, below, ReadText(), medium_limit) : LeaveOut();
        });
    });
    Fill(source, source.location, GedREPO, location, line_limit);
}

void GedImport::ReadCitation(std::vector<Citation>& citations) {
    Citation citation;
    const GedLine line = line_;
    if (line.IsPointer()) {
        citation.source = Pointer(GedXrefKind::Source);
        Advance();
    } else {
        citation.footnote = ReadText();
    }
    const auto add_text = [&](const std::u16string& text) { Append(citation.text, text, u" "); };
    Below(line.level, [&](GedTag tag) {
        switch (tag) {
            case GedPAGE: return Append(citation.page, ReadText(), u" ");
            case GedTEXT: return add_text(ReadText());
            case GedDATA:
                add_text(ReadText());
                return Below(line.level + 1, [&](GedTag below) {
                    if (below == GedNOTE) return add_text(ReadNote());
                    below == GedTEXT || below == GedDATE || IsWebAddress(line_) ? add_text(ReadText())
                                                                                : LeaveOut();
                });
            case GedEVEN:
            case GedQUAY: return add_text(ToUtf16(Ged_TagText(tag)) + u" " + Flat());
            case GedNOTE: return Append(citation.footnote, ReadNote(), u" ");
            default: return IsWebAddress(line_) ? add_text(ReadText()) : LeaveOut();
        }
    });
    if (citation != Citation()) citations.push_back(std::move(citation));
}

// The note gets what a citation has no room for: transcripts can be long.
void GedImport::AddCitations(RecordRef record, FIELDCODE code, int occurrence, const GedLine& line,
                             std::vector<Citation>& citations) {
    const auto keep = [&](const std::u16string& text) {
        AddNote(record, Ged_TagFactName(GedSOUR) + u": " + text);
    };
    for (Citation& citation : citations) {
        const auto fit = [&](std::u16string& text, std::size_t limit) {
            if (text.size() <= limit) return;
            keep(text);
            text = Fit(line, std::move(text), limit);
        };
        fit(citation.page, line_limit);
        fit(citation.text, text_limit);
        fit(citation.footnote, footnote_limit);
        citation.shows_text = code == IND_NAME && !citation.text.empty();
        if (Cite_Add(file_, record, code, citation, occurrence)) continue;
        std::u16string said = Cite_ReadSource(file_, citation.source).title;
        for (const std::u16string* text : {&citation.page, &citation.text, &citation.footnote})
            Append(said, *text, u", ");
        keep(said);
        Warn(GedWarnCitations, line, said);
    }
}
