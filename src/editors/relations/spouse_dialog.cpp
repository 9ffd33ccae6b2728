// Other Spouses: all marriages of somebody, and their order.

#include "editors/relations/people_commands.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/kin/family_ops.h"
#include "model/people/marriage.h"
#include "platform/ui/controls/controls.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/undo.h"
#include "viewkit/controls/date_cell.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr int SpouseList = 1005, PreferredText = 1006, CreateButton = 1007, PreferredLabel = 1008,
              MakePreferred = 1009, MoveUp = 1010, MoveDown = 1011;
constexpr int DateColumn = 180;  // in dialog units

// Works on its own copies of the order and the preference. The buttons change those and redraw the
// list; Finish alone writes them to the file, so Cancel leaves the file untouched.
class SpouseDialog : public DialogObject {
  public:
    SpouseDialog(FamilyFile& file, RecordNo individual, const SpouseQuestion& question)
        : file_(file),
          individual_(individual),
          question_(question),
          marriages_(Rec_GetMarriages(file, individual)),
          preferred_(Rec_GetPrefMarriage(file, individual)) {}

    // Read by the caller after Run. On Cancel its marriage is still 0 and `acts` false.
    SpouseChoice choice;

  private:
    void OnOpen() override {
        const Window list = Item(SpouseList);
        ListBox_SetTabStops(list, {10, DateColumn});
        ShowMarriages();
        // A marriage that isn't one of this individual's gives way to the preferred one.
        Select(question_.marriage && std::ranges::count(marriages_, question_.marriage) ? question_.marriage
                                                                                        : preferred_);
        Window_SetText(window(), Rel_Text(Text::SpousesOf, {Rel_Name(file_, individual_)}));
        Enable({CreateButton},
               question_.can_create && !question_.read_only && std::ssize(marriages_) < MostRelatives);
        Enable({PreferredText, PreferredLabel, MakePreferred}, !question_.read_only);
        Enable({MoveUp, MoveDown}, !question_.read_only && marriages_.size() > 1);
        Focus(SpouseList);
    }

    void Select(RecordNo marriage) const {
        const auto row = std::ranges::find(marriages_, marriage) - marriages_.begin();
        ListBox_SetSel(Item(SpouseList), static_cast<int>(row));
    }

    // The date gets what the list's width leaves to the right of the date column. If the list is
    // 500 pixels wide and the column starts at 315, that is 500 - 315 - 20 = 165.
    std::u16string DateOf(RecordNo marriage) const {
        constexpr int margin = 20;  // and a scroll bar
        const int room = Window_ClientRect(Item(SpouseList)).width() -
                         Dialog_MapRect({0, 0, DateColumn, 0}).width() - margin;
        const ScreenDevice device;
        // The text is measured with the dialog's own font, which has to be selected into the
        // device first.
        DC32_SelectFont(device, reinterpret_cast<Font>(Window_SendMessage(window(), WM_GETFONT)));
        return DateCell_Text(device, file_, Mrg_GetFactDate(file_, marriage, MRG_DATE_0), room);
    }

    void ShowMarriages() const {
        const Window list = Item(SpouseList);
        // Clearing the list loses the selection, so the row is noted before and set again after
        // filling.
        const int selected = ListBox_GetSel(list);
        ListBox_Clear(list);
        // The numbers follow the rows shown: an unnamed spouse moved above another one takes the
        // lower number.
        int unnamed = 0;
        for (const RecordNo marriage : marriages_) {
            const RecordNo spouse = Rec_GetSpouse(file_, individual_, marriage);
            // Spouses nobody knows by name are numbered.
            const std::u16string name =
                spouse ? Rel_Name(file_, spouse)
                       : Rel_Text(Text::UnnamedSpouse, {static_cast<long long>(++unnamed)});
            const bool marked = marriage == preferred_ && !question_.to_copy_to;
            // The marriage's number goes along as the item's data, from which OK reads the choice.
            ListBox_Add(list,
                        (marked ? String_Load(Text::PreferredMark) : std::u16string()) + u"\t" + name +
                            u"\t" + DateOf(marriage),
                        static_cast<LParam>(marriage));
            if (marriage == preferred_) SetText(PreferredText, Rel_Text(Text::PreferredSpouse, {name}));
        }
        ListBox_SetSel(list, selected);
    }

    // Row and target are both checked: no selection is -1, and of three marriages row 2 can't go
    // down, as 2 + 1 = 3 is past the end.
    void Move(int row, int step) {
        if (row < 0 || row + step < 0 || row + step >= std::ssize(marriages_)) return;
        std::swap(marriages_[row], marriages_[row + step]);
        ShowMarriages();
        // ShowMarriages has set the old row again, where the neighbour stands now; the selection
        // has to follow the marriage that was moved.
        Select(marriages_[row + step]);
    }

    // Both comparisons with the file come before the first write. The undo action must begin
    // before the writes as well, and it is also begun when nothing but a new spouse is wanted, for
    // the caller to go on with.
    void Finish() {
        if (!question_.read_only) {
            const bool moved = marriages_ != Rec_GetMarriages(file_, individual_);
            // A new order counts as a change of preference too. The preference is stored as what
            // Rec_FindMarriage gives for this individual, not as the marriage's record number, so
            // it is written again even if the same marriage stays preferred.
            const bool changed = moved || preferred_ != Rec_GetPrefMarriage(file_, individual_);
            choice.acts = changed || choice.create;
            if (choice.acts) Undo_BeginAction(file_, Undo::OtherSpouses);
            // The order goes first, so that Rec_FindMarriage below looks the preferred marriage up
            // in the new one.
            if (moved) Rec_OrderMarriages(file_, individual_, marriages_);
            if (changed)
                Ind_SetNumber(file_, individual_, IND_PREF_MRG,
                              Rec_FindMarriage(file_, preferred_, individual_));
        }
        End(IDOK);
    }

    void OnClick(int id) override {
        const int row = ListBox_GetSel(Item(SpouseList));
        switch (id) {
            case IDOK:
                // Without a selected row the marriage stays 0, but a new order or preference is
                // still stored by Finish.
                if (row >= 0) choice.marriage = static_cast<RecordNo>(ListBox_GetData(Item(SpouseList), row));
                return Finish();
            case IDCANCEL: return End(IDCANCEL);
            case CreateButton: choice.create = true; return Finish();
            case MakePreferred:
                // Changes the dialog's copy; the redrawing moves the mark and the text below and
                // keeps the row.
                if (row >= 0) preferred_ = marriages_[row];
                return ShowMarriages();
            case MoveUp: return Move(row, -1);
            case MoveDown: return Move(row, 1);
        }
    }

    void OnNotice(int id, int notification) override {
        if (id == SpouseList && notification == LBN_DBLCLK) OnClick(IDOK);
    }

    FamilyFile& file_;
    RecordNo individual_;
    SpouseQuestion question_;
    std::vector<RecordNo> marriages_;  // in the order that the user gives them
    RecordNo preferred_;
};

}  // namespace

SpouseChoice RelDlg_ChooseSpouse(FamilyFile& file, RecordNo individual, const SpouseQuestion& question,
                                 Window owner) {
    const int count = Rec_GetMarriageCount(file, individual);
    // A single marriage is returned at once, and 0 if there is none. Marriages are counted from 1
    // in this call, unlike the rows of the dialog's vector.
    if (!question.can_create && count <= 1)
        return {.marriage = count ? Rec_GetMarriage(file, individual, 1) : 0};
    SpouseDialog dialog(file, individual, question);
    dialog.Run(question.to_copy_to ? "VKWDlgKSOtherSpouse" : "VKWDlgOtherSpouse", owner);
    return dialog.choice;
}
