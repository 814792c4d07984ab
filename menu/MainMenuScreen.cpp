#include "menu/MainMenuScreen.h"

#include "core/ILocalizationManager.h"
#include "menu/StoryCardDataFactory.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace Code {

void MainMenuScreen::Construct(
    MainMenuViewModel viewModel, StoryCardDataFactory& storyCardDataFactory, ILocalizationManager& localizationManager)
{
    _storyModels = std::move(viewModel.storyModels);
    _storyCardDataFactory = &storyCardDataFactory;
    _localizationManager = &localizationManager;
}

void MainMenuScreen::Awake()
{
    _subscriptions += _localizationManager->OnLocaleChanged.Subscribe(
        [this](const QString&) { Forget(ChangeLocalizationAsync(), "MainMenuScreen"); });
}

// A newer generation of cards ends the one before it, and the screen's end both.
std::stop_token MainMenuScreen::NextGeneration()
{
    _generation.request_stop();
    _generation = {};
    return _generation.get_token();
}

Task<> MainMenuScreen::InitViewModels(ContextProgress progress)
{
    _cards = co_await Within(GenerateViewModelsAsync(std::move(progress), NextGeneration()), Life());
}

// One story a frame begins, so that the loading screen goes on moving.
Task<MainMenuScreen::Cards> MainMenuScreen::GenerateViewModelsAsync(ContextProgress progress, std::stop_token stop)
{
    Report(progress, 0, "main menu: generating stories");
    std::vector<Task<std::shared_ptr<StoryCardData>>> builds;
    for (const auto stories = _storyModels; const auto& story : stories) {
        const auto done = builds.size();
        builds.push_back(_storyCardDataFactory->CreateStoryViewModel(story, true, stop));
        Report(progress, float(done) / stories.size(), QString("main menu: [%1]: stories generated").arg(done));
        co_await NextFrame(stop);
    }
    Cards cards;
    for (const auto& build : builds)
        try {
            cards.push_back(co_await Within(build, stop));
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            Log::Error(QString("[MainMenuScreen] A story's card is left out: ") + error.what());
        }
    co_return cards;
}

Task<> MainMenuScreen::Init(ContextProgress progress)
{
    ShowCards();
    co_await NextFrame(Life());
    Report(progress, 1, "main menu: all stories generated");
}

Task<> MainMenuScreen::ChangeLocalizationAsync()
{
    co_await NextFrame(Life());
    _cards = co_await Within(GenerateViewModelsAsync({}, NextGeneration()), Life());
    ShowCards();
    LocaleChangeCompleted();
}

void MainMenuScreen::ShowCards()
{
    _stories.clear();
    for (const auto& card : _cards)
        _stories << QVariant::fromValue(View(*card));
    emit storiesChanged();
}

StoryCardView MainMenuScreen::View(const StoryCardData& card) const
{
    StoryCardView view;
    view.name = card.StoryName;
    view.tags = QStringList(card.MainTags.begin(), card.MainTags.end()).join(", ");
    view.status = StatusText(card);
    const bool isRead = card.StoryUserStatus != StoryUserStatusEnum::Progress;
    const int chaptersRead = isRead ? card.ChaptersTotal : std::max(0, card.ChapterOrder - 1);
    view.progress = card.ChaptersTotal ? double(chaptersRead) / card.ChaptersTotal : -1;
    view.banner = card.Banner;
    view.title = card.BannerTitle;
    return view;
}

QString MainMenuScreen::StatusText(const StoryCardData& card) const
{
    switch (card.StoryUserStatus) {
    case StoryUserStatusEnum::Progress:
        return card.NextChapterSeasonAndChapterProgressText;
    case StoryUserStatusEnum::ReadExistFurther:
        return _localizationManager->GetLocalizedValueWithoutAsync("StoriesInfo.ToBeContinued");
    case StoryUserStatusEnum::ReadNoFurther:
        return _localizationManager->GetLocalizedValueWithoutAsync("StoriesInfo.End");
    case StoryUserStatusEnum::Soon:
        break;
    }
    return _localizationManager->GetLocalizedValueWithoutAsync("StoriesInfo.Soon");
}

} // namespace Code
