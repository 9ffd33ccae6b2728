#pragma once
// For errors that can't leave the place where they arise: a destructor, or a call from a library that knows
// no exceptions. They are kept, and raised again as soon as somebody can handle them.

#include <exception>

void Exception_Keep() noexcept;  // inside a catch
void Exception_RaiseKept();      // the oldest one kept, if any
std::exception_ptr Exception_SetAside() noexcept;
void Exception_PutBack(std::exception_ptr error) noexcept;

// For destructors: an error is kept for who comes next, unless one is on its way already.
template <typename F>
void EvenWhenFailing(F&& call) noexcept {
    try {
        call();
    } catch (...) {
        if (std::uncaught_exceptions() == 0) Exception_Keep();
    }
}
