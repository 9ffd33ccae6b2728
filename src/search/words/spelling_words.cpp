/*
 * Looks words up in a file on disk while holding no more than an index of its blocks in memory.
 * Open reads the trailer and the index from the file's end and keeps the stream open. HasWords
 * then cuts a text into parts, and HasWord picks the one block a part can stand in and reads it.
 * The stream, blocks_ and data_end_ describe the same file, so a failed Open empties them
 * together.
 */
#include "search/words/spelling_words.h"

#include <algorithm>
#include <cstring>

#include "platform/base/text/locale.h"

namespace {

constexpr std::uint32_t kTrailer = 12, kLargestBlock = 4096;

std::uint32_t Load32(const char* bytes) {
    std::uint32_t value;
    std::memcpy(&value, bytes, 4);
    return value;
}

}  // namespace

// Closing a stream that isn't open sets its fail bit, hence the clear() before the object is used
// again.
void SpellingWords::Close() {
    file_.close();
    file_.clear();
    blocks_.clear();
    data_end_ = 0;
}

bool SpellingWords::Open(const std::string& path) {
    Close();
    const auto refuse = [this] {
        Close();
        return false;
    };
    file_.open(path, std::ios::binary | std::ios::ate);
    if (!file_) return refuse();
    const std::uint64_t size = static_cast<std::uint64_t>(file_.tellg());
    char trailer[kTrailer];
    if (size < kTrailer || !file_.seekg(static_cast<std::streamoff>(size - kTrailer)).read(trailer, kTrailer))
        return refuse();
    const std::uint32_t index_size = Load32(trailer), count = Load32(trailer + 4);
    // An index entry takes at least five bytes, four for the offset and one for the zero that ends
    // its word. Testing both numbers here keeps the subtraction below from wrapping.
    if (index_size > size - kTrailer || count > index_size / 5) return refuse();
    data_end_ = static_cast<std::uint32_t>(size - kTrailer - index_size);
    std::string index(index_size, '\0');
    if (!file_.seekg(data_end_).read(index.data(), index_size)) return refuse();

    std::size_t at = 0;
    for (std::uint32_t i = 0; i < count; ++i) {
        // Long words can use up the index before all entries are read, so room for the offset is
        // tested before the search.
        const std::size_t end = at + 4 < index.size() ? index.find('\0', at + 4) : index.npos;
        if (end == index.npos) return refuse();
        const std::uint32_t offset = Load32(index.data() + at);
        const std::uint32_t before = blocks_.empty() ? 0 : blocks_.back().offset;
        // HasWord reads at most kLargestBlock bytes from a block's start, so a longer step between
        // two offsets would put words out of its reach.
        if (blocks_.empty() ? offset != 0 : offset < before || offset - before > kLargestBlock)
            return refuse();
        blocks_.push_back({offset, index.substr(at + 4, end - at - 4)});
        at = end + 1;
    }
    return true;
}

bool SpellingWords::HasWord(const std::string& word, int wanted) {
    if (word.empty() || word.find('?') != word.npos) return true;
    // Finds the first block that begins after the word; the word can stand only in the one before.
    // With blocks that begin at "adam", "mary" and "nora", "maud" stops at "nora" and "mary" is
    // read.
    auto after = std::upper_bound(blocks_.begin(), blocks_.end(), word,
                                  [](const std::string& w, const Block& b) { return w < b.first_word; });
    if (after == blocks_.begin()) return false;
    const std::uint32_t offset = std::prev(after)->offset;
    if (offset >= data_end_) return false;
    // A short block brings part of the next one along, which does no harm because the words go on
    // in order. The limit at data_end_ keeps index bytes out.
    std::string bytes(std::min(kLargestBlock, data_end_ - offset), '\0');
    // An earlier read that failed leaves its fail bit set, and every later seek would then fail
    // too.
    file_.clear();
    if (!file_.seekg(offset).read(bytes.data(), static_cast<std::streamsize>(bytes.size()))) return false;

    for (std::size_t start = 0, end = 0; end < bytes.size(); ++end) {
        const unsigned char flag = static_cast<unsigned char>(bytes[end]);
        // The bytes 0 to 3 end a word, so none of them can be part of one.
        if (flag > 3) continue;
        const int order = bytes.compare(start, end - start, word);
        if (order == 0) return (flag & wanted) != 0;
        if (order > 0) return false;
        start = end + 1;
    }
    return false;
}

bool SpellingWords::HasWords(std::u16string_view text, bool given_name, bool surname) {
    const int wanted = (given_name ? 1 : 0) | (surname ? 2 : 0);
    // The loop runs up to and including text.size(), so an empty text is one empty part, and
    // HasWord takes an empty part as known. Two blanks in a row therefore do no harm. With both
    // flags wanted, either one is enough for a part.
    for (std::size_t at = 0; at <= text.size();) {
        const std::size_t end = std::min(text.find_first_of(u" -", at), text.size());
        if (!HasWord(ToWindows(text.substr(at, end - at)), wanted)) return false;
        at = end + 1;
    }
    return true;
}
