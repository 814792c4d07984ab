/*
 * Checks reading at speed through the rewind panel in the whole game. One test watches every frame
 * while lines hurry by, the other follows a single long line through several taps on the slowest
 * button. Both open the panel with the same script and then jump to the slide they need.
 */
#include "characters/actors/ActorBuilder.h"
#include "story/widgets/lines/ReplicaWidget.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

namespace Code {

namespace {

const QString OpenPanel = ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"
                                   "tap topPanel\ntap menu\ntap Автолистание\nsee RewindPanel\n";

} // namespace

using HurriedReadingTest = GameTest;

TEST_F(HurriedReadingTest, OneLineStandsThereAtATimeAndNobodyFadesIn)
{
    // Keeps the frames of the preparation out of the count, where lines and people may still
    // appear at their usual pace.
    bool isHurried = false;
    std::set<QString> lines;
    qsizetype most = 0;
    std::set<double> opacities; // of the people
    // Subscribed first: it sees what the last frame has left.
    const auto watching = loop.Updating.Subscribe([&] {
        const auto* line = isHurried ? FindItem<ReplicaWidget>(*game->Running().Window().contentItem()) : nullptr;
        if (!line)
            return;
        const auto isLine = [](const auto* one) { return one->inherits("Code::ReplicaWidget"); };
        // Counts the lines under the same parent, the found one included, so a maximum of 1 means
        // that the old line was gone before the new one came.
        most = std::max(most, std::ranges::count_if(line->parentItem()->childItems(), isLine));
        lines.insert(FindItem<RevealedText>(*line)->Text());
        const auto* people = FindItem<ActorBuilder>(*game->Running().Window().contentItem());
        opacities.insert(people->property("_actor").value<RectNode*>()->opacity());
    });
    ASSERT_TRUE(Play(OpenPanel + "slide 101025\nwait 3\ntap X3\nwait 1\n"));
    isHurried = true;
    ASSERT_TRUE(Play("wait 8\n"));
    // Makes sure that reading really went on; a story standing still would pass the other checks.
    EXPECT_GT(lines.size(), 3);
    EXPECT_EQ(most, 1);
    // The set is sorted and holds each value once. A single frame with somebody half faded in
    // would add a value between 0 and 1.
    EXPECT_THAT(opacities, testing::ElementsAre(0, 1));
}

TEST_F(HurriedReadingTest, WhoHasReadALineDoesNotWaitForItAgain)
{
    // Null both when no line is there and when another one has taken its place.
    const auto find = [this]() -> const ReplicaWidget* {
        const auto* line = FindItem<ReplicaWidget>(*game->Running().Window().contentItem());
        return line && FindItem<RevealedText>(*line)->Text().startsWith("Чашка выскользнула") ? line : nullptr;
    };
    ASSERT_TRUE(Play(OpenPanel + "slide 101040"));
    Wait(WaitUntil([find] { return find(); }, {}));
    ASSERT_TRUE(Play("wait 1"));
    // The line must still be writing itself out, or the next check would say nothing about an
    // unread line.
    ASSERT_TRUE(find()->IsWriting());
    ASSERT_TRUE(Play("tap X1\nwait 2.5"));
    EXPECT_TRUE(find()) << "nobody has read it yet";
    // By now the line has been read, so a second after the last tap it must be gone, although
    // before it stood for 2.5 seconds.
    ASSERT_TRUE(Play("tap X1\nwait 1\ntap X1\nwait 1"));
    EXPECT_FALSE(find());
}

} // namespace Code
