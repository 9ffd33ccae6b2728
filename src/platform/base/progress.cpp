#include "platform/base/progress.h"

#include <algorithm>
#include <chrono>
#include <utility>
#include <vector>

#include "platform/base/errors/error.h"

namespace {

// One open box. The nested one fills the share of the bar that the outer one's current pass has.
struct Box {
    int label = 0;
    double from = 0, to = 100;   // of the whole bar
    double low = 0, high = 100;  // the current pass, of the whole bar
};

using Clock = std::chrono::steady_clock;

constexpr std::chrono::milliseconds DefaultDelay{500};
// Often enough for a smooth bar and a quick Stop, rare enough to cost nothing.
constexpr std::chrono::milliseconds BetweenTurns{40};

std::vector<Box> boxes;
WaitBoxWindow window;
std::function<bool()> stand_in, may_stop;
double position = 0;  // of the whole bar
int held = 0;
bool shown = false;
std::chrono::milliseconds delay = DefaultDelay;
Clock::time_point began, last_turn;

void Hide() {
    if (std::exchange(shown, false) && window.close) window.close();
}

void Stop() {
    Hide();  // the question stands alone; after No the box comes back
    if (!may_stop || may_stop()) Error(ErrorCancelled);
}

// Gives the window its turn; raises ErrorCancelled when the user stops.
void Turn(Clock::time_point now) {
    last_turn = now;
    if (boxes.empty()) return;
    if (held || stand_in || now - began < delay) {
        if (window.pump) window.pump();
        if (!held && stand_in && stand_in()) Stop();
        return;
    }
    if (!window.show) return;
    shown = true;
    if (window.show(boxes.back().label, static_cast<int>(position))) Stop();
}

}  // namespace

void WaitBox_Begin() {
    if (boxes.empty()) {
        began = last_turn = Clock::now();
        position = 0;
        boxes.push_back({});
    } else {
        const Box& outer = boxes.back();
        boxes.push_back({outer.label, outer.low, outer.high, outer.low, outer.high});
    }
}

void WaitBox_SetLabel(int text) {
    if (!boxes.empty()) boxes.back().label = text;
}

void WaitBox_SetRange(int low, int high) {
    if (boxes.empty()) return;
    Box& box = boxes.back();
    high = std::clamp(high, 0, 100);
    low = std::clamp(low, 0, high);
    if (high == 0) {  // what follows doesn't move the bar
        box.low = box.high = position;
        return;
    }
    const double share = (box.to - box.from) / 100;
    box.low = box.from + low * share;
    box.high = box.from + high * share;
}

void WaitBox(long long done, long long total) {
    if (boxes.empty()) return;
    const double part = total > 0 ? std::clamp(static_cast<double>(done) / total, 0.0, 1.0) : 0.0;
    position = boxes.back().low + part * (boxes.back().high - boxes.back().low);
    WaitBox_CheckAbort();
}

void WaitBox_Update() { Turn(Clock::now()); }

void WaitBox_CheckAbort() {
    const auto now = Clock::now();
    if (now - last_turn >= BetweenTurns) Turn(now);
}

void WaitBox_End() {
    if (boxes.empty()) return;
    boxes.pop_back();
    if (boxes.empty()) Hide();
}

int WaitBox_ActiveRanges() { return static_cast<int>(boxes.size()); }

void WaitBox_Disallow() {
    if (held++ == 0) Hide();
}
void WaitBox_Allow() { held = std::max(0, held - 1); }

WaitBoxQuestion::WaitBoxQuestion(std::function<bool()> question) { may_stop = std::move(question); }
WaitBoxQuestion::~WaitBoxQuestion() { may_stop = nullptr; }

WaitBoxStandIn::WaitBoxStandIn(std::function<bool()> listen) {
    Hide();
    stand_in = std::move(listen);
}
WaitBoxStandIn::~WaitBoxStandIn() { stand_in = nullptr; }

void WaitBox_SetTimes(int show_after) { delay = std::chrono::milliseconds(std::max(0, show_after)); }
void WaitBox_ResetTimes() { delay = DefaultDelay; }

void WaitBox_SetWindow(WaitBoxWindow new_window) { window = std::move(new_window); }
