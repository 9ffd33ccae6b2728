/*
 * Checks how names are shortened to a limit and where the log of an import is written if the
 * wanted place won't do. Both tests use the functions directly, without a family file.
 */
#include "exchange/import_common.h"

#include <gtest/gtest.h>

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"

namespace {

TEST(ImportedNames, LoseWhatMattersLeastUntilTheyFit) {
    // Words behind the surname and further given names go first, then the first given name, and
    // only then are letters cut. "Ann Maria \de la Cruz\" would still have 22 characters, so Maria
    // goes too. The backslashes count and stay in pairs: 18 letters and two marks make 20.
    const std::pair<const char*, const char*> cases[] = {
        {"Ann \\de la Cruz\\", "Ann \\de la Cruz\\"},
        {"Ann Maria Eva \\de la Cruz\\", "Ann \\de la Cruz\\"},
        {"Ann Maria Eva \\de la Cruz del Rio\\", "\\de la Cruz del Rio\\"},
        {"Ann \\de la Cruz\\ Esquire MD", "Ann \\de la Cruz\\"},
        {"Abcdefghijklm \\Nopqrstuvwxyz\\", "\\Nopqrstuvwxyz\\"},
        {"\\Abcdefghijklmnopqrstuvwxyz\\", "\\Abcdefghijklmnopqr\\"},
        {"Abcdefghijklmnopqrstuvwxyz", "Abcdefghijklmnopqrst"},
        {"Abcdefghijklmnopqrstuvwxyz \\\\", "Abcdefghijklmnopq \\\\"},
        {"Abcdefghijklmnop Qrstu Vwxyz", "Abcdefghijklmnop"},
    };
    constexpr std::size_t limit = 20;
    for (const auto& [written, kept] : cases) {
        std::u16string name = ToUtf16(written);
        // The function changes the name in place and tells whether it had to.
        EXPECT_EQ(Ged_ShortenName(name, limit), std::string(written) != kept);
        EXPECT_EQ(ToUtf8(name), kept) << written;
    }
}

TEST(ImportLog, LiesElsewhereWhenItsFolderTakesNone) {
    // The order matters: the second call finds the log of the first. No file can be created in
    // /proc, so the third has to go to the folder for temporary files.
    const std::string wanted = File_TempFile("some.log"), first = Import_WriteLog(wanted, "one", {}),
                      second = Import_WriteLog(wanted, "two", {}),
                      elsewhere = Import_WriteLog("/proc/some.log", "three", {});
    EXPECT_EQ(first, wanted);
    EXPECT_NE(second, wanted) << "an older log stays";
    EXPECT_EQ(File_Split(elsewhere).folder, File_Split(wanted).folder);
    EXPECT_EQ(*File_ReadAll(first) + *File_ReadAll(second) + *File_ReadAll(elsewhere), "onetwothree");
    for (const std::string& path : {first, second, elsewhere}) File_Delete(path);
}

}  // namespace
