#pragma once
// Folders that the desktop gives its user; application.h has the one for documents.

#include <string>

std::string Desktop_PicturesFolder();  // with a slash at the end; the documents' when there is none
