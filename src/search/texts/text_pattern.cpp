#include "search/texts/text_pattern.h"

#include <array>

#include "platform/base/text/composing.h"
#include "platform/base/text/locale.h"

namespace {

// Through the capital, so that both Greek forms of s are one letter.
const std::array<char16_t, 0x10000>& Folds() {
    static const auto folds = [] {
        std::array<char16_t, 0x10000> all;
        for (std::size_t c = 0; c < all.size(); ++c)
            all[c] = Char_To(Char_To(static_cast<char16_t>(c), CharUpper), CharLower);
        return all;
    }();
    return folds;
}

}  // namespace

bool Text_IsWordCharacter(char16_t c) {
    return (Char_Type(c) & (CharIsLetter | CharIsDigit)) || (c >= u'\u0300' && c <= u'\u036F');
}

TextPattern::TextPattern(std::u16string_view sought, PatternOptions options)
    : folded_(Text_Compose(sought)), options_(options) {
    if (options.match_case) return;
    for (char16_t& c : folded_) c = Folds()[c];
}

bool TextPattern::IsIn(std::u16string_view text) const {
    return (Text_IsComposed(text) ? Find(text) : Find(Text_Compose(text))).has_value();
}

std::optional<TextSpan> TextPattern::Find(std::u16string_view text, std::size_t from) const {
    if (folded_.empty()) return {};
    const char16_t* const folds = options_.match_case ? nullptr : Folds().data();
    const auto cuts_word = [&](std::size_t at) {
        return at > 0 && at < text.size() && Text_IsWordCharacter(text[at - 1]) &&
               Text_IsWordCharacter(text[at]);
    };
    for (std::size_t start = from; start + folded_.size() <= text.size(); ++start) {
        std::size_t at = 0;
        while (at < folded_.size() && (folds ? folds[text[start + at]] : text[start + at]) == folded_[at])
            ++at;
        if (at < folded_.size()) continue;
        const TextSpan found{start, at};
        if (options_.whole_words && (cuts_word(start) || cuts_word(found.End()))) continue;
        return found;
    }
    return {};
}
