/*
 * Turns the format of a name into a compact byte record and back. The record is one word of flags,
 * followed by those of the three parts that differ from the standard format, each with its own
 * texts when it has any. Saving compares with the standard format and sets a flag for each part it
 * writes; loading starts from the same standard format and replaces just the flagged parts. Both
 * directions share the constants and the part order below, so a change to either, or to the
 * standard format itself, gives another meaning to bytes already stored.
 */
#include "model/fields/item_format.h"

#include <algorithm>
#include <array>

#include "model/names/name_format.h"
#include "platform/base/text/locale.h"

namespace {

// Layout of the flag word: bits 0 to 2 are the switches, bits 3 to 5 tell which parts follow (8,
// 16, 32), and the aka mode starts at bit 6 and takes 16 bits.
constexpr std::uint32_t use_aka = 1, capitals = 2, default_marker = 4, first_stored_part = 8;
constexpr int aka_mode_shift = 6;
// A part's code keeps the style in its low 27 bits and the five switches in bits 27 to 31, so a
// style must fit in 27 bits.
constexpr std::uint32_t style_mask = (1u << 27) - 1, married_name = 1u << 27, wife_first = 1u << 28,
                        joint = 1u << 29, plural = 1u << 30, with_children = 1u << 31;
// Four bytes of code and one for each kind make 6. A text takes 26 units, or 52 bytes, however
// short it is.
constexpr std::size_t part_size = 6, text_units = 26;

// The position here gives both a part's flag bit and its place among the stored bytes.
constexpr std::array parts = {&ItemFormat::individual, &ItemFormat::second, &ItemFormat::household};

void Append16(Bytes& out, std::uint32_t value) {
    out.resize(out.size() + 2);
    Store16(&out[out.size() - 2], static_cast<std::uint16_t>(value));
}

// The rest of the field is filled with zeros, so that the reader finds the end of the text at the
// first zero and the next item at a fixed distance.
void AppendText(Bytes& out, const std::u16string& text) {
    const std::size_t length = Text_CharacterStart(text, text_units - 1);
    for (std::size_t i = 0; i < text_units; ++i) Append16(out, i < length ? ToStoredUnit(text[i]) : 0);
}

void AppendPart(Bytes& out, const ItemFormatPart& part) {
    const std::uint32_t code = (static_cast<std::uint32_t>(part.style) & style_mask) |
                               (part.married_name ? married_name : 0) | (part.wife_first ? wife_first : 0) |
                               (part.joint ? joint : 0) | (part.plural ? plural : 0) |
                               (part.with_children ? with_children : 0);
    Append16(out, code);
    Append16(out, code >> 16);
    out.push_back(static_cast<std::uint8_t>(part.prefix_kind));
    out.push_back(static_cast<std::uint8_t>(part.caption_kind));
    // A text with any other kind isn't written, so it is gone after saving and loading.
    if (part.prefix_kind == PrefixOwnText) AppendText(out, part.prefix_text);
    if (part.caption_kind == CaptionOwnText) AppendText(out, part.caption_text);
}

// What a damaged record lacks stays as it is.
struct Reader {
    std::span<const std::uint8_t> left;

    // All or nothing: when fewer bytes are left than asked for, it gives an empty span and uses up
    // none.
    std::span<const std::uint8_t> Take(std::size_t size) {
        if (left.size() < size) return {};
        const auto taken = left.first(size);
        left = left.subspan(size);
        return taken;
    }
    void Read(std::u16string& text) {
        const auto bytes = Take(2 * text_units);
        for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
            const char16_t unit = Load16(&bytes[i]);
            if (!unit) break;
            text += FromStoredUnit(unit);
        }
    }
    void Read(ItemFormatPart& part) {
        const auto bytes = Take(part_size);
        if (bytes.empty()) return;
        const std::uint32_t code = Load32(bytes.data());
        // The whole part is replaced, the default's kinds included. Its texts start empty because
        // reading a text appends to it.
        part = {static_cast<int>(code & style_mask),
                (code & married_name) != 0,
                (code & wife_first) != 0,
                (code & joint) != 0,
                (code & plural) != 0,
                (code & with_children) != 0,
                bytes[4],
                bytes[5],
                {},
                {}};
        if (part.prefix_kind == PrefixOwnText) Read(part.prefix_text);
        if (part.caption_kind == CaptionOwnText) Read(part.caption_text);
    }
};

}  // namespace

ItemFormat ItemFmt_Default() {
    ItemFormat format;
    format.individual.style = NameMiddleInitial;
    format.individual.prefix_kind = PrefixEachTitle;
    format.second.style = NameFirstAndLast;
    format.second.married_name = format.second.joint = true;
    format.household.style = NameMiddleInitial;
    format.household.married_name = true;
    format.household.prefix_kind = PrefixHousehold;
    format.household.caption_kind = CaptionSeveral;
    return format;
}

Bytes ItemFmt_Save(const ItemFormat& format) {
    const ItemFormat standard = ItemFmt_Default();
    std::uint32_t flags = (format.use_aka ? use_aka : 0) | (format.capitals ? capitals : 0) |
                          (format.default_marker ? default_marker : 0) |
                          static_cast<std::uint16_t>(format.aka_mode) << aka_mode_shift;
    // Room for the flags, which are complete only after the loop has added the bits of the stored
    // parts. If just the household differs and has no text of its own, they are 4 + 32 = 36 and
    // the result is 4 + 6 = 10 bytes.
    Bytes out(4);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (format.*parts[i] == standard.*parts[i]) continue;
        flags |= first_stored_part << i;
        AppendPart(out, format.*parts[i]);
    }
    // This value means that no part was stored and no switch differs. A format that differs only
    // by a cleared default marker has flags 0 and is kept as four zero bytes, so it isn't taken
    // for the default.
    if (flags == default_marker) return {};
    Store32(out.data(), flags);
    return out;
}

ItemFormat ItemFmt_Load(std::span<const std::uint8_t> bytes) {
    ItemFormat format = ItemFmt_Default();
    Reader reader{bytes};
    const auto word = reader.Take(4);
    if (word.empty()) return format;
    const std::uint32_t flags = Load32(word.data());
    format.use_aka = flags & use_aka;
    format.capitals = flags & capitals;
    format.default_marker = flags & default_marker;
    format.aka_mode = static_cast<std::uint16_t>(flags >> aka_mode_shift);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        // The shift binds tighter than the &, so this tests 8, 16 and 32 in turn. A part without
        // its bit has no bytes and keeps its default.
        if (flags & first_stored_part << i) reader.Read(format.*parts[i]);
    }
    return format;
}
