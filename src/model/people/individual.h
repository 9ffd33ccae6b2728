#pragma once
// Individuals: one record for each person, and the side records that hold what most people don't have. Side
// records come and go by themselves.
//
// Data is named by field codes; a field that a function doesn't serve reads as nothing, and setting it
// changes nothing. `occurrence` counts the times a fact is recorded: 0 is the fact, 1 and up its alternates
// (facts.h). Marriages, parents and children: family_links.h.

#include <array>
#include <string>
#include <string_view>

#include "model/facts/fact_codes.h"
#include "model/fields/item_format.h"
#include "model/names/name_value.h"
#include "platform/base/dates/date.h"
#include "storage/records/ind_record.h"

enum Sex { SexUnknown, SexMale, SexFemale };

// Nameless, in calendars and books, and in the indexes. A full table raises ErrorTooManyPeople.
RecordNo Ind_New(FamilyFile& file);
// `count` new individuals in a row -> the first. They are in no index yet: Ind_CopyToFile fills and enters
// them.
RecordNo Ind_NewBlock(FamilyFile& file, RecordNo count);
// Takes marriages and parents for already unlinked (Rec_DeleteMarked does it all).
void Ind_Delete(FamilyFile& file, RecordNo n);

// IND_NAME and its alternates, or IND_AKA, which has none.
NameValue Ind_GetName(const FamilyFile& file, RecordNo n, FIELDCODE code = IND_NAME, int occurrence = 0);
void Ind_SetName(FamilyFile& file, RecordNo n, FIELDCODE code, const NameValue& name, int occurrence = 0);
bool Ind_HasAka(const FamilyFile& file, RecordNo n);

// Facts, by any code of theirs: date, and the line that holds the text (line.h). The address lines, death
// cause and medical notes have a text alone.
DateValue Ind_GetFactDate(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence = 0);
void Ind_SetFactDate(FamilyFile& file, RecordNo n, FIELDCODE code, DateValue date, int occurrence = 0);
RecordNo Ind_GetFactLine(const FamilyFile& file, RecordNo n, FIELDCODE code, int occurrence = 0);
void Ind_SetFactLine(FamilyFile& file, RecordNo n, FIELDCODE code, std::u16string_view text,
                     int occurrence = 0);

Sex Ind_GetSex(const FamilyFile& file, RecordNo n);
void Ind_SetSex(FamilyFile& file, RecordNo n, Sex sex);

// IND_IN_CALENDAR, IND_IN_BOOKS, IND_DONT_MAKE_SAME, IND_DELETED, IND_INDGROUP_COMMON, IND_IGNORENAMEERR,
// IND_IGNOREDATEERR, IND_DEFAULT_NAME, and the work mark IND_TEMP_1, which lives in memory only.
// FIELDCODE_NONE is always set. Groups set IND_INDGROUP_COMMON, deletion IND_DELETED.
bool Ind_GetFlag(const FamilyFile& file, RecordNo n, FIELDCODE flag);
void Ind_SetFlag(FamilyFile& file, RecordNo n, FIELDCODE flag, bool on);

// IND_PREF_MRG: position of the preferred marriage, 0 only without marriages. IND_NAME_FMT: how a woman's
// name is shown with her husband's (0 to 7). IND_HEIGHT_DIV, IND_HEIGHT_MOD, IND_WEIGHT_DIV, IND_WEIGHT_MOD:
// feet and inches or metres and centimetres, pounds and ounces or kilograms and grams, as the file measures.
int Ind_GetNumber(const FamilyFile& file, RecordNo n, FIELDCODE code);
void Ind_SetNumber(FamilyFile& file, RecordNo n, FIELDCODE code, int value);
// IND_HEIGHT in centimetres, IND_WEIGHT in grams; 0 for none.
float Ind_GetMeasure(const FamilyFile& file, RecordNo n, FIELDCODE code);
void Ind_SetMeasure(FamilyFile& file, RecordNo n, FIELDCODE code, float value);
// Feet or metres as whole centimetres, pounds or kilograms as whole grams.
float Ind_RoundMeasure(const FamilyFile& file, FIELDCODE code, double value);

std::u16string Ind_GetRefNum(const FamilyFile& file, RecordNo n);
void Ind_SetRefNum(FamilyFile& file, RecordNo n, std::u16string_view text);  // 11 characters are kept
enum ImportStatus { ImportEarlier, ImportAppended, ImportMerged };
ImportStatus Ind_GetImportStatus(const FamilyFile& file, RecordNo n);
void Ind_SetImportStatus(FamilyFile& file, RecordNo n, ImportStatus status);

// How this individual's name is shown, with the title as the text before it.
ItemFormat Ind_GetNameExt(const FamilyFile& file, RecordNo n);
void Ind_SetNameExt(FamilyFile& file, RecordNo n, const ItemFormat& format);
std::u16string Ind_GetTitle(const FamilyFile& file, RecordNo n);
inline constexpr std::size_t TitleMaxLength = 25;
void Ind_SetTitle(FamilyFile& file, RecordNo n, std::u16string_view text);  // what is longer is cut

// Identifiers: where an imported individual comes from, 24 bytes each. Positions as everywhere: from 1; 0
// reads the last and appends.
using IndId = std::array<std::uint8_t, 24>;
int Ind_GetIdCount(const FamilyFile& file, RecordNo n);
IndId Ind_GetId(const FamilyFile& file, RecordNo n, int position);  // zeros past the end
void Ind_SetId(FamilyFile& file, RecordNo n, int position, const IndId& id);

// Anything beyond name, family links and what every new individual has.
bool Ind_HasData(const FamilyFile& file, RecordNo n);
