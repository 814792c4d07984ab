#pragma once

#include "features/fortune_wheel/IFortuneWheelView.h"
#include "ui/loading/SimpleLoadingScreen.h"

namespace Code {

class FortuneWheelNotices;
class FortuneWheelServerService;
class IOutfitContainerService;
enum class FortuneOutcome;

// Hands the player what the wheel gave, one after the other. The server has credited all of it already, except an
// outfit that is still to be chosen.
class FortuneRewardQueue
{
public:
    using Outfits = std::vector<Shared<CharacterOutfitModel>>;

    void Construct(FortuneWheelServerService& server, FortuneWheelNotices& notices,
        SimpleLoadingScreenContainer::Factory& loadingScreens, IOutfitContainerService* outfits);
    // To be called when a wheel has opened.
    void Begin(IFortuneWheelView& view);
    std::stop_token Life() const { return _life; }

    Task<> Give(std::vector<FortuneWheelSectorData> prizes);
    // Ends when one of them is the player's, when the server refuses, or when the player puts it off after a failure.
    Task<> LetChoose(Outfits outfits);
    // Whether the player has put the choice off. Then it isn't offered again before the next visit.
    bool IsChoicePutOff() const { return _isChoicePutOff; }

private:
    Task<std::vector<int>> FindUnwearable(std::vector<int> ids);
    Task<FortuneOutcome> Select(int outfitId);

    FortuneWheelServerService* _server = nullptr;
    FortuneWheelNotices* _notices = nullptr;
    SimpleLoadingScreenContainer::Factory* _loadingScreens = nullptr;
    IOutfitContainerService* _outfits = nullptr;
    Ref<IFortuneWheelView> _view;
    std::stop_token _life;
    bool _isChoicePutOff = false;
    bool _hasChoosingFailed = false; // then the player may put it off
};

} // namespace Code
