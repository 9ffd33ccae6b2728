/*
 * Writes an upload as one complete HTTP request: request line and headers, then a multipart body
 * with the form's fields, the file's bytes and the closing boundary. The boundary may occur
 * neither in the fields nor in the file, so TextsHold looks through the first beforehand and Copy
 * through the second while it copies. When one of them holds it, the request is written again with
 * another boundary.
 */
#include "online/upload/upload_request.h"

#include <algorithm>
#include <random>

#include "platform/base/files/scoped_files.h"
#include "platform/base/progress.h"

namespace {

constexpr std::string_view kBoundary = "VKWupload101Break101uploadVKW";
constexpr std::size_t kPiece = 1 << 16;

// Nothing in it can end its quotes or its line.
std::string NameOf(const std::string& path) {
    // Without a slash rfind gives npos, and npos + 1 is 0, so the whole path is the name.
    std::string name = path.substr(path.rfind('/') + 1);
    std::erase_if(name, [](unsigned char c) { return c < ' ' || c == '"' || c == '\\'; });
    return name;
}

std::string MultipartHead(const UploadForm& form, const std::string& boundary) {
    const std::string opening = "--" + boundary + "\r\nContent-Disposition: form-data; ";
    std::string head;
    const auto add = [&](const char* name, const std::string& value) {
        head += opening + "name=\"" + name + "\"\r\n\r\n" + value + "\r\n";
    };
    add("uid", form.unique_id);
    add("ver", form.version);
    add("FILE_TYPE", form.file_type);
    if (form.title) add("title", *form.title);
    if (form.description) add("desc", *form.description);
    return head + opening + "name=\"uploaded_file\"; filename=\"" + NameOf(form.path) + "\"\r\n\r\n";
}

bool TextsHold(const UploadForm& form, const std::string& boundary) {
    const std::string texts[] = {form.unique_id,
                                 form.version,
                                 form.file_type,
                                 form.title.value_or(""),
                                 form.description.value_or(""),
                                 NameOf(form.path)};
    return std::ranges::any_of(texts,
                               [&](const std::string& text) { return text.find(boundary) != text.npos; });
}

bool Write(int to, std::string_view bytes) {
    return File_WriteBytes(to, bytes.data(), bytes.size()) == std::ssize(bytes);
}

enum class Copied { Whole, Failed, HoldsBoundary };

Copied Copy(int from, std::int64_t size, int to, const std::string& boundary) {
    // Back to the start, as an earlier try with another boundary may have read part of the file.
    if (File_Seek(from, 0, 0) != 0) return Copied::Failed;
    std::string seen;  // a piece, behind as much of the one before as a boundary could begin in
    for (std::int64_t done = 0; done < size;) {
        // Keeps as many bytes as the boundary is long, 29 for the usual one: of a first piece of
        // 65536 bytes 65507 go, so a boundary that straddles two pieces is still found whole. Only
        // what lies behind these kept bytes is written below, or they would stand in the request
        // twice.
        seen.erase(0, seen.size() - std::min(seen.size(), boundary.size()));
        const std::size_t kept = seen.size(), wanted = std::min<std::uint64_t>(kPiece, size - done);
        seen.resize(kept + wanted);
        if (File_ReadBytes(from, seen.data() + kept, wanted) != static_cast<long>(wanted))
            return Copied::Failed;
        if (seen.find(boundary) != seen.npos) return Copied::HoldsBoundary;
        if (!Write(to, std::string_view(seen).substr(kept))) return Copied::Failed;
        WaitBox(done += wanted, size);
    }
    return Copied::Whole;
}

// What no file can have been prepared for.
std::string AnotherBoundary() { return std::string(kBoundary) + std::to_string(std::random_device()()); }

}  // namespace

std::optional<HttpBody> Upload_WriteRequest(const UploadForm& form, const std::string& request_path) {
    const ScopedFile file(form.path, FileRead);
    const std::int64_t size = file ? File_Length(file.handle()) : -1;
    // An empty file has the length 0 and is sent all the same.
    if (size < 0) return {};
    for (std::string boundary(kBoundary);; boundary = AnotherBoundary()) {
        if (TextsHold(form, boundary)) continue;
        const std::string type = "multipart/form-data; boundary=" + boundary;
        const std::string fields = MultipartHead(form, boundary), closing = "\r\n--" + boundary + "--\r\n";
        // The length leaves out the head itself: fields of 600 bytes, a file of 1000 and the usual
        // closing of 37 make 1637.
        const std::string head =
            "POST " + form.cgi_path + " HTTP/1.0\r\nContent-Type: " + type +
            "\r\nContent-Length: " + std::to_string(std::ssize(fields) + size + std::ssize(closing)) +
            "\r\n\r\n";
        const ScopedFile request(request_path, FileCreateWrite);
        if (!request || !Write(request.handle(), head + fields)) return {};
        const Copied copied = Copy(file.handle(), size, request.handle(), boundary);
        if (copied == Copied::HoldsBoundary) continue;
        if (copied == Copied::Failed || !Write(request.handle(), closing)) return {};
        // The body begins right behind the head, so the head's length is its offset.
        return HttpBody{type, request_path, std::ssize(head)};
    }
}
