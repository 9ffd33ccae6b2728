/*
 * Reads and writes the values of styles. A style is a chain in the file that is parsed on first
 * use and then kept as a table in LoadedStyles. Readers ask the style, then its parent, then
 * GLOBAL, while writers change the named style alone: they copy its table, alter the copy and give
 * it to Style_Save, which renews the chain and the loaded table together. The value of a text,
 * font or bytes key is the number of a further chain, which has to be written or freed along with
 * its entry.
 */
#include "storage/styles/style_store.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <unordered_map>

#include "platform/base/text/locale.h"
#include "storage/file/streams.h"
#include "storage/records/chain.h"

namespace {

// Five 16-bit numbers and eight single bytes make 18; the 32 bytes of the face name follow, 50 in
// all.
constexpr std::size_t FontSize = 50, FaceAt = 18, FaceSize = 32;
constexpr unsigned LastLine = 2030;  // fixed places follow, which never move

// Styles that were read since the last undo or redo; a damaged one is kept as nothing.
struct LoadedStyles {
    // Style_Load hands out pointers into this map. Loading further styles doesn't move its
    // elements, so such a pointer holds until its style is saved or forgotten.
    std::unordered_map<RecordNo, std::optional<StyleTable>> tables;
};

const StyleEntry* FindEntry(const FamilyFile& file, RecordNo style, StyleKey key, StyleQualifier qualifier) {
    // A style, its parent and GLOBAL: no chain is longer, unless it runs in a circle.
    for (int level = 0; level < 3 && style != 0; ++level) {
        const StyleTable* table = Style_Load(file, style);
        if (!table) return nullptr;
        // The nearest entry of the style itself wins, even if a parent has a closer match.
        if (const StyleEntry* entry = table->FindNearest(key, qualifier)) return entry;
        style = Style_GetParent(file, *table);
    }
    return nullptr;
}

// The chain behind a value. A number that names no chain of a style, as only a damaged file has one, counts
// as none.
RecordNo ChainOf(const FamilyFile& file, std::uint32_t value) {
    // The range is checked before the type, so that Aux_GetType isn't asked about a record past
    // the end.
    return value < Aux_GetCount(file) && value != 0 && Aux_GetType(file, value) == StyleChainType ? value : 0;
}

std::optional<StyleTable> ReadTable(const FamilyFile& file, RecordNo style) {
    if (ChainOf(file, style) == 0) return std::nullopt;
    return Db_ReadDamaged([&] { return StyleTable::Load(Chain_Read(file, style), style); });
}

std::int16_t To16(std::int32_t value) {
    using Limits = std::numeric_limits<std::int16_t>;
    // Clamps instead of wrapping: 40000 becomes 32767, not -25536.
    return static_cast<std::int16_t>(std::clamp<std::int32_t>(value, Limits::min(), Limits::max()));
}

// Runs every entry through `change`, which alters it or answers false to have it removed with what it stands
// for.
template <class Change>
void ChangeEntries(FamilyFile& file, RecordNo style, Change change) {
    // `change` has to answer false before it alters the key, because Style_FreeValue tells by the
    // key whether there is a chain to free. Pictures and groups behind removed entries are not
    // deleted here.
    const StyleTable* loaded = Style_Load(file, style);
    if (!loaded) return;
    StyleTable table = *loaded;
    std::vector<StyleEntry> kept, removed;
    for (StyleEntry entry : table.Entries()) (change(entry) ? kept : removed).push_back(entry);
    table.Replace(std::move(kept));
    for (const StyleEntry& entry : removed) Style_FreeValue(file, entry);
    Style_Save(file, style, table);
}

}  // namespace

// Gives nullptr for style 0 and for one that can't be read. The failure is remembered too, so a
// damaged chain isn't parsed again at each call.
const StyleTable* Style_Load(const FamilyFile& file, RecordNo style) {
    if (style == 0) return nullptr;
    auto& tables = File_State<LoadedStyles>(file).tables;
    auto found = tables.find(style);
    if (found == tables.end()) found = tables.emplace(style, ReadTable(file, style)).first;
    return found->second ? &*found->second : nullptr;
}

// The style must have its chain already: for 0 Chain_Write would make a new one, and the table
// would be kept under 0, where Style_Load never looks.
void Style_Save(FamilyFile& file, RecordNo style, const StyleTable& table) {
    Chain_Write(file, style, table.Store(style), StyleChainType, 0);
    File_State<LoadedStyles>(file).tables[style] = table;
}

RecordNo Style_GetParent(const FamilyFile& file, const StyleTable& table) {
    if (table.parent == 0) return 0;
    // When the parent can't be read GLOBAL steps in, so the style still gets default values.
    return Style_Load(file, table.parent) ? table.parent : Style_GetGlobal(file);
}

// Style 0 forgets all styles. Pointers from Style_Load to what is forgotten must not be used
// afterwards.
void Style_Forget(const FamilyFile& file, RecordNo style) {
    auto& tables = File_State<LoadedStyles>(file).tables;
    if (style == 0) tables.clear();
    tables.erase(style);
}

// 0 may mean that no entry was found or that the one found holds 0; the caller can't tell them
// apart.
std::uint32_t Style_GetValue(const FamilyFile& file, RecordNo style, StyleKey key, StyleQualifier qualifier) {
    const StyleEntry* entry = FindEntry(file, style, key, qualifier);
    return entry ? entry->value : 0;
}

float Style_GetFloat(const FamilyFile& file, RecordNo style, StyleKey key, StyleQualifier qualifier) {
    // The value holds the bits of the float, not a rounded number: 1.5 is stored as 0x3FC00000. A
    // missing entry reads as 0.0.
    return std::bit_cast<float>(Style_GetValue(file, style, key, qualifier));
}

Bytes Style_GetBytes(const FamilyFile& file, RecordNo style, StyleKey key, StyleQualifier qualifier) {
    return Chain_Read(file, ChainOf(file, Style_GetValue(file, style, key, qualifier)));
}

std::u16string Style_GetString(const FamilyFile& file, RecordNo style, StyleKey key,
                               StyleQualifier qualifier) {
    const Bytes bytes = Style_GetBytes(file, style, key, qualifier);
    std::u16string text;
    // An odd last byte is ignored, and the text ends at the first zero unit or, without one, at
    // the end of the bytes.
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const char16_t unit = Load16(&bytes[i]);
        if (unit == 0) break;
        text += FromStoredUnit(unit);
    }
    return text;
}

LogFont Style_GetFont(const FamilyFile& file, RecordNo style, StyleKey key, StyleQualifier qualifier) {
    const Bytes bytes = Style_GetBytes(file, style, key, qualifier);
    // Covers a font that was never set as well as a chain too short to hold one.
    if (bytes.size() < FontSize)
        return {.height = 10, .weight = 400, .char_set = 1, .face = u"Times New Roman"};
    // Read as signed, so that negative heights survive: 0xFFF4 is -12.
    const auto number = [&](std::size_t at) { return static_cast<std::int16_t>(Load16(&bytes[at])); };
    LogFont font{number(0), number(2), number(4), number(6), number(8)};
    font.italic = bytes[10];
    font.underline = bytes[11];
    font.strike_out = bytes[12];
    font.char_set = bytes[13];
    font.out_precision = bytes[14];
    font.clip_precision = bytes[15];
    font.quality = bytes[16];
    font.pitch_and_family = bytes[17];
    const std::string_view face(reinterpret_cast<const char*>(&bytes[FaceAt]), FaceSize);
    // Without a zero byte all 32 bytes are the name.
    font.face = FromWindows(face.substr(0, face.find('\0')));
    return font;
}

std::vector<std::uint32_t> Style_EnumValues(const FamilyFile& file, RecordNo style, StyleKey first,
                                            StyleQualifier qualifier) {
    std::vector<std::uint32_t> values;
    // Each key is looked up by itself, parents included. The list ends at the first 0, or where
    // the next key would belong to another property: after 0x007FF comes 0x00800.
    for (StyleKey key = first; Style_Property(key) == Style_Property(first); ++key) {
        const std::uint32_t value = Style_GetValue(file, style, key, qualifier);
        if (value == 0) break;
        values.push_back(value);
    }
    return values;
}

// Stores just the number and doesn't free a chain that the old value named. Texts, fonts and bytes
// therefore go through Style_SetBytes.
void Style_SetValue(FamilyFile& file, RecordNo style, StyleKey key, std::uint32_t value,
                    StyleQualifier qualifier) {
    const StyleTable* loaded = Style_Load(file, style);
    if (!loaded) return;
    const StyleEntry* old = loaded->Find(key, qualifier);
    // Compared with the style's own entry, not the parent's, so a value equal to an inherited one
    // is still stored.
    if (old && old->value == value) return;
    StyleTable table = *loaded;
    table.Set(key, qualifier, value);
    Style_Save(file, style, table);
}

void Style_SetFloat(FamilyFile& file, RecordNo style, StyleKey key, float value, StyleQualifier qualifier) {
    Style_SetValue(file, style, key, std::bit_cast<std::uint32_t>(value), qualifier);
}

void Style_SetBytes(FamilyFile& file, RecordNo style, StyleKey key, std::span<const std::uint8_t> bytes,
                    StyleQualifier qualifier) {
    const StyleTable* loaded = Style_Load(file, style);
    // Has to come before Chain_Write, or a style that can't be read would leave behind a chain
    // that no entry names.
    if (!loaded) return;
    const StyleEntry* old = loaded->Find(key, qualifier);
    // Writes again to the chain of the style's own entry. An inherited value isn't considered,
    // since writing to its chain would change the parent; a new chain is made instead.
    const RecordNo head = Chain_Write(file, old ? ChainOf(file, old->value) : 0, bytes, StyleChainType, 0);
    // If the chain kept its number, this finds nothing to change and the table isn't written.
    Style_SetValue(file, style, key, head, qualifier);
}

void Style_SetString(FamilyFile& file, RecordNo style, StyleKey key, std::u16string_view text,
                     StyleQualifier qualifier) {
    Style_SetBytes(file, style, key, Style_PackText(text), qualifier);
}

void Style_SetFont(FamilyFile& file, RecordNo style, StyleKey key, const LogFont& font,
                   StyleQualifier qualifier) {
    Style_SetBytes(file, style, key, Style_PackFont(font), qualifier);
}

// Leaves the other lines where they are; Style_RemoveSubIndex closes the gap.
void Style_RemoveValues(FamilyFile& file, RecordNo style, unsigned sub_index, StyleQualifier qualifier) {
    ChangeEntries(file, style, [&](StyleEntry& entry) {
        return Style_SubIndex(entry.key) != sub_index || entry.qualifier != qualifier;
    });
}

void Style_RemoveSubIndex(FamilyFile& file, RecordNo style, unsigned sub_index, StyleQualifier qualifier) {
    const StyleTable* table = Style_Load(file, style);
    if (!table) return;
    // A line that moves down takes the place of a value that stays behind under another qualifier.
    const auto moves_onto = [&](const StyleEntry& entry) {
        return sub_index < LastLine && table->Find(entry.key + 1, entry.qualifier);
    };
    ChangeEntries(file, style, [&](StyleEntry& entry) {
        const unsigned line = Style_SubIndex(entry.key);
        if (line == sub_index && (entry.qualifier == qualifier || moves_onto(entry))) return false;
        if (line > sub_index && line <= LastLine) --entry.key;
        return true;
    });
}

void Style_SwapSubIndexes(FamilyFile& file, RecordNo style, unsigned x, unsigned y) {
    if (x > LastLine || y > LastLine) return;
    ChangeEntries(file, style, [&](StyleEntry& entry) {
        const unsigned line = Style_SubIndex(entry.key);
        if (line == x || line == y) entry.key = Style_Property(entry.key) | (line == x ? y : x);
        return true;
    });
}

Bytes Style_PackText(std::u16string_view text) {
    if (text.empty()) return {};
    // The extra unit stays zero and ends the text: two characters take 6 bytes.
    Bytes bytes(2 * (text.size() + 1));
    for (std::size_t i = 0; i < text.size(); ++i) Store16(&bytes[2 * i], ToStoredUnit(text[i]));
    return bytes;
}

Bytes Style_PackFont(const LogFont& font) {
    // A default font is stored as no bytes, which Style_GetFont reads as its fallback font.
    if (font == LogFont{}) return {};
    Bytes bytes(FontSize);
    const std::int32_t numbers[] = {font.height, font.width, font.escapement, font.orientation, font.weight};
    for (std::size_t i = 0; i < std::size(numbers); ++i)
        Store16(&bytes[2 * i], static_cast<std::uint16_t>(To16(numbers[i])));
    // In the order in which Style_GetFont reads bytes 10 to 17.
    const std::uint8_t flags[] = {font.italic,   font.underline,       font.strike_out,
                                  font.char_set, font.out_precision,   font.clip_precision,
                                  font.quality,  font.pitch_and_family};
    std::ranges::copy(flags, &bytes[10]);
    // At most 31 bytes, so that a zero always ends the name.
    const std::string face = ToWindows(font.face).substr(0, FaceSize - 1);
    std::ranges::copy(face, &bytes[FaceAt]);
    return bytes;
}

Bytes Style_ReadValue(const FamilyFile& file, const StyleEntry& entry) {
    return Chain_Read(file, ChainOf(file, entry.value));
}

// Goes by the kind, since a plain number could look like a chain: a Number of 12 must not free
// chain 12. Pictures and groups are left to Style_Free.
void Style_FreeValue(FamilyFile& file, const StyleEntry& entry) {
    const StyleKind kind = Style_KindOf(entry.key);
    if (kind == StyleKind::Text || kind == StyleKind::Font || kind == StyleKind::Bytes)
        Chain_Free(file, ChainOf(file, entry.value));
}
