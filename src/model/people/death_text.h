#pragma once
// What people type for the date or place of a death or burial when there was none. A date decides alone: ask
// here only where there is none. The words stand in resources/data/living_words.txt.

#include <string_view>

// It tells of no death: "Living", "still at home, alive", "n/a", "Confidential", or nothing at all.
bool Life_DeniesDeath(std::u16string_view text);
// It says that somebody lives.
bool Life_SaysAlive(std::u16string_view text);
bool Life_SaysRelativeLives(std::u16string_view text);  // "Widow still living"
bool Life_SaysDead(std::u16string_view text);           // "during the war", in place of a date
// "Plot 7, reserved": a date beside it is that of the purchase.
bool Life_IsGraveWaiting(std::u16string_view text);
