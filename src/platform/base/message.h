#pragma once
// Questions and notices of code that runs without a window. platform/ui shows them; without it nobody is
// there to answer, and the caller's own answer holds.

#include <functional>
#include <string>

enum MessageStyle {
    // Buttons
    MessageOk = 0,
    MessageOkCancel = 1,
    MessageYesNoCancel = 3,
    MessageYesNo = 4,
    MessageSecondIsDefault = 0x100,  // for questions where Enter must do no harm
    // Pictures
    MessageStop = 16,
    MessageQuestion = 32,
    MessageWarning = 48,
    MessageNotice = 64
};
enum MessageAnswer { AnswerOk = 1, AnswerCancel = 2, AnswerYes = 6, AnswerNo = 7 };

// An empty title stands for the program's name.
MessageAnswer Message_Show(const std::u16string& text, int style, MessageAnswer unattended,
                           const std::u16string& title = {});

using MessageBoxWindow =
    std::function<MessageAnswer(const std::u16string& text, int style, const std::u16string& title)>;
void Message_SetWindow(MessageBoxWindow window);
