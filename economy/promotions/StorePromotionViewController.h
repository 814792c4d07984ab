/*
 * Gives a store tab the ids of the offers to show, or none if the store is away. The list is
 * settled when the tab is enabled, and later changes wait for the next time.
 */
#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

namespace Code {

class IPurchasesService;
class PlayerReturns;
class PromotionService;

// The player's offers among the packs of the store.
class StorePromotionViewController : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QStringList promotions READ Promotions NOTIFY promotionsChanged) // their ids
    QML_NAMED_ELEMENT(StorePromotionViewControllerBehaviour)
public:
    void Construct(PromotionService& promotions, IPurchasesService& purchases, PlayerReturns& returns);

signals:
    void promotionsChanged();

protected:
    void Awake() override;
    void OnEnable() override;

private:
    const QStringList& Promotions() const { return _shown; }
    void ShowPromotions();

    PromotionService* _promotions = nullptr;
    IPurchasesService* _purchases = nullptr;
    PlayerReturns* _returns = nullptr;
    QStringList _shown;
    // While true, ShowPromotions leaves the list alone. OnEnable clears it just for its own call.
    bool _isOpen = false;
    Subscriptions _subscriptions;
};

} // namespace Code
