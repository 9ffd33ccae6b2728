#pragma once
// What holds for the facts, citations and field texts of an individual mostly holds for those of a marriage.
// Functions that serve both take a RecordRef.

#include "storage/types.h"

struct RecordRef {
    RecordNo number = 0;
    bool marriage = false;
    bool operator==(const RecordRef&) const = default;
};
constexpr RecordRef IndRef(RecordNo individual) { return {individual, false}; }
constexpr RecordRef MrgRef(RecordNo marriage) { return {marriage, true}; }
