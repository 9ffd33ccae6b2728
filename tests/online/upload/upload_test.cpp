/*
 * Checks how a file becomes a multipart form in an HTTP/1.0 request, and what the user is told
 * when sending it goes wrong. A Sample puts bytes in a temporary file, Upload_Post or Upload_File
 * sends it to the loopback server, and Kept reads back what arrived there. The server numbers its
 * requests from 1, so the numbers asked for follow the order of sending. Messages end up in told,
 * which the failure test clears before each attempt.
 */
#include "online/upload/upload.h"

#include <atomic>

#include "online/online_test.h"
#include "online/upload/upload_request.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/progress.h"
#include "platform/base/settings/settings.h"
#include "servers/scripted_server.h"

namespace {

// Has to be the separator that the upload code writes for ordinary content. Where the content
// holds it too, the fields must still arrive whole.
const std::string kBoundary = "VKWupload101Break101uploadVKW";

struct Sample : ScopedTempFile {
    explicit Sample(const std::string& bytes, const char* name = "tree.ged")
        : ScopedTempFile(File_TempFile(name)) {
        // Binary mode keeps line ends as they are, and the temporary stream closes here, so the
        // bytes are written before the file is used.
        std::ofstream(path(), std::ios::binary) << bytes;
    }
};

TEST(UploadRequest, IsWrittenByteForByte) {
    // Quotes and line breaks would end the quoted name or the header line, so the request has to
    // carry this one as my tree.ged. The empty description gets no field at all.
    const Sample file("0 HEAD\n", "my \"tree\"\r\n.ged");
    const ScopedTempFile request;
    const auto body =
        Upload_WriteRequest({"/in", "id", "1.0", "PIC", "\xC3\x85sa", {}, file.path()}, request.path());
    ASSERT_TRUE(body);
    const std::string opening = "--" + kBoundary + "\r\nContent-Disposition: form-data; ";
    const std::string parts =
        opening + "name=\"uid\"\r\n\r\nid\r\n" + opening + "name=\"ver\"\r\n\r\n1.0\r\n" + opening +
        "name=\"FILE_TYPE\"\r\n\r\nPIC\r\n" + opening + "name=\"title\"\r\n\r\n\xC3\x85sa\r\n" + opening +
        "name=\"uploaded_file\"; filename=\"my tree.ged\"\r\n\r\n0 HEAD\n\r\n--" + kBoundary + "--\r\n";
    const std::string head = "POST /in HTTP/1.0\r\nContent-Type: multipart/form-data; boundary=" + kBoundary +
                             "\r\nContent-Length: " + std::to_string(parts.size()) + "\r\n\r\n";
    EXPECT_EQ(File_ReadAll(request.path()), head + parts);
    EXPECT_EQ(body->offset, std::ssize(head));
}

TEST(OnlineHost, IsAnAddressOfTheWebAndNothingElse) {
    // An empty text is accepted and stays empty, while an empty optional is a refusal. What stands
    // before an @ is not the host, so such an address is refused.
    const std::pair<const char*, std::optional<std::string>> cases[] = {
        {" example.org/ ", "https://example.org"},
        {"HTTP://example.org:8080/trees/", "http://example.org:8080/trees"},
        {"http://[::1]", "http://[::1]"},
        {"", ""},
        {"file:///etc", {}},
        {"mailto:ann", {}},
        {"https://bank.org@thief.org", {}},
        {"bücher.example", "https://bücher.example"},
        {"two words", {}},
        {"==", {}},
        {"https://", {}}};
    for (const auto& [typed, host] : cases) EXPECT_EQ(Online_ParseHost(typed), host) << typed;
}

using UploadTest = OnlineTest;

TEST_F(UploadTest, NoFileOrTextCanAddAField) {
    // The file's first 65536 bytes end 20 bytes into this text, after 16 of the separator's 29
    // characters, so a search within single pieces would miss it.
    const std::string forged =
        "\r\n--" + kBoundary + "\r\nContent-Disposition: form-data; name=\"evil\"\r\n\r\n1";
    // Across two of the pieces in which the file is read.
    const std::string bytes = std::string(65536 - 20, 'x') + forged;
    const Sample forging(bytes), plain("", "empty");
    EXPECT_EQ(Upload_Post(forging.path(), UploadPicture, u"Åsa 教会"), UploadDone);
    EXPECT_EQ(server.Kept("1/fields"), "uid ver FILE_TYPE title uploaded_file");
    EXPECT_EQ(server.Kept("1/title"), "Åsa 教会");
    EXPECT_TRUE(server.Kept("1/uploaded_file") == bytes);

    EXPECT_EQ(Upload_Post(plain.path(), UploadPicture, {}, ToUtf16(forged)), UploadDone);
    EXPECT_EQ(server.Kept("2/fields"), "uid ver FILE_TYPE desc uploaded_file");
    EXPECT_EQ(server.Kept("2/desc"), forged);
    EXPECT_EQ(server.Kept("2/uid"), server.Kept("1/uid"));
}

TEST_F(UploadTest, EachKindHasItsWordAndItsPlace) {
    const Sample file("x");
    // Joined straight to the host, this would lengthen the host's name; with a slash put before
    // it, it stays a path.
    Ini_PutString(OnlineSection, "UploadCGI_HP", u".thief.org/hp");
    const struct {
        int kind;
        std::string word, path;
    } cases[] = {{0, "CMV", "/upload/contribution"},
                 {22, "LDSMRGSEALREP", "/upload/lds-sealings"},
                 {23, "REPORT", "/upload/report"},
                 {-1, "REPORT", "/upload/report"},
                 {10, "HP", "/.thief.org/hp"}};
    for (int n = 0; const auto& one : cases) {
        Upload_File(file.path(), one.kind);
        const std::string kept = std::to_string(++n);
        EXPECT_EQ(server.Kept(kept + "/FILE_TYPE"), one.word);
        EXPECT_TRUE(server.Kept(kept + "/request").starts_with("POST " + one.path + " HTTP/1.0\n"))
            << one.kind;
    }
    // The kind -1 above falls back to REPORT; those from 0 to 22 must each have a word, and a path
    // beyond the bare slash.
    for (int kind = 0; kind <= 22; ++kind)
        EXPECT_FALSE(Upload_FileType(kind).empty() || Upload_CgiPath(kind) == "/") << kind;
}

TEST_F(UploadTest, AFailureIsToldAndLeavesNoFile) {
    const Sample file("x"), large(std::string(16 << 20, 'x'), "large.ged");
    // Taken when both samples exist, so that only what an upload leaves behind makes a difference.
    const auto before = TemporaryFiles();
    const auto fails = [&](const std::string& path, UploadResult result, const char* words) {
        told.clear();
        EXPECT_EQ(Upload_File(path, UploadGedcom), result);
        ASSERT_EQ(told.size(), words ? 1u : 0u);
        EXPECT_TRUE(!words || told[0].find(words) != std::string::npos) << words;
        EXPECT_EQ(TemporaryFiles(), before);
    };
    fails(file.path() + "-gone", UploadFileFault, "could not be read");
    server.Answer("500");
    fails(file.path(), UploadFailed, "status 500");
    server.Answer("413");
    fails(file.path(), UploadFailed, "too large");
    // These don't tell whether the file got through, so they count as unanswered and not as
    // failed.
    for (const char* status : {"100", "502", "504"}) {
        server.Answer(status);
        fails(file.path(), UploadUnanswered, "may have arrived");
    }
    server.Answer("never");
    // Returning true asks to stop. Once the whole request is out, that counts as unanswered;
    // during the sending it is a stop, and no message comes.
    WaitBox_SetWindow({.show = [](int, int) { return true; }});
    fails(file.path(), UploadUnanswered, "may have arrived");
    {
        // He stops while there is more to send than the connection takes.
        std::atomic<bool> is_deaf = true;
        // Holds the connection without reading until is_deaf is cleared and notified, which has to
        // happen before the block destroys the server.
        const ScriptedServer deaf([&](const ScriptedServer::Peer&) { is_deaf.wait(true); });
        Online_SetHostName("http://127.0.0.1:" + std::to_string(deaf.port()));
        fails(large.path(), UploadStopped, nullptr);
        is_deaf = false;
        is_deaf.notify_all();
    }
    Online_SetHostName(server.Address());
    WaitBox_SetWindow({});
    server.End();
    fails(file.path(), UploadFailed, "refused");
    const LoopbackServer stranger("web_server.py", "tls");
    Online_SetHostName(stranger.Address("https"));
    fails(file.path(), UploadFailed, "could not prove");
}

TEST_F(UploadTest, ThePartnersRequestIsKeptAndNotSent) {
    const Sample file("the package");
    EXPECT_EQ(Upload_File(file.path(), UploadForPartner), UploadDone);
    // The line is the host's address, then :2: and the path of the file that holds the request.
    const std::string line = Upload_TakeRequest(Upload_GetRequestAtom()), start = server.Address() + ":2:";
    ASSERT_TRUE(line.starts_with(start));
    EXPECT_NE(File_ReadAll(line.substr(start.size()))->find("the package"), std::string::npos);
    EXPECT_TRUE(told.empty());

    server.Answer("404");
    EXPECT_EQ(Upload_File({}, UploadMenuQuery), UploadFailed);
    // This is the server's first request, which shows that the partner's package was not sent
    // there. The failed query leaves neither an atom nor a message.
    EXPECT_TRUE(server.Kept("1/request").starts_with("GET /menu HTTP/1.0\n"));
    EXPECT_EQ(Upload_GetRequestAtom(), 0);
    EXPECT_TRUE(told.empty());
}

}  // namespace
