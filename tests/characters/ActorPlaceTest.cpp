/*
 * Checks how an actor gets a side, a height and an offset on a slide, and how these become a
 * rectangle on the screen. The first test covers GetPlaceOnSlide, which reads the slide's words
 * and, if there is one, the character's own placement. The second hands such places to GetRect
 * with a screen height of 1920 and a picture of 900 by 1600.
 */
#include "characters/actors/ActorPlace.h"
#include "characters/CharacterModel.h"
#include "story/model/SlideCharacter.h"

using namespace Code;

namespace {

TEST(ActorPlaceTest, FollowsTheSlideAndWhatTheStoryKnows)
{
    using enum ActorSide;
    CharacterModel hero, other, unplaced;
    hero.Main = true, hero.TopBoundary = other.TopBoundary = 0.5f, hero.OffsetX = -0.25f, other.OffsetX = 0.25f;
    struct Case
    {
        QString pos;
        QString height;
        const CharacterModel* character;
        ActorSide side;
        double top, offset;
    };
    // A null position puts the actor in the center, an empty one that isn't null on the left, so
    // the two strings must stay different.
    const QString none, empty = "";
    // A character's own values win over the slide's height word. The hero's OffsetX holds for the
    // left and changes sign on the right (-0.25 gives 0.25 there); for others it is the other way
    // round. "Tall" isn't "tall" and gets the usual 0.83.
    for (const auto& [pos, height, character, side, top, offset] :
        {Case{"left", "tall", nullptr, Left, 0.91, -0.15}, {"right", "short", nullptr, Right, 0.71, 0.15},
            {"center", "Tall", nullptr, Center, 0.83, 0}, {empty, "", nullptr, Left, 0.83, -0.15},
            {none, "", nullptr, Center, 0.83, 0}, {"left", "tall", &hero, Left, 0.5, -0.25},
            {"right", "", &hero, Right, 0.5, 0.25}, {"right", "", &other, Right, 0.5, 0.25},
            {"left", "", &other, Left, 0.5, -0.25}, {"left", "tall", &unplaced, Left, 0.83, 0.15}})
    {
        SCOPED_TRACE((pos + " " + height).toStdString());
        const auto place = GetPlaceOnSlide({.pos = pos, .mirrored = true, .height = height}, character);
        EXPECT_EQ(place.Side, side);
        EXPECT_TRUE(place.IsFlipped);
        EXPECT_NEAR(place.Params.TopBoundaryPercent, top, 1e-6);
        EXPECT_NEAR(place.Params.HorizontalOffsetPercent, offset, 1e-6);
    }
}

TEST(ActorPlaceTest, KeepsTheOuterEdgeAtItsAnchorAndTheShapeOfThePicture)
{
    const auto rect = [](ActorPlace place) { return GetRect(place, 1920, {900, 1600}); };
    // The height is 0.83 * 1920 = 1593.6, the width 1593.6 * 900 / 1600 = 896.4, and x is -0.1 of
    // that width.
    const auto left = rect({ActorSide::Left, false, {0.83, 0, -0.1, 0}});
    EXPECT_EQ(left.Anchor, QPointF(0, 0));
    EXPECT_EQ(left.Pivot, QPointF(0, 0));
    EXPECT_NEAR(left.Size.height(), 1593.6, 0.01);
    EXPECT_NEAR(left.Size.width(), 896.4, 0.01);
    EXPECT_NEAR(left.Position.x(), -89.64, 0.01);
    EXPECT_EQ(rect({ActorSide::Left, true, {}}).Pivot, QPointF(1, 0));
    EXPECT_EQ(rect({ActorSide::Right, true, {}}).Pivot, QPointF(0, 0));
    EXPECT_EQ(rect({ActorSide::Center, true, {0.83, 0, 0.3, 0}}).Position.x(), 0);
    // Upward and downward offsets have different units: 0.1 is a share of the screen (192), -0.5 a
    // share of the picture (-796.8). Both stop at one whole, so -3 gives -1593.6 and 2 gives 1920.
    for (const auto& [offset, y] : {std::pair(0.1, 192.0), {-0.5, -796.8}, {-3.0, -1593.6}, {2.0, 1920.0}})
        EXPECT_NEAR(rect({ActorSide::Left, false, {0.83, 0, 0, offset}}).Position.y(), y, 0.01) << offset;
    // Equal bounds would leave no height at all; 0.01 is the least.
    EXPECT_NEAR(rect({ActorSide::Left, false, {0.5, 0.5, 0, 0}}).Size.height(), 0.01, 1e-9);
}

} // namespace
