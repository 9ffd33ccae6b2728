#pragma once
// Programs that live in a browser write notes as they stand on a page: "<p>Born in a barn</p>".

#include <string>

// The text that the page would show, with its line breaks and the addresses of its links. Angle brackets that
// mark up nothing stay.
std::u16string Ged_WithoutMarkup(std::u16string text);
