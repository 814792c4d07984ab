#pragma once

#include "builder/files/WantedFile.h"
#include "builder/legacy/LegacyManifests.h"
#include "platform/Task.h"
#include "story/model/ContentRequests.h"

namespace Code {

class BundleAddresses;
class IChaptersDtoService;
class ILocalizationManager;
class ISeasonsDtoService;
class IStoriesDtoService;
class JobLog;
class PublishedBundles;
class RegularDownloaderService;
struct StoryDto;

// The menu's and the outfits' files in the form that an older game reads. Nobody publishes them.
class LegacyFiles
{
public:
    void Construct(ILocalizationManager& localizationManager, IStoriesDtoService& stories, ISeasonsDtoService& seasons,
        IChaptersDtoService& chapters, const IAppServerService& appServerService, IRequestService& requestService,
        RegularDownloaderService& downloader, PublishedBundles& published, const BundleAddresses& addresses,
        JobLog& log);

    // What players can't see yet, and is written all the same.
    struct Hidden
    {
        bool Stories = false;
        bool Chapters = false;
    };
    // Texts of stories and chapters, the pictures and the music of cards and seasons, "MainMenuManifest.json".
    Task<> DownloadMainMenuFiles(QString outputFolderPath, Hidden with, std::stop_token token);
    // Names of outfits, packs and those who wear them, "OutfitSetsMaifest.json".
    Task<> DownloadOutfitSetsFiles(QString outputFolderPath, std::stop_token token);

private:
    Task<std::vector<StoryDto>> GetStories(QString locale, std::stop_token token) const;
    Task<> DownloadPictures(
        QString folder, bool withHiddenStories, uint32_t version, MainMenuManifest manifest, std::stop_token token);

    ILocalizationManager* _localizationManager = nullptr;
    IStoriesDtoService* _stories = nullptr;
    ISeasonsDtoService* _seasons = nullptr;
    IChaptersDtoService* _chapters = nullptr;
    ContentRequests _content;
    RegularDownloaderService* _downloader = nullptr;
    PublishedBundles* _published = nullptr;
    const BundleAddresses* _addresses = nullptr;
    JobLog* _log = nullptr;
};

} // namespace Code
