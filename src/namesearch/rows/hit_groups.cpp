#include "namesearch/rows/hit_groups.h"

#include <algorithm>

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "storage/styles/style.h"

void NsHits_Sort(const NsFile& report, std::vector<NsHitNo>& hits) {
    std::ranges::sort(hits, std::greater(),
                      [&](NsHitNo hit) { return std::pair(report.Hit(hit).IsNew(), hit); });
}

std::vector<NsHitNo> NsHits_SpouseGroup(const FamilyFile& file, const NsFile& report, NsHitNo hit) {
    std::vector<NsHitNo> hits{hit};
    if (!report.HitSource(hit).Has(SourceOfCouples)) return hits;
    const int source = report.Hit(hit).Source();
    const std::uint32_t record = report.HitExtValue(hit);
    std::vector<RecordNo> people{report.HitIndividual(hit)};
    for (std::size_t i = 0; i < people.size(); ++i)
        for (const RecordNo marriage : Rec_GetMarriages(file, people[i])) {
            const RecordNo spouse = Rec_GetSpouse(file, people[i], marriage);
            // Of his several hits in the source, the one for the same record belongs here.
            NsHitNo found = report.FindHit(spouse, source, record);
            if (found == NoHit) found = report.FindHit(spouse, source);
            if (found == NoHit || std::ranges::count(people, spouse)) continue;
            people.push_back(spouse);
            hits.push_back(found);
        }
    NsHits_Sort(report, hits);
    return hits;
}

RecordNo NsHits_ChooseIndividual(const FamilyFile& file, const NsFile& report, std::span<const NsHitNo> hits,
                                 bool skip_home_person) {
    const RecordNo skipped =
        skip_home_person ? Style_GetValue(file, Style_GetPermanent(file, PermSubmitter), Opt::Individual) : 0;
    const auto birth = [&](RecordNo individual) { return Ind_GetFactDate(file, individual, IND_DATE_0); };
    RecordNo choice = 0;
    for (const NsHitNo hit : hits) {
        const RecordNo candidate = report.HitIndividual(hit);
        if (!choice || choice == skipped ||
            (candidate != skipped && DateCompare(birth(choice), birth(candidate)) > 0))
            choice = candidate;
    }
    return choice;
}
