#include "tests/save/SaveWorld.h"

using namespace Code;
using namespace testing;

namespace {

struct SaveFaultsTest : Test, SaveWorld
{
};

TEST_F(SaveFaultsTest, AStoryIsBegunInItsFirstSlot)
{
    auto& run = Play(phone);
    auto& all = run.Get<ISlotsService>();
    EXPECT_EQ(all.GetOpenSlotsCount(7), 0);
    Wait(all.LoadSlotsAsync(7, SlotsLoadingMode::Default));
    EXPECT_EQ(all.GetOpenSlotsCount(7), 1);
    EXPECT_EQ(all.GetSlotViewModels(7).at(1)->ViewState(), SlotViewState::Active);
}

} // namespace
