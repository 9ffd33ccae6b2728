#include <algorithm>
#include <set>
#include <unordered_set>

#include "model/kin/family_links.h"
#include "model/people/included_people.h"
#include "platform/base/progress.h"
#include "reports/document/footnotes.h"
#include "reports/document/recorded_facts.h"
#include "reports/document/source_reports.h"
#include "storage/file/preferences.h"
#include "texts/reports.h"

namespace {

const ParagraphKind kSource{.before = kReportLine / 2};
const ParagraphKind kDetails{.left = kReportIndent};

constexpr struct {
    int text;
    std::u16string MasterSource::*field;
} kDetailTexts[] = {{Text::SourceMedium, &MasterSource::medium},
                    {Text::SourceCallNumber, &MasterSource::call_number},
                    {Text::SourceLocation, &MasterSource::location},
                    {Text::SourceComments, &MasterSource::comments},
                    {Text::SourceQuality, &MasterSource::quality}};

class Bibliography : public ReportDoc {
  public:
    explicit Bibliography(const ReportInput& input)
        : ReportDoc(input), footnotes_(input.file), annotated_(Setting(Opt::Annotated) == 1) {
        Collect();
        const auto key = [this](RecordNo number) -> const std::u16string& {
            const MasterSource& source = footnotes_.Source(number);
            return source.author.empty() ? source.title : source.author;
        };
        std::ranges::stable_sort(sources_, [&](RecordNo a, RecordNo b) {
            const int order = DBPrefsCompareText(file(), key(a), key(b));
            return (order ? order
                          : DBPrefsCompareText(file(), footnotes_.Source(a).title,
                                               footnotes_.Source(b).title)) < 0;
        });
    }

  private:
    void Collect() {
        const bool with_footnotes = Setting(Opt::UnlinkedFootnotes);
        const FactWalk walk(file());
        std::set<RecordNo> cited;
        const auto collect = [&](RecordRef record) {
            for (RecordedFact& fact : walk.FactsOf(record)) {
                for (Citation& citation : fact.citations) {
                    if (citation.source) {
                        // Read here, where the progress shows, and not all at once when they are sorted.
                        if (cited.insert(citation.source).second) footnotes_.Source(citation.source);
                    } else if (with_footnotes) {
                        without_source_.push_back(std::move(citation));
                    }
                }
            }
        };
        const std::vector<RecordNo> people = Style_IncludedPeople(file(), input().style);
        std::unordered_set<RecordNo> marriages;
        for (std::size_t i = 0; i < people.size(); ++i) {
            WaitBox(i, people.size());
            collect(IndRef(people[i]));
            for (const RecordNo marriage : Rec_GetMarriages(file(), people[i]))
                if (marriages.insert(marriage).second) collect(MrgRef(marriage));
        }
        sources_.assign(cited.begin(), cited.end());
    }

    std::size_t ItemCount() const override { return sources_.size() + without_source_.size(); }

    void WriteItem(std::size_t item) override {
        if (item < sources_.size()) return WriteSource(sources_[item]);
        const RichPiece footnote = footnotes_.Of(without_source_[item - sources_.size()]);
        if (!footnote.empty()) Paragraph(kSource, footnote);
    }

    void WriteSource(RecordNo number) {
        RichPiece details;
        for (const auto& detail : kDetailTexts) {
            const std::u16string& value = footnotes_.Source(number).*detail.field;
            if (!annotated_ || value.empty()) continue;
            if (!details.empty()) details += u" ";
            details += Report_Text(detail.text, {value});
        }
        ParagraphKind kind = kSource;
        kind.heading = !details.empty();
        Paragraph(kind, footnotes_.Of({.source = number}));
        if (!details.empty()) Paragraph(kDetails, details);
    }

    Footnotes footnotes_;
    const bool annotated_;
    std::vector<RecordNo> sources_;
    std::vector<Citation> without_source_;
};

}  // namespace

std::unique_ptr<ReportDoc> BiblioRpt_Create(const ReportInput& input) {
    return std::make_unique<Bibliography>(input);
}
