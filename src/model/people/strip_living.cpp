#include "model/people/strip_living.h"

#include "model/facts/facts.h"
#include "model/facts/first_facts.h"
#include "model/kin/family_ops.h"
#include "model/people/attachment_list.h"
#include "model/people/marriage.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "platform/base/dates/date_parts.h"

namespace {

constexpr int StatusPrivate = 8;
constexpr std::uint8_t ParentagePrivate = 6;

DateValue PrivateDate() { return DateSet(0, WordPrivate, 0, DatePlain); }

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

void ClearIndividual(FamilyFile& file, RecordNo n) {
    ClearRecord(file, IndRef(n), IND_DATE_0, IND_DATE_14);
    Ind_SetFactDate(file, n, IND_DATE_0, PrivateDate());
    for (const FIELDCODE field : {IND_NAME, IND_DEATH_CAUSE, IND_MEDICAL})
        ClearCitations(file, IndRef(n), field);
    ClearAddress(file, n);
    ClearLines(file, n, {IND_DEATH_CAUSE, IND_MEDICAL});
    // A title tells an occupation, an alternate name who was adopted or divorced.
    if (Ind_HasAka(file, n)) Ind_SetName(file, n, IND_AKA, {});
    Ind_SetNameExt(file, n, ItemFmt_Default());
    for (const FIELDCODE field : {IND_HEIGHT, IND_WEIGHT}) Ind_SetMeasure(file, n, field, 0);
    for (const FIELDCODE flag : {IND_IN_CALENDAR, IND_IN_BOOKS}) Ind_SetFlag(file, n, flag, true);
    Ind_SetRefNum(file, n, {});
}

// Nobody is to see who was adopted, not even by who is left out of the trees. A second family would tell it.
void LeaveFirstParents(FamilyFile& file, RecordNo individual) {
    const RecordNo first = Rec_GetFirstParents(file, individual);
    for (const ParentLink& link : Rec_GetParentLinks(file, individual)) {
        if (link.marriage == first) continue;
        Rec_RemoveChild(file, link.marriage, individual);
        if (Mrg_IsMrg(file, link.marriage)) Rec_DissolveIfAlone(file, link.marriage);
    }
}
void Privatize_ClearParentLink(FamilyFile& file, RecordNo individual, int position) {
    const ParentSide hidden{ParentagePrivate, false};
    Rec_SetParentLink(file, individual, position,
                      {Rec_GetParents(file, individual, position), hidden, hidden});
}

}  // namespace

void LivingStripper::Marriage(RecordNo marriage) const {
    ClearRecord(file_, MrgRef(marriage), MRG_DATE_0, MRG_DATE_2);
    Mrg_SetKind(file_, marriage, MarriagePrivate);
    Mrg_SetStatus(file_, marriage, StatusPrivate);
    Mrg_SetFactDate(file_, marriage, MRG_DATE_0, PrivateDate());
    Mrg_SetRefNum(file_, marriage, {});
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
        Marriage(marriage);
        // Where a dead husband lived the widow may live still.
        if (const RecordNo partner = Rec_GetSpouse(file_, individual, marriage)) ClearAddress(file_, partner);
    }
}

void LivingStripper::Finish() const { Cite_DeleteUncitedSources(file_); }
