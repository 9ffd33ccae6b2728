#pragma once
// Dialogs that choose among the relatives of one individual: which spouse, which parents, or new ones.
//
// The preferred spouse and the preferred parents, which the user can change there, are stored by the dialogs;
// everything else is the caller's.

#include "editors/family/family_entry.h"
#include "editors/relations/relation_questions.h"
#include "platform/ui/windows/window.h"

struct SpouseQuestion {
    RecordNo marriage = 0;  // selected at first; 0: the preferred one
    bool can_create = false;
    bool read_only = false;
    bool to_copy_to = false;  // for what a name search found: who is preferred doesn't matter there
};
struct SpouseChoice {
    RecordNo marriage = 0;  // 0: nothing was chosen
    bool create = false;    // the user wants a new spouse
    bool acts = false;      // an action has begun: for that, or for another order or preference
};
// When only an existing marriage can be chosen and there is no choice, nothing is shown.
SpouseChoice RelDlg_ChooseSpouse(FamilyFile& file, RecordNo individual, const SpouseQuestion& question,
                                 Window owner);

struct ParentsChoice {
    RecordNo marriage = 0;
    bool create = false;
    NewParents parents;  // with `create`
    bool acts = false;   // as in SpouseChoice
};
// `position`: the parents' family selected at first.
ParentsChoice RelDlg_OtherParents(FamilyFile& file, RecordNo individual, int position, bool read_only,
                                  Window owner, bool can_create = true);

// Two new parents, or one beside the father or mother of `current`. False: the user gave up.
bool RelDlg_NewParents(const FamilyFile& file, RecordNo individual, const ParentLink& current,
                       NewParents& parents, Window owner);

// The child's ties to the parents of the link's family, as the user sets them. Nothing is stored.
ParentLink RelDlg_SetRelationship(Window owner, const FamilyFile& file, RecordNo child, ParentLink link,
                                  bool with_siblings);

// The user, as the People commands ask him.
class RelationDialogs : public RelationQuestions {
  public:
    RelationDialogs(FamilyFile& file, Window owner) : file_(file), owner_(owner) {}

    bool Confirm(const std::u16string& text, Tone tone) override;
    bool WithSiblings(const std::u16string& text, bool attaching) override;
    RecordNo Choose(const PersonWanted& wanted) override;
    ParentLink SetRelationship(RecordNo child, const ParentLink& link, bool with_siblings) override;
    void Tell(const std::u16string& text) override;
    void Refuse(const std::u16string& text, std::string_view) override { Tell(text); }
    bool Reject(const std::u16string& text, std::string_view reason) override;
    void Done(const std::u16string& text) override { Tell(text); }

  private:
    FamilyFile& file_;
    Window owner_;
};
