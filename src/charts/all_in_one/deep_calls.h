#pragma once
// Functions that may call each other as deep as a family is large: what they keep lies on the heap, not on
// the stack. They are written like any others:
//
//     DeepCall Walk(int person) {
//         for (const int relative : RelativesOf(person)) co_await Walk(relative);
//     }
//     DeepCall_Run(Walk(first));

#include <coroutine>
#include <vector>

struct DeepCall {
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;
    using Open = std::vector<Handle>;  // the calls that haven't returned, the innermost last

    struct promise_type {
        Open* open = nullptr;

        DeepCall get_return_object() { return {Handle::from_promise(*this)}; }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { throw; }
    };

    bool await_ready() const { return false; }
    void await_suspend(Handle caller) const {
        call.promise().open = caller.promise().open;
        call.promise().open->push_back(call);
    }
    void await_resume() const {}

    Handle call;
};

// An exception ends all of them.
inline void DeepCall_Run(const DeepCall& first) {
    struct Calls {
        DeepCall::Open open;
        void End() {
            open.back().destroy();
            open.pop_back();
        }
        ~Calls() {
            while (!open.empty()) End();
        }
    } calls{{first.call}};
    first.call.promise().open = &calls.open;
    while (!calls.open.empty()) {
        const DeepCall::Handle call = calls.open.back();
        call.resume();
        if (call.done()) calls.End();
    }
}
