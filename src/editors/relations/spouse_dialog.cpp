// Other Spouses.

#include "editors/relations/people_commands.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/names/name_format.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/pages/undo.h"

namespace {

constexpr int SpouseList = 1005, PreferredText = 1006, CreateButton = 1007, PreferredLabel = 1008,
              MakePreferred = 1009;
constexpr int TitleText = 4118, PreferredSpouse = 4117, UnnamedSpouse = 4116, PreferredMark = 4119;
constexpr int NewSpouseAction = 12;

struct SpouseDialog {
    FamilyFile& file;
    RecordNo individual;
    SpouseQuestion question;
    int preferred;
    SpouseChoice choice;
};

// Spouses nobody knows by name are numbered.
std::u16string SpouseName(const SpouseDialog& dialog, int position) {
    const FamilyFile& file = dialog.file;
    int unnamed = 0;
    for (int i = 1; i <= position; ++i) {
        const RecordNo marriage = Rec_GetMarriage(file, dialog.individual, i);
        const RecordNo spouse = Rec_GetSpouse(file, dialog.individual, marriage);
        if (!spouse) ++unnamed;
        if (i == position && spouse) return Rec_IndName(file, spouse, NameFull);
    }
    return Text_Format(String_Load(UnnamedSpouse), {static_cast<long long>(unnamed)});
}

void FillList(Window window, const SpouseDialog& dialog) {
    const Window list = Dialog_Item(window, SpouseList);
    const int selected = ListBox_GetSel(list);
    ListBox_Clear(list);
    for (int i = 1; i <= Rec_GetMarriageCount(dialog.file, dialog.individual); ++i) {
        const RecordNo marriage = Rec_GetMarriage(dialog.file, dialog.individual, i);
        const std::u16string mark = i == dialog.preferred && !dialog.question.to_copy_to
                                        ? String_Load(PreferredMark)
                                        : std::u16string();
        ListBox_Add(list,
                    mark + u"\t" + SpouseName(dialog, i) + u"\t" +
                        Rec_GetFieldText(dialog.file, MrgRef(marriage), MRG_DATE_0),
                    static_cast<LParam>(marriage));
    }
    ListBox_SetSel(list, selected);
    Dialog_SetItemText(window, PreferredText,
                       Text_Format(String_Load(PreferredSpouse), {SpouseName(dialog, dialog.preferred)}));
}

void End(Window window, SpouseDialog& dialog, bool create) {
    if (!dialog.question.read_only) {
        const bool changed = Ind_GetNumber(dialog.file, dialog.individual, IND_PREF_MRG) != dialog.preferred;
        if (changed || create) Undo_BeginAction(dialog.file, NewSpouseAction);
        if (changed) Ind_SetNumber(dialog.file, dialog.individual, IND_PREF_MRG, dialog.preferred);
    }
    const Window list = Dialog_Item(window, SpouseList);
    if (create)
        dialog.choice.create = true;
    else if (const int row = ListBox_GetSel(list); row >= 0)
        dialog.choice.marriage = static_cast<RecordNo>(ListBox_GetData(list, row));
    Dialog_End(window, 1);
}

void Open(Window window, SpouseDialog& dialog) {
    const Window list = Dialog_Item(window, SpouseList);
    ListBox_SetTabStops(list, {10, 180});
    FillList(window, dialog);
    const int shown = dialog.question.marriage
                          ? Rec_FindMarriage(dialog.file, dialog.question.marriage, dialog.individual)
                          : 0;
    ListBox_SetSel(list, (shown ? shown : dialog.preferred) - 1);
    Window_SetText(
        window, Text_Format(String_Load(TitleText), {Rec_IndName(dialog.file, dialog.individual, NameFull)}));
    const bool read_only = dialog.question.read_only;
    const int count = Rec_GetMarriageCount(dialog.file, dialog.individual);
    Window_Enable(Dialog_Item(window, CreateButton),
                  dialog.question.can_create && !read_only && count < MostRelatives);
    for (const int id : {PreferredText, PreferredLabel, MakePreferred})
        Window_Enable(Dialog_Item(window, id), !read_only);
}

LResult DialogProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(window, SLOT_USER, lParam);
        Open(window, *FromParam<SpouseDialog>(lParam));
    }
    auto* dialog = FromParam<SpouseDialog>(Window_GetLong(window, SLOT_USER));
    if (message == WM_COMMAND && dialog) {
        const int id = LoWord(wParam);
        const int what = HiWord(wParam);
        if (id == SpouseList && what == LBN_DBLCLK) return End(window, *dialog, false), 0;
        if (what == BN_CLICKED) switch (id) {
                case IDOK: End(window, *dialog, false); return 0;
                case CreateButton: End(window, *dialog, true); return 0;
                case IDCANCEL: Dialog_End(window, 0); return 0;
                case MakePreferred:
                    if (const int row = ListBox_GetSel(Dialog_Item(window, SpouseList)); row >= 0) {
                        dialog->preferred = row + 1;
                        FillList(window, *dialog);
                    }
                    return 0;
            }
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

}  // namespace

SpouseChoice RelDlg_ChooseSpouse(FamilyFile& file, RecordNo individual, const SpouseQuestion& question,
                                 Window owner) {
    const int count = Rec_GetMarriageCount(file, individual);
    if (!question.can_create && count <= 1)
        return {.marriage = count ? Rec_GetMarriage(file, individual, 1) : 0};
    int preferred = Ind_GetNumber(file, individual, IND_PREF_MRG);
    if (preferred < 1 || preferred > count) preferred = count;
    SpouseDialog dialog{file, individual, question, preferred, {}};
    VkwDlg_Box(question.to_copy_to ? "VKWDlgKSOtherSpouse" : "VKWDlgOtherSpouse", owner, DialogProc,
               AsParam(&dialog));
    return dialog.choice;
}
