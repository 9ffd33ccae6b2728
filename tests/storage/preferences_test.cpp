/*
 * Checks that settings come back as they were set, most of them also after the file was closed and
 * opened again. The tests go through the setters and getters, except the last one, which puts old
 * data straight into the preferences and runs the steps for opening an old file.
 */
#include "storage/preferences.h"

#include "storage/chain.h"
#include "storage/family_test.h"
#include "storage/file_hooks.h"

namespace {

struct PreferencesTest : FamilyTest {};

TEST_F(PreferencesTest, TextsComeBackAsTheyWereTyped) {
    // The fourth text, ÿþ, has the letters that the bytes of a UTF-16 byte order mark make when
    // read one by one. The last has 49 letters, the most a label can hold.
    const std::u16string labels[] = {u"Épouse – “Œuvre”", u"Мать", u"母", u"ÿþ", std::u16string(49, u'я')};
    for (const std::u16string& label : labels) {
        DBPrefsSetLabelSlot(*file, 15, label);
        DBPrefsSetTitleText(*file, TitleGirl, label);
        Cache_MarkChanged(*file);
        Reopen();
        EXPECT_EQ(DBPrefsGetLabelSlot(*file, 15), label);
        EXPECT_EQ(DBPrefsGetTitleText(file.get(), TitleGirl), label);
    }
    DBPrefsSetLabelSlot(*file, 15, std::u16string(60, u'a'));
    EXPECT_EQ(DBPrefsGetLabelSlot(*file, 15).size(), 49u);
    // An empty title means the default one, the same that is given when there is no file.
    DBPrefsSetTitleText(*file, TitleGirl, u"");
    EXPECT_EQ(DBPrefsGetTitleText(file.get(), TitleGirl), DBPrefsGetTitleText(nullptr, TitleGirl));
}

// Everything is set first and read afterwards, so two settings that shared a place would spoil
// each other.
TEST_F(PreferencesTest, EachSettingHasAPlaceOfItsOwn) {
    // The third flag is off, so the x is left out and 42 becomes I-42. For marriages the flags are
    // the other way round, and 7 becomes 7/m. A number of the person's own goes before both.
    DBPrefsSetRefNumbers(*file, RefIndividuals, {true, true, false, u"I-", u"x"});
    DBPrefsSetRefNumbers(*file, RefMarriages, {true, false, true, u"", u"/m"});
    DBPrefsSetIndexOptions(*file, {true, true, false, true, false});
    DBPrefsSetMetric(*file, true);
    DBPrefsSetSoundex(*file, true);
    DBPrefsSetPrivatized(*file, true);
    DBPrefsSetChildAge(*file, 15);
    EXPECT_EQ(Pref_FormatIndRefNum(*file, u"", 42), u"I-42");
    EXPECT_EQ(Pref_FormatIndRefNum(*file, u"own", 42), u"own");
    EXPECT_EQ(Pref_FormatMrgRefNum(*file, u"", 7), u"7/m");
    const IndexOptions options = DBPrefsGetIndexOptions(*file);
    EXPECT_TRUE(options.by_birth && options.descending && !options.aka_entries && options.aka_in_name &&
                !options.married_names);
    EXPECT_TRUE(DBPrefsIsMetric(file.get()) && DBPrefsUsesSoundex(file.get()) &&
                DBPrefsChecksNames(file.get()));
    EXPECT_TRUE(DBPrefsUsesLocaleSort(*file));
    EXPECT_EQ(DBPrefsGetChildAge(file.get()), 15);
    Reopen();
    EXPECT_TRUE(DBPrefsIsMetric(file.get()));
    EXPECT_FALSE(DBPrefsIsPrivatized(file.get())) << "only memory knows it";
    EXPECT_FALSE(DBPrefsOrderChanged(*file));
}

// Up to format 30 the texts of reference numbers had 8-bit characters; a damaged one is dropped.
TEST_F(PreferencesTest, WidensOldReferenceNumberTexts) {
    const std::string_view old = "Nr\xE9";
    const Bytes narrow(old.begin(), old.end()), damaged(200, 1);
    // The three places hold the record numbers of the prefix and suffix for individuals and of the
    // prefix for marriages. The first is sound, the second leads to 200 bytes of 1, and the third
    // names a record that doesn't exist.
    Store32(file->GetPrefs() + 162, Chain_Write(*file, 0, narrow, IND_DATE_8, 0));
    Store32(file->GetPrefs() + 166, Chain_Write(*file, 0, damaged, IND_DATE_8, 0));
    Store32(file->GetPrefs() + 170, 3999999);
    File_RunOpen(*file, {.version = 30});
    EXPECT_EQ(DBPrefsGetRefNumbers(*file, RefIndividuals).prefix, u"Nré");
    EXPECT_EQ(DBPrefsGetRefNumbers(*file, RefIndividuals).suffix, u"");
    EXPECT_EQ(DBPrefsGetRefNumbers(*file, RefMarriages).prefix, u"");
}

}  // namespace
