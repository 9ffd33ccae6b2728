#pragma once
// Data that people can read and edit, and that programs read as bytes.

#include <cstdint>
#include <string_view>
#include <vector>

//     words 1850 -3     two numbers of two bytes, little end first; also: bytes, longs (the default: four
//     bytes) "Abe" "Abraham"   letters with a zero at the end; escapes as in the texts # a comment
// A word that is none of these is logged and gives nothing.
std::vector<std::uint8_t> DataTable_Compile(std::string_view text);
