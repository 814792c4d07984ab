#pragma once

#include "menu/MainMenuViewModel.h"
#include "menu/StoryCardData.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "ui/UIFactory.h"
#include "ui/UIScreen.h"

namespace Code {

class ILocalizationManager;
class StoryCardDataFactory;

// What the template shows of a story.
class StoryCardView
{
    Q_GADGET
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QString tags MEMBER tags)
    Q_PROPERTY(QString status MEMBER status)
    Q_PROPERTY(double progress MEMBER progress)
    Q_PROPERTY(QImage banner MEMBER banner)
    Q_PROPERTY(QImage title MEMBER title)
public:
    QString name;
    QString tags;
    QString status;      // "Season 1, chapter 3 (3 of 12)", "Soon", …
    double progress = 0; // 0 to 1; -1 for a story that can't be read yet
    QImage banner;
    QImage title;
};

// The player's stories, under the counters of what they own.
class MainMenuScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MainMenuScreenBehaviour)
    Q_PROPERTY(QVariantList stories MEMBER _stories NOTIFY storiesChanged)
public:
    struct Factory : UIFactory<MainMenuScreen, MainMenuViewModel>
    {
    };

    ~MainMenuScreen() override { _generation.request_stop(); }
    void Construct(MainMenuViewModel viewModel, StoryCardDataFactory& storyCardDataFactory,
        ILocalizationManager& localizationManager);

    // Every card was built anew in the player's new language.
    Event<> LocaleChangeCompleted;

    // The steps of the start, in this order.
    Task<> InitViewModels(ContextProgress progress);
    Task<> Init(ContextProgress progress);

signals:
    void storiesChanged();

protected:
    void Awake() override;

private:
    using Cards = std::vector<std::shared_ptr<StoryCardData>>;

    Task<Cards> GenerateViewModelsAsync(ContextProgress progress, std::stop_token stop);
    Task<> ChangeLocalizationAsync();
    void ShowCards();
    StoryCardView View(const StoryCardData& card) const;
    QString StatusText(const StoryCardData& card) const;
    std::stop_token NextGeneration();

    StoryCardDataFactory* _storyCardDataFactory = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    Subscriptions _subscriptions;
    Stories _storyModels;
    Cards _cards;
    std::stop_source _generation;
    QVariantList _stories;
};

} // namespace Code
