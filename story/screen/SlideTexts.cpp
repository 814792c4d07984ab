#include "story/screen/SlideTexts.h"

#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "story/SpecialCharReplaceService.h"
#include "story/gameplay/IGameplayService.h"

namespace Code {

void SlideTexts::Construct(IGameplayService& gameplay, IAssetBundleService& assetBundles,
    ILocalizationManager& localization, SpecialCharReplaceService& names)
{
    _gameplay = &gameplay;
    _assetBundles = &assetBundles;
    _localization = &localization;
    _names = &names;
}

ReplicaModel SlideTexts::CreateReplicaModel(const SlideModel& slide) const
{
    const bool isHero = slide.character.id != 0 && slide.character.main && !_gameplay->HeroName().isEmpty();
    return {isHero ? _gameplay->HeroName() : GetSpeakerName(slide),
        ReplaceHeroName(Find("replicas", slide, slide.text)), slide.character.id != 0};
}

QString SlideTexts::GetPlateText(const SlideModel& slide) const
{
    return slide.plate.isEmpty() ? QString() : ReplaceHeroName(Find("popup", slide, slide.plate));
}

QString SlideTexts::ReplaceHeroName(const QString& text) const
{
    return _names->ReplaceOnHeroName(text);
}

QString SlideTexts::GetSpeakerName(const SlideModel& slide) const
{
    QString name;
    if (!slide.character.name.isEmpty())
        name = Find("characters", slide, slide.character.name);
    if (name.isEmpty() || name == IAssetBundleService::NoLocalization)
        name = Find("speakers", slide, slide.speaker_name);
    return name == IAssetBundleService::NoLocalization ? QString() : name;
}

QString SlideTexts::Find(const QString& table, const SlideModel& slide, const QString& own) const
{
    if (_gameplay->ContentDelivery() == ContentDelivery::Server)
        return own;
    const auto text = _assetBundles->GetText(table, slide.id, _localization->CurrentLocaleCode());
    return text == IAssetBundleService::NoLocalization
               ? _assetBundles->GetText(table, slide.id, _localization->RuLocaleCode())
               : text;
}

} // namespace Code
