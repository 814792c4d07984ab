#pragma once

#include "features/fortune_wheel/FortuneWheelRecords.h"
#include "platform/Task.h"

namespace Code {

class FortuneWheelServerService;
class IAccountService;
class IOutfitContainerService;

// Reads anew all that the wheel reckons with.
class FortuneWheelReader
{
public:
    void Construct(FortuneWheelServerService& server, IAccountService& account, IOutfitContainerService* outfits);

    // The box and what the player owns of it. What isn't answered stays as it was.
    Task<> RefreshOutfits() const;
    // False as long as the server has never told of them: then the box would only seem to be empty.
    bool AreOutfitsKnown() const;
    // Outfits, balances and the wheel. None when one of them didn't come within seconds.
    Task<std::optional<FortuneWheelCheckResponseDto>> ReadAll() const;

private:
    FortuneWheelServerService* _server = nullptr;
    IAccountService* _account = nullptr;
    IOutfitContainerService* _outfits = nullptr;
};

} // namespace Code
