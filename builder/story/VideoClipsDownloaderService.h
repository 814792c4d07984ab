#pragma once

#include "builder/story/StoryJob.h"
#include "platform/Task.h"

namespace Code {

class AsyncResourceLoaderService;
class IConnect;
class SeenParts;
class Workplace;
struct BuilderSettings;
struct VideoClipRow;

// The films of a story: which slide has which, and their bundles.
class VideoClipsDownloaderService
{
public:
    void Construct(AsyncResourceLoaderService& loader, IConnect& connect, const BuilderSettings& settings,
        const Workplace& workplace);
    Task<> Download(const SeenParts& seen, StoryJob& job, TextFiles& texts, std::stop_token token);

private:
    // Both return the address of the film's bundle. When the film can't be had, FetchFilm throws, and TryFetchFilm
    // notes it as missing and returns an empty address.
    Task<QString> TryFetchFilm(VideoClipRow row, bool isSpare, StoryJob& job, std::stop_token token);
    Task<QString> FetchFilm(VideoClipRow row, std::stop_token token);

    AsyncResourceLoaderService* _loader = nullptr;
    IConnect* _connect = nullptr;
    const BuilderSettings* _settings = nullptr;
    const Workplace* _workplace = nullptr;
};

} // namespace Code
