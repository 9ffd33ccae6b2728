#pragma once
// Exchange files may write a date in the calendar of its record. Family files know two: the Julian one until
// a country gave it up, and the Gregorian one since.

#include <string>

// The same days as a family file writes them: "@#DFRENCH R@ 3 VEND 4" -> "25 SEP 1795", and a month or a year
// of such a calendar as the days from its first to its last. Julian days up to the year `cutoff` only lose
// the calendar's name. What isn't understood stays as it is.
std::u16string Ged_InOurCalendars(const std::u16string& date, int cutoff);
