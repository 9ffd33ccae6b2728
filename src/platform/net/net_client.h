#pragma once
// The connection to the server of the name search: bytes out, bytes in. What they mean is the caller's.
//
// No call answers with a failure. A step that makes no progress is tried for a while in silence; then one of
// net_errors.h is shown, with Retry where that may help, and raised. Stop in the progress box raises
// ErrorCancelled.

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "platform/base/collections/byte_buf.h"
#include "platform/net/net_errors.h"

class NetTransfer;

inline constexpr std::size_t NetMostMessage = std::size_t{64} << 20;  // bytes, packed or unpacked

// [QNS] ServerName. Empty until the user has set one.
std::string Net_SearchServer();

class NetClient {
  public:
    using Time = std::chrono::steady_clock::time_point;
    explicit NetClient(std::function<Time()> clock = std::chrono::steady_clock::now);
    ~NetClient();

    // To [QNS] ServerName and ServerPort. `patient`: the way to the network has only just been opened.
    void Open(bool patient = false);
    void Connect(const std::string& name_or_address, int port, bool patient = false);
    // When the server has sent -1 in place of a count: reads where to go and what to say there, and does it.
    // The fourth is an error.
    void Redirect();
    bool IsOpen() const { return connection_ != nullptr; }
    void Close();

    // -> bytes sent. Not blocking: as many as the connection takes at once, which may be none.
    std::size_t Send(ByteBuf::Span bytes, bool blocking = true);
    std::size_t SendBuf(ByteBuf& bytes, bool blocking = true);  // what was sent leaves the buffer

    void ReadExact(std::span<std::uint8_t> out);
    std::uint32_t ReadNumber(int width = 4);  // of up to 4 bytes, little end first
    // Up to a 0, which is read but not given; `most` letters before it.
    std::string ReadString(std::size_t most);
    ByteBuf ReadMessage(bool compressed = false, int width = 4);  // a length of that width, and so many bytes
    // The parser sees all that has come. It answers how many bytes it took, or less than 0 to see more.
    void Parse(const std::function<long(ByteBuf::Span)>& parser);

    std::uint64_t bytes_sent() const { return sent_; }  // since Open

  private:
    ByteBuf::Span Unread() const { return buffer_.At(consumed_); }
    void Consume(std::size_t count);
    void Receive(std::size_t most);
    NetTransfer& Connection();
    bool HasPassed(Time since, int seconds) const;
    void Pause(int seconds) const;
    void ReportError(int result, Time& since, short awaited);

    std::function<Time()> clock_;
    std::unique_ptr<NetTransfer> connection_;
    ByteBuf buffer_;
    std::size_t consumed_ = 0;
    std::uint64_t sent_ = 0;
    int redirects_ = 0;
};
