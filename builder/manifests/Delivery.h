#pragma once

#include "builder/JobLog.h"
#include "builder/common/SharedFolder.h"
#include "platform/FrameLoop.h"

#include <QScopeGuard>

#include <atomic>
#include <mutex>
#include <set>

namespace Code {

class BuildOrder;
class Workplace;

// The new bundles of one publication, on their way to the players of a story or a catalogue. Until their list is about
// to be written they wait in a folder of their own, "TL.new" beside "TL", which goes with the delivery, however it
// ends. What a copy of the tool that was killed has left there, the next delivery uses or removes.
//
// Older versions of the tool may publish the same meanwhile. They know only the lock that all share, and that what has
// an address never changes.
class Delivery
{
public:
    // `list` is its path in the folder of the players. `own` is that of the content's own ones, `lock` that of the
    // list.
    Delivery(SharedFolder players, SharedFolder own, QString list, std::shared_ptr<QFile> lock = {});
    ~Delivery();
    Delivery(const Delivery&) = delete;

    QString Name{}; // for the log
    const SharedFolder& Players() const { return _players; }
    // In which players will find all that their list names.
    std::vector<SharedFolder> Folders() const { return {_players, _aside}; }

    // Begins anew, with the lists as they are now.
    void ReadLists();
    // On any thread.
    void Add(const QString& address, const QByteArray& bundle, const std::stop_token& stop = {});

    // The rest is for whoever holds the lock that all share.

    // Moves the added bundles that the new list `names` to their addresses, and calls `write`, which writes the list
    // first. False when somebody else has changed the lists since they were read, or has taken an address: then nothing
    // has happened. When it throws before the list is written, it takes back all but what is `known`: by that somebody
    // may go already.
    bool Finish(
        const std::set<QString>& names, const std::set<QString>& known, const std::function<void()>& write) const;
    // For `write`: a list, or notes. Half-written ones lie aside, too.
    void Write(const QString& path, const QByteArray& bytes) const;
    // Whether a copy of the tool was killed while it did so, and what is to be done then.
    bool IsHalfway() const { return _players.Has(_notes); }
    void TakeBack() const;

private:
    std::vector<QByteArray> ReadAll() const;

    const SharedFolder _players, _own;
    const QString _list, _notes, _asidePath;
    const SharedFolder _aside;
    const std::shared_ptr<QFile> _lock;
    std::vector<QByteArray> _read; // the lists
    std::mutex _adding;
    std::set<QString> _added;
};

// Lets one publication of each story and of each catalogue go on at a time, and all write their lists by turns.
class Deliveries
{
public:
    void Construct(const Workplace& workplace, const BuildOrder& order, const JobLog& log)
    {
        _workplace = &workplace;
        _order = &order;
        _log = &log;
    }

    // Throws for content that these players mustn't get. `name` is for the log.
    Task<std::shared_ptr<Delivery>> Begin(QString list, QString name, std::stop_token token) const;
    // Packs bundles and compares them with those that players have, each by one of the functions, and tells how far it
    // is. When this ends nobody works any more, also after a failure.
    template <class T>
    Task<std::vector<T>> Pack(
        std::shared_ptr<Delivery> delivery, std::vector<std::function<T()>> bundles, std::stop_token token) const;
    // Gives players the bundles and their new list, as Delivery::Finish says. Nothing stops that halfway. False when
    // somebody else has published meanwhile: then all is to be merged and proofread anew.
    Task<bool> Finish(std::shared_ptr<Delivery> delivery, std::set<QString> names, std::set<QString> known,
        std::function<void()> write, std::stop_token token) const;

private:
    Task<std::shared_ptr<QFile>> Wait(QString place, QString why, std::stop_token token) const;
    Task<std::shared_ptr<QFile>> WaitForTurn(std::stop_token token) const;

    const Workplace* _workplace = nullptr;
    const BuildOrder* _order = nullptr;
    const JobLog* _log = nullptr;
};

template <class T>
Task<std::vector<T>> Deliveries::Pack(
    std::shared_ptr<Delivery> delivery, std::vector<std::function<T()>> bundles, std::stop_token token) const
{
    constexpr int workers = 4; // each takes a bundle's memory three times
    struct Job
    {
        std::vector<std::function<T()>> Bundles;
        std::vector<T> Results;
        std::atomic<size_t> Next = 0, Done = 0;

        void Work(const std::stop_token& stop)
        {
            auto failed = qScopeGuard([this] { Next = Bundles.size(); });
            for (size_t bundle; (bundle = Next++) < Bundles.size(); ++Done) {
                ThrowIfStopped(stop);
                Results[bundle] = Bundles[bundle]();
            }
            failed.dismiss();
        }
    };
    const auto job = std::make_shared<Job>(std::move(bundles));
    const auto count = int(job->Bundles.size());
    job->Results.resize(job->Bundles.size());
    if (count > 0)
        _log->Tell("Готовлю бандлы для игроков: " + delivery->Name);
    std::vector<Task<>> working;
    for (int i = 0; i < workers; ++i)
        working.push_back(OnWorker([=] { job->Work(token); }, token));
    for (int told = -1; !std::ranges::all_of(working, &Task<>::IsDone); co_await NextFrame())
        if (const auto done = int(job->Done); std::exchange(told, done) != done)
            _log->Progressed(done, count);
    for (const auto& one : working)
        one.Result();
    _log->Progressed(count, count);
    co_return std::move(job->Results);
}

} // namespace Code
