// The two passes of an import.
#include "exchange/gedcom/import/import.h"

#include <algorithm>
#include <utility>

#include "exchange/gedcom/import/import_state.h"
#include "exchange/gedcom/own_files.h"
#include "model/check/old_repairs.h"
#include "model/kin/family_ops.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"
#include "texts/labels.h"

namespace {

// Calls each for the items in order and reports progress before the first and then after every
// thousand: with 2500 items at 0, 1000 and 2000. The list needs size() and an index.
template <class List, class Each>
void WithProgress(const List& list, Each each) {
    constexpr std::size_t between_steps = 1000;
    for (std::size_t i = 0; i < list.size(); ++i) {
        if (i % between_steps == 0) WaitBox(static_cast<long long>(i), static_cast<long long>(list.size()));
        each(list[i]);
    }
}

}  // namespace

GedImportOptions Ged_LoadImportOptions(const FamilyFile& file, GedOrigin origin) {
    // The origin decides which style holds the choices, so files and archives keep theirs apart
    // where Ged_StyleOf gives them different ones. Sorting comes from the program's settings
    // instead, and facts stays empty.
    const RecordNo style = Ged_StyleOf(file, origin);
    GedImportOptions options;
    options.drop_underscores = Style_GetValue(file, style, Opt::DropUnderscores) != 0;
    options.space_places = Style_GetValue(file, style, Opt::SpacePlaces) != 0;
    options.keep_place_start = Style_GetValue(file, style, Opt::KeepPlaceStart) != 0;
    options.sort = Ini_GetBool(Label(Name::ProgramSection), "GEDCOMSortOnImport", true);
    options.from_archive = origin == GedOrigin::Archive;
    return options;
}

void Ged_StoreImportOptions(FamilyFile& file, GedOrigin origin, const GedImportOptions& options) {
    const RecordNo style = Ged_StyleOf(file, origin);
    Style_SetValue(file, style, Opt::DropUnderscores, options.drop_underscores);
    Style_SetValue(file, style, Opt::SpacePlaces, options.space_places);
    Style_SetValue(file, style, Opt::KeepPlaceStart, options.keep_place_start);
    // Without a choice of facts, what was stored earlier is left alone.
    if (options.facts) options.facts->Store(file, origin);
}

GedImporter::GedImporter(FamilyFile& file, const GedContent& content)
    : import_(std::make_unique<GedImport>(file, content)) {}
GedImporter::~GedImporter() = default;
void GedImporter::Scan() { import_->Scan(); }
std::size_t GedImporter::CountPeople() const { return import_->CountPeople(); }
const GedTagCounts& GedImporter::Tags() const { return import_->counts; }
std::u16string GedImporter::FactNameOf(GedTag tag) const { return import_->FactNameOf(tag); }
void GedImporter::Run(const GedImportOptions& options) { import_->Run(options); }
const GedLog& GedImporter::Log() const { return import_->Log(); }
const std::u16string& GedImporter::Producer() const { return import_->producer; }
bool GedImporter::IsWhole() const { return import_->is_whole; }
RecordRef GedImporter::LastRecord() const { return import_->LastRecord(); }

void GedImport::Scan() {
    const WaitBoxScope box(Text::ReadingFile);
    Begin(false);
    if (end_ || line_.level != 0 || tag_ != GedHEAD) Error(ErrorNoGedcom);
    // A header alone is no error here: CountPeople gives 0 then, and Run is what refuses it.
    bool has_records = false;
    while (!end_) {
        const GedTag parent = ParentTag();
        if (line_.level == 0) {
            people_ += tag_ == GedINDI;
            has_records |= tag_ != GedHEAD;
            // ScanRecord moves on by itself; another Advance would lose a line.
            ScanRecord();
            continue;
        }
        if (parent == GedHEAD && (tag_ == GedFactNames || tag_ == GedFactNames2)) {
            ReadFactNames();
            continue;
        }
        // Finish needs this to leave the order of children in our own files as it is.
        if (parent == GedHEAD && tag_ == GedSOUR) is_own_ = Value() == Ged_OwnProducer();
        // Links become entries in the table, with the line that mentions them for a later warning,
        // and aren't counted as tags. Of the rest, only known tags directly below a record are
        // counted.
        if (parent == GedFAM && (Ged_TagFlags(tag_) & GedTagToIndividual))
            xrefs_.Add(line_.Pointer(), GedXrefKind::Individual, line_.number, false);
        else if (parent == GedINDI && (Ged_TagFlags(tag_) & GedTagToFamily))
            xrefs_.Add(line_.Pointer(), GedXrefKind::Family, line_.number, false);
        else if (tag_ && line_.level == 1)
            counts.CountInContext(tag_, parent);
        Advance();
    }
    // The two numbers can differ either way. Two INDI records that share an id are two people but
    // one entry; somebody whom only a family points to is an entry without an INDI line.
    people_ = std::max(people_, xrefs_.Count(GedXrefKind::Individual));
    if (has_records && !people_) Error(ErrorNobodyToImport);
}

// Has to leave the first line of the record on every path, or Scan would never end. Individuals,
// families and sources only register their id and move one line, so that Scan sees what stands
// below them; the text records are taken as a whole.
void GedImport::ScanRecord() {
    switch (tag_) {
        case GedINDI: xrefs_.Add(line_.id, GedXrefKind::Individual, line_.number, true); break;
        case GedFAM: xrefs_.Add(line_.id, GedXrefKind::Family, line_.number, true); break;
        case GedSOUR: xrefs_.Add(line_.id, GedXrefKind::Source, line_.number, true); break;
        case GedSUBM: return submitters_.push_back(Flat());
        case GedREPO: return ScanTextRecord(repositories_);
        case GedTITL:  // which some files keep apart from what bears it
        case GedNOTE: return ScanTextRecord(note_records_);
    }
    Advance();
}

// Individuals and families are also listed in the order they are made. Finish sorts by these lists
// and takes the first individual from them, and LastRecord takes the last entry, so a record made
// elsewhere would be missed.
RecordNo GedImport::NewRecord(GedXrefKind kind) {
    switch (kind) {
        case GedXrefKind::Individual: return individuals_.emplace_back(Rec_NewInd(file_, SexUnknown));
        case GedXrefKind::Family: return families_.emplace_back(Rec_NewMrg(file_));
        case GedXrefKind::Source: return Cite_NewSource(file_);
    }
    return 0;
}

// For the record that begins with this line. One without an id of its own is read all the same.
RecordNo GedImport::RecordToRead(GedXrefKind kind) {
    GedXref* entry = xrefs_.Find(line_.id, kind);
    // Only the first record with an id gets the one made in advance. A second @I1@ is warned about
    // and read into a new record, and pointers to @I1@ still lead to the first.
    if (entry && !std::exchange(entry->read, true)) return entry->record;
    Warn(entry ? GedWarnDoubledId : GedWarnNoId, line_, ToUtf16(line_.id));
    return NewRecord(kind);
}

void GedImport::ImportRecords() {
    Begin(true);
    while (!end_) {
        // A line that isn't of level 0 counts as unknown and is left out. Each branch has to move
        // past the line it was called for, as nothing else in the loop does.
        switch (line_.level ? GedUnknown : tag_) {
            case GedHEAD: ImportHeader(); break;
            case GedINDI: ImportIndividual(RecordToRead(GedXrefKind::Individual), 0); break;
            case GedFAM: ImportFamily(RecordToRead(GedXrefKind::Family)); break;
            case GedSOUR: ImportSource(RecordToRead(GedXrefKind::Source)); break;
            case GedTITL:
            case GedNOTE: PassTextRecord(note_records_); break;
            case GedREPO: PassTextRecord(repositories_); break;
            case GedSUBM: ImportSubmitter(); break;
            default: LeaveOut(GedWarnUnknownRecord);
        }
    }
    // The loop ends at the trailer or where the lines run out, and tag_ tells which. Behind a
    // trailer one more line is tried, and only the first that is found there gets a warning.
    is_whole = tag_ == GedTRLR;
    if (!is_whole)
        Warn(GedWarnNoTrailer);
    else if (GedLine more; reader_.Next(more))
        Warn(GedWarnBehindTrailer, more, {});
}

// Records that are referred to and not there, and those that are there and nobody refers to.
void GedImport::TellLooseEnds() {
    // Sorted by line, so that the log follows the file although missing records are collected
    // before loose ones.
    std::multimap<int, GedFinding> findings;
    // Keeps the texts until the findings have been logged below; the elements of a map stay where
    // they are when others are added.
    std::map<int, std::u16string> values;
    for (const GedXref* entry : xrefs_.Undefined()) {
        const bool family = entry->kind == GedXrefKind::Family;
        findings.insert({entry->line,
                         {family ? GedWarnMissingFamily : GedWarnMissingIndividual,
                          entry->line,
                          {},
                          values[entry->line] = ToUtf16(entry->id)}});
    }
    for (const TextRecords* records : {&note_records_, &repositories_})
        for (const auto& [id, record] : *records) {
            // Of a note that only sources have, its own sources have no place.
            const auto found = sources_of_note_records_.find(id);
            const auto sources =
                found == sources_of_note_records_.end() ? std::vector<Citation>() : found->second;
            // A record that is used has nothing to tell unless sources were noted for it.
            if (record.used && sources.empty()) continue;
            const GedLine& line = record.line;
            // Of a used record only its sources are told. An unused one gives its text, then its
            // notes and sources: "Born at sea" with the note "see log" becomes "Born at sea, see
            // log".
            std::u16string& value = values[line.number] = record.used ? std::u16string() : record.text;
            const auto add = [&](const std::u16string& text) {
                value += (value.empty() ? u"" : u", ") + text;
            };
            for (const Note& note : record.notes)
                if (!record.used) add(note.text);
            for (const Citation& source : sources) add(AllThatItSays(source));
            const GedWarning warning = record.used ? GedWarnUnexpected : GedWarnLooseRecord;
            if (!value.empty())
                findings.insert(
                    {line.number, {warning, line.number, record.used ? "SOUR" : line.tag, value}});
        }
    for (const auto& [line, finding] : findings) log_.Warn(finding);
}

void GedImport::Finish() {
    WaitBox_SetRange(80, 85);
    SettleParents();
    TellOwnAncestors();
    MarkTexts();
    SettleNicknames();
    KeepSourcesOfNotes();
    KeepLongComments();
    StoreNotes();
    WaitBox_SetRange(85, 95);
    OrderMarriages();
    PlacePartners();
    // Marriages are sorted by date in our own files, too; only the children are spared there.
    if (options_.sort) {
        // In our own files the order is the one that the user gave them.
        if (!is_own_)
            for (const RecordNo family : families_) Rec_SortChildrenByBirth(file_, family);
        WithProgress(individuals_, [&](RecordNo individual) { Rec_SortMarriagesByDate(file_, individual); });
    }
    SettleMarriages();
    // Has to come before the test for findings, as it may add some, and the log would then say
    // wrongly that there was nothing.
    TellLooseEnds();
    if (!log_.HasFindings())
        log_.Message(log_.LeftNothingOut() ? Text::ImportNothing : Text::ImportNothingElse);
    WaitBox_SetRange(95, 100);
    DBPrefsRemoveEmptyMarriages(file_);
    // The step before may have removed families that are still listed, and LastRecord would hand
    // out one that is gone.
    std::erase_if(families_, [&](RecordNo family) { return !Mrg_IsMrg(file_, family); });
    // There is a first one, because Run refuses to begin without people.
    DBPrefsSetCurrentInd(file_, individuals_.front());
    DBPrefsSetCurrentMrg(file_, Rec_GetPrefMarriage(file_, individuals_.front()));
}

void GedImport::Run(const GedImportOptions& options) {
    // Relies on Scan, which sets people_, and comes before anything is made in the family file.
    if (!people_) Error(ErrorNobodyToImport);
    options_ = options;
    if (options.batch)
        tolerates_ = [this](GedWarning warning, const GedLine& line) { return IsHabit(warning, line); };
    const WaitBoxScope box(options.from_archive ? Text::ReadingRecord : Text::ReadingFile);
    // A new family file takes over the user's names of facts, also those that nobody has yet.
    if (!options.from_archive && !options.facts)
        for (const auto& [tag, name] : fact_names_) FactByName({0, tag == GedMrgFact2}, name);
    // The steps share one bar: making records takes it to 10, reading to 80, and Finish does the
    // rest.
    WaitBox_SetRange(0, 10);
    // Done for the whole table before reading, so that pointers to records further down already
    // have a target.
    WithProgress(xrefs_.Sorted(), [&](GedXref* entry) { entry->record = NewRecord(entry->kind); });
    WaitBox_SetRange(10, 80);
    ImportRecords();
    Finish();
}

// Only for use after Run: before it both lists are empty, and back() needs an element. Families
// that Finish found empty no longer count.
RecordRef GedImport::LastRecord() const {
    return families_.empty() ? IndRef(individuals_.back()) : MrgRef(families_.back());
}

// Only what he was asked about: a tag that stands in an unusual place is no item.
bool GedImport::IsLeftOut(GedTag tag) const {
    // Without a choice of facts nothing is left out. With one, a tag is dropped if it is an item,
    // isn't fixed and was given no field.
    return options_.facts && counts.IsItem(tag) && !Ged_IsFixedFactTag(tag) && !options_.facts->FieldOf(tag);
}
