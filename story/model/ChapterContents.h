#pragma once

#include "content/Underway.h"
#include "core/AppSettingsConfig.h"
#include "save/StorySlot.h"
#include "story/model/ContentRequests.h"
#include "story/model/ReadingPlace.h"

namespace Code {

class ChaptersModelsStorage;
class ILocalizationManager;
class ISlotsProgress;
class StoryManifests;
struct ChapterBundlesData;
struct StoryBundlesManifest;

// Finds where a reader stands when only the slides that the chapters have today can tell, and fetches these from the
// server. Only a story's page, the end of a chapter and the opening of a story wait for that. Everybody else goes by
// what is known already.
class ChapterContents
{
public:
    void Construct(const AppSettingsConfig& settings, IAppServerService& server, IRequestService& requests,
        ChaptersModelsStorage& chapters, const ISlotsProgress& slotsService, const ILocalizationManager& localization,
        StoryManifests* manifests);

    // Checks what a story's page offers before the player pays a cup for it. True when something has changed: another
    // chapter comes next, or none, or it is paid already.
    Task<bool> LookAhead(StorySlot slot, std::stop_token stop);

    // The same for a menu, which shows many stories: asks only where the known slides leave a doubt.
    Task<bool> SettleDoubt(StorySlot slot, std::stop_token stop);

    // `opened` says which chapter the caller is about to open (Next or Current), null for none. Opening it loads its
    // slides anyway, so they aren't fetched here.
    Task<ReadingPlace> FindPlace(
        Chapters chapters, StorySlot slot, Shared<ChapterModel> ReadingPlace::* opened, std::stop_token stop);
    // For a player who restarts a chapter: returns it under the id of the first save that has to be given up for that.
    Task<Shared<ChapterModel>> FindRestart(StorySlot slot, Shared<ChapterModel> chapter, std::stop_token stop);
    // What they will read first after that: `restart` is what FindRestart has returned. Empty when nothing can be
    // begun.
    Task<Shared<ChapterModel>> FindBeginning(StorySlot slot, Shared<ChapterModel> restart, std::stop_token stop);
    // Asks for the slides of a chapter whether they are known or not. False when they can't be had.
    Task<bool> Ask(Shared<ChapterModel> chapter, std::stop_token stop);
    void LearnOpened(const ChapterModel& chapter, SlideLinks slides);
    Task<> LearnFollowing(StorySlot slot, Shared<ChapterModel> chapter);
    // Learns the slides of a chapter from what is published of it, perhaps under an older id. What the content server
    // has told of it counts more, as that is newer, unless the reader has come to the end of the published version:
    // nobody can read yet what the server has beyond it. They go on with the next chapter then. If that was joined to
    // this one, they wait until it is published.
    void LearnPublished(const ChapterModel& chapter, const ChapterBundlesData& published, const Chapters& chapters,
        StorySlot slot, SlideLinks slides);
    // Whether the slot's reader finds what they are about to read in bundles.
    bool IsPublished(const StoryBundlesManifest& manifest, StorySlot slot, const ChapterModel& chapter) const;
    // Asks no server.
    ReadingPlace FindKnownPlace(const Chapters& chapters, StorySlot slot) const;

private:
    // Asks for whatever `find` would have to know to be certain, but for what is opened anyway.
    Task<ReadingPlace> AskFor(
        std::function<ReadingPlace()> find, Shared<ChapterModel> ReadingPlace::* opened, std::stop_token stop);
    // Adds the chapter to `refused` when its slides can't be had, so that nobody asks for them again and again.
    Task<> AskOnce(Shared<ChapterModel> chapter, std::set<int>& refused, std::stop_token stop);
    // The studio may have moved these slides from another chapter, and not have published that yet. Chapters whose
    // bundles still have them are asked for, too: else it would seem that the story's chapters number their slides
    // alike. Where they do, what is published goes on counting.
    Task<> AskWhetherMoved(const SlideLinks& slides, std::stop_token stop);
    bool HasRead(StorySlot slot, const ChapterModel& chapter, const std::set<int>& slides) const;

    ContentRequests _content;
    const AppSettingsConfig* _settings = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    const ISlotsProgress* _slotsService = nullptr;
    const ILocalizationManager* _localization = nullptr;
    struct Published
    {
        StorySlot Slot;
        uint32_t Version = 0;
        SlideLinks Slides{};
        Shared<ChapterModel> Chapter{};
        bool IsAllRead = false; // then nobody needs to know what the server has beyond it
    };
    StoryManifests* _manifests = nullptr;
    std::map<int, Published> _published; // by ContentId: chapters whose slides are known from their bundles
    Underway _underway;
};

} // namespace Code
