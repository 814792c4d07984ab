#pragma once

#include "economy/store/IStoreService.h"
#include "story/widgets/choices/CurrencyButton.h"

namespace Code {

// A balance beside the wardrobe. It leads to where more of it is sold.
class CurrencyAccountPanel : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CurrencyButton* _storeButton MEMBER _storeButton)
    Q_PROPERTY(bool isInStars MEMBER _isInStars)
    QML_NAMED_ELEMENT(CurrencyAccountPanelBehaviour)
public:
    void Construct(IStoreService* storeService) { _storeService = storeService; }

protected:
    void Awake() override;

private:
    void OpenStore();

    IStoreService* _storeService = nullptr;
    CurrencyButton* _storeButton = nullptr;
    bool _isInStars = false;
    Subscription _clicks;
};

} // namespace Code
