#pragma once

#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "platform/Observable.h"

#include <QString>

#include <map>

namespace Code {

class IAccountService;
class IPopupBuilderService;

// What is being bought. A product is busy from the tap until its purchase has an outcome, however long that takes, so
// that nobody pays again meanwhile. Screens that sell are covered (PurchaseCover) only as long as a player would wait.
class PurchaseProgress : public IInitializable
{
public:
    void Construct(IAccountService& accountService, IPopupBuilderService& popups);
    void Initialize() override;

    Event<> Changed; // what IsBusy tells
    bool IsBusy(const QString& innerId) const { return _busy.contains(innerId); }
    const Observable<bool>& IsCovered() const { return _isCovered; }

    // For whoever carries the purchases out.
    void Begin(const QString& innerId);
    // An earlier purchase that is still to be credited: nobody waits for it, nor pays again.
    void Resume(const QString& innerId);
    // The store's own sheet has closed. A player whose credit is late is told that the money isn't lost.
    void AwaitCredit(const QString& innerId);
    void End(const QString& innerId);
    void CoverDuring(const Task<>& work);

private:
    // Screens are covered while one of them lives.
    using Cover = std::shared_ptr<void>;
    Cover MakeCover();
    void EndAll();
    Task<> Uncover(QString innerId, std::weak_ptr<void> cover);

    Observable<bool> _isCovered;
    int _covers = 0;
    std::map<QString, Cover> _busy;
    IAccountService* _accountService = nullptr;
    IPopupBuilderService* _popups = nullptr;
    Subscription _userChange;
};

} // namespace Code
