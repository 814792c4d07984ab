/*
 * Declares the screen of owned outfits, which holds the cards, the view that they lie in and the
 * preview opened from them.
 */
#pragma once

#include "outfits/ui/OutfitCollectionView.h"
#include "outfits/ui/PreviewScreen.h"

namespace Code {

class IOutfitContainerService;
class IOutfitWardrobe;
class PlayerReturns;

// All outfits that the player owns. From here they are put on.
class GalleryScreen : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::OutfitCollectionView* _collectionView MEMBER _collectionView)
    Q_PROPERTY(bool isEmpty MEMBER _isEmpty NOTIFY changed)
    QML_NAMED_ELEMENT(GalleryScreenBehaviour)
public:
    struct Factory : UIFactory<GalleryScreen>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(IOutfitContainerService& outfitContainerService, PreviewScreen::Factory& previewScreenFactory,
        IOutfitWardrobe& wardrobe, PlayerReturns& returns);

signals:
    void changed();

protected:
    void Awake() override;
    void OnDestroy() override;

private:
    void ShowOutfits();
    void ShowPreview(const OutfitEntry& entry);

    IOutfitContainerService* _outfits = nullptr;
    PreviewScreen::Factory* _previewScreenFactory = nullptr;
    IOutfitWardrobe* _wardrobe = nullptr;
    PlayerReturns* _returns = nullptr;

    // Set by the template through the property. Awake already shows outfits in it, so it must be
    // there by then.
    OutfitCollectionView* _collectionView = nullptr;
    bool _isEmpty = false;
    // The view holds plain pointers to these cards. OutfitCards doesn't drop any, so they stay
    // valid from one call of ShowOutfits to the next.
    OutfitCards _cards;
    Ref<PreviewScreen> _previewScreen;
    // Declared last and so destroyed first, before the cards whose Preview event it listens to.
    Subscriptions _subscriptions;
};

} // namespace Code
