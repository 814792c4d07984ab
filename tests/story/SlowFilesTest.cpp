/*
 * Plays the game while its files come slowly, arrive damaged or don't come at all, and checks how
 * long a reader waits and what they miss. The scripts set faults on the test server, and EndFaults
 * lifts them again. IsWhole compares what stands on the stage with what the current slide calls
 * for; ReadUntil asks it in every frame while tapping on, and keeps the longest stretch in which
 * something was lacking. Other tests time single slides on the loop's clock.
 */
#include "characters/actors/ActorBuilder.h"
#include "content/CachedFiles.h"
#include "platform/Picture.h"
#include "platform/Scenes.h"
#include "platform/StopAfter.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/SlideDisplay.h"
#include "story/stage/Stage.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

#include <QMouseEvent>

namespace Code {

// Each file takes half a second, and the reader doesn't.
struct SlowFilesTest : GameTest
{
    // The last moment at which nothing was lacking, and the longest time that has passed since
    // such a moment; gapAt is the slide on which that was. They run on across calls of ReadUntil.
    Seconds lastWhole{}, longestGap{};
    int gapAt = 0;

    QQuickItem& Content() { return *game->Running().Window().contentItem(); }
    // Sends a press and a release straight to the window, in the middle and above its centre. On
    // release no button is held any more, which is how Qt describes the state after the event.
    void Tap()
    {
        auto& window = game->Running().Window();
        const QPointF at(window.width() / 2., window.height() * 0.3);
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const auto held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
            QMouseEvent event(type, at, window.mapToGlobal(at), Qt::LeftButton, held, Qt::NoModifier);
            QCoreApplication::sendEvent(&window, &event);
        }
    }
    static bool IsPerson(const SlideCharacterModel& one)
    {
        return one.main || one.GetBodyPartByLayerOrNull(CharacterLayerEnum::Body);
    }
    // What stands there is all that the slide shows and plays.
    bool IsWhole()
    {
        const auto* display = Get<Scenes>().Current()->Find<SlideDisplay>();
        // A slide that is still being waited for isn't a gap: only one that claims to be complete
        // can lack something.
        if (!display || !display->IsComplete())
            return true;
        const auto& slide = *display->Current();
        auto* stage = FindItem<Stage>(Content());
        const auto sprites = stage->Background().GetSprite().Sprites();
        const bool hasBackground =
            std::ranges::none_of(sprites, [](const auto& sprite) { return sprite.Image.isNull(); });
        // A slide without a person has nothing to lack here. Otherwise the parts must all be there
        // and the finished figure must have an image.
        const bool hasPerson =
            !IsPerson(slide.character) || (FindItem<ActorBuilder>(Content())->IsComplete() &&
                                              !FindItem<Picture>(Content(), "figure")->Image().isNull());
        // One clip is enough, and a slide without any mp3 among its files is allowed to be silent.
        const bool isAudible =
            ClipOf(slide.MusicPrimary) || ClipOf(slide.MusicSecondary) || ClipOf(slide.Sound) ||
            std::ranges::none_of(slide.Files, [](const auto& file) { return file.endsWith(".mp3"); });
        return hasBackground && hasPerson && isAudible;
    }
    void ReadUntil(const QString& target)
    {
        // The journey looks for the target while the loop below taps, on the first frame and then
        // on every twelfth, faster than the files come.
        const auto seen = game->Journey().Play("see " + target);
        for (int frame = 0; !seen.IsDone(); ++frame) {
            if (frame % 12 == 0)
                Tap();
            Wait(NextFrame());
            if (IsWhole())
                lastWhole = loop.RealTime();
            // Measured after lastWhole was renewed, so a whole frame adds next to nothing and only
            // an unbroken stretch of lacking frames grows.
            if (const auto gap = loop.RealTime() - lastWhole; gap > longestGap) {
                longestGap = gap;
                gapAt = Get<OpenStory>().CurrentSlideId;
            }
        }
        EXPECT_FALSE(seen.IsFailed()) << qUtf8Printable(target);
    }
};

TEST_F(SlowFilesTest, WhoeverReadsFasterThanTheyComeMissesNothingForLong)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\nserver fault / late times 0 lasts 0.5\ntap play\n"
                              "tap beginChapter"));
    // Starts the clock at the first slide; otherwise the time spent on the way there would count
    // as a gap.
    lastWhole = loop.RealTime();
    // The answers and steps in the order in which the chapter asks for them. Each is read up to
    // and then tapped.
    for (const QString answer :
        {"Свистнуть, как положено", "Посмотри на этот огонь. Что ты видишь?", "wear", "Так и запишем", "Сорок два",
            "takeItem", "15", "wear", "Дело гильдии. Откройте реестр", "Открыть ставни. Пусть посветит луна"})
    {
        ReadUntil(answer);
        ASSERT_TRUE(Play("tap " + answer));
    }
    ReadUntil("LastSlideScreen");
    EXPECT_LT(longestGap, 1.5s) << "on slide " << gapAt;

    // Time for the files of slides that the reader never saw, which are checked next.
    Wait(Delay(10s));
    for (const auto& slide : *Get<OpenStory>().slides)
        for (const auto& file : slide->Files)
            EXPECT_TRUE(Get<CachedFiles>().IsThere(file)) << "also what lies on the ways that weren't taken";
}

// A new place, somebody who comes there and the things that lie there are waited for together.
TEST_F(SlowFilesTest, ASlideWaitsOnceForAllThatItShows)
{
    ASSERT_TRUE(Play(ComeIn + "server fault /img/ silence times 0\ntap Все истории\ntap Фонарщица\ntap play\n"
                              "tap beginChapter\nsee phrase\nwait 5"));
    // Each slide comes with the item whose appearance shows that the waiting is over: a line to
    // read, or a thing to take.
    const struct
    {
        const char* slide;
        const char* last;
    } cases[] = {{"101061", "phrase"}, {"101047", "takeItem"}};
    for (const auto& [slide, last] : cases) {
        const auto start = loop.RealTime();
        ASSERT_TRUE(Play(QString("slide %1\nwait 0.5\nsee %2").arg(slide, last)));
        // Pictures never come here, so every wait runs to its limit. Waiting for place, person and
        // things one after another would add those limits up.
        EXPECT_LT(loop.RealTime() - start, 6s) << slide;
    }
}

// One that lies damaged on the device, one that never comes: the slide stands without them, and gets them later.
TEST_F(SlowFilesTest, WhatDoesntComeIsAGapUntilItDoes)
{
    const QString hair = "/img/look/mira/hair_1.webp";
    const auto stands = [this] {
        const auto* display = Get<Scenes>().Current()->Find<SlideDisplay>();
        return display && display->IsComplete();
    };
    // Waits until the condition holds, for three minutes at most, and tells how long it took.
    const auto timeUntil = [this](std::function<bool()> isSo) {
        const auto start = loop.RealTime();
        Wait(WaitUntil(std::move(isSo), StopAfter(3min)));
        return loop.RealTime() - start;
    };
    ASSERT_TRUE(Play(ComeIn + "server fault animations silence times 0\ntap Все истории\ntap Фонарщица\ntap play"));
    // Started without waiting for it, so that the time until the story opens can be measured.
    const auto opening = game->Journey().Play("see beginChapter");
    EXPECT_LT(timeUntil([&] { return opening.IsDone(); }), 15s) << "a moving picture never comes";
    ASSERT_TRUE(Play("tap beginChapter\nsee phrase\nwait 5"));
    const auto isMoving = [this] { return FindItem(Content(), "AnimatedLayer") != nullptr; };
    EXPECT_FALSE(isMoving());
    // From here on the reader does nothing: the moving layer has to turn up on the slide by
    // itself.
    game->Server().EndFaults();
    timeUntil(isMoving);

    // The copy on the device is damaged and the server is silent before the jump, so the hair can
    // come from neither.
    ASSERT_TRUE(Play("wait 60\ndamage " + CachedFiles::LocalName(hair) + "\nserver fault " + hair +
                     " silence times 0\nslide 101022\nwait 1"));
    EXPECT_LT(timeUntil(stands), 15s);
    // The slide counts as complete and the figure has an image, yet IsWhole still finds something
    // lacking: the person is drawn without the hair.
    EXPECT_FALSE(IsWhole());
    EXPECT_FALSE(FindItem<Picture>(Content(), "figure")->Image().isNull());
    game->Server().EndFaults();
    timeUntil([this] { return IsWhole(); });
}

// Led past it, the reader would lose what they may have wanted to pay for.
TEST_F(SlowFilesTest, AChoiceWaitsForTheListOfItsThings)
{
    ASSERT_TRUE(Play(ComeIn + "server fault Items/1 silence times 0\ntap Все истории\ntap Фонарщица\ntap play\n"
                              "tap beginChapter\nsee phrase\nslide 101047\nwait 2"));
    // Makes sure that the list really was held back, since the last check would otherwise prove
    // nothing.
    EXPECT_FALSE(Get<OpenStory>().ItemsModels) << "else nothing was late";
    game->Server().EndFaults();
    // Once the server answers, the choice still has to appear: the slide was held, not skipped.
    EXPECT_TRUE(Play("see takeItem"));
}

} // namespace Code
