// Bytes changed anywhere in a family file: an error or odd data may come of it, but no crash, no hang and no
// endless growth.

#include <random>

#include "storage/family_test.h"
#include "storage/indexes/groups.h"
#include "storage/objects/attachment.h"
#include "storage/records/alt_chain.h"
#include "storage/records/chain_list.h"
#include "storage/records/line.h"

namespace {

class DamageTest : public FamilyTest {
  protected:
    void Fill() {
        // Chains grow from 30 bytes to 59 * 30 = 1770, so short ones and long ones are both there
        // to be damaged.
        for (RecordNo i = 1; i < 60; ++i) {
            chains.push_back(Chain_Write(*file, 0, Bytes(i * 30, 7), IND_GROUP_G, i));
            lines.push_back(Line_WritePart(*file, i, 0, IND_CITY, u"Bergen"));
            attachments.push_back(Attch_Create(*file, i));
            // The first attachment has nothing to join yet; all later ones join it, which makes
            // one ring of 59.
            if (i > 1) Attch_JoinObjectRing(*file, attachments.back(), attachments.front());
        }
        list = ChainList_Create(*file, 26);
        for (int i = 0; i < 20; ++i) ChainList_Append(*file, list, 0, 0, {});
        array = AltChain_Create(*file, 295);
        AltChain_Write(*file, array, 0, Bytes(2000, 1));
    }

    // Every kind of reading and changing, each after the other's errors.
    void UseEverything() {
        const auto each = [&](const std::vector<RecordNo>& records, auto use) {
            // Every record gets its own ErrorOf, so an error at one doesn't keep the rest from
            // being tried.
            for (const RecordNo n : records) ErrorOf([&] { use(n); });
        };
        Undo_BeginAction(*file, 12);
        each(chains, [&](RecordNo n) { Chain_Read(*file, n); });
        // Position 3000 lies past the end of even the longest chain, so this write has to make
        // each chain longer.
        each(chains, [&](RecordNo n) { Chain_WriteAt(*file, n, 0, Bytes(5), 3000, IND_GROUP_G, 1); });
        each(lines, [&](RecordNo n) { Line_WritePart(*file, 1, n, IND_ZIP, u"5003"); });
        each(attachments, [&](RecordNo n) { Attch_Duplicate(*file, n, 0); });
        each(attachments, [&](RecordNo n) { Attch_Delete(*file, n); });
        each(chains, [&](RecordNo n) { Chain_Free(*file, n); });
        ErrorOf([&] { ChainList_Delete(*file, list, 3); });
        ErrorOf([&] { AltChain_Write(*file, array, 900, Bytes(4000, 2)); });
        ErrorOf([&] { Group_Delete(*file, Group_CreateList(*file)); });
        ErrorOf([&] { Undo_Toggle(*file); });
        // The second toggle goes the other way, so what the damage did to undoing and to redoing
        // is met in turn.
        ErrorOf([&] { Undo_Toggle(*file); });
    }

    // These numbers are noted once by Fill and hold in each round, because each round starts from
    // the same bytes.
    std::vector<RecordNo> chains, lines, attachments;
    RecordNo list = 0, array = 0;
};

}  // namespace

TEST_F(DamageTest, NeverCrashesOrHangs) {
    const char* rounds = std::getenv("VINEKEEP_DAMAGE_ROUNDS");
    Fill();
    Db_Close(file);
    const std::string sound = *File_ReadAll(path);
    // The fixed seed makes every run the same. It isn't set again for each round, so a later round
    // can only be repeated by running those before it.
    std::mt19937 random(11);
    for (int round = rounds ? std::atoi(rounds) : 40; round > 0; --round) {
        // Damage doesn't add up: each round begins with the sound file.
        std::ofstream(path, std::ios::binary) << sound;
        {
            std::unique_ptr<CompoundStorage> root;
            ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
            std::unique_ptr<CompoundStream> stream;
            const bool in_header = random() % 2;
            ASSERT_EQ(root->OpenStream(in_header ? u"GENERAL.DB" : u"AUX.DB", stream), S_OK);
            // The header is spared up to HdrIndTableSize, while the other stream may be hit
            // anywhere.
            const std::uint64_t first = in_header ? HdrIndTableSize : 0;
            for (unsigned i = random() % 60; i > 0; --i) {
                // Two bytes in three are from 0 to 8, the third can be anything. Small numbers
                // pass more easily for real ones and so get further into the code.
                const std::uint8_t byte = static_cast<std::uint8_t>(random() % 3 ? random() % 9 : random());
                std::size_t done = 0;
                stream->WriteAt(first + random() % (stream->Size() - first), &byte, 1, done);
            }
            stream.reset();
            ASSERT_EQ(root->Commit(), S_OK);
        }
        ErrorOf([&] { file = Db_Open(path); });
        if (!file) continue;
        UseEverything();
        // A family that fails to close is dropped here. Otherwise file would still be set in the
        // next round, and a failed opening would be taken for a good one.
        if (ErrorOf([&] { Db_Close(file); })) file.reset();
    }
}
