/*
 * Sets anchors, pivot, position, scale and angle of a RectNode and compares the rectangle it
 * covers on its parent, in the parent's coordinates with y downwards.
 */
#include "platform/RectNode.h"

#include <gtest/gtest.h>

namespace Code {

// A screen of 1000 × 500 with a figure of 200 × 100 on it.
struct RectNodeTest : testing::Test
{
    RectNodeTest()
    {
        screen.setSize({1000, 500});
        node.setSize({200, 100});
    }
    QRectF Seen() const { return node.mapRectToItem(&screen, node.boundingRect()); }

    QQuickItem screen;
    RectNode node{&screen};
};

TEST_F(RectNodeTest, PlacesThePivotFromItsAnchorWithYUpwards)
{
    // In the second case the anchor is the bottom left corner: 40 upwards from 500 puts the lower
    // edge at 460 and the upper one at 360.
    struct
    {
        QPointF anchor, pivot, position;
        QVector2D scale;
        double angle;
        QRectF seen;
    } const cases[] = {
        {{0.5, 0.5}, {0.5, 0.5}, {0, 0}, {1, 1}, 0, {400, 200, 200, 100}},
        {{0, 0}, {0, 0}, {30, 40}, {1, 1}, 0, {30, 360, 200, 100}},
        {{1, 1}, {1, 0}, {-10, -120}, {1, 1}, 0, {790, 20, 200, 100}},
        {{0, 0}, {1, 0}, {0, 0}, {-1, 1}, 0, {0, 400, 200, 100}}, // mirrored, its outer edge stays on the anchor
        {{0.5, 0}, {0.5, 0}, {0, 0}, {2, 2}, 0, {300, 300, 400, 200}},
        {{0.5, 0.5}, {0, 0}, {0, 0}, {1, 1}, 90, {400, 50, 100, 200}}, // counter-clockwise
    };
    for (const auto& [anchor, pivot, position, scale, angle, seen] : cases) {
        node.SetAnchor(anchor);
        node.SetPivot(pivot);
        node.SetAnchoredPosition(position);
        node.SetLocalScale(scale);
        node.SetAngle(angle);
        EXPECT_EQ(Seen(), seen);
    }
}

TEST_F(RectNodeTest, FollowsItsParentsSize)
{
    node.SetAnchor({1, 0.5});
    screen.setSize({1200, 700});
    // The anchor is now at (1200, 350), and the node lies around it.
    EXPECT_EQ(Seen(), QRectF(1100, 300, 200, 100));
    // With two different anchors the node spans the room between them and its own size no longer
    // counts: the lower edge is a tenth of 700 above the bottom, at 630.
    node.SetAnchorMin({0, 0.1});
    node.SetAnchorMax({1, 1});
    EXPECT_EQ(Seen(), QRectF(0, 0, 1200, 630));
}

} // namespace Code
