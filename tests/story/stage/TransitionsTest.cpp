#include "story/stage/transitions/AnimatedBackgroundCompositionSystem.h"

#include <gmock/gmock.h>

namespace Code {

namespace {

QImage Picture(QSize size = {4, 4})
{
    QImage picture(size, QImage::Format_RGBA8888_Premultiplied);
    picture.fill(Qt::red);
    return picture;
}

} // namespace

struct TransitionsTest : testing::Test
{
    bool Shows(int layer, const QImage& picture) const
    {
        const auto& texture = adapter.GetLayerTexture(layer);
        return texture.Image.cacheKey() == picture.cacheKey() && !texture.Target;
    }
    void Pass(Seconds time)
    {
        for (const auto end = loop.Time() + time; loop.Time() + 1us < end;)
            loop.Step();
    }

    FrameLoop loop;
    BackgroundPicture screen;
    TextureCombine16Adapter adapter{screen};
    TransitionEffectFactory effects;
    RenderTexturePool pool;
    LayerTransitionManager manager{adapter, effects, pool};
};

TEST_F(TransitionsTest, ALayerThatStillFadesGetsItsPictureBeforeItFadesOn)
{
    const auto lamps = Picture(), snow = Picture();
    const auto first = manager.TransitionAsync({.LayerIndex = 2, .NewTexture = lamps});
    Pass(0.2s);
    EXPECT_FALSE(first.IsDone());
    const auto second = manager.TransitionAsync({.LayerIndex = 2, .NewTexture = snow});
    EXPECT_TRUE(first.IsDone());
    EXPECT_EQ(manager.ActiveTransitionCount(), 1);
    Pass(0.4s);
    EXPECT_TRUE(manager.IsTransitioning(2));
    Pass(0.2s);
    EXPECT_TRUE(second.IsDone());
    EXPECT_TRUE(Shows(2, snow));

    const auto gone = manager.TransitionAsync({.LayerIndex = 2});
    manager.CompleteAll();
    EXPECT_TRUE(gone.IsDone());
    EXPECT_TRUE(Shows(2, {}));
    EXPECT_TRUE(screen.childItems().isEmpty());
}

TEST_F(TransitionsTest, SeveralLayersEndTogether)
{
    const auto lamps = Picture(), snow = Picture({8, 4});
    const auto both = manager.TransitionAsync(
        {{.LayerIndex = 1, .NewTexture = lamps}, {.LayerIndex = 3, .NewTexture = snow, .Delay = 1s}});
    Pass(0.6s);
    EXPECT_TRUE(Shows(1, lamps));
    EXPECT_FALSE(both.IsDone());
    Pass(1s);
    EXPECT_TRUE(both.IsDone());
    EXPECT_TRUE(Shows(3, snow));
    EXPECT_THROW(adapter.SetLayerTexture(16, {}), std::out_of_range);
}

TEST_F(TransitionsTest, OnlyLayersOverTheSameBasePictureFade)
{
    const auto sprites = [](const char* names) {
        BackgroundSprites all;
        for (const char* name = names; *name; ++name)
            all.push_back({QString(*name), Picture()});
        return all;
    };
    const struct
    {
        const char *before, *now;
        std::vector<int> fading;
    } cases[] = {
        {"abc", "abd", {2}},
        {"ab", "abc", {2}},
        {"abc", "a", {1, 2}},
        {"ab", "cb", {}},
        {"", "ab", {}},
        {"abc", "abc", {}},
        {"abcdefghijklmnopqr", "abcdefghijklmnopqx", {}},
    };
    for (const auto& [before, now, fading] : cases) {
        std::vector<int> found;
        for (const auto& request : AnimatedBackgroundCompositionSystem::BuildRequests(sprites(before), sprites(now)))
            found.push_back(request.LayerIndex);
        EXPECT_EQ(found, fading) << before << " " << now;
    }
}

} // namespace Code
