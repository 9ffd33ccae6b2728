/*
 * Holds the entered reader and whether a session is open; CdDb_Open calls the reader when both are
 * there and the folder has a name, and else gives null.
 */
#include "cddb/cd_db.h"

namespace {
CdReader entered_reader;
bool session_open = false;
}  // namespace

void CdDb_SetReader(CdReader reader) { entered_reader = std::move(reader); }

std::unique_ptr<CdDb> CdDb_Open(const std::string& folder) {
    return session_open && entered_reader && !folder.empty() ? entered_reader(folder) : nullptr;
}

void CdDisc_StartEngine() { session_open = true; }
void CdDisc_StopEngine() { session_open = false; }
bool CdDb_IsSessionOpen() { return session_open; }
