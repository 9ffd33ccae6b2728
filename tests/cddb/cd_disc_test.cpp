#include "cddb/cd_disc.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"

// Search results tell by it on which disc their pages are, so it stays what it was.
TEST(CdDisc, WithoutALabelItsFilesTellWhichOneItIs) {
    const std::string folder = File_TempFile("disc");
    const auto add = [&](const char* name, const char* content) {
        SafeFile file(folder + "/" + name);
        file.Write(content);
        file.Commit();
        return ToUtf8(CdDisc_GetVolumeId(folder).value_or(u"none"));
    };
    EXPECT_FALSE(CdDisc_GetVolumeId(folder));
    std::filesystem::create_directory(folder);
    EXPECT_FALSE(CdDisc_GetVolumeId(folder));
    EXPECT_EQ(add("pages.dat", "12345"), "2977045134");
    EXPECT_EQ(add("index.dat", "1"), "130508498");
    EXPECT_EQ(add("index.dat", "12"), "2160998540");
    std::filesystem::remove_all(folder);
}
