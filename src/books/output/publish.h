#pragma once
// Sending a book to the user's home page. The site prints it from a copy of the whole family file.

#include <functional>
#include <string>

#include "viewkit/app_state.h"

// What the online services do for it.
struct BookPublisher {
    // The terms and the contributor's dialog. False: the user would rather not contribute.
    std::function<bool(AppState&)> ask_contributor;
    // Writes the package: of the whole file, or only of the people with the work mark.
    std::function<void(AppState&, const std::string& package, bool only_marked)> pack;
    // Sends it as that kind of item, and tells the user how it went.
    std::function<void(AppState&, const std::string& package, int kind)> upload;
};
// At start-up. Until then the commands that publish a book are grey.
void Books_SetPublisher(BookPublisher publisher);
bool Books_CanPublish();

// With all its questions. A refusal raises ErrorCancelled. The book may have got contents and an index then.
void BooksView_Publish(AppState& app, RecordNo book);
