#pragma once
// An upload as a whole HTTP request in a file. docs/online.md tells its bytes.

#include <optional>
#include <string>

#include "platform/net/http.h"

struct UploadForm {
    std::string cgi_path;
    std::string unique_id, version, file_type;
    std::optional<std::string> title, description;  // UTF-8
    std::string path;                               // of the file to send; only its name is told
};

// -> where the body stands in `request_path`. Nothing when the one file can't be read or the other not
// written. Moves the progress box.
std::optional<HttpBody> Upload_WriteRequest(const UploadForm& form, const std::string& request_path);
