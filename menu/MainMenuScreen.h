#pragma once

#include "menu/MainMenuViewModel.h"
#include "menu/cards/StoryCardData.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class CatalogueLoader;
class ILocalizationManager;
class IMainAudioSource;
class ISettingsSaverService;
class StoryCardDataFactory;
class StoryLoadService;

// What the template shows of a story.
class StoryCardView : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString status MEMBER status CONSTANT)
    Q_PROPERTY(double progress MEMBER progress CONSTANT)
    Q_PROPERTY(bool canBeRead READ CanBeRead CONSTANT)
    Q_PROPERTY(QImage banner READ Banner NOTIFY pictureCame)
    Q_PROPERTY(QImage title READ Title NOTIFY pictureCame)
public:
    explicit StoryCardView(std::shared_ptr<StoryCardData> card);
    QImage Banner() const { return _card->Banner; }
    QImage Title() const { return _card->BannerTitle; }

    bool CanBeRead() const { return _card->NextChapter != nullptr; }
    const StoryCardData& Card() const { return *_card; }

    const QString name;
    QString status;       // "Season 1, chapter 3 (3 of 12)", "Soon", …
    double progress = -1; // 0 to 1; -1 for a story that can't be read yet

signals:
    void pictureCame();

private:
    std::shared_ptr<StoryCardData> _card;
    Subscription _pictures;
};

// The player's stories, under the counters of what they own.
class MainMenuScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MainMenuScreenBehaviour)
    Q_PROPERTY(QList<QObject*> stories READ Views NOTIFY storiesChanged)
public:
    struct Factory : UIFactory<MainMenuScreen, MainMenuViewModel>
    {
    };

    ~MainMenuScreen() override { _generation.request_stop(); }
    void Construct(MainMenuViewModel viewModel, StoryCardDataFactory& storyCardDataFactory, CatalogueLoader& catalogue,
        ILocalizationManager& localizationManager, IMainAudioSource& mainAudioSource,
        ISettingsSaverService& settingsSaverService, StoryLoadService& storyLoadService);

    // Opens the chapter that comes next.
    Q_INVOKABLE void read(int place);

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
    QList<QObject*> Views() const;
    QString StatusText(const StoryCardData& card) const;
    std::stop_token NextGeneration();

    StoryCardDataFactory* _storyCardDataFactory = nullptr;
    CatalogueLoader* _catalogue = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    ISettingsSaverService* _settingsSaverService = nullptr;
    StoryLoadService* _storyLoadService = nullptr;
    Subscriptions _subscriptions;
    Stories _storyModels;
    Cards _cards;
    std::vector<std::unique_ptr<StoryCardView>> _views;
    std::stop_source _generation;
};

} // namespace Code
