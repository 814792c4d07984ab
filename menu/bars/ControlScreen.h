#pragma once

#include "menu/bars/BottomBarView.h"
#include "menu/bars/TopBarView.h"
#include "ui/popups/IInfoPopupWidget.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class IFortuneService;
class IMainMenuScreensManager;
class IPopupBuilderService;

// The two bars around the menu and every screen that they open. Each of these screens puts one over its contents:
//
//     ControlScreen { name: UIScreen.Mail; isShowTopBar: false }
class ControlScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ControlScreenBehaviour)
    Q_PROPERTY(Code::TopBarView* _topBarView MEMBER _topBarView)
    Q_PROPERTY(Code::BottomBarView* _bottomBarView MEMBER _bottomBarView)
    Q_PROPERTY(bool isShowTopBar MEMBER _isShowTopBar)
public:
    void Construct(IMainMenuScreensManager& mainMenuScreensManager, IFortuneService* fortuneService,
        IPopupBuilderService& popupBuilder);

    void SetVisibility(bool top, bool bottom);

protected:
    void Awake() override;

private:
    void OpenPlaces();
    void GoTo(BottomBarView::Place place);
    void ShowWheel();
    Task<> ShowStarsPopup();

    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    IFortuneService* _fortuneService = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    TopBarView* _topBarView = nullptr;
    BottomBarView* _bottomBarView = nullptr;
    bool _isShowTopBar = true;
    Ref<IInfoPopupWidget> _starsPopup;
    Subscriptions _subscriptions;
};

} // namespace Code
