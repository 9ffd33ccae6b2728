// Notes that a disk can't read any more, or not whole.
#include <random>

#include "model/copy/copy_people.h"
#include "model/model_test.h"
#include "model/people/attachment_list.h"
#include "model/sources/notes.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"

namespace {

// Four people, Ole A to Ole D, each with a note of at least 4000 characters. Damage spoils the
// first three notes in three ways; the fourth stays whole for comparison.
struct NoteDamageTest : ModelTest {
    void SetUp() override {
        for (int i = 0; i < 4; ++i) {
            people.push_back(Rec_NewInd(*file, SexMale));
            Ind_SetName(*file, people[i], IND_NAME, Name_SetText(u"Ole " + std::u16string(1, u'A' + i)));
            // Each number is the length of the text before it: "A1 3 5 7 9 11 14 ". The notes
            // therefore differ in their first letter only, which lets a test work out one from
            // another and BreakChain find the one it wants.
            std::u16string text(1, u'A' + i);
            while (text.size() < 4000) text += ToUtf16(std::to_string(text.size())) + u" ";
            Note_Set(*file, IndRef(people[i]), text);
        }
        Message_SetWindow([this](const std::u16string& text, int, const std::u16string&) {
            told += ToUtf8(text);
            return AnswerOk;
        });
    }

    std::u16string NameOf(RecordNo person) {
        return ObjStore_StreamName(Attch_GetObj(*file, Rec_GetAttch(*file, IndRef(person), 1)));
    }

    // The container's table says that the text ends behind its first sector.
    void BreakChain(std::u16string_view begin) {
        // The header fills the first 512 bytes, so text at byte 5120 is in sector 9. A table
        // sector has 128 entries of four bytes, so the entry for 9 is at byte 36 of the first
        // table, whose own sector number is in the list at byte 76.
        constexpr std::size_t sector = 512, tables_at = 76;
        std::string bytes = *File_ReadAll(path);
        const std::size_t at =
            bytes.find(std::string(reinterpret_cast<const char*>(begin.data()), begin.size() * 2));
        ASSERT_NE(at, std::string::npos);
        const std::size_t place = at / sector - 1, in_table = sector / 4;
        const std::size_t table =
            Load32(reinterpret_cast<std::uint8_t*>(&bytes[tables_at + place / in_table * 4]));
        // The mark for the end of a chain, lowest byte first. The sectors behind it stay in the
        // file, but the chain no longer leads to them.
        bytes.replace((table + 1) * sector + place % in_table * 4, 4, "\xFE\xFF\xFF\xFF");
        std::ofstream(path, std::ios::binary) << bytes;
    }

    // The first holds zeros in its middle, the chain of the second breaks off, the third's stream is gone.
    void Damage() {
        // The names are asked for while the file is open; the storage below can only be changed
        // once it is closed.
        const std::u16string zeros = NameOf(people[0]), gone = NameOf(people[2]);
        Db_Close(file);
        {
            std::unique_ptr<CompoundStorage> root;
            std::unique_ptr<CompoundStream> stream;
            std::size_t done = 0;
            ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
            ASSERT_EQ(root->OpenStream(zeros, stream), S_OK);
            ASSERT_EQ(stream->WriteAt(1024, Bytes(512).data(), 512, done), S_OK);
            stream.reset();
            ASSERT_EQ(root->DestroyElement(gone), S_OK);
            ASSERT_EQ(root->Commit(), S_OK);
        }
        // Works on the raw bytes, so it has to wait until the storage is committed and released.
        BreakChain(u"B1 3 5 7 ");
        file = Db_Open(path);
    }

    std::vector<RecordNo> people;
    std::string told;
};

}  // namespace

TEST_F(NoteDamageTest, TheRepairKeepsWhatCanBeRead) {
    const std::u16string sound = Note_Get(*file, IndRef(people[0])),
                         other = Note_Get(*file, IndRef(people[3]));
    Damage();
    // The 512 zero bytes at 1024 are characters 512 to 767, as each takes two bytes. One mark
    // stands for the whole gap.
    const std::u16string left = sound.substr(0, 512) + u"[...]" + sound.substr(768);
    EXPECT_EQ(Note_GetReadable(*file, IndRef(people[0])).text, left);
    const CheckRepair repair = Check_RunFix(*file);
    EXPECT_TRUE(repair.left.IsClean()) << Text(repair.left);
    EXPECT_NE(Text(repair.found).find("Ind 1 has a note that can't be read whole"), std::string::npos)
        << Text(repair.found);
    Reopen();
    EXPECT_EQ(Note_Get(*file, IndRef(people[0])), left);
    // One sector holds 256 characters: the B and the 255 that all the notes share.
    EXPECT_EQ(Note_Get(*file, IndRef(people[1])), u"B" + sound.substr(1, 255) + u"[...]");
    EXPECT_EQ(Note_Get(*file, IndRef(people[2])), u"");
    EXPECT_EQ(Note_Get(*file, IndRef(people[3])), other);
}

TEST_F(NoteDamageTest, ACopyGoesOnAndTellsWhose) {
    Damage();
    damaged = true;
    const std::string other = File_TempFile("copy.vkw");
    std::unique_ptr<FamilyFile> copy = Db_Create(other);
    Db_CopyEverybody(*file, *copy);
    // Three notes can't be read whole, yet nobody is left out.
    EXPECT_EQ(Ind_GetCount(*copy), people.size());
    EXPECT_NE(told.find("Ole A, Ole B, Ole C"), std::string::npos) << told;
    Db_Close(copy);
    File_Delete(other);
}
