#pragma once
// What the program's hidden random tests share: their settings, their dice and their log. The same seed gives
// the same steps on every machine.

#include <cstdint>
#include <string>
#include <string_view>

struct SelfTestSettings {
    int seed = 0;  // 0: no test runs
    std::uint32_t steps = 0;
    std::uint32_t interval = 0;  // between two checks of the file; 0: none
    std::uint32_t first_check = 0;

    static SelfTestSettings Read();               // section [SelfTest] of the settings
    bool ChecksAfter(std::uint32_t step) const {  // from 1
        return interval && step >= first_check && step % interval == 0;
    }
};

class SelfTestRandom {
  public:
    explicit SelfTestRandom(int seed) : state_(static_cast<std::uint16_t>(seed)) {}
    // Both ends count. 0 when `high` lies below `low`.
    int InRange(int low, int high);  // of 32,768 values at most
    std::uint32_t Long(std::uint32_t low, std::uint32_t high);
    bool Bit() { return InRange(0, 1); }

  private:
    std::uint32_t Draw();
    std::uint32_t state_;
};

// Each word is written at once: the log tells what a crash came after. One that can't be made stays empty.
class SelfTestLog {
  public:
    explicit SelfTestLog(const std::string& path);
    ~SelfTestLog();
    SelfTestLog(const SelfTestLog&) = delete;
    SelfTestLog& operator=(const SelfTestLog&) = delete;

    void BeginLine(std::uint32_t step, std::u16string_view text);  // behind the step's number and the time
    void Add(std::string_view remark);                             // in brackets
    void EndLine();

  private:
    void Write(std::string_view bytes);
    int handle_;
    bool in_line_ = false;
};
