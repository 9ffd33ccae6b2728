// Notes, and all that becomes a line of a note because it has no field.
#include <algorithm>
#include <iterator>
#include <utility>

#include "exchange/gedcom/import/import_state.h"
#include "model/fields/field_text.h"
#include "model/names/name_format.h"
#include "model/sources/notes.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr std::size_t note_limit = 1000000;

}  // namespace

// A note or a repository, in the first pass. Of two with one id the first counts.
void GedImport::ScanTextRecord(TextRecords& records) {
    const GedLine line = line_;
    TextRecord record = ReadTextRecord();
    if (!line.id.empty()) records.try_emplace(line.id, std::move(record));
}

// The same in the second pass, for the log's sake: its text goes to those who refer to it, and so do its
// sources, which are known only now.
void GedImport::PassTextRecord(const TextRecords& records) {
    const auto record = records.find(line_.id);
    if (record == records.end() || record->second.line.number != line_.number)
        return LeaveOut(GedWarnLooseRecord);
    if (TextRecord read = ReadTextRecord(); !read.sources.empty())
        sources_of_note_records_[record->first] = std::move(read.sources);
}

GedImport::TextRecord GedImport::ReadTextRecord() {
    TextRecord record{line_};
    if (tag_ == GedREPO) {
        ReadRepository(record);
    } else {
        record.text = ReadText();
        Below(record.line.level,
              [&](GedTag tag) { tag == GedSOUR ? ReadCitation(record.sources) : LeaveOut(); });
    }
    return record;
}

std::u16string GedImport::ReadNote() {
    if (line_.IsPointer() && !note_records_.contains(line_.Pointer())) {
        LeaveOut(line_.Pointer() == GedVoid ? GedWarnUnexpected : GedWarnNoRecord);
        return {};
    }
    return TextOfNote(ReadOwnNote());
}

std::u16string GedImport::ReadTitle() {
    if (!line_.IsPointer()) return ReadText();
    const std::string_view id = line_.Pointer();
    if (!note_records_.contains(id) && id != GedVoid) Warn(GedWarnNoRecord);
    Advance();
    return TextOfNote({id, {}});
}

GedImport::Note GedImport::ReadOwnNote() {
    if (!line_.IsPointer()) return {{}, ReadText()};
    const Note note{line_.Pointer(), {}};
    Pass();
    return note;
}

std::u16string GedImport::TextOfNote(const Note& note) {
    if (note.id.empty()) return note.text;
    const auto record = note_records_.find(note.id);
    if (record == note_records_.end()) return {};
    record->second.used = true;
    return record->second.text;
}

// Empty when the user doesn't want it, and when the record has it already: several facts of a person may
// share one note with each other.
std::u16string GedImport::NoteFor(RecordRef record) {
    const GedLine line = line_;
    const std::u16string text = ReadNote();
    Below(line.level, [&](GedTag tag) {
        tag == GedSOUR ? ReadCitation(sources_of_notes_[{record.marriage, record.number}]) : LeaveOut();
    });
    const bool is_wanted = !IsLeftOut(record.marriage ? GedMrgNote : GedIndNote);
    return is_wanted && (!line.IsPointer() ||
                         held_note_records_.emplace(record.marriage, record.number, line.Pointer()).second)
               ? text
               : u"";
}

void GedImport::ImportNote(RecordRef record, FamilyLine* link) {
    const GedLine line = line_;
    const std::u16string note = NoteFor(record);
    if (record.marriage || !TellsOfLink(record.number, note, link)) AddNote(record, note, line);
}

void GedImport::AddNote(RecordRef record, std::u16string_view text, const GedLine& line) {
    if (text.empty()) return;
    std::u16string& note = notes_[{record.marriage, record.number}];
    note.append(note.empty() ? u"" : u"\r\n").append(text);
    if (note.size() <= note_limit) return;
    note.resize(Text_CharacterStart(note, note_limit));
    Warn(GedWarnNoteCut, line, text.substr(0, PlaceLimit));
}

// "Age 72y"
std::u16string GedImport::ReadRemark() {
    const std::u16string what = tag_ ? Ged_TagFactName(tag_) + u" " : std::u16string(), text = Flat(true);
    return text.empty() ? text : what + text;
}

// "_GODP Anna Berg"
std::u16string GedImport::ReadForeignRemark() {
    const std::u16string tag = ToUtf16(line_.tag);
    return tag + u" " + Flat(true);
}

// With the name of the fact that has no part for it: "Death: Age 72y".
void GedImport::KeepInNote(RecordRef record, std::u16string_view fact) {
    if (const std::u16string remark = ReadRemark(); !remark.empty())
        AddNote(record, fact.empty() ? remark : std::u16string(fact) + u": " + remark);
}

// "1 ASSO @I2@", "2 RELA godfather": a line in the note, when everybody's name is known.
void GedImport::ImportAssociate(RecordRef record) {
    if (tag_ == GedASSO && IsLeftOut(GedASSO)) return Skip();
    const GedLine line = line_;
    Associate other{record,
                    xrefs_.Record(line.Pointer(), GedXrefKind::Individual),
                    tag_ ? Ged_TagFactName(tag_) : ToUtf16(line.tag),
                    {}};
    if (!other.person && line.Pointer() != GedVoid)
        return LeaveOut(line.IsPointer() ? GedWarnNoRecord : GedWarnNoPointer);
    bool has_role = false;
    Inside([&](GedTag tag) {
        if ((tag == GedRELA || tag == GedROLE) && !has_role) {
            has_role = true;
            if (const std::u16string role = Value(); !role.empty()) other.role = role;
            Inside([&](GedTag) { line_.tag == "PHRASE" ? void(other.role = Flat()) : LeaveOut(); });
        } else if (line_.tag == "PHRASE" && other.name.empty()) {
            other.name = Flat();
        } else {
            tag == GedNOTE ? ImportNote(record) : LeaveOut();
        }
    });
    associates_.push_back(other);
}

// A note has no place for its sources, so they are those of the record.
void GedImport::KeepSourcesOfNotes() {
    for (const auto& [marriage, number, id] : held_note_records_)
        if (const auto found = sources_of_note_records_.find(id); found != sources_of_note_records_.end())
            std::ranges::copy(found->second, std::back_inserter(sources_of_notes_[{marriage, number}]));
    for (const auto& [marriage, number, id] : held_note_records_) sources_of_note_records_.erase(id);
    for (auto& [owner, sources] : sources_of_notes_) {
        const RecordRef record{owner.second, owner.first};
        const FIELDCODE field = record.marriage ? MRG_DATE_0 : IND_NAME;
        std::vector<Citation> known = Cite_Read(file_, record, field, 0), added;
        for (Citation& source : sources) {
            if (std::ranges::count(known, source)) continue;
            known.push_back(source);
            added.push_back(std::move(source));
        }
        AddCitations(record, field, 0, line_, added);
    }
}

void GedImport::StoreNotes() {
    for (const Associate& other : associates_) {
        std::u16string name = other.person ? Rec_IndName(file_, other.person, NameFull) : std::u16string();
        if (name != other.name && !other.name.empty()) name += (name.empty() ? u"" : u", ") + other.name;
        AddNote(other.record, other.role + u": " + name);
    }
    long long done = 0;
    for (const auto& [owner, text] : notes_) {
        WaitBox(done++, static_cast<long long>(notes_.size()));
        Note_Set(file_, {owner.second, owner.first}, text);
    }
}
