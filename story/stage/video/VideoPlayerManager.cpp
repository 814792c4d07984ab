#include "story/stage/video/VideoPlayerManager.h"

#include "platform/AppLife.h"
#include "platform/ContentBudget.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"

#include <QFileInfo>
#include <QPointer>
#include <QUrl>
#include <QVideoFrame>
#include <QVideoSink>

namespace Code {

namespace {

constexpr Seconds Patience = 2s;
constexpr qint64 LongestGap = 200; // in milliseconds, behind the last picture

bool IsLastPictureShown(const QMediaPlayer& player)
{
    const qint64 shown = player.videoSink()->videoFrame().startTime() / 1000;
    return player.duration() > 0 && shown + LongestGap > player.duration();
}

} // namespace

void VideoPlayerManager::Construct(AppLife* life)
{
    if (!life)
        return;
    _isAway = life->IsPaused();
    _pauses = life->PauseChanged.Subscribe([this](bool isPaused) { SetAway(isPaused); });
}

// A film that is paused at its very first picture may never move again: that one isn't paused.
void VideoPlayerManager::SetAway(bool isAway)
{
    _isAway = isAway;
    const auto shown = _player ? _player->videoSink()->videoFrame() : QVideoFrame();
    if (isAway && !_isWaiting && IsPlaying() && shown.isValid() && shown.startTime() > 1000 * _look.begin) {
        _isWaiting = true;
        _player->pause();
    } else if (!isAway && std::exchange(_isWaiting, false) && _player) {
        _player->play();
    }
}

bool VideoPlayerManager::IsPlaying() const
{
    return _player && (_isWaiting || _player->playbackState() == QMediaPlayer::PlayingState);
}

Task<bool> VideoPlayerManager::Play(QString clip)
{
    if (clip.isEmpty() || !_output) {
        Log::Error("Clip and texture not set.");
        co_return false;
    }
    SetActive(true);
    const TaskSource<bool> seen;
    _isWaiting = false;
    _player = std::make_unique<QMediaPlayer>();
    const auto* mine = _player.get();
    _player->setVideoOutput(_output);
    const auto most = ContentBudget::FilmPixels(QFileInfo(clip).size());
    connect(_player.get(), &QMediaPlayer::errorOccurred, this,
        [this, seen, clip](QMediaPlayer::Error, const QString& what) {
            Log::Error(QString("%1: %2").arg(clip, what));
            SetActive(false);
            seen.Finish(false);
        });
    connect(_player.get(), &QMediaPlayer::mediaStatusChanged, this, [this](QMediaPlayer::MediaStatus status) {
        if (status == QMediaPlayer::EndOfMedia && _player->position() + LongestGap <= _player->duration())
            GiveWay();
    });
    connect(_player.get(), &QMediaPlayer::seekableChanged, this, [this](bool isSeekable) {
        if (isSeekable && _look.begin > 0)
            _player->setPosition(_look.begin);
    });
    connect(_player->videoSink(), &QVideoSink::videoFrameChanged, this, [this, seen, most](const QVideoFrame& frame) {
        if (!frame.isValid() || !IsActive())
            return;
        if (qint64(frame.width()) * frame.height() > most) { // its real size counts, whatever the film's header says
            seen.Finish(false);
            return GiveWay();
        }
        if (!_colours.Take(frame, *_player->videoSink(), window()) || frame.startTime() < 1000 * _look.begin)
            return;
        if (!std::exchange(_hasBegun, true))
            emit hasBegunChanged();
        seen.Finish(true);
        if (_isAway) // a player that is paused while it tells of a picture breaks off
            QMetaObject::invokeMethod(this, [this] { SetAway(_isAway); }, Qt::QueuedConnection);
    });
    _look = ReadLook(clip);
    _hasBegun = false;
    _colours.Begin();
    emit formatChanged();
    emit hasBegunChanged();
    _player->setSource(QUrl::fromLocalFile(clip));
    _player->play();
    // Decoding what was cut off takes its time, at worst as long as that would last.
    const Seconds cutOff(double(std::min(_look.begin, 8'000ll)) / 1000);
    co_await SettledWithin(Patience + cutOff, seen.GetTask());
    co_await NextFrame(); // whoever goes on may end this player, too
    seen.Finish(false);
    const bool isPlaying = seen.GetTask().Result();
    if (!isPlaying)
        co_await End(mine);
    co_return isPlaying;
}

Task<> VideoPlayerManager::PauseAndShowLastFrameAsync()
{
    if (!IsPlaying())
        co_return;
    _isWaiting = false;
    const QPointer player = _player.get(); // it goes when another clip comes
    const auto end = FrameLoop::Current().RealTime() + Patience;
    const auto until = [=, this](std::function<bool()> isSo) {
        return WaitUntil([=] { return !player || isSo() || FrameLoop::Current().RealTime() > end; });
    };
    player->pause();
    co_await NextFrame();
    co_await until([=] { return player->duration() > 0; }); // unknown while the clip has only just begun
    if (player)
        player->setPosition(std::max(0LL, player->duration() - 1)); // at the end itself there is no picture
    co_await until([=] { return IsLastPictureShown(*player); });
    if (player && !IsLastPictureShown(*player))
        GiveWay();
}

void VideoPlayerManager::GiveWay()
{
    Log::Error(QString("%1 breaks off.").arg(_player->source().toLocalFile()));
    SetActive(false);
    Forget(End(_player.get()));
}

Task<> VideoPlayerManager::End(const QMediaPlayer* player)
{
    co_await NextFrame();        // destroying the player within one of its own signals would crash it
    if (_player.get() == player) // another clip may have come meanwhile
        _player.reset();
}

} // namespace Code
