#pragma once

#include "platform/Container.h"
#include "platform/FrameLoop.h"
#include "platform/HttpAnswers.h"
#include "platform/Routine.h"

#include <QScopeGuard>
#include <QStringList>

#include <set>

namespace Code {

class IRequestService;
class JobLog;

// Tells whoever runs a job what it waits for: at once when the server can't answer, with the reason, and when nothing
// has come for a while.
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

    // For a job that nobody watches: throws once it waits for what can't come until somebody mends an address or a
    // certificate.
    Task<> UntilInVain(Task<> job) const;

private:
    void Hear(const QString& url, const HttpAnswer& answer, HttpObstacle obstacle);
    void Begin(const QString& what);
    void End(const QString& what);
    void ListenAnew();
    Task<> Listen(std::stop_token token);
    void Tell();
    QString DescribeTroubles() const;

    IRequestService* _requests = nullptr;
    const JobLog* _log = nullptr;
    QStringList _awaited;
    struct Trouble
    {
        QString Why; // empty when the server was only silent
        bool IsLasting = false;
    };
    std::map<QString, Trouble> _troubles; // by server, since the last answer of any
    Seconds _troubledSince{};
    QString _told; // of them
    QString _inVain;
    std::set<QString> _known; // servers that have answered before
    Subscription _begun, _ended, _heard;
    Routine _listening;
};

} // namespace Code
