/*
 * Keeps a list of entries under two keys, one with a blank between words and one without, and
 * finds them in texts whose keys are made the same way. Find takes the whole text by its letters;
 * Scan tries each word and each pair of neighbours. Both maps hold positions in entries_, and the
 * results point into it, so they last no longer than the set.
 */
#include "search/words/word_set.h"

#include <algorithm>
#include <utility>

#include "platform/base/text/locale.h"
#include "search/names/match_text.h"
#include "search/words/word_lines.h"

namespace {

// Letters in lower case without accents, and digits; with `blanks`, one for each run between them.
std::u16string Key(std::u16string_view text, bool blanks) {
    std::u16string key;
    // A blank is noted here and written only before the next letter or digit, so a key neither
    // begins nor ends with one: " St.  Louis " becomes "st louis", or "stlouis" without blanks.
    bool gap = false;
    for (const char16_t c : Text_Decompose(text)) {
        if (c == u' ' || c == u'\t' || c == u'\r' || c == u'\n') gap = blanks && !key.empty();
        const bool digit = Match_IsDigit(c);
        if (!digit && !(Char_Type(c) & CharIsLetter)) continue;
        if (std::exchange(gap, false)) key += u' ';
        const char16_t plain = digit ? c : Match_FoldLetter(FoldTable::Current, c);
        key += plain ? Char_To(plain, CharLower) : u'a';
    }
    return key;
}

constexpr std::u16string_view Blanks = u" \t\r\n";

}  // namespace

WordSet::WordSet(std::string_view list) {
    while (const auto line = WordLine_Next(list)) {
        WordLine fields(*line);
        Entry entry{.word = FromWindows(fields.Text())};
        entry.number = fields.Number();
        const std::u16string words = Key(entry.word, true);
        // A word without letters or digits has an empty key and is left out, so Scan can't match
        // bare punctuation. The maps store entries_.size() as the place the entry is about to get,
        // so push_back has to follow them.
        if (words.empty() || !by_words_.emplace(words, entries_.size()).second) continue;
        // "New Port" and "Newport" are two entries by words but share this key; the first keeps
        // it, and Find returns that one for both.
        by_letters_.emplace(Key(entry.word, false), entries_.size());
        entries_.push_back(std::move(entry));
    }
}

const WordSet::Entry* WordSet::Find(std::u16string_view text) const {
    const auto found = by_letters_.find(Key(text, false));
    return found == by_letters_.end() ? nullptr : &entries_[found->second];
}

std::vector<WordSet::Match> WordSet::Scan(std::u16string_view text) const {
    std::vector<Match> matches;
    const auto look = [&](std::size_t start, std::size_t end) {
        const auto found = by_words_.find(Key(text.substr(start, end - start), true));
        if (found != by_words_.end()) matches.push_back({&entries_[found->second], start, end - start});
    };
    struct Word {
        std::size_t start, end;
    };
    std::vector<Word> words;
    for (std::size_t at = text.find_first_not_of(Blanks); at != text.npos;) {
        const std::size_t end = std::min(text.find_first_of(Blanks, at), text.size());
        words.push_back({at, end});
        at = text.find_first_not_of(Blanks, end);
    }
    // For "Rio New York" the order is "New York", "York", "Rio New", "New", "Rio". Matches can
    // overlap, and their start and length count in the text as given, punctuation included.
    for (std::size_t last = words.size(); last-- > 0;) {
        if (last > 0) look(words[last - 1].start, words[last].end);
        look(words[last].start, words[last].end);
    }
    return matches;
}
