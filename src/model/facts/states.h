#pragma once

#include <span>
#include <string>

// In capitals. Without a name: territories and provinces that only addresses name, by their letters.
struct State {
    std::u16string letters, name;
};
// Those of resources/data/states.tsv.
std::span<const State> States();
