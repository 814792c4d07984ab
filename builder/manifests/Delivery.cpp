#include "builder/manifests/Delivery.h"

#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"
#include "builder/manifests/BuildOrder.h"
#include "platform/Log.h"

namespace Code {

namespace {

constexpr auto Patience = std::chrono::minutes(10);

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

Delivery::Delivery(SharedFolder players, SharedFolder own, QString list, std::shared_ptr<QFile> lock)
    : _players(std::move(players)), _own(std::move(own)), _list(std::move(list)), _notes(_list + ".new"),
      _asidePath(FolderOf(_list) + ".new"), _aside(_players.In(_asidePath)), _lock(std::move(lock))
{
}

Delivery::~Delivery()
{
    try {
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
    _added.clear();
}

void Delivery::Add(const QString& address, const QByteArray& bundle, const std::stop_token& stop)
{
    if (_aside.Read(address, stop) != bundle)
        _aside.Write(address, bundle, stop);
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
    std::ranges::set_difference(addresses, known, std::back_inserter(moving.Addresses));
    try {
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
    } catch (const JsonError& error) { // they prove nothing
        Log::Error(error.what());
    }
    std::erase_if(moving.Addresses, [this](const QString& address) {
        return _aside.Has(address) || !_players.Has(address); // it was never moved, or is back
    });
    if (moving.Before == _players.EditionOf(_list)) // else devices may go by them
        _aside.MoveHere(moving.Addresses, _players);
    _players.Remove(_notes);
}

Task<std::shared_ptr<QFile>> Deliveries::WaitForTurn(std::stop_token token) const
{
    return WaitForLock(_workplace->Published().Path(), Patience, std::move(token), [this] {
        _log->Tell(
            QString("В «%1» публикует другая копия сборщика. Жду, пока она закончит").arg(_workplace->Catalogue()));
    });
}

Task<std::shared_ptr<Delivery>> Deliveries::Begin(QString list, QString name, std::stop_token token) const
{
    const auto players = _workplace->Published(), own = _workplace->OwnPublished();
    players.Make();
    const auto lock = co_await WaitForLock(players.Path() + '/' + FolderOf(list), Patience, token,
        [=, this] { _log->Tell("Это уже публикует другая копия сборщика. Жду, пока она закончит: " + name); });
    const auto delivery = std::make_shared<Delivery>(players, own, list, lock);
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
