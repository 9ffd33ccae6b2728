/*
 * Keeps typed words in order of use, finds completions among them, and turns the list into a byte
 * record and back. words_ holds the texts in the order they were added, and recent_ holds indexes
 * into it, latest first; the positions that callers pass and get are positions in recent_. Add and
 * Remove have to change the two together, or the indexes point at the wrong words.
 */
#include "viewkit/fastfields/word_list.h"

#include <algorithm>

#include "platform/base/text/locale.h"

namespace {

// Tag, 0, count, capacity, size, flags, 18 reserved bytes; then the words' places, the latest first, counted
// in characters from the start of the texts; then the texts, each with its closing NUL.
enum { TagAt = 0, ReservedAt = 2, CountAt = 4, CapacityAt = 6, SizeAt = 8, HeadSize = 32 };
constexpr std::uint16_t Tag = 0x4251, OldTag = 0x9300;
// The record's size is stored in 16 bits.
constexpr std::size_t MaxSize = 0xFFFF;

// In the order of texts a digit is the same in every script.
bool HasOtherDigits(std::u16string_view word, std::u16string_view typed) {
    // Other differences pass, as the locale comparison has already accepted them. The word mustn't
    // be shorter than what is typed: unequal lengths would count as a difference.
    return !std::ranges::equal(word.substr(0, typed.size()), typed, [](char16_t a, char16_t b) {
        return a == b || !((Char_Type(a) | Char_Type(b)) & CharIsDigit);
    });
}

}  // namespace

int WordList::FindBeginning(std::u16string_view text) const {
    int best = -1;
    if (text.empty()) return best;
    const int length = static_cast<int>(text.size());
    for (std::size_t i = 0; i < Count(); ++i) {
        if (Word(i).size() < text.size() || Locale_StringCompareN(Word(i), text, length, IgnoreCase) != 0 ||
            HasOtherDigits(Word(i), text))
            continue;
        // With "Boston" typed, "Boston (?)" is passed over but "Boston" itself is not; with "Bost"
        // typed, both remain.
        if (Word(i).size() > text.size() && Word(i).find_first_not_of(u" (?)", text.size()) == text.npos)
            continue;
        if (best < 0 || Locale_StringCompare(Word(i), Word(best), IgnoreCase) < 0) best = static_cast<int>(i);
    }
    return best;
}

int WordList::Find(std::u16string_view word) const {
    for (std::size_t i = 0; i < Count(); ++i)
        if (Locale_StringCompare(Word(i), word, IgnoreCase) == 0) return static_cast<int>(i);
    return -1;
}

std::size_t WordList::Size() const {
    std::size_t size = HeadSize;
    // Characters, a closing NUL and a place, two bytes apiece: "Oslo" alone makes 32 + 8 + 4 = 44.
    for (const std::u16string& word : words_) size += 2 * word.size() + 4;
    return size;
}

void WordList::Add(std::u16string_view word) {
    // A word that couldn't fit even alone is refused here; otherwise the loop at the end would
    // drop every word, this one included.
    if (word.size() < 2 || HeadSize + 2 * word.size() + 4 > MaxSize) return;
    changed = true;
    if (const int i = Find(word); i >= 0) {
        words_[recent_[i]] = word;
        // With i = 2, {4, 2, 7} becomes {7, 4, 2}; words_ keeps its order.
        std::rotate(recent_.begin(), recent_.begin() + i, recent_.begin() + i + 1);
    } else {
        if (Count() >= capacity_) Remove(Count() - 1);
        words_.emplace_back(word);
        recent_.insert(recent_.begin(), words_.size() - 1);
    }
    while (Size() > MaxSize) Remove(Count() - 1);
}

void WordList::Remove(std::size_t i) {
    if (i >= Count()) return;
    changed = true;
    const std::size_t gone = recent_[i];
    words_.erase(words_.begin() + static_cast<std::ptrdiff_t>(gone));
    recent_.erase(recent_.begin() + static_cast<std::ptrdiff_t>(i));
    // Indexes behind the erased text move down: Remove(1) on {3, 1, 0, 2} leaves {3, 0, 2}, which
    // becomes {2, 0, 1}.
    for (std::size_t& place : recent_)
        if (place > gone) --place;
}

Bytes WordList::Save() const {
    Bytes bytes(Size());
    Store16(&bytes[TagAt], Tag);
    Store16(&bytes[CountAt], static_cast<std::uint16_t>(Count()));
    Store16(&bytes[CapacityAt], static_cast<std::uint16_t>(capacity_));
    Store16(&bytes[SizeAt], static_cast<std::uint16_t>(bytes.size()));
    std::vector<std::uint16_t> places;
    std::size_t at = HeadSize + 2 * Count();
    for (const std::u16string& word : words_) {
        // "Oslo" and "Rome" get places 0 and 5, since the NUL counts too.
        places.push_back(static_cast<std::uint16_t>((at - HeadSize) / 2 - Count()));
        for (const char16_t c : word) {
            Store16(&bytes[at], ToStoredUnit(c));
            at += 2;
        }
        // The NUL isn't written, nor is the field at ReservedAt that Load wants to be 0: the
        // buffer has to start zeroed.
        at += 2;
    }
    for (std::size_t i = 0; i < Count(); ++i) Store16(&bytes[HeadSize + 2 * i], places[recent_[i]]);
    return bytes;
}

WordList WordList::Load(std::span<const std::uint8_t> bytes) {
    WordList bad;
    // A refused record counts as changed, so the next save overwrites it.
    bad.changed = true;
    if (bytes.size() < HeadSize) return bad;
    const std::size_t count = Load16(&bytes[CountAt]);
    const std::uint16_t tag = Load16(&bytes[TagAt]);
    if ((tag != Tag && tag != OldTag) || Load16(&bytes[ReservedAt]) != 0 ||
        Load16(&bytes[SizeAt]) != bytes.size() || bytes.size() < HeadSize + 2 * count)
        return bad;

    WordList list;
    std::vector<std::size_t> starts;
    std::size_t at = HeadSize + 2 * count;
    for (std::size_t start = at; at + 1 < bytes.size(); at += 2) {
        if (Load16(&bytes[at]) != 0) continue;
        std::u16string word;
        for (std::size_t c = start; c < at; c += 2) word += FromStoredUnit(Load16(&bytes[c]));
        starts.push_back((start - HeadSize) / 2 - count);
        list.words_.push_back(std::move(word));
        start = at + 2;
    }
    // Every word has one place, and the texts fill the record to its end.
    if (list.words_.size() != count || at != bytes.size() || (count > 0 && Load16(&bytes[at - 2]) != 0))
        return bad;
    std::vector<bool> used(count);
    for (std::size_t i = 0; i < count; ++i) {
        const auto found = std::ranges::find(starts, Load16(&bytes[HeadSize + 2 * i]));
        if (found == starts.end()) return bad;
        const auto word = static_cast<std::size_t>(found - starts.begin());
        // Two entries for one text would leave another text without any.
        if (used[word]) return bad;
        used[word] = true;
        list.recent_.push_back(word);
    }
    list.capacity_ = std::clamp<std::size_t>(Load16(&bytes[CapacityAt]), 1, 1000);
    return list;
}
