#pragma once

#include <functional>

// Within the scope the progress box's Stop asks first: when `may_stop` answers false, the job goes on.
class WaitBoxQuestion {
  public:
    explicit WaitBoxQuestion(std::function<bool()> may_stop);
    ~WaitBoxQuestion();
    WaitBoxQuestion(const WaitBoxQuestion&) = delete;
    WaitBoxQuestion& operator=(const WaitBoxQuestion&) = delete;
};
