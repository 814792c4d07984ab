#pragma once

#include "story/screen/IReplicaWidget.h"

namespace Code {

class IAssetBundleService;
class IGameplayService;
class ILocalizationManager;
class SpecialCharReplaceService;

// What is said on a slide, in the player's language where the content has it, with the hero's name put in.
class SlideTexts
{
public:
    void Construct(IGameplayService& gameplay, IAssetBundleService& assetBundles, ILocalizationManager& localization,
        SpecialCharReplaceService& names);

    ReplicaModel CreateReplicaModel(const SlideModel& slide) const;
    QString GetPlateText(const SlideModel& slide) const;
    QString ReplaceHeroName(const QString& text) const;

private:
    QString GetSpeakerName(const SlideModel& slide) const;
    // From the chapter's table, or what the slide itself says.
    QString Find(const QString& table, const SlideModel& slide, const QString& own) const;

    IGameplayService* _gameplay = nullptr;
    IAssetBundleService* _assetBundles = nullptr;
    ILocalizationManager* _localization = nullptr;
    SpecialCharReplaceService* _names = nullptr;
};

} // namespace Code
