// Items to Include of the calendar: which year, which events, and how names are written.

#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "reports/calendar/calendar_events.h"
#include "reports/calendar/calendar_view.h"
#include "storage/styles/style.h"
#include "tables/items/item_captions.h"
#include "tables/items/items_dialog.h"
#include "tables/items/name_options.h"
#include "texts/reports.h"
#include "texts/undo.h"

namespace {

// Birthdays comes to 1007 and is a choice of three buttons, which takes 1007 to 1009. That is why
// Ages is set to 1010; a new control must keep clear of such ranges.
enum Controls {
    Year = 1000,
    Month,
    Format,
    UseAka,
    Capitals,
    Married,
    LivingOnly,
    Birthdays,
    Ages = 1010,
    AkaInstead
};
enum Events {
    BirthdayEvents = 1,
    AnniversaryEvents = 2
};  // bits; their buttons stand in this order, then both

void SetEvents(FamilyFile& file, RecordNo style, int events) {
    // Goes from the last line down, so that removing one can't change the number of those still to
    // go.
    for (auto line = static_cast<unsigned>(Style_EnumValues(file, style).size()); line > 0; --line)
        Style_RemoveSubIndex(file, style, line);
    StyleKey line = 0;
    if (events & BirthdayEvents) Style_SetValue(file, style, Opt::Field | ++line, CAL_BIRTHDAYS);
    if (events & AnniversaryEvents) Style_SetValue(file, style, Opt::Field | ++line, CAL_ANNIVERSARIES);
}

}  // namespace

bool CalItemsDlg_Run(ViewState& view) {
    FamilyFile& file = *view.owner->file;
    // Read once, before the dialog opens. The getters below answer from this copy, while the
    // setters write to the style.
    const CalendarOptions now = CalView_ReadOptions(file, view.style);
    std::vector<OptionEntry> months{{.text = String_Load(Text::WholeYear)}};
    for (int month = 1; month <= 12; ++month)
        months.push_back({.value = month, .text = DateMonthString(month, true)});
    // These functions refer to locals of this call, so they are good only while OptionDlg_Run is
    // running below.
    const OptionPlace year{[&] { return now.year; },
                           [&](int chosen) { Style_SetValue(file, view.style, Opt::Year, chosen); }};
    const OptionPlace events{
        [&] { return now.birthdays * BirthdayEvents + now.anniversaries * AnniversaryEvents; },
        [&](int chosen) { SetEvents(file, view.style, chosen); }};
    std::vector<Option> options = {
        Option_Number(Year, year, CalendarFirstYear, CalendarLastYear),
        Option_List(Month, Opt::Month, months),
        Option_Choice(Birthdays, 3, events, BirthdayEvents),
        Option_Check(LivingOnly, Opt::LivingOnly),
        Option_Check(Ages, Opt::Ages | SlotCalendarEvents),
        Option_Check(Married, Opt::MarriedNames | SlotCalendarEvents),
        Option_Check(UseAka, Opt::UseAka | SlotCalendarEvents),
        Option_Choice(AkaInstead, 2, Opt::AkaPlace | SlotCalendarEvents).When(Option_IsOn(UseAka)),
    };
    constexpr NameFormatControls names{Format, Capitals};
    names.AddTo(options, now.names.style, OneLineNameChoices);
    return OptionDlg_Run(view, {.dialog = "VKWDLGFIELDSELCAL",
                                .action = Undo::ItemsToInclude,
                                .options = options,
                                .changed =
                                    [](OptionDialog& dialog, int control) {
                                        // Ticking UseAka sets the dependent choice to 0, so it
                                        // doesn't appear without an answer. Unticking it changes
                                        // nothing here.
                                        if (control == UseAka && dialog.IsOn(UseAka))
                                            dialog.Show(AkaInstead, std::int64_t{0});
                                    },
                                .stored =
                                    [&](OptionDialog& dialog) {
                                        // The name format is put together from two controls, so it
                                        // is stored here and not through a single option. Without
                                        // a chosen format the stored one stays.
                                        if (const auto format = names.Chosen(dialog))
                                            Style_SetValue(file, view.style,
                                                           Opt::NameFormat | SlotCalendarEvents, *format);
                                    }});
}
