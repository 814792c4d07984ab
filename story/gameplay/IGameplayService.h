#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Event.h"
#include "platform/Observable.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"
#include "story/model/SlideModel.h"
#include "story/model/StoryModel.h"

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
    QString SeasonText;
    int SeasonOrder = 0;
    QString ChapterText;
    int ChapterOrder = 0;
    QString ChapterName;
    QString FullText;
};

// The running chapter: what is being played, and everything that was loaded for it. It outlives scenes. To open a
// chapter: InitStory, ShowLoadingScreen, LoadStory; the next one of the same story needs only the last two.
class IGameplayService
{
public:
    virtual ~IGameplayService() = default;

    Event<int> OnFirstChapterComplete; // story id
    // False while the rest of a chapter that loads lazily is still coming.
    Observable<bool> LazySlidesReady{false};
    // The slide on screen, -1 for none; written by the story screen.
    int CurrentSlideId = -1;

    virtual Task<> InitStory(Shared<StoryModel> story) = 0;
    virtual void ResetStory() = 0;
    // False, or an error, when the chapter can't be played.
    virtual Task<bool> LoadStory(bool moveOnNextChapter, bool withSaveStory, bool isWardrobe) = 0;
    // At once; the chapter's banner appears on it as soon as it is there.
    // What the open chapter says, in the language that is chosen now. Its slides stay the same objects.
    virtual Task<> Translate() = 0;
    virtual void ShowLoadingScreen(Shared<ChapterModel> chapter) = 0;
    virtual void HideLoadingScreen() = 0;
    virtual void CompleteFirstChapter() = 0;
    virtual void ResetIsFirstChapterCompleted() = 0;
    virtual void UpdateHeroName(const QString& newHeroName) = 0;

    virtual const Shared<StoryModel>& currentStoryModel() const = 0;
    virtual int currentStoryId() const = 0;
    virtual const QString& StoryName() const = 0;
    virtual const Chapters& chapters() const = 0;
    virtual const Shared<ChapterModel>& previousChapter() const = 0;
    virtual const Shared<ChapterModel>& currentChapter() const = 0;
    virtual const Shared<ChapterModel>& nextChapter() const = 0; // empty when there is none to play
    virtual int currentChapterId() const = 0;
    virtual const std::shared_ptr<Slides>& slides() const = 0; // empty before the first load
    virtual int LastSlideId() const = 0;                       // -1 without slides
    virtual const Code::FirstSlideText& FirstSlideText() const = 0;
    virtual Code::ContentDelivery ContentDelivery() const = 0;
    virtual QImage EndStoryBanner() const = 0;
    virtual QImage PreviousBackground() const = 0;
    virtual int PreviousBackgroundPos() const = 0;
    virtual bool IsFirstChapterCompleted() const = 0;

    virtual bool IsCompositeWardrobe() const = 0;
    virtual bool IsCharactersWardrobeSupported() const = 0;
    virtual bool IsGlossarySupported() const = 0;
    virtual bool IsAppearancesSupported() const = 0;
    virtual bool IsAccessoriesSupported() const = 0;
    virtual bool IsMakeupSupported() const = 0;
    virtual bool IsMigratedFromLegacyHeight() const = 0;
    // For any story of the catalogue.
    virtual bool IsCompositeWardrobeForStory(int storyId) const = 0;
    virtual bool IsAppearancesSupportedForStory(int storyId) const = 0;
    virtual bool IsAccessoriesSupportedForStory(int storyId) const = 0;
    virtual bool IsMakeupSupportedForStory(int storyId) const = 0;

    virtual QString HeroName() const = 0; // empty until the player has chosen one
    virtual QString DefaultHeroName() const = 0;
    virtual bool CanChangeHeroName() const = 0;
    virtual bool CustomStoryUI() const = 0;
    virtual int GetStoryIdOfUsedUi() const = 0;

    virtual const Shared<CharacterModel>& MainCharacterModel() const = 0;
    virtual const Models<CharacterModel>& CharactersModels() const = 0;
    virtual const Models<ItemModel>& ItemsModels() const = 0;
    virtual const Models<CostumesModel>& AllOldCostumesModels() const = 0;
    virtual const Models<CompositeCostumeModel>& AllNewCostumesModels() const = 0;
    virtual const Models<CompositeCostumeModel>& AllNewHairStylesModels() const = 0;
    virtual const Models<AppearanceModel>& AllAppearancesModels() const = 0;
    virtual const Models<EmotionModel>& AllEmotionsModels() const = 0;
    virtual const Models<BodyModel>& AllBodiesModels() const = 0;
    virtual const Models<AccessoryModel>& AllAccessoriesModels() const = 0;
    virtual const Models<MakeupModel>& AllMakeupModels() const = 0;
    virtual const Models<FavoriteWardrobeModel>& FavoriteWardrobeModels() const = 0;

    virtual bool IsCurrentStoryFinished() const = 0;
    virtual Shared<ChapterModel> GetLastChapterForCurrentStory() const = 0;
    virtual Shared<ChapterModel> GetLastChapterOfSeason(const Shared<ISeasonModel>& season) const = 0;
    virtual Task<QImage> LoadSeasonLoadingBanner(Shared<ISeasonModel> season, std::stop_token stop) = 0;
    virtual Task<QImage> LoadSeasonTitleBanner(Shared<ISeasonModel> season, std::stop_token stop) = 0;
};

} // namespace Code
