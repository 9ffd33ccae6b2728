// What saved views are called, unless the user knows better.

#include <algorithm>
#include <iterator>

#include "model/fields/field_text.h"
#include "model/names/name_format.h"
#include "platform/base/resources/texts.h"
#include "texts/viewkit.h"
#include "viewkit/view/view_items.h"

namespace {

struct ViewName {
    int style;
    int text;
};
constexpr ViewName kViewNames[] = {
    {PermAncestorTree, 2853},
    {PermDescendantTree, 2854},
    {PermFamilyGroupSheet, 2857},
    {PermKinship, 2855},
    {PermKinshipOnly, 2855},
    {PermList, 2860},
    {PermOutline, 2856},
    {PermLabels, 2864},
    {PermDataErrors, 2892},
    {PermMedical, 2870},
    {PermAddress, 2871},
    {PermBirthday, 2872},
    {PermMarriage, 2873},
    {PermParent, 2874},
    {PermLdsIndividual, 2903},
    {PermLdsMarriage, 2904},
    {PermRegister, 2862},
    {PermNgs, 2863},
    {PermAhnentafel, 2861},
    {PermDocumentedEvents, 2875},
    {PermBibliography, 2876},
    {PermVerticalTree, 2790},
    {PermFanAncestor, 2893},
    {PermFanDescendant, 2894},
    {PermFanBoth, 2895},
    {PermHourglass, 2902},
    {PermTimeline, 2899},
    {PermAlternateFacts, 2901},
    {PermMap, 2791},
    {PermAllInOneTree, 2792},
    {PermKinseekerReport, 2879},
};

// Birthdays, wedding days or both.
std::u16string CalendarName(const FamilyFile& file, RecordNo style) {
    int text = Text::Calendar;
    for (const std::uint32_t field : Style_EnumValues(file, style))
        text += field == 150 ? 1 : field == 151 ? 2 : 0;
    return Text_Format(String_Load(static_cast<std::uint32_t>(text)),
                       {static_cast<long long>(Style_GetValue(file, style, Opt::Year))});
}

}  // namespace

std::u16string ViewMgr_GetViewName(const FamilyFile& file, RecordNo individual, int slot) {
    const RecordNo style = Style_GetPermanent(file, slot);
    if (slot == PermCalendar) return CalendarName(file, style);
    const std::u16string title = slot == PermTimeline && !Style_GetValue(file, style, Opt::AutomaticTitle)
                                     ? Style_GetString(file, style, Opt::Title)
                                     : u"";
    if (!title.empty()) return title;
    const auto found = std::ranges::find(kViewNames, slot, &ViewName::style);
    const int text = found == std::end(kViewNames) ? Text::OtherView : found->text;
    return Text_Format(String_Load(static_cast<std::uint32_t>(text)),
                       {individual ? Rec_IndName(file, individual, NameFull) : u""});
}

std::u16string ViewKind_GetName(int kind) {
    constexpr std::uint32_t first = 1184;
    return String_Load(first + static_cast<std::uint32_t>(kind));
}
