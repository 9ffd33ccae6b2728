#pragma once
// What some commands of the View menu have to do before their view is shown. False: it isn't.

#include "shell/commands/commands.h"

bool Main_PrepareScrapbook(const CommandCall& call);
bool Main_PrepareBooks(const CommandCall& call);

// The pages where people are typed in have no pictures: those go into the scrapbook, which opens for them.
void Main_InsertPicture(const CommandCall& call);
void Main_ExportReport(const CommandCall& call);  // as a text file
