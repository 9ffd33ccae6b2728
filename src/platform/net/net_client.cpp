/*
 * Moves bytes over a bare TCP connection that curl opens and NetTransfer holds. Connect tries
 * until it has one; Send writes to it directly, while reading goes through buffer_, where
 * consumed_ marks how far the bytes have been used. ReadExact, and with it ReadNumber and
 * ReadMessage, takes a known count; Parse, and with it ReadString, lets a function decide how much
 * belongs together. Failures of an open connection meet in ReportError, and a Retry by the user
 * starts the time of grace anew.
 */
#include "platform/net/net_client.h"

#include <algorithm>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/net/dotted_address.h"
#include "platform/net/internal/transfer.h"
#include "texts/platform.h"

namespace {

constexpr const char* kSection = "QNS";
constexpr int kDefaultPort = 80;
constexpr int kMostRedirects = 3;

constexpr std::size_t kChunk = 4096;
constexpr std::size_t kSmallChunk = 512;  // while nobody knows how many bytes belong together
constexpr std::size_t kMostConsumed = 2048;

// Seconds
constexpr int kPatientPause = 2;
constexpr int kLookupPatience = 10, kLongLookupPatience = 120;
constexpr int kOneAttempt = 30, kConnectGrace = 90;
constexpr int kTransferGrace = 60;

// How long it is tried before the user hears of it.
int GraceOf(NetFailure failure, bool patient) {
    // With 0 seconds HasPassed is true at once, so Connect shows such a failure without trying
    // again.
    if (!failure.may_retry) return 0;
    if (failure.error == ErrorNetNoHost) return patient ? kLongLookupPatience : kLookupPatience;
    return kConnectGrace;
}

}  // namespace

std::string Net_SearchServer() {
    return ToUtf8(Ini_GetString(kSection, "ServerName", String_Load(Text::DefaultServer)));
}

NetClient::NetClient(std::function<Time()> clock) : clock_(std::move(clock)) {}
NetClient::~NetClient() = default;

bool NetClient::HasPassed(Time since, int seconds) const {
    return clock_() - since >= std::chrono::seconds(seconds);
}

void NetClient::Pause(int seconds) const {
    // The loop ends by clock_, not by the time slept, so a clock given to the constructor has to
    // move on by itself.
    for (const Time since = clock_(); !HasPassed(since, seconds);) Net_Idle();
}

void NetClient::Open(bool patient) {
    sent_ = 0;
    redirects_ = 0;
    if (patient) Pause(kPatientPause);
    Connect(Net_SearchServer(), Ini_GetInt(kSection, "ServerPort", kDefaultPort), patient);
}

void NetClient::Connect(const std::string& name_or_address, int port, bool patient) {
    Close();
    const std::optional<DottedAddress> dotted = Net_ParseAddress(name_or_address);
    // The scheme only satisfies curl, which sends nothing of its own on a bare connection.
    const std::string address =
        Net_BuildAddress("http", dotted ? Net_AddressText(*dotted) : name_or_address, port);
    if (address.empty()) Error(ErrorNetNoHost);

    for (Time since = clock_();;) {
        auto attempt = std::make_unique<NetTransfer>(address, "http");
        attempt->Set(CURLOPT_CONNECT_ONLY, 1L);
        attempt->Set(CURLOPT_PROXY, "");
        const Time began = clock_();
        const CURLcode result = attempt->Run([&] { return !HasPassed(began, kOneAttempt); });
        if (result == CURLE_OK) {
            connection_ = std::move(attempt);
            return;
        }
        const NetFailure failure = attempt->FailureOf(result);
        // Attempts of 30 seconds that time out reach the grace of 90 with the third. Error comes
        // back when the user chooses Retry, and the grace begins again.
        if (HasPassed(since, GraceOf(failure, patient))) {
            Error(failure.error, failure.may_retry);
            since = clock_();
        } else if (result != CURLE_OPERATION_TIMEDOUT) {
            // A quick failure waits a second before the next attempt; one that timed out has
            // waited enough.
            Pause(1);
        }
    }
}

void NetClient::Redirect() {
    if (++redirects_ > kMostRedirects) Error(ErrorNetRefused);
    // On the wire stand four bytes of address, two of port and eight of ticket. All are read
    // before Connect, which drops the buffer along with the old connection.
    DottedAddress server;
    ReadExact(server);
    const int port = static_cast<int>(ReadNumber(2));
    std::array<std::uint8_t, 8> ticket;
    ReadExact(ticket);
    Connect(Net_AddressText(server), port);
    Send(ticket);
}

void NetClient::Close() {
    connection_.reset();
    buffer_.Free();
    consumed_ = 0;
}

NetTransfer& NetClient::Connection() {
    if (!connection_) Error(ErrorNetFailed);
    return *connection_;
}

// Returns when the step is to be tried again. `since` is when it last made progress.
void NetClient::ReportError(int result, Time& since, short awaited) {
    const NetFailure failure = Connection().FailureOf(static_cast<CURLcode>(result));
    // CURLE_AGAIN waits for the socket itself; other failures just let a turn go by.
    if (failure.may_retry && !HasPassed(since, kTransferGrace))
        return result == CURLE_AGAIN ? Connection().WaitFor(awaited) : Net_Idle();
    Error(failure.error, failure.may_retry);
    since = clock_();
}

std::size_t NetClient::Send(ByteBuf::Span bytes, bool blocking) {
    std::size_t done = 0;
    for (Time since = clock_(); done < bytes.size();) {
        std::size_t sent = 0;
        const CURLcode result = curl_easy_send(Connection().easy(), bytes.data() + done,
                                               std::min(bytes.size() - done, kChunk), &sent);
        if (result == CURLE_AGAIN && !blocking) break;
        if (result != CURLE_OK) {
            ReportError(result, since, CURL_WAIT_POLLOUT);
            continue;
        }
        done += sent;
        sent_ += sent;
        // Progress restarts the 60 seconds, so they measure silence and not the length of the
        // whole send.
        since = clock_();
        if (!blocking) break;
        WaitBox_CheckAbort();
    }
    return done;
}

std::size_t NetClient::SendBuf(ByteBuf& bytes, bool blocking) {
    const std::size_t sent = Send(std::as_const(bytes).At(0), blocking);
    bytes.Erase(0, sent);
    return sent;
}

void NetClient::Receive(std::size_t most) {
    std::array<std::uint8_t, kChunk> chunk;
    std::size_t count = 0;
    for (Time since = clock_(); count == 0;) {
        const CURLcode result =
            curl_easy_recv(Connection().easy(), chunk.data(), std::min(most, kChunk), &count);
        // Success without a byte: the server has closed the connection.
        if (count == 0) ReportError(result == CURLE_OK ? CURLE_GOT_NOTHING : result, since, CURL_WAIT_POLLIN);
    }
    buffer_.Append({chunk.data(), count});
    WaitBox_CheckAbort();
}

void NetClient::Consume(std::size_t count) {
    consumed_ += count;
    // Used bytes are erased in bulk, which saves moving the rest at each small read: 2048 stay,
    // 2049 go.
    if (consumed_ > kMostConsumed) buffer_.Erase(0, std::exchange(consumed_, 0));
}

void NetClient::ReadExact(std::span<std::uint8_t> out) {
    while (!out.empty()) {
        // Asks for no more than is missing, so nothing of what follows is taken from the
        // connection early.
        if (Unread().empty()) Receive(out.size());
        const std::size_t count = buffer_.Read(out, consumed_);
        Consume(count);
        out = out.subspan(count);
    }
}

std::uint32_t NetClient::ReadNumber(int width) {
    std::array<std::uint8_t, 4> bytes{};
    ReadExact(std::span(bytes).first(static_cast<std::size_t>(std::clamp(width, 0, 4))));
    // With width 2, the bytes 0x34 0x12 give 0x1234; those beyond the width are 0. The cast keeps
    // a top byte of 128 or more from overflowing int.
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | std::uint32_t{bytes[3]} << 24;
}

std::string NetClient::ReadString(std::size_t most) {
    std::string text;
    Parse([&](ByteBuf::Span bytes) -> long {
        const auto end = std::ranges::find(bytes, 0);
        // Without a 0 yet, end stands behind all that has come. With most = 3, "abcd" is refused
        // at once, while "abc" waits for its 0.
        if (static_cast<std::size_t>(end - bytes.begin()) > most) Error(ErrorNetRefused);
        if (end == bytes.end()) return -1;
        text.assign(bytes.begin(), end);
        return static_cast<long>(text.size()) + 1;
    });
    return text;
}

ByteBuf NetClient::ReadMessage(bool compressed, int width) {
    const std::size_t length = ReadNumber(width);
    // Checked before room is made for it, so a false length can't claim up to 4 GB.
    if (length > NetMostMessage) Error(ErrorNetRefused);
    ByteBuf message, unpacked;
    message.Reserve(length, true);
    ReadExact(message.At(0));
    if (!compressed) return message;
    if (!Error_Try([&] { unpacked.Explode(message, NetMostMessage); })) Error(ErrorNetRefused);
    return unpacked;
}

void NetClient::Parse(const std::function<long(ByteBuf::Span)>& parser) {
    for (;;) {
        // After an answer below 0 the parser sees the same bytes again with the new ones behind
        // them, so it must start over at each call. What it leaves stays for the next read.
        const long taken = parser(Unread());
        if (taken >= 0) return Consume(std::min(static_cast<std::size_t>(taken), Unread().size()));
        if (Unread().size() > NetMostMessage) Error(ErrorNetRefused);
        Receive(kSmallChunk);
    }
}
