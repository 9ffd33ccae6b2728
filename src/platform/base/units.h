#pragma once
// Files keep lengths in inches; people may read and type them in centimetres.

constexpr float Units_InchesToCm(float inches) { return inches * 2.54f; }
constexpr float Units_CmToInches(float centimetres) { return centimetres / 2.54f; }
