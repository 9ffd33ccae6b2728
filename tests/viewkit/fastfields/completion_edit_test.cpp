// Fields that complete what is typed, and the button that forgets the proposed word.

#include "viewkit/fastfields/completion_edit.h"

#include "driver/drive.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "model/sources/sources.h"
#include "platform/base/files/files.h"
#include "platform/ui/control_fixture.h"
#include "platform/ui/services/clipboard.h"
#include "storage/file/lifecycle.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/fastfields/word_lists.h"

namespace {

// Each test starts with a focused field attached to IND_LINE_2, whose word list the tests reach
// through Places.
class CompletionTest : public ControlTest {
  protected:
    void SetUp() override {
        ControlTest::SetUp();
        Db_Startup();
        Model_Startup();
        ViewControls_Register();
        FastField_RegisterClasses();
        file = Db_Create(path);
        // Two places begin with "Sa" and one with "B", so "sa" has a second word to fall back on
        // and "b" does not.
        for (const char16_t* place : {u"Salem", u"Boston", u"Sacramento"}) Places().Add(place);
        edit = Make(Label(8), 0);
        FastField_Attach(file.get(), edit, IND_LINE_2);
        Focus_Set(edit);
        told.clear();
    }
    void TearDown() override {
        ControlTest::TearDown();
        Db_Close(file);
        File_Delete(path);
    }
    WordList& Places() { return *FastField_GetList(*file, IND_LINE_2); }
    // Typed letters, then the proposed rest.
    std::string Shown() {
        // The bar stands where the selection starts. "Sacramento" with its last eight letters
        // selected reads "Sa|cramento", and a caret at the end leaves nothing after the bar.
        const std::u16string text = Window_GetText(edit);
        const TextRange rest = Edit_GetSel(edit);
        return ToUtf8(text.substr(0, rest.start) + u"|" + text.substr(rest.start));
    }
    // Looked up by its id on every call, so a null result means that there is no button at the
    // moment.
    Window Button() { return Window_Item(owner, 9999); }

    const std::string path = File_TempFile("words.vkw");
    std::unique_ptr<FamilyFile> file;
    Window edit = nullptr;
};

TEST_F(CompletionTest, TheButtonForgetsWordAfterWord) {
    const Rect whole = Window_Rect(edit);
    Type(edit, u"sa");
    EXPECT_EQ(Shown(), "Sa|cramento");
    ASSERT_TRUE(Button());
    // The button takes its room from the right end of the field, so the two together still cover
    // the old rectangle.
    EXPECT_EQ(Window_Rect(edit).right, Window_Rect(Button()).left);
    EXPECT_EQ(Window_Rect(Button()).right, whole.right);
    // Each click drops the proposed word from the list and brings up the next match: Sacramento,
    // then Salem, then none.
    Click(Button(), 3, 3);
    EXPECT_EQ(Shown(), "Sa|lem");
    Click(Button(), 3, 3);
    // With no match left the field shows the letters as typed, in lower case again, and gets its
    // full width back.
    EXPECT_EQ(Shown(), "sa|");
    EXPECT_FALSE(Button());
    EXPECT_EQ(Window_Rect(edit), whole);
    // Boston alone remains, which shows that the words left the list itself and not just the
    // field.
    EXPECT_EQ(Places().Count(), 1u);
}

TEST_F(CompletionTest, AProposalEndsWithWhateverComesNext) {
    const Rect whole = Window_Rect(edit);
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"an arrow", [this] { Press(edit, VK_RIGHT); }},     {"Delete", [this] { Press(edit, VK_DELETE); }},
        {"Backspace", [this] { Type(edit, u"<"); }},         {"another letter", [this] { Type(edit, u"x"); }},
        {"a click", [this] { Click(edit, 3, 3); }},          {"another field", [this] { Focus_Set(owner); }},
        {"its form", [this] { FastField_HideButton(edit); }}};
    for (const auto& [what, end] : ends) {
        // One of the endings moves the focus away, so every round has to take it back before
        // typing.
        Focus_Set(edit);
        Window_SetText(edit, {});
        Type(edit, u"b");
        ASSERT_TRUE(Button()) << what;
        end();
        EXPECT_FALSE(Button()) << what;
        EXPECT_EQ(Window_Rect(edit), whole) << what;
    }
}

// A proposal shows its own letters, and leaves none behind when it is refused.
TEST_F(CompletionTest, WhatIsTypedIsWhatIsStored) {
    // These places match the beginning of a typed text and then part from it. "Bei Oels" runs
    // along "bei Breslau" for four characters, and must still keep its own capital B. The Arabic
    // digits must not be taken for the 12 in "12 L".
    for (const char16_t* place : {u"near York", u"bei Breslau", u"Paris, France", u"New Yorkshire", u"١٢ Li"})
        Places().Add(place);
    const Window other = Make("EDIT", 0, {}, 9);
    const struct {
        std::u16string typed;  // < is Backspace
        // A text typed to its end in small letters takes the spelling of the list, as "boston"
        // does, but one typed in capitals keeps them. "boston, ma" outgrows Boston and goes back
        // to what was typed.
        const char* left;
    } cases[] = {{u"New York, USA", "New York, USA"},
                 {u"paris, france", "Paris, France"},
                 {u"PARIS, FRANCE", "PARIS, FRANCE"},
                 {u"boston", "Boston"},
                 {u"boston, ma", "boston, ma"},
                 {u"Bei Oels", "Bei Oels"},
                 {u"new yorks", "New Yorkshire"},
                 {u"paris<", "paris"},
                 {u"12 L", "12 L"}};
    for (const auto& each : cases) {
        Focus_Set(edit);
        Window_SetText(edit, {});
        Type(edit, each.typed);
        // The result is read after the focus has moved, because a proposal still standing is
        // accepted then: "new yorks" becomes "New Yorkshire".
        Focus_Set(other);
        EXPECT_EQ(ToUtf8(Window_GetText(edit)), each.left);
    }
}

TEST_F(CompletionTest, WhateverChangesAProposalBringsBackTheTypedLetters) {
    Clipboard_Open(owner);
    Clipboard_SetText(u"FELT");
    Clipboard_Close();
    // Pasting comes before cutting, since a cut puts its own text on the clipboard in place of
    // FELT. The typed capitals tell the two spellings apart: "SA" was typed, "Sa" belongs to the
    // proposal.
    const std::tuple<const char*, std::function<void()>, const char*> cases[] = {
        {"pasted", [this] { Window_SendMessage(edit, WM_PASTE); }, "SAFELT"},
        {"cut", [this] { Window_SendMessage(edit, WM_CUT); }, "SA"},
        {"deleted", [this] { Press(edit, VK_DELETE); }, "SA"},
        {"marked as a whole, and typed over",
         [this] {
             // Typing over the marked text starts afresh, so the letters to bring back are now
             // "Sacra" and no longer "SA".
             Edit_SelectAll(edit);
             Type(edit, u"Sacra");
             Press(edit, VK_DELETE);
         },
         "Sacra"},
        {"marked to the beginning, and deleted",
         [this] {
             // The typed letters are deleted here as well, so nothing may be brought back.
             Drive_Play("key Shift+Home\nkey Del");
             Drive_Finish();
         },
         ""},
        {"an arrow, and all that was proposed deleted",
         [this] {
             // End keeps the ten letters of Sacramento. Eight Backspaces leave two, and those
             // return as typed.
             Press(edit, VK_END);
             Type(edit, u"<<<<<<<<");
         },
         "SA"},
        {"taken",
         [this] {
             // End followed by a new letter accepts the word, so the spelling of the list stays.
             Press(edit, VK_END);
             Type(edit, u"X");
         },
         "SacramentoX"}};
    for (const auto& [how, change, left] : cases) {
        Window_SetText(edit, {});
        Type(edit, u"SA");
        ASSERT_EQ(Shown(), "Sa|cramento");
        change();
        EXPECT_EQ(ToUtf8(Window_GetText(edit)), left) << how;
        EXPECT_FALSE(Button()) << how;
    }
}

// Berg is a surname in the file, so Bergström is not proposed at "Berg", though it is at "Ber" and
// again at "Bergs". Novák counts as whole too, although the file has it just as Nováková. For a
// title, one more space is enough to go past the whole "Census 1850".
TEST_F(CompletionTest, NothingLongerIsProposedForAWholeSurnameOrTitle) {
    Ind_SetName(*file, Rec_NewInd(*file, SexFemale), IND_NAME, Name_SetText(u"Ida Berg"));
    Cite_NewSourceWithFields(*file, {.title = u"Census 1850"});
    Ind_SetName(*file, Rec_NewInd(*file, SexFemale), IND_NAME, Name_SetText(u"Jana Nováková"));
    for (const char16_t* surname : {u"Bergström", u"Nováková"})
        FastField_GetList(*file, IND_NAME)->Add(surname);
    FastField_GetList(*file, SRC_TITLE)->Add(u"Census 1850 Ohio");
    const std::tuple<FIELDCODE, const char16_t*, const char*> cases[] = {
        {IND_NAME, u"Eva Ber", "Eva Ber|gström"},    {IND_NAME, u"Eva Berg", "Eva Berg|"},
        {IND_NAME, u"Eva Bergs", "Eva Bergs|tröm"},  {IND_NAME, u"Jan Novák", "Jan Novák|"},
        {SRC_TITLE, u"Census 1850", "Census 1850|"}, {SRC_TITLE, u"Census 1850 ", "Census 1850 |Ohio"}};
    for (const auto& [field, typed, shown] : cases) {
        // Switched on here so that no case depends on whether its field completes by default.
        FastField_SetOn(*file, field, true);
        FastField_Attach(file.get(), edit, field);
        Window_SetText(edit, {});
        Type(edit, typed);
        EXPECT_EQ(Shown(), shown);
    }
}

TEST_F(CompletionTest, TheUserChoosesWhichFieldsComplete) {
    const FIELDCODE fields[] = {IND_STREET_1, IND_DEATH_CAUSE, IND_LINE_2, IND_LINE_4,
                                IND_NAME,     ATTCH_CATEGORY,  SRC_TITLE};
    // One digit for each entry of fields, in the same order: "0000100" means that IND_NAME alone
    // completes.
    const auto on = [&] {
        std::string all;
        for (const FIELDCODE field : fields) all += FastField_IsOn(*file, field) ? '1' : '0';
        return all;
    };
    const auto run = [&](const char* steps) {
        // The clicks are handed over before the dialog opens, as the call comes back with its
        // result once OK or Cancel has closed it.
        Drive_Play(steps);
        const bool changed = FastField_RunPrefsDialog(owner, *file);
        Drive_Finish();
        return changed;
    };
    // The first two ids set or clear every box at once, and the third is the box for IND_NAME.
    // Clicking a box flips it, so the same click turns names on after none and off after all.
    constexpr int all = 201, none = 202, names = 117;
    const auto click = [](int id) { return "click #" + std::to_string(id) + "\n"; };
    EXPECT_TRUE(run((click(none) + click(names) + "click OK").c_str()));
    EXPECT_EQ(on(), "0000100");
    EXPECT_FALSE(run((click(all) + "click Cancel").c_str()));
    EXPECT_EQ(on(), "0000100");
    EXPECT_TRUE(run((click(all) + click(names) + "click OK").c_str()));
    EXPECT_EQ(on(), "1111011");
    int place = 0;
    // The boxes stand in the order of fields, and place walks along with them: 101 must give
    // "1000000" and 119 "0000001". A new field needs its box at the same position and a longer
    // string here.
    for (const int box : {101, 103, 104, 106, 117, 118, 119}) {
        run((click(none) + click(box) + "click OK").c_str());
        std::string alone = "0000000";
        alone[static_cast<std::size_t>(place++)] = '1';
        EXPECT_EQ(on(), alone) << box;
    }
}

TEST_F(CompletionTest, NamesCompleteTheirSurnames) {
    FastField_Attach(file.get(), edit, IND_NAME);
    for (const char16_t* surname : {u"Smith Jones", u"Smithson", u"Hill"})
        FastField_GetList(*file, IND_NAME)->Add(surname);
    // A surname is looked for after a given name, so "Hi" alone gets no Hill, and neither does
    // "Anna " before a letter follows. A surname of two words goes on past its space, as in "Smith
    // Jones".
    const std::pair<const char16_t*, const char*> cases[] = {{u"Hi", "Hi|"},
                                                             {u"Anna ", "Anna |"},
                                                             {u"Anna hi", "Anna Hi|ll"},
                                                             {u"Anna Smiths", "Anna Smiths|on"},
                                                             {u"Anna Smith ", "Anna Smith |Jones"}};
    for (const auto& [typed, shown] : cases) {
        Window_SetText(edit, {});
        Type(edit, typed);
        EXPECT_EQ(Shown(), shown);
    }
}

TEST_F(CompletionTest, LearnsWhatWasTypedWhenTheFieldIsLeft) {
    const Window other = Make("EDIT", 0, {}, 8);
    // Enters the text by keyboard or by program, leaves the field, and tells whether the list now
    // holds it.
    const auto leave_with = [&](std::u16string_view text, bool types) {
        Focus_Set(edit);
        Window_SetText(edit, {});
        types ? Type(edit, text) : Window_SetText(edit, text);
        Focus_Set(other);
        return Places().Find(text) >= 0;
    };
    EXPECT_TRUE(leave_with(u"Portland", true));
    EXPECT_FALSE(leave_with(u"Denver", false)) << "the program wrote that";
    FastField_SetOn(*file, IND_LINE_2, false);
    // The field is attached again after the switch has changed. Boston is still in the list, so
    // "bo" would otherwise be completed.
    FastField_Attach(file.get(), edit, IND_LINE_2);
    Focus_Set(edit);
    Window_SetText(edit, {});
    Type(edit, u"bo");
    EXPECT_EQ(Shown(), "bo|") << "completion is off";
}

}  // namespace
