/*
 * Checks how a field map, kept as numbered lines in a permanent style, rearranges the facts of
 * people appended to a family file. Each test gives an old and an appended person the same values,
 * writes the map into the style, calls ImpMap_ApplyFieldMap with the appended record number and
 * reads both sides back. The old person must come out unchanged, while on the new side facts move
 * or vanish.
 */
#include "exchange/items/field_map.h"

#include "../merge/merge_test.h"
#include "model/sources/citations.h"
#include "storage/styles/style.h"

namespace {

TEST_F(MergeTest, EachMappedValueEndsInItsTarget) {
    constexpr FIELDCODE a = IND_DATE_2, b = IND_DATE_3, c = IND_DATE_4, d = IND_DATE_5;
    // Facts a, b and c start with their own letters and d is empty. The text lists what the four
    // hold afterwards: the ring a to b, b to c, c to a gives "cab-", so no value may be
    // overwritten before it has been moved. Target 0 drops a value.
    const std::pair<std::vector<FieldMapping>, std::string> cases[] = {
        {{{a, 0}}, "-bc-"},
        {{{a, b}, {b, a}}, "bac-"},
        {{{a, b}, {b, c}, {c, a}}, "cab-"},
        {{{a, b}, {b, c}, {c, d}}, "-abc"},
        {{{a, b}, {b, 0}, {IND_DATE_0, 0}}, "-ac-"},
    };
    for (const auto& [map, expected] : cases) {
        const RecordNo old = Person(*file, u"Al Old"), appended = Person(*file, u"Al New", u"1900");
        for (const RecordNo n : {old, appended})
            for (const FIELDCODE fact : {a, b, c}) {
                const std::u16string letter(1, u'a' + fact - a);
                Set(n, Field_FactPart(fact, FactText), letter);
                Cite_Add(*file, IndRef(n), fact, {0, {}, letter, {}});
            }
        for (StyleKey line = 1; line <= map.size(); ++line) {
            const RecordNo style = Style_GetPermanent(*file, PermVkwImport);
            Style_SetValue(*file, style, Opt::MapTo | line, map[line - 1].source);
            Style_SetValue(*file, style, Opt::Field | line, map[line - 1].target);
            Style_SetValue(*file, style, Opt::MapTo | (line + 1), 0);
        }
        ImpMap_ApplyFieldMap(*file, appended);
        for (const auto& [n, wanted] : {std::pair(old, std::string("abc-")), {appended, expected}}) {
            std::string texts, pages;
            for (const FIELDCODE fact : {a, b, c, d}) {
                const std::string text = Get(n, Field_FactPart(fact, FactText));
                const std::vector<Citation> citations = Cite_Read(*file, IndRef(n), fact);
                texts += text.empty() ? "-" : text;
                pages += citations.empty() ? "-" : ToUtf8(citations[0].page);
            }
            EXPECT_EQ(texts, wanted);
            EXPECT_EQ(pages, wanted);
        }
        // The last case maps this fact to 0, and the year must survive even that.
        EXPECT_EQ(Get(appended, IND_DATE_0), "1900");
        Cache_Rollback(*file);
    }
}

// Only what came is moved about, marriages of the old with the new among it.
TEST_F(MergeTest, MarriagesAndMeasuresFollowTheirMap) {
    const RecordNo old = Person(*file, u"Al Old"), wife = Person(*file, u"Eve Old", {}, SexFemale),
                   appended = Person(*file, u"Al New"), earlier = Family(*file, old, wife),
                   child = Person(*file, u"Tom New"), mixed = Family(*file, old, 0, {child}),
                   later = Family(*file, appended, 0);
    for (const RecordNo n : {old, appended}) {
        Ind_SetMeasure(*file, n, IND_HEIGHT, 180);
        Set(n, IND_MEDICAL, u"Gout");
    }
    for (const RecordNo marriage : {earlier, mixed, later})
        Set(*file, MrgRef(marriage), Field_FactPart(MRG_DATE_2, FactText), u"Banns");
    const RecordNo style = Style_GetPermanent(*file, PermVkwImport);
    // Only sources are written, no targets, so both fields are to be dropped.
    for (StyleKey line = 1; const FIELDCODE gone : {IND_MEDICAL, MRG_DATE_2})
        Style_SetValue(*file, style, Opt::MapTo | line++, gone);
    ImpMap_ApplyFieldMap(*file, appended);
    EXPECT_EQ(Get(old, IND_MEDICAL) + Get(appended, IND_MEDICAL), "Gout");
    EXPECT_EQ(Ind_GetMeasure(*file, old, IND_HEIGHT), 180);
    EXPECT_EQ(Ind_GetMeasure(*file, appended, IND_HEIGHT), 0);
    std::string banns;
    for (const RecordNo marriage : {earlier, mixed, later})
        banns += std::to_string(Fact_Count(*file, MrgRef(marriage), MRG_DATE_2));
    // Just earlier, whose partners are both old, keeps its banns; a new child is enough to make
    // mixed count as appended.
    EXPECT_EQ(banns, "100");
}

}  // namespace
