#pragma once

#include "builder/checks/TableHashes.h"
#include "platform/Container.h"
#include "platform/Event.h"

#include <QStringList>

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <set>

namespace Code {

class JobLog;
class RequestService;

// Reads the content server's tables for the tool. What doesn't fit is told all at once, with its line and record.
class TablesReview : public IInitializable
{
public:
    void Construct(RequestService& requests, const JobLog& log)
    {
        _requests = &requests;
        _log = &log;
    }
    void Initialize() override;

    // The names of tables that were read in spite of their mistakes: a job may check the rest of them, but builds
    // nothing from them.
    using Broken = std::set<QString>;
    // As long as somebody holds the result, such tables are read, and values that don't fit get their defaults.
    // Otherwise reading them fails.
    std::shared_ptr<const Broken> ReadOn();

    // All tables that are read as long as somebody holds the result.
    std::shared_ptr<const TableHashes> Note();

private:
    struct Notes
    {
        QStringList Mistakes; // with these nothing is built from the table
        QStringList Remarks;
        QString Table; // the one that the server has really given: without a translation that is another language's
        QString Hash;
    };
    // Answers are read on workers, too, which may outlive the tool.
    struct Shelf
    {
        std::mutex Noting;
        std::map<QString, Notes> ByUrl;
        std::map<QString, std::map<size_t, QString>> Versions; // by table: names of its translations, by their hashes
        std::atomic<int> Readers = 0;
    };
    static void Read(
        Shelf& shelf, const QString& url, const QByteArray& answer, const std::function<void(const QByteArray&)>& read);
    void Tell(const QString& url);

    RequestService* _requests = nullptr;
    const JobLog* _log = nullptr;
    Subscription _completed;
    std::vector<std::weak_ptr<Broken>> _readers;
    std::vector<std::weak_ptr<TableHashes>> _noting;
    const std::shared_ptr<Shelf> _shelf = std::make_shared<Shelf>();
};

} // namespace Code
