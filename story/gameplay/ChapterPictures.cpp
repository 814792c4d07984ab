/*
 * Fetches the pictures shown around a chapter and stores them in the story that the caller passes
 * in. Both loads clear the old picture before their first wait and check the token again after it,
 * so one that was called off writes nothing late. A background that fails is only logged, while an
 * error from the end banner reaches the caller.
 */
#include "story/gameplay/ChapterPictures.h"

#include "content/IAssetBundleService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/Log.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/StoryBanners.h"

namespace Code {

void ChapterPictures::Construct(StoryBanners& banners, IAssetBundleService& bundles, IAsyncSpriteCreateService& sprites)
{
    _banners = &banners;
    _bundles = &bundles;
    _sprites = &sprites;
}

Task<> ChapterPictures::LoadBackgroundBefore(std::shared_ptr<LoadedStory> story, std::stop_token token)
{
    const auto chapter = story->Known().currentChapter;
    story->Known().PreviousBackground = {};
    story->Known().PreviousBackgroundPos = chapter->backgroundPos;
    if (chapter->background.isEmpty())
        co_return;
    try {
        const auto background =
            story->Known().ContentDelivery == ContentDelivery::Bundles
                ? co_await Within(_bundles->GetPreviewBackgroundSprite(chapter->ContentId()), token)
                : co_await _sprites->CreateSpriteFromUrlAsync(chapter->background, AssetsGroups::Story, token);
        ThrowIfStopped(token);
        story->Known().PreviousBackground = background;
    } catch (const Cancelled&) {
        // Being called off isn't a failed picture, so it goes on to the caller. Other errors end
        // in the log, and the chapter opens with the background left empty.
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("The background of chapter %1 could not be loaded: %2").arg(chapter->id).arg(error.what()));
    }
}

Task<> ChapterPictures::LoadEndBanner(std::shared_ptr<LoadedStory> story, std::stop_token token)
{
    story->Known().EndStoryBanner = {};
    const auto banner = co_await _banners->LoadEndBanner(story->Known().currentStoryModel, token);
    ThrowIfStopped(token);
    story->Known().EndStoryBanner = banner;
}

} // namespace Code
