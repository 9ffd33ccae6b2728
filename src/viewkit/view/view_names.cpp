// What saved views are called, unless the user knows better.

#include <algorithm>
#include <iterator>

#include "model/fields/field_text.h"
#include "model/names/name_format.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/view_type.h"
#include "texts/viewkit.h"
#include "viewkit/view/view_items.h"

namespace {

// One row per slot, and ViewMgr_GetViewName takes the first that fits. Two slots may share a text,
// as PermKinship and PermKinshipOnly do. PermCalendar has no row, since CalendarName builds its
// name.
struct ViewName {
    int style;
    int text;
};
constexpr ViewName kViewNames[] = {
    {PermAncestorTree, Text::AncestorTreeName},
    {PermDescendantTree, Text::DescendantTreeName},
    {PermFamilyGroupSheet, Text::GroupSheetName},
    {PermKinship, Text::KinshipName},
    {PermKinshipOnly, Text::KinshipName},
    {PermList, Text::CustomReportName},
    {PermOutline, Text::OutlineName},
    {PermLabels, Text::LabelsName},
    {PermDataErrors, Text::DataErrorsName},
    {PermMedical, Text::MedicalInformationName},
    {PermAddress, Text::AddressesName},
    {PermBirthday, Text::BirthdaysName},
    {PermMarriage, Text::MarriagesName},
    {PermParent, Text::ParentageName},
    {PermLdsIndividual, Text::LdsOrdinancesName},
    {PermLdsMarriage, Text::LdsSealingsName},
    {PermRegister, Text::RegisterName},
    {PermNgs, Text::NgsReportName},
    {PermAhnentafel, Text::AhnentafelName},
    {PermDocumentedEvents, Text::DocumentedEventsName},
    {PermBibliography, Text::BibliographyName},
    {PermVerticalTree, Text::VerticalTreeName},
    {PermFanAncestor, Text::AncestorFanName},
    {PermFanDescendant, Text::DescendantFanName},
    {PermFanBoth, Text::HourglassFanName},
    {PermHourglass, Text::HourglassTreeName},
    {PermTimeline, Text::TimelineName},
    {PermAlternateFacts, Text::AlternateFactsName},
    {PermMap, Text::MapName},
    {PermAllInOneTree, Text::AllInOneName},
    {PermKinseekerReport, Text::KinseekerReportName},
};

// Birthdays, wedding days or both.
std::u16string CalendarName(const FamilyFile& file, RecordNo style) {
    int text = Text::Calendar;
    // The four calendar texts must stand in a row from Text::Calendar on: neither field, field
    // 150, field 151, both. With 150 and 151 the sum is 1 + 2, so the text Calendar + 3 is loaded.
    // This holds as long as the style lists each of the two at most once.
    for (const std::uint32_t field : Style_EnumValues(file, style))
        text += field == 150 ? 1 : field == 151 ? 2 : 0;
    return Text_Format(String_Load(static_cast<std::uint32_t>(text)),
                       {static_cast<long long>(Style_GetValue(file, style, Opt::Year))});
}

}  // namespace

std::u16string ViewMgr_GetViewName(const FamilyFile& file, RecordNo individual, int slot) {
    const RecordNo style = Style_GetPermanent(file, slot);
    if (slot == PermCalendar) return CalendarName(file, style);
    // Only a timeline whose automatic title is off brings its own title. If that is empty, it
    // falls through to the table like the other slots.
    const std::u16string title = slot == PermTimeline && !Style_GetValue(file, style, Opt::AutomaticTitle)
                                     ? Style_GetString(file, style, Opt::Title)
                                     : u"";
    if (!title.empty()) return title;
    const auto found = std::ranges::find(kViewNames, slot, &ViewName::style);
    // A slot without a row isn't an error: it gets the text for other views.
    const int text = found == std::end(kViewNames) ? Text::OtherView : found->text;
    // Individual 0 means nobody: the name put into the text is then empty, and no record is looked
    // up.
    return Text_Format(String_Load(static_cast<std::uint32_t>(text)),
                       {individual ? Rec_IndName(file, individual, NameFull) : u""});
}

std::u16string ViewKind_GetName(int kind) { return String_Load(ViewType_Name(kind)); }
