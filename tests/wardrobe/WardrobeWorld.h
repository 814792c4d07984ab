/*
 * Sets up a story with its clothes and a game scene around it, so that tests can use the real
 * wardrobe, saves and payments without a window. The records are read from the local server's
 * content folder and turned into models; Enter binds these into a new container, starts it and
 * returns the loading as a task to wait for. A test enters after a game has been started, and
 * leaves before that game is killed. The story outlives the scenes, so a change to its models
 * shows in the next one entered.
 */
#pragma once

#include "characters/CharactersBindings.h"
#include "characters/ICharactersRelatedModelsStorage.h"
#include "characters/LookKinds.h"
#include "characters/LookLists.h"
#include "characters/MainCharacterModelsService.h"
#include "content/FileDelivery.h"
#include "economy/EconomyBindings.h"
#include "economy/IInGamePurchasesService.h"
#include "tests/save/SaveWorld.h"
#include "tests/story/FakeGameplay.h"
#include "wardrobe/WardrobeBindings.h"
#include "wardrobe/items/IWardrobeCharactersOrderService.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code::inline WardrobeTests {

constexpr int Vera = 11, Lev = 12, Mira = 13;

// The files are those of the local server's content folder, so ids in the tests have to match what
// stands there.
template <class Dto>
std::vector<Dto> ReadRecords(const char* name)
{
    QFile file(QString(SOURCE_FOLDER "/devserver/content/api/Data/%1.json").arg(name));
    EXPECT_TRUE(file.open(QFile::ReadOnly));
    return *Json::Read<std::vector<Dto>>(file.readAll());
}
// LookKind ties a record type to its model and knows how to fill it, so one function serves every
// kind of clothes read below.
template <class Dto>
Models<typename LookKind<Dto>::Model> ReadLooks(const char* name)
{
    std::vector<Shared<typename LookKind<Dto>::Model>> models;
    for (const auto& dto : ReadRecords<Dto>(name)) {
        auto model = std::make_shared<typename LookKind<Dto>::Model>();
        LookKind<Dto>::Fill(dto, *model);
        models.push_back(std::move(model));
    }
    return models;
}

// "The Lamplighter" is open at its first chapter, with all its clothes and without their pictures.
inline OpenStory OpenLamplighter()
{
    OpenStory open;
    StoryModel lamplighter;
    lamplighter.id = 1;
    lamplighter.isCompositeWardrobe = lamplighter.supportsMakeup = lamplighter.supportsAccessories = true;
    lamplighter.hasChoiceAppearance = true;
    open.currentStoryModel = std::make_shared<StoryModel>(lamplighter);
    SetChapter(open, FakeChapters::Make(1, 1));
    // The list is optional and has to be created before anybody can be added.
    open.CharactersModels.emplace();
    for (const auto& dto : ReadRecords<CharacterDto>("Characters/1")) {
        CharacterModel person;
        person.Id = dto.id;
        person.Main = dto.main;
        person.SupportsWardrobe = dto.supports_wardrobe;
        person.DefaultAppearance = dto.default_appearance;
        open.CharactersModels->push_back(std::make_shared<CharacterModel>(person));
        // The main character is the same object as in the list, not a copy.
        if (person.Main)
            open.MainCharacterModel = open.CharactersModels->back();
    }
    open.AllCompositeCostumesModels = ReadLooks<CompositePartCharacterDto>("outfits/1");
    open.AllHairStylesModels = ReadLooks<HairStylesDto>("Hairstyles/1");
    open.AllAccessoriesModels = ReadLooks<AccessoryDto>("Accessories/1");
    open.AllMakeupModels = ReadLooks<MakeupDto>("Makeups/1");
    open.AllAppearancesModels = ReadLooks<AppearanceDto>("Appearance/1");
    // Emotions and bodies are read by the number of the chapter, 101, where the clothes above are
    // read by that of the story, 1.
    open.AllEmotionsModels = ReadLooks<EmotionDto>("Emotions/101");
    open.AllBodiesModels = ReadLooks<BodyDto>("Bodies/101");
    return open;
}

// The wardrobe of that story with the game's real saves and payments, against the local server's own rules.
struct WardrobeWorld : SaveWorld
{
    OpenStory story = OpenLamplighter();
    std::shared_ptr<Container> scene;
    // Disposed scenes are kept until the world ends, because a task that hasn't finished, such as
    // Load, may still hold a reference to one.
    std::vector<std::shared_ptr<Container>> deadScenes;
    std::function<void(Container&)> bindings; // beside the usual ones

    WardrobeWorld() { stories = {story.currentStoryModel}; }
    ~WardrobeWorld()
    {
        // The scene goes before the devices are closed. It is null if a test has left it already
        // or never entered.
        if (scene)
            Leave();
        Close();
    }

    WardrobeController& Wardrobe() { return scene->Get<WardrobeController>(); }
    Devserver::Player& Player() { return server.PlayerOf("vera"); }

    // The scene stands; what the story has to know before anybody is dressed is loaded.
    Task<> Enter(GameRun& run)
    {
        scene = Container::Create(run.app);
        scene->BindInstance(story);
        scene->Bind<FileDeliveryAssetBundles>().As<IAssetBundleService>();
        BindEconomy(*scene);
        BindCharacters(*scene);
        BindSavesOfScene(*scene);
        BindWardrobeOfScene(*scene);
        // Extra bindings come last and before the start, while the container can still take them.
        if (bindings)
            bindings(*scene);
        scene->Start();
        return Load(*scene, story.Slot(), story.currentChapter);
    }
    static Task<> Load(Container& scene, StorySlot slot, Shared<ChapterModel> chapter)
    {
        // The order matters: the slots come first, then the chapter is registered if needed, and
        // only then the story's data, the purchases and the chapter's clothes. The three calls at
        // the end run on what has been loaded by then, the wardrobe last.
        auto& saves = scene.Get<ISlotsService>();
        co_await saves.LoadSlotsAsync(slot.StoryId, SlotsLoadingMode::Default);
        co_await saves.AddRelationProgressAsync({slot}, {});
        // A chapter is registered only once. Later loads, after a restart or a change of slots,
        // find it and leave its progress alone.
        if (!saves.HasRegisteredChapter(slot, chapter->id))
            co_await saves.SaveNewChapterAsync(slot, chapter, nullptr, 0);
        co_await saves.LoadUserStoryGameDataAsync(slot);
        co_await scene.Get<IInGamePurchasesService>().FetchPurchases();
        co_await scene.Get<IChaptersEquippedItemsService>().PrepareForChapter(slot, chapter);
        scene.Get<ICharactersRelatedModelsStorage>().Fill();
        scene.Get<IWardrobeCharactersOrderService>().Init();
        scene.Get<WardrobeController>().Init();
    }
    void Leave()
    {
        // The pointer is emptied as well, so Wardrobe() can't be used again before the next Enter.
        scene->Dispose();
        deadScenes.push_back(std::exchange(scene, nullptr));
    }

    Shared<CharacterModel> Person(int id) { return FindById(*story.CharactersModels, id); }
    // A slide that asks for clothes of one kind.
    static Shared<SlideModel> Asking(
        WardrobeButtonType tab, std::vector<int> ids, int character = 0, bool isWithoutCurrent = false)
    {
        using enum ShowInWardrobeEnum;
        SlideModel slide;
        WardrobeChoiceModel offer;
        offer.wardrobe_on = true;
        offer.exclude_current_wardrobe_item = isWithoutCurrent;
        // The tab's value is the index, so this list has to keep the order of the tabs: the value
        // 2 gives HairStyle.
        offer.showInWardrobe = std::array{Appearances, Costumes, HairStyle, Accessories, Makeup}[size_t(tab)];
        // The kind names the member that holds its ids, so only the list of the asked kind is
        // filled and the others stay empty.
        offer.*WardrobeKind::Get(tab, true).Offered = std::move(ids);
        // For somebody else the offer goes into characterWardrobe, for the main character into the
        // slide itself. Both are choice models, and only that part is assigned, so the id set here
        // is kept.
        if (character != 0)
            slide.characterWardrobe.emplace().id = character;
        (character != 0 ? static_cast<WardrobeChoiceModel&>(*slide.characterWardrobe) : slide) = offer;
        return std::make_shared<SlideModel>(slide);
    }
};

} // namespace Code::inline WardrobeTests
