// Which rules of an index the check finds broken, for each kind of damage and each index.

#include "storage/check/index_check.h"

#include "platform/base/text/locale.h"
#include "storage/indexes/index_trees.h"
#include "storage/indexes/name_tabs.h"
#include "storage/indexes/source_index.h"
#include "storage/people_test.h"
#include "storage/records/aux_record.h"
#include "support/kept_text.h"

namespace {

constexpr RecordNo people = 3000;
constexpr std::uint32_t left = 1600;  // still so many that nodes stand above nodes

struct IndexCheckTest : PeopleTest {
    IndexCheckTest() {
        // The title comes from the number in the first two bytes of the record. From 1000 to 1899
        // all have four digits, so their order as text is also their order as numbers.
        SourceNdx_SetTitles([](const FamilyFile& of, RecordNo n) {
            return u"Source " + ToUtf16(std::to_string(1000 + Load16(Aux_Get(of, n))));
        });
        Undo_BeginAction(*file, 1);
        for (RecordNo i = 0; i < people; ++i) {
            // Ten letters take turns, 300 people each. The damages to the name tabs count on C and
            // the end of the alphabet having nobody.
            const char16_t letter = u"ABDEFGHIJK"[i % 10];  // nobody begins with C
            const std::u16string number = ToUtf16(std::to_string(10000 + i));
            // Every hundredth person, 30 in all, gets a second text. The years run from 1500 to
            // 1899, so seven or eight people share each one and the order by birth has many ties.
            Add({letter + number, i % 100 ? u"" : u"Known " + number, 1500 + static_cast<int>(i % 400)});
        }
        for (std::uint16_t i = 0; i < 900; ++i) {
            const RecordNo n = Aux_Alloc(*file, AUX_SRC, 0);
            // The number must be stored before the source is inserted, because its title, and so
            // its place in the index, is read from it.
            Store16(Aux_GetForWrite(*file, n), i);
            SourceNdx_Insert(*file, n);
        }
        // Whole leaves become free.
        while (NameNdx_GetCount(*file) > (people + left) / 2) Remove(NameNdx_GetAt(*file, 300).individual);
        // The loop above takes people out by name until 2300 entries are left, this one by birth
        // until 1600. Both take position 300 again and again, so neighbours go and leaves run
        // empty.
        while (NameNdx_GetCount(*file) > left)
            Remove(NameNdx_GetAt(*file, 300, IndList::All, IndOrder::ByBirth).individual);
        // Of 900 sources 500 stay, again with a gap of neighbours from position 300 on.
        for (std::uint32_t i = 0; i < 400; ++i) SourceNdx_Delete(*file, SourceNdx_GetAt(*file, 300));
        Undo_BeginAction(*file, 2);
        // The check reports through messages. Those of three characters are taken for the number
        // of a rule, and each is answered at once, so that the check goes on to the next.
        Message_SetWindow([this](const std::u16string& text, int, const std::u16string&) {
            if (text.size() == 3) found.insert(ToUtf8(text));
            return AnswerOk;
        });
    }

    std::uint32_t Word(BTreeWord word) const { return BTree_GetWord(*file, *tree, word); }
    void SetWord(BTreeWord word, std::uint32_t value) { file->header.Set32(tree->header + word, value); }
    std::uint8_t* Node(std::uint32_t node) {
        // Four nodes of 1024 bytes share a page: node 6 is on page 1, 2048 bytes in. The page is
        // fetched for writing, since the damages change it in place.
        return Cache_PageForWrite(*file, tree->stream, node / 4) + node % 4 * 1024;
    }
    std::uint8_t* Root() { return Node(Word(TreeRoot)); }
    std::uint8_t* FirstLeaf() { return Node(Word(TreeFirstLeaf)); }
    std::uint8_t* SecondLeaf() { return Node(Load32(FirstLeaf() + LeafNext)); }
    // A negative step works through the wrap of unsigned numbers: adding -1 to 5 gives 4.
    static void Add32(std::uint8_t* at, int by) { Store32(at, Load32(at) + static_cast<std::uint32_t>(by)); }
    static void Add16(std::uint8_t* at, int by) { Store16(at, static_cast<std::uint16_t>(Load16(at) + by)); }

    // As a set it holds each rule once and in order, however often and whenever the check reports
    // it.
    std::set<std::string> found;  // rules, by their numbers
    // The helpers above all go through this pointer, so a test must set it before it calls any of
    // them.
    const BTreeKind* tree = nullptr;
};

TEST_F(IndexCheckTest, TellsWhatIsBroken) {
    damaged = true;  // by the records that are changed past the index
    // Each damage looks at tree only when it runs, so one list serves all three indexes. Those to
    // the letters and to the count of people don't touch the tree itself and are tried with each
    // index all the same.
    const struct {
        const char* what;
        std::function<void()> happens;
    } damages[] = {
        {"nothing", [] {}},
        {"one entry more is counted", [&] { SetWord(TreeEntries, Word(TreeEntries) + 1); }},
        {"one node more is counted", [&] { SetWord(TreeNodes, Word(TreeNodes) + 1); }},
        {"far too many nodes", [&] { SetWord(TreeNodes, 20000); }},
        {"the root is no node", [&] { SetWord(TreeRoot, Word(TreeNodes)); }},
        {"a level more", [&] { SetWord(TreeHeight, Word(TreeHeight) + 1); }},
        {"no level", [&] { SetWord(TreeHeight, 0); }},
        {"a node in use is listed as free", [&] { SetWord(TreeFreeList, Word(TreeFirstLeaf)); }},
        {"no node is listed as free", [&] { SetWord(TreeFreeList, BTreeNone); }},
        {"a free node leads to itself", [&] { Store32(Node(Word(TreeFreeList)), Word(TreeFreeList)); }},
        {"the free list leads out of the file", [&] { SetWord(TreeFreeList, 60000); }},
        {"the first leaf is the second", [&] { SetWord(TreeFirstLeaf, Load32(FirstLeaf() + LeafNext)); }},
        {"the last leaf is the first", [&] { SetWord(TreeLastLeaf, Word(TreeFirstLeaf)); }},
        {"the leaves go round in a circle", [&] { Store32(SecondLeaf() + LeafNext, Word(TreeFirstLeaf)); }},
        {"the leaves end early", [&] { Store32(SecondLeaf() + LeafNext, BTreeNone); }},
        {"a leaf leads to no node", [&] { Store32(SecondLeaf() + LeafNext, 60000); }},
        {"a leaf names another one before it", [&] { Add32(SecondLeaf() + LeafPrevious, 1); }},
        {"a leaf lost its last entry", [&] { Add16(SecondLeaf() + tree->leaf_size_at, -1); }},
        {"a leaf is empty", [&] { Store16(SecondLeaf() + tree->leaf_size_at, 0); }},
        {"a leaf holds more than it can",
         [&] {
             // One more than the capacity is the smallest size that can't be true.
             Store16(SecondLeaf() + tree->leaf_size_at, static_cast<std::uint16_t>(tree->leaf_capacity + 1));
         }},
        {"two neighbours changed places",
         [&] {
             // Entries are 4 bytes each, so this swaps the first two and leaves the size of the
             // leaf as it was.
             std::uint8_t* items = FirstLeaf() + LeafItems;
             std::swap_ranges(items, items + 4, items + 4);
         }},
        {"the last entry of a leaf stands twice",
         [&] {
             std::uint8_t* leaf = FirstLeaf();
             // With ten entries, the last one begins 36 bytes behind LeafItems. The one before it
             // is copied over it, so the count still fits while one entry is lost and another
             // stands twice.
             std::uint8_t* last = leaf + LeafItems + 4 * (Load16(leaf + tree->leaf_size_at) - 1);
             std::copy_n(last - 4, 4, last);
         }},
        {"the root has no children", [&] { Store16(Root() + tree->inner_size_at, 0); }},
        {"the root has too many children",
         [&] {
             Store16(Root() + tree->inner_size_at, static_cast<std::uint16_t>(tree->inner_capacity + 1));
         }},
        {"a child has an entry more by its parent", [&] { Add32(Root() + tree->TotalAt(0), 1); }},
        {"two children are the same",
         [&] { Store32(Root() + tree->ChildAt(1), Load32(Root() + tree->ChildAt(0))); }},
        {"a child's last key is another's",
         [&] { std::copy_n(Root() + tree->KeyAt(1), tree->key_size, Root() + tree->KeyAt(0)); }},
        {"fewer people than entries", [&] { file->header.Set32(HdrIndCount, 9); }},
        {"a letter begins elsewhere",
         [&] { NameTab_Set(*file, 6, NameTab_GetPosition(*file, 6) + 1, NameTab_GetFirst(*file, 6)); }},
        {"a letter begins with somebody else",
         [&] { NameTab_Set(*file, 6, NameTab_GetPosition(*file, 6), NameTab_GetFirst(*file, 7)); }},
        {"a letter without names has somebody",
         [&] { NameTab_Set(*file, 4, NameTab_GetPosition(*file, 4), NameTab_GetFirst(*file, 7)); }},
        {"so has the last one",
         [&] { NameTab_Set(*file, 27, NameTab_GetPosition(*file, 27), NameTab_GetFirst(*file, 7)); }},
    };
    // Taken while all is sound, as a copy by value, to undo what SetWord and the other changes to
    // the header do.
    const DbHeader header = file->header;
    std::string all;
    for (const auto& [what, happens] : damages) {
        all += std::string(what) + "\n";
        for (const auto& [name, kind] :
             {std::pair("by name", &Index_GetTree(IndOrder::ByName)),
              std::pair("by birth", &Index_GetTree(IndOrder::ByBirth)), std::pair("sources", &source_tree)}) {
            tree = kind;
            // Rules found for the index before must not be counted for this one.
            found.clear();
            happens();
            const bool sound =
                kind == &source_tree ? SourceNdx_Check(*file, true) : NameNdx_Check(*file, true);
            // The word is written only when the check itself returns true, so a check that fails
            // without naming a rule also shows in the text.
            all += std::string("  ") + name + ":" + (sound ? " sound" : "");
            for (const std::string& rule : found) all += " " + rule;
            all += "\n";
            // Both halves must go back before the next damage: the rollback drops the changed
            // pages, and the copy restores the header words, which are written directly. Otherwise
            // the damages would pile up and the rules couldn't be told apart.
            Cache_Rollback(*file);
            file->header = header;
        }
    }
    // All results are compared as one text, so a damage that is added, moved or renamed changes
    // the kept one too.
    ExpectAsKept("index_damage", all);
}

TEST_F(IndexCheckTest, TheCheckOfAFileFindsAndMendsIt) {
    for (const BTreeKind* kind :
         {&Index_GetTree(IndOrder::ByName), &Index_GetTree(IndOrder::ByBirth), &source_tree}) {
        tree = kind;
        // Nothing is rolled back here: each index is damaged in the file that the repair before
        // left behind. Exactly one finding therefore also shows that the earlier repair left
        // nothing broken.
        Undo_BeginAction(*file, 3);
        std::uint8_t* items = FirstLeaf() + LeafItems;
        std::swap_ranges(items, items + 4, items + 4);
        const CheckRepair repair = Check_RunFix(*file);
        ASSERT_EQ(repair.found.findings.size(), 1u) << FamilyTest::Text(repair.found);
        // Both orders of the names report under one number, the sources under their own.
        EXPECT_EQ(repair.found.findings[0].test, kind == &source_tree ? 70002 : 70001);
        // The result holds what was found before the repair and what is left after it; only the
        // second must be clean.
        EXPECT_TRUE(repair.left.IsClean()) << FamilyTest::Text(repair.left);
    }
}

}  // namespace
