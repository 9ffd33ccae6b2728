// What the settings of each kind of report change on paper.

#include "reports/document/report_doc.h"
#include "reports/known_family.h"
#include "reports/reports_startup.h"
#include "storage/file/preferences.h"
#include "viewkit/paper_of_variants.h"
#include "viewkit/view/view_registry.h"

namespace {

// The lowest byte holds red and the next one green, so red and green together, 0x00FFFF, make
// yellow.
constexpr std::uint32_t red = 0x0000FF, green = 0x00FF00, yellow = 0x00FFFF;

struct ReportsOnPaper : KnownFamily {
    ReportsOnPaper() { Reports_Startup(); }

    // The callback returns a reference to the view, so the view has to stay open after the
    // callback ends. It is closed at the start of the next call, and the last one is closed after
    // PaperOf returns.
    std::string OnPaper(int type, const std::vector<ViewVariant>& variants) {
        const int index = View_StyleIndexOfType(type);
        // Read once, before Style_SetPermanent puts another style at this index. Variants are
        // therefore built from the same record, footnote included, and not from the variant before
        // them.
        const RecordNo own = StyleOf(index);
        Style_SetString(db(), own, Opt::Footnote, u"Compiled in 1999");
        const std::string paper = PaperOf(variants, [&](const VariantSettings& settings) -> ViewState& {
            Close();
            Style_SetPermanent(db(), index, VariantStyle(db(), own, settings));
            Lend();
            // The first marriage is taken, so root must have one. The callback reads root when it
            // runs, so a test that wants another person sets root before it calls OnPaper.
            Main_SetCurrent(main.owner, root, Rec_GetMarriages(*main.owner.file, root)[0]);
            view = ViewKind_Register(type, main.owner, false);
            ViewKind_Create(*view);
            return *view;
        });
        Close();
        return paper;
    }
    RecordNo root = john;
};

TEST_F(ReportsOnPaper, TheGroupSheet) {
    root = Rec_GetFather(db(), john, false);
    const RecordNo style = StyleOf(PermFamilyGroupSheet);
    // The variants in this file set numbers, so texts go into the style itself, before OnPaper
    // builds the variants.
    Style_SetString(db(), style, Opt::UserDate, u"1 May 1999");
    Style_SetString(db(), style, Opt::UserFirstName, u"Anna Quist");
    constexpr std::uint32_t symbol = 4;
    // Keys such as Opt::Color | SlotTitle join an option and a slot number, so that one variant
    // can give two slots different colours.
    ExpectAsKept(
        "group_sheet_settings",
        OnPaper(GroupSheet,
                {{"as in a new file", {}},
                 {"coloured, with sources, notes and room for another child",
                  {{Opt::LineColor, red},
                   {Opt::Color | SlotTitle, green},
                   {Opt::Color | 1, yellow},
                   {Opt::SheetSources, 1},
                   {Opt::SheetNotes, 1},
                   {Opt::BlankChildRows | 1, 1}}},
                 {"people below each other, with pictures",
                  {{Opt::PersonOnNewPage, 0}, {Opt::SheetPictures, 1}, {Opt::PictureMissing | 1, symbol}}}}));
}

TEST_F(ReportsOnPaper, LongNotesAndTheFormOfTheChurch) {
    // The loop below takes out sub-index 2 until one value at most is left. It can end only
    // because a removal makes the list shorter.
    const RecordNo style = StyleOf(PermFamilyGroupSheet);
    std::u16string note;
    // The lines are numbered, so that one lost or repeated where a page ends shows in the kept
    // text.
    for (int line = 1; line <= 80; ++line) note += u"Line " + ToUtf16(std::to_string(line)) + u"\n";
    Note_Set(db(), IndRef(eve), note);
    root = eve;
    while (Style_EnumValues(db(), style).size() > 1) Style_RemoveSubIndex(db(), style, 2);
    DBPrefsSetLdsLayout(db(), true);
    // Stored in a string before the preference is turned off again. Within one expression the
    // order of the two OnPaper calls would be open, and both sheets could get the same form.
    const std::string of_church = OnPaper(GroupSheet, {{"of the church", {}}});
    DBPrefsSetLdsLayout(db(), false);
    ExpectAsKept("group_sheet_forms",
                 of_church + OnPaper(GroupSheet, {{"with notes", {{Opt::SheetNotes, 1}}}}));
}

TEST_F(ReportsOnPaper, TheCalendar) {
    // Four persons share one date, so the calendar has to deal with several entries for a single
    // day.
    for (const RecordNo person : {john, mary, ida, tim}) Tell(IndRef(person), IND_DATE_0, u"5 May 1950");
    const RecordNo style = StyleOf(PermCalendar);
    // The first element names its type and so settles that of the list; the braces after it are
    // converted to the same pair.
    for (const auto& [key, value] : {std::pair(Opt::Year, 2020), {Opt::Month, 5}, {Opt::LivingOnly, 0}})
        Style_SetValue(db(), style, key, value);
    Style_SetString(db(), style, Opt::Title, u"Happy birthday");
    ExpectAsKept("calendar_settings",
                 OnPaper(CalendarView, {{"as in a new file", {}},
                                        {"coloured, with another border and thicker lines",
                                         {{Opt::PageBorder, 3},
                                          {Opt::PageBorderColor, red},
                                          {Opt::LineColor, green},
                                          {Opt::BoxFill, yellow},
                                          {Opt::LineWidth, 4}}},
                                        {"upright", {{Opt::Orientation, 1}}}}));
}

TEST_F(ReportsOnPaper, ATable) {
    // The box has something to enclose, because OnPaper gives the style a footnote.
    ExpectAsKept(
        "table_settings",
        OnPaper(CustomReport, {{"as in a new file", {}},
                               {"with a border and a boxed footnote",
                                {{Opt::PageBorder, 3}, {Opt::PageBorderColor, red}, {Opt::FootnoteBox, 1}}},
                               {"with fixed columns", {{Opt::FixedColumns, 1}}},
                               {"coloured",
                                {{Opt::Color | SlotSmallText, red},
                                 {Opt::Color | SlotTitle, green},
                                 {Opt::Color | SlotFootnote, yellow}}},
                               {"on its side", {{Opt::Orientation, 2}}}}));
}

TEST_F(ReportsOnPaper, RunningText) {
    ExpectAsKept("register_settings", OnPaper(RegisterReport, {{"as in a new file", {}},
                                                               {"coloured",
                                                                {{Opt::Color | FontBody, red},
                                                                 {Opt::Color | FontChildren, green},
                                                                 {Opt::Color | FontEndnotes, yellow},
                                                                 {Opt::Color | FontHeadings, red}}},
                                                               {"on its side", {{Opt::Orientation, 2}}}}));
}

}  // namespace
