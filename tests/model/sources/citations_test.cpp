/*
 * Checks that citations and the use counts of their sources stay in step through adding,
 * replacing, merging, copying, swapping and deleting. Citations belong to a field of a person or
 * marriage, and to one of several facts of that kind by index. A source counts its uses, so most
 * tests change the citations first and then compare Source_GetUseCount or the header's counter
 * with what the fields still hold. The rest covers the sources themselves: their unique titles,
 * their order and the comparing and copying of their fields.
 */
#include "model/sources/citations.h"

#include "model/every_field.h"
#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/model_test.h"
#include "model/sources/sources.h"

namespace {

struct CitationsTest : ModelTest {
    // A title already in use gives 0 instead of a source, so a test must use different titles.
    RecordNo Source(const char16_t* title) { return Cite_NewSourceWithFields(*file, {.title = title}); }
};

TEST_F(CitationsTest, CitationsCountTheirSources) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    MasterSource fields;
    fields.title = u"Parish register of Łódź";
    const RecordNo register_ = Cite_NewSourceWithFields(*file, fields);
    EXPECT_EQ(Cite_NewSourceWithFields(*file, fields), 0u) << "one title, one source";
    fields.title = u"Census";
    const RecordNo census = Cite_NewSourceWithFields(*file, fields);

    Citation citation;
    citation.source = register_;
    citation.page = u"p. 12 “left”";
    // The same object is changed and added again below, so what was added must not follow the
    // later changes.
    ASSERT_TRUE(Cite_Add(*file, person, IND_DATE_0, citation));
    citation.source = census;
    citation.shows_text = true;
    ASSERT_TRUE(Cite_Add(*file, person, IND_NAME, citation));
    ASSERT_TRUE(Cite_Add(*file, person, IND_DATE_0, citation));
    EXPECT_EQ(Cite_Read(*file, person, IND_DATE_0)[1], citation);

    // Each is mapped once, though the numbers overlap.
    Cite_RemapSources(*file, person, IND_DATE_0, {{register_, census}, {census, register_}}, 0, true);
    // Mapped one pair after the other, register_ would become census and then register_ again.
    EXPECT_EQ(Cite_Read(*file, person, IND_DATE_0)[0].source, census);
    EXPECT_EQ(Cite_Read(*file, person, IND_DATE_0)[1].source, register_);
    // One use is in the name, the other in the first citation of IND_DATE_0.
    EXPECT_EQ(Source_GetUseCount(*file, census), 2u);

    const RecordRef family = MrgRef(Rec_NewMrg(*file));
    // The citation still names census, so the deletion below has to find uses in two records and
    // several fields.
    for (const FIELDCODE code : {MRG_DATE_0, MRG_DATE_2})
        ASSERT_TRUE(Cite_Add(*file, family, code, citation));
    Cite_DeleteSource(*file, census);
    for (const FIELDCODE code : {MRG_DATE_0, MRG_DATE_2}) EXPECT_EQ(Cite_Count(*file, family, code), 0);
    EXPECT_EQ(Cite_Count(*file, person, IND_NAME), 0);
    // What is left is the citation of register_, its neighbour in the same field.
    EXPECT_EQ(Cite_Count(*file, person, IND_DATE_0), 1);
    EXPECT_EQ(Source_GetUseCount(*file, register_), 1u);

    citation.source = register_;
    citation.footnote = std::u16string(3200, u'x');
    // The limit of 100 ends the loop even if no citation is ever refused.
    int fitting = 0;
    while (fitting < 100 && Cite_Add(*file, person, IND_DATE_1, citation)) ++fitting;
    EXPECT_EQ(fitting, 10);
    EXPECT_EQ(Cite_Count(*file, person, IND_DATE_1), fitting);
    // Ten long ones and the one in IND_DATE_0. The eleventh long one was refused and must not have
    // counted as a use.
    EXPECT_EQ(Source_GetUseCount(*file, register_), 11u);
    // A full field still takes a replacement of the same size; with 2000 characters more it
    // refuses.
    EXPECT_TRUE(Cite_Replace(*file, person, IND_DATE_1, 0, citation));
    citation.text = std::u16string(2000, u'x');
    EXPECT_FALSE(Cite_Replace(*file, person, IND_DATE_1, 0, citation));
}

// Wherever a source can be cited: in each field that has citations, and in a second fact of its kind.
TEST_F(CitationsTest, ASourceIsReplacedAndDeletedEverywhere) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale)), family = MrgRef(Rec_NewMrg(*file));
    const RecordNo bible = Source(u"Bible");
    for (const RecordRef record : {person, family}) {
        FillEveryField(*file, record);
        // FillEveryField has cited these titles, one for marriages and one for persons.
        const RecordNo source =
            Cite_FindSourceByTitle(*file, record.marriage ? u"Banns" : u"Parish register");
        const FIELDCODE fact = record.marriage ? MRG_DATE_0 : IND_DATE_3;
        Fact_SetDate(*file, record, fact, 1, DateSet(1890, 0, 0, DatePlain));
        Cite_Add(*file, record, fact, {.source = source, .page = u"p. 2"}, 1);
        // Sorting comes after the date is set, so the second fact's citations must be found
        // wherever 1890 puts them.
        Fact_Sort(*file, record);
        // Counts the title only where a page follows, so a title that merely occurs in some text
        // does not count.
        const auto count = [&](const std::string& title) {
            const std::string all = EveryField(*file, record);
            int found = 0;
            for (std::size_t at = 0; (at = all.find(title + " p. ", at)) != all.npos; ++at) ++found;
            return found;
        };
        const int cited = count(ToUtf8(Cite_GetSourceTitle(*file, source)));
        // Guards against an empty test: if nothing were cited, the counts compared below would
        // agree at 0.
        EXPECT_GT(cited, record.marriage ? 10 : 30);
        Cite_ReplaceSources(*file, record, {{source, bible}});
        EXPECT_EQ(Source_GetUseCount(*file, source), 0u);
        EXPECT_EQ(count("Bible"), cited);
    }
    Cite_DeleteSource(*file, bible);
    for (const RecordRef record : {person, family})
        EXPECT_EQ(EveryField(*file, record).find("Bible"), std::string::npos);
    EXPECT_EQ(file->header.Get32(HdrCitationCounter), 0u) << "with its last use it is gone";
}

TEST_F(CitationsTest, SourcesThatNobodyCitesCanGo) {
    const RecordNo cited = Source(u"Census");
    // Nobody cites this one, and its number is not kept; the list at the end tells whether it is
    // gone.
    Source(u"Letters");
    Cite_Add(*file, IndRef(Rec_NewInd(*file, SexMale)), IND_NAME, {.source = cited});
    Cite_DeleteUncitedSources(*file);
    EXPECT_EQ(Cite_ListSources(*file), std::vector{cited});
}

TEST_F(CitationsTest, MergedCitationsLoseNothing) {
    const RecordRef from = IndRef(Rec_NewInd(*file, SexMale)), to = IndRef(Rec_NewInd(*file, SexMale));
    const Citation page_1{.text = u"baptised", .page = u"1", .footnote = u"Parish register."};
    Citation page_2 = page_1;
    page_2.page = u"2";
    Cite_Add(*file, to, IND_DATE_0, page_1);
    Cite_Add(*file, from, IND_DATE_0, page_1);
    Cite_Add(*file, from, IND_DATE_0, page_2);
    // The page 1 citation is in both and must not be doubled. The other differs in nothing but its
    // page and must still be added.
    Cite_Merge(*file, from, to, IND_DATE_0, 0, 0);
    EXPECT_EQ(Cite_Read(*file, to, IND_DATE_0), (std::vector{page_1, page_2}));
}

TEST_F(CitationsTest, CopiesAndSwapsKeepTheUses) {
    const RecordRef a = IndRef(Rec_NewInd(*file, SexMale)), b = IndRef(Rec_NewInd(*file, SexMale));
    const Citation census{Source(u"Census")}, bible{Source(u"Bible")}, letter{Source(u"Letter")};
    Cite_Add(*file, a, IND_DATE_0, census);
    // The same citation twice in one fact is allowed, and each counts as a use.
    for (int i = 0; i < 2; ++i) Cite_Add(*file, a, IND_DATE_0, bible, 1);
    Cite_Add(*file, b, IND_DATE_1, letter);

    // IND_SOURCE_0 and IND_DATE_0 lead to the same citations. If the target were emptied before
    // the source is read, copying onto itself would lose them.
    Cite_Copy(*file, a, IND_SOURCE_0, a, IND_DATE_0);  // onto itself
    // Copies the citations of both facts and drops the letter that was there.
    Cite_Copy(*file, a, IND_SOURCE_0, b, IND_SOURCE_1);
    EXPECT_EQ(Cite_Read(*file, b, IND_DATE_1), std::vector{census});
    EXPECT_EQ(Cite_Read(*file, b, IND_DATE_1, 1), (std::vector{bible, bible}));
    // The other side is empty, so the swap leaves nothing in the first.
    Cite_Swap(*file, a, IND_SOURCE_0, b, IND_MEDICAL_SOURCE);
    EXPECT_FALSE(Cite_HasAny(*file, a, IND_DATE_0));
    EXPECT_EQ(Cite_Read(*file, b, IND_MEDICAL), std::vector{census});
    // Census is now in IND_DATE_1 and IND_MEDICAL of b, one use each. The bible is twice in the
    // second fact of both a and b, which makes 4.
    EXPECT_EQ(Source_GetUseCount(*file, census.source), 2u);
    EXPECT_EQ(Source_GetUseCount(*file, bible.source), 4u);
    EXPECT_EQ(Source_GetUseCount(*file, letter.source), 0u);
}

// Older files have sources that were deleted while they were still cited.
TEST_F(CitationsTest, ADeletedSourceGoesOnceWithItsLastUse) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    // Each round must end with this number of records. A source left behind would raise it, and
    // one freed twice could lower it.
    const RecordNo records = Aux_GetInUse(*file);
    for (const bool deleted_again : {false, true}) {
        const Citation gone{Source(u"Gone")}, own{.page = u"7"};
        // A use that no field holds keeps the source from vanishing when it is deleted, which
        // gives the state of such an older file.
        Source_AddUse(*file, gone.source);
        Cite_DeleteSource(*file, gone.source);  // one use is nowhere to be found
        Cite_Add(*file, person, IND_DATE_0, gone);
        Source_Release(*file, gone.source);
        EXPECT_EQ(file->header.Get32(HdrCitationCounter), 1u);
        // The field still holds the citation, but one of a deleted source does not count as a
        // citation.
        EXPECT_FALSE(Cite_HasAny(*file, person, IND_DATE_0));
        SourceNdx_Rebuild(*file);
        EXPECT_EQ(SourceNdx_GetCount(*file), 0u);

        // Deleting it a second time must make no difference to what follows.
        if (deleted_again) Cite_DeleteSource(*file, gone.source);
        Cite_Add(*file, person, IND_DATE_0, own);
        EXPECT_EQ(Cite_Read(*file, person, IND_DATE_0), std::vector{own});
        Cite_Delete(*file, person, IND_DATE_0, 0);
        EXPECT_EQ(file->header.Get32(HdrCitationCounter), 0u);
        EXPECT_EQ(Aux_GetInUse(*file), records);
    }
}

TEST_F(CitationsTest, SourcesStayInTheOrderOfTheirTitles) {
    const RecordNo a = Cite_NewSourceWithFields(*file, {.title = u"Almanac", .author = u"Poor Richard"}),
                   b = Cite_NewSourceWithFields(*file, {.title = u"Bible", .author = u"Poor"}),
                   c = Source(u"Census");
    MasterSource renamed = Cite_ReadSource(*file, a);
    renamed.title = u"Yearbook";
    Cite_WriteSource(*file, a, renamed);
    // Almanac has become Yearbook and moves from first to last.
    EXPECT_EQ(Cite_ListSources(*file), (std::vector{b, c, a}));
    // The position of the first difference: "Poor" ends after 4 letters where "Poor Richard" goes
    // on. Equal fields give nullopt.
    EXPECT_EQ(Cite_CompareSourceField(*file, a, b, SRC_AUTHOR), 4u);
    // Copies from a to b, so both are now Yearbook and Census comes first.
    for (const FIELDCODE field : {SRC_AUTHOR, SRC_TITLE}) Cite_CopySourceField(*file, a, b, field);
    EXPECT_EQ(Cite_CompareSourceField(*file, a, b, SRC_AUTHOR), std::nullopt);
    EXPECT_EQ(Cite_ListSources(*file).front(), c);
}

TEST_F(CitationsTest, ATypedOneStillShowsItsSourceLater) {
    const RecordRef person = IndRef(Rec_NewInd(*file, SexMale));
    std::u16string typed = u"Told by an aunt";
    ASSERT_TRUE(Rec_SetFieldText(*file, person, IND_SOURCE_0, 0, typed, nullptr));
    // Typed text becomes a citation without a source, and shows_text stays off. So the text is
    // printed only while nothing else is known, and a source added later takes its place.
    EXPECT_EQ(Cite_Read(*file, person, IND_DATE_0), std::vector{Citation{.text = typed}});
}

}  // namespace
