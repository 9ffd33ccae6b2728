// Somebody types, wanders about, changes his mind and is disturbed, all at random. Beside the file a plain
// model notes what he has typed for whom, knowing people only by the names that he sees. The two must agree.

#include <cstdlib>
#include <map>
#include <random>

#include "editors/family/family_page_test.h"
#include "platform/ui/controls/controls.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"

namespace {

using Fields = std::map<FIELDCODE, std::string>;  // those that aren't empty
using Notes = std::map<std::string, Fields>;      // by a person's name, or by the number of a marriage

class RandomTyping : public FamilyPageTest, public testing::WithParamInterface<int> {
  protected:
    int Below(int n) { return static_cast<int>(random_() % static_cast<unsigned>(n)); }
    template <class T>
    T OneOf(std::initializer_list<T> all) {
        return all.begin()[Below(static_cast<int>(all.size()))];
    }

    void Do(const std::string& steps) {
        log_ += steps + "\n";
        Play(steps);
        // Nothing can be typed into the status.
        if (Window_Id(Focus_Get()) == MarriageKindCombo) Do("key Tab");
    }
    void DoCommand(int command) {
        log_ += "# command " + std::to_string(command) + "\n";
        Command(command);
    }

    bool IsOpen(const PageControl& control) {
        const Window window = Dialog_Item(page.window, control.id);
        return control.kind == PageControlKind::Edit && Window_IsVisible(window) && Window_IsEnabled(window);
    }
    std::string Whose(const PageControl& control) {
        switch (control.owner) {
            case PageOwner::Husband: return Shown(HusbandName);
            case PageOwner::Wife: return Shown(WifeName);
            case PageOwner::Child: return Shown(InRow(ChildName, RowOf(control.id)));
            default: return std::to_string(State().now.family.marriage);
        }
    }

    // All of one length, so that none completes to another.
    std::string NewWord() {
        std::string word = "Q";
        for (int n = ++words_, i = 0; i < 3; ++i, n /= 20) word += "abcdefghjklmnoprstuw"[n % 20];
        return word;
    }

    // Going to another program stores the field: what is typed on after that is another step.
    void Disturb(bool may_store = true) {
        const int how = Below(8);
        if (how == 0 && may_store) Do("program away\nprogram back");
        if (how == 1) {
            const int height = OneOf({380, 480, 560, 700});
            log_ += "# height " + std::to_string(height) + "\n";
            Resize(height);
        }
        if (how == 2) {
            log_ += "# rebuild\n";
            Window_SendMessage(page.window, VIEW_REBUILD);
        }
    }

    // Into the field that has the focus, wherever the keys have led.
    void Type() {
        const PageControl& control = FamPage_Control(Window_Id(Focus_Get()));
        const FIELDCODE field = FamPage_Field(State(), control);
        const std::string who = Whose(control), old = Shown(control.id);
        const Notes before = notes_;
        std::string text;
        if (field == IND_NAME) {
            text = NewWord();
            const bool renames = old.empty() || Below(2);
            MsgBox_SetAnswer([renames](const std::u16string&, unsigned) { return renames ? IDYES : IDNO; });
            Do("key Ctrl+A\ntype " + text.substr(0, 2));
            Disturb(false);
            Do("type " + text.substr(2));
            EXPECT_TRUE(Shown(State().now.current).starts_with(text));
            text = Shown(State().now.current);  // a surname may have come along
            if (!renames) return Leave(), void(undo_.reset());
            notes_[text] = old.empty() ? Fields{} : notes_[old];
            notes_.erase(old);
            if (old.empty()) notes_[text][IND_SEX] = control.id == HusbandName ? "M" : "F";
        } else if (field == IND_SEX) {
            text = notes_[who][field] = old == "M" ? "F" : "M";
            Do("key Ctrl+A\ntype " + text);
        } else if (!old.empty() && Below(4) == 0) {
            Do("key Ctrl+A\nkey Del");
            notes_[who].erase(field);
        } else {
            const bool date = Field_GetType(field) == FieldType::Date;
            text = date ? std::to_string(1000 + ++words_ % 1000) : NewWord() + " " + NewWord();
            // What stands there in between can't be stored, or not as it stands.
            const std::size_t half = date ? 2 : 5;
            Do("key Ctrl+A\ntype \"" + text.substr(0, half) + "\"");
            if (date || old.empty()) Disturb();
            Do("type " + text.substr(half));
            notes_[who][field] = text;
            if (!date && old.empty()) return Leave(), void(undo_.reset());  // may have been two steps
        }
        undo_ = before;
        Leave();
    }

    // Every way of leaving a field stores it.
    void Leave() {
        if (Below(5) == 0) return Navigate();
        if (Below(8) == 0) {
            log_ += "# any command\n";
            Window_SendMessage(page.window, VIEW_COMMIT);
            return;
        }
        Wander();
        if (FamPage_HasTypedText(State())) Do("key Tab");  // the key led nowhere
    }

    void Wander() {
        if (Below(3))
            return Do(std::string("key ") +
                      OneOf({"Tab", "Tab", "Enter", "Shift+Tab", "Up", "Down", "PgUp", "PgDn", "Ctrl+Home",
                             "Ctrl+End", "Ctrl+End", "Ctrl+Up", "Ctrl+Down"}));
        std::vector<int> open;
        for (const PageControl& control : FamPage_Controls())
            if (IsOpen(control)) open.push_back(control.id);
        Do("click #" + std::to_string(open[static_cast<std::size_t>(Below(static_cast<int>(open.size())))]));
    }

    void Navigate() {
        // Mostly it stays in one family, which grows beyond the rows.
        DoCommand(Below(3) ? KeyPreviousSibling
                           : OneOf({KeyHusbandsParents, KeyWifesParents, KeyChild, KeyNextSibling}));
        undo_.reset();
    }

    void Compare() {
        const FamilyFile& f = *app.file;
        Notes stored, noted = notes_;
        for (RecordNo n = 1; n <= Ind_GetCount(f); ++n)
            for (const PageControl& control : FamPage_Controls()) {
                if (control.kind != PageControlKind::Edit || control.field == IND_NAME) continue;
                const FIELDCODE field = FamPage_Field(State(), control);
                const auto note = [&](const std::string& who, RecordRef record) {
                    if (const std::string text = Field(record, field); !text.empty())
                        stored[who][field] = text;
                };
                if (control.owner == PageOwner::Husband || control.id == ChildSex)
                    note(Field(IndRef(n), IND_NAME), IndRef(n));
                if (control.owner == PageOwner::Marriage)
                    for (const auto& marriages : {Rec_GetMarriages(f, n), {Rec_GetFirstParents(f, n)}})
                        for (const RecordNo marriage : marriages)
                            note(std::to_string(marriage), MrgRef(marriage));
            }
        std::erase_if(noted, [](const auto& entry) { return entry.second.empty(); });
        ASSERT_EQ(stored, noted);

        for (const PageControl& control : FamPage_Controls())
            if (IsOpen(control) && control.field != IND_NAME) {
                ASSERT_EQ(Shown(control.id), noted[Whose(control)][FamPage_Field(State(), control)])
                    << control.id;
            }
        const ShownFamily& family = State().now.family;
        ASSERT_TRUE(family == Family_AsStored(f, family));
        ASSERT_EQ(Window_Id(Focus_Get()), State().now.current);
        ASSERT_TRUE(IsOpen(FamPage_Control(State().now.current)));
    }

    void Step() {
        const int what = Below(20);
        if (what < 9) {
            if (what < 2) Do("key Ctrl+End");  // another child
            Type();
        } else if (what < 13) {
            Wander();
        } else if (what < 16 && undo_) {
            DoCommand(CommandUndo);
            std::swap(notes_, *undo_);
        } else if (what < 18) {
            Disturb();
        } else if (what == 18) {
            Navigate();
        } else if (Below(4) == 0) {
            log_ += "# another view\n";
            const FamPageData before = State().now;
            Reopen();
            EXPECT_TRUE(State().now == before);
            undo_.reset();
        }
        Play("");
    }

    std::mt19937 random_{static_cast<unsigned>(GetParam())};
    Notes notes_;
    std::optional<Notes> undo_;  // none: the model doesn't know what an undo would take back
    int words_ = 0;
    std::string log_;
};

TEST_P(RandomTyping, TheFileHoldsWhatWasTypedForWhom) {
    DBPrefsSetChecksNames(*app.file, false);
    DBPrefsSetChecksDates(*app.file, false);
    Cache_MarkChanged(*app.file);  // or the first undo would take it back
    Undo_BeginAction(*app.file, 0);
    MsgBox_SetAnswer([](const std::u16string&, unsigned) { return IDOK; });
    for (int step = 0; step < 250 && !HasFailure(); ++step) {
        Step();
        Compare();
    }
    EXPECT_FALSE(HasFailure()) << "the last steps:\n"
                               << log_.substr(log_.size() - std::min<std::size_t>(log_.size(), 260));
}

// VINEKEEP_TYPING_ROUNDS runs more.
int Rounds() {
    const char* rounds = std::getenv("VINEKEEP_TYPING_ROUNDS");
    return rounds ? std::atoi(rounds) : 3;
}
INSTANTIATE_TEST_SUITE_P(Seeds, RandomTyping, testing::Range(0, Rounds()));

}  // namespace
