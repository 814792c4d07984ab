#pragma once

#include "platform/Button.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class ICurrencyService;
class IMainMenuScreensManager;

// There is no coffee left for another chapter. Shows when the next cup comes, and the way to the store. It closes when
// there is a cup.
class CoffeeWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _storeButton MEMBER _storeButton)
    Q_PROPERTY(bool hasStore READ HasStore CONSTANT)
    Q_PROPERTY(bool isStatsInfo MEMBER _isStatsInfo CONSTANT)
    QML_NAMED_ELEMENT(CoffeeWidgetBehaviour)
public:
    // The argument tells whether the player wanted other points in a chapter that is read already.
    struct Factory : UIFactory<CoffeeWidget, bool>
    {
    };

    void Construct(bool isStatsInfo, const ICurrencyService& currency, IMainMenuScreensManager* mainMenuScreensManager)
    {
        _isStatsInfo = isStatsInfo;
        _currency = &currency;
        _mainMenuScreensManager = mainMenuScreensManager;
    }

protected:
    void Awake() override;
    void Start() override { Forget(CloseWithNextCup()); }

private:
    Task<> CloseWithNextCup();
    bool HasStore() const;
    void OnStore();

    bool _isStatsInfo = false;
    const ICurrencyService* _currency = nullptr;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    Button* _storeButton = nullptr;
    Subscription _clicks;
};

} // namespace Code
