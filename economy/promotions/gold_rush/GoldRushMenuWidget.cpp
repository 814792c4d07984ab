/*
 * Drives the menu's gold rush popup and the offer that creates it. The widget turns changes of
 * countdown, subscription and locale into QML signals, and closes itself once neither rush is
 * running. The offer boils both countdowns down to the one number of seconds that counts for this
 * player. Both only read the service; neither asks the server itself.
 */
#include "economy/promotions/gold_rush/GoldRushMenuWidget.h"

#include "core/ILocalizationManager.h"
#include "economy/ISubscriptionsService.h"
#include "economy/promotions/gold_rush/GoldRushService.h"
#include "platform/Files.h"
#include "platform/Images.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

void GoldRushMenuWidget::Construct(IMainMenuScreensManager& mainMenuScreensManager,
    ILocalizationManager& localizationManager, ISubscriptionsService& subscriptionsService,
    GoldRushService& goldRushService)
{
    _mainMenuScreensManager = &mainMenuScreensManager;
    _localizationManager = &localizationManager;
    _subscriptionsService = &subscriptionsService;
    _goldRushService = &goldRushService;
}

void GoldRushMenuWidget::Awake()
{
    // Used twice: for later changes of locale, and at the end of Awake for the locale that is
    // already set.
    const auto show = [this](const QString& locale) { Forget(SetTitleSprite(locale)); };
    _changes += _localizationManager->OnLocaleChanged.Subscribe(show);
    for (const auto* state :
        {&_subscriptionsService->SubscriptionStatus(), &_subscriptionsService->SubscriptionAvailable()})
        _changes += state->Watch([this](bool) { emit subscriptionChanged(); });
    // Runs at each change of a countdown as well as of the status. The checks look at whether a
    // rush is running, so the widget closes when the time is up, even before the server has
    // confirmed the end.
    const auto follow = [this] {
        emit rushChanged();
        if (!IsForAll() && !IsForSubscribers())
            Close();
    };
    for (const auto* seconds : {&_goldRushService->RemainSeconds(), &_goldRushService->RemainSecondsPremium()})
        _changes += seconds->Watch([=](double) { follow(); });
    _changes += _goldRushService->OnStatusChanged.Subscribe(follow);
    show(_localizationManager->CurrentLocaleCode());
}

// The locale comes by value because the coroutine may outlive the caller's string.
Task<> GoldRushMenuWidget::SetTitleSprite(QString locale)
{
    const QStringList drawn = {"ru", "en", "es", "tr"};
    // Locales without a picture of their own get the English one: "tr" gives gold_rush_tr.webp,
    // "de" gives gold_rush_en.webp.
    const auto path = ":/Game/gold_rush_" + (drawn.contains(locale) ? locale : "en") + ".webp";
    // Restart gives this drawing a fresh token, so that a later change of locale can take its
    // place.
    _title = co_await DecodeImageAsync(ReadFile(path), _drawing.Restart());
    emit titleChanged();
}

bool GoldRushMenuWidget::CanSubscribe() const
{
    return _mainMenuScreensManager->CanOpen(ScreenName::Store) && _subscriptionsService->IsOnSale();
}

bool GoldRushMenuWidget::IsForAll() const
{
    return _goldRushService->IsBaseGoldRushRunning();
}
bool GoldRushMenuWidget::IsForSubscribers() const
{
    return _goldRushService->IsPremiumGoldRushRunning();
}
// With 7200 seconds for subscribers and 3600 for everybody this is true; with equal times it is
// false.
bool GoldRushMenuWidget::IsLongerForSubscribers() const
{
    return IsForSubscribers() && _goldRushService->RemainSecondsPremium() > _goldRushService->RemainSeconds();
}

void GoldRushMenuWidget::OnClickBuyButton()
{
    _mainMenuScreensManager->OpenStoreScreen(StoreButtonType::Subscriptions, "GoldRushWidget");
    Close();
}

void GoldRushOffer::Construct(
    GoldRushMenuWidget::Factory& factory, GoldRushService& goldRushService, ISubscriptionsService& subscriptionsService)
{
    _factory = &factory;
    _goldRushService = &goldRushService;
    _subscriptionsService = &subscriptionsService;
}

// Subscribers have the longer of both rushes; the others have that for everybody, as long as there is one.
void GoldRushOffer::Initialize()
{
    // The argument is ignored and both times are read afresh, so one handler serves two countdowns
    // and the subscription status.
    const auto refresh = [this](auto) {
        const double forAll = _goldRushService->RemainSeconds(),
                     forSubscribers = _goldRushService->RemainSecondsPremium();
        // With 3600 seconds for all and 7200 for subscribers, a subscriber sees 7200 and anybody
        // else 3600. Once the first is down to 0, both see 7200.
        const bool isPremium = forAll <= 0 || _subscriptionsService->IsSubscriptionActive();
        _remainSeconds = isPremium ? std::max(forAll, forSubscribers) : forAll;
    };
    _subscriptions += _goldRushService->RemainSeconds().Watch(refresh);
    _subscriptions += _goldRushService->RemainSecondsPremium().Watch(refresh);
    _subscriptions += _subscriptionsService->SubscriptionStatus().Watch(refresh);
}

} // namespace Code
