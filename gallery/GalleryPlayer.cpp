/*
 * Gives the gallery those screens that need a player's data, each opened by name over a real
 * reading session. The constructor only registers openers; a session starts when one of them runs.
 * From there two paths lead to a container of screens: Welcome() keeps one visit and reuses it,
 * while Read() makes a new visit each time and reads on to the wanted chapter. Both go through
 * Enter() before they hand the container out, so that the story models and the language are in
 * place when a screen is created.
 */
#include "gallery/GalleryPlayer.h"

#include "characters/CharactersBindings.h"
#include "core/StringTables.h"
#include "gallery/GalleryPeople.h"
#include "gallery/GalleryStoryScreen.h"
#include "menu/cards/NovelStatusesService.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "menu/widgets/StoryWidget.h"
#include "outfits/ui/OutfitsUIBindings.h"
#include "server/AnalyticsService.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/widgets/StoryWidgetsBindings.h"
#include "story/widgets/cards/StoryCardsBindings.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

// Reading is declared before Screens in the struct, so its services exist when the container is
// created from them, and the container goes first on destruction.
GalleryPlayer::Visit::Visit(GalleryWindow& gallery, const StoryReading::Options& options)
    : Reading(options), Screens(Container::Create(Reading.Services().shared_from_this()))
{
    gallery.LendScreensTo(*Screens);
}

// The gallery keeps these openers and they capture `this`, so this object has to live as long as
// the gallery can call them.
GalleryPlayer::GalleryPlayer(GalleryWindow& gallery, StoryReading::Options options)
    : _gallery(gallery), _options(std::move(options))
{
    _gallery.AddScreen("story_widgets", [this] { return OpenStoryWidgets(); });
    // Pairs of a story's id and its number of chapters. {1, 3} gives people_1_1, people_1_2 and
    // people_1_3; in all seven screens come of it.
    for (const auto& [storyId, chapters] : {std::pair(1, 3), {2, 3}, {4, 1}})
        for (int chapter = 1; chapter <= chapters; ++chapter)
            _gallery.AddScreen(QString("people_%1_%2").arg(storyId).arg(chapter),
                [=, this] { return OpenPeople(storyId, chapter, 0); });
    // The same people as in people_1_1, but with 1 point instead of 0.
    _gallery.AddScreen("people_1_1_changed", [this] { return OpenPeople(1, 1, 1); });
    // Chapter 2 makes Read() go through the whole of chapter 1 first, so this one takes longer to
    // open than the cards of chapter 1.
    _gallery.AddScreen("title_card", [this] { return OpenCard(1, 2, &GalleryCards::ShowTitleCard); });
    _gallery.AddScreen("hero_name", [this] { return OpenCard(1, 1, &GalleryCards::ShowHeroName); });
    _gallery.AddScreen("story_stats", [this] { return OpenCard(1, 1, &GalleryCards::ShowStats); });
    _gallery.AddScreen("story_choices", [this] { return OpenCard(1, 1, &GalleryCards::ShowChoices); });
    _gallery.AddScreen("story_items", [this] { return OpenCard(1, 1, &GalleryCards::ShowItems); });
    _gallery.AddScreen("outfits", [this] { return OpenOutfits(); });
    using enum PreviewScreen::ButtonViewType;
    _gallery.AddScreen("outfit_preview", [this] { return OpenPreview(GalleryOutfits::SampleOutfit(), Purchase); });
    _gallery.AddScreen("outfit_preview_pack", [this] { return OpenPreview(GalleryOutfits::SamplePack(), Purchase); });
    _gallery.AddScreen(
        "outfit_preview_own", [this] { return OpenPreview(GalleryOutfits::SampleOutfit(), OpenWardrobe); });
}

Task<Container*> GalleryPlayer::Welcome()
{
    // The visit and its bindings are made once and then kept, so each binding is registered a
    // single time.
    if (!_player) {
        _player.emplace(_gallery, _options);
        auto& screens = *_player->Screens;
        screens.Bind<NovelStatusesService>();
        screens.Bind<StoryCardDataFactory>();
        BindScreen<StoryWidget>(screens);
        BindOutfitsUI(screens);
        BindScreen<GalleryOutfits>(screens, "qrc:/Gallery/GalleryOutfits.qml");
    }
    // Runs on each call, also for a kept visit: that is how a language changed since the last
    // screen reaches it.
    co_await Enter(*_player);
    co_return _player->Screens.get();
}

Task<> GalleryPlayer::OpenOutfits()
{
    (co_await Welcome())->Get<GalleryOutfits::Factory>().Create();
}

Task<> GalleryPlayer::OpenPreview(OutfitEntry entry, PreviewScreen::ButtonViewType button)
{
    auto* screens = co_await Welcome();
    screens->Get<PreviewScreen::Factory>().Create(entry).SetupButtonEnabled(button);
}

// A large one, highlighted, and two short ones.
Task<> GalleryPlayer::OpenStoryWidgets()
{
    auto* screens = co_await Welcome();
    // _player is empty until Welcome() has run, so this must stay below the await.
    const auto& stories = _player->Reading.Services().Get<StoriesModelsStorage>();
    const std::map<int, QPointF> places{{2, {48, 96}}, {3, {48, 1032}}, {4, {552, 1032}}};
    for (const auto& [story, place] : places) {
        // Story 2 gets false here and the highlight below; 3 and 4 get true and none.
        auto& widget = screens->Get<StoryWidget::Factory>().Create(stories.GetStoryModelById(story), story != 2);
        widget.setPosition(place);
        widget.ToggleHighlight(story == 2);
    }
}

// The container behind `screens` belongs to _guest and lasts until the next Read().
Task<> GalleryPlayer::OpenPeople(int storyId, int chapter, int points)
{
    auto* screens = co_await Read(storyId, chapter);
    co_await screens->Get<GalleryPeople::Factory>().Create().Open(points);
}

Task<> GalleryPlayer::OpenCard(int storyId, int chapter, Task<> (GalleryCards::*show)())
{
    auto* screens = co_await Read(storyId, chapter);
    co_await (screens->Get<GalleryCards::Factory>().Create().*show)();
}

Task<Container*> GalleryPlayer::Read(int storyId, int chapter)
{
    // The former guest ends here with its container, so a pointer that an earlier Read() returned
    // is no longer valid.
    _guest.reset();
    // Only the addresses are taken over from the player's options; the rest keeps its defaults.
    auto& guest = _guest.emplace(_gallery, StoryReading::Options{.addresses = _options.addresses});
    BindCharactersOfScene(*guest.Screens);
    BindStoryCards(*guest.Screens);
    BindStoryWidgetsOfStoryScene(*guest.Screens);
    guest.Screens->Bind<AnalyticsService>().As<IAnalyticsService>();
    guest.Screens->Bind<GalleryStoryScreen>().As<IStoryScreen>();
    BindScreen<GalleryPeople>(*guest.Screens, "qrc:/Gallery/GalleryPeople.qml");
    BindScreen<GalleryCards>(*guest.Screens, "qrc:/Gallery/GalleryCards.qml");
    co_await Enter(guest);
    co_await guest.Reading.Open(guest.Reading.Services().Get<StoriesModelsStorage>().GetStoryModelById(storyId));
    // Chapter 1 skips the loop; chapter 3 runs it twice, ending chapters 1 and 2. Each chapter has
    // to be at its end before the next is opened.
    while (--chapter > 0) {
        co_await guest.Reading.Chapter().SkipToEnd();
        co_await guest.Reading.OpenNext();
    }
    co_return guest.Screens.get();
}

// In the language that the gallery speaks.
Task<> GalleryPlayer::Enter(Visit& visit)
{
    const auto language = StringTables::Shared().Selected();
    auto& services = visit.Reading.Services();
    // An empty list of stories marks a visit that has not been entered yet; a kept one skips this
    // step.
    if (services.Get<StoriesModelsStorage>().StoriesModels().empty())
        co_await visit.Reading.Enter();
    // Set before the catalogue is fetched, so that the fetch already happens in this language.
    services.Get<ILocalizationManager>().ChangeLocale({language, {}});
    co_await visit.Reading.FetchCatalogue();
}

} // namespace Code
