#include "namesearch/rows/result_rows.h"

#include <algorithm>
#include <unordered_map>

#include "namesearch/rows/hit_groups.h"

namespace {

constexpr std::size_t kShownOfGroup = 10;

class ResultBuilder {
  public:
    ResultBuilder(const FamilyFile& file, const NsFile& report, const NsOptions& options)
        : file_(file),
          report_(report),
          options_(options),
          codes_(NsSort_Codes(options.report_sort)),
          grouped_(!codes_.empty() && codes_[0] == SortByCategory) {
        results_.one_row_per_hit = std::ranges::count(codes_, SortByIndividual);
    }

    NsResults Build() {
        for (std::vector<NsHitNo>& hits : Findings())
            AddRows(std::make_shared<const std::vector<NsHitNo>>(std::move(hits)));
        Sort();
        AddCaption(GroupReportIntro);
        for (auto first = listed_.begin(); first != listed_.end();) {
            const auto end = std::find_if(first, listed_.end(),
                                          [&](const NsRow& row) { return row.group != first->group; });
            AddGroup({first, end});
            first = end;
        }
        return std::move(results_);
    }

  private:
    int Level(NsHitNo hit) const { return Ns_HitLevel(report_.Hit(hit)); }
    bool IsNew(NsHitNo hit) const { return report_.Hit(hit).IsNew(); }

    bool IsWanted(NsHitNo hit) const {
        constexpr int good = 4;
        if (options_.one_individual) return Level(hit) >= 1;
        return Level(hit) >= (options_.all_stars ? 1 : good) &&
               (!options_.source_ids || options_.source_ids->contains(report_.HitSource(hit).id));
    }

    bool IsShown(NsHitNo hit, bool done) const {
        const RecordNo individual = report_.HitIndividual(hit);
        if (options_.one_individual) return individual == options_.one_individual;
        return options_.Shows(done) &&
               (!options_.people || Group_IsMember(file_, individual, *options_.people));
    }

    // The hits that are wanted; those of one couple or record, with the same stars, together.
    std::vector<std::vector<NsHitNo>> Findings() const {
        std::vector<std::vector<NsHitNo>> findings;
        std::unordered_map<std::uint64_t, std::size_t> places;
        for (NsHitNo hit = report_.NextHit(NoHit); hit != NoHit; hit = report_.NextHit(hit)) {
            if (!IsWanted(hit)) continue;
            const NsSource& source = report_.HitSource(hit);
            std::size_t place = findings.size();
            if (source.Has(SourceOfCouples) || source.Has(SourceExtended | SourceByRecord)) {
                const std::uint64_t key = source.Has(SourceOfCouples)
                                              ? NsHits_SpouseGroup(file_, report_, hit)[0]
                                              : report_.HitExtValue(hit);
                place = places.try_emplace(key << 16 | report_.Hit(hit).Source() << 4 | Level(hit), place)
                            .first->second;
            }
            if (place == findings.size()) findings.emplace_back();
            findings[place].push_back(hit);
        }
        return findings;
    }

    // The first that would be shown by itself, and rather a new one.
    NsHitNo Representative(const std::vector<NsHitNo>& hits) const {
        return *std::ranges::max_element(hits, {}, [&](NsHitNo hit) {
            return IsShown(hit, report_.Hit(hit).IsChecked()) ? 2 + IsNew(hit)
                                                              : IsShown(hit, !report_.Hit(hit).IsChecked());
        });
    }

    // Of those who may be listed.
    RecordNo NamedFor(std::vector<NsHitNo> hits, bool done) const {
        std::erase_if(hits, [&](NsHitNo hit) { return !IsShown(hit, done); });
        return NsHits_ChooseIndividual(file_, report_, hits, false);
    }

    NsGroup GroupOf(NsHitNo hit) const {
        const NsSource& source = report_.HitSource(hit);
        if (Level(hit) == 5) return GroupFiveStars;
        if (!grouped_) return GroupAllOthers;
        return source.IsOnline() ? GroupOnline : source.IsExtended() ? GroupExtended : GroupDiscs;
    }

    void AddRows(const std::shared_ptr<const std::vector<NsHitNo>>& hits) {
        NsRow row{.kind = hits->size() == 1                                       ? NsRowKind::Single
                          : report_.HitSource(hits->front()).Has(SourceOfCouples) ? NsRowKind::Couple
                                                                                  : NsRowKind::SameRecord,
                  .group = GroupOf(hits->front()),
                  .merged = hits};
        const bool done = NsRow_IsDone(report_, row);
        for (const NsHitNo hit : results_.one_row_per_hit ? *hits : std::vector{Representative(*hits)}) {
            if (!IsShown(hit, done)) continue;
            row.hit = hit;
            row.individual = results_.one_row_per_hit ? report_.HitIndividual(hit) : NamedFor(*hits, done);
            listed_.push_back(row);
            ++results_.hits;
            results_.new_hits += IsNew(hit);
            if (IsNew(hit)) results_.top_level = std::max(results_.top_level, Level(hit));
        }
    }

    void Sort() {
        const std::vector<std::uint32_t> by_name =
            results_.one_row_per_hit ? report_.SortKeys(file_) : std::vector<std::uint32_t>();
        // Within a source come its records, unless the people have their turn before.
        const bool by_record =
            std::ranges::find(codes_, SortBySource) < std::ranges::find(codes_, SortByIndividual);
        const auto key = [&](const NsRow& row) {
            const NsSource& source = report_.HitSource(row.hit);
            std::array<std::uint32_t, 6> parts{static_cast<std::uint32_t>(row.group)};
            auto next = parts.begin() + 1;
            for (const int code : codes_) {
                if (code == SortByIndividual) *next++ = by_name[row.hit];
                if (code == SortBySource) *next++ = source.id;
                if (code == SortByStars) *next++ = 5 - Level(row.hit);
            }
            if (by_record && !source.IsOnline()) *next = report_.HitExtValue(row.hit);
            parts.back() = row.hit;
            return parts;
        };
        std::vector<std::pair<std::array<std::uint32_t, 6>, NsRow>> keyed;
        for (NsRow& row : listed_) keyed.emplace_back(key(row), std::move(row));
        std::ranges::sort(
            keyed, {}, [](const auto& each) -> const auto& { return each.first; });
        for (std::size_t i = 0; i < keyed.size(); ++i) listed_[i] = std::move(keyed[i].second);
    }

    void AddCaption(NsGroup group) {
        for (std::size_t line = 0, count = Ns_CaptionLines(group).size(); line < count; ++line)
            results_.rows.push_back({.group = group, .number = line});
    }

    void AddGroup(std::span<const NsRow> rows) {
        const NsGroup group = rows[0].group;
        if (group != GroupAllOthers || rows.size() < listed_.size()) AddCaption(group);
        const std::size_t shown =
            grouped_ && group != GroupFiveStars ? std::min(rows.size(), kShownOfGroup) : rows.size();
        NsRow head{.kind = NsRowKind::Group,
                   .group = group,
                   .number = rows.size(),
                   .expanded = true,
                   .children = {rows.begin(), rows.begin() + shown}};
        if (shown < rows.size())
            head.children.push_back({.kind = NsRowKind::More,
                                     .group = group,
                                     .number = rows.size() - shown,
                                     .children = {rows.begin() + shown, rows.end()}});
        results_.rows.push_back(std::move(head));
    }

    const FamilyFile& file_;
    const NsFile& report_;
    const NsOptions& options_;
    const std::vector<int> codes_;
    const bool grouped_;
    std::vector<NsRow> listed_;
    NsResults results_;
};

}  // namespace

NsResults NsResults_Build(const FamilyFile& file, const NsFile& report, const NsOptions& options) {
    if (report.State() == NsReportState::DiscsPending) return {};
    return ResultBuilder(file, report, options).Build();
}

bool NsRow_IsDone(const NsFile& report, const NsRow& row) {
    const auto is_checked = [&](NsHitNo hit) { return report.Hit(hit).IsChecked(); };
    return row.IsResult() ? std::ranges::all_of(*row.merged, is_checked)
                          : row.kind == NsRowKind::Member && is_checked(row.hit);
}

bool NsRow_IsMarked(const NsFile& report, const NsRow& row) {
    if (row.IsResult()) return report.Hit(row.merged->back()).IsMarked();
    return row.kind == NsRowKind::Member && report.Hit(row.hit).IsMarked();
}
