// What a check writes for people: its log.

#include "storage/family_test.h"
#include "storage/styles/style.h"

namespace {

struct CheckLogTest : FamilyTest {
    // Bytes behind the permanent styles, where nothing belongs.
    void Spoil(int places) {
        // Each place is a 32-bit word right behind the last permanent style; any value but zero
        // there is a finding.
        for (int i = 0; i < places; ++i)
            file->header.Set32(HdrPermanentStyles + 4 * (PermanentStyleCount + i), 7);
    }
    const std::string log = File_TempFile("check.log");
};

TEST_F(CheckLogTest, TellsEachFindingAndGoesWhenAllIsWell) {
    // An old log must not outlive a check that finds nothing, or it would seem to tell of this
    // one.
    std::ofstream(log) << "of last week\r\n";
    EXPECT_TRUE(Check_RunToFile(*file, log));
    EXPECT_FALSE(File_Exists(log));
    Spoil(2);
    EXPECT_FALSE(Check_RunToFile(*file, log));
    // The number of a finding is 61000 plus the index of the word, so two neighbouring words give
    // two neighbouring numbers.
    const std::string first = std::to_string(61000 + PermanentStyleCount),
                      second = std::to_string(61001 + PermanentStyleCount);
    const std::string found = "1\t" + first + "\tNon zero entry in StyleInfoPerm\r\n2\t" + second +
                              "\tNon zero entry in StyleInfoPerm\r\n";
    EXPECT_EQ(File_ReadAll(log), found);
    // At most one finding is listed, and a closing line tells how many were left out.
    const std::vector<std::u16string> short_list = Check_ListFindings(Check_Run(*file), 1);
    ASSERT_EQ(short_list.size(), 2u);
    EXPECT_NE(short_list[1].find(u"1"), std::u16string::npos) << "one more";

    // The findings are added behind the earlier ones, and their count begins at 1 again.
    EXPECT_TRUE(Check_RunFixToFile(*file, log));
    EXPECT_EQ(File_ReadAll(log), found + found) << "the log goes on";
    // The check passes now, which shows that the fix before it mended both words.
    EXPECT_TRUE(Check_RunToFile(*file, ""));
    EXPECT_EQ(File_ReadAll(log), found + found) << "none was asked for";
    File_Delete(log);
}

}  // namespace
