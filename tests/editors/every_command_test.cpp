// What each command and edit changes in a whole family file. Undo gives back the file as it was, and Redo the
// changed one. The steps are tried on both partners, and on the first, the middle and the last of a row.

#include "editors/facts/fact_answers.h"
#include "editors/relations/people_commands_test.h"
#include "editors/sources/citation_edit.h"
#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/fields/field_ops.h"
#include "model/played_steps.h"
#include "support/kept_text.h"

namespace {

// The fixture builds one family tree with a well-filled person and marriage in it, and the two
// tests only list named steps over it. Play runs the list at the end, so what a step needs is
// either copied into its lambda or read from the file when its turn comes.
struct EveryCommand : WithSteps<PeopleCommandsTest> {
    // The people, families and sources are members and exist before this body runs, so Fill can
    // already use ida, family.marriage, parish and bible.
    EveryCommand() {
        // With 1882 for Cy, the row Ann, Bob, Cy has the years 1884, 1878 and 1882. It is out of
        // order, so sorting the children has something to change: by year it would be Bob, Cy,
        // Ann.
        Ind_SetFactDate(*file, ann, IND_DATE_0, DateSet(1884, 0, 0, DatePlain));
        Ind_SetFactDate(*file, bob, IND_DATE_0, DateSet(1878, 0, 0, DatePlain));
        for (const RecordRef record : {IndRef(ida), MrgRef(family.marriage)}) Fill(record);
        Note_Set(*file, IndRef(ann), u"Ann's note.");
        // A child, a husband of two wives and the second of these wives. All three are deleted
        // further down, so undo has memberships to bring back as well.
        for (const RecordNo person : {ann, john, zoe}) Group_AddMember(*file, GroupCommon, person);
    }
    // Three of each that can be there several times.
    void Fill(RecordRef record) {
        // Both arrays need the same length, or the two sides of the choice would differ in type.
        // The first three entries are rivals for the preferred place, for a person under one name
        // and for a marriage under different ones. The fourth stands apart and gets no source
        // below.
        const auto kinds = record.marriage ? std::array{u"Marriage", u"Friends", u"Partners", u"Journey"}
                                           : std::array{u"Birth", u"Birth", u"Birth", u"Hobby"};
        // For i = 2 this adds May 1853 and Place 3, so a row's text tells which one it is.
        for (int i = 0; i < 4; ++i) {
            const std::u16string number = ToUtf16(std::to_string(i + 1));
            FactEdit(*file, record, &agrees).Add({kinds[i], u"May 185" + number, u"Place " + number});
        }
        // The rows are loaded after all four facts are in, because alternates can be renumbered
        // and a citation is tied to code and occurrence. Three rows pass the test and get both
        // sources, six citations in all. Here substr(6) drops "Place ", so Place 2 is cited with
        // p. 2.
        for (const FactRow& row : Facts_LoadRows(*file, record, FactOrder::ByDate))
            for (const RecordNo source : {parish, bible})
                if (row.text.starts_with(u"Place") && row.name != kinds[3])
                    Cite_Add(*file, record, row.place.code,
                             {.source = source, .page = u"p. " + row.text.substr(6)}, row.place.occurrence);
        // Of these nothing is left when one part is cleared.
        for (const char16_t* fact : {kinds[0], kinds[3]}) {
            // One row has nothing but a date and the next nothing but a place. Neither is cited,
            // since the sources were given out before.
            FactEdit(*file, record, &agrees).Add({fact, u"1857", u""});
            FactEdit(*file, record, &agrees).Add({fact, u"", u"Only a place"});
        }
        Note_Set(*file, record, u"A note.");
        // The names and the city line are fields of a person, so a marriage is done here.
        if (record.marriage) return;
        // Occurrence 0 is the primary name. With 1 and 2 beside it, the names too have a first, a
        // middle and a last row.
        Fact_SetName(*file, record.number, 1, Name_SetText(u"Ida Abel"));
        Fact_SetName(*file, record.number, 2, Name_SetText(u"Ida Bell"));
        Ind_SetFactLine(*file, record.number, IND_CITY, u"York");
    }
    std::string Name(RecordNo person) const { return ToUtf8(Ind_GetName(*file, person).text); }
    std::string Name(RecordRef record) const {
        return record.marriage ? "the marriage" : Name(record.number);
    }

    // Members are initialised in the order they stand, so the people must come before the families
    // that name them. Abe and Ida are put into no family and serve as the lone child and the
    // single partners.
    const RecordNo cy = Person(u"Cy Smith", SexMale, 1882), old = Person(u"Old Smith", SexMale, 1820),
                   nan = Person(u"Nan Holm", SexFemale, 1822), eve = Person(u"Eve Smith", SexFemale, 1845),
                   zoe = Person(u"Zoe Hill", SexFemale, 1860), dan = Person(u"Dan Smith", SexMale, 1890),
                   tim = Person(u"Tim Wood", SexMale, 1849), pia = Person(u"Pia Wood", SexFemale, 1871),
                   abe = Person(u"Abe Able", SexMale, 1855), ida = Person(u"Ida Able", SexFemale, 1856);
    // John is a partner in family and second, Mary in family and former, and John is also a child
    // in parents. So both partners have another marriage, and the children have a half-brother and
    // a half-sister.
    const ShownFamily parents = Family(old, nan, {eve, john}), family = Family(john, mary, {ann, bob, cy}),
                      second = Family(john, zoe, {dan}), former = Family(tim, mary, {pia});
    const RecordNo parish = Cite_NewSourceWithFields(*file, {.title = u"Parish register"}),
                   bible = Cite_NewSourceWithFields(*file, {.title = u"Bible"});
    // With its defaults it says yes to what is asked, and a renaming is not carried over to other
    // records.
    FactAnswers agrees;
};

TEST_F(EveryCommand, OnAFamilyChangesThis) {
    Steps steps;
    // A command may change the ShownFamily it gets, so the step hands it a fresh copy of family.
    // Otherwise one step would start from what an earlier one left there.
    const auto add = [&](const std::string& name, auto command) {
        steps.push_back({name, [this, command] {
                             ShownFamily shown = family;
                             command(shown);
                         }});
    };
    // Positions count from 1: Ann is 1, Bob 2 and Cy 3. The lambdas copy the number, since the
    // variable has moved on by the time they run.
    int position = 0;
    for (const RecordNo child : {ann, bob, cy}) {
        ++position;
        for (const bool siblings : {false, true})
            add("Detach " + Name(child) + (siblings ? " with the siblings" : ""),
                [=, this](ShownFamily& shown) {
                    // This is set inside the step because ask belongs to the fixture and is
                    // shared. Set in the loop, it would hold the last value for all the steps by
                    // the time they ran.
                    ask.siblings = siblings;
                    Rel_DetachChild(*file, shown, child, ask);
                });
        add("Insert a child before " + Name(child),
            [=, this](ShownFamily& shown) { Rel_InsertChild(*file, shown, position, ask); });
        // With three children, 4 is the place behind the last one. Moving Bob before 1 asks for
        // Bob, Ann, Cy, and before 4 for Ann, Cy, Bob.
        for (const int before : {1, 4})
            add("Move " + Name(child) + (before == 1 ? " to the front" : " to the end"),
                [=, this](ShownFamily& shown) {
                    // One move takes two calls: the first names the child's position, the second
                    // the target, and this object carries the state between them. It must
                    // therefore be new for each step.
                    ChildMove move;
                    Rel_MoveChild(*file, shown, position, move, ask);
                    Rel_MoveChild(*file, shown, before, move, ask);
                });
    }
    add("Sort the children", [this](ShownFamily& shown) { Rel_SortChildren(*file, shown, ask); });
    for (const RecordNo person : {john, mary, ann, bob, cy, zoe, old, dan})
        add("Delete " + Name(person), [=, this](ShownFamily&) {
            // Zoe, Old and Dan do not stand in family as partner or child, so the family handed in
            // is ignored and the person's own is looked up.
            ShownFamily shown = Family_OfPerson(*file, person);
            Rel_DeleteFocused(*file, shown, person, ask);
        });
    for (const RecordNo partner : {john, mary, zoe, tim}) {
        // Zoe is a partner only in second and Tim only in former. John and Mary are taken from the
        // marriage they share.
        const ShownFamily shown = partner == zoe ? second : partner == tim ? former : family;
        add("Detach " + Name(partner), [=, this](ShownFamily&) {
            // The captured family is const inside the lambda and the command wants one it can
            // change, hence the copy.
            ShownFamily left = shown;
            Rel_DetachSpouse(*file, left, partner, ask);
        });
        for (const bool with_children : {false, true})
            add("Another spouse for " + Name(partner) + (with_children ? ", with the children" : ""),
                [=, this](ShownFamily&) { Family_ForNewSpouse(*file, shown, partner, with_children); });
    }
    // Abe has no parents yet, Dan is John's child by Zoe, Pia is Mary's by Tim, and Eve is John's
    // sister.
    for (const RecordNo child : {abe, dan, pia, eve})
        add("Attach " + Name(child) + " as a child", [=, this](ShownFamily& shown) {
            // The choice is put ready before the command, which takes it from ask in place of a
            // user.
            ask.choices = {child};
            Rel_AttachChild(*file, shown, ask);
        });
    // The first two pairs join the same single people from either side. In the others the spouse
    // already has a marriage, two of them in the case of Mary and John.
    for (const auto& [person, spouse] :
         {std::pair(abe, ida), {ida, abe}, {abe, mary}, {ida, john}, {eve, tim}})
        add("Attach " + Name(spouse) + " as the spouse of " + Name(person), [=, this](ShownFamily&) {
            ShownFamily single = Family_OfPerson(*file, person);
            // A marriage found here would be used instead of a new one. Eve, a child of Old and
            // Nan, is the one of these who has parents, and she belongs on the wife's side.
            if (single.marriage) single = {.wife = person};
            ask.choices = {spouse};
            Rel_AttachSpouse(*file, single, ask);
        });
    const ParentSide adopted{ParentageAdopted}, step{ParentageStep};
    // A parent who is kept gets an empty tie, and the new one beside him or her gets a kind. Three
    // sets of parents, for Bob alone and for all, make six steps.
    for (const bool with_siblings : {false, true})
        for (const NewParents& others : {NewParents{adopted, step},
                                         {{}, step, family.marriage, true, false},
                                         {adopted, {}, family.marriage, false, true}})
            add(std::string("Other parents, ") +
                    (others.keep_father   ? "beside the father"
                     : others.keep_mother ? "beside the mother"
                                          : "both new") +
                    (with_siblings ? ", for all" : ", for Bob"),
                [=, this](ShownFamily& shown) {
                    Family_ForNewParents(*file, shown, bob, others, with_siblings);
                });
    for (const bool husband : {true, false}) {
        const std::string side = husband ? "the father" : "the mother";
        add("Type a partner of a lone child as " + side, [=, this](ShownFamily&) {
            // There is no marriage here, just a child with a different tie to either side, so it
            // shows which tie goes with which new partner.
            ShownFamily alone{.lone_child = abe, .to_father = adopted, .to_mother = step};
            Family_AddPartner(*file, alone, husband);
        });
        add("Change the tie to " + side, [=, this](ShownFamily&) {
            // The present link is read first and one side replaced, so the tie to the other parent
            // is written back as it was.
            ParentLink link = Link(bob, family);
            (husband ? link.father : link.mother) = {ParentageAdopted, true};
            Rec_SetParentLink(*file, bob, 1, link);
        });
    }
    add("Type another child", [this](ShownFamily& shown) { Family_AddChild(*file, shown); });
    for (const RecordNo person : {john, mary}) {
        // John and Mary have two marriages each, so 2 names an existing one, and reversing the
        // list below really changes it.
        add("The other marriage of " + Name(person) + " is the preferred one",
            [=, this](ShownFamily&) { Ind_SetNumber(*file, person, IND_PREF_MRG, 2); });
        add("Another order of the marriages of " + Name(person), [=, this](ShownFamily&) {
            People order = Rec_GetMarriages(*file, person);
            std::ranges::reverse(order);
            Rec_OrderMarriages(*file, person, order);
        });
        add("Another sex of " + Name(person), [=, this](ShownFamily&) {
            // The sex is written first, because the marriages are then brought into line with it.
            // Both calls belong to one step.
            Ind_SetSex(*file, person, person == john ? SexFemale : SexMale);
            Rec_FixMarriagesSexes(*file, person);
        });
    }
    ExpectAsKept("steps_on_a_family", Play(steps));
}

TEST_F(EveryCommand, OnFactsChangesThis) {
    Steps steps;
    for (const RecordRef record : {IndRef(ida), MrgRef(family.marriage)}) {
        // These rows are loaded once and used by many steps. Their places stay right only as long
        // as a step starts from the file as it was filled.
        std::vector<FactRow> rows = Facts_LoadRows(*file, record, FactOrder::ByDate);
        const std::pair<const char*, std::function<void(FactEdit&, const FactRow&)>> edits[] = {
            {"Delete", [](FactEdit& edit, const FactRow& row) { edit.Delete(row); }},
            {"Prefer", [](FactEdit& edit, const FactRow& row) { edit.MakePreferred(row); }},
            {"Clear the date of",
             [](FactEdit& edit, const FactRow& row) {
                 // A name row takes no date here. Its step is listed all the same and changes
                 // nothing.
                 if (!row.IsName()) edit.SetDate(row, u"");
             }},
            {"Date to 1899",
             [](FactEdit& edit, const FactRow& row) {
                 if (!row.IsName()) edit.SetDate(row, u"1899");
             }},
            {"Clear the text of", [](FactEdit& edit, const FactRow& row) { edit.SetText(row, u""); }},
            {"Write \"Other\" into", [](FactEdit& edit, const FactRow& row) { edit.SetText(row, u"Other"); }},
            {"Rename to Death or Divorce",
             [=](FactEdit& edit, const FactRow& row) {
                 // Divorce belongs to marriages and Death to persons. A name of the other sort
                 // would be refused.
                 edit.SetFactName(row, record.marriage ? u"Divorce" : u"Death");
             }},
            {"Rename to a new name",
             [](FactEdit& edit, const FactRow& row) { edit.SetFactName(row, u"Sport"); }},
        };
        for (const auto& [name, edit] : edits)
            for (const FactRow& row : rows)
                steps.push_back({std::string(name) + " " + ToUtf8(row.name) + " \"" + ToUtf8(row.text) +
                                     "\" of " + Name(record),
                                 [=, this, edit = edit] {
                                     // The function and the row are copied into the step, because
                                     // edits and rows are gone when Play runs after the loop.
                                     FactEdit facts(*file, record, &agrees);
                                     edit(facts, row);
                                 }});
        // 1849 is earlier than the other dates here, so the new fact comes first by date whether
        // or not it is the preferred one.
        for (const bool preferred : {false, true})
            steps.push_back(
                {std::string("Add a ") + (preferred ? "preferred" : "further") + " one to " + Name(record),
                 [=, this] {
                     FactEdit(*file, record, &agrees)
                         .Add({record.marriage ? u"Marriage" : u"Birth", u"1849", u"New", preferred});
                 }});
    }
    ExpectAsKept("steps_on_facts", Play(steps));
}

}  // namespace
