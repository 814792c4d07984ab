/*
 * Divides a story's required clothes into those worn on the given slides, for which it waits, and
 * the rest, which it leaves in story->Rest. It goes from slides to their characters, from these to
 * the pictures of what they wear, and from the pictures to bundle names.
 */
#include "content/bundles/BundledClothes.h"

#include "content/bundles/BundleWaits.h"
#include "content/bundles/WornClothes.h"
#include "save/WardrobeSaves.h"

#include <set>

namespace Code {

void BundledClothes::Construct(BundleWaits& waits, WardrobeSaves& saves)
{
    _waits = &waits;
    _saves = &saves;
}

Task<> BundledClothes::Fetch(std::shared_ptr<StoryBundles> story, std::shared_ptr<ChapterBundles> chapter,
    std::vector<int> slides, Progress progress, std::stop_token token)
{
    std::set<int> people;
    for (const int id : slides)
        if (const auto slide = std::ranges::find(*chapter->Configs.Slides, id, &SlideDto::id); slide->character)
            people.insert(slide->character->id);
    std::set<QString> worn;
    for (const auto& picture : PicturesOfWornClothes(story->Configs, story->Slot, people, *_saves))
        worn.insert(BundleOf(picture));
    const auto isNeededNow = [&](const AssetBundlesData& entry) {
        // The entry's name is lowered for the comparison, so BundleOf has to give lower case.
        return slides.empty() || worn.contains(entry.BundleName.toLower());
    };
    const auto all =
        Select(story->Manifest->CommonBundles, [](const auto& e) { return IsRequired(e) && IsClothes(e); });
    // Set before the wait, so that the rest is known even if the wait is cancelled.
    story->Rest = Select(all, std::not_fn(isNeededNow));
    co_await _waits->FetchPictures(story, Select(all, isNeededNow), progress, token);
}

} // namespace Code
