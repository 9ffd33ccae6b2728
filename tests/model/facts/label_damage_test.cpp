// The names of people's facts after damage to the labels.
#include <functional>
#include <map>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_refs.h"
#include "model/facts/label_record.h"
#include "model/model_test.h"
#include "storage/records/line.h"

namespace {

// The expected names travel inside the file itself: a fact's line text repeats the label it was
// filed under. So a test can damage the file, open it again and compare the two without keeping a
// table. What outlives the reopening is a list of record references.
struct LabelDamageTest : ModelTest {
    // Somebody for each label of the file, with a fact whose text is its name.
    void Populate() {
        // Thirty names for people and the same thirty for marriages, 60 labels beside the ones a
        // new file brings. The tree test below counts on a list long enough to have inner nodes.
        for (int i = 0; i < 30; ++i)
            for (const bool marriage : {false, true})
                FactLabel_FindOrAdd(*file, marriage, u"Own " + ToUtf16(std::to_string(i)));
        for (const bool marriage : {false, true}) {
            for (const FactLabel& label : FactLabel_List(*file, marriage)) {
                // Labels outside this range, such as the standard facts, get no record, so Renamed
                // doesn't look at them.
                if (label.number < FactCustom || label.number >= FactMarriageKind) continue;
                const RecordRef record =
                    marriage ? MrgRef(Rec_NewMrg(*file)) : IndRef(Rec_NewInd(*file, SexMale));
                // The marriages lean on people[0], so the loop has to take the labels of people
                // first; otherwise the vector would still be empty here.
                if (marriage) Rec_AddMarriage(*file, people[0].number, record.number, true);
                Fact_SetLineText(*file, record, Fact_FieldCode(label.number, FactDate), 0, label.text);
                people.push_back(record);
            }
        }
    }

    // Those whose facts are called otherwise than before.
    std::set<std::u16string> Renamed(bool unknown_counts) {
        // A set, because "Own 7" is the name of a person's label and of a marriage's label, and
        // both count as one name.
        std::set<std::u16string> renamed;
        for (const RecordRef record : people) {
            for (const FactRef& ref : FactRefs_Read(*file, record)) {
                const FIELDCODE code = Fact_FieldCode(ref.fact, FactDate);
                // The code is that of the fact's date, and code + 1 is its text, where Populate
                // wrote the name. The other side is looked up afresh by the fact's number.
                const std::u16string was =
                                         Line_ReadPart(*file, Fact_GetLine(*file, record, code, 0), code + 1),
                                     now = FactLabel_GetText(*file, ref.fact);
                const bool told = !was.empty();  // the damage may have hit his text, too
                // A lost label shows as the placeholder of its number. That is no other fact's
                // name, so it counts as renamed only on request.
                if (told && now != was && (unknown_counts || now != FactLabel_Unknown(ref.fact)))
                    renamed.insert(was);
            }
        }
        return renamed;
    }

    // The offset counts from the start of the stream AUX.DB, not of the compound file around it.
    // The callers close the database first. A failed ASSERT leaves this function but not the test
    // that called it.
    void Write(std::uint64_t at, const Bytes& bytes) {
        std::unique_ptr<CompoundStorage> root;
        std::unique_ptr<CompoundStream> stream;
        std::size_t done = 0;
        ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
        ASSERT_EQ(root->OpenStream(u"AUX.DB", stream), S_OK);
        ASSERT_EQ(stream->WriteAt(at, bytes.data(), bytes.size(), done), S_OK);
        stream.reset();
        ASSERT_EQ(root->Commit(), S_OK);
    }

    std::vector<RecordRef> people;
};

}  // namespace

// A disk loses whole sectors. Nobody's fact may take another's name, neither before the repair nor after it.
TEST_F(LabelDamageTest, ALostSectorGivesNoFactAnotherName) {
    Populate();
    // Record n lies in sector n / in_sector, and sector s starts at byte s * 512 of the stream.
    // This holds as long as a whole number of records fills a sector.
    constexpr RecordNo in_sector = 512 / AuxRecordSize;
    std::map<RecordNo, std::set<std::u16string>> sectors;  // with the user's names that they hold
    // A name hangs on two records, the line with its text and the entry that gives its number,
    // which may lie in different sectors. This loop files the name under the first, the next loop
    // under the second.
    for (const bool marriage : {false, true})
        for (const FactLabel& label : FactLabel_List(*file, marriage))
            sectors[label.line / in_sector].insert(label.text);
    for (RecordNo n = 1; n < Aux_GetCount(*file); ++n)
        if (const auto label = FactLabel_FromEntry(Aux_Get(*file, n)))
            sectors[n / in_sector].insert(FactLabel_GetText(*file, label->number));
    Db_Close(file);
    const std::string sound = *File_ReadAll(path);
    for (const auto& [sector, names] : sectors) {
        SCOPED_TRACE(sector);
        // The stream is a temporary, so it is flushed and closed at the end of this statement,
        // before Write opens the same path. Each round thus starts from the sound bytes, without
        // the damage of the last.
        std::ofstream(path, std::ios::binary) << sound;
        Write(std::uint64_t{sector} * 512, Bytes(512));
        file = Db_Open(path);
        // Before the repair a name may be missing, but it may not be a wrong one.
        EXPECT_TRUE(Renamed(false).empty());
        // A new label must not take a number that facts still use while their own label is lost,
        // or those facts would suddenly bear the new name.
        const FactNo added = FactLabel_FindOrAdd(*file, false, u"Added before the repair");
        EXPECT_TRUE(Renamed(false).empty());
        EXPECT_FALSE(FactLabel_NumbersInUse(*file).contains(added));
        Check_RunFix(*file);
        // Now placeholders count too: a name may be gone after the repair only if it was the
        // user's own and lay in the lost sector. Standard names have to be back.
        for (const std::u16string& name : Renamed(true))
            EXPECT_TRUE(name.starts_with(u"Own") && names.contains(name)) << ToUtf8(name);
        EXPECT_TRUE(Renamed(false).empty());
        Db_Close(file);
    }
}

// The list of labels is a tree. Without its inner nodes the entries still say what they are.
TEST_F(LabelDamageTest, ADamagedTreeCostsNoName) {
    Populate();
    std::vector<RecordNo> nodes;
    // Walks down from a node and stops at the label entries, which begin with their tag. Children
    // are 32-bit record numbers, and 0 is an empty slot. It is a std::function because the lambda
    // calls itself.
    const std::function<void(RecordNo, int)> collect = [&](RecordNo node, int first_child) {
        if (Load16(Aux_Get(*file, node)) == LabelEntryTag) return;
        nodes.push_back(node);
        // The top record of a list has its slots from byte 4 on, which makes 13, and the nodes
        // below from byte 0, which makes 14.
        for (int at = first_child; at < 56; at += 4)
            if (const RecordNo child = Load32(Aux_Get(*file, node) + at)) collect(child, 0);
    };
    for (const bool marriage : {false, true}) collect(FactLabel_GetList(*file, marriage), 4);
    // With two list heads alone there would be little to damage, so this makes sure that the trees
    // have grown.
    EXPECT_GT(nodes.size(), 4u);
    // The record that the header points to is damaged as well. Its number has to be read before
    // the file closes.
    nodes.push_back(file->header.Get32(HdrFactLabels));
    Db_Close(file);
    const std::string sound = *File_ReadAll(path);
    for (const RecordNo node : nodes) {
        // Zeros make a node look empty; with 255 each slot reads as record 4294967295.
        for (const std::uint8_t filling : {0, 255}) {
            SCOPED_TRACE(std::to_string(node) + " " + std::to_string(filling));
            std::ofstream(path, std::ios::binary) << sound;
            Write(std::uint64_t{node} * AuxRecordSize, Bytes(AuxBodySize, filling));
            file = Db_Open(path);
            // Even placeholders count here, and already before the repair, because the entries
            // themselves are whole.
            EXPECT_TRUE(Renamed(true).empty());
            const CheckRepair repair = Check_RunFix(*file);
            EXPECT_TRUE(repair.left.IsClean()) << Text(repair.left);
            EXPECT_TRUE(Renamed(true).empty());
            Db_Close(file);
        }
    }
}

// Nobody can type the name of a standard fact anew.
TEST_F(LabelDamageTest, AWrongLetterIsMendedInAStandardName) {
    // Both names begin with B, so one search finds the letter to spoil in either record.
    const FactNo own = FactLabel_FindOrAdd(*file, false, u"Bees"), birth = Fact_Number(IND_DATE_0);
    std::vector<std::uint64_t> letters;
    for (const FactLabel& label : FactLabel_List(*file, false))
        if (label.number == own || label.number == birth) {
            const std::string record(reinterpret_cast<const char*>(Aux_Get(*file, label.line)),
                                     AuxRecordSize);
            // The text is UTF-16 with the low byte first, so B is followed by a zero byte. The
            // length 2 is given because a plain literal would end at that zero.
            letters.push_back(std::uint64_t{label.line} * AuxRecordSize + record.find(std::string("B\0", 2)));
        }
    Db_Close(file);
    // One byte turns the B into the control character 3. The repair can restore "Birth" from the
    // names it knows, but in the user's "Bees" it can only put a space there.
    for (const std::uint64_t letter : letters) Write(letter, {3});
    file = Db_Open(path);
    EXPECT_TRUE(Check_RunFix(*file).left.IsClean());
    EXPECT_EQ(FactLabel_GetText(*file, birth), u"Birth");
    EXPECT_EQ(FactLabel_GetText(*file, own), u" ees");
}
