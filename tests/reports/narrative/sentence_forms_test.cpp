// One large family whose children differ in what is known of them, in all three genealogy reports, compared
// with tests/looks.

#include "reports/document/report_test.h"
#include "reports/narrative/genealogy_reports.h"
#include "support/kept_text.h"

namespace {

// The constructor makes the parents first, because AddChild hangs each child on their marriage. A
// running number then decides what is known of each child, so a change in the order of the loops
// changes the names, sexes and facts in the kept text.
class SentenceForms : public RichReportTest {
  protected:
    SentenceForms() : RichReportTest(PermRegister) {
        father = Man(u"Adam Day");
        family = Marry(father, Woman(u"Eve Fox"));
        // Two kinds, three sorts of spouse, and date and place present or not give 2 x 3 x 2 x 2 =
        // 24 children, numbered 0 to 23.
        for (const int kind : {MarriageMarried, MarriagePartners})
            for (const Spouse spouse : {Spouse::WithParents, Spouse::Nameless, Spouse::Unknown})
                for (const bool date : {false, true})
                    for (const bool place : {false, true}) AddChild(kind, spouse, date, place);
    }
    enum class Spouse { WithParents, Nameless, Unknown };

    void AddChild(int kind, Spouse spouse, bool date, bool place) {
        const int n = count++;
        // The letters tell the children apart in the reports: number 13 gives C and b, so the
        // child is Cbn Day.
        const std::u16string letters{static_cast<char16_t>(u'A' + n / 6),
                                     static_cast<char16_t>(u'a' + n % 6)};
        // Numbers 3, 10 and 17 have no known sex. Otherwise odd ones are women and even ones men.
        const Sex sex = n % 7 == 3 ? SexUnknown : n % 2 ? SexFemale : SexMale;
        const RecordNo child = Person(sex, letters + u"n Day");
        const int parentage = n % 9 == 4 ? ParentageAdopted : n % 9 == 7 ? ParentageFoster : ParentageNatural;
        const ParentSide side{static_cast<std::uint8_t>(parentage)};
        Rec_AddChild(*file, child, {family, side, side});
        Life(child, n);

        RecordNo partner = 0;
        if (spouse != Spouse::Unknown) {
            partner = Person(sex == SexFemale ? SexMale : SexFemale,
                             spouse == Spouse::Nameless ? u"" : letters + u"o Roe");
            Life(partner, n / 2);
        }
        // By the remainder of n over 3, the partner has only a mother, only a father, or both.
        if (spouse == Spouse::WithParents)
            Rec_AddChild(*file, partner,
                         {Marry(n % 3 ? Man(u"Bob Roe") : 0, n % 3 != 1 ? Woman(u"Sue Elm") : 0)});
        const RecordNo wedding = sex == SexFemale ? Marry(partner, child) : Marry(child, partner);
        Mrg_SetKind(*file, wedding, kind);
        if (date || place)
            Fact(MrgRef(wedding), MRG_DATE_0, date ? u"4 Jun 1850" : u"", place ? u"Rye" : u"");
        if (n % 4 == 1) {
            const RecordNo grandchild = Man(letters + u"x Day", wedding);
            // Child 13 is an adopted woman in a partnership without marriage, so the Ahnentafel
            // climbs through both from her son.
            if (n == 13) far_end = grandchild;
        }
        if (n % 5 > 1) return;
        // Odd numbers put the note on the child and even ones on the marriage.
        Note_Set(*file, n % 2 ? IndRef(child) : MrgRef(wedding), u"Note " + letters + u".");
        Ind_SetFactLine(*file, child, IND_DEATH_CAUSE, u"Fever");
        // Birth and cause of death get the same footnote text, and the name gets another.
        for (const FIELDCODE code : {IND_NAME, IND_DATE_0, IND_DEATH_CAUSE})
            Cite(IndRef(child), code, {.footnote = letters + (code == IND_NAME ? u", named" : u", told")});
        Cite(MrgRef(wedding), MRG_DATE_0, {.footnote = letters + u", married"});
    }
    // Each of its four bits is something that is known.
    void Life(RecordNo person, int known) {
        // With 5, for example, both dates are known and neither place is.
        if (known & 3) Fact(IndRef(person), IND_DATE_0, known & 1 ? u"1820" : u"", known & 2 ? u"Kent" : u"");
        if (known & 12)
            Fact(IndRef(person), IND_DATE_1, known & 4 ? u"abt 1890" : u"", known & 8 ? u"Hull" : u"");
    }

    RecordNo father = 0, family = 0, far_end = 0;
    // Initialised before the constructor's body runs, so the first child is number 0.
    int count = 0;
};

TEST_F(SentenceForms, AreRight) {
    for (const StyleKey key : {Opt::IndividualNotes, Opt::MarriageNotes, Opt::MoreFacts}) Set(key, 1);
    std::string all =
        "== Register" + Report(RegisterRpt_Create, father) + "== Quarterly" + Report(NgsRpt_Create, father);
    // The ancestry needs a start at the bottom of the family, so it does not begin at father.
    all += "== Ahnentafel" + Report(AhnentafelRpt_Create, far_end);
    ExpectAsKept("sentence_forms", all);
}

}  // namespace
