#include "story/widgets/lines/ReplicaWidget.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

namespace Code {

using HurriedReadingTest = GameTest;

TEST_F(HurriedReadingTest, OneLineStandsThereAtATime)
{
    bool isHurried = false;
    std::set<QString> lines;
    qsizetype most = 0;
    // Subscribed first: it sees what the last frame has left.
    const auto watching = loop.Updating.Subscribe([&] {
        const auto* line = isHurried ? FindItem<ReplicaWidget>(*game->Running().Window().contentItem()) : nullptr;
        if (!line)
            return;
        const auto isLine = [](const auto* one) { return one->inherits("Code::ReplicaWidget"); };
        most = std::max(most, std::ranges::count_if(line->parentItem()->childItems(), isLine));
        lines.insert(FindItem<RevealedText>(*line)->Text());
    });
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"
                              "tap topPanel\ntap menu\ntap Автолистание\nsee RewindPanel\nslide 101025\nwait 3\n"
                              "tap X3\nwait 1\n"));
    isHurried = true;
    ASSERT_TRUE(Play("wait 8\n"));
    EXPECT_GT(lines.size(), 3);
    EXPECT_EQ(most, 1);
}

} // namespace Code
