/*
 * Puts together the file kinds of the running edition and hands them to the desktop in a single
 * call.
 */
#include "shell/start/file_kinds.h"

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/windows/application.h"

void AppReg_Setup() {
    if (!Ui_IsOnDesktop()) return;
    std::vector<DesktopFileKind> kinds = {{"vkw", "VKW Family File"},
                                          {"fbk", "VKW Backup File"},
                                          {"fbc", "VKW Compact Backup File"},
                                          {"vkn", "VKN Family File"}};
    // Replaces the list instead of adding to it, so this edition claims neither vkw nor fbc. The
    // GEDCOM kinds are added afterwards and so belong to either list.
    if (Vkw_Edition() == EditionSleuth) kinds = {{"vkx", "VKX Family File"}, {"fbk", "VKX Backup File"}};
    // Desktops know GEDCOM already: older ones by the first name, newer ones by the second.
    for (const char* type : {"application/x-gedcom", "text/vnd.familysearch.gedcom"})
        kinds.push_back({"ged", "GEDCOM File", type});
    Desktop_SetFileKinds(kinds);
}
