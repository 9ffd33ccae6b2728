#include "namesearch/rows/result_model.h"

#include <algorithm>

#include "namesearch/rows/hit_groups.h"
#include "platform/base/errors/error.h"

namespace {

bool IsGroup(const NsRow& row) { return row.kind == NsRowKind::Group || row.kind == NsRowKind::More; }
bool IsBelowResult(const NsRow& row) { return row.kind >= NsRowKind::ListHead; }

// Groups and results, whether they show or not.
template <class Rows, class Visit>
void Walk(Rows& rows, const Visit& visit) {
    for (auto& row : rows) {
        if (IsGroup(row) || row.IsResult()) visit(row);
        if (IsGroup(row)) Walk(row.children, visit);
    }
}

}  // namespace

NsModel::NsModel(const FamilyFile& file, NsFile& report, NsOptions options,
                 const std::set<NsPosition>& turned)
    : file_(file), report_(report), options_(std::move(options)) {
    Build(turned);
}

void NsModel::Build(const std::set<NsPosition>& turned) {
    lines_.clear();
    results_ = NsResults_Build(file_, report_, options_);
    Walk(results_.rows, [&](NsRow& row) {
        if (!turned.contains(PositionOf(row))) return;
        if (row.expanded)
            row.expanded = false;
        else
            Error_Try([&] { Open(row); });
    });
    ListLines();
}

void NsModel::ListLines() {
    lines_.clear();
    ListLines(results_.rows, {});
}

void NsModel::ListLines(std::vector<NsRow>& rows, std::optional<std::size_t> parent) {
    for (NsRow& row : rows) {
        const std::size_t line = lines_.size();
        lines_.push_back({&row, parent.value_or(line)});
        if (row.expanded) ListLines(row.children, line);
    }
}

// ---- opening and closing ----

std::vector<NsHitNo> NsModel::HitsOf(const NsRow& result) const {
    if (result.kind == NsRowKind::Single) return NsHits_SpouseGroup(file_, report_, result.hit);
    std::vector<NsHitNo> hits = *result.merged;
    // Spouses with other stars have a row of their own, and belong here too.
    if (result.kind == NsRowKind::Couple)
        for (const NsHitNo hit : NsHits_SpouseGroup(file_, report_, result.hit))
            if (!std::ranges::count(*result.merged, hit)) hits.push_back(hit);
    NsHits_Sort(report_, hits);
    return hits;
}

void NsModel::Open(NsRow& row) {
    if (row.IsResult()) {
        std::vector<NsRow> below{{.kind = NsRowKind::ListHead, .group = row.group, .hit = row.hit}};
        for (const NsHitNo hit : HitsOf(row)) {
            NsRow member{.kind = NsRowKind::Member, .group = row.group, .hit = hit, .expanded = true};
            for (std::size_t n = 0, count = report_.HitDetails(hit).size(); n < count; ++n)
                member.children.push_back(
                    {.kind = NsRowKind::Detail, .group = row.group, .number = n, .hit = hit});
            below.push_back(std::move(member));
        }
        row.children = std::move(below);
    }
    row.expanded = row.IsResult() || IsGroup(row) || row.kind == NsRowKind::Member;
}

void NsModel::Expand(std::size_t line) {
    if (Row(line).expanded) return;
    Open(*lines_[line].row);
    ListLines();
}

std::size_t NsModel::Collapse(std::size_t line) {
    if (!Row(line).expanded && IsBelowResult(Row(line))) line = lines_[line].parent;
    lines_[line].row->expanded = false;
    ListLines();
    return line;
}

// ---- marks ----

std::size_t NsModel::ResultLine(std::size_t line) const {
    while (IsBelowResult(Row(line))) line = lines_[line].parent;
    return line;
}

std::vector<NsHitNo> NsModel::HitsToMark(const NsRow& row) const {
    if (row.kind == NsRowKind::Single || row.kind == NsRowKind::Member) return {row.hit};
    return row.IsResult() ? HitsOf(row) : std::vector<NsHitNo>();
}

void NsModel::SetDone(std::size_t line, bool done) {
    for (const NsHitNo hit : HitsToMark(Row(line))) report_.SetChecked(hit, done);
    if (!options_.show_done || !options_.show_not_done) Build(SaveExpanded());
}

void NsModel::SetMarked(std::size_t line, bool marked) {
    for (const NsHitNo hit : HitsToMark(Row(ResultLine(line)))) report_.SetMarked(hit, marked);
}

// ---- positions ----

// Which hit stands for a result changes with the marks; its first one stays.
NsPosition NsModel::PositionOf(const NsRow& row) const {
    if (!row.IsResult()) return {row.kind, row.group};
    return {.hit = results_.one_row_per_hit ? row.hit : row.merged->front()};
}

std::optional<NsPosition> NsModel::Describe(std::size_t line) const {
    const NsRow& row = Row(ResultLine(line));
    return row.kind == NsRowKind::Caption ? std::nullopt : std::optional(PositionOf(row));
}

std::optional<std::size_t> NsModel::Locate(const NsPosition& position) const {
    for (std::size_t line = 0; line < lines_.size(); ++line)
        if (PositionOf(Row(line)) == position) return line;
    return {};
}

std::set<NsPosition> NsModel::SaveExpanded() const {
    std::set<NsPosition> turned;
    Walk(results_.rows, [&](const NsRow& row) {
        if (row.expanded != (row.kind == NsRowKind::Group)) turned.insert(PositionOf(row));
    });
    return turned;
}
