#include "story/StoryBindings.h"

#include "characters/CharactersBindings.h"
#include "core/OptionalStep.h"
#include "platform/Container.h"
#include "save/SaveBindings.h"
#include "story/SpecialCharReplaceService.h"
#include "story/gameplay/ChapterAhead.h"
#include "story/gameplay/ChapterBonuses.h"
#include "story/gameplay/ChapterFiles.h"
#include "story/gameplay/ChapterLoading.h"
#include "story/gameplay/ChapterPictures.h"
#include "story/gameplay/ChapterProgressTracker.h"
#include "story/gameplay/ChapterRegistration.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/GameplayService.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/LostPlace.h"
#include "story/gameplay/LostThings.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/gameplay/RelationController.h"
#include "story/gameplay/StoryBanners.h"
#include "story/gameplay/StoryHero.h"
#include "story/gameplay/StoryLoadingScreen.h"
#include "story/gameplay/StoryModelsLoader.h"
#include "story/gameplay/StoryTranslation.h"
#include "story/log/StoryChronicleService.h"
#include "story/menu_bar/StoryMenuBindings.h"
#include "story/model/CatalogueLoader.h"
#include "story/model/ChapterContents.h"
#include "story/model/ChapterLanguages.h"
#include "story/model/ChaptersModelService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/SavedHeroNames.h"
#include "story/model/SeasonsModelService.h"
#include "story/model/SlidesModelService.h"
#include "story/model/StatGroups.h"
#include "story/model/StatIcons.h"
#include "story/model/StatsCostumesService.h"
#include "story/model/StatsService.h"
#include "story/model/StatsSettings.h"
#include "story/model/StoriesDtoService.h"
#include "story/model/StoriesModelService.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/model/TranslatedChaptersService.h"
#include "story/screen/AutoAdvance.h"
#include "story/screen/ChapterEnding.h"
#include "story/screen/ChapterOpening.h"
#include "story/screen/ChapterSlides.h"
#include "story/screen/ChapterStart.h"
#include "story/screen/CutsceneVideo.h"
#include "story/screen/EndingAd.h"
#include "story/screen/MissingTranslation.h"
#include "story/screen/NextChapter.h"
#include "story/screen/SlideActors.h"
#include "story/screen/SlideBackgrounds.h"
#include "story/screen/SlideDisplay.h"
#include "story/screen/SlideLine.h"
#include "story/screen/SlideTexts.h"
#include "story/screen/StoryExit.h"
#include "story/screen/StoryHolds.h"
#include "story/screen/StoryLanguage.h"
#include "story/screen/StoryLoop.h"
#include "story/screen/StoryNotices.h"
#include "story/screen/StoryQuestions.h"
#include "story/screen/StoryScreen.h"
#include "story/screen/StoryScreenViewModelBinding.h"
#include "story/screen/StorySlotCacheLoader.h"
#include "story/sound/StoryAudioPlayer.h"
#include "story/stage/BackgroundComposition.h"
#include "story/stage/BackgroundLoader.h"
#include "story/stage/animated/AnimatedLayerService.h"
#include "story/stage/subtitles/SubtitlesManager.h"
#include "story/stage/video/VideoPlayerManager.h"
#include "story/widgets/StoryWidgetsBindings.h"
#include "story/widgets/cards/StoryCardsBindings.h"
#include "story/widgets/ending/ChapterMilestones.h"
#include "story/widgets/ending/LastSlideScreen.h"
#include "ui/popups/PopupWindowSystem.h"

namespace Code {

void BindStories(Container& app)
{
    app.Bind<StoriesDtoService>()
        .As<IStoriesDtoService, ISeasonsDtoService, IChaptersDtoService, ISlidesDtoService, IStatGroupsDtoService,
            IItemsDtoService>();
    app.Bind<StoriesModelService>().As<IStoriesModelService>();
    app.Bind<StoriesModelsStorage>();
    app.Bind<StatsService>().Eager();
    app.Bind<StatsSettings>();
    app.Bind<StatIcons>();
    app.Bind<SeasonsModelService>().As<ISeasonsModelsService>();
    app.Bind<ChaptersModelService>().As<IChaptersModelService>();
    app.Bind<ChaptersModelsStorage>();
    app.Bind<CatalogueLoader>();
    app.Bind<TranslatedChaptersService>();
    app.Bind<ChapterLanguages>();
    app.Bind<ChapterContents>();
    app.Bind<SlidesModelService>().As<ISlidesModelService>();
    app.Bind<StatGroupsModelStorage>();
    app.Bind<StatsCostumesService>().As<IStatsCostumesService>();

    app.Bind<SpecialCharReplaceService>();
    app.Bind<SavedHeroNames>();
    app.Bind<SlideTexts>();
    app.Bind<RelationController>().As<IRelationController>();
    app.Bind<StoryChronicleService>().As<IStoryChronicleService, IPlayerMemory>();
    app.Bind<StoryBanners>();
    app.Bind<StoryModelsLoader>();
    app.Bind<ChapterAhead>();
    app.Bind<ChapterFiles>();
    app.Bind<OpenStory>();
    app.Bind<LoadedStories>().As<IPlayerMemory, IPagesAhead>();
    app.Bind<StoryHero>();
    app.Bind<StoryTranslation>();
    app.Bind<ChapterPictures>();
    app.Bind<ReadersChapter>().As<IOpenChapter>();
    app.Bind<StoryLoadingScreen>().As<IPlayerMemory>();
    app.Bind<ChapterRegistration>();
    app.Bind<ChapterLoading>();
    app.Bind<GameplayService>().As<IGameplayService>();
    app.Bind<ChapterBonuses>().As<IChapterIds>();
    app.Bind<ChapterMilestones>().Eager();
    BindOptionalStep<ChapterBonuses>(
        app, LoadingPlace::Menu, "what chapters still bring", &ChapterBonuses::GetExpected);
}

void BindStoriesOfStoryScene(Container& scene)
{
    scene.Bind<NavigationSlidesService>();
    scene.Bind<ChoicesService>();
    scene.Bind<ChapterProgressTracker>();
    scene.Bind<StoryAudioPlayer>();
    scene.Bind<AnimatedLayerService>().As<IAnimatedLayerService>();
    scene.Bind<BackgroundLoader>();
    Behaviour::Link<BackgroundComposition>();
    Behaviour::Link<SubtitlesManager>();
    Behaviour::Link<VideoPlayerManager>();
    scene.Bind<ChapterSteps>();
    scene.Bind<LostPlace>();
    scene.Bind<LostThings>();
}

void BindStoryScene(Container& scene)
{
    BindStoriesOfStoryScene(scene);
    BindCharactersOfScene(scene);
    BindSavesOfScene(scene);
    scene.Bind<SlideBackgrounds>();
    scene.Bind<SlideActors>();
    scene.Bind<SlideLine>();
    scene.Bind<CutsceneVideo>();
    scene.Bind<ChapterStart>();
    scene.Bind<SlideDisplay>();
    scene.Bind<ChapterSlides>();
    scene.Bind<ChapterOpening>();
    scene.Bind<EndingAd>();
    scene.Bind<NextChapter>();
    scene.Bind<ChapterEnding>();
    BindStoryMenu(scene);
    scene.Bind<StoryHolds>();
    scene.Bind<StoryExit>();
    scene.Bind<StoryNotices>();
    scene.Bind<StoryQuestions>();
    scene.Bind<AutoAdvance>();
    scene.Bind<StoryLoop>();
    scene.Bind<StoryScreen>().As<IStoryScreen>();
    scene.Bind<StoryLanguage>();
    BindStoryWidgetsOfStoryScene(scene);
    BindStoryWidget<ILastSlideScreen, LastSlideScreen>(scene);
    BindStoryCards(scene);
    Behaviour::Link<StorySlotCacheLoader>();
    BindStoryScreen<StoryScreenViewModelBinding>(scene);
    BindStoryScreen<PopupWindowSystem>(scene);
    BindStoryScreen<IconPopupWindowSystem>(scene);
    scene.Bind<MissingTranslation>();
    scene.Bind<StoryScreenBootstrapper>().Eager();
}

} // namespace Code
