/*
 * Finds the places where text may be parted: line ends by ICU's rules for scripts without spaces
 * and by the caller's characters for the rest, and the starts of whole characters. Text_LineEnds
 * merges both kinds of line ends into one list. The ICU iterators are shared by all calls on a
 * thread.
 */
#include <unicode/ubrk.h>

#include <algorithm>

#include "platform/base/text/line_ends.h"
#include "platform/base/text/locale.h"

namespace {

// Scripts without spaces between words. Korean has them.
bool StandsWithoutSpaces(char16_t c) {
    if (c < 0x0E00) return false;
    // The range from 0xD840 also has the second halves of all surrogate pairs, so the unit before
    // a break can be tested by itself.
    return c < 0x0F00 || (c >= 0x1000 && c < 0x10A0) || (c >= 0x1780 && c < 0x1800) ||
           (c >= 0x2E80 && c < 0xA000) || (c >= 0xD840 && c < 0xE000) || (c >= 0xF900 && c < 0xFB00) ||
           (c >= 0xFF00 && c < 0xFFE0);
}

// ICU's iterators are dear to make and cheap to use again.
UBreakIterator* IteratorOver(UBreakIteratorType type, std::u16string_view text) {
    // One for characters and one for lines on each thread. The next call for the same type sets
    // another text, and the text isn't copied: it must live as long as the iterator is used.
    thread_local UBreakIterator* iterators[2] = {};
    UBreakIterator*& iterator = iterators[type == UBRK_LINE];
    UErrorCode error = U_ZERO_ERROR;
    if (!iterator) iterator = ubrk_open(type, "", nullptr, 0, &error);
    if (iterator) ubrk_setText(iterator, text.data(), static_cast<std::int32_t>(text.size()), &error);
    return U_SUCCESS(error) ? iterator : nullptr;
}

}  // namespace

std::vector<std::size_t> Text_ScriptBreaks(std::u16string_view text) {
    std::vector<std::size_t> breaks;
    if (std::ranges::none_of(text, StandsWithoutSpaces)) return breaks;
    UBreakIterator* lines = IteratorOver(UBRK_LINE, text);
    if (!lines) return breaks;
    for (std::int32_t at = ubrk_next(lines); at != UBRK_DONE; at = ubrk_next(lines)) {
        const std::size_t place = static_cast<std::size_t>(at);
        // ICU also breaks behind spaces and at the end of the text; those places are left out.
        if (place < text.size() && StandsWithoutSpaces(text[place - 1])) breaks.push_back(place);
    }
    return breaks;
}

std::vector<LineEnd> Text_LineEnds(std::u16string_view text, std::u16string_view after,
                                   std::u16string_view before) {
    std::vector<LineEnd> ends;
    ends.reserve(text.size() / 4);
    for (const std::size_t place : Text_ScriptBreaks(text)) ends.push_back({place, place});
    const auto between_words = static_cast<std::ptrdiff_t>(ends.size());
    // As if a dropped character came before the text: blanks at its start give no empty line.
    bool dropping = true;
    // In "ab  cd-ef", with the blank in `before` and the hyphen in `after`, this gives {2, 3} and
    // {7, 7}. The second blank adds nothing.
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool drops = before.find(text[i]) != std::u16string_view::npos;
        if (after.find(text[i]) != std::u16string_view::npos)
            ends.push_back({i + 1, i + 1});
        else if (drops && !dropping)
            ends.push_back({i, i + 1});
        dropping = drops;
    }
    // Both parts are ascending by themselves, which the merge needs.
    std::ranges::inplace_merge(ends, ends.begin() + between_words, {}, &LineEnd::length);
    return ends;
}

std::size_t Text_CharacterStart(std::u16string_view text, std::size_t at) {
    // Below 0x300 there are no combining marks and no surrogates, so most calls end here without
    // ICU.
    if (at == 0 || at >= text.size() || (text[at] < 0x300 && text[at - 1] < 0x300))
        return std::min(at, text.size());
    if (U16_IS_TRAIL(text[at]) && U16_IS_LEAD(text[at - 1])) --at;  // the iterator counts from there, too
    UBreakIterator* characters = IteratorOver(UBRK_CHARACTER, text);
    if (!characters || ubrk_isBoundary(characters, static_cast<std::int32_t>(at))) return at;
    // For "e" with a combining accent behind it, 1 becomes 0. ICU's "done" is -1, hence the max.
    return static_cast<std::size_t>(std::max(ubrk_preceding(characters, static_cast<std::int32_t>(at)), 0));
}
