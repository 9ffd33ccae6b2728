#pragma once
// The scrapbook of an individual or a marriage: its attachments in their order. Indexes count from 0; the
// user reads index + 1.

#include <vector>

#include "model/people/attachment_list.h"
#include "viewkit/app_state.h"

inline constexpr int ScrapFirstPosition = AttchFixedPositions + 1;  // of index 0, in the owner's list

RecordRef Scrap_GetOwner(const AppState& app);  // whose scrapbook the user asked for; number 0: nobody's
std::vector<RecordNo> Scrap_GetItems(const FamilyFile& file, RecordRef owner);
int Scrap_GetRoom(const FamilyFile& file, RecordRef owner);  // for so many more

// Puts them at the index, and what stood there behind them; one that stands there already stays. The first
// three of a scrapbook become the preferred pictures, where there are none.
void Scrap_InsertAt(FamilyFile& file, RecordRef owner, int index, const std::vector<RecordNo>& attachments);
// Cutting and pasting is how an item is moved: it stays in or out of the show and the print, and preferred
// for what nothing else has been chosen for meanwhile. Remember it when it is on the clipboard, before it is
// detached.
void Scrap_RememberCut(FamilyFile& file, RecordRef owner, RecordNo attachment);
void Scrap_FinishMove(FamilyFile& file, RecordRef owner, RecordNo pasted);
// By Opt::SortField and Opt::SortAscending. Equal ones keep their order.
void Scrap_Sort(FamilyFile& file, RecordRef owner, RecordNo style);
// Asks for the order first. True when the order of the scrapbook, or the setting, has changed.
bool Scrap_AskAndSort(FamilyFile& file, RecordRef owner, RecordNo style, Window window);
