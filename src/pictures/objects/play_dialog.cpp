/*
 * Plays an embedded clip in a dialog. The dialog's preparation shows the still preview and creates
 * the player, which then reports by messages to the dialog's window: each frame is drawn, and the
 * end or a failure closes it. A timer keeps the time display going.
 */
#include "pictures/objects/play_dialog.h"

#include "pictures/store/embedded_file.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/services/media.h"
#include "platform/ui/windows/input.h"
#include "texts/pictures.h"
#include "viewkit/controls/picture_preview.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

enum Control { Screen = 101, Pause = 102, Time = 103 };
constexpr unsigned kMediaMessage = WM_USER + 100;
constexpr int kClockTimer = 1, kClockMilliseconds = 250;

void ShowTime(const OptionDialog& dialog, const MediaPlayer& player) {
    // The position is rounded down and the length up: 61500 of 125200 shows as 1:01 of 2:06, and a
    // clip of half a second has the length 0:01.
    const long long at = player.Position() / 1000, end = (player.Duration() + 999) / 1000;
    Window_SetText(dialog.Item(Time),
                   Text_Format(String_Load(Text::Time), {at / 60, at % 60, end / 60, end % 60}));
}

}  // namespace

void Ole_PlayObject(const FamilyFile& file, RecordNo attachment, Window owner) {
    const std::optional<EmbeddedFile> clip = Obj_LoadEmbedded(file, Attch_GetObj(file, attachment));
    if (!clip) return MsgBox_Warning(owner, Text::ObjectIsDamaged);
    // Created late, since it needs the dialog's window for its messages.
    std::optional<MediaPlayer> player;
    bool failed = false;
    const auto start = [&](OptionDialog& dialog) {
        PicPreview_Show(dialog.Item(Screen), file, attachment);
        player.emplace(*clip->bytes, dialog.window(), kMediaMessage);
        Timer_Set(dialog.window(), kClockTimer, kClockMilliseconds);
    };
    const auto follow = [&](OptionDialog& dialog, unsigned message, WParam event, LParam) {
        if (message == WM_TIMER) ShowTime(dialog, *player);
        if (message == kMediaMessage && event == MediaFrame)
            PicPreview_ShowImage(dialog.Item(Screen), player->Frame(), 0);
        if (message == kMediaMessage && event != MediaFrame) {
            // Just noted here; the message waits until the dialog has closed.
            failed = failed || event == MediaFailed;
            Dialog_End(dialog.window(), 0);
        }
        return std::optional<LResult>();
    };
    const auto pause = [&](OptionDialog& dialog, int control) {
        if (control == Pause) player->SetPaused(dialog.IsOn(Pause));
    };
    OptionDlg_Run(owner, nullptr, 0,
                  {.dialog = "VKWDlgPlayObject",
                   .title = ToUtf16(clip->name),
                   .prepare = start,
                   .changed = pause,
                   .message = follow});
    // Ends the player before the message box, not after it.
    player.reset();
    if (failed) MsgBox_Warning(owner, Text::CantPlay);
}
