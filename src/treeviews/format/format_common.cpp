/*
 * Turns the choices made in a format dialog into words and passes them to Telemetry under the
 * caller's group.
 */
#include "treeviews/format/format_common.h"

#include "platform/base/system.h"

void ViewFmt_RecordCheck(std::string_view group, std::string_view name, const OptionDialog& dialog,
                         int control) {
    Telemetry(group, name, dialog.IsOn(control) ? "On" : "Off");
}

void ViewFmt_RecordChoice(std::string_view group, std::string_view name, std::int64_t value,
                          std::initializer_list<std::string_view> names) {
    // With three names, the values 0 to 2 find one; -1 and 3 give "(N/A)" instead of reading
    // outside the list.
    Telemetry(group, name, value >= 0 && value < std::ssize(names) ? names.begin()[value] : "(N/A)");
}
