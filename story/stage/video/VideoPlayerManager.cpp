#include "story/stage/video/VideoPlayerManager.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"

#include <QUrl>
#include <QVideoFrame>
#include <QVideoSink>

namespace Code {

namespace {

constexpr qint64 LongestGap = 200; // in milliseconds, behind the last picture

} // namespace

Task<bool> VideoPlayerManager::Play(QString clip)
{
    constexpr Seconds Patience = 2s;
    if (clip.isEmpty() || !_output) {
        Log::Error("[VideoPlayerManager] Clip and texture not set.");
        co_return false;
    }
    SetActive(true);
    const TaskSource<bool> seen;
    _player = std::make_unique<QMediaPlayer>();
    const auto* mine = _player.get();
    _player->setVideoOutput(_output);
    connect(_player.get(), &QMediaPlayer::errorOccurred, this,
        [this, seen, clip](QMediaPlayer::Error, const QString& what) {
            Log::Error(QString("[VideoPlayerManager] %1: %2").arg(clip, what));
            SetActive(false);
            seen.Finish(false);
        });
    connect(_player.get(), &QMediaPlayer::mediaStatusChanged, this, [this, clip](QMediaPlayer::MediaStatus status) {
        if (status != QMediaPlayer::EndOfMedia || _player->position() + LongestGap > _player->duration())
            return;
        Log::Error(QString("[VideoPlayerManager] %1 breaks off.").arg(clip));
        SetActive(false);
    });
    connect(_player->videoSink(), &QVideoSink::videoFrameChanged, this, [seen](const QVideoFrame& frame) {
        if (frame.isValid())
            seen.Finish(true);
    });
    _player->setSource(QUrl::fromLocalFile(clip));
    _player->play();
    co_await SettledWithin(Patience, seen.GetTask());
    co_await NextFrame(); // a player doesn't survive being destroyed by what it has just told
    seen.Finish(false);
    const bool isPlaying = seen.GetTask().Result();
    if (!isPlaying && _player.get() == mine) // another clip may have come meanwhile
        _player.reset();
    co_return isPlaying;
}

Task<> VideoPlayerManager::PauseAndShowLastFrameAsync()
{
    if (!IsPlaying())
        co_return;
    _player->pause();
    co_await NextFrame();
    // A clip that has just begun doesn't know its length yet, and may be gone before it does.
    co_await WaitUntil([this] { return !_player || _player->duration() > 0; });
    if (_player)
        _player->setPosition(_player->duration() - 1); // at the end itself there is no picture
}

} // namespace Code
