// Random changes of chains and texts with undo, redo, abort, saving, commit and reopening, on a page cache
// that is far too small, compared with plain containers.

#include <map>
#include <random>

#include "storage/family_test.h"
#include "storage/records/alt_chain.h"
#include "storage/records/line.h"

namespace {

// One state of the file in plain containers: each entry pairs the head or root in the file with
// the content expected there.
struct Model {
    std::map<int, std::pair<RecordNo, Bytes>> chains;
    std::map<int, std::pair<RecordNo, std::vector<std::u16string>>> lines;
    std::pair<RecordNo, Bytes> array;
};

class RandomChanges : public FamilyTest {
  protected:
    // Gives 0 to end - 1, so end must be at least 1.
    int Pick(int end) { return std::uniform_int_distribution<int>(0, end - 1)(random); }

    Bytes RandomBytes(int size) {
        Bytes bytes(static_cast<std::size_t>(size));
        for (std::uint8_t& byte : bytes) byte = static_cast<std::uint8_t>(Pick(256));
        return bytes;
    }

    void ChangeChain() {
        const int key = Pick(120);
        auto& [head, data] = now.chains[key];
        // At least one chain in eight becomes empty. Of the others three quarters stay below 300
        // bytes and the rest go up to 8999.
        const int new_length = Pick(8) == 0 ? 0 : Pick(Pick(4) ? 300 : 9000);
        const int offset = new_length ? Pick(new_length) : 0;
        // The piece may end exactly at the new end but not beyond it: with length 10 and offset 4
        // it has 0 to 6 bytes.
        const Bytes piece = RandomBytes(new_length ? Pick(new_length - offset + 1) : 0);
        head =
            Chain_WriteAt(*file, head, static_cast<std::size_t>(offset), piece,
                          static_cast<std::size_t>(new_length), IND_GROUP_G, static_cast<RecordNo>(key + 1));
        // Growing fills with zeros, so the file must do the same for new bytes that the piece does
        // not cover.
        data.resize(static_cast<std::size_t>(new_length));
        std::copy(piece.begin(), piece.end(), data.begin() + offset);
    }

    void ChangeLine() {
        auto& [head, parts] = now.lines[Pick(40)];
        const int part = Pick(7);
        std::u16string text(static_cast<std::size_t>(Pick(3) ? Pick(60) : 0), u'\u201C');
        // About one character in ten is outside ASCII, to mix both sorts within one text.
        for (char16_t& c : text) c = Pick(9) ? static_cast<char16_t>(32 + Pick(90)) : u'\u201C';
        head = Line_WritePart(*file, 1, head, IND_STREET_1 + part, text);
        // Parts never written count as empty, and Compare reads all seven.
        parts.resize(7);
        parts[static_cast<std::size_t>(part)] = text;
    }

    void ChangeArray() {
        auto& [root, data] = now.array;
        if (!root) root = AltChain_Create(*file, 295);
        const Bytes piece = RandomBytes(1 + Pick(200));
        const std::size_t position = static_cast<std::size_t>(Pick(4000));
        AltChain_Write(*file, root, static_cast<std::uint32_t>(position), piece);
        // The array only grows, up to 4199 bytes at most, and a gap before the piece has to read
        // as zeros.
        if (data.size() < position + piece.size()) data.resize(position + piece.size());
        std::copy(piece.begin(), piece.end(), data.begin() + static_cast<std::ptrdiff_t>(position));
    }

    void Change() {
        switch (Pick(6)) {
            case 0: return ChangeLine();
            case 1: return ChangeArray();
            default: return ChangeChain();
        }
    }

    void Compare() {
        // A failed ASSERT leaves only this method, so the test has to ask for failures itself.
        ASSERT_TRUE(Cache_Check(file.get(), false));
        std::size_t records = 0;
        for (const auto& [key, chain] : now.chains) {
            ASSERT_EQ(Chain_Read(*file, chain.first), chain.second) << key;
            // A record holds 50 bytes, rounded up: 101 bytes take 3 records, and an empty chain
            // takes none.
            records += (chain.second.size() + 49) / 50;
        }
        for (const auto& [key, line] : now.lines) {
            for (std::size_t i = 0; i < line.second.size(); ++i) {
                ASSERT_EQ(Line_ReadPart(*file, line.first, IND_STREET_1 + static_cast<int>(i)),
                          line.second[i]);
            }
            // The stored length of a line is not known to the model, so it is asked from the file.
            records += (Chain_GetLength(*file, line.first) + 49) / 50;
        }
        const auto& [root, data] = now.array;
        if (root) {
            // Reads 100 bytes past the end, which must come back as zeros.
            Bytes read(data.size() + 100);
            AltChain_Read(*file, root, 0, read);
            Bytes expected = data;
            expected.resize(read.size());
            ASSERT_EQ(read, expected);
            ASSERT_EQ(AltChain_GetSize(*file, root), data.size());
        }
        // What the model doesn't know of: the records of the file itself, and the array's nodes.
        std::size_t others = 0;
        for (RecordNo n = 1; n < Aux_GetCount(*file); ++n) others += Aux_GetType(*file, n) == AUX_ALTCHAIN;
        // Finds records that were lost or freed twice, even when all the content is right.
        ASSERT_EQ(Aux_GetInUse(*file), base_records + records + others);
    }

    // The fixed seed makes a failure repeatable.
    std::mt19937 random{20240229};
    Model committed, now, undone;
    std::size_t base_records = 0;
};

}  // namespace

TEST_F(RandomChanges, MatchPlainContainers) {
    base_records = Aux_GetInUse(*file);
    for (int step = 0; step < 1500; ++step) {
        // Taken before the step, because a toggle changes it and the model needs to know which way
        // it went.
        const UndoState state = Cache_GetUndoState(*file);
        switch (Pick(12)) {
            case 0:
                Undo_Toggle(*file);
                if (state == UndoUndone) {
                    now = undone;
                } else if (state != UndoNothing) {
                    // An undo keeps the present state for a later redo and goes back to the last
                    // commit.
                    undone = now;
                    now = committed;
                }
                break;
            case 1:
                UndoAction(*file).TakeBack();
                // Nothing is committed here, so the changes since the last commit are dropped.
                now = committed;
                break;
            case 2:
                Cache_Commit(*file);
                committed = now;
                break;
            case 3:
                if (Pick(10)) break;
                Reopen();
                committed = now;
                break;
            default:
                Undo_BeginAction(*file, 12);
                // Beginning an action commits what is there, even an undone state. Then follow 1
                // to 6 changes, or in one case of five up to 60.
                committed = now;
                for (int i = Pick(Pick(5) ? 6 : 60); i >= 0; --i) Change();
        }
        if (Pick(3) == 0) Undo_Save(*file);
        if (step % 50 == 0) {
            Undo_Save(*file);
            // Compared with the present state and not with the last commit, since Undo_Save must
            // keep uncommitted changes through a kill.
            AfterAKill([&] { Compare(); });
        }
        if (step % 10 == 0 || Cache_GetUndoState(*file) != UndoChanged) {
            Compare();
            if (HasFatalFailure()) FAIL() << "step " << step << ", state " << state;
        }
    }
}
