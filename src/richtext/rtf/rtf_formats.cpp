/*
 * Turns single RTF control words into changes of a character or paragraph format, or into the
 * character they stand for. Most words are looked up in tables that lead to a member of the
 * format, and the few with rules of their own follow in a chain. The two apply functions return
 * false for a word they don't know, so that a caller can try one after the other. What has to last
 * from one paragraph word to the next is kept in RtfParagraphState.
 */
#include "richtext/rtf/rtf_formats.h"

#include <algorithm>
#include <map>
#include <set>

#include "richtext/rtf/rtf_words.h"

namespace {

constexpr int kMostTwips = 32767;
constexpr int kMostHalfPoints = 2000;
constexpr std::size_t kMostTabs = 1024;

template <typename Value>
using ByWord = std::map<std::string_view, Value>;

// A new on/off word needs just a line here. Several kinds of underline share one member, so "ul0"
// also ends what "uldb" began.
const ByWord<bool CharFormat::*> kCharacterSwitches = {{"b", &CharFormat::bold},
                                                       {"i", &CharFormat::italic},
                                                       {"ul", &CharFormat::underline},
                                                       {"uld", &CharFormat::underline},
                                                       {"uldb", &CharFormat::underline},
                                                       {"ulw", &CharFormat::underline},
                                                       {"strike", &CharFormat::strike_out},
                                                       {"striked", &CharFormat::strike_out},
                                                       {"scaps", &CharFormat::small_caps}};
const ByWord<RichScript> kScripts = {{"super", RichScript::Raised},
                                     {"up", RichScript::Raised},
                                     {"sub", RichScript::Lowered},
                                     {"dn", RichScript::Lowered},
                                     {"nosupersub", RichScript::Normal}};
const ByWord<int ParaFormat::*> kLengths = {{"li", &ParaFormat::left_indent},
                                            {"ri", &ParaFormat::right_indent},
                                            {"fi", &ParaFormat::first_indent},
                                            {"sb", &ParaFormat::space_before},
                                            {"sa", &ParaFormat::space_after}};
const ByWord<bool ParaFormat::*> kParagraphSwitches = {{"pagebb", &ParaFormat::page_break_before},
                                                       {"keepn", &ParaFormat::keep_with_next}};

// Clamps in twips, before the conversion, so no later sum has to deal with a huge number. A word
// without a number counts as 0.
int LengthOf(const RtfToken& token, int least) {
    return Rich_FromTwips(std::clamp(token.number.value_or(0), least, kMostTwips));
}

// Keeps the tabs sorted by position, which the binary search relies on. Of two tabs at one
// position the first stays. next_tab is cleared even if nothing was inserted, or its alignment and
// dots would pass to the following tab.
void AddTab(RtfParagraphState& state, int position) {
    std::vector<TabStop>& tabs = state.format.tabs;
    state.next_tab.position = position;
    const auto place = std::ranges::lower_bound(tabs, position, {}, &TabStop::position);
    if (tabs.size() < kMostTabs && (place == tabs.end() || place->position != position))
        tabs.insert(place, state.next_tab);
    state.next_tab = {};
}

}  // namespace

bool Rtf_ApplyToCharacters(const RtfToken& token, CharFormat& format) {
    // A missing number isn't equal to 0, so "b" and "b1" switch on and just "b0" switches off. In
    // the same way "up0" brings the script back to normal.
    const bool on = token.number != 0;
    if (const auto found = kCharacterSwitches.find(token.word); found != kCharacterSwitches.end())
        format.*found->second = on;
    else if (const auto script = kScripts.find(token.word); script != kScripts.end())
        format.script = on ? script->second : RichScript::Normal;
    else if (token.word == "ulnone")
        format.underline = false;
    else if (token.word == "fs")
        format.half_points = std::clamp(token.number.value_or(24), 2, kMostHalfPoints);
    else
        return false;
    return true;
}

// The order of words matters: alignment and dots wait in next_tab until "tx" gives the position,
// and "sl" has to come before the "slmult" that uses it. "pard" clears those waiting values along
// with the format. First-line indents may be negative, the other lengths may not. Line spacing is
// a percentage rounded to the nearest: an "sl" of one and a half times kRtfSingleSpacing gives
// 150, and less than 50 is raised to 50.
bool Rtf_ApplyToParagraph(const RtfToken& token, RtfParagraphState& state) {
    ParaFormat& format = state.format;
    const std::string_view word = token.word;
    if (const auto length = kLengths.find(word); length != kLengths.end())
        format.*length->second = LengthOf(token, word == "fi" ? -kMostTwips : 0);
    else if (const auto found = kParagraphSwitches.find(word); found != kParagraphSwitches.end())
        format.*found->second = token.number != 0;
    else if (const auto align = std::ranges::find(kRtfAlignWords, word); align != kRtfAlignWords.end())
        format.align = static_cast<ParaAlign>(align - kRtfAlignWords.begin());
    else if (word == "pard")
        state = {};
    else if (word == "sl")
        state.spacing = std::clamp(token.number.value_or(0), 0, 10 * kRtfSingleSpacing);
    else if (word == "slmult")  // without it the spacing is a fixed height, which we don't have
        format.line_spacing =
            token.number == 1 && state.spacing > 0
                ? std::max(50, (state.spacing * 100 + kRtfSingleSpacing / 2) / kRtfSingleSpacing)
                : 100;
    else if (word == "tqr" || word == "tqdec" || word == "tqc")
        state.next_tab.align = word == "tqc" ? TabAlign::Center : TabAlign::Right;
    else if (word == "tldot")
        state.next_tab.dots = true;
    else if (word == "tx")
        AddTab(state, LengthOf(token, 0));
    else
        return false;
    return true;
}

// Table cells become tabs, so a row reads as one line of text. The one-character words are those
// that the tokenizer makes of a backslash and a symbol.
char16_t Rtf_CharacterOf(std::string_view word) {
    static const ByWord<char16_t> characters = {
        {"tab", u'\t'},      {"cell", u'\t'},  {"nestcell", u'\t'}, {"line", kRichLineBreak},
        {"emdash", u'—'},    {"endash", u'–'}, {"emspace", 0x2003}, {"enspace", 0x2002},
        {"bullet", u'•'},    {"lquote", u'‘'}, {"rquote", u'’'},    {"ldblquote", u'“'},
        {"rdblquote", u'”'}, {"~", 0x00A0},    {"_", 0x2011},       {"ltrmark", 0x200E},
        {"rtlmark", 0x200F}, {"zwj", 0x200D},  {"zwnj", 0x200C}};
    const auto found = characters.find(word);
    return found == characters.end() ? 0 : found->second;
}

char16_t Rtf_SymbolOf(char16_t c) {
    constexpr std::pair<char16_t, char16_t> bullets[] = {
        {0xB7, u'•'}, {0xA7, u'▪'}, {0xA8, u'◻'}, {0xD8, u'➢'}, {0xFC, u'✓'}, {0xE0, u'→'},
        {u'l', u'●'}, {u'n', u'■'}, {u'q', u'❑'}, {u'u', u'◆'}, {u'v', u'❖'}};
    // Symbol fonts are often addressed in the private range from 0xF000: 0xF0B7 is looked up as
    // 0xB7. A code without an entry is returned as it came, with its high byte.
    const char16_t code = (c & 0xFF00) == 0xF000 ? c & 0xFF : c;
    const auto found = std::ranges::find(bullets, code, &std::pair<char16_t, char16_t>::first);
    return found == std::end(bullets) ? c : found->second;
}

// The reader asks this after it has dealt with footnotes, pictures and the groups it collects, so
// "footnote" within ordinary text doesn't end up hidden.
bool Rtf_IsHiddenPart(std::string_view word) {
    static const std::set<std::string_view> parts = {
        "stylesheet", "info",    "pict",    "object",  "header",     "headerl",    "headerr", "headerf",
        "footer",     "footerl", "footerr", "footerf", "footnote",   "annotation", "xe",      "tc",
        "listtable",  "revtbl",  "filetbl", "shp",     "nonshppict", "template"};
    return parts.contains(word);
}
