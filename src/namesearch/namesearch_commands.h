#pragma once
// Enters the journal, the report, the Kinseeker Center and their commands; fills in what the family page and
// Individuals to Include ask of the name search.

void NameSearch_Startup();
