#pragma once
// resources/styles/defaults.txt as it is read: for each permanent style its lists of values and who gets
// them.

#include <string>
#include <string_view>
#include <vector>

#include "storage/styles/style_keys.h"

struct StyleDefault {
    StyleKey key = 0;
    std::string value;  // as it is written there
};

struct StyleDefaults {
    int style = 0;  // number of the permanent style
    enum When { New, Always, Older, OlderExisting, Unmoved, BeforeOutline } when = New;
    int version = 0;  // for Older and OlderExisting: files of lower formats
    std::vector<StyleDefault> values;
};

// In the order of the file. A line that makes no sense raises ErrorNoResources: the program's files are
// damaged.
const std::vector<StyleDefaults>& StyleDefaults_Get();
