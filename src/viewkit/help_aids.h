#pragma once
// The two aids for beginners, and where the user has switched them off: tips that show while the mouse rests
// (bubble help), and cue cards, which tell what a view can do. Both are kept in the program's settings, for
// each area of the program.

#include <string>

// The one switch above both, for whoever sets the program up.
bool Bubble_IsOn();
// A tip of the help library, or nothing where the user wants none. Toolbars don't ask: their tips always
// show.
std::u16string Bubble_GetTip(int text);
// The same wherever it may be switched off: for screen readers, who have no picture on a button to go by.
std::u16string Bubble_ReadTip(int text);

void HelpTools_Init();
bool HelpTools_IsBubbleOn(int text);
bool HelpTools_IsCueOn(int card);  // false for a number that is no area's
void HelpTools_SetCueOn(int card, bool on);

// For all areas at once. The states are those of a check box.
enum class HelpAid { Bubbles, CueCards };
enum class HelpAidState { Off, On, Mixed };
HelpAidState HelpTools_GetState(HelpAid aid);
void HelpTools_SetAll(HelpAid aid, bool on);
