// What a choice changes beside itself: in each dialog of options, of views, their items and the preferences,
// one control after the other is set otherwise, twice, and what the others show then is noted.

#include <map>
#include <set>

#include "shell/views/family_to_show.h"
#include "shell/views/option_controls.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "tables/items/item_captions.h"
#include "tables/items/item_list.h"
#include "tables/items/item_options.h"
#include "viewkit/command_ids.h"

namespace {

// Opens dialogs, tries their controls and gathers what else changed. Dialogs that behave alike
// give the same text and are listed once, with all the places where they were met.
class ChoicesTogether : public FamilyToShow {
  protected:
    using Controls = std::map<int, std::string>;

    // The buttons with pictures are radio buttons, too.
    static bool IsRadio(Window control) {
        // The low four bits of the style hold the type of a button. A switch that is neither sort
        // of check box counts as a radio button.
        const unsigned kind = Window_Style(control) & 0xF;
        return IsSwitch(control) && kind != BS_CHECKBOX && kind != BS_AUTOCHECKBOX;
    }
    // Sorted by the control's number, so the notes don't depend on the order of the windows. Where
    // controls share a number, the last one stands for them.
    static Controls Described(Window dialog) {
        Controls controls;
        for (const Window child : Window_Children(dialog)) {
            const int id = Window_Id(child);
            if (id == ID_HELP || id == ID_HELP_TOPIC) continue;
            std::string text = ToUtf8(Window_GetText(child));
            // That another button of its group goes off needs no line.
            if (Button_GetCheck(child) && IsSwitch(child)) text = "[x] " + text;
            if (!Window_IsVisible(child)) text += ", hidden";
            if (!Window_IsEnabled(child)) text += ", grey";
            // The notes have one line for each control, so breaks within a text must go.
            std::ranges::replace(text, '\n', '/');
            controls[id] = text;
        }
        return controls;
    }
    static void Change(Window control) {
        if (IsSwitch(control)) {
            Window_SendMessage(control, BM_CLICK);
        } else if (IsField(control)) {
            const std::u16string text = Window_GetText(control);
            // A number becomes 1, or 2 if it was 1 already: 5 turns into 1, and in the second
            // round 1 into 2. Other text, even none, gets an x at its end, so the field differs
            // each time.
            const bool is_number = !text.empty() && text[0] >= u'0' && text[0] <= u'9';
            Window_SetText(control, !is_number ? text + u" x" : text == u"1" ? u"2" : u"1");
        } else if (const int rows = Combo_Count(control); rows > 1) {
            // Goes on to the next row and from the last to the first: with three rows, row 2 leads
            // to (2 + 1) % 3 = 0.
            Combo_SetSel(control, (Combo_GetSel(control) + 1) % rows);
            // Selecting a row by code doesn't notify the dialog as a user's choice does, so that
            // message is sent here.
            Window_SendCommand(Window_Parent(control), Window_Id(control), CBN_SELCHANGE, control);
        }
    }
    // Only the first dialog after an opening is tried. Its title fills the text before any control
    // is changed, so a dialog that a click opens on top finds it filled and is merely answered.
    void OnDialog(Window dialog) override {
        if (seen.empty()) {
            seen = ToUtf8(Window_GetText(dialog)) + "\n";
            std::set<std::string> noted;
            Controls before = Described(dialog);
            // The second round sets most switches back and starts from what the first one left.
            for (int round = 0; round < 2; ++round)
                for (const Window control : Window_Children(dialog))
                    if (std::ranges::count(ControlsOf(dialog), control)) {
                        Change(control);
                        const std::string changes = Changes(dialog, control, before);
                        // A change already noted in the same words is not repeated.
                        if (noted.insert(changes).second) seen += changes;
                    }
        }
        // The wish to confirm is used up by one answer, and later dialogs are cancelled. The
        // button is worked out first, because sending it clears the flag.
        const int button = confirms ? IDOK : IDCANCEL;
        Window_SendCommand(dialog, std::exchange(confirms, false) ? button : IDCANCEL, BN_CLICKED,
                           Dialog_Item(dialog, button));
    }
    // Compares with the state after the previous change, not with the beginning, and then makes
    // the present state the new one to compare with.
    static std::string Changes(Window dialog, Window changed, Controls& before) {
        const Controls now = Described(dialog);
        std::string changes;
        for (const auto& [id, text] : now) {
            // If "[x] Left" is now "Left", the button merely went off because another was chosen,
            // and that other one is noted if it isn't the control just changed.
            const bool goes_off = IsRadio(Dialog_Item(dialog, id)) && before[id] == "[x] " + text;
            if (before[id] != text && id != Window_Id(changed) && !goes_off)
                changes += "    " + std::to_string(id) + " " + text + "\n";
        }
        before = now;
        // The state was replaced just above, so the heading shows the control as it is after its
        // change.
        return changes.empty() ? ""
                               : "  " + std::to_string(Window_Id(changed)) + " " +
                                     before[Window_Id(changed)] + "\n" + changes;
    }

    // Hides the fixture's function that opens a file by its path. The dialog must have been seen
    // by the time the given function and the queue are done.
    void Open(const std::function<void()>& open, const std::string& where) {
        seen.clear();
        open();
        Run();
        // Cuts the title from " for " to the end of its line, so "Options for Adam" becomes
        // "Options" and dialogs for different people compare equal. If it isn't there, find gives
        // npos and nothing is cut.
        if (const std::size_t at = seen.find(" for "); at < seen.find('\n'))
            seen.erase(at, seen.find('\n') - at);
        // A text with no more than the title line is dropped: "Sort" and its break have 5
        // characters, and 4 + 1 is not below 5.
        if (seen.find('\n') + 1 < seen.size()) places[seen] += (places[seen].empty() ? "" : ", ") + where;
    }
    std::string All() const {
        std::string all;
        for (const auto& [dialog, where] : places) all += dialog + "  (in " + where + ")\n";
        return all;
    }

    std::string seen;                           // the open dialog's title, and what its choices changed
    bool confirms = false;                      // the dialog, once all its choices were tried
    std::map<std::string, std::string> places;  // by what was seen there
};

TEST_F(ChoicesTogether, OfEachKindOfView) {
    constexpr int commands[] = {CommandTitle,     CommandOptions, CommandFormat,       CommandGenerations,
                                CommandBoxStyles, CommandSort,    CommandMaximumWidths};
    for (int kind = AncestorTree; kind <= MapView; ++kind) {
        Main_ShowView(main, kind);
        Run();
        // Passes over numbers for which no such view came up, and views without a chart.
        if (main.app.view_kind != kind || !main.chart) continue;
        for (const int command : commands)
            if (Main_IsCommandEnabled(main, command))
                Open([&] { Main_SendCommand(main, command); }, Main_GetUsageName(kind));
    }
    ExpectAsKept("choices_of_views", All());
}

// And what the item is called in the list then.
TEST_F(ChoicesTogether, OfEachKindOfItem) {
    // The family group sheet tries each available item that has a dialog. The other lists try only
    // these, one or more for each sort of dialog.
    const std::set<FIELDCODE> alike = {
        IND_SEX,    IND_NAME,        IND_FATHER, IND_SPOUSE,    IND_AKA,         IND_DATE_0,   MRG_DATE_0,
        MRG_DATE_1, IND_DEATH_CAUSE, IND_LINE_0, IND_PHOTO_OBJ, RPT_STANDARDNUM, RPT_CUSTOMFLD};
    FamilyFile& file = *main.app.file;
    for (const int index :
         {PermAncestorTree, PermList, PermLabels, PermMap, PermFamilyGroupSheet, PermOutline}) {
        const ItemsOwner owner{file, Style_GetPermanent(file, index), index};
        for (const FIELDCODE code : ItemsDlg_LoadAvailable(file, index)) {
            const ItemOptionsDialog dialog = ItemOpt_DialogProc(code, index);
            if (!dialog || (index != PermFamilyGroupSheet && !alike.contains(code))) continue;
            const UndoAction action(file, 1);
            const unsigned line = Items_Append(owner, code);
            // The item keeps what was chosen only if the dialog is confirmed, and its caption in
            // the list is to show just that.
            confirms = true;
            Open(
                [&] {
                    // The caption is read after the dialog has returned and can be added since the
                    // text already begins with the title.
                    dialog({owner, line, code, main.app.main_window});
                    seen += "  in the list: " + ToUtf8(ItemCaption_Get(owner, line)) + "\n";
                },
                "view " + std::to_string(index));
            // Takes the item out again, so that the next one finds the list as it was.
            Style_RemoveSubIndex(file, owner.style, line);
        }
    }
    ExpectAsKept("choices_of_items", All());
}

}  // namespace
