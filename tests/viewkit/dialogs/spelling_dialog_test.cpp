/*
 * Runs the spelling dialog by script, on an edit control and on a plain string, and compares the
 * corrected text and the result. Check plays the steps, runs the dialog over the control and
 * finishes the script before a test reads the text.
 */
#include "viewkit/dialogs/spelling_dialog.h"

#include "driver/drive.h"
#include "platform/ui/spelling_fixture.h"

namespace {

class SpellingDialog : public Spelling {
  protected:
    SpellResult Check(Window edit, std::string_view steps) {
        Drive_Play(steps);
        const SpellResult result = SpellEng_CheckCtrlDlgTmplt(owner, edit, "VKWSpellCheck");
        Drive_Finish();
        return result;
    }
};

TEST_F(SpellingDialog, ChangesIgnoresAndAdds) {
    const Window edit = Make("EDIT", ES_MULTILINE, u"Anna wsa\r\nbrn in Odense; Anna baptsed in Odense");
    EXPECT_EQ(Check(edit, R"(
        expect #1012 = Anna
        click Ignore
        expect #1010 = was
        key Alt+C
        expect #1012 = brn
        double #1009 at 20,8
        click Add
        expect #1012 = baptsed
        click #1010
        key Ctrl+A
        type christened
        click Change)"),
              SpellFinished);
    EXPECT_EQ(Window_GetText(edit), u"Anna was\r\nborn in Odense; Anna christened in Odense");
    EXPECT_TRUE(Edit_IsModified(edit));

    // Odense was added and outlives the restart; Anna was merely ignored, so it is doubtful again.
    SpellEng_Initialize();  // as at the next start
    EXPECT_EQ(Doubtful(u"Odense Anna"), "Anna");
}

TEST_F(SpellingDialog, AFullTextDoesNotGrow) {
    const Window edit = Make("EDIT", 0, u"wsa brn");
    // The text fills the limit of 7: "was" fits in place of "wsa", but "born" needs an eighth
    // character. The block below allows 8 and finishes.
    Edit_SetLimit(edit, 7);
    EXPECT_EQ(Check(edit, "click Change\nclick Change\nexpect \"no room\"\nanswer OK\nkey Esc"),
              SpellCancelled);
    EXPECT_EQ(Window_GetText(edit), u"was brn");
    EXPECT_TRUE(Edit_GetSel(edit).empty());

    std::u16string text = u"wsa brn";
    Drive_Play("click Change\nclick Change");
    EXPECT_EQ(SpellEng_CheckBlockDlgTmplt(owner, text, 8, "VKWSpellCheck"), SpellFinished);
    Drive_Finish();
    EXPECT_EQ(text, u"was born");
}

}  // namespace
