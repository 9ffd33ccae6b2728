/*
 * Turns a list of words with codes into a hash table and uses it to move titles and suffixes out
 * of names. Match_LoadWordTable and Match_TitleTable fetch the text, and Match_NewWordTable checks
 * it, sizes the slots and inserts line by line. Find walks the same chain of slots as Insert did,
 * so both depend on Hash and on a number of slots that stays fixed from the first Insert on.
 */
#include "search/words/word_table.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/packing/packer.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/text/locale.h"
#include "search/words/word_lines.h"

namespace {

constexpr std::uint32_t kOwnTypeCode = 0x50002;
constexpr std::size_t kLargestList = 65535;

// The codes steer what is taken for a title and what for a name, so the program accepts only the list that it
// was built with (cmake/Titles.cmake).
bool IsShippedList(std::string_view text) {
    return ~crc32(text.data(), text.size(), 0xFFFFFFFF) == VINEKEEP_TITLES_SUM;
}

// Even numbers are turned away at once, so odd divisors up to the root are enough. Three words ask
// for 2 * 3 + 3 = 9 slots, which is 3 * 3, and get 11.
std::size_t PrimeFrom(std::size_t n) {
    const auto prime = [](std::size_t candidate) {
        if (candidate % 2 == 0) return false;
        for (std::size_t d = 3; d * d <= candidate; d += 2)
            if (candidate % d == 0) return false;
        return true;
    };
    while (!prime(n)) ++n;
    return n;
}

// Blanks and punctuation stay out of the hash, so that "M.S." and "Ms." start at the same slot and
// can be compared there.
bool CountsInHash(char16_t c) { return Match_IsLetter(c) || Match_IsDigit(c); }

bool SameWord(std::u16string_view text, std::u16string_view word, WordCompare compare) {
    // The sizes are compared first because std::equal would otherwise read past the end of a
    // shorter word.
    if (compare == WordCompare::Prefix)
        return word.size() >= text.size() &&
               std::equal(text.begin(), text.end(), word.begin(),
                          [](char16_t a, char16_t b) { return Match_Upper(a) == Match_Upper(b); });
    // What counts of a text: its letters, and with LettersAndBlanks a blank for each run of them.
    const auto next = [compare](std::u16string_view& rest) -> char16_t {
        bool blank = false;
        while (!rest.empty() && !Match_IsLetter(rest[0])) {
            blank |= rest[0] == u' ';
            rest.remove_prefix(1);
        }
        if (rest.empty()) return 0;
        // The blank is returned before the letter behind it is taken; the next call finds that
        // letter in front and returns it. "Ph. D." thus gives P, H, blank, D and differs from
        // "PhD", while with Letters the two are equal. Blanks at the end give 0 and don't count.
        if (blank && compare == WordCompare::LettersAndBlanks) return u' ';
        const char16_t c = Match_Upper(rest[0]);
        rest.remove_prefix(1);
        return c;
    };
    for (;;) {
        const char16_t a = next(text), b = next(word);
        if (a != b) return false;
        if (a == 0) return true;
    }
}

struct Phrase {
    std::size_t begin, end;
};

}  // namespace

WordTable::WordTable(const std::vector<WordEntry>& entries) : slots_(PrimeFrom(2 * entries.size() + 3)) {
    for (const WordEntry& entry : entries) Insert(entry);
}

std::size_t WordTable::Hash(std::u16string_view text) const {
    std::uint32_t hash = 0;
    // A digit is smaller than 97, so the difference wraps around, which is well defined for
    // unsigned numbers and comes out the same for list and search.
    for (const char16_t c : text)
        if (CountsInHash(c)) hash = hash * 47 + (static_cast<std::uint32_t>(Match_Lower(c)) - 97);
    return hash % slots_.size();
}

// Open addressing with the steps 1, 3, 5 ...: of two words that compare equal the one that stands first in
// the list is found ("M.S." before "Ms.").
void WordTable::Insert(WordEntry entry) {
    std::size_t slot = Hash(entry.word);
    // The steps add up to squares: from slot 3 of 11 the next ones are 4, 7 and 1. With a prime
    // number of slots they reach more than half of them, so a free one turns up while the words
    // fill less than half. The loop has no other end.
    for (std::size_t step = 1; !slots_[slot].word.empty(); step += 2) slot = (slot + step) % slots_.size();
    slots_[slot] = std::move(entry);
}

const WordEntry* WordTable::Find(std::u16string_view text, WordCompare compare) const {
    text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
    if (text.empty()) return nullptr;
    std::size_t slot = Hash(text);
    // A free slot ends the chain, since Insert would have used it. The limit on step stops the
    // walk after as many tries as there are slots.
    for (std::size_t step = 1; !slots_[slot].word.empty() && step < 2 * slots_.size(); step += 2) {
        if (SameWord(text, slots_[slot].word, compare)) return &slots_[slot];
        slot = (slot + step) % slots_.size();
    }
    return nullptr;
}

std::u16string Match_ExtractTitleWords(const WordTable& table, std::u16string& text, WordCode kind) {
    const auto words_of = [&text] {
        std::vector<Phrase> words;
        for (std::size_t at = text.find_first_not_of(u" \t,\r\n"); at != text.npos;) {
            const std::size_t end = std::min(text.find_first_of(u" \t,\r\n", at), text.size());
            words.push_back({at, end});
            at = text.find_first_not_of(u" \t,\r\n", end);
        }
        return words;
    };
    std::u16string moved;
    std::vector<Phrase> words = words_of();
    // Longer phrases go first, so that a title of several words is taken whole and not word by
    // word. After a match the same length is tried again; after a miss the next shorter one, with
    // no return to longer ones.
    for (std::size_t length = 5; length > 0; --length) {
        while (words.size() >= length) {
            // Only a phrase at the wanted end of the name can be one.
            const std::size_t first = kind == WordBeginsName ? 0 : words.size() - length;
            const std::size_t begin = words[first].begin, end = words[first + length - 1].end;
            const std::u16string phrase = text.substr(begin, end - begin);
            const WordEntry* entry = table.Find(phrase, WordCompare::LettersAndBlanks);
            if (!entry || !(entry->code & kind)) break;
            const std::u16string blank = moved.empty() ? u"" : u" ";
            // Suffixes are taken from the end inwards, so each goes in front of those already
            // moved: "M.D." and then "Jr." give "Jr. M.D.".
            moved = kind == WordBeginsName ? moved + blank + phrase : phrase + blank + moved;
            text.erase(begin, end - begin);
            // Erasing shifts what follows, so the positions are worked out anew. The blanks and
            // commas around the phrase stay in the text: "Dr. Anna" leaves " Anna".
            words = words_of();
        }
    }
    return moved;
}

std::unique_ptr<WordTable> Match_NewWordTable(std::uint32_t type_code, std::string_view text) {
    if (text.size() > kLargestList || !IsShippedList(text)) return nullptr;

    auto table = std::make_unique<WordTable>();
    table->version_ = static_cast<int>(type_code >> 16);
    // Hash divides by the number of slots, so they must exist before the first Insert. Lines with
    // comments are counted too, which only makes the table roomier.
    table->slots_.resize(
        PrimeFrom(2 * static_cast<std::size_t>(std::count(text.begin(), text.end(), '\n')) + 1));
    while (const auto line = WordLine_Next(text)) {
        if (line->starts_with('#')) continue;
        WordLine fields(*line);
        WordEntry entry;
        entry.word = FromWindows(fields.Text());
        const unsigned code = fields.Number();
        // Bit 0x100 is kept apart from the code: 0x102 gives extra and the code 2, WordBeginsName.
        entry.extra = (code & 0x100) != 0;
        entry.code = static_cast<std::uint16_t>(code & ~0x100u);
        entry.replacement = FromWindows(fields.Text());
        // An empty word marks a free slot, so an entry without a word can't be stored.
        if (!entry.word.empty()) table->Insert(std::move(entry));
    }
    return table;
}

std::unique_ptr<WordTable> Match_LoadWordTable(std::uint32_t type_code, const std::string& path) {
    const std::optional<std::string> text = File_ReadAll(path, kLargestList);
    return text ? Match_NewWordTable(type_code, *text) : nullptr;
}

std::unique_ptr<WordTable> Match_TitleTable() {
    auto table = Match_NewWordTable(kOwnTypeCode, Resource_ReadFile("data/titles.txt").value_or(""));
    if (!table) Error(ErrorNoResources);
    return table;
}
