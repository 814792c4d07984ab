/*
 * Brings bundles and the list that names them into the players' folder so that, until the list
 * itself changes, the moves can be undone. Begin takes the list's lock and returns a Delivery,
 * which reads the lists, gathers bundles in the folder aside and is finished under the turn lock.
 * Finish compares the lists with what was read, notes the moves, moves the bundles, writes the
 * list and removes the notes. TakeBack goes by those notes, after an exception or when the next
 * Begin finds them.
 */
#include "builder/manifests/Delivery.h"

#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BuildOrder.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"

namespace Code {

namespace {

// The folder of a story or of a catalogue.
QString FolderOf(const QString& list)
{
    return list.section('/', 0, 0);
}

// Is noted beside the list while bundles are being moved to their addresses.
struct Moving
{
    QString Before{}; // the edition of the list that doesn't name them yet
    std::vector<QString> Addresses{};
};
BOOST_DESCRIBE_STRUCT(Moving, (), (Before, Addresses))

} // namespace

// Members are built from earlier ones, _notes from _list and _aside from _players and _asidePath,
// so their order of declaration in the class matters.
Delivery::Delivery(SharedFolder players, SharedFolder own, QString list, std::shared_ptr<QFile> lock)
    : _players(std::move(players)), _own(std::move(own)), _list(std::move(list)), _notes(_list + ".new"),
      _asidePath(FolderOf(_list) + ".new"), _aside(_players.In(_asidePath)), _lock(std::move(lock))
{
}

Delivery::~Delivery()
{
    // An exception that left the destructor would end the program, so a failure is only logged.
    try {
        if (!IsHalfway()) // else what lies aside tells what was moved
            _players.Remove(_asidePath);
    } catch (const std::exception& error) { // the next delivery will
        Log::Error(error.what());
    }
}

std::vector<QByteArray> Delivery::ReadAll() const
{
    return {_players.Read(_list), _own.Read(_list), _own.Read(BuildOrder::NotesOf(_list))};
}

void Delivery::ReadLists()
{
    _read = ReadAll();
    // The files aside stay: when the same bundle is added again, Add finds equal bytes and needn't
    // write them.
    _added.clear();
}

void Delivery::Add(const QString& address, const QByteArray& bundle, const std::stop_token& stop)
{
    if (_aside.Read(address, stop) != bundle)
        _aside.Write(address, bundle, stop);
    // Packing threads come here at once. The slow file work stays outside the lock, which guards
    // just the set.
    const std::lock_guard lock(_adding);
    _added.insert(address);
}

bool Delivery::Finish(
    const std::set<QString>& names, const std::set<QString>& known, const std::function<void()>& write) const
{
    std::vector<QString> addresses;
    std::ranges::set_intersection(_added, names, std::back_inserter(addresses));
    const auto isTaken = [this](const QString& address) { return _players.Has(address); };
    if (ReadAll() != _read || std::ranges::any_of(addresses, isTaken))
        return false;
    Moving moving{_players.EditionOf(_list)};
    // With addresses {a, b} and b known, both are moved, but only a is noted and can be taken
    // back.
    std::ranges::set_difference(addresses, known, std::back_inserter(moving.Addresses));
    try {
        // The notes must precede the first move, or a killed copy would leave no trace of it. The
        // list follows the bundles, so that it doesn't name what isn't there yet.
        Write(_notes, Json::Write(moving));
        _players.MoveHere(addresses, _aside);
        write();
        _players.Remove(_notes);
    } catch (const std::exception&) {
        TakeBack();
        throw;
    }
    return true;
}

void Delivery::Write(const QString& path, const QByteArray& bytes) const
{
    _aside.Write(path, bytes);
    _players.MoveHere({path}, _aside);
}

void Delivery::TakeBack() const
{
    Moving moving;
    try {
        moving = _players.ReadList<Moving>(_notes);
    } catch (const std::runtime_error& error) { // damaged ones prove nothing
        Log::Error(error.what());
    }
    std::erase_if(moving.Addresses, [this](const QString& address) {
        return _aside.Has(address) || !_players.Has(address); // it was never moved, or is back
    });
    // The same edition as before the moves means that the list wasn't written.
    if (moving.Before == _players.EditionOf(_list)) // else devices may go by them
        _aside.MoveHere(moving.Addresses, _players);
    _players.Remove(_notes);
}

Task<std::shared_ptr<QFile>> Deliveries::Wait(QString place, QString why, std::stop_token token) const
{
    const auto waiting = WaitForLock(place, 1h, token); // others may publish a large story on a slow network
    // A lock that is got within a second leaves no message in the log.
    co_await SettledWithin(1s, waiting, token);
    if (!waiting.IsDone())
        _log->Tell(why + " Жду, пока она закончит");
    co_return co_await waiting;
}

Task<std::shared_ptr<QFile>> Deliveries::WaitForTurn(std::stop_token token) const
{
    const auto why = QString("В «%1» публикует другая копия сборщика.").arg(_workplace->Catalogue());
    return Wait(_workplace->Published().Path(), why, std::move(token));
}

Task<std::shared_ptr<Delivery>> Deliveries::Begin(QString list, QString name, std::stop_token token) const
{
    _workplace->RequirePublishable();
    const auto players = _workplace->Published();
    players.Make();
    // The list's lock comes before the turn, here and in Finish, so that two copies can't wait for
    // each other.
    const auto lock = co_await Wait(
        players.Path() + '/' + FolderOf(list), "Другая копия сборщика уже публикует: " + name + '.', token);
    const auto delivery = std::make_shared<Delivery>(players, _workplace->OwnPublished(), list, lock);
    delivery->Name = name;
    if (delivery->IsHalfway()) {
        const auto turn = co_await WaitForTurn(token);
        co_await OnWorker([=] { delivery->TakeBack(); }, token);
    }
    co_return delivery;
}

Task<bool> Deliveries::Finish(std::shared_ptr<Delivery> delivery, std::set<QString> names, std::set<QString> known,
    std::function<void()> write, std::stop_token token) const
{
    const auto turn = co_await WaitForTurn(token);
    // The last point at which a stop is heeded: the worker below gets no token.
    ThrowIfStopped(token);
    // The worker has all that it takes: it works on when the tool is closed.
    const auto finish = [=, turn = turn, counter = _order->PlaceOfCounter()] {
        return delivery->Finish(names, known, [&] {
            const auto notes = WaitForLockOnWorker(counter, 10s);
            write();
        });
    };
    const bool isDone = co_await OnWorker(finish);
    if (!isDone)
        _log->Tell("То же тем временем опубликовала другая копия сборщика. Сверяю всё заново");
    co_return isDone;
}

} // namespace Code
