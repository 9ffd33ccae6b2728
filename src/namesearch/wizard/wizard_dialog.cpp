/*
 * Runs the dialog in which the first seven people of an empty family file are typed, and writes
 * them to the file while it is still open. Leaving a field posts StoreLeftFields, and OnClick then
 * lets Store compare the fields with the file and write the differences. OK and Cancel go through
 * Store too, so cancelling keeps what was typed. The flags busy_ and ended_ keep a second pass
 * from starting during or after one.
 */
#include "namesearch/wizard/wizard_dialog.h"

#include <algorithm>
#include <map>
#include <utility>

#include "editors/relations/name_checks.h"
#include "model/fields/field_questions_dialog.h"
#include "model/kin/family_links.h"
#include "namesearch/wizard/first_people.h"
#include "platform/base/system.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "search/rules/error_dialogs.h"
#include "search/texts/record_texts.h"
#include "storage/pages/undo.h"
#include "texts/namesearch.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

bool offered = false;

// Kept with the file, not with the program, so another file can still get its wizard.
struct WizardOfFile {
    bool has_run = false;
};

// A slot's fields are 100 + 10 x slot + their place here.
constexpr FIELDCODE kFields[] = {IND_NAME, IND_DATE_0, IND_DATE_1};
constexpr int kFirstField = 100, kIdsOfSlot = 10;
// The second date of the last slot is 100 + 10 x 6 + 2 = 162.
constexpr int FieldId(int slot, int field) { return kFirstField + kIdsOfSlot * slot + field; }
enum Controls { MaleButton = 90, FemaleButton, StoreLeftFields /* no control: it is posted */ };

class WizardDialog : public DialogObject {
  public:
    explicit WizardDialog(FamilyFile& file) : file_(file) {}
    const NsWizardBlock& block() const { return block_; }

  private:
    void OnOpen() override {
        constexpr int date_length = 50;
        const auto name_length = static_cast<int>(Rec_GetTextLimit({.field = IND_NAME}));
        for (int slot = 0; slot < NsWizardBlock::kSlots; ++slot) {
            for (int field = 0; field < std::ssize(kFields); ++field)
                Edit_SetLimit(Item(FieldId(slot, field)), field ? date_length : name_length);
            OfferDates(slot);
        }
        Focus(FieldId(0, 0));
    }

    void OnNotice(int id, int notification) override {
        // Other controls are not fields; without this test the division below would give them a
        // slot.
        if (id < kFirstField || id > FieldId(NsWizardBlock::kSlots - 1, 2)) return;
        // Whole division drops the field's place: 152 gives slot 5.
        if (notification == EN_CHANGE) OfferDates((id - kFirstField) / kIdsOfSlot);
        // Storing may ask questions, and none may come while the focus is on its way.
        if (notification == EN_KILLFOCUS && !busy_) Window_PostMessage(window(), WM_COMMAND, StoreLeftFields);
    }

    void OnClick(int id) override {
        // Enter arrives as IDOK whatever has the focus; only with the focus on the button itself
        // does it mean OK.
        if (id == IDOK && Focus_Get() != Item(IDOK)) return GoOn();
        // A question asked by Store runs its own message loop, through which further commands may
        // arrive; busy_ drops them. A posted store is also dropped while the user is in another
        // program; the field still differs from the file, so a later pass finds it.
        if (busy_ || ended_ || (id == StoreLeftFields && !Task_IsActive())) return;
        busy_ = true;
        // OK asks again about everything that was refused, even if it is unchanged.
        if (id == IDOK) refused_.clear();
        // At OK and Cancel no field is left out, so the one with the focus is stored as well.
        const bool stored = Store(id == IDOK || id == IDCANCEL ? nullptr : Focus_Get());
        const bool goes_on = id == IDOK && stored && !RemindOfSex();
        busy_ = false;
        ended_ = id == IDCANCEL || goes_on;
        if (ended_) End(id == IDOK);
    }

    // Enter in a field leads on, as on the family page: this window comes only once.
    void GoOn() {
        bool passed = false;
        for (int slot = 0; slot < NsWizardBlock::kSlots; ++slot)
            for (int field = 0; field < std::ssize(kFields); ++field) {
                const int id = FieldId(slot, field);
                // Tested before passed is updated, so the field with the focus doesn't find
                // itself. Dates of nameless people are disabled and skipped: from an empty name in
                // 110 the next is 120. The sex buttons count as standing at the first name, and
                // after the last field comes OK.
                if (passed && Window_IsEnabled(Item(id))) return Focus(id);
                passed |= Focus_Get() == Item(id) || (!slot && !field && IsSexButton(Focus_Get()));
            }
        Focus(IDOK);
    }
    bool IsSexButton(Window control) const {
        return control == Item(MaleButton) || control == Item(FemaleButton);
    }

    // Titles and kinship depend on it, and the family page doesn't ask. One reminder is enough.
    bool RemindOfSex() {
        // The exchange stands last, so the reminder is used up only when it is really shown. A
        // second OK passes with the sex unknown.
        if (!block_.people[0] || SexOf(0) != SexUnknown || std::exchange(reminded_, true)) return false;
        MsgBox_StringId(window(), Text::ChooseSex, MB_OK | MB_ICONINFORMATION);
        Focus(MaleButton);
        return true;
    }

    void OfferDates(int slot) {
        Enable({FieldId(slot, 1), FieldId(slot, 2)}, !String_Trim(Text(FieldId(slot, 0))).empty());
    }

    Sex SexOf(int slot) const {
        if (slot > 0) return NsWizardBlock::SexOfAncestor(slot);
        return IsOn(MaleButton) ? SexMale : IsOn(FemaleButton) ? SexFemale : SexUnknown;
    }

    // A slot without a person reads as empty, so an empty field there equals it and Store leaves
    // it alone.
    std::u16string Stored(int slot, int field) const {
        return block_.people[slot] ? Rec_GetFieldText(file_, IndRef(block_.people[slot]), kFields[field])
                                   : std::u16string();
    }

    // All that differs from the file, but for the field that is being typed in. False when something is
    // refused: that is asked about again only when it is changed, or at OK.
    bool Store(Window being_typed) {
        for (int slot = 0; slot < NsWizardBlock::kSlots; ++slot)
            for (int field = 0; field < std::ssize(kFields); ++field) {
                const int id = FieldId(slot, field);
                const std::u16string text = field ? String_Trim(Text(id)) : Name_CollapseBlanks(Text(id));
                if (Item(id) == being_typed || text == Stored(slot, field) ||
                    (refused_.contains(id) && refused_[id] == text))
                    continue;
                // A date has no record to go to while its slot has no person.
                if (field && !block_.people[slot]) continue;
                bool stored = true;
                if (field)
                    stored = StoreField(slot, field, text);
                else
                    StoreName(slot, text);
                Undo_BeginAction(file_, 0);  // nothing else saves while a dialog is open
                if (stored) continue;
                // Read from the control again, because StoreField has just written to it; the next
                // pass compares with what stands there now.
                refused_[id] = String_Trim(Text(id));
                Focus(id);
                return false;
            }
        // The buttons may be pressed after the person was made, so the first person's sex is
        // compared at each pass that gets this far. The other slots have theirs from their place.
        if (const RecordNo first = block_.people[0]; first && Ind_GetSex(file_, first) != SexOf(0)) {
            Ind_SetSex(file_, first, SexOf(0));
            Undo_BeginAction(file_, 0);
        }
        return true;
    }

    // No name is ever refused.
    void StoreName(int slot, const std::u16string& name) {
        if (name.empty()) {
            NsWizard_RemovePerson(file_, block_, slot);
            // The dates went with the person; left standing, they would pass to whoever is typed
            // here next.
            for (int field = 0; field < std::ssize(kFields); ++field) SetText(FieldId(slot, field), {});
            return;
        }
        NsWizard_AddPerson(file_, block_, slot, SexOf(slot));
        const RecordNo person = block_.people[slot];
        // The old name must be read before storing, as both checks compare its parts with the new
        // name. For a person just added it is still empty.
        const NameValue before = Ind_GetName(file_, person);
        StoreField(slot, 0, name);
        Rel_CheckSpouseSurname(window(), file_, person, Name_GetPart(before, NameSurname));
        Rel_CheckGivenNames(window(), file_, person, Name_GetPart(before, NameGiven));
    }

    bool StoreField(int slot, int field, std::u16string text) {
        const RecordRef person = IndRef(block_.people[slot]);
        DialogQuestions questions(file_, window());
        const bool stored = Rec_SetFieldText(file_, person, kFields[field], 0, text, &questions);
        SetText(FieldId(slot, field), text);
        if (!stored) return false;
        // What the user corrects there may be anybody's.
        std::map<int, std::u16string> before = StoredTexts();
        if (DataErr_CheckEntry(window(), file_, person, kFields[field]))
            for (const auto& [id, now] : StoredTexts())
                if (now != before[id]) SetText(id, now);
        return true;
    }

    std::map<int, std::u16string> StoredTexts() const {
        std::map<int, std::u16string> texts;
        for (int slot = 0; slot < NsWizardBlock::kSlots; ++slot)
            for (int field = 0; field < std::ssize(kFields); ++field)
                texts[FieldId(slot, field)] = Stored(slot, field);
        return texts;
    }

    FamilyFile& file_;
    NsWizardBlock block_;
    // The text that was refused last, under the control's id.
    std::map<int, std::u16string> refused_;  // by field
    bool busy_ = false, ended_ = false, reminded_ = false;
};

}  // namespace

void NsWizard_Offer(bool on) { offered = on; }

// Needs a file that can be written to and has no people, in an edition other than the two named,
// and a wizard that hasn't run for it yet.
bool NsWizard_IsDue(const AppState& app) {
    const FamilyFile* file = app.file.get();
    return offered && file && Ind_GetCount(*file) == 0 && !file->IsReadOnly() && !app.archive_mode &&
           !File_State<WizardOfFile>(*file).has_run && Vkw_Edition() != EditionSmallViewer &&
           Vkw_Edition() != EditionArchive;
}

void NsWizard_Run(AppState& app) {
    FamilyFile& file = *app.file;
    // Set before the dialog opens, so the wizard isn't due again while it runs or after it was
    // cancelled.
    File_State<WizardOfFile>(file).has_run = true;
    WizardDialog dialog(file);
    const bool finished = dialog.Run("VKWDlgFirstPeople", app.main_window) == 1;
    const auto& people = dialog.block().people;
    // Finds the first slot that isn't 0: if only the parents were typed, the father becomes the
    // current person.
    if (const auto first = std::ranges::find_if(people, std::identity()); first != people.end())
        Main_SetCurrent(app, *first, Rec_GetPrefMarriage(file, *first));
    if (finished) MsgBox_StringId(app.main_window, Text::ClosingPage, MB_OK | MB_ICONINFORMATION);
}
