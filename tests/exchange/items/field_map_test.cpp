#include "exchange/items/field_map.h"

#include "../merge/merge_test.h"
#include "model/sources/citations.h"
#include "storage/styles/style.h"

namespace {

TEST_F(MergeTest, EachMappedValueEndsInItsTarget) {
    constexpr FIELDCODE a = IND_DATE_2, b = IND_DATE_3, c = IND_DATE_4, d = IND_DATE_5;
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
        EXPECT_EQ(Get(appended, IND_DATE_0), "1900");
        Cache_Rollback(*file);
    }
}

}  // namespace
