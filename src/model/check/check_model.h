#pragma once
// The model's part of the check of a family file (storage/check/check.h).

#include "model/people/record_ref.h"
#include "storage/check/check_context.h"

// Side records and chains of an individual or a marriage. False when the record can't be read any further.
bool Check_RecordChains(CheckContext& context, RecordRef record);
// Names, dates, texts, citations and numbers.
void Check_RecordFields(CheckContext& context, RecordRef record);
void Cite_Check(CheckContext& context, RecordRef record, FIELDCODE code, int occurrence, int base);
void Source_Check(CheckContext& context, RecordNo source);
// Alternates and custom facts.
void Fact_CheckFieldRefs(CheckContext& context, RecordRef record);
void FactLabel_Check(CheckContext& context);
void Note_Check(CheckContext& context);

// Partners, children, parents and attachments: does each side name the other?
void Check_RecordLinks(CheckContext& context, RecordRef record);
void Check_AttchOwner(CheckContext& context, RecordNo attachment);
// Makes both sides agree. A link that only one side has is completed, unless the other side shows that it is
// the damaged one.
void Check_MendLinks(CheckContext& context);
void Check_MendAttachments(FamilyFile& file);  // the same for pictures, objects and notes; a part of it

void Check_ModelStartup();  // Model_Startup calls it
