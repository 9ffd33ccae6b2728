/*
 * Runs the Find dialog over the text of an edit field. A click first copies the fields into
 * last_search, which outlives the dialog and fills the next one. FindNext goes on from the end of
 * the selection, so repeated clicks walk through the note. BeginRun starts a new run when the text
 * or a box changes, and notes whether text before that place is still unsearched.
 */
#include <algorithm>

#include "editors/notes/note_text.h"
#include "editors/notes/notes_page.h"
#include "platform/ui/controls/controls.h"
#include "texts/editors.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr int TextField = 1000, WholeWordBox = 1001, MatchCaseBox = 1002, TextLimit = 79;

NoteSearch last_search;  // for as long as the program runs

class NoteFindDialog : public DialogObject {
  public:
    explicit NoteFindDialog(Window note) : note_(note) {}

  private:
    void OnOpen() override {
        Edit_SetLimit(Item(TextField), TextLimit);
        SetText(TextField, last_search.text);
        SetOn(WholeWordBox, last_search.whole_word);
        SetOn(MatchCaseBox, last_search.match_case);
        BeginRun();
        // What is found is shown near the top.
        const Rect note = Window_Rect(note_);
        Window_MoveTo(window(), std::max(0, (note.left + note.right - Window_Rect(window()).width()) / 2),
                      std::max(0, (note.top + note.bottom) / 2));
    }

    void BeginRun() {
        // With the selection's end at 0 the first search covers the whole note, so there is no
        // start to return to.
        began_inside_ = Edit_GetSel(note_).end > 0;
        found_ = false;
        Enable({IDOK}, !Text(TextField).empty());
    }

    int Ask(int text, unsigned style) const {
        return MsgBox_StringId(window(), text, style, String_Load(Text::FindInNotes), {last_search.text});
    }

    void FindNext() {
        const std::u16string text = Window_GetText(note_);
        auto hit = NoteFind_Next(text, last_search, static_cast<std::size_t>(Edit_GetSel(note_).end));
        if (!hit && began_inside_) {
            if (Ask(Text::FromTheStart, MB_YESNO | MB_ICONQUESTION) != IDYES) return Focus(TextField);
            began_inside_ = false;
            hit = NoteFind_Next(text, last_search, 0);
        }
        if (!hit) {
            Ask(found_ ? Text::NoMoreInNotes : Text::NotInTheseNotes, MB_OK | MB_ICONINFORMATION);
            // After a hit, the next click may offer the start again. Without one the whole note
            // has been searched, and the offer would be pointless.
            began_inside_ = found_;
            return Focus(TextField);
        }
        found_ = true;
        const int start = static_cast<int>(*hit);
        // The end of this selection is also where the next search begins.
        Edit_SetSel(note_, start, start + static_cast<int>(last_search.text.size()));
        constexpr int lines_above = 2;
        Window_SendMessage(note_, EM_LINESCROLL, 0,
                           Window_SendMessage(note_, EM_LINEFROMCHAR, start) -
                               Window_SendMessage(note_, EM_GETFIRSTVISIBLELINE) - lines_above);
    }

    void OnClick(int id) override {
        last_search = {Text(TextField), IsOn(WholeWordBox), IsOn(MatchCaseBox)};
        if (id == IDOK) return FindNext();
        id == IDCANCEL ? End(IDCANCEL) : BeginRun();
    }

    void OnNotice(int, int notification) override {
        if (notification == EN_CHANGE) BeginRun();
    }

    Window note_;
    bool began_inside_ = false;  // what stands before hasn't been searched
    bool found_ = false;
};

}  // namespace

void NoteFind_Run(Window owner, Window edit) { NoteFindDialog(edit).Run("VKWDLGFINDTEXT", owner); }
