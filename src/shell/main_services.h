#pragma once
// Fills in what the folders below need of the main window (viewkit/view_services.h, model/deletion.h).

void Main_StartServices();
