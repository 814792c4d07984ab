#include "gallery/GalleryPlayer.h"

#include "core/StringTables.h"
#include "menu/cards/NovelStatusesService.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "story/model/StoriesModelsStorage.h"
#include "gallery/GalleryStory.h"
#include "ui/screens/ScreenBinding.h"

namespace Code {

GalleryPlayer::GalleryPlayer(GalleryWindow& gallery, StoryReading::Options options)
    : _gallery(gallery), _options(std::move(options))
{
    _gallery.AddScreen("slots", [this] { return OpenStory(1); });
}

Task<> GalleryPlayer::OpenStory(int storyId)
{
    const auto language = StringTables::Shared().Selected();
    if (!_reading)
        co_await ComeIn();
    auto& services = _reading->Services();
    services.Get<ILocalizationManager>().ChangeLocale({language, {}});
    co_await _reading->FetchCatalogue();
    const auto story = services.Get<StoriesModelsStorage>().GetStoryModelById(storyId);
    co_await _screens->Get<GalleryStory::Factory>().Create(story).Open();
}

// The screens stand on the gallery's canvases, and take what they need from the player.
Task<> GalleryPlayer::ComeIn()
{
    _reading.emplace(_options);
    _screens = Container::Create(_reading->Services().shared_from_this());
    _gallery.LendScreensTo(*_screens);
    _screens->Bind<NovelStatusesService>();
    _screens->Bind<StoryCardDataFactory>();
    BindScreen<EditSlotWidget>(*_screens);
    BindScreen<GalleryStory>(*_screens);
    co_await _reading->Enter();
}

} // namespace Code
