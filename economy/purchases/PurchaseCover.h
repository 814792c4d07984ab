#pragma once

#include "economy/purchases/PurchaseProgress.h"
#include "ui/loading/SimpleLoadingScreen.h"

namespace Code {

// Lies over each screen and widget that sells, and takes its taps while a purchase runs: `PurchaseCover {}`.
class PurchaseCover : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    QML_NAMED_ELEMENT(PurchaseCoverBehaviour)
public:
    void Construct(PurchaseProgress& progress) { _progress = &progress; }

protected:
    void Awake() override
    {
        _changes = _progress->IsCovered().Watch(
            [this](bool isCovered) { isCovered ? _loadingScreen->Show() : _loadingScreen->Hide(); });
    }

private:
    SimpleLoadingScreen* _loadingScreen = nullptr;
    PurchaseProgress* _progress = nullptr;
    Subscription _changes;
};

} // namespace Code
