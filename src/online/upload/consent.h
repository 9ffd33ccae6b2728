#pragma once
// What the last dialog before an upload says: where it goes, what it is, and whether the living are in it.

#include <cstdint>
#include <string>

#include "platform/ui/windows/window.h"
#include "texts/online.h"

// Each is the number of its words.
enum class Sent {
    FamilyFile = Text::SendsFamilyFile,
    People = Text::SendsPeople,  // as a GEDCOM file
    HomePage = Text::SendsHomePage,
    Chart = Text::SendsChart,
    Report = Text::SendsReport,
    Picture = Text::SendsPicture,
};

// `people` counts for Sent::People and Sent::HomePage.
std::u16string Consent_Text(Sent what, bool living_hidden, std::uint32_t people = 0);
// A dialog that says this and nothing else; `label` names its template. True: he agrees.
bool Consent_Ask(Window owner, int label, const std::u16string& text);

inline constexpr int ConsentControl = 900;  // in every dialog that holds such a text
