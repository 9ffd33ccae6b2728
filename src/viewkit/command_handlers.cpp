/*
 * Keeps one handler for each command number; setting another replaces the first.
 */
#include "viewkit/command_handlers.h"

#include <map>
#include <utility>

namespace {

// Made at the first call, so it exists however early a handler is set.
std::map<int, CommandHandler>& Handlers() {
    static std::map<int, CommandHandler> handlers;
    return handlers;
}

}  // namespace

void Command_SetHandler(int command, CommandHandler handler) { Handlers()[command] = std::move(handler); }

const CommandHandler* Command_FindHandler(int command) {
    const auto found = Handlers().find(command);
    // Entries of a map stay in place, so the pointer outlasts later additions.
    return found == Handlers().end() ? nullptr : &found->second;
}
