#pragma once
// Other programs, run without a shell: an argument is never anything but an argument.

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

struct ProcessCall {
    std::vector<std::string> arguments;  // the first names the program, which is looked for along PATH
    std::string_view input;
    std::size_t most_output = std::size_t{1} << 31;  // a program that writes more is ended
    int most_seconds = 0;                            // and so is one that takes longer; 0 no limit
    // Output that ends so is whole. A program that has written it and doesn't end within these seconds has
    // succeeded, and is ended: scanner drivers may hang when their work is done.
    std::string_view last_output;
    int seconds_to_end = 15;
    // Called many times a second with what the program has written to standard error so far. What it raises,
    // as the progress box does on Stop, ends the program and goes on to the caller.
    std::function<void(std::string_view errors)> waiting;
};

struct ProcessResult {
    bool started = false;  // else the program isn't installed
    int exit_code = -1;    // -1 also when it crashed or was ended
    std::string output;
    std::string errors;
    bool succeeded() const { return exit_code == 0; }
};

ProcessResult Process_Run(const ProcessCall& call);
// Leaves the program to itself: it may outlive this one. False when it isn't installed. `ended` is called
// in another thread; the code is -1 when the program crashed.
bool Process_Start(const std::vector<std::string>& arguments, std::function<void(int exit_code)> ended = {});
bool Process_IsInstalled(const std::string& program);
