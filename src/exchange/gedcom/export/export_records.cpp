// The records of people and families.
#include <algorithm>

#include "exchange/gedcom/export/export_state.h"
#include "exchange/gedcom/measures.h"
#include "exchange/gedcom/own_files.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/names/name_format.h"
#include "model/people/marriage.h"
#include "model/sources/notes.h"
#include "platform/base/text/locale.h"
#include "storage/records/line.h"

namespace {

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

// For readers that know no way to join lines: breaks between words, and inside one that fills a line.
std::u16string Wrap(std::u16string_view text) {
    constexpr std::size_t columns = 74;
    std::u16string wrapped;
    while (text.size() > columns) {
        const std::u16string_view line = text.substr(0, columns + 1);
        const std::size_t end = line.find_first_of(u"\r\n"), blank = line.rfind(u' ');
        const std::size_t taken = end != line.npos ? end + (text.substr(end, 2) == u"\r\n" ? 2 : 1)
                                  : blank != line.npos
                                      ? blank + 1
                                      : std::max<std::size_t>(Text_CharacterStart(text, columns), 1);
        wrapped += text.substr(0, taken);
        text.remove_prefix(taken);
        if (wrapped.back() == u' ') wrapped.pop_back();
        if (end == line.npos && !text.starts_with(u'\r')) wrapped += u'\n';
    }
    return wrapped.append(text);
}

}  // namespace

void GedExport::WriteIndividual(RecordNo n) {
    writer_.Record(GedINDI, IdOf(IndRef(n)));
    WriteNames(n);
    WriteTitle(n);
    WriteFacts(IndRef(n));
    for (const GedMeasure& measure : Ged_MeasuresOf(file_, n)) {
        writer_.Value(1, GedEVEN, measure.value);
        writer_.Value(2, GedTYPE, measure.type);
    }
    writer_.Value(1, GedREFN, Ind_GetRefNum(file_, n));
    WriteAddress(n);
    WriteText(1, GedMedical, n, IND_MEDICAL);
    WriteLinks(n);
    WriteNote(IndRef(n));
}

// With the sex between the name and the other one, where readers are used to it.
void GedExport::WriteNames(RecordNo n) {
    const NameValue stored = Ind_GetName(file_, n);
    const std::u16string name = Name_IsEmpty(stored) ? u"" : Name_Format(stored, NameExchange);
    writer_.Value(1, GedNAME, name);
    WriteCitations(name.empty() ? 1 : 2, IndRef(n), IND_NAME);
    if (const Sex sex = Ind_GetSex(file_, n); sex != SexUnknown)
        writer_.Value(1, GedSEX, FldValue_Text(ValueTable::GedSex, sex, ValueForm::Short));
    const std::u16string aka =
        Ind_HasAka(file_, n) ? Name_Format(Ind_GetName(file_, n, IND_AKA), NameExchange) : u"";
    // Since version 5.5 other programs expect a pointer behind ALIA.
    if (aka.empty() || rules_.own_tags || !options_.version_55) return writer_.Value(1, GedALIA, aka);
    writer_.Value(1, GedNAME, aka);
    writer_.Value(2, GedTYPE, u"aka");
}

// When, where or by whom it was given is told by a fact of the same text, and that is enough.
void GedExport::WriteTitle(RecordNo n) {
    const FIELDCODE code = Field_IndFactByLabel(file_, Ged_TagFactName(GedTITL), FactText);
    const std::u16string title = Ind_GetTitle(file_, n);
    if (!code || TextOf(GedTITL, Line_ReadMarked(file_, Ind_GetFactLine(file_, n, code), code)).what != title)
        writer_.Value(1, GedTITL, title);
}

// The standard has no address of a person, but one of a residence.
void GedExport::WriteAddress(RecordNo n) {
    const std::u16string phone = Rec_GetFieldText(file_, IndRef(n), IND_PHONE);
    const bool is_standard = options_.version_55 && !rules_.own_tags;
    const int level = 1 + is_standard;
    std::u16string lines;
    for (FIELDCODE field = IND_STREET_1; field <= IND_COUNTRY; ++field) {
        const std::u16string line = Rec_GetFieldText(file_, IndRef(n), field);
        if (rules_.own_tags || !line.empty()) lines += line + u"\n";  // our own reader counts the lines
    }
    const bool has_lines = lines.find_first_not_of(u'\n') != lines.npos;
    if (is_standard && (has_lines || !phone.empty())) writer_.Line(1, GedRESI);
    if (has_lines) {
        lines.pop_back();
        writer_.Value(level, GedADDR, lines);
        // Without the empty lines nobody can tell a city from a street.
        constexpr GedTag parts[] = {GedADR1, GedADR2, GedCITY, GedSTAE, GedPOST, GedCTRY};
        if (is_standard)
            for (FIELDCODE field = IND_STREET_1; const GedTag part : parts)
                writer_.Value(level + 1, part, Rec_GetFieldText(file_, IndRef(n), field++));
    }
    writer_.Value(level, GedPHON, phone);
}

void GedExport::WriteLinks(RecordNo n) {
    const std::vector<RecordNo> marriages = Rec_GetMarriages(file_, n);
    std::size_t written = 0;
    for (const RecordNo marriage : marriages) {
        if (!families_.contains(marriage)) continue;
        ++written;
        writer_.Pointer(1, GedFAMS, IdOf(MrgRef(marriage)));
        if (marriage != marriages.front() && marriage == Rec_GetPrefMarriage(file_, n))
            writer_.Value(2, GedNOTE, Ged_LinkWords(Ged_PreferredWords(), written));
    }

    const std::vector<ParentLink> parents = Rec_GetParentLinks(file_, n);
    // Beside an adoption of which no more is said, readers would take the parents for the adoptive ones.
    const bool goes_without_saying = parents.size() == 1 && adopted_ != n;
    written = 0;
    for (const ParentLink& link : parents) {
        if (!families_.contains(link.marriage)) continue;
        if (!rules_.further_parents && link != parents.front()) return Lose({GedLoss::FurtherParents, n});
        writer_.Pointer(1, GedFAMC, IdOf(MrgRef(link.marriage)));
        const std::u16string_view pedigree = PedigreeOf(link);
        if (options_.version_55 && !(goes_without_saying && pedigree == u"birth"))
            writer_.Value(2, GedPEDI, pedigree);
        ++written;
        if (link.father.left_out) writer_.Value(2, GedNOTE, Ged_LinkWords(Ged_LeftOutWords(true), written));
        if (link.mother.left_out) writer_.Value(2, GedNOTE, Ged_LinkWords(Ged_LeftOutWords(false), written));
    }
}

void GedExport::WriteFamily(RecordNo marriage) {
    const RecordRef record = MrgRef(marriage);
    writer_.Record(GedFAM, IdOf(record));
    if (const RecordNo husband = Rec_GetHusband(file_, marriage); IsIncluded(husband))
        writer_.Pointer(1, GedHUSB, IdOf(IndRef(husband)));
    if (const RecordNo wife = Rec_GetWife(file_, marriage); IsIncluded(wife))
        writer_.Pointer(1, GedWIFE, IdOf(IndRef(wife)));
    for (const RecordNo child : Rec_GetChildren(file_, marriage))
        if (IsIncluded(child)) WriteChild(child, marriage);
    WriteFacts(record);
    WriteKindAndStatus(marriage);
    writer_.Value(1, GedREFN, Mrg_GetRefNum(file_, marriage));
    WriteNote(record);
}

void GedExport::WriteChild(RecordNo child, RecordNo marriage) {
    const int position = Rec_FindParents(file_, marriage, child);
    if (position > 1 && !rules_.further_parents) return;
    writer_.Pointer(1, GedCHIL, IdOf(IndRef(child)));
    const ParentLink link = Rec_GetParentLink(file_, child, position);
    if (rules_.own_tags || PedigreeOf(link).empty()) {
        writer_.Value(2, GedToFather, FldValue_Text(ValueTable::Parentage, link.father.parentage));
        writer_.Value(2, GedToMother, FldValue_Text(ValueTable::Parentage, link.mother.parentage));
    } else if (!options_.version_55 && link.father.parentage != ParentageNatural) {  // later, PEDI tells it
        writer_.Line(2, link.father.parentage == ParentageAdopted ? GedADOP : GedFostering);
    }
}

void GedExport::WriteKindAndStatus(RecordNo marriage) {
    const int kind = Mrg_GetKind(file_, marriage), status = Mrg_GetStatus(file_, marriage);
    const bool has_tag = status == StatusDivorced || status == StatusAnnulled;
    // A couple of whom no more is known counts as married here. "1 MARR Y" would say that they wed.
    if (kind != MarriageMarried)
        writer_.Value(1, GedMarriageKind, FldValue_Text(ValueTable::MarriageKind, kind));
    if (has_tag && Fact_IsEmpty(Fact_Get(file_, MrgRef(marriage), MRG_DATE_1, 0)))
        writer_.Value(1, status == StatusDivorced ? GedDIV : GedANUL, u"Y");
    if (status != StatusNone && (rules_.own_tags || !has_tag))
        writer_.Value(1, GedMarriageStatus, FldValue_Text(ValueTable::MarriageStatus, status));
}

// The last of a record: the note's own record follows it.
void GedExport::WriteNote(RecordRef record) {
    const auto [text, whole] = Note_GetReadable(file_, record);
    if (!whole) cut_notes_.push_back(record);
    if (text.empty()) return;
    if (options_.version_55) {
        const std::string id = "N" + IdOf(record);
        writer_.Pointer(1, GedNOTE, id);
        return writer_.TextRecord(GedNOTE, id, text);
    }
    constexpr std::u16string_view empty_line = u"\r\n\r\n";
    for (std::u16string_view rest = text; !rest.empty();) {
        const std::size_t end = rules_.temples ? rest.find(empty_line) : rest.npos;
        writer_.Value(1, GedNOTE, Wrap(rest.substr(0, end)));
        rest.remove_prefix(std::min(rest.find_first_not_of(empty_line, end), rest.size()));
    }
}
