#include "economy/promotions/PromotionService.h"
#include "tests/support/GameTest.h"

namespace Code {

using GreetingOffersTest = GameTest;

TEST_F(GreetingOffersTest, NobodyIsOfferedWhatTheyCouldNeverBuy)
{
    const std::pair<int, size_t> offersOfStories[] = {{1, 1}, {4, 0}, {12345, 0}}; // of the second one chapter is out
    ASSERT_TRUE(Play(ComeIn));
    for (const auto& [story, offers] : offersOfStories) {
        ASSERT_TRUE(Play(QString("server offer 3 90000 %1\nrestart\n").arg(story) + InMenu + "wait 3\n"));
        EXPECT_EQ(Get<PromotionService>().GetActivePromotions().size(), offers) << story;
    }
}

} // namespace Code
