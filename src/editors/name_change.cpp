/*
 * Decides whether a name typed over a stored one may take its place. Name_MayReplace settles the
 * plain cases alone: blank text is refused, and a first or unchanged name passes without a
 * question. For a real change it lets ChooseQuestion pick the relative to mention, then asks yes
 * or no. The name itself is not written here; that is left to the caller.
 */
#include "editors/name_change.h"

#include "model/family_links.h"
#include "model/field_text.h"
#include "model/name_format.h"
#include "platform/base/locale.h"
#include "platform/ui/msgbox.h"
#include "storage/undo.h"

namespace {

constexpr int EmptyText = 6000, NotRenamedText = 6002;
constexpr int AskOwnName = 6001, AskWithParent = 6003, AskWithSpouse = 6004, AskWithChild = 6028;
constexpr int RenameAction = 53;

struct Question {
    int text;
    RecordNo relative;
};

// A spouse from another marriage wins at once. A child is only remembered, since a later marriage
// may still yield a spouse.
Question ChooseQuestion(const FamilyFile& file, RecordNo individual, RecordNo shown) {
    RecordNo child = 0;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        if (marriage == shown) continue;
        if (const RecordNo spouse = Rec_GetSpouse(file, individual, marriage)) return {AskWithSpouse, spouse};
        if (const RecordNo first = Rec_GetChild(file, marriage, 1)) child = first;
    }
    if (child) return {AskWithChild, child};
    // In the parents' own family both are skipped, as they belong to the marriage already shown.
    if (Rec_GetFirstParents(file, individual) != shown)
        for (const RecordNo parent :
             {Rec_GetFather(file, individual, false), Rec_GetMother(file, individual, false)})
            if (parent) return {AskWithParent, parent};
    return {AskOwnName, individual};
}

}  // namespace

bool Name_MayReplace(FamilyFile& file, RecordNo individual, std::u16string_view typed, RecordNo marriage,
                     Window owner, bool interactive) {
    const std::u16string text = String_Trim(typed);
    if (text.empty()) {
        if (interactive) MsgBox_StringId(owner, EmptyText, MB_OK | MB_ICONINFORMATION);
        return false;
    }
    const NameValue stored = Ind_GetName(file, individual);
    if (Name_IsEmpty(stored) || Name_SetText(text) == stored) return true;
    if (!interactive) return false;
    const Question question = ChooseQuestion(file, individual, marriage);
    // No is the default button, so a hasty Enter keeps the stored name.
    const int answer = MsgBox_StringId(owner, question.text, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, {},
                                       {text, Rec_IndName(file, question.relative, NameFull)});
    if (answer != IDYES) {
        MsgBox_StringId(owner, NotRenamedText, MB_OK | MB_ICONINFORMATION);
        return false;
    }
    // Begun only after the yes, so a refusal leaves no action behind.
    Undo_BeginAction(file, RenameAction);
    return true;
}
