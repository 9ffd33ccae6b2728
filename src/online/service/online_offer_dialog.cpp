/*
 * Counts the program's starts in the settings and offers to go online when the count is due. The
 * launch has to be counted before the offer is tested, since both use the same stored number.
 */
#include "online/service/online_offer_dialog.h"

#include "online/service/service_settings.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr const char *kUsage = "Usage", *kLaunch = "Launch", *kShow = "Show";
constexpr int kLaunchesBetween = 25;

class OfferDialog : public DialogObject {
    static constexpr int NowButton = 2003, NoMoreBox = 2004;

    void OnOpen() override {
        Window_SetText(window(), Window_GetText(window()) + ToUtf16(Online_HostName()));
        Focus(IDOK);
    }

    void OnClick(int id) override {
        if (id == NoMoreBox) return;
        // Cancel ignores the box, so the offer will return.
        if (id != IDCANCEL && IsOn(NoMoreBox)) Ini_PutInt(kUsage, kShow, 0);
        End(id == NowButton);
    }
};

}  // namespace

void OnlineAds_CountLaunch() {
    const int before = Ini_GetInt(kUsage, kLaunch, 0);
    // Goes from 0 up to 25 and then back to 0, so an offer that couldn't be shown at 25 waits for
    // the next round.
    Ini_PutInt(kUsage, kLaunch, before >= kLaunchesBetween ? 0 : before + 1);
}

bool OnlineAds_RunIfDue(Window owner) {
    if (Vkw_Edition() == EditionSleuth || !Online_IsInstalled() || Ini_GetInt(kUsage, kShow, 1) != 1 ||
        Ini_GetInt(kUsage, kLaunch, 0) != kLaunchesBetween)
        return false;
    Ini_PutInt(kUsage, kLaunch, 0);
    return OfferDialog().Run("VKWONLINEADS1", owner) == 1;
}
