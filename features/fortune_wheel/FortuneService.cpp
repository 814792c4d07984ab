/*
 * Asks the server for the wheel's state and, once that and the outfits are known, creates the
 * widget and passes it with the answer to the controller, which runs the wheel from then on.
 * Another check decides whether the notification is switched on, and opening a wheel switches it
 * off. _widget links these paths: Create sets it, the close event clears it, and the refresh does
 * nothing without it.
 */
#include "features/fortune_wheel/FortuneService.h"

#include "features/fortune_wheel/FortunePersistentDataStorage.h"
#include "features/fortune_wheel/FortuneWheelCharactersIconStorage.h"
#include "features/fortune_wheel/FortuneWheelController.h"
#include "features/fortune_wheel/FortuneWheelNotices.h"
#include "features/fortune_wheel/FortuneWheelReader.h"
#include "features/fortune_wheel/FortuneWheelServerService.h"
#include "server/IAccountService.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

void FortuneService::Construct(FortuneWheelServerService& server, FortuneWheelReader& reader,
    FortuneWheelController& controller, FortuneWheelNotices& notices, FortunePersistentDataStorage& storage,
    FortuneWheelCharactersIconStorage& icons, IAccountService& account,
    SimpleLoadingScreenContainer::Factory& loadingScreens, FortuneWheelViewFactory& widgets, PlayerReturns* returns)
{
    _returns = returns;
    _server = &server;
    _reader = &reader;
    _controller = &controller;
    _notices = &notices;
    _storage = &storage;
    _icons = &icons;
    _account = &account;
    _loadingScreens = &loadingScreens;
    _widgets = &widgets;
}

void FortuneService::BeginPlayer()
{
    // The new source is in place before the old one is stopped, so whatever asks for Life() while
    // the old work ends already gets the new token.
    std::exchange(_player, std::stop_source()).request_stop();
    if (_widget)
        _widget->Close();
    ToggleNotification(false);
}

void FortuneService::ShowFortuneWidget()
{
    Forget(ShowFortuneWidgetAsync(true));
}

Task<> FortuneService::ShowFortuneWidgetAsync(bool showLoadingScreen)
{
    // _opening lasts as long as this coroutine's cover, even an empty one, so a second call during
    // the requests ends here. Every way out frees both the guard and the loading screen.
    if (_widget || !_opening.expired())
        co_return;
    const auto cover = std::make_shared<std::optional<OverlayCover>>();
    _opening = cover;
    if (showLoadingScreen)
        cover->emplace(*_loadingScreens);
    Forget(_account->UpdateAccount());
    const auto outfits = _reader->RefreshOutfits();
    const auto check = co_await _server->CheckFortuneWheelAsync();
    co_await outfits;
    if (check && _reader->AreOutfitsKnown())
        Create(*check);
    else
        Forget(_notices->TellOfFailure());
}

void FortuneService::Create(FortuneWheelCheckResponseDto check)
{
    _widget = &_widgets->Create();
    _storage->SaveDateNow();
    ToggleNotification(false);
    _closing = _widget->OnCloseEvent.Subscribe([this] {
        _widget = nullptr;
        Forget(_account->UpdateAccount());
    });
    if (_returns)
        _return = _returns->WhenSeenAgain(*_widget, [this] { Forget(UpdateCheckFortuneWheelAsync()); });
    _controller->Begin(*_widget, std::move(check));
    Forget(ShowCharacters());
}

// Shows the people over the wheel's rim as soon as their picture has come.
Task<> FortuneService::ShowCharacters()
{
    // Kept locally, so that the picture goes to the wheel it was loaded for, even if _widget has
    // changed by then.
    const auto widget = _widget;
    const auto picture = co_await _icons->Load(widget->Life());
    if (widget && !picture.isNull())
        widget->ShowCharacters(picture);
}

Task<> FortuneService::UpdateCheckFortuneWheelAsync()
{
    return _widget ? _controller->Refresh() : Finished();
}

Task<> FortuneService::CheckNotification()
{
    ToggleNotification(false);
    const auto check = co_await _server->CheckFortuneWheelAsync(true);
    // _widget is checked after the wait, as the player may have opened the wheel meanwhile.
    if (check && check->price_one == 0 && !_widget && _storage->CanTriggerNotificationToday())
        ToggleNotification(true);
}

void FortuneService::ToggleNotification(bool isEnabled)
{
    // Listeners hear of changes only: false after false stays silent.
    if (std::exchange(_isNotificationEnabled, isEnabled) != isEnabled)
        OnNotificationChanged(isEnabled);
}

} // namespace Code
