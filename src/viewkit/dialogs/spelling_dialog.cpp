/*
 * Takes the user through the doubtful words of a text one at a time. Run looks for the first word
 * before it opens a dialog. From then on OnCommand carries out what the user chose, and each word
 * dealt with leads to the next search, until none is left and the dialog ends. One Check record
 * holds the text, the current word and the ignored words for the whole run. With an edit control,
 * the control and the string are changed together, so that one range fits both.
 */
#include "viewkit/dialogs/spelling_dialog.h"

#include <set>

#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/services/spelling.h"
#include "texts/viewkit.h"

namespace {

enum : int {
    Ignore = 1002,
    Change = 1003,
    Add = 1005,
    Suggestions = 1009,
    ChangeTo = 1010,
    DoubtfulWord = 1012
};

// Kept for every later dialog once it is set; nothing here clears it.
std::optional<Point> origin;

struct Check {
    // The caller's own string in the block variant. Words already changed stay changed when the
    // user cancels later.
    std::u16string& text;
    int limit;
    Window edit = nullptr;  // shows the text, and is changed with it
    TextRange word;
    // Compared exactly, so another capitalisation is asked about again. The set lasts for one run.
    std::set<std::u16string> ignored;

    std::u16string Word() const { return text.substr(word.start, word.end - word.start); }
    bool CanChange() const { return !(Window_Style(edit) & ES_READONLY); }

    bool FindNext() {
        // The search goes on from the end of the last word, so `word` must stay on the text as it
        // is now. An ignored word only moves the start forward.
        while (const std::optional<TextRange> found = SpellEng_CheckBlock(text, word.end)) {
            word = *found;
            if (!ignored.contains(Word())) return true;
        }
        return false;
    }

    // False when there is no room for it. What the user wrote isn't checked again.
    bool Replace(const std::u16string& other) {
        // For "alot" changed to "a lot" this is 5 - 4 = 1, which a text of 100 characters with a
        // limit of 100 refuses. A word that is no longer than the old one is accepted without
        // looking at the limit.
        const int longer = static_cast<int>(other.size()) - (word.end - word.start);
        if (longer > 0 && std::ssize(text) + longer > limit) return false;
        // The control and the string both need the old range, so the end moves last. A word at 10
        // to 14 that grows by 1 then ends at 15, and the search starts behind the new word.
        Edit_SetSel(edit, word.start, word.end);
        Edit_ReplaceSel(edit, other);
        text.replace(word.start, word.end - word.start, other);
        word.end += longer;
        return true;
    }
};

void ShowWord(Window dialog, const Check& check) {
    const std::vector<std::u16string> others = SpellEng_Suggest(check.Word());
    const Window list = Dialog_Item(dialog, Suggestions);
    ListBox_Clear(list);
    for (const std::u16string& other : others) ListBox_Add(list, other);
    ListBox_SetSel(list, 0);
    Dialog_SetItemText(dialog, DoubtfulWord, check.Word());
    // Without suggestions the word itself is offered, ready to be corrected by hand.
    Dialog_SetItemText(dialog, ChangeTo, others.empty() ? check.Word() : others.front());
    Edit_SetSel(check.edit, check.word.start, check.word.end);
}

// True when the word is dealt with.
bool OnCommand(Window dialog, Check& check, int id, int notification) {
    const Window list = Dialog_Item(dialog, Suggestions);
    if (id == Suggestions && notification == LBN_SELCHANGE)
        Dialog_SetItemText(dialog, ChangeTo, ListBox_GetText(list, ListBox_GetSel(list)));
    // Takes what ChangeTo holds at that moment, as the button does.
    if (id == Suggestions && notification == LBN_DBLCLK) return OnCommand(dialog, check, Change, BN_CLICKED);
    if (notification != BN_CLICKED) return false;
    switch (id) {
        case Ignore: check.ignored.insert(check.Word()); return true;
        case Add: SpellEng_AddWord(check.Word()); return true;
        case Change:
            // The button is disabled for a read-only field, but a double click on a suggestion
            // gets here as well.
            if (!check.CanChange()) return false;
            if (check.Replace(Dialog_GetItemText(dialog, ChangeTo))) return true;
            MsgBox_Warning(dialog, Text::NoRoomForWord);
            return false;
        // False although the dialog ends: true would make the procedure search on and show another
        // word.
        case IDCANCEL: Dialog_End(dialog, SpellCancelled); return false;
    }
    return false;
}

LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        // Later messages don't bring the record along, so its address is kept in the window.
        Window_SetLong(dialog, SLOT_DIALOG_RECORD, lParam);
        if (origin) Dialog_Stagger(dialog, origin->x, origin->y);
        Window_Enable(Dialog_Item(dialog, Change), FromParam<Check>(lParam)->CanChange());
        ShowWord(dialog, *FromParam<Check>(lParam));
        return 1;
    }
    if (message == WM_COMMAND) {
        Check& check = *FromParam<Check>(Window_GetLong(dialog, SLOT_DIALOG_RECORD));
        if (OnCommand(dialog, check, LoWord(wParam), HiWord(wParam))) {
            check.FindNext() ? ShowWord(dialog, check) : Dialog_End(dialog, SpellFinished);
            // The whole proposal is selected, so that typing replaces it.
            Edit_SelectAll(Dialog_Item(dialog, ChangeTo));
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// `check` is a copy, but its text is a reference, so changes reach the string that was passed in.
SpellResult Run(Window owner, Check check, std::string_view dialog_template) {
    if (!SpellEng_HasDictionary()) {
        MsgBox_Warning(owner, Text::NoDictionary);
        return SpellCancelled;
    }
    // Nothing doubtful counts as finished, and no dialog appears.
    if (!check.FindNext()) return SpellFinished;
    const int end = VkwDlg_Box(dialog_template, owner, Procedure, AsParam(&check));
    Edit_SetSel(check.edit, -1, 0);  // or the next key would replace the last word
    // Any other way for the dialog to end counts as cancelled.
    return end == SpellFinished ? SpellFinished : SpellCancelled;
}

}  // namespace

void SpellEng_SetDialogOrigin(int x, int y) { origin = Point{x, y}; }

SpellResult SpellEng_CheckCtrlDlgTmplt(Window owner, Window edit, std::string_view dialog_template) {
    // A working copy that can be dropped afterwards, since Replace has made each change in the
    // control too.
    std::u16string text = Window_GetText(edit);
    const int limit = static_cast<int>(Window_SendMessage(edit, EM_GETLIMITTEXT));
    return Run(owner, {.text = text, .limit = limit, .edit = edit}, dialog_template);
}

SpellResult SpellEng_CheckBlockDlgTmplt(Window owner, std::u16string& text, int limit,
                                        std::string_view dialog_template) {
    return Run(owner, {.text = text, .limit = limit}, dialog_template);
}
