#pragma once

#include "exchange/gedcom/export/export.h"

// Stores under which tag the destination gets each standard field. Earlier versions of the program export by
// this map; this one goes by the facts' names.
void GedExp_WriteDefaultFieldMap(FamilyFile& file, RecordNo style, GedDestination destination);
