#pragma once
// Enters the scrapbook, the printed scrapbook and the slide show.

void Scrapbook_Startup();
