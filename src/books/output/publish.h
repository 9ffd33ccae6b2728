#pragma once
// Sending a book to the user's home page. The site prints it from a copy of the whole family file.

#include <functional>
#include <string>

#include "viewkit/app_state.h"

// What the online services do for it.
struct BookPublisher {
    // What is sent and where, for the question that comes first.
    std::function<std::u16string(const AppState&)> describe;
    // Packs the family file, sends it and tells the user how it went. With `contribute` it asks for his word
    // and his address first; without those the book goes all the same.
    std::function<void(AppState&, bool contribute)> send;
};
// At start-up. Until then the commands that publish a book are grey.
void Books_SetPublisher(BookPublisher publisher);
bool Books_CanPublish();

// With all its questions. A refusal raises ErrorCancelled. The book may have got contents and an index then.
void BooksView_Publish(AppState& app, RecordNo book);
