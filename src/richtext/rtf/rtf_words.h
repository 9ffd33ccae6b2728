#pragma once
// The words that the reader and the writer of RTF must agree on. See docs/rich-text.md.

#include <array>
#include <string_view>

#include "richtext/document.h"

struct RtfMarkWord {
    MarkKind kind;
    std::string_view word;
};
inline constexpr RtfMarkWord kRtfNameWords[] = {
    {MarkKind::Name, "vkwnamebegin"},        {MarkKind::NameEnd, "vkwnameend"},
    {MarkKind::FirstName, "vkwnamefirst"},   {MarkKind::FirstNameEnd, "vkwnamefirstend"},
    {MarkKind::MiddleName, "vkwnamemiddle"}, {MarkKind::MiddleNameEnd, "vkwnamemiddleend"},
    {MarkKind::Surname, "vkwnamelast"},      {MarkKind::SurnameEnd, "vkwnamelastend"},
    {MarkKind::Suffix, "vkwnamesuffix"},     {MarkKind::SuffixEnd, "vkwnamesuffixend"},
};
// A person's number is written in two halves, because RTF's numbers have 16 bits and a sign.
inline constexpr int kRtfPersonLowBits = 15;

// A bookmark's name is one of these, by LinkTarget, and a number.
inline constexpr std::array<std::string_view, 3> kRtfAnchorNames = {"entry", "endnote", "mark"};
// By the high half of pitch_and_family.
inline constexpr std::array<std::string_view, 6> kRtfFamilyWords = {"fnil",    "froman",  "fswiss",
                                                                    "fmodern", "fscript", "fdecor"};
inline constexpr std::array<std::string_view, 4> kRtfAlignWords = {"ql", "qc", "qr", "qj"};  // by ParaAlign
inline constexpr int kRtfSingleSpacing = 240;
