#pragma once

#include "builder/files/WantedFile.h"
#include "platform/Task.h"

namespace Code {

class AsyncResourceLoaderService;
class JobLog;
class SilenceWatch;

// Brings what a job has asked for to its place: pictures as WebP, sounds as they come, animations unpacked.
class RegularDownloaderService
{
public:
    void Construct(AsyncResourceLoaderService& loader, SilenceWatch& silence, JobLog& log)
    {
        _loader = &loader;
        _silence = &silence;
        _log = &log;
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
    Task<> FetchFrom(std::shared_ptr<Job> job, std::stop_token token);
    Task<> Fetch(WantedFile file, std::stop_token token);
    Task<QByteArray> Load(WantedFile file, std::stop_token token);

    AsyncResourceLoaderService* _loader = nullptr;
    SilenceWatch* _silence = nullptr;
    JobLog* _log = nullptr;
};

} // namespace Code
