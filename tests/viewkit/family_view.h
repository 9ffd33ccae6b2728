/*
 * Sets up a database, the model and a new file with one person for tests of a box view. The
 * constructor readies the view but makes no window. A test calls Open for that, which fills the
 * view's state first and lets it reach the file through the main window's owner.
 */
#pragma once
// The view of boxes with a family file behind it: one person, whom the first box stands for.

#include <gtest/gtest.h>

#include "model/model_startup.h"
#include "model/people/individual.h"
#include "platform/base/files/files.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "viewkit/box_view.h"
#include "viewkit/view/view_services.h"

class FamilyView : public testing::Test {
  protected:
    FamilyView() {
        Db_Startup();
        Model_Startup();
        main.owner.file = Db_Create(path);
        Ind_New(*main.owner.file);
        Undo_BeginAction(*main.owner.file, 0);
        view.Fill(20, 100, {1800, 500}, {2400, 800});
    }
    ~FamilyView() override {
        // The window goes while its file is still open, and the file is closed before it is
        // deleted.
        Window_Destroy(view.window);
        View_Services() = {};
        Db_Close(main.owner.file);
        File_Delete(path);
    }
    void Open(int type, bool paged = false) {
        View_InitState(view, type, &main.owner);
        view.paged = paged;
        View_CreateWindow(view, BoxView_WndProc);
    }
    FamilyFile& File() { return *main.owner.file; }
    std::string Panes() {
        std::string all;
        // Pane 0 is left out. Three empty panes give "|||".
        for (int pane = 1; pane < 4; ++pane)
            all += ToUtf8(StatusBar_GetText(main.owner.status_bar, pane)) + "|";
        return all;
    }

    const std::string path = File_TempFile("frame.vkw");
    BoxView view;
    MainWindow main;
};
