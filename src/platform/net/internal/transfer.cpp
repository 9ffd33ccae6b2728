/*
 * Drives a curl transfer from a loop of its own, so that the progress box can stop it between two
 * turns, and translates what went wrong into a NetFailure. The constructor sets the limits and the
 * allowed schemes, callers add their options and perhaps ReadFrom, and Run then works until curl
 * reports the end. Sent, Status and FailureOf read from the same easy handle, so they are asked
 * while the NetTransfer lives. Net_BuildAddress and Net_Idle need no transfer.
 */
#include "platform/net/internal/transfer.h"

#include <poll.h>

#include <algorithm>
#include <cerrno>
#include <memory>
#include <span>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/progress.h"

namespace {

constexpr int kTurnMilliseconds = 50;
constexpr long kConnectSeconds = 30;
constexpr long kSilentSeconds = 120;  // a server may think for a while about what it was sent

struct FailureRow {
    std::initializer_list<int> codes;
    NetFailure failure;
};

// The system's error says more than curl's code: CURLE_COULDNT_CONNECT with ETIMEDOUT becomes
// ErrorNetNoAnswer, which may be retried, and with ECONNREFUSED it stays ErrorNetRefused.
const FailureRow kBySystemError[] = {
    {{EADDRNOTAVAIL, ETIMEDOUT}, {ErrorNetNoAnswer, true}},
    {{EINPROGRESS, EALREADY}, {ErrorNetFailed, true}},
    {{ENETDOWN, ENETUNREACH, ENETRESET, EHOSTUNREACH}, {ErrorNetDown, true}},
    {{ECONNABORTED, ECONNRESET, ECONNREFUSED, EPIPE}, {ErrorNetRefused, false}},
    {{ENOBUFS, EMFILE, ENFILE}, {ErrorNetNoRoom, true}},
    {{EHOSTDOWN}, {ErrorNetNoHost, true}},
};

const FailureRow kByCurlCode[] = {
    {{CURLE_OK}, {NetOk, false}},
    {{CURLE_AGAIN, CURLE_OPERATION_TIMEDOUT}, {ErrorNetNoAnswer, true}},
    {{CURLE_GOT_NOTHING}, {ErrorNetNoAnswer, false}},
    {{CURLE_OUT_OF_MEMORY}, {ErrorNetNoRoom, true}},
    {{CURLE_COULDNT_CONNECT, CURLE_SEND_ERROR, CURLE_RECV_ERROR, CURLE_WEIRD_SERVER_REPLY,
      CURLE_PARTIAL_FILE},
     {ErrorNetRefused, false}},
    {{CURLE_COULDNT_RESOLVE_HOST, CURLE_COULDNT_RESOLVE_PROXY}, {ErrorNetNoHost, true}},
    {{CURLE_URL_MALFORMAT}, {ErrorNetNoHost, false}},
    {{CURLE_FAILED_INIT}, {ErrorNetNotReady, true}},
    {{CURLE_UNSUPPORTED_PROTOCOL, CURLE_NOT_BUILT_IN}, {ErrorNetUnsupported, false}},
    {{CURLE_PEER_FAILED_VERIFICATION, CURLE_SSL_CONNECT_ERROR, CURLE_SSL_CACERT_BADFILE},
     {ErrorNetNotTrusted, true}},
};

const NetFailure* Find(std::span<const FailureRow> rows, int code) {
    for (const FailureRow& row : rows)
        if (std::ranges::count(row.codes, code)) return &row.failure;
    return nullptr;
}

std::size_t Discard(char*, std::size_t size, std::size_t count, void*) { return size * count; }

std::size_t ReadFile(char* buffer, std::size_t size, std::size_t count, void* handle) {
    const long read = File_ReadBytes(*static_cast<int*>(handle), buffer, size * count);
    // 0 at the end of the file tells curl that there is no more to send. A failed read must not
    // look like that, so it aborts.
    return read < 0 ? CURL_READFUNC_ABORT : static_cast<std::size_t>(read);
}

}  // namespace

NetTransfer::NetTransfer(const std::string& address, const char* schemes) {
    static const bool ready = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    if (ready) easy_ = curl_easy_init();
    if (easy_) multi_ = curl_multi_init();
    // Covers all three failures above, as multi_ is null after each. The destructor doesn't run
    // for a constructor that raises, so easy_ is freed here; curl accepts a null.
    if (!multi_) {
        curl_easy_cleanup(easy_);
        Error(ErrorNetNotReady);
    }
    Set(CURLOPT_URL, address.c_str());
#if CURL_AT_LEAST_VERSION(7, 85, 0)
    Set(CURLOPT_PROTOCOLS_STR, schemes);
#else
    Set(CURLOPT_PROTOCOLS, *schemes == 'f' ? CURLPROTO_FTP : CURLPROTO_HTTP | CURLPROTO_HTTPS);
#endif
#if CURL_AT_LEAST_VERSION(7, 87, 0)
    Set(CURLOPT_QUICK_EXIT, 1L);  // Stop doesn't wait for a name server
#endif
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_CONNECTTIMEOUT, kConnectSeconds);
    // Less than 1 byte a second for 120 seconds ends the transfer with CURLE_OPERATION_TIMEDOUT.
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, kSilentSeconds);
    Set(CURLOPT_WRITEFUNCTION, Discard);
}

NetTransfer::~NetTransfer() {
    curl_multi_remove_handle(multi_, easy_);
    curl_easy_cleanup(easy_);
    curl_multi_cleanup(multi_);
}

void NetTransfer::ReadFrom(int handle) {
    file_ = handle;
    Set(CURLOPT_READFUNCTION, ReadFile);
    // curl keeps this pointer for the transfer. It points into the object, which can't be copied
    // and so stays where it is.
    Set(CURLOPT_READDATA, &file_);
}

// Nothing is raised inside curl: the progress box has its turn between two of curl's.
CURLcode NetTransfer::Run(const std::function<bool()>& go_on) {
    // The handle stays in multi_ after the return, and the destructor takes it out. NetClient goes
    // on using the connection in between.
    curl_multi_add_handle(multi_, easy_);
    for (;;) {
        int running = 0, waiting = 0;
        if (curl_multi_perform(multi_, &running) != CURLM_OK) return CURLE_FAILED_INIT;
        if (const CURLMsg* end = curl_multi_info_read(multi_, &waiting)) return end->data.result;
        if (go_on && !go_on()) return CURLE_OPERATION_TIMEDOUT;
        WaitBox_CheckAbort();
        curl_multi_poll(multi_, nullptr, 0, kTurnMilliseconds, nullptr);
    }
}

void NetTransfer::WaitFor(short events) {
    WaitBox_CheckAbort();
    // Once Run is over curl no longer watches a bare connection, so its socket is passed in by
    // hand.
    curl_waitfd connection{CURL_SOCKET_BAD, events, 0};
    curl_easy_getinfo(easy_, CURLINFO_ACTIVESOCKET, &connection.fd);
    curl_multi_poll(multi_, &connection, 1, kTurnMilliseconds, nullptr);
}

std::int64_t NetTransfer::Sent() const {
    curl_off_t sent = 0;
    curl_easy_getinfo(easy_, CURLINFO_SIZE_UPLOAD_T, &sent);
    return sent;
}

int NetTransfer::Status() const {
    long status = 0;
    curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

NetFailure NetTransfer::FailureOf(CURLcode result) const {
    const NetFailure* failure = Find(kByCurlCode, result);
    if (!failure) return {ErrorNetFailed, false};
    long reason = 0, port = 0;
    // Of an address that can't be used nobody was asked. A server that was speaks something else.
    curl_easy_getinfo(easy_, CURLINFO_PRIMARY_PORT, &port);
    if (failure->error == ErrorNetUnsupported && port > 0) return {ErrorNetRefused, false};
    // Why a connection broke only the system knows.
    if (failure->error == ErrorNetRefused) curl_easy_getinfo(easy_, CURLINFO_OS_ERRNO, &reason);
    // Unless the failure was ErrorNetRefused, reason is still 0, which has no row, and curl's own
    // code decides.
    const NetFailure* exact = Find(kBySystemError, static_cast<int>(reason));
    return exact ? *exact : *failure;
}

std::string Net_BuildAddress(const char* scheme, const std::string& host, int port) {
    // Bytes from 128 up let names in UTF-8 through. A colon, slash or @ is turned down, so a name
    // can't bring a port, path or user of its own.
    const auto is_of_host = [](unsigned char c) {
        return std::isalnum(c) || c >= 128 || c == '.' || c == '-' || c == '_';
    };
    if (host.empty() || !std::ranges::all_of(host, is_of_host) || port < 1 || port > 0xFFFF) return {};
    return std::string(scheme) + "://" + host + ':' + std::to_string(port) + '/';
}

void Net_Idle() {
    WaitBox_CheckAbort();
    poll(nullptr, 0, kTurnMilliseconds);
}
