/*
 * Turns a submitter record into a row of tagged entries and back, and keeps that row as one stream
 * in a compound file. Entries() is the table behind both directions: RpxSubmit_ToBytes walks it to
 * write, and RpxSubmit_FromBytes looks up each tag in it to check and store the data. The file
 * functions add opening, reading, writing and committing, and Check turns the container's results
 * into raised errors. Malformed bytes give no record, which RpxSubmit_ReadFile then raises as an
 * error.
 */
#include "rpx/submission/submit_stream.h"

#include <algorithm>
#include <set>

#include "platform/base/container/compound_file.h"
#include "rpx/base/tool_error.h"

namespace {

using Record = RpxSubmitData;

constexpr std::u16string_view StreamName = u"SUBMITTER.RPX";
constexpr std::uint32_t Version = 0x10000;
// An entry is a tag of 4 bytes, a type of 2, a length of 4, the data and the end mark, so its head
// takes 4 + 2 + 4 = 10. The offsets 4 and 6 in RpxSubmit_FromBytes rest on this.
constexpr std::size_t HeadSize = 10, EndSize = 2, LongestStream = 65536;
constexpr std::uint16_t EndMark = 0xFFFF;
constexpr std::string_view OptionalTag = "EM  ", StatusTag = "STAT";

// That of a number is its size, too.
enum Type : std::uint16_t { TypeText = 0, TypeByte = 1, TypeShort = 2, TypeLong = 4 };

// A TypeText entry has text set, a number has get and set. Writing chooses by text and reading by
// type, so the two must agree.
struct Entry {
    std::string_view tag;
    Type type;
    std::string Record::*text = nullptr;
    std::uint32_t (*get)(const Record&) = nullptr;
    bool (*set)(Record&, std::uint32_t) = nullptr;
};

// The member is a template argument so that the lambdas capture nothing and convert to plain
// function pointers.
template <auto member>
Entry NumberEntry(std::string_view tag, Type type = TypeLong) {
    return {tag, type, nullptr,
            [](const Record& record) { return static_cast<std::uint32_t>(record.*member); },
            [](Record& record, std::uint32_t value) {
                record.*member = static_cast<std::remove_reference_t<decltype(record.*member)>>(value);
                return true;
            }};
}

// The order counts for writing alone. A new row makes streams without it unreadable, since reading
// wants every tag but OptionalTag. VERS stores nothing: its set refuses a value other than
// Version.
std::vector<Entry> Entries() {
    std::vector<Entry> entries = {{"VERS", TypeLong, nullptr, [](const Record&) { return Version; },
                                   [](Record&, std::uint32_t value) { return value == Version; }},
                                  NumberEntry<&Record::mailing>("MAIL"),
                                  NumberEntry<&Record::sequence>("SEQU"),
                                  {"DATE", TypeText, &Record::submitted},
                                  {"PROC", TypeText, &Record::received},
                                  NumberEntry<&Record::entered>("IN  ", TypeByte)};
    for (const RpxAddressField& field : RpxAddressFields)
        entries.push_back({field.stream_tag, TypeText, field.text});
    entries.insert(entries.end(), {{"ORIG", TypeText, &Record::original_file},
                                   {"FORM", TypeText, &Record::original_format},
                                   {"CREA", TypeText, &Record::original_creator},
                                   NumberEntry<&Record::original_size>("SIZE"),
                                   {"WARN", TypeText, &Record::warnings},
                                   NumberEntry<&Record::status>(StatusTag)});
    return entries;
}

// The lowest byte goes first: 0x10000 in 4 bytes becomes 00 00 01 00.
void AddNumber(Bytes& bytes, std::size_t value, std::size_t size) {
    for (std::size_t i = 0; i < size; ++i) bytes.push_back(static_cast<std::uint8_t>(value >> 8 * i));
}

bool ReadEntry(Record& record, const Entry& entry, std::uint16_t type, std::span<const std::uint8_t> data) {
    // The status may also come as 2 bytes; the zeroed number below then supplies its upper half.
    if (type != entry.type && !(type == TypeShort && entry.tag == StatusTag)) return false;
    if (type == TypeText) {
        std::string text;
        // Text has 2 bytes per character, of which the low one is kept: 41 00 6C 00 gives "Al".
        for (std::size_t i = 0; i + 1 < data.size(); i += 2) text += static_cast<char>(data[i]);
        record.*entry.text = RpxSubmitData_Slot(text);
        return data.size() <= 2 * RpxSlotBytes;
    }
    std::uint8_t number[4] = {};
    if (data.size() != type) return false;
    std::ranges::copy(data, number);
    return entry.set(record, Load32(number));
}

void Check(StgResult result, int fallback, const std::string& path) {
    // No case has a break, so this relies on Rpx_RaiseError not returning.
    switch (result) {
        case S_OK: return;
        case STG_E_FILENOTFOUND: Rpx_RaiseError(RPX_SUBMIT_MISSING, path);
        case STG_E_INSUFFICIENTMEMORY:
        case STG_E_MEDIUMFULL: Rpx_RaiseError(RPX_OUT_OF_SPACE, path);
        case STG_E_DISKISWRITEPROTECTED: Rpx_RaiseError(RPX_DISK_WRITE_PROTECTED, path);
        default: Rpx_RaiseError(fallback, path);
    }
}

}  // namespace

Bytes RpxSubmit_ToBytes(const RpxSubmitData& record) {
    Bytes bytes;
    for (const Entry& entry : Entries()) {
        Bytes data;
        // The unsigned char keeps the upper byte zero: E9 becomes E9 00, where a signed one would
        // give E9 FF.
        if (entry.text)
            for (const unsigned char c : RpxSubmitData_Slot(record.*entry.text)) AddNumber(data, c, 2);
        else
            AddNumber(data, entry.get(record), entry.type);
        bytes.insert(bytes.end(), entry.tag.begin(), entry.tag.end());
        AddNumber(bytes, entry.type, 2);
        AddNumber(bytes, data.size(), 4);
        bytes.insert(bytes.end(), data.begin(), data.end());
        AddNumber(bytes, EndMark, EndSize);
    }
    return bytes;
}

std::optional<RpxSubmitData> RpxSubmit_FromBytes(std::span<const std::uint8_t> bytes) {
    const std::vector<Entry> entries = Entries();
    Record record = RpxSubmitData_Init(0);
    std::set<std::string_view> seen;
    while (!bytes.empty()) {
        if (bytes.size() < HeadSize + EndSize) return {};
        const std::size_t length = Load32(&bytes[6]);
        // The size test above keeps this subtraction from wrapping, and the length test must come
        // before the end mark is read at that length.
        if (length > bytes.size() - HeadSize - EndSize || Load16(&bytes[HeadSize + length]) != EndMark)
            return {};
        const auto entry = std::ranges::find(
            entries, std::string_view(reinterpret_cast<const char*>(bytes.data()), 4), &Entry::tag);
        // Unknown and repeated tags are refused. The set keeps the table's own tag, not a view
        // into the bytes.
        if (entry == entries.end() || !seen.insert(entry->tag).second ||
            !ReadEntry(record, *entry, Load16(&bytes[4]), bytes.subspan(HeadSize, length)))
            return {};
        bytes = bytes.subspan(HeadSize + length + EndSize);
    }
    // Counting this tag as seen lets it be absent; the sizes then match just when no other tag is
    // missing. Empty input fails here.
    seen.insert(OptionalTag);
    return seen.size() == entries.size() ? std::optional(record) : std::nullopt;
}

bool RpxSubmit_ExistsFile(const std::string& path) {
    std::unique_ptr<CompoundStorage> root;
    std::unique_ptr<CompoundStream> stream;
    return StgOpenStorage(path, StgReadShared, root) == S_OK && root->OpenStream(StreamName, stream) == S_OK;
}

void RpxSubmit_WriteFile(const std::string& path, const RpxSubmitData& record, bool must_be_new) {
    // Declared before the stream, so the stream is destroyed first on each way out.
    std::unique_ptr<CompoundStorage> root;
    std::unique_ptr<CompoundStream> stream;
    Check(StgOpenStorage(path, StgReadWrite, root), RPX_SUBMIT_CREATE, path);
    Check(root->CreateStream(StreamName, !must_be_new, stream), RPX_SUBMIT_CREATE, path);
    const Bytes bytes = RpxSubmit_ToBytes(record);
    std::size_t done = 0;
    Check(stream->WriteAt(0, bytes.data(), bytes.size(), done), RPX_SUBMIT_WRITE, path);
    stream.reset();
    Check(root->Commit(), RPX_SUBMIT_WRITE, path);
}

RpxSubmitData RpxSubmit_ReadFile(const std::string& path) {
    std::unique_ptr<CompoundStorage> root;
    std::unique_ptr<CompoundStream> stream;
    Check(StgOpenStorage(path, StgReadShared, root), RPX_SUBMIT_READ, path);
    Check(root->OpenStream(StreamName, stream), RPX_SUBMIT_READ, path);
    // The cap bounds the buffer whatever size the stream reports, and only the bytes really read
    // are parsed.
    Bytes bytes(std::min<std::uint64_t>(stream->Size(), LongestStream));
    std::size_t done = 0;
    Check(stream->ReadAt(0, bytes.data(), bytes.size(), done), RPX_SUBMIT_READ, path);
    const std::optional<RpxSubmitData> record = RpxSubmit_FromBytes(std::span(bytes).first(done));
    if (!record) Rpx_RaiseError(RPX_SUBMIT_BAD, path);
    return *record;
}
