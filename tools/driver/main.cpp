// The program as the scripted user plays it (tools/drive); src/main.cpp is the one for people.

#include <chrono>
#include <cstdlib>
#include <ctime>
#include <string_view>

#include "driver/drive.h"
#include "rpx/batch_commands.h"
#include "shell/start/startup.h"

// In the place of the system's: scripts live on a day of their own, so that nothing they see depends on today's.
extern "C" std::time_t time(std::time_t* result) noexcept {
    using namespace std::chrono;
    const auto now = system_clock::to_time_t(system_clock::now());
    static const char* const began = std::getenv("VINEKEEP_DRIVE_DAY");
    static const std::time_t earlier = began ? now - std::atoll(began) : 0;
    if (result) *result = now - earlier;
    return now - earlier;
}

int main(int count, char** arguments) {
    Drive_FromEnvironment();
    if (count > 1 && std::string_view(arguments[1]) == "--batch")
        return Rpx_Main({arguments + 2, arguments + count});
    return App_Main(count, arguments);
}
