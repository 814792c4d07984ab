#include "story/gameplay/ChapterPictures.h"

#include "content/IAssetBundleService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/Log.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/StoryBanners.h"

namespace Code {

void ChapterPictures::Construct(
    OpenStory& open, StoryBanners& banners, IAssetBundleService& bundles, IAsyncSpriteCreateService& sprites)
{
    _open = &open;
    _banners = &banners;
    _bundles = &bundles;
    _sprites = &sprites;
}

Task<> ChapterPictures::LoadBackgroundBefore(std::stop_token token)
{
    const auto chapter = _open->currentChapter;
    _open->PreviousBackground = {};
    _open->PreviousBackgroundPos = chapter->backgroundPos;
    if (chapter->background.isEmpty())
        co_return;
    try {
        const auto background =
            _open->ContentDelivery == ContentDelivery::Bundles
                ? co_await Within(_bundles->GetPreviewBackgroundSprite(chapter->ContentId()), token)
                : co_await _sprites->CreateSpriteFromUrlAsync(chapter->background, AssetsGroups::Story, token);
        ThrowIfStopped(token);
        _open->PreviousBackground = background;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("The background of chapter %1 could not be loaded: %2").arg(chapter->id).arg(error.what()));
    }
}

Task<> ChapterPictures::LoadEndBanner(std::stop_token token)
{
    _open->EndStoryBanner = {};
    const auto banner = co_await _banners->LoadEndBanner(_open->currentStoryModel, token);
    ThrowIfStopped(token);
    _open->EndStoryBanner = banner;
}

} // namespace Code
