#pragma once

#include "platform/Download.h"

#include <QString>

#include <deque>
#include <map>
#include <set>

namespace Code {

class AsyncResourceLoaderService;
class CachedFiles;
class FileCacheService;
class INetworkService;

// Writers correct pictures, sounds and animations under their old names. So the server is asked once in a run about
// each file that the device has and the content names, after everything that somebody waits for. The old file stays
// until the new one has come as a whole; then the new one is used for whatever is shown next.
class FileCorrections
{
public:
    struct File
    {
        QString Src, Path; // at the server and on the device
        qint64 MostBytes;
        // Puts these bytes in its place. False when they are what was there; throws when nothing can be made of them.
        std::function<Task<bool>(QByteArray bytes)> Replace;
    };

    ~FileCorrections() { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }
    void Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService, CachedFiles& files,
        INetworkService& network);

    void LookAfter(File file);
    void AskFirst(const std::vector<QString>& paths);
    // Notes which version of a file has just come: the server needn't be asked about it any more.
    void Remember(const QString& src, const QString& path, const QByteArray& mark);

    // The name by which to keep what was made of a file, given its path or its source. It changes when the file is
    // corrected, so that nothing old is shown.
    QString EditionOf(const QString& file) const { return _corrected.contains(file) ? file + "#corrected" : file; }
    // Ends when a new version has come; cancelled once none can come in this run.
    Task<> UntilCorrected(const QString& path) const;

private:
    struct Question
    {
        File About;
        TaskSource<> Corrected{};
        Seconds Pause = 10s;
    };

    void AskSoon(const QString& path);
    Task<> AskForAll();
    Task<> Ask(File file);
    Task<> Take(File file, FileAnswer newer);
    Task<> AskLater(QString path);
    void EndQuestion(const QString& path);

    AsyncResourceLoaderService* _loader = nullptr;
    FileCacheService* _fileCacheService = nullptr;
    CachedFiles* _files = nullptr;
    INetworkService* _network = nullptr;
    std::map<QString, Question> _open; // by path, as the next two
    std::deque<QString> _next;
    std::set<QString> _answered;
    std::set<QString> _corrected; // by path and by source
    bool _isAsking = false;
    std::stop_source _life;
};

} // namespace Code
