#include "model/kin/kin_words.h"

#include <algorithm>
#include <cstdlib>

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"

namespace {

// Words of the kinship texts. Where people of each sex are called differently, three stand in a row: unknown,
// male, female.
enum KinWord {
    WordSelf = 100,
    WordParent = 110,
    WordChild = 113,
    WordSibling = 116,
    WordNibling = 119,
    WordPibling = 122,
    WordCousin = 125,
    WordSpouse = 128,
    WordPartner = 131,
    WordFriend = 134,
    WordParentInLaw = 137,
    WordChildInLaw = 140,
    WordSiblingInLaw = 143,
    WordStepParent = 146,
    WordStepChild = 149,
    WordStepSibling = 152,
    FormGrand = 160,
    FormGreat = 161,
    FormNthGreat = 162,
    FormHalf = 163,
    FormFormer = 164,
    FormOf = 165,
    FormNthCousin = 166,
    FormOnce = 167,
    FormTwice = 168,
    FormTimes = 169,
    FormAdopted = 170,
    FormFoster = 171,
    FormNotByBirth = 172,
    FormAdoptive = 173,
    WordOrdinals = 180,  // first, second ...
    FormDegree = 190,
};
// Runs of texts: one for each of the first steps, then the form for all others.
struct Series {
    int first, steps;
    int before_first;  // the step after this one would be the "1st"
};
constexpr Series ancestor_terms{31, 4, 3}, descendant_terms{37, 4, 3}, cousin_terms{43, 2, 2};
constexpr Series ancestor_headings[] = {{1, 4, 3}, {6, 4, 3}, {11, 4, 3}}, descendant_headings{16, 4, 3};
constexpr int ordinal_words = 10, text_ordinal = 21;

std::u16string Word(int word, Sex sex = SexUnknown) { return KinResString(word + sex); }
std::u16string Form(int form, const std::vector<TextArg>& arguments) {
    return Text_Format(KinResString(form), arguments);
}

// A switch for those who check or translate the wordings.
std::u16string WithDegree(const std::u16string& term, int degree) {
    return Ini_GetBool("OPTIONS", "SHOWDEGREE", false) ? term + Form(FormDegree, {degree}) : term;
}

std::u16string Step(const Series& series, int step) {
    if (step <= series.steps) return KinResString(series.first + std::max(step, 1) - 1);
    return WithDegree(
        Form(series.first + series.steps, {KinText_Ordinal(step - series.before_first), 0, step}), step);
}

// "parent", "grandparent", "great-grandparent", "2nd great-grandparent".
std::u16string Generations(std::u16string word, int grand, int great) {
    if (grand) word = Form(FormGrand, {word});
    if (great == 1) return Form(FormGreat, {word});
    return great > 1 ? Form(FormNthGreat, {KinText_Ordinal(great), word}) : word;
}

std::u16string Cousin(int up, int down) {
    const int degree = std::min(up, down) - 1, removed = std::abs(up - down);
    const std::u16string ordinal =
        degree <= ordinal_words ? KinResString(WordOrdinals + degree - 1) : KinText_Ordinal(degree);
    std::u16string cousin = Form(FormNthCousin, {ordinal, Word(WordCousin)});
    if (removed == 1) cousin = Form(FormOnce, {cousin});
    if (removed == 2) cousin = Form(FormTwice, {cousin});
    if (removed > 2) cousin = Form(FormTimes, {cousin, ToUtf16(std::to_string(removed))});
    return cousin;
}

std::u16string BloodTerm(int up, int down, bool half, Sex sex) {
    if (!up && !down) return Word(WordSelf);
    if (!down) return Generations(Word(WordParent, sex), up > 1, up - 2);
    if (!up) return Generations(Word(WordChild, sex), down > 1, down - 2);
    std::u16string term;
    if (up == 1 && down == 1)
        term = Word(WordSibling, sex);
    else if (up == 1)
        term = Generations(Word(WordNibling, sex), down > 2, down - 3);
    else if (down == 1)
        term = Generations(Word(WordPibling, sex), 0, up - 2);
    else
        term = Cousin(up, down);
    return half ? Form(FormHalf, {term}) : term;
}

// By adoption or the like; the nearest ones have words of their own.
std::u16string NotByBirth(const FamilyFile& file, RecordNo root, const Relation& relation,
                          const std::u16string& term) {
    const bool is_parent = relation.up == 1 && !relation.down, is_child = !relation.up && relation.down == 1;
    const int parentage = is_parent  ? Rec_ParentageTo(file, root, relation.individual)
                          : is_child ? Rec_ParentageTo(file, relation.individual, root)
                                     : 0;
    if (parentage == ParentageAdopted) return Form(is_parent ? FormAdoptive : FormAdopted, {term});
    if (parentage == ParentageFoster) return Form(FormFoster, {term});
    return Form(FormNotByBirth, {term});
}

std::u16string SpouseWord(const FamilyFile& file, RecordNo marriage, Sex sex) {
    const int kind = marriage ? Mrg_GetKind(file, marriage) : int{MarriageMarried};
    const int word = kind == MarriagePartners  ? WordPartner
                     : kind == MarriageFriends ? WordFriend
                                               : WordSpouse;
    const std::u16string spouse = Word(word, sex);
    return marriage && Kin_StatusClass(file, marriage) ? Form(FormFormer, {spouse}) : spouse;
}

// Relatives by marriage who have a word of their own.
std::u16string InLawWord(const Relation& relation, Sex sex) {
    const bool of_spouse = relation.kind == RelationKind::RelativeOfSpouse;
    if (relation.up == 1 && relation.down == 1) return Word(WordSiblingInLaw, sex);
    if (relation.up == 1 && !relation.down) return Word(of_spouse ? WordParentInLaw : WordStepParent, sex);
    if (!relation.up && relation.down == 1) return Word(of_spouse ? WordStepChild : WordChildInLaw, sex);
    return {};
}

std::u16string Phrase(const FamilyFile& file, RecordNo root, const Relation& relation) {
    const Sex sex = Ind_GetSex(file, relation.individual);
    if (relation.kind == RelationKind::Blood) {
        const std::u16string term = BloodTerm(relation.up, relation.down, relation.half, sex);
        return relation.not_natural ? NotByBirth(file, root, relation, term) : term;
    }
    if (!relation.up && !relation.down) return SpouseWord(file, relation.marriage, sex);
    if (const std::u16string word = InLawWord(relation, sex); !word.empty()) return word;
    // "wife of a nephew", "uncle of the husband": whose spouse it is decides the order.
    if (relation.kind == RelationKind::SpouseOfRelative) {
        const RecordNo relative = Rec_GetSpouse(file, relation.individual, relation.marriage);
        return Form(FormOf,
                    {SpouseWord(file, relation.marriage, sex),
                     BloodTerm(relation.up, relation.down, relation.half, Ind_GetSex(file, relative))});
    }
    const RecordNo spouse = Rec_GetSpouse(file, root, relation.marriage);
    return Form(FormOf,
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
    return Form(text_ordinal + form, {ToUtf16(std::to_string(n))});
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
    return IsStepSibling(file, root, individual) ? Word(WordStepSibling, Ind_GetSex(file, individual))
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
