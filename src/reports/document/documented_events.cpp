#include <algorithm>
#include <unordered_set>

#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/people/included_people.h"
#include "model/people/individual.h"
#include "platform/base/progress.h"
#include "reports/document/footnotes.h"
#include "reports/document/marked_name.h"
#include "reports/document/recorded_facts.h"
#include "reports/document/source_reports.h"
#include "texts/reports.h"

namespace {

const ParagraphKind kEntry{.before = kReportLine, .heading = true};
const ParagraphKind kFact{.left = kReportIndent, .heading = true};
const ParagraphKind kNothing{.left = kReportIndent};
const ParagraphKind kCitation{.left = 3 * kReportIndent, .first = -kReportIndent};

class DocumentedEvents : public ReportDoc {
  public:
    explicit DocumentedEvents(const ReportInput& input)
        : ReportDoc(input),
          walk_(input.file),
          footnotes_(input.file),
          whom_(Setting(Opt::DocumentedWhom)),
          what_(Setting(Opt::DocumentedWhat)),
          complete_(Setting(Opt::DocumentedFull) == 1) {
        const std::vector<RecordNo> people = Style_IncludedPeople(file(), input.style);
        const std::unordered_set<RecordNo> included(people.begin(), people.end());
        for (const RecordNo person : people) records_.push_back(IndRef(person));
        for (std::size_t i = 0; i < people.size(); ++i) {
            WaitBox(i, people.size());
            std::vector<RecordNo> marriages = Rec_GetMarriages(file(), people[i]);
            std::erase_if(marriages, [&](RecordNo marriage) {  // it is listed under the husband
                const RecordNo husband = Rec_GetHusband(file(), marriage);
                return husband != people[i] && included.contains(husband);
            });
            std::ranges::stable_sort(marriages, [this](RecordNo a, RecordNo b) { return ComesBefore(a, b); });
            for (const RecordNo marriage : marriages) records_.push_back(MrgRef(marriage));
        }
    }

    int Warning() const override { return footnotes_.some_were_cut() ? Text::CitationsCut : 0; }

  private:
    // By the first name in the heading; then a husband alone, a wife alone, and couples by the wife's name.
    bool ComesBefore(RecordNo a, RecordNo b) const {
        struct Key {
            NameValue first, wife;
            int rank;
        };
        const auto key_of = [this](RecordNo marriage) {
            const RecordNo husband = Rec_GetHusband(file(), marriage), wife = Rec_GetWife(file(), marriage);
            return Key{Ind_GetName(file(), husband ? husband : wife),
                       wife ? Ind_GetName(file(), wife) : NameValue{},
                       !wife      ? 0
                       : !husband ? 1
                                  : 2};
        };
        const Key x = key_of(a), y = key_of(b);
        if (const int order = Name_Compare(x.first, y.first)) return order < 0;
        return x.rank != y.rank ? x.rank < y.rank : Name_Compare(x.wife, y.wife) < 0;
    }

    bool IsListed(bool has_citations, bool lacks_some) const {
        if (whom_ == UndocumentedOnly) return !has_citations;
        if (whom_ == DocumentedOnly && !has_citations) return false;
        return what_ == DocumentedOnly     ? has_citations
               : what_ == UndocumentedOnly ? lacks_some
                                           : has_citations || lacks_some;
    }

    std::size_t ItemCount() const override { return records_.size(); }

    void WriteItem(std::size_t item) override {
        std::vector<RecordedFact> facts = walk_.FactsOf(records_[item]);
        const auto is_cited = [](const RecordedFact& fact) { return !fact.citations.empty(); };
        std::erase_if(facts,
                      [&](const RecordedFact& fact) { return !is_cited(fact) && walk_.Value(fact).empty(); });
        const bool has_citations = std::ranges::any_of(facts, is_cited);
        if (!IsListed(has_citations, !std::ranges::all_of(facts, is_cited))) return;

        Paragraph(kEntry, Heading(records_[item]));
        if (!has_citations) return Paragraph(kNothing, Report_Text(Text::NoDocumentation));
        for (const RecordedFact& fact : facts)
            if (what_ != (is_cited(fact) ? UndocumentedOnly : DocumentedOnly)) WriteFact(fact);
    }

    RichPiece Heading(RecordRef record) const {
        if (!record.marriage) return Report_Name(file(), record.number);
        const RichPiece word = Field_MarriageWord(&file(), record.number);
        const RecordNo husband = Rec_GetHusband(file(), record.number),
                       wife = Rec_GetWife(file(), record.number);
        if (!husband || !wife)
            return Report_Text(Text::MarriageOf, {word, Report_Name(file(), husband ? husband : wife)});
        return Report_Text(Text::MarriageOfBoth,
                           {word, Report_Name(file(), husband), Report_Name(file(), wife)});
    }

    void WriteFact(const RecordedFact& fact) {
        Paragraph(kFact, Report_Text(Text::FactLine,
                                     {RichPiece(walk_.Label(fact, true), RichBold), walk_.Value(fact)}));
        if (fact.citations.empty()) Paragraph(kCitation, Report_Text(Text::NoDocumentation));
        for (Citation citation : fact.citations) {
            citation.shows_text |= complete_;
            Paragraph(kCitation, footnotes_.Of(std::move(citation)));
        }
    }

    const FactWalk walk_;
    Footnotes footnotes_;
    const std::uint32_t whom_, what_;
    const bool complete_;
    std::vector<RecordRef> records_;  // to be looked at, in the report's order
};

}  // namespace

std::unique_ptr<ReportDoc> DocEvtRpt_Create(const ReportInput& input) {
    return std::make_unique<DocumentedEvents>(input);
}
