/*
 * Lets the user choose a map file with a preview, then an area of it, and saves the map to the
 * view's style. The system's file dialog calls Hook, which hands its messages to the MapChooser
 * kept in the page's user slot. map_ holds the map named at the moment and feeds the preview, the
 * viewer and the area dialog. Run writes to the style only after the file dialog was accepted.
 */
#include "maps/change_map_dialog.h"

#include "maps/map_dialogs.h"
#include "pictures/edit/picture_dialogs.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/find_file_dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/maps.h"
#include "viewkit/controls/picture_preview.h"
#include "viewkit/dialogs/file_dialogs.h"

namespace {

constexpr std::string_view kExtension = "map";
enum Control { Preview = 201, ShowsPreview = 202, ViewIt = 204 };
constexpr unsigned kNameSettled = WM_USER + 100;  // the dialog tells of a name before it has it

class MapChooser {
  public:
    explicit MapChooser(MapViewState& view)
        : view_(view), settings_(Style_GetPermanent(view.file(), PermScrapbook)) {}

    bool Run() {
        FamilyFile& file = view_.file();
        FileDialog dialog{
            .owner = view_.window,
            .filter = String_Load(Text::MapFileTypes),
            .folder = Map_Folder(),
            .title = String_Load(Text::ChangeMapTitle),
            .flags = OFN_PATHMUSTEXIST | OFN_FILEMUSTEXIST | OFN_ENABLEHOOK | OFN_ENABLETEMPLATE,
            .default_extension = std::string(kExtension),
            .data = AsParam(this),
            .hook = Hook,
            .template_name = "VKWDlgChangeMap"};
        if (!CommDlg_GetOpenFileName(dialog) || !map_) return false;
        // One undo action covers both the map and the preview setting; after Cancel neither is
        // written.
        const UndoAction action(file, 0);
        map_->SaveToStyle(file, view_.style);
        Style_SetValue(file, settings_, Opt::PreviewPicture, previews_);
        return true;
    }

  private:
    static LResult Hook(Window page, unsigned message, WParam wParam, LParam lParam) {
        // Must be set before the slot is read below, so that Begin gets this same message.
        // Messages that come earlier find no chooser and get the default handling.
        if (message == WM_INITDIALOG) Window_SetLong(page, SLOT_USER, FromParam<FileDialog>(lParam)->data);
        if (auto* chooser = FromParam<MapChooser>(Window_GetLong(page, SLOT_USER))) {
            // The answer is turned round, because a true one keeps the dialog open.
            if (message == FILEDLG_ACCEPT) return !chooser->Accept(FromParam<FileDialog>(lParam)->path);
            if (message == WM_INITDIALOG) chooser->Begin(page);
            if (message == kNameSettled) chooser->FollowName();
            if (message == WM_COMMAND) chooser->OnCommand(LoWord(wParam), HiWord(wParam) == BN_CLICKED);
        }
        return VkwDlg_DefWndProc(page, message, wParam, lParam);
    }

    // The page is a child of the system's dialog, and the file name and the OK button belong to
    // that parent.
    Window Frame() const { return Window_Parent(page_); }

    void Begin(Window page) {
        page_ = page;
        Dialog_Check(page, ShowsPreview, previews_);
        Show();
    }

    void OnCommand(int control, bool clicked) {
        // Posted only when none is waiting, so several quick changes of the name lead to one look
        // at it.
        if (control == FILEDLG_NAME && !Message_IsWaiting(page_, kNameSettled))
            Window_PostMessage(page_, kNameSettled);
        if (map_ && (control == Preview || (control == ViewIt && clicked)))
            PicView_Run(Frame(), {map_->OverviewSize(),
                                  [this](int longest) { return MapPicture::Overview(*map_, longest); }});
        if (control == ShowsPreview && clicked) {
            previews_ = Dialog_IsChecked(page_, ShowsPreview);
            Show();
        }
        // Sends OK to the dialog, so that the found file goes through Accept as a typed one does.
        if (control == FILEDLG_FIND && clicked &&
            FindFile_RunForDialog(Frame(), String_Load(Text::MapFileTypes)))
            Window_PostMessage(Frame(), WM_COMMAND, FILEDLG_OK);
    }

    void FollowName() {
        std::string path = FileDialog_GetPath(Frame());
        // A name typed without its ending is found too: town becomes town.map.
        if (!File_Exists(path)) path = File_SetExt(path, kExtension);
        if (map_ && map_->path() == path) return;
        // Emptied first, so that a file that fails to open leaves no earlier map behind; Show then
        // clears the preview and disables ViewIt.
        map_.reset();
        Error_Try([&] { map_ = PicMap::Open(path); });
        Show();
    }

    void Show() const {
        const CursorScope wait;
        PicPreview_ShowImage(Dialog_Item(page_, Preview),
                             map_ && previews_ ? MapPicture::Overview(*map_, kPreviewPixels) : PicImage());
        Window_Enable(Dialog_Item(page_, ViewIt), map_.has_value());
    }

    // The dialog stays when the file is no map, which the user is told, and when he cancels the area.
    bool Accept(const std::string& path) {
        try {
            // Opened anew, since FollowName may not have run yet for the last name. If this fails,
            // map_ keeps what it had.
            map_ = PicMap::Open(path);
        } catch (const ProgramError&) {
            return false;
        }
        return MapArea_RunForNew(Frame(), view_.file(), *map_, view_.map_room);
    }

    static constexpr int kPreviewPixels = 480;
    MapViewState& view_;
    const RecordNo settings_;  // shared with the dialogs that choose a picture
    Window page_ = nullptr;
    // Initialized from view_ and settings_, so it must stay declared after them.
    bool previews_ = Style_GetValue(view_.file(), settings_, Opt::PreviewPicture);
    std::optional<PicMap> map_;
};

}  // namespace

bool ChangeMapDlg_Run(MapViewState& view) { return MapChooser(view).Run(); }
