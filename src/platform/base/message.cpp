/*
 * Passes a message to the witness, if there is one, and then to the window, whose answer counts;
 * without a window the caller's `unattended` is returned. Setting an empty window or a null
 * witness takes the former one away.
 */
#include "platform/base/message.h"

#include <utility>

#include "platform/base/message_witness.h"

namespace {
MessageBoxWindow box;
MessageWitness present = nullptr;
}  // namespace

void Message_SetWindow(MessageBoxWindow window) { box = std::move(window); }

MessageAnswer Message_Show(const std::u16string& text, int style, MessageAnswer unattended,
                           const std::u16string& title) {
    Message_Witness(text, style, title);
    return box ? box(text, style, title) : unattended;
}

void Message_SetWitness(MessageWitness witness) { present = witness; }

void Message_Witness(const std::u16string& text, int style, const std::u16string& title) {
    if (present) present(text, style, title);
}
