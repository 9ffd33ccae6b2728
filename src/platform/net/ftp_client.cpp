/*
 * Reads connection files and uploads one file by FTP through NetTransfer. Both readers go through
 * ReadConnectionFile and pick one of its two fields. Xfer_Store cuts the texts of the target to
 * their first line, sets the options, and lets Run feed the file to curl while the progress
 * callback is asked between turns. The outcome is reduced to one of the XferResult values.
 */
#include "platform/net/ftp_client.h"

#include <memory>

#include "platform/base/files/scoped_files.h"
#include "platform/net/internal/transfer.h"

namespace {

// The length is given because the view would otherwise stop before the 0, which also ends a line
// here.
constexpr std::string_view kLineEnds{"\r\n\0", 3};

std::string FirstLine(const std::string& text) { return text.substr(0, text.find_first_of(kLineEnds)); }

// What stands before the colon, and what behind it.
std::optional<std::pair<std::string, std::string>> ReadConnectionFile(const std::string& path) {
    const ScopedFile file(path, FileRead);
    if (!file) return {};
    std::string text(512, '\0');
    // A failed read is negative and becomes an empty text, which has no colon and so gives
    // nothing.
    text.resize(
        static_cast<std::size_t>(std::max(0L, File_ReadBytes(file.handle(), text.data(), text.size()))));
    const std::size_t colon = text.find(':');
    if (colon == text.npos) return {};
    return std::pair{text.substr(0, colon), FirstLine(text.substr(colon + 1))};
}

std::string Escaped(const std::string& text) {
    const std::unique_ptr<char, decltype(&curl_free)> escaped(curl_easy_escape(nullptr, text.c_str(), 0),
                                                              curl_free);
    return escaped ? escaped.get() : "";
}

bool IsAboutConnecting(CURLcode result) {
    return result == CURLE_COULDNT_CONNECT || result == CURLE_URL_MALFORMAT ||
           result == CURLE_FTP_PORT_FAILED || result == CURLE_FTP_COULDNT_SET_TYPE ||
           result == CURLE_FTP_ACCEPT_TIMEOUT;
}

}  // namespace

std::optional<DottedAddress> Xfer_ReadServerAddress(const std::string& path) {
    const auto fields = ReadConnectionFile(path);
    return fields ? Net_ParseAddress(fields->first) : std::nullopt;
}

std::optional<std::string> Xfer_ReadRemoteName(const std::string& path) {
    const auto fields = ReadConnectionFile(path);
    return fields ? std::optional(fields->second) : std::nullopt;
}

XferResult Xfer_Store(const XferTarget& target, const std::string& path, const XferProgress& progress) {
    const ScopedFile file(path, FileRead);
    if (!file) return XferNoConnection;
    const std::int64_t size = File_Length(file.handle());

    // What followed a line's end would be a command of its own.
    const std::string server = Net_BuildAddress("ftp", Net_AddressText(target.server), target.port);
    // An empty server, from a port outside 1 to 65535, must stay empty: with the name added, curl
    // would take the name for a host.
    NetTransfer transfer(server.empty() ? server : server + Escaped(FirstLine(target.remote_name)), "ftp");
    transfer.Set(CURLOPT_USERNAME, FirstLine(target.user).c_str());
    transfer.Set(CURLOPT_PASSWORD, FirstLine(target.password).c_str());
    transfer.Set(CURLOPT_PROXY, "");
    transfer.Set(CURLOPT_USE_SSL, static_cast<long>(CURLUSESSL_TRY));
    transfer.Set(CURLOPT_FTPPORT, "-");
    transfer.Set(CURLOPT_FTP_USE_EPRT, 0L);
    // The whole path goes into the store command, with no change of directory before it.
    transfer.Set(CURLOPT_FTP_FILEMETHOD, static_cast<long>(CURLFTPMETHOD_NOCWD));
    transfer.Set(CURLOPT_UPLOAD, 1L);
    transfer.Set(CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(size));
    transfer.ReadFrom(file.handle());

    bool stopped = false;
    const CURLcode result = transfer.Run([&] {
        stopped = progress && !progress(transfer.Sent(), size);
        return !stopped;
    });
    // Asked first, since Run reports a stop as CURLE_OPERATION_TIMEDOUT, which would pass for a
    // failure below.
    if (stopped) return XferStopped;
    if (result != CURLE_OK)
        return IsAboutConnecting(result) || !transfer.Status() ? XferNoConnection : XferRefused;
    if (progress) progress(size, size);
    return XferStored;
}
