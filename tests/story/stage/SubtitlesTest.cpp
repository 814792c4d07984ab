/*
 * Plays a minute of music on a real track and steps the loop to see which subtitle line the layer
 * shows at each time. The layer reads its time from the track, so the lines follow the music and
 * vanish when it stops.
 */
#include "platform/Mixer.h"
#include "story/sound/StoryAudioTrack.h"
#include "story/stage/subtitles/SubtitlesLayer.h"

#include <gmock/gmock.h>

namespace Code {

TEST(SubtitlesTest, TheWordsFollowTheMusicAndGoWithIt)
{
    FrameLoop loop;
    Mixer mixer;
    StoryAudioTrack track(mixer, StoryAudioTrackType::MusicPrimary);
    SubtitlesLayer layer;
    const auto line = [&] { return layer.property("line").toString(); };
    const auto pass = [&](Seconds time) {
        for (const auto end = loop.Time() + time; loop.Time() + 1us < end;)
            loop.Step();
    };
    const StoryAudioClip song{std::make_shared<Clip>("song", std::vector<int16_t>(size_t(60 * Clip::Rate) * 2, 1)), {}};
    track.Play(song, true, {}, [&] { layer.PlaySubtitles(track, {{1, "one"}, {3, "two"}, {4, "three"}}); });
    EXPECT_EQ(line(), "");
    pass(1.1s);
    EXPECT_EQ(line(), "one");
    pass(2s);
    EXPECT_EQ(line(), "two");

    // The music is at about 3.1 s, so the lines at 1 and 2 are both due: the first shows at once,
    // the second one step later.
    layer.PlaySubtitles(track, {{1, "one"}, {2, "two"}, {9, "three"}}); // from the middle: it catches up
    EXPECT_EQ(line(), "one");
    loop.Step();
    EXPECT_EQ(line(), "two");
    // The texts are exchanged in place, and the line reached so far stays the current one.
    layer.Translate({{1, "eins"}, {2, "zwei"}, {9, "drei"}});
    EXPECT_EQ(line(), "zwei");
    track.Stop();
    loop.Step();
    EXPECT_EQ(line(), "");
}

} // namespace Code
