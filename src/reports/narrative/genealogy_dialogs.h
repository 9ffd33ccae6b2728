#pragma once

// Enters the three genealogy reports, with their dialogs for format and options.
void GenealogyReports_Enter();
