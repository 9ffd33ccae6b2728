#pragma once
// How the name of a person or a household is written in reports, labels and charts. Each individual may have
// a format of its own, which also holds the individual's title.

#include <cstdint>
#include <span>
#include <string>

#include "storage/styles/style.h"

enum PrefixKind {  // before the name
    PrefixNone,
    PrefixOwnText,
    PrefixHousehold,     // the word for a household
    PrefixCoupleTitles,  // the title as the style places it
    PrefixEachTitle,     // each person's
};
enum CaptionKind {  // behind it
    CaptionNone,
    CaptionOwnText,
    CaptionSeveral,    // the word for several people
    CaptionChildren,   // for children
    CaptionByChildren  // and those behind it: for a son, a daughter, or several
};

enum AkaMode { AkaInPlace, AkaInQuotes };  // of the name, or within it

inline constexpr int ItemOwnText = PrefixOwnText;  // as the kind of either

struct ItemFormatPart {
    int style = 0;              // of the name
    bool married_name = false;  // a wife bears her husband's surname, as she chose
    bool wife_first = false;
    bool joint = false;  // a couple is written as one name
    bool plural = false;
    bool with_children = false;  // those who share the address
    int prefix_kind = PrefixNone;
    int caption_kind = CaptionNone;
    std::u16string prefix_text;  // 25 characters are kept, and only with PrefixOwnText
    std::u16string caption_text;
    bool operator==(const ItemFormatPart&) const = default;
};

struct ItemFormat {
    bool use_aka = false;
    bool capitals = false;       // of the surname
    bool default_marker = true;  // an individual's IND_DEFAULT_NAME
    int aka_mode = AkaInPlace;
    ItemFormatPart individual, second, household;
    bool operator==(const ItemFormat&) const = default;
};

ItemFormat ItemFmt_Default();
// Stored form; empty bytes are the default.
Bytes ItemFmt_Save(const ItemFormat& format);
ItemFormat ItemFmt_Load(std::span<const std::uint8_t> bytes);

// The format that a view keeps for one of its lines, under Opt::NameOptions | line.
inline ItemFormat Style_GetItemOptions(const FamilyFile& file, RecordNo style, StyleKey key) {
    return ItemFmt_Load(Style_GetBytes(file, style, key));
}
inline void Style_SetItemOptions(FamilyFile& file, RecordNo style, StyleKey key, const ItemFormat& format) {
    Style_SetBytes(file, style, key, ItemFmt_Save(format));
}
