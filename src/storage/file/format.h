#pragma once
// What tells a family file from other containers.

#include <string_view>

#include "platform/base/container/compound_file.h"

// The container's class. One whose class was never set may be a family file too.
inline ClassId FamilyFileClass() { return CLSIDFromString("{00025700-0000-0000-C000-000000000046}"); }

// The line that every family file carries in its header. A file with another one isn't ours. Only its digits
// may ever change.
inline constexpr std::u16string_view FormatNotice =
    u"Vinekeep family file (format 33). Anyone may read it: see docs/family-file.md.";
static_assert(FormatNotice.size() == 78);
