// Somebody goes through each page with Tab: where that leads, and what the status bar and the tips say there.
// Whatever calls him away meanwhile, he comes back to the same place.

#include "driver/drive.h"
#include "platform/ui/controls/tooltip.h"
#include "shell/whole_program.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_items.h"

namespace {

// Plays the user's steps and puts into words where he is afterwards. Place gives the focused
// window and its selection, Told what the status bar and the tip say; the tests compare these
// texts with each other or with kept ones.
class WalkedPages : public WholeProgram {
  protected:
    void Play(const std::string& steps) {
        Drive_Play(steps);
        Drive_Finish();
    }
    // Start and end are equal when there is only a caret: "Boston" typed into an empty field and
    // Left pressed twice gives 4-4.
    static std::string Place() {
        const TextRange selected = Edit_GetSel(Focus_Get());
        return "#" + std::to_string(Window_Id(Focus_Get())) + " " + std::to_string(selected.start) + "-" +
               std::to_string(selected.end);
    }
    std::string Told() const {
        std::string all;
        for (int pane = 0; pane < 3; ++pane)
            if (const std::string text = ToUtf8(StatusBar_GetText(main.app.status_bar, pane)); !text.empty())
                all += " | " + text;
        const std::string tip = ToUtf8(Tooltip_GetText(Focus_Get()));
        return all + (tip.empty() ? "" : " [" + tip + "]");
    }
};

TEST_F(WalkedPages, LeadAndTellAsBefore) {
    std::string all;
    for (const int kind : {FamilyPage, FactsPage, AddressPage, MedicalPage, LineagePage, NotesPage,
                           MarriageFactsPage, MarriageNotesPage, BooksView}) {
        Main_ShowView(main, kind);
        Run();
        // Without this, a page that didn't come up would be walked under the wrong name.
        ASSERT_EQ(main.app.view_kind, kind);
        all += ToUtf8(ViewKind_GetName(kind)) + "\n";
        std::set<Window> seen;
        // Playing nothing lets the page settle before the first look. The walk ends when Tab leads
        // to a window seen before; the limit of 60 stops it after 59 lines if that doesn't happen.
        for (Play(""); seen.insert(Focus_Get()).second && seen.size() < 60; Play("key Tab"))
            all += "  #" + std::to_string(Window_Id(Focus_Get())) + Told() + "\n";
    }
    ExpectAsKept("walked_pages", all);
}

TEST_F(WalkedPages, StayWhereTheUserWas) {
    const struct {
        int kind;
        const char* steps;
    } places[] = {
        {FamilyPage, "click #114\ntype Boston\nkey Left 2"},
        {FamilyPage, "click #180\ntype Ann\nkey Tab\nkey Shift+Tab\nkey End"},
        {FactsPage, "click #1003\ntype Boston\nkey Left 2"},
        {AddressPage, "key Tab 2\ntype Boston\nkey Left 2"},
        {MedicalPage, "key Tab\ntype 12\nkey Left"},
        {LineagePage, "key Tab\ntype Boston\nkey Left 2"},
        {NotesPage, "type Boston\nkey Shift+Left 2"},
        {MarriageNotesPage, "type Boston\nkey Left 2"},
        {BooksView, "key Down 2"},
    };
    for (const auto& each : places) {
        Main_ShowView(main, each.kind);
        Run();
        Play(each.steps);
        // Noted once for the three interruptions. They follow one another without the steps being
        // repeated, so each starts from where the last one left him.
        const std::string place = Place() + Told();
        for (const char* call : {"program away\nprogram back", "menu View > Index of Individuals\nkey Esc",
                                 "key F10\nkey Down\nkey Esc 2"}) {
            Play(call);
            EXPECT_EQ(Place() + Told(), place)
                << ToUtf8(ViewKind_GetName(each.kind)) << ": " << each.steps << "\n"
                << call;
        }
    }
}

TEST_F(WalkedPages, KeepWhatIsSelectedWhileTheUserIsInAnotherProgram) {
    // Tab and Shift+Tab lead back into the field, and 1851 takes the place of 1849 only if that is
    // still selected after the return. Otherwise both years would stand in the field.
    Play("click #112\ntype 1849\nkey Tab\nkey Shift+Tab\nprogram away\nprogram back\ntype 1851");
    EXPECT_EQ(Window_GetText(Focus_Get()), u"1851");
}

// The Edit menu tells what would be taken back, and then what would come again.
TEST_F(WalkedPages, OfferToUndoAndRedoByName) {
    const auto offered = [&] {
        const Menu edit = GetSubMenu(GetMenu(main.app.main_window), 1);
        // The name is read only after this message, since that is when the program brings the menu
        // up to date.
        Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(edit), 1);
        return ToUtf8(GetMenuString(edit, CommandUndo, MF_BYCOMMAND)) + "; ";
    };
    std::string all;
    for (const int kind : {FamilyPage, FactsPage, AddressPage, MedicalPage, LineagePage, NotesPage}) {
        Main_ShowView(main, kind);
        Run();
        // On two pages a field is clicked first; on the others the text goes to wherever the focus
        // is when the page comes up.
        Play(kind == FamilyPage  ? "click #114\ntype Boston"
             : kind == FactsPage ? "click #1003\ntype Boston"
                                 : "type 12");
        all += ToUtf8(ViewKind_GetName(kind)) + ": " + offered();
        // The same command is sent twice: the first time it takes the typing back, the second time
        // it brings it again. With the look before, that makes three names for a page.
        for (int times = 0; times < 2; ++times) {
            Main_SendCommand(main, CommandUndo);
            Run();
            all += offered();
        }
        all += "\n";
    }
    ExpectAsKept("undo_by_name", all);
}

}  // namespace
