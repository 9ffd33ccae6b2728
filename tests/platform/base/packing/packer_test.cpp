/*
 * Checks that packed data comes back unchanged, that bad input is told from a stop by the caller,
 * and that the checksum can be continued. Packing and unpacking run on two callbacks, one that
 * supplies bytes and one that takes them. Some tests use the wrappers for whole buffers, others
 * pass callbacks of their own to force short reads, early ends or refused writes.
 */
#include "platform/base/packing/packer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes FromText(std::string_view text) { return {text.begin(), text.end()}; }

// The generator is seeded from the arguments, so each run sees the same bytes. Few values, such as
// 2, make repeats frequent, while 256 leaves hardly any.
Bytes RandomBytes(std::size_t count, int values = 256) {
    std::mt19937 random(static_cast<unsigned>(count + values));
    Bytes bytes(count);
    for (auto& byte : bytes) byte = static_cast<std::uint8_t>(random() % values);
    return bytes;
}

}  // namespace

TEST(Packer, ReadsTheKnownExample) {
    Bytes packed = {0x00, 0x04, 0x82, 0x24, 0x25, 0x8F, 0x80, 0x7F}, bytes;
    ASSERT_TRUE(Unpack(packed, bytes, 100));
    EXPECT_EQ(bytes, FromText("AIAIAIAIAIAIA"));
}

TEST(Packer, ComesBackAsItWas) {
    std::string register_page;
    // The numbers jump about, 0, 7919, 5865 and so on, so the lines are much alike but not the
    // same.
    for (int i = 0; i < 30000; ++i)
        register_page += "Born " + std::to_string(i * 7919 % 9973) + " at St. Mary's, Ferrytown\r\n";
    for (int type : {PackBinary, PackText})
        for (const Bytes& bytes : {Bytes(), Bytes{7}, FromText("ab"), Bytes(200000, 0), RandomBytes(150000),
                                   RandomBytes(70000, 2), RandomBytes(70000, 7), FromText(register_page)}) {
            Bytes packed = Pack(bytes, type), unpacked;
            ASSERT_TRUE(Unpack(packed, unpacked, bytes.size())) << bytes.size() << " type " << type;
            EXPECT_EQ(unpacked, bytes);
        }
    // Text this regular must shrink to less than a quarter.
    EXPECT_LT(Pack(FromText(register_page)).size() * 4, register_page.size());
}

// A piece that repeats itself at each distance and with each length that has a code of its own.
TEST(Packer, RepeatsOfEveryLengthAndDistance) {
    // Some distances are larger than the dictionary, such as 1025 with 1024; these bytes must come
    // back all the same.
    for (int dictionary : {1024, 2048, 4096})
        for (int distance : {1, 2, 3, 4, 5, 255, 256, 257, 1023, 1024, 1025, 2048, 2049, 4095, 4096, 4097})
            for (int length : {2,  3,  4,  9,   10,  11,  12,  15,  16,  23,  24,  39,
                               40, 71, 72, 135, 136, 263, 264, 517, 518, 519, 520, 1036}) {
                Bytes bytes = RandomBytes(distance);
                // Copies from the growing end, so a length above the distance repeats the piece
                // itself: with distance 3 and length 5, xyz becomes xyzxyzxy.
                for (int i = 0; i < length; ++i) bytes.push_back(bytes[bytes.size() - distance]);
                std::size_t at = 0;
                Bytes packed, unpacked;
                auto read = [&](std::uint8_t* buffer, std::size_t wanted) {
                    // Hands out at most 37 bytes at a time, so the packer must go on after a short
                    // read and take only 0 as the end.
                    std::size_t count = std::min({wanted, bytes.size() - at, std::size_t{37}});
                    std::copy_n(bytes.begin() + at, count, buffer);
                    at += count;
                    return count;
                };
                auto write = [&](const std::uint8_t* piece, std::size_t count) {
                    packed.insert(packed.end(), piece, piece + count);
                    return true;
                };
                ASSERT_EQ(implode(read, write, PackBinary, dictionary), PackDone);
                ASSERT_TRUE(Unpack(packed, unpacked, bytes.size()))
                    << dictionary << " " << distance << " " << length;
                ASSERT_EQ(unpacked, bytes) << dictionary << " " << distance << " " << length;
            }
}

TEST(Packer, DamageAndStopsAreToldApart) {
    Bytes packed = Pack(FromText("Anna Bell, Anna Bell, Anna Bell and her sister Anna")), bytes;
    auto all = [](const std::uint8_t*, std::size_t) { return true; };
    auto none = [](const std::uint8_t*, std::size_t) { return false; };
    auto reader = [&](std::size_t length) {
        // Pretends that the packed data ends after the given length. The position is kept inside
        // the returned function, so every new reader starts at the beginning.
        return [&packed, length, at = std::size_t{0}](std::uint8_t* buffer, std::size_t wanted) mutable {
            std::size_t count = std::min(wanted, length - at);
            std::copy_n(packed.begin() + at, count, buffer);
            at += count;
            return count;
        };
    };
    EXPECT_EQ(explode(reader(packed.size()), all), PackDone);
    EXPECT_EQ(explode(reader(packed.size()), none), PackStopped);
    // Here the packed bytes are merely input to be packed again; what counts is that the writer
    // refuses.
    EXPECT_EQ(implode(reader(packed.size()), none), PackStopped);
    // Every shortened version, the empty one included, must be noticed as damaged.
    for (std::size_t length = 0; length < packed.size(); ++length)
        EXPECT_EQ(explode(reader(length), all), PackDamaged) << "cut after " << length;
    EXPECT_FALSE(Unpack(packed, bytes, 10)) << "larger than the limit";
    // A repeat that points before the beginning.
    EXPECT_FALSE(Unpack(Bytes{0, 6, 0xFF, 0xFF, 0xFF, 0xFF}, bytes, 1000));
}

TEST(Packer, ChecksumOfTheZipFormat) {
    std::string digits = "123456789";
    // The function neither sets the starting value nor inverts the result, so the caller does
    // both.
    EXPECT_EQ(~crc32(digits.data(), 9, 0xFFFFFFFF), 0xCBF43926u);
    std::uint32_t first = crc32(digits.data(), 2, 0xFFFFFFFF);
    // The first result goes in as it is, not inverted, and the two parts give the same sum as the
    // whole.
    EXPECT_EQ(~crc32(digits.data() + 2, 7, first), 0xCBF43926u);
}
