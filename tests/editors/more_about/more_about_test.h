#pragma once
// The pages of More About in a window, for John Smith and Mary Jones.

#include "editors/family/family_page_test.h"
#include "editors/more_about/more_about.h"

struct MoreAboutTest : FamilyPageTest {
    MoreAboutTest() {
        MoreAbout_Startup();
        for (const RecordNo n : {john, mary})
            Ind_SetName(*app.file, n, IND_NAME, Name_SetText(n == john ? u"John Smith" : u"Mary Jones"));
    }
    void Show(int kind) {
        Window_Destroy(std::exchange(app.view, nullptr));
        app.individual = john;
        page = ViewKind_GetMaker(kind)->page(kind, app);
        app.view = page.window;
        Focus_Set(page.window);
        Play("");
    }
    void TurnTo(RecordNo person) {
        app.individual = person;
        Window_SendMessage(app.view, VIEW_CURRENT_CHANGED);
        Play("");
    }
    // While a dialog is open that the command brings up, the steps are played there.
    void Run(int command, const std::string& steps) {
        Drive_Play(steps);
        Command(command);
    }
    std::string Focused() { return ToUtf8(Window_GetText(Focus_Get())); }

    const RecordNo john = Rec_NewInd(*app.file, SexMale), mary = Rec_NewInd(*app.file, SexFemale);
};
