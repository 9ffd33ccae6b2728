/*
 * Plays sound and film with Qt's media player from bytes copied to a temporary file. A Playing
 * holds the file, the player and its outputs, and turns Qt's signals into calls with a MediaEvent.
 * MediaPlayer posts these to a window; Media_FirstFrame mutes the sound and waits in an event loop
 * for the first of them. Start comes after construction, so that the listeners are connected
 * before loading begins.
 */
#include "platform/ui/services/media.h"

#include <QAudioOutput>
#include <QEventLoop>
#include <QMediaPlayer>
#include <QTemporaryFile>
#include <QTimer>
#include <QVideoFrame>
#include <QVideoSink>

#include "platform/base/files/files.h"
#include "platform/ui/internal/image_pixels.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"

namespace {

constexpr int kLongestMilliseconds = 5000;  // what hasn't begun by then never will

}  // namespace

struct Playing {
    // The player reads only from a file. A list of what to play would make it fetch other files, or from the
    // web.
    Playing(std::string_view bytes, std::function<void(MediaEvent)> tell)
        : file(QString::fromStdString(File_TempFile("clipXXXXXX"))) {
        if (file.open() && !bytes.starts_with("#EXTM3U") && !bytes.starts_with('<'))
            file.write(bytes.data(), static_cast<qint64>(bytes.size()));
        // The player opens the file by its name, so the bytes must have left the buffer by then.
        file.flush();
        player.setAudioOutput(&speaker);  // also where there is no sound card: without it nothing plays
        player.setVideoSink(&screen);
        QObject::connect(&screen, &QVideoSink::videoFrameChanged, &listener,
                         [this, tell](const QVideoFrame& next) {
                             if (!next.isValid()) return;
                             frame = next;
                             tell(MediaFrame);
                         });
        QObject::connect(&player, &QMediaPlayer::errorOccurred, &listener, [tell] { tell(MediaFailed); });
        QObject::connect(&player, &QMediaPlayer::mediaStatusChanged, &listener,
                         [tell](QMediaPlayer::MediaStatus status) {
                             if (status == QMediaPlayer::EndOfMedia) tell(MediaEnded);
                         });
        // This calls back during construction, so `tell` must not use the Playing that is being
        // made.
        if (!player.isAvailable()) tell(MediaFailed);  // it said so before anybody listened
        // Of some damaged files it never says anything.
        QTimer::singleShot(kLongestMilliseconds, &listener, [this, tell] {
            if (player.mediaStatus() == QMediaPlayer::LoadingMedia) tell(MediaFailed);
        });
    }
    ~Playing() {
        // Disconnected before the stop, whose signals would otherwise still reach `tell`.
        player.disconnect(&listener);
        screen.disconnect(&listener);
        player.stop();
    }
    void Start() {
        player.setSource(QUrl::fromLocalFile(file.fileName()));
        player.play();
    }
    // So that nobody sees an empty player before he reads that it can't play.
    void WaitUntilLoaded() {
        QEventLoop loop;
        QObject::connect(&player, &QMediaPlayer::errorOccurred, &loop, &QEventLoop::quit);
        QObject::connect(&player, &QMediaPlayer::mediaStatusChanged, &loop, &QEventLoop::quit);
        QTimer::singleShot(kLongestMilliseconds, &loop, &QEventLoop::quit);
        // The first change of status, an error or five seconds end the wait. Input from the user
        // stays queued meanwhile.
        if (player.mediaStatus() == QMediaPlayer::LoadingMedia)
            CallQt([&] { loop.exec(QEventLoop::ExcludeUserInputEvents); });
    }

    // Members are destroyed from the last to the first: the player goes before the screen and
    // speaker it points to, and the file, which is removed from the disk, goes last.
    QTemporaryFile file;
    QObject listener;
    QAudioOutput speaker;
    QVideoSink screen;
    QMediaPlayer player;
    QVideoFrame frame;
};

MediaPlayer::MediaPlayer(std::string_view file, Window window, unsigned message) {
    Ui_Initialize();
    // Window and message are captured by value, because the function outlives this constructor.
    // Only frames may be skipped; the end and a failure are always posted. Frame() gives the
    // latest picture, so a skipped message doesn't leave the window with an old one.
    playing_ = std::make_unique<Playing>(file, [=](MediaEvent event) {
        // A slow window skips frames.
        if (event != MediaFrame || !Message_IsWaiting(window, message))
            Window_PostMessage(window, message, event);
        Queue_Wake();
    });
    playing_->Start();
    playing_->WaitUntilLoaded();
}

MediaPlayer::~MediaPlayer() = default;

PicImage MediaPlayer::Frame() const { return Image_FromQt(playing_->frame.toImage().copy()); }
void MediaPlayer::SetPaused(bool paused) { paused ? playing_->player.pause() : playing_->player.play(); }
int MediaPlayer::Position() const { return static_cast<int>(playing_->player.position()); }
int MediaPlayer::Duration() const { return static_cast<int>(playing_->player.duration()); }

PicImage Media_FirstFrame(std::string_view file) {
    Ui_Initialize();
    QEventLoop loop;
    bool over = false;
    // `loop` and `over` are captured by reference and therefore declared before `playing`.
    Playing playing(file, [&](MediaEvent) {
        over = true;
        loop.quit();
    });
    playing.speaker.setMuted(true);
    playing.Start();
    QTimer::singleShot(kLongestMilliseconds, &loop, &QEventLoop::quit);
    // An event may have come already, and quitting a loop that isn't running has no effect;
    // without the test this would wait for the timer.
    if (!over) CallQt([&] { loop.exec(QEventLoop::ExcludeUserInputEvents); });
    return Image_FromQt(playing.frame.toImage().copy());
}
