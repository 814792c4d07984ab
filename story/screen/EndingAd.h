#pragma once

#include "platform/Task.h"
#include "story/model/ChapterModel.h"

#include <optional>

namespace Code {

class IChapterAds;
class IPopupBuilderService;
struct OpenStory;

// The advertisement that a chapter's end offers for a few donuts, where there are such.
class EndingAd
{
public:
    void Construct(IChapterAds* ads, const OpenStory& open, IPopupBuilderService& popups);

    // What it brings; nothing when there is none to watch.
    Task<std::optional<int>> FindBonus(Shared<ChapterModel> chapter) const;
    // True when it has paid: a chapter pays for one. Otherwise the player has been told, or has closed it.
    Task<bool> Watch(Shared<ChapterModel> chapter);
    // Shows the advertisement that may come between two chapters.
    Task<> ShowBefore(Shared<ChapterModel> next);

private:
    IChapterAds* _ads = nullptr;
    const OpenStory* _open = nullptr;
    IPopupBuilderService* _popups = nullptr;
};

} // namespace Code
