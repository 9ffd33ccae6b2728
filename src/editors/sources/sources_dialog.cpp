// Sources: the citations of one fact.

#include "editors/sources/browsing_dialog.h"
#include "editors/sources/source_dialogs.h"
#include "model/fields/fields.h"
#include "model/names/record_names.h"
#include "model/sources/footnote.h"
#include "platform/base/text/direction.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "storage/file/preferences.h"
#include "texts/editors.h"
#include "viewkit/fastfields/completion_edit.h"

namespace {

// Shows the citations of one fact one at a time and lets the user edit, add, delete and browse
// them. The fields are only a view: CommitFields hands what was typed to the CitationEdit, which
// holds the citation shown, and Store asks it to put that citation away. Both must succeed before
// the dialog moves to another citation or closes with OK. After each change ShowWhatFollows brings
// the footnote and the buttons up to date, as they depend on the other fields.
constexpr int TextField = 1014, PageField = 1015, FootnoteField = 1016, RestoreButton = 1018,
              IncludeBox = 1024, EditSourceButton = 1026;
constexpr int TitleLimit = 150, TextLimit = 2000, PageLimit = 256;

constexpr unsigned YesOrNo = MB_YESNO | MB_ICONQUESTION, Warning = MB_OK | MB_ICONEXCLAMATION;

class SourcesDialog : public BrowsingDialog {
  public:
    SourcesDialog(FamilyFile& file, const CitedFact& fact, CitationEdit& edit, bool read_only)
        : file_(file), fact_(fact), edit_(edit), read_only_(read_only) {}

  private:
    void OnOpen() override {
        FastField_Attach(&file_, Item(TitleField), SRC_TITLE);
        ShowCitation();
    }

    // Fills the window from the citation edit_ shows now. The position can lie one behind the
    // count, for a citation not yet among the stored ones; there is nothing to delete then, so the
    // delete button is off.
    void ShowCitation() {
        const Citation& citation = edit_.Shown();
        const RecordRef record = fact_.record;
        const std::u16string whose = record.marriage ? Rec_CoupleName(file_, record.number, 0, {})
                                                     : Rec_IndName(file_, record.number, NameFull);
        Window_SetText(window(), Text_Sentence(String_Load(Text::CitationCaption),
                                               {PositionText(edit_.Position(), edit_.Count()),
                                                Field_FactCaption(file_, fact_.code), whose}));
        Load(TitleField, Title(), TitleLimit, read_only_);
        Load(PageField, citation.page, PageLimit, read_only_);
        Load(TextField, citation.text, TextLimit, read_only_);
        SetOn(IncludeBox, citation.shows_text);
        EnableMoves(edit_.Position(), edit_.Count());
        Enable({int{NewButton}, IncludeBox}, !read_only_);
        Enable({DeleteButton}, !read_only_ && edit_.Position() <= edit_.Count());
        ShowWhatFollows();
        FocusTo(TitleField);
    }

    void ShowWhatFollows() {
        // A footnote that already stands in the field isn't loaded again; an empty one always is.
        if (const std::u16string footnote = edit_.Footnote();
            footnote != Window_GetText(Item(FootnoteField)) || footnote.empty())
            Load(FootnoteField, footnote, FootnoteMaxLength, read_only_);
        // Only a footnote of the citation's own can be given up for the automatic one, so the
        // button is off while that field is empty.
        Enable({RestoreButton}, !read_only_ && !edit_.Shown().footnote.empty());
        Enable({EditSourceButton}, edit_.Shown().source != 0);
        Enable({FindButton}, !read_only_ && SourceNdx_GetCount(file_) > 0);
    }

    std::u16string Title() const override { return edit_.Source().title; }

    // Decides what a changed title means; false leaves the source as it was. Empty drops the
    // source after a question. A title that compares equal to the old one only changes its
    // spelling. For a different one the user chooses: Yes renames the master source, No cites the
    // one with that title, Cancel does neither. Without an old title there is nothing to rename,
    // so No is taken without asking.
    bool ChangeTitle(const std::u16string& typed) override {
        const std::u16string old = Title();
        if (typed.empty()) {
            if (Ask(Text::DropSource, YesOrNo, {old}) != IDYES) return false;
            edit_.TakeSource(0);
            return true;
        }
        if (!old.empty() && DBPrefsCompareText(file_, typed, old) == 0) {  // only written otherwise
            MasterSource fields = edit_.Source();
            fields.title = typed;
            edit_.SetSourceFields(fields);
            return true;
        }
        const int answer =
            old.empty() ? IDNO : Ask(Text::RenameOrOther, MB_YESNOCANCEL | MB_ICONQUESTION, {typed, old});
        if (answer == IDNO) edit_.TakeSourceByTitle(typed);
        // RenameSource refuses a title it can't take; the user is told, and the title counts as
        // not accepted.
        if (answer == IDYES && !edit_.RenameSource(typed))
            return Ask(Text::RenamedSourceTaken, Warning, {typed}), false;
        return answer != IDCANCEL;
    }

    // The footnote first: whether it is the automatic one is judged by what it was made from.
    bool CommitFields() {
        // A message box takes the focus from the field, and EN_KILLFOCUS would lead back here
        // through OnNotice while the first question is still open.
        if (asking_) return false;
        if (const auto footnote = TakeTyped(FootnoteField)) edit_.SetFootnote(*footnote);
        if (const auto page = TakeTyped(PageField)) edit_.SetPage(*page);
        if (const auto text = TakeTyped(TextField)) edit_.SetText(*text);
        const bool taken = CommitTitle();
        // Also needed when the title was refused, because page, text and footnote have been taken
        // by then.
        ShowWhatFollows();
        return taken;
    }

    bool Store() {
        const CitationEdit::Result result = edit_.Store();
        if (result != CitationEdit::Stored)
            Ask(result == CitationEdit::Emptied ? Text::Emptied : Text::CitationsTooLong, Warning);
        return result == CitationEdit::Stored;
    }

    void Find() {
        const RecordNo cited = edit_.Shown().source;
        const RecordNo picked = SrcNdx_Run(window(), file_, cited);
        if (!picked) return FocusTo(TitleField);
        // Replacing a source that is already cited needs the user's consent; a citation without
        // one takes the pick at once. Picking the same source again changes nothing.
        if (picked != cited && (!cited || Ask(Text::TakePicked, MB_OKCANCEL | MB_ICONQUESTION,
                                              {Cite_GetSourceTitle(file_, picked), Title()}) == IDOK))
            edit_.TakeSource(picked);
        SetText(TitleField, Title());
        FocusTo(PageField);
    }

    void EditSource() {
        if (const RecordNo source = edit_.Shown().source)
            if (const auto fields =
                    SrcEdit_RunForCitation(window(), file_, source, edit_.Source(), read_only_))
                edit_.SetSourceFields(*fields);
        FocusTo(TitleField);
    }

    // Every button first takes what was typed, and a refused title stops it. Cases that change the
    // shown citation in place break, to reach ShowWhatFollows; those that leave or reload the
    // dialog return.
    void OnClick(int id) override {
        if (!CommitFields()) return;
        switch (id) {
            case IDOK:
                if (Store()) End(IDOK);
                return;
            case IDCANCEL: return End(IDCANCEL);
            case DeleteButton:
                if (Ask(Text::AskDeleteCitation, YesOrNo | MB_DEFBUTTON2) != IDYES) return;
                // When Delete leaves no citation to show, the dialog closes.
                return edit_.Delete() ? ShowCitation() : End(IDOK);
            case FindButton: Find(); break;
            case EditSourceButton: EditSource(); break;
            case IncludeBox: edit_.SetShowsText(IsOn(IncludeBox)); break;
            case RestoreButton:
                if (Ask(Text::AskRestore, YesOrNo) == IDYES) edit_.SetFootnote({});
                FocusTo(FootnoteField);
                break;
            default:
                if (!IsMove(id) || !Store()) return;
                // Position and count are read only after Store, which may have changed them.
                edit_.Show(TargetOf(id, edit_.Position(), edit_.Count()));
                return ShowCitation();
        }
        ShowWhatFollows();
    }

    void OnNotice(int id, int notification) override {
        // Whoever goes to another program, to look the title up, hasn't finished it.
        if (notification == EN_KILLFOCUS && Task_IsActive()) CommitFields();
        // The button follows the typed title before it is committed. Its click runs CommitFields
        // first, so the source is settled by the time EditSource looks for it.
        if (notification == EN_UPDATE && id == TitleField)
            Enable({EditSourceButton}, !String_Trim(Window_GetText(Item(TitleField))).empty());
    }

    FamilyFile& file_;
    CitedFact fact_;
    // Belongs to Src_RunSourcesDialog and outlives the dialog, which still needs it for Finish.
    CitationEdit& edit_;
    bool read_only_;
};

}  // namespace

// A fact without a record, or one whose field holds no citations, only gets a beep. Finish runs
// however the dialog was closed, since browsing may have stored citations before a Cancel.
bool Src_RunSourcesDialog(Window owner, FamilyFile& file, const CitedFact& fact, const SourceEditing& how) {
    if (!fact.record.number ||
        Field_GetType(Field_FactPart(fact.code, FactCitations)) != FieldType::Citations)
        return MessageBeep(), false;
    CitationEdit edit(file, fact, how.in_callers_action);
    SourcesDialog(file, fact, edit, how.read_only || file.IsReadOnly()).Run("VKWDlgSource", owner);
    return edit.Finish();
}

std::u16string Src_GetMark(bool cited) { return cited ? String_Load(Text::CitedMark) : std::u16string(); }
