#pragma once
// The sources of a report: the name indexes that the search went through. A hit names its source by its
// number, from 1, and the source's flags tell how the hit is stored. Texts are 8-bit, in the Western Windows
// page.

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "namesearch/report/report_bytes.h"
#include "platform/base/dates/date.h"

enum NsSourceFlags : std::uint16_t {
    SourceSearchable = 1,
    SourceUnique = 2,  // one hit for a person and a record
    SourceFlag2 = 4,   // only together with SourceUnique
    SourceHasDate = 8,
    SourceHasPlace = 16,
    // Its hits have an extension value, the key of their record. These sources come first.
    SourceExtended = 32,
    SourceByRecord = 64,  // with SourceExtended: hits of one record are one finding
    SourceOfCouples = 128,
};

inline constexpr int NsOnlineSourceId = 1001;
inline constexpr std::size_t NsMostSources = 4095;  // a hit has 12 bits for it
inline constexpr std::uint32_t NsOldestList = 6, NsFirstOnlineList = 1 << 24;

// How the online service lays out a hit of the source.
struct NsLayout {
    enum Kind { NoKind, ExtensionItem, DateItem, PlaceItem };
    std::array<std::uint32_t, 30> codes{};  // up to the first 0
    std::uint32_t record_length = 0;
    std::uint32_t has_code_8 = 0;
    std::uint32_t short_length = 0;

    static int KindOf(std::uint32_t code);  // NoKind for a code that is none
    static int WidthOf(std::uint32_t code);
    bool operator==(const NsLayout&) const = default;
};

// What only a search engine would understand is named by its field in the description (source_record.h), and
// kept.
struct NsSource {
    std::uint16_t id = 0;
    std::uint16_t flags = 0;
    std::array<std::string, 3> names;  // the first is what it is called
    std::string text142, text143, text144, text148;
    float number145 = 0, number146 = 0;
    std::uint32_t number147 = 0;
    DateValue date147;
    std::uint32_t code_char = 0;  // a list's source without one isn't taken into a report
    std::uint16_t range_first = 0, range_last = 0, count153 = 0, number155 = 0;
    std::vector<std::uint16_t> list152, list154;
    std::array<std::uint16_t, 4> list157{};
    double number156 = 0;
    NsLayout layout;

    bool Has(unsigned all) const { return (flags & all) == all; }
    bool IsOnline() const { return id == NsOnlineSourceId; }
    bool IsSearchable() const { return Has(SourceSearchable) || IsOnline(); }
    bool IsExtended() const { return Has(SourceExtended); }
    bool HasItem(NsLayout::Kind kind) const;  // by its layout, or without one by its flags
    bool operator==(const NsSource&) const = default;
};

struct NsKeyTexts {
    std::string first, second;
    bool operator==(const NsKeyTexts&) const = default;
};

struct NsReport {
    std::uint32_t version = 0;  // of the list
    std::uint16_t first_disc_number = 0;
    std::uint8_t disc_count = 0;
    std::string disc_letters;  // with which the surnames of each disc begin
    std::string index_title;
    std::uint32_t size_figure = 0;  // comes with a list, and isn't stored
    std::vector<NsSource> sources;
    std::vector<std::uint32_t> versions;  // of all lists that the report was made with
    // The records that online hits name, with their texts once these are fetched.
    std::map<std::uint32_t, std::optional<NsKeyTexts>> keys;

    int SourceCount() const { return static_cast<int>(sources.size()); }
    const NsSource& Source(int number) const;  // a blank one for a number that is none
    int FindSource(int id) const;              // the first one's number; 0 for none
    bool IsCurrentLayout() const { return version != 0 && version != NsOldestList; }
    std::u16string SourceName(int number) const;  // as the user reads it
    std::u16string DiscLabel(int disc) const;     // from 1: "Surnames A to F of ..."
    void NoteVersion();
    std::uint32_t MaxVersion() const;

    // Takes in a newer list: sources that are known are refreshed, others added, none dropped. A source of
    // which `has_hits` says so keeps the flags by which they are read. Answers the new number of each old
    // source, under its old one. Raises ErrorDamagedBuffer, with nothing changed, when there would be too
    // many.
    std::vector<int> Merge(const NsReport& list, const std::function<bool(int number)>& has_hits);

    // The packed form in the report's stream: source_block.cpp. Whoever reads a damaged one gets 211.
    Bytes Serialise() const;
    static NsReport Deserialise(ByteSpan packed);
    // Calls `found` with the number of each rule that a packed list breaks. False when it is of no use.
    static bool Check(ByteSpan packed, const std::function<void(int rule)>& found);
};
