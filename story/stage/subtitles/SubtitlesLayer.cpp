/*
 * Shows a song's lines in step with its track. Follow looks at the track's time frame by frame and
 * reads _lines afresh, so Translate can exchange the texts while it runs.
 */
#include "story/stage/subtitles/SubtitlesLayer.h"

#include "platform/FrameLoop.h"
#include "story/sound/StoryAudioTrack.h"

namespace Code {

void SubtitlesLayer::PlaySubtitles(StoryAudioTrack& track, std::vector<SubtitleLine> lines)
{
    _lines = std::move(lines);
    _sung = 0;
    Forget(Follow(track, _singing.Restart()));
}

void SubtitlesLayer::Translate(std::vector<SubtitleLine> lines)
{
    _lines = std::move(lines);
    // The line on show is the one before _sung; the new list may be too short to have it.
    if (!_line.isEmpty() && _sung <= _lines.size())
        Show(_lines[_sung - 1].Text);
}

void SubtitlesLayer::StopSubtitles()
{
    _singing.Stop();
    Show({});
}

// At most one line a frame; the last one stays.
Task<> SubtitlesLayer::Follow(StoryAudioTrack& track, std::stop_token stop)
{
    while (_sung < _lines.size()) {
        // Whole seconds are compared: at 11.9 a line for 12 still waits.
        while (track.IsPlaying() && int(track.GetAudioClipTime()) < _lines[_sung].Second)
            co_await NextFrame(stop);
        if (!track.IsPlaying())
            co_return Show({});
        Show(_lines[_sung++].Text);
        co_await NextFrame(stop);
    }
}

void SubtitlesLayer::Show(const QString& line)
{
    _line = line;
    emit lineChanged();
}

} // namespace Code
