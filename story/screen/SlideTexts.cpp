/*
 * Finds the words for slides, answers and things in the current language, then puts the hero's
 * name into them. Two lookups do the work and differ in what a missing translation means: Find
 * gives an empty text, FindOrOwn falls back on the text in the model. Content delivered by the
 * server skips the tables in both, and its own text is used as it is.
 */
#include "story/screen/SlideTexts.h"

#include "content/IAssetBundleService.h"
#include "content/bundles/TextTables.h"
#include "core/ILocalizationManager.h"
#include "platform/Text.h"
#include "story/SpecialCharReplaceService.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/SlideTextTables.h"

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
    // The name the hero bears is shown only for the main character, with an id other than 0, and
    // only once there is one. In all other cases the slide's own speaker is looked up.
    const bool isHero = slide.character.id != 0 && slide.character.main && !_open->HeroName.isEmpty();
    return {isHero ? PlainInMarkup(_open->HeroName) : ReplaceHeroName(GetSpeakerName(slide)),
        ReplaceHeroName(Find(slide, &SlideModel::text, slide.id)), slide.character.id != 0};
}

QString SlideTexts::GetPlateText(const SlideModel& slide) const
{
    return ReplaceHeroName(Find(slide, &SlideModel::plate, slide.id));
}

// Works on its own copy and returns it, so a caller who wants the translation has to take the
// result.
ChoiceModel SlideTexts::Translate(ChoiceModel choice) const
{
    choice.text = ReplaceHeroName(FindOrOwn(choice, &ChoiceModel::text, choice.id));
    choice.plate = ReplaceHeroName(FindOrOwn(choice, &ChoiceModel::plate, choice.id));
    return choice;
}

// The notice and the text are looked up by the choice's id. The item's name is handed on as it
// stands.
ItemTexts SlideTexts::GetItemTexts(const ItemChoiceModel& choice, const ItemModel& item) const
{
    return {ReplaceHeroName(FindOrOwn(choice, &ItemChoiceModel::Plate, choice.Id)),
        ReplaceHeroName(FindOrOwn(choice, &ItemChoiceModel::Text, choice.Id)), item.Name};
}

QString SlideTexts::ReplaceHeroName(const QString& text) const
{
    return _names->ReplaceOnHeroName(text);
}

QString SlideTexts::GetSpeakerName(const SlideModel& slide) const
{
    // Trimmed, so that a name of mere blanks counts as none and speaker_name takes its place. Both
    // are looked up by the slide's id, not by the character's.
    const auto name = Find(slide.character, &SlideCharacterModel::name, slide.id).trimmed();
    return name.isEmpty() ? Find(slide, &SlideModel::speaker_name, slide.id).trimmed() : name;
}

template <class Owner>
QString SlideTexts::Find(const Owner& owner, QString Owner::* text, int id) const
{
    const auto& own = owner.*text;
    // An empty text in the model means there is nothing to say, so the table isn't asked at all.
    if (own.isEmpty() || _open->ContentDelivery == ContentDelivery::Server)
        return own;
    const auto found = _assetBundles->GetText(SlideTextTables::TableOf(text), id, _localization->CurrentLocaleCode());
    // The marker for a missing entry must not reach the screen. As an empty text it also lets
    // GetSpeakerName go on to speaker_name.
    return found == TextTables::NoLocalization ? QString() : found;
}

template <class Owner>
QString SlideTexts::FindOrOwn(const Owner& owner, QString Owner::* text, int id) const
{
    const auto& own = owner.*text;
    const auto locale = _localization->CurrentLocaleCode();
    // The model's own text serves for the Russian locale, so no table is needed there.
    if (own.isEmpty() || _open->ContentDelivery == ContentDelivery::Server || locale == _localization->RuLocaleCode())
        return own;
    const auto found = _assetBundles->GetText(SlideTextTables::TableOf(text), id, locale);
    // If the model says "Yes" and the table has no entry, or an empty one, the result is "Yes",
    // where Find would give an empty text for the missing entry.
    return found.isEmpty() || found == TextTables::NoLocalization ? own : found;
}

} // namespace Code
