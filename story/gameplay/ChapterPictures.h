#pragma once

#include "platform/Task.h"

namespace Code {

class IAssetBundleService;
class IAsyncSpriteCreateService;
class StoryBanners;
struct OpenStory;

// What is seen before the open chapter's first slide, and after its last.
class ChapterPictures
{
public:
    void Construct(
        OpenStory& open, StoryBanners& banners, IAssetBundleService& bundles, IAsyncSpriteCreateService& sprites);

    Task<> LoadBackgroundBefore(std::stop_token token);
    Task<> LoadEndBanner(std::stop_token token);

private:
    OpenStory* _open = nullptr;
    StoryBanners* _banners = nullptr;
    IAssetBundleService* _bundles = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
};

} // namespace Code
