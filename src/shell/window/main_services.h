#pragma once
// Fills in what the folders below need of the main window (viewkit/view/view_services.h,
// model/people/deletion.h).

void Main_StartServices();
