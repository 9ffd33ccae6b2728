/*
 * Gathers what a calendar prints for one year: birthdays, wedding anniversaries and holidays,
 * sorted into lists by month and day. CalView_ReadOptions turns the stored style into checked
 * options, and Calendar_CollectEvents runs the people of the style's group through a Collector,
 * then adds the holidays. The Collector filters by date, person and marriage, writes the text with
 * its age, and files it under its day. Its Finish must come last and only once, as it puts the
 * days in their final order and gives the result away.
 */
#include "reports/calendar/calendar_events.h"

#include <span>

#include "model/facts/fact_dates.h"
#include "model/kin/family_links.h"
#include "model/kin/household.h"
#include "model/kin/life_estimate.h"
#include "model/kin/relations.h"
#include "model/people/included_people.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/direction.h"
#include "storage/styles/style.h"
#include "tables/items/item_list.h"
#include "tables/layout/row_layout.h"
#include "texts/labels.h"
#include "texts/reports.h"

namespace {

constexpr int kFebruary = 2;
constexpr std::size_t kLargestHolidayFile = 1 << 20;

// Keeps references to the file and the options, so both must outlive it. Ages are reckoned at 31
// December, when all birthdays of the year are past: born on 10 June 1990, a person is 34 in the
// calendar of 2024.
class Collector {
  public:
    Collector(const FamilyFile& file, GroupNo group, const CalendarOptions& options)
        : file_(file),
          group_(group),
          options_(options),
          year_end_(DateSet(options.year, 12, 31, DatePlain)) {}

    void AddPerson(RecordNo person) {
        if (options_.birthdays) AddBirthday(person);
        if (!options_.anniversaries) return;
        for (const RecordNo marriage : Rec_GetMarriages(file_, person))
            if (Rec_GetHusband(file_, marriage) == person)
                AddAnniversary(marriage, person, Rec_GetWife(file_, marriage));
    }

    void AddHoliday(const Holiday& holiday) {
        // Month and day count from 1 and the lists from 0; nothing is checked here, so the holiday
        // must bring a real month and day.
        year_.days[holiday.month - 1][holiday.day - 1].push_back({holiday.text});
    }

    CalendarYear Finish() {
        for (auto& month : year_.days)
            for (std::vector<CalEvent>& day : month) std::ranges::reverse(day);
        if (auto& february = year_.days[kFebruary - 1]; !IsLeapYear()) {
            // In a common year the events of 29 February (index 28) go behind those of the 28th
            // (index 27). Doing this after the reversal is what puts them at the end.
            std::ranges::move(february[28], std::back_inserter(february[27]));
            february[28].clear();
        }
        return std::move(year_);
    }

  private:
    bool IsLeapYear() const { return DateLastDayOfMonth(kFebruary, options_.year) == 29; }

    bool IsShown(DateValue date) const {
        const int month = DateGetMonth(date);
        // A month outside 1 to 12 would miss the lists in Add, so such dates must stop here.
        // Events later than the calendar's year haven't happened yet and are left out too.
        return !DateIsLDS(date) && month >= 1 && month <= 12 &&
               (!options_.month || month == options_.month) && DateGetYear(date) <= options_.year;
    }

    bool IsShown(RecordNo person) const {
        return Ind_GetFlag(file_, person, IND_IN_CALENDAR) &&
               (!options_.living_only || Rec_HasBirthdays(estimator_, file_, person, year_end_));
    }

    void Add(DateValue date, CalEvent event, FactAge age, int text_of_first_year) {
        if (event.text.empty()) return;
        event.text = Text_AsPiece(std::move(event.text));
        const int month = DateGetMonth(date), day = DateGetDay(date);
        // A date without a day is filed under the 1st, and this text says that the day isn't
        // known.
        if (!day) event.text.insert(0, String_Load(Text::NoDay));
        if (month == kFebruary && day == 29 && !IsLeapYear())
            event.text.insert(0, String_Load(Text::LeapDay));
        if (options_.ages) {
            // An unknown age gives " - ?", an age of 34 gives " - 34", and 0 gives the caller's
            // word for the first year.
            event.text += !age.known       ? u" - ?"
                          : age.years == 0 ? String_Load(text_of_first_year)
                                           : Text_Format(u" - %d", {age.years});
            if (age.known && !age.exact) event.text += String_Load(Text::Approximate);
        }
        year_.days[month - 1][std::max(day, 1) - 1].push_back(std::move(event));
    }

    // Whose surname a wife bears: not that of the husband from whom she is divorced, if she married again.
    RecordNo MarriageOfName(RecordNo person) const {
        const RecordNo preferred = Rec_GetPrefMarriage(file_, person);
        // Without a preferred marriage, or with one whose status class is 0, that answer stands.
        // Otherwise the marriages after it are searched, and the last one with status class 0 and
        // a spouse wins; if there is none, the preferred one stays.
        if (!preferred || !Kin_StatusClass(file_, preferred)) return preferred;
        RecordNo last = preferred;
        const std::vector<RecordNo> marriages = Rec_GetMarriages(file_, person);
        for (const RecordNo marriage :
             std::span(marriages).subspan(Rec_FindMarriage(file_, preferred, person)))
            if (!Kin_StatusClass(file_, marriage) && Rec_GetSpouse(file_, person, marriage)) last = marriage;
        return last;
    }

    void AddBirthday(RecordNo person) {
        const DateValue date = Ind_GetFactDate(file_, person, IND_DATE_0);
        if (!IsShown(date) || !IsShown(person)) return;
        Add(date, {Rec_CoupleName(file_, MarriageOfName(person), person, options_.names), person},
            Fact_AgeAtDate(file_, person, year_end_), Text::Newborn);
    }

    void AddAnniversary(RecordNo marriage, RecordNo husband, RecordNo wife) {
        const DateValue date = Mrg_GetFactDate(file_, marriage, MRG_DATE_0);
        // The husband comes from the group's own list, so only the wife's membership has to be
        // checked. Both must pass the filter for persons.
        if (!IsShown(date) || !wife || !Group_IsMember(file_, wife, group_) || !IsShown(husband) ||
            !IsShown(wife))
            return;
        const int kind = Mrg_GetKind(file_, marriage);
        const FactAge years = Fact_MarriageAgeAtDate(file_, marriage, year_end_);
        // A marriage with a status class other than 0 has no anniversary. With living people only,
        // one that began more than OldestAge years ago is dropped as well.
        if (Kin_StatusClass(file_, marriage) ||
            (options_.living_only && years.known && years.years > OldestAge))
            return;
        const bool unwed = kind == MarriageUnknown || (kind >= MarriageFriends && kind <= MarriageOther);
        Add(date, {Rec_CoupleName(file_, marriage, 0, options_.names), husband, wife}, years,
            unwed ? Text::Beginning : Text::Wedding);
    }

    const FamilyFile& file_;
    const GroupNo group_;
    const CalendarOptions& options_;
    const DateValue year_end_;
    const LifeEstimator estimator_ = Est_LoadTables();
    CalendarYear year_;
};

}  // namespace

CalendarOptions CalView_ReadOptions(const FamilyFile& file, RecordNo style) {
    const auto value = [&](StyleKey key) { return static_cast<int>(Style_GetValue(file, style, key)); };
    // Options that concern names are kept under the calendar's own slot, as the dialog stores
    // them.
    const auto of_names = [&](StyleKey key) { return value(key | SlotCalendarEvents); };
    const std::vector<std::uint32_t> items = Style_EnumValues(file, style);
    const int year = value(Opt::Year), month = value(Opt::Month);
    // A year outside the allowed range, as in a style where none was set, becomes the current one.
    // A bad month becomes 0, which stands for the whole year.
    return {.year = year >= CalendarFirstYear && year <= CalendarLastYear ? year : DateGetYear(DateSystem()),
            .month = month >= 1 && month <= 12 ? month : 0,
            .birthdays = std::ranges::count(items, CAL_BIRTHDAYS) != 0,
            .anniversaries = std::ranges::count(items, CAL_ANNIVERSARIES) != 0,
            .ages = of_names(Opt::Ages) != 0,
            .living_only = value(Opt::LivingOnly) != 0,
            .names = Style_GetNameOptions(file, style, SlotCalendarEvents)};
}

CalendarYear Calendar_CollectEvents(FamilyFile& file, RecordNo style, const CalendarOptions& options,
                                    std::span<const Holiday> holidays) {
    const GroupNo group = Style_GetValue(file, style, Opt::Group);
    const std::vector<RecordNo> people = Group_People(file, group, GroupOrder::Stored);
    Collector collector(file, group, options);
    for (std::size_t i = 0; i < people.size(); ++i) {
        RowLayout_Progress(i, people.size());
        collector.AddPerson(people[i]);
    }
    // Holidays must follow the people, since Finish turns each day's list round.
    for (const Holiday& holiday : holidays) collector.AddHoliday(holiday);
    return collector.Finish();
}

std::vector<Holiday> Calendar_ReadHolidays(const FamilyFile& file, int year) {
    const std::string path = ToUtf8(Ini_GetString(Label(Name::CalendarSection), "FILENAME", {}));
    if (path.empty()) return {};
    // A file that can't be read, or not within the size limit, counts as empty text and doesn't
    // stop the calendar.
    return Holidays_Read(File_ReadAll(path, kLargestHolidayFile).value_or(""), year, &file);
}
