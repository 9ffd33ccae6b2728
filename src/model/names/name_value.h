#pragma once
// A personal name: the text as it was typed, and where its parts lie in it. Showing a name never changes it.

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

enum NamePart { NameGiven, NameMiddle, NameSurname, NameSuffix, NamePartCount };

struct NameValue {
    // First and last character of a part. An empty part points at the end of the text with both.
    struct Place {
        std::uint8_t first = 0, last = 0;
        bool operator==(const Place&) const = default;
    };
    std::array<Place, NamePartCount> parts;
    std::u16string text;
    bool operator==(const NameValue&) const = default;
};

// A name in the family file: four words with the places of the parts (first in bits 0-5, last in 6-11), then
// the text with its closing NUL.
inline constexpr std::size_t NameMaxLength = 48;
inline constexpr std::size_t NameStoredMax = 106, NameTextAt = 8;
using StoredName = std::array<std::uint8_t, NameStoredMax>;
StoredName Name_ToStored(const NameValue& name);  // a longer text is cut
// Reads what is there, be it only the beginning; places outside the text are moved into it.
NameValue Name_FromStored(std::span<const std::uint8_t> bytes);
std::size_t Name_StoredSize(const NameValue& name);  // bytes that the name needs, 0 for an empty one

bool Name_IsEmpty(const NameValue& name);  // has none of the four parts
std::u16string_view Name_GetPart(const NameValue& name, NamePart part);

// Finds the parts of a typed name: "John Paul \van der Berg\ III", "Smith, John". Only the first 48
// characters count.
NameValue Name_SetText(std::u16string_view text);

std::u16string Name_CollapseBlanks(std::u16string_view text);  // none at the ends, and never two
// -1, 0 or 1: by surname, then given names, as they are shown.
int Name_Compare(const NameValue& a, const NameValue& b);
// The same, but names that are typed alike except for capitals differ too.
int Name_CompareExact(const NameValue& a, const NameValue& b);
