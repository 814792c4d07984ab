#pragma once

#include "content/Films.h"
#include "platform/Behaviour.h"
#include "story/stage/video/FilmColours.h"

#include <QMediaPlayer>

class QVideoSink;

namespace Code {

class AppLife;

// A clip as a layer of a background. It has no sound of its own: the slide's music belongs to it. Where it breaks off
// it hides, and the picture behind it can be seen. It pauses together with the game.
class VideoPlayerManager : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _output MEMBER _output)
    Q_PROPERTY(QMatrix4x4 colours READ Colours NOTIFY hasBegunChanged)
    Q_PROPERTY(bool areColoursRight READ AreColoursRight NOTIFY hasBegunChanged)
    Q_PROPERTY(int turn READ Turn NOTIFY formatChanged)
    Q_PROPERTY(double shape READ Shape NOTIFY formatChanged)
    Q_PROPERTY(bool hasBegun MEMBER _hasBegun NOTIFY hasBegunChanged)
    QML_NAMED_ELEMENT(VideoPlayerManagerBehaviour)
public:
    void Construct(AppLife* life);

    // True once its first picture is there. False when it can't be played, or nothing is seen of it for two seconds (of
    // a film that was cut, for up to ten).
    Task<bool> Play(QString clip);
    bool IsPlaying() const;
    // The last picture of the clip stays, not the one at which it was stopped.
    Task<> PauseAndShowLastFrameAsync();

    const QMatrix4x4& Colours() const { return _colours.Change(); }
    bool AreColoursRight() const { return Colours().isIdentity(); }
    int Turn() const { return _look.turn; }
    double Shape() const { return _look.aspect; }

signals:
    void formatChanged();
    void hasBegunChanged();

protected:
    void OnDestroy() override { _player.reset(); }

private:
    void SetAway(bool isAway);
    void GiveWay();
    Task<> End(const QMediaPlayer* player);

    QQuickItem* _output = nullptr;
    std::unique_ptr<QMediaPlayer> _player;
    FilmColours _colours;
    FilmLook _look;
    bool _hasBegun = false; // else nothing of it is to be seen yet
    bool _isAway = false;
    bool _isWaiting = false; // paused, because the game is
    Subscription _pauses;
};

} // namespace Code
