// The dialog in which the user chooses which fields complete what he types.

#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/undo.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/fastfields/word_lists.h"

namespace {

constexpr int SourcesBox = 119;

struct Choice {
    int check_box;
    FIELDCODE code;
};
constexpr Choice kChoices[] = {
    {101, IND_STREET_1}, {103, IND_DEATH_CAUSE}, {104, IND_LINE_2},       {106, IND_LINE_4},
    {117, IND_NAME},     {118, ATTCH_CATEGORY},  {SourcesBox, SRC_TITLE},
};
enum { AllButton = 201, NoneButton = 202 };

void Store(Window dialog, FamilyFile& file) {
    // Declared before the first change, so that it exists until all of them are made.
    const UndoAction action(file, Undo::Fastfields);
    Cache_MarkChanged(file);
    // Has to come before the loop, which writes only the codes in kChoices; afterwards it would
    // undo the ticks just stored.
    FastField_SetAllOff(file);
    for (const Choice& choice : kChoices)
        FastField_SetOn(file, choice.code, Dialog_IsChecked(dialog, choice.check_box) != 0);
}

LResult DialogProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    // Null until WM_INITDIALOG has stored the pointer that FastField_RunPrefsDialog passes in.
    auto* file = FromParam<FamilyFile>(Window_GetLong(dialog, SLOT_USER));
    if (message == WM_INITDIALOG) {
        file = FromParam<FamilyFile>(lParam);
        Window_SetLong(dialog, SLOT_USER, lParam);
        for (const Choice& choice : kChoices)
            Dialog_Check(dialog, choice.check_box, FastField_IsOn(*file, choice.code));
        const int edition = Vkw_Edition();
        // The box is only hidden: it is still filled above, follows the All and None buttons, and
        // is stored with the others on OK.
        if (edition == EditionViewer || edition == EditionSmallViewer)
            Window_Hide(Dialog_Item(dialog, SourcesBox));  // viewers have no sources to edit
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        const int id = LoWord(wParam);
        switch (id) {
            case AllButton:
            case NoneButton:
                for (const Choice& choice : kChoices) Dialog_Check(dialog, choice.check_box, id == AllButton);
                return 0;
            case ID_HELP: DlgBoxPostHelpMsg(dialog); return 0;
            // OK stores first and then closes the dialog like Cancel, but with the result 1
            // instead of 0.
            case IDOK: Store(dialog, *file); [[fallthrough]];
            case IDCANCEL: Dialog_End(dialog, id == IDOK); return 0;
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

bool FastField_RunPrefsDialog(Window owner, FamilyFile& file) {
    // OK gives true even if no box was changed. Any result other than 1 counts as no change.
    return VkwDlg_Box(Label(Name::CompletionPrefs), owner, DialogProc, AsParam(&file)) == 1;
}
