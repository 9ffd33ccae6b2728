// For the programs that a script starts: the clock of its own day.

#include <chrono>
#include <cstdlib>
#include <ctime>

// In the place of the system's: scripts live on a day of their own, so that nothing they see depends on
// today's.
extern "C" std::time_t time(std::time_t* result) noexcept {
    using namespace std::chrono;
    const auto now = system_clock::to_time_t(system_clock::now());
    static const char* const began = std::getenv("VINEKEEP_DRIVE_DAY");
    static const std::time_t earlier = began ? now - std::atoll(began) : 0;
    if (result) *result = now - earlier;
    return now - earlier;
}
