#pragma once
// Lets a test bring about what only a full or damaged table would: the n-th time that a certain check is
// made, it fails. Nothing outside the program can arm it.

#include <cstdint>
#include <functional>

enum TestEvent : std::uint32_t {
    TestTableFull = 40001,    // there is no room for another individual
    TestBadFreeLink = 40002,  // the list of free individuals leads out of the table
};

struct TestHook {
    std::uint32_t event = 0;
    std::uint32_t target = 1;  // the check of that event that fails, counted from 1
    bool armed = false;
    std::uint32_t hits = 0;
    std::function<void(std::uint32_t hits)> report = {};  // called at every check, armed or not
};
TestHook& TestHook_State();

// True: act as if the check had failed.
bool TestHook_Check(TestEvent event);
