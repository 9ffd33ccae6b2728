#pragma once
// One side of the links between individuals and marriages, written as a whole. family_ops.h keeps both sides
// in agreement; this is what it and the repairs are made of.

#include <span>

#include "model/kin/family_links.h"

// The preferred marriage stays preferred; when it isn't there any more, the first is.
void Links_SetMarriages(FamilyFile& file, RecordNo individual, std::span<const RecordNo> marriages);
void Links_SetParents(FamilyFile& file, RecordNo individual, std::span<const ParentLink> links);
void Links_SetChildren(FamilyFile& file, RecordNo marriage, std::span<const RecordNo> children);
void Links_SetHusband(FamilyFile& file, RecordNo marriage, RecordNo individual);
void Links_SetWife(FamilyFile& file, RecordNo marriage, RecordNo individual);

// All links of a record in one go, added to the lists: for searches that read everybody.
void Links_Read(const FamilyFile& file, RecordNo individual, std::vector<ParentLink>& parents,
                std::vector<RecordNo>& marriages);
void Links_ReadFamily(const FamilyFile& file, RecordNo marriage, RecordNo& husband, RecordNo& wife,
                      std::vector<RecordNo>& children);
