/*
 * Finds the page of the research guide that suits a person. The table beside the guide is read
 * once into rows of places and periods. A person's birth, marriage, death and burial become a
 * query, and the search compares each event with the rows from the last to the first. A place that
 * fits ends the search, while a period is only kept in case no place fits.
 */
#include "shell/help/research_topics.h"

#include <cstdlib>
#include <ranges>
#include <sstream>

#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/kin/life_estimate.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "search/location/place_search.h"
#include "shell/help/help_pages.h"
#include "texts/shared.h"
#include "viewkit/help/help.h"

namespace {

LocNode PlaceOf(std::u16string_view text) { return PlaceSearch::Find(text, FoldTable::Current).One(); }

std::vector<HelpTopicRow> ReadRows() {
    std::vector<HelpTopicRow> rows;
    // If the table can't be read there are no rows, and then no topic ever fits.
    std::istringstream lines(File_ReadAll(File_SetExt(Help_GuideFile(), "tsv")).value_or(""));
    for (std::string line; std::getline(lines, line);) {
        std::istringstream fields(line);
        int context = 0;
        if (!(fields >> context)) continue;  // a comment
        // One line can give several rows with the same context. Spaces and tabs before a field are
        // skipped, so empty fields make no row.
        for (std::string field; std::getline(fields >> std::ws, field, '\t');) {
            if (const int first = std::atoi(field.c_str()))
                rows.push_back({context, 0, first, std::atoi(field.c_str() + field.find('-') + 1)});
            else
                rows.push_back({context, PlaceOf(ToUtf16(field))});
        }
    }
    return rows;
}

// The context of the last row that fits; 0 when none does.
template <class Fits>
int LastRow(Fits fits) {
    // Later rows win, so in the table the general ones must stand before the special ones.
    for (const HelpTopicRow& row : std::views::reverse(HelpTopic_Rows()))
        if (fits(row)) return row.context;
    return 0;
}

int TopicOfPlace(LocNode place) {
    return LastRow([&](const HelpTopicRow& row) {
        // 0 means no place on either side. Without these tests an event without a place would
        // match each row that has none.
        return place && row.place && (place == row.place || LocDb::Instance().Relation(place, row.place) > 0);
    });
}

int TopicOfPeriod(DateValue date) {
    const int first = DateGetYear(DateGetFirstYear(date)), last = DateGetYear(DateGetLastYear(date));
    const int span = LastRow([&](const HelpTopicRow& row) {
        // Overlapping is enough: an event dated 1835 to 1845 fits a period of 1840 to 1900, as
        // 1835 <= 1900 and 1845 >= 1840.
        return row.last_year && first <= row.last_year && last >= row.first_year;
    });
    if (span) return span;
    // Periods without end are tried only when no closed one fits. Here the earliest year counts:
    // 1875 to 1885 doesn't fit a period from 1880 on.
    return LastRow(
        [&](const HelpTopicRow& row) { return row.first_year && !row.last_year && first >= row.first_year; });
}

}  // namespace

const std::vector<HelpTopicRow>& HelpTopic_Rows() {
    static const std::vector<HelpTopicRow> rows = ReadRows();
    return rows;
}

HelpTopicQuery HelpTopic_Query(const FamilyFile& file, RecordNo individual) {
    const auto event = [&](RecordRef record, FIELDCODE date) -> LifeEvent {
        // Somebody without a marriage, or a file without a burial field, gives an empty event, so
        // the query keeps its four places.
        if (!record.number || !date) return {};
        return {Fact_GetDate(file, record, date, 0),
                PlaceOf(Rec_GetFieldText(file, record, Field_FactPart(date, FactText)))};
    };
    HelpTopicQuery query = {
        event(IndRef(individual), IND_DATE_0),
        event(MrgRef(Rec_GetPrefMarriage(file, individual)), MRG_DATE_0),
        event(IndRef(individual), IND_DATE_1),
        event(IndRef(individual), Field_IndFactByLabel(file, String_Load(Text::Burial), FactDate))};
    // A reference into the query, so the estimate takes the place of the missing date directly.
    // The birthplace stays as it was.
    if (DateValue& birth = query.front().date; birth == DateEmpty)
        if (const auto years = Est_BirthYear(Est_LoadTables(), file, individual))
            birth = DateRangeSet(years->low, years->high, DateSpan5);
    return query;
}

int HelpTopic_Search(const HelpTopicQuery& query, SearchTopic first) {
    int period = 0;
    for (std::size_t step = 0; step < query.size(); ++step) {
        // SearchTopic counts from 1 in the order of the query. Beginning with 3, the indexes are
        // 2, 3, 0 and 1: death, burial, birth, marriage.
        const LifeEvent& event = query[(static_cast<std::size_t>(first) - 1 + step) % query.size()];
        if (const int place = TopicOfPlace(event.place)) return place;
        if (!period) period = TopicOfPeriod(event.date);
    }
    return period ? period : NoHelpTopic;
}

bool HelpTopic_ShowForPerson(AppState& app, Window owner, RecordNo individual, SearchTopic first) {
    if (!app.file || !individual) return false;
    const int topic = HelpTopic_Search(HelpTopic_Query(*app.file, individual), first);
    // The guide opens even if nothing fits; the return value tells the difference.
    WinHelp(owner, Help_GuideFile(), HELP_CONTEXT, topic);
    return topic != NoHelpTopic;
}
