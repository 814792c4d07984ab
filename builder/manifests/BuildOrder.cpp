/*
 * Keeps one counter for all platforms in a file of the shared folder, and beside each list the
 * notes on when its bundles were read. Numbers are drawn under the counter's lock, and published
 * bundles without a note get one at the same time. Notes carry the counter's id, and those with
 * another id count as empty.
 */
#include "builder/manifests/BuildOrder.h"

#include "builder/common/ReadNotes.h"
#include "builder/common/TakeLock.h"
#include "builder/common/Workplace.h"

#include <QDir>
#include <QUuid>

namespace Code {

namespace {

const QString CounterFile = "builds.json";

struct Counter
{
    QString Id{}; // the numbers of another folder's counter mean nothing here
    uint32_t Last = 0;
};
BOOST_DESCRIBE_STRUCT(Counter, (), (Id, Last))

// Whatever the list is of, a bundle in it has an address, or else a name, that no other one gets.
void FindBundles(const Json::Value& list, QStringList& bundles)
{
    // The address wins over the name when both are there. Members are searched as well, so nested
    // lists such as those of chapters are covered.
    const auto name = list[list.Has(u"Url") ? "Url" : "BundleName"].Text();
    if (!name.isEmpty())
        bundles += name;
    for (const auto& [key, member] : list.Members())
        FindBundles(member, bundles);
    for (const auto& item : list.Items())
        FindBundles(item, bundles);
}

} // namespace

QString BuildOrder::PlaceOfCounter() const
{
    return _workplace->OfAllPlatforms().Path() + '/' + CounterFile;
}

Task<uint32_t> BuildOrder::NextAfterPublished(QString list, std::stop_token token) const
{
    const auto folder = _workplace->OfAllPlatforms();
    folder.Make();
    // Held until the coroutine ends, so the notes of published bundles are written under it, too.
    const auto lock = co_await WaitForLock(PlaceOfCounter(), 10s, token);
    auto counter = ReadNotes<Counter>(folder, CounterFile, *_log);
    if (counter.Id.isEmpty())
        counter.Id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    // Draws two numbers: if the last was 7, published bundles without a note get 8 and the caller
    // gets 9, so its build counts as begun after they had ended.
    const auto ofPublished = ++counter.Last;
    ++counter.Last;
    // Must be written before the notes: `Read` takes the id from this file, and a newly created
    // one would otherwise be missing there.
    folder.Write(CounterFile, Json::Write(counter));
    NumberPublished(list, ofPublished);
    co_return counter.Last;
}

uint32_t BuildOrder::Last() const
{
    return ReadNotes<Counter>(_workplace->OfAllPlatforms(), CounterFile, *_log).Last;
}

// Gives it to all that players of any platform have without one.
void BuildOrder::NumberPublished(const QString& list, uint32_t number) const
{
    // Each folder beside the counter is taken for a platform; those that don't have the list are
    // skipped.
    for (const auto& platform : QDir(_workplace->OfAllPlatforms().Path()).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
    {
        const auto published = _workplace->OwnPublished(platform);
        if (!published.Has(list))
            continue;
        QStringList bundles;
        try {
            FindBundles(Json::Read<Json::Value>(published.Read(list)).value_or(Json::Value()), bundles);
        } catch (const JsonError&) { // named by whoever goes by what it says
            continue;
        }
        auto readings = Read(published, list);
        bool isChanged = false;
        // `try_emplace` leaves a bundle's existing reading alone, and the file is written only if
        // something was added.
        for (const auto& bundle : bundles)
            isChanged |= readings.Entries.try_emplace(bundle, Reading{number, number, number, true}).second;
        if (isChanged)
            published.Write(NotesOf(list), Json::Write(readings));
    }
}

Readings BuildOrder::Read(const SharedFolder& folder, const QString& list) const
{
    const auto counter = ReadNotes<Counter>(_workplace->OfAllPlatforms(), CounterFile, *_log).Id;
    auto readings = ReadNotes<Readings>(folder, NotesOf(list), *_log);
    // With another id the entries are dropped, but the current id is set, so that what the caller
    // adds and saves is valid from then on.
    return readings.Counter == counter ? readings : Readings{counter};
}

Readings BuildOrder::Made(const QString& list) const
{
    return Read(SharedFolder(_workplace->OutputFolder()), list);
}

Readings BuildOrder::Published(const QString& list) const
{
    return Read(_workplace->OwnPublished(), list);
}

void BuildOrder::NoteMade(const QString& list, const Readings& readings) const
{
    SharedFolder(_workplace->OutputFolder()).Write(NotesOf(list), Json::Write(readings));
}

} // namespace Code
