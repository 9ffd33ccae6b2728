/*
 * Proposes a second person for a question of kinship, and puts the answer for two people into
 * words. The proposal goes outward from one individual and takes the first relative it finds. The
 * answer builds the relations of the second person, looks the first one up in them, and makes a
 * sentence of the closest. Building them uses the file's work marks, which are cleared again on
 * the way out.
 */
#include "search/tools/relationship.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "model/kin/kin_words.h"
#include "model/names/record_names.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "platform/base/text/locale.h"
#include "texts/search.h"

namespace {

// Who has no birth date isn't taken for older than those who have.
RecordNo RelCalc_OldestChild(const FamilyFile& file, RecordNo marriage, RecordNo but = 0) {
    std::vector<RecordNo> children = marriage ? Rec_GetChildren(file, marriage) : std::vector<RecordNo>();
    std::erase(children, but);
    const auto oldest = std::ranges::min_element(children, [&](RecordNo a, RecordNo b) {
        const DateValue first = Ind_GetFactDate(file, a, IND_DATE_0),
                        second = Ind_GetFactDate(file, b, IND_DATE_0);
        return first != DateEmpty && second != DateEmpty && DateCompare(first, second) < 0;
    });
    // 0 means nobody, so that the caller can try the next kind of relative. A `marriage` of 0 ends
    // here too, with an empty list.
    return oldest == children.end() ? 0 : *oldest;
}

}  // namespace

RecordNo RelCalc_SecondPerson(const FamilyFile& file, RecordNo individual, RecordNo marriage) {
    if (!individual) return 0;
    // The spouse is tried only if `marriage` is of the kind MarriageMarried. Otherwise the list
    // begins with 0, and the father is the first who counts.
    const bool married = marriage && Mrg_GetKind(file, marriage) == MarriageMarried;
    for (const RecordNo near : {married ? Ind_GetPrefSpouse(file, individual) : 0,
                                Rec_GetFather(file, individual, true), Rec_GetMother(file, individual, true)})
        if (near) return near;
    if (marriage) {
        // For a partner only the children of this marriage count. For anybody else the
        // individual's own marriages are searched in turn, until one has a child.
        const bool is_partner = Rec_FindMarriage(file, marriage, individual) != 0;
        for (const RecordNo own : is_partner ? std::vector{marriage} : Rec_GetMarriages(file, individual))
            if (const RecordNo child = RelCalc_OldestChild(file, own)) return child;
    }
    // The individual is left out among the children of his parents, or he could come back as his
    // own sibling.
    const RecordNo sibling = RelCalc_OldestChild(file, Rec_GetFirstParents(file, individual), individual);
    return sibling ? sibling : individual;
}

RelationshipTexts RelCalc_Compute(FamilyFile& file, RecordNo first, RecordNo second) {
    if (!first || !second) return {};
    const std::u16string one = Rec_IndName(file, first, NameFull),
                         other = Rec_IndName(file, second, NameFull);
    if (first == second) return {Text_Sentence(String_Load(Text::Same), {one, other})};

    // Clears the marks on each way out from here on, an exception included. It must stand before
    // Kin_BuildRelations.
    struct Marks {
        ~Marks() { file.marks.Clear(); }
        FamilyFile& file;
    } const marks{file};
    const Relations relations = Kin_BuildRelations(file, second, {.closest_only = true});
    const std::span<const Relation> found = Kin_FindRelation(relations, first);
    std::u16string phrase = found.empty() ? Kin_StepSiblingWord(file, second, first)
                                          : RelText_Phrase(file, second, found.front());
    if (phrase.empty()) return {Text_Sentence(String_Load(Text::Strangers), {one, other})};

    if (Db_IsDefaultLocale(file)) phrase = String_Convert(phrase, CharLower);
    RelationshipTexts texts{Text_Sentence(String_Load(Text::Related), {one, phrase, other})};
    // Step-siblings have a word but no Relation, so `found.front()` mustn't be reached for them.
    if (found.empty()) return texts;
    const Relation& relation = found.front();
    // With 2 up and 3 down, the text gets 5 as a Roman numeral and 3, the longer of the two ways.
    if (relation.kind == RelationKind::Blood)
        texts.degrees = Text_Format(String_Load(Text::Degrees),
                                    {RelText_RomanNumeral(relation.up + relation.down),
                                     static_cast<long long>(std::max(relation.up, relation.down))});
    if (relation.ancestor != first && relation.ancestor != second) texts.common = relation.ancestor;
    return texts;
}
