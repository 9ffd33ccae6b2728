/*
 * Checks that a file packed in blocks reads back byte for byte, across a block border too, and
 * that cut or altered files are refused. Compress puts the bytes in a plain file, packs it into
 * packed and index and deletes it. Read then opens the packed file anew and turns each outcome
 * into a string, so that bytes and failures are compared alike. A whole family file goes the same
 * way and must open read-only.
 */
#include "storage/backup/compressed_file.h"

#include <random>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/family_test.h"
#include "storage/records/line.h"

namespace {

constexpr std::size_t block_size = 65536;

struct CompressedFileTest : FamilyTest {
    ~CompressedFileTest() override {
        File_Delete(packed);
        File_Delete(index);
    }
    static void Put(const std::string& path, const std::string& bytes) {
        std::ofstream(path, std::ios::binary) << bytes;
    }

    void Compress(const std::string& bytes) {
        const std::string plain = File_TempFile("plain.vkw");
        Put(plain, bytes);
        EXPECT_FALSE(Blk_CompressFile(plain, plain, index)) << "not onto itself";
        EXPECT_TRUE(Blk_CompressFile(plain, packed, index));
        File_Delete(plain);
    }
    std::string Read(std::size_t offset, std::size_t count) {
        const std::unique_ptr<ByteSource> source = CreateMyILockBytes(packed);
        if (!source) return "none";
        std::string bytes(count, '\0');
        std::size_t done = 0;
        if (source->ReadAt(offset, bytes.data(), count, done) != S_OK) return "error";
        return bytes.substr(0, done);
    }

    const std::string packed = File_TempFile("packed.vkw"), index = File_TempFile("packed.IDX");
};

TEST_F(CompressedFileTest, BytesComeBack) {
    std::mt19937 random(3);
    // Blocks one and three hold only 'a', two and four random bytes, and the fourth is 700 bytes
    // short. The random ones take 65536 + 64836 = 130372 bytes, so the limit below leaves 2700 for
    // all the rest.
    std::string bytes(4 * block_size - 700, 'a');
    for (std::size_t i = block_size; i < 2 * block_size; ++i) bytes[i] = static_cast<char>(random());
    for (std::size_t i = 3 * block_size; i < bytes.size(); ++i) bytes[i] = static_cast<char>(random());
    Compress(bytes);
    EXPECT_EQ(File_ReadAll(index)->size(), 5 * 4u);
    EXPECT_LT(File_ReadAll(packed)->size(), 2 * block_size + 2000) << "random blocks stand as they are";
    EXPECT_TRUE(Read(0, bytes.size()) == bytes);
    EXPECT_TRUE(Read(block_size - 36, 100) == bytes.substr(block_size - 36, 100));
    // This offset is 700 bytes past the end: no bytes come, but no error either.
    EXPECT_EQ(Read(4 * block_size, 10), "");

    const std::string sound = File_ReadAll(packed).value(), offsets = File_ReadAll(index).value();
    Put(packed, sound.substr(0, sound.size() - 1));
    EXPECT_EQ(Read(0, 1), "none");
    std::string damaged = sound;
    // The length is still right, so the file opens and only the reading fails.
    damaged[0] = 9;
    Put(packed, damaged);
    EXPECT_EQ(Read(0, 1), "error");
    // With the packed file whole again, the short index alone is what prevents the opening.
    Put(packed, sound);
    Put(index, offsets.substr(0, 4));
    EXPECT_EQ(Read(0, 1), "none");
}

TEST_F(CompressedFileTest, AFamilyFileOpensReadOnly) {
    const RecordNo line = Line_WritePart(*file, 0, 0, IND_CITY, u"Bergen");
    Db_Close(file);
    Compress(File_ReadAll(path).value());
    Ini_PutBool(Label(377), "FileIsBlockCompressed", true);
    std::unique_ptr<FamilyFile> opened;
    EXPECT_EQ(ErrorOf([&] { opened = Db_Open(packed); }), 0);
    EXPECT_EQ(ErrorOf([&] { Db_Open(path); }), 541);
    // Switched off before the ASSERT, which would leave the test and skip this line.
    Ini_PutBool(Label(377), "FileIsBlockCompressed", false);
    ASSERT_TRUE(opened);
    EXPECT_TRUE(opened->IsReadOnly());
    EXPECT_EQ(Line_ReadPart(*opened, line, IND_CITY), u"Bergen");
}

}  // namespace
