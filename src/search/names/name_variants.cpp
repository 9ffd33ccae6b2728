/*
 * Splits up to three texts into words at blanks, and each word into the spellings that its slashes
 * and brackets allow. Match_StartVariants stores the texts; Match_NextVariant hands out the
 * current word's spellings in turn and fetches the next word when they are used up. The texts
 * change on the way: surplus blanks before a word go, and Match_ReplaceVariantWord writes a
 * correction in, which must happen before the next word is fetched.
 */
#include "search/names/name_variants.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t kThirdText = 2;
constexpr std::size_t kMostSpellings = 4096;  // of one alternative: each pair of brackets doubles them

// Without and with each part in brackets; the first of them changes fastest. None when it is malformed.
std::vector<std::u16string> Spellings(std::u16string_view written) {
    // One empty spelling to start with, so that letters have something to be added to. "a(b)(c)"
    // grows to a, ab, ac, abc.
    std::vector<std::u16string> spellings(1);
    while (!written.empty()) {
        const char16_t c = written.front();
        if (c == u')' || c == u']') return {};
        if (c != u'(' && c != u'[') {
            for (std::u16string& spelling : spellings) spelling += c;
            written.remove_prefix(1);
            continue;
        }
        // The next bracket of any kind must be the partner, so "(a(b))" and "(a]" both count as
        // malformed.
        const std::size_t closing = written.find_first_of(u"()[]", 1), count = spellings.size();
        if (closing == written.npos || written[closing] != (c == u'(' ? u')' : u']') ||
            count == kMostSpellings)
            return {};
        for (std::size_t i = 0; i < count; ++i)
            spellings.push_back(spellings[i] + std::u16string(written.substr(1, closing - 1)));
        written.remove_prefix(closing + 1);
    }
    return spellings;
}

std::vector<NameVariant> VariantsOf(std::u16string_view word, std::size_t text) {
    const bool enclosed = word.starts_with(u'(') && word.ends_with(u')');
    if (text == kThirdText && enclosed && word.find_first_of(u"()", 1) != word.size() - 1)
        return {{std::u16string(word), VariantFinding::BracketInBrackets}};

    std::vector<NameVariant> variants;
    // With `<=` a slash at the end counts: "Smith/" gives Smith and an empty, malformed
    // alternative. The result therefore has at least one element, which GoToNextWord needs for
    // front().
    for (std::size_t at = 0; at <= word.size();) {
        const std::size_t end = std::min(word.find(u'/', at), word.size());
        const std::u16string_view alternative = word.substr(at, end - at);
        const std::vector<std::u16string> spellings = Spellings(alternative);
        if (spellings.empty()) variants.push_back({std::u16string(alternative), VariantFinding::Malformed});
        for (const std::u16string& spelling : spellings)
            variants.push_back(
                {spelling, spelling.empty() ? VariantFinding::Malformed : VariantFinding::None});
        at = end + 1;
    }
    for (NameVariant& variant : variants) variant.of_first_text = text == 0;
    return variants;
}

bool GoToNextWord(NameVariants& v) {
    for (; v.text < v.texts.size(); ++v.text, v.end = 0) {
        std::u16string& text = v.texts[v.text];
        const std::size_t found = text.find_first_not_of(u' ', v.end);
        if (found == text.npos) continue;
        // One blank stays behind the previous word, none at the start of a text. With end at 4 and
        // found at 7, begin is 5 and two blanks go.
        v.begin = std::min(v.end ? v.end + 1 : 0, found);
        text.erase(v.begin, found - v.begin);
        v.end = std::min(text.find(u' ', v.begin), text.size());
        v.of_word = VariantsOf(std::u16string_view(text).substr(v.begin, v.end - v.begin), v.text);
        v.given_out = 0;
        VariantFinding& first = v.of_word.front().finding;
        if (found != v.begin && first == VariantFinding::None) first = VariantFinding::Blanks;
        return true;
    }
    v.of_word.clear();
    return false;
}

}  // namespace

NameVariants Match_StartVariants(std::u16string first, std::u16string second, std::u16string third) {
    return {.texts = {std::move(first), std::move(second), std::move(third)}};
}

std::optional<NameVariant> Match_NextVariant(NameVariants& variants) {
    // Both are 0 at first, so the first call fetches a word too. After the last word, further
    // calls keep returning nothing.
    if (variants.given_out >= variants.of_word.size() && !GoToNextWord(variants)) return {};
    return variants.of_word[variants.given_out++];
}

bool Match_ReplaceVariantWord(NameVariants& variants, std::u16string_view word) {
    if (variants.of_word.size() != 1) return false;
    variants.texts[variants.text].replace(variants.begin, variants.end - variants.begin, word);
    // Going on behind the correction keeps its own text from being read again.
    variants.end = variants.begin + word.size();
    return true;
}
