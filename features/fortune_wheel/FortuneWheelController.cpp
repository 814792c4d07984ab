#include "features/fortune_wheel/FortuneWheelController.h"

#include "characters/IOutfitContainerService.h"
#include "economy/ICurrencyDisplayService.h"
#include "economy/ICurrencyService.h"
#include "economy/promotions/IPromotionTriggerService.h"
#include "features/fortune_wheel/FortunePersistentDataStorage.h"
#include "features/fortune_wheel/FortuneWheelNotices.h"
#include "features/fortune_wheel/FortuneWheelReader.h"
#include "features/fortune_wheel/FortuneWheelSectorQuery.h"
#include "features/fortune_wheel/FortuneWheelServerService.h"
#include "server/AnalyticsEvent.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

namespace {

using enum FortuneSectorRewardType;

constexpr Seconds PauseBetweenReadings = 3s;

// Waits for a part of a spin. The wheel goes on even if that fails.
Task<> Endured(Task<> part)
{
    Forget(part);
    return Settled(part);
}

bool IsFreeSpin(const FortuneWheelCheckResponseDto& check)
{
    return (check.available_one && check.price_one < 1) || check.spins_today == 0;
}

int PriceOf(const FortuneWheelCheckResponseDto& check, FortuneWheelSpinType type)
{
    if (type == FortuneWheelSpinType::Five)
        return check.price_five;
    return IsFreeSpin(check) ? 0 : check.price_one;
}

bool HasTurned(const FortuneWheelCheckResponseDto& before, const FortuneWheelCheckResponseDto& now)
{
    return now.spins_today != before.spins_today || now.rage_value != before.rage_value;
}

bool BringsOutfits(const std::vector<FortuneWheelSectorData>& prizes)
{
    return std::ranges::any_of(
        prizes, [](const auto& prize) { return prize.RewardType == Outfit || prize.RewardType == Selection; });
}

// The mark on the rage bar that these spins have reached; null when there is none.
const FortuneRageMark* FindReached(int before, int spins)
{
    const auto mark = std::ranges::find_if(
        FortuneRageMarks, [=](const auto& one) { return before < one.Spins && before + spins >= one.Spins; });
    return mark == FortuneRageMarks.end() ? nullptr : &*mark;
}

// Tells everything that shows outfits of those that were won, once they are the player's. This goes on even if the
// wheel closes.
Task<> Announce(IOutfitContainerService& outfits, std::vector<int> won)
{
    if (co_await outfits.RefreshData())
        std::erase_if(won, [&](int id) { return !outfits.IsPurchased(id); });
    if (!won.empty())
        outfits.ReceiveOutfits(std::move(won));
}

} // namespace

// While this object lives the wheel is busy, and nothing else begins on it.
class FortuneWheelController::Busy
{
public:
    explicit Busy(bool& sign) : _sign(sign) { _sign = true; }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;
    ~Busy() { _sign = false; }

private:
    bool& _sign;
};

void FortuneWheelController::Construct(FortuneWheelServerService& server, FortuneWheelReader& reader,
    FortuneRewardQueue& rewards, FortuneWheelNotices& notices, FortunePersistentDataStorage& storage,
    ICurrencyService& currency, ICurrencyDisplayService& counters, INetworkService& network,
    INetworkWarningManager& warnings, IMainMenuScreensManager& screens, IOutfitContainerService* outfits,
    IPromotionTriggerService* promotions)
{
    _server = &server;
    _reader = &reader;
    _rewards = &rewards;
    _notices = &notices;
    _storage = &storage;
    _currency = &currency;
    _counters = &counters;
    _network = &network;
    _warnings = &warnings;
    _screens = &screens;
    _outfits = outfits;
    _promotions = promotions;
}

void FortuneWheelController::Begin(IFortuneWheelView& view, FortuneWheelCheckResponseDto check)
{
    _view = &view;
    _life = view.Life();
    _rewards->Begin(view);
    _controls = {};
    _reading = Finished(std::optional(std::move(check)));

    _subscriptions.EndAll();
    _subscriptions += view.SpinClicked.Subscribe([this](FortuneWheelSpinType type) {
        if (!_isBusy)
            Forget(Start(type));
    });
    _subscriptions += view.ExitClicked.Subscribe([this] {
        AnalyticsEvent::FortunaFinished();
        _view->Close();
    });
    _subscriptions += view.AddMoreClicked.Subscribe([this] { OpenStore(); });
    _subscriptions += view.OnCloseEvent.Subscribe([this] { _subscriptions.EndAll(); });
    _subscriptions += _counters->hardCurrencyProperty().Watch([this](int) {
        if (!_isBusy)
            ShowDonuts(_currency->hardCurrencyProperty());
    });
    const auto tellOfNetwork = [this] { _warnings->ToggleState(!_network->IsOnlineMode()); };
    _subscriptions += _network->OnlineModeChanged.Subscribe(tellOfNetwork);
    tellOfNetwork();

    AnalyticsEvent::FortunaOpen();
    _isOutdated = true;
    Forget(CatchUp());
}

// While it asks, the wheel takes taps, and without an answer it stays as it is: each spin asks anew.
Task<> FortuneWheelController::Refresh()
{
    _isOutdated = true;
    _reading.reset();
    if (_isBusy)
        co_return;
    _reading = _reader->ReadAll();
    while (_reading && !_reading->IsDone()) // a newer one may have taken its place
        co_await Settled(Task(*_reading));
    if (!_isBusy && _reading && _reading->Result())
        co_await CatchUp();
}

Task<> FortuneWheelController::CatchUp()
{
    const Busy busy(_isBusy);
    while (_isOutdated)
        co_await MakeReady();
}

Task<> FortuneWheelController::Start(FortuneWheelSpinType type)
{
    const Busy busy(_isBusy);
    const auto ready = _controls;
    ShowBusy(type);
    const auto now = co_await _server->CheckFortuneWheelAsync();
    if (!now) {
        co_await _notices->TellOfNoConnection();
        co_return Show(ready);
    }
    if (co_await IsAsShown(type, *now)) {
        _check = *now; // another device may have turned it since it was ready
        co_await Spin(type);
    } else {
        _isOutdated = true;
    }
    while (_isOutdated)
        co_await MakeReady();
}

// Whether the spin costs no more than its button says. The free spin may have been made on another device, or spins
// have become dearer. If an earlier spin that seemed to have failed has counted since, the player is told of that
// first.
Task<bool> FortuneWheelController::IsAsShown(FortuneWheelSpinType type, Check now)
{
    if (_storage->HasRememberedSpinCounted(now))
        co_return false;
    const int shown = PriceOf(_check, type);
    const bool isDearer = PriceOf(now, type) > shown;
    if (isDearer && shown > 0) // when the free spin has gone, the player sees the button change
        co_await _notices->TellOfNewPrice();
    co_return !isDearer;
}

// One spin, from the tap until the wheel is ready again. Whatever goes wrong on the way, it gets there.
Task<> FortuneWheelController::Spin(FortuneWheelSpinType type)
{
    const auto before = _check;
    _reading.reset(); // begun when the player came back, it doesn't know of this spin
    const auto answer = co_await Ask(type);
    if (answer.Outcome == FortuneOutcome::Done) {
        const auto prizes = BuildQueryResult(
            answer.Turns, [this](int id) { return _outfits ? _outfits->GetOutfitModelById(id) : nullptr; });
        _reading = _reader->ReadAll(); // nobody waits for it before the rewards are taken
        co_await Endured(Turn(type, answer, prizes));
        co_await Endured(Give(type, prizes));
    }
    if (answer.Outcome != FortuneOutcome::Refused)
        Show({.Exit = true});
    co_await MakeReady();
    const bool isRefused = answer.Outcome == FortuneOutcome::Refused;
    if (isRefused || (answer.Outcome == FortuneOutcome::Unclear && !HasTurned(before, _check)))
        co_await ExplainFailure(type, isRefused);
}

// Sends the spin, even if there are too few donuts: what the server offers the player then may depend on this request.
Task<FortuneSpinAnswer> FortuneWheelController::Ask(FortuneWheelSpinType type)
{
    _storage->RememberSpin(_check);
    const auto answer = co_await _server->SpinFortuneWheelAsync(type);
    if (answer.Outcome == FortuneOutcome::Refused)
        _storage->ForgetSpin();
    co_return answer;
}

Task<> FortuneWheelController::Turn(FortuneWheelSpinType type, FortuneSpinAnswer answer, Prizes prizes)
{
    const bool isFive = type == FortuneWheelSpinType::Five;
    const int left = _currency->hardCurrencyProperty() - (isFive ? _check.price_five : _check.price_one);
    const int spins = GetSpinCount(type);
    Show({.AddMore = _controls.AddMore});
    co_await Delay(250ms);
    ShowDonuts(left);
    if (IsBarOn()) {
        _view->ShowRageBar(_check.rage_value + spins);
        const auto* mark = FindReached(_check.rage_value, spins);
        if (mark == &FortuneRageMarks.back() && BringsOutfits(prizes))
            co_await _view->AnnounceMark(*mark);
    }
    co_await Delay(200ms);
    co_await _view->Turn(prizes, isFive ? 0.7s : 6s);
    if (const auto& balance = answer.Turns.back().updatedBalance)
        ShowDonuts(balance->amountDonut);
}

Task<> FortuneWheelController::Give(FortuneWheelSpinType type, Prizes prizes)
{
    std::vector<int> won;
    for (const auto& prize : prizes)
        if (prize.RewardType == Outfit && !prize.Models.empty())
            won.push_back(prize.Models.front()->Id);
    if (!won.empty())
        Forget(Announce(*_outfits, won));

    co_await _rewards->Give(prizes);
    if (prizes.front().RewardType == Selection) // choices come first; what was read meanwhile doesn't know of them
        _reading.reset();
    if (IsBarOn() && !BringsOutfits(prizes))
        co_await GiveForMark(GetSpinCount(type));
    _storage->ForgetSpin();
}

// Gives the prize of the mark that these spins have reached. The server knows best how many there were before: the
// player may have another device.
Task<> FortuneWheelController::GiveForMark(int spins)
{
    Show({.Exit = true});
    const auto now = co_await Read();
    const auto* mark = FindReached((now.rage_value - spins + FortuneRageMax) % FortuneRageMax, spins);
    if (!mark || mark == &FortuneRageMarks.back())
        co_return;
    co_await _view->AnnounceMark(*mark);
    co_await _rewards->Give(
        {{.RewardType = Donut, .RewardAmount = mark->Donuts}, {.RewardType = Star, .RewardAmount = mark->Stars}});
}

Task<> FortuneWheelController::MakeReady()
{
    _view->HideReward();
    _view->ResetWheel();
    co_await TakeOver();
    co_await OfferOpenChoice();
    co_await TellOfUnshownSpin();

    const bool isFree = IsFreeSpin(_check), wasThere = _controls.SpinOnce && _controls.IsFree && _controls.Busy == 0;
    FortuneWheelControls ready{
        .SpinOnce = true,
        .Spin5Times = !isFree,
        .IsFree = isFree,
        .PriceOne = _check.price_one,
        .PriceFive = _check.price_five,
        .IsLocked =
            isFree && !wasThere, // a button with a price waits by itself until the player has had time to read it
        .Exit = true,
        .AddMore = !isFree,
        .Info = true,
    };
    Show(ready);
    if (ready.IsLocked) {
        co_await DelayRealtime(500ms);
        ready.IsLocked = false;
        Show(ready);
    }
    ShowDonuts(_currency->hardCurrencyProperty());
}

// Shows what was read, and reckons with it from now on.
Task<> FortuneWheelController::TakeOver()
{
    _isOutdated = false;
    _check = co_await Read();
    _reading.reset();
    _box = _outfits ? _outfits->GetAllRemainingOutfitsFromBox() : FortuneRewardQueue::Outfits();
    ShowDonuts(_currency->hardCurrencyProperty());
    _view->ShowBox(_box, _outfits && _outfits->IsBoxWon());
    _view->ShowRageBar(IsBarOn() ? std::optional(_check.rage_value) : std::nullopt);
}

// Reads all that the wheel needs, again and again until that has succeeded. Meanwhile the player can leave.
Task<FortuneWheelCheckResponseDto> FortuneWheelController::Read()
{
    if (_reading && _reading->IsDone() && !_reading->Result()) // it failed before anybody waited for it
        _reading.reset();
    for (bool isTold = false;;) {
        if (!_reading)
            _reading = _reader->ReadAll();
        const auto check = co_await *_reading;
        if (!_reading) // something was bought since
            continue;
        if (check)
            co_return *check;
        _reading.reset();
        Show({.Exit = true});
        if (!std::exchange(isTold, true))
            Forget(_notices->TellOfFailure());
        co_await DelayRealtime(PauseBetweenReadings);
    }
}

Task<> FortuneWheelController::TellOfUnshownSpin()
{
    if (!_storage->HasRememberedSpinCounted(_check)) // a slow server may still count it before the next visit
        co_return;
    co_await _notices->TellOfUnshownPrizes();
    _storage->ForgetSpin();
}

// Lets the player choose an outfit that was won earlier, if the choice was cut off.
Task<> FortuneWheelController::OfferOpenChoice()
{
    while (_outfits && _check.must_select && _check.images && !_rewards->IsChoicePutOff()) {
        FortuneRewardQueue::Outfits offered;
        for (const int id : *_check.images)
            if (auto outfit = _outfits->GetOutfitModelById(id); outfit && !_outfits->IsPurchased(id))
                offered.push_back(std::move(outfit));
        if (offered.empty())
            co_return;
        if (_storage->HasRememberedSpinBroughtOnlyChoice(_check)) // who has chosen knows that it counted
            _storage->ForgetSpin();
        co_await _rewards->LetChoose(std::move(offered));
        // Otherwise the player would be told that all its prizes are theirs, and couldn't turn the wheel.
        if (_rewards->IsChoicePutOff())
            _storage->ForgetSpin();
        _view->HideReward();
        co_await TakeOver();
    }
}

Task<> FortuneWheelController::ExplainFailure(FortuneWheelSpinType type, bool isRefused)
{
    if (IsAvailable(type))
        co_return co_await (isRefused ? _notices->TellOfRefusal() : _notices->TellOfFailure());
    if (!_promotions)
        co_return OpenStore();
    co_await _promotions->OnInsufficientCurrencyAsync([this, life = _life] {
        if (!life.stop_requested())
            OpenStore();
    });
}

void FortuneWheelController::OpenStore()
{
    if (_screens->OpenStoreScreen(StoreButtonType::Donuts, "FortuneWheel"))
        _view->Close();
    else
        Forget(_notices->TellOfTooFewDonuts());
}

bool FortuneWheelController::IsAvailable(FortuneWheelSpinType type) const
{
    return type == FortuneWheelSpinType::Five ? _check.available_five : _check.available_one;
}

// Like the menu's counter without the day's gift, as long as the player hasn't taken that.
void FortuneWheelController::ShowDonuts(int balance)
{
    const int untaken = _currency->hardCurrencyProperty() - _counters->hardCurrencyProperty();
    _view->ShowDonuts(std::max(0, balance - untaken));
}

void FortuneWheelController::ShowBusy(FortuneWheelSpinType type)
{
    auto waiting = _controls;
    waiting.Busy = GetSpinCount(type);
    waiting.Info = false; // it would still be open when the wheel turns
    Show(waiting);
}

void FortuneWheelController::Show(const FortuneWheelControls& controls)
{
    _controls = controls;
    _view->ShowControls(controls);
}

} // namespace Code
