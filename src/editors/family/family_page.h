#pragma once
// The family page: one couple and their children, typed in field by field. View kind 2.
//
// A field is stored when it loses the focus. Undo takes back what was typed in the field left last, or the
// people and facts that came and went with the last step.

void FamPage_Startup();  // Editors_Startup calls it
