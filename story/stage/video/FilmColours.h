#pragma once

#include <QMatrix4x4>
#include <QVideoFrame>

class QQuickWindow;
class QVideoSink;

namespace Code {

// Qt 6.4 mixes the colours of all films in a window as it did those of the first one, and those of some kinds wrongly.
// So each film begins with a picture of a kind that Qt mixes rightly, unseen, and what comes of the film's own pictures
// after that can be turned into their true colours. Other versions are left alone.
class FilmColours
{
public:
    void Begin() { _isKnown = false; }
    // False for pictures that aren't to be seen: Qt isn't ready for this film's colours yet.
    bool Take(const QVideoFrame& frame, QVideoSink& sink, QQuickWindow* window);
    // Makes the film's colours out of those that Qt shows.
    const QMatrix4x4& Change() const { return _change; }

private:
    QMatrix4x4 _change;
    QVideoFrame _first;
    bool _isKnown = false;
};

} // namespace Code
