/*
 * Runs the family page inside a real main window, over the file that ModelTest supplies, and
 * drives it with scripted input. The constructor moves that file into the AppState, points the
 * global workspace at it for the window procedure, and opens the page. Play and Command run their
 * input to its end and then compare the page's fields with the stored text, so that steps also
 * test the display. TearDown hands the file back to the base class once the window is gone.
 */
#pragma once
// The family page on a new file, in a window of its own.

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "editors/editor_services.h"
#include "editors/family/family_page.h"
#include "editors/family/family_page_state.h"
#include "model/fields/field_text.h"
#include "model/kin/family_ops.h"
#include "model/model_test.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "storage/styles/view_type.h"
#include "support/described_menus.h"
#include "viewkit/command_ids.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"
#include "viewkit/viewkit_startup.h"

inline AppState* workspace = nullptr;
inline std::vector<int> sent_commands;  // by the page, and by tests

// As much of a main window as the page needs.
inline LResult MainProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The message number comes from a call, so it is tested ahead of the switch; the message still
    // goes on to the default procedure.
    if (message == HelpMessage()) workspace->help_mode = false;
    switch (message) {
        case MAIN_GET_VIEW_AREA: *FromParam<Rect>(lParam) = Window_ClientRect(window); return 0;
        case WM_SETFOCUS: Focus_Set(workspace->view); return 0;
        case WM_COMMAND:
            sent_commands.push_back(LoWord(wParam));
            // A view that does not take the command itself must first commit what is being typed.
            // If it cannot, the command goes no further, though it is already in sent_commands.
            if (!Window_SendMessage(workspace->view, VIEW_TAKES_COMMAND, wParam) &&
                !Window_SendMessage(workspace->view, VIEW_COMMIT))
                return 0;
            return Window_SendMessage(workspace->view, message, wParam, lParam);
    }
    return Window_DefProc(window, message, wParam, lParam);
}

class FamilyPageTest : public ModelTest {
  protected:
    FamilyPageTest() {
        Viewkit_Startup();
        FamPage_Startup();
        RegisterClass({.name = "PageMain", .background = BACKGROUND_FACE, .procedure = MainProc});
        app.file = std::move(file);
        // Set before the window is created, because MainProc reaches the view through it as soon
        // as messages arrive.
        workspace = &app;
        app.main_window = Window_CreateEx(0, "PageMain", u"Main", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0,
                                          1100, 700, nullptr, 0);
        Open();
    }
    void TearDown() override {
        MsgBox_SetAnswer({});
        Editor_Services() = {};
        View_Services().add_to_history = {};
        // MainProc may still be called while the window is destroyed, so workspace is cleared only
        // afterwards.
        Window_Destroy(app.main_window);
        workspace = nullptr;
        file = std::move(app.file);
        ModelTest::TearDown();
    }

    void Open() {
        page = ViewKind_GetMaker(FamilyPage)->page(FamilyPage, app);
        app.view = page.window;
        Focus_Set(page.window);
    }
    // To another view and back.
    void Reopen() {
        Window_SendMessage(page.window, VIEW_MAKE_CURRENT);
        // The exchange empties app.view before the window goes, so nothing is forwarded to a view
        // that is being destroyed.
        Window_Destroy(std::exchange(app.view, nullptr));
        Open();
        Play("");
    }
    // MainProc has no case for a change of size, so the page is laid out by hand.
    void Resize(int height) {
        Window_Resize(app.main_window, 1100, height);
        FamPage_Layout(State());
    }

    void Play(std::string_view steps) {
        Drive_Play(steps);
        Drive_Finish();
        // A test may have closed the file or gone to another view, and then there is nothing to
        // compare.
        if (app.file && Dialog_Item(app.view, HusbandName)) ExpectShown();
    }
    // Whatever was done, the family page shows what is stored, but for what is being typed.
    void ExpectShown() {
        for (const PageControl& control : FamPage_Controls())
            if (const Window field = Dialog_Item(page.window, control.id);
                control.kind == PageControlKind::Edit && field && !Edit_IsModified(field)) {
                EXPECT_EQ(ToUtf8(Window_GetText(field)), ToUtf8(FamPage_StoredText(State(), control)))
                    << control.id;
            }
    }
    void Command(int command) {
        Window_SendMessage(app.main_window, WM_COMMAND, command);
        Play("");
    }
    // Whatever stands in that window has its own place in it.
    static void ExpectApart(Window parent) {
        const Rect inside = Window_Rect(parent);
        std::vector<Window> shown = Window_Children(parent);
        std::erase_if(shown, [](Window control) { return !Window_IsVisible(control); });
        for (const Window control : shown) {
            const Rect place = Window_Rect(control);
            // The intersection equals the control's own place only if no part of it sticks out.
            EXPECT_EQ(Rect_Intersect(place, inside), place) << inside.width() << " #" << Window_Id(control);
            // Comparing the handles takes each pair once and no control with itself. Both places
            // are shrunk a little, so that neighbours may touch.
            for (const Window other : shown)
                if (control < other) {
                    EXPECT_TRUE(Rect_Intersect(place.grown(-2, -2), Window_Rect(other).grown(-2, -2)).empty())
                        << inside.width() << " #" << Window_Id(control) << " #" << Window_Id(other);
                }
        }
    }
    std::string DescribeMenus() { return menus.Describe(page.window); }
    std::string Shown(int control) { return ToUtf8(Window_GetText(Dialog_Item(page.window, control))); }
    std::string Field(RecordRef record, FIELDCODE code) {
        return ToUtf8(Rec_GetFieldText(*app.file, record, code));
    }
    // Looked up anew at each call, since Reopen replaces the window.
    FamPage& State() { return *FamPage_Of(page.window); }

    AppState app;
    ViewPage page;
    DescribedMenus menus;
};
