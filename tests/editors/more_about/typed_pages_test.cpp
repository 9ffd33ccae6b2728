// Each field of the family page and of More About is typed into, emptied and ticked: what that changes in the
// whole family file. Undo and Redo follow.

#include "editors/more_about/more_about_test.h"
#include "model/file_changes.h"
#include "platform/ui/controls/controls.h"
#include "support/kept_text.h"

namespace {

struct TypedPagesTest : MoreAboutTest {
    TypedPagesTest() {
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned style) {
            told += "  \"" + ToUtf8(text.substr(0, text.find(u'\n'))) + "\"\n";
            return style & MB_YESNO ? IDYES : IDOK;
        });
        // A dialog about the text is told by its title, and given up.
        Timer_Set(app.main_window, 1, 1, [this](Window window, int) {
            const Window dialog = Window_LastActivePopup(window);
            if (dialog == window) return;
            told += "  [" + ToUtf8(Window_GetText(dialog)) + "]";
            for (const Window text : Window_Children(dialog))
                if (Window_ClassName(text) == "STATIC" && Window_IsVisible(text))
                    told += " " + ToUtf8(Window_GetText(text));
            told += "\n";
            Window_SendCommand(dialog, IDCANCEL, BN_CLICKED, Dialog_Item(dialog, IDCANCEL));
        });
        const RecordNo marriage = Rec_NewMrg(*app.file);
        Rec_AddMarriage(*app.file, john, marriage, true);
        Rec_AddMarriage(*app.file, mary, marriage, false);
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
        for (FIELDCODE code = IND_STREET_1; code <= IND_PHONE; ++code)
            Ind_SetFactLine(*app.file, john, code, u"Text " + ToUtf16(std::to_string(code)));
        for (const FIELDCODE code : {IND_DEATH_CAUSE, IND_MEDICAL})
            Ind_SetFactLine(*app.file, john, code, u"Flu");
        Ind_SetTitle(*app.file, john, u"Dr.");
        Ind_SetRefNum(*app.file, john, u"17");
    }

    void Try(const std::string& what, const std::string& steps) {
        Undo_BeginAction(*app.file, 0);
        const std::string before = Everything(*app.file);
        told.clear();
        Play(steps);
        Window_SendMessage(app.view, VIEW_COMMIT);
        const std::string after = Everything(*app.file);
        all += what + "\n" + told + WhatChanged(before, after);
        if (after == before) return;
        for (int i = 0; i < 3 && Undo_GetMenuItem(app.file.get()).enabled; ++i) {
            Command(CommandUndo);
            EXPECT_EQ(WhatChanged(i % 2 ? after : before, Everything(*app.file)), "") << what;
        }
    }

    std::string all, told;
};

TEST_F(TypedPagesTest, StoreThis) {
    for (const auto& [name, kind] : {std::pair("family page", FamilyPage),
                                     {"address", AddressPage},
                                     {"medical", MedicalPage},
                                     {"lineage", LineagePage}}) {
        Show(kind);
        std::vector<std::pair<int, std::string>> fields;
        std::vector<Window> windows = Window_Children(app.view);
        for (std::size_t i = 0; i < windows.size(); ++i) {
            const std::vector<Window> inside = Window_Children(windows[i]);
            windows.insert(windows.end(), inside.begin(), inside.end());
            if (Window_IsVisible(windows[i]) && Window_IsEnabled(windows[i]) && Window_Id(windows[i]))
                fields.emplace_back(Window_Id(windows[i]), Window_ClassName(windows[i]));
        }
        for (const auto& [id, type] : fields) {
            const std::string field = std::string(name) + " #" + std::to_string(id);
            const std::string click = "click #" + std::to_string(id);
            if (type.starts_with("VKWClassEdit") || type == "EDIT") {
                const bool is_name = kind == FamilyPage && IsNameField(id);
                const bool is_sex = kind == FamilyPage && IsChildControl(id) && InFirstRow(id) == ChildSex;
                for (const std::string& typed : {is_name  ? std::string("type Pat Hill")
                                                 : is_sex ? "type F"
                                                          : "type 1890",
                                                 std::string("key Del")})
                    Try(field + ", " + typed, click + "\nkey Ctrl+A\n" + typed + "\nkey Tab");
            } else if (type == "COMBOBOX") {
                for (const char* key : {"key Down", "key Up"})
                    Try(field + ", " + key, click + "\nkey Esc\n" + key + "\nkey Tab");
            } else if (type == "BUTTON") {
                Try(field + ", clicked", click);
            }
        }
    }
    ExpectAsKept("typed_pages", all);
}

}  // namespace
