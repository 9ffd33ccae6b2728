/*
 * Keeps one exception for the whole program; while it waits, later ones are dropped.
 */
#include "platform/base/errors/kept_error.h"

#include <utility>

namespace {

std::exception_ptr kept;

}  // namespace

void Exception_Keep() noexcept {
    if (!kept) kept = std::current_exception();
}

void Exception_RaiseKept() {
    // The store is emptied before the throw, so the same error isn't raised twice.
    if (kept) std::rethrow_exception(std::exchange(kept, nullptr));
}

std::exception_ptr Exception_SetAside() noexcept { return std::exchange(kept, nullptr); }
void Exception_PutBack(std::exception_ptr error) noexcept { kept = std::move(error); }
