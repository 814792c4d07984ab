#pragma once

#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/FrameLoop.h"
#include "platform/Routine.h"

#include <QScopeGuard>
#include <QStringList>

namespace Code {

class IRequestService;
class JobLog;

// Tells whoever runs a job what it waits for, once nothing has come for a while.
class SilenceWatch : public IInitializable
{
public:
    static constexpr Seconds Patience = 10s; // and then ever longer

    void Construct(IRequestService& requests, const JobLog& log)
    {
        _requests = &requests;
        _log = &log;
    }
    void Initialize() override;

    // Tells the watch what is being waited for, until the returned guard is destroyed. Requests to IRequestService
    // needn't be told: the watch hears of them by itself.
    [[nodiscard]] auto Await(const QString& what)
    {
        Begin(what);
        return qScopeGuard([this, what] { End(what); });
    }

private:
    void Begin(const QString& what);
    void End(const QString& what);
    void ListenAnew();
    Task<> Listen(std::stop_token token) const;

    IRequestService* _requests = nullptr;
    const JobLog* _log = nullptr;
    QStringList _awaited;
    Subscription _begun, _ended;
    Routine _listening;
};

} // namespace Code
