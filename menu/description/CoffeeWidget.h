#pragma once

#include "platform/Button.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class IMainMenuScreensManager;

// There is no coffee left for another chapter. Shows when the next cup comes, and the way to the store.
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

    void Construct(bool isStatsInfo, IMainMenuScreensManager* mainMenuScreensManager)
    {
        _isStatsInfo = isStatsInfo;
        _mainMenuScreensManager = mainMenuScreensManager;
    }

protected:
    void Awake() override;

private:
    bool HasStore() const;
    void OnStore();

    bool _isStatsInfo = false;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    Button* _storeButton = nullptr;
    Subscription _clicks;
};

} // namespace Code
