/*
 * Runs the part that the search dialogs share: a box of fields and, beside it, the one control
 * that suits the chosen field. OpenForm ties the form to values owned by the caller, ShowValue
 * fills the controls from them, and OnNotice writes each entry back and calls OnEntered. Compile
 * turns the values into a criterion. The dialog that adds people to a choice or removes them is
 * built on this and searches the whole file at once.
 */
#include "search/find/find_form_dialog.h"

#include <algorithm>

#include "model/fields/field_questions_dialog.h"
#include "model/names/record_names.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/message.h"
#include "search/find/find_state.h"
#include "search/find/record_match.h"
#include "search/stoppable.h"
#include "texts/search.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/fastfields/word_lists.h"

namespace {

constexpr int FieldBox = 1003, ForLabel = 1004, TextEdit = 1005, NameEdit = 1006, ChoiceBox = 1007,
              CategoryBox = 1009, RelativesText = 1015;

// Text, dates and numbers share one edit box. 0 means that the field needs no value.
int ControlOf(FindValue kind) {
    switch (kind) {
        case FindValue::None: return 0;
        case FindValue::Name: return NameEdit;
        case FindValue::Category: return CategoryBox;
        case FindValue::Choice: return ChoiceBox;
        case FindValue::Relatives: return RelativesText;
        default: return TextEdit;
    }
}

// Works on a copy of the file's values, so Cancel leaves the stored ones as they were.
class AddPeopleDialog : public FindForm {
  public:
    AddPeopleDialog(const FamilyFile& file, RecordNo root, bool removing)
        : file_(file), root_(root), removing_(removing), values_(Find_GetState(file).values) {}

    std::optional<FindChoice> answer;

  private:
    void OnOpen() override {
        if (removing_) Window_SetText(window(), String_Load(Text::RemoveTitle));
        OpenForm(file_, FindPage::Choice, values_, root_);
        FocusValue();
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(0);
        // Anything but OK has no criterion and ends at the next line. So does a value that can't
        // be compiled, and the dialog stays open for another try.
        const std::optional<SearchCriterion> criterion = id == IDOK ? Compile() : std::nullopt;
        if (!criterion) return;
        FindChoice found{*criterion, {}};
        // Relatives are not searched here: people stays empty, and the caller walks the family. If
        // a search is stopped, the dialog stays open without an answer.
        if (Find_ValueOf(criterion->field, FindPage::Choice) != FindValue::Relatives &&
            !WaitBox_Stoppable([&] { found.people = Crit_FindAll(file_, *criterion); }))
            return;
        answer = std::move(found);
        // Replaces the whole state, so matches of an earlier search go and only the values remain.
        Find_GetState(file_) = {.values = values_};
        End(1);
    }

    const FamilyFile& file_;
    RecordNo root_;
    bool removing_;
    FindValues values_;
};

}  // namespace

void FindForm::OpenForm(const FamilyFile& file, FindPage page, FindValues& values, RecordNo root) {
    file_ = &file;
    page_ = page;
    // Only the address is kept, so the values, like the file, have to outlive the form.
    values_ = &values;
    root_ = root;
    // The rows of the box follow this list one to one; OnNotice uses the row as an index into it.
    fields_ = Find_ListFields(file, page);
    // The last field may come from another page and be missing here. The default is in the list,
    // so the search for its row below succeeds.
    if (!std::ranges::count(fields_, values.field)) values.field = Find_DefaultField(page);
    for (const FIELDCODE field : fields_) Combo_Add(Item(FieldBox), Find_FieldCaption(file, field, page));
    Combo_SetSel(Item(FieldBox),
                 static_cast<int>(std::ranges::find(fields_, values.field) - fields_.begin()));
    Edit_SetLimit(Item(TextEdit), FindTextLimit);
    Edit_SetLimit(Item(NameEdit), NameMaxLength);
    Window_SendMessage(Item(CategoryBox), CB_LIMITTEXT, FindTextLimit);
    ShowValue();
}

void FindForm::ShowValue() {
    const FIELDCODE field = values_->field;
    kind_ = Find_ValueOf(field, page_);
    const int shown = ControlOf(kind_);
    // Filling the controls sends the same notices as typing. Without this flag they would count as
    // entries and end the current search.
    filling_ = true;
    for (const int id : {TextEdit, NameEdit, ChoiceBox, CategoryBox, RelativesText}) Show({id}, id == shown);
    Show({ForLabel}, shown && shown != RelativesText);
    if (shown == ChoiceBox) {
        const FindChoices choices = Find_ListChoices(field);
        Combo_Clear(Item(ChoiceBox));
        for (const SearchChoice entry : choices.entries) {
            const int row = Combo_Add(Item(ChoiceBox), Find_ChoiceText(choices.table, entry));
            if (entry == values_->Chosen(choices)) Combo_SetSel(Item(ChoiceBox), row);
        }
    } else if (shown == RelativesText) {
        SetText(shown,
                root_ ? Text_Format(String_Load(Text::ObjectOfPerson), {Rec_IndName(*file_, root_, NameFull)})
                      : u"");
    } else if (shown == CategoryBox) {
        Combo_Clear(Item(shown));
        const std::shared_ptr<WordList> words = FastField_GetList(*file_, field);
        for (std::size_t i = 0; i < FastField_GetCount(words.get()); ++i)
            Combo_Add(Item(shown), FastField_GetWord(words.get(), i));
        SetText(shown, values_->category);
    } else if (shown) {
        SetText(shown, values_->Typed(kind_));
        const bool completes = Field_GetType(field) != FieldType::Citations;
        // One edit box serves many fields, so it is told at each change which one it now holds.
        // Citations pass no file.
        FastField_Attach(completes ? file_ : nullptr, Item(shown), field);
    }
    filling_ = false;
}

void FindForm::OnNotice(int id, int notification) {
    if (filling_ || !values_) return;
    // Only the two branches for a changed selection use the row; for other controls it means
    // nothing.
    const auto row = static_cast<std::size_t>(Combo_GetSel(Item(id == FieldBox ? FieldBox : ChoiceBox)));
    if (id == FieldBox && notification == CBN_SELCHANGE) {
        values_->field = fields_.at(row);
        ShowValue();
    } else if (id == ChoiceBox && notification == CBN_SELCHANGE) {
        const FindChoices choices = Find_ListChoices(values_->field);
        // Kept by table, not by field, so fields with the same table share the last choice.
        values_->choices[choices.table] = choices.entries.at(row);
    } else if (id == CategoryBox && notification == CBN_SELCHANGE) {
        // At this notice the edit part of the box still holds the old text, so the text is read
        // from the selected row.
        values_->category = Combo_GetText(Item(id), Combo_GetSel(Item(id)));
    } else if (id == ControlOf(kind_) &&
               notification == (id == CategoryBox ? int{CBN_EDITCHANGE} : int{EN_CHANGE})) {
        values_->Typed(kind_) = Text(id);
    } else {
        // Other notices must not reach OnEntered, which in the search page drops what was found.
        return;
    }
    OnEntered();
}

std::optional<SearchCriterion> FindForm::Compile() {
    DialogQuestions ask(*file_, window());
    std::optional<SearchCriterion> criterion = Find_CompileValue(*file_, page_, *values_, ask);
    // Shows the values as they stand after compiling. This doesn't count as an entry, as filling_
    // is set meanwhile.
    ShowValue();
    if (!criterion) FocusValue();
    return criterion;
}

void FindForm::TellNotFound() {
    MsgBox_Warning(window(), page_ == FindPage::Objects ? Text::FindNoObject : Text::FindNobody);
}

bool FindForm::HasValue() const {
    const int shown = ControlOf(kind_);
    // Only the two edit boxes can lack a value. Choices, categories and fields without a value
    // count as filled.
    return (shown != TextEdit && shown != NameEdit) || !values_->Typed(kind_).empty();
}

void FindForm::FocusValue() {
    const int shown = ControlOf(kind_);
    Focus(shown && shown != RelativesText ? shown : FieldBox);
}

std::optional<FindChoice> Find_RunAddDialog(Window owner, const FamilyFile& file, RecordNo root,
                                            bool removing) {
    AddPeopleDialog dialog(file, root, removing);
    dialog.Run("VKWDlgAddIndividuals", owner);
    // Empty unless OK led to a result. The move is written out because a member of a local isn't
    // moved by itself on return.
    return std::move(dialog.answer);
}
