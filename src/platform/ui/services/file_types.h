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
// Can nothing in it run when it is opened, neither by its name nor by its content?
bool FileType_IsHarmless(const std::string& name, std::string_view first_bytes);
