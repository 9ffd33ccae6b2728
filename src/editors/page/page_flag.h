#pragma once

#include <utility>

// Sets one of a page's flags until the scope is left, by an error too.
class PageFlag {
  public:
    explicit PageFlag(bool& flag) : flag_(flag), before_(std::exchange(flag, true)) {}
    ~PageFlag() { flag_ = before_; }
    PageFlag(const PageFlag&) = delete;
    PageFlag& operator=(const PageFlag&) = delete;

  private:
    bool& flag_;
    bool before_;
};
