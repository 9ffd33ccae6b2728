#pragma once

// Enters the family page, the pages of More About, and Edit > Edit Master Sources.
void Editors_Startup();
