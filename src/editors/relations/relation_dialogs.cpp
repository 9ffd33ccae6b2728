// The user answers the People commands' questions.

#include "editors/relations/relatives_dialogs.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/index/people_index_dialog.h"

// The order of the tones in the enum counts here: what stands before Proposal is asked with Yes
// and No, the rest with OK and Cancel. A tone put in between would take its buttons from its
// place.
bool RelationDialogs::Confirm(const std::u16string& text, Tone tone) {
    const unsigned icon = tone == Warning || tone == Advice ? MB_ICONEXCLAMATION
                          : tone == Reminder                ? MB_ICONINFORMATION
                                                            : MB_ICONQUESTION;
    if (tone >= Proposal) return MsgBox_String(owner_, text, MB_OKCANCEL | icon) == IDOK;
    // No is the default button, so a hasty Enter on a Question or Warning gives false.
    return MsgBox_String(owner_, text, MB_YESNO | MB_DEFBUTTON2 | icon) == IDYES;
}

bool RelationDialogs::WithSiblings(const std::u16string& text, bool) { return Confirm(text, Question); }

// With nobody selected at first, the order of the index is fixed, since can_change_options follows
// `selected`.
RecordNo RelationDialogs::Choose(const PersonWanted& wanted) {
    return IndIndex_Run(owner_, file_,
                        {.title = wanted.title,
                         .selected = wanted.selected,
                         .can_go_to_family = false,
                         .can_change_options = wanted.selected != 0,
                         .help_topic = wanted.help})
        .individual;
}

ParentLink RelationDialogs::SetRelationship(RecordNo child, const ParentLink& link, bool with_siblings) {
    return RelDlg_SetRelationship(owner_, file_, child, link, with_siblings);
}

void RelationDialogs::Tell(const std::u16string& text) {
    MsgBox_String(owner_, text, MB_OK | MB_ICONINFORMATION);
}

// The box has just an OK button, so the answer is true every time and the user gets another try.
bool RelationDialogs::Reject(const std::u16string& text, std::string_view) {
    MsgBox_String(owner_, text, MB_OK | MB_ICONEXCLAMATION);
    return true;
}
