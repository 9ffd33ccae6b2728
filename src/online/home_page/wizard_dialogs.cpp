/*
 * Runs the dialogs that send the home page's content: one chooses the people in three steps, the
 * other picks a single view to add. Each dialog loads the options stored with the family file when
 * it is constructed, and changes them as its controls change. A dialog ends with IDOK only after
 * the sending call has reported success; a failure leaves it open. Run relies on that to turn the
 * result into "something was sent", and only then opens the page if the user asked for it.
 */
#include "online/home_page/wizard_dialogs.h"

#include <utility>

#include "online/home_page/home_page.h"
#include "online/upload/consent.h"
#include "online/upload/view_upload.h"
#include "platform/ui/controls/controls.h"
#include "search/include/include_dialog.h"
#include "storage/file/preferences.h"
#include "texts/online.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

// Both wizards use this id, so both dialog templates must give it to the same checkbox.
constexpr int OpenPageBox = 130;

// Three pages in one dialog: each shows its own controls.
class PeopleWizard : public DialogObject {
  public:
    PeopleWizard(FamilyFile& file, bool updating)
        : file_(file), updating_(updating), options_(HomePage_LoadOptions(file)) {}

    bool OpensPage() const { return options_.open_page; }

  private:
    enum Page { WhoPage, LivingPage, SummaryPage };
    static constexpr int Heading = 100, BackButton = 101, AllButton = 110, SomeButton = 111,
                         ChooseButton = 112, CountText = 113, HideBox = 120, HideText = 121;

    void OnOpen() override {
        if (updating_) Window_SetText(window(), String_Load(Text::UpdateHomePageTitle));
        SetOn(options_.everybody ? AllButton : SomeButton, true);
        SetOn(HideBox, options_.hide_living);
        SetOn(OpenPageBox, options_.open_page);
        ShowPage(WhoPage);
    }

    std::uint32_t Count() const { return HomePage_Count(file_, options_); }

    // The controls are copied into options_ first, because Count() works from options_ and not
    // from the screen.
    void ReadControls() {
        options_.everybody = IsOn(AllButton);
        options_.hide_living = IsOn(HideBox);
        options_.open_page = IsOn(OpenPageBox);
        SetText(CountText, Text_Format(String_Load(Text::PeopleCount), {static_cast<long long>(Count())}));
        SetText(ConsentControl, Consent_Text(Sent::HomePage, options_.hide_living, Count()));
    }

    // The page number is also the offset of its heading text, so the step texts must have
    // consecutive ids in the order of Page.
    void ShowPage(int page) {
        page_ = page;
        ReadControls();
        SetText(Heading, String_Load(Text::FirstHomePageStep + page));
        Show({AllButton, SomeButton, ChooseButton, CountText}, page == WhoPage);
        Show({HideBox, HideText}, page == LivingPage);
        Show({ConsentControl, OpenPageBox}, page == SummaryPage);
        SetText(IDOK, String_Load(page == SummaryPage ? Text::Send : Text::Next));
        // Focus moves before Back is disabled: on returning to the first page Back has just been
        // clicked, and a disabled control can't keep the keyboard.
        Focus(IDOK);
        Enable({BackButton}, page != WhoPage);
    }

    // Cancelling keeps the earlier choice and buttons. Otherwise only the buttons are set here;
    // the ReadControls() that follows in OnClick brings options_.everybody and the count into
    // line.
    void ChoosePeople() {
        const IncludeOptions how{Style_GetPermanent(file_, PermPublishingCenter), PermPublishingCenter};
        auto chosen = IndInc_Choose(window(), file_, options_.chosen, how);
        if (!chosen) return;
        options_.chosen = std::move(*chosen);
        SetOn(AllButton, false);
        SetOn(SomeButton, true);
    }

    // After a failure the wizard stays, for another try.
    void Next() {
        // Tested on each page, since every click may have changed the options that the count
        // depends on.
        if (!HomePage_CheckCount(window(), Count())) return;
        if (page_ != SummaryPage) return ShowPage(page_ + 1);
        // Stored before sending, so the choices survive a failed try and a later Cancel.
        HomePage_StoreOptions(file_, options_);
        if (HomePage_Send(window(), file_, options_)) End(IDOK);
    }

    void OnClick(int id) override {
        if (id == ChooseButton) ChoosePeople();
        ReadControls();
        // Back is disabled on the first page, which keeps page_ from falling below WhoPage.
        if (id == BackButton) ShowPage(page_ - 1);
        if (id == IDOK) Next();
        if (id == IDCANCEL) End(id);
    }

    FamilyFile& file_;
    const bool updating_;
    HomePageOptions options_;
    int page_ = WhoPage;
};

class ReportWizard : public DialogObject {
  public:
    explicit ReportWizard(AppState& app)
        : app_(app), views_(HomePage_ListViews(app)), options_(HomePage_LoadOptions(*app.file)) {}

    bool OpensPage() const { return options_.open_page; }

  private:
    static constexpr int ViewList = 101;

    // A negative selection is raised to 0, the first view. Needs at least one view.
    const HomePageView& Selected() const { return views_.at(std::max(0, ListBox_GetSel(Item(ViewList)))); }
    void ShowConsent() { SetText(ConsentControl, ViewUpload_ConsentText(*app_.file, Selected().kind)); }

    void OnOpen() override {
        // Row numbers serve as indexes into views_, so the list box must keep the order of adding.
        for (const HomePageView& view : views_) ListBox_Add(Item(ViewList), view.name);
        ListBox_SetSel(Item(ViewList), 0);
        SetOn(OpenPageBox, options_.open_page);
        ShowConsent();
    }

    void OnNotice(int id, int notification) override {
        if (id == ViewList && notification == LBN_SELCHANGE) ShowConsent();
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(id);
        if (id != IDOK) return;
        // The options are written only when the box differs from what was loaded. Loaded true and
        // now cleared: exchange returns true, the box says false, so false is stored.
        if (std::exchange(options_.open_page, IsOn(OpenPageBox)) != IsOn(OpenPageBox))
            HomePage_StoreOptions(*app_.file, options_);
        if (HomePage_PublishView(window(), app_, Selected())) End(id);
    }

    AppState& app_;
    const std::vector<HomePageView> views_;
    HomePageOptions options_;
};

// The wizard object outlives its window, because OpensPage() is asked after the dialog has ended.
template <class Wizard>
bool Run(Wizard&& wizard, std::string_view name, Window owner) {
    if (wizard.Run(name, owner) != IDOK) return false;
    if (wizard.OpensPage()) HomePage_OpenPage(owner);
    return true;
}

}  // namespace

bool HomePage_RunWizard(AppState& app, HomePageWizard wizard) {
    if (wizard == HomePageWizard::AddReport)
        return Run(ReportWizard(app), "VKWHOMEPAGEREPORT", app.main_window);
    // Stops Create and Update only; AddReport has already returned above. The family file must be
    // open for all three.
    if (DBPrefsIsPrivatized(app.file.get())) {
        MsgBox_Warning(app.main_window, Text::NotFromPrivateCopy);
        return false;
    }
    return Run(PeopleWizard(*app.file, wizard == HomePageWizard::Update), "VKWHOMEPAGEWIZARD",
               app.main_window);
}
