#include "model/kin/kin_words.h"

#include <algorithm>
#include <cstdlib>

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "texts/kinship.h"

namespace {

// Runs of texts: one for each of the first steps, then the form for all others.
struct Series {
    int first, steps;
    int before_first;  // the step after this one would be the "1st"
};
constexpr Series ancestor_terms{Kin::AncestorTerms, 4, 3}, descendant_terms{Kin::DescendantTerms, 4, 3},
    cousin_terms{Kin::CousinTerms, 2, 2};
constexpr Series ancestor_headings[] = {{Kin::AncestorHeadings, 4, 3},
                                        {Kin::ShortAncestorHeadings, 4, 3},
                                        {Kin::GenerationHeadings, 4, 3}},
                 descendant_headings{Kin::DescendantHeadings, 4, 3};
constexpr int ordinal_words = 10;

// Where people of each sex are called differently, three texts stand in a row: unknown, male, female.
std::u16string Word(int word, Sex sex = SexUnknown) { return KinResString(word + sex); }
std::u16string Form(int form, const std::vector<TextArg>& arguments) {
    return Text_Format(KinResString(form), arguments);
}

// A switch for those who check or translate the wordings.
std::u16string WithDegree(const std::u16string& term, int degree) {
    return Ini_GetBool("OPTIONS", "SHOWDEGREE", false) ? term + Form(Kin::Degree, {degree}) : term;
}

std::u16string Step(const Series& series, int step) {
    if (step <= series.steps) return KinResString(series.first + std::max(step, 1) - 1);
    return WithDegree(
        Form(series.first + series.steps, {KinText_Ordinal(step - series.before_first), 0, step}), step);
}

// "parent", "grandparent", "great-grandparent", "2nd great-grandparent".
std::u16string Generations(std::u16string word, int grand, int great) {
    if (grand) word = Form(Kin::Grand, {word});
    if (great == 1) return Form(Kin::Great, {word});
    return great > 1 ? Form(Kin::NthGreat, {KinText_Ordinal(great), word}) : word;
}

std::u16string Cousin(int up, int down) {
    const int degree = std::min(up, down) - 1, removed = std::abs(up - down);
    const std::u16string ordinal =
        degree <= ordinal_words ? KinResString(Kin::Ordinals + degree - 1) : KinText_Ordinal(degree);
    std::u16string cousin = Form(Kin::NthCousin, {ordinal, Word(Kin::Cousin)});
    if (removed == 1) cousin = Form(Kin::Once, {cousin});
    if (removed == 2) cousin = Form(Kin::Twice, {cousin});
    if (removed > 2) cousin = Form(Kin::Times, {cousin, ToUtf16(std::to_string(removed))});
    return cousin;
}

std::u16string BloodTerm(int up, int down, bool half, Sex sex) {
    if (!up && !down) return Word(Kin::Self);
    if (!down) return Generations(Word(Kin::Parent, sex), up > 1, up - 2);
    if (!up) return Generations(Word(Kin::Child, sex), down > 1, down - 2);
    std::u16string term;
    if (up == 1 && down == 1)
        term = Word(Kin::Sibling, sex);
    else if (up == 1)
        term = Generations(Word(Kin::Nibling, sex), down > 2, down - 3);
    else if (down == 1)
        term = Generations(Word(Kin::Pibling, sex), 0, up - 2);
    else
        term = Cousin(up, down);
    return half ? Form(Kin::Half, {term}) : term;
}

// By adoption or the like; the nearest ones have words of their own.
std::u16string NotByBirth(const FamilyFile& file, RecordNo root, const Relation& relation,
                          const std::u16string& term) {
    const bool is_parent = relation.up == 1 && !relation.down, is_child = !relation.up && relation.down == 1;
    const int parentage = is_parent  ? Rec_ParentageTo(file, root, relation.individual)
                          : is_child ? Rec_ParentageTo(file, relation.individual, root)
                                     : 0;
    if (parentage == ParentageAdopted) return Form(is_parent ? Kin::Adoptive : Kin::Adopted, {term});
    if (parentage == ParentageFoster) return Form(Kin::Foster, {term});
    return Form(Kin::NotByBirth, {term});
}

std::u16string SpouseWord(const FamilyFile& file, RecordNo marriage, Sex sex) {
    const int kind = marriage ? Mrg_GetKind(file, marriage) : int{MarriageMarried};
    const int word = kind == MarriagePartners  ? Kin::Partner
                     : kind == MarriageFriends ? Kin::Friend
                                               : Kin::Spouse;
    const std::u16string spouse = Word(word, sex);
    return marriage && Kin_StatusClass(file, marriage) ? Form(Kin::Former, {spouse}) : spouse;
}

// Relatives by marriage who have a word of their own, as long as it is one and lasts.
std::u16string InLawWord(const FamilyFile& file, const Relation& relation, Sex sex) {
    if (relation.marriage &&
        (Mrg_IsPartnership(file, relation.marriage) || Kin_StatusClass(file, relation.marriage)))
        return {};
    const bool of_spouse = relation.kind == RelationKind::RelativeOfSpouse;
    if (relation.up == 1 && relation.down == 1) return Word(Kin::SiblingInLaw, sex);
    if (relation.up == 1 && !relation.down) return Word(of_spouse ? Kin::ParentInLaw : Kin::StepParent, sex);
    if (!relation.up && relation.down == 1) return Word(of_spouse ? Kin::StepChild : Kin::ChildInLaw, sex);
    return {};
}

std::u16string Phrase(const FamilyFile& file, RecordNo root, const Relation& relation) {
    const Sex sex = Ind_GetSex(file, relation.individual);
    if (relation.kind == RelationKind::Blood) {
        const std::u16string term = BloodTerm(relation.up, relation.down, relation.half, sex);
        return relation.not_natural ? NotByBirth(file, root, relation, term) : term;
    }
    if (!relation.up && !relation.down) return SpouseWord(file, relation.marriage, sex);
    if (const std::u16string word = InLawWord(file, relation, sex); !word.empty()) return word;
    // "wife of a nephew", "uncle of the husband": whose spouse it is decides the order.
    if (relation.kind == RelationKind::SpouseOfRelative) {
        const RecordNo relative = Rec_GetSpouse(file, relation.individual, relation.marriage);
        return Form(Kin::Of,
                    {SpouseWord(file, relation.marriage, sex),
                     BloodTerm(relation.up, relation.down, relation.half, Ind_GetSex(file, relative))});
    }
    const RecordNo spouse = Rec_GetSpouse(file, root, relation.marriage);
    return Form(Kin::Of,
                {BloodTerm(relation.up, relation.down, relation.half, sex),
                 SpouseWord(file, relation.marriage, spouse ? Ind_GetSex(file, spouse) : SexUnknown)});
}

bool IsStepSibling(const FamilyFile& file, RecordNo root, RecordNo individual) {
    for (const ParentLink& link : Rec_GetParentLinks(file, root))
        for (const RecordNo parent :
             {Rec_GetHusband(file, link.marriage), Rec_GetWife(file, link.marriage)}) {
            if (!parent) continue;
            for (const RecordNo marriage : Rec_GetMarriages(file, parent))
                if (Rec_IsChildOf(file, individual, Rec_GetSpouse(file, parent, marriage))) return true;
        }
    return false;
}

}  // namespace

std::u16string KinText_Ordinal(int n) {
    if (n <= 0) return {};
    const int last = n % 10, teens = n % 100;
    const int form = last >= 1 && last <= 3 && (teens < 11 || teens > 13) ? last - 1 : 3;
    return Form(Kin::OrdinalNumbers + form, {ToUtf16(std::to_string(n))});
}

std::u16string KinText_AncestorTerm(int generations) { return Step(ancestor_terms, generations); }
std::u16string KinText_DescendantTerm(int generations) { return Step(descendant_terms, generations); }
std::u16string KinText_CousinTerm(int degree) { return Step(cousin_terms, degree); }

std::u16string KinText_RelationTerm(int generation, bool ancestors, GenerationWording wording) {
    return Step(ancestors ? ancestor_headings[static_cast<int>(wording)] : descendant_headings, generation);
}

std::u16string RelText_Phrase(const FamilyFile& file, RecordNo root, const Relation& relation) {
    return WithDegree(Phrase(file, root, relation),
                      relation.up + relation.down - (relation.up && relation.down));
}

std::u16string Kin_StepSiblingWord(const FamilyFile& file, RecordNo root, RecordNo individual) {
    return IsStepSibling(file, root, individual) ? Word(Kin::StepSibling, Ind_GetSex(file, individual))
                                                 : std::u16string();
}

std::u16string RelText_RomanNumeral(unsigned n) {
    constexpr std::pair<unsigned, std::u16string_view> numerals[] = {
        {1000, u"M"}, {900, u"CM"}, {500, u"D"}, {400, u"CD"}, {100, u"C"}, {90, u"XC"}, {50, u"L"},
        {40, u"XL"},  {10, u"X"},   {9, u"IX"},  {5, u"V"},    {4, u"IV"},  {1, u"I"}};
    std::u16string text;
    if (n > 3000) return text;
    for (const auto& [value, letters] : numerals)
        for (; n >= value; n -= value) text += letters;
    return text;
}
