// Watches a script of tests/drive: after each step, what it changed on the screen is compared with what it
// changed when somebody last found it right. So a step that is played is a step looked at, without any
// "expect".

#include <QAbstractItemView>
#include <QApplication>
#include <QMessageBox>
#include <QMetaEnum>
#include <QRegularExpression>
#include <QWidget>
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "driver/driver.h"
#include "platform/ui/internal/windows.h"

namespace {

// What another machine, or the same one a minute later, shows otherwise.
std::string WithoutMachine(const std::string& text) {
    static const QRegularExpression differs(
        R"(\(\S*/Documents/\)|\S*tmp\.\w+|objects/\w+|\S*/driven|\S*/resources/maps|[\d.,]+ (KB|MB|MiB|GiB))"
        R"(|[\d,]+ (such pictures|bytes)|scanimage: .*|(?<=\d{3})\.\d(?=")|.*, (x86_64|aarch64))");
    return QString::fromStdString(text).replace(differs, "*").toStdString();
}

// The card that the program shows as it starts goes by itself after some seconds, whichever step is played
// then.
TextLines WithoutStartCard(TextLines lines) {
    static const QRegularExpression card(R"(^[+-] +(.*@220,(31|45)|<\w*Splash256> \| .*@1,1)$)");
    std::erase_if(
        lines, [](const std::string& line) { return card.match(QString::fromStdString(line)).hasMatch(); });
    return lines;
}

// Proposed for a misspelt word only when there is time.
std::string WithoutLateWords(const std::string& text) {
    static const QRegularExpression late(" +- know\n");
    return QString::fromStdString(text).remove(late).toStdString();
}

// "#101" of a control's line.
std::string ControlOf(const std::string& line) {
    const std::size_t mark = line.find_first_not_of(' ', 1);
    return mark == line.npos || line[mark] != '#' ? "" : line.substr(mark, line.find(' ', mark) - mark);
}

// How a control looked before needs no line when it is still there.
std::string WithoutOldFaces(const std::string& changes) {
    const TextLines lines = SplitLines(changes);
    std::set<std::string> still_there;
    for (const std::string& line : lines)
        if (line.starts_with('+')) still_there.insert(ControlOf(line));
    std::string rest;
    for (const std::string& line : lines)
        if (line.starts_with('+') || ControlOf(line).empty() || !still_there.contains(ControlOf(line)))
            rest += line + '\n';
    return rest;
}

// Windows as he last saw them. Those of one title are one: a dialog that opens again tells what is different.
class Memory {
  public:
    std::string ChangesOf(const std::string& title, const std::string& text) {
        title_ = title;
        lines_ = SplitLines(text);
        constexpr std::size_t most = 2000;  // letters: of a long text its beginning, and how long it is
        for (std::string& line : lines_)
            if (line.size() > most)
                line.replace(most, line.npos, "... " + std::to_string(line.size()) + " in all");
        constexpr double trembling = 2;  // pixels: a text beside it got another width
        const std::string changes = WithoutOldFaces(Driver_Changes(seen_[title], lines_, trembling));
        if (std::ranges::count(changes, '\n') <= std::ssize(lines_)) return changes;
        std::string all = "all anew\n";  // which is shorter to read
        for (const std::string& line : lines_) all += "+ " + line + '\n';
        return all;
    }
    void Keep() { seen_[title_] = lines_; }

  private:
    std::map<std::string, TextLines> seen_;
    std::string title_;  // of the last that he was asked about
    TextLines lines_;
};

std::string PointerShape() {
    const WindowRecord* const under = Window_Record(Queue_MouseWindow());
    const Qt::CursorShape shape = under && under->widget ? under->widget->cursor().shape() : Qt::ArrowCursor;
    if (shape == Qt::ArrowCursor || shape == Qt::IBeamCursor) return "";  // the usual ones
    return std::string("mouse pointer ") + QMetaEnum::fromType<Qt::CursorShape>().valueToKey(shape) + '\n';
}

class Watcher {
  public:
    explicit Watcher(const char* path) {
        if (Driver_KeepsLooks())
            out_.open(path, std::ios::binary);
        else
            kept_.open(path, std::ios::binary);
        if (kept_.is_open()) std::getline(kept_, next_);
    }

    void SeeMenu(const std::string& name) {
        const std::string changes = menu_items_.ChangesOf(name, Driver_ActiveText());
        menu_items_.Keep();
        if (!changes.empty()) menus_ += "menu " + name + '\n' + changes;
    }

    void See(const std::string& step) {
        const std::string seen = "= " + step + '\n' + menus_ + Window();
        if (out_.is_open())
            Note(seen);
        else
            Compare(seen);
        windows_.Keep();
        menus_.clear();
        place_ = place_now_;
    }

  private:
    std::string Window() {
        const std::string whole = WithoutLateWords(Driver_ActiveText()), text = WithoutMachine(whole);
        const std::string title = text.substr(0, std::min(text.find("  "), text.find('\n')));
        const QWidget& top = *Driver_ActiveTop();
        const QRect at = top.geometry();
        const bool names_file = qobject_cast<const QMessageBox*>(&top) && text.find("~/") != text.npos;
        std::ostringstream place;
        place << "window " << title;
        if (text == whole && !names_file)  // another text, or a longer path, may need more lines
            place << "  @" << at.x() << ',' << at.y() << ' ' << at.width() << 'x' << at.height();
        place << '\n';
        place_now_ = place.str();
        return (place_now_ == place_ ? "" : place_now_) + windows_.ChangesOf(title, text) + PointerShape();
    }

    // Once nothing has changed for a while.
    void Note(const std::string& seen) {
        constexpr auto settled = std::chrono::milliseconds(300);
        const auto now = std::chrono::steady_clock::now();
        if (seen != last_) last_ = seen, since_ = now;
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
        const std::string differences =
            Driver_Changes(WithoutStartCard(kept_step_), WithoutStartCard(SplitLines(seen)), tolerance);
        if (!differences.empty())
            throw NotYet{
                "It changes something else on the screen than when its texts in tests/looks/scripts were "
                "written (VINEKEEP_LOOKS=keep writes them anew; then read git diff):\n" +
                differences};
        kept_step_.clear();
    }

    Memory windows_, menu_items_;
    std::string menus_;              // that opened during the step
    std::string place_, place_now_;  // of the window that the user deals with
    std::ofstream out_;              // when the texts are written anew
    std::string last_;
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

void Driver_WatchMenu(const QString& name) {
    if (TheWatcher()) TheWatcher()->SeeMenu(name.toStdString());
}
