/*
 * Runs texts through the spelling checker with the small dictionary from the fixture and looks at
 * the first word it doubts, at its suggestions and at what it remembers. The last test leaves that
 * dictionary for the system's own.
 */
#include "platform/ui/services/spelling.h"

#include "platform/base/settings/settings.h"
#include "platform/ui/spelling_fixture.h"

namespace {

TEST_F(Spelling, FindsTheFirstDoubtfulWord) {
    // "or" is missing from the small dictionary, so it marks where checking stopped after the
    // accepted words before it. An é counts the same whether it is one character or e with a
    // combining accent.
    const std::pair<std::u16string, std::string> cases[] = {
        {u"She was born here in 1850.", ""},
        {u"'she' wasn’t, née or ne\u0301e", "or"},
        {u"ne\u0301e MØLLER, Møller's", ""},
        {u"born-in-Łódź", "Łódź"},
        {u"https://example.org/xq, www.example.org, a.b@example.org wos", "wos"},
        {u"\xD800 wos", "wos"},
        {u"she RFD", "RFD"},
        {u"she b12", "b12"},
    };
    for (const auto& [text, word] : cases) EXPECT_EQ(Doubtful(text), word) << ToUtf8(text);

    // The setting works at the next check, without a new start.
    Registry_SetNumber(RegistryRoot::CurrentUser, key, SpellIgnoreAllCaps, 1);
    EXPECT_EQ(Doubtful(u"RFD b12"), "b12");
    Registry_SetNumber(RegistryRoot::CurrentUser, key, SpellIgnoreDigits, 1);
    EXPECT_EQ(Doubtful(u"RFD b12 Rfd"), "Rfd");
}

TEST_F(Spelling, SuggestsWhatIsLikeIt) {
    EXPECT_EQ(SpellEng_Suggest(u"shhe"), std::vector<std::u16string>{u"she"});
    EXPECT_EQ(SpellEng_Suggest(u"bron"), std::vector<std::u16string>{u"born"});
    EXPECT_EQ(SpellEng_Suggest(u"neé"), std::vector<std::u16string>{u"née"});
}

TEST_F(Spelling, LearnsWordsForGoodAndNamesForAFile) {
    SpellEng_AddWord(u"Łódź");
    SpellEng_AddWord(u"wos");
    SpellEng_SetKnownNames({u"Grätz"});
    EXPECT_EQ(Doubtful(u"Wos in Łódź, Łódź's, GRÄTZ was Grätz's or"), "or");
    SpellEng_Initialize();  // as the next run of the program
    SpellEng_SetKnownNames({});
    // Learned words outlast the new start; known names last only until they are replaced.
    EXPECT_EQ(Doubtful(u"wos in Łódź Grätz"), "Grätz");
}

TEST_F(Spelling, TakesTheSystemsDictionaryWhenNoneIsNamed) {
    setenv("LC_ALL", "C", 1);
    SpellEng_SetMainLexFiles("");
    EXPECT_EQ(Doubtful(u"The parish regsiter"), "regsiter");
}

}  // namespace
