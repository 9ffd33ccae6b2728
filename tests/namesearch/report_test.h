/*
 * Merges four made-up sources into an empty report, `found`, beside the family file that the base
 * fixture gives. Add puts scored hits into it, and Hits turns a report into one line for each hit,
 * so that two reports can be compared. The report stays in memory until a test saves it to the
 * file.
 */
#pragma once
// A family file with a report of a name search.

#include "namesearch/report/file_report.h"
#include "namesearch/report/report_file.h"
#include "search/search_test.h"

inline NsSource MadeUpSource(int id, int flags) {
    return {.id = static_cast<std::uint16_t>(id),
            .flags = static_cast<std::uint16_t>(SourceSearchable | flags),
            .names = {"Source " + std::to_string(id), "b", "c"},
            .code_char = 'A'};
}

inline NsReport MadeUpList(std::vector<NsSource> sources, std::uint32_t version = 22) {
    return {.version = version,
            .first_disc_number = 9001,
            .disc_count = 2,
            .disc_letters = "AM",
            .index_title = "Index",
            .sources = std::move(sources)};
}

struct ReportTest : SearchTest {
    // Hits name their source by its place in the list, counted from 1, so this order must be that
    // of the list in the constructor.
    enum Sources { Census = 1, Marriages, Land, Online };
    static constexpr int kFive = 14, kFour = 13, kTwo = 8;  // scores, by their stars

    ReportTest() {
        NsFile_Startup();
        found.MergeSources(MadeUpList({MadeUpSource(50, SourceExtended | SourceByRecord | SourceUnique |
                                                            SourceHasDate | SourceHasPlace),
                                       MadeUpSource(40, SourceOfCouples | SourceUnique),
                                       MadeUpSource(30, SourceHasPlace), MadeUpSource(NsOnlineSourceId, 0)}));
    }

    // `person` and `source` must be such that a hit can be made, as the score is set without
    // asking whether AddHit gave NoHit.
    NsHitNo Add(RecordNo person, int source, int score, std::uint32_t record = 0,
                NsDetailEntry entry = {"Ann", "Lee"}) {
        const NsHitNo hit = found.AddHit(person, source, record, entry);
        found.SetScore(hit, score);
        return hit;
    }

    // "person source:record score" for each, and its marks.
    static std::vector<std::string> Hits(const NsFile& report) {
        std::vector<std::string> hits;
        for (NsHitNo n = report.NextHit(NoHit); n != NoHit; n = report.NextHit(n))
            hits.push_back(
                std::to_string(report.HitIndividual(n)) + " " + std::to_string(report.HitSource(n).id) + ":" +
                std::to_string(report.HitExtValue(n)) + " " + std::to_string(report.Hit(n).Score()) +
                (report.Hit(n).IsChecked() ? " done" : "") + (report.Hit(n).IsMarked() ? " marked" : ""));
        return hits;
    }

    using Lines = std::vector<std::string>;
    NsFile found;
};
