#pragma once
// A main window that shows charts of the test's family, and answers their message boxes.

#include "Tree/chart_test.h"
#include "boxes/boxes_startup.h"
#include "charts/chart_view.h"
#include "charts/charts_startup.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style.h"
#include "viewkit/box_view.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/viewkit_startup.h"

struct ChartViewTest : ChartTest {
    ChartViewTest() {
        Viewkit_Startup();
        Boxes_Startup();
        Charts_Startup();
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            messages.push_back(text);
            return answer;
        });
    }
    void TearDown() override {
        Close();
        MsgBox_SetAnswer(nullptr);
        WaitBox_SetWindow({});
        WaitBox_ResetTimes();
        ChartTest::TearDown();
    }

    // The workspace has the file for as long as a view is shown.
    ChartView& Show(int type, RecordNo root, BookPages* index = nullptr) {
        Close();
        messages.clear();
        main.owner.file = std::move(file);
        Main_SetCurrent(main.owner, root, 0);
        view = ViewKind_Register(type, main.owner, false);
        view->book_pages = index;
        ViewKind_Create(*view);
        return static_cast<ChartView&>(*view);
    }
    void Close() {
        if (!main.owner.file) return;
        Window_Destroy(view->window);
        file = std::move(main.owner.file);
    }
    void Set(int type, StyleKey key, std::uint32_t value) {
        Close();
        Style_SetValue(*file, Style_GetPermanent(*file, View_StyleIndexOfType(type)), key, value);
    }
    void Click(ViewPoint point) {
        Window_SendMessage(view->window, VIEW_CLICK, WM_LBUTTONDOWN, AsParam(&point));
    }
    RecordNo Selected() {
        return static_cast<RecordNo>(Window_SendMessage(view->window, VIEW_GET_INDIVIDUAL));
    }

    RecordNo WithAncestors(int generations, Sex sex = SexMale) {
        const RecordNo person = Person(sex);
        Ind_SetName(*file, person, IND_NAME, Name_SetText(u"Anna Maria Smith"));
        if (generations > 1)
            Family(WithAncestors(generations - 1), WithAncestors(generations - 1, SexFemale), {person});
        return person;
    }

    std::unique_ptr<ViewState> view;
    MainWindow main;
    std::vector<std::u16string> messages;
    int answer = IDOK;
};
