#pragma once
// Search Tips: the page of the research guide that fits where and when somebody lived.

#include <array>
#include <vector>

#include "editors/editor_services.h"
#include "platform/base/dates/date.h"
#include "search/location/locdb.h"

// A row of resources/help/matches.tsv: a place, or without one a period.
struct HelpTopicRow {
    int context = 0;
    LocNode place = 0;
    int first_year = 0, last_year = 0;  // of a period; 0 for one without end
};
const std::vector<HelpTopicRow>& HelpTopic_Rows();

struct LifeEvent {
    DateValue date = DateEmpty;
    LocNode place = 0;
};
using HelpTopicQuery = std::array<LifeEvent, 4>;  // birth, marriage, death, burial
// A missing birth date is estimated.
HelpTopicQuery HelpTopic_Query(const FamilyFile& file, RecordNo individual);

inline constexpr int NoHelpTopic = 999999;  // the guide opens at its beginning
// Goes round the events from that one on: the first place that the guide knows decides, else the first
// period.
int HelpTopic_Search(const HelpTopicQuery& query, SearchTopic first);

// True when a topic fits.
bool HelpTopic_ShowForPerson(AppState& app, Window owner, RecordNo individual, SearchTopic first);
