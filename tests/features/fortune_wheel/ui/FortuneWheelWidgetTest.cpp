/*
 * Drives the wheel's view in a window frame by frame and checks where the disc stands, what is
 * heard and which outfit or prize is taken. The fixture binds what the view needs, makes it
 * through its factory and finds its parts by name in the item tree. Turn and GiveReward hand back
 * a pending result, so a test first steps time or clicks and then asks whether the result is done.
 * The last two tests need no view: they check the fill of a bar and the easing of the turn at
 * known points.
 */
#include "features/fortune_wheel/ui/FortuneWheelWidget.h"
#include "content/FileDelivery.h"
#include "content/IMainAudioSource.h"
#include "features/fortune_wheel/ui/FortuneSectorShape.h"
#include "features/fortune_wheel/ui/FortuneWheelUIBindings.h"
#include "outfits/ui/OutfitPictures.h"
#include "outfits/ui/OutfitTexts.h"
#include "platform/Button.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/platform/Tap.h"
#include "tests/support/FindItem.h"
#include "tests/support/SteppedAnimations.h"
#include "tests/ui/ScreenFixture.h"
#include "ui/screens/InputBroadcaster.h"

using namespace Code;
using namespace testing;

namespace {

// Remembers what the wheel asks to be played and makes no sound. AudioSource() has nothing to
// return, so code that reaches for it ends the test program at once.
struct WheelSounds : IMainAudioSource
{
    std::vector<AudioClipType> played;
    bool isSpinHeard = false;

    void Init(ISettingsSaverService&) override {}
    void TurnOnSound() override {}
    void TurnOffSound() override {}
    bool IsOnSound() const override { return true; }
    Code::AudioSource& AudioSource() override { std::abort(); }
    void Play() override {}
    void Pause() override {}
    void Stop() override {}
    void PlayCostumeEffectSound() override {}
    void PlayItemsEffectSound() override {}
    void PlayPaymentSound() override {}
    // Whichever clip starts last decides, so any clip but Spin also ends the spin's sound here, as
    // StopWheelOneShot does.
    void PlayWheelOneShot(AudioClipType clip) override
    {
        played.push_back(clip);
        isSpinHeard = clip == AudioClipType::Spin;
    }
    void StopWheelOneShot() override { isSpinHeard = false; }
};

// Only the ids are set, since the tests tell outfits apart by nothing else.
std::vector<Shared<CharacterOutfitModel>> Outfits(std::initializer_list<int> ids)
{
    std::vector<Shared<CharacterOutfitModel>> outfits;
    for (const int id : ids) {
        CharacterOutfitModel outfit;
        outfit.Id = id;
        outfits.push_back(std::make_shared<const CharacterOutfitModel>(outfit));
    }
    return outfits;
}

struct FortuneWheelWidgetTest : ScreenFixture
{
    FortuneWheelWidgetTest()
    {
        // Bindings come before the factory is asked for, because the view takes its sounds,
        // pictures and texts from the container while it is made.
        app->BindInstance<WheelSounds, IMainAudioSource>(sounds);
        app->Bind<FileDeliveryOutfitBundles>().As<IOutfitAssetBundlesService>();
        app->Bind<FileDeliveryMenuBundles>().As<IMenuAssetBundlesService>();
        app->BindInstance(stories);
        app->BindInstance(chapters);
        app->Bind<OutfitPictures>();
        app->Bind<OutfitTexts>();
        Behaviour::Link<CompositeView>();
        BindFortuneWheelUI(*app);
        app->Get<InputBroadcaster>().ListenTo(window);
        wheel = &app->Get<FortuneWheelViewFactory>().Create();
        loop.Step();
    }
    // Calls the button itself, so nothing passes through the window as it does with Tap.
    void Click(const QString& name) { FindItem<Button>(*wheel, name)->Click(); }
    // Where a sector stands as seen from the disc's middle, in degrees clockwise from the pointer.
    double PlaceOf(int sector)
    {
        std::vector<const QQuickItem*> shapes;
        Collect(*wheel, shapes);
        // The sector's number is its place in the order in which Collect finds the shapes, so
        // sectors have to be created in the order of their numbers. A number beyond them throws.
        const auto& shape = *shapes.at(sector);
        // The middle of the shape's upper edge lies on the rim and the middle of its lower edge at
        // the disc's centre. Mapping both to the wheel takes the disc's rotation into account.
        const QPointF rim = shape.mapToItem(wheel.Get(), QPointF(shape.width() / 2, 0));
        const QPointF middle = shape.mapToItem(wheel.Get(), QPointF(shape.width() / 2, shape.height()));
        // QLineF counts counterclockwise from three o'clock, so 90 minus its angle counts
        // clockwise from the top. The remainder folds this into -180 to 180: a line at 300 gives
        // -210, which becomes 150.
        return std::remainder(90 - QLineF(middle, rim).angle(), 360);
    }
    // Goes depth first, and through the children of a sector too, so shapes keep the order of the
    // item tree.
    static void Collect(const QQuickItem& within, std::vector<const QQuickItem*>& shapes)
    {
        for (const auto* child : within.childItems()) {
            if (qobject_cast<const FortuneSectorShape*>(child))
                shapes.push_back(child);
            Collect(*child, shapes);
        }
    }

    StoriesModelsStorage stories; // none
    ChaptersModelsStorage chapters;
    QQuickWindow window;
    WheelSounds sounds;
    Code::Ref<IFortuneWheelView> wheel;
};

TEST_F(FortuneWheelWidgetTest, EachPrizeComesToThePointer)
{
    for (int sector = 0; sector < int(FortuneWheelSectors.size()); ++sector) {
        SCOPED_TRACE(sector);
        // Two prizes are won at once, and the disc has to stop at the first of them.
        const auto turn = wheel->Turn({{.Sector = sector}, {.Sector = 1}}, 2s);
        StepFor(1s);
        EXPECT_TRUE(sounds.isSpinHeard);
        // This is 2.1 s after the start, just past the 2 s of the turn: the disc stands and is
        // silent, but the result is still held back.
        StepFor(1.1s);
        EXPECT_NEAR(PlaceOf(sector), 0, 0.01);
        EXPECT_FALSE(sounds.isSpinHeard);
        EXPECT_FALSE(turn.IsDone()) << "the lights are looked at";
        StepFor(1.6s);
        EXPECT_TRUE(turn.IsDone());
        // Brings sector 0 back to the pointer, so that each pass starts from the same place.
        wheel->ResetWheel();
        StepFor(1s);
        EXPECT_NEAR(PlaceOf(0), 0, 0.01);
    }
}

TEST_F(FortuneWheelWidgetTest, ATapEndsTheTurnAtItsPrize)
{
    const auto turn = wheel->Turn({{.Sector = 3}}, 6s);
    StepFor(1s);
    Tap(window, {5, 5});
    // The tap comes 1 s into a turn of 6 s, and two frames later the disc already has to stand at
    // its prize.
    loop.Step();
    loop.Step();
    EXPECT_NEAR(PlaceOf(3), 0, 0.01);
    EXPECT_FALSE(sounds.isSpinHeard);
    Tap(window, {5, 5}); // the lights stay
    // Together with the 0.2 s below this bounds the wait after the stop: still pending after 1.5
    // s, done after 1.7 s. The second tap must not shorten it.
    StepFor(1.5s);
    EXPECT_FALSE(turn.IsDone());
    StepFor(0.2s);
    EXPECT_TRUE(turn.IsDone());
}

TEST_F(FortuneWheelWidgetTest, AWheelThatClosesFallsSilent)
{
    const auto turn = wheel->Turn({{.Sector = 3}}, 6s);
    StepFor(1s);
    wheel->Close();
    loop.Step();
    EXPECT_FALSE(sounds.isSpinHeard);
    // The result fails instead of staying pending, so whoever waits for the turn isn't left
    // waiting for a wheel that is gone.
    EXPECT_TRUE(turn.IsFailed());
}

TEST_F(FortuneWheelWidgetTest, WhoeverIsOnShowIsChosenOnce)
{
    // The false at the end makes an offer that can't be declined, hence the hidden close button.
    const auto choice = wheel->GiveReward({FortuneSectorRewardType::Selection, 1, Outfits({6, 9, 10}), false});
    EXPECT_FALSE(FindItem(*wheel, "closeReward")->isVisible());
    Click("previousOutfit"); // 10
    // The arrows go round: from 6 back to 10, forward to 6 again, and then to 9, which is taken.
    Click("nextOutfit");
    Click("nextOutfit");
    Click("takeReward");
    // The choice has been made by now. If these clicks still counted, the result would be 10.
    Click("nextOutfit");
    Click("takeReward");
    ASSERT_TRUE(choice.IsDone());
    EXPECT_EQ(choice.Result().OutfitId, 9);
    EXPECT_FALSE(choice.Result().IsClosed);

    const auto donuts = wheel->GiveReward({FortuneSectorRewardType::Donut, 20});
    EXPECT_FALSE(donuts.IsDone());
    Click("closeReward");
    EXPECT_TRUE(donuts.Result().IsClosed);
}

TEST_F(FortuneWheelWidgetTest, WhatWasChosenStaysThereWhenItHasToBeChosenAgain)
{
    const auto offer = [this](std::initializer_list<int> ids) {
        return wheel->GiveReward({FortuneSectorRewardType::Selection, 1, Outfits(ids), false});
    };
    Forget(offer({6, 9, 10}));
    Click("nextOutfit");
    Click("takeReward");
    // Taking an outfit switches the arrows off, and the next offer has to switch them on again.
    EXPECT_FALSE(FindItem<Button>(*wheel, "nextOutfit")->IsInteractable());
    // The outfit is remembered by its id and not by its place: 9 stood second before and stands
    // first now. Keeping the place would give 10.
    const auto again = offer({9, 10});
    EXPECT_TRUE(FindItem<Button>(*wheel, "nextOutfit")->IsInteractable());
    Click("takeReward");
    EXPECT_EQ(again.Result().OutfitId, 9);
    // The remembered 9 isn't offered here, so the choice falls back to the first, 10.
    const auto another = offer({10, 11});
    Click("takeReward");
    EXPECT_EQ(another.Result().OutfitId, 10);
}

TEST_F(FortuneWheelWidgetTest, TheFirstPrizeIsSmallUntilItsPanelIsThere)
{
    // Ties the animations to the loop's time, so the moments checked below don't depend on how
    // fast the machine is.
    const SteppedAnimations animations(loop);
    const auto play = [this](Seconds time) {
        // Events are handled before each step. The loop ends because stepping moves RealTime
        // forward.
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; loop.Step())
            QCoreApplication::processEvents();
    };
    const auto first = wheel->GiveReward({FortuneSectorRewardType::Donut, 20});
    const auto& panel = *FindItem(*wheel, "FortuneRewardWidget");
    const auto& prize = *FindItem(*wheel, "prize");
    // The panel is still fading in, and the prize has to wait at 0.6 of its size so that its
    // growth is seen.
    play(0.3s);
    EXPECT_LT(panel.opacity(), 1);
    EXPECT_DOUBLE_EQ(prize.scale(), 0.6);
    play(1.5s);
    EXPECT_DOUBLE_EQ(prize.scale(), 1);
    Click("takeReward");
    // The second offer comes before the panel has gone, so the prize grows at once and is past 0.6
    // after 0.2 s.
    const auto second = wheel->GiveReward({FortuneSectorRewardType::Star, 2});
    play(0.2s);
    EXPECT_GT(prize.scale(), 0.6) << "the panel stands already";
}

TEST(FortuneRageBarTest, StepsInTheFillLieUnderTheMarks)
{
    // The fill leaps just after 25, 60 and 100 spins: one spin more takes it from 0.188 to 0.2973,
    // while the 34 spins from 26 to 60 together add about 0.25.
    const std::map<int, double> fills{
        {0, 0}, {25, 0.188}, {26, 0.2973}, {60, 0.546}, {61, 0.66675}, {100, 0.93}, {101, 1}};
    for (const auto& [spins, fill] : fills)
        EXPECT_NEAR(FortuneRageBarView::RemapBarValue(spins), fill, 0.0001) << spins;
}

TEST(FortuneWheelAnimatorTest, HalfOfTheWayIsDoneInAThirdOfTheTime)
{
    const auto curve = FortuneWheelAnimator::CreateFastInSlowOutCurve(0.33);
    // A path of two straight lines through (0.33, 0.5) would be at 0.25 and 0.75 in the middles of
    // its parts, 0.165 and 0.665. The curve is ahead of it at both, so it slows down within each
    // part as well.
    const std::map<double, double> way{{0, 0}, {0.165, 0.270625}, {0.33, 0.5}, {0.665, 0.83375}, {1, 1}};
    for (const auto& [time, done] : way)
        EXPECT_NEAR(curve.valueForProgress(time), done, 0.0001) << time;
}

} // namespace
