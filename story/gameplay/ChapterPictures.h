#pragma once

#include "platform/Task.h"

namespace Code {

class IAssetBundleService;
class IAsyncSpriteCreateService;
class LoadedStory;
class StoryBanners;
struct OpenStory;

// What is seen before the open chapter's first slide, and after its last.
class ChapterPictures
{
public:
    void Construct(StoryBanners& banners, IAssetBundleService& bundles, IAsyncSpriteCreateService& sprites);

    Task<> LoadBackgroundBefore(std::shared_ptr<LoadedStory> story, std::stop_token token);
    Task<> LoadEndBanner(std::shared_ptr<LoadedStory> story, std::stop_token token);

private:
    StoryBanners* _banners = nullptr;
    IAssetBundleService* _bundles = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
};

} // namespace Code
