#pragma once
// Spelling, by the system's Hunspell dictionaries and the words that the user added.

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/controls/controls.h"

// ---- at start-up, in this order; nothing is read before the first check ----

void SpellEng_SetIniFile(const std::string& path);  // the user's own words lie beside it, in words.txt
void SpellEng_Initialize();                         // forgets what was read
// The user's registry key with the lexicons and the numbers below; each is on when it isn't 0.
void SpellEng_SetRegTreeName(const std::string& key);
inline constexpr char SpellIgnoreAllCaps[] = "IgnoreAllCapsWords";
inline constexpr char SpellIgnoreDigits[] = "IgnoreMixedDigits";

// With commas between them: names of dictionaries ("en_US"), paths of dictionaries without their extension,
// and paths of files with one word a line. Without a dictionary among them the desktop's language is taken,
// else American English.
void SpellEng_SetMainLexFiles(const std::string& list);
std::string SpellEng_GetMainLexFiles();
// Words that are right beside the lexicons', until the next call. They are kept in memory only.
void SpellEng_SetKnownNames(const std::vector<std::u16string>& names);

// ---- words ----

bool SpellEng_HasDictionary();
// The first word from that place on which no lexicon knows. Numbers and addresses of the web aren't words.
// None without a dictionary.
std::optional<TextRange> SpellEng_CheckBlock(std::u16string_view text, int from = 0);
std::vector<std::u16string> SpellEng_Suggest(std::u16string_view word);  // the best one first
void SpellEng_AddWord(std::u16string_view word);                         // raises what SafeFile raises
