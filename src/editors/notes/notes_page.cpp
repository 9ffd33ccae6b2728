/*
 * Shows a record's note in an edit field and stores it without a save command. OnTyping sets a
 * timer and joins the undo action; when the timer fires, CommitField is called, and StoreField
 * writes the text if it changed. Two copies serve the comparisons: stored_ tells Load whether the
 * file holds another note, shown_ tells StoreField whether the field's text differs. Undo works on
 * the edit field while typing is the last action, otherwise on the family file. Paste and Import
 * both pass their text through NoteFile_Decode before inserting it.
 */
#include "editors/notes/notes_page.h"

#include "editors/notes/note_text.h"
#include "editors/page/page_menus.h"
#include "model/people/attachment_list.h"
#include "model/sources/notes.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/edit_insert.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo_view.h"
#include "texts/editors.h"
#include "texts/help.h"
#include "texts/labels.h"
#include "texts/undo.h"
#include "viewkit/command_ids.h"
#include "viewkit/dialogs/file_dialogs.h"
#include "viewkit/dialogs/text_format_dialog.h"
#include "viewkit/frame/menu_tools.h"

namespace {

constexpr Stretch kStretches[] = {{20, 300, 1}};
constexpr int NoteField = 1000;
constexpr int NoteLimit = 30000;                 // to which it can grow here; a longer one shows whole
constexpr int StoreTimer = 1, StoreDelay = 500;  // milliseconds
constexpr unsigned NoteStyleIndex = 2044;

// As much as can ever fit into a note, however it is written.
std::string ReadBeginning(const std::string& path) {
    const int handle = File_Open(path, FileRead);
    if (handle < 0) DBErrorDos(0);
    // At most 150000 bytes are read. The cut may split the last character, which Characters allows
    // for.
    std::string bytes(5 * NoteLimit, '\0');
    const long count = File_Length(handle) > 0 ? File_ReadBytes(handle, bytes.data(), bytes.size()) : 0;
    File_Close(handle);
    // Checked only after File_Close, so that a failed read doesn't leave the file open.
    if (count < 0) DBErrorDos(0);
    bytes.resize(static_cast<std::size_t>(count));
    return bytes;
}

// What goes wrong with a text file has been told, and does the family file no harm.
void WithTextFile(const std::function<void()>& work) {
    try {
        work();
    } catch (const ProgramError& error) {
        // Errors up to LevelClosesFile end here; those of a higher level go on to the caller.
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
    }
}

class Notes : public AboutPage {
  public:
    explicit Notes(MoreAbout& view) : AboutPage(view, "VKWDlgVWMANotes", kStretches, NoteField) {}

    void Open() override {
        // An empty optional equals no text, not even an empty one. So the next Load can't take the
        // note for one already shown.
        stored_.reset();
        AboutPage::Open();
    }

    void Reload() override {
        // Typed text must be stored first, because Load leaves the field alone as long as there is
        // some.
        CommitField();
        AboutPage::Reload();
    }

    bool TakesCommand(int command) const override {
        return command == CommandOpen || command == CommandExport || command == CommandFind ||
               AboutPage::TakesCommand(command);
    }

    void OnMenuCommand(int command) override {
        switch (command) {
            case CommandOpen: return WithTextFile([this] { Import(); });
            case CommandExport: return WithTextFile([this] { Export(); });
            case CommandFind: return NoteFind_Run(window_, Edit());
            case CommandPaste: return Paste();
            case CommandTextStyles: return ChooseStyle();
            default: return AboutPage::OnMenuCommand(command);
        }
    }

    void UpdateMenu(Menu popup) override {
        // The base goes first, so that the lines below have the last word.
        AboutPage::UpdateMenu(popup);
        const bool has_text = !Text().empty();
        if (IsReadOnly()) Page_Gray(popup, {CommandOpen, CommandMasterSources});
        if (!has_text) Menu_Gray(popup, CommandExport);
        Menu_Enable(popup, CommandTextStyles, has_text && !IsReadOnly());
    }

  private:
    Window Edit() const { return Item(NoteField); }
    std::u16string Text() const { return Window_GetText(Edit()); }
    RecordNo Attachment() const { return Rec_GetAttch(File(), Record(), AttchNotePosition); }

    void SetUp() override {
        Edit_SetLimit(Edit(), NoteLimit);
        SetTip(NoteField, Tip::Notes);
    }

    void PlaceMore(const PageScale&, double unit_down) override {
        const Rect place = Window_MapRect(nullptr, window_, Window_Rect(Edit()));
        // The field reaches down to 5 units above the window's bottom. With a client height of
        // 400, 2 pixels a unit and the field's top at 50, it ends at 390 and is 340 high.
        const int bottom = Window_ClientRect(window_).bottom - static_cast<int>(5 * unit_down);
        Window_Resize(Edit(), place.width(), std::max(1, bottom - place.top));
    }

    // The caret and the place in the text stay, unless the note is another one.
    void Load() override {
        Edit_SetReadOnly(Edit(), IsReadOnly());
        std::u16string note = HasRecord() ? Note_Get(File(), Record()) : std::u16string();
        // Setting the text again would lose the caret, and would overwrite typing that isn't
        // stored yet.
        if (note == stored_ || HasTypedText()) return;
        Window_SetText(Edit(), note);
        Edit_SetSel(Edit(), 0, 0);
        stored_ = std::move(note);
        // Read back from the field, not copied from the note. Otherwise a difference in line ends
        // would look like typing, and mere reading would store the note.
        shown_ = Text();
    }

    // ---- storing ----

    // All typing on the page is one action, until something else is done.
    void JoinAction() {
        // A toggled action isn't continued: typing after that begins a new one.
        if (Undo_GetAction(File()) != Undo::EditingNotes || Undo_WasToggled(File()))
            Undo_BeginAction(File(), Undo::EditingNotes);
    }

    void OnTyping(int) override {
        Edit_SetModified(Edit());
        text_undone_ = false;
        // Later keys don't set the timer anew. It runs from the first key after the last store.
        if (!std::exchange(store_due_, true)) Timer_Set(window_, StoreTimer, StoreDelay);
        Error_Try([this] { JoinAction(); });  // storing tells what is wrong
    }

    bool OnMessage(unsigned message, WParam, LParam) override {
        if (message != WM_TIMER) return false;
        // A Windows timer repeats until it is killed. The flag is cleared before storing, so that
        // typing can set the timer again even if storing fails.
        Timer_Kill(window_, StoreTimer);
        store_due_ = false;
        CommitField();
        return true;
    }

    bool StoreField(int, bool) override {
        if (const std::u16string text = Text(); text != shown_) {
            JoinAction();
            // The print style hangs on the attachment, whose number will be used again.
            if (text.empty() && Attachment())
                Style_RemoveValues(File(), Style_GetPermanent(File(), PermNotes), NoteStyleIndex,
                                   {Attachment(), 0});
            Note_Set(File(), Record(), text);
            stored_ = shown_ = text;
        }
        // Also needed when nothing was written: text typed and deleted again equals shown_, but
        // the page still counts it as typed.
        DropTypedText();
        return true;
    }

    bool UndoesText() const {
        return Undo_GetAction(File()) == Undo::EditingNotes && Window_SendMessage(Edit(), EM_CANUNDO);
    }

    void Undo() override {
        // The family file's undo runs only if the typed text could be stored first.
        if (!UndoesText()) return CommitField() ? AboutPage::Undo() : void();
        const bool undone = !text_undone_;
        Window_SendMessage(Edit(), EM_UNDO);
        // Set after EM_UNDO, because the change of text may reach OnTyping, which clears the flag.
        // A second EM_UNDO takes back the first, so the flag alternates.
        text_undone_ = undone;
    }

    void UpdateUndo(Menu menu, bool right_click) const override {
        if (!UndoesText()) return AboutPage::UpdateUndo(menu, right_click);
        Undo_SetMenuText(menu, CommandUndo, !text_undone_, Undo::EditingNotes);
    }

    // ---- commands ----

    void Warn(int text) const {
        MessageBeep();
        MsgBox_Warning(window_, text);
    }

    int Room() const {
        const TextRange selection = Edit_GetSel(Edit());
        // Selected text counts as free, since an insertion replaces it: 29990 characters with 15
        // selected leave 25. A note above the limit can give a negative number, hence the tests
        // for <= 0.
        return NoteLimit - static_cast<int>(Text().size()) + selection.end - selection.start;
    }

    void Paste() {
        if (IsReadOnly()) return;
        if (Room() <= 0) return Warn(Text::NoteIsFull);
        if (!Clipboard_HasText()) return Warn(Text::NoTextToPaste);
        // The detour through UTF-8 lets NoteFile_Decode give pasted text the same CR LF line ends
        // as an imported file.
        Edit_Insert(Edit(), NoteFile_Decode(ToUtf8(Clipboard_GetText()), NoteFileType::Unicode));
    }

    FileDialog MakeFileDialog(int title, unsigned flags) const {
        return {.owner = window_,
                .filter = String_Load(Text::NoteFileTypes),
                .title = String_Load(title),
                .flags = flags | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY,
                .default_extension = Label(Name::Extension)};
    }

    void Import() {
        if (IsReadOnly()) return;
        if (!Edit_GetSel(Edit()).empty()) return Warn(Text::NothingMayBeSelected);
        if (Room() <= 0) return Warn(Text::NoteIsFull);
        FileDialog dialog = MakeFileDialog(Text::ImportNotesTitle, OFN_FILEMUSTEXIST);
        // The cast relies on the filter list and NoteFileType having the same order, both counted
        // from 1.
        if (CommDlg_GetOpenFileName(dialog))
            Edit_Insert(Edit(), NoteFile_Decode(ReadBeginning(dialog.path),
                                                static_cast<NoteFileType>(dialog.filter_index)));
    }

    void Export() {
        FileDialog dialog = MakeFileDialog(Text::ExportNotesTitle, OFN_OVERWRITEPROMPT);
        if (!CommDlg_GetSaveFileName(dialog)) return;
        SafeFile file(dialog.path);
        // Takes the field's text, so typing that isn't stored yet is exported too.
        file.Write(NoteFile_Encode(Text(), static_cast<NoteFileType>(dialog.filter_index)));
        file.Commit();
    }

    void ChooseStyle() {
        // The style is kept under the attachment's number, so without an attachment there is
        // nothing to hang it on.
        if (IsReadOnly() || !Attachment()) return;
        TextFmt_RunDialog(window_, File(),
                          {.style = Style_GetPermanent(File(), PermNotes),
                           .kind = PermNotes,
                           .qualifier = {Attachment(), 0}});
    }

    std::optional<std::u16string> stored_;  // as the file has it
    std::u16string shown_;                  // the same as the field has it: line ends may differ
    bool store_due_ = false;
    bool text_undone_ = false;  // the menu offers Redo
};

}  // namespace

std::unique_ptr<AboutPage> NotesPage_Make(MoreAbout& view) { return std::make_unique<Notes>(view); }
