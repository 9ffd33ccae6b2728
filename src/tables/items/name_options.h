#pragma once
// The two controls with which every dialog chooses a name's format: a list, and a check box for capitals.

#include "viewkit/dialogs/option_dialog.h"

struct NameFormatControls {
    int list;
    int capitals;

    // Adds their rows to a form. `count` of NameChoices are offered.
    void AddTo(std::vector<Option>& options, std::uint32_t format, int count) const;
    // Nothing while no format is selected: the stored one is none of the list.
    std::optional<int> Chosen(const OptionDialog& dialog) const;
};
