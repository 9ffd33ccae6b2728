#pragma once
// Enters what this folder does for the family file and for the views.

void Obj_Startup();
