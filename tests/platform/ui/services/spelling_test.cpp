// Spelling with a small dictionary of the test's own, in an 8-bit character set as many real ones are.

#include "platform/ui/services/spelling.h"

#include <filesystem>
#include <fstream>

#include "driver/drive.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/control_fixture.h"

namespace {

class Spelling : public ControlTest {
  protected:
    Spelling() {
        std::filesystem::create_directories(folder);
        setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
        std::ofstream(folder + "small.aff") << "SET ISO8859-1\nTRY abehinorst\n";
        std::ofstream(folder + "small.dic") << "8\nshe\nwas\nborn\nin\nhere\nwasn't\nn\xE9"
                                               "e\nbaptised\n";
        std::ofstream(folder + "names.txt") << "Møller\r\n";
        SpellEng_SetIniFile(folder + "program.ini");
        SpellEng_Initialize();
        SpellEng_SetRegTreeName(key);
        SpellEng_SetMainLexFiles(folder + "small, " + folder + "names.txt");
    }
    ~Spelling() override {
        Registry_DeleteKey(RegistryRoot::CurrentUser, key);
        std::filesystem::remove_all(folder);
    }
    static std::string Doubtful(std::u16string_view text) {
        const std::optional<TextRange> word = SpellEng_CheckBlock(text);
        return word ? ToUtf8(text.substr(word->start, word->end - word->start)) : "";
    }
    SpellResult Check(Window edit, std::string_view steps) {
        Drive_Play(steps);
        const SpellResult result = SpellEng_CheckCtrlDlgTmplt(owner, edit, "VKWSpellCheck");
        Drive_Finish();
        return result;
    }

    const std::string key = "Spelling" + std::to_string(getpid());
    const std::string folder = testing::TempDir() + key + "/";
};

TEST_F(Spelling, FindsTheFirstDoubtfulWord) {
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

    Registry_SetNumber(RegistryRoot::CurrentUser, key, SpellIgnoreAllCaps, 1);
    EXPECT_EQ(Doubtful(u"RFD b12"), "b12");
    Registry_SetNumber(RegistryRoot::CurrentUser, key, SpellIgnoreDigits, 1);
    EXPECT_EQ(Doubtful(u"RFD b12 Rfd"), "Rfd");
}

TEST_F(Spelling, TheDialogChangesIgnoresAndAdds) {
    const Window edit = Make("EDIT", ES_MULTILINE, u"Anna wsa\r\nbrn in Odense; Anna baptsed in Odense");
    EXPECT_EQ(Check(edit, R"(
        expect #1012 = Anna
        click Ignore
        expect #1010 = was
        key Alt+C
        expect #1012 = brn
        double #1009 at 20,8
        click Add
        expect #1012 = baptsed
        click #1010
        key Ctrl+A
        type christened
        click Change)"),
              SpellFinished);
    EXPECT_EQ(Window_GetText(edit), u"Anna was\r\nborn in Odense; Anna christened in Odense");
    EXPECT_TRUE(Edit_IsModified(edit));

    SpellEng_Initialize();  // as at the next start
    EXPECT_EQ(Doubtful(u"Odense Anna"), "Anna");
}

TEST_F(Spelling, AFullTextDoesNotGrow) {
    const Window edit = Make("EDIT", 0, u"wsa brn");
    Edit_SetLimit(edit, 7);
    EXPECT_EQ(Check(edit, "click Change\nclick Change\nexpect \"no room\"\nanswer OK\nkey Esc"),
              SpellCancelled);
    EXPECT_EQ(Window_GetText(edit), u"was brn");
    EXPECT_TRUE(Edit_GetSel(edit).empty());

    std::u16string text = u"wsa brn";
    Drive_Play("click Change\nclick Change");
    EXPECT_EQ(SpellEng_CheckBlockDlgTmplt(owner, text, 8, "VKWSpellCheck"), SpellFinished);
    Drive_Finish();
    EXPECT_EQ(text, u"was born");
}

TEST_F(Spelling, TakesTheSystemsDictionaryWhenNoneIsNamed) {
    setenv("LC_ALL", "C", 1);
    SpellEng_SetMainLexFiles("");
    EXPECT_EQ(Doubtful(u"The parish regsiter"), "regsiter");
}

}  // namespace
