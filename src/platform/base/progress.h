#pragma once
// The progress box of long jobs. The window is platform/ui's; without it the calls only count.

#include <functional>

void WaitBox_Begin();
void WaitBox_SetLabel(int text);
void WaitBox_SetRange(int low, int high);       // the share of 0-100 that the next pass fills
void WaitBox(long long done, long long total);  // advances, pumps messages; raises ErrorCancelled on Stop
void WaitBox_Update();
void WaitBox_CheckAbort();
void WaitBox_End();
int WaitBox_ActiveRanges();
void WaitBox_Disallow();  // hidden, so nothing can be stopped meanwhile; nests
void WaitBox_Allow();
void WaitBox_SetTimes(int show_after);  // milliseconds before the box appears
void WaitBox_ResetTimes();

// Begins and ends a box, whatever leaves the scope.
class WaitBoxScope {
  public:
    explicit WaitBoxScope(int label) {
        WaitBox_Begin();
        WaitBox_SetLabel(label);
    }
    ~WaitBoxScope() { WaitBox_End(); }
    WaitBoxScope(const WaitBoxScope&) = delete;
    WaitBoxScope& operator=(const WaitBoxScope&) = delete;
};
// The box of a job within the scope appears after that many milliseconds.
class WaitBoxDelay {
  public:
    explicit WaitBoxDelay(int show_after) { WaitBox_SetTimes(show_after); }
    ~WaitBoxDelay() { WaitBox_ResetTimes(); }
    WaitBoxDelay(const WaitBoxDelay&) = delete;
    WaitBoxDelay& operator=(const WaitBoxDelay&) = delete;
};
class WaitBoxHold {
  public:
    WaitBoxHold() { WaitBox_Disallow(); }
    ~WaitBoxHold() { WaitBox_Allow(); }
    WaitBoxHold(const WaitBoxHold&) = delete;
    WaitBoxHold& operator=(const WaitBoxHold&) = delete;
};

// Within the scope the box's Stop asks first: when `may_stop` answers false, the job goes on.
class WaitBoxQuestion {
  public:
    explicit WaitBoxQuestion(std::function<bool()> may_stop);
    ~WaitBoxQuestion();
    WaitBoxQuestion(const WaitBoxQuestion&) = delete;
    WaitBoxQuestion& operator=(const WaitBoxQuestion&) = delete;
};

// A window of the job's own takes the box's place for as long as this lives. `listen` gives it its turn, and
// answers true when the user stops.
class WaitBoxStandIn {
  public:
    explicit WaitBoxStandIn(std::function<bool()> listen);
    ~WaitBoxStandIn();
    WaitBoxStandIn(const WaitBoxStandIn&) = delete;
    WaitBoxStandIn& operator=(const WaitBoxStandIn&) = delete;
};

// What platform/ui fills in: show(text number, percent) draws and pumps; it answers true when the user stops.
struct WaitBoxWindow {
    std::function<bool(int label, int percent)> show;
    std::function<void()> close;
    std::function<void()> pump;  // the same without a box: while it is delayed or held back
};
void WaitBox_SetWindow(WaitBoxWindow window);
