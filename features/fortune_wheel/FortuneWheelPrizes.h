#pragma once

#include "story/model/CharacterOutfitModel.h"
#include "story/model/Models.h"

#include <array>
#include <optional>
#include <vector>

namespace Code {

enum class FortuneSectorRewardType
{
    Mixed = 0, // nothing that this game knows
    Donut = 1,
    Coffee = 2,
    Star = 3,
    Outfit = 4,
    Selection = 5 // one of several outfits
};

struct FortuneWheelSector
{
    FortuneSectorRewardType RewardType{};
    int Count = 0;
};

// The disc, clockwise from the sector that stands under the pointer at rest. The server gives the same amounts.
inline constexpr std::array<FortuneWheelSector, 8> FortuneWheelSectors = {{
    {FortuneSectorRewardType::Outfit, 1},
    {FortuneSectorRewardType::Donut, 5},
    {FortuneSectorRewardType::Coffee, 1},
    {FortuneSectorRewardType::Star, 3},
    {FortuneSectorRewardType::Donut, 20},
    {FortuneSectorRewardType::Star, 10},
    {FortuneSectorRewardType::Coffee, 2},
    {FortuneSectorRewardType::Donut, 10},
}};

// A mark on the rage bar, which shows the way to an outfit that comes for sure. Who has made so many spins gets this
// besides.
struct FortuneRageMark
{
    int Spins = 0;
    int Donuts = 0;
    int Stars = 0;
};
inline constexpr std::array<FortuneRageMark, 3> FortuneRageMarks = {{{25, 40, 10}, {60, 100, 30}, {100, 0, 0}}};
inline constexpr int FortuneRageMax = FortuneRageMarks.back().Spins;

// A prize and its place on the disc.
struct FortuneWheelSectorData
{
    FortuneSectorRewardType RewardType{};
    std::optional<int> Sector{}; // of FortuneWheelSectors; none for what it doesn't show
    std::vector<Shared<CharacterOutfitModel>> Models{};
    int RewardAmount = 0;
};

// A reward as the player gets it: an amount, an outfit, or outfits of which they take one.
struct RewardItem
{
    FortuneSectorRewardType RewardType{};
    int Count = 0;
    std::vector<Shared<CharacterOutfitModel>> OutfitModels{};
    // Closing takes this and all that follow. What has to be chosen can't be closed, unless choosing has just failed.
    bool CanClose = true;
};

// What the player did with a reward.
struct RewardAnswer
{
    int OutfitId = 0; // of the outfit that was on show
    bool IsClosed = false;
};

} // namespace Code
