/*
 * Takes titles and suffixes out of the parts of a name, or reports that they stand in the wrong
 * place, by looking words up in a table. RuleSuffixes and RuleTitles extract them in one go. The
 * two rules for places try the phrases of the given names, take one out and start again until
 * nothing more is taken. Texts are changed in place, and the number returned is 0 or tells what
 * was found.
 */
#include "search/rules/title_rules.h"

#include <algorithm>
#include <initializer_list>
#include <vector>

namespace {

using Text = std::u16string;
// An entry of more than five words can't be found through PhrasesOf.
constexpr std::size_t LongestPhrase = 5;  // words

// A text of blanks only becomes empty, because npos + 1 is 0.
void CutBlanks(Text& text) { text.erase(text.find_last_not_of(u' ') + 1); }
Text Joined(const Text& first, const Text& second) { return Match_NormalizeBlanks(first + u' ' + second); }

int MoveSuffixes(const WordTable& words, Text& given, Text& surname) {
    // A suffix already in the given names is only set off with a comma. That isn't reported; a
    // move from the surname is.
    if (const Text own = Match_ExtractTitleWords(words, given, WordEndsName); !own.empty()) {
        const bool had_comma = Match_NormalizeBlanks(given).ends_with(u',');
        if (given.size() >= 2 && !had_comma) {
            CutBlanks(given);
            given += u", ";
        }
        given += own;
    }
    Text rest = surname;
    const Text suffix = Match_ExtractTitleWords(words, rest, WordEndsName);
    rest = Match_NormalizeBlanks(rest);
    // A surname that is nothing but a suffix stays, or none would be left. Otherwise "John" and
    // "Smith Jr." become "John,Jr." and "Smith", before blanks are normalized.
    const bool moves = !suffix.empty() && !rest.empty();
    if (moves) {
        surname = rest;
        CutBlanks(given);
        given += u',' + suffix;
    }
    given = Match_NormalizeBlanks(given);
    return moves ? OutcomeSuffixMoved : 0;
}

// "Major Marquis Brooks" is a major of that name: of several words that are written out, the last one stays
// where no other given name would be left.
void KeepLastAsName(const WordTable& words, Text& titles, Text& given) {
    // 0 for a single word or none; this is tested first because back() needs a text that isn't
    // empty. For "Major Marquis" it is 6: "Marquis" becomes the given name and "Major" stays a
    // title. A phrase that the table has as a whole isn't split.
    const std::size_t last = titles.rfind(u' ') + 1;
    if (last == 0 || titles.back() == u'.' || !Match_NormalizeBlanks(given).empty() ||
        words.Find(titles, WordCompare::LettersAndBlanks))
        return;
    given = titles.substr(last);
    titles.erase(last - 1);
}

int MoveTitles(const WordTable& words, Text& given, Text& moved_out) {
    Text titles = Match_ExtractTitleWords(words, given, WordBeginsName);
    KeepLastAsName(words, titles, given);
    moved_out = Joined(moved_out, titles);
    given = Match_NormalizeBlanks(given);
    return titles.empty() ? 0 : OutcomeTitleMoved;
}

// A place in a text, not a copy: it no longer fits once the text has changed, so phrases are made
// anew after each removal.
struct Phrase {
    std::size_t begin, length;
    Text In(const Text& text) const { return text.substr(begin, length); }
};

// All phrases of a text with single blanks: word by word from one end, and for each word the longest first.
std::vector<Phrase> PhrasesOf(const Text& text, bool from_end) {
    std::vector<Phrase> words, phrases;
    for (std::size_t at = 0; at < text.size(); at += words.back().length + 1)
        words.push_back({at, std::min(text.find(u' ', at), text.size()) - at});
    if (from_end) std::ranges::reverse(words);
    for (std::size_t i = 0; i < words.size(); ++i)
        for (std::size_t count = std::min(LongestPhrase, words.size() - i); count > 0; --count) {
            // Reversed words make first and last change places. "a b c" gives "a b c", "b c", "c",
            // "a b", "b", "a" from the end, and "a b c", "a b", "a", "b c", "b", "c" from the
            // front.
            const Phrase &first = words[from_end ? i + count - 1 : i],
                         &last = words[from_end ? i : i + count - 1];
            phrases.push_back({first.begin, last.begin + last.length - first.begin});
        }
    return phrases;
}

// A null entry, for a phrase that wasn't found, matches no code.
bool IsOneOf(const WordEntry* entry, std::initializer_list<int> codes) {
    return entry && std::ranges::find(codes, entry->code) != codes.end();
}

bool HasWord(const WordTable& words, const Text& surname, std::initializer_list<int> codes) {
    const Text text = Match_NormalizeBlanks(surname);
    return std::ranges::any_of(PhrasesOf(text, false), [&](const Phrase& phrase) {
        return IsOneOf(words.Find(phrase.In(text), WordCompare::LettersAndBlanks), codes);
    });
}

// Normalizing again keeps the blanks single, as PhrasesOf needs them: two in a row would make an
// empty word.
void Remove(Text& text, std::size_t begin, std::size_t length) {
    text = Match_NormalizeBlanks(text.erase(begin, length));
}

// Keeps what must last from one pass to the next: the generation and the outcome. Whether a title
// was seen is found anew in each pass, since titles stay in `given`.
struct SuffixPlacer {
    // True when a phrase was taken out, and the rest has to be looked at again.
    bool TakeOne() {
        bool title_seen = false;
        for (const Phrase& phrase : PhrasesOf(given, true)) {
            const bool behind_comma = phrase.begin >= comma;
            const Text text = phrase.In(given);
            const WordEntry* entry =
                words.Find(text, behind_comma ? WordCompare::Letters : WordCompare::Prefix);
            if (!entry) continue;
            title_seen |= IsOneOf(entry, {WordBeginsName, WordReplacedTitle});
            if (entry->code == WordDoubtfulSuffix) outcome = OutcomeDoubtfulSuffix;
            if (IsOneOf(entry, {WordEndsName, WordReplacedSuffix}) ||
                (entry->code == WordDoubtfulSuffix && behind_comma)) {
                if (title_seen || !behind_comma) outcome = OutcomeSuffixMoved;
                // Coming from the end, a title was met before this suffix. The suffix stays where
                // it is and is only reported.
                if (title_seen) continue;
                // Later finds stand further to the front, so each goes before the earlier ones,
                // which keeps their order.
                moved_out = Joined(entry->code == WordReplacedSuffix ? entry->replacement : text, moved_out);
                Remove(given, phrase.begin, phrase.length);
                return true;
            }
            if (entry->code != WordGeneration) continue;
            // One generation is taken, the first met from the end; another stays and is reported.
            // Only the entry's own word is cut out, not the whole phrase.
            if (generation.empty() &&
                Match_CompareFolded(text.substr(0, entry->word.size()), entry->word) == 0) {
                generation = entry->replacement;
                Remove(given, phrase.begin, entry->word.size());
                return true;
            }
            outcome = OutcomeSuffixMoved;
        }
        return false;
    }

    const WordTable& words;
    Text &given, &moved_out;
    std::size_t comma;  // where the first one stood
    Text generation = {};
    int outcome = 0;
};

int PlaceSuffixes(const WordTable& words, Text& given, const Text& surname, Text& moved_out) {
    const bool was_empty = moved_out.empty();
    given = Match_NormalizeBlanks(given);
    // The comma's place is taken before commas turn into blanks. Without a comma it is npos, and
    // no phrase counts as behind it.
    SuffixPlacer placer{words, given, moved_out, given.find(u',')};
    std::ranges::replace(given, u',', u' ');
    given = Match_NormalizeBlanks(given);
    while (placer.TakeOne()) continue;
    if (was_empty && !moved_out.empty()) moved_out.insert(0, u", ");
    // The generation goes before the comma: "III" and "PhD", with nothing there before, give "III,
    // PhD".
    moved_out.insert(0, placer.generation);
    if (placer.outcome) return placer.outcome;
    // The surname is only looked at, and only when the given names had nothing to report.
    const bool in_surname = HasWord(
        words, surname, {WordEndsName, WordIsNoName, WordReplacedSuffix, WordDoubtfulSuffix, WordGeneration});
    return in_surname ? OutcomeSuffixInSurname : 0;
}

int PlaceTitles(const WordTable& words, bool corrects, Text& given, const Text& surname, Text& moved_out) {
    int outcome = 0;
    const auto take_one = [&] {
        for (const Phrase& phrase : PhrasesOf(given, false)) {
            const WordEntry* entry = words.Find(phrase.In(given), WordCompare::LettersAndBlanks);
            const bool is_title = IsOneOf(entry, {WordBeginsName, WordReplacedTitle});
            // A title is taken only at the very front. Its removal brings the next word there:
            // "Rev. Dr. John" gives up "Rev.", then "Dr.".
            if (is_title && phrase.begin == 0) {
                moved_out = Joined(moved_out,
                                   entry->code == WordReplacedTitle ? entry->replacement : phrase.In(given));
            } else if (IsOneOf(entry, {WordIsNoName})) {
                outcome = OutcomeNoNameWord;
                // The word stays in the text here; returning true would find it again without end.
                if (!corrects) continue;
            } else {
                if (is_title) outcome = OutcomeTitleInside;
                continue;
            }
            Remove(given, phrase.begin, phrase.length);
            return true;
        }
        return false;
    };
    given = Match_NormalizeBlanks(given);
    while (take_one()) continue;
    moved_out = Match_NormalizeBlanks(moved_out);
    return !outcome && HasWord(words, surname, {WordBeginsName, WordReplacedTitle}) ? OutcomeTitleInside
                                                                                    : outcome;
}

}  // namespace

// Only RuleSuffixes changes the surname, and only RuleTitlePlaces heeds `corrects`.
// RuleTitlesUnused is a known rule without findings, so it answers 0 and not OutcomeNoSuchRule.
int Match_ApplyTitleRule(const WordTable& words, int rule, bool corrects, Text& given, Text& surname,
                         Text& moved_out) {
    switch (rule) {
        case RuleSuffixes: return MoveSuffixes(words, given, surname);
        case RuleTitles: return MoveTitles(words, given, moved_out);
        case RuleTitlesUnused: return 0;
        case RuleSuffixPlaces: return PlaceSuffixes(words, given, surname, moved_out);
        case RuleTitlePlaces: return PlaceTitles(words, corrects, given, surname, moved_out);
        default: return OutcomeNoSuchRule;
    }
}
