#pragma once
// The facts of an individual or a marriage as a list: a row for each occurrence. No windows.

#include <string>
#include <vector>

#include "model/facts/facts.h"

struct FactPlace {
    FIELDCODE code = 0;  // of the date; IND_NAME for a name. 0: nowhere
    int occurrence = 0;
    bool operator==(const FactPlace&) const = default;
};

struct FactRow {
    FactPlace place;
    std::u16string name;  // of the fact
    DateValue date;
    std::u16string text;  // comment or place; of the name fact, the name
    RecordNo citations = 0;
    bool preferred = false;
    bool has_rivals = false;  // another occurrence could be the preferred one

    bool IsName() const { return place.code == IND_NAME; }
    bool IsPrimaryName() const { return IsName() && place.occurrence == 0; }
};

enum class FactOrder { ByName, ByDate };
FactOrder Facts_GetOrder();  // the user's choice

std::vector<FactRow> Facts_LoadRows(const FamilyFile& file, RecordRef record, FactOrder order);
// While the user goes from field to field, no row may move away under his hands: `rows` in the order in which
// they stand in `shown`, new ones last.
std::vector<FactRow> Facts_KeepOrder(std::vector<FactRow> rows, const std::vector<FactRow>& shown);
int Facts_FindRow(const std::vector<FactRow>& rows, FactPlace place);  // -1: none

// The occurrences that compete for the first place: all that tell how a marriage began do, or how it ended.
int Facts_CountRivals(const FamilyFile& file, RecordRef record, FIELDCODE code);
// What is offered for a new fact, in alphabetical order.
std::vector<std::u16string> Facts_ListNames(const FamilyFile& file, bool marriage);
