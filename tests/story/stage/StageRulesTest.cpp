#include "platform/Log.h"
#include "story/stage/BackgroundLoader.h"
#include "story/stage/IAnimatedLayerService.h"
#include "story/stage/effects/EffectsParams.h"
#include "story/stage/zoom/ZoomAnimationInfo.h"
#include "tests/ui/FakeSprites.h"

#include <gmock/gmock.h>

namespace Code {

TEST(StageRulesTest, LayersOfOneKindThatFollowEachOtherAreAGroup)
{
    // Only neighbours join: the last layer has kind 1 like the first two, but kind 2 lies between
    // them, so it begins a third group.
    const auto groups = GroupLayers({{.PartType = 1}, {.PartType = 1}, {.PartType = 2}, {.PartType = 1}});
    std::vector<std::pair<int, size_t>> found;
    for (const auto& group : groups)
        found.emplace_back(group.PartType, group.Layers.size());
    EXPECT_THAT(found, testing::ElementsAre(std::pair(1, 2), std::pair(2, 1), std::pair(1, 1)));
    EXPECT_THROW(BackgroundArgs{BackgroundSprites{}}, std::invalid_argument);
}

TEST(StageRulesTest, TheLogTellsOfTooManyPicturesAlsoUnderAnAnimation)
{
    struct NoAnimations : IAnimatedLayerService
    {
        Task<Shared<SkeletonData>> GetSkeletonData(QString, std::stop_token) override
        {
            return Finished(Shared<SkeletonData>());
        }
        Behaviour& CreateSpineAnimation(
            Shared<SkeletonData>, const std::optional<SpineSettingsModel>&, QQuickItem&) override
        {
            // Loading must not get as far as creating an animation; if it did, this would fail the
            // test.
            throw std::logic_error("there is none");
        }
    } animations;
    FakeSprites sprites;
    BackgroundLoader loader;
    loader.Construct(sprites, &animations);
    std::vector<SlideBackInfo> layers(17, {.ResolvedPath = "picture"});
    layers.push_back({.PartType = SlideBackInfo::Animation, .ResolvedPath = "animation"});
    QString log;
    const auto listening = Log::Listen([&](const Log::Line& line) { log += line.text; });
    const auto groups = loader.Load(layers, {}).Result();
    // Of the 17 pictures 16 are kept, while the log names the number that was asked for. The
    // animation behind them is not part of that count.
    EXPECT_EQ(groups.front().Layers.size(), 16);
    EXPECT_TRUE(log.contains("Layers count: 17.")) << log.toStdString();
}

TEST(StageRulesTest, EffectsThatASlideNoLongerHasEnd)
{
    SlideEffectsModel before, now, off;
    before.IsEnabled = now.IsEnabled = true;
    before.Glitch.emplace();
    before.Blur.emplace();
    before.Flash.emplace();
    // Glitch is on both slides, so it is not stopped but gets its new values; Blur and Flash are
    // missing here and have to end.
    now.Glitch = {3, 1.5};
    const auto change = EffectsParamsConfigurator::Calculate(before, now, true, 0.5);
    EXPECT_EQ(change.Stop, StopMask::Blur | StopMask::FlashOverlay);
    EXPECT_EQ(change.Glitch->Speed, 3);
    EXPECT_EQ(EffectsParamsConfigurator::Calculate({}, before, true, 0).Stop, StopMask::None);
    EXPECT_EQ(EffectsParamsConfigurator::Calculate(before, off, true, 0).Stop,
        StopMask::Glitch | StopMask::Blur | StopMask::FlashOverlay);
}

TEST(StageRulesTest, AZoomedPictureNeverLeavesAnEdgeOfTheScreenBare)
{
    const struct
    {
        float strength;
        int x, y;
        QPointF position;
        // At strength 2 the picture is 4000 wide in a view of 1000, so it can move (4000 - 1000) /
        // 2 = 1500 before an edge shows. x 50 gives -1000; x 100 would give twice that and is held
        // at -1500. At strength 1 there is no spare height, so y 10 moves nothing.
        double zoom;
    } cases[] = {
        {2, 50, 0, {-1000, 0}, 2},
        {2, 100, 0, {-1500, 0}, 2},
        {1, 0, 10, {0, 0}, 1},
    };
    for (const auto& [strength, x, y, position, zoom] : cases) {
        const auto target = ZoomTarget::Of({"", 1, strength, x, y}, {2000, 1334}, 1000);
        EXPECT_EQ(target.position, position) << strength << " " << x;
        EXPECT_EQ(target.zoom, zoom);
    }
}

} // namespace Code
