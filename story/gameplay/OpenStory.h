#pragma once

#include "core/AppSettingsConfig.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/SlideModel.h"
#include "story/model/StatGroups.h"
#include "story/model/StoryModel.h"

#include <QImage>

namespace Code {

struct AccessoryModel;
struct AppearanceModel;
struct BodyModel;
struct CharacterModel;
struct CompositeCostumeModel;
struct CostumesModel;
struct EmotionModel;
struct FavoriteWardrobeModel;
struct ItemModel;
struct MakeupModel;

// The title card of a chapter.
struct FirstSlideText
{
    int SeasonOrder = 0;
    int ChapterOrder = 0;
    QString ChapterName;
    QString FullText;
};

// How the story's people can look.
struct LookModels
{
    Models<CostumesModel> AllCostumesModels; // whole pictures; everything below is for people drawn in layers
    Models<CompositeCostumeModel> AllCompositeCostumesModels;
    Models<CompositeCostumeModel> AllHairStylesModels;
    Models<AppearanceModel> AllAppearancesModels;
    Models<EmotionModel> AllEmotionsModels;
    Models<BodyModel> AllBodiesModels;
    Models<AccessoryModel> AllAccessoriesModels;
    Models<MakeupModel> AllMakeupModels;
    Models<FavoriteWardrobeModel> FavoriteWardrobeModels;
};

// What is known of the open story and its running chapter. Whoever loads it writes it, everybody else is given it to
// read: `void Construct(const OpenStory& open)`. It outlives scenes, and shows the story that was opened last
// (LoadedStories).
struct OpenStory : LookModels
{
    Shared<StoryModel> currentStoryModel;
    int SlotIndex = 1; // the save slot in which it is open, whichever is the active one by now
    QString StoryName;
    QString Locale; // of its texts
    Chapters chapters;
    Shared<ChapterModel> previousChapter;
    Shared<ChapterModel> currentChapter;
    Shared<ChapterModel> nextChapter; // empty when there is none to play
    int currentChapterId = 0;         // of currentChapter, from when its content begins to load
    std::shared_ptr<Slides> slides;   // empty before the first load
    int CurrentSlideId = -1;          // on screen, -1 for none
    Code::FirstSlideText FirstSlideText;
    Code::ContentDelivery ContentDelivery = Code::ContentDelivery::Server;
    QImage EndStoryBanner;
    QImage PreviousBackground;
    int PreviousBackgroundPos = 0;
    bool IsFirstChapterCompleted = false;

    QString HeroName; // empty until the player has chosen one
    QString DefaultHeroName;
    Shared<CharacterModel> MainCharacterModel;
    int SlideWithHero = 0; // the first that names her
    Models<CharacterModel> CharactersModels;
    Models<ItemModel> ItemsModels;
    std::vector<StatGroupModel> StatGroups; // they may come after the first slide

    StorySlot Slot() const { return {currentStoryId(), SlotIndex}; }
    int currentStoryId() const { return currentStoryModel ? currentStoryModel->id : 0; }
    int LastSlideId() const; // -1 without slides
    bool IsCompositeWardrobe() const { return Has(&StoryModel::isCompositeWardrobe); }
    bool IsCharactersWardrobeSupported() const { return Has(&StoryModel::supportsCharactersWardrobe); }
    bool IsGlossarySupported() const { return Has(&StoryModel::supportsGlossary); }
    bool IsAppearancesSupported() const { return Has(&StoryModel::hasChoiceAppearance); }
    bool IsAccessoriesSupported() const { return Has(&StoryModel::supportsAccessories); }
    bool IsMakeupSupported() const { return Has(&StoryModel::supportsMakeup); }
    bool IsMigratedFromLegacyHeight() const { return Has(&StoryModel::migratedFromLegacyHeight); }
    bool CanChangeHeroName() const { return Has(&StoryModel::canChangeHeroName); }
    bool CustomStoryUI() const { return Has(&StoryModel::isCustomUI); }
    int GetStoryIdOfUsedUi() const;
    bool IsCurrentStoryFinished() const;

private:
    bool Has(bool StoryModel::* feature) const { return currentStoryModel && (*currentStoryModel).*feature; }
};

} // namespace Code
