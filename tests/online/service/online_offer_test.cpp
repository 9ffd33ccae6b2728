// The offer to go online: it comes at every 25th start, and no more to those who say so.

#include "driver/drive.h"
#include "online/online_test.h"
#include "online/service/online_offer_dialog.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Count and flag live in the settings and not in the fixture, so both are put back before and
// after a test, and the registered edition is undone as well.
struct OnlineOffer : OnlineTest {
    OnlineOffer() {
        Viewkit_Startup();
        Keep(0, 1);
    }
    ~OnlineOffer() override {
        Vkw_RegisterVersion(0);
        Keep(0, 1);
    }
    static void Keep(int starts, int shows) {
        Ini_PutInt("Usage", "Launch", starts);
        Ini_PutInt("Usage", "Show", shows);
    }
    static int Starts() { return Ini_GetInt("Usage", "Launch", -1); }
    // What he answers, where he is asked.
    static std::string Offered(std::string_view steps) {
        // The steps have to be set before the call, which gives its result only when the dialog
        // has been answered.
        Drive_Play(steps);
        const bool goes = OnlineAds_RunIfDue(nullptr);
        Drive_Finish();
        return std::string(goes ? "now" : "later") + (Ini_GetInt("Usage", "Show", 1) ? "" : ", never again");
    }
};

TEST_F(OnlineOffer, ComesAtEvery25thStart) {
    std::vector<int> offered;
    // An answered offer sets the count back to 0, so start 50 finds it at 25 again, and the loop
    // ends with a count of 10.
    for (int start = 1; start <= 60; ++start) {
        OnlineAds_CountLaunch();
        if (Starts() != 25) {
            EXPECT_FALSE(OnlineAds_RunIfDue(nullptr));
            continue;
        }
        EXPECT_EQ(Offered("key Enter"), "later");
        offered.push_back(start);
    }
    EXPECT_EQ(offered, (std::vector{25, 50}));
}

TEST_F(OnlineOffer, IsAnsweredOnceOrForGood) {
    // Control 2004 is a switch: a second click takes the refusal back, and Esc drops it although
    // it was set.
    const std::pair<const char*, std::string> cases[] = {
        {"looks online_offer\nclick Go Online Now!", "now"},
        {"click #2004\nclick Go Online Now!", "now, never again"},
        {"click #2004\nclick Go Online Later", "later, never again"},
        {"click #2004\nclick #2004\nclick Go Online Later", "later"},
        {"click #2004\nkey Esc", "later"}};
    Online_SetHostName("https://example.org");
    for (const auto& [steps, answer] : cases) {
        // The case before may have switched the offer off, and it left the count at 0.
        Keep(25, 1);
        EXPECT_EQ(Offered(steps), answer) << steps;
        EXPECT_EQ(Starts(), 0);
    }
}

TEST_F(OnlineOffer, IsNotForEverybody) {
    Keep(25, 0);
    EXPECT_FALSE(OnlineAds_RunIfDue(nullptr)) << "he wanted no more of them";
    Keep(25, 1);
    Online_SetHostName({});
    EXPECT_FALSE(OnlineAds_RunIfDue(nullptr)) << "there is nowhere to go";
    // An offer that isn't made leaves the count at 25, where an answered one clears it.
    EXPECT_EQ(Starts(), 25);
    Vkw_RegisterVersion(EditionSleuth);  // it has settings of its own
    Online_SetHostName(server.Address());
    // Has to follow the registration, or the numbers would land in the settings of the other
    // edition.
    Keep(25, 1);
    EXPECT_FALSE(OnlineAds_RunIfDue(nullptr));
}

}  // namespace
