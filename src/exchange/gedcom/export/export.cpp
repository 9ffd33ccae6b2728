// The course of an export, and its options.
#include "exchange/gedcom/export/export.h"

#include <algorithm>

#include "exchange/gedcom/export/export_field_map.h"
#include "exchange/gedcom/export/export_state.h"
#include "model/journal/journal.h"
#include "model/kin/family_links.h"
#include "model/people/attachment_list.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"
#include "texts/exchange.h"
#include "texts/shared.h"

namespace {

// The progress bar moves when a record's number divides by this: with 1,200 people, at 500 and at
// 1,000.
constexpr RecordNo records_between_steps = 500;

// clang-format off
constexpr GedExport::Rules rules_of_destinations[] = {
    // own tags, further parents, death cause, unknown date, bare events, temples
    {false, true,  true,  true,  true,  false},  // General
    {true,  true,  true,  true,  false, false},  // Vinekeep
    {false, true,  true,  false, false, false},  // Other
    {false, false, false, false, false, true},   // Temple
    {false, false, false, false, false, false},  // Archive
};
// clang-format on

}  // namespace

// The destination's number is the index of its row of rules, so the rows of the table must stay in
// the order of GedDestination.
GedExport::GedExport(const FamilyFile& file, SafeFile& out, const GedExportOptions& options)
    : file_(file),
      options_(options),
      rules_(rules_of_destinations[static_cast<int>(options.destination)]),
      writer_(out, {options.charset, options.indent, options.abbreviate}) {
    // Families get new numbers without gaps: if marriages 3, 7 and 12 are included, they become 1,
    // 2 and 3. Numbering must be finished before anything is written, because IdOf looks the
    // numbers up here. As n only grows, each new entry belongs at the end, which makes the hint
    // right.
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n)
        if (Mrg_IsMrg(file, n) && IsFamilyIncluded(n))
            families_.emplace_hint(families_.end(), n, static_cast<RecordNo>(families_.size() + 1));
}

std::vector<GedLoss> GedExport::Run(const std::string& path) {
    const WaitBoxScope box(Text::WritingPeople);
    WriteHeader(path);
    // Taken before the first person is written. EndRecord would otherwise report a letter of the
    // header as lost from that person's record.
    const char16_t lost_in_header = writer_.TakeLost();
    WaitBox_SetRange(0, 60);
    for (RecordNo n = 1; n < Ind_GetTableSize(file_); ++n) {
        if (n % records_between_steps == 0) WaitBox(n, Ind_GetTableSize(file_));
        if (!IsIncluded(n)) continue;
        WriteIndividual(n);
        EndRecord(IndRef(n));
    }
    WaitBox_SetLabel(Text::WritingFamilies);
    // People fill the bar up to 60 and families the rest, whatever their numbers are.
    WaitBox_SetRange(60, 100);
    for (const auto& [marriage, number] : families_) {
        if (number % records_between_steps == 0) WaitBox(number, static_cast<long long>(families_.size()));
        WriteFamily(marriage);
        EndRecord(MrgRef(marriage));
    }
    WriteSources();
    writer_.Line(0, GedTRLR);
    const auto is_own = [](const TODOREC& item) { return item.Type() == TodoOwn; };
    if (std::ranges::any_of(JournalReader(file_).Records(), is_own)) Lose({GedLoss::Journal});
    // A person's name tells the user most, so these come last.
    for (const char16_t letter : {writer_.TakeLost(), lost_in_header})
        if (letter) Lose({GedLoss::Letter, 0, letter});
    return losses_;
}

// The test for 0 comes first, so a husband's or wife's number of 0 simply counts as not included.
bool GedExport::IsIncluded(RecordNo individual) const {
    return individual && Ind_IsInUse(file_, individual) && Ind_GetFlag(file_, individual, options_.mark);
}

// With a choice of people, a family of less than two of them tells nothing.
bool GedExport::IsFamilyIncluded(RecordNo marriage) const {
    if (!options_.mark) return true;
    // Each test adds 0 or 1. A marked husband with one marked child makes 2, and the family is
    // written; a marked wife alone makes 1, and it is left out.
    int members = IsIncluded(Rec_GetHusband(file_, marriage)) + IsIncluded(Rec_GetWife(file_, marriage));
    for (const RecordNo child : Rec_GetChildren(file_, marriage)) members += IsIncluded(child);
    return members > 1;
}

// People keep their record numbers, while marriages go by their number in families_. For a
// marriage that isn't included, at() throws, so ask only for families that the constructor took
// in.
std::string GedExport::IdOf(RecordRef record) const {
    if (!record.marriage) return Ged_FormatXref("I", record.number, Ind_GetTableSize(file_));
    return Ged_FormatXref("F", families_.at(record.number), static_cast<RecordNo>(families_.size()));
}

// Keeps the first loss of each kind and drops later ones. If persons 12 and 40 both have pictures,
// only 12 is named, so the order of the calls decides whom the user reads about.
void GedExport::Lose(const GedLoss& loss) {
    if (std::ranges::find(losses_, loss.kind, &GedLoss::kind) == losses_.end()) losses_.push_back(loss);
}

// Must follow each record at once, as TakeLost doesn't say whose letter it was. A loss names a
// person, so a family's is put down to one of its spouses.
void GedExport::EndRecord(RecordRef record) {
    const auto who = [&] { return record.marriage ? Rec_GetSpouse(file_, 0, record.number) : record.number; };
    if (const char16_t letter = writer_.TakeLost()) Lose({GedLoss::Letter, who(), letter});
    if (Rec_GetScrapbookCount(file_, record)) Lose({GedLoss::Pictures, who()});
}

// A stored destination without a row in the table leaves General, since the number later serves as
// an index there.
GedExportOptions Ged_LoadExportOptions(const FamilyFile& file) {
    const RecordNo style = Style_GetPermanent(file, PermGedcomExport);
    const auto value = [&](StyleKey key) { return Style_GetValue(file, style, key); };
    GedExportOptions options;
    if (value(Opt::GedcomDestination) < std::size(rules_of_destinations))
        options.destination = static_cast<GedDestination>(value(Opt::GedcomDestination));
    options.version_55 = value(Opt::GedcomVersion) != 0;
    options.indent = value(Opt::GedcomIndent) != 0;
    options.abbreviate = value(Opt::GedcomAbbreviate) != 0;
    return options;
}

void Ged_StoreExportOptions(FamilyFile& file, const GedExportOptions& options) {
    const RecordNo style = Style_GetPermanent(file, PermGedcomExport);
    const auto set = [&](StyleKey key, int value) {
        Style_SetValue(file, style, key, static_cast<std::uint32_t>(value));
    };
    set(Opt::GedcomDestination, static_cast<int>(options.destination));
    set(Opt::GedcomCharacterSet, static_cast<int>(options.charset));
    set(Opt::GedcomVersion, options.version_55);
    set(Opt::GedcomIndent, options.indent);
    set(Opt::GedcomAbbreviate, options.abbreviate);
    // The map depends on the destination, so it is written anew whenever the destination is
    // stored.
    GedExp_WriteDefaultFieldMap(file, style, options.destination);
}

MasterSource Ged_SourceOfDescription(std::u16string_view description) {
    MasterSource source;
    // Cuts one part for each field in turn. "Parish book~Clerk~~CD" gives the title "Parish book",
    // the author "Clerk", no publication, the medium "CD" and no comments. Without a further '~' a
    // field takes all that is left; what follows a fifth '~' is dropped.
    for (std::u16string* field :
         {&source.title, &source.author, &source.publication, &source.medium, &source.comments}) {
        *field = description.substr(0, description.find(u'~'));
        // Removes the field and its '~'. The last part has none, so min keeps within the text: for
        // "CD" at the end it removes 2 characters, not 3.
        description.remove_prefix(std::min(field->size() + 1, description.size()));
    }
    if (source.medium.empty()) source.medium = String_Load(Text::Electronic);
    return source;
}

void Ged_Export(const FamilyFile& file, const std::string& path, const GedExportOptions& options,
                const GedAskLost& ask) {
    SafeFile out(path, file.path);  // whoever can't read the family can't read this either
    GedExport work(file, out, options);
    const std::vector<GedLoss> losses = work.Run(path);
    // Losses are known only when everything has been written, so the question comes here, while
    // the file can still be given up. Without `ask` they are accepted.
    if (!losses.empty() && ask && !ask(losses)) Error(ErrorCancelled);
    out.Commit();
    // Comes after Commit, so nothing is said of cut notes when the user gives the file up.
    Note_TellGaps(file, work.CutNotes());
}

void Ged_ExportToPath(const FamilyFile& file, const std::string& path, FIELDCODE mark,
                      GedDestination destination, bool with_submitter) {
    GedExportOptions options;
    options.destination = destination;
    options.mark = mark;
    options.with_submitter = with_submitter;
    Ged_Export(file, path, options);
}

bool Ged_ExportAndUpload(const FamilyFile& file, FIELDCODE mark,
                         const std::function<void(const std::string& path)>& upload) {
    // Declared outside the try, so that the file can be removed below whether the export, the
    // upload or neither failed.
    std::string path;
    bool done = true;
    try {
        path = File_GetTempFileName("VKW");
        Ged_ExportToPath(file, path, mark, GedDestination::Vinekeep, true);
        upload(path);
    } catch (const ProgramError&) {
        done = false;
    }
    File_RemoveTempFile(path);
    return done;
}
