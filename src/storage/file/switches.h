#pragma once
// What the ini file and the edition say about how the storage works.

#include <string_view>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "texts/labels.h"

inline std::string Db_IniSection() { return std::string(Label(Name::ProgramSection)); }
inline bool Db_IsSwitchedOn(std::string_view key, bool usual = false) {
    return Ini_GetBool(Db_IniSection(), key, usual);
}

// The batch processor works through many files with nobody watching.
inline bool Db_RunsAsBatch() {
    constexpr int batch_processor = 4097;
    return Vkw_Edition() == batch_processor;
}
