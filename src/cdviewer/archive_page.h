#pragma once
// The view for archive discs. The program can't read their pages (cddb/cd_db.h), so it only names the disc
// that is in the drive.

void CdView_Startup();
void CdView_Stop();
