// Notes, and all that becomes a line of a note because it has no field.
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
    std::u16string text = tag_ == GedNOTE ? ReadText() : CollectText();
    if (!line.id.empty()) records.try_emplace(line.id, TextRecord{line, std::move(text)});
}

// The same in the second pass, for the log's sake: its text goes to those who refer to it.
void GedImport::PassTextRecord(const TextRecords& records) {
    const auto record = records.find(line_.id);
    if (record == records.end() || record->second.line.number != line_.number)
        return LeaveOut(GedWarnLooseRecord);
    if (tag_ != GedNOTE) return void(CollectText());
    ReadText();
    Below(0, [this](GedTag) { LeaveOut(); });
}

std::u16string GedImport::ReadNote() {
    if (!line_.IsPointer()) return ReadText();
    const std::string_view id = line_.Pointer();
    const auto record = note_records_.find(id);
    if (record == note_records_.end()) {
        LeaveOut(id == GedVoid ? GedWarnUnexpected : GedWarnNoRecord);
        return {};
    }
    record->second.used = true;
    Pass();
    return record->second.text;
}

std::u16string GedImport::WithNotes(std::u16string collected) {
    const std::u16string pointer = ToUtf16(Ged_TagText(GedNOTE)) + u" @";
    for (std::size_t at = 0; (at = collected.find(pointer, at)) != collected.npos;) {
        const std::size_t id = at + pointer.size(), end = collected.find(u'@', id);
        if (end == collected.npos) break;
        const auto record = note_records_.find(ToUtf8(collected.substr(id, end - id)));
        at = end;
        if (record == note_records_.end()) continue;
        record->second.used = true;
        collected.replace(id - 1, end + 2 - id, record->second.text);
        at = id - 1 + record->second.text.size();
    }
    return collected;
}

void GedImport::ImportNote(RecordRef record) {
    const GedLine line = line_;
    const std::u16string text = ReadNote();
    if (IsLeftOut(record.marriage ? GedMrgNote : GedIndNote)) return;
    // Several facts of a person may share one note with each other.
    if (line.IsPointer() &&
        !held_note_records_.emplace(record.marriage, record.number, line.Pointer()).second)
        return;
    AddNote(record, text);
    std::u16string& note = notes_[{record.marriage, record.number}];
    if (note.size() <= note_limit) return;
    note.resize(Text_CharacterStart(note, note_limit));
    Warn(GedWarnNoteCut, line, std::u16string_view(text).substr(0, PlaceLimit));
}

void GedImport::AddNote(RecordRef record, std::u16string_view text) {
    if (text.empty()) return;
    std::u16string& note = notes_[{record.marriage, record.number}];
    note.append(note.empty() ? u"" : u"\r\n").append(text);
}

// With the name of the fact that has no part for it: "Death: Age 72y".
void GedImport::KeepInNote(RecordRef record, std::u16string_view fact) {
    const std::u16string what = tag_ ? Ged_TagFactName(tag_) + u" " : std::u16string();
    if (const std::u16string text = Flat(); !text.empty())
        AddNote(record, std::u16string(fact) + u": " + what + text);
}

// "1 ASSO @I2@", "2 RELA godfather": a line in the note, when everybody's name is known.
void GedImport::ImportAssociate(RecordRef record) {
    if (tag_ == GedASSO && IsLeftOut(GedASSO)) return Skip();
    const GedLine line = line_;
    Associate other{
        record, xrefs_.Record(line.Pointer(), GedXrefKind::Individual), Ged_TagFactName(tag_), {}};
    if (!other.person && line.Pointer() != GedVoid)
        return LeaveOut(line.IsPointer() ? GedWarnNoRecord : GedWarnNoPointer);
    bool has_role = false;
    Inside([&](GedTag tag) {
        if ((tag == GedRELA || tag == GedROLE) && !has_role) {
            has_role = true;
            other.role = Value();
            Inside([&](GedTag) { line_.tag == "PHRASE" ? void(other.role = Flat()) : LeaveOut(); });
        } else if (line_.tag == "PHRASE" && other.name.empty()) {
            other.name = Flat();
        } else {
            tag == GedNOTE ? ImportNote(record) : LeaveOut();
        }
    });
    associates_.push_back(other);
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
