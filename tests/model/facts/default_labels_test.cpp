/*
 * Checks the names that FactLabel_GetDefaults gives the facts of a file: none may be empty or used
 * twice, and names that an older file has in its label slots are taken over.
 */
#include "model/facts/default_labels.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "storage/family_test.h"
#include "storage/file/preferences.h"

namespace {

struct DefaultLabelsTest : FamilyTest {
    // The name of a fact's label; empty when there is none.
    static std::u16string NameOf(const std::vector<FactLabel>& labels, FactNo number) {
        const auto found = std::ranges::find(labels, number, &FactLabel::number);
        return found == labels.end() ? u"" : found->text;
    }
};

TEST_F(DefaultLabelsTest, EveryFactHasOneNameOfItsOwn) {
    const std::vector<FactLabel> labels = FactLabel_GetDefaults(*file);
    // The flag is part of the key, so a fact of people and one of marriages may share a name.
    std::set<std::pair<bool, std::u16string>> names;
    for (const FactLabel& label : labels) {
        EXPECT_FALSE(label.text.empty());
        EXPECT_TRUE(names.insert({Fact_IsOfMarriage(label.number), label.text}).second) << ToUtf8(label.text);
    }
    EXPECT_EQ(NameOf(labels, 0), u"Birth");
    EXPECT_EQ(NameOf(labels, FactMarriage0 + 2), u"LDS Sealing to Spouse");
    EXPECT_EQ(NameOf(labels, FactMarriageKind + 2), u"Marriage");
    EXPECT_EQ(std::ranges::count(labels, u"Christening", &FactLabel::text), 1)
        << "the exchange fact is the built-in one";
}

TEST_F(DefaultLabelsTest, KeepsTheNamesOfAnOlderFile) {
    const std::u16string longest = u"Confirmation in the parish";
    DBPrefsSetLabelSlot(*file, 3, u"Confirmed");
    DBPrefsSetLabelSlot(*file, 5, u"confirmed");
    DBPrefsSetLabelSlot(*file, 7, longest);
    DBPrefsSetLabelSlot(*file, 8, longest);
    DBPrefsSetLabelSlot(*file, 10, u"Birth");
    DBPrefsSetLabelSlot(*file, 11, u"Burial");
    const std::vector<FactLabel> labels = FactLabel_GetDefaults(*file);
    // Each slot used here belongs to the fact two higher, so slot 3 gives fact 5. Names that
    // differ only in case count as the same. One counter runs through all doubles, so the first
    // double of Birth already gets (4). The suffix counts towards the 25 characters: 21 of the
    // name and 4 of " (3)".
    EXPECT_EQ(NameOf(labels, 5), u"Confirmed");
    EXPECT_EQ(NameOf(labels, 7), u"confirmed (2)");
    EXPECT_EQ(NameOf(labels, 9), u"Confirmation in the paris");
    EXPECT_EQ(NameOf(labels, 10), u"Confirmation in the p (3)");
    EXPECT_EQ(NameOf(labels, 12), u"Birth (4)");
    EXPECT_EQ(NameOf(labels, 0), u"Birth");
    EXPECT_EQ(NameOf(labels, 13), u"Burial");
    EXPECT_EQ(NameOf(labels, 3), u"Burial (5)") << "no fact is left without a name";
}

}  // namespace
