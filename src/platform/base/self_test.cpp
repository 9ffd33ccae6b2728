/*
 * Reads the settings of the random tests, draws their numbers and writes their log. The numbers
 * follow from the seed and the order of the draws alone, so an added or dropped draw changes all
 * steps after it. The log leaves its line open for remarks until the next line begins or the log
 * is destroyed.
 */
#include "platform/base/self_test.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <utility>

#include "platform/base/dates/clock.h"
#include "platform/base/dates/date.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "texts/labels.h"

SelfTestSettings SelfTestSettings::Read() {
    const auto read = [](int key, long usual) {
        // Negative settings become 0 here; the cast would turn them into huge numbers.
        return static_cast<std::uint32_t>(
            std::max(0L, Ini_GetLong(Label(Name::SelfTestSection), Label(key), usual)));
    };
    return {static_cast<std::uint16_t>(read(Name::Seed, 0)), read(Name::Steps, 1000),
            read(Name::Interval, 100), read(Name::FirstCheck, 100)};
}

std::uint32_t SelfTestRandom::Draw() {
    state_ = state_ * 214013 + 2531011;
    // The state wraps at 32 bits. Its upper part is used because the low bits of such a generator
    // repeat after few draws.
    return state_ >> 16 & 0x7FFF;
}

int SelfTestRandom::InRange(int low, int high) {
    return high < low ? 0 : low + static_cast<int>(Draw()) % (high - low + 1);
}

std::uint32_t SelfTestRandom::Long(std::uint32_t low, std::uint32_t high) {
    if (high < low) return 0;
    // Separate variables fix the order of the draws. Their 15, 15 and 2 bits fill bits 17 to 31, 2
    // to 16 and 0 to 1. With 1ULL the full range counts 2^32 values, where 32 bits would wrap to a
    // division by 0.
    const std::uint32_t first = Draw(), second = Draw(), third = Draw();
    return low + static_cast<std::uint32_t>((first << 17 | second << 2 | third >> 13) % (high - low + 1ULL));
}

SelfTestLog::SelfTestLog(const std::string& path) : handle_(File_Open(path, FileCreateWrite)) {}

SelfTestLog::~SelfTestLog() {
    EndLine();
    if (handle_ >= 0) File_Close(handle_);
}

void SelfTestLog::BeginLine(std::uint32_t step, std::u16string_view text) {
    EndLine();
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    const auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(now).count() % 1000;
    char start[48];
    std::snprintf(start, sizeof start, "%08u %.19s.%03d:", step, Clock_LocalTime().c_str(),
                  static_cast<int>(milliseconds));
    Write(start + ToUtf8(text));
    in_line_ = true;
}

void SelfTestLog::Add(std::string_view remark) { Write(" (" + std::string(remark) + ")"); }

void SelfTestLog::EndLine() {
    // The flag is cleared with the test, so a second call writes no empty line.
    if (std::exchange(in_line_, false)) Write("\r\n");
}

void SelfTestLog::Write(std::string_view bytes) {
    if (handle_ >= 0) File_WriteBytes(handle_, bytes.data(), bytes.size());
}
