/*
 * Runs a NetClient against small servers on this machine that play a fixed script. A script says
 * what the server hears and answers on a connection, and the test then makes the client's calls in
 * the same order, since the bytes carry no hint of what they are. Settings, the error box and the
 * wait box are shared by the whole program, so a test that sets a box also takes it away again.
 */
#include "platform/net/net_client.h"

#include <gtest/gtest.h>

#include "platform/base/errors/error.h"
#include "platform/base/packing/packer.h"
#include "platform/base/progress.h"
#include "platform/base/settings/settings.h"
#include "servers/scripted_server.h"

namespace {

using namespace std::literals;
using Peer = ScriptedServer::Peer;

// Lowest byte first: Number(3) gives the bytes 3, 0, 0, 0, and a width of 2 keeps only the lower
// 16 bits.
std::string Number(std::uint32_t number, int width = 4) {
    std::string bytes;
    for (; width--; number >>= 8) bytes += static_cast<char>(number);
    return bytes;
}
std::string Message(std::span<const std::uint8_t> bytes) {
    return Number(bytes.size()) + std::string(bytes.begin(), bytes.end());
}
// Four bytes of address, two of port, and eight that the client has to hand to the next server.
// The s suffix keeps the zero bytes, at which a plain literal would end.
std::string RedirectTo(int port) { return "\x7F\0\0\1"s + Number(port, 2) + "8 bytes!"; }
std::string Text(const ByteBuf& bytes) { return {bytes.At(0).begin(), bytes.At(0).end()}; }

// Gives 0 if work throws nothing. Exceptions other than ProgramError pass through.
int ErrorOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const ProgramError& error) {
        return error.code();
    }
    return 0;
}

TEST(NetClient, FollowsARedirectAndReadsEveryForm) {
    const std::vector<std::uint8_t> many(100'000, 'x');
    // Stands before the first server, whose script asks for its port.
    const ScriptedServer second([&](const Peer& peer) {
        // Sends the eight bytes of the redirect back, which shows that the client passed them on.
        peer.Say(peer.Hear(8) + '\0');
        peer.Say(Number(peer.Hear(many.size()).size()));
        peer.Say(std::string(3000, 'n') + '\0' + Message(many) + Message(Pack(many)) + Number(0));
    });
    const ScriptedServer first([&](const Peer& peer) { peer.Say(RedirectTo(second.port())); });
    Ini_PutString("QNS", "ServerName", u"localhost");
    Ini_PutInt("QNS", "ServerPort", first.port());

    NetClient client;
    client.Open();
    client.Redirect();
    EXPECT_EQ(client.ReadString(8), "8 bytes!");
    ByteBuf request;
    request.Append(many);
    // Both calls together send the body once: bytes_sent ends at 8 + 100000 = 100008.
    client.SendBuf(request, false);
    client.SendBuf(request);
    EXPECT_EQ(request.Length(), 0u);
    EXPECT_EQ(client.ReadNumber(), many.size());
    EXPECT_EQ(client.ReadString(3000).size(), 3000u);
    for (const bool compressed : {false, true})
        EXPECT_TRUE(Text(client.ReadMessage(compressed)) == std::string(many.size(), 'x'));
    EXPECT_EQ(client.ReadMessage(true).Length(), 0u);
    EXPECT_EQ(client.bytes_sent(), 8 + many.size());
}

TEST(NetClient, BadAnswersAreErrorsAtOnce) {
    // In turn: an impossible length, three bytes that don't unpack, six characters where five are
    // allowed, and a message that ends after 4 of its 10 bytes. Only the last counts as no answer,
    // the others as a refusal.
    const struct {
        std::string answer;
        std::function<void(NetClient&)> read;
        int error;
    } cases[] = {
        {Number(0xFFFFFFFF), [](NetClient& client) { client.ReadMessage(); }, ErrorNetRefused},
        {Number(3) + "bad", [](NetClient& client) { client.ReadMessage(true); }, ErrorNetRefused},
        {"sixsix\0"s, [](NetClient& client) { client.ReadString(5); }, ErrorNetRefused},
        {Number(10) + "half", [](NetClient& client) { client.ReadMessage(); }, ErrorNetNoAnswer},
    };
    // Outlives the loop on purpose: the last server is gone by then, so nobody listens at its port
    // and connecting is refused.
    int port = 0;
    for (const auto& one : cases) {
        const ScriptedServer server([&](const Peer& peer) { peer.Say(one.answer); });
        NetClient client;
        client.Connect("127.0.0.1", port = server.port());
        EXPECT_EQ(ErrorOf([&] { one.read(client); }), one.error) << one.answer;
    }
    EXPECT_EQ(ErrorOf([&] { NetClient().Connect("127.0.0.1", port); }), ErrorNetRefused);
    for (const char* name : {"", "somebody@127.0.0.1"})
        EXPECT_EQ(ErrorOf([&] { NetClient().Connect(name, port); }), ErrorNetNoHost);
}

TEST(NetClient, RedirectsEnd) {
    // Atomic because the script reads it while the test sets it. It is set before Connect is
    // called, so the first redirect already leads back to this server.
    std::atomic<int> port;
    const ScriptedServer circle([&](const Peer& peer) {
        peer.Say(RedirectTo(port));
        peer.Hear(100);
    });
    NetClient client;
    client.Connect("127.0.0.1", port = circle.port());
    for (int n = 0; n < 3; ++n) client.Redirect();
    EXPECT_EQ(ErrorOf([&] { client.Redirect(); }), ErrorNetRefused);
}

TEST(NetClient, ASilentServerGetsAMinuteAndAnotherAfterRetry) {
    const ScriptedServer silent([](const Peer& peer) { peer.Hear(1); });
    NetClient::Time now;
    auto step = 0s;
    // Each look at the clock moves it on by step, so the minutes pass without waiting. Connecting
    // happens with a step of 0 and leaves the clock at zero.
    NetClient client([&] { return now += step; });
    client.Connect("127.0.0.1", silent.port());
    step = 20s;
    std::vector<NetClient::Time> asked;
    // Agrees to the first retry and declines the second, as the size is 1 and then 2.
    Error_SetBox([&](const std::u16string&, bool can_retry) {
        return asked.push_back(now), can_retry && asked.size() < 2;
    });
    EXPECT_EQ(ErrorOf([&] { client.ReadNumber(); }), ErrorNetNoAnswer);
    Error_SetBox({});
    ASSERT_EQ(asked.size(), 2u);
    // With looks at 20, 40, 60 and 80 s, a minute that begins at the first is over at the fourth.
    // The retry takes four more looks.
    EXPECT_EQ(asked[0].time_since_epoch(), 80s);
    EXPECT_EQ(asked[1] - asked[0], 80s);

    // The clock now stands still, so the time can't run out and only the wait box can end the
    // reading.
    step = 0s;
    WaitBox_SetWindow({.show = [](int, int) { return true; }});
    WaitBox_Begin();
    EXPECT_EQ(ErrorOf([&] { client.ReadNumber(); }), ErrorCancelled);
    WaitBox_End();
    WaitBox_SetWindow({});
}

}  // namespace
