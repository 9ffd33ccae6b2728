// The list of sources as the report's stream holds it: docs/name-search-report.md.

#include <algorithm>
#include <bit>

#include "namesearch/sources/source_list.h"

namespace {

constexpr std::size_t kLettersSize = 33, kTitleSize = 50, kKeySize = 8;
constexpr std::size_t kOldestEntrySize = 8, kDiscEntrySize = 76, kOnlineEntrySize = 208;

// Some programs wrote version 22 with its bytes reversed.
std::uint32_t Corrected(std::uint32_t version) { return version == 22u << 24 ? 22 : version; }

std::size_t EntrySize(std::uint32_t version) {
    return version == NsOldestList       ? kOldestEntrySize
           : version < NsFirstOnlineList ? kDiscEntrySize
                                         : kOnlineEntrySize;
}

// ---- reading ----

// The unpacked block, cut into its pieces. The report has its header and sources, and nothing else yet.
class StoredList {
  public:
    explicit StoredList(ByteSpan packed) : bytes_(Ns_Unpack(packed)) {
        ByteReader in(bytes_);
        const int old_count = in.Get8();
        report.first_disc_number = in.Get16();
        report.version = Corrected(in.Get32());
        report.disc_count = in.Get8();
        in.Get8();
        const int stored_count = in.Get16();
        report.disc_letters = Bytes_TextAt(in.Take(kLettersSize), 0);
        report.index_title = Bytes_TextAt(in.Take(kTitleSize), 0);

        const bool oldest = report.version == NsOldestList;
        const std::size_t count = oldest ? old_count : stored_count, size = EntrySize(report.version);
        Ns_Require(count <= NsMostSources);
        ByteReader entries(in.Take(count * size));
        pool_ = oldest ? in.Rest() : in.GetBlock();
        if (!oldest) {
            versions = in.GetBlock();
            keys = in.GetBlock();
            key_texts = in.GetBlock();
        }
        while (!entries.AtEnd()) report.sources.push_back(ReadSource(ByteReader(entries.Take(size))));
    }

    // Pieces may be shared, but a small block must not become a huge list that way.
    std::string Text(ByteSpan pool, std::size_t offset) {
        std::string text = Bytes_TextAt(pool, offset);
        Spend(text.size());
        return text;
    }

    NsReport report;
    std::vector<std::uint32_t> name_offsets;
    ByteSpan versions, keys, key_texts;

  private:
    void Spend(std::size_t size) { Ns_Require((spent_ += size) <= NsLargestBlock); }

    std::vector<std::uint16_t> Numbers(std::uint64_t from, std::uint64_t to) {
        std::vector<std::uint16_t> numbers;
        for (; from + 2 <= std::min<std::uint64_t>(to, pool_.size()); from += 2)
            numbers.push_back(Load16(&pool_[from]));
        Spend(2 * numbers.size());
        return numbers;
    }

    NsSource ReadSource(ByteReader in) {
        NsSource source;
        source.id = in.Get16();
        source.flags = in.Get16();
        std::size_t at = name_offsets.emplace_back(in.Get32());
        for (std::string& name : source.names) at += (name = Text(pool_, at)).size() + 1;
        if (in.AtEnd()) return source;

        for (std::string* text : {&source.text142, &source.text143, &source.text144})
            *text = Text(pool_, in.Get32());
        source.number145 = std::bit_cast<float>(in.Get32());
        source.number146 = std::bit_cast<float>(in.Get32());
        source.number147 = in.Get32();
        source.date147 = {in.Get32(), in.Get32()};
        source.text148 = Text(pool_, in.Get32());
        source.code_char = in.Get32();
        source.range_first = in.Get16();
        source.range_last = in.Get16();
        const std::uint64_t list152 = in.Get32();
        source.count153 = in.Get16();
        const std::uint64_t list154 = in.Get32();
        source.number155 = in.Get16();
        const std::uint64_t list157 = in.Get32();
        source.list152 = Numbers(list152, list154);  // each list ends where the next begins
        source.list154 = Numbers(list154, list157);
        std::ranges::copy(Numbers(list157, list157 + sizeof source.list157), source.list157.begin());
        const std::uint64_t low = in.Get32(), high = in.Get32();
        source.number156 = std::bit_cast<double>(high << 32 | low);
        if (in.AtEnd()) return source;

        NsLayout& layout = source.layout;
        for (std::uint32_t& code : layout.codes) code = in.Get32();
        for (std::uint32_t* number : {&layout.record_length, &layout.has_code_8, &layout.short_length})
            *number = in.Get32();
        return source;
    }

    const Bytes bytes_;
    ByteSpan pool_;
    std::size_t spent_ = 0;
};

// ---- writing ----

void PutField(Bytes& out, std::string text, std::size_t size) {
    text.resize(size - 1);
    Bytes_PutText(out, text);
}

void PutSource(Bytes& out, Bytes& pool, const NsSource& source, std::size_t entry_size) {
    const auto put_text = [&](const std::string& text) {
        Bytes_Put32(out, pool.size());
        Bytes_PutText(pool, text);
    };
    const auto put_list = [&](std::span<const std::uint16_t> numbers) {
        Bytes_Put32(out, pool.size());
        for (const std::uint16_t number : numbers) Bytes_Put16(pool, number);
    };
    Bytes_Put16(out, source.id);
    Bytes_Put16(out, source.flags);
    Bytes_Put32(out, pool.size());
    for (const std::string& name : source.names) Bytes_PutText(pool, name);
    if (entry_size == kOldestEntrySize) return;

    for (const std::string* text : {&source.text142, &source.text143, &source.text144}) put_text(*text);
    for (const std::uint32_t number :
         {std::bit_cast<std::uint32_t>(source.number145), std::bit_cast<std::uint32_t>(source.number146),
          source.number147, source.date147.first, source.date147.second})
        Bytes_Put32(out, number);
    put_text(source.text148);
    Bytes_Put32(out, source.code_char);
    Bytes_Put16(out, source.range_first);
    Bytes_Put16(out, source.range_last);
    put_list(source.list152);
    Bytes_Put16(out, source.count153);
    put_list(source.list154);
    Bytes_Put16(out, source.number155);
    put_list(source.list157);
    const auto bits = std::bit_cast<std::uint64_t>(source.number156);
    Bytes_Put32(out, bits);
    Bytes_Put32(out, bits >> 32);
    if (entry_size == kDiscEntrySize) return;

    const NsLayout& layout = source.layout;
    for (const std::uint32_t code : layout.codes) Bytes_Put32(out, code);
    for (const std::uint32_t number : {layout.record_length, layout.has_code_8, layout.short_length})
        Bytes_Put32(out, number);
}

// ---- checking ----

// Tells of a rule that is broken, and answers whether it holds.
using Expect = std::function<bool(bool holds, int rule)>;

bool CheckSources(const StoredList& list, const Expect& expect) {
    constexpr int highest_id = 9999;
    const NsReport& report = list.report;
    for (int n = 1; n <= report.SourceCount(); ++n) {
        const NsSource& source = report.Source(n);
        expect(source.id >= 1 && source.id <= highest_id, 7);
        expect(report.FindSource(source.id) == n, 8);
        expect(!source.Has(SourceFlag2) || source.Has(SourceUnique), 9);
        if (!expect(n == 1 || !source.IsExtended() || report.Source(n - 1).IsExtended(), 10)) return false;
        expect(source.flags <= 255, 11);
        expect(n == 1 || list.name_offsets[n - 1] >= list.name_offsets[n - 2] + source.names.size(), 12);
        if (!source.IsSearchable() || source.IsOnline()) continue;
        for (int i = 0; i < std::ssize(source.names); ++i) expect(!source.names[i].empty(), 13 + i);
    }
    return true;
}

bool CheckKeys(StoredList& list, const Expect& expect) {
    if (!expect(list.keys.size() % kKeySize == 0, 17)) return false;
    const std::size_t pool_size = list.key_texts.size();
    std::size_t used = pool_size ? 1 : 0;
    std::uint32_t previous = 0;
    for (ByteReader in(list.keys); !in.AtEnd();) {
        const std::uint32_t key = in.Get32(), offset = in.Get32();
        const std::size_t second = offset + list.Text(list.key_texts, offset).size() + 1;
        const std::size_t end = second + list.Text(list.key_texts, second).size() + 1;
        if (!expect(key > previous, 18) || !expect(offset != 0 && offset < pool_size, 19) ||
            !expect(second < pool_size, 20) || !expect(end > second + 1, 21) || !expect(end <= pool_size, 22))
            return false;
        previous = key;
        used += end - offset;
    }
    expect(used == pool_size, 23);
    return true;
}

}  // namespace

NsReport NsReport::Deserialise(ByteSpan packed) {
    StoredList list(packed);
    NsReport& report = list.report;
    if (report.version == NsOldestList) report.versions = {NsOldestList};
    for (ByteReader in(list.versions); in.Rest().size() >= 4;)
        report.versions.push_back(Corrected(in.Get32()));
    for (ByteReader in(list.keys); !in.AtEnd();) {
        std::optional<NsKeyTexts>& texts = report.keys[in.Get32()];
        if (const std::uint32_t offset = in.Get32()) {
            const std::string first = list.Text(list.key_texts, offset);
            texts = {first, list.Text(list.key_texts, offset + first.size() + 1)};
        }
    }
    return std::move(report);
}

Bytes NsReport::Serialise() const {
    const bool oldest = version == NsOldestList;
    Ns_Require(sources.size() <= (oldest ? 255 : NsMostSources));
    Bytes out{static_cast<std::uint8_t>(oldest ? sources.size() : 0)}, pool;
    Bytes_Put16(out, first_disc_number);
    Bytes_Put32(out, version);
    Bytes_Put16(out, disc_count);
    Bytes_Put16(out, SourceCount());
    PutField(out, disc_letters, kLettersSize);
    PutField(out, index_title, kTitleSize);
    for (const NsSource& source : sources) PutSource(out, pool, source, EntrySize(version));
    if (oldest) {
        Bytes_Put(out, pool);
        return Ns_Pack(out);
    }

    Bytes version_list, key_table, key_texts;
    for (const std::uint32_t each : versions) Bytes_Put32(version_list, each);
    for (const auto& [key, texts] : keys) {
        if (texts && key_texts.empty()) key_texts.push_back('X');  // so that offset 0 can mean none
        Bytes_Put32(key_table, key);
        Bytes_Put32(key_table, texts ? key_texts.size() : 0);
        if (!texts) continue;
        Bytes_PutText(key_texts, texts->first);
        Bytes_PutText(key_texts, texts->second);
    }
    for (const Bytes* block : {&pool, &version_list, &key_table, &key_texts}) Bytes_PutBlock(out, *block);
    Ns_Require(out.size() <= NsLargestBlock);  // or it couldn't be read again
    return Ns_Pack(out);
}

bool NsReport::Check(ByteSpan packed, const std::function<void(int rule)>& found) {
    constexpr int most_discs = 32;
    const Expect expect = [&](bool holds, int rule) {
        if (!holds) found(rule);
        return holds;
    };
    StoredList list(packed);
    const NsReport& report = list.report;
    if (!expect(report.SourceCount() > 0, 1)) return false;
    expect(report.first_disc_number / 1000 == 9, 2);
    if (!expect(report.version != 0, 3)) return false;
    expect(report.disc_count >= 1 && report.disc_count <= most_discs, 4);
    expect(report.disc_letters.size() == report.disc_count, 5);
    expect(!report.index_title.empty() && report.index_title.size() < kTitleSize, 6);
    if (!CheckSources(list, expect)) return false;
    expect(list.versions.size() % 4 == 0, 16);
    return CheckKeys(list, expect);
}
