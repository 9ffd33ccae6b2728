#include "shell/file_commands.h"

#include "shell/file_chooser_dialog.h"

void Main_ChooseFamilyFile(const CommandCall& call) { Main_ChooseFile(call.main, static_cast<FilePurpose>(call.argument)); }
