#pragma once
// Reads and writes the data of individuals and marriages by its place. Writing makes the side record that is
// needed, and frees it when nothing is left in it.

#include <span>
#include <string>
#include <string_view>

#include "model/people/record_layout.h"
#include "model/people/record_ref.h"
#include "storage/records/aux_record.h"
#include "storage/records/ind_record.h"

// None while the side record isn't there; how long the address holds good: page_cache.h.
const std::uint8_t* Side_Read(const FamilyFile& file, RecordRef record, FieldPlace place);
void Side_Write(FamilyFile& file, RecordRef record, FieldPlace place, std::span<const std::uint8_t> bytes);

std::uint32_t Side_GetWord(const FamilyFile& file, RecordRef record, FieldPlace place,
                           std::uint32_t missing = 0);
void Side_SetWord(FamilyFile& file, RecordRef record, FieldPlace place, std::uint32_t value);

// The side record's own number, 0 for none.
RecordNo Side_GetNumber(const FamilyFile& file, RecordRef record, FIELDCODE side);

// IND_REF_NUM or MRG_REF_NUM: 11 characters are kept.
std::u16string Side_GetRefNum(const FamilyFile& file, RecordRef record);
void Side_SetRefNum(FamilyFile& file, RecordRef record, std::u16string_view text);
