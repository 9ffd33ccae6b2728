#pragma once
// Which way a text runs. A paragraph has one direction, that of its first letter that has one: Hebrew, Arabic
// and their like run from the right. All its lines have it.
//
// Beside such a name figures and signs would change sides: "1934 - 1864". So what is put together from a name
// and something else takes the name as a piece. Its marks have no width and are for drawing only: nothing
// that is stored, exported, copied, compared or searched may have them.

#include <string>
#include <string_view>
#include <vector>

#include "platform/base/resources/texts.h"

bool Text_RunsFromRight(std::u16string_view paragraph);
bool Text_HasFromRight(std::u16string_view text);  // some letter

// Words that keep their own order, and leave that of the text around them alone. Others than those from right
// to left come back as they are. Two names with the program's "and" between them are two pieces.
inline constexpr char16_t TextPieceBegin = 0x2068, TextPieceEnd = 0x2069;
std::u16string Text_AsPiece(std::u16string words);
std::u16string Text_WithoutPieces(std::u16string_view text);
// As Text_Format, for sentences that are shown: each text among the arguments is a piece.
std::u16string Text_Sentence(std::u16string_view format, std::vector<TextArg> arguments);
bool Text_IsDirectionMark(char16_t c);

// `line`, a part of `text`, marked so that it is drawn by itself as it stands in its paragraph.
std::u16string Text_LineOf(std::u16string_view text, std::u16string_view line);

struct DirectionRun {
    std::size_t begin = 0, end = 0;
    bool from_right = false;
};
// The parts of a line in the order of their places, from left to right.
std::vector<DirectionRun> Text_DirectionRuns(std::u16string_view paragraph, std::size_t begin,
                                             std::size_t end, bool from_right);
