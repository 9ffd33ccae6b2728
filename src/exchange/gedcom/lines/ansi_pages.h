#pragma once
// Windows has a page of letters for each part of the world. Files that say "ANSI" mean one of them.

#include <string>
#include <string_view>

inline constexpr std::string_view GedWesternPage = "windows-1252";  // what GedCharset::Ansi reads

// "windows-1250" for Polish; empty for a language that is written everywhere, or for none.
std::string Ged_PageOfLanguage(std::u16string_view language);
// The page in which most different words have only letters of one language; of two, the western one.
std::string Ged_LikelyPage(std::string_view bytes);
// Many files say ANSEL, or nothing, and are written in Windows' letters. Words of ANSEL can be that, but for
// a few that the end of a line has cut.
bool Ged_LooksLikeAnsel(std::string_view bytes);
