#pragma once
// Enters the views, commands and services of the books.

void Books_Startup();
