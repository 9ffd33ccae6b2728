#include "platform/base/message.h"

#include <utility>

namespace {
MessageBoxWindow box;
}

void Message_SetWindow(MessageBoxWindow window) { box = std::move(window); }

MessageAnswer Message_Show(const std::u16string& text, int style, MessageAnswer unattended,
                           const std::u16string& title) {
    return box ? box(text, style, title) : unattended;
}
