/*
 * Decides whether a typed name may take the place of a stored one, and warns about a doubtful
 * given name or surname once it is stored. Nothing here writes to the file: Rel_ConfirmRename only
 * answers yes or no, and the storing is left to its caller. It uses Rel_IsRename to let an
 * unchanged name through, and ChooseQuestion to find the relative who best shows whose name would
 * be lost. The two checks read the name back from the file, so they must run after the storing,
 * with the earlier part handed in for comparison.
 */
#include "editors/relations/name_checks.h"

#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/names/name_format.h"
#include "platform/base/text/locale.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/editors.h"
#include "texts/shared.h"

namespace {

bool SameWords(std::u16string_view a, std::u16string_view b) {
    return Locale_StringCompare(a, b, IgnoreCase) == 0;
}

struct Question {
    int text;
    RecordNo relative;
};

// A spouse from another family wins at once, then a child, then a parent, then the individual's
// own name. With marriages 10 (shown), 11 (only child 5) and 12 (spouse 7), the answer is spouse
// 7, although child 5 was met first.
Question ChooseQuestion(const FamilyFile& file, RecordNo individual, RecordNo shown, bool by_parents) {
    RecordNo child = 0;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        if (marriage == shown) continue;
        if (const RecordNo spouse = Rec_GetSpouse(file, individual, marriage))
            return {Text::AskWithSpouse, spouse};
        // No return here, because a later marriage may still have a spouse to name.
        if (const RecordNo first = Rec_GetChild(file, marriage, 1)) child = first;
    }
    if (child) return {Text::AskWithChild, child};
    // When the family shown is the first parents' family, its parents are no help in telling who
    // is meant.
    if (by_parents && Rec_GetFirstParents(file, individual) != shown)
        for (const RecordNo parent :
             {Rec_GetFather(file, individual, false), Rec_GetMother(file, individual, false)})
            if (parent) return {Text::AskWithParent, parent};
    return {Text::AskOwnName, individual};
}

}  // namespace

// Somebody without a stored name can't be renamed. The typed text is trimmed and converted first,
// so that two values of the same form are compared.
bool Rel_IsRename(const FamilyFile& file, RecordNo individual, std::u16string_view typed) {
    const NameValue stored = Ind_GetName(file, individual);
    return !Name_IsEmpty(stored) && Name_SetText(String_Trim(typed)) != stored;
}

bool Rel_ConfirmRename(Window owner, FamilyFile& file, RecordNo individual, RecordNo marriage,
                       std::u16string_view typed, Rename how) {
    const std::u16string text = String_Trim(typed);
    if (text.empty()) {
        // An empty name is turned down in every mode, but with Refuse nobody is there to read the
        // message.
        if (how != Rename::Refuse) MsgBox_StringId(owner, Text::EmptyName, MB_OK | MB_ICONINFORMATION);
        return false;
    }
    // This comes before the mode is looked at, so an unchanged name passes even with Refuse.
    if (!Rel_IsRename(file, individual, text)) return true;
    if (how == Rename::Refuse) return false;
    if (how != Rename::Allow) {
        const Question question = ChooseQuestion(file, individual, marriage, how == Rename::Ask);
        // No is the default button, so a hasty Enter keeps the stored name.
        if (MsgBox_StringId(owner, question.text, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, {},
                            {text, Rec_IndName(file, question.relative, NameFull)}) != IDYES) {
            MsgBox_StringId(owner, Text::NotRenamed, MB_OK | MB_ICONINFORMATION);
            return false;
        }
    }
    return true;
}

void Rel_CheckGivenNames(Window owner, const FamilyFile& file, RecordNo individual,
                         std::u16string_view given_before, int occurrence) {
    const NameValue name = Ind_GetName(file, individual, IND_NAME, occurrence);
    const std::u16string_view given = Name_GetPart(name, NameGiven);
    if (!SameWords(given, given_before) && !Name_CheckGivenWords(given))
        MsgBox_Warning(owner, occurrence ? Text::NoGivenNameInAlternate : Text::NoGivenName);
}

void Rel_CheckSpouseSurname(Window owner, const FamilyFile& file, RecordNo individual,
                            std::u16string_view surname_before, int occurrence) {
    const NameValue name = Ind_GetName(file, individual, IND_NAME, occurrence);
    const std::u16string_view surname = Name_GetPart(name, NameSurname);
    // A surname that differs only in case counts as unchanged.
    if (surname.empty() || SameWords(surname, surname_before)) return;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        const RecordNo spouse = Rec_GetSpouse(file, individual, marriage);
        if (!spouse || !SameWords(surname, Name_GetPart(Ind_GetName(file, spouse), NameSurname))) continue;
        MsgBox_StringId(owner, occurrence ? Text::SpousesSurnameInAlternate : Text::SpousesSurname,
                        MB_OK | MB_ICONEXCLAMATION, {},
                        {Rec_IndName(file, individual, NameFull),
                         String_Load(Text::PossessiveBySex + Ind_GetSex(file, individual)),
                         Rec_IndName(file, spouse, NameFull)});
        // One warning is enough, even if several spouses have this surname.
        return;
    }
}
