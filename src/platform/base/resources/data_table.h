#pragma once
// Data that people can read and edit, and that programs read as bytes: resources/data/*.table.
//
//     words 1850 -3      two numbers of two bytes each, little end first
//     bytes 7 longs 12   a number of one byte, and one of four, as numbers are at first
//     "Abe" "Abraham"    letters with a zero at the end; escapes as in the texts
//     # a comment

#include <cstdint>
#include <string_view>
#include <vector>

// Empty when a word is none of these; the log names it.
std::vector<std::uint8_t> DataTable_Compile(std::string_view text);
