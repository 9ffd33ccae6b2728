/*
 * Steps through search results from a small window above the current view. The window is built and
 * destroyed as views change, while the values, the criterion and the matches are kept in the
 * FindState of the file. A click on a button compiles the values into a criterion if there is none
 * yet, looks for the next match within a wait that can be stopped, and sends the view a message to
 * go there. Refresh then brings the status and the buttons into line with the state.
 */
#include "search/find/find_dialog.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "model/people/deletion.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "search/find/find_form_dialog.h"
#include "search/find/find_state.h"
#include "search/find/record_match.h"
#include "search/stoppable.h"
#include "storage/styles/view_type.h"
#include "texts/search.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int StatusText = 1016, RestartButton = 1017, PreviousButton = 1019, NextButton = 1020;

std::optional<FindPage> PageOver(int view_kind) {
    switch (view_kind) {
        case ScrapbookView: return FindPage::Objects;
        case FamilyPage:
        case FactsPage:
        case AddressPage:
        case MedicalPage:
        case LineagePage:
        case MarriageFactsPage: return FindPage::People;
        default: return {};
    }
}

// The object outlives its windows: open_ says that the user wants the page, window() whether it
// can be seen now.
class FindDialog : public FindForm {
  public:
    void Open(AppState& app) {
        open_ = true;
        Follow(app);
        Window_Show(window());
        Window_BringToTop(window());
        FocusBest();
        KeepFocus(Focus_Get());
    }

    void Follow(AppState& app) {
        const std::optional<FindPage> page = app.file ? PageOver(app.view_kind) : std::nullopt;
        // No page differs from every page_, so a view that can't show results takes the window
        // away too. open_ stays set, and a later call builds the window again.
        if (window() && (page != page_ || app.file.get() != file_)) Window_Destroy(window());
        if (!open_ || !page || window()) return;
        app_ = &app;
        file_ = app.file.get();
        // State() goes by file_, so this has to come after file_ is set, and before page_ takes
        // the new value.
        if (page != page_) State().Reset();
        // OnOpen reads page_ and also picks the form's fields by it, so it is set before Create.
        page_ = *page;
        Create(page_ == FindPage::People ? "VKWDlgFindInd" : "VKWDlgFindObject", app.main_window);
        Window_Show(window(), SW_SHOWNOACTIVATE);
    }

    void Close() {
        open_ = false;
        Window_Destroy(window());
    }

    void Refresh() {
        if (!window()) return;
        const FindState& state = State();
        const auto position = static_cast<long long>(state.position), count = std::ssize(state.found) + 0LL;
        // Position 0 means that no match is shown yet. The number found is a total only once the
        // search is complete.
        const int status = !position ? Text::Idle : state.complete ? Text::MatchNumberOf : Text::MatchNumber;
        SetText(StatusText, Text_Format(String_Load(static_cast<std::uint32_t>(status)), {position, count}));
        // Noted before the buttons change. If the one with the focus is disabled below, the keys
        // would go nowhere, so FocusBest picks another.
        const Window focus = Focus_Get();
        // For people, going back only revisits those already found, so it needs a second one. In a
        // scrapbook it is a search of its own.
        Enable({PreviousButton}, page_ == FindPage::People ? position > 1 : !state.complete);
        Enable({NextButton}, state.HasNext());
        // Enter steps on while there is something to find and a value to find it by; otherwise it
        // closes the page.
        Window_SendMessage(window(), DM_SETDEFID, state.HasNext() && HasValue() ? NextButton : IDCANCEL);
        if (Window_IsChild(window(), focus) && !Window_IsEnabled(focus)) FocusBest();
    }

  private:
    FindState& State() const { return Find_GetState(*file_); }

    void FocusBest() {
        if (!State().criterion) return FocusValue();
        Focus(State().HasNext() ? NextButton : IDCANCEL);
    }

    void OnOpen() override {
        if (page_ == FindPage::Objects) State().Reset();
        // Copied before OpenForm, which may replace the field by the default of the page and
        // writes what is typed straight into the state.
        values_before_ = State().values;
        OpenForm(*file_, page_, State().values);
        Refresh();
    }

    void OnEntered() override {
        State().Reset();
        Refresh();
    }

    void OnClick(int id) override {
        // A click during a running search would start a second one inside it or change the state
        // it works on.
        if (WaitBox_ActiveRanges() > 0) return;
        if (id == IDCANCEL) {
            // Without a criterion no search stands behind what was typed, so the former values
            // return. After a search they stay for the next time.
            if (!State().criterion) State().values = values_before_;
            Close();
            Focus_Set(app_->view);
        } else if (id == RestartButton || id == NextButton || id == PreviousButton) {
            if (id == RestartButton) State().Reset();
            Step(id == PreviousButton ? -1 : 1);
        }
    }

    void Step(int direction) {
        // The field being edited is stored first, so that the search sees it. If the view refuses,
        // nothing is searched.
        if (!Window_SendMessage(app_->view, VIEW_COMMIT, CommitNow)) return;
        // Compiled once and kept for the steps that follow, until a value is changed or the search
        // is reset.
        if (!State().criterion) State().criterion = Compile();
        if (State().criterion)
            WaitBox_Stoppable(
                [&] { page_ == FindPage::People ? StepPeople(direction) : StepObjects(direction); });
        Refresh();
        if (!State().criterion) return FocusValue();
        const int next = direction < 0 ? PreviousButton : NextButton;
        // After the last match the button just used is disabled, and the keys go to Cancel.
        KeepFocus(Item(Window_IsEnabled(Item(next)) ? next : int{IDCANCEL}));
    }

    // Posted, since the view does the same with the field that it has just stored or found: the keys stay
    // with the search.
    void KeepFocus(Window control) const { Window_PostMessage(window(), WM_NEXTDLGCTL, AsParam(control), 1); }

    void StepPeople(int direction) {
        FindState& state = State();
        if (direction < 0) {
            // Takes off 1 only above 1: 3 becomes 2, but 1 stays 1 and never falls to 0, which
            // would mean no match.
            state.position -= state.position > 1;
        } else if (!Find_Next(*file_, state)) {
            // The end after earlier matches only beeps and keeps them. Finding nobody at all
            // resets the search and says so.
            if (!state.found.empty()) return MessageBeep();
            state.Reset();
            return TellNotFound();
        }
        // A copy of the criterion is passed, since switching the view can lead to a reset of the
        // state while ShowPerson still reads it.
        if (state.Current()) ShowPerson(SearchCriterion(*state.criterion), state.Current());
    }

    void ShowPerson(const SearchCriterion& criterion, RecordNo individual) {
        int kind = Find_ViewOfResult(*file_, criterion, individual);
        FIELDCODE field = criterion.field;
        // Where the view for the result can't be made, the family page shows the person's name
        // instead.
        if (!ViewKind_GetMaker(kind)) kind = FamilyPage, field = IND_NAME;
        if (kind != app_->view_kind && !View_Services().show_view(*app_, kind)) return;
        RecordNo marriage = 0;
        if (Field_GetClass(field) == FieldClass::Marriage) {
            marriage = Crit_FirstMatchingMrg(*file_, criterion, individual);
            // No marriage need match, for instance when the search is for an empty field. If there
            // is no preferred one either, the person is shown by name below.
            if (!marriage) marriage = Rec_GetPrefMarriage(*file_, individual);
        }
        if (marriage) {
            const bool is_husband = Rec_GetHusband(*file_, marriage) == individual;
            Window_SendMessage(app_->view, is_husband ? VIEW_GO_TO_HUSBAND : VIEW_GO_TO_WIFE, field,
                               marriage);
        } else {
            const bool is_own = Field_GetClass(field) == FieldClass::Individual || field == SRCH_PARENTAGE;
            const int occurrence =
                kind == FactsPage ? Crit_FirstMatchingOccurrence(*file_, criterion, individual) : 0;
            // The field goes into the low word and the occurrence into the high one. A field that
            // isn't the person's own is replaced by the name.
            Window_SendMessage(app_->view, VIEW_GO_TO_INDIVIDUAL,
                               MakeLong(is_own ? field : IND_NAME, std::max(0, occurrence)), individual);
        }
    }

    void StepObjects(int direction) {
        FindState& state = State();
        const RecordRef record =
            app_->scrapbook_of_marriage ? MrgRef(app_->marriage) : IndRef(app_->individual);
        // The search starts from the picture in view, not from the last match, so the user may
        // leaf through the scrapbook between steps.
        const auto shown = static_cast<int>(Window_SendMessage(app_->view, VIEW_GET_SLOT));
        const FIELDCODE field = state.criterion->field;
        const std::optional<int> slot =
            Find_NextSlot(*file_, *state.criterion, record, shown, direction, [&] {
                return MsgBox_StringId(window(), direction > 0 ? Text::AskFromFirst : Text::AskFromLast,
                                       MB_YESNO | MB_ICONQUESTION) == IDYES;
            });
        if (slot.value_or(0)) {
            state.complete = Find_PreferredPosition(field) != 0;  // there is only one
            Window_SendMessage(app_->view, VIEW_GO_TO_SLOT, field, *slot);
            return;
        }
        // Slot 0 means that nothing matches. An empty slot means that the search ended without an
        // answer, and no message follows.
        state.Reset();
        if (slot) TellNotFound();
    }

    AppState* app_ = nullptr;
    const FamilyFile* file_ = nullptr;  // these two hold while there is a window
    FindPage page_ = FindPage::People;
    bool open_ = false;
    FindValues values_before_;  // come back when the page is closed without a search
};

FindDialog& ThePage() {
    static FindDialog page;
    return page;
}

}  // namespace

void Find_Control(AppState& app, FindAction action) {
    if (action == FindAction::Open) return ThePage().Open(app);
    if (action == FindAction::ViewShown) return ThePage().Follow(app);
    if (app.file) Find_GetState(*app.file).Reset();
    ThePage().Close();
}

bool Find_CanOpen(const AppState& app) { return app.file && PageOver(app.view_kind) && !ThePage().window(); }

void Find_RefreshPage(const AppState& app, Window control) {
    const Window page = ThePage().window();
    if (!page || !control) return;
    const Rect place = Window_Rect(page), in_the_way = Window_Rect(control), view = Window_Rect(app.view);
    if (place.left >= in_the_way.right || place.right <= in_the_way.left || place.top >= in_the_way.bottom ||
        place.bottom <= in_the_way.top)
        return;
    // The page goes to the side with more room: in a view from 0 to 600, a control from 400 to 420
    // leaves 400 above and 180 below, so it moves to the top.
    const bool above = in_the_way.top - view.top > view.bottom - in_the_way.bottom;
    Window_MoveTo(page, view.left + (view.width() - place.width()) / 2,
                  above ? view.top : view.bottom - place.height());
}

void Find_Startup() {
    View_Services().close_find = [](AppState& app) { Find_Control(app, FindAction::Close); };
    Rec_AddDeletionListener([](FamilyFile& file, RecordRef record) {
        // Matches are individuals, so a deleted marriage takes none of them away.
        if (record.marriage) return;
        Find_OnIndDeleted(Find_GetState(file), record.number);
        ThePage().Refresh();
    });
}
