#pragma once
// What letters, labels and cards ask about a person: whose address serves, who lives there, how to address
// them.

#include <string>

#include "model/facts/place_format.h"
#include "platform/base/dates/date.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

struct LifeEstimator;

bool Rec_HasAddress(const FamilyFile& file, RecordNo individual);
// The individual whose address serves: itself, else the partner it lives with, else mother or father. 0 when
// nobody has one.
RecordNo Rec_AddressHolder(const FamilyFile& file, RecordNo individual);
// A line of the individual's own address, or several together: IND_CITYSTZIP, IND_ZIPCITY,
// IND_ADDR_MULTILINE. Countries differ in where the postal code stands.
std::u16string Rec_AddressText(const FamilyFile& file, RecordNo individual, FIELDCODE code,
                               PlaceForm form = PlaceFull);
bool Rec_HasDied(const FamilyFile& file, RecordNo individual);  // as far as a death is recorded
inline constexpr int OldestAge = 120;
// Whether lists of birthdays still count somebody as living on that date.
bool Rec_HasBirthdays(const LifeEstimator& estimator, const FamilyFile& file, RecordNo individual,
                      DateValue date);
// Do they live together? Whoever has died did so at the last address.
bool Rec_SameAddress(const FamilyFile& file, RecordNo a, RecordNo b);
bool Rec_IsMrgStatusApart(const FamilyFile& file, RecordNo marriage);  // the partners don't live together

// In a privatized file, somebody whose data is hidden.
bool Rec_IsPrivateLiving(const FamilyFile& file, RecordNo individual);

// The individual's own title, or one by sex, age and marriage. `with_husbands_name`: a wife who bears it.
std::u16string Rec_TitleText(const FamilyFile& file, RecordNo individual, RecordNo marriage,
                             bool with_husbands_name);
