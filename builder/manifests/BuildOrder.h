#pragma once

#include "builder/checks/TableHashes.h"
#include "builder/common/SharedFolder.h"
#include "platform/Json.h"
#include "platform/Task.h"

namespace Code {

class JobLog;
class Workplace;

// When the content was read for a bundle: numbers of the counter that all share who publish into one folder. 0 when
// nobody knows.
struct Reading
{
    uint32_t Begun = 0, Ended = 0;
    uint32_t Oldest = 0;        // the same as `Begun`, or earlier when something comes from the version before
    bool IsPublished = false;   // players have it, or had it
    TableHashes Tables{};       // from which it was built, if it is one of texts
    std::vector<QString> Off{}; // the switches that have kept some of their texts out
};
BOOST_DESCRIBE_STRUCT(Reading, (), (Begun, Ended, Oldest, IsPublished, Tables, Off))

// Of the bundles of a list, by their addresses or names, under which they never change.
struct Readings
{
    QString Counter{};
    OrderedMap<QString, Reading> Entries{};

    Reading Of(const QString& bundle) const
    {
        const auto found = Entries.find(bundle);
        return found == Entries.end() ? Reading() : found->second;
    }
};
BOOST_DESCRIBE_STRUCT(Readings, (), (Counter, Entries))

// Why a build doesn't reach players.
inline const QString IsOlderBuild = "у игроков другая сборка, а ваша начата до неё. Соберите ещё раз";

// Tells which of two builds has read the content later. Each machine has a clock and versions of its own, so all draw
// numbers from one counter: before they read, and once all is read. What players have gives way only to what was begun
// after that had ended.
class BuildOrder
{
public:
    void Construct(const Workplace& workplace, const JobLog& log)
    {
        _workplace = &workplace;
        _log = &log;
    }

    // Draws the next number. `list` is the one for which the content is read. What players have of it without a number
    // was published by a version of the tool that draws none: it gets the one before.
    Task<uint32_t> NextAfterPublished(QString list, std::stop_token token) const;
    // The last one that anybody has drawn.
    uint32_t Last() const;

    // Of what this tool has made, and of what players have in the content's own catalogue. They lie beside the lists.
    Readings Made(const QString& list) const;
    Readings Published(const QString& list) const;
    void NoteMade(const QString& list, const Readings& readings) const;
    // Its lock keeps others from drawing numbers. Whoever notes when published content was read holds it.
    QString PlaceOfCounter() const;

    static QString NotesOf(const QString& list) { return list + ".read"; }

private:
    void NumberPublished(const QString& list, uint32_t number) const;
    Readings Read(const SharedFolder& folder, const QString& list) const;

    const Workplace* _workplace = nullptr;
    const JobLog* _log = nullptr;
};

} // namespace Code
