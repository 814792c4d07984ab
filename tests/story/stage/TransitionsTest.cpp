/*
 * Checks how one stack of background pictures turns into the next. FindFading compares two stacks
 * and names the layers that may fade; SetSpriteAnimated then gives each of those an item of its
 * own under the picture until its fade is over. Show builds such a change from letters, and the
 * number of child items tells which fades still run.
 */
#include "story/stage/AnimatedBackgroundCompositionSystem.h"

#include <gmock/gmock.h>

namespace Code {

namespace {

QImage Picture()
{
    QImage picture(4, 4, QImage::Format_RGBA8888_Premultiplied);
    picture.fill(Qt::red);
    return picture;
}

BackgroundSprites Sprites(const char* names)
{
    BackgroundSprites all;
    // A letter serves as the path, so the same letter in two stacks means the same picture.
    for (const char* name = names; *name; ++name)
        all.push_back({QString(*name), Picture()});
    return all;
}

} // namespace

struct TransitionsTest : testing::Test
{
    TransitionsTest()
    {
        layer.setParentItem(&screen);
        layer.setProperty("_picture", QVariant::fromValue(&picture));
    }
    // A letter a picture; those at `fading` aren't there at once.
    void Show(const char* names, std::vector<int> fading = {})
    {
        AnimatedBackgroundCompositionSystem::Change change{.Sprites = Sprites(names), .Fading = std::move(fading)};
        if (!change.Fading.empty())
            change.Still[0] = Picture();
        system.SetSpriteAnimated(layer, std::move(change));
    }
    void Pass(Seconds time)
    {
        for (const auto end = loop.Time() + time; loop.Time() + 1us < end;)
            loop.Step();
    }

    FrameLoop loop;
    QQuickItem screen;
    BackgroundPicture picture;
    BackgroundLayer layer;
    AnimatedBackgroundCompositionSystem system;
};

TEST_F(TransitionsTest, WhatFadesIsAnItemOfItsOwnUntilItHasFaded)
{
    Show("ab");
    EXPECT_TRUE(picture.childItems().isEmpty());
    Show("acd", {1, 2});
    EXPECT_EQ(picture.childItems().size(), 2);
    Pass(0.4s);
    // Index 2 lies beyond the new stack: it is the d that goes away, and it needs an item as much
    // as a picture that comes.
    Show("ac", {2}); // the former change is over at once
    EXPECT_EQ(picture.childItems().size(), 1);
    // Counted from the second change, the fade still runs at 0.4 s and is over at 0.6 s.
    Pass(0.4s);
    EXPECT_EQ(picture.childItems().size(), 1);
    Pass(0.2s);
    EXPECT_TRUE(picture.childItems().isEmpty());
}

TEST_F(TransitionsTest, OnlyLayersOverTheSameBasePictureFade)
{
    // Indices count through the longer of the two stacks, so "abc" to "a" fades 1 and 2. Another
    // lowest picture, an empty stack before, or no difference gives no fades. Nor does the stack
    // of 18, although only its last picture differs.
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
    for (const auto& [before, now, fading] : cases)
        EXPECT_EQ(AnimatedBackgroundCompositionSystem::FindFading(Sprites(before), Sprites(now)), fading)
            << before << " " << now;
}

} // namespace Code
