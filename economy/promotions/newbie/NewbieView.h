#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

namespace Code {

class IPurchasesService;
class NewbiePackageService;
class PlayerReturns;

// What is shown of the newcomer's pack. NewbieView.qml is its card in the store.
class NewbieView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(bool isShown MEMBER _isShown NOTIFY changed)
    Q_PROPERTY(bool isOver READ IsOver NOTIFY changed)
    Q_PROPERTY(bool isExpired MEMBER _isExpired NOTIFY changed) // its time has run out; else it was bought
    Q_PROPERTY(QString time READ Time NOTIFY changed)
    QML_NAMED_ELEMENT(NewbieViewBehaviour)
public:
    void Construct(NewbiePackageService& newbiePackageService, IPurchasesService& purchases, PlayerReturns& returns)
    {
        _newbiePackageService = &newbiePackageService;
        _purchases = &purchases;
        _returns = &returns;
    }

signals:
    void changed();

protected:
    void Awake() override;
    void OnEnable() override;

private:
    bool IsOver() const;
    QString Time() const;

    NewbiePackageService* _newbiePackageService = nullptr;
    IPurchasesService* _purchases = nullptr;
    PlayerReturns* _returns = nullptr;
    bool _isShown = false, _isExpired = false;
    Subscriptions _changes;
};

} // namespace Code
