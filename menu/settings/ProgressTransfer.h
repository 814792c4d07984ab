#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"
#include "platform/Task.h"

namespace Code {

class IAccountService;
class Interruptions;

enum class ProgressEnum
{
    All = 0, // none is shown
    Base = 1,
    ErrorNotExist = 2,
    ErrorPassed = 3,
    Success = 4,
    Error = 5,
    ErrorOwn = 6,    // the profile is here already
    ErrorNoRoom = 7, // on this device
    Late = 8         // the server hasn't said whether it has moved
};

// Brings the progress of an earlier account to this device: asks for its number, and tells how that went.
class ProgressTransfer : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(int shown READ Shown NOTIFY shownChanged)
    Q_PROPERTY(bool isBusy MEMBER _isBusy NOTIFY isBusyChanged)
    QML_NAMED_ELEMENT(ProgressTransferBehaviour)
public:
    // The device belongs to the other account now; the next guest login brings its stories.
    Event<> Transferred;

    void Construct(IAccountService& accountService, Interruptions& interruptions);

    int Shown() const { return int(_shown); }
    Q_INVOKABLE void open() { Show(ProgressEnum::Base); }
    Q_INVOKABLE void close() { Show(ProgressEnum::All); }
    Q_INVOKABLE void confirm(const QString& uid);

signals:
    void shownChanged();
    void isBusyChanged();

private:
    struct Outcome
    {
        ProgressEnum popup;
        const char* report;
    };
    Task<> OnConfirmProgressTransfer(QString uid);
    // Goes on when the settings are closed meanwhile: half a transfer would lose the other account.
    static Task<Outcome> Transfer(IAccountService& account, QString uid);
    void Show(ProgressEnum popup);
    void SetBusy(bool isBusy);

    IAccountService* _accountService = nullptr;
    Interruptions* _interruptions = nullptr;
    std::shared_ptr<const void> _keepsAway; // while anything is shown
    ProgressEnum _shown = ProgressEnum::All;
    bool _isBusy = false;
};

} // namespace Code
