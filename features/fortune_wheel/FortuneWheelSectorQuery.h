#pragma once

#include "features/fortune_wheel/FortuneWheelPrizes.h"
#include "features/fortune_wheel/FortuneWheelRecords.h"

#include <functional>

namespace Code {

// Places what the turns brought on the disc: outfits to choose from first, else in the server's order. `findOutfit`
// gives the model of an id, if there is one.
std::vector<FortuneWheelSectorData> BuildQueryResult(const std::vector<FortuneWheelSpinResponseDto>& turns,
    const std::function<Shared<CharacterOutfitModel>(int)>& findOutfit);

} // namespace Code
