#pragma once
// The Picture menu of charts and reports: More About, putting pictures on a tree, their captions.

void Pic_EnterViewDialogs();
