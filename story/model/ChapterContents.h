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

// Asks for the slides of chapters as far as only they tell where a reader stands. Only a story's page, a chapter's end
// and whoever opens a story do that; all others go by what is known.
class ChapterContents
{
public:
    void Construct(const AppSettingsConfig& settings, IAppServerService& server, IRequestService& requests,
        ChaptersModelsStorage& chapters, const ISlotsProgress& slotsService, const ILocalizationManager& localization,
        StoryManifests* manifests);

    // True when something else comes next than was offered, or nothing: before that costs a cup.
    Task<bool> LookAhead(StorySlot slot, std::stop_token stop) const;

    // For whoever opens Next, or Current: that chapter's slides are loaded then, and needn't be asked for.
    Task<ReadingPlace> FindPlace(
        Chapters chapters, StorySlot slot, Shared<ChapterModel> ReadingPlace::* opened, std::stop_token stop) const;
    // For whoever begins it anew.
    Task<Shared<ChapterModel>> FindRestart(StorySlot slot, Shared<ChapterModel> chapter, std::stop_token stop) const;
    void Learn(const ChapterModel& chapter, SlideLinks slides) const;
    Task<> LearnFollowing(StorySlot slot, Shared<ChapterModel> chapter) const;
    // From bundles: the studio may have changed the chapter since. That counts, unless it adds what can't be read yet.
    // Whoever has finished it goes on behind it, but waits for a chapter that was joined to it.
    void LearnPublished(const ChapterModel& chapter, uint32_t version, const Chapters& chapters, StorySlot slot,
        SlideLinks slides) const;
    // By what is known.
    ReadingPlace FindKnownPlace(const Chapters& chapters, StorySlot slot) const;

private:
    // What is refused isn't asked for again.
    Task<> AskOnce(Shared<ChapterModel> chapter, std::set<int>& refused, std::stop_token stop) const;
    // False when there are none.
    Task<bool> Ask(Shared<ChapterModel> chapter, std::stop_token stop) const;

    ContentRequests _content;
    const AppSettingsConfig* _settings = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    const ISlotsProgress* _slotsService = nullptr;
    const ILocalizationManager* _localization = nullptr;
    struct Published
    {
        int StoryId = 0;
        uint32_t Version = 0;
        SlideLinks Slides{};
    };
    StoryManifests* _manifests = nullptr;
    mutable std::map<int, Published> _published; // of chapters that go on only in what isn't published yet
    mutable Underway _underway;
};

} // namespace Code
