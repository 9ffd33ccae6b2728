/*
 * Keeps two radio buttons and a number field in step, for whichever dialog passes its window and
 * forwards clicks and notifications.
 */
#include "rpx/windows/mailing_control.h"

#include "platform/ui/controls/controls.h"
#include "rpx/submission/submit_data.h"

void RpxMailingControls::Show(Window dialog, std::int32_t mailing) const {
    constexpr WParam longest = 16;
    Dialog_SendItem(dialog, number, EM_LIMITTEXT, longest);
    // A mailing of zero or less leaves the field empty, yet "numbered" stays chosen unless it is
    // RpxUnsolicited.
    Dialog_SetItemText(dialog, number, mailing > 0 ? ToUtf16(std::to_string(mailing)) : u"");
    Dialog_Check(dialog, numbered, mailing != RpxUnsolicited);
    Dialog_Check(dialog, unsolicited, mailing == RpxUnsolicited);
}

void RpxMailingControls::OnClick(Window dialog, int id) const {
    if (id == unsolicited) Dialog_SetItemText(dialog, number, {});
}

void RpxMailingControls::OnNotice(Window dialog, int id, int notification) const {
    // Clearing the field in OnClick also sends EN_CHANGE. Without the test for empty text, that
    // would switch the choice straight back to "numbered".
    if (id != number || notification != EN_CHANGE || Dialog_GetItemText(dialog, number).empty()) return;
    Dialog_Check(dialog, numbered, true);
    Dialog_Check(dialog, unsolicited, false);
}

// An empty string means that "numbered" is chosen with nothing typed, which callers must tell from
// none.
std::optional<std::string> RpxMailingControls::Typed(Window dialog) const {
    if (Dialog_IsChecked(dialog, unsolicited)) return {};
    return ToUtf8(Dialog_GetItemText(dialog, number));
}
