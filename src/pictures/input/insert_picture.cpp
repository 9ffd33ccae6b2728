/*
 * Runs the file dialog with an extra page that previews the named picture, then has the picture
 * checked, edited, compressed and stored. Name changes reach the page's hook, which posts itself a
 * message and loads the file once the dialog has settled the name. OK reads the file again and
 * passes it through Pic_EditNew; the dialog closes when that gives content. Pic_InsertFromFile
 * then stores this in an action of its own, after the dialog's settings have been saved.
 */
#include "pictures/input/insert_picture.h"

#include <ranges>

#include "pictures/edit/compression_dialog.h"
#include "pictures/edit/picture_dialogs.h"
#include "pictures/edit/shared_change.h"
#include "pictures/store/picture_compression.h"
#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/find_file_dialog.h"
#include "platform/ui/services/places.h"
#include "platform/ui/windows/input.h"
#include "storage/styles/style.h"
#include "texts/pictures.h"
#include "texts/undo.h"
#include "viewkit/controls/picture_preview.h"
#include "viewkit/dialogs/file_dialogs.h"

namespace {

enum Control { Preview = 201, ShowsPreview = 202, ViewIt = 204, Compression = 205, SizeText = 206 };
constexpr std::string_view kSettings = "Pictures", kLastFolder = "LastFolder";
constexpr unsigned kNameSettled = WM_USER + 100;  // the dialog tells of a name before it has it

// The filter without the types before this one, counted from 1.
std::u16string_view FromType(std::u16string_view filter, int type) {
    // Each type takes two parts, its description and its patterns, so type 1 drops nothing and
    // type 3 drops four parts (part = 2 to 5). With no bar left, find gives npos and npos + 1 is
    // 0, so nothing more is removed.
    for (int part = 2; part < 2 * type; ++part) filter.remove_prefix(filter.find(u'|') + 1);
    return filter;
}

// "*.jpg;*.jpeg" of that type.
std::u16string PatternsOf(std::u16string_view filter, int type) {
    filter = FromType(filter, type);
    // Skips the description; what follows up to the next bar, or to the end, is the pattern list.
    filter.remove_prefix(filter.find(u'|') + 1);
    return std::u16string(filter.substr(0, filter.find(u'|')));
}

// Where the last picture came from, else the desktop's own.
std::string FirstFolder() {
    const std::string last = Ini_GetPath(kSettings, kLastFolder);
    return !last.empty() && File_Exists(last) ? last : Desktop_PicturesFolder();
}

// Lives on the stack for one Run. The dialog carries a pointer to it in `data`, and the hook finds
// it again through the page, so it must not move while the dialog is open.
class PictureChooser {
  public:
    PictureChooser(FamilyFile& file, std::string former_path)
        : file_(file),
          style_(Style_GetPermanent(file, PermScrapbook)),
          former_path_(std::move(former_path)) {}

    std::optional<NewContent> Run(Window owner) {
        // When a picture is being replaced the preview starts switched on, whatever the stored
        // option says.
        previews_ = !former_path_.empty() || Style_GetValue(file_, style_, Opt::PreviewPicture);
        // The option holds the type counted from 0, the dialog counts from 1: a stored 3 selects
        // type 4. The remainder keeps an odd stored value within 1 to 100.
        dialog_ = {
            .owner = owner,
            .filter = String_Load(Text::PictureFileTypes),
            .filter_index = static_cast<int>(Style_GetValue(file_, style_, Opt::PictureFileType) % 100) + 1,
            .path = former_path_,
            .folder = former_path_.empty() ? FirstFolder() : "",
            .title = String_Load(Text::InsertPictureTitle),
            .flags = OFN_PATHMUSTEXIST | OFN_FILEMUSTEXIST | OFN_ENABLEHOOK | OFN_ENABLETEMPLATE,
            .data = AsParam(this),
            .hook = Hook,
            .template_name = "VKWDLGINSERTPICTURE95"};
        if (!CommDlg_GetOpenFileName(dialog_)) return std::nullopt;
        // Before the picture's action begins: undoing that leaves these alone.
        Style_SetValue(file_, style_, Opt::PictureFileType,
                       static_cast<std::uint32_t>(dialog_.filter_index - 1));
        Style_SetValue(file_, style_, Opt::PreviewPicture, previews_);
        Ini_PutPath(kSettings, kLastFolder, File_Split(dialog_.path).folder);
        // Filled by the last Accept, since the dialog doesn't end with OK until that has
        // succeeded.
        return std::move(content_);
    }

  private:
    static LResult Hook(Window page, unsigned message, WParam wParam, LParam lParam) {
        // At WM_INITDIALOG lParam is the FileDialog whose `data` is the chooser. It is kept in the
        // page's slot for later messages; those that arrive earlier find the slot empty and get
        // the default treatment.
        if (message == WM_INITDIALOG) Window_SetLong(page, SLOT_USER, FromParam<FileDialog>(lParam)->data);
        auto* chooser = FromParam<PictureChooser>(Window_GetLong(page, SLOT_USER));
        if (!chooser) return VkwDlg_DefWndProc(page, message, wParam, lParam);
        // The answer is inverted: true refuses the choice and keeps the dialog open.
        if (message == FILEDLG_ACCEPT) return !chooser->Accept();
        if (message == WM_INITDIALOG) chooser->Begin(page);
        if (message == kNameSettled) chooser->FollowName();
        if (message == WM_COMMAND) chooser->OnCommand(LoWord(wParam), HiWord(wParam));
        return VkwDlg_DefWndProc(page, message, wParam, lParam);
    }

    Window Item(int control) const { return Dialog_Item(page_, control); }
    Window Frame() const { return Window_Parent(page_); }

    void Begin(Window page) {
        page_ = page;
        Button_SetCheck(Item(ShowsPreview), previews_);
        Load(former_path_);
    }

    void OnCommand(int control, int notification) {
        if (control == FILEDLG_NAME || control == FILEDLG_TYPES) {
            // One waiting message is enough for a burst of changes, because FollowName asks for
            // the name as it is when the message arrives.
            if (!Message_IsWaiting(page_, kNameSettled)) Window_PostMessage(page_, kNameSettled);
        } else if (control == Preview || (control == ViewIt && notification == BN_CLICKED)) {
            if (picture_) PicView_Run(Frame(), Pic_AsViewed(Pic_New(picture_)));
        } else if (control == Compression && notification == BN_CLICKED) {
            PicCompress_RunForFile(Frame(), file_, choice_, picture_.info().size, picture_.bytes()->size());
        } else if (control == ShowsPreview && notification == BN_CLICKED) {
            previews_ = Button_GetCheck(Item(ShowsPreview));
            Show();
        } else if (control == FILEDLG_FIND && notification == BN_CLICKED) {
            Find();
        }
    }

    void Find() {
        constexpr int all_pictures = 9;
        // Passes on the filter from the ninth type, with the eight before it cut off. After a
        // find, OK is posted to the dialog, so the found file goes through Accept like one that
        // was typed.
        if (FindFile_RunForDialog(Frame(), FromType(dialog_.filter, all_pictures)))
            Window_PostMessage(Frame(), WM_COMMAND, FILEDLG_OK);
    }

    // A name without an extension gets the first of the chosen type's with which there is a file.
    void FollowName() {
        std::string path = FileDialog_GetPath(Frame());
        // Cleared first, or the extension found for an earlier name would be added to this one.
        dialog_.default_extension.clear();
        const std::string patterns = ToUtf8(PatternsOf(dialog_.filter, dialog_.filter_index));
        for (const auto pattern : std::views::split(patterns, ';')) {
            const std::string ending = std::string(pattern.begin(), pattern.end()).substr(1);
            // Once an ending has been added the path exists, so the remaining patterns are
            // skipped. With "*.jpg;*.jpeg" and the name "photo", an existing photo.jpg sets the
            // extension "jpg" and photo.jpeg isn't tried.
            if (File_Exists(path) || !File_Exists(path + ending)) continue;
            dialog_.default_extension = ending.substr(1);
            path += ending;
        }
        // Notifications that leave the name as it was don't read the file again.
        if (path != path_) Load(path);
    }

    void Load(const std::string& path) {
        const CursorScope wait;
        path_ = path;
        picture_ = PictureFile::FromPath(path);
        Show();
    }

    void Show() const {
        const CursorScope wait;
        // The picture to be replaced may have been stored from a file that has since gone; that
        // gets a bitmap of its own instead of an empty preview.
        if (!path_.empty() && path_ == former_path_ && !File_Exists(path_))
            PicPreview_ShowBitmap(Item(Preview), Bitmap_Load("FileGone"));
        else
            PicPreview_ShowImage(Item(Preview),
                                 previews_ ? Pic_New(picture_).Render(PreviewPixels) : PicImage());
        const Size size = Pic_New(picture_).size();
        Window_SetText(
            Item(SizeText),
            picture_ ? Text_Format(String_Load(Text::Pixels), {0LL + size.cx, 0LL + size.cy}) : u"");
        Window_Enable(Item(ViewIt), static_cast<bool>(picture_));
        Window_Enable(Item(Compression), picture_ && !picture_.info().two_colors);
    }

    // Read anew: what the preview shows may be another file, or what this one held before.
    bool Accept() {
        Load(dialog_.path);
        // Stays empty when the picture is faulty or the user cancels the editing, and he is then
        // back in the file dialog.
        content_ = Pic_EditNew(Frame(), Pic_New(picture_, path_, choice_.setting), File_Title(path_));
        return content_.has_value();
    }

    FamilyFile& file_;
    const RecordNo style_;
    const std::string former_path_;  // of the picture that is replaced
    // Initialized from `file_`, so it must be declared after it.
    CompressionChoice choice_ = PicCompress_Preferred(file_);
    FileDialog dialog_;
    Window page_ = nullptr;
    bool previews_ = false;
    std::string path_;  // that `picture_` was read from
    PictureFile picture_;
    std::optional<NewContent> content_;
};

}  // namespace

bool Pic_CheckNew(Window window, const PictureFile& picture, std::u16string_view name) {
    // A trial rendering at preview size is the test. If it fails although the file could be read,
    // the fault told is that there is no picture in it; otherwise it is the one found while
    // reading.
    if (!picture.Render({}, PreviewPixels)) {
        MsgBox_String(window, Pic_FaultText(picture ? PictureFault::NoPicture : picture.fault(), name),
                      MB_OK | MB_ICONEXCLAMATION);
        return false;
    }
    return !picture.IsCutOff() || MsgBox_StringId(window, Text::CutOff, MB_YESNO | MB_ICONEXCLAMATION, {},
                                                  {std::u16string(name)}) == IDYES;
}

std::optional<NewContent> Pic_EditNew(Window window, StoredPicture picture, std::u16string_view name) {
    // Checked before the editor opens, so that a faulty picture doesn't get that far. `picture` is
    // a copy, and giving up here leaves the caller's as it was.
    if (!Pic_CheckNew(window, picture.file, name) ||
        !PicEdit_Edit(window, picture, 0, PicCompress_LosesDetail(picture.file, picture.data.compression)))
        return std::nullopt;
    // Not before the dialogs are done, or they would run under the wait cursor.
    const CursorScope wait;
    picture.file = PicCompress_Apply(picture.file, picture.data.compression);
    return Pic_MakeContent(picture);
}

RecordNo Pic_InsertFromFile(FamilyFile& file, RecordNo attachment, Window window, bool replace) {
    // An attachment without a picture has nothing to replace, so the request becomes an insertion.
    replace = replace && Obj_IsPicture(file, attachment);
    const std::optional<NewContent> content =
        PictureChooser(file, replace ? ToUtf8(Pic_GetFileName(file, attachment)) : "").Run(window);
    if (!content) return 0;
    if (!replace) return Obj_Insert(file, Undo::InsertPicture, attachment, *content);
    return Obj_Replace(file, Undo::EditPicture, attachment, window, *content) ? attachment : 0;
}
