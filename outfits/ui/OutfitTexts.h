#pragma once

#include "platform/Container.h"
#include "platform/Event.h"

#include <QString>

namespace Code {

class ChaptersModelsStorage;
class ILocalizationManager;
class StoriesModelsStorage;
struct CharacterOutfitModel;
struct OutfitEntry;

// What is said about outfits beside their names, in the player's language.
class OutfitTexts : public IInitializable
{
public:
    void Construct(StoriesModelsStorage& storiesModelsStorage, ChaptersModelsStorage& chaptersModelsStorage,
        ILocalizationManager& localizationManager);
    void Initialize() override;

    // All texts may have changed, with the language or with the catalogue.
    Event<> Changed;

    // The story's name, or that of the new arrivals for 0.
    QString SectionName(int storyId) const;
    // Whose it is and where from: Vera · “The Lamplighter”, season 1, chapter 1
    QString Origin(const CharacterOutfitModel& outfit) const;
    // Lev and Mira · “The Lamplighter”
    QString OriginOfAll(const OutfitEntry& entry) const;

private:
    QString Text(const char* key) const;
    QString StoryName(int storyId) const;
    QString SeasonAndChapter(const CharacterOutfitModel& outfit) const;
    QString Origin(const QString& people, int storyId) const;

    StoriesModelsStorage* _storiesModelsStorage = nullptr;
    ChaptersModelsStorage* _chaptersModelsStorage = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    Subscriptions _changes;
};

} // namespace Code
