#include "exchange/import_common.h"

#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"

namespace {

TEST(ImportedNames, LoseWhatMattersLeastUntilTheyFit) {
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
        EXPECT_EQ(Ged_ShortenName(name, limit), std::string(written) != kept);
        EXPECT_EQ(ToUtf8(name), kept) << written;
    }
}

}  // namespace
