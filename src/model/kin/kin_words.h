#pragma once
// Relationships in words: "half-brother", "second cousin once removed", "wife of a nephew".

#include <string>

#include "model/kin/relations.h"

// What the relation's individual is to the root.
std::u16string RelText_Phrase(const FamilyFile& file, RecordNo root, const Relation& relation);
// "Stepbrother": a child of a parent's other partner. No line of ancestors leads there, so it is no Relation.
// Empty for everybody else.
std::u16string Kin_StepSiblingWord(const FamilyFile& file, RecordNo root, RecordNo individual);

std::u16string KinText_Ordinal(int n);  // 1st, 2nd, 3rd, 4th, 11th, 111th; empty for 0

std::u16string RelText_RomanNumeral(unsigned n);  // in capitals; empty for 0 and above 3000

// Who is taken in when a tree or list goes this far; 1 is the person alone. "Grandparents", "2nd cousins".
std::u16string KinText_AncestorTerm(int generations);
std::u16string KinText_DescendantTerm(int generations);
std::u16string KinText_CousinTerm(int degree);
// The heading of a generation in a tree, from 1 for the person. Descendants have one wording only.
enum class GenerationWording { Words, ShortWords, Numbers };
std::u16string KinText_RelationTerm(int generation, bool ancestors, GenerationWording wording);
