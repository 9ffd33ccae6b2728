/*
 * Answers whether a tip or a cue card may show, and stores what the user switches. kRows leads
 * from the numbers of tips and cards to areas, each of them one bit. Either aid has its own mask
 * in the settings, with a bit set where the aid is off. A question about one tip or card goes
 * through AreaOf to its bit, which IsOn holds against AreasOff; changes go through Switch.
 */
#include "viewkit/help_aids.h"

#include <cstdint>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "texts/labels.h"

namespace {

constexpr std::string_view kSection = "Preferences";

// The settings hold the bits of the areas in which an aid is off.
constexpr struct HelpAidRow {
    // Rows may share a bit: the tips from 100, 1400, 1600, 1700 and 1800 are all switched with bit
    // 0.
    int bit;
    int tips;  // the first of its hundred texts
    int card;
} kRows[] = {
    {0, 100, 1},   {0, 1400, 0},   {0, 1600, 0},   {0, 1700, 0}, {0, 1800, 0},   {1, 200, 2},
    {2, 300, 3},   {3, 400, 4},    {4, 500, 5},    {5, 600, 6},  {6, 700, 7},    {7, 800, 8},
    {8, 900, 9},   {9, 1000, 10},  {10, 1500, 14}, {11, 0, 13},  {12, 1100, 11}, {13, 1200, 0},
    {14, 1300, 0}, {15, 1900, 15}, {16, 0, 16},    {17, 0, 17},  {18, 0, 18},    {19, 2000, 19},
    {20, 0, 20},   {21, 0, 21},    {22, 0, 22},    {23, 0, 27},  {24, 200, 28},  {25, 300, 29},
};

int NumberIn(const HelpAidRow& row, HelpAid aid) { return aid == HelpAid::Bubbles ? row.tips : row.card; }
std::string_view KeyOf(HelpAid aid) { return aid == HelpAid::Bubbles ? "BubbleHelp" : "CueCards"; }

std::uint32_t AreasWith(HelpAid aid) {
    std::uint32_t bits = 0;
    for (const HelpAidRow& row : kRows)
        if (NumberIn(row, aid)) bits |= 1u << row.bit;
    return bits;
}

// 0 for none.
std::uint32_t AreaOf(HelpAid aid, int number) {
    // The first match wins: 200 stands in the rows of bits 1 and 24 and gives bit 1. A 0 in a row
    // means that the area lacks this aid, so the number 0 must not match it.
    for (const HelpAidRow& row : kRows)
        if (number && NumberIn(row, aid) == number) return 1u << row.bit;
    return 0;
}

// Stored bits of areas that lack this aid are dropped, or HelpTools_GetState could miss that
// everything is off.
std::uint32_t AreasOff(HelpAid aid) {
    return static_cast<std::uint32_t>(Ini_GetLong(kSection, KeyOf(aid), 0)) & AreasWith(aid);
}

void Switch(HelpAid aid, std::uint32_t areas, bool on) {
    Ini_PutInt(kSection, KeyOf(aid), on ? AreasOff(aid) & ~areas : AreasOff(aid) | areas);
}

// A number without an area gives no bit, and so false.
bool IsOn(HelpAid aid, int number) { return AreaOf(aid, number) & ~AreasOff(aid); }

}  // namespace

bool Bubble_IsOn() { return Ini_GetBool(Label(Name::ProgramSection), Label(Name::HelpAidsKey), true); }

std::u16string Bubble_ReadTip(int text) { return Text_ReplaceTokens(String_InstLoad(text)); }

std::u16string Bubble_GetTip(int text) {
    return Bubble_IsOn() && HelpTools_IsBubbleOn(text) ? Bubble_ReadTip(text) : u"";
}

void HelpTools_Init() {
    // Cards count as on while one area still has them, but tips count as off once one area lacks
    // them.
    const bool has_cards = HelpTools_GetState(HelpAid::CueCards) != HelpAidState::Off;
    Telemetry("Help Tool", has_cards ? "Cue Card->On" : "Cue Card->Off");
    Telemetry("Help Tool", AreasOff(HelpAid::Bubbles) ? "Bubble Help->Off" : "Bubble Help->On");
}

// Tip 1437 is looked up as 1400.
bool HelpTools_IsBubbleOn(int text) { return IsOn(HelpAid::Bubbles, text / 100 * 100); }
bool HelpTools_IsCueOn(int card) { return IsOn(HelpAid::CueCards, card); }
void HelpTools_SetCueOn(int card, bool on) { Switch(HelpAid::CueCards, AreaOf(HelpAid::CueCards, card), on); }

HelpAidState HelpTools_GetState(HelpAid aid) {
    const std::uint32_t off = AreasOff(aid);
    return !off ? HelpAidState::On : off == AreasWith(aid) ? HelpAidState::Off : HelpAidState::Mixed;
}

void HelpTools_SetAll(HelpAid aid, bool on) { Switch(aid, AreasWith(aid), on); }
