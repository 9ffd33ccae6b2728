/*
 * Lets the commands run without a window: scripted answers go in, and the texts meant for the user
 * are collected for the test to read. The fixture adds four unrelated people to the file of
 * ModelTest and builds families from them through the record functions, not through the commands
 * under test.
 */
#pragma once
// Families that the People commands work on, and a user who answers them.

#include <deque>

#include "editors/relations/people_commands.h"
#include "model/model_test.h"

// Chooses the people that it is given, one after the other, and agrees to everything else.
struct Answers : RelationQuestions {
    std::deque<RecordNo> choices;
    bool yes = true, siblings = true;
    std::optional<ParentLink> relationship;
    std::vector<std::u16string> told, asked;
    std::u16string about_siblings, title;
    int rejected = 0;

    bool Confirm(const std::u16string& text, Tone) override { return asked.push_back(text), yes; }
    bool WithSiblings(const std::u16string& text, bool) override { return about_siblings = text, siblings; }
    RecordNo Choose(const PersonWanted& wanted) override {
        title = wanted.title;
        // Nobody left to offer counts as cancelling, which also ends a command that goes on asking
        // after a rejection.
        if (choices.empty()) return 0;
        const RecordNo next = choices.front();
        return choices.pop_front(), next;
    }
    ParentLink SetRelationship(RecordNo, const ParentLink& link, bool) override {
        // Only the two ties are replaced. The marriage must remain the one that the command
        // offered.
        return relationship ? ParentLink{link.marriage, relationship->father, relationship->mother} : link;
    }
    void Tell(const std::u16string& text) override { told.push_back(text); }
    void Refuse(const std::u16string& text, std::string_view) override { Tell(text); }
    // The count is at least 1 here, so the result is true and the command asks for another person.
    bool Reject(const std::u16string&, std::string_view) override { return ++rejected; }
    void Done(const std::u16string&) override {}
};

using People = std::vector<RecordNo>;

struct PeopleCommandsTest : ModelTest {
    RecordNo Person(std::u16string_view name, Sex sex = SexMale, int born = 0) {
        const RecordNo n = Rec_NewInd(*file, sex);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        if (born) Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(born, 0, 0, DatePlain));
        return n;
    }
    ShownFamily Family(RecordNo husband, RecordNo wife, const People& children, ParentSide to_father = {}) {
        const RecordNo marriage = Rec_NewMrg(*file);
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
        // All children get the same tie to the father and a natural one to the mother.
        for (const RecordNo child : children) Rec_AddChild(*file, child, {marriage, to_father, {}});
        return Family_OfMarriage(*file, marriage);
    }
    ParentLink Link(RecordNo child, const ShownFamily& family) {
        return Rec_GetParentLink(*file, child, Rec_FindParents(*file, family.marriage, child));
    }

    Answers ask;
    // These initializers write to the file, so it has to be open once the base class is
    // constructed.
    const RecordNo john = Person(u"John Smith"), mary = Person(u"Mary Jones", SexFemale);
    const RecordNo ann = Person(u"Ann Smith", SexFemale), bob = Person(u"Bob Smith");
};
