/*
 * Sets, reads, copies and upgrades the preferences kept in a family file, and checks that no
 * setting disturbs another and that the right ones survive closing. The table in the fixture pairs
 * getters with setters, so that one loop can compare all simple settings after each change. The
 * tests for older formats put values into the preferences as such a file would have them and then
 * call File_RunOpen with an old version number, without a real file of that age. Defaults depend
 * on the country, so tests that compare them set LC_ALL before they call DBPrefsInitDefaults.
 */
#include "storage/file/preferences.h"

#include "storage/check/index_check.h"
#include "storage/file/old_formats_open.h"
#include "storage/indexes/source_index.h"
#include "storage/objects/object_store.h"
#include "storage/people_test.h"
#include "storage/records/chain.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"

namespace {

// Holds the table of simple settings. Its setters work on whatever `file` points to at the time of
// the call, so the table stays usable after Reopen.
struct PreferencesTest : PeopleTest {
    using File = const FamilyFile*;
    // `changed` must differ from the default, or setting it would prove nothing. An empty `set`
    // marks a value that is only read and compared.
    struct Preference {
        const char* name;
        std::function<int(File)> get;
        std::function<void(int)> set;
        int changed;
    };
    // All that are a number or a switch.
    const std::vector<Preference> all = {
        {"cutoff year", DBPrefsGetCutoffYear, [&](int n) { DBPrefsSetCutoffYear(*file, n); }, 1700},
        {"date format", DBPrefsGetDateFormat, [&](int n) { DBPrefsSetDateFormat(*file, n); }, 0x1C1},
        {"metric", DBPrefsIsMetric, [&](int n) { DBPrefsSetMetric(*file, n); }, 1},
        {"genealogy report", DBPrefsGetGenRptKind, [&](int n) { DBPrefsSetGenRptKind(*file, n); }, NgsReport},
        {"kinship report", DBPrefsGetKinshipKind, [&](int n) { DBPrefsSetKinshipKind(*file, n); }, 77},
        {"report", DBPrefsGetReportKind, [&](int n) { DBPrefsSetReportKind(*file, n); }, 78},
        {"child age", DBPrefsGetChildAge, [&](int n) { DBPrefsSetChildAge(*file, n); }, 15},
        {"LDS layout", DBPrefsIsLdsLayout, [&](int n) { DBPrefsSetLdsSwitch(*file, n); }, 1},
        {"checks names", DBPrefsChecksNames, [&](int n) { DBPrefsSetChecksNames(*file, n); }, 0},
        {"checks dates", DBPrefsChecksDates, [&](int n) { DBPrefsSetChecksDates(*file, n); }, 0},
        {"finder 1", DBPrefsGetFindErrOption1, [&](int n) { DBPrefsSetFindErrOption1(*file, n); }, 0},
        {"finder 2", DBPrefsGetFindErrOption2, [&](int n) { DBPrefsSetFindErrOption2(*file, n); }, 0},
        {"soundex", DBPrefsUsesSoundex, [&](int n) { DBPrefsSetSoundex(*file, n); }, 1},
        {"compression", DBPrefsGetPicCompression, [&](int n) { DBPrefsSetPicCompression(*file, n); }, 1},
        {"Photo CD", DBPrefsGetPhotoCdResolution, [&](int n) { DBPrefsSetPhotoCdResolution(*file, n); }, 3},
        {"fills surname", DBPrefsFillsSurname, {}, 0},
        {"privatized", DBPrefsIsPrivatized, {}, 0},
    };
    // Gives the values in the order of the table. A null file is allowed and yields what holds
    // when no file is open.
    std::vector<int> Values(File of) const {
        std::vector<int> found;
        for (const Preference& one : all) found.push_back(one.get(of));
        return found;
    }
};

TEST_F(PreferencesTest, TextsComeBackAsTheyWereTyped) {
    // Letters outside any single 8-bit character set, two whose codes FF and FE are also the bytes
    // of a byte order mark, and a text of exactly 49 characters, the longest that is kept.
    const std::u16string labels[] = {u"Épouse – “Œuvre”", u"Мать", u"母", u"ÿþ", std::u16string(49, u'я')};
    for (const std::u16string& label : labels) {
        DBPrefsSetLabelSlot(*file, 15, label);
        DBPrefsSetTitleText(*file, TitleGirl, label);
        Cache_MarkChanged(*file);
        Reopen();
        EXPECT_EQ(DBPrefsGetLabelSlot(*file, 15), label);
        EXPECT_EQ(DBPrefsGetTitleText(file.get(), TitleGirl), label);
    }
    // Of 60 characters the first 49 are kept; the rest is cut off without an error.
    DBPrefsSetLabelSlot(*file, 15, std::u16string(60, u'a'));
    EXPECT_EQ(DBPrefsGetLabelSlot(*file, 15).size(), 49u);
    // An empty title means no title of one's own, so the default comes back, the same as without a
    // file.
    DBPrefsSetTitleText(*file, TitleGirl, u"");
    EXPECT_EQ(DBPrefsGetTitleText(file.get(), TitleGirl), DBPrefsGetTitleText(nullptr, TitleGirl));
}

TEST_F(PreferencesTest, EachSettingHasAPlaceOfItsOwn) {
    // The second switch turns the prefix on and the third the suffix. Number 42 thus becomes I-42
    // and the x is left out, while marriages have it the other way round and 7 becomes 7/m. A
    // number that the user typed stays as it is.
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
    // Five switches with mixed values, so that two that shared a place or were swapped would show.
    const IndexOptions options = DBPrefsGetIndexOptions(*file);
    EXPECT_TRUE(options.by_birth && options.descending && !options.aka_entries && options.aka_in_name &&
                !options.married_names);
    // The checking of names and the locale's order are not set in this test; they are on in a new
    // file and must still be on after the changes around them.
    EXPECT_TRUE(DBPrefsIsMetric(file.get()) && DBPrefsUsesSoundex(file.get()) &&
                DBPrefsChecksNames(file.get()));
    EXPECT_TRUE(DBPrefsUsesLocaleSort(*file));
    EXPECT_EQ(DBPrefsGetChildAge(file.get()), 15);
    Reopen();
    EXPECT_TRUE(DBPrefsIsMetric(file.get()));
    EXPECT_FALSE(DBPrefsIsPrivatized(file.get())) << "only memory knows it";
    EXPECT_FALSE(DBPrefsOrderChanged(*file));
}

// In a new file, and changed one after the other: whatever changes with one of them, or is lost when the file
// closes, shows.
TEST_F(PreferencesTest, ChangingOneLeavesTheOthersAlone) {
    setenv("LC_ALL", "en_US.UTF-8", 1);  // units and dates are the country's
    DBPrefsInitDefaults(*file);
    std::vector<int> expected = Values(file.get());
    // In the order of the table: the cutoff year 1752 first, the child age 13 seventh, and the two
    // without a setter last.
    EXPECT_EQ(expected, (std::vector{1752, 256, 0, 41, 6, 9, 13, 0, 1, 1, 1, 1, 0, 2, 2, 1, 0}));
    // Without a file the four checks, ninth to twelfth in the table, are off; the other values are
    // the same as in a new file.
    EXPECT_EQ(Values(nullptr), (std::vector{1752, 256, 0, 41, 6, 9, 13, 0, 0, 0, 0, 0, 0, 2, 2, 1, 0}));
    // The changes add up, and after each one the whole list is compared. Once the cutoff year is
    // 1700, for instance, the other 16 values must still be what they were.
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (!all[i].set) continue;
        EXPECT_NE(expected[i], all[i].changed) << all[i].name;
        // Notes the new value as expected and passes it to the setter in one go.
        all[i].set(expected[i] = all[i].changed);
        EXPECT_EQ(Values(file.get()), expected) << all[i].name;
    }
    Cache_MarkChanged(*file);
    Reopen();
    EXPECT_EQ(Values(file.get()), expected);
    unsetenv("LC_ALL");
}

// A new file writes dates as the user's country does, always so that they can be understood.
TEST_F(PreferencesTest, DatesFollowTheUsersCountry) {
    constexpr struct {
        const char* locale;
        const char16_t* date;
    } cases[] = {
        {"en_US.UTF-8", u"April 3, 1950"}, {"en_GB.UTF-8", u"3 April 1950"}, {"de_DE.UTF-8", u"3 April 1950"},
        {"ru_RU.UTF-8", u"3 April 1950"},  {"hr_HR.UTF-8", u"3 April 1950"}, {"hu_HU.UTF-8", u"3 April 1950"},
        {"en_ZA.UTF-8", u"03 April 1950"}, {"ja_JP.UTF-8", u"3 April 1950"}, {"zh_CN.UTF-8", u"3 April 1950"},
        {"zh_TW.UTF-8", u"3 April 1950"},  {"ko_KR.UTF-8", u"3 April 1950"}};
    // A day below 10 shows whether the country's style pads it: South Africa gives 03, the others
    // 3.
    const DateValue date = DateSet(1950, 4, 3, DatePlain);
    for (const auto& row : cases) {
        // The country is read when the defaults are set, so the variable has to change before that
        // call. The same file serves for all rows.
        setenv("LC_ALL", row.locale, 1);
        DBPrefsInitDefaults(*file);
        EXPECT_EQ(DateToString(file.get(), date), row.date) << row.locale;
    }
    unsetenv("LC_ALL");
}

// Up to format 30 the texts of reference numbers had 8-bit characters; a damaged one is dropped.
TEST_F(PreferencesTest, WidensOldReferenceNumberTexts) {
    // E9 is é in Latin-1, so the widened text must be "Nré".
    const std::string_view old = "Nr\xE9";
    const Bytes narrow(old.begin(), old.end()), damaged(200, 1);
    // Four record numbers stand side by side: prefix and suffix for individuals at 162 and 166,
    // then the same for marriages at 170 and 174. The first is good and the other three are each
    // damaged in a different way.
    Store32(file->GetPrefs() + 162, Chain_Write(*file, 0, narrow, IND_DATE_8, 0));
    Store32(file->GetPrefs() + 166, Chain_Write(*file, 0, damaged, IND_DATE_8, 0));
    const RecordNo broken = Chain_Write(*file, 0, narrow, IND_DATE_8, 0);
    // The largest 32-bit number as a length, far beyond the three bytes that are there.
    Store32(Aux_GetForWrite(*file, broken) + 4, ~0u);  // its length
    Store32(file->GetPrefs() + 170, broken);
    // A number to which no record of this small file belongs.
    Store32(file->GetPrefs() + 174, 3999999);
    // Runs the steps of an opening on the file as it stands, as if it had been found in format 30.
    File_RunOpen(*file, {.version = 30});
    EXPECT_EQ(DBPrefsGetRefNumbers(*file, RefIndividuals).prefix, u"Nré");
    EXPECT_EQ(DBPrefsGetRefNumbers(*file, RefIndividuals).suffix, u"");
    EXPECT_EQ(DBPrefsGetRefNumbers(*file, RefMarriages).prefix, u"");
    EXPECT_EQ(DBPrefsGetRefNumbers(*file, RefMarriages).suffix, u"");
}

// With accents left out of account the two names and titles change places.
TEST_F(PreferencesTest, AllIndexesFollowTheOrderOfTexts) {
    // The sources made here have no content, so the index gets a title made from the record
    // number: odd ones have the accents, even ones don't.
    SourceNdx_SetTitles(
        [](const FamilyFile&, RecordNo n) { return std::u16string(n % 2 ? u"Résumé" : u"Resume"); });
    RecordNo sources[3];
    for (RecordNo& n : sources) SourceNdx_Insert(*file, n = Aux_Alloc(*file, AUX_SRC, 0));
    const RecordNo accented = Add({u"Léon", u"", 1800}), plain = Add({u"Leon", u"", 1900});
    // Looks at the first name and checks both indexes as a whole, because a change of the order
    // must sort the sources anew too.
    const auto expect_first = [&](RecordNo first) {
        EXPECT_EQ(NameNdx_GetAt(*file, 0).individual, first);
        EXPECT_TRUE(NameNdx_Check(*file, false));
        EXPECT_TRUE(SourceNdx_Check(*file, false));
    };
    // In the locale's order the accent decides between the two and Leon leads. Without it the
    // names are equal, and Léon leads, who was born earlier and was also added first.
    expect_first(plain);
    DBPrefsClearLocaleSort(*file);
    expect_first(accented);
    // Sorting anew is not an action of the user, so it leaves nothing to undo.
    EXPECT_FALSE(Undo_CanUndo(*file));
    DBPrefsSetLocaleSort(*file);
    expect_first(plain);

    const std::string other_path = File_TempFile("other.vkw");
    std::unique_ptr<FamilyFile> other = Db_Create(other_path);
    DBPrefsClearLocaleSort(*other);
    // Takes over the order of the other file and must sort this one's indexes at the same time;
    // otherwise they would be in an order that no longer holds.
    DBPrefsCopy(*other, *file);
    expect_first(accented);
    DBPrefsInitDefaults(*file);
    expect_first(plain);
    Db_Close(other);
    File_Delete(other_path);
    damaged = true;  // the sources hold nothing
}

TEST_F(PreferencesTest, ACopyHasTextsOfItsOwnAndShowsTheSameFamily) {
    const std::string other_path = File_TempFile("other.vkw");
    std::unique_ptr<FamilyFile> other = Db_Create(other_path);
    DBPrefsSetLabelSlot(*other, 14, u"Mann");
    DBPrefsSetRefNumbers(*other, RefMarriages, {true, true, false, u"M", u""});
    Store32(other->GetPrefs() + 126, 3999999);  // a damaged title
    // 7 is a number in the other file. Copied as it is, it would mean somebody else here, so the
    // copy has to go through the functions in `copied`.
    DBPrefsSetCurrentInd(*other, 7);
    const RecordNo marriage = Aux_Alloc(*other, AUX_MRG, 0), its_copy = Aux_Alloc(*file, AUX_MRG, 0);
    DBPrefsSetCurrentMrg(*other, marriage);
    const RecordNo shown = Add({u"Shown", u"", 0});
    const CopiedPeople copied{.individuals = [&](RecordNo n) { return n == 7 ? shown : 0; },
                              .marriages = [&](RecordNo n) { return n == marriage ? its_copy : 0; }};
    // Comes before "Shown" in the alphabet, so simply picking the first name would not pass the
    // check below.
    Add({u"First", u"", 0});
    DBPrefsCopy(*other, *file, &copied);
    // The source is gone before anything is checked, so texts that still led to its records could
    // not be read.
    Db_Close(other);
    File_Delete(other_path);
    EXPECT_EQ(DBPrefsGetLabelSlot(*file, 14), u"Mann");
    EXPECT_EQ(Pref_FormatMrgRefNum(*file, u"", 3), u"M3");
    // The damaged title was not copied as a number that leads nowhere; the default stands in its
    // place.
    EXPECT_EQ(DBPrefsGetTitleText(file.get(), 0), DBPrefsGetTitleText(nullptr, 0));
    EXPECT_EQ(DBPrefsGetCurrentInd(*file), shown);
    EXPECT_EQ(DBPrefsGetCurrentMrg(*file), its_copy);
    DBPrefsSetCurrentMrg(*file, 3999999);
    EXPECT_EQ(DBPrefsGetCurrentMrg(*file), 0u) << "a damaged number leads nowhere";
    damaged = true;  // the marriage is nobody's
}

// What an older format didn't have yet gets its default; what it had stays as the user left it.
TEST_F(PreferencesTest, OlderFormatsGetWhatTheyLack) {
    const struct {
        // The column headings tell what an opening from that version must do. Format 22 gets all
        // of it, 25 keeps its child age, 27 also keeps its switch for names, and from 30 on
        // nothing is touched.
        int version;
        int child_age;
        bool checks_names, sorts_anew, renames_pictures;
    } cases[] = {{22, 13, true, true, true},
                 {25, 15, true, true, false},
                 {27, 15, false, true, false},
                 {30, 15, false, false, false},
                 {33, 15, false, false, false}};
    for (const auto& test : cases) {
        SCOPED_TRACE(test.version);
        // Sets each value to something other than the default, 15 instead of 13 for the age, so
        // that a default put in by the upgrade can be told from a value left alone. It is done in
        // every round because the round before may have changed them.
        DBPrefsClearLocaleSort(*file);
        DBPrefsSetChildAge(*file, 15);
        DBPrefsSetChecksNames(*file, false);
        const std::u16string picture = ObjStore_StreamName(ObjStore_NewFileId(*file, ObjKind::Storage));
        std::unique_ptr<CompoundStorage> storage;
        std::unique_ptr<CompoundStream> stream;
        ASSERT_EQ(file->storage->CreateStorage(picture, true, storage), S_OK);
        ASSERT_EQ(storage->CreateStream(u"IMAGE.DB", true, stream), S_OK);
        // Both handles are let go of, the stream before its storage, so that the upgrade can open
        // and rename what is in it.
        stream.reset();
        storage.reset();

        File_RunOpen(*file, {.version = test.version});
        EXPECT_EQ(DBPrefsGetChildAge(file.get()), test.child_age);
        EXPECT_EQ(DBPrefsChecksNames(file.get()), test.checks_names);
        EXPECT_EQ(DBPrefsOrderChanged(*file), test.sorts_anew);
        EXPECT_EQ(DBPrefsUsesLocaleSort(*file), test.sorts_anew);
        ASSERT_EQ(file->storage->OpenStorage(picture, storage), S_OK);
        // Only the oldest version here gets the character 3 in front of the name; in the others
        // the stream keeps the name it was made with.
        EXPECT_EQ(storage->Elements().at(0).name == u"\x03IMAGE.DB", test.renames_pictures);
    }
}

// Whatever stood in the places that an older format didn't use yet.
TEST_F(PreferencesTest, OpeningEachOlderFormatGivesThese) {
    setenv("LC_ALL", "en_US.UTF-8", 1);
    std::string told;
    // Ten versions with two fillings give 20 lines of text. Zeros and ones are both needed, since
    // a default that is missing can look right when the place happens to hold a zero.
    for (const int version : {16, 22, 23, 25, 26, 27, 28, 30, 31, 33})
        for (const std::uint8_t byte : {0, 1}) {
            // All but what leads to other records.
            for (const auto& [from, to] : {std::pair(84, 126), {150, 158}})
                std::fill(file->GetPrefs() + from, file->GetPrefs() + to, byte);
            File_RunOpen(*file, {.version = version});
            told += "format " + std::to_string(version) + (byte ? ", ones" : ", zeros");
            for (const Preference& one : all)
                told += std::string(", ") + one.name + " " + std::to_string(one.get(file.get()));
            told += "\n";
        }
    unsetenv("LC_ALL");
    // The filled bytes are no sensible settings, so the defaults are put back before the file is
    // used further.
    DBPrefsInitDefaults(*file);
    ExpectAsKept("older_preferences", told);
}

// Format 28 numbered the genealogy reports otherwise.
TEST(OldPreferences, TheGenealogyReportStaysTheOneThatWasShown) {
    // Format 28 has the number at byte 3988 + 118 of the header. The upgrade has to move it to its
    // present place and translate it as well: 32, for example, becomes RegisterReport.
    for (const auto& [old, now] : {std::pair(32, RegisterReport), {33, NgsReport}, {34, AhnentafelReport}}) {
        DbHeader header;
        constexpr int old_preferences = 3988;
        header.Set16(old_preferences + 118, static_cast<std::uint16_t>(old));
        Db_UpgradeHeader(header, {.version = 28});
        EXPECT_EQ(header.Get16(HdrPreferences + 116), now);
    }
}

}  // namespace
