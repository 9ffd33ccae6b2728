#pragma once
// Whom the People commands ask: the user (relatives_dialogs.h has that one), a test, or the self-test.

#include <string>
#include <string_view>
#include <vector>

#include "model/kin/family_links.h"
#include "platform/base/resources/texts.h"

// A user text with its arguments.
std::u16string Rel_Text(int text, const std::vector<TextArg>& arguments = {});
// Somebody as the questions name him.
std::u16string Rel_Name(const FamilyFile& file, RecordNo individual);

struct PersonWanted {
    std::u16string title;
    int help = 0;           // topic
    RecordNo selected = 0;  // at first; then the order of the index can be changed, too
};

class RelationQuestions {
  public:
    virtual ~RelationQuestions() = default;

    // The first two want Yes, and offer No; the others want OK, and differ in their signs.
    enum Tone { Question, Warning, Proposal, Advice, Reminder };
    virtual bool Confirm(const std::u16string& text, Tone tone) = 0;
    virtual bool WithSiblings(const std::u16string& text, bool attaching) = 0;
    virtual RecordNo Choose(const PersonWanted& wanted) = 0;  // 0: nobody
    // The ties of a child who has parents already. `link` is what is proposed.
    virtual ParentLink SetRelationship(RecordNo child, const ParentLink& link, bool with_siblings) = 0;

    virtual void Tell(const std::u16string& text) = 0;
    // The command can't be done; `reason` says so for a log.
    virtual void Refuse(const std::u16string& text, std::string_view reason) = 0;
    // Whoever was chosen won't do. True: somebody else is to be chosen.
    virtual bool Reject(const std::u16string& text, std::string_view reason) = 0;
    virtual void Done(const std::u16string& text) = 0;
};
