#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"

namespace Code {

class NewbiePackageService;
class PlayerReturns;

// What is shown of the newcomer's pack. NewbieView.qml is its card in the store.
class NewbieView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(bool isShown READ IsShown NOTIFY changed)
    Q_PROPERTY(bool isExpired READ IsExpired NOTIFY changed)
    Q_PROPERTY(QString time READ Time NOTIFY changed)
    QML_NAMED_ELEMENT(NewbieViewBehaviour)
public:
    void Construct(NewbiePackageService& newbiePackageService, PlayerReturns& returns)
    {
        _newbiePackageService = &newbiePackageService;
        _returns = &returns;
    }

signals:
    void changed();

protected:
    void Awake() override;

private:
    bool IsShown() const;
    bool IsExpired() const;
    QString Time() const;

    NewbiePackageService* _newbiePackageService = nullptr;
    PlayerReturns* _returns = nullptr;
    Subscriptions _changes;
};

} // namespace Code
