/*
 * Gives each test an owner window, lets it make controls there and send them keys and clicks, and
 * collects the WM_COMMAND notifications that come back. Input goes straight to a control's
 * procedure with Window_SendMessage, so it is handled before the call returns. OwnerProc finds the
 * test through the window's SLOT_RECORD, notes notifications in told and leaves the other messages
 * to Answer, which a derived fixture may override.
 */
#pragma once
// A window with controls that writes down what they tell it.

#include <gtest/gtest.h>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"

class ControlTest : public testing::Test {
  protected:
    void SetUp() override {
        RegisterClass({.name = "Owner", .background = BACKGROUND_FACE, .procedure = OwnerProc});
        owner = Window_CreateEx(0, "Owner", u"owner", WS_OVERLAPPEDWINDOW, 0, 0, 400, 300, nullptr, 0);
        // Messages sent while the window is being created find no record yet and get the default
        // treatment.
        Window_SetLong(owner, SLOT_RECORD, AsParam(this));
        Window_Show(owner);
        Serve();
        // Whatever showing the window brought about doesn't belong to the test.
        told.clear();
    }
    void TearDown() override { Window_Destroy(owner); }

    // The id also sets the height at which the control stands: 7 gives 10 + 210 % 200 = 20, and 8
    // gives 50. The size is 120 x 90, on which tests that look at pixels rely.
    Window Make(const std::string& class_name, unsigned style, std::u16string_view text = {}, int id = 7) {
        return Window_CreateEx(0, class_name, text, WS_CHILD | WS_VISIBLE | WS_TABSTOP | style, 10,
                               10 + 30 * id % 200, 120, 90, owner, id);
    }

    // As the user types. '<' is Backspace, '^' followed by a letter is Ctrl with it.
    void Type(Window window, std::u16string_view text) {
        for (std::size_t i = 0; i < text.size(); ++i) {
            char16_t c = text[i] == u'<' ? u'\b' : text[i];
            // Ctrl+A is character 1, Ctrl+B is 2 and so on. This needs a capital letter, and there
            // must be one after '^'.
            if (c == u'^') c = text[++i] - u'A' + 1;
            Window_SendMessage(window, WM_CHAR, c, 1);
        }
    }
    // Sends the key alone. No WM_CHAR follows, so Type is the one for text.
    void Press(Window window, int key) {
        Window_SendMessage(window, WM_KEYDOWN, key, 1);
        Window_SendMessage(window, WM_KEYUP, key, 1);
    }
    void Click(Window window, int x, int y) {
        Window_SendMessage(window, WM_LBUTTONDOWN, MK_LBUTTON, MakeLong(x, y));
        Window_SendMessage(window, WM_LBUTTONUP, 0, MakeLong(x, y));
    }
    // Handles what is waiting and returns as soon as the queue is empty.
    static void Serve() {
        Message message;
        while (Message_Peek(message)) Message_Process(message);
    }

    // Notifications since the last call: "7:0x400 7:0x300".
    std::string Told() {
        std::string all;
        // The exchange empties told, so the next call starts afresh.
        for (const std::string& one : std::exchange(told, {})) all += (all.empty() ? "" : " ") + one;
        return all;
    }

    // Gets the owner's messages except WM_COMMAND and WM_DESTROY, and those from before the record
    // was set.
    virtual LResult Answer(unsigned message, WParam wParam, LParam lParam) {
        return Window_DefProc(owner, message, wParam, lParam);
    }

    Window owner = nullptr;
    // Called after the notification has been noted, for tests that must act while the control is
    // still telling.
    std::function<void(int id, int notification)> react;
    std::vector<std::string> told;

  private:
    static LResult OwnerProc(Window window, unsigned message, WParam wParam, LParam lParam) {
        auto* test = FromParam<ControlTest>(Window_GetLong(window, SLOT_RECORD));
        if (!test || message == WM_DESTROY) return Window_DefProc(window, message, wParam, lParam);
        if (message == WM_COMMAND) {
            const int id = LoWord(wParam), notification = HiWord(wParam);
            char line[40];
            // Codes below 16 are written in decimal and larger ones in hex, as in 7:1 and 7:0x400.
            std::snprintf(line, sizeof line, notification < 16 ? "%d:%d" : "%d:0x%X", id, notification);
            test->told.push_back(line);
            if (test->react) test->react(id, notification);
            return 0;
        }
        return test->Answer(message, wParam, lParam);
    }
};
