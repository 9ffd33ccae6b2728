#pragma once
// Sound and film, played from the bytes of their file.

#include <functional>
#include <memory>
#include <string>

#include "platform/ui/images/image.h"
#include "platform/ui/windows/message.h"

enum MediaEvent {
    MediaFrame,  // Frame() has another one
    MediaEnded,
    MediaFailed,  // no file of sound or film, or none that this machine can play
};

// Plays from the moment that it is made until its end, or the clip's. The window is posted `message` with a
// MediaEvent in wParam.
class MediaPlayer {
  public:
    MediaPlayer(std::string_view file, Window window, unsigned message);
    ~MediaPlayer();
    MediaPlayer(const MediaPlayer&) = delete;
    MediaPlayer& operator=(const MediaPlayer&) = delete;

    PicImage Frame() const;  // none for a sound
    void SetPaused(bool paused);
    int Position() const;  // milliseconds
    int Duration() const;

  private:
    std::unique_ptr<struct Playing> playing_;
};

// Waits for it, a few seconds at most. None when there is none.
PicImage Media_FirstFrame(std::string_view file);
