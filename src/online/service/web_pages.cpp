/*
 * Opens addresses of the web service in the user's browser and tells the user what went wrong. An
 * address is first resolved against the host, then checked by Browser_MayOpen, and only then
 * handed to the browser from the settings. Each way to fail has its own status, which
 * Online_ReportError turns into a warning.
 */
#include "online/service/web_pages.h"

#include "online/service/service_settings.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/online.h"
#include "texts/online.h"

std::string Online_GetBrowser() {
    // A stored path counts only while the switch Browser is nonzero.
    if (!Ini_GetInt(OnlineSection, "Browser", 0)) return {};
    return ToUtf8(Ini_GetString(OnlineSection, "BrowserPath", {}));
}

void Online_SetBrowser(const std::string& id) {
    Ini_PutString(OnlineSection, "BrowserType", u"32");
    Ini_PutInt(OnlineSection, "Browser", 1);
    Ini_PutString(OnlineSection, "BrowserPath", ToUtf16(id));
}

OnlineStatus Online_Execute(const std::string& address) {
    const std::string whole = Online_Resolve(address);
    // An empty address ends here as well.
    if (whole.empty()) return OnlineNoHost;
    if (!Browser_MayOpen(whole)) return OnlineBadAddress;
    return Browser_Open(Online_GetBrowser(), whole) ? OnlineDone : OnlineNoBrowser;
}

void Online_ReportError(Window owner, OnlineStatus status) {
    if (status == OnlineDone) return;
    MsgBox_Warning(owner, status == OnlineNoHost      ? Text::NoHost
                          : status == OnlineNoBrowser ? Text::NoBrowser
                                                      : Text::BadAddress);
}

void Online_ShowPage(Window owner, std::string_view key) {
    Online_ReportError(owner, Online_Execute(Online_Value(key)));
}

bool Online_RequireHost(Window owner) {
    if (!Online_IsInstalled()) Online_ReportError(owner, OnlineNoHost);
    return Online_IsInstalled();
}
