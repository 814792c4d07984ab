#pragma once

#include "outfits/ui/CompositeView.h"
#include "outfits/ui/OutfitCard.h"

namespace Code {

// Who wears an outfit, or a pack's own picture: on a card from head to hip, in a preview the whole person.
class OutfitItemView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::OutfitCard* card MEMBER _card NOTIFY cardChanged)
    Q_PROPERTY(Code::CompositeView* _compositeView MEMBER _compositeView)
    // See OutfitItemViewBuilder::SetBounds.
    Q_PROPERTY(double lowerBound MEMBER _lowerBound)
    Q_PROPERTY(double upperBound MEMBER _upperBound)
    QML_NAMED_ELEMENT(OutfitItemViewBehaviour)
signals:
    void cardChanged();

protected:
    void Awake() override;

private:
    void ShowPicture();

    OutfitCard* _card = nullptr;
    CompositeView* _compositeView = nullptr;
    double _lowerBound = 0, _upperBound = 1;
};

} // namespace Code
