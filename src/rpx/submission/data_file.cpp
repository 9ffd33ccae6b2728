/*
 * Turns a submitter record into lines of key and value and back. One table, built by MakeLines,
 * holds a writer and a reader for each key, so both directions share it. RpxSubmitData_ToText
 * follows the order of the table; RpxSubmitData_FromText takes the lines in any order but refuses
 * unknown, repeated or missing ones. Save and Load add the file access and turn a refusal into an
 * error.
 */
#include "rpx/submission/data_file.h"

#include <algorithm>
#include <set>

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

using Record = RpxSubmitData;

// KeyWidth must not be less than the longest key: the padding is KeyWidth minus the key's length,
// unsigned, and would wrap. "ORIGINAL CREATOR:" has 17 characters and gets 3 spaces.
constexpr std::size_t KeyWidth = 20, LongestFile = 65535;
constexpr std::string_view OptionalKey = "ORIGINAL ID:";

// A reader that returns false makes RpxSubmitData_FromText refuse the whole text, not just the
// line.
struct Line {
    std::string_view key;
    std::function<std::string(const Record&)> write;
    std::function<bool(Record&, const std::string&)> read;  // false: no value of this key
};

std::int32_t Number(const std::string& text) { return static_cast<std::int32_t>(Rpx_LeadingNumber(text)); }

Line TextLine(std::string_view key, std::string Record::*text) {
    return {key, [=](const Record& record) { return record.*text; },
            [=](Record& record, const std::string& value) { return record.*text = value, true; }};
}

// Reading rewrites the date in the record's own form. An empty value is the empty date and is
// accepted; one that can't be parsed refuses the file.
Line DateLine(std::string_view key, std::string Record::*text) {
    return {key, TextLine(key, text).write, [=](Record& record, const std::string& value) {
                const std::optional<DateValue> date = RpxSubmitData_ParseDate(value);
                if (date) record.*text = RpxSubmitData_FormatDate(*date);
                return date.has_value();
            }};
}

// No size is written as an empty value and read back as RpxNoSize, so it stays distinct from a
// size of 0.
Line SizeLine(std::string_view key, std::int32_t Record::*size) {
    return {key, [=](const Record& record) { return RpxSubmitData_SizeText(record.*size); },
            [=](Record& record, const std::string& value) {
                record.*size = value.empty() ? RpxNoSize : Number(value);
                return true;
            }};
}

// Compares the first four characters as text. A version that sorts after the tool's own is
// refused; an empty one passes.
bool ReadVersion(Record&, const std::string& value) {
    return Rpx_Upper(value).substr(0, 4) <= Rpx_Upper(Rpx_Text(RpxName::ToolVersion)).substr(0, 4);
}

// An empty value must become RpxNoMailing and not 0, since 0 is RpxUnsolicited. For the
// unsolicited word its first two characters are enough.
bool ReadMailing(Record& record, const std::string& value) {
    const bool unsolicited =
        Rpx_Upper(value).starts_with(RpxSubmitData_MailingText(RpxUnsolicited).substr(0, 2));
    record.mailing = value.empty() ? RpxNoMailing : unsolicited ? RpxUnsolicited : Number(value);
    return true;
}

// Leaves primary unset for an empty value, "?" or a word that begins with U, and accepts the line.
// Any other text that is neither yes nor no is refused.
bool ReadPrimary(Record& record, const std::string& value) {
    const auto is = [&](int a, int b) {
        return Rpx_SameText(value, Label(a)) || Rpx_SameText(value, Label(b));
    };
    if (is(Name::Yes, Name::True)) record.primary = true;
    if (is(Name::No, Name::False)) record.primary = false;
    return record.primary.has_value() || value.empty() || value == "?" || Rpx_Upper(value).starts_with('U');
}

bool ReadStatus(Record& record, const std::string& value) {
    const std::optional<RpxStatus> status = RpxStatus_FromLetters(value);
    record.status = status.value_or(0);
    return status.has_value();
}

// The order here is the order of lines in the written file: 6, then 11 address fields, then 9,
// which makes 26.
std::vector<Line> MakeLines() {
    std::vector<Line> lines = {
        {"VERSION:", [](const Record&) { return Rpx_Text(RpxName::ToolVersion); }, ReadVersion},
        {"MAILING #:", [](const Record& record) { return RpxSubmitData_MailingText(record.mailing); },
         ReadMailing},
        {"SEQUENCE:", [](const Record& record) { return Rpx_NumberText(record.sequence); },
         [](Record& record, const std::string& value) { return record.sequence = Number(value), true; }},
        {"PRIMARY:",
         [](const Record& record) {
             return record.primary ? Label(*record.primary ? Name::Yes : Name::No) : "";
         },
         ReadPrimary},
        DateLine("RECEIVED:", &Record::received),
        DateLine("SUBMITTED:", &Record::submitted)};
    for (const RpxAddressField& field : RpxAddressFields)
        lines.push_back(TextLine(field.data_key, field.text));
    lines.insert(
        lines.end(),
        {TextLine(OptionalKey, &Record::original_id),
         TextLine("ORIGINAL FILE:", &Record::original_file),
         TextLine("ORIGINAL FORMAT:", &Record::original_format),
         TextLine("ORIGINAL CREATOR:", &Record::original_creator),
         SizeLine("ORIGINAL SIZE:", &Record::original_size),
         SizeLine("VKW FILE SIZE:", &Record::family_file_size),
         SizeLine("VKW INDIVIDUALS:", &Record::individuals),
         TextLine("WARNINGS:", &Record::warnings),
         {"STATUS:", [](const Record& record) { return RpxStatus_ToLetters(record.status); }, ReadStatus}});
    return lines;
}

// Built once, at the first call. The set of seen keys in RpxSubmitData_FromText is compared with
// the size of this table.
const std::vector<Line>& Lines() {
    static const std::vector<Line> lines = MakeLines();
    return lines;
}

// The limit lets callers pass npos from a search that found nothing: the rest of the text is then
// used up and the reading loop ends.
void Skip(std::string_view& text, std::size_t count) { text.remove_prefix(std::min(count, text.size())); }

}  // namespace

std::string RpxSubmitData_ToText(const RpxSubmitData& record) {
    std::string text;
    // Each value passes through RpxSubmitData_Slot, because a line break inside one would start a
    // line that the reader takes for a key.
    for (const Line& line : Lines())
        text.append(line.key)
            .append(KeyWidth - line.key.size(), ' ')
            .append(RpxSubmitData_Slot(line.write(record)))
            .append(Label(Name::LineEnd));
    return text;
}

std::optional<RpxSubmitData> RpxSubmitData_FromText(std::string_view text) {
    Record record = RpxSubmitData_Init(0);
    std::set<std::string_view> seen;
    while (!text.empty()) {
        // Comparing just the start is enough: each key ends in a colon, so none is the beginning
        // of another.
        const auto line = std::ranges::find_if(Lines(), [&](const Line& line) {
            return Rpx_SameText(text.substr(0, line.key.size()), line.key);
        });
        if (line == Lines().end() || !seen.insert(line->key).second) return {};
        // Skips spaces but not line breaks. With an empty value the text now begins at the line
        // end, and the value comes out empty instead of being taken from the next line.
        Skip(text, text.find_first_not_of(' ', line->key.size()));
        const std::size_t end = text.find_first_of("\r\n");
        if (!line->read(record, RpxSubmitData_Slot(text.substr(0, end)))) return {};
        // Passes over a run of line breaks, so blank lines between entries do no harm. A last line
        // without a line end gives npos and empties the text.
        Skip(text, text.find_first_not_of("\r\n", end));
    }
    // Counts the optional key as seen whether or not it was there: 25 other keys and this one make
    // 26, and any other missing key leaves the set too small.
    seen.insert(OptionalKey);
    return seen.size() == Lines().size() ? std::optional(record) : std::nullopt;
}

void RpxSubmitData_Save(const std::string& path, const RpxSubmitData& record, bool must_be_new) {
    if (must_be_new && File_Exists(path)) Rpx_RaiseError(RPX_DAT_WRITE, path);
    Rpx_Guard(RPX_DAT_WRITE, path, [&] {
        SafeFile file(path);
        file.Write(RpxSubmitData_ToText(record));
        file.Commit();
    });
}

RpxSubmitData RpxSubmitData_Load(const std::string& path) {
    const std::optional<std::string> text = Rpx_ReadStart(path, LongestFile);
    if (!text) Rpx_RaiseSystemError(RPX_DAT_READ, path);
    const std::optional<RpxSubmitData> record = RpxSubmitData_FromText(*text);
    if (!record) Rpx_RaiseError(RPX_DAT_BAD, path);
    return *record;
}

std::optional<std::string> RpxSubmitData_LoadInfoText(const std::string& path) {
    // Asks for one byte more than is allowed, to tell a file of exactly 65535 bytes, which is
    // accepted, from a longer one.
    const std::optional<std::string> bytes = Rpx_ReadStart(path, LongestFile + 1);
    if (!bytes || bytes->empty() || bytes->size() > LongestFile) return {};
    return Rpx_Decode(*bytes);
}
