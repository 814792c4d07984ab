/*
 * Checks how speech containers adapt to their content: which of several layouts is chosen for a
 * text, and where the tail and the name plate go for each side of the speaker. The options are
 * built from QML with plain items in their slots, then called directly, and the results are read
 * from those items.
 */
#include "story/widgets/lines/ContainerOptions.h"
#include "tests/ui/ScreenFixture.h"

using namespace testing;

namespace Code {

struct ContainerOptionsTest : ScreenFixture
{
};

TEST_F(ContainerOptionsTest, TheFirstLayoutInWhichATextFitsIsUsed)
{
    auto& piece = Make(R"(Item {
        PopupContainerOption { objectName: "small"; _text: a
            RevealedText { id: a; look: Theme.type.body; width: 300; height: 50 } }
        PopupContainerOption { objectName: "large"; _text: b
            RevealedText { id: b; look: Theme.type.body; width: 300; height: 200 } }
        PopupContainerOption { objectName: "largest"; _text: c
            RevealedText { id: c; look: Theme.type.body; width: 300; height: 200 } }
    })");
    const auto options = piece.findChildren<PopupContainerOption*>();
    // The children come in the order in which the QML lists them, and Choose tries them in that
    // order.
    const std::vector<PopupContainerOption*> all(options.begin(), options.end());
    const auto chosen = [&](int words) {
        const auto* option = BaseContainerOption::Choose(all, QString("lantern ").repeated(words));
        return option ? option->objectName() : "none";
    };
    EXPECT_EQ(chosen(1), "small");
    // Six words are too many for a height of 50 but fit into 200. The next option is just as
    // large, so its later place alone keeps it from being chosen.
    EXPECT_EQ(chosen(6), "large");
    EXPECT_FALSE(all[0]->IsActive());
    EXPECT_EQ(chosen(500), "none");
    EXPECT_TRUE(all[1]->IsActive()) << "nothing fits: all stays as it was";
    // An option with this flag is taken even when the text doesn't fit, so 500 words now get a
    // container.
    all[2]->setProperty("_isMaxSize", true);
    EXPECT_EQ(chosen(500), "largest");
}

TEST_F(ContainerOptionsTest, TailAndPlateStandByTheSpeaker)
{
    auto& piece = Make(R"(Item {
        ReplicaContainerOption { id: box; _triangle: tail; _triangleLeftPos: Qt.point(-200, 5); _triangleRightPos: Qt.point(200, 5)
            RectNode { id: tail; objectName: "tail" } }
        CharContainerOption { _plate: plate; _plateLeftPos: Qt.point(-90, 0); _plateRightPos: Qt.point(90, 0)
            RectNode { id: plate; objectName: "plate" } }
    })");
    const auto& tail = *piece.findChild<RectNode*>("tail");
    const auto& plate = *piece.findChild<RectNode*>("plate");
    // The rows depend on their order. For a speaker on the left the tail takes the right position,
    // mirrored; in the centre it is hidden and keeps the 200 and -1 of the row before. The plate
    // stands on the speaker's own side, or at 0 for the centre.
    const struct
    {
        ActorSide side;
        bool isPointing;
        double tailX, mirrored, plateX;
    } cases[] = {
        {ActorSide::Left, true, 200, -1, -90},
        {ActorSide::Center, false, 200, -1, 0},
        {ActorSide::Right, true, -200, 1, 90},
    };
    for (const auto& [side, isPointing, tailX, mirrored, plateX] : cases) {
        piece.findChild<ReplicaContainerOption*>()->SetTrianglePosition(side);
        piece.findChild<CharContainerOption*>()->SetPlatePosition(side);
        EXPECT_EQ(tail.isVisible(), isPointing);
        EXPECT_EQ(tail.AnchoredPosition().x(), tailX);
        EXPECT_EQ(tail.LocalScale().x(), mirrored);
        EXPECT_EQ(plate.AnchoredPosition().x(), plateX);
    }
}

} // namespace Code
