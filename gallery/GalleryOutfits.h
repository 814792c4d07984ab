#pragma once

#include "outfits/ui/OutfitCollectionView.h"
#include "outfits/ui/PreviewScreen.h"

namespace Code {

// Cards of outfits in every state that they have in the shop, and as the player's own. Nothing is sold here.
class GalleryOutfits : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(Code::OutfitCollectionView* _shop MEMBER _shop)
    Q_PROPERTY(Code::OutfitCollectionView* _owned MEMBER _owned)
    QML_NAMED_ELEMENT(GalleryOutfitsBehaviour)
public:
    struct Factory : UIFactory<GalleryOutfits>
    {
        bool IsSingle() const override { return false; }
    };

    static OutfitEntry SampleOutfit();
    static OutfitEntry SamplePack();

protected:
    void Awake() override;

private:
    OutfitCollectionView* _shop = nullptr;
    OutfitCollectionView* _owned = nullptr;
    OutfitCards _cards;
};

} // namespace Code
