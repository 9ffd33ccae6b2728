#pragma once
// How our own files come back whole. The standard has no line for some things that a family file knows. They
// are said in its lines all the same, so that every program can read the file, and show them:
//
//   1 RESI, 2 ADDR              a residence without a date is the person's own address
//   1 NOTE Quality: good        of a source
//   1 REFN, over 11 letters     a fact called "Reference Number", which alone has room for it
//   2 NOTE Father left out ...  below the child's link to its parents
//   2 NOTE Preferred marriage   below the link to a family, when it isn't the first
//                               (": 2" says which link is meant: some programs make both notes of the person)
//   4 TEXT, 5 CONC ...          the words of a citation that reports don't print begin in a second line; so
//   do 2 SOUR, 3 CONC ...          those of a citation that has nothing else
//
// NOTE below a citation is its footnote as it was typed. From other programs it is a remark.

#include <string>
#include <string_view>

#include "exchange/gedcom/tags.h"
#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "texts/exchange.h"

inline constexpr std::size_t GedRefNumLimit = 11;

// What the header of our own files names.
inline std::u16string Ged_OwnProducer() { return String_Load(Text::Program); }

// "Father left out of trees"
inline std::u16string Ged_LeftOutWords(bool father) {
    return Field_GetName(father ? IND_IN_TREES_REPORTS_1 : IND_IN_TREES_REPORTS_2, Caption::Name);
}

// "Preferred marriage"
inline std::u16string Ged_PreferredWords() { return Field_GetName(IND_PREF_MRG, Caption::Name); }

// For the person's second link of its kind "Preferred marriage: 2".
inline std::u16string Ged_LinkWords(std::u16string words, std::size_t link) {
    return link > 1 ? words + u": " + ToUtf16(std::to_string(link)) : words;
}

// "Quality: ", before the text.
inline std::u16string Ged_QualityWord() { return Ged_TagFactName(GedQUAY) + u": "; }
