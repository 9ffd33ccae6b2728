/*
 * Writes a family file as GEDCOM: header, people, families, cited sources, trailer. The order
 * matters twice. Families are numbered in the constructor, because people point to them before
 * they are written; sources come last, because writing people and families collects which ones are
 * cited. A line belongs to the nearest line above it with a lower level, so each method writes its
 * details directly behind the line they describe. Ged_Export runs it all into a SafeFile and
 * commits that only at the end.
 */
#include "exchange/gedcom/export.h"

#include <algorithm>
#include <map>
#include <set>

#include "exchange/gedcom/fact_map.h"
#include "exchange/gedcom/writer.h"
#include "model/citations.h"
#include "model/fact_labels.h"
#include "model/facts.h"
#include "model/family_links.h"
#include "model/field_lists.h"
#include "model/field_text.h"
#include "model/field_values.h"
#include "model/footnote.h"
#include "model/marriage.h"
#include "model/name_format.h"
#include "model/notes.h"
#include "model/sources.h"
#include "platform/base/error.h"
#include "platform/base/locale.h"
#include "platform/base/progress.h"
#include "platform/base/texts.h"
#include "storage/line.h"
#include "storage/style.h"

namespace {

constexpr int text_people = 265, text_families = 266, text_destination = 11750, text_charset = 11760;
constexpr int text_program = 11787, text_version = 11780, text_name = 11781, text_company = 11782,
              text_gedcom = 11786, text_form = 11788;
constexpr int exchange_date = 0x800;

// Decimal digits of a count: 9 gives 1, 1234 gives 4.
int Digits(RecordNo count) { return static_cast<int>(std::to_string(count).size()); }

// What other programs call a child's tie to both parents; empty when it is another, or not the same.
std::u16string_view PedigreeOf(const ParentLink& link) {
    if (link.father.parentage != link.mother.parentage) return {};
    switch (link.father.parentage) {
        case ParentageNatural: return u"birth";
        case ParentageAdopted: return u"adopted";
        case ParentageFoster: return u"foster";
        default: return {};
    }
}

// One export, good for a single Run. It keeps references to the file and the options, so both must
// outlive it.
class Exporter {
  public:
    Exporter(const FamilyFile& file, SafeFile& out, const GedExportOptions& options)
        : file_(file),
          options_(options),
          writer_(out, {options.charset, options.indent, options.abbreviate}),
          ind_width_(Digits(Ind_GetTableSize(file))),
          source_width_(Digits(Aux_GetCount(file))) {
        // Included marriages are numbered from 1 without gaps, in record order: if only records 3
        // and 8 are included, they become families 1 and 2. Record 0 stands for none and is
        // skipped.
        for (RecordNo n = 1; n < Aux_GetCount(file); ++n)
            if (Mrg_IsMrg(file, n) && IsFamilyIncluded(n))
                families_.emplace(n, static_cast<RecordNo>(families_.size() + 1));
    }

    GedLostLetter Run(const std::string& path) {
        WriteHeader(path);
        const WaitBoxScope box(text_people);
        // People take the first 60 percent of the progress bar, families the rest.
        WaitBox_SetRange(0, 60);
        for (RecordNo n = 1; n < Ind_GetTableSize(file_); ++n) {
            if (n % 500 == 0) WaitBox(n, Ind_GetTableSize(file_));
            if (!IsIncluded(n)) continue;
            WriteIndividual(n);
            // Asked after each person, so that a lost letter is tied to the record that was being
            // written.
            NoteLost(n);
        }
        WaitBox_SetLabel(text_families);
        WaitBox_SetRange(60, 100);
        for (const auto& [marriage, number] : families_) {
            if (number % 500 == 0) WaitBox(number, static_cast<long long>(families_.size()));
            WriteFamily(marriage);
            // A family has no person of its own to name, so its loss goes to the husband, or to
            // the wife where there is no husband.
            NoteLost(Rec_GetHusband(file_, marriage) ? Rec_GetHusband(file_, marriage)
                                                     : Rec_GetWife(file_, marriage));
        }
        // Must follow all people and families, since WriteCitations fills the set while they are
        // written.
        for (const RecordNo source : sources_) WriteSource(source);
        NoteLost(0);
        writer_.Line(0, GedTRLR);
        return lost_;
    }

  private:
    bool Is(GedDestination destination) const { return options_.destination == destination; }
    bool IsOurs() const { return Is(GedDestination::Vinekeep); }

    bool IsIncluded(RecordNo n) const {
        // A mark of 0 means no choice was made: everybody in use is included.
        return n && Ind_IsInUse(file_, n) && (!options_.mark || Ind_GetFlag(file_, n, options_.mark));
    }
    // With a choice of people, a family of less than two of them tells nothing.
    bool IsFamilyIncluded(RecordNo marriage) const {
        if (!options_.mark) return true;
        // Husband and wife may be 0, which counts as not included. A marked father with one marked
        // child makes 2, and the family is written; a marked child alone makes 1, and it isn't.
        int members = IsIncluded(Rec_GetHusband(file_, marriage)) + IsIncluded(Rec_GetWife(file_, marriage));
        for (const RecordNo child : Rec_GetChildren(file_, marriage)) members += IsIncluded(child);
        return members > 1;
    }

    std::string IndId(RecordNo n) const { return Ged_FormatXref("I", n, ind_width_); }
    std::string FamilyId(RecordNo marriage) const {
        // at() throws for a marriage without a number, so callers check families_ first or take
        // the marriage from it.
        return Ged_FormatXref("F", families_.at(marriage), Digits(static_cast<RecordNo>(families_.size())));
    }
    std::string SourceId(RecordNo n) const { return Ged_FormatXref("S", n, source_width_); }

    void NoteLost(RecordNo individual) {
        // Keeps the first loss only; later ones don't replace it.
        if (!lost_.letter && writer_.Lost()) lost_ = {writer_.Lost(), individual};
    }

    void WriteHeader(const std::string& path);
    void WriteSubmitter();
    void WriteFactNames();
    void WriteIndividual(RecordNo n);
    void WriteFamily(RecordNo marriage);
    void WriteChild(RecordNo child, RecordNo marriage);
    void WriteFacts(RecordRef record);
    void WriteFact(RecordRef record, FIELDCODE code, int occurrence);
    struct FactKind {
        GedTag tag;
        std::u16string label;
    };
    const FactKind& KindOf(FIELDCODE code, bool marriage);
    void WriteAddress(RecordNo n);
    void WriteDate(int level, DateValue date);
    void WriteCitations(int level, RecordRef record, FIELDCODE code, int occurrence = 0);
    void WriteNote(RecordRef record);
    void WriteSource(RecordNo source);

    const FamilyFile& file_;
    const GedExportOptions& options_;
    GedWriter writer_;
    const int ind_width_, source_width_;
    std::map<RecordNo, RecordNo> families_;  // with their numbers in the file
    // The sources cited so far. As a set it has each of them written once, however often it is
    // cited, in the order of record numbers.
    std::set<RecordNo> sources_;
    // What KindOf has found per fact number. It hands out references into the map, which stay
    // valid while further entries are added.
    std::map<FactNo, FactKind> kinds_;
    GedLostLetter lost_;
};

std::u16string UserText(const FamilyFile& file, StyleKey key) {
    return Style_GetString(file, Style_GetPermanent(file, PermSubmitter), key);
}

void Exporter::WriteHeader(const std::string& path) {
    const auto text = [this](int level, GedTag tag, int number) {
        writer_.Value(level, tag, String_Load(static_cast<std::uint32_t>(number)));
    };
    writer_.Line(0, GedHEAD);
    text(1, GedSOUR, text_program);
    if (options_.version_55) {
        text(2, GedVERS, text_version);
        text(2, GedNAME, text_name);
        text(2, GedCORP, text_company);
    }
    // The strings lie in the order of the enum, so destination 2 loads string 11752. The character
    // sets below work the same way.
    text(1, GedDEST, text_destination + static_cast<int>(options_.destination));
    WriteDate(1, DateSystem());
    text(1, GedCHAR, text_charset + static_cast<int>(options_.charset));
    const bool knows_user =
        !UserText(file_, Opt::UserFirstName).empty() || !UserText(file_, Opt::UserLastName).empty();
    // The pointer must match the id WriteSubmitter gives its record, and both depend on the same
    // two conditions.
    if (knows_user && options_.version_55) writer_.Pointer(1, GedSUBM, "SUBM");
    const FileName name = File_Split(path);
    writer_.Value(1, GedFILE, ToUtf16(name.name + "." + name.extension));
    if (options_.version_55) {
        writer_.Line(1, GedGEDC);
        text(2, GedVERS, text_gedcom);
        text(2, GedFORM, text_form);
    }
    if (IsOurs()) WriteFactNames();
    // Comes last, as the submitter is a record of its own and ends the header.
    if (knows_user) WriteSubmitter();
}

// What the user calls the facts with a place of their own.
void Exporter::WriteFactNames() {
    writer_.Line(1, GedFactNames);
    const auto name = [this](GedTag tag, FactNo fact) {
        writer_.Line(3, tag);
        writer_.Value(4, GedLabel, FactLabel_GetText(file_, fact));
    };
    writer_.Line(2, GedINDI);
    // Thirteen tags in a row match fact numbers 2 to 14: i = 0 pairs GedFact1 with fact 2, i = 12
    // the thirteenth tag with fact 14.
    for (int i = 0; i < 13; ++i) name(GedFact1 + i, i + 2);
    writer_.Line(2, GedFAM);
    name(GedFact1, FactMarriage0 + 2);
}

void Exporter::WriteSubmitter() {
    // Puts the separator only between two parts that both have text, so a missing middle name
    // leaves no double blank, and a missing state no stray comma.
    const auto join = [](std::u16string a, std::u16string_view between, const std::u16string& b) {
        return a.empty() || b.empty() ? a + b : a + std::u16string(between) + b;
    };
    const auto user = [this](StyleKey key) { return UserText(file_, key); };
    writer_.Record(GedSUBM, options_.version_55 ? "SUBM" : "");
    writer_.Value(
        1, GedNAME,
        join(join(user(Opt::UserFirstName), u" ", user(Opt::UserMiddleName)), u" ", user(Opt::UserLastName)));
    std::u16string city = join(user(Opt::UserCity), u", ", user(Opt::UserState));
    city = join(city, u"  ", user(Opt::UserZip));
    writer_.Value(1, GedADDR,
                  join(join(user(Opt::UserAddress1), u"\n", user(Opt::UserAddress2)), u"\n", city));
    writer_.Value(1, GedPHON, user(Opt::UserPhone));
}

void Exporter::WriteDate(int level, DateValue date) {
    // An unknown date gets no line at all.
    if (date == DateEmpty) return;
    std::u16string text = DateToStringFormat(&file_, date, exchange_date);
    std::erase(text, u',');
    writer_.Value(level, GedDATE, text);
}

void Exporter::WriteIndividual(RecordNo n) {
    const RecordRef record = IndRef(n);
    writer_.Record(GedINDI, IndId(n));
    writer_.Value(1, GedNAME, Name_Format(Ind_GetName(file_, n), NameExchange));
    // Level 2 ties the citations to the NAME line, so nothing may be written between the two.
    WriteCitations(2, record, IND_NAME);
    if (const Sex sex = Ind_GetSex(file_, n); sex != SexUnknown)
        writer_.Value(1, GedSEX, FldValue_Text(ValueTable::GedSex, sex, ValueForm::Short));
    if (Ind_HasAka(file_, n))
        writer_.Value(1, GedALIA, Name_Format(Ind_GetName(file_, n, IND_AKA), NameExchange));
    writer_.Value(1, GedTITL, Ind_GetTitle(file_, n));
    WriteFacts(record);
    writer_.Value(1, GedREFN, Ind_GetRefNum(file_, n));
    WriteAddress(n);
    if (const std::u16string medical = Rec_GetFieldText(file_, record, IND_MEDICAL); !medical.empty()) {
        writer_.Value(1, GedMedical, medical);
        WriteCitations(2, record, IND_MEDICAL);
    }
    std::vector<RecordNo> marriages = Rec_GetMarriages(file_, n);
    // Moves the preferred marriage to the front and keeps the others in order: with preferred = 3,
    // a b c d becomes c a b d. 0 and 1 need no move.
    if (const int preferred = Ind_GetNumber(file_, n, IND_PREF_MRG); preferred > 1)  // readers take the first
        std::rotate(marriages.begin(), marriages.begin() + preferred - 1, marriages.begin() + preferred);
    for (const RecordNo marriage : marriages)
        if (families_.contains(marriage)) writer_.Pointer(1, GedFAMS, FamilyId(marriage));
    const std::vector<ParentLink> parents = Rec_GetParentLinks(file_, n);
    for (const ParentLink& link : parents) {
        // Parents whose family was left out have no number, and a pointer to them would lead
        // nowhere.
        if (!families_.contains(link.marriage)) continue;
        writer_.Pointer(1, GedFAMC, FamilyId(link.marriage));
        const std::u16string_view pedigree = PedigreeOf(link);
        // A single pair of parents by birth is what readers assume anyway, so the tie is told only
        // when there are several pairs or it is something else.
        if (options_.version_55 && (parents.size() > 1 || pedigree != u"birth"))
            writer_.Value(2, GedPEDI, pedigree);
    }
    WriteNote(record);
}

// Joins the address fields into one value of several lines, which relies on the field codes from
// IND_STREET_1 to IND_COUNTRY being consecutive. For our own reader empty fields keep their line,
// so each stays in its place; for others they are dropped.
void Exporter::WriteAddress(RecordNo n) {
    std::u16string lines;
    for (FIELDCODE field = IND_STREET_1; field <= IND_COUNTRY; ++field) {
        const std::u16string line = Rec_GetFieldText(file_, IndRef(n), field);
        // Our own reader counts the lines.
        if (IsOurs() || !line.empty()) lines += line + u"\n";
    }
    // Nothing but line breaks means that no field was filled, and no address is written.
    if (lines.find_first_not_of(u'\n') != lines.npos) {
        lines.pop_back();
        // An empty first line becomes a blank, so that the value doesn't begin with a line break.
        if (IsOurs() && lines[0] == u'\n') lines.insert(0, 1, u' ');
        writer_.Value(1, GedADDR, lines);
    }
    writer_.Value(1, GedPHON, Rec_GetFieldText(file_, IndRef(n), IND_PHONE));
}

void Exporter::WriteFacts(RecordRef record) {
    for (const FactTally& tally : Field_ListFacts(file_, record))
        for (int occurrence = 0; occurrence < Fact_Count(file_, record, tally.code); ++occurrence)
            if (tally.code != IND_NAME || occurrence) WriteFact(record, tally.code, occurrence);
    // A death of which only the cause is known is in no list.
    if (!record.marriage && Fact_IsEmpty(Fact_Get(file_, record, IND_DATE_1, 0)) &&
        Ind_GetFactLine(file_, record.number, IND_DEATH_CAUSE))
        WriteFact(record, IND_DATE_1, 0);
}

// Finds the tag and label of a fact once per fact number and remembers them; later calls get the
// stored entry. A label without a usable tag becomes a general EVEN, and WriteFact then adds the
// label as its TYPE.
const Exporter::FactKind& Exporter::KindOf(FIELDCODE code, bool marriage) {
    const auto [known, is_new] = kinds_.try_emplace(Fact_Number(code));
    if (!is_new) return known->second;
    const std::u16string label = FactLabel_GetText(file_, Fact_Number(code));
    const GedTag tag = Ged_TagByText(label, marriage);
    // Other programs don't know our own tags; an event that names itself reads everywhere.
    const bool is_known = tag && (IsOurs() || !Ged_TagText(tag).starts_with('_'));
    return known->second = {is_known ? tag : GedEVEN, label};
}

void Exporter::WriteFact(RecordRef record, FIELDCODE code, int occurrence) {
    const FactValue fact = Fact_Get(file_, record, code, occurrence);
    // A further name has neither date nor place, only its citations.
    if (code == IND_NAME) {
        writer_.Value(1, GedNAME, Name_Format(fact.name, NameExchange));
        return WriteCitations(2, record, code, occurrence);
    }
    const auto& [tag, label] = KindOf(code, record.marriage);
    const std::u16string text = Line_ReadPart(file_, fact.line, Field_FactPart(code, FactText));
    const bool is_attribute = Ged_IsAttributeTag(tag);
    // Some dates say merely that the event took place. They become a Y on the event's own line,
    // and the DATE line is left out.
    const bool only_happened = DateIsDead(fact.date) || DateIsMarried(fact.date);
    // An attribute carries its text on the tag's line, as in OCCU Farmer. For an event the same
    // text is a place and follows below on a line of its own.
    if (is_attribute && !text.empty())
        writer_.Value(1, tag, text);
    else if (only_happened)
        writer_.Value(1, tag, u"Y");
    else
        writer_.Line(1, tag);
    if (tag == GedEVEN) writer_.Value(2, GedTYPE, label);
    if (!only_happened) WriteDate(2, fact.date);
    if (!is_attribute) {
        const bool ordinance = tag == GedBAPL || tag == GedCONL || tag == GedENDL || tag == GedSLGC ||
                               tag == GedSLGS || tag == GedSealedToParents;
        // The Temple destination gets the place of an ordinance as TEMP; in every other case it is
        // PLAC.
        writer_.Value(2, ordinance && Is(GedDestination::Temple) ? GedTEMP : GedPLAC, text);
    }
    WriteCitations(2, record, code, occurrence);
    // The cause of death hangs on the first death only. It comes after the death's own citations,
    // and its citations go one level deeper, below CAUS.
    if (code != IND_DATE_1 || occurrence) return;
    if (const std::u16string cause = Rec_GetFieldText(file_, record, IND_DEATH_CAUSE); !cause.empty()) {
        writer_.Value(2, GedCAUS, cause);
        WriteCitations(3, record, IND_DEATH_CAUSE);
    }
}

void Exporter::WriteFamily(RecordNo marriage) {
    const RecordRef record = MrgRef(marriage);
    writer_.Record(GedFAM, FamilyId(marriage));
    // Only included people have a record in the output, so a partner who was left out gets no
    // pointer.
    if (const RecordNo husband = Rec_GetHusband(file_, marriage); IsIncluded(husband))
        writer_.Pointer(1, GedHUSB, IndId(husband));
    if (const RecordNo wife = Rec_GetWife(file_, marriage); IsIncluded(wife))
        writer_.Pointer(1, GedWIFE, IndId(wife));
    for (const RecordNo child : Rec_GetChildren(file_, marriage))
        if (IsIncluded(child)) WriteChild(child, marriage);
    WriteFacts(record);
    const int kind = Mrg_GetKind(file_, marriage), status = Mrg_GetStatus(file_, marriage);
    if (IsOurs() && kind != MarriageMarried)
        writer_.Value(1, GedMarriageKind, FldValue_Text(ValueTable::MarriageKind, kind));
    const bool told = !Fact_IsEmpty(Fact_Get(file_, record, MRG_DATE_1, 0));
    // Our own reader gets the status in words. For others a divorce or annulment becomes an event
    // with a Y, but only if the marriage's first fact is empty.
    if (IsOurs() && status != StatusNone)
        writer_.Value(1, GedMarriageStatus, FldValue_Text(ValueTable::MarriageStatus, status));
    else if (!told && (status == StatusDivorced || status == StatusAnnulled))
        writer_.Value(1, status == StatusDivorced ? GedDIV : GedANUL, u"Y");
    writer_.Value(1, GedREFN, Mrg_GetRefNum(file_, marriage));
    WriteNote(record);
}

void Exporter::WriteChild(RecordNo child, RecordNo marriage) {
    writer_.Pointer(1, GedCHIL, IndId(child));
    const ParentLink link = Rec_GetParentLink(file_, child, Rec_FindParents(file_, marriage, child));
    const int to_father = link.father.parentage, to_mother = link.mother.parentage;
    // Both ties are spelled out for our own reader, and for anyone when they differ. Otherwise one
    // line covers adoption or fostering by both parents, and other equal ties, such as birth, add
    // nothing.
    if (IsOurs() || to_father != to_mother) {
        writer_.Value(2, GedToFather, FldValue_Text(ValueTable::Parentage, to_father));
        writer_.Value(2, GedToMother, FldValue_Text(ValueTable::Parentage, to_mother));
    } else if (to_father == ParentageAdopted) {
        writer_.Line(2, GedADOP);
    } else if (to_father == ParentageFoster) {
        writer_.Line(2, GedFostering);
    }
}

// Writes the citations of one field beneath the line that was just written; level must be one more
// than that line's.
void Exporter::WriteCitations(int level, RecordRef record, FIELDCODE code, int occurrence) {
    for (const Citation& citation : Cite_Read(file_, record, code, occurrence)) {
        // Without a master source there is no record to point to, so the whole citation is written
        // out as text.
        if (!citation.source) {
            writer_.Value(level, GedSOUR, SrcFmt_BuildCitation(MasterSource{}, citation, FootnotePlain));
            continue;
        }
        // Noted here so that Run writes the record this pointer leads to.
        sources_.insert(citation.source);
        writer_.Pointer(level, GedSOUR, SourceId(citation.source));
        writer_.Value(level + 1, GedPAGE, citation.page);
        if (!citation.text.empty()) {
            writer_.Line(level + 1, GedDATA);
            writer_.Value(level + 2, GedTEXT, citation.text);
        }
        writer_.Value(level + 1, GedNOTE, citation.footnote);
    }
}

void Exporter::WriteNote(RecordRef record) {
    std::u16string text = Note_Get(file_, record);
    if (Is(GedDestination::Temple))  // its reader takes an empty line for the end
        for (std::size_t at; (at = text.find(u"\r\n\r\n")) != text.npos;) text.erase(at, 2);
    writer_.Value(1, GedNOTE, text);
}

void Exporter::WriteSource(RecordNo record) {
    const MasterSource source = Cite_ReadSource(file_, record);
    writer_.Record(GedSOUR, SourceId(record));
    writer_.Value(1, GedTITL, source.title);
    writer_.Value(1, GedAUTH, source.author);
    writer_.Value(1, GedPUBL, source.publication);
    writer_.Value(1, GedNOTE, source.comments);
    writer_.Value(1, GedNOTE, source.quality);
    // A repository is written only if there is something to say about it.
    if (source.call_number.empty() && source.location.empty() && source.medium.empty()) return;
    writer_.Line(1, GedREPO);
    writer_.Value(2, GedNOTE, source.location);
    if (source.call_number.empty() && source.medium.empty()) return;
    // The medium belongs below a CALN line, which is therefore written even without a call number.
    if (source.call_number.empty())
        writer_.Line(2, GedCALN);
    else
        writer_.Value(2, GedCALN, source.call_number);
    writer_.Value(3, GedMEDI, source.medium);
}

}  // namespace

GedExportOptions Ged_LoadExportOptions(const FamilyFile& file) {
    const RecordNo style = Style_GetPermanent(file, PermGedcomExport);
    const auto value = [&](StyleKey key) { return Style_GetValue(file, style, key); };
    GedExportOptions options;
    // A stored number above 4 is taken as 4, so the cast gets no larger value. Options not read
    // here keep the defaults of GedExportOptions.
    options.destination = static_cast<GedDestination>(std::min(value(Opt::GedcomDestination), 4u));
    options.indent = value(Opt::GedcomIndent) != 0;
    options.abbreviate = value(Opt::GedcomAbbreviate) != 0;
    return options;
}

// The mark isn't stored with the others: a choice of people holds for one export.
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
}

void Ged_Export(const FamilyFile& file, const std::string& path, const GedExportOptions& options,
                const GedAskLost& ask) {
    SafeFile out(path);
    const GedLostLetter lost = Exporter(file, out, options).Run(path);
    // Asked after everything is written but before Commit, so a refusal goes to Error first.
    // Without a callback the loss is accepted silently.
    if (lost.letter && ask && !ask(lost)) Error(ErrorCancelled);
    out.Commit();
}
