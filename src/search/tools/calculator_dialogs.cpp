#include "search/tools/calculator_dialogs.h"

#include "model/names/record_names.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/message.h"
#include "search/index/people_index_dialog.h"
#include "search/names/search_keys.h"
#include "search/stoppable.h"
#include "search/tools/relationship.h"
#include "storage/records/ind_record.h"
#include "texts/search.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_services.h"

namespace {

PeopleIndexAnswer PickPerson(Window owner, FamilyFile& file, RecordNo selected) {
    return IndIndex_Run(owner, file, {.selected = selected, .can_go_to_family = false});
}

class RelationshipDialog : public DialogObject {
  public:
    RelationshipDialog(FamilyFile& file, RecordNo first, RecordNo second)
        : file_(file), first_(first), second_(second) {}

  private:
    // Each person has a name and, with the next id, a birth date.
    static constexpr int FirstName = 1000, ChangeFirst = 1002, SecondName = 1003, ChangeSecond = 1005,
                         Sentence = 1006, Degrees = 1007, CommonLabel = 1008, CommonName = 1009;

    void ShowPerson(int id, RecordNo individual) const {
        const DateValue birth = individual ? Ind_GetFactDate(file_, individual, IND_DATE_0) : DateEmpty;
        SetText(id, individual ? Rec_IndName(file_, individual, NameFull) : u"");
        SetText(id + 1, birth == DateEmpty
                            ? u""
                            : Text_Format(String_Load(Text::Born), {DateToString(&file_, birth)}));
    }

    void Compute() {
        ShowPerson(FirstName, first_);
        ShowPerson(SecondName, second_);
        RelationshipTexts texts;
        WaitBox_Stoppable([&] { texts = RelCalc_Compute(file_, first_, second_); });
        SetText(Sentence, texts.sentence);
        SetText(Degrees, texts.degrees);
        SetText(CommonLabel, texts.common ? String_Load(Text::Nearest) : u"");
        ShowPerson(CommonName, texts.common);
    }

    void OnOpen() override {
        Compute();
        Focus(IDOK);
    }

    void OnClick(int id) override {
        if (id == IDOK || id == IDCANCEL) return End(id == IDOK);
        RecordNo& person = id == ChangeFirst ? first_ : second_;
        const RecordNo chosen = PickPerson(window(), file_, person).individual;
        if (!chosen) return;
        person = chosen;
        Compute();
    }

    FamilyFile& file_;
    RecordNo first_, second_;
};

class SoundexDialog : public DialogObject {
  public:
    SoundexDialog(FamilyFile* file, RecordNo individual) : file_(file), chosen_{individual} {}

  private:
    static constexpr int NameEdit = 1000, ChooseButton = 1002, CodeText = 1006;

    void ShowSurname() const {
        const RecordNo n = chosen_.individual;
        if (!file_ || !n) return;
        const NameValue name =
            chosen_.name == PersonRow::Married
                ? Name_MarriedName(*file_, n)
                : Ind_GetName(*file_, n, chosen_.name == PersonRow::Aka ? IND_AKA : IND_NAME);
        SetText(NameEdit, Name_GetPart(name, NameSurname));
    }

    void OnOpen() override {
        constexpr int limit = 64;
        Edit_SetLimit(Item(NameEdit), limit);
        Enable({ChooseButton}, file_ && Ind_GetCount(*file_));
        ShowSurname();
    }

    void OnNotice(int id, int notification) override {
        if (id == NameEdit && notification == EN_CHANGE)
            SetText(CodeText, Soundex_OfTypedName(Text(NameEdit)));
    }

    void OnClick(int id) override {
        if (id != ChooseButton) return End(0);
        if (const PeopleIndexAnswer answer = PickPerson(window(), *file_, chosen_.individual);
            answer.individual) {
            chosen_ = answer;
            ShowSurname();
        }
        Focus(IDOK);
    }

    FamilyFile* file_;
    PeopleIndexAnswer chosen_;
};

// Whoever is selected in the view. It keeps its own current person: a chart's root stays.
RecordNo SelectedPerson(AppState& app) {
    if (const auto selected = static_cast<RecordNo>(Window_SendMessage(app.view, VIEW_GET_INDIVIDUAL)))
        return selected;
    Window_SendMessage(app.view, VIEW_MAKE_CURRENT);
    return app.individual;
}

}  // namespace

void RelCalc_Run(AppState& app) {
    const RecordNo first = SelectedPerson(app);
    View_Services().close_find(app);  // as for every command about relations
    RelationshipDialog(*app.file, first, RelCalc_SecondPerson(*app.file, first, app.marriage))
        .Run("VKWDLGRELATIONSHIPCALCULATOR", app.main_window);
}

void Soundex_RunCalculator(AppState& app) {
    SoundexDialog(app.file.get(), SelectedPerson(app)).Run("VKWDLGSOUNDEXCALCULATOR", app.main_window);
}
