#pragma once

#include "builder/files/WantedFile.h"
#include "content/AsyncResourceLoaderService.h"

#include <QScopeGuard>
#include <QTemporaryDir>

#include <map>

namespace Code {

class JobLog;
class SilenceWatch;

// Brings what a job has asked for to its place: pictures as WebP, sounds as they come, animations unpacked. A picture
// or sound that all chapters have is decoded once, as long as it stays the same on the server. One with a flaw is
// looked at each time, so that whoever needs it is told.
class RegularDownloaderService
{
public:
    void Construct(AsyncResourceLoaderService& loader, SilenceWatch& silence, JobLog& log)
    {
        _loader = &loader;
        _silence = &silence;
        _log = &log;
    }

    // As long as the result lives, the server is asked for each file once, and what is made of it is as it was then.
    [[nodiscard]] auto AskOnce()
    {
        _run = ++_runs;
        return qScopeGuard([this] { _run = 0; });
    }
    // Returns the files that couldn't be had; each is logged.
    Task<std::vector<WantedFile>> Download(std::vector<WantedFile> files, int atOnce, std::stop_token token);

private:
    struct Job
    {
        std::vector<WantedFile> waiting;
        int count = 0;
        int done = 0;
        std::vector<WantedFile> missing;
    };
    struct Made
    {
        QByteArray Mark; // of the version that it was made of
        QString Path;
        int Run = 0; // in which the server had that version
    };
    Task<> FetchFrom(std::shared_ptr<Job> job, std::stop_token token);
    Task<> Fetch(WantedFile file, std::stop_token token);
    Task<> FetchAnimation(WantedFile file, std::stop_token token);
    Task<LoadedFile> Load(WantedFile file, std::stop_token token);
    // Whether the server still has the version of which something was made.
    Task<bool> IsSame(WantedFile file, Made made, std::stop_token token) const;

    AsyncResourceLoaderService* _loader = nullptr;
    SilenceWatch* _silence = nullptr;
    JobLog* _log = nullptr;

    std::map<std::tuple<QString, FileKind, int>, Made> _made; // by source, kind and largest size
    const QTemporaryDir _kept;                                // links: jobs move and delete their own files
    int _count = 0, _runs = 0, _run = 0;
};

} // namespace Code
