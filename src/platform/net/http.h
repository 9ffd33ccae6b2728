#pragma once
// Requests to a web server, over http or https. They show nothing, and raise only ErrorCancelled: the user
// has stopped before all was sent.

#include <cstdint>
#include <string>

#include "platform/net/net_errors.h"

struct HttpAnswer {
    NetError error = NetOk;
    int status = 0;           // the server's; 0 when it gave none
    bool unanswered = false;  // it may have got all that was sent, and nobody knows what became of that

    bool accepted() const { return error == NetOk && status / 100 == 2; }
};

// A body that stands ready in a file, from `offset` to its end.
struct HttpBody {
    std::string content_type;
    std::string path;
    std::int64_t offset = 0;
};

// As HTTP/1.0, with no lines in the head but Host, Content-Type and Content-Length. Moves the progress box.
HttpAnswer Http_Post(const std::string& address, const HttpBody& body);
// The page itself is thrown away.
HttpAnswer Http_Get(const std::string& address, int most_seconds);
