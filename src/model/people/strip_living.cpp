/*
 * Empties records in place, in the file that the caller gave. Individual clears a person's own
 * data and then goes outward: to the further families of parents, the links to the parents who are
 * left, the marriages, and through Home to where the partners lived. Marriage serves it as well as
 * Marked, which goes through both tables of the file for what the user marked. Finish belongs at
 * the end, since sources lose their last citations while the others run.
 */
#include "model/people/strip_living.h"

#include <algorithm>
#include <optional>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/kin/dated_kin.h"
#include "model/kin/family_ops.h"
#include "model/people/attachment_list.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/dates/date_parts.h"
#include "platform/base/resources/texts.h"
#include "storage/pages/undo.h"
#include "texts/model.h"

namespace {

constexpr std::uint8_t ParentagePrivate = 6;

DateValue PrivateDate() { return DateSet(0, WordPrivate, 0, DatePlain); }

// The record lets go of the list before it is freed, so it never points to a freed chain.
// Cite_FreeChain also takes the citations off the use counts of their sources.
void ClearCitations(FamilyFile& file, RecordRef record, FIELDCODE field) {
    const RecordNo list = First_GetCites(file, record, field);
    if (!list) return;
    First_SetCites(file, record, field, 0);
    Cite_FreeChain(file, list);
}

// Facts, note and scrapbook. The alternates go first, or they would move up.
void ClearRecord(FamilyFile& file, RecordRef record, FIELDCODE first, FIELDCODE last) {
    if (Fact_HasFieldRefs(file, record)) Fact_DeleteAll(file, record);
    for (FIELDCODE fact = first; fact <= last; ++fact)
        if (!Fact_IsEmpty(Fact_Get(file, record, fact, 0))) Fact_Delete(file, record, fact, 0);
    Note_Set(file, record, {});
    // The slots up to AttchFixedPositions are left alone. Counting down keeps the slots still to
    // come in their places, should the list close up behind a detached one.
    for (int slot = Rec_GetAttchCount(file, record); slot > AttchFixedPositions; --slot)
        if (const RecordNo attachment = Rec_GetAttch(file, record, slot)) Rec_DetachAttch(file, attachment);
}

void ClearLines(FamilyFile& file, RecordNo n, std::initializer_list<FIELDCODE> fields) {
    for (const FIELDCODE field : fields)
        if (Ind_GetFactLine(file, n, field)) Ind_SetFactLine(file, n, field, {});
}
void ClearAddress(FamilyFile& file, RecordNo n) {
    ClearLines(file, n, {IND_STREET_1, IND_STREET_2, IND_CITY, IND_STATE, IND_ZIP, IND_COUNTRY, IND_PHONE});
}

// As facts and in the lines that a GEDCOM import made of the rest of one: "Phone: 555 1234", "Census 2011:
// Address 12 Elm Street". Where he lies the widow doesn't live.
void ClearHome(FamilyFile& file, RecordNo n, std::optional<int> since) {
    ClearAddress(file, n);
    const RecordRef record = IndRef(n);
    const std::u16string homes[] = {String_Load(Text::ResidenceLabel),
                                    String_Load(Text::CensusLabel),
                                    String_Load(Text::PropertyLabel),
                                    u"Address",
                                    u"Phone",
                                    u"Home"};
    for (const std::u16string& home : homes) {
        const FactNo fact = FactLabel_Find(file, false, home);
        const FIELDCODE code = fact == FactNone ? FIELDCODE_NONE : Fact_FieldCode(fact, FactDate);
        // A label that isn't found gives no code and so no occurrences. The count runs down
        // because a deletion moves the later ones up.
        for (int i = code ? Fact_Count(file, record, code) : 0; i-- > 0;) {
            const int year = DateGetYear(DateGetLastYear(Fact_GetDate(file, record, code, i)));
            // With a wedding in 1950, a date whose last year is 1960 goes and one of 1945 stays. A
            // date without a year goes too, as nothing shows that it was earlier.
            if (!since || !year || year >= *since) Fact_Delete(file, record, code, i);
        }
    }
    const std::u16string burial = String_Load(Text::BurialLabel);
    const auto names_home = [](std::u16string_view word) {
        return word == u"Address" || word == u"Phone" || std::ranges::count(NoteContacts, word);
    };
    const std::u16string note = Note_Get(file, record);
    std::u16string rest;
    for (std::size_t at = 0, end; at < note.size(); at = end) {
        // A line keeps its newline, so the rest can be put together unchanged. For two lines of
        // two letters each the ends are 3 and 5: where no newline is left, find gives npos and the
        // minimum is the last character.
        end = std::min(note.find(u'\n', at), note.size() - 1) + 1;
        const std::u16string_view line = std::u16string_view(note).substr(at, end - at);
        const std::size_t colon = line.find(u": ");
        // In "Census 2011: Address 12 Elm Street" the colon is at 11, and the word from 13 to the
        // next space is "Address", so the line goes. Without a further space the length wraps to a
        // huge number and substr takes all that is left. A line that starts with the burial label
        // stays even if it names an address.
        const bool tells = colon != line.npos && !line.starts_with(burial) &&
                           (line.starts_with(homes[0]) || names_home(line.substr(0, colon)) ||
                            names_home(line.substr(colon + 2, line.find(u' ', colon + 2) - colon - 2)));
        if (!tells) rest += line;
    }
    if (rest.size() < note.size()) Note_Set(file, record, rest);
}

void ClearIndividual(FamilyFile& file, RecordNo n) {
    ClearRecord(file, IndRef(n), IND_DATE_0, IND_DATE_14);
    // Has to follow ClearRecord, which would delete this date with the other facts.
    Ind_SetFactDate(file, n, IND_DATE_0, PrivateDate());
    for (const FIELDCODE field : {IND_NAME, IND_DEATH_CAUSE, IND_MEDICAL})
        ClearCitations(file, IndRef(n), field);
    ClearAddress(file, n);
    ClearLines(file, n, {IND_DEATH_CAUSE, IND_MEDICAL});
    // A title tells an occupation, an alternate name who was adopted or divorced.
    if (Ind_HasAka(file, n)) Ind_SetName(file, n, IND_AKA, {});
    Ind_SetNameExt(file, n, ItemFmt_Default());
    for (const FIELDCODE field : {IND_HEIGHT, IND_WEIGHT}) Ind_SetMeasure(file, n, field, 0);
    // Set for everyone, so that a flag that was off tells nothing.
    for (const FIELDCODE flag : {IND_IN_CALENDAR, IND_IN_BOOKS}) Ind_SetFlag(file, n, flag, true);
    Ind_SetRefNum(file, n, {});
}

// Nobody is to see who was adopted, not even by who is left out of the trees. A second family would tell it.
void LeaveFirstParents(FamilyFile& file, RecordNo individual) {
    const RecordNo first = Rec_GetFirstParents(file, individual);
    for (const ParentLink& link : Rec_GetParentLinks(file, individual)) {
        if (link.marriage == first) continue;
        Rec_RemoveChild(file, link.marriage, individual);
        // Taking the child out may already have ended the family, so it is looked at again before
        // it is dissolved.
        if (Mrg_IsMrg(file, link.marriage)) Rec_DissolveIfAlone(file, link.marriage);
    }
}
void Privatize_ClearParentLink(FamilyFile& file, RecordNo individual, int position) {
    const ParentSide hidden{ParentagePrivate, false};
    Rec_SetParentLink(file, individual, position,
                      {Rec_GetParents(file, individual, position), hidden, hidden});
}

std::vector<FIELDCODE> ListFacts(const FamilyFile& file, RecordRef record) {
    std::vector<FIELDCODE> facts;
    for (FIELDCODE fact = record.marriage ? MRG_DATE_0 : IND_DATE_0,
                   last = record.marriage ? MRG_DATE_2 : IND_DATE_14;
         fact <= last; ++fact)
        facts.push_back(fact);
    // Further occurrences can repeat a code or belong to a standard fact that is in the list
    // already. Each code comes once, since the callers go through its occurrences themselves.
    if (Fact_HasFieldRefs(file, record))
        for (const FactOccurrence& further : Fact_ListFurther(file, record))
            if (std::ranges::find(facts, further.code) == facts.end()) facts.push_back(further.code);
    return facts;
}

bool HasPrivateDate(const FamilyFile& file, RecordRef record, FIELDCODE fact) {
    for (int i = Fact_Count(file, record, fact); i-- > 0;)
        if (DateIsPrivate(Fact_GetDate(file, record, fact, i))) return true;
    return false;
}

}  // namespace

void LivingStripper::Marriage(RecordNo marriage) const {
    ClearRecord(file_, MrgRef(marriage), MRG_DATE_0, MRG_DATE_2);
    // Kind, status and date are set after ClearRecord, which empties MRG_DATE_0. Marked takes
    // these very values for a mark, so it strips such a marriage again, with the same result.
    Mrg_SetKind(file_, marriage, MarriagePrivate);
    Mrg_SetStatus(file_, marriage, StatusPrivate);
    Mrg_SetFactDate(file_, marriage, MRG_DATE_0, PrivateDate());
    Mrg_SetRefNum(file_, marriage, {});
}

bool Ind_IsMarkedPrivate(const FamilyFile& file, RecordNo individual) {
    return HasPrivateDate(file, IndRef(individual), IND_DATE_0) ||
           HasPrivateDate(file, IndRef(individual), IND_DATE_1);
}

void LivingStripper::Marked() const {
    for (RecordNo n = 1; n < Ind_GetTableSize(file_); ++n) {
        if (!Ind_IsInUse(file_, n)) continue;
        for (const FIELDCODE fact : ListFacts(file_, IndRef(n)))
            if (fact != IND_DATE_0 && fact != IND_DATE_1 && HasPrivateDate(file_, IndRef(n), fact))
                for (int i = Fact_Count(file_, IndRef(n), fact); i-- > 0;)
                    Fact_Delete(file_, IndRef(n), fact, i);
        Cache_CommitIfSpilled(file_);
    }
    for (RecordNo n = 1; n < Aux_GetCount(file_); ++n) {
        // Marriages and side records take their numbers from one table.
        if (!Mrg_IsMrg(file_, n)) continue;
        const auto has_private_date = [&](FIELDCODE fact) { return HasPrivateDate(file_, MrgRef(n), fact); };
        if (Mrg_GetKind(file_, n) == MarriagePrivate || Mrg_GetStatus(file_, n) == StatusPrivate ||
            std::ranges::any_of(ListFacts(file_, MrgRef(n)), has_private_date))
            Marriage(n);
        Cache_CommitIfSpilled(file_);
    }
}

void LivingStripper::Individual(RecordNo individual) const {
    ClearIndividual(file_, individual);
    LeaveFirstParents(file_, individual);
    for (int position = Rec_GetParentsCount(file_, individual); position > 0; --position) {
        Privatize_ClearParentLink(file_, individual, position);
        // A family of children alone tells of nobody else.
        if (const RecordNo family = Rec_GetParents(file_, individual, position);
            !Rec_GetHusband(file_, family) && !Rec_GetWife(file_, family))
            Marriage(family);
    }
    for (const RecordNo marriage : Rec_GetMarriages(file_, individual)) {
        // Read before Marriage puts "Private" in place of the date. Afterwards no year would be
        // left, and Home would clear all the homes of the partner instead of those since the
        // wedding.
        const std::optional<int> wedding = Life_YearOf(Mrg_GetFactDate(file_, marriage, MRG_DATE_0));
        Marriage(marriage);
        if (const RecordNo partner = Rec_GetSpouse(file_, individual, marriage)) Home(partner, wedding);
    }
}

void LivingStripper::Home(RecordNo individual, std::optional<int> since) const {
    ClearHome(file_, individual, since);
}

void LivingStripper::Finish() const { Cite_DeleteUncitedSources(file_); }
