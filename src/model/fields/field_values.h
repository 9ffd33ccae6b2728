#pragma once
// Fields with a few fixed values, and the words for them.

#include <optional>
#include <string>
#include <string_view>

// The short form fits narrow columns ("M"); typing either is understood.
enum class ValueForm { Long, Short };

enum class ValueTable {
    Sex,
    MarriageKind,
    MarriageStatus,
    KindLabel,  // the names of the facts that stand for the two
    StatusLabel,
    Parentage,
    NameFormat,
    ImportStatus,
    Flag,
    Preferred,  // of pictures
    ObjectType,
    GedSex
};
int FldValue_Last(ValueTable table);  // the highest value
// An unknown value reads like the table's last.
std::u16string FldValue_Text(ValueTable table, int value, ValueForm form = ValueForm::Long);
std::optional<int> FldValue_Parse(ValueTable table, std::u16string_view text);
std::optional<int> FldValue_Parse(ValueTable table, std::u16string_view text, ValueForm form);  // in that one

// Whole numbers and decimals as people type them; the decimal separator is the desktop's. Empty text is no
// number.
std::optional<unsigned> FldValue_ParseUnsigned(std::u16string_view text);
std::optional<double> FldValue_ParseFloat(std::u16string_view text);
std::u16string FldValue_FormatFloat(double value, int decimals);
