// Somebody adds, changes and deletes facts of a person or a marriage, wanders about and takes back what he
// did, all at random. What the page showed beside each thing that he typed is where the file must have it.

#include <map>
#include <random>
#include <set>

#include "editors/facts/fact_rows.h"
#include "editors/family/family_page_test.h"
#include "editors/more_about/more_about.h"
#include "platform/ui/controls/controls.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"

namespace {

// Holds the three parts as the page shows them. The ordering is what lets a multiset sort and find
// them.
struct Fact {
    std::string name, date, text;
    auto operator<=>(const Fact&) const = default;
};

// The parameter is both the seed and the choice of page: odd for a marriage, even for a person.
// The run keeps its own list of facts beside the file and compares the two after each step.
class RandomFacts : public FamilyPageTest, public testing::WithParamInterface<int> {
  protected:
    const bool marriage_ = GetParam() % 2;
    // A row takes five numbers, of which the first three are name, date and text. From 1001 up to
    // but not including 1066 that makes 13 rows, and for a marriage 10.
    const int first_row_ = marriage_ ? 2001 : 1001, end_ = marriage_ ? 2051 : 1066,
              new_fact_ = marriage_ ? 2061 : 1072;

    int Below(int n) { return static_cast<int>(random_() % static_cast<unsigned>(n)); }
    std::string OneOf(std::initializer_list<const char*> all) {
        return all.begin()[Below(static_cast<int>(all.size()))];
    }
    void Do(const std::string& steps) {
        log_ += steps + "\n";
        Play(steps);
    }

    void Show() {
        // app.view is emptied before the window is destroyed, so nothing reached meanwhile can
        // find the old window there.
        Window_Destroy(std::exchange(app.view, nullptr));
        app.individual = john_;
        app.marriage = couple_;
        const int kind = marriage_ ? MarriageFactsPage : FactsPage;
        page = ViewKind_GetMaker(kind)->page(kind, app);
        app.view = page.window;
        Focus_Set(page.window);
        Play("");
    }
    Window Item(int id) {
        for (const Window form : Window_Children(app.view))
            if (const Window control = Dialog_Item(form, id)) return control;
        return nullptr;
    }
    std::string Text(int id) { return ToUtf8(Window_GetText(Item(id))); }
    Fact Row(int first) { return {Text(first), Text(first + 1), Text(first + 2)}; }

    // Every way of leaving a field stores it.
    void Leave() {
        // Six of the nine draws press a key. The commit after it makes sure that the file is up to
        // date when Compare reads it, wherever the key led.
        switch (Below(9)) {
            case 0:
                log_ += "# another person, and back\n";
                app.individual = mary_;
                Window_SendMessage(app.view, VIEW_CURRENT_CHANGED);
                app.individual = john_;
                Window_SendMessage(app.view, VIEW_CURRENT_CHANGED);
                return Play("");
            case 1: log_ += "# another view, and back\n"; return Show();
            case 2:
                log_ += "# any command\n";
                Window_SendMessage(app.view, VIEW_COMMIT);
                return Play("");
            default:
                Do("key " + OneOf({"Tab", "Tab", "Enter", "Shift+Tab", "Up", "Down", "PgUp", "PgDn",
                                   "Ctrl+Home", "Ctrl+End"}));
                Window_SendMessage(app.view, VIEW_COMMIT);
                Play("");
        }
    }

    // The counter is shared with the dates and goes up with each use, so no text comes twice.
    std::string NewText() { return "Q" + std::to_string(10000 + ++typed_); }
    // Gives a year from 1000 to 1899, always four digits: the seventh thing typed would be 1007.
    std::string NewDate() { return std::to_string(1000 + ++typed_ % 900); }

    void Add() {
        Fact fact{names_[static_cast<std::size_t>(Below(static_cast<int>(names_.size())))],
                  Below(3) ? NewDate() : "", ""};
        // A fact without a date always gets a text, so an entirely empty one is never typed.
        if (fact.date.empty() || Below(3)) fact.text = NewText();
        Do("click #" + std::to_string(new_fact_) + "\nkey Ctrl+A\ntype " + fact.name + "\nkey Tab");
        if (!fact.date.empty()) Do("type " + fact.date);
        // The program loses the focus while the fact is half typed, which must neither lose it nor
        // store it twice.
        if (Below(6) == 0) Do("program away\nprogram back");
        if (!fact.text.empty()) Do("key Tab\ntype " + fact.text);
        facts_.insert(fact);
        Leave();
    }

    // A row that is in sight; 0 for none.
    int AnyRow() {
        std::vector<int> rows;
        for (int id = first_row_; id < end_; id += 5)
            if (Window_IsVisible(Item(id)) && Text(id) != "Name") rows.push_back(id);
        return rows.empty() ? 0 : rows[static_cast<std::size_t>(Below(static_cast<int>(rows.size())))];
    }

    void Change(int first) {
        // The row is read before the typing starts, since this is the form in which it is known in
        // facts_.
        Fact fact = Row(first);
        facts_.erase(facts_.find(fact));
        const bool date = Below(2);
        std::string& part = date ? fact.date : fact.text;
        // One time in four the part is cleared.
        part = Below(4) ? date ? NewDate() : NewText() : "";
        Do("click #" + std::to_string(first + (date ? 1 : 2)) + "\nkey Ctrl+A\n" +
           (part.empty() ? "key Del" : "type " + part));
        // A fact left with neither date nor text is expected to vanish from the file.
        if (!fact.date.empty() || !fact.text.empty()) facts_.insert(fact);
        Leave();
    }

    void Delete(int first) {
        facts_.erase(facts_.find(Row(first)));
        Do("click #" + std::to_string(first + 1 + Below(2)));
        // Step looks for this very line at the end of the log, so the two must be changed
        // together.
        log_ += "# delete\n";
        Command(CommandDeleteFact);
    }

    void Step() {
        const int row = AnyRow(), what = Below(10);
        if (what == 0 && undoable_) {
            log_ += "# undo\n";
            Command(CommandUndo);
            // Undo works as a toggle. After the swap before_ holds the undone state, and undoable_
            // stays set, so another undo is expected to bring the change back.
            std::swap(facts_, before_);
            return;
        }
        const std::multiset<Fact> before = facts_;
        // With no row in sight there is nothing to change or delete. Otherwise it is an addition
        // for 0 to 3, a change for 4 to 8 and a deletion for 9.
        if (!row || what < 4)
            Add();
        else if (what < 9)
            Change(row);
        else
            Delete(row);
        before_ = before;
        // Only after these two endings does the test count on one undo to take back the whole
        // step.
        undoable_ = before != facts_ && (log_.ends_with("# delete\n") || log_.ends_with("# any command\n"));
    }

    void Compare() {
        std::multiset<Fact> stored;
        for (const FactRow& row :
             Facts_LoadRows(*app.file, marriage_ ? MrgRef(couple_) : IndRef(john_), FactOrder::ByName))
            if (!row.IsName())
                stored.insert(
                    {ToUtf8(row.name), ToUtf8(DateToString(app.file.get(), row.date)), ToUtf8(row.text)});
        const auto list = [](const std::multiset<Fact>& facts) {
            std::string text;
            for (const Fact& fact : facts) text += fact.name + '|' + fact.date + '|' + fact.text + '\n';
            return text;
        };
        // Compared as sorted text, so the order of the rows does not matter, but a fact stored
        // twice does. A failure then shows the facts themselves.
        EXPECT_EQ(list(stored), list(facts_));
    }

    std::mt19937 random_{static_cast<unsigned>(GetParam())};
    RecordNo john_ = 0, mary_ = 0, couple_ = 0;
    std::multiset<Fact> facts_, before_;
    bool undoable_ = false;
    int typed_ = 0;
    std::vector<std::string> names_;
    std::string log_;
};

TEST_P(RandomFacts, TheFileHoldsWhatWasTypedWhereItStood) {
    MoreAbout_Startup();
    john_ = Rec_NewInd(*app.file, SexMale);
    mary_ = Rec_NewInd(*app.file, SexFemale);
    Ind_SetName(*app.file, john_, IND_NAME, Name_SetText(u"John Smith"));
    // The years are random and would contradict each other.
    DBPrefsSetChecksDates(*app.file, false);
    Cache_MarkChanged(*app.file);  // or the first undo would take it back
    MsgBox_SetAnswer([](const std::u16string&, unsigned) { return IDOK; });
    couple_ = Rec_NewMrg(*app.file);
    Rec_AddMarriage(*app.file, john_, couple_, true);
    Rec_AddMarriage(*app.file, mary_, couple_, false);
    Undo_BeginAction(*app.file, 0);
    if (marriage_)
        for (const auto& name : Facts_ListNames(*app.file, true)) names_.push_back(ToUtf8(name));
    else
        names_ = {"Occupation", "Residence", "Education", "Birth"};
    Show();
    // It stops at the first difference. Change and Delete look up the shown row in facts_, and
    // that works only while both agree.
    for (int step = 0; step < 60 && !HasFailure(); ++step) {
        Step();
        Compare();
    }
    EXPECT_FALSE(HasFailure()) << "the last steps:\n"
                               << log_.substr(log_.size() - std::min<std::size_t>(log_.size(), 400));
}

// Seeds 0 and 2 try the person's page, 1 and 3 that of the marriage.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomFacts, testing::Range(0, 4));

}  // namespace
