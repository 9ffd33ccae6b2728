/*
 * Edits one to-do item in a dialog and stores it in the file's journal. NsDlg_EditTodo checks for
 * room, runs the dialog and returns the slot that OnClick got from NsJournal_Store, or 0 if it
 * never came to that. An index of 0 marks a new item throughout.
 */
#include "namesearch/view/todo_dialog.h"

#include "model/fields/field_questions_dialog.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "texts/namesearch.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

enum Controls { TextField = 1001, CategoryBox, DateField, PriorityField };

class TodoDialog : public DialogObject {
  public:
    TodoDialog(FamilyFile& file, const TodoItem& item, bool makes_journal)
        : file_(file), item_(item), makes_journal_(makes_journal) {}
    int stored() const { return stored_; }

  private:
    void OnOpen() override {
        constexpr int date_length = 50, edit_topic = 19670000;
        Window_SetText(window(), String_Load(item_.index ? Text::EditTitle : Text::NewTitle));
        if (item_.index) SetHelpTopic(edit_topic);
        Edit_SetLimit(Item(TextField), ToDoTextLength);
        Edit_SetLimit(Item(DateField), date_length);
        Dialog_SendItem(window(), CategoryBox, CB_LIMITTEXT, ToDoCategoryLength);
        for (const std::u16string& category : JournalReader(file_).Categories())
            Combo_Add(Item(CategoryBox), category);
        SetText(TextField, item_.text);
        SetText(CategoryBox, item_.category);
        SetText(DateField, DateToString(&file_, item_.date));
        // An item without a priority yet has 0, which is out of range, so the field starts at 1 at
        // least.
        SpinEdit_SetLong(Item(PriorityField), std::max(item_.priority, 1), 1, 1, ToDoMostStars, 1);
        Focus(TextField);
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) return End(0);
        if (id != IDOK) return;
        // The dialog closes as with OK, but stored_ stays 0 and an existing item keeps its old
        // text.
        if (String_Trim(Text(TextField)).empty()) return End(1);  // without a text it is no item
        DialogQuestions questions(file_, window());
        std::u16string typed = Text(DateField);
        const std::optional<DateValue> date =
            FldValue_ResolveDateError(file_, TODO_DATE_0, typed, &questions);
        // The field shows the date as it was understood, or the text as it stands after the
        // questions, before a refusal leads the user back to it.
        SetText(DateField, date ? DateToString(&file_, *date) : typed);
        if (!date) return Focus(DateField);
        // Text that is no number becomes 0 and so fails the same range check.
        const int priority = static_cast<int>(FldValue_ParseUnsigned(Text(PriorityField)).value_or(0));
        if (priority < 1 || priority > ToDoMostStars) {
            FldValue_NumberMessage(window(), Text::PriorityRange, 1, ToDoMostStars);
            return Focus(PriorityField);
        }
        // Done only after all the checks have passed, so a cancelled or refused entry creates no
        // journal, and before storing, so the new item joins the defaults.
        if (makes_journal_) Journal(file_).MakeDefaults();
        stored_ = NsJournal_Store(
            file_, {item_.index, Text(TextField), String_Trim(Text(CategoryBox)), *date, priority});
        End(1);
    }

    FamilyFile& file_;
    const TodoItem item_;
    const bool makes_journal_;
    int stored_ = 0;
};

}  // namespace

int NsDlg_EditTodo(Window owner, FamilyFile& file, const TodoItem& item, bool makes_journal) {
    // Only a new item needs room; an existing one goes back under its own index.
    if (!item.index && !JournalReader(file).CanAdd()) {
        MsgBox_Warning(owner, Text::JournalIsFull);
        return 0;
    }
    TodoDialog dialog(file, item, makes_journal);
    dialog.Run("VKWDLGRJTODOEDIT", owner);
    return dialog.stored();
}
