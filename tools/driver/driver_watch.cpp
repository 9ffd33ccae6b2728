// Watches a script of tests/drive: after each step, what it changed on the screen is compared with what it
// changed when somebody last found it right. So a step that is played is a step looked at, without any
// "expect".
//
// The script `windows` is watched first: each window that it opens is kept whole, in tests/looks/windows. All
// other scripts tell only what differs from that.

#include <QMetaEnum>
#include <QWidget>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "driver/driver.h"
#include "platform/base/resources/resource_file.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/windows.h"

namespace {

constexpr std::string_view kFrame[] = {"Toolbar", "Status Bar"};  // of the main window, whatever it shows

// Each kind of window as he last saw it; at first, as it looks when it opens.
class Memory {
  public:
    explicit Memory(bool is_of_windows) : is_of_windows_(is_of_windows) {}

    std::string ChangesOf(const WindowLook& look) {
        const auto seen = seen_.find(look.kind);
        // In the script that keeps the windows they are right as they are.
        if (seen == seen_.end() && KeepsWindows() && !look.kind.empty()) return "";
        const std::string changes =
            Look_Changes(seen != seen_.end() ? seen->second : Driver_OpeningLook(look.kind), look);
        constexpr std::size_t short_to_read = 60;
        const bool is_menu = look.kind.starts_with("menu ");
        if (changes.empty() || is_of_windows_ || (!is_menu && changes.size() < short_to_read)) return changes;
        // What a menu or a toolbar holds, and what of it is grey in a new file, stands once, too.
        const std::string unusual = Look_Changes(Driver_OpeningLook(look.kind), look);
        if (unusual.empty()) return "as usual\n";
        const std::string state = Driver_StateOf(look.kind, unusual);
        return state.empty() ? changes : state;
    }
    void Keep(const std::vector<WindowLook>& looks) {
        for (const WindowLook& look : looks) {
            if (look.kind.empty()) continue;  // a message is told whole each time
            if (KeepsWindows() && !Knows(look.kind)) Driver_KeepOpeningLook(look);
            seen_[look.kind] = look;
        }
    }
    bool Knows(const std::string& kind) const { return seen_.contains(kind); }

  private:
    bool KeepsWindows() const { return is_of_windows_ && Driver_KeepsLooks(); }

    bool is_of_windows_;
    std::map<std::string, WindowLook> seen_;
};

std::string PointerShape() {
    const WindowRecord* const under = Window_Record(Queue_MouseWindow());
    const Qt::CursorShape shape = under && under->widget ? under->widget->cursor().shape() : Qt::ArrowCursor;
    if (shape == Qt::ArrowCursor || shape == Qt::IBeamCursor) return "";  // the usual ones
    return std::string("mouse pointer ") + QMetaEnum::fromType<Qt::CursorShape>().valueToKey(shape) + '\n';
}

class Watcher {
  public:
    explicit Watcher(const std::filesystem::path& path) : memory_(path.stem() == "windows") {
        if (Driver_KeepsLooks())
            out_.open(path, std::ios::binary);
        else
            kept_.open(path, std::ios::binary);
        if (kept_.is_open()) std::getline(kept_, next_);
    }

    void SeeMenu() {
        const std::vector<WindowLook> looks = Driver_ActiveLook();
        const std::string changes = memory_.ChangesOf(looks.front());
        memory_.Keep(looks);
        if (!changes.empty()) menus_ += looks.front().kind + '\n' + changes;
    }

    void See(const std::string& step) {
        const std::vector<WindowLook> looks = Driver_ActiveLook();
        const std::string seen = "= " + step + '\n' + menus_ + Changes(looks) + PointerShape();
        if (out_.is_open())
            Note(seen);
        else
            Compare(seen);
        memory_.Keep(looks);
        last_ = looks;
        menus_.clear();
    }

    // Every dialog that this script didn't open, made from its template with no code behind it.
    void SeeDialogs() {
        std::string differences;
        for (const auto& file : std::filesystem::directory_iterator(Resource_Folder() + "dialogs")) {
            const std::string name = file.path().stem().string();
            if (file.path().extension() != ".dialog" || memory_.Knows(name)) continue;
            const Window dialog = VkwDlg_Create(name, Window_Active(), VkwDlg_DefWndProc);
            if (!dialog) continue;  // a page of a window that makes its own controls
            const WindowLook look = Driver_LookOf(*Window_Record(dialog));
            Window_Destroy(dialog);
            if (Driver_KeepsLooks())
                Driver_KeepOpeningLook(look);
            else if (const std::string changes = Look_Changes(Driver_OpeningLook(name), look);
                     !changes.empty())
                differences += name + '\n' + changes;
        }
        if (!differences.empty())
            throw std::runtime_error("These dialogs look different from tests/looks/windows:\n" +
                                     differences);
    }

  private:
    // Of the main window's own frame only what is missing.
    static std::string Kinds(const std::vector<WindowLook>& looks) {
        const bool is_main = looks.front().kind == "Main Window";
        const auto is_frame = [&](const std::string& kind) {
            return is_main && std::ranges::count(kFrame, kind);
        };
        std::string kinds;
        for (const WindowLook& look : looks)
            if (!is_frame(look.kind)) kinds += (kinds.empty() ? " " : ", ") + look.kind;
        for (const std::string_view part : kFrame)
            if (is_main && !std::ranges::count(looks, part, &WindowLook::kind))
                kinds += " without " + std::string(part);
        return kinds;
    }

    std::string Changes(const std::vector<WindowLook>& looks) {
        const auto is_same = [](const WindowLook& one, const WindowLook& other) {
            return one.kind == other.kind && (!one.kind.empty() || Look_Changes(one, other).empty());
        };
        std::string all;
        if (!std::ranges::equal(looks, last_, is_same)) {
            all = "window" + Kinds(looks) + '\n';
        } else if (looks.front().kind.empty()) {
            return "";  // still the same message
        }
        for (const WindowLook& look : looks)
            if (const std::string changes = memory_.ChangesOf(look); !changes.empty())
                all += (looks.size() > 1 ? "in " + look.kind + '\n' : "") + changes;
        return all;
    }

    // Once nothing has changed for a while.
    void Note(const std::string& seen) {
        constexpr auto settled = std::chrono::milliseconds(300);
        const auto now = std::chrono::steady_clock::now();
        if (seen != noted_) noted_ = seen, since_ = now;
        if (now - since_ < settled) throw NotYet{"the same screen for a while"};
        out_ << seen << std::flush;
    }

    // Tried again until it is so, or the step's time is over.
    void Compare(const std::string& seen) {
        constexpr double tolerance = 5;
        while (kept_step_.empty() || (kept_ && !next_.starts_with("= "))) {
            kept_step_.push_back(next_);
            if (!std::getline(kept_, next_)) next_.clear();
        }
        const std::string differences = Lines_Changes(kept_step_, SplitLines(seen), tolerance);
        if (!differences.empty())
            throw NotYet{
                "It changes something else on the screen than when its texts in tests/looks/scripts were "
                "written (VINEKEEP_LOOKS=keep writes them anew; then read git diff):\n" +
                differences};
        kept_step_.clear();
    }

    Memory memory_;
    std::string menus_;             // that opened during the step
    std::vector<WindowLook> last_;  // the window that the user dealt with
    std::ofstream out_;             // when the texts are written anew
    std::string noted_;
    std::chrono::steady_clock::time_point since_;
    std::ifstream kept_;
    std::string next_;  // line of it
    TextLines kept_step_;
};

Watcher* TheWatcher() {
    static const char* const path = std::getenv("VINEKEEP_DRIVE_WATCHED");
    static Watcher watcher(path ? path : "");
    return path ? &watcher : nullptr;
}

}  // namespace

DriverAction Driver_Watch(const std::string& step) {
    if (!TheWatcher() || (!step.empty() && !Driver_Acts(step))) return {};
    return [step] { TheWatcher()->See(step.empty() ? "the program starts" : step); };
}

void Driver_WatchMenu() {
    if (TheWatcher()) TheWatcher()->SeeMenu();
}

std::vector<DriverAction> Driver_Dialogs() {
    return {[] {
        if (TheWatcher()) TheWatcher()->SeeDialogs();
    }};
}
