#include "platform/net/http.h"

#include <memory>

#include "platform/base/errors/error.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/progress.h"
#include "platform/net/internal/transfer.h"

namespace {

constexpr const char* kWebSchemes = "http,https";

struct Upload {
    const NetTransfer& transfer;
    std::int64_t length;

    bool IsWhole() const { return transfer.Sent() >= length; }
};

// The page that comes with an answer may be cut short or never end. Nobody waits for it.
std::size_t SkipPage(char*, std::size_t size, std::size_t count, void* upload) {
    return static_cast<const Upload*>(upload)->IsWhole() ? 0 : size * count;
}

HttpAnswer Ask(NetTransfer& transfer, const std::function<bool()>& go_on) {
    transfer.Set(CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_1_0));
    const CURLcode result = transfer.Run(go_on);
    return {transfer.FailureOf(result).error, transfer.Status()};
}

}  // namespace

HttpAnswer Http_Post(const std::string& address, const HttpBody& body) {
    const ScopedFile file(body.path, FileRead);
    if (!file || File_Seek(file.handle(), body.offset, 0) != body.offset) return {ErrorNetFailed};
    const std::int64_t length = File_Length(file.handle()) - body.offset;

    // A line without a value is one that curl would add by itself, and leaves out now.
    curl_slist* lines = nullptr;
    for (const std::string& line :
         {"Content-Type: " + body.content_type, std::string("Accept:"), std::string("Expect:")})
        lines = curl_slist_append(lines, line.c_str());
    const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> head(lines, curl_slist_free_all);

    NetTransfer transfer(address, kWebSchemes);
    transfer.Set(CURLOPT_POST, 1L);
    transfer.Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(length));
    transfer.Set(CURLOPT_HTTPHEADER, head.get());
    transfer.ReadFrom(file.handle());
    const Upload upload{transfer, length};
    transfer.Set(CURLOPT_WRITEFUNCTION, SkipPage);
    transfer.Set(CURLOPT_WRITEDATA, &upload);
    HttpAnswer answer;
    try {
        answer = Ask(transfer, [&] { return WaitBox(transfer.Sent(), length), true; });
    } catch (const ProgramError&) {
        if (!upload.IsWhole()) throw;
        answer = {ErrorNetNoAnswer, transfer.Status()};
    }
    if (answer.status / 100 == 2 && upload.IsWhole()) answer.error = NetOk;
    // Below 200 the server has only begun to answer. The other two come from who passes it on, and heard
    // nothing.
    constexpr int first_outcome = 200, bad_gateway = 502, gateway_timeout = 504;
    answer.unanswered = upload.IsWhole() && (answer.status < first_outcome || answer.status == bad_gateway ||
                                             answer.status == gateway_timeout);
    return answer;
}

HttpAnswer Http_Get(const std::string& address, int most_seconds) {
    NetTransfer transfer(address, kWebSchemes);
    transfer.Set(CURLOPT_TIMEOUT, static_cast<long>(most_seconds));
    return Ask(transfer, {});
}
