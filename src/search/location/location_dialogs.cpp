/*
 * Runs the location check with its dialogs: it shows the counts, asks about each place without a
 * single match, and tells the user of a map what is missing. User translates the buttons of the
 * dialogs into the answers that LocCheck::Correct expects. Cancelling a question raises
 * ErrorCancelled, which leaves the walk and makes Correct return false; what was stored before
 * stays. The dialogs hold references to the question and the text, so both must outlive them.
 */
#include "search/location/location_dialogs.h"

#include "platform/base/errors/error.h"
#include "platform/base/errors/error_codes.h"
#include "platform/base/progress.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "search/stoppable.h"
#include "texts/labels.h"
#include "texts/search.h"
#include "texts/shared.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr std::size_t kLongestPlace = 256;
// Read as true when it isn't set; only the box "not again" in MapMessage turns it off.
constexpr std::string_view kShowsPartlyFound = "ShowFactErr";

// ---- one fact ----

enum Control {
    // These are the ids of controls, and those of the buttons are also what Run returns.
    Skip = 1201,
    SkipAll,
    Edit,
    Take,  // the candidate, or the text as it is typed
    Name,
    Event,
    Date,
    Place,
    Candidates,
    PlaceField,
    FirstHint,
    SecondHint,
};

// Both dialogs end with the button that was pressed.
class FactDialog : public DialogObject {
  protected:
    explicit FactDialog(const LocQuestion& question) : question_(question) {}
    void OnOpen() override {
        SetText(Name, question_.name);
        SetText(Event, question_.caption);
        SetText(Date, question_.date);
    }
    const LocQuestion& question_;
};

// `chosen` can be read after Run, and is an index into the question's candidates.
class AmbiguousDialog : public FactDialog {
  public:
    explicit AmbiguousDialog(const LocQuestion& question) : FactDialog(question) {}
    int chosen = 0;

  private:
    void OnOpen() override {
        FactDialog::OnOpen();
        SetText(Place, question_.place);
        for (const std::u16string& candidate : question_.candidates) ListBox_Add(Item(Candidates), candidate);
        ListBox_SetSel(Item(Candidates), 0);
    }
    void OnClick(int id) override {
        // Must be read before End, while the list still exists. Without a selection ListBox_GetSel
        // gives a negative number, and the first candidate is taken.
        chosen = std::max(ListBox_GetSel(Item(Candidates)), 0);
        End(id);
    }
    void OnNotice(int id, int notification) override {
        if (id == Candidates && notification == LBN_DBLCLK) OnClick(Take);
    }
};

struct EditMode {
    // The ids of the title and its two hints must stay consecutive, as OnOpen loads title + 1 and
    // title + 2.
    int title;  // the two hints follow it
    int help;
    bool skips;
};
constexpr EditMode kConfirmChoice{Text::ConfirmPlace, 19950000, false},
    kEditAmbiguous{Text::EditPlace, 19940000, false}, kEditNotFound{Text::PlaceNotFound, 20010000, true};

// Shows the text in `place` for editing and writes it back there whichever button closes the
// dialog, so callers must look at the button before they use it.
class EditDialog : public FactDialog {
  public:
    EditDialog(const LocQuestion& question, const EditMode& mode, std::u16string& place)
        : FactDialog(question), mode_(mode), place_(place) {}

  private:
    void OnOpen() override {
        FactDialog::OnOpen();
        Window_SetText(window(), String_Load(mode_.title));
        SetText(FirstHint, String_Load(mode_.title + 1));
        SetText(SecondHint, String_Load(mode_.title + 2));
        SetText(PlaceField, place_);
        SetHelpTopic(mode_.help);
        Show({Skip, SkipAll}, mode_.skips);
        Focus(PlaceField);
    }
    void OnClick(int id) override {
        // Cancel gets out even with a text that is too long; the other buttons keep the dialog
        // open until it is shortened.
        if (id != IDCANCEL && Text(PlaceField).size() > kLongestPlace) {
            MsgBox_Warning(window(), Text::LocationTooLong);
            return Focus(PlaceField);
        }
        place_ = Text(PlaceField);
        End(id);
    }

    const EditMode& mode_;
    std::u16string& place_;
};

class User : public LocQuestions {
  public:
    explicit User(Window owner) : owner_(owner) {}

    // No candidates means that nothing was found, and the text is edited at once. With candidates
    // the user starts from the list.
    LocAnswer Ask(const LocQuestion& question) override {
        std::u16string place = question.place;
        const int button =
            question.candidates.empty() ? RunEdit(question, kEditNotFound, place) : Choose(question, place);
        if (button == Take) return {LocAnswer::Store, place};
        if (button == Skip) return {LocAnswer::Skip};
        if (button == SkipAll) return {LocAnswer::SkipAll};
        // Reached by Cancel in the first dialog; it ends the whole check, not just this question.
        Error(ErrorCancelled);
    }

    bool ConfirmDelete() override {
        return MsgBox_StringId(owner_, Text::UnplacedFactIsDeleted, MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
    }

  private:
    int RunEdit(const LocQuestion& question, const EditMode& mode, std::u16string& place) const {
        return EditDialog(question, mode, place).Run("VKWDlgChangeLocation", owner_);
    }

    // Cancelling the text leads back to the list.
    int Choose(const LocQuestion& question, std::u16string& place) const {
        for (;;) {
            AmbiguousDialog list(question);
            const int button = list.Run("VKWDlgAmbiguousLocation", owner_);
            if (button != Take && button != Edit) return button;
            // A chosen candidate is put behind the original text for the user to confirm:
            // "Springfield" becomes "Springfield/Springfield, Sangamon Co., IL".
            place =
                button == Take ? question.place + u'/' + question.candidates[list.chosen] : question.place;
            if (RunEdit(question, button == Take ? kConfirmChoice : kEditAmbiguous, place) == Take)
                return Take;
        }
    }

    const Window owner_;
};

// False when the user ended it early.
bool Correct(Window owner, LocCheck& check) {
    User user(owner);
    return WaitBox_Stoppable([&] { check.Correct(user); });
}

// ---- what a map says about its places ----

enum MessageControl { CheckLocations = 1000, NotAgain, Counts };

class MapMessage : public DialogObject {
  public:
    explicit MapMessage(LocTally tally) : tally_(tally) {}

  private:
    void OnOpen() override {
        // Only the dialog for a partial result is filled with counts. The other two open when
        // nothing was found.
        if (tally_.found)
            SetText(Counts, Text_Format(String_Load(Text::LocationsFound), {tally_.found, tally_.checked}));
        Focus(IDOK);
    }
    void OnClick(int id) override {
        // Ticking the box must not close the message; its state is read when another button does.
        if (id == NotAgain) return;
        if (tally_.found && IsOn(NotAgain))
            Ini_PutBool(Label(Name::ProgramSection), kShowsPartlyFound, false);
        End(id);
    }

    const LocTally tally_;
};

// 5 found of 5 needs no message, and 3 of 5 gets one unless the user has turned it off. The
// setting doesn't silence 0 of 5 or 0 of 0, which have dialogs of their own.
bool WantsCheck(Window owner, LocTally tally) {
    if (tally.found &&
        (tally.found == tally.checked || !Ini_GetBool(Label(Name::ProgramSection), kShowsPartlyFound, true)))
        return false;
    const WaitBoxHold hold;
    const char* const dialog = tally.found     ? "VKWDlgFactMofN"
                               : tally.checked ? "VKWDlgFactNotFound"
                                               : "VKWDlgFactEmpty";
    return MapMessage(tally).Run(dialog, owner) == CheckLocations;
}

}  // namespace

void LocCheck_Run(Window owner, LocCheck& check) {
    LocTally tally;
    // Stopping the count ends everything without a message, since the tally would be incomplete.
    if (!WaitBox_Stoppable([&] { tally = check.Collect(); })) return;
    if (!tally.checked) return MsgBox_Warning(owner, Text::NoLocationsToCheck);
    const bool all = tally.found == tally.checked;
    const int answer =
        MsgBox_StringId(owner, all ? Text::LocationsFound : Text::SomeLocationsFound,
                        (all ? MB_OK : MB_OKCANCEL) | MB_ICONINFORMATION, {}, {tally.found, tally.checked});
    if (!all && answer != IDCANCEL && Correct(owner, check))
        MsgBox_Warning(owner, Text::LocationCheckComplete);
}

void LocCheck_TellMissing(Window owner, LocCheck& check, LocTally tally,
                          const std::function<LocTally()>& collect) {
    // `collect` runs after every pass, even one that the user broke off, so that the corrections
    // made until then are taken in. `goes_on` then keeps the message from coming up again.
    for (bool goes_on = true; goes_on && WantsCheck(owner, tally); tally = collect())
        goes_on = Correct(owner, check);
}
