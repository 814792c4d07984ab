/*
 * Finds the hero among the open story's characters and settles what she is called. Find needs the
 * characters and the slides in place, as it looks through both; it leaves the hero's model and the
 * id of a slide in the shared OpenStory. FindDefaultName reads these two, so it can run again
 * alone when the language changes. The player's own name is kept apart in HeroName, which only
 * TakeName and UpdateHeroName write here.
 */
#include "story/gameplay/StoryHero.h"

#include "characters/CharacterModel.h"
#include "content/IAssetBundleService.h"
#include "content/bundles/TextTables.h"
#include "core/ILocalizationManager.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/SlideTextTables.h"

#include <algorithm>

namespace Code {

void StoryHero::Construct(OpenStory& open, const IAssetBundleService& bundles, const ILocalizationManager& localization)
{
    _open = &open;
    _bundles = &bundles;
    _localization = &localization;
}

bool StoryHero::Find()
{
    // Cleared first, so that a search that finds nobody leaves no hero or slide from before.
    _open->SlideWithHero = 0;
    _open->MainCharacterModel = nullptr;
    if (const auto& characters = _open->CharactersModels)
        if (const auto hero = std::ranges::find_if(*characters, [](const auto& character) { return character->Main; });
            hero != characters->end())
            _open->MainCharacterModel = *hero;
    if (!_open->MainCharacterModel)
        return false;
    // The hero's default name is the one under which she first appears.
    const auto found = std::ranges::find_if(*_open->slides, [this](const auto& slide) {
        if (!slide || slide->character.id != _open->MainCharacterModel->Id)
            return false;
        // With bundles the base language decides, so the player's language doesn't change which
        // slide is found. A slide that calls her "..." is passed over.
        const auto name = GetNameOn(*_open, *slide, _localization->RuLocaleCode());
        return !name.isEmpty() && name != "...";
    });
    // Without such a slide the id stays 0, and FindDefaultName falls back to the character's own
    // name.
    if (found != _open->slides->end())
        _open->SlideWithHero = (*found)->id;
    FindDefaultName(*_open);
    return true;
}

// Null when the slide has none in that language.
QString StoryHero::GetNameOn(const OpenStory& open, const SlideModel& slide, const QString& locale) const
{
    // The name on a server slide is taken as it is, whatever the locale; only bundles are asked by
    // language.
    if (open.ContentDelivery == ContentDelivery::Server)
        return slide.character.name;
    const auto name = _bundles->GetText(SlideTextTables::TableOf(&SlideCharacterModel::name), slide.id, locale);
    return name == TextTables::NoLocalization ? QString() : name;
}

void StoryHero::TakeName(const Optional<StorySave>& save)
{
    if (!save.Exists() || !save.Value() || !save.Value()->GameData)
        return;
    // A saved name of nothing but blanks is empty once trimmed, and HeroName stays as it was.
    if (const auto name = save.Value()->GameData->heroName.trimmed(); !name.isEmpty())
        _open->HeroName = name;
}

void StoryHero::FindDefaultName(OpenStory& open) const
{
    // The last resort comes first: a name on the slide replaces it, in the player's language if
    // there is one, else in the base language.
    open.DefaultHeroName = open.MainCharacterModel ? open.MainCharacterModel->Name : QString();
    // The story's characters always come in the base language, its slides in the player's.
    if (const auto slide = open.SlideWithHero != 0 ? FindSlide(*open.slides, open.SlideWithHero) : nullptr)
        for (const auto& locale : {_localization->CurrentLocaleCode(), _localization->RuLocaleCode()})
            if (const auto name = GetNameOn(open, *slide, locale); !name.isEmpty())
                return void(open.DefaultHeroName = name);
}

void StoryHero::UpdateHeroName(const QString& name)
{
    if (!name.isEmpty())
        _open->HeroName = name;
}

} // namespace Code
