#pragma once

#include "story/gameplay/IGameplayService.h"

namespace Code::inline StoryTests {

// A story and a chapter that are open.
struct FakeGameplay : IGameplayService
{
    Shared<StoryModel> story;
    Shared<ChapterModel> chapter;
    std::shared_ptr<Slides> allSlides;
    Chapters allChapters;
    int usedUi = 0; // the story whose interface this one has
    QString heroName, defaultHeroName;
    Code::FirstSlideText title;

    Task<> InitStory(Shared<StoryModel>) override { NotFaked(); }
    void ResetStory() override { NotFaked(); }
    Task<bool> LoadStory(bool, bool, bool) override { NotFaked(); }
    Task<> Translate() override { NotFaked(); }
    void ShowLoadingScreen(Shared<ChapterModel>) override { NotFaked(); }
    void HideLoadingScreen() override { NotFaked(); }
    void CompleteFirstChapter() override { NotFaked(); }
    void ResetIsFirstChapterCompleted() override { NotFaked(); }
    void UpdateHeroName(const QString& name) override { heroName = name; }
    const Shared<StoryModel>& currentStoryModel() const override { return story; }
    int currentStoryId() const override { return story ? story->id : 0; }
    const QString& StoryName() const override { NotFaked(); }
    const Chapters& chapters() const override { return allChapters; }
    const Shared<ChapterModel>& previousChapter() const override { NotFaked(); }
    const Shared<ChapterModel>& currentChapter() const override { return chapter; }
    const Shared<ChapterModel>& nextChapter() const override { NotFaked(); }
    int currentChapterId() const override { return chapter ? chapter->id : 0; }
    const std::shared_ptr<Slides>& slides() const override { return allSlides; }
    int LastSlideId() const override { NotFaked(); }
    const Code::FirstSlideText& FirstSlideText() const override { return title; }
    Code::ContentDelivery ContentDelivery() const override { NotFaked(); }
    QImage EndStoryBanner() const override { NotFaked(); }
    QImage PreviousBackground() const override { return {}; }
    int PreviousBackgroundPos() const override { NotFaked(); }
    bool IsFirstChapterCompleted() const override { NotFaked(); }
    bool IsCompositeWardrobe() const override { NotFaked(); }
    bool IsCharactersWardrobeSupported() const override { NotFaked(); }
    bool IsGlossarySupported() const override { NotFaked(); }
    bool IsAppearancesSupported() const override { NotFaked(); }
    bool IsAccessoriesSupported() const override { NotFaked(); }
    bool IsMakeupSupported() const override { NotFaked(); }
    bool IsMigratedFromLegacyHeight() const override { NotFaked(); }
    bool IsCompositeWardrobeForStory(int) const override { NotFaked(); }
    bool IsAppearancesSupportedForStory(int) const override { NotFaked(); }
    bool IsAccessoriesSupportedForStory(int) const override { NotFaked(); }
    bool IsMakeupSupportedForStory(int) const override { NotFaked(); }
    QString HeroName() const override { return heroName; }
    QString DefaultHeroName() const override { return defaultHeroName; }
    bool CanChangeHeroName() const override { NotFaked(); }
    bool CustomStoryUI() const override { return usedUi != 0; }
    int GetStoryIdOfUsedUi() const override { return usedUi; }
    const Shared<CharacterModel>& MainCharacterModel() const override { NotFaked(); }
    const Models<CharacterModel>& CharactersModels() const override { NotFaked(); }
    const Models<ItemModel>& ItemsModels() const override { NotFaked(); }
    const Models<CostumesModel>& AllOldCostumesModels() const override { NotFaked(); }
    const Models<CompositeCostumeModel>& AllNewCostumesModels() const override { NotFaked(); }
    const Models<CompositeCostumeModel>& AllNewHairStylesModels() const override { NotFaked(); }
    const Models<AppearanceModel>& AllAppearancesModels() const override { NotFaked(); }
    const Models<EmotionModel>& AllEmotionsModels() const override { NotFaked(); }
    const Models<BodyModel>& AllBodiesModels() const override { NotFaked(); }
    const Models<AccessoryModel>& AllAccessoriesModels() const override { NotFaked(); }
    const Models<MakeupModel>& AllMakeupModels() const override { NotFaked(); }
    const Models<FavoriteWardrobeModel>& FavoriteWardrobeModels() const override { NotFaked(); }
    bool IsCurrentStoryFinished() const override { NotFaked(); }
    Shared<ChapterModel> GetLastChapterForCurrentStory() const override { NotFaked(); }
    Shared<ChapterModel> GetLastChapterOfSeason(const Shared<ISeasonModel>&) const override { NotFaked(); }
    Task<QImage> LoadSeasonLoadingBanner(Shared<ISeasonModel>, std::stop_token) override { NotFaked(); }
    Task<QImage> LoadSeasonTitleBanner(Shared<ISeasonModel>, std::stop_token) override { NotFaked(); }

private:
    [[noreturn]] static void NotFaked(const char* what = __builtin_FUNCTION())
    {
        throw std::logic_error(std::string("not faked: ") + what);
    }
};

} // namespace Code::inline StoryTests
