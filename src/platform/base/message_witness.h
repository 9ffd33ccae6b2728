#pragma once
// Tests hear all that the user is told by messages and errors, whoever answers. The program itself has no such
// witness.

#include <string>

// Only errors ask so; see MessageStyle.
inline constexpr int MessageRetryCancel = 5;

using MessageWitness = void (*)(const std::u16string& text, int style, const std::u16string& title);
void Message_SetWitness(MessageWitness witness);
void Message_Witness(const std::u16string& text, int style, const std::u16string& title = {});
