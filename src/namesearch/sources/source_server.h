#pragma once
// What the server of the name search is asked about sources (docs/name-search-report.md). An answer that
// makes no sense raises ErrorDamagedBuffer, a connection that fails what NetClient raises.

#include "namesearch/report/report_file.h"
#include "platform/net/net_client.h"

// For NsReport::Merge. Sources that `known` has are asked for only when the list is newer than all it has
// seen.
NsReport NsServer_FetchSources(NetClient& server, const NsReport& known);
// For the keys that have no texts yet.
void NsServer_FetchKeyTexts(NetClient& server, NsReport& report);

// Both, with the server of the settings, for the file's report or a new one. After an error the file is as it
// was.
// -> how many sources are new.
int NsServer_UpdateSources(FamilyFile& file);
