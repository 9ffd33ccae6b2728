/*
 * Sends files by HTTP and FTP to servers on this machine and compares what arrived, byte for byte
 * where it matters. Loopback servers keep what they receive as files, which the tests read back
 * with Kept or look for with Path, while a scripted server gives the odd answers. The failures are
 * checked by their codes, and End takes a server away to see what happens without one.
 */
#include <gtest/gtest.h>

#include "platform/base/errors/error.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/progress.h"
#include "platform/net/ftp_client.h"
#include "platform/net/http.h"
#include "servers/loopback_server.h"
#include "servers/scripted_server.h"

namespace {

// The stream is a temporary, so it is closed and the file complete when the constructor returns.
struct Sample : ScopedTempFile {
    explicit Sample(const std::string& bytes) { std::ofstream(path(), std::ios::binary) << bytes; }
};

// Has every byte value, line ends and zeros among them. The pattern repeats after 257 bytes and
// not 256, so a block lost or sent twice would shift it and show. With the three bytes at the end
// it is 300003 long.
std::string EveryByte() {
    std::string bytes;
    for (int n = 0; n < 300'000; ++n) bytes += static_cast<char>(n % 257);
    return bytes + "\r\n\n";
}

TEST(Http, PostsTheBodyAndAddsOnlyTheHost) {
    const LoopbackServer server("web_server.py");
    const Sample file("head" + EveryByte());
    // The 4 skips "head", so the body starts behind it and the announced length is 300003 and not
    // 300007.
    EXPECT_TRUE(Http_Post(server.Address() + "/in", {"text/plain", file.path(), 4}).accepted());
    EXPECT_EQ(server.Kept("1/request"),
              "POST /in HTTP/1.0\nContent-Length: 300003\nContent-Type: text/plain\nHost: 127.0.0.1:" +
                  std::to_string(server.port()) + "\n");
    EXPECT_TRUE(server.Kept("1/rest") == EveryByte());
}

TEST(Http, OnlyAnAnswerOf2xxIsSuccess) {
    LoopbackServer server("web_server.py");
    const Sample file("x");
    const auto post = [&](const std::string& address) {
        return Http_Post(address, {"text/plain", file.path()});
    };
    for (const int status : {307, 500}) {
        server.Answer(std::to_string(status));
        const HttpAnswer answer = post(server.Address());
        EXPECT_FALSE(answer.accepted());
        EXPECT_EQ(answer.status, status);
    }
    // The two posts above were requests 1 and 2. A third could only come from following the 307.
    EXPECT_FALSE(File_Exists(server.Path("3/request"))) << "the redirect was followed";
    EXPECT_EQ(post("file://" + file.path()).error, ErrorNetUnsupported);
    server.End();
    EXPECT_EQ(post(server.Address()).error, ErrorNetRefused);

    // A server whose certificate the client has no reason to accept. The connection must fail
    // before the request is sent.
    const LoopbackServer stranger("web_server.py", "tls");
    EXPECT_EQ(post(stranger.Address("https")).error, ErrorNetNotTrusted);
    EXPECT_FALSE(File_Exists(stranger.Path("1/request")));
}

TEST(Http, WhatComesWithAnAnswerDoesntMatter) {
    // The status line decides: a body cut short after 3 of 99 bytes is still a success, and so is
    // one that has no end.
    const struct {
        std::string answer;
        int error;
        bool goes_on = false;
    } cases[] = {{"HTTP/1.0 200 OK\r\nContent-Length: 99\r\n\r\ncut", NetOk},
                 {"HTTP/1.0 200 OK\r\n\r\n", NetOk, true},
                 {"This is no web server.\n", ErrorNetRefused},
                 {"", ErrorNetNoAnswer}};
    const Sample file("x");
    for (const auto& one : cases) {
        const ScriptedServer server([&](const ScriptedServer::Peer& peer) {
            // Reads byte by byte up to the blank line and the one-byte body, so that the answer
            // comes after the whole request. An empty piece means the client has gone.
            for (std::string heard; !heard.ends_with("\r\n\r\nx");) {
                const std::string more = peer.Hear(1);
                if (more.empty()) return;
                heard += more;
            }
            peer.Say(one.answer);
            // Keeps talking until the client hangs up, so the test ends only if the client doesn't
            // wait for the end of the answer.
            while (one.goes_on && peer.Say(std::string(1000, 'x'))) {
            }
        });
        const std::string address = "http://127.0.0.1:" + std::to_string(server.port());
        EXPECT_EQ(Http_Post(address, {"text/plain", file.path()}).error, one.error) << one.answer;
    }
}

TEST(Http, ASilentServerCanBeStopped) {
    const LoopbackServer server("web_server.py");
    server.Answer("never");
    // A window that answers true asks for the wait to be cancelled.
    WaitBox_SetWindow({.show = [](int, int) { return true; }});
    WaitBox_Begin();
    try {
        Http_Get(server.Address(), 100);
        ADD_FAILURE();
    } catch (const ProgramError& error) {
        EXPECT_EQ(error.code(), ErrorCancelled);
    }
    WaitBox_End();
    WaitBox_SetWindow({});
}

TEST(Ftp, StoresAFileByteForByte) {
    const LoopbackServer server("ftp_server.py");
    const Sample file(EveryByte());
    std::int64_t last = 0;
    // The name is used up to its line break, and the space, ? and # in it arrive unchanged.
    const XferTarget target{{127, 0, 0, 1}, server.port(), "ann", "secret", "a b?#.ged\r\nDELE port"};
    // The comma notes the count and then returns true, which lets the transfer go on.
    EXPECT_EQ(
        Xfer_Store(target, file.path(), [&](std::int64_t done, std::int64_t) { return last = done, true; }),
        XferStored);
    EXPECT_TRUE(server.Kept("a b?#.ged") == EveryByte());
    EXPECT_EQ(last, 300'003);
}

TEST(Ftp, TellsWhyNothingWasStored) {
    LoopbackServer server("ftp_server.py");
    const Sample file("x");
    const auto store = [&](const char* password, const char* name, const XferProgress& progress = {}) {
        return Xfer_Store({{127, 0, 0, 1}, server.port(), "ann", password, name}, file.path(), progress);
    };
    EXPECT_EQ(store("wrong", "tree"), XferRefused);
    EXPECT_EQ(store("secret", "no folder/tree"), XferRefused);
    // A progress function that returns false stops the transfer, and no file may be left behind,
    // as the next check shows.
    EXPECT_EQ(store("secret", "tree", [](auto, auto) { return false; }), XferStopped);
    EXPECT_FALSE(File_Exists(server.Path("tree")));
    server.End();
    EXPECT_EQ(store("secret", "tree"), XferNoConnection);
}

TEST(Ftp, ReadsTheConnectionFile) {
    // The first colon ends the address, later ones belong to the name, and the name ends with its
    // line. 010 is decimal 10 and not octal 8. Without a colon there is neither address nor name,
    // and 256 is too large for a part of an address.
    const Sample good("192.168.010.5:trees/a:b.ged\r\nmore"), no_colon("192.168.1.5"),
        no_address("1.2.3.256:x");
    EXPECT_EQ(Xfer_ReadServerAddress(good.path()), (DottedAddress{192, 168, 10, 5}));
    EXPECT_EQ(Xfer_ReadRemoteName(good.path()), "trees/a:b.ged");
    EXPECT_FALSE(Xfer_ReadRemoteName(no_colon.path()));
    for (const std::string& path : {no_colon.path(), no_address.path(), std::string()})
        EXPECT_FALSE(Xfer_ReadServerAddress(path));
}

}  // namespace
