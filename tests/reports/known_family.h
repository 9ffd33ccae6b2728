/*
 * Fills the test database with three generations around one man as the fixture is constructed.
 * People are made before the marriages that name them by record number, and the facts, notes and
 * citations that hang on both come last. Plain field values pass through one helper that skips
 * what is empty, and facts with a label look up that label before they go the same way. A test
 * that derives from this starts with the family complete and finds the main people by their record
 * numbers.
 */
#pragma once
// A large family of whom all kinds of things are known, for tests that compare whole reports of it with
// tests/looks.

#include "model/facts/fact_labels.h"
#include "model/facts/own_labels.h"
#include "model/fields/field_text.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "reports/lds_facts.h"
#include "support/kept_text.h"
#include "tables/table_test.h"

struct KnownFamily : TableTest {
    KnownFamily() {
        john = Person(u"John Berg", SexMale, u"3 May 1850");
        mary = Person(u"Mary Dahl", SexFemale, u"1852");
        ida = Person(u"Ida Berg", SexFemale, u"1875");
        tim = Person(u"Tim Berg", SexMale, u"1877");
        const RecordNo pat = Person(u"Pat Berg", SexUnknown);
        Couple(Person(u"Otto Berg"), Person(u"Olga Elm", SexFemale), {john});
        const RecordNo marriage = Couple(john, mary, {ida, tim, pat});
        eve = Person(u"Eve Ash", SexFemale);
        const RecordNo other = Couple(john, eve);
        Mrg_SetKind(db(), other, MarriagePartners);
        Note_Set(db(), MrgRef(other), u"They never married.");
        // Tim is already a child of John and Mary, so this gives him a second set of parents, with
        // no husband and with a parentage that differs between the two sides.
        Rec_AddChild(db(), tim,
                     {Couple(0, Person(u"Una Fay", SexFemale)), {ParentageAdopted}, {ParentageFoster}});
        // Ida's two marriages have the same date and place. They differ in kind and in whether the
        // husband has a name.
        for (const auto& [husband, kind] : {std::pair(u"", MarriageFriends), {u"Bob Roe", MarriageMarried}}) {
            const RecordNo idas = Couple(Person(husband), ida);
            Mrg_SetKind(db(), idas, kind);
            Tell(MrgRef(idas), MRG_DATE_0, u"1899");
            Tell(MrgRef(idas), MRG_LINE_0, u"Voss");
        }
        Ind_SetNumber(db(), ida, IND_PREF_MRG, 2);
        TellFacts(IndRef(john), MrgRef(marriage));
    }

    void Tell(RecordRef record, FIELDCODE code, std::u16string_view text, int occurrence = 0) {
        std::u16string value(text);
        // A code of 0 or an empty text writes nothing, so the occupation Smith, told with an empty
        // date, leaves its date field untouched.
        if (code && !value.empty()) Rec_SetFieldText(db(), record, code, occurrence, value, nullptr);
    }
    // Date and text go to the same occurrence, which keeps them together as one fact: Smith is
    // occurrence 0 of Occupation, and 1880 with Farmer is occurrence 1.
    void Fact(RecordRef record, std::u16string_view label, std::u16string_view date, std::u16string_view text,
              int occurrence = 0) {
        const FactNo number = FactLabel_FindOrAdd(db(), record.marriage, label);
        Tell(record, Fact_FieldCode(number, FactDate), date, occurrence);
        Tell(record, Fact_FieldCode(number, FactText), text, occurrence);
    }

    RecordNo john = 0, mary = 0, eve = 0, ida = 0, tim = 0;

  private:
    void TellFacts(RecordRef he, RecordRef couple) {
        Ind_SetName(db(), john, IND_AKA, Name_SetText(u"Jack Hill"));
        for (const auto& [code, text] : {std::pair(IND_LINE_0, u"Voss, Norway"),
                                         {IND_DATE_1, u"1920"},
                                         {IND_LINE_1, u"Oslo"},
                                         {IND_REF_NUM, u"47"},
                                         {IND_STREET_1, u"1 Main St."},
                                         {IND_CITY, u"Oslo"},
                                         {IND_PHONE, u"555 12"},
                                         {IND_HEIGHT, u"1.80"},
                                         {IND_DEATH_CAUSE, u"Fever"},
                                         {IND_MEDICAL, u"Limped."}})
            Tell(he, code, text);
        // His birth on 3 May 1850 is occurrence 0, so this adds a second, differing birth date.
        Tell(he, IND_DATE_0, u"1851", 1);
        Fact(he, u"Burial", u"1921", u"Oslo");
        Fact(he, u"Occupation", u"", u"Smith");
        Fact(he, u"Occupation", u"1880", u"Farmer", 1);
        Fact(IndRef(mary), u"Christening", u"1852", u"Rye");
        Tell(couple, MRG_DATE_0, u"4 Jun 1874");
        Tell(couple, MRG_LINE_0, u"Rye");
        Fact(couple, u"Engagement", u"1873", u"");
        const LdsFacts lds(db());
        Tell(he, lds.baptism, u"1860");
        Tell(IndRef(ida), lds.endowment, u"1900");
        Tell(couple, lds.sealing_to_spouse, u"1890");
        Note_Set(db(), he, u"He sang.");
        Note_Set(db(), IndRef(ida), u"She wove.");
        Note_Set(db(), couple, u"It rained.");
        // Each footnote carries the caption of its field, so the sources can be told apart in a
        // report.
        for (const FIELDCODE code : {IND_NAME, IND_DATE_0, IND_DEATH_CAUSE, IND_MEDICAL})
            Cite_Add(db(), he, code,
                     {.footnote = u"Source of " + Field_GetCaption(&db(), code, Caption::Heading)});
        Cite_Add(db(), couple, MRG_DATE_0, {.footnote = u"Banns"});
    }
};
