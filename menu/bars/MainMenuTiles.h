/*
 * Declares the menu's tiles as a list of names for QML, next to the time left of the gold rush.
 * Services come in through Construct, events reach ChangeButtonStatus after Awake, and a click
 * returns through choose.
 */
#pragma once

#include "economy/ads/RewardedAdView.h"
#include "ui/popups/IInfoPopupWidget.h"
#include "ui/screens/UIWidget.h"

#include <QStringList>

namespace Code {

class IGoldRushOffer;
class IGoldRushService;
class IMainMenuScreensManager;
class IPopupBuilderService;
class IPurchasesService;
class ISubscriptionsOffer;
class ISubscriptionsService;

// The shortcuts below the posters. Which of them there are changes with the subscription and the gold rush; what this
// build doesn't have has no tile.
class MainMenuTiles : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MainMenuTilesBehaviour)
    Q_PROPERTY(Code::RewardedAdView* _rewardAdView MEMBER _rewardAdView)
    Q_PROPERTY(QStringList tiles MEMBER _tiles NOTIFY tilesChanged)
    Q_PROPERTY(QString rushTime MEMBER _rushTime NOTIFY rushTimeChanged) // empty when nobody knows it
public:
    // The pointers may be null for features that are absent; the manager and the popup builder are
    // needed in any case.
    void Construct(ISubscriptionsService* subscriptionsService, ISubscriptionsOffer* subscriptionsOffer,
        IGoldRushService* goldRushService, IGoldRushOffer* goldRushOffer, IPurchasesService* purchases,
        IMainMenuScreensManager& mainMenuScreensManager, IPopupBuilderService& popupBuilder);

    // Takes one of the names in tiles, so a new tile needs a branch here as well.
    Q_INVOKABLE void choose(const QString& tile);

signals:
    void tilesChanged();
    void rushTimeChanged();

protected:
    void Awake() override;

private:
    void ChangeButtonStatus();
    Task<> FollowStore();
    // Its body is in the source file, so this template can be used only there.
    void ShowOffer(auto& offer);
    Task<> ShowUnavailableAdsPopup();

    RewardedAdView* _rewardAdView = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    ISubscriptionsOffer* _subscriptionsOffer = nullptr;
    IGoldRushService* _goldRushService = nullptr;
    IGoldRushOffer* _goldRushOffer = nullptr;
    IPurchasesService* _purchases = nullptr;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    IPopupBuilderService* _popupBuilder = nullptr;
    QStringList _tiles;
    QString _rushTime;
    // One reference for both offers, so that they keep each other from opening on top.
    Ref<UIWidget> _offer;
    Ref<IInfoPopupWidget> _unavailableAdsWidget;
    Subscriptions _subscriptions;
};

} // namespace Code
