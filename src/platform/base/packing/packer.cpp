/*
 * Compresses a stream into single bytes and repeats of earlier ones, written as codes of varying
 * length. implode pulls the input through Window, which finds the repeats, and hands its choice to
 * Encoder, which looks up the codes and lets BitWriter gather their bits. For each place Fill
 * comes first, then the search, then Advance, which enters the place into the chains. The caller's
 * write ends the run by returning false; Pack does the whole in memory.
 */
#include "platform/base/packing/packer.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <memory>

#include "platform/base/packing/packer_codes.h"

namespace {

static_assert(std::endian::native == std::endian::little, "bytes are written and compared eight at a time");

// Gathers bits from the low end up. Between calls `filled_` is below 8: whole bytes are in
// `bytes_`, the rest waits in `bits_`. The caller's function is held by reference and must outlive
// the writer.
class BitWriter {
  public:
    explicit BitWriter(const PackWrite& write) : write_(write) {}

    // Eight bytes are stored, but `used_` moves only past the full ones, and the next call
    // overwrites the others. With 5 bits waiting, 6 more make 11: one byte is done and 3 bits
    // stay. `bits` must have nothing set above `count`, or it would spoil the code that follows.
    void Put(std::uint32_t bits, int count) {
        bits_ |= std::uint64_t{bits} << filled_;
        filled_ += count;
        std::memcpy(bytes_ + used_, &bits_, sizeof bits_);
        used_ += filled_ / 8;
        bits_ >>= filled_ & ~7;
        filled_ &= 7;
    }
    // Room for one more symbol; false when the caller's write ended the run.
    bool MakeRoom() { return used_ + 2 * sizeof bits_ <= sizeof bytes_ || Write(); }
    bool Finish() {
        if (filled_) Put(0, 8 - filled_);
        return Write();
    }

  private:
    bool Write() {
        std::size_t count = used_;
        used_ = 0;
        return count == 0 || write_(bytes_, count);
    }

    const PackWrite& write_;
    std::uint64_t bits_ = 0;
    int filled_ = 0;
    std::size_t used_ = 0;
    std::uint8_t bytes_[8192];
};

// The reverse of kLengthBase and kLengthExtraBits: for each length, the symbol whose range holds
// it.
constexpr auto kLengthSymbols = [] {
    std::array<std::uint8_t, kEndLength + 1> symbols{};
    for (std::uint8_t symbol = 0; symbol < kLengthBase.size(); ++symbol)
        for (int extra = 0; extra < 1 << kLengthExtraBits[symbol]; ++extra)
            symbols[kLengthBase[symbol] + extra] = symbol;
    return symbols;
}();

// Length 0 means that nothing was found. A distance, unlike a place, stays right when the window
// slides.
struct Repeat {
    int length = 0, distance = 0;
};

// The input in a sliding window, with chains of earlier places that begin with the same three bytes and the
// last place of each pair of bytes.
class Window {
  public:
    Window(const PackRead& read, int dictionary) : read_(read), dictionary_(dictionary) {
        std::fill(std::begin(newest_), std::end(newest_), kNone);
        std::fill(std::begin(newest_pair_), std::end(newest_pair_), kNone);
    }

    // Makes the longest repeat visible ahead, as far as the input has it. False at the end.
    bool Fill() {
        // Refilling waits until no more than one longest repeat is left ahead and then fills the
        // whole buffer, so that Slide, which moves everything, is rare. A read of zero bytes
        // counts as the end and is not tried again.
        if (!at_end_ && end_ - here_ <= kLongestRepeat) {
            if (here_ > kSize - kRoomAhead) Slide();
            while (!at_end_ && end_ < kSize) {
                std::size_t count = read_(bytes_ + end_, kSize - end_);
                at_end_ = count == 0;
                end_ += static_cast<int>(std::min<std::size_t>(count, kSize - end_));
            }
        }
        return here_ < end_;
    }

    std::uint8_t Byte() const { return bytes_[here_]; }

    // Finds a repeat longer than `at_least`, or returns an empty one. It follows the chain from
    // the nearest place back, through twelve places at most. Advance must not have passed this
    // place yet: it overwrites the slot of the place 4096 back, which may still be a candidate.
    Repeat Longest(int at_least) const {
        Repeat best{at_least};
        int ahead = std::min(end_ - here_, kLongestRepeat);
        if (ahead < 3 || best.length >= ahead) return {};
        int tries = kTries;
        for (int place = newest_[Hash(here_)]; place != kNone && here_ - place <= dictionary_ && tries--;
             place = older_[place % kLongestDictionary]) {
            // In data of few different bytes nobody can foresee which place is better: no branch depends on
            // it.
            const int length = SameBytes(place, ahead), better = -(length > best.length);
            // `better` is all ones or zero. With distance 5 and a longer repeat at 9, 5 ^ 9 is 12
            // and 5 ^ 12 gives 9; with zero the 5 stays. At equal length the nearer place is kept.
            best.distance ^= (best.distance ^ (here_ - place)) & better;
            best.length = std::max(best.length, length);
            if (length == ahead) break;
        }
        return best.distance ? best : Repeat{};
    }
    // Two bytes pay only over short distances: the format has but two low bits there.
    Repeat Pair() const {
        if (end_ - here_ < 2) return {};
        int place = newest_pair_[PairHash(here_)];
        if (place == kNone || here_ - place > 256 || SameBytes(place, 2) < 2) return {};
        return {2, here_ - place};
    }

    void Advance(int count) {
        for (; count > 0; --count, ++here_) {
            // The hash needs three bytes. A place too close to the end of what is loaded stays out
            // of the chains, which can only cost a repeat.
            if (end_ - here_ < 3) continue;
            int& newest = newest_[Hash(here_)];
            older_[here_ % kLongestDictionary] = newest;
            newest = here_;
            newest_pair_[PairHash(here_)] = here_;
        }
    }

  private:
    static constexpr int kNone = -1, kLongestDictionary = 4096, kTries = 12;
    static constexpr int kSize = 65536 + kLongestDictionary, kRoomAhead = 2 * kLongestRepeat;

    // The shift leaves 13 bits, 0 to 8191, which is the size of `newest_`: change them together.
    // Different bytes may share a value, so SameBytes has to check each candidate.
    unsigned Hash(int place) const {
        unsigned value = bytes_[place] | bytes_[place + 1] << 8 | bytes_[place + 2] << 16;
        return value * 2654435761u >> 19;
    }
    unsigned PairHash(int place) const {
        return static_cast<unsigned>(bytes_[place] | bytes_[place + 1] << 8) * 40503u >> 4 & 0xFFF;
    }
    // The lowest differing bit tells the first differing byte: 16 zero bits below it mean two
    // equal bytes. The cap is needed because eight bytes may reach beyond `most`. Both stretches
    // may overlap, so a run of one byte is a repeat at distance 1.
    int SameBytes(int place, int most) const {
        for (int length = 0; length < most; length += 8)
            if (const std::uint64_t difference = Eight(place + length) ^ Eight(here_ + length))
                return std::min(length + std::countr_zero(difference) / 8, most);
        return most;
    }
    std::uint64_t Eight(int place) const {
        std::uint64_t eight;
        std::memcpy(&eight, bytes_ + place, sizeof eight);
        return eight;
    }
    void Slide() {
        // By a multiple of the chain's size, so that older_ keeps its places.
        int gone = (here_ - kLongestDictionary) / kLongestDictionary * kLongestDictionary;
        // With `here_` at 69000, 64904 is rounded down to 61440 and `here_` becomes 7560. At least
        // 4096 bytes stay behind it, so the places that are dropped were out of reach anyway.
        std::memmove(bytes_, bytes_ + gone, end_ - gone);
        here_ -= gone;
        end_ -= gone;
        auto move = [gone](int& place) { place = place >= gone ? place - gone : kNone; };
        std::for_each(std::begin(newest_), std::end(newest_), move);
        std::for_each(std::begin(newest_pair_), std::end(newest_pair_), move);
        std::for_each(std::begin(older_), std::end(older_), move);
    }

    const PackRead& read_;
    int dictionary_;
    int here_ = 0, end_ = 0;
    bool at_end_ = false;
    int newest_[8192], newest_pair_[4096], older_[kLongestDictionary] = {};
    std::uint8_t bytes_[kSize + 8] = {};  // Eight looks beyond the end
};

class Encoder {
  public:
    Encoder(const PackWrite& write, int type, int dictionary_bits)
        : out_(write), type_(type), dictionary_bits_(dictionary_bits) {
        out_.Put(type, 8);
        out_.Put(dictionary_bits, 8);
    }

    bool Put(std::uint8_t byte) {
        out_.Put(0, 1);
        type_ == PackText ? out_.Put(kTextCodes[byte], kTextCodeBits[byte]) : out_.Put(byte, 8);
        return out_.MakeRoom();
    }
    bool Put(Repeat repeat) {
        PutLength(repeat.length);
        // Distances are stored less one. For 1000 with 4 low bits, 999 >> 4 is 62, which gets a
        // code, and 999 & 15 is 7, which is written as it is.
        int distance = repeat.distance - 1, low_bits = repeat.length == 2 ? 2 : dictionary_bits_;
        out_.Put(kDistanceCodes[distance >> low_bits], kDistanceCodeBits[distance >> low_bits]);
        out_.Put(distance & ((1 << low_bits) - 1), low_bits);
        return out_.MakeRoom();
    }
    bool Finish() {
        // The end is a length that no distance follows.
        PutLength(kEndLength);
        return out_.Finish();
    }
    int LiteralBits(std::uint8_t byte) const { return 1 + (type_ == PackText ? kTextCodeBits[byte] : 8); }
    int PairBits(Repeat pair) const {
        return 1 + kLengthCodeBits[1] + kDistanceCodeBits[(pair.distance - 1) >> 2] + 2;
    }

  private:
    void PutLength(int length) {
        int symbol = kLengthSymbols[length];
        out_.Put(1, 1);
        out_.Put(kLengthCodes[symbol], kLengthCodeBits[symbol]);
        out_.Put(length - kLengthBase[symbol], kLengthExtraBits[symbol]);
    }

    BitWriter out_;
    int type_, dictionary_bits_;
};

}  // namespace

int implode(const PackRead& read, const PackWrite& write, int type, int dictionary) {
    // Sizes other than 1024 and 2048 count as 4096. As the window is 64 << bits, a distance less
    // one, shifted by these bits, stays below 64.
    int dictionary_bits = dictionary == 1024 ? 4 : dictionary == 2048 ? 5 : 6;
    auto window = std::make_unique<Window>(read, 64 << dictionary_bits);
    auto out = std::make_unique<Encoder>(write, type, dictionary_bits);
    constexpr int kGoodEnough = 32;  // no look at the next byte for a better repeat
    Repeat found;
    // True when `found` was already searched for at this byte, in the round before.
    bool looked = false;
    while (window->Fill()) {
        if (!looked) found = window->Longest(2);
        looked = false;
        std::uint8_t byte = window->Byte();
        if (found.length == 0) {
            // Looked up before Advance, after which Byte() is the second byte of the pair. The
            // pair is taken only if it costs fewer bits than both bytes singly, which is 18 unless
            // the type is PackText.
            Repeat pair = window->Pair();
            window->Advance(1);
            if (pair.length &&
                out->PairBits(pair) < out->LiteralBits(byte) + out->LiteralBits(window->Byte())) {
                if (!out->Put(pair)) return PackStopped;
                window->Advance(1);
            } else if (!out->Put(byte)) {
                return PackStopped;
            }
            continue;
        }
        window->Advance(1);
        if (found.length < kGoodEnough && window->Fill()) {
            // If a longer repeat starts one byte later, this byte goes out singly and the longer
            // one waits for the next round: 5 here and 7 there become one byte and the 7.
            Repeat next = window->Longest(found.length);
            if (next.length) {
                if (!out->Put(byte)) return PackStopped;
                found = next;
                looked = true;
                continue;
            }
        }
        if (!out->Put(found)) return PackStopped;
        // The first byte was passed above; the others must enter the chains too.
        window->Advance(found.length - 1);
    }
    return out->Finish() ? PackDone : PackStopped;
}

// Empty input still gives the two leading bytes and the end mark. `write` never refuses, so
// implode cannot stop early here.
std::vector<std::uint8_t> Pack(std::span<const std::uint8_t> bytes, int type) {
    std::vector<std::uint8_t> packed;
    auto read = [&](std::uint8_t* buffer, std::size_t wanted) {
        std::size_t count = std::min(wanted, bytes.size());
        if (count) std::memcpy(buffer, bytes.data(), count);
        bytes = bytes.subspan(count);
        return count;
    };
    auto write = [&](const std::uint8_t* piece, std::size_t count) {
        packed.insert(packed.end(), piece, piece + count);
        return true;
    };
    implode(read, write, type);
    return packed;
}
