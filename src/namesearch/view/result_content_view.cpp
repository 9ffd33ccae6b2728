// The name search's report: a few lines about it, then the groups of matches.

#include "model/names/record_names.h"
#include "namesearch/report/file_report.h"
#include "namesearch/rows/result_model.h"
#include "namesearch/view/list_content.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/windows/input.h"
#include "search/index_codes.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/namesearch.h"
#include "viewkit/view/view_services.h"

namespace {

// What was open and selected when the view was left. It holds while the hits keep their positions.
struct ParkedRows {
    // No loaded report is expected to match -1: Load uses what is parked only if this number
    // equals the file's present revision, and otherwise starts with nothing turned and nothing
    // selected.
    int revision = -1;
    std::set<NsPosition> turned;
    std::optional<NsPosition> selected;
};

std::u16string Formatted(int text, const std::vector<TextArg>& arguments = {}) {
    return Text_ReplaceTokens(Text_Format(String_Load(text), arguments));
}
TextArg Number(std::size_t n) { return ToUtf16(std::to_string(n)); }

// The rows are the notices first and the model's lines below them, so a row number and a line
// number differ by the size of notices_, and LineOf converts. Load fills the report, the model and
// the notices in that order, and the other methods read them. Without a model the list is just the
// notices.
class ResultContent : public NsListContent {
  public:
    // The subject is fetched once, here. As long as it isn't 0 the model is limited to that one
    // person.
    explicit ResultContent(ViewState& view)
        : view_(view), file_(*view.owner->file), subject_(NsView_TakeSubject(file_)) {}

    void Load(NsListSelection& selected) override {
        const CursorScope waiting;
        // The old rows are parked while their model and notices still exist, as LineOf needs both.
        // At the first load there is no model and nothing is parked.
        Close(selected);
        model_.reset();
        selected.reset();
        notices_.clear();
        if (!LoadReport()) return;

        NsOptions options = NsOptions_Load(file_, view_.style);
        // The five options that decide which rows are wanted. At the first load choice_ is empty,
        // so the subject survives it; a later load that finds one of the five changed drops the
        // subject, as it does when that record is no longer in use.
        const auto choice = std::tuple(options.show_done, options.show_not_done, options.all_stars,
                                       options.people, options.source_ids);
        if (!Ind_IsInUse(file_, subject_) || (choice_ && choice_ != choice))
            subject_ = 0;  // the user asks for other rows
        choice_ = choice;
        options.one_individual = subject_;
        ParkedRows parked = File_State<ParkedRows>(file_);
        // Positions from another revision could point at other hits, so the turned rows and the
        // selection are dropped together.
        if (parked.revision != NsFile_GetRevision(file_)) parked = {};
        model_.emplace(file_, report_, options, parked.turned);
        WriteSummary();
        if (const auto line = parked.selected ? model_->Locate(*parked.selected) : std::nullopt)
            selected = notices_.size() + *line;
    }

    // Parks the rows under the revision that the report was loaded or last saved with, not the
    // file's present one, so a report changed elsewhere since then makes the next Load discard
    // them.
    void Close(NsListSelection selected) override {
        if (!model_) return;
        const auto line = LineOf(selected);
        File_State<ParkedRows>(file_) = {revision_, model_->SaveExpanded(),
                                         line ? model_->Describe(*line) : std::nullopt};
    }

    NsListColumns Columns() const override { return {Text::FirstMatchHeading, {42, 40, 18}}; }
    // A model without hits counts for no lines, whatever LineTotal says; then only the notices are
    // listed and LineOf finds nothing.
    std::size_t Count() const override {
        return notices_.size() + (model_ && model_->results().hits ? model_->LineTotal() : 0);
    }
    bool IsOneLine(std::size_t row) const override {
        return LineOf(row) && model_->Row(*LineOf(row)).IsResult();
    }

    // A row that is neither a line nor a notice gives an empty explanation instead of reading past
    // the end.
    NsListRow Row(std::size_t row) const override {
        if (const auto line = LineOf(row)) return Describe(model_->Row(*line));
        return {.look = NsListRow::Explanation,
                .across = true,
                .texts = {row < notices_.size() ? notices_[row] : u""}};
    }

    bool Offers(NsListAction action, NsListSelection selected) const override {
        if (!LineOf(selected) || action == NsListAction::New || action == NsListAction::Delete) return false;
        // Describe fills in "done" for rows that stand for matches, but not for captions, groups,
        // sources or details, so its presence tells them apart.
        const bool is_match = Row(*selected).done.has_value();
        if (action == NsListAction::Done || action == NsListAction::Mark)
            return is_match && !file_.IsReadOnly();
        if (action == NsListAction::OrderDisc)
            return is_match && !report_.HitSource(model_->Row(*LineOf(selected)).hit).IsOnline();
        return true;
    }

    bool IsMarked(NsListSelection selected) const override {
        return LineOf(selected) && NsRow_IsMarked(report_, model_->Row(*LineOf(selected)));
    }

    // Needs a selection that LineOf accepts, as Offers checks; it is dereferenced without a test.
    // True means that the rows may have changed and that selected was set anew; ordering a disc
    // changes nothing here.
    bool Run(NsListAction action, NsListSelection& selected) override {
        std::size_t line = *LineOf(selected);
        // A copy from before the change: the toggles below need the old state, and the line may
        // show something else afterwards.
        const NsListRow row = Row(*selected);
        if (action == NsListAction::OrderDisc) {
            View_Services().order_disc(view_.window, report_.HitSource(model_->Row(line).hit).id);
            return false;
        }
        if (action == NsListAction::Done || action == NsListAction::Mark) {
            if (action == NsListAction::Done)
                model_->SetDone(line, !*row.done);
            else
                model_->SetMarked(line, !NsRow_IsMarked(report_, model_->Row(line)));
            WriteSummary();
            report_.SaveFlags(file_);
            // Taken again after saving, so that Close parks the rows under the revision that now
            // holds.
            revision_ = NsFile_GetRevision(file_);
        } else if (action == NsListAction::Fold ||
                   (action == NsListAction::Open && row.fold != NsListRow::Closed)) {
            // Opening a row that isn't closed folds it, as Fold does. Collapse answers with the
            // line to select, which may be another than the one given.
            line = model_->Collapse(line);
        } else if (!Error_Try([&] { model_->Expand(line); })) {
            // This replaces the summary, so the number of notices can change from two to one; the
            // selection is worked out after it.
            notices_ = {Formatted(Text::DamagedReport)};
        }
        selected = std::min(notices_.size() + line, Count() - 1);
        // Moves down past rows that can't be selected, and leaves nothing selected when the end is
        // reached.
        while (selected && !Row(*selected).IsSelectable())
            selected = *selected + 1 < Count() ? *selected + 1 : NsListSelection();
        return true;
    }

  private:
    std::optional<std::size_t> LineOf(NsListSelection row) const {
        return row && *row >= notices_.size() && *row < Count() ? std::optional(*row - notices_.size())
                                                                : std::nullopt;
    }

    // False, with a notice, when there is nothing to list.
    bool LoadReport() {
        // This stands when the report loads but holds no hits at all.
        int notice = Text::NoReport;
        report_ = {};
        try {
            const ErrorQuiet quiet;
            report_ = NsFile::LoadAndTidy(file_);
            revision_ = NsFile_GetRevision(file_);
            if (report_.State() == NsReportState::DiscsPending)
                notice = Text::UnfinishedReport;
            else if (report_.HitTotal() > 0)
                return true;
        } catch (const ProgramError& error) {
            // The quiet object ended with the try block, so it no longer covers this call. The two
            // codes left out here get just their notice in the list.
            if (error.code() != ErrorDamagedBuffer && error.code() != ErrorNewerReport) Error(error.code());
            notice = error.code() == ErrorNewerReport ? Text::NewerReport : Text::DamagedReport;
        }
        notices_ = {Formatted(notice)};
        return false;
    }

    // Starts the notices afresh, with one line or, for a single person, two. It must run after
    // each change to the results, since it copies their numbers into text.
    void WriteSummary() {
        const NsResults& results = model_->results();
        notices_ = {Formatted(!results.hits      ? Text::AllAreHidden
                              : results.new_hits ? Text::SummaryWithNew
                                                 : Text::Summary,
                              {Number(results.hits), Number(results.new_hits), Number(results.top_level)})};
        if (subject_)
            notices_.push_back(Formatted(Text::OnlyOnePerson, {Rec_IndName(file_, subject_, NameFull)}));
    }

    NsListRow Describe(const NsRow& row) const {
        const NsListRow::Fold fold = row.expanded ? NsListRow::Open : NsListRow::Closed;
        switch (row.kind) {
            case NsRowKind::Caption:
                // The first line of a group's caption is its heading and the others explain it;
                // the intro has explanations only.
                return {.look = row.number == 0 && row.group != GroupReportIntro ? NsListRow::Heading
                                                                                 : NsListRow::Explanation,
                        .across = true,
                        .texts = {Ns_CaptionLines(row.group).at(row.number)}};
            case NsRowKind::Group:
                return {.look = NsListRow::Large,
                        .across = true,
                        .fold = fold,
                        .texts = {Formatted(row.number == 1 ? Text::OneMatch : Text::Matches,
                                            {Number(row.number)})}};
            case NsRowKind::More:
                return {.look = NsListRow::Large,
                        .fold = fold,
                        .texts = {Formatted(Text::SoManyMore, {Number(row.number)})}};
            case NsRowKind::ListHead: return DescribeSource(row.hit);
            case NsRowKind::Detail: return DescribeDetail(row);
            default: break;
        }
        const NsHit hit = report_.Hit(row.hit);
        // A result row carries its own individual; for the rows below it the hit is asked.
        const RecordNo individual = row.IsResult() ? row.individual : report_.HitIndividual(row.hit);
        NsListRow shown{.fold = fold,
                        .indent = !row.IsResult(),
                        .done = NsRow_IsDone(report_, row),
                        .stars = Ns_HitLevel(hit),
                        .texts = {Rec_IndName(file_, individual, NameSurnameFirst)},
                        .individual = individual};
        if (!row.IsResult()) return shown;
        shown.texts[1] = report_.report.SourceName(hit.Source());
        // The column starts as the bare number of merged hits. The texts for new and marked are
        // wrapped around it in turn, so a result that is both shows both.
        shown.texts[2] = ToUtf16(std::to_string(row.merged->size()));
        if (hit.IsNew()) shown.texts[2] = Formatted(Text::CountOfNew, {shown.texts[2]});
        if (NsRow_IsMarked(report_, row)) shown.texts[2] = Formatted(Text::CountOfMarked, {shown.texts[2]});
        return shown;
    }

    // In full, which the result's one line may have no room for.
    NsListRow DescribeSource(NsHitNo hit) const {
        const NsSource& source = report_.HitSource(hit);
        // For an online source whose key is known, the key's pair of texts takes the place of
        // these two names.
        std::vector<std::string> more{source.names[1], source.names[2]};
        const auto key = report_.report.keys.find(report_.HitExtValue(hit));
        if (source.IsOnline() && key != report_.report.keys.end() && key->second)
            more = {key->second->first, key->second->second};
        std::u16string about;
        // Empty parts are skipped together with their comma: "" and "B" give "B", not ", B".
        for (const std::string& text : more)
            if (!text.empty()) about += (about.empty() ? u"" : u", ") + FromWindows(text);
        return {.indent = 1, .texts = {report_.report.SourceName(report_.Hit(hit).Source()), about}};
    }

    NsListRow DescribeDetail(const NsRow& row) const {
        const NsDetailEntry entry = report_.HitDetails(row.hit).at(row.number);
        // Two codes mean that there is no place; neither is looked up, and the column stays empty.
        const bool has_place = entry.place != NsNoCode && entry.place != kNdxNoLocality;
        return {.indent = 3,
                .texts = {String_Trim(FromWindows(entry.first_name + " " + entry.last_name)),
                          has_place ? NdxCode_LocalityText(entry.place) : u""},
                .individual = report_.HitIndividual(row.hit)};
    }

    const ViewState& view_;
    FamilyFile& file_;
    RecordNo subject_;
    // What the last successful load was asked for; Load compares it to decide whether the subject
    // still holds.
    std::optional<std::tuple<bool, bool, bool, std::optional<GroupNo>, std::optional<std::set<int>>>> choice_;
    mutable NsFile report_;  // reading details unpacks them
    int revision_ = 0;
    std::optional<NsModel> model_;
    std::vector<std::u16string> notices_;
};

}  // namespace

std::unique_ptr<NsListContent> NsResults_MakeContent(ViewState& view) {
    return std::make_unique<ResultContent>(view);
}
