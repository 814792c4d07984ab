#include "builder/common/SilenceWatch.h"

#include "builder/JobLog.h"
#include "server/IRequestService.h"

namespace Code {

void SilenceWatch::Initialize()
{
    _begun = _requests->RequestAddedEvent.Subscribe([this](const QString& url) { Begin(url); });
    _ended = _requests->RequestCompletedEvent.Subscribe([this](const QString& url) { End(url); });
}

void SilenceWatch::Begin(const QString& what)
{
    _awaited += what;
    ListenAnew();
}

void SilenceWatch::End(const QString& what)
{
    _awaited.removeOne(what);
    ListenAnew();
}

void SilenceWatch::ListenAnew()
{
    const auto token = _listening.Restart();
    if (!_awaited.isEmpty())
        Forget(Listen(token));
}

Task<> SilenceWatch::Listen(std::stop_token token) const
{
    for (auto pause = Patience;; pause *= 2) {
        co_await DelayRealtime(pause, token);
        const auto others = _awaited.size() - 1;
        _log->Tell("Сервер молчит. Жду: " + _awaited.front() + (others ? QString(" и ещё %1").arg(others) : QString()));
    }
}

} // namespace Code
