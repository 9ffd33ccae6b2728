/*
 * Enters the map view first, then gives three of its commands their dialogs, each registered with
 * PermMap.
 */
#include "maps/maps_startup.h"

#include "maps/map_dialogs.h"
#include "storage/styles/style.h"
#include "viewkit/view/view_services.h"

void Maps_Startup() {
    MapView_Enter();
    View_SetDialog(CommandOptions, {PermMap}, MapOptions_Run);
    View_SetDialog(CommandFormat, {PermMap}, MapFormat_Run);
    View_SetDialog(CommandMaximumWidths, {PermMap}, MapArea_Run);
}
