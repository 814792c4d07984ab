/*
 * Holds together the shop, the store's tab and at most one preview. The tab's lifetime drives it:
 * Awake subscribes, OnEnable starts an opening, and RefreshViews brings both the cards and the
 * preview up to date from the shop. QML follows it through refreshed(), which is sent when an
 * opening begins and after each renewal of the cards.
 */
#pragma once

#include "outfits/ui/OutfitCollectionView.h"
#include "outfits/ui/PreviewScreen.h"

namespace Code {

class IOutfitContainerService;
class IOutfitPurchaseService;
class IOutfitWardrobe;
class IStoreService;
class PlayerReturns;
class Scenes;

// The store's tab of outfits.
class StoreOutfitController : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::OutfitCollectionView* _collectionView MEMBER _collectionView)
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    Q_PROPERTY(bool isOpening MEMBER _isOpening NOTIFY refreshed) // and has no order yet
    Q_PROPERTY(bool isAllOwned READ IsAllOwned NOTIFY refreshed)
    QML_NAMED_ELEMENT(StoreOutfitControllerBehaviour)
public:
    void Construct(OutfitShop& shop, IOutfitPurchaseService& outfitPurchaseService,
        PreviewScreen::Factory& previewScreenFactory, IStoreService& storeService, Scenes& scenes,
        IOutfitContainerService& outfits, PlayerReturns& returns);

signals:
    void refreshed();

protected:
    void Awake() override;
    void OnEnable() override;
    void Start() override;
    void OnDestroy() override;

private:
    bool IsAllOwned() const;
    Task<> Open();
    Task<> AskAnew();
    // Takes a new order only if there is none; otherwise the saved places stay.
    void RefreshViews();
    void ShowPreview(const OutfitEntry& entry);
    void UpdatePreview();
    Task<> BuyInPreview();
    // None where the player can't put on now what the preview shows, or doesn't own it.
    IOutfitWardrobe* FindWardrobe() const;

    OutfitShop* _shop = nullptr;
    IOutfitPurchaseService* _purchases = nullptr;
    PreviewScreen::Factory* _previewScreenFactory = nullptr;
    IStoreService* _storeService = nullptr;
    Scenes* _scenes = nullptr;
    IOutfitContainerService* _outfits = nullptr;
    PlayerReturns* _returns = nullptr;

    OutfitCollectionView* _collectionView = nullptr;
    SimpleLoadingScreen* _loadingScreen = nullptr;
    OutfitCards _cards;
    // Stays empty if the shop had nothing then, and is filled by the next RefreshViews that finds
    // something.
    std::vector<OutfitSection> _places; // as they were when the tab was opened
    bool _isOpening = false;
    // Empty while no preview is open, so it is checked before use and again after a wait.
    Ref<PreviewScreen> _previewScreen;
    // What the open preview shows and would buy; without a preview it is merely the last one.
    OutfitEntry _previewed;
    Subscriptions _subscriptions;
    Routine _opening;
};

} // namespace Code
