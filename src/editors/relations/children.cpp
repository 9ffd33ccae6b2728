// The order of a family's children: Insert Child, Move Child and Sort Children.

#include <algorithm>
#include <utility>

#include "editors/relations/people_commands.h"
#include "model/facts/fact_dates.h"
#include "model/kin/family_ops.h"
#include "model/kin/link_lists.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/undo.h"

bool Rel_InsertChild(FamilyFile& file, ShownFamily& family, int position, RelationQuestions& ask) {
    const int count = Family_ChildCount(file, family);
    if (count == 0) return false;
    if (count >= MostRelatives) return ask.Tell(Rel_Text(Text::TooManyChildren)), false;
    if (!position) return ask.Tell(Rel_Text(Text::NoRowFocused)), false;
    const UndoAction action(file, Undo::InsertChild);
    const RecordNo child = Rec_NewInd(file, SexFemale);
    // A lone child may have no family record yet, and the link needs its number.
    Family_MakeMarriage(file, family);
    Rec_AddChild(file, child, {family.marriage, {}, {}}, position);
    return true;
}

// Works in two calls, with `move` holding the child between them: the first remembers who is to
// go, the second takes the row. It returns true only when the order has changed, so the first step
// always ends with false.
bool Rel_MoveChild(FamilyFile& file, const ShownFamily& family, int position, ChildMove& move,
                   RelationQuestions& ask) {
    // A refusal clears `move` and so calls the whole thing off.
    const auto goes_on = [&](int text, RelationQuestions::Tone tone) {
        if (!ask.Confirm(Rel_Text(text, {Rel_Name(file, move.child)}), tone)) move = {};
        return false;
    };
    if (!move.child) {
        const RecordNo child = family.marriage ? Family_Child(file, family, position) : 0;
        if (!child) return ask.Tell(Rel_Text(Text::ChooseChildToMove)), false;
        move = {child, family.marriage};
        return goes_on(Text::HowToMove, RelationQuestions::Advice);
    }
    // Anything may have happened since the first step.
    const int from = move.marriage == family.marriage ? Rec_FindChild(file, family.marriage, move.child) : 0;
    if (from && !position) return goes_on(Text::ChooseRow, RelationQuestions::Reminder);
    // Emptied before anything else is decided: whatever comes of this step, the next call starts
    // afresh.
    const RecordNo child = std::exchange(move, {}).child;
    if (!from) return ask.Tell(Rel_Text(Text::MoveIsOff)), false;

    std::vector<RecordNo> children = Rec_GetChildren(file, family.marriage);
    // The child goes before the chosen row. Of A B C D, A moved to row 4 gets place 3, since
    // taking it out shifts the rest up: B C A D. D moved to row 2 gives A D B C. A row far behind
    // the last child is cut to the last place.
    const int to = std::min<int>(from < position ? position - 1 : position, std::ssize(children));
    if (to == from) return false;
    std::erase(children, child);
    children.insert(children.begin() + (to - 1), child);
    const UndoAction action(file, Undo::MoveChild);
    Links_SetChildren(file, family.marriage, children);
    return true;
}

bool Rel_SortChildren(FamilyFile& file, const ShownFamily& family, RelationQuestions& ask) {
    if (!ask.Confirm(Rel_Text(Text::AskSort), RelationQuestions::Proposal) ||
        Family_ChildCount(file, family) < 2)
        return false;
    std::vector<RecordNo> children = Rec_GetChildren(file, family.marriage);
    std::ranges::stable_sort(children, [&](RecordNo a, RecordNo b) {
        const DateValue born = Ind_GetFactDate(file, a, IND_DATE_0),
                        other = Ind_GetFactDate(file, b, IND_DATE_0);
        const bool has_time = DateGetYear(born), other_has = DateGetYear(other);
        // Children without a year come before the dated ones and are compared by name; equal times
        // also fall back to the name, and a tie there keeps the old order, as the sort is stable.
        if (has_time != other_has) return other_has;
        const int order = has_time ? Fact_CompareTimes(born, other) : 0;
        return (order ? order : Name_Compare(Ind_GetName(file, a), Ind_GetName(file, b))) < 0;
    });
    const UndoAction action(file, Undo::SortChildren);
    Links_SetChildren(file, family.marriage, children);
    return true;
}
