/*
 * Runs common Unix programs through Process_Run and checks what comes back: output, error text,
 * exit code and whether the program started. The cases cover full pipes, arguments handed over
 * literally, failures, a stop from a callback, and a program that lingers after its last output.
 */
#include "platform/base/process.h"

#include <gtest/gtest.h>

#include <stdexcept>

TEST(Process, ManyBytesGoInAndOutAtOnce) {
    // Far more than a pipe holds, so input must be written while output is read, or cat and the
    // caller would wait for each other.
    const std::string bytes(5'000'000, '\0');
    const ProcessResult result = Process_Run({.arguments = {"cat"}, .input = bytes});
    EXPECT_TRUE(result.succeeded());
    EXPECT_TRUE(result.output == bytes);
    EXPECT_TRUE(Process_Run({.arguments = {"true"}, .input = bytes}).succeeded());  // it reads none of them
}

TEST(Process, NoShellSeesTheArguments) {
    EXPECT_EQ(Process_Run({.arguments = {"echo", "$HOME; `id` *"}}).output, "$HOME; `id` *\n");
}

TEST(Process, FailuresAreToldApart) {
    EXPECT_FALSE(Process_Run({.arguments = {"there is no such program"}}).started);
    EXPECT_FALSE(Process_Start({"there is no such program"}));
    const ProcessResult failed = Process_Run({.arguments = {"sh", "-c", "echo jam >&2; exit 3"}});
    EXPECT_EQ(failed.exit_code, 3);
    EXPECT_EQ(failed.errors, "jam\n");
    // yes never ends by itself, so only the limit on its output can bring this call back.
    EXPECT_FALSE(Process_Run({.arguments = {"yes"}, .most_output = 100000}).succeeded());
}

TEST(Process, StopEndsAProgramThatIgnoresIt) {
    const auto stop = [](std::string_view errors) {
        if (!errors.empty()) throw std::runtime_error("stopped");
    };
    // The shell ignores TERM and then sleeps, so a polite request alone can't end it in time.
    EXPECT_THROW(
        Process_Run({.arguments = {"sh", "-c", "trap '' TERM; echo going >&2; sleep 1000"}, .waiting = stop}),
        std::runtime_error);
}

TEST(Process, AProgramThatHangsAfterItsWorkHasSucceeded) {
    const auto run = [](const std::string& command) {
        return Process_Run({.arguments = {"sh", "-c", command}, .last_output = "END", .seconds_to_end = 1});
    };
    const ProcessResult whole = run("printf 'picture END'; sleep 1000");
    EXPECT_TRUE(whole.succeeded());
    EXPECT_EQ(whole.output, "picture END");
    // END stands at the beginning here, not at the end, so the program gets its 2 seconds and its
    // exit code 3 counts.
    EXPECT_EQ(run("printf 'END of a part'; sleep 2; exit 3").exit_code, 3);
}
