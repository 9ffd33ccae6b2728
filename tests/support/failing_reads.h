#pragma once
// While it lives, the disk can't read any more from the n-th time on.

class FailingReads {
  public:
    explicit FailingReads(int first_to_fail) { left = first_to_fail; }
    ~FailingReads() { left = 0; }
    FailingReads(const FailingReads&) = delete;
    FailingReads& operator=(const FailingReads&) = delete;

    static inline int left = 0;  // 0: all is well
};
