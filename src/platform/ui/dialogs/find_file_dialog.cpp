/*
 * Searches disks or one folder for files that match a pattern, from a dialog whose state lives in
 * a FileFinder on the stack of FindFile_Run. WM_INITDIALOG stores the finder's address in the
 * window and fills the controls; later commands reach OnCommand through that address. A search
 * runs inside the command of its button: DirWalk_Run calls back with folders and finds, which
 * gather in found_ and go to the list in batches. Stop, Open and Cancel can therefore arrive while
 * Search is still on the stack, and they end the walk through DirWalk_Abort.
 */
#include "platform/ui/dialogs/find_file_dialog.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <utility>
#include <vector>

#include "platform/base/dates/clock.h"
#include "platform/base/dates/date.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/dir_walk.h"
#include "platform/ui/windows/input.h"
#include "texts/platform.h"

namespace {

enum Control : int {
    PatternField = 101,
    FormatList = 102,
    ScopeField = 103,
    FoundList = 104,
    SearchButton = 105,
    StopButton = 106,
    PatternLabel = 201,
    FormatLabel = 202,
    ScopeLabel = 203,
    CountText = 204,
    FolderText = 205,
};
constexpr int kPatternLimit = 255;

struct Volume {
    DriveType type;
    std::string folder;

    // Both the row in the scope field and the prefix that Folders looks for, so the two must come
    // from this one method.
    std::u16string Name() const {
        return u"(" + String_Load(type == DriveCdRom ? Text::DiscName : Text::RemovableName) + u") " +
               ToUtf16(folder);
    }
};

std::vector<Volume> MountedVolumes() {
    std::vector<Volume> volumes;
    for (int i = 0; i < Drive_NumInSystem(); ++i)
        if (const char letter = static_cast<char>('A' + i); Drive_GetType(letter) != DriveNone)
            volumes.push_back({Drive_GetType(letter), Drive_Folder(letter)});
    return volumes;
}

class FileFinder {
  public:
    // The last character is taken as the separator. "Pictures|*.png|All Files|*|" loses its final
    // | and splits into four items, descriptions at even indexes and patterns at odd ones; with
    // the final | left on, an empty fifth would follow.
    explicit FileFinder(std::u16string_view filter) {
        if (filter.empty()) return;
        for (const auto item : std::views::split(filter.substr(0, filter.size() - 1), filter.back()))
            filter_.emplace_back(item.begin(), item.end());
    }

    static LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
        if (message == WM_INITDIALOG) {
            Window_SetLong(dialog, SLOT_USER, lParam);
            FromParam<FileFinder>(lParam)->Open(dialog);
            return 1;
        }
        // Null until WM_INITDIALOG has stored the finder; messages before that take the default
        // way.
        auto* finder = FromParam<FileFinder>(Window_GetLong(dialog, SLOT_USER));
        if (!finder || message != WM_COMMAND || LoWord(wParam) == ID_HELP)
            return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
        finder->OnCommand(LoWord(wParam), HiWord(wParam));
        return 0;
    }

    std::string chosen;

  private:
    Window Item(int id) const { return Dialog_Item(walk_.dialog, id); }
    void SetDefault(int button) const { Window_SendMessage(walk_.dialog, DM_SETDEFID, button); }

    void Open(Window dialog) {
        walk_.dialog = dialog;
        Edit_SetLimit(Item(PatternField), kPatternLimit);
        // A description without a pattern after it is left out, so every row has a pattern for
        // ShowPattern to find.
        for (std::size_t i = 0; i + 1 < filter_.size(); i += 2) Combo_Add(Item(FormatList), filter_[i]);
        Combo_SetSel(Item(FormatList), 0);
        ShowPattern();
        const char* home = std::getenv("HOME");
        Combo_Add(Item(ScopeField), ToUtf16(home && *home ? home : "/"));
        for (const Volume& volume : volumes_) Combo_Add(Item(ScopeField), volume.Name());
        // Needs the texts from AllDrives to DiscDrives to be numbered in a row, as each id between
        // them becomes a choice.
        for (int scope = Text::AllDrives; scope <= Text::DiscDrives; ++scope)
            Combo_Add(Item(ScopeField), String_Load(scope));
        Combo_SetSel(Item(ScopeField), 0);
        ShowFound();
        SetSearching(false);
    }

    void OnCommand(int id, int notification) {
        const bool is_combo = id == FormatList || id == ScopeField;
        // The default button follows the focus: Enter searches from the fields and opens from the
        // list.
        if ((id == PatternField && notification == EN_SETFOCUS) || (is_combo && notification == CBN_SETFOCUS))
            SetDefault(SearchButton);
        if (id == FormatList && notification == CBN_SELCHANGE) ShowPattern();
        if (id == FoundList && notification == LBN_SETFOCUS) SetDefault(IDOK);
        if (id == FoundList && notification == LBN_DBLCLK) End(true);
        if (notification != BN_CLICKED) return;
        // A second search inside the first would clear found_ and reuse walk_ under the outer
        // loop.
        if (id == SearchButton && !searching_) Search();
        if (id == StopButton) DirWalk_Abort(walk_);
        if (id == IDOK || id == IDCANCEL) End(id == IDOK);
    }

    void ShowPattern() const {
        // Row 1 takes filter_[3]. Without a selection the row is negative and the pattern stays as
        // it is.
        if (const int row = Combo_GetSel(Item(FormatList)); row >= 0)
            Window_SetText(Item(PatternField), filter_[2 * row + 1]);
    }

    void SetSearching(bool on) {
        searching_ = on;
        Window_Enable(Item(StopButton), on);
        for (const int id :
             {SearchButton, PatternField, FormatList, ScopeField, PatternLabel, FormatLabel, ScopeLabel})
            Window_Enable(Item(id), !on);
    }

    // The folders that the scope field stands for.
    std::vector<std::string> Folders() const {
        const std::u16string scope = Window_GetText(Item(ScopeField));
        const auto is = [&](int named) {
            return Locale_StringCompare(scope, String_Load(named), IgnoreCase) == 0;
        };
        std::vector<std::string> folders;
        if (is(Text::AllDrives) || is(Text::HardDrives)) folders.push_back("/");
        for (const Volume& volume : volumes_) {
            const std::u16string name = volume.Name();
            // The name may be followed by a path: for a volume at /media/disc, its name and
            // "/music" give /media/disc/music.
            if (scope.starts_with(name)) return {volume.folder + ToUtf8(scope.substr(name.size()))};
            if (is(Text::AllDrives) ||
                is(volume.type == DriveCdRom ? Text::DiscDrives : Text::RemovableDrives))
                folders.push_back(volume.folder);
        }
        // Other text is taken as a path. When removable drives or discs are chosen and none is
        // mounted, the result stays empty and Search walks nothing.
        if (folders.empty() && !is(Text::RemovableDrives) && !is(Text::DiscDrives))
            folders.push_back(ToUtf8(scope));
        return folders;
    }

    // Volumes hang in the root's tree, but are drives of their own.
    bool IsOnVolume(const std::string& path) const {
        return std::ranges::any_of(volumes_, [&](const Volume& on) { return path.starts_with(on.folder); });
    }

    // The number of rows tells how much of found_ is already shown. Row and index must stay equal,
    // as End looks up the chosen row in found_.
    void ShowFound() {
        const Window list = Item(FoundList);
        const std::size_t shown = ListBox_Count(list);
        for (std::size_t i = shown; i < found_.size(); ++i) {
            if (ListBox_Add(list, ToUtf16(found_[i])) >= 0) continue;
            found_.resize(i);  // the list is full
            DirWalk_Abort(walk_);
        }
        // Only the first batch sets the selection; later ones leave the user's own alone.
        if (!shown && !found_.empty()) ListBox_SetSel(list, 0);
        Window_SetText(Item(CountText), ToUtf16(std::to_string(found_.size())));
    }

    // Nobody can read a thousand names a second, and drawing each would take far longer than the search.
    void ShowProgress(const std::string& folder) {
        constexpr std::uint32_t pause = 50;
        // Finds that come within the pause wait in found_ for a later call, or for the ShowFound
        // at the end of the search.
        if (GetTickCount() - shown_at_ < pause) return;
        Window_SetText(Item(FolderText), ToUtf16(folder));
        ShowFound();
        shown_at_ = GetTickCount();
    }

    void Search() {
        const std::vector<std::string> folders = Folders();
        // "/." makes a plain file fail the test as well. An empty scope is tested as it is, since
        // "/." alone would be the root and pass.
        if (folders.size() == 1 && !File_Exists(folders.front() + (folders.front().empty() ? "" : "/."))) {
            MsgBox_StringId(walk_.dialog, Text::NoSuchFolder, MB_OK | MB_ICONEXCLAMATION, {},
                            {ToUtf16(folders.front())});
            Focus_Set(Item(ScopeField));
            return;
        }
        const std::string pattern = ToUtf8(String_Trim(Window_GetText(Item(PatternField))));
        SetDefault(IDOK);
        // The focus moves to the list before SetSearching disables the control that may hold it;
        // the end of the search does the same for Stop.
        Focus_Set(Item(FoundList));
        SetSearching(true);
        ListBox_Clear(Item(FoundList));
        found_.clear();
        ShowFound();
        walk_.in_folder = [this](const std::string& folder) { ShowProgress(folder); };
        for (const std::string& folder : folders) {
            walk_.found = [&](const std::string& path) {
                // The walk from the root drops what lies on a volume: for all drives the volume's
                // own walk reports it, and for hard drives it doesn't belong.
                if (folder != "/" || !IsOnVolume(path)) found_.push_back(path);
                ShowProgress(File_Split(path).folder);
            };
            if (DirWalk_Run(
                    walk_, folder + (folder.ends_with('/') ? "" : "/") + (pattern.empty() ? "*.*" : pattern)))
                break;
        }
        // End may have run during the walk; the controls are then left alone.
        if (ended_ || !Window_Is(walk_.dialog)) return;
        ShowFound();
        Window_SetText(Item(FolderText), {});
        Focus_Set(Item(FoundList));
        SetSearching(false);
    }

    // Also from inside the walk, which then ends before the dialog does.
    void End(bool opens) {
        ended_ = true;
        DirWalk_Abort(walk_);
        // Open without a selected row still ends with true, and chosen stays empty.
        if (const int row = ListBox_GetSel(Item(FoundList)); opens && row >= 0) chosen = found_[row];
        Dialog_End(walk_.dialog, opens);
    }

    std::vector<std::u16string> filter_;  // descriptions and patterns in turn
    // Read once, so that the names in the scope field still match in Folders when a disc is
    // mounted meanwhile.
    std::vector<Volume> volumes_ = MountedVolumes();
    std::vector<std::string> found_;  // as the disk spells them, which the list may not be able to
    // Also keeps the dialog's handle for Item, so Open must set it before it touches a control.
    DirWalk walk_;
    std::uint32_t shown_at_ = 0;
    bool searching_ = false;
    bool ended_ = false;
};

}  // namespace

bool FindFile_Run(Window owner, std::u16string_view filter, std::string& path) {
    FileFinder finder(filter);
    // The path is written only after Open; on any other end the caller's text stays.
    if (VkwDlg_Box("VKWDLGFINDFILE", owner, FileFinder::Procedure, AsParam(&finder)) != 1) return false;
    path = std::move(finder.chosen);
    return true;
}

bool FindFile_RunForDialog(Window file_dialog, std::u16string_view filter) {
    std::string path;
    if (!FindFile_Run(file_dialog, filter, path) || path.empty()) return false;
    Dialog_SetItemText(file_dialog, FILEDLG_NAME, ToUtf16(path));
    return true;
}
