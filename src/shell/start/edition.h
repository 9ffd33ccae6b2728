#pragma once
// What differs between the editions of the program (Vkw_Edition), as far as the main window goes.

#include <string>
#include <vector>

struct EditionTraits {
    std::string menu;
    std::string extension;    // of family files, without dot
    std::string picture;      // of the splash, and while no file is open
    std::vector<int> splash;  // texts below it
    bool is_viewer = false;   // made for archive discs: begins with the disc, beside a family file of its own
    bool few_preferences = false;  // none for the LDS layout, and of the name search only Soundex
    bool custom_toolbar = true;    // the user may choose the buttons
};
EditionTraits Edition_Traits();

// The commands that this copy of the program doesn't offer at all. Whoever builds it for a market sets the
// switches among its texts.
std::vector<int> Edition_LeftOutCommands();
