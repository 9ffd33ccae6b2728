#pragma once

// Enters the bibliography and the documented events report, with their option dialogs.
void SourceReports_Enter();
