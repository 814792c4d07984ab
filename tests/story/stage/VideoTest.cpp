/*
 * Plays real clips through the video view and looks at the frames that reach its sink. Decoding
 * runs in real time while the rest of the view runs on the stepped loop, so Wait drives both until
 * a condition holds or 30 seconds have passed. Play tells whether a clip began, not whether it
 * reached its end; what happens later is seen from the view's visibility, IsPlaying and the colour
 * or start time of the shown frame.
 */
#include "story/stage/video/VideoPlayerManager.h"

#include "content/Films.h"
#include "platform/AppLife.h"
#include "platform/Files.h"
#include "tests/ui/ScreenFixture.h"

#include <QDeadlineTimer>
#include <QTemporaryFile>
#include <QThread>
#include <QVideoFrame>
#include <QVideoSink>

#include <gmock/gmock.h>

namespace Code {

using namespace testing;

struct VideoTest : ScreenFixture
{
    static inline const QString Ballroom = SOURCE_FOLDER "/devserver/content/media/video/ballroom.webm";
    AppLife life;
    // MakeVideo binds life, so life has to be declared, and thereby built, before this.
    VideoPlayerManager& video = MakeVideo();

    // The type has to be linked and life bound before the view is made from QML.
    VideoPlayerManager& MakeVideo()
    {
        Behaviour::Link<VideoPlayerManager>();
        app->BindInstance(life);
        return MakeAnother();
    }
    VideoPlayerManager& MakeAnother()
    {
        return static_cast<VideoPlayerManager&>(Make("VideoPlayerManager { width: 270; height: 360 }"));
    }
    // A clip doesn't know the stepped clock.
    bool Wait(const std::function<bool()>& isSo)
    {
        // Events let the player deliver its frames, and the step moves the view's own clock by as
        // much as the thread then sleeps.
        for (const QDeadlineTimer end(30'000); !isSo() && !end.hasExpired(); QThread::msleep(5)) {
            QCoreApplication::processEvents();
            loop.Step(5ms);
        }
        return isSo();
    }
    bool Play(const QString& clip)
    {
        const auto playing = video.Play(clip);
        return Wait([&] { return playing.IsDone(); }) && playing.Result();
    }
    bool PlayPicturesOf(const QString& name)
    {
        QTemporaryFile film;
        film.open();
        film.write(OnlyPictures(ReadFile(SOURCE_FOLDER "/tests/story/stage/" + name)));
        film.close();
        return Play(film.fileName());
    }
    QVideoFrame Shown() { return Shown(video); }
    static QVideoFrame Shown(const VideoPlayerManager& video)
    {
        return video.findChild<QQuickItem*>("output")->property("videoSink").value<QVideoSink*>()->videoFrame();
    }
    // Warm light, against the blue of the night.
    double Warmth()
    {
        const auto picture = Shown().toImage().scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
        return picture.pixelColor(0, 0).redF() - picture.pixelColor(0, 0).blueF();
    }
};

TEST_F(VideoTest, AClipThatIsTappedAwayShowsItsLastPicture)
{
    ASSERT_TRUE(Play(Ballroom));
    EXPECT_TRUE(video.IsPlaying());
    EXPECT_LT(Warmth(), 0) << "the canal";
    // The clip begins with the blue canal and ends in the warm ballroom, so a rise in warmth
    // proves that the last picture is shown, and not the one that was up when it was stopped.
    const auto stopped = video.PauseAndShowLastFrameAsync();
    EXPECT_TRUE(Wait([this] { return Warmth() > 0.1; })) << "the ballroom" << Warmth();
    EXPECT_TRUE(Wait([&] { return stopped.IsDone(); }));
    EXPECT_FALSE(video.IsPlaying());
}

TEST_F(VideoTest, AClipWaitsForWhoeverIsAway)
{
    ASSERT_TRUE(Play(Ballroom));
    life.PauseChanged(true);
    // A clip that is begun during the pause has to show a picture too, and then stand still like
    // the one already running.
    auto& begunMeanwhile = MakeAnother();
    const auto playing = begunMeanwhile.Play(Ballroom);
    ASSERT_TRUE(Wait([&] { return Shown().startTime() > 0 && Shown(begunMeanwhile).startTime() > 0; }));
    // Frames that were already on their way may still arrive in these 200 ms; only after them are
    // the start times noted that must not change.
    for (const QDeadlineTimer settled(200); !settled.hasExpired();)
        QCoreApplication::processEvents();
    const std::array last{Shown().startTime(), Shown(begunMeanwhile).startTime()};
    for (const QDeadlineTimer away(500); !away.hasExpired();)
        QCoreApplication::processEvents();
    EXPECT_EQ(last, (std::array{Shown().startTime(), Shown(begunMeanwhile).startTime()}));
    // Being away does not count as stopped: the clip still plays in this sense and goes on from
    // the noted frame.
    EXPECT_TRUE(video.IsPlaying());
    life.PauseChanged(false);
    EXPECT_TRUE(Wait([&] { return Shown().startTime() > last[0] && Shown(begunMeanwhile).startTime() > last[1]; }));
}

// Also when it is tapped away before that.
TEST_F(VideoTest, AClipThatBreaksOffGivesWayToThePictureBehindIt)
{
    QTemporaryFile half;
    ASSERT_TRUE(half.open());
    const auto whole = ReadFile(Ballroom);
    // The first half is enough to begin with, but the data ends before the clip does.
    half.write(whole.left(whole.size() / 2));
    half.close();
    ASSERT_TRUE(Play(half.fileName())) << "it begins well";
    EXPECT_TRUE(video.isVisible());
    EXPECT_TRUE(Wait([this] { return !video.isVisible(); }));
    ASSERT_TRUE(Play(half.fileName()));
    EXPECT_TRUE(video.isVisible());
    // The last picture can't be reached in a broken clip, so stopping has to finish without it and
    // hide the view.
    const auto stopped = video.PauseAndShowLastFrameAsync();
    EXPECT_TRUE(Wait([&] { return stopped.IsDone(); }));
    EXPECT_FALSE(video.isVisible());
    ASSERT_TRUE(Play(Ballroom));
    EXPECT_TRUE(video.isVisible());
}

// Red was cut off, but the player needs it for the blue behind it. The pixels are twice as wide as high.
TEST_F(VideoTest, AFilmIsSeenAsItsMakerCutIt)
{
    const auto& output = *video.findChild<QQuickItem*>("output");
    std::vector<double> seen;
    const auto looking =
        QObject::connect(output.property("videoSink").value<QVideoSink*>(), &QVideoSink::videoFrameChanged, [&] {
            // Frames that arrive while the output is transparent are not seen by the reader, so
            // the red ones the player passes through don't count.
            if (output.opacity() > 0)
                seen.push_back(Warmth());
        });
    ASSERT_TRUE(PlayPicturesOf("cut_wide.mp4"));
    EXPECT_TRUE(Wait([&] { return seen.size() > 2; }));
    QObject::disconnect(looking);
    EXPECT_THAT(seen, Each(Lt(-0.5)));
    // The aspect is that of the picture as seen, 128 / 72 = 1.78, with the doubled width of its
    // pixels included.
    EXPECT_NEAR(video.property("aspect").toDouble(), 128. / 72, 0.01);
    EXPECT_NEAR(output.mapRectToItem(&video, output.boundingRect()).width(), video.width(), 1);
    // The output's own width is half the view's, yet mapped into the view it fills it, so a
    // transform does the stretching.
    EXPECT_NEAR(output.width(), video.width() / 2, 1) << "it draws square pixels";
}

// Its black is nought, which only its pictures tell.
TEST_F(VideoTest, AFilmWithAPictureASecondIsSeen)
{
    EXPECT_TRUE(PlayPicturesOf("slow.mp4"));
    EXPECT_EQ(Shown().surfaceFormat().colorRange(), QVideoFrameFormat::ColorRange_Full);
}

// Both say that their pictures are small.
TEST_F(VideoTest, AClipWithPicturesThatAreTooLargeIsNoneOrEndsThere)
{
    const QString folder = SOURCE_FOLDER "/tests/story/stage/";
    // With the large pictures first the clip is refused; with the small ones first it begins, then
    // hides and stops when a large one comes.
    EXPECT_FALSE(Play(folder + "large_then_small.webm"));
    EXPECT_FALSE(video.isVisible());
    EXPECT_TRUE(Play(folder + "small_then_large.webm"));
    EXPECT_TRUE(video.isVisible());
    EXPECT_TRUE(Wait([this] { return !video.isVisible(); }));
    EXPECT_FALSE(video.IsPlaying());
}

TEST_F(VideoTest, WhatCantBePlayedIsToldAtOnce)
{
    QTemporaryFile damaged;
    ASSERT_TRUE(damaged.open());
    damaged.write("no clip");
    damaged.close();
    // A file that exists but holds no clip has to be refused just like one that isn't there, and
    // neither may leave the player in a playing state.
    for (const auto& clip : {QString(), QString("/none.webm"), damaged.fileName()}) {
        EXPECT_FALSE(Play(clip)) << clip.toStdString();
        EXPECT_FALSE(video.IsPlaying());
    }
}

} // namespace Code
