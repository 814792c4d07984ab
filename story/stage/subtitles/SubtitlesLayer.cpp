#include "story/stage/subtitles/SubtitlesLayer.h"

#include "platform/FrameLoop.h"
#include "story/sound/StoryAudioTrack.h"

namespace Code {

void SubtitlesLayer::PlaySubtitles(StoryAudioTrack& track, std::vector<SubtitleLine> lines)
{
    Forget(Follow(track, std::move(lines), _singing.Restart()));
}

void SubtitlesLayer::StopSubtitles()
{
    _singing.Stop();
    Show({});
}

// At most one line a frame; the last one stays.
Task<> SubtitlesLayer::Follow(StoryAudioTrack& track, std::vector<SubtitleLine> lines, std::stop_token stop)
{
    for (const auto& line : lines) {
        while (track.IsPlaying() && int(track.GetAudioClipTime()) < line.Second)
            co_await NextFrame(stop);
        if (!track.IsPlaying())
            co_return Show({});
        Show(line.Text);
        co_await NextFrame(stop);
    }
}

void SubtitlesLayer::Show(const QString& line)
{
    _line = line;
    emit lineChanged();
}

} // namespace Code
