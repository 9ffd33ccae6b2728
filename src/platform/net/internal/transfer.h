#pragma once
// One connection of curl's, and the one loop that waits for it.

#include <curl/curl.h>

#include <cstdint>
#include <functional>
#include <string>

#include "platform/net/net_errors.h"

struct NetFailure {
    NetError error = NetOk;
    bool may_retry = false;  // trying again may help
};

class NetTransfer {
  public:
    // Only `schemes` ("http,https") are spoken, whatever the address says.
    NetTransfer(const std::string& address, const char* schemes);
    ~NetTransfer();
    NetTransfer(const NetTransfer&) = delete;
    NetTransfer& operator=(const NetTransfer&) = delete;

    template <typename Value>
    void Set(CURLoption option, Value value) {
        curl_easy_setopt(easy_, option, value);
    }
    // What is sent: an open file, from where it stands.
    void ReadFrom(int handle);
    CURL* easy() const { return easy_; }

    // Until it is done. `go_on` is asked at each turn; its false ends the transfer as timed out.
    CURLcode Run(const std::function<bool()>& go_on = {});
    // One turn, or less when the bare connection is ready for `events` (CURL_WAIT_POLLIN, CURL_WAIT_POLLOUT).
    void WaitFor(short events);

    std::int64_t Sent() const;
    int Status() const;  // of the server's last answer; 0 before the first
    NetFailure FailureOf(CURLcode result) const;

  private:
    CURL* easy_ = nullptr;
    CURLM* multi_ = nullptr;
    int file_ = -1;
};

// "scheme://host:port/", in which the host can be nothing but a host. Empty when it is none.
std::string Net_BuildAddress(const char* scheme, const std::string& host, int port);
// One turn of doing nothing.
void Net_Idle();
