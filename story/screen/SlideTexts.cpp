#include "story/screen/SlideTexts.h"

#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "platform/Log.h"
#include "platform/Text.h"
#include "story/SpecialCharReplaceService.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

void SlideTexts::Construct(const OpenStory& open, IAssetBundleService& assetBundles, ILocalizationManager& localization,
    SpecialCharReplaceService& names)
{
    _open = &open;
    _assetBundles = &assetBundles;
    _localization = &localization;
    _names = &names;
}

ReplicaModel SlideTexts::CreateReplicaModel(const SlideModel& slide) const
{
    const bool isHero = slide.character.id != 0 && slide.character.main && !_open->HeroName.isEmpty();
    return {isHero ? PlainInMarkup(_open->HeroName) : ReplaceHeroName(GetSpeakerName(slide)),
        ReplaceHeroName(Find("replicas", slide.id, slide.text)), slide.character.id != 0};
}

QString SlideTexts::GetPlateText(const SlideModel& slide) const
{
    return slide.plate.isEmpty() ? QString() : ReplaceHeroName(Find("popup", slide.id, slide.plate));
}

ChoiceModel SlideTexts::Translate(ChoiceModel choice) const
{
    choice.text = ReplaceHeroName(FindOrOwn("choices_new", choice.id, choice.text));
    choice.plate = ReplaceHeroName(FindOrOwn("choices_plate_new", choice.id, choice.plate));
    return choice;
}

ItemTexts SlideTexts::GetItemTexts(const ItemChoiceModel& choice, const ItemModel& item) const
{
    return {ReplaceHeroName(FindOrOwn("items_choices_plates", choice.Id, choice.Plate)),
        ReplaceHeroName(FindOrOwn("items_choices", choice.Id, choice.Text)),
        FindOrOwn("items_localized", item.Id, item.Name)};
}

QString SlideTexts::ReplaceHeroName(const QString& text) const
{
    return _names->ReplaceOnHeroName(text);
}

QString SlideTexts::GetSpeakerName(const SlideModel& slide) const
{
    const auto name = Find("characters", slide.id, slide.character.name).trimmed();
    return name.isEmpty() ? Find("speakers", slide.id, slide.speaker_name).trimmed() : name;
}

QString SlideTexts::Find(const QString& table, int id, const QString& own) const
{
    if (own.isEmpty() || _open->ContentDelivery == ContentDelivery::Server)
        return own;
    const auto text = _assetBundles->GetText(table, id, _localization->CurrentLocaleCode());
    if (text != IAssetBundleService::NoLocalization)
        return text;
    Log::Error(QString("There is no text for %1 in \"%2\"").arg(id).arg(table));
    return {};
}

QString SlideTexts::FindOrOwn(const QString& table, int id, const QString& own) const
{
    const auto locale = _localization->CurrentLocaleCode();
    if (own.isEmpty() || _open->ContentDelivery == ContentDelivery::Server || locale == _localization->RuLocaleCode())
        return own;
    const auto text = _assetBundles->GetText(table, id, locale);
    return text.isEmpty() || text == IAssetBundleService::NoLocalization ? own : text;
}

} // namespace Code
