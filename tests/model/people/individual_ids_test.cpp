/*
 * Checks how a person's ids are cut, and how they are numbered when two people are merged.
 */
#include "model/people/individual_ids.h"

#include "model/model_test.h"

namespace {

struct IndividualIdsTest : ModelTest {
    RecordNo WithIds(int count) {
        const RecordNo n = Ind_New(*file);
        for (int i = 0; i < count; ++i) IndId_Add(*file, n, 1, "0012-0003-00000045 and more");
        return n;
    }
};

TEST_F(IndividualIdsTest, MergedSequencesEndWithTheSameNumber) {
    // The text is cut to 20 characters. The second id has sequence 1, since positions count from 1
    // but sequences from 0.
    EXPECT_EQ(IndId_Get(*file, WithIds(2), 2), (IndIdEntry{1, 1, "0012-0003-00000045 a"}));
    // The shorter sequence moves up: with one id against three, the survivor's 0 becomes 2 and
    // both end at 2. An empty side moves nothing.
    const struct {
        int own, others;
        std::vector<int> sequences;
    } cases[] = {{3, 1, {0, 1, 2, 2}}, {1, 3, {2, 0, 1, 2}}, {0, 2, {0, 1}}, {2, 0, {0, 1}}};
    for (const auto& [own, others, expected] : cases) {
        const RecordNo survivor = WithIds(own);
        IndId_Merge(*file, survivor, WithIds(others));
        std::vector<int> sequences;
        for (int i = 1; i <= Ind_GetIdCount(*file, survivor); ++i)
            sequences.push_back(IndId_Get(*file, survivor, i).sequence);
        EXPECT_EQ(sequences, expected);
    }
}

}  // namespace
