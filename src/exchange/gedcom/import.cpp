/*
 * Reads GEDCOM records into a family file in two passes over the same content, after a quick test
 * whether a file is GEDCOM at all. Scan must go first: it registers ids and pointers, counts tags
 * and sets submitters, repositories and notes aside as text. Run then makes the records, reads the
 * lines again to fill them, and settles in Finish what needs them all. Both passes share one
 * current line; helpers that read a whole part leave it on the first line they haven't used. While
 * checking_ is off, as in Scan, Warn logs nothing.
 */
#include "exchange/gedcom/import.h"

#include <algorithm>
#include <utility>

#include "exchange/gedcom/import_state.h"
#include "model/family_ops.h"
#include "model/old_repairs.h"
#include "platform/base/error.h"
#include "platform/base/files.h"
#include "platform/base/progress.h"
#include "platform/base/settings.h"
#include "storage/preferences.h"
#include "storage/style.h"
#include "storage/undo.h"

namespace {

constexpr int text_progress = 267, label_settings = 377;
constexpr std::size_t repository_limit = 256, note_limit = 1000000;
constexpr int lines_between_steps = 1000;

// What programs write for themselves. Everybody has some, and it tells people nothing.
bool IsProgramsId(std::string_view tag) {
    return tag == "_UID" || tag == "UID" || tag == "EXID" || tag == "RIN" || tag == "CREA";
}

}  // namespace

bool Ged_IsGedcomFile(const std::string& path) {
    constexpr std::size_t enough = 512;
    const int handle = File_Open(path, FileRead);
    if (handle < 0) return false;
    std::string start(enough, '\0');
    const long read = File_ReadBytes(handle, start.data(), start.size());
    File_Close(handle);
    // A negative count, cast to size_t as it is, would ask for an enormous string.
    start.resize(static_cast<std::size_t>(std::max(read, 0L)));
    const GedContent content = Ged_OpenContent(std::move(start));
    GedReader reader(content);
    GedLine line;
    return reader.Next(line) && line.has_level && line.level == 0 && Ged_TagByAnyText(line.tag) == GedHEAD;
}

GedImportOptions Ged_LoadImportOptions(const FamilyFile& file) {
    const RecordNo style = Style_GetPermanent(file, PermGedcomImport);
    GedImportOptions options;
    options.drop_underscores = Style_GetValue(file, style, Opt::DropUnderscores) != 0;
    options.space_places = Style_GetValue(file, style, Opt::SpacePlaces) != 0;
    options.keep_place_start = Style_GetValue(file, style, Opt::KeepPlaceStart) != 0;
    // Sorting is a setting of the program, not of the family file, so Ged_StoreImportOptions
    // doesn't write it back. The field facts stays null here.
    options.sort = Ini_GetBool(Label(label_settings), "GEDCOMSortOnImport", true);
    return options;
}

void Ged_StoreImportOptions(FamilyFile& file, const GedImportOptions& options) {
    const RecordNo style = Style_GetPermanent(file, PermGedcomImport);
    Style_SetValue(file, style, Opt::DropUnderscores, options.drop_underscores);
    Style_SetValue(file, style, Opt::SpacePlaces, options.space_places);
    Style_SetValue(file, style, Opt::KeepPlaceStart, options.keep_place_start);
}

GedImporter::GedImporter(FamilyFile& file, const GedContent& content)
    : import_(std::make_unique<GedImport>(file, content)) {}
GedImporter::~GedImporter() = default;
void GedImporter::Scan() { import_->Scan(); }
const GedTagCounts& GedImporter::Tags() const { return import_->counts; }
void GedImporter::Run(const GedImportOptions& options) { import_->Run(options); }
const GedLog& GedImporter::Log() const { return import_->log; }

std::u16string GedImporter::FactNameOf(GedTag tag) const {
    const auto own = import_->fact_names.find(tag);
    return own == import_->fact_names.end() ? Ged_TagFactName(tag) : own->second;
}

// Leaves the first line current, so the loops test end_ before they look at line_. The flag is set
// before Advance, which then checks the first line as well.
void GedImport::Begin(bool checking) {
    reader_.Rewind();
    checking_ = checking;
    end_ = false;
    tags_.fill(GedUnknown);
    Advance();
}

// There are two ways to the end. Where the lines run out, line_ and tag_ are cleared; at a TRLR of
// level 0 they stay, and by tag_ ImportRecords can tell afterwards whether the trailer was there.
void GedImport::Advance() {
    const int before = line_.level;
    if (!reader_.Next(line_)) {
        end_ = true;
        line_ = {};
        tag_ = GedUnknown;
        return;
    }
    if (line_.number % lines_between_steps == 0) {
        WaitBox(static_cast<long long>(reader_.Position()), static_cast<long long>(reader_.Size()));
    }
    tag_ = Ged_TagByAnyText(line_.tag);
    // Holds the last tag seen at each level, so the entries above the current level are the line's
    // ancestors: at a DATE below BIRT below INDI, tags_[1] is BIRT. Deeper entries are left over
    // from earlier lines.
    tags_[static_cast<std::size_t>(line_.level)] = tag_;
    // A level may fall by any number, but rise by one only: from 1 to 3 is a jump, as 3 > 2, from
    // 3 to 1 is none.
    jumped_ = line_.level > before + 1;
    if (tag_ == GedTRLR && line_.level == 0) end_ = true;
    if (checking_) Check();
}

void GedImport::Check() {
    if (!line_.has_level) Warn(GedWarnNoLevel);
    if (line_.cut) Warn(GedWarnTextCut);
    if (line_.tag.empty()) Warn(GedWarnNoTag);
    if (tag_ && !Ged_TagFlags(tag_) && !line_.value.empty() && !line_.IsPointer()) Warn(GedWarnNoValue);
}

void GedImport::Warn(GedWarning warning) {
    if (checking_) log.Warn(warning, line_, reader_.Text(line_));
}

// Passes the current line and all that is deeper, with the checks off, so that a part that is
// skipped gives no warnings of its own. The line where it stops was read without a check, too, and
// gets it at the end.
void GedImport::Skip() {
    const bool checking = std::exchange(checking_, false);
    const int level = line_.level;
    do {
        Advance();
    } while (!end_ && line_.level > level);
    checking_ = checking;
    if (checking_ && !end_) Check();
}

// Logs the line and everything below it as one entry. Only the two general warnings are narrowed
// down, the first match winning: OBJE, then programs' ids, then unknown tags. A more exact warning
// from the caller stays, and an unknown tag that begins a record remains GedWarnUnknownRecord.
void GedImport::LeaveOut(GedWarning warning) {
    if (!checking_) return Skip();
    if (warning == GedWarnUnexpected || warning == GedWarnUnknownRecord) {
        if (line_.tag == "OBJE")
            warning = GedWarnObject;
        else if (IsProgramsId(line_.tag) || (tag_ == GedTIME && line_.level == 3 && tags_[1] == GedCHAN))
            warning = GedWarnProgramsId;
        else if (!tag_ && warning == GedWarnUnexpected)
            warning = GedWarnUnknownTag;
    }
    // A copy, because Flat moves line_ on, and the entry belongs to the line where the part began.
    const GedLine line = line_;
    log.Warn(warning, line, Flat());
}

void GedImport::Pass() {
    if (!tag_) return LeaveOut();
    Inside([this](GedTag) { LeaveOut(); });
}

// Stays on the line, unlike ReadText and Flat, which move behind what they read.
std::u16string GedImport::Value() {
    bool lossy = false;
    std::u16string text = reader_.Text(line_, &lossy);
    if (lossy) Warn(GedWarnCharacters);
    return text;
}

// Makes one line of text of the current line and all below it. The first tag isn't named, the
// others are, but for CONC and CONT: BIRT with DATE 1850 and PLAC Rome below it gives "DATE 1850,
// PLAC Rome". A CONC joins without a gap unless the line before ended in a blank; a CONT gets a
// space.
std::u16string GedImport::Flat() {
    const bool checking = std::exchange(checking_, false);
    const int level = line_.level;
    std::u16string text = reader_.Text(line_);
    bool blank = line_.blank_end;
    for (Advance(); !end_ && line_.level > level; Advance()) {
        const std::u16string value = reader_.Text(line_);
        if (tag_ != GedCONC && tag_ != GedCONT) {
            text += (text.empty() ? u"" : u", ") + ToUtf16(line_.tag);
            blank = true;
        }
        if (!value.empty()) text += (blank || tag_ == GedCONT ? u" " : u"") + value;
        blank = line_.blank_end;
    }
    checking_ = checking;
    if (checking_ && !end_) Check();
    return text;
}

// Takes the value with the CONC and CONT lines one level below and stops at the first other line,
// which is left to the caller. The limit counts UTF-16 units; what is longer is cut, and the log
// gets it whole.
std::u16string GedImport::ReadText(std::size_t limit) {
    const GedLine first = line_;
    std::u16string text;
    bool lossy = false;
    // Bytes pile up over CONC lines and are decoded only at a CONT and at the end, when the halves
    // of such a character are together again.
    std::string bytes(line_.value);  // some programs break lines inside a character
    const auto decode = [&] {
        GedLine whole;
        whole.value = bytes;
        bool lost = false;
        text += reader_.Text(whole, &lost);
        lossy |= lost;
    };
    bool blank = line_.blank_end;
    Advance();
    while (!end_ && line_.level == first.level + 1 && (tag_ == GedCONC || tag_ == GedCONT)) {
        if (tag_ == GedCONT) {
            decode();
            text += u"\r\n";
            bytes.clear();
        } else if (blank) {
            bytes += ' ';  // they break them behind the blank after a word, too
        }
        bytes += line_.value;
        blank = line_.blank_end;
        Advance();
    }
    decode();
    if (lossy && checking_) log.Warn(GedWarnCharacters, first, text);
    if (text.size() <= limit) return text;
    if (checking_) log.Warn(GedWarnTextCut, first, text);
    return text.substr(0, limit);
}

// Puts each value on a line of its own behind its tag: a REPO without a value, with NAME Archive
// and ADDR Street below, gives "NAME Archive" and "ADDR Street". The limit holds for each value
// and again for the whole.
std::u16string GedImport::CollectText(std::size_t limit) {
    const GedLine first = line_;
    const int level = line_.level;
    std::u16string text;
    do {
        // The tag has to be taken first, as ReadText leaves line_ on another line.
        const std::u16string tag = ToUtf16(line_.tag), value = ReadText(limit);
        if (!value.empty()) text += (text.empty() ? u"" : u"\r\n") + tag + u" " + value;
    } while (!end_ && line_.level > level);
    if (text.size() <= limit) return text;
    if (checking_) log.Warn(GedWarnTextCut, first, text);
    return text.substr(0, limit);
}

void GedImport::Scan() {
    const WaitBoxScope box(text_progress);
    Begin(false);
    if (end_ || !line_.has_level || line_.level != 0 || tag_ != GedHEAD) Error(ErrorNoGedcom);
    while (!end_) {
        const GedTag parent = ParentTag();
        if (line_.level == 0) {
            if (tag_ == GedINDI) xrefs_.Add(line_.id, GedXrefKind::Individual, true);
            if (tag_ == GedFAM) xrefs_.Add(line_.id, GedXrefKind::Family, true);
            if (tag_ == GedSOUR) xrefs_.Add(line_.id, GedXrefKind::Source, true);
            if (tag_ == GedSUBM) {
                submitters_.push_back(Flat());
                // Flat already stands on the next line to read, and the Advance below would lose
                // it. The other branches with a continue have the same reason.
                continue;
            }
            if (tag_ == GedREPO && !line_.id.empty()) {
                // Taken beforehand, because an assignment evaluates its right side first: line_.id
                // inside the brackets would be that of the line behind the record.
                const std::string_view id = line_.id;
                repositories_[id] = CollectText(repository_limit);
                continue;
            }
            if (tag_ == GedNOTE && !line_.id.empty()) {
                const std::string_view id = line_.id;
                note_records_[id] = ReadText(note_limit);
                continue;
            }
        } else if (tag_ == GedFactNames || tag_ == GedFactNames2) {
            ReadFactNames();
            continue;
        } else if (parent == GedFAM && (Ged_TagFlags(tag_) & GedTagToIndividual)) {
            // The last argument is false for a mere mention and true where the record itself
            // begins. A family's links to people are counted as tags, too; a person's links to
            // families are not.
            xrefs_.Add(line_.Pointer(), GedXrefKind::Individual, false);
            counts.CountInContext(tag_, parent);
        } else if (parent == GedINDI && (Ged_TagFlags(tag_) & GedTagToFamily)) {
            xrefs_.Add(line_.Pointer(), GedXrefKind::Family, false);
        } else if (tag_ != GedUnknown) {
            counts.CountInContext(tag_, parent);
        }
        Advance();
    }
    if (!xrefs_.Count(GedXrefKind::Individual)) Error(ErrorNobodyToImport);
}

RecordNo GedImport::NewRecord(GedXrefKind kind) {
    switch (kind) {
        case GedXrefKind::Individual: return Rec_NewInd(file_, SexUnknown);
        case GedXrefKind::Family: return Rec_NewMrg(file_);
        case GedXrefKind::Source: return Cite_NewSource(file_);
    }
    return 0;
}

void GedImport::CreateRecords() {
    // All these records exist before any is read, so a pointer can lead to a record that comes
    // further down in the file.
    for (GedXref* entry : xrefs_.Sorted()) {
        entry->record = NewRecord(entry->kind);
        if (!first_individual_ && entry->kind == GedXrefKind::Individual) first_individual_ = entry->record;
    }
}

// For the record that begins with this line; 0 when it has no id, and is left out.
RecordNo GedImport::RecordToRead(GedXrefKind kind) {
    GedXref* entry = xrefs_.Find(line_.id, kind);
    if (!entry) return LeaveOut(GedWarnNoPointer), 0;
    // The first record with an id gets the one made for it. A second with the same id is read into
    // a new record, while the entry, and with it every pointer to that id, keeps the first.
    if (!std::exchange(entry->read, true)) return entry->record;
    log.Warn(GedWarnDoubledId, line_, ToUtf16(line_.id));
    return NewRecord(kind);
}

void GedImport::ImportRecords() {
    Begin(true);
    while (!end_) {
        const int number = line_.number;
        // Deeper lines that get here count as unknown, so that a stray SOUR of level 1 isn't read
        // as a source record.
        switch (line_.level ? GedUnknown : tag_) {
            case GedHEAD: ImportHeader(); break;
            case GedINDI:
                if (const RecordNo record = RecordToRead(GedXrefKind::Individual))
                    ImportIndividual(record, 0);
                break;
            case GedFAM:
                if (const RecordNo record = RecordToRead(GedXrefKind::Family)) ImportFamily(record);
                break;
            case GedSOUR:
                if (const RecordNo record = RecordToRead(GedXrefKind::Source)) ImportSource(record);
                break;
            case GedNOTE: ImportNoteRecord(); break;
            case GedREPO:
                CollectText(repository_limit);  // as in the first pass, but for what is cut
                break;
            case GedSUBM: Skip(); break;
            default: LeaveOut(GedWarnUnknownRecord);
        }
        // Whoever is still on the record's first line is moved on here, or the loop would come
        // back to it for ever.
        if (!end_ && line_.number == number) Pass();
    }
    if (tag_ != GedTRLR) Warn(GedWarnNoTrailer);
}

void GedImport::Finish() {
    SettleParents();
    StoreNotes();
    for (const GedXref* entry : xrefs_.Sorted(true)) {
        if (entry->kind == GedXrefKind::Individual) log.Missing(GedLogMissingIndividual, ToUtf16(entry->id));
        if (entry->kind == GedXrefKind::Family) log.Missing(GedLogMissingFamily, ToUtf16(entry->id));
    }
    // Which notes nobody used is known only after all records have been read.
    for (const auto& [id, text] : note_records_)
        if (!used_notes_.contains(id)) log.Missing(GedLogLooseNote, text);
    if (!log.Warnings()) log.Message(GedLogNothing);
    // Record numbers begin at 1, and some in the table may not be in use. Without sorting, the
    // loop ends before its first turn.
    for (RecordNo n = 1; options_.sort && n < Ind_GetTableSize(file_); ++n) {
        if (!Ind_IsInUse(file_, n)) continue;
        Rec_SortMarriagesByDate(file_, n);
        // A marriage turns up with both partners, but its children are sorted once: at the
        // husband, or at the wife where there is no husband.
        for (const RecordNo marriage : Rec_GetMarriages(file_, n))
            if (Rec_GetHusband(file_, marriage) == n || !Rec_GetHusband(file_, marriage))
                Rec_SortChildrenByBirth(file_, marriage);
    }
    SettleMarriages();
    DBPrefsRemoveEmptyMarriages(file_);
    DBPrefsSetCurrentInd(file_, first_individual_);
    // Without a first individual this is 0 as well, and nobody's marriages are looked up.
    DBPrefsSetCurrentMrg(file_, first_individual_ ? Rec_GetPrefMarriage(file_, first_individual_) : 0);
}

void GedImport::Run(const GedImportOptions& options) {
    options_ = options;
    const WaitBoxScope box(text_progress);
    counts.Clear();
    CreateRecords();
    ImportRecords();
    Finish();
}
