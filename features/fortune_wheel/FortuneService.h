#pragma once

#include "features/fortune_wheel/IFortuneService.h"
#include "features/fortune_wheel/IFortuneWheelView.h"
#include "save/IPlayerMemory.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/parts/BlinkView.h"

namespace Code {

class FortunePersistentDataStorage;
class FortuneWheelCharactersIconStorage;
class FortuneWheelController;
class FortuneWheelNotices;
class FortuneWheelReader;
class FortuneWheelServerService;
class IAccountService;
class PlayerReturns;

// Opens the wheel, and calls the player to it.
class FortuneService : public IFortuneService, public IFortuneViewNotification, public IPlayerMemory
{
public:
    void Construct(FortuneWheelServerService& server, FortuneWheelReader& reader, FortuneWheelController& controller,
        FortuneWheelNotices& notices, FortunePersistentDataStorage& storage, FortuneWheelCharactersIconStorage& icons,
        IAccountService& account, SimpleLoadingScreenContainer::Factory& loadingScreens,
        FortuneWheelViewFactory& widgets, PlayerReturns* returns);

    void ShowFortuneWidget() override;
    Task<> ShowFortuneWidgetAsync(bool showLoadingScreen) override;
    UIWidget* FortuneWheelWidget() const override { return _widget.Get(); }

    // To be called when the menu opens. The wheel calls if there is a free spin and the player hasn't opened it today.
    Task<> CheckNotification();
    Task<> BeginDay() { return _widget ? UpdateCheckFortuneWheelAsync() : CheckNotification(); }
    bool IsNotificationEnabled() const override { return _isNotificationEnabled; }

    // To be called after a purchase or a return, for a wheel that is open.
    Task<> UpdateCheckFortuneWheelAsync();

    void BeginPlayer() override;
    // What was begun for a player ends with them.
    std::stop_token Life() const { return _player.get_token(); }

private:
    void Create(FortuneWheelCheckResponseDto check);
    Task<> ShowCharacters();
    void ToggleNotification(bool isEnabled);

    FortuneWheelServerService* _server = nullptr;
    FortuneWheelReader* _reader = nullptr;
    FortuneWheelController* _controller = nullptr;
    FortuneWheelNotices* _notices = nullptr;
    FortunePersistentDataStorage* _storage = nullptr;
    FortuneWheelCharactersIconStorage* _icons = nullptr;
    IAccountService* _account = nullptr;
    SimpleLoadingScreenContainer::Factory* _loadingScreens = nullptr;
    FortuneWheelViewFactory* _widgets = nullptr;
    PlayerReturns* _returns = nullptr;

    Ref<IFortuneWheelView> _widget;
    std::weak_ptr<void> _opening;
    bool _isNotificationEnabled = false;
    std::stop_source _player;
    Subscription _closing, _return;
};

} // namespace Code
