#pragma once
// Marriages: a family of two partners and their children, whether they were married or not. A marriage is a
// record of AUX.DB. Its partners and children: family_links.h. Conventions: individual.h.

#include <string>
#include <string_view>

#include "model/facts/fact_codes.h"
#include "platform/base/dates/date.h"
#include "storage/records/aux_record.h"

// Of the kinds and statuses, 0 to 15 each, these have a meaning of their own; the others are words alone.
inline constexpr int MarriageUnknown = 1, MarriageMarried = 2, MarriageFriends = 3, MarriagePartners = 4,
                     MarriageSingle = 5, MarriageOther = 6, MarriagePrivate = 7;
inline constexpr int StatusAnnulled = 0, StatusDivorced = 2, StatusNone = 3, StatusOngoing = 4,
                     StatusSeparated = 6, StatusPrivate = 8;  // none: no end

// No kind, StatusNone, no members. Placed near the individual's records; Rec_NewMrg is the way to make a
// family.
RecordNo Mrg_New(FamilyFile& file, RecordNo individual);
// Takes partners and children for already unlinked.
void Mrg_Delete(FamilyFile& file, RecordNo n);
bool Mrg_IsMrg(const FamilyFile& file, RecordNo n);

DateValue Mrg_GetFactDate(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence = 0);
void Mrg_SetFactDate(FamilyFile& file, RecordNo n, FIELDCODE code, DateValue date, int occurrence = 0);
RecordNo Mrg_GetFactLine(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence = 0);
void Mrg_SetFactLine(FamilyFile& file, RecordNo n, FIELDCODE code, std::u16string_view text,
                     int occurrence = 0);

int Mrg_GetKind(const FamilyFile& file, RecordNo n);
inline bool Mrg_IsPartnership(const FamilyFile& file, RecordNo n) {  // texts don't call it a marriage
    return Mrg_GetKind(file, n) == MarriageFriends || Mrg_GetKind(file, n) == MarriagePartners;
}
void Mrg_SetKind(FamilyFile& file, RecordNo n, int kind);
int Mrg_GetStatus(const FamilyFile& file, RecordNo n);
void Mrg_SetStatus(FamilyFile& file, RecordNo n, int status);
// Not friends, partners or a single parent: the woman of such a family keeps her name.
bool Mrg_GivesSurname(const FamilyFile& file, RecordNo n);
std::u16string Mrg_GetRefNum(const FamilyFile& file, RecordNo n);
void Mrg_SetRefNum(FamilyFile& file, RecordNo n, std::u16string_view text);  // 11 characters are kept

// Anything beyond partners, children, the kind, and date and place of the marriage.
bool Mrg_HasData(const FamilyFile& file, RecordNo n);
