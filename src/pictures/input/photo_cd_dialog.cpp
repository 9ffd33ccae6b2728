/*
 * Finds a disc or a copy of one, lets the user pick a picture from its slides, and stores it.
 * FindDisc and FindDiscOf settle the disc before the Picker opens. The Picker shows it in the
 * slides control, whose selected number is the key to the disc's pictures, and reads the chosen
 * one at the chosen resolution. What Pic_EditNew makes of that goes back to PhotoCd_Pick, which
 * remembers disc and number and then stores the content.
 */
#include "pictures/input/photo_cd_dialog.h"

#include "pictures/edit/compression_dialog.h"
#include "pictures/edit/picture_dialogs.h"
#include "pictures/edit/shared_change.h"
#include "pictures/input/insert_picture.h"
#include "pictures/input/photo_cd_slides_control.h"
#include "platform/base/files/files.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "storage/file/switches.h"
#include "storage/styles/style.h"
#include "texts/pictures.h"
#include "texts/undo.h"
#include "viewkit/dialogs/file_dialogs.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

constexpr char kLastCopyKey[] = "PhotoCdCopy";
enum Control { SlidesControl = 201, Resolution = 302, ViewIt = 303, Find = 304, FindNumber = 402 };

// A disc in a drive is taken without a question. Otherwise the user is asked for an info file
// until one opens as a disc or he cancels.
std::optional<PhotoCd> FindDisc(Window owner) {
    if (auto disc = PhotoCd_FindMounted()) return disc;
    FileDialog dialog{.owner = owner,
                      .filter = String_Load(Text::InfoFiles),
                      .path = Ini_GetPath(Db_IniSection(), kLastCopyKey),
                      .title = String_Load(Text::WhereIsDisc),
                      .flags = OFN_FILEMUSTEXIST};
    while (CommDlg_GetOpenFileName(dialog)) {
        if (auto disc = PhotoCd_Open(dialog.path)) {
            // Saved after the disc has opened, so a wrong choice isn't offered the next time.
            Ini_PutPath(Db_IniSection(), kLastCopyKey, dialog.path);
            return disc;
        }
        MsgBox_Warning(owner, Text::NoDisc);
    }
    return std::nullopt;
}

// The disc that a picture came from, unless the user is content with another.
std::optional<PhotoCd> FindDiscOf(const AttchData& former, Window owner) {
    std::optional<PhotoCd> disc = PhotoCd_OpenAround(ToUtf8(former.file_name));
    // The folder may by now hold another disc, for instance when the path leads to a drive, so the
    // identity has to match too.
    if (disc && disc->identity == former.disc) return disc;
    // Yes searches again, No takes the disc that was found, and Cancel gives up. When FindDisc
    // comes back empty the loop ends, and that is returned.
    while ((disc = FindDisc(owner)) && disc->identity != former.disc) {
        const int answer =
            MsgBox_StringId(owner, Text::OtherDisc, MB_YESNOCANCEL | MB_ICONQUESTION, {}, {former.disc});
        if (answer != IDYES) return answer == IDNO ? disc : std::nullopt;
    }
    return disc;
}

// `disc_` and the slides control must show the same disc: numbers come from the control and are
// looked up in `disc_`. Whoever changes `disc_` has to call ShowDisc.
class Picker {
  public:
    Picker(const FamilyFile& file, PhotoCd disc) : file_(file), disc_(std::move(disc)) {}

    std::optional<NewContent> Run(Window owner, int number) {
        const auto message = [&](OptionDialog& dialog, unsigned what, WParam wParam, LParam) {
            // A double click on a slide counts as OK. It is posted, so the slides control has
            // finished with the click before the dialog may close.
            if (what == WM_COMMAND && wParam == MakeLong(SlidesControl, SlidesDoubleClicked))
                Window_PostMessage(dialog.window(), WM_COMMAND, IDOK);
            return std::optional<LResult>();
        };
        // `prepare` sets `window_` before ShowDisc needs it. `accept` keeps the dialog open until
        // Pic_EditNew has given content, so a faulty picture or a cancelled edit leads back to the
        // slides.
        OptionDlg_Run(
            owner, nullptr, 0,
            {.dialog = "VKWDLGIMAGEPICKER",
             .prepare = [&](OptionDialog& dialog) { window_ = dialog.window(), ShowDisc(number); },
             .changed = [&](OptionDialog&, int control) { OnCommand(control); },
             .accept =
                 [&](OptionDialog&) { return (content_ = Pic_EditNew(window_, Load(), Name())).has_value(); },
             .message = message});
        return std::move(content_);
    }

  private:
    Window Slides() const { return Dialog_Item(window_, SlidesControl); }
    int Number() const { return PhotoCdSlides_GetNumber(Slides()); }
    // Throws for a number that the disc doesn't have.
    const std::string& Path() const { return disc_.pictures.at(Number()); }
    std::u16string Name() const { return File_Title(Path()); }

    void ShowDisc(int number) {
        Window_SetText(window_, Text_Format(String_Load(Text::PhotoCdTitle), {disc_.identity}));
        PhotoCdSlides_Show(Slides(), disc_, number);
    }

    // The user may have put another disc into the drive.
    void FollowDrive() {
        // Read from the disc again, not from memory. An unreadable file gives an empty identity,
        // which counts as a change.
        if (PhotoCd_ReadIdentity(disc_.info_path) == disc_.identity) return;
        std::optional<PhotoCd> other = PhotoCd_Open(disc_.info_path);
        // Looks at the same path first, then in all drives. If there is no disc at all, the old
        // slides stay.
        if (!other && !(other = PhotoCd_FindMounted())) return;
        disc_ = std::move(*other);
        ShowDisc(1);
    }

    StoredPicture Load() const {
        const CursorScope wait;
        // The record gets the resolution that the file can give, not the one wished for: with 5
        // chosen and 4 as the file's highest, 4 is stored.
        return {.file = PhotoCd_Load(Path(), choice_.resolution),
                .data = {.kind = PicturePhotoCd,
                         .compression = choice_.setting,
                         .file_name = ToUtf16(Path()),
                         .disc = disc_.identity,
                         .number = Number(),
                         .resolution = std::min(choice_.resolution, PhotoCd_HighestResolutionOf(Path()))}};
    }

    void OnCommand(int control) {
        // The slides control notifies when it has scrolled, which is when thumbnails that weren't
        // shown before have to be read from the disc.
        if (control == SlidesControl) FollowDrive();
        if (control == Resolution)
            PicCompress_RunForPhotoCd(window_, file_, choice_, PhotoCd_HighestResolutionOf(Path()));
        if (control == Find) {
            int number = Number();
            // Numbers may have gaps. With pictures 6 and 9, asking for 7 selects 9, the next
            // higher one.
            const Option field = Option_Number(FindNumber, &number, 1, disc_.pictures.rbegin()->first);
            OptionDlg_Run(window_, nullptr, 0, {.dialog = "VKWDLGPCDFIND", .options = {field}});
            PhotoCdSlides_Select(Slides(), number);
        }
        if (control == ViewIt)
            if (const StoredPicture picture = Load(); Pic_CheckNew(window_, picture.file, Name()))
                PicView_Run(window_, Pic_AsViewed(picture));
        // Gives the arrow keys back to the slides after a button was used.
        if (control) Focus_Set(Slides());
    }

    const FamilyFile& file_;
    PhotoCd disc_;
    CompressionChoice choice_ = PicCompress_Preferred(file_);
    Window window_ = nullptr;
    std::optional<NewContent> content_;
};

}  // namespace

RecordNo PhotoCd_Pick(FamilyFile& file, RecordNo attachment, Window window, bool replace) {
    const RecordNo style = Style_GetPermanent(file, PermScrapbook);
    // When replacing, the attachment tells disc and number; otherwise the scrapbook style holds
    // those of the last insertion.
    const AttchData last =
        replace ? Obj_ReadAttchData(file, attachment).value_or(AttchData{})
                : AttchData{.disc = Style_GetString(file, style, Opt::DiscName),
                            .number = static_cast<int>(Style_GetValue(file, style, Opt::DiscPicture))};
    const std::optional<PhotoCd> disc = replace ? FindDiscOf(last, window) : FindDisc(window);
    if (!disc) return 0;
    const std::optional<NewContent> content =
        Picker(file, *disc).Run(window, disc->identity == last.disc ? last.number : 1);
    if (!content) return 0;
    // Written before the action begins, so undoing the insertion doesn't take the remembered place
    // back.
    Style_SetString(file, style, Opt::DiscName, content->data->disc);
    Style_SetValue(file, style, Opt::DiscPicture, static_cast<std::uint32_t>(content->data->number));
    if (!replace) return Obj_Insert(file, Undo::InsertPhotoCd, attachment, *content);
    return Obj_Replace(file, Undo::EditPicture, attachment, window, *content) ? attachment : 0;
}
