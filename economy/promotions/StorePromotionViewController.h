#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

namespace Code {

class PromotionDisplayService;
class PromotionService;

// The player's offers among the packs of the store.
class StorePromotionViewController : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QStringList promotions READ Promotions NOTIFY promotionsChanged) // their ids
    QML_NAMED_ELEMENT(StorePromotionViewControllerBehaviour)
public:
    void Construct(PromotionService& promotions, PromotionDisplayService& display);

signals:
    void promotionsChanged();

protected:
    void Awake() override;

private:
    const QStringList& Promotions() const { return _shown; }
    void ShowPromotions();

    PromotionService* _promotions = nullptr;
    PromotionDisplayService* _display = nullptr;
    QStringList _shown;
    Subscription _changes, _countRequests;
};

} // namespace Code
