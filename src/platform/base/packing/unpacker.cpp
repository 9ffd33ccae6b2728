/*
 * Unpacks a stream of single bytes and repeats of earlier output. After two header bytes, explode
 * takes one flag bit per round and then the byte or the repeat it announces. BitReader supplies
 * the bits from `read`; Output collects the bytes, which repeats copy from, and passes them to
 * `write` in large pieces. Each round has to check Full and call Refill first, because the steps
 * after them test neither for room nor for bits. Unpack runs the same on data in memory.
 */
#include <algorithm>
#include <bit>
#include <cstring>
#include <memory>

#include "platform/base/packing/packer.h"
#include "platform/base/packing/packer_codes.h"

namespace {

struct Symbol {
    std::uint8_t value, bits;
};

// Indexed by the next `width` bits of the stream.
template <int width, std::size_t count>
constexpr std::array<Symbol, 1 << width> DecodeTable(const std::array<std::uint8_t, count>& bits,
                                                     const std::array<std::uint16_t, count>& codes) {
    // A code shorter than `width` fills each entry whose low bits equal it, whatever follows in
    // the stream. Length symbol 0 has code 3 in 2 bits, so it fills 3, 7, 11 and so on up to 127.
    // `width` must be at least the longest code.
    std::array<Symbol, 1 << width> table{};
    for (std::size_t symbol = 0; symbol < count; ++symbol)
        for (unsigned index = codes[symbol]; index < table.size(); index += 1u << bits[symbol])
            table[index] = {static_cast<std::uint8_t>(symbol), bits[symbol]};
    return table;
}

constexpr auto kLengths = DecodeTable<7>(kLengthCodeBits, kLengthCodes);
constexpr auto kDistances = DecodeTable<8>(kDistanceCodeBits, kDistanceCodes);
constexpr auto kTexts = DecodeTable<13>(kTextCodeBits, kTextCodes);

// Keeps a reference to `read`, which must outlive it. The next bit of the stream is the lowest of
// bits_.
class BitReader {
  public:
    explicit BitReader(const PackRead& read) : read_(read) {}

    // At least 32 bits are ready afterwards; past the end of the input they are zeros, see Overrun.
    void Refill() {
        if (ready_ > 56) return;
        if constexpr (std::endian::native == std::endian::little) {
            if (end_ - next_ >= 8) {
                // The bits above ready_ that come along are loaded again, as the same bits, next time.
                std::uint64_t more;
                std::memcpy(&more, next_, 8);
                bits_ |= more << ready_;
                // Moves on by the whole bytes that fitted. With 10 bits ready that is 53 / 8 = 6
                // bytes, and 10 | 56 = 58 is the same as 10 + 48.
                next_ += (63 - ready_) / 8;
                ready_ |= 56;
                return;
            }
        }
        while (ready_ <= 56) {
            if (next_ == end_) Load();
            bits_ |= std::uint64_t{*next_++} << ready_;
            ready_ += 8;
        }
    }
    std::uint32_t Peek(int count) const { return static_cast<std::uint32_t>(bits_ & ((1u << count) - 1)); }
    void Drop(int count) { bits_ >>= count, ready_ -= count; }
    std::uint32_t Take(int count) {
        std::uint32_t value = Peek(count);
        Drop(count);
        return value;
    }
    // Bits were taken that the input didn't hold.
    bool Overrun() const { return static_cast<std::size_t>(ready_) < padding_ * 8; }

  private:
    void Load() {
        // Once the end was met, `read` isn't called again. Zero bytes follow one at a time, and
        // padding_ counts them for Overrun.
        std::size_t count = padding_ ? 0 : std::min(read_(input_, sizeof input_), sizeof input_);
        if (count == 0) {
            input_[0] = 0;
            count = 1;
            ++padding_;
        }
        next_ = input_;
        end_ = input_ + count;
    }

    const PackRead& read_;
    std::uint64_t bits_ = 0;
    int ready_ = 0;
    std::size_t padding_ = 0;
    const std::uint8_t *next_ = nullptr, *end_ = nullptr;
    std::uint8_t input_[8192];
};

constexpr std::size_t kWindow = 4096;

// Holds the last 4,096 bytes before what is still to be written.
class Output {
  public:
    explicit Output(const PackWrite& write) : write_(write) {}

    // There must be room for the longest repeat, as Put and Repeat don't check it.
    bool Full() const { return end_ + kLongestRepeat > kSize; }
    std::size_t Known() const { return end_; }
    void Put(std::uint8_t byte) { bytes_[end_++] = byte; }
    void Repeat(std::size_t distance, std::size_t length) {
        std::uint8_t* to = bytes_ + end_;
        const std::uint8_t* from = to - distance;
        end_ += length;
        // When the two ranges overlap, the copy has to go byte by byte, because it reads bytes it
        // has just written: distance 1 and length 5 after an "a" give five more.
        if (distance >= length) {
            std::memcpy(to, from, length);
        } else {
            while (length--) *to++ = *from++;
        }
    }
    bool Flush() {
        bool go_on = end_ == start_ || write_(bytes_ + start_, end_ - start_);
        // The last 4,096 bytes move to the front, where later repeats find them. start_ is set
        // behind them, so they aren't written twice.
        std::size_t keep = std::min(end_, kWindow);
        std::memmove(bytes_, bytes_ + end_ - keep, keep);
        start_ = end_ = keep;
        return go_on;
    }

  private:
    static constexpr std::size_t kSize = kWindow + 32768;
    const PackWrite& write_;
    std::size_t start_ = 0, end_ = 0;
    std::uint8_t bytes_[kSize];
};

}  // namespace

int explode(const PackRead& read, const PackWrite& write) {
    BitReader in(read);
    // On the heap, since its buffer takes 36 KB.
    auto out = std::make_unique<Output>(write);
    in.Refill();
    std::uint32_t type = in.Take(8);
    int dictionary_bits = static_cast<int>(in.Take(8));
    if (in.Overrun() || type > PackText || dictionary_bits < kShortestDictionaryBits ||
        dictionary_bits > kLongestDictionaryBits)
        return PackDamaged;
    for (;;) {
        if (out->Full() && !out->Flush()) return PackStopped;
        // One refill lasts the round: the longest repeat takes 1 flag bit, 7 + 8 for the length
        // and 8 + 6 for the distance, 30 in all.
        in.Refill();
        if (!in.Take(1)) {
            if (type == PackText) {
                Symbol text = kTexts[in.Peek(13)];
                in.Drop(text.bits);
                out->Put(text.value);
            } else {
                out->Put(static_cast<std::uint8_t>(in.Take(8)));
            }
        } else {
            Symbol symbol = kLengths[in.Peek(7)];
            in.Drop(symbol.bits);
            std::size_t length = kLengthBase[symbol.value] + in.Take(kLengthExtraBits[symbol.value]);
            if (length == kEndLength) break;
            // Repeats of two bytes have just 2 low bits and so reach back 256 bytes at most. With
            // high value 3 and low bits 1 the distance is 3 * 4 + 1 + 1 = 14; for a longer repeat
            // with 6 low bits it is 3 * 64 + 1 + 1 = 194.
            int low_bits = length == 2 ? 2 : dictionary_bits;
            Symbol high = kDistances[in.Peek(8)];
            in.Drop(high.bits);
            std::size_t distance = (std::size_t{high.value} << low_bits) + in.Take(low_bits) + 1;
            // Must come before the copy, which would otherwise read in front of the buffer.
            if (distance > out->Known()) return PackDamaged;
            out->Repeat(distance, length);
        }
        if (in.Overrun()) return PackDamaged;
    }
    // The end code leaves the loop before the check there, and it may itself consist of padding.
    if (in.Overrun()) return PackDamaged;
    return out->Flush() ? PackDone : PackStopped;
}

// After a failure `bytes` may still hold the pieces that were written before it.
bool Unpack(std::span<const std::uint8_t> packed, std::vector<std::uint8_t>& bytes, std::size_t limit) {
    bytes.clear();
    auto read = [&](std::uint8_t* buffer, std::size_t wanted) {
        std::size_t count = std::min(wanted, packed.size());
        if (count) std::memcpy(buffer, packed.data(), count);
        packed = packed.subspan(count);
        return count;
    };
    auto write = [&](const std::uint8_t* piece, std::size_t count) {
        // The size never exceeds `limit`, so the subtraction can't wrap around.
        if (count > limit - bytes.size()) return false;
        bytes.insert(bytes.end(), piece, piece + count);
        return true;
    };
    return explode(read, write) == PackDone;
}
