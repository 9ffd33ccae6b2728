// Each field of the family page and of More About is typed into, emptied and ticked: what that changes in the
// whole family file. Undo and Redo follow.

#include <regex>

#include "editors/more_about/more_about_test.h"
#include "model/file_changes.h"
#include "platform/ui/controls/controls.h"
#include "support/kept_text.h"

namespace {

// Walk compares the id of the focused control with this one to know when a note is being typed and
// must be stored by hand.
constexpr int NoteField = 1000;

// A family with known facts whose pages write a report. "told" holds what message boxes and
// dialogs said during the current step and is cleared before each one, while "all" grows through
// the whole test and goes to ExpectAsKept at its end.
struct TypedPagesTest : MoreAboutTest {
    TypedPagesTest() {
        // Only the first line of a box is told; without a line break find gives npos and the whole
        // text stays. The box is answered at once, so no test waits for a user.
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned style) {
            told += "  \"" + ToUtf8(text.substr(0, text.find(u'\n'))) + "\"\n";
            return style & MB_YESNO ? IDYES : IDOK;
        });
        // A dialog about the text is told, and given up, unless it only asks for agreement.
        Timer_Set(app.main_window, 1, 1, [this](Window window, int) {
            // With no popup open the main window itself comes back, and this tick has nothing to
            // do.
            const Window dialog = Window_LastActivePopup(window);
            if (dialog == window) return;
            told += "  [" + ToUtf8(Window_GetText(dialog)) + "]";
            for (const Window text : Window_Children(dialog))
                if (Window_ClassName(text) == "STATIC" && Window_IsVisible(text))
                    told += " " + ToUtf8(Window_GetText(text).substr(0, 70));
            told += "\n";
            const int button = Window_GetText(dialog) == u"New Fact Name" ? IDOK : IDCANCEL;
            // Sent as a click on the button would send it, so the dialog ends in its usual way.
            Window_SendCommand(dialog, button, BN_CLICKED, Dialog_Item(dialog, button));
        });
        DBPrefsSetMetric(*app.file, false);  // else as the machine's country has it
        const RecordNo marriage = Rec_NewMrg(*app.file);
        Rec_AddMarriage(*app.file, john, marriage, true);
        Rec_AddMarriage(*app.file, mary, marriage, false);
        // The years differ by kind of fact (1875 here, 1850 and 1900 for the couple, 1880 for the
        // children), so a changed line in the report shows where it comes from.
        Mrg_SetFactDate(*app.file, marriage, MRG_DATE_0, DateSet(1875, 0, 0, DatePlain));
        Mrg_SetFactLine(*app.file, marriage, MRG_LINE_0, u"Hull");
        for (const RecordNo person : {john, mary})
            for (FIELDCODE code : {IND_DATE_0, IND_DATE_1}) {
                Ind_SetFactDate(*app.file, person, code,
                                DateSet(code == IND_DATE_0 ? 1850 : 1900, 0, 0, DatePlain));
                Ind_SetFactLine(*app.file, person, code, u"York");
            }
        for (const char16_t* name : {u"Ann Smith", u"Bob Smith"}) {
            const RecordNo child = Rec_NewInd(*app.file, SexMale);
            Ind_SetName(*app.file, child, IND_NAME, Name_SetText(name));
            Ind_SetFactDate(*app.file, child, IND_DATE_0, DateSet(1880, 0, 0, DatePlain));
            Rec_AddChild(*app.file, child, {marriage});
        }
        // Relies on the codes from IND_STREET_1 to IND_PHONE following each other without a gap.
        // Each text carries its own code, so two fields mixed up would show.
        for (FIELDCODE code = IND_STREET_1; code <= IND_PHONE; ++code)
            Ind_SetFactLine(*app.file, john, code, u"Text " + ToUtf16(std::to_string(code)));
        for (const FIELDCODE code : {IND_DEATH_CAUSE, IND_MEDICAL})
            Ind_SetFactLine(*app.file, john, code, u"Flu");
        Ind_SetTitle(*app.file, john, u"Dr.");
        Ind_SetRefNum(*app.file, john, u"17");
    }

    // Each control that shows something, where the focus is, and what is grey.
    std::string PageText() {
        std::string text;
        std::vector<Window> windows = Window_Children(app.view);
        // The list grows while it is walked: the children of each window are put at its end, so
        // controls at any depth are reached. That is why it goes by index, as insert would make
        // iterators invalid.
        for (std::size_t i = 0; i < windows.size(); ++i) {
            // Taken before the test below, so that a container without an id or a text still has
            // its children visited.
            const std::vector<Window> inside = Window_Children(windows[i]);
            windows.insert(windows.end(), inside.begin(), inside.end());
            if (!Window_IsVisible(windows[i]) || Window_Id(windows[i]) <= 0) continue;
            const std::string content = ToUtf8(Window_GetText(windows[i]));
            const bool focus = windows[i] == Focus_Get();
            // An empty control is left out unless it has the focus; otherwise a focus that moves
            // into an empty field would not show in the report.
            if (!content.empty() || focus)
                text += "#" + std::to_string(Window_Id(windows[i])) + (focus ? " > " : " ") + content +
                        (Window_IsEnabled(windows[i]) ? "\n" : " (grey)\n");
        }
        return text;
    }
    // Steps one after the other on the same page, a line each: what each changes there and in the file.
    void Walk(const std::string& name, const std::string& steps) {
        // The page is told in full once, and after that only the differences. Both texts move on
        // with each step, so a line of the report holds the effect of that step alone.
        std::string page_before = PageText(), before = Everything(*app.file);
        all += name + "\n" + page_before;
        std::istringstream lines(steps);
        for (std::string line; std::getline(lines, line);) {
            told.clear();
            // These two words are commands of the program, not keys. In other lines ", " parts the
            // steps: "key Up 2, key Tab 2" is played as two but reported as one. Text to be typed
            // therefore must not contain a comma with a space after it.
            if (line == "undo" || line == "delete")
                Command(line == "undo" ? CommandUndo : CommandDeleteFact);
            else
                Play(std::regex_replace(line, std::regex(", "), "\n"));
            // Else a timer stores it some time.
            if (Window_Id(Focus_Get()) == NoteField) Window_SendMessage(app.view, VIEW_COMMIT);
            // Read only after the commit above, or the text of a note would turn up under a later
            // step.
            const std::string page_now = PageText(), now = Everything(*app.file);
            all += name + ": " + line + "\n" + told + WhatChanged(page_before, page_now) +
                   WhatChanged(before, now);
            page_before = page_now;
            before = now;
        }
    }

    void Try(const std::string& what, const std::string& steps) {
        // An action of its own, so that the Undo below goes back to "before" and not to an earlier
        // try.
        Undo_BeginAction(*app.file, 0);
        const std::string before = Everything(*app.file);
        told.clear();
        Play(steps);
        // Brings what is still only in the control into the file before the two states are
        // compared.
        Window_SendMessage(app.view, VIEW_COMMIT);
        const std::string after = Everything(*app.file);
        all += what + "\n" + told + WhatChanged(before, after);
        // Nothing was stored, so there is nothing of this try to take back.
        if (after == before) return;
        // CommandUndo takes back and brings back by turns: the file must equal "before" for i = 0,
        // "after" for i = 1 and "before" again for i = 2. Ending on an odd count leaves the family
        // as it was for the next field.
        for (int i = 0; i < 3 && Undo_GetMenuItem(app.file.get()).enabled; ++i) {
            Command(CommandUndo);
            EXPECT_EQ(WhatChanged(i % 2 ? after : before, Everything(*app.file)), "") << what;
        }
    }

    std::string all, told;
};

// Every enabled edit, combo box and button of four pages is tried by itself, and all of it goes
// into one kept text.
TEST_F(TypedPagesTest, StoreThis) {
    // The first entry is spelled out as a pair because the list gets its type from it; the bare
    // braces after it could not give one.
    for (const auto& [name, kind] : {std::pair("family page", FamilyPage),
                                     {"address", AddressPage},
                                     {"medical", MedicalPage},
                                     {"lineage", LineagePage}}) {
        Show(kind);
        // Ids and class names are gathered before the first try, so the list stays the same
        // whatever the tries do to the page.
        std::vector<std::pair<int, std::string>> fields;
        std::vector<Window> windows = Window_Children(app.view);
        for (std::size_t i = 0; i < windows.size(); ++i) {
            const std::vector<Window> inside = Window_Children(windows[i]);
            windows.insert(windows.end(), inside.begin(), inside.end());
            // Negative ids pass here, unlike in PageText. A window that is neither edit, combo box
            // nor button falls through the branches below and is not tried.
            if (Window_IsVisible(windows[i]) && Window_IsEnabled(windows[i]) && Window_Id(windows[i]))
                fields.emplace_back(Window_Id(windows[i]), Window_ClassName(windows[i]));
        }
        for (const auto& [id, type] : fields) {
            const std::string field = std::string(name) + " #" + std::to_string(id);
            const std::string click = "click #" + std::to_string(id);
            if (type.starts_with("VKWClassEdit") || type == "EDIT") {
                // The page is asked for first because the same id can mean another field
                // elsewhere, and InFirstRow is only given ids of child controls.
                const bool is_name = kind == FamilyPage && IsNameField(id);
                const bool is_sex = kind == FamilyPage && IsChildControl(id) && InFirstRow(id) == ChildSex;
                // Two tries for each field: one types over the selected text, the other empties
                // it. 1890 is none of the years in the family, so storing it is always a change.
                // Tab leaves the field, as a user would.
                for (const std::string& typed : {is_name  ? std::string("type Pat Hill")
                                                 : is_sex ? "type F"
                                                          : "type 1890",
                                                 std::string("key Del")})
                    Try(field + ", " + typed, click + "\nkey Ctrl+A\n" + typed + "\nkey Tab");
            } else if (type == "COMBOBOX") {
                // The click may drop the list down, and Esc closes it so that the arrow works on
                // the field itself. Both arrows are tried because at an end of the list one of
                // them moves nothing.
                for (const char* key : {"key Down", "key Up"})
                    Try(field + ", " + key, click + "\nkey Esc\n" + key + "\nkey Tab");
            } else if (type == "BUTTON") {
                // Check boxes have this class too, so this is also how they are ticked.
                Try(field + ", clicked", click);
            }
        }
    }
    ExpectAsKept("typed_pages", all);
}

// From row to row, into the new one and back, with each edit taken back once.
TEST_F(TypedPagesTest, FactsFollowTheKeys) {
    for (const int kind : {FactsPage, MarriageFactsPage}) {
        // Set before Show, which hands app to the maker of the page.
        app.marriage = Rec_GetMarriage(*app.file, john, 1);
        Show(kind);
        const bool of_marriage = kind == MarriageFactsPage;
        const std::string name = of_marriage ? "marriage" : "person";
        // Only the first fact differs between the two pages. The second Walk goes on with the
        // focus where this one left it, and tells the page in full again.
        Walk(name, of_marriage ? "type Engagement" : "type Occupation");
        // Two undos in a row take an edit back and bring it in again, so the steps after them
        // start with the edit in place; after a single undo they start without it.
        Walk(name, R"(key Tab
type 1880
key Tab
type Bees
key Enter
undo
undo
key Up
key Up
key Down
key Tab
key Tab
key Shift+Tab
key Home
key End
key PgUp
key PgDn
key Ctrl+Home
key Ctrl+End
key Ctrl+Home, key Tab, key Ctrl+A, type 1855
key Tab
undo
undo
key Ctrl+A, key Del
key Tab
undo
delete
undo
key Ctrl+Home, key Down
delete
undo
key Ctrl+End, key Enter 2
type Birth, key Tab
key Ctrl+A, type 1849, key Enter 2)");
    }
    ExpectAsKept("facts_walked", all);
}

TEST_F(TypedPagesTest, TheFamilyPageFollowsTheKeys) {
    Show(FamilyPage);
    // Names the marriage outright instead of leaving the page with what Show chose for John.
    FamPage_Show(State(), {.marriage = Rec_GetMarriage(*app.file, john, 1)});
    // Keys start from wherever the step before left the focus, so a step put in between shifts all
    // that follow. The clicks set it anew. Near the end 1855 is typed and Esc pressed before the
    // field is left.
    Walk("family", R"(key Tab
key Shift+Tab
key Enter
key Down
key Up
key Ctrl+End
key Ctrl+Home
key End
key PgDn
key PgUp
click #130
key Down
key Down
key Enter 3
key Up
click #159
key Down
key Enter
key Tab 3
key Enter
key Down 3
key Enter
type Cy Smith, key Tab
undo
undo
type 1891, key Tab
type 1889, key Enter
undo
key Up 2, key Tab 2, key Ctrl+A, type 1855
key Esc
key Tab)");
    ExpectAsKept("family_walked", all);
}

TEST_F(TypedPagesTest, NotesFollowTheKeys) {
    // Stored before Show, so the page has a text when it opens.
    Note_Set(*app.file, IndRef(john), u"Sailed to York.\nCame back.");
    Show(NotesPage);
    // The third step copies the whole note to its own end in one go, so the undo after it has a
    // single paste to take back.
    Walk("notes", R"(key Ctrl+End
type Then he stayed.
key Ctrl+A, key Ctrl+C, key Ctrl+End, key Ctrl+V
undo
undo
key Ctrl+A, key Del
undo
key Tab
key Enter)");
    // The page stays open and only the person changes. As Walk compares the whole file, a change
    // to John's note would show up here as well.
    TurnTo(mary);
    Walk("the wife's", "type Born in Hull.\nundo\nundo");
    ExpectAsKept("notes_walked", all);
}

}  // namespace
