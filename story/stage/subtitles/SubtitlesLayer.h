#pragma once

#include "platform/Behaviour.h"
#include "platform/Routine.h"

namespace Code {

class StoryAudioTrack;

struct SubtitleLine
{
    int Second; // of the music
    QString Text;
};

// The words of a song, each line when the music comes to it.
class SubtitlesLayer : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString line MEMBER _line NOTIFY lineChanged)
    QML_NAMED_ELEMENT(SubtitlesLayerBehaviour)
public:
    void PlaySubtitles(StoryAudioTrack& track, std::vector<SubtitleLine> lines);
    // The same lines in another language, also the one that is to be seen.
    void Translate(std::vector<SubtitleLine> lines);
    void StopSubtitles();

signals:
    void lineChanged();

private:
    Task<> Follow(StoryAudioTrack& track, std::stop_token stop);
    void Show(const QString& line);

    std::vector<SubtitleLine> _lines;
    size_t _sung = 0; // how many of the lines have come
    QString _line;
    Routine _singing;
};

} // namespace Code
