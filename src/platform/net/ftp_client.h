#pragma once
// Stores a file on an FTP server: binary, in active mode, encrypted when the server offers it.

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "platform/net/dotted_address.h"

// A connection file is "address:remote name" in its first 512 bytes. The name ends with its line. Nothing
// when the file can't be read or isn't of that form.
std::optional<DottedAddress> Xfer_ReadServerAddress(const std::string& path);
std::optional<std::string> Xfer_ReadRemoteName(const std::string& path);

struct XferTarget {
    DottedAddress server{};
    int port = 21;
    std::string user, password;  // neither is kept or logged
    std::string remote_name;
};

enum XferResult {
    XferStored = 0,
    XferNoConnection = 4,  // for the commands or for the data; or the file can't be read
    XferStopped = 5,
    XferRefused = 10,  // the server said no, or nothing
};

// Told the bytes sent so far and the size of the file, many times a second. False stops.
using XferProgress = std::function<bool(std::int64_t done, std::int64_t total)>;

// Connects, logs in, stores and leaves.
XferResult Xfer_Store(const XferTarget& target, const std::string& path, const XferProgress& progress = {});
