#pragma once
// "1905-06" is a month, or two years. DateFromString answers such a text with this error, and all the same with
// the likelier date, for those who can't ask. Its message is text 1570 + error, like those in date.h.

inline constexpr int DateTwoMeanings = 12;
