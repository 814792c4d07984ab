#pragma once

#include "core/Optional.h"
#include "save/StorySaveRecords.h"
#include "story/model/Models.h"

namespace Code {

class IAssetBundleService;
class ILocalizationManager;
struct OpenStory;
struct SlideModel;

// Whom the open story is about, and what she is called.
class StoryHero
{
public:
    void Construct(OpenStory& open, const IAssetBundleService& bundles, const ILocalizationManager& localization);

    // False when none of the story's people is marked as its hero.
    bool Find();
    void TakeName(const Optional<StorySave>& save);
    // An empty one changes nothing.
    void UpdateHeroName(const QString& name);
    // Finds what she is called until the player names her, in the language that is chosen now.
    void FindDefaultName(OpenStory& open) const;

private:
    QString GetNameOn(const OpenStory& open, const SlideModel& slide, const QString& locale) const;

    OpenStory* _open = nullptr;
    const IAssetBundleService* _bundles = nullptr;
    const ILocalizationManager* _localization = nullptr;
};

} // namespace Code
