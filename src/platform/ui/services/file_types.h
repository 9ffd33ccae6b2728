#pragma once
// What the desktop knows about kinds of files.

#include <string>
#include <string_view>

struct FileType {
    std::string media_type;      // "application/pdf"
    std::u16string description;  // "PDF document"
};
// By its name and, where that doesn't tell, by how it begins.
FileType FileType_Of(const std::string& name, std::string_view first_bytes);
// Would opening it run it? Programs, scripts, launchers and installers, by name or by content.
bool FileType_IsProgram(const std::string& name, std::string_view first_bytes);
