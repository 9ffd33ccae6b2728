/*
 * Tells which texts a style lets the user format, under which slot each is kept, and which parts
 * of the format are fixed. TextFmt_RulesOf finds the kind of style in a table. It lists the
 * style's own lines first, then the texts that belong to the kind, and last those that depend on
 * how a tree is laid out. Some settings of the style or the file then change the title or fix the
 * size as well.
 */
#include "viewkit/dialogs/text_format_items.h"

#include <algorithm>
#include <span>

#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "storage/file/preferences.h"
#include "texts/viewkit.h"

namespace {

struct FixedText {
    FIELDCODE field;  // whose name it has
    // Becomes part of the style key, as in Opt::Font | slot. Lines count up from 1 and these texts
    // down from 2047 in the same range, so the two must not meet; 2031 is the lowest used here.
    // Another number would look for the stored format in another place.
    unsigned slot;
};

constexpr FixedText kTree[] = {{RPT_TITLE, 2047}, {RPT_FOOTNOTE, 2046}, {RPT_LABEL, 2044}};
// These and kCaptions are added to kTree, so their slots have to differ from its 2047, 2046 and
// 2044.
constexpr FixedText kContinued[] = {{PGTREE_CONT, 2043}};
constexpr FixedText kCaptions[] = {{PICTURE_CAPTION, 2032}, {OTHER_CAPTIONS, 2031}};
constexpr FixedText kCalendar[] = {{CAL_NAMES, 2043}, {CAL_DAY_NUMBERS, 2042}, {CAL_DAY_NAMES, 2041},
                                   {RPT_TITLE, 2047}, {RPT_SUBTITLE, 2044},    {RPT_FOOTNOTE, 2046}};
constexpr FixedText kPages[] = {{RPT_TITLE, 2047}, {RPT_PAGENUM, 2045}};
constexpr FixedText kReport[] = {
    {NOTES_ALL, 2044}, {RPT_TITLE, 2047}, {RPT_FOOTNOTE, 2046}, {RPT_PAGENUM, 2045}};
constexpr FixedText kNotes[] = {{NOTES_ALL, 2044}};
constexpr FixedText kChart[] = {{RPT_TITLE, 2047}, {RPT_FOOTNOTE, 2046}};
constexpr FixedText kPictures[] = {{NOTES_ALL, 2044}, {RPT_TITLE, 2047}, {RPT_PAGENUM, 2045}};
// A slot has its meaning only within a kind: 2043 is the body text here and PGTREE_CONT in a tree.
constexpr FixedText kGenealogy[] = {{RPT_BODY_TEXT, 2043}, {GNRPT_CHILDREN, 2042}, {RPT_TITLE, 2047},
                                    {RPT_SUBTITLE, 2044},  {RPT_PAGENUM, 2045},    {RPT_ENDNOTE, 2041}};
constexpr FixedText kBook[] = {{RPT_HEADER, 2040}, {RPT_FOOTER, 2039}};
// 2046, the footnote in most other tables, is the first name here.
constexpr FixedText kBookIndex[] = {
    {RPT_TITLE, 2047}, {BOOK_LETTER, 2042}, {BOOK_FIRSTNAME, 2046}, {BOOK_SURNAME, 2041}};
constexpr FixedText kContents[] = {{BOOK_CHAPTER, 2043}, {BOOK_NORMAL, 2042}, {RPT_TITLE, 2047}};
constexpr FixedText kSources[] = {{NOTES_ALL, 2043}, {RPT_TITLE, 2047}, {RPT_PAGENUM, 2045}};
constexpr FixedText kEditor[] = {{PICTURE_CAPTION, 2044}};
constexpr FixedText kKinseeker[] = {
    {NOTES_ALL, 2044},          {RPT_TITLE, 2047},        {RPT_FOOTNOTE, 2046},  {RPT_PAGENUM, 2045},
    {KSR_SECTIONHEADING, 2043}, {KSR_EXPLANATIONS, 2042}, {KSR_LARGETEXT, 2036}, {KSR_COLUMNHEADING, 2041}};
// Labels and captions change together: they share their place.
constexpr FixedText kTimeline[] = {{RPT_TITLE, 2047},
                                   {RPT_FOOTNOTE, 2046},
                                   {TIMELINE_EVENT, 2043},
                                   {TIMELINE_LABEL, 2044},
                                   {PICTURE_CAPTION, 2044}};
constexpr FixedText kMap[] = {{RPT_TITLE, 2047},   {MAP_HEADING, 2043},  {MAP_FACT, 2044},
                              {MAP_SEEALSO, 2042}, {RPT_FOOTNOTE, 2046}, {RPT_PAGENUM, 2045},
                              {MAP_NATION, 2041},  {MAP_STATE, 2036},    {MAP_COUNTY, 2035},
                              {MAP_CITY, 2034},    {MAP_TOWN, 2033}};

struct KindRules {
    int first;  // kinds of style, PermanentStyle
    int last;
    std::span<const FixedText> texts;
    // Part bits for what can't be changed; the dialog disables those controls and Apply skips
    // them.
    int fixed;
    std::uint32_t title;
    bool has_lines = true;  // texts of the user's choice, in boxes or columns
};
// Leaves face, style and size to the user.
constexpr int kAllButFont = PartColor | PartAlignment | PartUnderline;
// The first row whose range holds the kind wins, so ranges must not overlap. A range such as
// PermDataErrors to PermLdsMarriage takes in every number between its ends, and a new kind
// numbered in there gets its rules.
constexpr KindRules kKinds[] = {
    {PermAncestorTree, PermAncestorTree, kTree, 0, Text::AncestorTreeStyles},
    {PermDescendantTree, PermDescendantTree, kTree, 0, Text::DescendantTreeStyles},
    {PermCalendar, PermCalendar, kCalendar, PartAlignment, Text::CalendarStyles, false},
    {PermFamilyGroupSheet, PermFamilyGroupSheet, kPages, PartAlignment, Text::GroupSheetStyles},
    {PermKinship, PermKinship, kReport, PartAlignment, Text::KinshipStyles},
    {PermNotes, PermNotes, kNotes, PartColor | PartAlignment, Text::NoteStyles},
    {PermList, PermList, kReport, PartAlignment, Text::ReportStyles, false},
    {PermOutline, PermOutline, kReport, PartAlignment, Text::OutlineStyles, false},
    {PermLabels, PermLabels, {}, 0, Text::LabelStyles},
    {PermScrapbook, PermScrapbook, kPages, 0, Text::ScrapbookStyles},
    {PermAllInOneTree, PermAllInOneTree, kChart, 0, Text::AllInOneStyles},
    {PermArchiveIndex, PermArchiveIndex, kPictures, PartAlignment, Text::ScrapbookTableStyles},
    {PermKinshipOnly, PermKinshipOnly, kReport, PartAlignment, Text::KinshipStyles, false},
    {PermDataErrors, PermLdsMarriage, kReport, PartAlignment, Text::ReportStyles, false},
    {PermRegister, PermAhnentafel, kGenealogy, kAllButFont, Text::GenealogyReportStyles},
    {PermBooks, PermBooks, kBook, 0, Text::HeaderStyles, false},
    {PermBookIndex, PermBookIndex, kBookIndex, kAllButFont, Text::BookIndexStyles},
    {PermBookContents, PermBookContents, kContents, kAllButFont, Text::ContentsStyles},
    {PermDocumentedEvents, PermBibliography, kSources, kAllButFont, Text::ReportStyles},
    {PermTextEditor, PermTextEditor, kEditor, PartColor, Text::CaptionStyles},
    {PermKinseekerReport, PermKinseekerReport, kKinseeker, PartAlignment, Text::KinseekerStyles},
    {PermVerticalTree, PermVerticalTree, kTree, 0, Text::AncestorTreeStyles},
    {PermFanAncestor, PermFanAncestor, kChart, PartAlignment, Text::AncestorFanStyles},
    {PermFanDescendant, PermFanDescendant, kChart, PartAlignment, Text::DescendantFanStyles},
    {PermFanBoth, PermFanBoth, kChart, PartAlignment, Text::HourglassTreeStyles},
    {PermHourglass, PermHourglass, kTree, 0, Text::HourglassTreeStyles},
    {PermTimeline, PermTimeline, kTimeline, PartAlignment, Text::TimelineStyles},
    {PermAlternateFacts, PermAlternateFacts, kReport, PartAlignment, Text::ReportStyles, false},
    {PermMap, PermMap, kMap, PartAlignment, Text::MapStyles, false},
    {PermResearchJournal, PermResearchJournal, kReport, PartAlignment, Text::JournalStyles},
};

// Trees in book layout say where they go on, the others have pictures with captions.
std::span<const FixedText> TreeTexts(const FamilyFile& file, const TextFormat& format) {
    // Asks the style itself, without the qualifier that the lines are read with.
    const auto is = [&](StyleKey key, std::uint32_t value) {
        return Style_GetValue(file, format.style, key) == value;
    };
    // The value that means book layout depends on the kind: TreeFormat 2 for the ancestor tree,
    // but 1 for the vertical tree and the hourglass, which have no captions otherwise.
    switch (format.kind) {
        case PermAncestorTree:
            return is(Opt::TreeFormat, 2) ? std::span<const FixedText>(kContinued) : kCaptions;
        case PermDescendantTree:
            return is(Opt::DescendantBook, 1) ? std::span<const FixedText>(kContinued) : kCaptions;
        case PermVerticalTree:
        case PermHourglass:
            return is(Opt::TreeFormat, 1) ? std::span<const FixedText>(kContinued)
                                          : std::span<const FixedText>();
    }
    return {};
}

// `line` counts from 1, as the slots do. A custom field goes by the text the user gave it, and by
// its general caption if that is empty.
std::u16string LineName(const FamilyFile& file, const TextFormat& format, FIELDCODE field, unsigned line) {
    if (field == RPT_CUSTOMFLD)
        if (std::u16string own =
                Style_GetString(file, format.style, Opt::CustomText | line, format.qualifier);
            !own.empty())
            return own;
    return Field_GetCaption(&file, field, Caption::Name);
}

}  // namespace

TextFormatRules TextFmt_RulesOf(const FamilyFile& file, const TextFormat& format) {
    // For a kind that isn't in the table: the style's lines only, with nothing fixed. Static,
    // because `kind` below refers to it.
    static constexpr KindRules other{0, 0, {}, 0, Text::ReportStyles};
    const auto found = std::ranges::find_if(
        kKinds, [&](const KindRules& each) { return format.kind >= each.first && format.kind <= each.last; });
    const KindRules& kind = found == std::end(kKinds) ? other : *found;

    TextFormatRules rules{{}, kind.fixed, kind.title, format.fixed_size};
    const bool chosen_lines = !format.lines.empty();
    // Lines that the caller chose are listed even for a kind that otherwise offers none.
    if (kind.has_lines || chosen_lines) {
        unsigned line = 0;
        for (const std::uint32_t field :
             Style_EnumValues(file, format.style, Opt::Field | 1, format.qualifier)) {
            // Counted before the filter, so that a line keeps its slot when others are left out.
            // With lines {0, 2} the first and third fields are listed, with slots 1 and 3.
            ++line;
            if (chosen_lines && std::ranges::count(format.lines, static_cast<int>(line) - 1) == 0) continue;
            rules.texts.push_back({LineName(file, format, static_cast<FIELDCODE>(field), line), line});
        }
    }
    // The texts of the kind come before those of the tree layout. Both are left out when the
    // caller chose lines, as the list should then hold nothing else.
    for (const std::span<const FixedText> texts : {kind.texts, TreeTexts(file, format)})
        for (const FixedText& text : texts)
            if (!chosen_lines) rules.texts.push_back({Field_GetName(text.field, Caption::Name), text.slot});

    if (format.kind == PermArchiveIndex && format.slide_show) rules.title = Text::SlideShowStylesTitle;
    // Fixes the size without giving one to show, so the dialog displays the stored size unless the
    // view has its own.
    if (format.kind == PermAncestorTree && Style_GetValue(file, format.style, Opt::TreeFormat) == 0)
        rules.fixed |= PartSize;
    // Takes the place of a size that the view may have given.
    if (format.kind == PermFamilyGroupSheet && DBPrefsIsLdsLayout(&file)) rules.shown_size = 8;
    // After the line above, so that the 8 set there disables the size control too.
    if (rules.shown_size) rules.fixed |= PartSize;
    return rules;
}
