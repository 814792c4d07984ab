#pragma once

#include "platform/Behaviour.h"

namespace Code {

class IGameUpdateService;
class IGoldRushService;
class PromoCodeService;

// Where a code is typed. It is offered in versions that are out; before that only if the server says so.
class PromoCode : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(bool isOffered READ IsOffered CONSTANT)
    Q_PROPERTY(bool isSending MEMBER _isSending NOTIFY changed)
    Q_PROPERTY(bool isTooLong MEMBER _isTooLong NOTIFY changed)
    QML_NAMED_ELEMENT(PromoCodeBehaviour)
public:
    void Construct(PromoCodeService& service, IGameUpdateService& gameUpdateService, IGoldRushService* goldRushService);

    // Blanks don't count.
    Q_INVOKABLE void send(QString code);

signals:
    void changed();
    void accepted();

private:
    bool IsOffered() const;
    Task<> SendCode(QString code);

    PromoCodeService* _service = nullptr;
    IGameUpdateService* _gameUpdateService = nullptr;
    IGoldRushService* _goldRushService = nullptr;
    bool _isSending = false;
    bool _isTooLong = false;
};

} // namespace Code
