#include "search/location/place_regions.h"

#include <algorithm>
#include <vector>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "search/location/place_block.h"
#include "search/words/word_lines.h"
#include "search/words/word_set.h"

namespace {

// States whose two letters are also words.
enum Region { CO = 6, DE = 8, HI = 11, IN = 15, LA = 18, MT = 26, OR = 37, VA = 45 };
bool IsWeak(int region) { return region == HI || region == VA; }
bool IsPlain(int region) {
    return !IsWeak(region) && region != CO && region != DE && region != IN && region != LA && region != MT &&
           region != OR;
}

bool IsLetterOrDigit(char16_t c) { return Char_Type(c) & (CharIsLetter | CharIsDigit); }
bool HasLowerCase(std::u16string_view text) {
    return std::ranges::any_of(text, [](char16_t c) { return Char_Type(c) & CharIsLower; });
}

// Words with blanks between them, without what stands in brackets.
std::u16string Normalize(std::u16string_view place) {
    std::u16string text;
    int round = 0, square = 0;
    for (const char16_t c : std::u16string_view(std::ranges::find_if(place, IsLetterOrDigit), place.end())) {
        if (c == u'(') ++round;
        if (c == u'[') ++square;
        if (c == u')' && round) --round;
        if (c == u']' && square) --square;
        if (round || square) continue;
        if (IsLetterOrDigit(c) || c == u'.' || c == u',' || c == u';') text += c;
        if (!IsLetterOrDigit(c)) text += u' ';
    }
    return text;
}

// Up to the last letter, digit or period.
std::size_t TrimmedLength(std::u16string_view text) {
    while (!text.empty() && !IsLetterOrDigit(text.back()) && text.back() != u'.') text.remove_suffix(1);
    return text.size();
}

}  // namespace

std::u16string Region_Text(int region) {
    static const std::vector<std::u16string> names = [] {
        std::vector<std::u16string> lines;
        std::string_view text = PlaceBlock_Get().regions;
        while (const auto line = WordLine_Next(text)) lines.push_back(ToUtf16(*line));
        return lines;
    }();
    return names[region >= 0 && region < std::ssize(names) ? region : 0];
}

int Loc2aprx_PlaceCode(std::u16string_view place) {
    static const WordSet words(PlaceBlock_Get().region_words);
    const std::u16string text = Normalize(place);
    const bool capitals_tell = HasLowerCase(text) || TrimmedLength(text) == 2;

    int named = 0, local = 0, weak = 0;  // the answers, best first
    bool conflict = false;
    for (const WordSet::Match& hit : words.Scan(text)) {
        const std::u16string_view written = std::u16string_view(text).substr(hit.start, hit.length);
        if (written.find_first_of(u",;") < written.size() - 1) continue;
        const int region = hit.entry->number & 0xFF;
        if (!region) break;

        if (hit.entry->number >> 8 == RegionWordPlace) {
            conflict |= local && local != region;
            if (!local) local = region;
        } else if (hit.entry->word.size() > 2) {
            if (!named) named = region;
        } else if (Char_Type(written[0]) & CharIsUpper) {
            const bool in_capitals = capitals_tell && !HasLowerCase(written) && TrimmedLength(written) == 2;
            if (in_capitals && IsPlain(region)) return region;
            const bool ends_text = text.find_first_not_of(u' ', hit.start + hit.length) == text.npos;
            if (!named && (in_capitals || IsPlain(region) || (ends_text && region != CO && region != MT)))
                named = region;
            if (!weak && IsWeak(region)) weak = region;
        }
    }
    return named ? named : local && !conflict ? local : weak;
}
