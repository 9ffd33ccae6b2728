/*
 * Checks that a player without any working media backend reports MediaFailed to its window.
 */
#include "platform/ui/services/media.h"

#include <gtest/gtest.h>

#include <QtGlobal>

namespace {

// It would stay at its beginning for ever.
TEST(Media, SaysWhenNothingCanPlay) {
#if QT_VERSION < QT_VERSION_CHECK(6, 5, 0)
    GTEST_SKIP() << "this Qt ends a program that finds no player";
#endif
    // Set before the player is made, since Qt chooses its backend when it first needs one.
    setenv("QT_MEDIA_BACKEND", "none", 1);
    const Window window = Window_CreateEx(0, "STATIC", u"", 0, 0, 0, 9, 9, nullptr, 0);
    const MediaPlayer player("", window, WM_USER);
    Message message;
    bool failed = false;
    while (Message_Peek(message))
        failed = failed || (message.message == WM_USER && message.wParam == MediaFailed);
    EXPECT_TRUE(failed);
    Window_Destroy(window);
}

}  // namespace
