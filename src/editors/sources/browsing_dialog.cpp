/*
 * Shared workings of dialogs that page through sources or citations. A button's id is turned into
 * a target position, and the derived dialog does the reading and showing. A typed title passes
 * through CommitTitle, which hands it to the derived ChangeTitle and then shows whatever Title()
 * says. Edit fields are loaded and read back by their modified mark, so text that the user left
 * alone isn't taken as typed.
 */
#include "editors/sources/browsing_dialog.h"

#include <algorithm>

#include "editors/page/page_flag.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "texts/editors.h"
#include "viewkit/fastfields/completion_edit.h"

namespace {

constexpr int Previous = 1006, Next = 1007, First = 1008, Final = 1009;
constexpr int NextCaption = 1032, PreviousCaption = 1033, FirstCaption = 1034, FinalCaption = 1035;

}  // namespace

bool BrowsingDialog::CommitTitle() {
    // ChangeTitle may open a message box, which takes the focus from the field and can lead back
    // here. The inner call gives false, so its caller doesn't go on while the question is open.
    if (asking_) return false;
    const auto typed = TakeTyped(TitleField);
    // Taking the text has cleared the modified mark, so a second call for the same typing ends
    // here with true.
    if (!typed || String_Trim(*typed) == Title()) return true;
    const PageFlag asking(asking_);
    FastField_Learn(Item(TitleField));
    const bool taken = ChangeTitle(String_Trim(*typed));
    // Shows the trimmed new title, or the old one again after a refusal.
    SetText(TitleField, Title());
    if (!taken) FocusTo(TitleField);
    return taken;
}

void BrowsingDialog::EnableMoves(int position, int count) const {
    Enable({First, FirstCaption, Previous, PreviousCaption}, position > 1);
    Enable({Next, NextCaption, Final, FinalCaption}, position < count);
}

// Relies on the four ids from Previous to Final being consecutive.
bool BrowsingDialog::IsMove(int id) { return id == NewButton || (id >= Previous && id <= Final); }

// Stays within 1 and count: Next at 5 of 5 gives 5. New falls to the default and gets count + 1.
int BrowsingDialog::TargetOf(int id, int position, int count) {
    switch (id) {
        case Previous: return std::max(1, position - 1);
        case Next: return std::min(position + 1, count);
        case First: return 1;
        case Final: return count;
        default: return count + 1;
    }
}

std::u16string BrowsingDialog::PositionText(int position, int count) {
    // A new one stands behind the last, so the total is raised to its position: 4 with a count of
    // 3 reads as 4 of 4.
    return Text_Format(String_Load(Text::PositionOfCount),
                       {static_cast<long long>(position), static_cast<long long>(std::max(position, count))});
}

void BrowsingDialog::Load(int field, std::u16string_view text, int limit, bool read_only) const {
    Edit_SetLimit(Item(field), limit);
    Edit_SetReadOnly(Item(field), read_only);
    SetText(field, text);
}

std::optional<std::u16string> BrowsingDialog::TakeTyped(int field) const {
    if (!Edit_IsModified(Item(field))) return {};
    Edit_SetModified(Item(field), false);
    return Window_GetText(Item(field));
}

int BrowsingDialog::Ask(int text, unsigned style, const std::vector<TextArg>& arguments) const {
    return MsgBox_StringId(window(), static_cast<std::uint32_t>(text), style, {}, arguments);
}

void BrowsingDialog::FocusTo(int id) const {
    Window_PostMessage(window(), WM_NEXTDLGCTL, AsParam(Item(id)), 1);
}
