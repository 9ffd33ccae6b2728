// Master Source: all sources in the order of their titles, or the one that a citation names.

#include <algorithm>

#include "editors/sources/browsing_dialog.h"
#include "editors/sources/source_dialogs.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"
#include "texts/editors.h"
#include "texts/shared.h"
#include "viewkit/fastfields/completion_edit.h"

namespace {

constexpr int MediumCombo = 1019, TitleLimit = 150;
// One row for each plain text field; the loops that attach, load, enable and save go through it. A
// field with 0 for `words` gets no completion. Title and medium have rules of their own and are
// handled apart.
constexpr struct {
    int id;
    std::u16string MasterSource::*text;
    int limit;
    FIELDCODE words;  // that complete it
} kFields[] = {
    {1012, &MasterSource::author, 256, SRC_AUTHOR}, {1013, &MasterSource::publication, 256, SRC_PUBFACTS},
    {1020, &MasterSource::call_number, 256, 0},     {1021, &MasterSource::location, 256, SRC_LOCATION},
    {1022, &MasterSource::comments, 2000, 0},       {1023, &MasterSource::quality, 256, 0},
};

constexpr unsigned YesOrNo = MB_YESNO | MB_ICONQUESTION, Warning = MB_OK | MB_ICONEXCLAMATION;

// Runs in one of two ways. Browse walks through the file's sources and saves when the user moves
// on or presses OK. EditOne shows a single source for a citation, with its title locked, and hands
// the changed fields back unwritten.
class MasterSourceDialog : public BrowsingDialog {
  public:
    MasterSourceDialog(FamilyFile& file, bool read_only)
        : file_(file), action_(file, false), read_only_(read_only || file.IsReadOnly()) {}

    bool Browse(Window owner) {
        Read(SourceNdx_GetAt(file_, 0));
        Run(Template, owner);
        // Asks the action, not the button: sources saved before a move stay saved when the dialog
        // is cancelled later.
        return action_.HasChanged();
    }

    // Shows the caller's fields, which may differ from those in the file, so Read isn't called.
    // The result is empty on Cancel, and on OK when nothing was changed.
    std::optional<MasterSource> EditOne(Window owner, RecordNo source, const MasterSource& fields) {
        from_citation_ = true;
        source_ = source;
        fields_ = fields;
        return Run(Template, owner) == IDOK && changed_ ? std::optional(fields_) : std::nullopt;
    }

  private:
    static constexpr const char* Template = "VKWDlgEditSource";

    int Count() const { return static_cast<int>(SourceNdx_GetCount(file_)); }
    // The index counts from 0 and the dialog from 1. A new source stands behind the last: with
    // five sources it is 6.
    int Position() const {
        return 1 + (source_ ? static_cast<int>(SourceNdx_Find(file_, source_).position) : Count());
    }
    std::u16string Title() const override { return fields_.title; }

    void OnOpen() override {
        for (const auto& field : kFields)
            if (field.words) FastField_Attach(&file_, Item(field.id), field.words);
        ShowSource();
    }

    void Read(RecordNo source) {
        source_ = source;
        fields_ = Cite_ReadSource(file_, source);
        changed_ = false;
    }

    void GoTo(int position) {
        // The lower bound keeps 0, which comes after the last source was deleted, from becoming a
        // huge unsigned index. New arrives as count + 1, one past the index's last entry.
        Read(SourceNdx_GetAt(file_, static_cast<std::uint32_t>(std::max(position, 1) - 1)));
        ShowSource();
    }

    void ShowSource() {
        Load(TitleField, fields_.title, TitleLimit, read_only_ || from_citation_);
        for (const auto& field : kFields) Load(field.id, fields_.*field.text, field.limit, read_only_);
        ShowMedium();
        ShowPlace();
        // From a citation the title can't be edited, so the first field after it gets the focus.
        FocusTo(from_citation_ ? kFields[0].id : TitleField);
    }

    // An imported source may have a medium that the list lacks.
    void ShowMedium() const {
        const Window combo = Item(MediumCombo);
        Combo_Clear(combo);
        for (int text = Text::FirstMedium; text <= Text::LastMedium; ++text)
            Combo_Add(combo, String_Load(text));
        const std::u16string medium =
            fields_.medium.empty() ? String_Load(Text::UsualMedium) : fields_.medium;
        const int row = Combo_FindExact(combo, medium);
        // A medium that isn't found is added to the list, and its new row is selected.
        Combo_SetSel(combo, row >= 0 ? row : Combo_Add(combo, medium));
    }

    void ShowPlace() const {
        const int position = Position(), count = Count();
        Window_SetText(window(), Text_Format(String_Load(Text::MasterSourceCaption),
                                             {source_ ? PositionText(position, count) + u": " + fields_.title
                                                      : String_Load(Text::New)}));
        // Position 1 of 1 has neither a previous nor a next source, so all the move buttons are
        // disabled.
        from_citation_ ? EnableMoves(1, 1) : EnableMoves(position, count);
        Enable({FindButton}, !from_citation_ && count > 0);
        Enable({NewButton}, !from_citation_ && !read_only_);
        Enable({DeleteButton}, !from_citation_ && !read_only_ && source_);
        EnableFields();
    }

    // A new source begins with its title.
    void EnableFields() const {
        // Looks at the text in the title's field, not at fields_.title, so the other fields open
        // and close while the user is typing.
        const bool there = source_ || !String_Trim(Window_GetText(Item(TitleField))).empty();
        for (const auto& field : kFields) Enable({field.id}, there);
        // Read-only edit fields stay enabled, since Load has locked them; the combo has to be
        // disabled instead.
        Enable({MediumCombo}, there && !read_only_);
    }

    bool ChangeTitle(const std::u16string& typed) override {
        if (typed.empty()) return Ask(Text::TitleNeeded, Warning), false;
        const RecordNo other = Cite_FindSourceByTitle(file_, typed);
        // A stored source may take a title that another one has, after a question in Rename. For a
        // new source such a title is refused.
        if (source_) return Rename(typed, other && other != source_);
        // Nothing is written yet: Save makes the source with this title.
        if (!other) return fields_.title = typed, true;
        Ask(Text::MasterSourceTaken, Warning, {typed});
        // With the first title nothing else is typed yet that the other source would push aside.
        if (fields_.title.empty()) {
            // The other source takes the place of the new one. The false below still stops the
            // button that was pressed, so the user sees first what he has got.
            Read(other);
            ShowSource();
        }
        return false;
    }

    bool Rename(const std::u16string& title, bool taken) {
        // Only written otherwise: nobody is asked, and it is kept with the other fields.
        if (DBPrefsCompareText(file_, title, fields_.title) == 0) {
            fields_.title = title;
            changed_ = true;
            ShowPlace();
            return true;
        }
        // A source that had no title gets one without this question.
        if (!fields_.title.empty() &&
            Ask(Text::AskRenameMasterSource, YesOrNo, {title, fields_.title}) != IDYES)
            return false;
        if (taken && Ask(Text::AskSameTitle, MB_OKCANCEL | MB_ICONEXCLAMATION, {title}) != IDOK) return false;
        // Read afresh, so that the title alone is written. Other edits stay in fields_, and
        // changed_ still tells Save about them.
        MasterSource stored = Cite_ReadSource(file_, source_);
        fields_.title = stored.title = title;
        Cite_WriteSource(action_.Change(), source_, stored);
        // The sources are ordered by title, so the new one may have moved this source to another
        // position.
        ShowPlace();
        return true;
    }

    // Only what the user has changed is written.
    void Save() {
        for (const auto& field : kFields) {
            FastField_Learn(Item(field.id));
            if (const auto typed = TakeTyped(field.id)) {
                fields_.*field.text = String_Trim(*typed);
                changed_ = true;
            }
        }
        // A new source without a title is dropped. One that has a title goes on even with changed_
        // false, because ChangeTitle doesn't set that for a new source.
        if (!source_ && fields_.title.empty()) return;
        if (source_ && !changed_) return;
        // ShowMedium selects the usual medium when there is none, so what was shown is what gets
        // stored.
        if (fields_.medium.empty()) fields_.medium = String_Load(Text::UsualMedium);
        // Nothing is written for a citation, and changed_ stays set: EditOne needs it to tell
        // whether to return the fields.
        if (from_citation_) return;
        if (source_)
            Cite_WriteSource(action_.Change(), source_, fields_);
        else
            source_ = Cite_NewSourceWithFields(action_.Change(), fields_);
        changed_ = false;
    }

    void Delete() {
        const std::uint32_t uses = Source_GetUseCount(file_, source_);
        if (Ask(uses ? Text::AskDeleteCitedSource : Text::AskDeleteMasterSource, YesOrNo | MB_DEFBUTTON2,
                {fields_.title, static_cast<long long>(uses)}) != IDYES)
            return;
        // Taken while the source is still in the index. After deleting 5 of 5, min(5, 4) shows 4;
        // after 2 of 5, position 2 holds the next source.
        const int position = Position();
        const CursorScope wait;  // its citations are looked for in the whole file
        Cite_DeleteSource(action_.Change(), source_);
        GoTo(std::min(position, Count()));
    }

    void OnClick(int id) override {
        // The title is judged before the button acts, and a refusal stops the button. The field
        // then shows the title kept and no longer counts as modified, so pressing again works.
        if (!CommitTitle()) return;
        if (id == IDCANCEL) return End(IDCANCEL);
        // Comes before Save, as edits to a source about to be deleted needn't be written.
        if (id == DeleteButton) return Delete();
        Save();
        if (id == IDOK) return End(IDOK);
        // Position and count are asked after Save, so a source just made is included in both.
        if (IsMove(id)) return GoTo(TargetOf(id, Position(), Count()));
        if (id != FindButton) return;
        // If nothing is picked, the current source stays and is shown again.
        if (const RecordNo picked = SrcNdx_Run(window(), file_, source_)) Read(picked);
        ShowSource();
    }

    void OnNotice(int id, int notification) override {
        // When the focus goes to another program, no question is asked; the title waits for the
        // next click or loss of focus.
        if (id == TitleField && notification == EN_KILLFOCUS && Task_IsActive()) CommitTitle();
        if (id == TitleField && notification == EN_UPDATE) EnableFields();
        if (id == MediumCombo && notification == CBN_SELCHANGE) {
            // Read from the selected row, because at this notice the combo's own text may still be
            // the old one.
            fields_.medium = Combo_GetText(Item(id), Combo_GetSel(Item(id)));
            changed_ = true;
        }
    }

    FamilyFile& file_;
    SourceAction action_;
    bool read_only_;
    bool from_citation_ = false;
    RecordNo source_ = 0;  // 0: a new one
    MasterSource fields_;
    bool changed_ = false;  // since they were read
};

}  // namespace

bool Src_EditMasterSources(Window owner, FamilyFile& file, bool read_only) {
    return MasterSourceDialog(file, read_only).Browse(owner);
}

std::optional<MasterSource> SrcEdit_RunForCitation(Window owner, FamilyFile& file, RecordNo source,
                                                   const MasterSource& fields, bool read_only) {
    return MasterSourceDialog(file, read_only).EditOne(owner, source, fields);
}
