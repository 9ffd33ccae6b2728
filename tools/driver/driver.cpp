// Plays a script, step by step, whenever the program waits for its user.

#include "driver/driver.h"

#include <QGuiApplication>
#include <QTimer>
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <deque>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <iterator>
#include <stdexcept>

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "platform/ui/internal/scripted_user.h"
#include "platform/ui/internal/windows.h"

namespace {

using Clock = std::chrono::steady_clock;

struct Step {
    int line;
    std::string text;
    bool watched = false;  // what it changed was looked at
};

std::deque<Step> steps;
std::deque<DriverAction> actions;  // of the present step
Step present;
Clock::time_point began;
std::chrono::seconds patience{5};
bool active = false;
bool finished = false;  // and all that the last step brought about is done
Clock::time_point last_action;
bool is_program = false;  // a script drives the program itself: its end is the program's end

// VINEKEEP_DRIVE_TIMES prints what each step cost: processor time doesn't depend on who else uses the
// machine.
class StepTimes {
  public:
    void Begin() { from_ = Now(); }
    // The program waits for its user again, or a long job looks whether he has pressed Stop.
    void Charge() {
        const double spent = Now() - from_;
        total_ += spent;
        longest_ = std::max(longest_, spent);
        Begin();
    }
    void Print(const Step& step) {
        if (wanted_ && step.line)
            std::cout << std::fixed << std::setprecision(0) << std::setw(7) << total_ << " ms" << std::setw(7)
                      << longest_ << " ms at once  " << step.line << ": " << step.text << std::endl;
        total_ = longest_ = 0;
    }

  private:
    static double Now() { return 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC; }

    const bool wanted_ = std::getenv("VINEKEEP_DRIVE_TIMES") != nullptr;
    double from_ = 0;
    double total_ = 0;
    double longest_ = 0;
};
StepTimes times;

class Player final : public ScriptedUser {
  public:
    bool IsActive() const override { return active; }
    bool OnIdle() override;
    void OnBusy() override;
    void OnTextDrawn(Window window, const QRectF& place, std::u16string_view text,
                     const DrawState* state) override {
        if (!active) return;
        std::u16string read(text);
        std::erase_if(read, Text_IsDirectionMark);
        Driver_TextDrawn(window, place, read, state);
    }
    // Found like a text: "<its name>".
    void OnPictureDrawn(Window window, const QRectF& place, std::string_view name, int cell) override {
        const std::string text = "<" + std::string(name) + (cell ? " " + std::to_string(cell) : "") + ">";
        if (active) Driver_TextDrawn(window, place, ToUtf16(text), nullptr);
    }
    void OnTextGone(Window window, const QRect& area) override { Driver_TextGone(window, area); }
    void OnTextMoved(Window window, const QRect& area, int dx, int dy) override {
        Driver_TextMoved(window, area, dx, dy);
    }
};
Player player;

std::string picture;  // to be saved once the window is shown and settled
constexpr auto Settled = std::chrono::milliseconds(400);

[[noreturn]] void Fail(const std::string& what) {
    // What matters last: there a terminal ends.
    const std::string message =
        Driver_Tree() + "\nline " + std::to_string(present.line) + ": " + present.text + "\n" + what + "\n";
    steps.clear();
    actions.clear();
    if (!is_program) throw std::runtime_error(message);
    std::cout << message << std::flush;
    if (const char* path = std::getenv("VINEKEEP_DRIVE_PICTURE")) {
        Driver_SavePicture(path);
        std::cout << "The screen as it was: " << path << std::endl;
    }
    std::_Exit(1);
}

void LookAgainSoon() {
    static QTimer* timer = [] {
        auto* made = new QTimer;
        made->setSingleShot(true);
        QObject::connect(made, &QTimer::timeout, [] { Queue_Wake(); });
        return made;
    }();
    if (!timer->isActive()) timer->start(10);
}

void Add(std::string_view script) {
    int number = 0;
    while (!script.empty()) {
        const std::size_t end = script.find('\n');
        std::string_view line = script.substr(0, end);
        script = end == script.npos ? std::string_view() : script.substr(end + 1);
        ++number;
        const std::size_t first = line.find_first_not_of(" \t\r");
        if (first == line.npos || line[first] == '#') continue;
        steps.push_back(
            {number, std::string(line.substr(first, line.find_last_not_of(" \t\r") - first + 1))});
    }
    if (active) return;
    active = true;
    Ui_SetScriptedUser(player);
    for (WindowRecord* top : Record_TopLevels())
        Paint_InvalidateAll(*top);  // what they draw is noted from now on
}

// Where the program asks for a family file as it starts, most scripts begin with a new one.
void PassWelcome() {
    const std::optional<Thing> button = Driver_Find(QStringLiteral("New Family File"));
    if (button && button->widget && button->widget->inherits("QAbstractButton"))
        Driver_DoNext(Driver_Understand("click \"New Family File\""));
}

// A job runs that is to be stopped, or the program is on its way out.
bool IsBusyNext() {
    return !steps.empty() && (steps.front().text == "stop" || steps.front().text == "leave");
}

// A window is on the screen and nothing has changed for a while.
bool PictureIsDue() {
    static Clock::time_point quiet_since = Clock::now();
    if (picture.empty()) return false;
    if (!Driver_ActiveTop()) quiet_since = Clock::now();
    if (Clock::now() - quiet_since >= Settled) return true;
    LookAgainSoon();
    return false;
}

}  // namespace

void Drive_FromEnvironment() {
    if (const char* path = std::getenv("VINEKEEP_DRIVE"); path && *path) {
        std::ifstream file(path);
        if (!file) {
            std::cerr << "No such script: " << path << std::endl;
            std::_Exit(2);
        }
        is_program = true;
        patience = std::chrono::seconds(20);  // beside many others on a busy machine
        std::atexit([] {
            // A key whose press ends the program is never released: that step is done all the same.
            const bool key_released = present.text.starts_with("key ");
            if (steps.empty() && (actions.empty() || key_released || present.text == "leave")) return;
            std::cout << "The program ended before line "
                      << (actions.empty() ? steps.front().line : present.line) << std::endl;
            std::_Exit(1);
        });
        Add(std::string(std::istreambuf_iterator<char>(file), {}));
        if (!std::getenv("VINEKEEP_WELCOME")) actions.emplace_back(PassWelcome);
    }
    if (const char* path = std::getenv("VINEKEEP_PICTURE"); path && *path) picture = path;
    if (!picture.empty()) Ui_SetScriptedUser(player);
}

bool Player::OnIdle() {
    if (PictureIsDue()) {
        Driver_SavePicture(picture);
        picture.clear();
        if (QGuiApplication::platformName() == u"offscreen" && !active) std::_Exit(0);
    }
    if (!active) return false;
    times.Charge();
    if (actions.empty() && !std::exchange(present.watched, true) && !IsBusyNext()) {
        if (DriverAction look = Driver_Watch(present.text)) {
            began = Clock::now();
            actions.push_back(std::move(look));
        }
    }
    if (actions.empty()) {
        times.Print(present);
        if (steps.empty()) {
            if (is_program) std::_Exit(0);
            if (std::exchange(finished, true)) return false;
            Queue_Wake();  // Drive_Finish waits for it
            return true;
        }
        present = std::move(steps.front());
        steps.pop_front();
        began = Clock::now();
        try {
            Driver_DoNext(Driver_Understand(present.text));
        } catch (const std::runtime_error& error) {
            Fail(error.what());
        }
        return true;
    }
    DriverAction action = std::move(actions.front());
    actions.pop_front();
    last_action = Clock::now();
    try {
        action();
    } catch (const NotYet& missing) {
        if (Clock::now() - began > patience) Fail(missing.expected);
        actions.push_front(std::move(action));
        times.Begin();  // looking for a thing in vain is no work of the program
        LookAgainSoon();
        return false;
    } catch (const std::runtime_error& error) {
        Fail(error.what());
    }
    return true;
}

void Player::OnBusy() {
    times.Charge();
    // The restless user waits for no long job.
    constexpr auto long_job = std::chrono::seconds(5);
    static std::size_t stopping = 0;
    if (present.text.starts_with("restless ") && !stopping && Clock::now() - last_action > long_job) {
        std::vector<DriverAction> stop = Driver_RestlessStop();
        stopping = stop.size();
        Driver_DoNext(std::move(stop));
    }
    if (stopping) {
        --stopping;
        OnIdle();
        return;
    }
    // The job may have begun when a key went down: that one is released first.
    if (present.text == "stop" || (!steps.empty() && steps.front().text == "stop")) OnIdle();
}

void Driver_DoNext(std::vector<DriverAction> next) {
    actions.insert(actions.begin(), std::make_move_iterator(next.begin()),
                   std::make_move_iterator(next.end()));
    times.Begin();  // making up his mind is no work of the program either
}

void Driver_SetPatience(int seconds) { patience = std::chrono::seconds(seconds); }

void Drive_Play(std::string_view script) {
    Add(script);
    finished = false;
}

void Drive_Finish() {
    finished = false;
    Modal_Loop([] { return finished; });
    active = false;
}
