#pragma once
// Scripts that clear, copy, exchange and move fields: made once, and run over many records of a file.
//
//   const FieldOpScript script = {{FieldOp::Move, IND_LINE_3, IND_LINE_5}, {FieldOp::Clear, FGS_ADDRESS}};
//   FieldOp_Run(file, IndRef(n), IndRef(n), script);
//
// One script serves individuals and marriages: each record takes the steps for its own fields. A step means
// one part of a fact's first occurrence; only citations are copied for all occurrences. No alternate moves up
// into an emptied place, so a fact can be cleared or moved part by part. Numbers, titles, a marriage's kind
// and its status aren't exchanged.

#include <vector>

#include "model/people/record_ref.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

struct FieldOp {
    enum Kind { Clear, Copy, Swap, Move } kind;
    FIELDCODE source;                   // Clear also takes FGS_ADDRESS, FGS_NOTES_IND and FGS_NOTES_MRG
    FIELDCODE target = FIELDCODE_NONE;  // of the same type, or the step does nothing
};
using FieldOpScript = std::vector<FieldOp>;

// Sources are fields of `from`, targets of `to`, which may be the same record. After an error the steps
// before it stay done.
void FieldOp_Run(FamilyFile& file, RecordRef from, RecordRef to, const FieldOpScript& script);
