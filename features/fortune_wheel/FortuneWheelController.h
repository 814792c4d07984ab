#pragma once

#include "features/fortune_wheel/FortuneRewardQueue.h"

namespace Code {

class FortunePersistentDataStorage;
class FortuneWheelReader;
class ICurrencyDisplayService;
class ICurrencyService;
class IMainMenuScreensManager;
class INetworkService;
class INetworkWarningManager;
class IPromotionTriggerService;
struct FortuneSpinAnswer;

// The rules of the open wheel: one spin from the tap until the wheel is ready again, and the ways out.
class FortuneWheelController
{
public:
    void Construct(FortuneWheelServerService& server, FortuneWheelReader& reader, FortuneRewardQueue& rewards,
        FortuneWheelNotices& notices, FortunePersistentDataStorage& storage, ICurrencyService& currency,
        ICurrencyDisplayService& counters, INetworkService& network, INetworkWarningManager& warnings,
        IMainMenuScreensManager& screens, IOutfitContainerService* outfits, IPromotionTriggerService* promotions);

    // Begins with what the server has just said, and settles first what an earlier visit has left.
    void Begin(IFortuneWheelView& view, FortuneWheelCheckResponseDto check);
    // To be called when something was bought, or the player is back. A wheel that turns takes it into account when it
    // is ready again.
    Task<> Refresh();
    // Everything here ends with the open wheel.
    std::stop_token Life() const { return _life; }

private:
    using Check = FortuneWheelCheckResponseDto;
    using Prizes = std::vector<FortuneWheelSectorData>;
    class Busy;

    Task<> CatchUp();
    Task<> Start(FortuneWheelSpinType type);
    Task<bool> IsAsShown(FortuneWheelSpinType type, Check now);
    Task<> Spin(FortuneWheelSpinType type);
    Task<FortuneSpinAnswer> Ask(FortuneWheelSpinType type);
    Task<> Turn(FortuneWheelSpinType type, FortuneSpinAnswer answer, Prizes prizes);
    Task<> Give(FortuneWheelSpinType type, Prizes prizes);
    Task<> MakeReady();

    Task<> GiveForMark(int spins);
    Task<> ExplainFailure(FortuneWheelSpinType type, bool isRefused);
    Task<> TellOfUnshownSpin();
    Task<> OfferOpenChoice();
    void OpenStore();

    Task<Check> Read();
    Task<> TakeOver();
    bool IsBarOn() const { return _check.available_rage && !_box.empty(); }
    bool IsAvailable(FortuneWheelSpinType type) const;
    void ShowDonuts(int balance);
    void ShowBusy(FortuneWheelSpinType type);
    void Show(const FortuneWheelControls& controls);

    FortuneWheelServerService* _server = nullptr;
    FortuneWheelReader* _reader = nullptr;
    FortuneRewardQueue* _rewards = nullptr;
    FortuneWheelNotices* _notices = nullptr;
    FortunePersistentDataStorage* _storage = nullptr;
    ICurrencyService* _currency = nullptr;
    ICurrencyDisplayService* _counters = nullptr;
    INetworkService* _network = nullptr;
    INetworkWarningManager* _warnings = nullptr;
    IMainMenuScreensManager* _screens = nullptr;
    IOutfitContainerService* _outfits = nullptr;
    IPromotionTriggerService* _promotions = nullptr;

    Ref<IFortuneWheelView> _view;
    std::stop_token _life;
    Subscriptions _subscriptions;
    bool _isBusy = false;
    bool _isOutdated = false; // something was bought since all was read
    FortuneWheelControls _controls;
    // As it was when the wheel was last ready; the next spin reckons with it.
    Check _check;
    FortuneRewardQueue::Outfits _box;
    // What is being read for the next time.
    std::optional<Task<std::optional<Check>>> _reading;
};

} // namespace Code
