#pragma once
// The views of a book's index and table of contents, and the index's options.

void BookIndexView_Enter();
