// What screen readers are told.

#include "platform/ui/controls/spoken_names.h"

#include <gtest/gtest.h>

#include <QAccessible>

#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/widget.h"

namespace {

// Reads a form from a text in place of a file, creates it and asks Qt's accessibility interface
// for the role and name of its controls. Names come from a control's own text without "&", from
// the text, check box or frame before it, from "called", or from its tip.
TEST(SpokenNames, EachControlSaysWhatItIs) {
    Dialog_ReadTemplate("SpokenNames", R"(dialog 200 x 200 "Search"
text   1 0   0 50 10 "&Name:"
edit   2 0  10 50 10
radio  3 0  20 50 10 "&Male"
radio  4 0  30 50 10 "&Female"
check  5 0  40 50 10 "Born in:"
edit   6 0  50 50 10
edit   7 0  60 50 10 called "Country"
box    8 0  70 50 40 "Sort by"
choice 9 0  80 50 10
text  10 0  90 50 10 ""
list  11 0 100 50 10
button 12 0 110 50 10 "&OK"
edit  13 0 120 50 10
text  14 0 130 50 10 "Photo:"
button 15 0 140 50 10 ""
text  16 0 150 50 10 "Place:"
edit  17 0 160 50 10
)");
    // The tips are set while the dialog is being initialized, when its items already exist; all
    // messages then go on to the default handler.
    const auto set_tips = [](Window form, unsigned message, WParam wParam, LParam lParam) -> LResult {
        if (message == WM_INITDIALOG)
            for (const int id : {13, 15, 17})
                Tooltip_Set(Dialog_Item(form, id), [](Window) { return u"A year"; });
        return VkwDlg_DefWndProc(form, message, wParam, lParam);
    };
    const Window dialog = VkwDlg_Create("SpokenNames", nullptr, set_tips);
    // Item 10 is empty in the template and gets its text only now. The list after it must be
    // called by the new text, so a name fixed at creation would fail here.
    Window_SetText(Dialog_Item(dialog, 10), u"Found so far:");
    const struct {
        int id;
        QAccessible::Role role;
        const char* name;
    } cases[] = {{2, QAccessible::EditableText, "Name:"},
                 {3, QAccessible::RadioButton, "Male"},
                 {5, QAccessible::CheckBox, "Born in:"},
                 {6, QAccessible::EditableText, "Born in:"},
                 {7, QAccessible::EditableText, "Country"},
                 {9, QAccessible::ComboBox, "Sort by"},
                 {11, QAccessible::List, "Found so far:"},
                 {12, QAccessible::Button, "OK"},
                 {13, QAccessible::EditableText, "A year"},
                 {15, QAccessible::Button, "A year"},  // a picture's tip says more than what stands before it
                 {17, QAccessible::EditableText, "Place:"}};
    // Field 13 follows the OK button, which doesn't label it, so its tip serves as its name. Field
    // 17 has a tip as well, but there the text "Place:" before it wins.
    for (const auto& row : cases) {
        QAccessibleInterface* said =
            QAccessible::queryAccessibleInterface(Widget_As<QWidget>(Dialog_Item(dialog, row.id)));
        ASSERT_TRUE(said) << row.id;
        EXPECT_EQ(said->role(), row.role) << row.id;
        EXPECT_EQ(said->text(QAccessible::Name).toStdString(), row.name) << row.id;
    }
    // Radio buttons of one set leave those of another alone.
    Window_SendMessage(Dialog_Item(dialog, 4), BM_CLICK);
    // Buttons 3 and 4 belong to one set: this click must also take away the mark that 4 has just
    // received.
    Window_SendMessage(Dialog_Item(dialog, 3), BM_CLICK);
    EXPECT_TRUE(Button_GetCheck(Dialog_Item(dialog, 3)) && !Button_GetCheck(Dialog_Item(dialog, 4)));
    Window_Destroy(dialog);
}

}  // namespace
