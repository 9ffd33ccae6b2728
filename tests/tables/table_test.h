/*
 * Keeps one family file that changes hands: Lend gives it to the main window before a view is
 * made, and Close destroys the view and takes it back. db() finds it in either place, so records
 * can be changed before and while a view is shown. Message boxes are answered with OK, and their
 * texts are gathered in messages.
 */
#pragma once
// A family that tests put together person by person, and a main window that shows views of it.

#include "boxes/boxes_startup.h"
#include "model/facts/facts.h"
#include "model/model_test.h"
#include "model/people/marriage.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style.h"
#include "tables/tables_startup.h"
#include "viewkit/box_view.h"
#include "viewkit/viewkit_startup.h"

struct TableTest : ModelTest {
    TableTest() {
        Viewkit_Startup();
        Boxes_Startup();
        Tables_Startup();
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            messages.push_back(ToUtf8(text));
            return IDOK;
        });
    }
    void TearDown() override {
        Close();
        // The answer captures this fixture, so it must not outlive it.
        MsgBox_SetAnswer(nullptr);
        ModelTest::TearDown();
    }

    DateValue Date(std::u16string_view text) const { return DateFromString(&db(), text).date; }
    RecordNo Person(std::u16string_view name, Sex sex = SexMale, std::u16string_view born = {}) {
        const RecordNo n = Rec_NewInd(db(), sex);
        Ind_SetName(db(), n, IND_NAME, Name_SetText(name));
        if (!born.empty()) Ind_SetFactDate(db(), n, IND_DATE_0, Date(born));
        return n;
    }
    // A husband or wife of 0 stands for an unknown partner and is left out of the marriage.
    RecordNo Couple(RecordNo husband, RecordNo wife, const std::vector<RecordNo>& children = {}) {
        const RecordNo marriage = Rec_NewMrg(db());
        if (husband) Rec_AddMarriage(db(), husband, marriage, true);
        if (wife) Rec_AddMarriage(db(), wife, marriage, false);
        for (const RecordNo child : children) Rec_AddChild(db(), child, {marriage});
        return marriage;
    }

    // The workspace has the file for as long as a view is shown.
    FamilyFile& db() const { return file ? *file : *main.owner.file; }
    RecordNo StyleOf(int index) const { return Style_GetPermanent(db(), index); }
    void Set(int index, StyleKey key, std::uint32_t value) {
        Style_SetValue(db(), StyleOf(index), key, value);
    }
    void Lend() {
        // Without this a second Lend would move an empty pointer over the file that the window
        // holds.
        Close();
        main.owner.file = std::move(file);
    }
    void Close() {
        // The window goes before the state that its messages use. Calling Close twice is harmless,
        // since each step checks first.
        if (view) Window_Destroy(view->window);
        view.reset();
        if (main.owner.file) file = std::move(main.owner.file);
    }

    std::unique_ptr<ViewState> view;
    MainWindow main;
    std::vector<std::string> messages;
};
