// Sources with their repositories, and citations of them.
#include <algorithm>
#include <utility>

#include "exchange/gedcom/evidence.h"
#include "exchange/gedcom/import/import_state.h"
#include "exchange/gedcom/own_files.h"
#include "model/names/record_names.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/exchange.h"

namespace {

// All of these count UTF-16 units, as size() does, so a character outside the basic plane takes
// two.
constexpr std::size_t title_limit = 150, medium_limit = 50, line_limit = 256, text_limit = 2000,
                      footnote_limit = 3200;

// The separator goes in only between two texts that both have something, so callers may pass
// whatever they read, empty or not, without a check.
void Append(std::u16string& text, std::u16string_view more, std::u16string_view between) {
    if (more.empty()) return;
    if (!text.empty()) text += between;
    text += more;
}

void Comment(MasterSource& source, std::u16string_view text) { Append(source.comments, text, u"\r\n"); }

// The comments take what the field can't: a second text, or all of one that is too long.
void Fill(MasterSource& source, std::u16string& field, GedTag tag, const std::u16string& text,
          std::size_t limit) {
    // A value told twice is dropped here and doesn't turn up again in the comments.
    if (text.empty() || text == field) return;
    // An author of 300 units leaves at most its first 256 in the field, and then all 300 go to the
    // comments under the name of the tag. A second author leaves the field alone and goes there
    // whole.
    if (field.empty()) field = text.substr(0, Text_CharacterStart(text, std::min(limit, text.size())));
    if (field != text) Comment(source, Ged_TagFactName(tag) + u": " + text);
}

// A title ends at its first line break or at 150 units, whichever comes first; without a break
// find_first_of gives npos and min takes the 150. Of "Parish register\r\nBerg" the title is
// "Parish register", and both lines go to the comments.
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
            case GedTITL: return FillTitle(source, tag, ReadTitle());
            case GedABBR: return short_titles.push_back(ReadText());
            case GedAUTH: return Fill(source, source.author, tag, ReadText(), line_limit);
            case GedPUBL: return Fill(source, source.publication, tag, ReadText(), line_limit);
            case GedNOTE: return notes.push_back(ReadNote());
            case GedREPO: return ImportRepository(source);
            case GedCHAN: return LeaveOut(GedWarnProgramsOwn);  // nobody wants it in a bibliography
            default: return Comment(source, CollectText());
        }
    });
    // The order decides who gets the title: a TITL below has had its chance already, then comes
    // the value of the record's own line, then each ABBR. Those that come too late end in the
    // comments, unless they say the same as the title.
    FillTitle(source, GedTITL, value);
    for (const std::u16string& title : short_titles) FillTitle(source, GedABBR, title);
    if (source.title.empty()) source.title = String_Load(Text::Untitled);

    // Emptied so that the notes come first in the comments; what the fields and unknown lines left
    // there is put back behind them after the loop.
    const std::u16string rest = std::exchange(source.comments, {}), quality = Ged_QualityWord();
    for (const std::u16string& note : notes) {
        // Our older files have the quality as their second note, without a word before it.
        const bool has_word = note.starts_with(quality);
        // The second note is known by its address, and notes[0] exists because the loop runs only
        // when there is one. Once a quality is set, later notes are plain comments even if they
        // begin with the word.
        const bool is_quality = source.quality.empty() && (has_word || (is_own_ && &note == &notes[0] + 1));
        if (is_quality && note.size() <= line_limit + quality.size())
            source.quality = note.substr(has_word ? quality.size() : 0);
        else
            Comment(source, note);
    }
    Comment(source, rest);
    if (source.comments.size() > text_limit) {
        // The whole text must be kept before the cut, as KeepLongComments has nothing else to take
        // it from.
        long_comments_[record] = {line, source.comments};
        source.comments.resize(Text_CharacterStart(source.comments, text_limit));
    }
    Cite_WriteSource(file_, record, source);
}

// The notes of the first who cites the source have all of it: a whole town may cite one census.
void GedImport::KeepLongComments() {
    // This needs cited_, which AddCitations fills, so it has to run after the last citation is
    // stored, those of KeepSourcesOfNotes included. It must also come before StoreNotes, which
    // writes out the notes that AddNote only collects.
    for (const auto& [source, comments] : long_comments_) {
        const auto& [line, text] = comments;
        const auto cited = cited_.find(source);
        // With nobody to cite the source there is no note to put the text in: the stored comments
        // stay cut and the log tells of it.
        if (cited == cited_.end()) {
            Warn(GedWarnPlaceCut, line, text);
            continue;
        }
        const RecordRef record = cited->second;
        AddNote(record,
                Ged_TagFactName(GedSOUR) + u" " + Cite_ReadSource(file_, source).title + u": " + text);
        Warn(GedWarnLongSource, line,
             record.marriage ? Rec_CoupleName(file_, record.number, 0, {})
                             : Rec_IndName(file_, record.number, NameFull));
    }
}

// Its name and address are where the source is found.
void GedImport::ReadRepository(TextRecord& repository) {
    const auto add = [&](const std::u16string& part) {
        if (!Ged_HoldsWords(repository.text, part)) Append(repository.text, part, u", ");
    };
    const GedLine line = line_;
    add(ReadLine());
    Below(line.level, [&](GedTag tag) {
        switch (tag) {
            case GedNAME:
            case GedPHON: return add(ReadLine());
            case GedADDR: return add(Ged_OneLine(ReadAddress(), u", "));
            // A pointer is kept as an id and not looked up yet, since this runs in the first pass
            // and the note may stand further down in the file. ImportRepository gets the text
            // later with TextOfNote.
            case GedNOTE: return repository.notes.push_back(ReadOwnNote());
            case GedCHAN: return LeaveOut(GedWarnProgramsOwn);
            case GedUnknown: return IsContact(line_) ? add(ReadLine()) : LeaveOut();
            default: add(Ged_OneLine(CollectText(), u", "));
        }
    });
}

void GedImport::ImportRepository(MasterSource& source) {
    TextRecord repository;
    const GedLine line = line_;
    if (!line.IsPointer()) {
        repository.text = ReadText();
    } else {
        if (const auto found = repositories_.find(line.Pointer()); found != repositories_.end()) {
            found->second.used = true;
            // A copy, so that what one source does with the texts leaves the record as it was for
            // the next source that points to it.
            repository = found->second;
        } else if (line.Pointer() != GedVoid) {
            Warn(GedWarnNoRecord);
        }
        Advance();
    }
    std::vector<std::u16string> notes;
    Below(line.level, [&](GedTag tag) {
        if (tag == GedNOTE) return notes.push_back(ReadNote());
        if (tag != GedCALN) return LeaveOut();
        Fill(source, source.call_number, tag, ReadText(), line_limit);
        // CALN stands one level below REPO, and its medium one below that: with REPO at 1 and CALN
        // at 2, this reads the lines from 3 on.
        Below(line.level + 1, [&](GedTag below) {
            below == GedMEDI ? Fill(source, source.medium, below, ReadText(), medium_limit) : LeaveOut();
        });
    });
    for (const Note& note : repository.notes) notes.push_back(TextOfNote(note));
    // A repository with neither name nor address is told by its first note instead. The swap
    // leaves an empty string in that note's place, which the last loop passes over.
    if (repository.text.empty() && !notes.empty()) std::swap(repository.text, notes.front());
    Fill(source, source.location, GedREPO, Ged_OneLine(repository.text, u", "), line_limit);
    for (const std::u16string& note : notes)
        if (!note.empty()) Comment(source, Ged_TagFactName(GedREPO) + u": " + note);
}

void GedImport::ReadCitation(std::vector<Citation>& citations) {
    Citation citation;
    const GedLine line = line_;
    // The value has three meanings: a pointer names a source record, an empty value in our own
    // files means that the text itself is the citation, and anything else is a footnote.
    if (line.IsPointer()) {
        citation.source = Pointer(GedXrefKind::Source);
        Advance();
    } else if (is_own_ && line.value.empty()) {
        citation.text = ReadText();
        citation.shows_text = !citation.text.empty();
    } else {
        citation.footnote = ReadText();
    }
    std::u16string evidence;
    Below(line.level, [&](GedTag tag) {
        if (tag == GedQUAY) return Append(evidence, Ged_EvidenceWords(ReadLine()), u" ");
        ReadCitationLine(citation, tag);
    });
    Append(citation.text, evidence, u" ");  // the last, wherever it stood: an export looks for it there
    // A citation that got nothing from its line or from those below still equals a fresh one and
    // is dropped.
    if (citation != Citation()) citations.push_back(std::move(citation));
}

// What other programs remark on a citation stands behind its text; in our own files a note is the footnote.
void GedImport::ReadCitationLine(Citation& citation, GedTag tag) {
    const auto add = [&](const std::u16string& text) { Append(citation.text, text, u" "); };
    const auto add_words = [&](const std::u16string& words) {
        if (!words.empty()) add(u"[" + words + u"]");
    };
    // Taken now because ReadText moves line_ on, and Below needs the level of the DATA line.
    const int level = line_.level;
    switch (tag) {
        case GedPAGE: return Append(citation.page, ReadText(), u" ");
        case GedTEXT: return ReadCitedWords(citation);
        case GedEVEN: return add_words(Ged_OneLine(CollectText(), u", "));
        case GedNOTE: return is_own_ ? Append(citation.footnote, ReadNote(), u" ") : add(ReadNote());
        case GedDATE:
            if (const std::u16string date = Ged_DateWords(&file_, ReadLine()); !date.empty())
                add_words(Text_Format(String_Load(Text::Recorded), {date}));
            return;
        case GedDATA:
            add(ReadText());
            // Lines under DATA are treated as if they stood directly under the citation, but for
            // NOTE: here it joins the text even in our own files, where it would otherwise be the
            // footnote.
            return Below(level, [&](GedTag below) {
                below == GedNOTE ? add(ReadNote()) : ReadCitationLine(citation, below);
            });
        default: return IsWebAddress(line_) ? add(ReadText()) : LeaveOut();
    }
}

void GedImport::ReadCitedWords(Citation& citation) {
    // Asked before ReadText moves on. One printed text is enough to show the whole, as later ones
    // can only add to the flag and not clear it.
    const bool is_printed = is_own_ && !line_.value.empty();  // others don't say whether it is
    const std::u16string text = ReadText();
    citation.shows_text |= is_printed && !text.empty();
    Append(citation.text, text, u" ");
}

std::u16string GedImport::AllThatItSays(const Citation& citation) const {
    std::u16string said = Cite_ReadSource(file_, citation.source).title;
    for (const std::u16string* text : {&citation.page, &citation.text, &citation.footnote})
        Append(said, *text, u", ");
    return said;
}

// The note gets what a citation has no room for: transcripts can be long.
void GedImport::AddCitations(RecordRef record, FIELDCODE code, int occurrence, const GedLine& line,
                             std::vector<Citation>& citations) {
    const auto keep = [&](const std::u16string& text) {
        const std::u16string note = Ged_TagFactName(GedSOUR) + u": " + text;
        // Each fact of a person may cite the same.
        if (notes_[{record.marriage, record.number}].find(note) == std::u16string::npos)
            AddNote(record, note);
    };
    for (Citation& citation : citations) {
        // Only the first record to cite a source is remembered, and KeepLongComments gives that
        // one the long comments.
        if (citation.source) cited_.try_emplace(citation.source, record);
        const auto fit = [&](std::u16string& text, std::size_t limit) {
            if (text.size() <= limit) return;
            // The note gets the full text first, because Fit takes the string over and hands back
            // the short one.
            keep(text);
            text = Fit(line, std::move(text), limit);
        };
        fit(citation.page, line_limit);
        fit(citation.text, text_limit);
        fit(citation.footnote, footnote_limit);
        if (Cite_Add(file_, record, code, citation, occurrence)) continue;
        // A refused citation is kept as one line of title, page, text and footnote. Parts cut
        // above appear in it short, but their full text is in the note already.
        const std::u16string said = AllThatItSays(citation);
        keep(said);
        Warn(GedWarnCitations, line, said);
    }
}
