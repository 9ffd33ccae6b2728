#pragma once
// Letters, case and folding of name texts, as all name rules and search keys see them. The rules are older
// than Unicode: they know the characters below 256. Letters above are kept and change only their case.

#include <cstddef>
#include <string>
#include <string_view>

bool Match_IsLetter(char16_t c);
bool Match_IsUpperLetter(char16_t c);
bool Match_IsLowerLetter(char16_t c);
bool Match_IsDigit(char16_t c);
char16_t Match_Upper(char16_t c);
char16_t Match_Lower(char16_t c);

// How accented letters become plain ones. Keys that were stored under word lists before version 5 need the
// old table with its oddities.
enum class FoldTable { Old, Current };
// The plain letter; 0 for the two that become A and E.
char16_t Match_FoldLetter(FoldTable table, char16_t c);
char16_t Match_FoldChar(char16_t c);  // the plain letter in upper case; A for those two

// Upper case, accents folded, runs of blanks one blank; what is neither letter, "?" nor the separator 31 is
// dropped unless it stands in `extra`.
std::u16string Match_FoldText(FoldTable table, std::u16string_view text, std::u16string_view extra = {});
// -1, 0, 1, without regard to case and accents; the longer of two texts that begin alike comes last.
int Match_CompareFolded(std::u16string_view a, std::u16string_view b);
// The same for names: only letters and blanks count, and no blank behind a particle ("Van Buren",
// "Vanburen").
int Match_CompareNames(FoldTable table, std::u16string_view a, std::u16string_view b);
std::u16string Match_SwapCase(std::u16string text);

// "van", "Mc", "de" ...: the text up to its first character that is no letter from A to Z.
bool Match_IsParticle(std::u16string_view text);
bool Match_IsAllUpper(std::u16string_view text);
bool Match_IsAllLower(std::u16string_view text);
// The same for the first word only, up to a blank, apostrophe or hyphen, whatever else stands in it.
bool Match_WordHasNoLower(std::u16string_view text);
bool Match_WordHasNoUpper(std::u16string_view text);

// Does the text begin with a word of I, V and X alone, or with none at all?
bool Match_IsRomanNumeral(std::u16string_view text);
// The last word made of I, V and X alone ("III" of "John Henry III"); npos when there is none.
std::size_t Match_FindRomanSuffix(std::u16string_view text);

// Tabs become blanks, runs of blanks one blank; none at the ends.
std::u16string Match_NormalizeBlanks(std::u16string_view text);
