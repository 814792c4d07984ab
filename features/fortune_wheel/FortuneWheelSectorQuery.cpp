/*
 * Turns the server's answers to a spin into prizes that have a place on the disc. Each turn goes
 * through Place, which goes by sectorType and passes the content on to PlaceCurrency or
 * PlaceOutfits; both look up the sector with GetSector. What fits none of the cases becomes an
 * empty Mixed prize without a sector, so the result has as many entries as there were turns.
 */
#include "features/fortune_wheel/FortuneWheelSectorQuery.h"

#include <algorithm>

namespace Code {

namespace {

using enum FortuneSectorRewardType;
using FindOutfit = std::function<Shared<CharacterOutfitModel>(int)>;

std::optional<int> FindSector(const auto& isSo)
{
    const auto found = std::ranges::find_if(FortuneWheelSectors, isSo);
    if (found == FortuneWheelSectors.end())
        return {};
    return int(found - FortuneWheelSectors.begin());
}

// Finds the sector of a prize. If the disc doesn't show that amount, it is another sector of the same kind.
std::optional<int> GetSector(FortuneSectorRewardType type, int amount)
{
    const auto exact =
        FindSector([&](const auto& sector) { return sector.RewardType == type && sector.Count == amount; });
    // 20 donuts are found exactly at index 4. 7 donuts are on no sector, so the wheel points at
    // the first donut sector, index 1, while RewardAmount stays 7.
    return exact ? exact : FindSector([&](const auto& sector) { return sector.RewardType == type; });
}

FortuneWheelSectorData PlaceCurrency(const AccountSectors& won)
{
    const auto place = [](FortuneSectorRewardType type, int amount) {
        return FortuneWheelSectorData{.RewardType = type, .Sector = GetSector(type, amount), .RewardAmount = amount};
    };
    // The first amount above zero decides, in the order coffee, donuts, stars. With all three at
    // zero the prize is Mixed.
    if (won.amountCoffee > 0)
        return place(Coffee, won.amountCoffee);
    if (won.amountDonut > 0)
        return place(Donut, won.amountDonut);
    if (won.amountStar > 0)
        return place(Star, won.amountStar);
    return {};
}

FortuneWheelSectorData PlaceOutfits(FortuneSectorRewardType type, const std::vector<int>& ids, const FindOutfit& find)
{
    // The disc has no sector of the type Selection, so both kinds are looked up as Outfit and land
    // on index 0.
    FortuneWheelSectorData placed{.RewardType = type, .Sector = GetSector(Outfit, 1), .RewardAmount = 1};
    // Ids without a model are left out, so Models can be shorter than the list of ids, or empty,
    // while the type stays.
    for (const int id : ids)
        if (auto model = find(id))
            placed.Models.push_back(std::move(model));
    return placed;
}

FortuneWheelSectorData Place(const Prize& prize, const FindOutfit& find)
{
    if (prize.sectorType == 1 && prize.accountSectors)
        return PlaceCurrency(*prize.accountSectors);
    if (prize.sectorType == 2 && prize.itemSectors)
        return PlaceOutfits(Outfit, {prize.itemSectors->itemID}, find);
    if (prize.sectorType == 3 && prize.Images && !prize.Images->empty())
        return PlaceOutfits(Selection, *prize.Images, find);
    return {};
}

} // namespace

std::vector<FortuneWheelSectorData> BuildQueryResult(
    const std::vector<FortuneWheelSpinResponseDto>& turns, const FindOutfit& findOutfit)
{
    std::vector<FortuneWheelSectorData> placed, others;
    for (const auto& turn : turns) {
        auto prize = Place(turn.prize, findOutfit);
        (prize.RewardType == Selection ? placed : others).push_back(std::move(prize));
    }
    std::ranges::move(others, std::back_inserter(placed));
    return placed;
}

} // namespace Code
