#pragma once
// The table of places as it lies in the program. tools/places writes it at build time, for this machine: a
// header, then the keys, the nodes and the three texts.

#include <cstdint>
#include <span>
#include <string_view>

struct PlaceBlock {
    struct Header {
        std::uint64_t keys, nodes, names, regions, region_words;  // how many of each; bytes for the texts
    };
    struct [[gnu::packed]] Key {  // one name of one place; sorted by key, then node
        std::uint64_t key;
        std::uint32_t node : 24, capitals : 2, weak : 2, unused : 4;
    };
    struct Node {            // the first stands for no place; one more at the end closes the last name
        std::uint32_t name;  // where it begins in `names`
        std::uint16_t parent;
        std::int16_t latitude, longitude;  // hundredths of a degree
        std::uint8_t kind, region;
    };

    std::span<const Key> keys;
    std::span<const Node> nodes;
    std::string_view names;    // UTF-8
    std::string_view regions;  // their names, one a line
    // A list for a WordSet; a number is 256 times the word's kind plus its region.
    std::string_view region_words;
};
enum RegionWordKind { RegionWordPlace = 1, RegionWordName = 2 };

const PlaceBlock& PlaceBlock_Get();
