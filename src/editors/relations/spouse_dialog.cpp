// Other Spouses: all marriages of somebody.

#include "editors/relations/people_commands.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/fields/field_text.h"
#include "platform/ui/controls/controls.h"
#include "storage/pages/undo.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr int SpouseList = 1005, PreferredText = 1006, CreateButton = 1007, PreferredLabel = 1008,
              MakePreferred = 1009;
constexpr int TitleText = 4118, PreferredSpouse = 4117, UnnamedSpouse = 4116, PreferredMark = 4119;
constexpr int NewSpouseAction = 12;

class SpouseDialog : public DialogObject {
  public:
    SpouseDialog(FamilyFile& file, RecordNo individual, const SpouseQuestion& question)
        : file_(file), individual_(individual), question_(question) {
        preferred_ = Ind_GetNumber(file, individual, IND_PREF_MRG);
        if (preferred_ < 1 || preferred_ > Count()) preferred_ = Count();
    }

    SpouseChoice choice;

  private:
    int Count() const { return Rec_GetMarriageCount(file_, individual_); }

    void OnOpen() override {
        const Window list = Item(SpouseList);
        ListBox_SetTabStops(list, {10, 180});
        ShowMarriages();
        const int shown = question_.marriage ? Rec_FindMarriage(file_, question_.marriage, individual_) : 0;
        ListBox_SetSel(list, (shown ? shown : preferred_) - 1);
        Window_SetText(window(), Rel_Text(TitleText, {Rel_Name(file_, individual_)}));
        Enable({CreateButton}, question_.can_create && !question_.read_only && Count() < MostRelatives);
        Enable({PreferredText, PreferredLabel, MakePreferred}, !question_.read_only);
        Focus(SpouseList);
    }

    void ShowMarriages() const {
        const Window list = Item(SpouseList);
        const int selected = ListBox_GetSel(list);
        ListBox_Clear(list);
        int unnamed = 0;
        for (int i = 1; i <= Count(); ++i) {
            const RecordNo marriage = Rec_GetMarriage(file_, individual_, i);
            const RecordNo spouse = Rec_GetSpouse(file_, individual_, marriage);
            // Spouses nobody knows by name are numbered.
            const std::u16string name = spouse ? Rel_Name(file_, spouse)
                                               : Rel_Text(UnnamedSpouse, {static_cast<long long>(++unnamed)});
            const bool marked = i == preferred_ && !question_.to_copy_to;
            ListBox_Add(list,
                        (marked ? String_Load(PreferredMark) : std::u16string()) + u"\t" + name + u"\t" +
                            Rec_GetFieldText(file_, MrgRef(marriage), MRG_DATE_0),
                        static_cast<LParam>(marriage));
            if (i == preferred_) SetText(PreferredText, Rel_Text(PreferredSpouse, {name}));
        }
        ListBox_SetSel(list, selected);
    }

    void Finish() const {
        if (!question_.read_only) {
            const bool changed = Ind_GetNumber(file_, individual_, IND_PREF_MRG) != preferred_;
            if (changed || choice.create) Undo_BeginAction(file_, NewSpouseAction);
            if (changed) Ind_SetNumber(file_, individual_, IND_PREF_MRG, preferred_);
        }
        End(IDOK);
    }

    void OnClick(int id) override {
        const int row = ListBox_GetSel(Item(SpouseList));
        switch (id) {
            case IDOK:
                if (row >= 0) choice.marriage = static_cast<RecordNo>(ListBox_GetData(Item(SpouseList), row));
                return Finish();
            case IDCANCEL: return End(IDCANCEL);
            case CreateButton: choice.create = true; return Finish();
            case MakePreferred:
                if (row >= 0) preferred_ = row + 1;
                return ShowMarriages();
        }
    }

    void OnNotice(int id, int notification) override {
        if (id == SpouseList && notification == LBN_DBLCLK) OnClick(IDOK);
    }

    FamilyFile& file_;
    RecordNo individual_;
    SpouseQuestion question_;
    int preferred_;
};

}  // namespace

SpouseChoice RelDlg_ChooseSpouse(FamilyFile& file, RecordNo individual, const SpouseQuestion& question,
                                 Window owner) {
    const int count = Rec_GetMarriageCount(file, individual);
    if (!question.can_create && count <= 1)
        return {.marriage = count ? Rec_GetMarriage(file, individual, 1) : 0};
    SpouseDialog dialog(file, individual, question);
    dialog.Run(question.to_copy_to ? "VKWDlgKSOtherSpouse" : "VKWDlgOtherSpouse", owner);
    return dialog.choice;
}
