#include "platform/ui/services/media.h"

#include <QAudioOutput>
#include <QBuffer>
#include <QEventLoop>
#include <QMediaPlayer>
#include <QTimer>
#include <QVideoFrame>
#include <QVideoSink>

#include "platform/ui/internal/image_pixels.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"

struct Playing {
    Playing(std::shared_ptr<const std::string> bytes, std::function<void(MediaEvent)> tell)
        : file(std::move(bytes)) {
        buffer.setData(QByteArray::fromRawData(file->data(), static_cast<qsizetype>(file->size())));
        buffer.open(QIODevice::ReadOnly);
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
    }
    ~Playing() {
        player.disconnect(&listener);
        screen.disconnect(&listener);
        player.stop();
    }
    void Start() {
        player.setSourceDevice(&buffer);
        player.play();
    }

    std::shared_ptr<const std::string> file;
    QObject listener;
    QBuffer buffer;
    QAudioOutput speaker;
    QVideoSink screen;
    QMediaPlayer player;
    QVideoFrame frame;
};

namespace {

constexpr int kFirstFrameMilliseconds = 5000;

std::unique_ptr<Playing> Prepare(std::shared_ptr<const std::string> file,
                                 std::function<void(MediaEvent)> tell) {
    Ui_Initialize();
    // The other backend crashes on a machine without a sound card.
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND")) qputenv("QT_MEDIA_BACKEND", "gstreamer");
    return std::make_unique<Playing>(std::move(file), std::move(tell));
}

}  // namespace

MediaPlayer::MediaPlayer(std::shared_ptr<const std::string> file, Window window, unsigned message) {
    playing_ = Prepare(std::move(file), [=](MediaEvent event) {
        // A slow window skips frames.
        if (event != MediaFrame || !Message_IsWaiting(window, message))
            Window_PostMessage(window, message, event);
        Queue_Wake();
    });
    playing_->Start();
}

MediaPlayer::~MediaPlayer() = default;

PicImage MediaPlayer::Frame() const { return Image_FromQt(playing_->frame.toImage().copy()); }
void MediaPlayer::SetPaused(bool paused) { paused ? playing_->player.pause() : playing_->player.play(); }
int MediaPlayer::Position() const { return static_cast<int>(playing_->player.position()); }
int MediaPlayer::Duration() const { return static_cast<int>(playing_->player.duration()); }

PicImage Media_FirstFrame(std::shared_ptr<const std::string> file) {
    Ui_Initialize();
    QEventLoop loop;
    bool over = false;
    const std::unique_ptr<Playing> playing = Prepare(std::move(file), [&](MediaEvent) {
        over = true;
        loop.quit();
    });
    playing->speaker.setMuted(true);
    playing->Start();
    QTimer::singleShot(kFirstFrameMilliseconds, &loop, &QEventLoop::quit);
    if (!over) CallQt([&] { loop.exec(QEventLoop::ExcludeUserInputEvents); });
    return Image_FromQt(playing->frame.toImage().copy());
}
