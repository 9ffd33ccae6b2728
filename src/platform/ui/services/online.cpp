/*
 * Finds the programs registered with the desktop for web and mail addresses, through GIO, and
 * starts one of them with an address. The scheme decides first whether an address is opened at
 * all. Browsers are chosen by id, and the installed ones are listed afresh at each opening, so an
 * id kept from earlier may have gone.
 */
#include "platform/ui/services/online.h"

#undef signals  // Qt's word is a name in the desktop's headers
#include <gio/gio.h>

#include <algorithm>
#include <memory>

#include "platform/base/resources/texts.h"

namespace {

bool submitted_online = false;

using App = std::unique_ptr<GAppInfo, decltype(&g_object_unref)>;

App DefaultFor(const std::string& scheme) {
    return {g_app_info_get_default_for_uri_scheme(scheme.c_str()), g_object_unref};
}

std::vector<App> InstalledBrowsers() {
    std::vector<App> apps;
    GList* const all = g_app_info_get_all_for_type("x-scheme-handler/https");
    // Each App takes over the reference that the list held, so only the list itself is freed
    // afterwards.
    for (GList* one = all; one; one = one->next) apps.emplace_back(G_APP_INFO(one->data), g_object_unref);
    g_list_free(all);
    // An id can be null, which neither Browser_List nor Browser_Open could turn into or compare
    // with a string.
    std::erase_if(apps, [](const App& app) { return !g_app_info_get_id(app.get()); });
    return apps;
}

std::string SchemeOf(const std::string& address) {
    std::string scheme = address.substr(0, address.find(':') + 1);
    if (!scheme.empty()) scheme.pop_back();
    for (char& c : scheme) c = g_ascii_tolower(c);
    return scheme;
}

}  // namespace

bool Online_Initialize() { return DefaultFor("https") != nullptr; }
void Online_Close() { submitted_online = false; }

void Online_SetSubmittedOnline(bool submitted) { submitted_online = submitted; }
bool Online_SubmittedOnline() { return submitted_online; }

std::vector<Browser> Browser_List() {
    std::vector<Browser> browsers;
    for (const App& app : InstalledBrowsers())
        browsers.push_back({g_app_info_get_id(app.get()), ToUtf16(g_app_info_get_name(app.get()))});
    return browsers;
}

bool Browser_MayOpen(const std::string& address) {
    const std::string scheme = SchemeOf(address);
    return scheme == "http" || scheme == "https" || scheme == "mailto";
}

bool Browser_Open(const std::string& id, const std::string& address) {
    if (!Browser_MayOpen(address)) return false;
    const std::string scheme = SchemeOf(address);
    App app = DefaultFor(scheme);
    if (!app && scheme == "http") app = DefaultFor("https");
    // An id that matches replaces the default; an empty or unknown one leaves it.
    if (scheme != "mailto")
        for (App& installed : InstalledBrowsers())
            if (id == g_app_info_get_id(installed.get())) app = std::move(installed);
    GList addresses{const_cast<char*>(address.c_str()), nullptr, nullptr};
    return app && g_app_info_launch_uris(app.get(), &addresses, nullptr, nullptr);
}
