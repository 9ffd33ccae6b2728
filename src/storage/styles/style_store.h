#pragma once
// How the modules of the styles reach whole styles. Everyone else uses style.h.

#include "storage/records/field_code.h"
#include "storage/styles/style_table.h"

// The type and owner of the chains that hold styles and their texts, fonts and bytes.
inline constexpr FIELDCODE StyleChainType = IND_DATE_0;

// None when the style is 0 or damaged. Good until the next call that changes a style.
const StyleTable* Style_Load(const FamilyFile& file, RecordNo style);
void Style_Save(FamilyFile& file, RecordNo style, const StyleTable& table);
// The style's parent, GLOBAL in place of one that is damaged; 0 for GLOBAL.
RecordNo Style_GetParent(const FamilyFile& file, const StyleTable& table);
void Style_Forget(const FamilyFile& file, RecordNo style);  // what was loaded of it; 0 of all

Bytes Style_PackFont(const LogFont& font);
Bytes Style_PackText(std::u16string_view text);
// The text, font or bytes that the entry's value stands for, as stored.
Bytes Style_ReadValue(const FamilyFile& file, const StyleEntry& entry);
// Frees what the entry's value stands for: a text, a font or bytes.
void Style_FreeValue(FamilyFile& file, const StyleEntry& entry);

// Style_RestoreLentSlot without its commit: for steps that are committed as a whole.
void Style_ReturnLentSlot(FamilyFile& file);
