/*
 * Leads the user from the address of the web service to the browser that shows its pages.
 * BrowserSetup_Run shows the dialogs in turn: the address, a notice during the search, then the
 * choice. If the search finds nothing, it goes back to the address. The dialogs answer with plain
 * numbers, where 0 means cancelled.
 */
#include "online/service/browser_setup_dialog.h"

#include "online/service/service_settings.h"
#include "online/service/web_pages.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/services/online.h"
#include "texts/online.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

class HostDialog : public DialogObject {
    static constexpr int HostField = 101, ContinueButton = 1020;

    void OnOpen() override {
        SetText(HostField, ToUtf16(Online_HostName()));
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(0);
        if (id != ContinueButton) return;
        // A blank field isn't an error: it parses to an empty host, which is then stored and so
        // removes the address. Unusable input keeps the dialog open.
        const std::optional<std::string> host = Online_ParseHost(ToUtf8(Text(HostField)));
        if (!host) {
            MsgBox_Warning(window(), Text::BadHost);
            return Focus(HostField);
        }
        Online_SetHostName(*host);
        End(1);
    }
};

class SearchDialog : public DialogObject {
  public:
    // The desktop's default comes first.
    std::vector<Browser> Search(Window owner) {
        Create("VKQSEARCH", owner);
        Dialog_Center(window());
        Window_Show(window());
        // Painted at once, because no messages are handled while Browser_List() searches.
        Window_Update(window());
        std::vector<Browser> found = Browser_List();
        // The default browser is known by its empty id, and is offered only if Online_Initialize()
        // succeeds.
        if (Online_Initialize()) found.insert(found.begin(), {"", String_Load(Text::DefaultBrowser)});
        Window_Destroy(window());
        return found;
    }

  private:
    void OnClick(int) override {}
};

// Ends with the place in the list, from 1.
class ChoiceDialog : public DialogObject {
  public:
    // Keeps a reference, so the list must outlive the dialog. It mustn't be empty either, as
    // OnOpen names its first browser.
    explicit ChoiceDialog(const std::vector<Browser>& browsers) : browsers_(browsers) {}

  private:
    static constexpr int Explanation = 100, BrowserList = 14, ContinueButton = 15;

    void OnOpen() override {
        SetText(Explanation, Text_ReplaceTokens(String_Load(Text::BrowsersFound)) + u"\n\n" +
                                 Text_Format(String_Load(Text::Recommended), {browsers_.front().name}) +
                                 u"\n\n" + String_Load(Text::NotListed));
        for (const Browser& browser : browsers_) Combo_Add(Item(BrowserList), browser.name);
        // If the stored browser is no longer in the list, the first one is preselected.
        const auto chosen = std::ranges::find(browsers_, Online_GetBrowser(), &Browser::id);
        Combo_SetSel(Item(BrowserList),
                     chosen == browsers_.end() ? 0 : static_cast<int>(chosen - browsers_.begin()));
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(0);
        // Places count from 1 to keep 0 for Cancel; with nothing selected, -1 + 1 also gives 0.
        // The combo box must keep the order of browsers_.
        if (id == ContinueButton) End(Combo_GetSel(Item(BrowserList)) + 1);
    }

    const std::vector<Browser>& browsers_;
};

}  // namespace

bool BrowserSetup_Run(Window owner) {
    std::vector<Browser> browsers;
    while (browsers.empty()) {
        // Continue has already stored the address, so a later Cancel doesn't undo it.
        if (HostDialog().Run("VKQMAIN", owner) != 1) return false;
        browsers = SearchDialog().Search(owner);
        if (browsers.empty()) MsgBox_StringId(owner, Text::NoneFound, MB_OK);
    }
    const int place = ChoiceDialog(browsers).Run("VKQSETUP1", owner);
    if (place < 1) return false;
    const Browser& chosen = browsers[place - 1];
    Online_SetBrowser(chosen.id);
    // Read back to see whether the setting was really kept; the message and the result depend on
    // that.
    const bool kept = Online_GetBrowser() == chosen.id;
    MsgBox_StringId(owner, kept ? Text::SetUp : Text::NotSetUp,
                    kept ? MB_ICONINFORMATION : MB_ICONEXCLAMATION, {}, {chosen.name});
    return kept;
}
