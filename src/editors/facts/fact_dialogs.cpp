/*
 * Puts the questions of a facts page into dialogs. NameQuestion serves three of them with one
 * class: it is filled when it opens, and its Run gives the id of the button that ended it, so that
 * everything but IDOK counts as no. The other questions go on to the checks for relations and for
 * data errors, with the same owner window.
 */
#include "editors/facts/fact_dialogs.h"

#include "editors/relations/name_checks.h"
#include "platform/base/settings/settings.h"
#include "search/rules/error_dialogs.h"
#include "texts/editors.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr char Section[] = "Preferences", ConfirmKey[] = "FactNameConfirm";

// The three dialogs are a text and buttons; the first can be switched off.
class NameQuestion : public DialogObject {
  public:
    explicit NameQuestion(std::u16string text, int focus = IDOK, int help = 0)
        : text_(std::move(text)), focus_(focus), help_(help) {}

  private:
    static constexpr int NeverAgainBox = 100, Question = 101;

    void OnOpen() override {
        SetText(Question, text_);
        if (help_) SetHelpTopic(help_);
        Focus(focus_);
    }

    void OnClick(int id) override {
        // The box counts only together with OK; ticking it and then cancelling leaves the setting
        // as it was.
        if (id == IDOK && IsOn(NeverAgainBox)) Ini_PutBool(Section, ConfirmKey, false);
        if (id == IDOK || id == IDCANCEL) End(id);
    }

    std::u16string text_;
    int focus_, help_;
};

}  // namespace

bool FactDialogs::ConfirmNewFact(const std::u16string& name) {
    // Once the key is stored as false, the answer is yes without a dialog.
    return !Ini_GetBool(Section, ConfirmKey, true) ||
           NameQuestion(Text_Format(String_Load(Text::AskNewFact), {name})).Run("VKWDlgFactName", owner_) ==
               IDOK;
}

bool FactDialogs::RenameForAll(const std::u16string& old_name, const std::u16string& name) {
    // The focus starts on Cancel, because a yes changes the facts of other people too.
    return NameQuestion(Text_Format(String_Load(Text::AskRenameFact), {old_name, name}), IDCANCEL)
               .Run("VKWDlgFactChangeName", owner_) == IDOK;
}

void FactDialogs::TellOtherKind(bool on_marriage) {
    constexpr int help_on_individual = 19710000, help_on_marriage = 19740000;
    NameQuestion(String_Load(on_marriage ? Text::NotOnMarriage : Text::NotOnIndividual), IDOK,
                 on_marriage ? help_on_marriage : help_on_individual)
        .Run("VKWDlgFactMrgOnInd", owner_);
}

bool FactDialogs::ConfirmRename(RecordNo individual, const std::u16string& name) {
    return Rel_ConfirmRename(owner_, file_, individual, marriage_, name, Rename::AskOnFactsPage);
}

void FactDialogs::NameStored(RecordNo individual, int occurrence, const NameValue& before) {
    // The file holds the new name by now, so the old surname and given names can only come from
    // `before`.
    Rel_CheckSpouseSurname(owner_, file_, individual, Name_GetPart(before, NameSurname), occurrence);
    Rel_CheckGivenNames(owner_, file_, individual, Name_GetPart(before, NameGiven), occurrence);
    // Last, because what is corrected here gives the other names other places.
    DataErr_CheckEntry(owner_, file_, IndRef(individual), IND_NAME, occurrence);
}

void FactDialogs::DateStored(RecordNo individual) {
    DataErr_CheckEntry(owner_, file_, IndRef(individual), IND_DATE_0);
}
