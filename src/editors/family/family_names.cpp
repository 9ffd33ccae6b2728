// What screen readers call the page's controls: the words round a field, as the eye puts them together.

#include <algorithm>

#include "editors/family/family_page_state.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/spoken_names.h"
#include "texts/editors.h"
#include "viewkit/help_aids.h"

namespace {

// The captions to the left of a field, or above it. The wife's are those of the husband with WifeOffset.
constexpr struct {
    int field;
    int captions[3];
} kFields[] = {
    {HusbandName, {HusbandCaption}},
    {BirthDate, {HusbandCaption, BirthDate - 1}},
    {BirthPlace, {HusbandCaption, BirthDate - 1, BirthPlace - 1}},
    {DeathDate, {HusbandCaption, DeathDate - 1}},
    {DeathPlace, {HusbandCaption, DeathDate - 1, DeathPlace - 1}},
    {BurialDate, {HusbandCaption, BurialDate - 1}},
    {BurialPlace, {HusbandCaption, BurialDate - 1, BurialPlace - 1}},
    {MarriageDate, {MarriageCaption}},
    {MarriagePlace, {MarriageCaption, PlaceCaption}},
    {MarriageKindCombo, {MarriageKindCombo - 1}},
    {ChildName, {}},
    {ChildSex, {ChildrenCaption + 1}},
    {ChildDate, {ChildrenCaption + 2}},
    {ChildPlace, {ChildrenCaption + 3}},
};

// "Husband date born in", "Child 2 sex"
std::u16string NameOf(const FamPage& page, int id) {
    const int first = AsFirstOfItsKind(id);
    const auto field = std::ranges::find(kFields, first, [](const auto& row) { return row.field; });
    if (field == std::end(kFields)) return {};
    std::u16string name;
    if (IsChildControl(id))
        name = Text_Format(String_Load(Text::ChildOfNumber), {0LL + page.now.first_row + RowOf(id)});
    for (const int caption : field->captions) {
        std::u16string word =
            caption ? Window_GetText(ControlOf(page, IsChildControl(id) ? caption : caption + id - first))
                    : u"";
        if (word.ends_with(u':')) word.pop_back();
        if (word.empty()) continue;
        if (!name.empty()) {
            word[0] = Char_To(word[0], CharLower);
            name += u' ';
        }
        name += word;
    }
    return name;
}

}  // namespace

void FamPage_NameControls(const FamPage& page) {
    for (const PageControl& control : FamPage_Controls())
        if (const Window window = ControlOf(page, control.id))
            Control_SetSpokenName(window, control.kind == PageControlKind::Button
                                              ? Bubble_ReadTip(control.tip)
                                              : NameOf(page, control.id));
}
