/*
 * Checks the details a user gives about himself: which are refused, how they reach the family
 * group sheet, and when the names among them are forgotten. The first test works on a UserInfo
 * alone, the other two on what is stored in the file. There a person can be set as the source of
 * the names, which ties them to that person's record.
 */
#include "model/user_info.h"

#include "model/kin/family_ops.h"
#include "model/model_test.h"
#include "model/people/individual.h"
#include "storage/styles/style.h"

namespace {

using UserInfoTest = ModelTest;

TEST_F(UserInfoTest, WhatIsRefused) {
    using enum UserInfoFault;
    // Each text is tried without a country and then with USA. Without one, only the e-mail address
    // can be refused here, so abroad is given just for those rows.
    const struct {
        std::u16string UserInfo::*field;
        std::u16string text;
        UserInfoFault at_home, abroad = None;
    } cases[] = {{&UserInfo::state, u"illinois", None},
                 {&UserInfo::state, u"Bavaria", State},
                 {&UserInfo::zip, u"62701-1234", None},
                 {&UserInfo::zip, u"627011234", None},
                 {&UserInfo::zip, u"6270-11234", Zip},
                 {&UserInfo::phone, u"555-123-4567", None},
                 {&UserInfo::phone, u"5551234567", None},
                 {&UserInfo::phone, u"(555)1234567", Phone},
                 {&UserInfo::phone, u"123-4567", Phone},
                 {&UserInfo::email, u"a@b.de", None},
                 {&UserInfo::email, u"ann@example.info", None},
                 {&UserInfo::email, u"ann.lee@example", Email, Email},
                 {&UserInfo::email, u"ann@example.c", Email, Email},
                 {&UserInfo::email, u"example.com", Email, Email}};
    for (const auto& [field, text, at_home, abroad] : cases) {
        UserInfo user;
        user.*field = text;
        EXPECT_EQ(UserInfo_Check(user), abroad) << ToUtf8(text);
        user.country = u"USA";
        EXPECT_EQ(UserInfo_Check(user), at_home) << ToUtf8(text);
        // The check also corrects what it accepts: a state's name becomes its abbreviation. The
        // other texts must stay as typed, even when refused.
        EXPECT_EQ(user.*field, text == u"illinois" ? u"IL" : text);
    }
}

TEST_F(UserInfoTest, TheGroupSheetKeepsWhatItHas) {
    const RecordNo sheet = Style_GetPermanent(*file, PermFamilyGroupSheet);
    // Set before the seeding, so this one must survive while the empty ones are filled.
    Style_SetString(*file, sheet, Opt::UserPhone, u"its own");
    UserInfo_SeedGroupSheet(*file, {.first = u"Ann",
                                    .last = u"Lee",
                                    .address1 = u"1 Main St",
                                    .address2 = u"Back door",
                                    .city = u"Salem",
                                    .state = u"IL",
                                    .zip = u"62701",
                                    .phone = u"555",
                                    .date = u"May 2020"});
    EXPECT_EQ(Style_GetString(*file, sheet, Opt::UserFirstName), u"Ann Lee");
    EXPECT_EQ(Style_GetString(*file, sheet, Opt::UserAddress1), u"1 Main St");
    EXPECT_EQ(Style_GetString(*file, sheet, Opt::UserAddress2), u"Back door");
    EXPECT_EQ(Style_GetString(*file, sheet, Opt::UserDate), u"May 2020");
    // City, state and zip share one line, with two spaces before the zip.
    EXPECT_EQ(Style_GetString(*file, sheet, Opt::UserCity), u"Salem, IL  62701");
    EXPECT_EQ(Style_GetString(*file, sheet, Opt::UserPhone), u"its own");
}

TEST_F(UserInfoTest, TheNamesGoWithTheirPerson) {
    const RecordNo other = Rec_NewInd(*file, SexMale), ann = Rec_NewInd(*file, SexFemale);
    UserInfo_Store(*file, {.first = u"Ann", .last = u"Lee", .city = u"Salem"});
    UserInfo_SetSource(*file, ann);
    Ind_SetName(*file, other, IND_NAME, Name_SetText(u"Al Ray Voss"));
    UserInfo_CopyFromInd(*file, other);
    // The name is split into its three parts, and the city, which no person supplies, stays.
    EXPECT_TRUE(UserInfo_Load(*file) ==
                (UserInfo{.first = u"Al", .middle = u"Ray", .last = u"Voss", .city = u"Salem"}));
    UserInfo_Store(*file, {.first = u"Ann", .last = u"Lee", .city = u"Salem"});
    // Names were copied from this person, but the source set above is ann, so they stay.
    Rec_DeleteWithLinks(*file, other);
    EXPECT_EQ(UserInfo_Load(*file).Name(), u"Ann Lee");
    Rec_DeleteWithLinks(*file, ann);
    // With the source deleted, the names go, the city stays and the source is 0 again.
    EXPECT_TRUE(UserInfo_Load(*file) == UserInfo{.city = u"Salem"});
    EXPECT_EQ(UserInfo_GetSource(*file), 0u);
}

}  // namespace
