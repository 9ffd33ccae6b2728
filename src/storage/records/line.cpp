/*
 * Reads and rewrites lines, chains of 16-bit units in which each text ends with a NUL. A text is
 * found by counting NULs, so an empty text between others keeps its own, while empty ones at the
 * end are dropped. To change one text, the line is split into parts, one part is replaced and the
 * whole chain is written again.
 */
#include "storage/records/line.h"

#include <algorithm>
#include <vector>

#include "platform/base/errors/error.h"
#include "platform/base/text/locale.h"

namespace {

// The largest even number of bytes that a chain can hold, as each unit takes two.
constexpr std::size_t max_length = 65534;

std::vector<std::u16string> ReadParts(const FamilyFile& file, RecordNo head) {
    std::vector<std::u16string> parts;
    const Bytes data = Chain_Read(file, head);
    std::u16string part;
    bool open = false;
    // A single odd byte at the end is ignored.
    for (std::size_t i = 0; i + 1 < data.size(); i += 2) {
        const char16_t unit = Load16(&data[i]);
        open = unit != 0;
        if (open) {
            part += FromStoredUnit(unit);
        } else {
            parts.push_back(std::move(part));
            // A string that was moved from has no certain content, so it is emptied for the next
            // text.
            part.clear();
        }
    }
    if (open) parts.push_back(std::move(part));  // a damaged line may lack its last NUL
    return parts;
}

}  // namespace

std::u16string Line_ReadMarked(const FamilyFile& file, RecordNo head, FIELDCODE field) {
    std::vector<std::u16string> parts = ReadParts(file, head);
    const std::size_t wanted = static_cast<std::size_t>(Line_PartOf(field));
    return wanted < parts.size() ? std::move(parts[wanted]) : std::u16string();
}

std::u16string_view Line_WithoutMark(std::u16string_view text) {
    if (text.starts_with(LineMark)) text.remove_prefix(1);
    // When the text is one mark alone, the step above has emptied it and this test fails.
    if (text.ends_with(LineMark)) text.remove_suffix(1);
    return text;
}

std::u16string Line_ReadPart(const FamilyFile& file, RecordNo head, FIELDCODE field) {
    std::u16string text = Line_ReadMarked(file, head, field);
    if (text.starts_with(LineMark) || text.ends_with(LineMark)) text = Line_WithoutMark(text);
    return text;
}

std::size_t Line_GetPartLength(const FamilyFile& file, RecordNo head, FIELDCODE field) {
    return Line_ReadPart(file, head, field).size();
}

RecordNo Line_WritePart(FamilyFile& file, RecordNo owner, RecordNo head, FIELDCODE field,
                        std::u16string_view text) {
    const int place = Line_PartOf(field);
    std::vector<std::u16string> parts = ReadParts(file, head);
    // Adds empty parts up to the field's place when the line is shorter.
    parts.resize(std::max<std::size_t>(parts.size(), static_cast<std::size_t>(place) + 1));
    std::u16string& part = parts[static_cast<std::size_t>(place)];
    part = text.substr(0, text.find(u'\0'));
    std::ranges::replace_if(
        part, [&](char16_t unit) { return !Line_MayHold(field, unit); }, u' ');
    while (!parts.empty() && parts.back().empty()) parts.pop_back();

    Bytes data;
    for (const std::u16string& each : parts) {
        const std::size_t start = data.size();
        // The added bytes are zero, which supplies the NUL: "A", "" and "B" take 4 + 2 + 4 = 10
        // bytes.
        data.resize(start + 2 * (each.size() + 1));
        for (std::size_t i = 0; i < each.size(); ++i) Store16(&data[start + 2 * i], ToStoredUnit(each[i]));
    }
    if (data.size() > max_length) Error(ErrorUnknown);
    // Subtracting the place gives the first field of the group, so the chain's type is the same
    // whichever text was written.
    return Chain_Write(file, head, data, field - place, owner);
}
