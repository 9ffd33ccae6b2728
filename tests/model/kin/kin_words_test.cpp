/*
 * Checks the words for how two people are related, from the search through a family down to the
 * finished phrase. Families are built with numbered records, Kin_BuildRelations starts from one
 * person, Kin_FindRelation gives what another is to him, and RelText_Phrase puts it into words.
 * Small results are compared here, and long tables with kept texts. The last tests need no family,
 * as they check only the terms for generations and the other forms of first names.
 */
#include "model/kin/kin_words.h"

#include <algorithm>
#include <map>
#include <sstream>

#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "model/names/name_equivalents.h"
#include "platform/base/resources/texts.h"
#include "storage/family_test.h"
#include "support/kept_text.h"

namespace {

// Bases are constructed in the order in which they are listed, so as the first base of KinTest
// this starts the model before FamilyTest is set up.
struct WithModel {
    WithModel() { Model_Startup(); }
};
struct KinTest : WithModel, FamilyTest {
    KinTest() { Undo_BeginAction(*file, 0); }
    // A partner of 0 is left out, for a parent who isn't known. The parentage holds for the ties
    // to both parents.
    RecordNo Family(RecordNo husband, RecordNo wife, std::initializer_list<RecordNo> children,
                    int parentage = ParentageNatural) {
        const RecordNo marriage = Rec_NewMrg(*file);
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
        for (const RecordNo child : children) {
            ParentLink link;
            link.marriage = marriage;
            link.father.parentage = link.mother.parentage = parentage;
            Rec_AddChild(*file, child, link);
        }
        return marriage;
    }
    // Says what `person` is to `root`, not the other way round. The relations are built anew for
    // each call, because a test may change a marriage in between. Only the first relation found is
    // put into words. Stepsiblings are asked for when there is none, and for a stranger the text
    // stays empty.
    std::string Of(RecordNo root, RecordNo person) {
        const Relations relations = Kin_BuildRelations(*file, root);
        const auto found = Kin_FindRelation(relations, person);
        return ToUtf8(found.empty() ? Kin_StepSiblingWord(*file, root, person)
                                    : RelText_Phrase(*file, root, found.front()));
    }
};

// One family in which each person is related to the others in a different way, so that the same
// people serve for many words.
TEST_F(KinTest, OnePedigree) {
    const auto man = [&] { return Rec_NewInd(*file, SexMale); };
    const auto woman = [&] { return Rec_NewInd(*file, SexFemale); };
    const RecordNo adam = man(), eve = woman(), second_wife = woman(), son = man(), daughter = woman(),
                   half = man();
    const RecordNo sons_wife = woman(), grandson = man(), granddaughter = woman(), cousin = woman(),
                   cousins_child = man();
    const RecordNo daughters_husband = man(), adopted = woman(), wifes_father = man(), stepchild = woman(),
                   stranger = man(), stepbrother = man();
    Family(adam, eve, {son, daughter});
    Family(adam, second_wife, {half});
    // The second wife's son by an unknown man shares a parent with `half` but none with `son`, so
    // he is a half-brother to the one and a stepbrother to the other.
    Family(0, second_wife, {stepbrother});
    Family(son, sons_wife, {grandson, granddaughter});
    const RecordNo marriage = Family(daughters_husband, daughter, {cousin});
    Family(0, cousin, {cousins_child});
    Family(wifes_father, 0, {sons_wife});
    Family(0, sons_wife, {stepchild});
    // A second marriage record of the same couple, because the daughter is adopted while the other
    // children of the two are natural.
    Family(son, sons_wife, {adopted}, 2);

    struct Case {
        RecordNo root, person;
        const char* words;
    };
    // The first of the two is the root: for the grandson, `son` is the father. The cousin is found
    // two steps up and two down, and her child one step further down, hence "once removed".
    for (const Case& c : {Case{grandson, son, "father"},
                          {grandson, adam, "grandfather"},
                          {grandson, granddaughter, "sister"},
                          {grandson, daughter, "aunt"},
                          {grandson, cousin, "first cousin"},
                          {grandson, cousins_child, "first cousin once removed"},
                          {daughter, grandson, "nephew"},
                          {cousins_child, adam, "great-grandfather"},
                          {adam, cousins_child, "great-grandson"},
                          {son, half, "half-brother"},
                          {grandson, half, "half-uncle"},
                          {son, sons_wife, "wife"},
                          {son, wifes_father, "father-in-law"},
                          {adam, sons_wife, "daughter-in-law"},
                          {son, second_wife, "stepmother"},
                          {son, stepchild, "stepdaughter"},
                          {son, stepbrother, "stepbrother"},
                          {half, stepbrother, "half-brother"},
                          {son, adopted, "adopted daughter"},
                          {adopted, son, "adoptive father"},
                          {son, daughters_husband, "brother-in-law"},
                          {grandson, daughters_husband, "husband of the aunt"},
                          {son, stranger, ""}})
        EXPECT_EQ(Of(c.root, c.person), c.words);

    // The same marriage is seen from the wife, from her brother and from the husband, since each
    // phrase has to turn to "ex" in its own place.
    Mrg_SetStatus(*file, marriage, 2);
    EXPECT_EQ(Of(daughter, daughters_husband), "ex-husband");
    EXPECT_EQ(Of(son, daughters_husband), "ex-husband of the sister");
    EXPECT_EQ(Of(daughters_husband, adam), "father of the ex-wife");
    // The status has to be taken back first, or the partner would still be described as a former
    // one.
    Mrg_SetStatus(*file, marriage, StatusNone);
    Mrg_SetKind(*file, marriage, MarriagePartners);
    EXPECT_EQ(Of(adam, daughters_husband), "partner of the daughter");
}

// "man+Woman>son Daughter; ...": who isn't known is "-", and ">>" are adopted. Then what everybody is to "i".
std::string KinOfMe(FamilyFile& file, std::string_view families) {
    std::map<std::string, RecordNo> people;
    std::vector<std::string> order;
    // Makes a person at the first mention and finds the same one later, so a name ties several
    // families together. A capital letter makes a woman. A new entry of the map holds 0, which is
    // how it is known to be new.
    const auto person = [&](const std::string& name) -> RecordNo {
        if (name == "-") return 0;
        RecordNo& n = people[name];
        if (!n) {
            n = Rec_NewInd(file, std::isupper(static_cast<unsigned char>(name[0])) ? SexFemale : SexMale);
            // The map sorts by name, so the order of mention is kept apart for the text.
            order.push_back(name);
        }
        return n;
    };
    std::istringstream all{std::string(families)};
    for (std::string family; std::getline(all, family, ';');) {
        std::istringstream in(family);
        std::string husband, wife, child;
        // The space after a semicolon has to be skipped, or it would become part of the husband's
        // name and make another person of him.
        std::getline(in >> std::ws, husband, '+');
        std::getline(in, wife, '>');
        const RecordNo marriage = Rec_NewMrg(file);
        if (person(husband)) Rec_AddMarriage(file, person(husband), marriage, true);
        if (person(wife)) Rec_AddMarriage(file, person(wife), marriage, false);
        // The wife's name was read up to the first ">", which is gone by now. If another one
        // follows, it is taken out of the stream so that it doesn't stick to the first child's
        // name, and the children are adopted.
        const int parentage = in.peek() == '>' ? in.get(), ParentageAdopted : ParentageNatural;
        while (in >> child) {
            const ParentSide side{static_cast<std::uint8_t>(parentage)};
            // A child who was named before gets a further family: in "father+Mother>i; gf+Gm>>i"
            // the person "i" has natural and adoptive parents.
            Rec_AddChild(file, person(child), {marriage, side, side});
        }
    }
    const Relations relations = Kin_BuildRelations(file, person("i"));
    std::string text;
    for (const std::string& name : order) {
        if (name == "i") continue;
        text += "  " + name + ":";
        // All relations are listed here, not only the first, because in tangled families one
        // person is several things at once. Who isn't related keeps a line with nothing behind the
        // colon.
        for (const Relation& relation : Kin_FindRelation(relations, people[name]))
            text += (text.ends_with(':') ? " " : ", ") + ToUtf8(RelText_Phrase(file, people["i"], relation));
        text += "\n";
    }
    return text;
}

TEST_F(KinTest, TangledFamilies) {
    // In "a+A>father brother; brother+->Mother; father+Mother>i" the brother is an uncle as well
    // as the mother's father, and "a" is two generations up through the father but three through
    // the mother.
    const std::pair<const char*, const char*> cases[] = {
        {"the father's parents were cousins",
         "a+A>x Y; x+->gf; y+Y>Gm; gf+Gm>father Aunt; father+Mother>i Sister"},
        {"the parents are cousins", "a+A>x y; x+->father; y+->Mother; father+Mother>i Sister"},
        {"all grandparents are cousins",
         "a+A>x Y z U; x+->gf; -+Y>Gm; z+->gf2; -+U>Gm2; gf+Gm>father; gf2+Gm2>Mother; father+Mother>i"},
        {"an uncle married his niece", "a+A>father brother; brother+->Mother; father+Mother>i"},
        {"an aunt married her nephew", "a+A>Mother brother; brother+->father; father+Mother>i"},
        {"two brothers married two sisters",
         "a+A>father uncle; b+B>Mother Aunt; father+Mother>i; uncle+Aunt>cousin"},
        {"the father married his wife's sister", "b+B>Mother Aunt; father+Mother>i; father+Aunt>Half"},
        {"the mother married her husband's brother", "a+A>father uncle; father+Mother>i; uncle+Mother>half"},
        {"I married my cousin",
         "a+A>father uncle; father+Mother>i; uncle+->Wife brother; i+Wife>son; son+Bride>Girl"},
        {"adopted by the grandparents", "gf+Gm>father; father+Mother>i; gf+Gm>>i"},
        {"adopted by an uncle", "gf+Gm>father uncle; father+Mother>i; uncle+Wife>cousin; uncle+Wife>>i"},
        {"I married two sisters", "b+B>First Second; i+First>son; i+Second>Daughter"},
        {"the parents are half-cousins", "a+A>x; a+B>y; x+->father; y+->Mother; father+Mother>i"},
        {"cousins by siblings of unknown parents", "-+->x Y; x+->father; -+Y>Mother; father+Mother>i Sister"},
        {"a man had a child with his daughter", "father+Wife>Mother brother; father+Mother>i"},
        {"brother and sister", "a+A>father Mother uncle; father+Mother>i"},
        {"father and son married mother and daughter",
         "father+Mother>i; x+Widow>Wife; father+Widow>Half; i+Wife>son"},
        {"a great-grandfather twice, in different generations",
         "a+A>b C; b+->d; d+->father; e+C>Mother; father+Mother>i"},
        {"a widow married her stepson", "father+Mother>i; father+Step>Half; i+Step>son"},
        {"second cousins, whose grandparents were cousins",
         "a+A>x Y; x+->gf; -+Y>Gm; gf+Gm>father uncle; father+Mother>i; uncle+->cousin; cousin+->kid"},
    };
    std::string all;
    // All cases go into one file, but the names are known only within one call of KinOfMe. So
    // "father" is a new person each time, and no case is linked with another.
    for (const auto& [what, families] : cases) all += std::string(what) + "\n" + KinOfMe(*file, families);
    ExpectAsKept("tangled_families", all);
}

// Fills in the relations by hand instead of searching for them, so that words are also tried for
// distances that would need a large family. The root and his wife are real records, because the
// phrases get a marriage to look at.
TEST_F(KinTest, EveryRelationHasItsWord) {
    const RecordNo root = Rec_NewInd(*file, SexMale), wife = Rec_NewInd(*file, SexFemale);
    const RecordNo people[] = {Rec_NewInd(*file, SexMale), Rec_NewInd(*file, SexFemale),
                               Rec_NewInd(*file, SexUnknown)};
    const RecordNo marriage = Family(root, wife, {});
    std::string all;
    const auto line = [&](std::string what, Relation relation) {
        all += what;
        // The same relation is put into words for a man, a woman and a person of unknown sex, side
        // by side in one line.
        for (const RecordNo person : people) {
            relation.individual = person;
            all += " | " + ToUtf8(RelText_Phrase(*file, root, relation));
        }
        all += "\n";
    };
    for (const RelationKind kind :
         {RelationKind::Blood, RelationKind::SpouseOfRelative, RelationKind::RelativeOfSpouse}) {
        all += kind == RelationKind::Blood              ? "relatives\n"
               : kind == RelationKind::SpouseOfRelative ? "\ntheir spouses\n"
                                                        : "\nrelatives of the spouse\n";
        // Blood relatives go up to 5 steps in both directions, which makes 36 lines. The other two
        // kinds go up to 2 and make 9 lines each.
        const int most = kind == RelationKind::Blood ? 5 : 2;
        for (int up = 0; up <= most; ++up)
            for (int down = 0; down <= most; ++down)
                line(std::to_string(up) + " up, " + std::to_string(down) + " down",
                     {.kind = kind,
                      .up = up,
                      .down = down,
                      .marriage = kind == RelationKind::Blood ? 0 : marriage});
    }
    all += "\nothers\n";
    line("half", {.up = 1, .down = 1, .half = true});
    // First cousins are 2 up and 2 down, so 13 up and 16 down are cousins of the 12th degree,
    // three times removed: numbers large enough to need the endings of the teens.
    line("half, far away", {.up = 13, .down = 16, .half = true});
    for (const int parentage : {ParentageAdopted, ParentageFoster, ParentageStep}) {
        // The ties are entered in the file too, with new people for each parentage, since the
        // Relation says only that it isn't natural and not which kind of parentage it is.
        const RecordNo child = Rec_NewInd(*file, SexFemale), father = Rec_NewInd(*file, SexMale);
        Family(root, 0, {child}, parentage);
        Family(father, 0, {root}, parentage);
        const auto tie = [&](Relation relation) {
            relation.not_natural = true;
            all += ToUtf8(RelText_Phrase(*file, root, relation)) + "\n";
        };
        tie({.individual = child, .down = 1});
        tie({.individual = father, .up = 1});
        // The same child, now given as two generations down, to see the wording where the relation
        // is further than the direct tie.
        tie({.individual = child, .down = 2});
    }
    // Three kinds of marriage with four ways to end make twelve lines. The one marriage is changed
    // each time, so both kind and status have to be set before the line is made.
    for (const int kind : {MarriagePartners, MarriageFriends, MarriageSingle})
        for (const int status : {StatusNone, StatusDivorced, StatusAnnulled, StatusOngoing}) {
            Mrg_SetKind(*file, marriage, kind);
            Mrg_SetStatus(*file, marriage, status);
            line("kind " + std::to_string(kind) + ", ended " + std::to_string(status),
                 {.kind = RelationKind::SpouseOfRelative, .marriage = marriage});
        }
    damaged = true;  // the root has several fathers
    ExpectAsKept("kin_words", all);
}

// The numbers 11, 12 and 111 end in 1 or 2 and still take "th", so the last two digits have to be
// looked at, not just the last. For 0 there is no ordinal, and the text is empty.
TEST_F(KinTest, Ordinals) {
    for (const auto& [n, text] : {std::pair{1, u"1st"},
                                  {2, u"2nd"},
                                  {3, u"3rd"},
                                  {4, u"4th"},
                                  {11, u"11th"},
                                  {12, u"12th"},
                                  {21, u"21st"},
                                  {111, u"111th"},
                                  {0, u""}})
        EXPECT_EQ(KinText_Ordinal(n), text);
}

// Keeps one line for each of 16 generations with all the forms side by side, which shows where the
// wording changes from words to numbers.
TEST(Generations, HaveTheirNames) {
    std::string all;
    for (int n = 1; n <= 16; ++n) {
        all += std::to_string(n);
        for (const std::u16string& text :
             {KinText_AncestorTerm(n), KinText_DescendantTerm(n), KinText_CousinTerm(n)})
            all += " | " + ToUtf8(text);
        for (const auto wording :
             {GenerationWording::Words, GenerationWording::ShortWords, GenerationWording::Numbers})
            all += " | " + ToUtf8(KinText_RelationTerm(n, true, wording));
        all += " | " + ToUtf8(KinText_RelationTerm(n, false, GenerationWording::Words)) + "\n";
    }
    ExpectAsKept("generations", all);
}

// The person is generation 1 and the parents are 2, so the number before "great" is 3 less than
// the generation: 5 gives the 2nd and 14 the 11th. The same holds downwards, where 6 gives the
// 3rd. For cousins it is 2 less, as 3 gives the 1st.
TEST(Generations, AreCountedFromThePerson) {
    EXPECT_EQ(KinText_AncestorTerm(2), u"Parents");
    EXPECT_EQ(KinText_AncestorTerm(5), u"2nd great-grandparents");
    EXPECT_EQ(KinText_DescendantTerm(4), u"Great-grandchildren");
    EXPECT_EQ(KinText_CousinTerm(3), u"1st cousins");
    using enum GenerationWording;
    EXPECT_EQ(KinText_RelationTerm(1, true, Words), u"This Person");
    EXPECT_EQ(KinText_RelationTerm(14, true, ShortWords), u"11th Gt-Grandparents");
    EXPECT_EQ(KinText_RelationTerm(14, true, Numbers), u"Gen. 14");
    EXPECT_EQ(KinText_RelationTerm(6, false, Numbers), u"3rd Great-Grandchildren");
}

// The forms come in capitals however the name was typed. A known sex leaves out forms of the other
// one, so Peggy leads to Margaret for an unknown sex but not for a man.
TEST(NameEquivalents, FindOtherForms) {
    const auto has = [](const char16_t* name, Sex sex, const char16_t* other) {
        const auto forms = Name_Equivalents(name, sex);
        return std::ranges::find(forms, other) != forms.end();
    };
    EXPECT_TRUE(has(u"Wm", SexMale, u"WILLIAM"));
    EXPECT_TRUE(has(u"PEGGY", SexUnknown, u"MARGARET"));
    EXPECT_FALSE(has(u"PEGGY", SexMale, u"MARGARET"));
    EXPECT_TRUE(Name_Equivalents(u"Łukasz", SexMale).empty());
    // The last argument adds the initial, which has to be the whole letter even where it isn't a
    // plain Latin one. Without it, a name that has no other forms gives an empty list.
    EXPECT_EQ(Name_Equivalents(u"Łukasz", SexMale, true), std::vector<std::u16string>{u"Ł"});
}

}  // namespace
